/*
 * Brings an older configuration into the sections Grouping, GroupingLevel_n, Hierarchy_1 and
 * NodeLevel_1. The one entry point runs the steps in a fixed order, since some read what later
 * ones overwrite. They share the KlBAIniFile with its current section: keys are read, written and
 * deleted in the section chosen last, and several helpers leave a different one chosen, so code
 * after them sets its section again.
 */
#include "app/grouping/levels/old_configuration.h"

#include <algorithm>
#include <initializer_list>
#include <optional>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/number_text.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

constexpr TextView kLayoutSection = u"LayoutAttributes";
constexpr TextView kBarParameterSection = u"BarParameter";
constexpr TextView kFirstLevelSection = u"GroupingLevel_1";
constexpr TextView kHierarchySection = u"Hierarchy_1";
constexpr TextView kNodeLevelSection = u"NodeLevel_1";

Text numbered(TextView base, int number) { return Text(base) + u'_' + toText(number); }
Text highlightOf(TextView section) { return Text(section) + u"Highlight"; }

// A value like "YES:3".
struct Switched {
  bool on;
  Text text;

  // True for 3, false for -1 and for an empty text, whatever number toInt makes of the latter.
  bool namesField() const { return !text.empty() && toInt(text) >= 0; }
};

Switched readSwitched(KlBAIniFile& ini, TextView key, bool byDefault) {
  Switched value{};
  value.on = ini.readYesNoPrefixedString(key, byDefault, value.text);
  return value;
}

// Keeps the text and changes only the prefix, so NO:3 becomes YES:3.
void switchOn(KlBAIniFile& ini, TextView key) {
  ini.writeYesNoPrefixedString(key, true, readSwitched(ini, key, true).text);
}

// Leaves the given section current, so a caller working in another has to set that again. Some
// callers ignore the result and just want the key deleted.
Text takeValue(KlBAIniFile& ini, TextView section, TextView key) {
  ini.setSection(section);
  Text value = ini.readString(key);
  ini.deleteKey(key);
  return value;
}

// An empty or missing value is not written, so a value already in the target survives; a non-empty
// one replaces it. The target section is current at the end, which makeFirstLevel() relies on for
// its defaults.
void moveKeys(KlBAIniFile& ini, TextView from, TextView to, std::initializer_list<TextView> keys) {
  for (const TextView key : keys) {
    const Text value = takeValue(ini, from, key);
    ini.setSection(to);
    if (!value.empty()) ini.writeString(key, value);
  }
}

void writeIfMissing(KlBAIniFile& ini, TextView key, TextView value) {
  if (ini.readString(key).empty()) ini.writeString(key, value);
}

void makeHighlightTransparent(KlBAIniFile& ini, TextView section) {
  ini.setSection(highlightOf(section));
  writeIfMissing(ini, u"PatternBackground", u"ARGB(0,255,255,255)");
}

// The hierarchy's key in that section; without a field of its own it has that of the parameters.
Switched readHierarchyBy(KlBAIniFile& ini, TextView section, bool byDefault) {
  ini.setSection(section);
  Switched by = readSwitched(ini, u"BarHierarchyBy", byDefault);
  // The fallback replaces only the text; the switch is still that of BarHierarchyBy. The text can
  // become -1, so callers check namesField() again.
  if (by.namesField()) return by;
  ini.setSection(u"Parameter");
  by.text = toText(ini.readInt(u"StructureCodeFieldID", -1));
  return by;
}

void makeFirstLevel(KlBAIniFile& ini) {
  takeValue(ini, kLayoutSection, u"BarGroupingActive");
  takeValue(ini, kLayoutSection, u"GroupsSortedBy");
  moveKeys(ini, kLayoutSection, kFirstLevelSection,
           {u"SortGroupsBy", u"BarGroupBy", u"BarGroupingAllowCollapseExpand",
            u"BarGroupingSeparationLine", u"BarGroupingFirstSeparationLine"});
  writeIfMissing(ini, u"BarGroupingAllowCollapseExpand", u"YES");
  writeIfMissing(ini, u"BarGroupingSeparationLine", u"YES");
  writeIfMissing(ini, u"BarGroupingFirstSeparationLine", u"NO");
}

