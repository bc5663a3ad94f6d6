/*
 * Keeps a chart's grouping levels beside its one hierarchy level, one node level and grid section,
 * and moves them between an ini configuration and memory. Reading goes from the raw elements and
 * keys to what follows from them: which levels are active, which field holds the structure code,
 * and the state, which is grouping, hierarchy or none. That state steers later questions: active
 * levels normally count only while it is grouping, and some answers come from the hierarchy level
 * instead while it is hierarchy. Setting the state leaves the levels alone, so activateLevels has
 * to follow a change to grouping.
 */
#include "app/grouping/levels/grouping_levels.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/grouping/levels/old_configuration.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/section.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

using Level = RyBarGroupLevelInfo;

constexpr TextView kGroupingSection = u"Grouping";

// How the engine takes two bars of which one ends where the other starts.
constexpr int kNeighboursTouch = 1;
constexpr int kNeighboursOverlap = 2;

// The levels of which there is one each.
struct SingleLevel {
  ElementType kind;
  TextView section;
};
constexpr SingleLevel kHierarchy{ElementType::hierarchy, u"Hierarchy_1"};
constexpr SingleLevel kNodeLevel{ElementType::nodeLevel, u"NodeLevel_1"};

// The section doubles as the level's name, which handleElementUsage later puts into the path of a
// usage.
std::unique_ptr<Level> makeSingleLevel(const SingleLevel& single) {
  auto level = std::make_unique<Level>(single.kind);
  level->setName(single.section);
  return level;
}

// The configuration names the fields that tell the levels or the parents of the nodes.
bool hasOutlineWithoutCodes(const RyParameterData& parameters) {
  const auto hasField = [&](PseudoField role) {
    return parameters.getEncryptedYcDCEntry(role) >= 0;
  };
  // A level field is enough by itself, but parent and child make an outline only together. Other
  // structure types end in the default branch, among them the one that goes by structure codes.
  switch (parameters.getStructureType()) {
    case StructureType::level:
      return hasField(PseudoField::level);
    case StructureType::parentChild:
      return hasField(PseudoField::wbsParent) && hasField(PseudoField::wbsChild);
    default:
      return false;
  }
}

}  // namespace

GroupingLevels::GroupingLevels(RyBarChart& chart)
    : ElementHandler({.type = ElementType::groupingLevel,
                      .baseName = u"GroupingLevel",
                      .limit = kMostLevels,
                      .registers = true},
                     &chart.getGlobalDataHolder()),
      chart_(chart),
      hierarchy_(makeSingleLevel(kHierarchy)),
      nodeLevel_(makeSingleLevel(kNodeLevel)),
      section_(std::make_unique<RySection>()) {
  section_->setElementType(ElementType::section);
}

// Defined here because the header only declares RySection, and unique_ptr needs the complete type
// to delete it.
GroupingLevels::~GroupingLevels() = default;

// The configuration.

void GroupingLevels::beforeReadElements(KlBAIniFile& ini) {
  if (!ini.isInMemory()) return;
  const RyParameterData& parameters = chart_.getParameterData();
  // These answers come from the chart's layout attributes and parameters, so both must have their
  // values before the levels are read.
  convertOldGroupingSettings(
      ini,
      {.hierarchyCollapsed = chart_.getLayoutAttributesData().getPositioning(
                                 PositioningKind::initialInHierarchy) == NodePositioning::collapsed,
       .calendarGridsFromScale =
           parameters.getFlag(ParameterFlag::groupwiseCalendarGrids) &&
           parameters.getFlag(ParameterFlag::autoGenerateGroupwiseCalendarGrids),
       .gridsUpToLastChild = parameters.getFlag(ParameterFlag::groupwiseCalendarGridsUpToLastChild),
       .nodesChangeRows = parameters.getFlag(ParameterFlag::allowNodeRowChanges)});
}

