/*
 * Keeps the objects a chart draws itself and answers which of them are in a strip, a rectangle or
 * a hit box. Adding, moving and loading only put objects on a waiting list. Each question about
 * what is near goes through bringUpToDate, which files the waiting ones under their rows, or all
 * of them when the index can't be carried over. The index finds candidates by row, these are then
 * tested or measured, and the ones left are sorted into drawing order. The index counts rows as
 * they stood at rowOrder_, so current row numbers are translated before they meet it.
 */
#include "engine/core/chart/draw_list.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <ranges>
#include <tuple>

#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/painting.h"
#include "engine/core/views/view.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/links/bundles.h"
#include "engine/links/port.h"
#include "engine/links/port_connector.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/raster.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/numeric_grid.h"
#include "engine/scales/grids/value_lines.h"
#include "foundation/collections/association.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// At one priority. Classes that are not listed come first.
constexpr ClassId kClassOrder[] = {
    YcShiftGrid::classId,    YcCalendarGrid::classId, YcNumericLineGrid::classId,
    YcDateLineGrid::classId, YcNumericLine::classId,  YcDateLine::classId,
    YcCompoundObj::classId,  YcCell::classId,         YcFreeRectOC::classId,
};

// The match is on the exact class, so a class derived from a listed one counts as unlisted.
// Unlisted gives 0, YcShiftGrid 1, YcFreeRectOC 9.
int classPlaceOf(const YcGraphObject& object) {
  const auto found = std::ranges::find(kClassOrder, object.isA());
  return found == std::end(kClassOrder) ? 0 : int(found - kClassOrder) + 1;
}

// The objects whose rows hold it: the two nodes of a link, a bar itself; null for others.
std::array<const YcGraphObject*, 2> rowAnchorsOf(const YcGraphObject& object) {
  if (object.isA() == YcCompoundObj::classId) return {&object, &object};
  if (object.isA() != YcPortConnector::classId) return {};
  const auto nodeAt = [&](LinkEnd end) -> const YcGraphObject* {
    const YcPort* const port = static_cast<const YcPortConnector&>(object).getPort(end);
    return port && port->getNode() ? port->getNode()->getCompoundObject() : nullptr;
  };
  return {nodeAt(LinkEnd::start), nodeAt(LinkEnd::end)};
}

// The node in this chart that a bar or a cell stands for, from whose ports noteMoved reaches the
// links. Null for other objects, and for a cell whose owner is no project node.
const YcStructNode* nodeShownBy(const YcGraphObject& object, const YcChart& chart) {
  if (object.isA() == YcCompoundObj::classId) {
    return static_cast<const YcCompoundObj&>(object).getBarNode();
  }
  if (!object.isKindOf(YcCell::classId)) return nullptr;
  const auto* const node =
      dynamic_cast<const YcProjectNode*>(static_cast<const YcCell&>(object).getOwner());
  return node ? node->findChartNode(chart) : nullptr;
}

// Rows of bars can have grids of their own. Those of histograms may be repeated on every page.
std::array<const YcBand*, 2> endRowsOfGrid(const YcGridAndLineBase& lines) {
  const auto& areas = lines.getAreas();
  // Only lines with exactly one area can be tied to a pair of rows. All others get no rows, and
  // placesOfEndRows then gives nothing for them.
  if (areas.size() != 1 || !lines.hasAreas() || areas[0].from->is(BandType::numeric)) return {};
  return {areas[0].from, areas[0].to};
}

// The rows at its two ends; null where that is not known.
std::array<const YcBand*, 2> endRowsOf(const YcGraphObject& object) {
  const auto [start, end] = rowAnchorsOf(object);
  if (start && end) return {start->getRow(), end->getRow()};
  if (const auto* const lines = dynamic_cast<const YcGridAndLineBase*>(&object)) {
    return endRowsOfGrid(*lines);
  }
  const auto* const section = dynamic_cast<const YcLinkSection*>(&object);
  // A connector gets here only when one of its ends has no node, and then its rows count as
  // unknown rather than being taken from its bands.
  if (!section || object.isA() == YcPortConnector::classId || !section->getBand()) return {};
  if (section->getBand()->isRow()) return {section->getBand(), section->getBand()};
  return {section->getFromBand(), section->getEndBand()};
}