void makeHierarchy(KlBAIniFile& ini, bool collapsed) {
  ini.renameSection(u"Hierarchy", kHierarchySection);
  moveKeys(ini, kLayoutSection, kHierarchySection,
           {u"BarHierarchyBy", u"BarHierarchySeparationLines", u"BarHierarchySortImmediately"});
  const Switched by = readHierarchyBy(ini, kHierarchySection, true);
  // readHierarchyBy() may have left section Parameter current.
  ini.setSection(kHierarchySection);
  if (by.namesField()) ini.writeYesNoPrefixedString(u"BarHierarchyBy", by.on, by.text);
  writeIfMissing(ini, u"BarHierarchyInitiallyCollapsed", collapsed ? u"YES" : u"NO");
}

// Whether grouping is on, and in which arrangement, was told by the prefixes of the levels' fields.
void makeGroupingSection(KlBAIniFile& ini) {
  ini.setSection(kFirstLevelSection);
  // Here NO still means that grouping is off, so this must be read before normalizeGroupingLevel()
  // turns it into YES.
  const Switched groupBy = readSwitched(ini, u"BarGroupBy", false);
  TextView section = ini.existsSection(u"Hierarchy") ? u"Hierarchy" : kHierarchySection;
  if (!ini.existsSection(section)) section = kLayoutSection;
  const Switched hierarchyBy = readHierarchyBy(ini, section, false);
  const bool hierarchical = hierarchyBy.on && hierarchyBy.namesField();

  ini.setSection(u"Grouping");
  // With BarHierarchyBy YES:3 the arrangement is 2 and grouping is on. With NO:3 it is 1, and
  // grouping is on for BarGroupBy YES:5 but off for NO:5.
  ini.writeInt(u"Arrangement", hierarchical ? 2 : 1);
  ini.writeBool(u"GroupingOn", hierarchical || (groupBy.on && groupBy.namesField()));
  moveKeys(ini, kFirstLevelSection, u"Grouping",
           {u"BarGroupingSortImmediately", u"BarGroupingPersistence", u"NoOfGroupTitleLines"});
}

// Where a row highlight belongs now, by its name. Without a section it is dropped.
struct LevelHighlight {
  Text section;
  Text name;
};

// No value means that the row highlight stays one, an empty section that it is dropped. Old group
// levels count from 1 and the new names from 0, so GroupLevel2 goes to section GroupingLevel_2
// with the name GroupingLevel1, while GroupLevel0 is dropped.
std::optional<LevelHighlight> levelOfRowHighlight(TextView name) {
  const auto numberBehind = [&](TextView word) -> std::optional<int> {
    if (name.find(word) == name.npos) return std::nullopt;
    return toInt(name.substr(word.size()));
  };
  if (const auto n = numberBehind(u"GroupLevel")) {
    if (*n < 1) return LevelHighlight{};
    return LevelHighlight{numbered(u"GroupingLevel", *n), u"GroupingLevel" + toText(*n - 1)};
  }
  if (const auto n = numberBehind(u"HierarchySepLines")) {
    return LevelHighlight{numbered(u"Hierarchy", std::max(*n, 1)),
                          *n < 1 ? u"Hierarchy" : u"Hierarchy" + toText(*n - 1)};
  }
  if (numberBehind(u"NodeSepLines")) return LevelHighlight{Text(kNodeLevelSection), u"NodeLevel"};
  return std::nullopt;
}

