#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/scales/grids/grid.h"

namespace calendar {
class GsCalendar;
}

namespace engine {

// Divides a row band into the rows of a folded time section, such as one for each day of the week.
// Rows in which the calendar has no work are hidden. It draws nothing itself.
//
// Rows count from 0, offsets from the top of the grid. Fewer than two rows are no grid: all heights
// and offsets are 0 then. Queries cost one scan of the calendar after each of its changes.
class YcBandGrid : public YcGrid {
  KL_CLASS(2136, 2136, YcGrid::classId, YcGridAndLineBase::classId, YcGraphObject::classId)

 public:
  explicit YcBandGrid(KlSystem* system);
  ~YcBandGrid() noexcept override;
  GridKind getKind() const override { return GridKind::bandGrid; }

  calendar::GsCalendar* getCalendar() const { return calendar_.get(); }
  void setCalendar(calendar::GsCalendar* calendar);

  int getRowCount() const;  // the most periods per range among its sections
  bool isRowHidden(int row) const;
  int32_t getHeight() const override;
  int32_t getRowHeight(int row) const;  // 0 when hidden
  // At least 1. Rows outside the grid stand for the nearest one.
  int32_t getRowCenterOffset(int row) const;
  int32_t getRowTop(int row) const;          // from the row count on: the bottom of the grid
  int getRowAtOffset(int32_t offset) const;  // below the grid: the row count

  // It can serve several bands. The first one is its axis band, and the one that it can leave
  // itself.
  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  bool isPlaced() const override { return getAxisBand() || servedBands_ > 0; }
  void removeFromRaster() override;

  RectWd getBoundingBox() const override { return {0, 0, 100000, 100000}; }
  void copyAttributesTo(YcGridAndLineBase& other) const override;
  void fields(Fields& fields) override;

  int32_t rowHeight = -1;

 protected:
  void drawGrid(const GridPass&, const KlSection&) override {}

 private:
  // What the hidden rows depend on.
  struct Basis {
    Seconds start = 0;
    Seconds end = 0;
    int rowCount = 0;
    Seconds periodLength = 0;
    uint32_t workStamp = 0;
    bool operator==(const Basis&) const = default;
  };
  // Rows that are shown, one after the other.
  struct Run {
    int first;
    int end;
    int shownBefore = 0;

    int shownUpTo(int row) const { return shownBefore + std::min(row, end) - first; }
  };
  const std::vector<Run>& getShownRuns() const;
  std::vector<Run> findRowsWithWork() const;
  int32_t heightOf(int rows) const { return limited(int64_t{std::max(rowHeight, 0)} * rows); }
  int countShownBefore(int row) const;

  int servedBands_ = 0;
  Ref<calendar::GsCalendar> calendar_;
  mutable std::optional<Basis> scanned_;
  mutable std::vector<Run> shownRuns_;
};

}  // namespace engine
