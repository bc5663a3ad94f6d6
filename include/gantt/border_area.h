#pragma once

#include <string>

#include "gantt/enums/formats.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// One of the nine places around a chart, which holds lines of text, a picture or the legend. They
// show on paper and in YcGantt::ExportToFile, and not in the window that RenderPng draws.
//
//   const YcBorderBox title = chart.BorderArea().BorderBox(YcBorderBoxPosition::ycBBXPTopCentered);
//   title.SetType(YcBorderBoxType::ycBBXTText);
//   title.SetText(0, "Workshop, spring 2027");
//   title.SetTextFont(0, {.Size = 16, .Bold = true});
class YcBorderBox : public Handle {
 public:
  // Only one box shows the legend: the one that did so before shows nothing afterwards.
  YcBorderBoxType Type() const;
  void SetType(YcBorderBoxType type) const;
  YcBorderBoxAlignment Alignment() const;
  void SetAlignment(YcBorderBoxAlignment alignment) const;

  // Lines 0 to 6; another throws YcIndexOutOfRangeException. Empty ones take no room. A text may
  // hold "&[Current page]", "&[Number of pages]" and "&[System date]".
  std::string Text(int line) const;
  void SetText(int line, const std::string& text) const;
  // All fonts here have a size from 1, and a name without a comma.
  gantt::TextFont TextFont(int line) const;
  void SetTextFont(int line, const gantt::TextFont& font) const;

  // ycBBXTGraphics shows it alone, as a logo wants. That is 3 cm high, or as many 1/100 mm as
  // ObjectHeight says in the section of its box: [TextPlotBox1] for that at the top left, and so
  // on. With ycBBXTTextWithGraphics it lies behind the texts, stretched over all boxes of the row,
  // in those at the top left and bottom top left only.
  std::string GraphicsFileName() const;
  void SetGraphicsFileName(const std::string& file) const;

  // ---- The legend. These are the same through every box. Its title is hidden at first.

  std::string LegendTitle() const;
  void SetLegendTitle(const std::string& title) const;
  bool LegendTitleVisible() const;
  void SetLegendTitleVisible(bool visible) const;
  gantt::TextFont LegendTitleFont() const;
  void SetLegendTitleFont(const gantt::TextFont& font) const;
  gantt::TextFont LegendFont() const;
  void SetLegendFont(const gantt::TextFont& font) const;

  // Which of the two counts, each from 1 to 1000, it keeps to. With both, the rest isn't shown.
  YcLegendElementsArrangement LegendElementsArrangement() const;
  void SetLegendElementsArrangement(YcLegendElementsArrangement arrangement) const;
  int LegendElementsMaximumRowCount() const;
  void SetLegendElementsMaximumRowCount(int count) const;
  int LegendElementsMaximumColumnCount() const;
  void SetLegendElementsMaximumColumnCount(int count) const;
  // 0 to 1000, in 1/100 mm.
  int LegendElementsTopMargin() const;
  void SetLegendElementsTopMargin(int margin) const;
  int LegendElementsBottomMargin() const;
  void SetLegendElementsBottomMargin(int margin) const;
};

// One row of three boxes above the chart, and two rows below it. From YcGantt::BorderArea.
class YcBorderArea : public Handle {
 public:
  // `ycBBXPLegend` gives the box that shows the legend. Empty when there is no such box.
  YcBorderBox BorderBox(YcBorderBoxPosition position) const;
};

}  // namespace gantt