// The row highlights that stay are numbered without gaps.
void moveRowHighlights(KlBAIniFile& ini) {
  int kept = 0;
  for (int n = 1; ini.existsSection(numbered(u"RowHighlight", n)); ++n) {
    // Counts on existsSection() making the section it finds current.
    const Text section = ini.getSection();
    const std::optional<LevelHighlight> level =
        levelOfRowHighlight(ini.readString(u"HighlightName"));
    if (!level) {
      // If 1 stays, 2 moves to a level and 3 stays, 3 becomes 2. The new number is below n and
      // already vacant, so the renaming overwrites nothing and the loop still finds n + 1.
      if (++kept != n) ini.renameSection(section, numbered(u"RowHighlight", kept));
    } else if (level->section.empty()) {
      ini.deleteSection(section);
    } else {
      ini.writeString(u"HighlightName", level->name);
      // Where two highlights belong to the same level, the later one remains.
      ini.deleteSection(highlightOf(level->section));
      ini.renameSection(section, highlightOf(level->section));
    }
  }
}

// How the nodes of groups were arranged, when one word told it for all levels.
struct OldArrangement {
  bool inOneLine = true;
  bool collapsed = false;
};

OldArrangement takeOldArrangement(KlBAIniFile& ini) {
  takeValue(ini, kLayoutSection, u"BarPositioningInGroup");
  // RY_BP_OVERLAID gives one line and collapsed, RY_BP_COLLAPSED collapsed but not in one line,
  // RY_BP_BELOW neither. Any other word, also an empty one, gives one line, not collapsed.
  const Text word(trim(takeValue(ini, kLayoutSection, u"BarInitialPositioningInGroup")));
  return {.inOneLine = word != u"RY_BP_BELOW" && word != u"RY_BP_COLLAPSED",
          .collapsed = word == u"RY_BP_COLLAPSED" || word == u"RY_BP_OVERLAID"};
}

bool lacksArrangement(const KlBAIniFile& ini) {
  return !ini.existsKey(u"NodesInOneLine") && !ini.existsKey(u"NodesCollapsed") &&
         !ini.existsKey(u"GroupsCollapsed");
}

// Fills only keys that the level lacks. The values come from the settings read beforehand, so
// deleting the old keys at the first level takes nothing from the next ones.
void takeOverParameters(KlBAIniFile& ini, TextView section, const OldGroupingSettings& settings) {
  ini.setSection(section);
  if (!ini.existsKey(u"CalendarGrid")) {
    ini.writeString(u"CalendarGrid", settings.calendarGridsFromScale ? u"FromScale" : u"");
    if (settings.calendarGridsFromScale) ini.writeBool(u"CalendarGridVisible", true);
    takeValue(ini, kBarParameterSection, u"GroupwiseCalendarGrids");
    takeValue(ini, kBarParameterSection, u"AutoGenerateGroupwiseCalendarGrids");
  }
  ini.setSection(section);
  if (const TextView key = u"GroupwiseCalendarGridsUpToLastChild"; !ini.existsKey(key)) {
    ini.writeBool(key, settings.gridsUpToLastChild);
    takeValue(ini, kBarParameterSection, key);
  }
  ini.setSection(section);
  if (const TextView key = u"MoveVerticallyInDiagram"; !ini.existsKey(key)) {
    ini.writeBool(key, settings.nodesChangeRows);
  }
}

// In the current section.
void normalizeGroupingLevel(KlBAIniFile& ini, int index, bool prefixMeantGroupingOn) {
  if (!ini.readString(u"BarGroupBy").empty()) {
    const Switched by = readSwitched(ini, u"BarGroupBy", true);
    // In an old configuration section Grouping has recorded the meaning of NO by now, so NO:5
    // becomes YES:5. In a newer one NO:5 stays, as the level's own switch. NO without a field
    // becomes YES in both.
    if (!by.on && (prefixMeantGroupingOn || !by.namesField())) switchOn(ini, u"BarGroupBy");
  }
  ini.deleteKey(u"BarDeleteEmptyGroups");
  switchOn(ini, u"SortGroupsBy");
  for (const TextView key : {u"SortOverlaidNodesBy", u"SortOptimizedNodesBy"}) {
    if (!readSwitched(ini, key, true).on) switchOn(ini, key);
  }
  writeIfMissing(ini, u"Name", u"GroupingLevel" + toText(index));

  constexpr TextView kPageBreak = u"BarGroupingPagebreakAfterEachGroup";
  // A text that RyDefineMapper does not know is read as yes or no and replaced by the symbolic
  // name for that.
  if (const Text value = ini.readString(kPageBreak);
      !value.empty() && !RyDefineMapper::getValue(value)) {
    ini.writeString(kPageBreak, RyDefineMapper::getYCDefineString(
                                    YCDefineContext::yesNo, KlBATool::evaluateYesString(value)));
  }
}