// Cuts the rows of collapsed groups out of a range, but for the first and the last of each.
std::vector<RowRange> withoutHiddenRuns(const BandList& rows, RowRange range) {
  std::vector<RowRange> parts{range};
  for (uint32_t index = range.first; index < range.last && rows.at(int(index)); ++index) {
    const YcBand& row = *rows.at(int(index));
    if (!row.isHidden()) continue;
    // Finds the last row of the run as the one before the first that reaches beyond this row's
    // end.
    const uint32_t last = std::min<uint32_t>(rows.firstReaching(row.to() + 1) - 1, range.last);
    // With no row strictly between the two ends of the run there is nothing to cut.
    if (last <= index + 1) continue;
    // Ends the current part at the first row of the run and moves the loop on to its last. With
    // rows 5 to 11 collapsed, the range 0 to 20 becomes 0 to 5 and 11 to 20. An object that lies
    // wholly in rows 6 to 10 is then not found.
    parts.back().last = std::exchange(index, last);
    parts.push_back({last, range.last});
  }
  return parts;
}

// Widths up to 4 count as pixels of 50 units, larger ones as units already. So 4 gives 100, while
// 5 gives 3, rounded up.
int32_t halfLineWidth(int lineWidth) {
  constexpr int widestInPixels = 4;
  constexpr int unitsPerPixel = 50;
  return (lineWidth > widestInPixels ? lineWidth + 1 : lineWidth * unitsPerPixel) / 2;
}

bool isToBeSeen(const YcGraphObject& object, const UpdateBox& place, const RectWd& rect,
                const RectWd& window) {
  const auto [box, lineWidth, plain] = place;
  // An empty update box means that there is nothing to show. Half the line width is added only for
  // the test against the rectangle; the window is compared with the bare box.
  if (box == RectWd{} || !touches(widened(box, halfLineWidth(lineWidth)), rect)) return false;
  // A date line has no width, and is also wanted at the very start of the time.
  if (object.isA() == YcDateLine::classId) return touches(object.getBoundingBox(), window);
  if (!overlaps(box, window) || (!plain && !overlaps(object.getBoundingBox(), window))) {
    return false;
  }
  // A bar also needs its column to overlap the window from left to right, even if its own box
  // does. A bar without a column passes.
  const YcBand* const column =
      object.isA() == YcCompoundObj::classId ? object.getColumn() : nullptr;
  return !column || overlaps(column->span(), along(window, Axis::x));
}

// The exact class is compared, which is what makes the static cast valid. Callers use the null to
// tell other objects from links.
YcPortConnector* asConnector(YcGraphObject& object) {
  return object.isA() == YcPortConnector::classId ? static_cast<YcPortConnector*>(&object)
                                                  : nullptr;
}

// Told without measuring it.
bool isBeside(const YcPortConnector& link, const RectWd& rect, const RectWd& window) {
  const Span reach = link.getReach();
  return !touches(reach, along(rect, Axis::x)) || !overlaps(reach, along(window, Axis::x));
}

// With an empty box, curves of one priority tie on their place and are first sorted by arrival.
RectWd boxForSorting(const YcGraphObject& object) {
  return object.isA() == YcCurve::classId ? RectWd{} : object.getBoundingBox();
}

// Only links at exactly -1 go between the separators and the contents. A link at -2 is drawn with
// the background.
DrawList::Picture::Layer layerOf(const YcGraphObject& object) {
  using enum DrawList::Picture::Layer;
  if (object.getDrawingPriority() > 0) return foreground;
  const bool link = object.isKindOf(YcLinkSection::classId);
  return link && object.getDrawingPriority() == -1 ? links : background;
}

// Files have a set with the curves of each priority under a key of their own, or a plain list.
void collectGraphObjects(KlObject* stored, int depth, std::vector<YcGraphObject*>& objects) {
  // Enough for a set (0), its entries (1), their lists (2) and the objects in them (3). An object
  // at the deepest level is still taken, since that is tested first; a collection there is not
  // opened, which also bounds the recursion.
  constexpr int deepest = 3;
  if (auto* const object = dynamic_cast<YcGraphObject*>(stored)) {
    objects.push_back(object);
  } else if (depth == deepest) {
    return;
  } else if (const auto* const entry = dynamic_cast<const KlAssociation*>(stored)) {
    collectGraphObjects(entry->getValue(), depth + 1, objects);
  } else if (const auto* const members = dynamic_cast<const KlCollection*>(stored)) {
    for (KlObject* const member : as<KlObject>(*members)) {
      collectGraphObjects(member, depth + 1, objects);
    }
  }
}

