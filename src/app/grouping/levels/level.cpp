/*
 * Works out what one level means from its slots, which hold switches, fields and names as strings.
 * The element type picks the keys and defaults, so a grouping level, the hierarchy and the node
 * level share this code. Sort orders live in separate field and direction slots and pass through
 * RySortHandler when they become text or are set from it. Titles set by program, pending flags and
 * the revision of the highlight last shown are plain members beside the slots.
 */
#include "app/grouping/levels/level.h"

#include "app/appearance/maps/data_mapping.h"
#include "app/base/configuration/ini_file.h"
#include "app/data/sort_handler.h"
#include "app/elements/engine_context.h"
#include "app/grouping/levels/level_keys.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

using SortMethod = RyGroupSortMethodEnum;

// The hierarchy has its summary bars under this key too, which wins.
constexpr TextView kHierarchySummaryBarsKey = u"BarHierarchySummaryBars";

// Indexed by the value of ToggleMode, so the names must stay in the order of that enum.
constexpr TextView kToggleModeNames[] = {u"ToggleAutomatic", u"ToggleNodesBelowToOptimized",
                                         u"ToggleNodesBelowToOverlaid"};

// The slots of the fields of an order, and of their directions.
struct OrderSlots {
  Slot field;
  Slot direction;
  int keys;
};
// Fields lie in slots 1 to 3 and directions in 24 to 26, so key 2 uses slots 3 and 26.
constexpr OrderSlots kGroupOrder{RyBarGroupLevelInfo::kSortField,
                                 RyBarGroupLevelInfo::kSortDirection,
                                 RyBarGroupLevelInfo::kSortKeys};
// Relies on the direction slot following its field slot directly, as 44 follows 43 and 47 follows
// 46.
constexpr OrderSlots nodeOrderAt(Slot field) { return {field, field + 1, 1}; }

OrderSlots orderOf(const SwitchedKey& key) {
  return key.form == SwitchedKey::Form::groupOrder ? kGroupOrder : nodeOrderAt(key.value);
}

// Only the first character of a direction counts, and an empty one means ascending.
Text orderText(const RyAttribute& level, OrderSlots slots) {
  RySortHandler order;
  for (int key = 0; key < slots.keys; ++key) {
    const Text& direction = level.getString(slots.direction + key);
    order.setSortInfo(key, level.getInt(slots.field + key),
                      direction.empty() ? SortInfo::kAscending : direction.front());
  }
  return order.getSortInfos();
}

// Writes the slots of all keys, so a text with fewer keys leaves none of the former order behind.
// Anything but descending is stored as "A".
void setOrder(RyAttribute& level, OrderSlots slots, TextView text) {
  const RySortHandler order(text);
  for (int key = 0; key < slots.keys; ++key) {
    const SortInfo info = order.getSortInfo(key);
    level.setInt(slots.field + key, info.field);
    level.setString(slots.direction + key, info.direction == SortInfo::kDescending ? u"D" : u"A");
  }
}

}  // namespace

// The type must be set before the defaults, which depend on it. The qualified call shows that this
// class's version runs, as virtual dispatch in a constructor goes no deeper.
RyBarGroupLevelInfo::RyBarGroupLevelInfo(ElementType kind) : RyAttributeEx(levelKeysOf(kind)) {
  setElementType(kind);
  RyBarGroupLevelInfo::setDefaults();
}

// Ignores the subtype it is given and passes on the element type instead. The highlight gets its
// general defaults first, since they would otherwise overwrite the two values set here.
void RyBarGroupLevelInfo::setDefaults(int) {
  highlight_.setDefaults();
  highlight_.setString(RyHighlight::kPatternBackground, u"ARGB(0,255,255,255)");
  highlight_.setString(RyHighlight::kFillPattern, u"YC_NO_PATTERN");
  RyAttributeEx::setDefaults(static_cast<int>(getElementType()));
}

std::vector<OwnedPart> RyBarGroupLevelInfo::parts(TextView section) {
  // The highlight has its own section, named after the level's: "NodeLevel_1" leads to
  // "NodeLevel_1Highlight".
  return {{.attribute = &highlight_, .section = Text(section) + u"Highlight"}};
}