void convertGroupingLevels(KlBAIniFile& ini, const OldGroupingSettings& settings, bool isOld) {
  OldArrangement arrangement;
  for (int index = 0; ini.existsSection(numbered(u"GroupingLevel", index + 1)); ++index) {
    const Text section = ini.getSection();
    normalizeGroupingLevel(ini, index, isOld);
    if (lacksArrangement(ini)) {
      // Taking the word deletes it, so it is read at the first level and kept for those that
      // follow. If the first level has an arrangement of its own, later ones without one get one
      // line, not collapsed.
      if (index == 0) arrangement = takeOldArrangement(ini);
      ini.setSection(section);
      ini.writeBool(u"NodesInOneLine", arrangement.inOneLine);
      ini.writeBool(u"NodesCollapsed", arrangement.collapsed);
      ini.writeBool(u"GroupsCollapsed", arrangement.collapsed);
    }
    takeOverParameters(ini, section, settings);
    makeHighlightTransparent(ini, section);
  }
}

void makeNodeLevel(KlBAIniFile& ini) {
  ini.setSection(kLayoutSection);
  if (!ini.existsKey(u"BarSortNodesBy")) return;
  const Switched sortBy = readSwitched(ini, u"BarSortNodesBy", true);
  const int nodesPerLine = toInt(readSwitched(ini, u"BarNodeSeparationLines", false).text);
  ini.deleteKey(u"BarSortNodesBy");
  ini.deleteKey(u"BarNodeSeparationLines");

  ini.setSection(kNodeLevelSection);
  // The number alone decides, not the old prefix: 5 gives YES:5, while 0 or less gives NO:1.
  ini.writeYesNoPrefixedString(u"BarNodeSeparationLines", nodesPerLine > 0,
                               toText(std::max(nodesPerLine, 1)));
  ini.writeYesNoPrefixedString(u"SortGroupsBy", true, sortBy.text);
}

}  // namespace

void convertOldGroupingSettings(KlBAIniFile& ini, const OldGroupingSettings& settings) {
  // Comes first because makeGroupingSection() reads BarGroupBy from this section.
  if (!ini.existsSection(kFirstLevelSection)) makeFirstLevel(ini);
  ini.setSection(u"Grouping");
  // Has to be asked before makeGroupingSection() writes both keys.
  const bool isOld = !ini.existsKey(u"GroupingOn") || !ini.existsKey(u"Arrangement");
  if (isOld) {
    makeGroupingSection(ini);
    moveRowHighlights(ini);
  }
  // Follows moveRowHighlights(), which deletes a level's highlight section before it puts a row
  // highlight there; what makeHighlightTransparent() adds here would be lost in the other order.
  convertGroupingLevels(ini, settings, isOld);

  if (!ini.existsSection(kHierarchySection)) makeHierarchy(ini, settings.hierarchyCollapsed);
  ini.setSection(kHierarchySection);
  ini.writeString(u"Name", kHierarchySection);
  switchOn(ini, u"BarHierarchyBy");

  if (!ini.existsSection(kNodeLevelSection)) makeNodeLevel(ini);
  ini.setSection(kNodeLevelSection);
  if (!readSwitched(ini, u"SortGroupsBy", true).on) switchOn(ini, u"SortGroupsBy");
  ini.writeString(u"Name", kNodeLevelSection);
  makeHighlightTransparent(ini, kNodeLevelSection);
}

}  // namespace app