// Links are kept in the order in which they came, which no file knows. It must not show.
bool isDrawnBefore(const YcGraphObject& a, const YcGraphObject& b) {
  // The qualified call goes past any override of compare in YcPortConnector and uses that of the
  // base class.
  const auto* const link = dynamic_cast<const YcPortConnector*>(&a);
  return (link ? link->YcUnqLinkSect::compare(&b) : a.compare(&b)) < 0;
}

}  // namespace

// A new list starts with isWhole_ false, so its first question files everything.
DrawList::DrawList(YcChart& chart) : chart_(chart) {}
DrawList::~DrawList() = default;

// Adding an object twice keeps its first entry and arrival number and only has it filed again. The
// number is used up all the same, so arrivals may have gaps but still rise.
void DrawList::add(YcGraphObject& object) {
  entries_.try_emplace(&object, Entry{&object, arrivals_++});
  fileAnew(&object);
}

void DrawList::remove(YcGraphObject& object) {
  // The extracted node holds the object until the end of this function. The bare pointers in the
  // waiting list and the index are gone before it can be released.
  const auto leaving = entries_.extract(&object);
  if (leaving.empty()) return;
  waiting_.erase(&object);
  index_.erase(&object);
}

void DrawList::clear() {
  waiting_.clear();
  index_.clear();
  std::exchange(entries_, {}).clear();  // objects that end may call remove
}

void DrawList::noteMoved(const YcGraphObject& object) {
  if (isForParts_) return;  // all bars keep their rows while those of other pages are hidden
  if (contains(object)) fileAnew(&object);
  const YcStructNode* const node = nodeShownBy(object, chart_);
  if (!node) return;
  // Only links found as predecessors of the node's ports are filed anew. This also happens when
  // the object itself, such as a cell, isn't in this list.
  for (const Ref<YcPort>& port : node->getPorts()) {
    for (const YcLinkSection* const link : port->getPredecessors()) {
      if (link->isA() == YcPortConnector::classId && contains(*link)) fileAnew(link);
    }
  }
}

std::vector<Ref<YcGraphObject>> DrawList::all() const {
  std::vector<const Entry*> entries;
  for (const auto& [key, entry] : entries_) entries.push_back(&entry);
  // The map is keyed by address and has no useful order, so the arrival numbers restore it.
  std::ranges::sort(entries, {}, &Entry::arrival);
  std::vector<Ref<YcGraphObject>> objects;
  for (const Entry* const entry : entries) objects.push_back(entry->object);
  return objects;
}

void DrawList::forgetParts() {
  // Row ranges filed for pages or stripes are too narrow for the screen. Dropping the index makes
  // the next question file all again.
  if (std::exchange(isForParts_, false)) isWhole_ = false;
}

// The index

void DrawList::fileAnew(const YcGraphObject* object) noexcept {
  try {
    waiting_.insert(object);
  } catch (...) {
    // When there is no memory to note the object, the whole index is given up instead. The next
    // question files every entry, this one included, so the failure needs no report.
    isWhole_ = false;
  }
}

std::optional<std::array<uint32_t, 2>> DrawList::placesOfEndRows(
    const YcGraphObject& object) const {
  std::array<uint32_t, 2> places{};
  for (std::size_t end = 0; const YcBand* const row : endRowsOf(object)) {
    const int place = row && row->isRow() ? chart_.getRaster().getBandIndex(*row) : -1;
    // One end that is missing, is no row or isn't in the raster makes both unknown.
    if (place < 0) return {};
    places[end++] = uint32_t(place);
  }
  return places;
}