// The result tells only about the list of levels, not about the hierarchy, the node level or the
// grids read after it.
bool GroupingLevels::readSettings(KlBAIniFile& ini) {
  const bool hasLevels = ElementHandler::readSettings(ini);
  hierarchy_->readSettings(ini, kHierarchy.section);
  nodeLevel_->readSettings(ini, kNodeLevel.section);
  section_->readGrids(ini, kGroupingSection);
  readGroupingKeys(ini);

  // This is a request: it holds only if the hierarchy is switched on and has a field.
  hierarchy_->setActive(true);
  numberLeadingLevels();
  // The first grouping level hands its toggle mode to the hierarchy, replacing what the
  // hierarchy's own section gave. Without grouping levels the hierarchy keeps what it read.
  if (const Level* const first = at(0)) {
    hierarchy_->setToggleMode(first->getToggleMode());
    hierarchy_->setYesNoString(Level::kAllowCollapseExpand, true);
  }
  // Must come before getArrangedState, which looks at the hierarchy's field and at the structure
  // type, and both may be replaced here.
  takeStructureCode();
  const bool separates = chart_.getParameterData().getFlag(ParameterFlag::separateNeighboringNodes);
  chart_.getClient().set(ClientAttr::overlapCompareMode,
                         separates ? kNeighboursOverlap : kNeighboursTouch);
  state_ = groupingOn_ ? getArrangedState() : RyBarGroupingState::none;
  // What was just read is the new starting point, so a flag raised earlier, like the one
  // elementAdded sets, must not ask for another update.
  clearPendingChanges();
  // Does nothing unless state_ is grouping, so it has to follow the assignment above.
  activateLevels();
  return hasLevels;
}

void GroupingLevels::readGroupingKeys(KlBAIniFile& ini) {
  // The reads below name no section and go by the one chosen here.
  ini.setSection(kGroupingSection);
  sortImmediately_ = ini.readBool(u"BarGroupingSortImmediately", false);
  persistence_ = ini.readBool(u"BarGroupingPersistence", false);
  // A missing key gives -1, which is kept, while a stored 0 becomes 1.
  titleLines_ = ini.readInt(u"NoOfGroupTitleLines", -1);
  if (titleLines_ == 0) titleLines_ = 1;
  // Without the key the former arrangement stays. A number other than 1 or 2 matches neither case
  // in getArrangedState, which then answers none.
  arrangement_ = RyArrangementTypeEnum{ini.readInt(u"Arrangement", static_cast<int>(arrangement_))};
  groupingOn_ = ini.readBool(u"GroupingOn", false);
}

// Activates each level that can be active, but numbers only the run from the top to the first that
// cannot. Of three levels of which the second has no field, only the first is numbered here, with
// 0.
void GroupingLevels::numberLeadingLevels() {
  for (Level& level : *this) level.setActive(true);
  // state_ still dates from before the reading, so the count must not depend on it.
  const int active = getNoOfActiveLevels(/*evenWithoutGrouping=*/true);
  for (int index = 0; index < active; ++index) at(index)->setLevel(index);
  if (active > 0) at(0)->setYesNoString(Level::kGroupForEmptyEntry, true);
}

// Brings the hierarchy's field and the parameters' structure code into line. Parameters of another
// definition first hand their code field to the hierarchy; then the hierarchy's field goes to the
// parameters, unless level or parent fields already describe the outline.
void GroupingLevels::takeStructureCode() {
  RyParameterData& parameters = chart_.getParameterData();
  if (parameters.isOfOtherDefinition())
    hierarchy_->setGroupBy(parameters.getEncryptedYcDCEntry(PseudoField::structureCode));
  if (hasOutlineWithoutCodes(parameters)) {
    parameters.setEncryptedYcDCEntry(PseudoField::structureCode,
                                     kNoField);  // or it would put the nodes in order
  } else {
    // The type becomes hierarchy even if the hierarchy has no field, whereas setHierarchyBy sets
    // none in that case.
    parameters.setStructureType(StructureType::hierarchy);
    parameters.setEncryptedYcDCEntry(PseudoField::structureCode, getHierarchyBy());
  }
  const Text& delimiters = parameters.getStructureCodeDelimiters();
  // No delimiters give '.', a single one such as '-' is taken itself, and a longer text leaves
  // separator_ as it was.
  if (delimiters.size() <= 1) separator_ = delimiters.empty() ? u'.' : delimiters.front();
}

