#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <unordered_set>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/formats/highlight.h"
#include "engine/raster/bands/band_type.h"
#include "foundation/collections/one_or_many.h"

namespace engine {

class BandList;
class YcChart;
class YcGraphObject;
class YcRaster;
class YcView;

// What lies under a point: the graph object, and what it stands for (a node, a box, itself).
struct Hit {
  YcGraphObject* object = nullptr;
  KlObject* owner = nullptr;
  explicit operator bool() const { return object != nullptr; }
};

using ObjectSet = std::unordered_set<const YcGraphObject*>;

enum class Occupancy : uint8_t { empty = 0, occupied = 1, hidden = 2 };
// Of bands that may overlap their predecessors.
enum class RecalcState : uint8_t { needed = 1, done = 2, recheck = 3 };
enum class Edge { start, end };
constexpr Edge opposite(Edge edge) { return edge == Edge::start ? Edge::end : Edge::start; }
enum class Depth { own, withSubBands };
// What can have a highlight of its own: the band, its separators, and what is drawn over its fill.
enum class BandPart : uint8_t { whole, startSeparator, endSeparator, overlay };

// A row or a column of a raster, or a sub-band of one. A row covers a range of y across the whole
// chart, a column a range of x. It holds the graph objects that lie in it and its sub-bands, and
// works out its width from theirs.
//
// The setters change the band alone. YcRaster::updateBandWidth then moves its followers.
// The operations that say "required" raise Result::notImplemented in a class that lacks them.
class YcBand : public KlObject {
  KL_CLASS(52, 52)

 public:
  ~YcBand() noexcept override;
  YcBand(const YcBand&) = delete;
  YcBand& operator=(const YcBand&) = delete;

  YcChart* getChart() const { return chart_; }
  YcRaster& getRaster() const;
  Axis getOrientation() const { return axis_; }
  bool isRow() const { return axis_ == Axis::row; }
  BandType getBandType() const { return type_; }
  bool is(BandType types) const { return has(type_, types); }
  // False once it, or the band that it lies in, was deleted.
  bool isInRaster() const { return getRootBand()->list_ != nullptr; }

  // Where it lies.
  int32_t from() const { return toWorld(span_.from); }
  int32_t to() const { return toWorld(span_.to); }
  Span span() const { return {from(), to()}; }
  int32_t extent() const { return span_.length(); }
  Span getInnerRange() const { return {from() + marginBefore_, to() - marginAfter_}; }
  int32_t getInnerCenter() const;  // of a hidden band its plain centre
  virtual int32_t getCenter() const { return halfway(span()); }
  void setSpan(Span span) { span_ = {toLocal(span.from), toLocal(span.to)}; }
  void setExtent(int32_t extent) { span_.to = span_.from + extent; }
  virtual void moveBy(int32_t delta);  // with its sub-bands
  // By start, then by end; bands of one list that tie, in the order of that list.
  int compare(const KlObject* other) const override;
  int compare(const YcBand& other) const;

  // The width that is asked for; its objects may need more.
  virtual int32_t getWidth() const { return width_; }
  virtual void setWidth(int32_t width) { width_ = width; }
  // Measures the room that its objects need.
  virtual void calcMaxWidth() {}
  // Takes the width that it needs; its start stays. Answers the change.
  virtual int32_t adjustWidth() = 0;
  // A numeric band scales its axis to that width, and may refuse.
  virtual bool allowsPlacement(int32_t /*width*/) { return true; }

  // Room at its edges that objects keep clear of. A symmetric band has the same at both.
  // The setters answer the change of its extent, which waits while layout is suspended.
  virtual bool isSymmetric() const { return false; }
  int32_t getMargin(Edge edge) const { return edge == Edge::start ? marginBefore_ : marginAfter_; }
  int32_t setMargin(Edge edge, int32_t margin);
  int32_t setMargins(int32_t margin);

  // Sub-bands.
  YcBand* getParentBand() const { return parent_; }
  YcBand* getRootBand() const;  // itself without a parent
  const OneOrMany<Ref<YcBand>>& subBands() const { return subBands_; }
  YcBand* getFirstSubBand() const { return subBands_.empty() ? nullptr : subBands_.front().get(); }
  YcBand* getLastSubBand() const { return subBands_.empty() ? nullptr : subBands_.back().get(); }
  int getSiblingIndex() const { return parent_ ? slot_ : 0; }
  YcBand* getNextSibling() const { return siblingAt(slot_ + 1); }
  YcBand* getPrevSibling() const { return siblingAt(slot_ - 1); }
  // It starts without extent. Without a reference, `before` and `after` mean `atEnd`.
  void insertSubBand(YcBand& subBand, Placement placement, YcBand* reference = nullptr);
  // Those behind it close the gap. False: it stays, as the node band of a rank does.
  virtual bool removeSubBand(YcBand& subBand);
  // Where its nodes lie: in the band itself, but in a sub-band of a rank.
  virtual YcBand* getNodeBand() { return this; }

