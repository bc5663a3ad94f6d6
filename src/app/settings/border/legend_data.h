#pragma once

#include "app/engine_names.h"
#include "app/settings/font_data.h"
#include "vocabulary/chart_kinds.h"

namespace app {

class RyLayoutAttributesData;

// Which of its two counts a legend keeps to. With both, the items beyond them aren't shown.
enum class LegendArrangement { fixedToRows, fixedToColumns, fixedToRowsAndColumns };

// How the legend of one kind of chart looks. Lengths are 1/100 mm.
class RyLegendData : public SettingsRecord {
 public:
  RyLegendData(KlBAGlobalDataHolder& owner, ChartKind kind);

  SettingsTable table() override;
  // Older configurations have the fonts, the title and the widths in the section of the boxes.
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;  // marked or not
  // The oldest have the title among the layout attributes. Unless the owner's configuration has one
  // elsewhere, this takes it over and writes the record.
  void importLegendTitle(const RyLayoutAttributesData& layout);

  LegendArrangement getArrangement() const;  // by rows for a name that is none
  void setArrangement(LegendArrangement arrangement);
  int getMaxRows() const { return maxRows_; }
  void setMaxRows(int count) { change(maxRows_, count); }
  int getMaxColumns() const { return maxColumns_; }
  void setMaxColumns(int count) { change(maxColumns_, count); }
  bool isLayerLegendClassical() const { return classical_; }

  int getTopMargin() const { return topMargin_; }
  void setTopMargin(int margin) { change(topMargin_, margin); }
  int getBottomMargin() const { return bottomMargin_; }
  void setBottomMargin(int margin) { change(bottomMargin_, margin); }
  int getMinimalFieldWidth() const { return minimalFieldWidth_; }
  int getMaxLayerWidth() const { return maxLayerWidth_; }

  const Text& getLegendTitle() const { return title_; }
  void setLegendTitle(TextView title) { change(title_, title); }
  bool isLegendTitleVisible() const { return titleVisible_; }
  void setLegendTitleVisible(bool visible) { change(titleVisible_, visible); }

  KlBAFontData& getLegendFont() { return font_; }
  const KlBAFontData& getLegendFont() const { return font_; }
  KlBAFontData& getLegendTitleFont() { return titleFont_; }
  const KlBAFontData& getLegendTitleFont() const { return titleFont_; }

 private:
  TextView section_;
  Text arrangement_;
  int maxRows_ = 1;
  int maxColumns_ = 1;
  bool classical_ = false;
  int topMargin_ = 200;
  int bottomMargin_ = 200;
  int minFieldWidth_ = 2500;
  int minimalFieldWidth_ = -1;
  int maxLayerWidth_ = 7000;
  bool showCurves_ = false;
  bool showDateLine_ = false;
  bool showGrouping_ = false;
  bool showSelection_ = false;
  Text title_;
  bool titleVisible_ = false;
  KlBAFontData font_, titleFont_;
};

// Of what the boxes around a chart have in common.
inline constexpr TextView kTextPlotSection = u"TextPlotBox";

}  // namespace app