// Goes by the arrangement and the fields alone. groupingOn_ plays no part here; readSettings tests
// it before asking.
RyBarGroupingState GroupingLevels::getArrangedState() const {
  // Without a code field, the hierarchy can still stand on level or parent fields. With one, the
  // hierarchy level must also be switched on.
  const bool hasOutline = getHierarchyBy() == kNoField
                              ? hasOutlineWithoutCodes(chart_.getParameterData())
                              : hierarchy_->canBeActive();
  if (arrangement_ == RyArrangementTypeEnum::hierarchical && hasOutline) {
    return RyBarGroupingState::hierarchy;
  }
  // The first level decides alone, because active levels are counted from the top and a gap there
  // leaves none.
  if (arrangement_ == RyArrangementTypeEnum::groupwise && at(0) && at(0)->canBeActive()) {
    return RyBarGroupingState::grouping;
  }
  return RyBarGroupingState::none;
}

void GroupingLevels::writeSettings(KlBAIniFile& ini) {
  hierarchy_->writeSettings(ini, kHierarchy.section, /*force=*/true);
  ElementHandler::writeSettings(ini);
  nodeLevel_->writeSettings(ini, kNodeLevel.section, /*force=*/true);
  writeGroupingKeys(ini);
  writeGroupingGrids(ini);
}

void GroupingLevels::writeGroupingKeys(KlBAIniFile& ini) const {
  ini.setSection(kGroupingSection);
  ini.writeBool(u"BarGroupingPersistence", persistence_);
  ini.writeInt(u"NoOfGroupTitleLines", titleLines_);
  ini.writeInt(u"Arrangement", static_cast<int>(arrangement_));
  ini.writeBool(u"GroupingOn", groupingOn_);
}

void GroupingLevels::writeGroupingGrids(KlBAIniFile& ini) {
  section_->writeGrids(ini, kGroupingSection);
}

// References.

std::array<RyAttribute*, 3> GroupingLevels::otherAttributes() const {
  // The order matters to handleElementUsage, which stops at the first that answers.
  return {hierarchy_.get(), nodeLevel_.get(), section_.get()};
}

void GroupingLevels::handleElementUsage(KlBAElementUsageDescriptor& descriptor) {
  ElementHandler::handleElementUsage(descriptor);
  for (RyAttribute* const attribute : otherAttributes()) {
    // Tested before each attribute is asked, so an answer already found in the list of levels gets
    // no path entry here.
    if (isAnswered(descriptor)) return;
    attribute->handleRefElementUsage(descriptor);
    // The hierarchy and the node level add themselves to the path of what they found; the section
    // does not.
    if (isAnswered(descriptor) && attribute != section_.get()) {
      descriptor.path.push_back({attribute->getElementType(), attribute->getName()});
    }
  }
}

void GroupingLevels::invalidateReferenceElements(ElementType type) {
  ElementHandler::invalidateReferenceElements(type);
  for (RyAttribute* const attribute : otherAttributes()) {
    attribute->invalidateReferenceElements(type);
  }
}

void GroupingLevels::convertDataFieldReferences(const DataFieldNames& tables,
                                                FieldConversion direction) {
  for (RyAttribute* const attribute : otherAttributes()) {
    attribute->convertFieldReferences(tables, direction);
  }
  ElementHandler::convertDataFieldReferences(tables, direction);
}

// The levels.

// It behaves and looks like the one above.
std::unique_ptr<RyAttribute> GroupingLevels::newElementWithDefaults(TextView name,
                                                                    int subType) const {
  std::unique_ptr<RyAttribute> level = ElementHandler::newElementWithDefaults(name, subType);
  // For the first level this asks for index -1, gets null and leaves the plain defaults.
  Level* const above = at(size() - 1);
  if (!above) return level;
  // Copies the slots as strings, so one helper serves switches, numbers and colours alike.
  const auto take = [](RyAttribute& to, const RyAttribute& from, auto... slots) {
    (to.setString(slots, from.getString(slots)), ...);
  };
  // The group field and the sort order are not among these slots, so the new level does not repeat
  // the grouping of the one above.
  take(*level, *above, Level::kSortOn, Level::kSummaryBars, Level::kAllowCollapseExpand,
       Level::kToggleMode, Level::kShowCollapseFields, Level::kSeparationLines);
  take(*static_cast<Level&>(*level).getHighlight(), *above->getHighlight(), RyHighlight::kLineType,
       RyHighlight::kLineColor, RyHighlight::kLineThickness, RyHighlight::kFillPattern,
       RyHighlight::kBackgroundColor, RyHighlight::kPatternBackground);
  return level;
}

