#pragma once

#include <cstdint>

#include "app/engine_names.h"
#include "app/settings/setting.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/client.h"
#include "vocabulary/marking.h"

namespace app {

class RyGlobalDataHolder;

// When values get their defaults: as the control starts, with its document, with a chart's layout.
enum class MasterSettingsGroup { control = 0, document = 1, layout = 2 };

enum class LinkAppearanceKind { marked = 0, normal = 1, critical = 2, interface = 3 };

struct LineAppearance {
  int style;  // a LineType
  int width;
  int color;  // an index into the client's palette
  bool operator==(const LineAppearance&) const = default;
};

// General switches, which stand in several sections of the configuration: mark types, the looks of
// links and borders, pane colours, formats and the language. The values are kept as texts; most of
// them can be read and set by their SettingId.
class RyMasterSettingsData : public SettingsRecord {
 public:
  explicit RyMasterSettingsData(RyGlobalDataHolder& owner);

  SettingsTable table() override;

  // The group's defaults, then the keys of older configurations, then all of today's.
  void readAll(KlBAIniFile& ini, MasterSettingsGroup group);
  void setDefaults(MasterSettingsGroup group);
  void importOlderKeys(KlBAIniFile& ini);
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  // Marked or not.
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;

  void setStringValue(int id, TextView text) override;
  // For the values that are "YES" or "NO".
  bool isSwitchOn(int id) const;

  const Text& getGenDateInputFormat() const { return dateInputFormat_; }
  int getGenBaseYear() const { return baseYear_; }  // −1: none
  bool getObserveDSTFlag() const { return observeDST_; }
  DateLanguage getGenOutputLanguage() const;
  int getFontThreshold() const;
  int getZoomFactorRelative() const { return toInt(zoomFactorRelative_); }

  MarkType getNodeMarkType(ChartKind kind = ChartKind::bar) const;
  MarkType getFieldMarkType(ChartKind kind = ChartKind::bar) const;
  MarkType getBarBaselineMarkType() const;
  MarkType getBarGrouplineMarkType() const;

  bool getBarLinksVisibleFlag() const;
  void setBarLinksVisibleFlag(bool visible) { change(linksVisible_, visible ? u"YES" : u"NO"); }
  bool getBarInterfaceNodesFlag() const;

  // These enter their colours into the client's palette. A colour that isn't set is Color::none.
  LineAppearance getLineAppearance(TextView text) const;  // such as "YC_SOLID,2,RGB(0,0,255)"
  LineAppearance getLinkAppearance(LinkAppearanceKind kind) const;
  LineAppearance getChartBorderAppearance(ChartKind kind = ChartKind::bar) const;
  int getPaneColorIndex(ChartKind kind = ChartKind::bar) const;
  int getPaneBorderColorIndex() const;
  int getPaneAlternateColorIndex() const;
  int getSelectedRowColorIndex() const;

 private:
  std::vector<SettingKey> generalSettings();
  SettingKey ofDocuments(TextView section, TextView key, TextView ifMissing);
  void importOlderBorder(KlBAIniFile& ini);
  void noteComponents();

  RyGlobalDataHolder& holder_;

  Text dateInputFormat_;
  int baseYear_ = -1;
  bool observeDST_ = true;
  Text outputLanguage_ = u"YC_ENGLISH";
  Text fontThreshold_, zoomFactorRelative_, calendarDirectory_;

  Text useComponents_, componentsInUse_, netNodeMoveable_, nodeChangesGroup_;
  Text standardsIntoNew_ = u"NO";

  Text baselineMark_, grouplineMark_, nodeMark_, fieldMark_;
  Text markedLink_, normalLink_, interfaceLink_, criticalLink_, criticalFilter_;
  Text linksVisible_, interfaceNodes_, arrowLinks_, straightLinks_, distinguishableLinks_;
  Text chartBorder_, paneColor_, paneBorderColor_, paneAlternateColor_, selectedRowColor_;

  // Of network and tree charts, which only older keys set.
  Text netNodeMark_, netFieldMark_, netChartBorder_, netPaneColor_;
};

}  // namespace app
