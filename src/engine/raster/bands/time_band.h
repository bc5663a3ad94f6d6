#pragma once

#include <optional>

#include "canvas/painter.h"
#include "engine/raster/bands/list_band.h"
#include "engine/raster/bands/track_index.h"
#include "foundation/axis/time_axis.h"

namespace engine {

// Where a time lies, seen from a band.
enum class TimePlace { before = -1, inside = 0, after = 1 };

// The column that carries a time axis: it turns the times between its start and its end into x and
// back. Its width is what the axis gives that range.
//
// Conversions raise Result::noTimeAxis, then noStartTime or noEndTime, where those are missing.
class YcTimeBand : public ListBand {
  KL_CLASS(1602, 1602, 52)

 public:
  using Outside = KlTimeAxis::Outside;
  explicit YcTimeBand(YcChart* chart = nullptr);

  // Times are 0 until they are set. With a new start the sub-bands keep their times.
  KlTimeAxis* getTimeAxis() const { return timeAxis_.get(); }
  Seconds getStartTime() const { return start_; }
  Seconds getEndTime() const { return end_; }
  void setTimeAxis(KlTimeAxis* axis);
  void setStartTime(Seconds time);
  void setEndTime(Seconds time);
  // After a change of the axis that can have moved more than its ends. The links that run on tracks
  // are laid anew when the band is measured.
  void noteTimesMoved() { haveTimesMoved_ = true; }
  bool isComplete() const { return timeAxis_ && start_ && end_; }

  struct Coordinate {
    int32_t x;  // outside of the band its nearer edge
    TimePlace place;
  };
  Coordinate timeToWorld(Seconds time, Outside outside = Outside::fails) const;
  // Which of the periods that a folded axis lays over each other holds it; 0 outside of the band.
  int getPeriodIndex(Seconds time) const;
  struct Time {
    Seconds time;  // outside of the band its start or its end
    bool inside;
  };
  Time worldToTime(int32_t x, int periodIndex = 0) const;

  // The basic unit of the axis that holds a time: the x of its first and of its last second.
  Span getEndOfPeriod(Seconds time) const;
  // That last second; a time outside of the band stays.
  Seconds moveToEndOfPeriod(Seconds time) const;
  bool isInNonWorkPeriod(Seconds time) const;

  // What the view shows that was painted last; 0 while the band is not complete.
  void updateVisibleTimes(YcView& view);
  Seconds getVisibleStartTime() const { return visibleStart_; }
  Seconds getVisibleEndTime() const { return visibleEnd_; }

  // Shows only a part of its width, counted from its start, as if it was scrolled: what lies beyond
  // keeps its place outside of the band. For the pages of an output.
  void showPart(std::optional<Span> part);
  Span getWholeSpan() const { return {wholeStart(), wholeEnd()}; }  // with what lies beyond
  struct Times {
    Seconds start;
    Seconds end;
  };
  Times getShownTimes() const;
  // For all that stands at a time, and must not reach into the table. Answers the clip to restore;
  // null without one.
  KlPainter::Clip clipToPart(KlPainter& painter) const;

  // Scales the axis, and the places of the link tracks with it; false when the axis refuses. A
  // width of 0 is only remembered. Unrounded places keep repeated scalings exact.
  static constexpr int32_t naturalWidth = -INT32_MAX;
  enum class ExactPlaces { keep, forget };
  bool rescaleToWidth(int32_t width, ExactPlaces places = ExactPlaces::keep);
  // For callers that move the link tracks, or lay their links anew; else any other width does that.
  void updateWidthWithTracks();

  // There may be a track for each link of the chart, and mostly the chart draws their sections. A
  // picture looks at the tracks only after one of them has had something of its own to draw.
  void noteTrackDraws() { tracksDraw_ = true; }

  // Its sub-bands are the tracks, in no order.
  TrackIndex& tracks() { return tracks_; }
  bool removeSubBand(YcBand& track) override;

  int32_t adjustWidth() override;
  void moveBy(int32_t delta) override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;

 protected:
  bool shows(const YcGraphObject& object) const override;
  bool leavesToChart(const YcGraphObject& object) const override;

 private:
  const KlTimeAxis& needAxis() const;
  void rangeChanged();
  void checkComplete(const char* operation) const;
  int32_t wholeStart() const { return part_ ? from() - part_->from : from(); }
  int32_t wholeEnd() const;
  int32_t axisToBand(int32_t axisCoordinate) const;
  int64_t widthBetween(Seconds start, Seconds end) const;  // as the axis has it
  std::optional<int32_t> naturalExtent() const;
  bool scaleAxisTo(int32_t width);
  void noteFormerTimes();
  void layMovedLinks(int32_t formerWidth);

  Ref<KlTimeAxis> timeAxis_;
  Seconds start_ = 0;
  Seconds end_ = 0;
  std::optional<Span> part_;
  Seconds visibleStart_ = 0;
  Seconds visibleEnd_ = 0;
  TrackIndex tracks_;
  bool tracksDraw_ = false;
  int32_t widthBeforeCollapse_ = 0;
  int32_t nextWidth_ = 0;     // for one adjustment, in place of that of the axis
  bool movesTracks_ = false;  // so no link has to be laid anew
  bool haveTimesMoved_ = false;
  std::optional<Times> formerTimes_;  // until links have followed the present ones
};

}  // namespace engine