// Also the copy of an active level has no groups before the nodes are grouped anew.
void GroupingLevels::elementAdded(RyAttribute& element) {
  auto& level = static_cast<Level&>(element);
  // Counts on the element being in the list already, as its last.
  level.setLevel(size() - 1);
  level.setActive(false);
  // Only a level that can group, such as a copy with a field, needs groups built; a blank one
  // leaves the flag down.
  level.setAutomationUpdateFlag(PendingLevelChange::groupField, level.canBeActive());
}

bool GroupingLevels::hasPendingChange(PendingLevelChange change) const {
  return std::any_of(begin(), end(),
                     [&](const Level& level) { return level.getAutomationUpdateFlag(change); });
}

void GroupingLevels::clearPendingChanges() {
  using enum PendingLevelChange;
  for (Level& level : *this) {
    for (const auto change : {groupField, sorting, emptyEntries}) {
      level.setAutomationUpdateFlag(change, false);
    }
  }
}

RyBarGroupingState GroupingLevels::setState(RyBarGroupingState state) {
  return std::exchange(state_, state);
}

Level* GroupingLevels::getLevelInfo(int index) const {
  Level* const level = at(index);
  return level ? level : hierarchy_.get();
}

// With three levels, -1 gives the hierarchy and 2 the last level, while 3 and 7 alike add just
// one, the fourth.
Level* GroupingLevels::provideLevel(int index) {
  return index < size() ? getLevelInfo(index) : addNewLevel();
}

Level* GroupingLevels::addNewLevel() {
  return size() < kMostLevels ? static_cast<Level*>(&createNewElement()) : nullptr;
}

// Deletes from the end, so the remaining levels keep their indexes. A count below 1 changes
// nothing.
void GroupingLevels::setNoOfGroupingLevels(int count) {
  while (count >= 1 && size() > count) deleteElement(*at(size() - 1));
}

void GroupingLevels::activateLevels() {
  if (state_ != RyBarGroupingState::grouping) return;
  int index = 0;
  for (Level& level : *this) {
    level.setActive(true);
    // The number is the position in the list, also behind a gap: if the second of three levels
    // cannot be active, the third still gets 2, though getNoOfActiveLevels answers 1.
    if (level.isActive()) level.setLevel(index);
    ++index;
  }
}

void GroupingLevels::setHierarchyBy(int field) {
  // Compares with the old field, so it must stand before the field is replaced.
  if (field != getHierarchyBy()) noteChange();
  hierarchy_->setGroupBy(field);
  // Has to follow setGroupBy, since setActive checks the field; kNoField makes the hierarchy
  // inactive.
  hierarchy_->setActive(true);
  RyParameterData& parameters = chart_.getParameterData();
  parameters.setStructureType(field == kNoField ? StructureType::none : StructureType::hierarchy);
  parameters.setEncryptedYcDCEntry(PseudoField::structureCode, field);
}

// Questions.

int GroupingLevels::getNoOfActiveLevels(bool evenWithoutGrouping) const {
  // Levels can keep their active flag while the chart is not grouped by them, so the state is
  // asked first.
  if (!evenWithoutGrouping && state_ != RyBarGroupingState::grouping) return 0;
  int count = 0;
  while (count < size() && at(count)->isActive()) ++count;
  return count;
}

std::vector<Level*> GroupingLevels::getActiveLevels() const {
  std::vector<Level*> levels(getNoOfActiveLevels());
  for (int index = 0; Level * &level : levels) level = at(index++);
  return levels;
}

// Looks at neither the state nor the active flags, so it also answers while grouping is off.
std::vector<Level*> GroupingLevels::getLevelsThatCanBeActive() const {
  std::vector<Level*> levels;
  for (int index = 0; at(index) && at(index)->canBeActive(); ++index) levels.push_back(at(index));
  return levels;
}

