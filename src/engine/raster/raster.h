#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "engine/raster/band_list.h"
#include "engine/raster/column_overlaps.h"
#include "engine/raster/row_stripes.h"

namespace engine {

class YcAdjustBand;

// While layout is suspended bands only have to keep their order, and get these extents.
constexpr int32_t provisionalExtent = 30000;
constexpr int32_t provisionalNodeExtent = 27000;  // of the node band of a rank
constexpr int32_t provisionalTrackExtent = 300;   // of sub-bands for links

// The skeleton of a chart: its rows and its columns, each starting where the one before ends. Every
// graph object lies in one of each. A new raster has
//
//   rows      fixed  fixed  adjust  fixed  fixed
//   columns          fixed  adjust  fixed
//
// and all others go in before the adjust bands.
//
// What lies at a place is found by raster_search.h, raster_growth.h makes bands for places beyond
// the last one, and raster_paint.h draws them all.
class YcRaster : public KlObject {
  KL_CLASS(246)

 public:
  static constexpr int maxBands = 71582;  // of one direction

  YcRaster();  // to be loaded
  explicit YcRaster(YcChart& chart, bool columnsOverlap = false);
  ~YcRaster() noexcept override;

  YcChart& getChart() const { return *chart_; }
  int32_t getExtent(Axis axis) const { return of(axis).extent; }
  int32_t getHeight() const { return getExtent(Axis::row); }
  int32_t getWidth() const { return getExtent(Axis::column); }

  // Finding bands; null where there is none. A sub-band has the index and number of its root.
  const BandList& bands(Axis axis) const { return of(axis).bands; }
  YcBand* getBandAtIndex(Axis axis, int index) const { return bands(axis).at(index); }
  int getBandIndex(const YcBand& band) const;  // −1 when it is not here
  // Numbers are indexes, but an opening or closing band shares that of the band behind it, and a
  // centre band that of its rank. The last band has none.
  int getBandNo(const YcBand& band) const;
  YcBand* getBandByNo(Axis axis, int number) const;
  YcAdjustBand& getAdjustBand(Axis axis) const;
  YcBand* getFirstBand(Axis axis, BandType types) const;
  YcBand* getLastBand(Axis axis, BandType types) const;
  // From null: the first or last one. From a sub-band: among its siblings. `stop` ends the search.
  YcBand* getNextBand(Axis axis, const YcBand* band, BandType types,
                      BandType stop = BandType::none) const;
  YcBand* getPrevBand(Axis axis, const YcBand* band, BandType types,
                      BandType stop = BandType::none) const;
  YcBand* getNeighbor(const YcBand& band, Edge towards, BandType types,
                      BandType stop = BandType::none) const;
  // With both ends; none when `last` lies before `first`.
  std::vector<YcBand*> getBandsBetween(const YcBand& first, const YcBand& last) const;
  int countBandsBetween(const YcBand& after, const YcBand& last, BandType types) const;
  // From the first to the last band of those types; nothing without one.
  std::optional<Span> getSpanOf(Axis axis, BandType types) const;
  std::optional<Span> getContentSpan(Axis axis) const { return getSpanOf(axis, contentOf(axis)); }
  std::optional<Span> getTimeBandRange() const;  // in bar charts

  // Files may name bands beyond which `deleteEmptyBands` deletes nothing but what is in their way.
  YcBand* getRangeReference(Axis axis, Edge edge) const {
    return of(axis).references[edge == Edge::end].get();
  }

  // New bands. A full list is Result::tooManyBands. With `atStart` and `atEnd` a reference becomes
  // the parent of the new band; beside a sub-band, the new band is its sibling.
  YcBand* insertBand(Axis axis, BandType type, Placement placement, YcBand* reference = nullptr);
  // The chart's own kind, in its default size, as many as there is room for. Answers the last one
  // made (in a chart with link bands, beside a reference, the first); without any the reference.
  YcBand* insertBands(int count, Axis axis, Placement placement, YcBand* reference = nullptr);
  int32_t getDefaultSize(Axis axis) const;
  int roomForBands(Axis axis) const;      // how many of them still fit into the list
  bool getsCenterBands(Axis axis) const;  // for links: one behind each of its ranks
  void addLinkBands();                    // a centre band for each rank that has none
  // Within their list, where they then follow each other in this order. Outer bands stay, and so
  // does a rank with its centre band. O(n log n), however many they are.
  void moveBands(std::span<const Ref<YcBand>> moved, Placement placement, YcBand& target);
  std::function<void()> progressCallback;  // after every ten of many new bands

