#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/layers.h"
#include "gantt/format.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

class YcNode;

// One of the rectangles, lines and symbols that bars are made of. A node has each visible layer
// whose filter accepts it, and a phase only those whose filter asks for phases, as the built-in
// "Summaries" does. The built-in layers are "Task", "Done", "Milestone" and "Summary".
//
//   YcLayer task = chart.LayerCollection().LayerByName("Task");
//   task.SetShape(YcLayerShape::ycAllRoundedRectangleLayer);
//   task.SetBackgroundColorDataFieldIndex(7);  // the colour of each bar by its team
//   task.SetBackgroundColorMapName("Teams");  // see gantt/map.h
//
// Late tasks in red, with the filter "Late" that gantt/filter.h shows:
//
//   YcLayer late = chart.LayerCollection().Copy("Task", "Late");
//   late.SetFilterName("Late");
//   late.SetBackgroundColor(0xFFE05050);
//   late.PutInOrderAfter("Task");  // so that "Done" stays in sight
//   chart.LayerCollection().Update();
//
// A new layer reaches from Start to End, and is cut by a black line where its calendar has no work
// time. A baseline below each bar is drawn through, as "Task" is. It needs two fields of its own
// for dates, which YcDataTableFieldCollection::Add makes while there are no records:
//
//   YcLayer baseline = chart.LayerCollection().Add("Baseline");
//   baseline.SetStartDataFieldIndex(8);
//   baseline.SetEndDataFieldIndex(9);
//   baseline.SetNonWorkIntervalShape(YcNonWorkIntervalShape::ycNo);
//   baseline.SetHeight(80);
//   baseline.SetVerticalOffset(290);
//   chart.LayerCollection().Update();
//   chart.SetAllLayersMovingTogetherAlways(false);  // it stays when the bar is dragged
//
// Files have their columns in the order of the fields. Where a sheet has a ninth column of its own,
// such as "Cost", add a field for that first; the dates are then fields 9 and 10. Otherwise the
// baseline is written over that column.
//
// A copy of it with the filter "Summaries" shows the baseline of phases.
//
// Lengths are 1/100 mm. A change shows in the next picture. Colours and lines cost the same in a
// chart of any size; all that moves or chooses bars goes over all nodes, so put SuspendUpdate
// around several such changes.
//
// A data field is −1 for none, and −5 to −11 are what the chart itself knows about a bar: see
// YcFilterSubConditionBarDataField. One that doesn't exist throws YcIndexOutOfRangeException. The
// name of a map or filter is empty for none. An unknown one throws YcElementDoesNotExistException,
// one of another type YcInvalidMapTypeException or YcInvalidFilterTypeException. Where the data of
// a node give nothing, the plain value holds.
class YcLayer : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming a layer that a link appearance or a
  // curve uses.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // The whole layer as one text, for AddBySpecification of any control that has its filter and
  // maps.
  std::string Specification() const;
  // Later layers are drawn over earlier ones. An empty name means the first place.
  void PutInOrderAfter(const std::string& name) const;

  // ---- Which nodes have it

  bool Visible() const;
  void SetVisible(bool visible) const;
  std::string FilterName() const;  // of a filter for nodes; empty: for all
  void SetFilterName(const std::string& name) const;
  // One layer may show where the bars of a row overlap, and is then no part of any bar. It lies
  // below them in the margin of the row, whatever its offset, unless the configuration has another
  // "OverlapLayerPosition": so a height of 60 suits it. For a symbol, that throws
  // YcInvalidOverlapLayerTypeException.
  bool UsedAsOverlapLayer() const;
  void SetUsedAsOverlapLayer(bool used) const;

  // ---- The time that it spans. A symbol has only a start: the others read −1, and are not set.

  int StartDataFieldIndex() const;
  void SetStartDataFieldIndex(int field) const;
  int EndDataFieldIndex() const;
  void SetEndDataFieldIndex(int field) const;
  int DurationDataFieldIndex() const;  // in the project's time unit
  void SetDurationDataFieldIndex(int field) const;
  int CompletionDataFieldIndex() const;  // the percentage of the span that is drawn
  void SetCompletionDataFieldIndex(int field) const;
  // Its width in the bar of this node; −1 when that has no such layer, and for an empty handle.
  int CalculateCurrentWidth(const YcNode& node) const;

  // ---- Shape and place

  // A symbol for the overlap layer throws YcInvalidOverlapLayerTypeException.
  YcLayerShape Shape() const;
  void SetShape(YcLayerShape shape) const;
  YcNonWorkIntervalShape NonWorkIntervalShape() const;
  void SetNonWorkIntervalShape(YcNonWorkIntervalShape shape) const;
  // The picture of a ycBitmapLayer. A bar that has none shows an empty square, so use a filter.
  std::string GraphicsFileName() const;
  void SetGraphicsFileName(const std::string& file) const;
  int GraphicsFileNameDataFieldIndex() const;
  void SetGraphicsFileNameDataFieldIndex(int field) const;
  std::string GraphicsFileNameMapName() const;  // a ycGraphicsFileMap
  void SetGraphicsFileNameMapName(const std::string& name) const;

  int Height() const;  // a negative one is drawn as 0
  void SetHeight(int height) const;
  int HeightDataFieldIndex() const;
  void SetHeightDataFieldIndex(int field) const;
  std::string HeightMapName() const;  // a ycMillimeterMap
  void SetHeightMapName(const std::string& name) const;

  // From the middle of the bar. This one counts downwards, one that comes from data upwards.
  int VerticalOffset() const;
  void SetVerticalOffset(int offset) const;
  int VerticalOffsetDataFieldIndex() const;
  void SetVerticalOffsetDataFieldIndex(int field) const;
  std::string VerticalOffsetMapName() const;  // a ycMillimeterMap
  void SetVerticalOffsetMapName(const std::string& name) const;
  // Of a symbol, in percent of its width: −50 to 50, else YcOutOfRangeException.
  int HorizontalOffset() const;
  void SetHorizontalOffset(int percent) const;

  // ---- The fill. Both colours keep their alpha.

  Argb BackgroundColor() const;
  void SetBackgroundColor(Argb color) const;
  int BackgroundColorDataFieldIndex() const;
  void SetBackgroundColorDataFieldIndex(int field) const;
  std::string BackgroundColorMapName() const;  // a ycColorMap
  void SetBackgroundColorMapName(const std::string& name) const;

  YcFillPattern Pattern() const;  // 40 to 44 are drawn in PatternColor alone
  void SetPattern(YcFillPattern pattern) const;
  int PatternDataFieldIndex() const;
  void SetPatternDataFieldIndex(int field) const;
  std::string PatternMapName() const;  // a ycPatternMap
  void SetPatternMapName(const std::string& name) const;

  Argb PatternColor() const;
  void SetPatternColor(Argb color) const;
  int PatternColorDataFieldIndex() const;
  void SetPatternColorDataFieldIndex(int field) const;
  std::string PatternColorMapName() const;  // a ycColorMap
  void SetPatternColorMapName(const std::string& name) const;

  bool ThreeDEffect() const;
  void SetThreeDEffect(bool raised) const;

  // ---- The outline

  Argb LineColor() const;  // every colour but 0 becomes opaque
  void SetLineColor(Argb color) const;
  int LineColorDataFieldIndex() const;
  void SetLineColorDataFieldIndex(int field) const;
  std::string LineColorMapName() const;  // a ycColorMap
  void SetLineColorMapName(const std::string& name) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  // 1 to 4 are pixels, more is 1/100 mm. Less than 1 throws YcOutOfRangeException.
  int LineThickness() const;
  void SetLineThickness(int thickness) const;

  // ---- Label and legend

  YcLayerFormat Format() const;
  // Whether the fields beside the layer keep to its height, and those above and below it to its
  // width.
  YcLabelSizeDependence LabelSizeDependence() const;
  void SetLabelSizeDependence(YcLabelSizeDependence dependence) const;
  bool VisibleInLegend() const;
  void SetVisibleInLegend(bool visible) const;
  // Without one, the legend shows the text of the entry that gives a bar its colour, or the name.
  std::string LegendText() const;
  void SetLegendText(const std::string& text) const;

  // ---- Whether bars that are dragged snap to its ends

  bool StartSnapTarget() const;
  void SetStartSnapTarget(bool snaps) const;
  bool EndSnapTarget() const;
  void SetEndSnapTarget(bool snaps) const;
};

// The layers of a chart, in the order in which they are drawn: YcGantt::LayerCollection.
class YcLayerCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcLayer LayerByName(const std::string& name) const;
  YcLayer LayerByIndex(int index) const;
  Iterator<YcLayer> begin() const;
  Iterator<YcLayer> end() const;
  YcLayer FirstLayer() const;
  YcLayer NextLayer() const;  // empty behind the last

  // A new layer stands last, and shows after Update. A name that is empty or taken throws.
  YcLayer Add(const std::string& name) const;
  YcLayer Copy(const std::string& name, const std::string& newName) const;
  YcLayer AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for one that a link appearance or a curve uses.
  bool Remove(const std::string& name) const;
  void Update() const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
