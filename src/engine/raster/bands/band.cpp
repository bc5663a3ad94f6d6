/*
 * Implements what the kinds of band have in common: position, margins, sub-bands, markings,
 * separators and storage. A band's coordinates are an origin plus a drift that it may share with
 * others, and sub-bands have coordinates of their own, so moves and changes of drift are passed
 * down to them. A sub-band's slot is its index in the parent, which link and removeSubBand keep
 * up. Loading takes two steps: fields only notes the links between bands, and adoptLoadedSubBands
 * follows them once the archive has been read.
 */
#include "engine/raster/bands/band.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/raster.h"
#include "foundation/collections/collection.h"
#include "foundation/core/fields.h"
#include "foundation/core/kind_cast.h"

namespace engine {

// Files chain the sub-bands; old ones have a collection of them.
struct YcBand::Loaded {
  Ref<KlCollection> subBands;
  YcBand* firstSubBand = nullptr;
  YcBand* nextSibling = nullptr;
};

YcBand::YcBand(YcChart* chart, Axis axis, BandType type)
    : axis_(axis), type_(type), chart_(chart) {}

YcBand::~YcBand() noexcept {
  // Others may hold a sub-band longer than its parent lives, and must not find a dangling pointer
  // in it.
  for (const Ref<YcBand>& subBand : subBands_) subBand->parent_ = nullptr;
}

YcBand::Extras& YcBand::extras() {
  // Made at the first need, so that plain bands do without. Setters compare with the present value
  // first and so don't create it for nothing.
  if (!extras_) extras_ = std::make_unique<Extras>();
  return *extras_;
}

YcRaster& YcBand::getRaster() const { return chart_->getRaster(); }

bool YcBand::isLayoutActive() const { return chart_ && !chart_->isLayoutSuspended(); }

int32_t YcBand::getInnerCenter() const { return halfway(isHidden() ? span() : getInnerRange()); }

void YcBand::moveBy(int32_t delta) {
  if (delta == 0) return;
  origin_ += delta;
  for (const Ref<YcBand>& subBand : subBands_) subBand->moveBy(delta);
}

// It stays where it is.
void YcBand::driftWith(const uint32_t* drift) {
  if (drift == drift_) return;
  // The sum of origin and drift stays the same: from a drift of 30 to one of 0, the origin 70
  // becomes 100.
  origin_ += *drift_ - *drift;
  drift_ = drift;
  for (const Ref<YcBand>& subBand : subBands_) subBand->driftWith(drift);
}

int32_t YcBand::resizeTo(int32_t extent) {
  const int32_t change = extent - this->extent();
  setExtent(extent);
  return change;
}

int YcBand::compare(const KlObject* other) const {
  const auto* const band = kindCast<const YcBand>(other);
  return band ? compare(*band) : 1;
}

int YcBand::compare(const YcBand& other) const {
  const auto order = [](int a, int b) { return (a > b) - (a < b); };
  // Bands without extent can share both coordinates, so the order of siblings, or of the root
  // bands in their list, has to decide. Bands of different lists with equal coordinates count as
  // equal, and so does a band and its own parent.
  if (from() != other.from()) return order(from(), other.from());
  if (to() != other.to()) return order(to(), other.to());
  if (parent_ && parent_ == other.parent_) return order(slot_, other.slot_);
  const YcBand& root = *getRootBand();
  const YcBand& otherRoot = *other.getRootBand();
  return root.list_ && root.list_ == otherRoot.list_ ? order(root.slot_, otherRoot.slot_) : 0;
}

int32_t YcBand::setMargin(Edge edge, int32_t margin) {
  return isSymmetric() ? setMargins(margin) : setOneMargin(edge, margin);
}

int32_t YcBand::setMargins(int32_t margin) {
  const int32_t change = setOneMargin(Edge::start, margin);
  return change + setOneMargin(Edge::end, margin);
}

int32_t YcBand::setOneMargin(Edge edge, int32_t margin) {
  // std::exchange stores the new margin and gives back the old one, so the margin is kept even
  // when the layout is suspended and 0 is the answer. With a start margin going from 4 to 10, the
  // band grows by 6 and its sub-bands move by 6; a margin at the end moves none.
  const int32_t change =
      margin - std::exchange(edge == Edge::start ? marginBefore_ : marginAfter_, margin);
  if (!isLayoutActive()) return 0;
  setExtent(extent() + change);
  if (edge == Edge::start) {
    for (const Ref<YcBand>& subBand : subBands_) subBand->moveBy(change);
  }
  return change;
}

YcBand* YcBand::getRootBand() const {
  const YcBand* root = this;
  while (root->parent_) root = root->parent_;
  return const_cast<YcBand*>(root);
}

YcBand* YcBand::siblingAt(int index) const {
  if (!parent_ || index < 0 || index >= std::ssize(parent_->subBands_)) return nullptr;
  return parent_->subBands_[index].get();
}

void YcBand::link(YcBand& subBand, int index) {
  subBands_.insert(index, &subBand);
  subBand.parent_ = this;
  // The sub-band takes over the drift of its parent, so that it goes along when the list moves its
  // bands by drift alone.
  subBand.driftWith(drift_);
  numberSubBands(index);
}

void YcBand::numberSubBands(int first) {
  for (int index = first; index < std::ssize(subBands_); ++index) subBands_[index]->slot_ = index;
}

void YcBand::insertSubBand(YcBand& subBand, Placement placement, YcBand* reference) {
  const bool hasReference = reference && reference->parent_ == this;
  int index = static_cast<int>(subBands_.size());
  // This start counts only if there is no sibling to adjoin. Likewise the index stays at the end
  // if "before" or "after" comes with a reference from another parent.
  int32_t start = is(BandType::fixed) ? from() : from() + marginBefore_;
  if (placement == Placement::atStart || (hasReference && placement == Placement::before)) {
    index = placement == Placement::atStart ? 0 : reference->slot_;
    if (!subBands_.empty()) start = subBands_[index]->from();
  } else {
    if (hasReference && placement == Placement::after) index = reference->slot_ + 1;
    if (index > 0) start = subBands_[index - 1]->to();
  }
  link(subBand, index);
  if (subBand.keepsItsPlace()) return;

  subBand.setSpan({start, start});
  // From here on the band has an empty span at the right place. With an active layout it stays
  // that way, and so does a content band.
  if (isLayoutActive() || subBand.is(BandType::content)) return;
  subBand.setExtent(provisionalTrackExtent);
  // With siblings at 100 to 120 and 120 to 140 and a track extent of 20, a band put after the
  // first lies at 120 to 140, and the second moves to 140.
  if (subBand.takesRoom()) subBand.moveLaterSiblings(provisionalTrackExtent);
}

void YcBand::moveLaterSiblings(int32_t delta) {
  for (YcBand* later = getNextSibling(); later; later = later->getNextSibling()) {
    later->moveBy(delta);
  }
}

bool YcBand::removeSubBand(YcBand& subBand) {
  if (subBand.parent_ != this) return false;
  // The later siblings are found through the parent, so they move up before the link to it is cut.
  if (subBand.takesRoom()) subBand.moveLaterSiblings(-subBand.extent());
  const int index = subBand.slot_;
  subBand.parent_ = nullptr;
  // The band keeps its coordinates but no longer depends on the drift of a list it may outlive.
  subBand.driftWith(&noDrift);
  const int last = static_cast<int>(subBands_.size()) - 1;
  // Among tracks that keep their places, and the port bands of a tree, the order means nothing.
  const bool amongPorts = !subBand.takesRoom() && !subBands_[last]->takesRoom();
  // Swapping with the last one saves renumbering all that follow. In both branches the reference
  // that leaves may be the last, so a caller that still needs the band has to hold it.
  if (subBand.keepsItsPlace() || (amongPorts && chart_->isTreeChart())) {
    subBands_[last]->slot_ = index;
    std::swap(subBands_[index], subBands_[last]);
    const Ref<YcBand> leaving = subBands_.take(last);
  } else {
    const Ref<YcBand> leaving = subBands_.take(index);
    numberSubBands(index);
  }
  return true;
}

void YcBand::addGraphObj(YcGraphObject&) { notImplemented("YcBand::addGraphObj"); }
void YcBand::removeGraphObj(YcGraphObject&) { notImplemented("YcBand::removeGraphObj"); }
void YcBand::changedPosition(YcGraphObject&) { notImplemented("YcBand::changedPosition"); }
void YcBand::setVerticalAligned(bool) { notImplemented("YcBand::setVerticalAligned"); }

// No value is returned here or in the next two, so notImplemented must not come back.
YcGraphObject* YcBand::getObjectInCrossband(const YcBand&) {
  notImplemented("YcBand::getObjectInCrossband");
}
YcGraphObject* YcBand::getObjectInCrossrange(Span, const ObjectSet*) {
  notImplemented("YcBand::getObjectInCrossrange");
}
YcGraphObject* YcBand::getObjectInRect(const RectWd&) { notImplemented("YcBand::getObjectInRect"); }

std::vector<Ref<YcGraphObject>> YcBand::getObjects() const { return {}; }

// The base has no objects of its own and is thus empty at that depth. Without sub-bands it is
// empty at any depth.
bool YcBand::isEmpty(Depth depth) const {
  return depth == Depth::own ||
         std::ranges::all_of(subBands_, [](const Ref<YcBand>& band) { return band->isEmpty(); });
}

void YcBand::noteObjectAdded() {
  if (!isHidden()) occupancy_ = Occupancy::occupied;
}

// A hidden band stays hidden.
void YcBand::noteLastObjectLeft() {
  if (occupancy_ == Occupancy::occupied) occupancy_ = Occupancy::empty;
}

void YcBand::notifyDependents(Depth depth, int32_t value) {
  if (depth == Depth::own) return;
  for (const Ref<YcBand>& subBand : subBands_) subBand->notifyDependents(depth, value);
}

void YcBand::setOverlap(int percent) {
  if (percent == getOverlap()) return;
  // Both 0 and 100 are valid. The check comes before extras() and the request to recalculate, so a
  // refused value changes nothing.
  if (percent < 0 || percent > 100) {
    fail(Result::invalidOverlap, this, "YcBand::setOverlap Invalid myOverlap");
  }
  extras().overlap = static_cast<uint8_t>(percent);
  setRecalcNeeded(RecalcState::needed);
}

YcHilite* YcBand::getDefaultHilite(bool) const { return nullptr; }

void YcBand::setOwnHilite(BandPart part, YcHilite* hilite) {
  if (hilite != getOwnHilite(part)) extras().hilites[static_cast<int>(part)] = hilite;
}

void YcBand::setBackgroundColor(int32_t color) {
  if (color != getBackgroundColor()) extras().backgroundColor = color;
}

void YcBand::addOverlaidHilite(YcHilite& hilite) {
  HiliteSlot overlay = getOwnHilite(BandPart::overlay);
  // The change is made on a local slot and stored only at the end, so the band keeps its overlay
  // if the highlight is refused.
  if (!overlay.add(hilite)) {
    fail(Result::highlightAssigned, this, "YcBand::addOverlaidHilite: Highlight already assigned");
  }
  setOwnHilite(BandPart::overlay, overlay.get());
}

void YcBand::removeOverlaidHilite(YcHilite& hilite) {
  HiliteSlot overlay = getOwnHilite(BandPart::overlay);
  if (!overlay.remove(hilite)) {
    fail(Result::highlightNotAssigned, this,
         "YcBand::removeOverlaidHilite: Highlight not assigned");
  }
  setOwnHilite(BandPart::overlay, overlay.get());
}

SeparatorKind YcBand::getSeparatorKind() const {
  if (look.separators != SeparatorKind::byChart) return look.separators;
  const auto kind = static_cast<SeparatorKind>(chart_->settings.defaultSeparator[axis_]);
  // The chart may itself say byChart, which would lead nowhere, so it counts as none.
  return kind == SeparatorKind::byChart ? SeparatorKind::none : kind;
}

void YcBand::setMarkType(MarkType type) {
  // Three calls with counted give the type counted and 2 extra marks. Each of the next two calls
  // with none takes one extra away, and only the third clears the type. Any other type drops the
  // whole count at once.
  if (type == MarkType::none && extras_ && extras_->extraMarks > 0) {
    --extras_->extraMarks;
  } else if (type == MarkType::counted && markType_ == MarkType::counted) {
    ++extras().extraMarks;
  } else {
    clearMarks();
    markType_ = type;
  }
}

void YcBand::invalidate() {
  if (chart_) chart_->invalidateBand(*this);
}

void YcBand::clearMarks() {
  invalidate();  // while it still has room for a marking
  markType_ = MarkType::none;
  if (extras_) extras_->extraMarks = 0;
}

bool YcBand::invalidateMarking() {
  if (!chart_ || !hasMarkedObjects()) return false;
  // The marking of a sub-band is redrawn with its whole parent.
  chart_->invalidateBand(parent_ ? *parent_ : *this);
  return true;
}

YcHilite& YcBand::getLineHilite() const {
  if (YcHilite* const overlay = getOwnHilite(BandPart::overlay)) return *overlay;
  YcHilite* const hilite = getHilite();
  return hilite ? *hilite : YcHilite::getDefaultHilite(chart_->getSystem());
}

bool YcBand::hasSeparatorAt(Edge edge) const {
  const SeparatorKind kind = getSeparatorKind();
  return kind == SeparatorKind::both ||
         kind == (edge == Edge::start ? SeparatorKind::atStart : SeparatorKind::atEnd);
}

YcBand::Outline YcBand::getSeparatorGeometry(BandType crossing) const {
  Outline outline;
  if (const std::optional<Span> cross = getRaster().getSpanOf(across(axis_), crossing)) {
    outline.rect = rectOf(axis_, span(), *cross);
  }
  for (const Edge edge : {Edge::start, Edge::end}) {
    if (!hasSeparatorAt(edge)) continue;
    const YcHilite* const own = getSeparatorHilite(edge);
    // One width serves both edges, so the thickest line decides: with 1 for the band's line and 3
    // for a separator's own highlight, it is 3.
    outline.lineWidth = std::max(
        {outline.lineWidth, getLineHilite().getLineThickness(), own ? own->getLineThickness() : 0});
  }
  return outline;
}

void YcBand::fields(Fields& f) {
  Span stored = span();
  Axis axis = axis_;
  // The following locals carry values that files keep in another form than the band does. The
  // number of users goes into one signed byte, hence the limit of 127.
  int32_t users = std::min<int32_t>(useCount_, INT8_MAX);
  int32_t marks = static_cast<int32_t>(markType_) + (extras_ ? extras_->extraMarks : 0);
  int32_t frames = getFrameCount();
  int overlap = getOverlap();
  int32_t color = getBackgroundColor();
  Loaded chain{nullptr, getFirstSubBand(), getNextSibling()};
  YcBand* parent = parent_;
  YcBand* previous = getPrevSibling();
  YcBand* last = getLastSubBand();
  if (f.loading()) {
    while (!subBands_.empty()) YcBand::removeSubBand(*subBands_.back());
    // The links gathered above belong to the sub-bands just removed. Fields that a file lacks must
    // not bring them back.
    chain = {};
    look.separators = SeparatorKind::none;
  }
  const auto hiliteField = [this](Fields fields, BandPart part) {
    YcHilite* hilite = getOwnHilite(part);
    fields.link(hilite);
    if (fields.loading()) setOwnHilite(part, hilite);
  };

  // Loading and saving run through the same calls, so their order and widths are the file format.
  f.i32(stored.from).i32(stored.to).i8(occupancy_).i8(axis).i8(overlap).i8(recalcState_);
  f.ref(chain.subBands).i32(width_).i8(users).link(parent);
  f.since(27, 4, 1993).i32(frames);
  Fields withLook = f.since(24, 11, 1994);
  withLook.i32(marginBefore_).i32(marginAfter_).i32(look.separators).i16(color);
  hiliteField(withLook, BandPart::whole);
  withLook.i32(marks);
  f.since(29, 7, 1996)
      .link(chain.nextSibling)
      .link(previous)
      .link(chain.firstSubBand)
      .link(last)
      .i8(look.pageBreak);
  f.since(14, 12, 1999).link(chart_);
  f.since(31, 1, 2005).i32(look.separatorsInTimeArea);
  hiliteField(f.since(2, 2, 2005), BandPart::endSeparator);
  hiliteField(f.since(19, 11, 2007), BandPart::startSeparator);
  if (!f.loading()) return;

  setSpan(stored);
  const bool hasOneAxis = is(BandType::time | BandType::table | BandType::numeric);
  // Time, table and numeric bands keep the axis they were made with. For the others anything but a
  // row is read as a column, so a damaged file can't bring in a third value.
  if (!hasOneAxis) axis_ = axis == Axis::row ? Axis::row : Axis::column;
  useCount_ = f.since(24, 7, 1992).absent() ? 0 : std::max(users, 0);
  // Type and extra marks share one number in files. A stored counted + 2 becomes the type counted
  // with 2 extra marks, a smaller number is the type alone.
  markType_ = static_cast<MarkType>(std::min(marks, static_cast<int32_t>(MarkType::counted)));
  Extras& own = extras();
  own.extraMarks = marks - static_cast<int32_t>(markType_);
  own.frameCount = frames;
  own.overlap = static_cast<uint8_t>(overlap);
  own.backgroundColor = color;
  own.loaded = std::make_unique<Loaded>(chain);
  // The sub-bands may not have been read yet, so they are linked only when the archive is
  // complete.
  f.archive().whenLoaded([this, &archive = f.archive()] { adoptLoadedSubBands(archive); });
}

void YcBand::oldMarkAndSeparatorFields(Fields& f) {
  if (!f.since(2, 12, 1994).absent()) return;
  MarkType type = MarkType::none;
  f.i32(type).i32(look.separators);
  setMarkType(type);
}

void YcBand::adoptLoadedSubBands(Archive& archive) {
  const auto adopt = [&](YcBand* band) {
    // A band that has a parent is refused, so a chain that runs in a circle ends here at the first
    // repetition. The root is the only band above this one without a parent; refusing it keeps the
    // tree free of cycles.
    if (!band || band->parent_ || band->list_ || band == getRootBand() || band->axis_ != axis_) {
      archive.corrupted();
    }
    link(*band, static_cast<int>(subBands_.size()));
  };
  if (const Ref<KlCollection> old = std::exchange(extras_->loaded->subBands, nullptr)) {
    // A member that isn't a band becomes null in the cast, and adopt rejects it.
    for (const Ref<KlObject>& member : old->members()) adopt(dynamic_cast<YcBand*>(member.get()));
    return;
  }
  for (YcBand* band = extras_->loaded->firstSubBand; band;
       band = band->extras_->loaded->nextSibling) {
    adopt(band);
  }
}

void YcBand::joinChart(YcChart& chart) {
  chart_ = &chart;
  // The links from the file have served their purpose once the band belongs to a chart.
  if (extras_) extras_->loaded.reset();
  for (const Ref<YcBand>& subBand : subBands_) subBand->joinChart(chart);
}

HoldBand::HoldBand(YcBand* band)
    : band_(band), wasKept_(band && !band->hasUsers() && !band->goesWhenEmptied()) {
  if (band_) band_->addUser();
}

HoldBand::~HoldBand() {
  if (band_) band_->removeUser();
  // The mark is set again only if no other user has come meanwhile. wasKept_ implies a band, so no
  // second check for null is needed.
  if (wasKept_ && !band_->hasUsers()) band_->keepWhenEmptied();
}

void BandRef::fields(Fields& f) {
  // Before saving, the stored reference is brought up to what get() answers.
  if (!f.loading()) band_ = get();
  f.ref(band_);
}

}  // namespace engine