void DrawList::file(YcGraphObject& object) {
  // The reach must be forgotten before the next question, or isBeside would judge the link by
  // where it was.
  if (YcPortConnector* const link = asConnector(object)) link->forgetReach();
  // A link may run upwards: from row 12 to row 7 it is filed as 7 to 12. Without known rows the
  // object gets the default range, which isn't translated.
  const auto places = placesOfEndRows(object);
  index_.insert(&object, places ? rowsWhenFiled({std::min((*places)[0], (*places)[1]),
                                                 std::max((*places)[0], (*places)[1])})
                                : RowRange{});
}

void DrawList::fileAll() {
  index_.clear();
  // Must be set before anything is filed, because file translates rows by it.
  rowOrder_ = rowChanges();
  for (const auto& [key, entry] : entries_) file(*entry.object);
  if (!isForParts_) return;
  std::vector<PlacedLink> links;
  for (const auto& [key, entry] : entries_) {
    if (entry.object->isA() != YcPortConnector::classId) continue;
    const auto places = placesOfEndRows(*entry.object);
    if (places) links.push_back({static_cast<YcPortConnector*>(entry.object.get()), *places});
  }
  // Replaces the first filing of bundled links by the narrower rows. These were counted just now,
  // at the current rowOrder_, and so go in untranslated. Links with unknown end rows keep their
  // first filing.
  for (const auto [link, rows] : findBundledLinks(links)) {
    index_.erase(link);
    index_.insert(link, rows);
  }
}

bool DrawList::isOutOfDate() const {
  if (!isWhole_ || wantsParts() != isForParts_) return true;
  if (rowChanges() == rowOrder_) return false;
  // Outside bar charts and during output, any change of rows means filing all anew. Otherwise the
  // old index stays in use as long as the raster remembers the changes since then.
  const bool mayShift = chart_.isBarChart() && !chart_.isOutputActive();
  return !mayShift || !chart_.getRaster().bands(Axis::row).remembers(rowOrder_) ||
         isFilingAllCheaper();
}

// To file one object takes a step for each row that has come or gone.
bool DrawList::isFilingAllCheaper() const {
  constexpr uint64_t kStepsToFileOneAnew = 64;
  // With 1000 entries the limit is 64000: 100 waiting objects and 700 row changes make 70000 and
  // file all, 600 changes make 60000 and don't. With nothing waiting, this is never the case.
  return waiting_.size() * (rowChanges() - rowOrder_) > kStepsToFileOneAnew * entries_.size();
}

bool DrawList::wantsParts() const {
  return chart_.isOutputActive() && (chart_.output().getPageRows() || chart_.output().hasStripes());
}

uint64_t DrawList::rowChanges() const { return chart_.getRaster().bands(Axis::row).changes(); }

void DrawList::bringUpToDate() {
  if (isOutOfDate()) {
    // Stays false until all is filed, so that an exception on the way makes the next call start
    // over. isForParts_ has to be set before fileAll, which branches on it.
    isWhole_ = false;
    isForParts_ = wantsParts();
    fileAll();
    waiting_ = {};
    isWhole_ = true;
  }
  while (!waiting_.empty()) {
    // Each waiting object has an entry, since remove takes it out of both. It leaves the waiting
    // list only once it is filed, so a failure keeps it there.
    YcGraphObject& object = *entries_.at(*waiting_.begin()).object;
    index_.erase(&object);
    file(object);
    waiting_.erase(waiting_.begin());
  }
}

RowRange DrawList::rowsNear(Span y) const {
  // The rows of other pages are hidden, and would all lie at the edges of this one.
  if (chart_.isOutputActive()) {
    if (const std::optional<RowRange> rows = chart_.output().getPageRows()) return *rows;
  }
  const BandList& rows = chart_.getRaster().bands(Axis::row);
  // The sums are made in 64 bits and then limited, as a range near the ends of the coordinates
  // would overflow. A range of 2000 to 3000 looks at -3000 to 8000.
  return {uint32_t(rows.firstReaching(limited(int64_t{y.from} - kReachBeyondRows))),
          uint32_t(rows.firstReaching(limited(int64_t{y.to} + kReachBeyondRows)))};
}

RowRange DrawList::rowsWhenFiled(RowRange rows) const {
  const BandList& list = chart_.getRaster().bands(Axis::row);
  return {uint32_t(list.indexAt(rowOrder_, int(rows.first))),
          uint32_t(list.indexAt(rowOrder_, int(rows.last)))};
}

