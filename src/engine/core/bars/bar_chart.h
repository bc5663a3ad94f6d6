#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "engine/core/chart/chart.h"
#include "vocabulary/bars.h"
#include "vocabulary/marking.h"

namespace engine {

class TreeLines;
class YcGraphObjBand;
class YcLayerDef;
class YcTimeBand;
enum class BarEnd;

// How bars are measured where overlaps are looked for.
struct OverlapMeasure {
  ExtentMode mode = ExtentMode::byDefault;
  bool withSymbols = true;
};

// The plain values of a bar chart.
struct BarSettings {
  OverlapMeasure forOverlapBars;
  OverlapMeasure forSubRows;

  // Packing. A cluster ranks by its sub-row code, else by the largest row key of its bars.
  bool clusterBySubRowCode = true;
  bool groupBySortKey = false;      // bars of one row key are packed together, as far as they fit
  bool pointChoosesSubRow = false;  // when a node is placed at a point
  bool rowLayoutActive = true;      // off: a packed sub-row keeps its height when it is emptied

  LabelPlacement labelPlacement = LabelPlacement::firstPart;
  bool continuationSymbols = false;  // of layers that leave it to the chart
  bool straightLinksInRow = false;

  // Only callers and files know these.
  WorkTimeMode workTimeMode = WorkTimeMode::always;
  bool groupRowsByKey = false;
  bool ignoreRowGroups = false;
  bool extentCacheEnabled = true;
};

// The Gantt chart: bars in row bands, placed by their dates in a time band, between table columns.
// Its larger topics are sub_rows.h, row_packing.h, row_overlaps.h and tree_lines.h.
class YcBarChart : public YcChart {
  KL_CLASS(1701, 1701, YcChart::classId)

 public:
  explicit YcBarChart(KlSystem* system);
  ~YcBarChart() noexcept override;

  ChartKind getKind() const override { return ChartKind::bar; }
  BarSettings barSettings;
  // With the client's default in the place of ExtentMode::byDefault.
  OverlapMeasure getOverlapBarMeasure() const;
  OverlapMeasure getSubRowMeasure() const;

  // It has one more table, for layer definitions.
  TypedTable getTable(ClassId classId) override;
  ClassId getClassOfType(int typeCode) override;
  ClassId getOwnerClassId() const override { return classId; }
  void createObjectTable(ClassId classId, int tableType) override;
  KlObjectTable* findTable(ClassId classId) const override;

  // What a marked layer and a marked field of a label look like. The setters answer
  // Result::outOfRange for a type that layers cannot show, else 0.
  MarkType getLayerMarkType() const { return layerMarkType_; }
  int setLayerMarkType(MarkType type);
  MarkType getLayerFieldMarkType() const { return layerFieldMarkType_; }
  int setLayerFieldMarkType(MarkType type);

  // The symbol layer that shows that a bar goes on; a triangle until another one is set.
  YcLayerDef& getContinuationDef(BarEnd end);
  void setContinuationDef(BarEnd end, YcLayerDef* symbolLayer);

  // New rows get an overlap bar in the look of this layer; may be null.
  YcLayerDef* getOverlapLayerDef() const { return overlapLayerDef_.get(); }
  void setOverlapLayerDef(YcLayerDef* definition);
  // Gives one row an overlap bar, another look for it, or with null none.
  void updateOverlapBar(YcBand& row, YcLayerDef* definition);
  YcGraphObject* getOverlapBar(YcBand& row) const override;  // also for its sub-rows

  // Between two sub-rows of a packed row.
  int32_t getSubRowGap() const { return subRowGap_; }
  void setSubRowGap(int32_t gap);
  void setSubRowMarginMode(bool on) override;

  YcTimeBand* findTimeBand() const;   // the first one; null without one
  int32_t getTimeBandOffset() const;  // its start, from the end of the first column band
  int countTableColumns() const;      // the column bands before it
  TreeLines& treeLines() const { return *treeLines_; }

  YcBand* createBand(Axis axis, Placement placement, YcBand* reference) override;
  void bandInserted(YcBand& band) override;
  void noteBandRemoved(YcBand& band) override;
  void noteTableChanged() override;
  // Into the sub-row that suits the node's sub-row code.
  void placeNode(YcStructNode& node, YcBand& row, YcBand& column) override;
  PerAxis<bool> removeNode(YcStructNode& node) override;
  int32_t getRowBandHeight(YcBand& row) const override;

  YcLinkLayouter* getLinkLayouter(bool useDefault = true) override;
  int32_t getLinkCornerRadius(bool resolve = true) const override;
  int32_t getLinkTrackWidth(bool resolve = true) const override;
  int32_t getPortSymbolSize() const override;

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  std::unique_ptr<ChartOutput> makeOutput() override;

 private:
  Ref<KlObjectTable> layerDefs_;
  Ref<YcLayerDef> overlapLayerDef_;
  std::array<Ref<YcLayerDef>, 2> continuationDefs_;
  std::unique_ptr<TreeLines> treeLines_;
  MarkType layerMarkType_ = MarkType::frame;
  MarkType layerFieldMarkType_ = MarkType::handles;
  int32_t subRowGap_ = 200;
};

}  // namespace engine
