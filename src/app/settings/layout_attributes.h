#pragma once

#include <array>

#include "app/chart_types.h"
#include "app/data/field_reference.h"
#include "app/settings/field_references.h"

namespace app {

class RyGlobalDataHolder;
class RyInterface;

// `none` for a component without a scroll bar, and for a name that is no mode.
enum class RyBarScrollBarMode { none = -1, on = 0, off = 1, automatic = 2 };

// How nodes are given their rows.
enum class NodePositioning {
  below = 1,
  viaRowNumbers = 2,
  optimizedFromTop = 4,
  optimizedFromBottom = 8,
  overlaid = 16,
  collapsed = 32,
  viaHierarchy = 64,
};
enum class PositioningKind { current = 0, initial = 1, inHierarchy = 2, initialInHierarchy = 3 };

// Each lies between the diagram and what it names.
enum class RySashType { none = 0, leftTable = 1, rightTable = 2, histogram = 3, additional = 4 };
enum class ComponentSide { left, top, right, bottom };

enum class InfoWindowText { startDate = 0, endDate = 1, centerDate = 2, duration = 3 };

// The layout of a Gantt chart: which components it shows, how they share the room, how high its
// rows are. For a component, sash or index that doesn't exist, getters answer 0, none or an empty
// text, and setters do nothing.
class RyLayoutAttributesData : public FieldReferringRecord {
 public:
  explicit RyLayoutAttributesData(RyGlobalDataHolder* owner = nullptr);

  SettingsTable table() override;
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;

  // Takes the field "IF_ROW" for the row numbers, unless the configuration has said otherwise.
  void connectToDataDefinition(const RyInterface* dataInterface);
  // Drops the references into the table of that kind.
  void resetEncryptedYcDCEntries(TableKind kind);

  // Components. While only the histogram is shown, the switches are those that this takes.
  bool getBarComponentSwitch(RyBarChartComponent component) const;
  void setBarComponentSwitch(RyBarChartComponent component, bool shown);
  bool getBarHistogramOnlyFlag() const { return histogramOnly_; }
  void setBarHistogramOnlyFlag(bool only) { change(histogramOnly_, only); }
  bool getBarDiagramVisibleFlag() const { return diagramVisible_; }
  void setBarDiagramVisibleFlag(bool visible) { change(diagramVisible_, visible); }
  bool getHistogramAboveDiagramFlag() const { return histogramAboveDiagram_; }

  // Unless it is asked for as stored, a mode heeds that only the histogram is shown.
  enum class ScrollBar { asStored, effective };
  RyBarScrollBarMode getVerticalScrollBarMode(RyBarChartComponent component,
                                              ScrollBar which = ScrollBar::effective) const;
  RyBarScrollBarMode getHorizontalScrollBarMode(RyBarChartComponent component,
                                                ScrollBar which = ScrollBar::effective) const;
  void setVerticalScrollBarMode(RyBarChartComponent component, RyBarScrollBarMode mode);
  void setHorizontalScrollBarMode(RyBarChartComponent component, RyBarScrollBarMode mode);

  // Percentages; −1 leaves it to the view. Without its precision flag a ratio is stored whole.
  double getBarDiagramHistogramHeightRatio() const { return heightRatio_; }
  void setBarDiagramHistogramHeightRatio(double ratio) { change(heightRatio_, ratio); }
  double getTableDiagramWidthRatio() const { return leftTableRatio_; }
  void setTableDiagramWidthRatio(double ratio) { change(leftTableRatio_, ratio); }
  double getRightTableDiagramWidthRatio() const { return rightTableRatio_; }
  void setRightTableDiagramWidthRatio(double ratio) { change(rightTableRatio_, ratio); }
  bool getUseHigherTableDiagramWidthRatioPrecisionFlag() const { return preciseWidths_; }
  void setUseHigherTableDiagramWidthRatioPrecisionFlag(bool on) { change(preciseWidths_, on); }
  bool getUseHigherDiagramHistogramHeightRatioPrecisionFlag() const { return preciseHeight_; }
  void setUseHigherDiagramHistogramHeightRatioPrecisionFlag(bool on) { change(preciseHeight_, on); }

  bool getFitDiagramIntoWindowFlag() const { return fitDiagramIntoWindow_; }
  bool getAdaptViewHeightToChartFlag() const { return adaptViewHeight_; }
  bool getAdaptViewWidthToChartFlag() const { return adaptViewWidth_; }
  // In thousandths; −1 for none. It is stored as a whole factor.
  int getInitialZoomFactor() const { return zoomFactor_; }
  void setInitialZoomFactor(int factor) { change(zoomFactor_, factor); }

  // Sashes, in pixels.
  int getBarSashThickness(RySashType sash) const;
  static int clampSashThickness(int thickness);
  bool getTwinLineSashPhantomFlag() const { return twinLineSashPhantom_; }

  // Colours, as texts; empty when they aren't set.
  Text getPaneColor(RyBarChartComponent component) const;
  const Text& getBarListTitleColor() const { return listTitleColor_; }
  const Text& getBarWindowBackgroundColor() const { return backgroundColor_; }