// Gives the topmost active level that passes, and null whenever the state is not grouping. The
// callers below build on both.
template <class Test>
Level* GroupingLevels::findActiveLevel(const Test& test) const {
  for (int index = 0, active = getNoOfActiveLevels(); index < active; ++index) {
    if (test(*at(index))) return at(index);
  }
  return nullptr;
}

int GroupingLevels::getGroupBy(int index) const {
  const Level* const level = at(index);
  return level ? level->getGroupBy() : kNoField;
}

// Under grouping, one matching level is enough: with one level on and another off, both true and
// false get a yes. In state none, neither does.
bool GroupingLevels::hasLevelWithYesNoValue(Slot slot, bool value) const {
  const auto hasValue = [&](const Level& level) { return level.isOn(slot) == value; };
  return state_ == RyBarGroupingState::hierarchy ? hasValue(*hierarchy_)
                                                 : findActiveLevel(hasValue) != nullptr;
}

int GroupingLevels::getCalendarFieldOfLevel(int index) const {
  const Level* const level = state_ == RyBarGroupingState::grouping ? at(index) : nullptr;
  if (!level) return kNoField;
  // A calendar field of the level's own wins over the project's.
  if (const int own = level->getCalendarNameEncryptedYcDCEntry(); own != kNoField) return own;
  // The project's calendar field steps in only if the active levels all group by fields of the
  // node table and no level below the top names a calendar. If the second level names one, a first
  // level without its own gets kNoField.
  return areAllActiveLevelsInNodeTable() && !hasCalendarFieldBelowTopLevel()
             ? chart_.getProject().getParameterData().getEncryptedYcDCEntry(PseudoField::calendar)
             : kNoField;
}

// Covers inactive levels too. The test for an empty list must come first, because stepping past
// begin() would then leave the range.
bool GroupingLevels::hasCalendarFieldBelowTopLevel() const {
  return !isEmpty() && std::any_of(std::next(begin()), end(), [](const Level& level) {
    return level.getCalendarNameEncryptedYcDCEntry() >= 0;
  });
}

bool GroupingLevels::isGroupSortActive(int index) const {
  if (index < 0) return findActiveLevel([](const Level& level) { return level.isSorted(); });
  // The bound is tested first, so at(index) is not null when it is used.
  return index < getNoOfActiveLevels() && at(index)->isSorted();
}

int GroupingLevels::getNoOfNodesPerSeparationLine() const {
  return state_ == RyBarGroupingState::hierarchy ? 0 : nodeLevel_->getNoOfNodesPerSeparationLine();
}

// If two levels group by fields of the same table, the upper one is found.
Level* GroupingLevels::findActiveLevelForTable(int table) const {
  return findActiveLevel(
      [table](const Level& level) { return tableOfEntry(level.getGroupBy()) == table; });
}

bool GroupingLevels::areAllActiveLevelsInNodeTable() const {
  const int table = chart_.getParameterData().getDataTableYcDCIndex(TableKind::mainData);
  // Searches for an exception, so the answer is also true when no level is active, as in a
  // hierarchy. getNewDataStructureBehaviourForGrouping is therefore false there.
  return !findActiveLevel(
      [table](const Level& level) { return tableOfEntry(level.getGroupBy()) != table; });
}

bool GroupingLevels::getNewDataStructureBehaviourForGrouping() const {
  return chart_.getParameterData().getFlag(ParameterFlag::extendedDataTables) &&
         !areAllActiveLevelsInNodeTable();
}

bool GroupingLevels::getNodesOnSubLevelsBehaviour() const {
  return nodesOnSubLevels_ && getNewDataStructureBehaviourForGrouping() &&
         chart_.getParameterData().getFlag(ParameterFlag::extendedGroupingNodesOnSubLevelsAllowed);
}

// The grids.

RyGridHandler* GroupingLevels::getGroupingGridHandler(GridAndLineType type) const {
  if (type == GridAndLineType::dateLine) return nullptr;
  // The cast relies on both enums giving the same number to the same kind of grid. Date lines have
  // no handler here and were turned away above.
  return section_->getGridHandler(static_cast<GridKind>(type));
}

}  // namespace app