std::vector<YcGraphObject*> DrawList::near(Span y) {
  bringUpToDate();
  // The range may be given upside down; rowsNear needs it in order.
  const RowRange rows = rowsNear({std::min(y.from, y.to), std::max(y.from, y.to)});
  // No translation is needed here: in other charts any change of rows has just filed all anew, so
  // the index counts rows as the raster does.
  if (!chart_.isBarChart()) return index_.meeting(rows);
  std::vector<YcGraphObject*> objects;
  const BandList& list = chart_.getRaster().bands(Axis::row);
  const std::vector<RowRange> parts = withoutHiddenRuns(list, rows);
  for (const RowRange part : parts)
    std::ranges::copy(index_.meeting(rowsWhenFiled(part)), std::back_inserter(objects));
  if (parts.size() == 1) return objects;  // each once
  // An object that spans a collapsed group meets the parts on both sides of it and would be
  // returned twice.
  std::ranges::sort(objects);
  objects.erase(std::unique(objects.begin(), objects.end()), objects.end());
  return objects;
}

Span DrawList::reachOfLinksNear(Span y) {
  bringUpToDate();
  const BandList& list = chart_.getRaster().bands(Axis::row);
  const RowRange rows = rowsWhenFiled(rowsNear(y));
  RowRange reach = rows;
  // Each link is compared with the rows asked for, not with the growing reach, so links that only
  // touch other links don't extend it.
  index_.forEachMeeting(rows, [&](const YcGraphObject* object, RowRange own) {
    if (object->isA() != YcPortConnector::classId) return;
    reach = {std::min(reach.first, own.first), std::max(reach.last, own.last)};
  });
  // Rows that have come since are filed as the next one.
  const auto firstFiledFrom = [&](uint32_t filed) {
    const auto filedAs = [&](int row) { return uint32_t(list.indexAt(rowOrder_, row)); };
    return *std::ranges::lower_bound(std::views::iota(0, list.size() - 1), filed, {}, filedAs);
  };
  constexpr uint32_t kBeyondAll = 1 << 30;
  // The cap keeps a very large last row from turning negative as an int. The row is then limited
  // to the last one in the raster.
  const int last = list.indexSince(rowOrder_, int(std::min(reach.last, kBeyondAll)));
  return {limited(int64_t{list.at(firstFiledFrom(reach.first))->from()} - kReachBeyondRows),
          limited(int64_t{list.at(std::min(last, list.size() - 1))->to()} + kReachBeyondRows)};
}

// Drawing and identifying

std::vector<const DrawList::Measured*> DrawList::inDrawingOrder(
    const std::vector<Measured>& objects) const {
  struct Keyed {
    const Measured* measured;
    std::pair<int, int> rank;
    std::array<int64_t, 4> place;  // from left to right, from the top, the larger one first
    uint64_t arrival;
  };
  std::vector<Keyed> keyed;
  keyed.reserve(objects.size());
  for (const Measured& measured : objects) {
    const auto& [object, box, ends] = measured;
    keyed.push_back({.measured = &measured,
                     .rank{object->getDrawingPriority(), classPlaceOf(*object)},
                     .place{box.x1, box.y1, -int64_t{box.x2}, -int64_t{box.y2}},
                     .arrival = entries_.at(object).arrival});
  }
  // Arrival numbers are unique, so this order is total and doesn't depend on that of the input,
  // which may follow addresses. Of two boxes with the same corner, one 100 wide comes before one
  // 40 wide, and the smaller ends up on top.
  std::ranges::sort(keyed, {}, [](const Keyed& k) { return std::tie(k.rank, k.place, k.arrival); });
  // The objects' own order is not strict between classes, which a merge sort can bear.
  std::ranges::stable_sort(keyed, [](const Keyed& a, const Keyed& b) {
    return a.rank != b.rank ? a.rank < b.rank
                            : isDrawnBefore(*a.measured->object, *b.measured->object);
  });
  // The result points into the vector passed in, which must outlive it.
  std::vector<const Measured*> ordered(keyed.size());
  std::ranges::transform(keyed, ordered.begin(), &Keyed::measured);
  return ordered;
}