  // Rows; lengths are 1/100 mm.
  int getBarRowHeight() const;
  void setBarRowHeight(int height) { change(rowHeight_, height); }
  int getBarRowMargins() const { return rowMargins_; }
  void setBarRowMargins(int margins) { change(rowMargins_, margins); }
  int getBarNoOfInitialRows() const { return showsOnlyHistogram() ? 0 : initialRows_; }
  void setBarNoOfInitialRows(int count) { change(initialRows_, count); }
  int getBarRowNumberOffset() const { return rowNumberOffset_; }
  int getBarNodeRowFieldId() const { return rowField_; }  // below 0: none
  void setBarNodeRowFieldId(int entry) { change(rowField_, entry); }
  int getBarSepGroupBy() const { return separationField_; }
  int getBarSepDistance() const { return separationDistance_; }
  void setBarSepDistance(int distance) { change(separationDistance_, distance); }
  NodePositioning getPositioning(PositioningKind kind) const;
  void setPositioning(PositioningKind kind, NodePositioning positioning);

  // Nodes and links.
  bool getAssignCalendarToNodeFlag() const { return assignCalendarToNode_; }
  void setAssignCalendarToNodeFlag(bool on) { change(assignCalendarToNode_, on); }
  bool getNodeCalendarInterruptionFlag() const { return calendarInterruption_; }
  void setNodeCalendarInterruptionFlag(bool on) { change(calendarInterruption_, on); }
  bool getShowNonWorkIntervalShapeLikeOriginalFlag() const { return nonWorkLikeOriginal_; }
  bool getShowLogicFlag() const { return showLogic_; }
  void setShowLogicFlag(bool on) { change(showLogic_, on); }

  const Text& getBarLegendTitle() const { return legendTitle_; }
  void setBarLegendTitle(TextView title) { change(legendTitle_, title); }

  // The window that tells the dates of a bar while it is dragged.
  bool getBarShowInfoWindow() const { return infoWindowVisible_; }
  void setBarShowInfoWindow(bool visible) { change(infoWindowVisible_, visible); }
  Text getInfoWindowOutputFormat(InfoWindowText which) const;
  void setInfoWindowOutputFormat(InfoWindowText which, TextView format);
  const Text& getInfoWindowReferenceDate() const { return referenceDate_; }
  void setInfoWindowReferenceDate(TextView date) { change(referenceDate_, date); }
  bool getInfoWindowUseReferenceDate() const { return useReferenceDate_; }
  void setInfoWindowUseReferenceDate(bool use) { change(useReferenceDate_, use); }

 private:
  std::vector<int*> fieldReferences() override { return {&rowField_, &separationField_}; }

  std::vector<SettingKey> layoutSettings();
  std::vector<SettingKey> componentSettings();
  void takeOverInfoWindowKey(KlBAIniFile& ini);
  void dropWhitePaneColors();
  bool showsOnlyHistogram() const;

  RyGlobalDataHolder* holder_;

  std::array<bool, kComponentCount> shown_{};
  std::array<Text, kComponentCount> paneColors_;
  bool histogramOnly_ = false;
  bool diagramVisible_ = true;
  bool histogramAboveDiagram_ = false;
  bool histogramShowsMovingNode_ = false;
  Text diagramVerticalBar_ = u"RY_SCROLL_BAR_AUTO";
  Text diagramHorizontalBar_ = u"RY_SCROLL_BAR_ON";
  Text histogramVerticalBar_ = u"RY_SCROLL_BAR_ON";
  Text histogramHorizontalBar_ = u"RY_SCROLL_BAR_OFF";

  double heightRatio_ = 300;
  double leftTableRatio_ = -1;
  double rightTableRatio_ = -1;
  bool preciseWidths_ = false;
  bool preciseHeight_ = false;
  bool fitDiagramIntoWindow_ = false;
  bool adaptViewHeight_ = false;
  bool adaptViewWidth_ = false;
  int zoomFactor_ = -1;
  std::array<int, 5> sashThicknesses_{0, 4, 4, 4, 4};  // by RySashType
  bool twinLineSashPhantom_ = false;
  Text listColor_, listTitleColor_, backgroundColor_;

  int rowHeight_ = 500;
  int rowMargins_ = 0;
  int initialRows_ = 1;
  int rowNumberOffset_ = 2;
  int rowField_ = kFieldNotConfigured;
  int separationField_ = kNoField;
  int separationDistance_ = 200;
  std::array<NodePositioning, 4> positionings_;  // by PositioningKind

  bool assignCalendarToNode_ = true;
  bool calendarInterruption_ = true;
  bool nonWorkLikeOriginal_ = false;
  bool showLogic_ = true;
  bool considerPorts_ = false;
  Text loadChartsBy_;

  Text legendTitle_;
  bool legendCombinesLayers_ = false;
  bool legendOnlyInPrint_ = true;

  bool infoWindowVisible_ = false;
  std::array<Text, 4> infoFormats_;  // by InfoWindowText
  Text referenceDate_;
  bool useReferenceDate_ = false;
};

}  // namespace app
