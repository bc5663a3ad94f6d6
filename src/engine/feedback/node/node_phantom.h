#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/feedback/drag_modes.h"
#include "engine/feedback/nets/drop_phantom.h"
#include "engine/feedback/node/grab.h"
#include "engine/feedback/node/phantom_group.h"
#include "engine/raster/bands/band.h"

namespace engine {

class BarInPhantomRow;
class YcLayerDef;

// The plain settings of a node phantom; NodePhantomAttr tells what they mean.
struct NodeDragSettings {
  Ref<YcLayerDef> phantomLayer;
  bool showsSubject = true;
  bool showsEachOfList = false;
  bool showsLinks = false;
  bool linksAtPorts = false;
  Ref<YcStructure> linkStructure;  // null: the one that the chart shows

  int32_t timeUnitCount = 1;
  Ref<calendar::GsCalendar> intervalCalendar;
  IntervalSnapping intervalSnapping = IntervalSnapping::none;
  bool notchSnapping = false;
  int32_t notchSnapDistance = 5;  // pixels
  DurationSource durationSource = DurationSource::atEachStart;
  bool durationAsDrawn = false;
  bool keepsGrab = false;
  bool leavesOutSymbols = false;
  BandRef fixedTimeBand;
  RectWd limitRectWd;

  bool dropsOnLinksOnly = false;
  bool showsDropArrow = true;

  PhantomCallback changeCallback = nullptr;
  void* changeCallbackData = nullptr;
};

// A node while it is moved, resized or made; also a box, a rectangle, a container, or a collection
// of such. From the pointer it works out where the node would land: in a bar chart its dates and
// its row, in other charts its cell.
//
// It is prepared at the start of a drag (node_preparation.cpp), lands anew at each draw
// (node_landing.cpp), and is shown as an outline or as its subject (node_figure.cpp).
class YcPhantomNode : public DropPhantom, public NodeDragSettings {
  KL_CLASS(243, 243, YcPhantom::classId)

 public:
  explicit YcPhantomNode(YcChart& chart);
  ~YcPhantomNode() noexcept override;
  PhantomKind getKind() const override { return PhantomKind::node; }
  void settingChanged() override;

  KlObject* getNode() const { return node_.get(); }
  void setNode(KlObject* node);
  // A copy of the node that the application keeps up to date. It is drawn at the phantom's height.
  KlObject* getSubject() const { return subject_.get(); }
  void setSubject(KlObject* subject);
  void setCalendar(calendar::GsCalendar* calendar);  // null: that of the bar
  GroupMember& group() { return group_; }

  // The layers that are dragged; without any, all.
  void addLayer(YcLayerDef& layer);
  void removeLayer(YcLayerDef& layer);
  void clearLayers();
  YcLayerDef* getFirstLayer();  // a walk for callers; null at its end
  YcLayerDef* getNextLayer();

  // Where it would land. The first one takes the dates from there, the second changes nothing.
  RectWd getRect() override;
  RectWd peekRect();
  Place getCurrent() const override;
  const std::optional<DragDates>& getDates() const { return progress_.dates; }
  std::optional<Seconds> getAnchorTime() const;  // the dragged date as it was
  const TimeLimits& getLayerLimits() const { return limits_; }
  RectWd getLayerArea();  // of the subject; zeros without one
  // Whether the pointer is in the upper or the lower half of a sub-row in which the bar would lie
  // on another one. The bar of its own node counts only as a copy's original.
  std::optional<Placement> getInsertPosition(bool asCopy);

  // For its links; see phantom_links.h.
  const YcStructure* getShownLinks() const;  // null when none are shown
  // Where it will be once it has been given the pointer that an earlier one of its group has now.
  RectWd rectFollowing(const YcPhantomNode& earlier);
  bool isSubjectInPlace() const;
  // Null unless the subject is a bar that is drawn in place.
  std::unique_ptr<BarInPhantomRow> placeSubject();