// Each of these keys holds a switch and a value in one string. The switch goes to its own slot;
// the rest is stored as it is or split into the slots of an order.
void RyBarGroupLevelInfo::readExtras(KlBAIniFile& ini) {
  for (const SwitchedKey& key : switchedKeysOf(getElementType())) {
    Text text;
    setYesNoString(key.on, ini.readYesNoPrefixedString(key.name, key.onByDefault, text));
    if (key.form == SwitchedKey::Form::plain) {
      setString(key.value, text);
    } else {
      setOrder(*this, orderOf(key), text);
    }
  }
  if (getElementType() == ElementType::hierarchy) {
    // Read after the other keys, with the present value as the default, so a missing key changes
    // nothing.
    setSummaryBarsVisible(ini.readBool(kHierarchySummaryBarsKey, getSummaryBarsVisible()));
  }
  setPagebreakAfterEachGroup(getPagebreakAfterEachGroup());  // "YC_YES" gets its present name
}

void RyBarGroupLevelInfo::writeExtras(KlBAIniFile& ini) const {
  const bool isHierarchy = getElementType() == ElementType::hierarchy;
  for (const SwitchedKey& key : switchedKeysOf(getElementType())) {
    // A hierarchy without a field is written as switched off, even if its slot says on. The slot
    // itself stays unchanged.
    const bool lacksField = isHierarchy && key.on == kGroupByOn && getGroupBy() < 0;
    ini.writeYesNoPrefixedString(key.name, isOn(key.on) && !lacksField,
                                 key.form == SwitchedKey::Form::plain
                                     ? getString(key.value)
                                     : orderText(*this, orderOf(key)));
  }
  if (isHierarchy) ini.writeBool(kHierarchySummaryBarsKey, getSummaryBarsVisible());
  if (getElementType() == ElementType::groupingLevel) ini.writeBool(u"DiagramGrouping", false);
}

// Order by appearance is one switch for all keys and hides their fields and directions. Otherwise
// a key needs a field, and a direction that is neither empty, "A" nor "D" counts as none.
SortMethod RyBarGroupLevelInfo::getSortMethod(int key) const {
  if (isOn(kSortByAppearance)) return SortMethod::byAppearance;
  if (getSortFieldID(key) == kNoField) return SortMethod::none;
  const Text& direction = getString(kSortDirection + key);
  if (direction.empty() || direction == u"A") return SortMethod::ascending;
  return direction == u"D" ? SortMethod::descending : SortMethod::none;
}

void RyBarGroupLevelInfo::setSortMethod(SortMethod method, int key) {
  // Since the switch covers all keys, choosing a direction for one key ends the order by
  // appearance for the others too.
  setYesNoString(kSortByAppearance, method == SortMethod::byAppearance);
  if (method == SortMethod::ascending) setString(kSortDirection + key, u"A");
  if (method == SortMethod::descending) setString(kSortDirection + key, u"D");
}

// Order by appearance takes no field, so the call is ignored if one is given with it. For field 5,
// descending, key 0, slot 1 gets 5, slot 24 gets "D" and sorting is switched on. A negative field
// clears the key but leaves the switch for sorting as it is.
void RyBarGroupLevelInfo::setSortGroupsBy(int field, SortMethod method, int key) {
  const bool byAppearance = method == SortMethod::byAppearance;
  if (byAppearance && field >= 0) return;
  if (!byAppearance) setInt(kSortField + key, field < 0 ? kNoField : field);
  setSortMethod(method, key);
  if (byAppearance || field >= 0) setYesNoString(kSortOn, true);
}

Text RyBarGroupLevelInfo::getSortInfos() const { return orderText(*this, kGroupOrder); }

// Replaces fields and directions only; kSortOn stays as it was.
void RyBarGroupLevelInfo::setSortGroupsByText(TextView text) { setOrder(*this, kGroupOrder, text); }

Text RyBarGroupLevelInfo::getSortInfosForNodes(SharedRow row) const {
  return orderText(
      *this, nodeOrderAt(row == SharedRow::overlaid ? kOverlaidSortField : kOptimizedSortField));
}

