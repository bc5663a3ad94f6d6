#pragma once

// Older configurations kept the grouping in section "LayoutAttributes", among the parameters and in
// numbered row highlights. These bring it into the sections of the levels.
namespace app {

class KlBAIniFile;

// What the document's settings have read from keys that now belong to the levels.
struct OldGroupingSettings {
  bool hierarchyCollapsed = false;
  bool calendarGridsFromScale = false;
  bool gridsUpToLastChild = true;
  bool nodesChangeRows = true;
};

// Afterwards there are the section "Grouping", a hierarchy, a node level and at least one grouping
// level. A configuration that is up to date stays as it is.
void convertOldGroupingSettings(KlBAIniFile& ini, const OldGroupingSettings& settings);

}  // namespace app