// Nothing for what isn't to be seen there.
std::optional<DrawList::Measured> DrawList::findIn(YcGraphObject& object, const RectWd& rect,
                                                   const RectWd& window) const {
  const YcPortConnector* const link = asConnector(object);
  if (!link) {
    if (!isToBeSeen(object, object.getUpdateBox(), rect, window)) return {};
    return Measured{&object, boxForSorting(object)};
  }
  // The cheap test on the reach comes first, so that getExtent measures only links that aren't off
  // to the side.
  if (isBeside(*link, rect, window)) return {};
  const std::optional<YcPortConnector::Extent> extent = link->getExtent();
  if (!extent || !isToBeSeen(object, extent->update, rect, window)) return {};
  return Measured{&object, extent->box, extent->ends};
}

DrawList::Picture DrawList::pictureOf(const RectWd& rect, const RectWd& window, int32_t markWidth) {
  std::vector<Measured> found;
  for (YcGraphObject* const object : near(along(rect, Axis::y))) {
    const RectWd reach = object->isMarked() ? widenedWithinLimits(rect, markWidth) : rect;
    if (const auto measured = findIn(*object, reach, window)) found.push_back(*measured);
  }

  const BandList& rows = chart_.getRaster().bands(Axis::row);
  Picture picture;
  picture.rect_ = rect;
  // The diagram ends where the last row but one begins: with 5 rows, at the start of row 3,
  // counted from 0. With fewer than 2 rows it ends at 0.
  picture.diagramEnd_ = rows.size() < 2 ? 0 : rows.at(rows.size() - 2)->from();
  picture.parts_.reserve(found.size());
  for (const Measured* const measured : inDrawingOrder(found)) {
    // The picture takes references, so its objects stay alive even if they leave the list before
    // it is drawn.
    picture.parts_.push_back({measured->object, measured->ends});
  }
  return picture;
}

// Called once for each layer on the same picture. The parts are already in drawing order, and
// skipping those of other layers keeps it.
void DrawList::Picture::draw(YcView& view, Layer layer) const {
  if (parts_.empty() || rect_.y1 > diagramEnd_) return;
  const Clip clip(view.getPainter(),
                  RectWd{rect_.x1, rect_.y1, rect_.x2, std::min(rect_.y2, diagramEnd_)});
  for (const auto& [object, ends] : parts_) {
    if (layerOf(*object) != layer) continue;
    if (ends) {
      // Only findIn sets the ends, and only for connectors, so the cast can't give null here.
      asConnector(*object)->drawBetween(*ends, view);
    } else {
      object->drawPrioritized(view, rect_);
    }
  }
}

// Sorting measures all that it sorts, so it is left to those that are hit.
Hit DrawList::identify(const RectWd& box, Level level, ClassId kind) {
  std::vector<Measured> hits;
  for (YcGraphObject* const object : near(along(box, Axis::y))) {
    // Priorities below 0 are behind, all others in front. A kind of 0 asks for any class.
    const bool isAsked = (object->getDrawingPriority() < 0) == (level == Level::behind) &&
                         (kind == 0 || object->isKindOf(kind));
    if (isAsked && object->identify(box)) hits.push_back({object, boxForSorting(*object)});
  }
  if (hits.empty()) return {};
  // What is drawn last lies on top. It is identified a second time because the first pass kept
  // only whether it was hit.
  YcGraphObject* const topmost = inDrawingOrder(hits).back()->object;
  return {topmost, topmost->identify(box)};
}

// Files

void DrawList::fields(Fields fields) {
  if (fields.loading()) {
    fields.ref(loaded_);
    return;
  }
  // An empty list is stored as null. The loop then has no objects to run over and never touches
  // it.
  Ref<KlOrdCltn> list = entries_.empty() ? nullptr : make<KlOrdCltn>();
  for (const Ref<YcGraphObject>& object : all()) list->add(object.get());
  fields.ref(list);
}

void DrawList::reorganize() {
  // The local reference keeps the loaded objects alive until add holds them. As loaded_ is now
  // null, a second call adds nothing.
  const Ref<KlObject> loaded = std::exchange(loaded_, nullptr);
  std::vector<YcGraphObject*> objects;
  collectGraphObjects(loaded.get(), 0, objects);
  for (YcGraphObject* const object : objects) add(*object);
}

}  // namespace engine