 private:
  // What one evaluation hands on to the next.
  struct Progress {
    std::optional<DragDates> dates = {};
    Hold beyondLimits = {};
    Seconds lastPointer = 0;
    Bound leading = Bound::end;
  };
  struct Landing {
    RectWd rect = {};
    DropTarget drop = {};
    int64_t masterShift = 0;  // that it was worked out for
  };
  struct Rows {
    Ref<YcBand> row;
    Ref<YcBand> subRow;
  };

  bool isDrawable() const override;
  Place constrained(const Place& pointer) const override;
  void started() override;
  void followPointer(YcView& view, Cause cause) override;
  void erased() override { isDragging_ = false; }
  void leaveChart() override;
  void letGo() override;

  bool isList() const;
  bool showsListMembers() const { return isList() && showsEachOfList; }
  bool jumpsBetweenCells() const;
  bool hasLimitRect() const;
  const YcGraphObjBand* findGrid() const;  // of the row, if it has one
  YcTimeBand* findTimeBand() const;
  std::optional<TimeRuler> findRuler() const;
  WorkClock workClock() const;
  TimeLimits limitsInWork() const;
  void followRow();
  void takeCalendarOf(const YcCompoundObj& bar);
  void calendarChanged();
  void callApplication(PhantomChange changes);

  // node_preparation.cpp
  void prepareIfStale();
  void prepare();
  Grab grabBar(YcCompoundObj& bar, const TimeRuler& ruler, PointWd pointer);
  Grab grabShape(PointWd pointer);
  void keepGrab(const Grab& before);
  GrabbedTimes timesOfUndatedBar(const TimeRuler& ruler, PointWd pointer) const;
  void measureBar(YcCompoundObj& bar, bool withDuration);
  std::vector<YcLayerDef*> draggedLayers() const;

  // node_landing.cpp
  PhantomChange settle();
  bool isSettled() const;
  Landing land(Progress& progress) const;
  int64_t masterShift() const;
  DropTarget dropAt(PointWd pointer) const;
  RectWd rectAtDrop(const DropTarget& drop) const;
  RectWd rectAtPointer() const;
  RectWd rectOfDates(RectWd rect, DragDates dates, const TimeRuler& ruler) const;
  RectWd keptInLimitRect(RectWd rect, Axis axis) const;
  DateRules dateRules(const TimeRuler& ruler) const;
  DateDrag dragByPointer(Progress& progress, const TimeRuler& ruler) const;
  DateDrag dragByMaster(const Progress& progress) const;
  bool isHeld(Progress& progress, Seconds pointer) const;
  DragDates findDates(Progress& progress, const TimeRuler& ruler) const;
  Rows rowsAtPointer() const;

  // node_figure.cpp
  Figure buildFigure(YcView& view) override;
  bool canFlip() const override;
  void addListMembers(Figure& figure, const YcView& view) const;
  void addDropMarker(Figure& figure, const YcView& view) const;
  void addPeriods(Figure& figure, const YcView& view, const TimeRuler& ruler) const;
  void addLimitMarkers(Figure& figure, const YcView& view, const TimeRuler& ruler);
  void addSubject(Figure& figure, const YcView& view);
  void drawSubject(YcView& view);
  int32_t subjectLine(const YcCompoundObj& subject) const;

  Ref<KlObject> node_;
  Ref<KlObject> subject_;
  std::vector<Ref<YcLayerDef>> layers_;
  std::size_t layersWalked_ = 0;
  GroupMember group_{*this};

  Ref<calendar::GsCalendar> ownCalendar_;
  Ref<calendar::GsCalendar> barCalendar_;
  TimeUnit timeUnit_ = TimeUnit::second;
  int32_t duration_ = 0;  // seconds of work
  TimeLimits limits_;
  BandRef timeBand_;
  BandRef row_;  // under the pointer, or where the drag started if it cannot leave that

  std::optional<Grab> grab_;
  bool isStale_ = false;     // a setting has changed since it was prepared
  bool isDragging_ = false;  // it was drawn since its start, and not erased
  Progress progress_;
  std::optional<Landing> landing_;  // nothing after a change
  Rows targetRows_;
  bool isInCallback_ = false;
};

}  // namespace engine