  // Its objects. Callers go through YcRaster::insertGraphObject and removeGraphObject; the first
  // three are required.
  virtual void addGraphObj(YcGraphObject& object);
  virtual void removeGraphObj(YcGraphObject& object);
  virtual void changedPosition(YcGraphObject& object);  // it may belong elsewhere in the order
  virtual void removeGraphObjects() {}                  // all of them
  virtual void sortObjects() {}  // after their cross bands have changed places
  virtual int getObjectCount() const { return 0; }
  // A copy of the list, so that a walk can change the band.
  virtual std::vector<Ref<YcGraphObject>> getObjects() const;
  virtual bool isEmpty(Depth depth = Depth::own) const;
  // One of them is marked and has the band marked with it.
  virtual bool hasMarkedObjects() const { return false; }
  // Passes the news of YcGraphObject::notifyFormat on.
  virtual void notifyDependents(Depth depth, int32_t value);

  // Searches; a cross band is one of the other orientation. Null when nothing lies there.
  virtual Hit identify(const RectWd& /*rect*/) { return {}; }
  // Only a rank tells the two apart: its link tracks are searched on request.
  virtual Hit identifyAll(const RectWd& rect, Depth /*depth*/) { return identify(rect); }
  virtual YcGraphObject* getObjectInCrossband(const YcBand& cross);  // required
  virtual YcGraphObject* getObjectInCrossrange(Span range, const ObjectSet* except = nullptr);
  virtual YcGraphObject* getObjectInRect(const RectWd& rect);  // required, like the one before
  // Where the object in a cross band starts and ends; without one far beyond the end, and 0.
  virtual int32_t getFrom(const YcBand& /*cross*/) { return 9999999; }
  virtual int32_t getTo(const YcBand& /*cross*/) { return 0; }

  // A hidden band has no extent. It is hidden by its occupancy, for one output by its hidden flag,
  // or with the band that it lies in.
  Occupancy getOccupancy() const { return occupancy_; }
  void setOccupancy(Occupancy occupancy) { occupancy_ = occupancy; }
  bool getHiddenFlag() const { return hiddenFlag_; }
  void setHiddenFlag(bool hidden) { hiddenFlag_ = hidden; }
  bool isHidden() const { return hidesItself() || (parent_ && parent_->isHidden()); }
  virtual bool isSelfHidden() const { return hidesItself(); }
  virtual bool isOccupied() const { return !hiddenFlag_ && occupancy_ == Occupancy::occupied; }

  // A band that has users is never deleted. Without any, it goes with its last object, unless it
  // is kept; even then it goes when empty bands are deleted. Adding or removing a user ends that.
  void addUser() { useCount_ = std::max(useCount_, 1) + 1; }
  void removeUser() { useCount_ = std::max(useCount_ - 1, 1); }
  void keepWhenEmptied() { useCount_ = 0; }
  bool hasUsers() const { return useCount_ > 1; }
  bool goesWhenEmptied() const { return useCount_ == 1; }

  // The columns of trees slide into their predecessors, by up to this percentage of those.
  int getOverlap() const { return extras_ ? extras_->overlap : 0; }
  void setOverlap(int percent);  // Result::invalidOverlap above 100
  RecalcState getRecalcState() const { return recalcState_; }
  virtual void setRecalcNeeded(RecalcState state) { recalcState_ = state; }
  struct OverlapRoom {
    int32_t room = 0;    // until its objects meet those of the other band
    bool goesOn = true;  // the band before that one has to be asked too
  };
  virtual OverlapRoom getOverlapRoom(YcBand& /*predecessor*/) { return {}; }
  // It holds a subtree that is arranged vertically.
  virtual bool isVerticalAligned() const { return false; }
  virtual void setVerticalAligned(bool aligned);  // required

  // Its looks. The caller has it repainted before and after, as its lines may get thinner or
  // thicker.
  void invalidate();
  struct Look {
    SeparatorKind separators = SeparatorKind::none;
    bool separatorsInTimeArea = false;
    PageBreak pageBreak = PageBreak::none;
  };
  Look look;
  // Null without one: the band itself then has the chart's.
  virtual YcHilite* getOwnHilite(BandPart part) const {
    return extras_ ? extras_->hilites[static_cast<int>(part)].get() : nullptr;
  }
  virtual void setOwnHilite(BandPart part, YcHilite* hilite);
  YcHilite* getSeparatorHilite(Edge edge) const {
    return getOwnHilite(edge == Edge::start ? BandPart::startSeparator : BandPart::endSeparator);
  }
  // Above 0 it fills in place of the highlight.
  int32_t getBackgroundColor() const { return extras_ ? extras_->backgroundColor : 0; }
  void setBackgroundColor(int32_t color);
  // What it is drawn with; `alternate` asks for that of every second row. May be null.
  virtual YcHilite* getHilite(bool alternate = false) const {
    YcHilite* const own = getOwnHilite(BandPart::whole);
    return own ? own : getDefaultHilite(alternate);
  }
  virtual YcHilite* getDefaultHilite(bool alternate) const;  // the chart's, for this kind of band
  YcHilite& getLineHilite() const;  // of separators that have none of their own
  bool hasSeparatorAt(Edge edge) const;
  void addOverlaidHilite(YcHilite& hilite);     // Result::highlightAssigned
  void removeOverlaidHilite(YcHilite& hilite);  // Result::highlightNotAssigned
  SeparatorKind getSeparatorKind() const;       // never byChart
  MarkType getMarkType() const { return markType_; }
  void setMarkType(MarkType type);
  void clearMarks();  // however many were counted
  // Repaints it when it has marked objects, and tells whether it did.
  bool invalidateMarking();