GroupFlags RyBarGroupLevelInfo::getGroupingFlags() const {
  return {.collapsed = areGroupsCollapsed(),
          .nodesBelow = areNodesBelow(),
          .nodesOverlaid = areNodesOverlaid()};
}

void RyBarGroupLevelInfo::setGroupingFlags(GroupFlags flags) {
  setYesNoString(kGroupsCollapsed, flags.collapsed);
  // The slot says the opposite of the flag: nodes below their group are nodes not in one line.
  setYesNoString(kNodesInOneLine, !flags.nodesBelow);
  setYesNoString(kNodesOverlaid, flags.nodesOverlaid);
}

// A text that matches neither name, an empty one included, counts as automatic.
ToggleMode RyBarGroupLevelInfo::getToggleMode() const {
  for (const ToggleMode mode : {ToggleMode::toOptimized, ToggleMode::toOverlaid}) {
    if (getString(kToggleMode) == kToggleModeNames[static_cast<int>(mode)]) return mode;
  }
  return ToggleMode::automatic;
}

void RyBarGroupLevelInfo::setToggleMode(ToggleMode mode) {
  setString(kToggleMode, kToggleModeNames[static_cast<int>(mode)]);
}

RyBarGroupLevelInfo::GridSlots RyBarGroupLevelInfo::slotsOf(GridAndLineType type) {
  if (type == GridAndLineType::lineGrid) {
    return {kLineGrid, kLineGridVisible, kLineGridUpToLastChild};
  }
  if (type == GridAndLineType::dateLine) {
    return {kDateLine, kDateLineVisible, kDateLineUpToLastChild};
  }
  // Every type other than line grid and date line is taken as the calendar grid.
  return {kCalendarGrid, kCalendarGridVisible, kCalendarGridUpToLastChild};
}

const Text& RyBarGroupLevelInfo::getGridAndLineBaseName(GridAndLineType type) const {
  return getString(slotsOf(type).name);
}

bool RyBarGroupLevelInfo::getGridAndLineBaseVisible(GridAndLineType type) const {
  return isOn(slotsOf(type).visible);
}

bool RyBarGroupLevelInfo::getGridAndLineBaseUpToLastChild(GridAndLineType type) const {
  return isOn(slotsOf(type).upToLastChild);
}

void RyBarGroupLevelInfo::setGroupTitle(int expandedField, int collapsedField, TextView text) {
  titleFields_ = {expandedField, collapsedField};
  titleText_ = text;
  noteChange();
}

// The index is 0 for an expanded group and 1 for a collapsed one. After setGroupTitle(7, kNoField,
// u""), an expanded group shows field 7, while a collapsed one falls back to the configured title
// field, or to the group field if titles are off or have no field. With a title text and no field
// set, kNoField leaves the place to the text.
int RyBarGroupLevelInfo::getGroupTitleField(bool collapsed) const {
  if (const int field = titleFields_[collapsed]; field >= 0) return field;
  if (!titleText_.empty()) return kNoField;
  const int configured = isOn(kTitlesOn) ? getInt(kTitleField) : kNoField;
  return configured >= 0 ? configured : getGroupBy();
}

GfHighlight& RyBarGroupLevelInfo::provideGfHighlight(const EngineContext& context,
                                                     const GfDCUser* record) {
  // Must be worked out before the next line creates the engine's highlight, or a new one would not
  // be recognised as lacking its values.
  const bool isStale = !highlight_.getGfHighlight() || shownRevision_ != highlight_.revision();
  highlight_.getOrCreateGfHighlight(context.chart);
  if (isStale) modifyGfHighlight(context.client, highlight_.engine(), highlight_);
  // Remembering the revision spares the copying until the highlight changes again.
  shownRevision_ = highlight_.revision();
  return *getDataDependentGfHighlight(context, highlight_, highlight_.engine(), record);
}

bool RyBarGroupLevelInfo::getAutomationUpdateFlag(PendingLevelChange change) const {
  // The enum value is the index, so another kind of change needs a longer array, and a place in
  // GroupingLevels::clearPendingChanges.
  return pending_[static_cast<int>(change)];
}

void RyBarGroupLevelInfo::setAutomationUpdateFlag(PendingLevelChange change, bool pending) {
  pending_[static_cast<int>(change)] = pending;
}

}  // namespace app
