#pragma once

#include <string>

#include "gantt/enums/data.h"
#include "gantt/handle.h"

namespace gantt {

// One comparison of a filter. Once it or its filter is removed, it throws
// YcFilterOutOfScopeException.
class YcFilterSubCondition : public Handle {
 public:
  std::string FilterName() const;
  int Index() const;  // −1 once it is removed
  // Whether field, operator and value are there and fit together, and all but the last one have a
  // connection.
  bool IsValid() const;

  // A data field, one of YcFilterSubConditionBarDataField, or −1 for none. In a filter for links, a
  // plain index is one of their table, and reads back with that table's 10,000s.
  int DataFieldIndex() const;
  void SetDataFieldIndex(int index) const;
  // Of the family for the field's type. Texts are equal by a pattern with "*" and "?"; a backslash
  // before one of them means the sign itself.
  YcOperator Operator() const;
  void SetOperator(YcOperator op) const;
  // One of these; what can't be read throws YcSubConditionSyntaxException. A text has quotes of its
  // own: SetComparisonValueAsString("\"Roofers\"").
  //
  //   12   -0.5   "text, with \" and \\"   #24.12.2027#   #24.12.2027;18:00:00;#   ## (no date)
  //   <TODAY>   [Maindata:End]   {1,2,3} (for "in" and "not in")   <INVALID> (no value)
  //
  // The numbers of a list are all whole or all with fractions, as in {1.0,2.5}. An empty one counts
  // as 0. <INVALID> is what a new one reads; with it the filter isn't valid.
  std::string ComparisonValueAsString() const;
  void SetComparisonValueAsString(const std::string& value) const;
  // To the next one. "And" binds tighter than "or".
  YcConnectionOperator ConnectionOperator() const;
  void SetConnectionOperator(YcConnectionOperator connection) const;
};

// A condition on records, by which layers, table rows, links, curves and YcGantt::DataFilter choose
// theirs.
//
//   const YcFilter late = chart.FilterCollection().Add("Late");
//   const YcFilterSubCondition end = late.AddSubCondition(-1);
//   end.SetDataFieldIndex(3);
//   end.SetOperator(YcOperator::ycDateEarlierOrEqual);
//   end.SetComparisonValueAsString("<TODAY>");
//   end.SetConnectionOperator(YcConnectionOperator::ycAnd);
//   const YcFilterSubCondition done = late.AddSubCondition(-1);
//   done.SetDataFieldIndex(5);
//   done.SetOperator(YcOperator::ycIntLess);
//   done.SetComparisonValueAsString("100");
//   chart.SetDataFilter(late);
//
// A change shows at once. While the filter is not valid, the chart, `Evaluate` and the saved
// configuration keep to its last valid condition; YcErrorOccurred tells what it lacks when it is
// used so. Without sub-conditions it passes everything. What names no record of a related table
// passes no filter that asks for a field there, also beside an "or".
class YcFilter : public Handle {
 public:
  // One that is in use can't be renamed.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // Throws YcFilterInvalidException unless it is valid.
  std::string Specification() const;
  bool IsValid() const;
  // For a record, node, link or group of this control; anything else throws
  // YcInvalidObjectForFilterEvaluationException. Fields that wait for `Update` don't count.
  bool Evaluate(const Handle& object) const;
  // Opens the filter dialog, as gantt/dialogs.h tells; true when the user has changed the filter.
  // For values "<input>" the user is asked when the filter is first used, and again when it becomes
  // the DataFilter. Until there is an answer, and after a cancel, nothing passes.
  bool Edit() const;

  // Only while it has no sub-conditions; else YcFilterDataDefTableNotChangeableException.
  YcDataTableType DataDefinitionTable() const;
  void SetDataDefinitionTable(YcDataTableType table) const;
  bool StringsCaseSensitive() const;
  void SetStringsCaseSensitive(bool sensitive) const;
  // Else only the days are compared. It is kept with the dates that stand between "#", so set it
  // after the first of those.
  bool DatesWithHourAndMinute() const;
  void SetDatesWithHourAndMinute(bool exact) const;

  int SubConditionCount() const;
  YcFilterSubCondition SubCondition(int index) const;  // empty when there is none
  Iterator<YcFilterSubCondition> begin() const;
  Iterator<YcFilterSubCondition> end() const;
  // A new one goes before `index` or `target`, with −1 to the end. An index that is none throws
  // YcOutOfRangeException.
  YcFilterSubCondition AddSubCondition(int index) const;
  YcFilterSubCondition CopySubCondition(int source, int target) const;
  void RemoveSubCondition(int index) const;
};

// YcGantt::FilterCollection
class YcFilterCollection : public Handle {
 public:
  int Count() const;
  // Empty when there is none.
  YcFilter FilterByName(const std::string& name) const;
  YcFilter FilterByIndex(int index) const;
  Iterator<YcFilter> begin() const;
  Iterator<YcFilter> end() const;
  YcFilter FirstFilter() const;
  YcFilter NextFilter() const;
  // For YcGantt::SetDataFilter: the nodes that are marked at that moment, and those that come
  // later. It is in no list, has neither name nor sub-conditions, and ignores changes.
  YcFilter MarkedNodesFilter() const;

  // Each throws for a name that is empty or in use.
  YcFilter Add(const std::string& name) const;
  YcFilter Copy(const std::string& source, const std::string& name) const;
  // An empty handle, and no new filter, when the condition in it is faulty.
  YcFilter AddBySpecification(const std::string& specification) const;
  // One that is in use throws YcElementCannotBeDeletedException.
  bool Remove(const std::string& name) const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