  // The band from the first to the last cross band of those types; all 0 without any.
  struct Outline {
    RectWd rect;
    int lineWidth = 0;  // of its thickest separator
  };
  Outline getSeparatorGeometry(BandType crossing = BandType::any) const;

  // Draws its objects. Both spans run along the band: what is painted, and what the view shows.
  virtual void draw(YcView& view, Span painted, Span visible) = 0;

  // Frames whose first row it is.
  int getFrameCount() const { return extras_ ? extras_->frameCount : 0; }
  void countFrame(int delta) { extras().frameCount += delta; }

  void fields(Fields& fields) override;
  // After loading: it and its sub-bands belong to that chart.
  void joinChart(YcChart& chart);

 protected:
  // Without a chart only to be loaded.
  YcBand(YcChart* chart, Axis axis, BandType type);

  bool isLayoutActive() const;
  // For its occupancy.
  void noteObjectAdded();
  void noteLastObjectLeft();
  // Lets go of the extent that a hidden band had, and answers the change.
  int32_t collapse() { return resizeTo(0); }
  int32_t resizeTo(int32_t extent);
  // Link tracks of bars lie where they were put, whatever their siblings do.
  virtual bool keepsItsPlace() const { return false; }
  // Port bands lie over their siblings.
  virtual bool takesRoom() const { return !keepsItsPlace(); }
  // What some classes stored after their own fields, before the band did.
  void oldMarkAndSeparatorFields(Fields& fields);

  // Coordinates that are kept in this form move with the band.
  int32_t toLocal(int32_t world) const { return static_cast<int32_t>(world - origin_ - *drift_); }
  int32_t toWorld(int32_t local) const { return static_cast<int32_t>(local + origin_ + *drift_); }
  static int32_t halfway(Span span) { return limited((int64_t{span.from} + span.to) / 2); }

  // A large plan has two bands for each bar, so the members stand without gaps, and apart is what
  // few bands have.
  Axis axis_;
  BandType type_;
  Occupancy occupancy_ = Occupancy::empty;
  RecalcState recalcState_ = RecalcState::needed;
  YcChart* chart_;  // not held
  int32_t width_ = 0;
  int32_t marginBefore_ = 0;
  int32_t marginAfter_ = 0;

 private:
  friend class BandList;
  struct Loaded;
  struct Extras {
    std::array<HiliteSlot, 4> hilites;  // by BandPart
    int32_t backgroundColor = 0;
    uint8_t overlap = 0;
    int32_t frameCount = 0;
    int32_t extraMarks = 0;  // how often it was given MarkType::counted, beyond the first time
    std::unique_ptr<Loaded> loaded;
  };
  static constexpr uint32_t noDrift = 0;

  Extras& extras();
  bool hidesItself() const { return hiddenFlag_ || occupancy_ == Occupancy::hidden; }
  YcBand* siblingAt(int index) const;
  void link(YcBand& subBand, int index);
  void numberSubBands(int first);
  void driftWith(const uint32_t* drift);
  void moveLaterSiblings(int32_t delta);
  void adoptLoadedSubBands(Archive& archive);
  int32_t setOneMargin(Edge edge, int32_t margin);

  int slot_ = 0;  // in the list, or among its siblings
  BandList* list_ = nullptr;
  YcBand* parent_ = nullptr;
  OneOrMany<Ref<YcBand>> subBands_;
  std::unique_ptr<Extras> extras_;
  const uint32_t* drift_ = &noDrift;  // see BandList
  uint32_t origin_ = 0;               // these two may wrap around
  Span span_;
  int32_t useCount_ = 1;
  MarkType markType_ = MarkType::none;
  bool hiddenFlag_ = false;
};

// A row and a column; either may be missing.
using Crossing = PerAxis<YcBand*>;

// Remembers a band without keeping it in the raster: it reads as null once the band is deleted.
class BandRef {
 public:
  BandRef(YcBand* band = nullptr) : band_(band) {}
  YcBand* get() const { return band_ && band_->isInRaster() ? band_.get() : nullptr; }
  void fields(Fields& fields);

 private:
  Ref<YcBand> band_;
};

// Is a user of a band for the time of a scope. Null is ignored.
class [[nodiscard]] HoldBand {
 public:
  explicit HoldBand(YcBand* band);
  ~HoldBand();
  HoldBand(const HoldBand&) = delete;
  HoldBand& operator=(const HoldBand&) = delete;

 private:
  Ref<YcBand> band_;
  const bool wasKept_;
};

}  // namespace engine