  // Objects enter and leave bands here, and the raster follows. A null band is ignored. When an
  // insertion fails, the object is where it was before. The result of a removal tells whether the
  // band went with its last object.
  void insertGraphObject(YcGraphObject& object, YcBand* band);
  void insertGraphObject(YcGraphObject& object, YcBand* first, YcBand* second);  // in that order
  bool removeGraphObject(YcGraphObject& object, YcBand* band);
  PerAxis<bool> deleteEmptiedBands{true, true};

  // Deleting bands. False when it stays: it has users or objects, or it is a fixed or adjust band.
  bool deleteBandIfEmpty(YcBand* band);
  // All of them, or those `atStart` or `atEnd`. The count includes those that refused.
  int deleteEmptyBands(Axis axis, std::optional<Placement> where = {});
  void removeAllBands();  // as the chart shuts down

  // Widths; the results are the changes. `updateBandWidth` is what callers want after they have
  // changed a band: its followers move, and the adjust band and the border boxes follow. It does
  // nothing while layout is suspended. `adjustBandWidth` is the band and its followers alone.
  int32_t updateBandWidth(YcBand* band);
  int32_t remeasureBand(YcBand* band);  // YcBand::calcMaxWidth first
  int32_t adjustBandWidth(YcBand* band);
  void setBandSize(YcBand& band, int32_t least);
  // Without an edge both margins.
  int32_t setBandMargin(YcBand& band, std::optional<Edge> edge, int32_t margin);
  void shiftBandsAfter(YcBand& band, int32_t delta);
  // All bands of a direction. `full`: they measure their objects anew, and overlaps are undone.
  void recalcBands(Axis axis, bool full = true);
  // What follows a layout: overlaps, adjust band, border boxes, frames. Without an axis for both.
  void recalcLayout(std::optional<Axis> axis = {});
  void adjustFrameBands();
  // For those who have moved bands themselves, the first one from there.
  void bandsHaveMoved(Axis axis, std::optional<int32_t> from);
  ColumnOverlaps overlaps{*this};

  // The bands at a place. A border belongs to both bands, and the first one answers.
  YcBand* getBandAt(Axis axis, int32_t coordinate) const;  // below 0 counts as 1
  std::vector<YcBand*> getBandsAt(Axis axis, int32_t coordinate) const;
  Crossing getBandsAtPoint(PointWd point) const;
  std::vector<YcBand*> getBandsIn(Axis axis, Span range) const;

  RowStripes stripes;

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  struct Direction {
    BandList bands;
    int32_t extent = 0;           // where the last band ends
    Ref<YcBand> references[2]{};  // at the start, and at the end
  };
  Direction& of(Axis axis) { return directions_[axis]; }
  const Direction& of(Axis axis) const { return directions_[axis]; }

  int numberAt(Axis axis, int index) const;
  YcBand* walk(Axis axis, int index, Edge towards, BandType types, BandType stop) const;
  int firstIndexReaching(Axis axis, int32_t coordinate) const;

  void insertIntoList(YcBand& band, Placement placement, YcBand* reference);
  void enterList(YcBand& band, int index);
  Ref<YcBand> leaveList(YcBand& band);
  bool deleteSubBand(YcBand& band);
  bool deleteListedBand(YcBand& band);
  void noteRemoval(YcBand& band);

  void moveBandsFrom(Axis axis, int index, int32_t delta);
  bool takeExtent(Axis axis);
  void reportExtent(Axis axis);
  void invalidateFrom(Axis axis, int32_t coordinate);
  void followChange(Axis axis);

  YcChart* chart_ = nullptr;  // holds the raster
  PerAxis<Direction> directions_;
};

// Emptied bands stay for the time of a scope.
class [[nodiscard]] KeepEmptiedBands {
 public:
  explicit KeepEmptiedBands(YcRaster& raster)
      : raster_(raster), old_(std::exchange(raster.deleteEmptiedBands, {false, false})) {}
  ~KeepEmptiedBands() { raster_.deleteEmptiedBands = old_; }
  KeepEmptiedBands(const KeepEmptiedBands&) = delete;
  KeepEmptiedBands& operator=(const KeepEmptiedBands&) = delete;

 private:
  YcRaster& raster_;
  PerAxis<bool> old_;
};

}  // namespace engine
