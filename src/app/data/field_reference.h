#pragma once

#include "app/base/texts/text.h"

// How the application names tables and their fields.
namespace app {

// A reference to a field, also called an entry, packs the number of the field and the
// data-container index of its table into one number. Chart objects are read and written by these.
constexpr int kNoField = -1;
constexpr int kNoTable = -1;
constexpr int kFieldsPerTable = 10000;
constexpr int kDataContainerIndexes = 100;

constexpr int encryptYcDCEntry(int field, int table) { return field + table * kFieldsPerTable; }
// A negative entry belongs to table 0, and stays as it is.
constexpr int tableOfEntry(int entry) { return entry < 0 ? 0 : entry / kFieldsPerTable; }
constexpr int fieldOfEntry(int entry) { return entry < 0 ? entry : entry % kFieldsPerTable; }

// The same by names: "Tasks:Start". A text without a colon serves as both parts.
struct FieldCombination {
  TextView table;
  TextView field;
};
constexpr FieldCombination splitCombination(TextView text) {
  const std::size_t colon = text.find(u':');
  if (colon == text.npos) return {text, text};
  return {text.substr(0, colon), text.substr(colon + 1)};
}
inline Text joinCombination(TextView table, TextView field) {
  return Text(table).append(1, u':').append(field);
}

// The tables that have a meaning of their own. Which data table plays each is a parameter.
enum class TableKind { mainData = 0, relation = 1, headings = 2, multiProject = 3 };

enum class DataFieldType {
  none = 0,
  string = 1,
  integer = 2,
  fixedPoint = 3,
  dateTime = 4,
  smallInteger = 5,
  floatingPoint = 6,
  decimal = 7,
  binary = 8,
};
constexpr bool isWholeType(DataFieldType type) {
  return type == DataFieldType::integer || type == DataFieldType::smallInteger;
}
constexpr bool isNumberType(DataFieldType type) {
  using enum DataFieldType;
  return isWholeType(type) || type == fixedPoint || type == decimal || type == floatingPoint;
}

// Where the links stand: in a list field of each node, or in records of their own.
enum class RelationType { successorList = 1, predecessorList = 2, pairs = 3, none = 99 };
constexpr bool isList(RelationType type) {
  return type == RelationType::successorList || type == RelationType::predecessorList;
}

// What tells a node's place in the hierarchy: a level number, its parent's ID, or a code like 1.2.
enum class StructureType { level = 1, parentChild = 2, hierarchy = 3, none = 99 };

// The roles that fields can have. The parameters keep a reference for each; a definition can name
// those up to `multiProjectStart`.
enum class PseudoField {
  id = 0,  // the first part of a node's ID
  title = 1,
  description = 2,
  secondId = 3,
  thirdId = 4,
  structureCode = 5,
  level = 6,
  thirdStructureField = 7,
  wbs = 8,
  predecessor = 9,  // or the list of them
  successor = 10,   // or the list of them
  linkType = 11,
  lag = 12,
  fifthRelationField = 13,
  secondPredecessor = 14,
  secondSuccessor = 15,
  thirdPredecessor = 16,
  thirdSuccessor = 17,
  start = 18,
  secondStart = 19,
  finish = 20,
  secondFinish = 21,
  duration = 22,
  totalFloat = 23,
  activityType = 24,
  completion = 25,
  freeFloat = 26,
  summary = 27,
  group = 28,
  firstSpecial = 29,
  secondSpecial = 30,
  siblingOrder = 31,
  projectId = 32,
  projectName = 33,
  multiProjectId = 34,
  multiProjectName = 35,
  multiProjectStart = 36,
  wbsParent = 37,  // the ID of the node's parent
  wbsChild = 38,   // the ID by which its children name it
  wbsCollapse = 39,
  wbsSubtreeArrangement = 40,
  layoutInfos = 41,
  calendar = 42,
  tooltipText = 43,
  hyperlink = 44,
};
constexpr int kPseudoFields = 45;
constexpr int kDefinedPseudoFields = 37;

// The key of each in a configuration, and its label in a definition.
constexpr TextView kPseudoFieldKeys[kPseudoFields] = {u"IF_ID1",
                                                      u"IF_ID2",
                                                      u"IF_DES",
                                                      u"IF_ID3",
                                                      u"IF_ID4",
                                                      u"IF_SC1",
                                                      u"IF_SC2",
                                                      u"IF_SC3",
                                                      u"IF_WBS",
                                                      u"IF_RL1",
                                                      u"IF_RL2",
                                                      u"IF_RL3",
                                                      u"IF_RL4",
                                                      u"IF_RL5",
                                                      u"IF_RL6",
                                                      u"IF_RL7",
                                                      u"IF_RL8",
                                                      u"IF_RL9",
                                                      u"IF_ST1",
                                                      u"IF_ST2",
                                                      u"IF_FI1",
                                                      u"IF_FI2",
                                                      u"IF_DUR",
                                                      u"IF_TFL",
                                                      u"IF_TYP",
                                                      u"IF_CPL",
                                                      u"IF_FFL",
                                                      u"IF_SUM",
                                                      u"IF_GRP",
                                                      u"IF_SP1",
                                                      u"IF_SP2",
                                                      u"IF_SP3",
                                                      u"IF_PID",
                                                      u"IF_PNA",
                                                      u"IF_MPI",
                                                      u"IF_MPN",
                                                      u"IF_MPS",
                                                      u"WBSParentNodeFieldID",
                                                      u"WBSChildNodeFieldID",
                                                      u"WBSCollapseFieldID",
                                                      u"WBSSubtreeArrangementFieldID",
                                                      u"FieldIDForLayoutInfos",
                                                      u"CalendarFieldID",
                                                      u"NodeTooltipTextFieldID",
                                                      u"LayerHyperlinkFieldID"};

constexpr bool isRoleOfLinks(PseudoField role) {
  return role >= PseudoField::predecessor && role <= PseudoField::thirdSuccessor;
}

// The fields that make the ID of a node whose table has no key, in their order.
constexpr PseudoField kIdParts[] = {PseudoField::id, PseudoField::secondId, PseudoField::thirdId};
// Those by which a link names its nodes.
constexpr PseudoField kPredecessorParts[] = {
    PseudoField::predecessor, PseudoField::secondPredecessor, PseudoField::thirdPredecessor};
constexpr PseudoField kSuccessorParts[] = {PseudoField::successor, PseudoField::secondSuccessor,
                                           PseudoField::thirdSuccessor};

// What the chart works out about a node or link, and keeps in its second record, one of the pseudo
// table. Only the first eight are fields with a name.
enum class AdditionalField {
  groupingLevel = 0,
  groupCollapsed = 1,
  nodesOverlaid = 2,
  nodesInSeparateRows = 3,
  rowNumberInGroup = 4,
  groupOrSummaryNode = 5,
  linkDirection = 6,
  forcedState = 7,
  nodeReadOnly = 18,
  sampleRow = 20,
  sampleStart = 22,
  sampleEnd = 23,
  indent = 25,
  hiddenOrSubgroups = 26,  // 1 in an invisible group; else how many subgroups a group has
  groupTitle = 27,
  collapse = 29,
};

}  // namespace app
