// How large a chart is printed, and on how many pages.

#include <algorithm>
#include <cmath>

#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/output/page_margins.h"
#include "engine/core/output/pagination.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/raster.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

// Pairs a side of the chart with what checkPagesForBorderBoxes reports when a box there needs more
// length than the pages offer.
struct BorderCheck {
  BorderSide side;
  OutputStatus status;
  const char* complaint;
};

// The order matters: top and bottom stand before left and right, because their heights are taken
// off the room that the boxes at the sides are then measured against.
constexpr BorderCheck kBorderChecks[] = {
    {BorderSide::top, OutputStatus::topBoxTooWide, "Top border box too wide! Total width: "},
    {BorderSide::bottom, OutputStatus::bottomBoxTooWide,
     "Bottom border box too wide! Total width: "},
    {BorderSide::left, OutputStatus::leftBoxTooHigh, "Left border box too high! Total height: "},
    {BorderSide::right, OutputStatus::rightBoxTooHigh, "Right border box too high! Total height: "},
};

}  // namespace

bool ChartOutput::calcOutputPages() {
  if (!hasPages()) return true;
  work_->setReservedMargins(reservedPageMargins(chart_));
  // The strips must be known before a zoom is set, since setOutputZoom takes them off the page.
  measureEdges();
  const bool fitted = settings().scaling == Scaling::fitToPages;
  beforeZoomToFit();
  if (!fitted) {
    // A zoom of 0 would make every page endless.
    setOutputZoom(std::max(settings().zoom, 1.0 / kZoomSteps));
  } else if (!zoomToFit()) {
    return false;
  }
  // Space is checked before counting, as pages can only be cut for a positive inner length. The
  // last check holds the boxes against the paper of all pages together. It is for tiles at a given
  // zoom: with cuts at bands checkPageSpace has already compared them with a single page.
  return checkPageSpace() && countPages() &&
         (cutsAtBands() || fitted || checkPagesForBorderBoxes(pages_));
}

// What each page loses when it is cut at bands: the first and last column, and two rows each at
// the top and bottom. The chart needs at least four rows, or one would count at both ends.
void ChartOutput::measureEdges() {
  const BandList& rows = chart_.getRaster().bands(Axis::row);
  const BandList& columns = chart_.getRaster().bands(Axis::column);
  strips_ = {.left = columns.first()->extent(),
             .top = rows.at(0)->extent() + rows.at(1)->extent(),
             .right = columns.last()->extent(),
             .bottom = rows.at(rows.size() - 2)->extent() + rows.last()->extent()};
}

// Sets innerPage_, the world units of the chart that one page has room for. It may come out at 0
// or below where the strips take up the page; checkPageSpace turns that into an error.
void ChartOutput::setOutputZoom(double zoom) {
  canvas_->setZoom(zoom);
  innerPage_ = canvas_->getExtentWd();
  if (!cutsAtBands()) return;
  innerPage_.width = limited(int64_t{innerPage_.width} - strips_.left - strips_.right);
  innerPage_.height = limited(int64_t{innerPage_.height} - strips_.top - strips_.bottom);
}

// The search for a zoom

bool ChartOutput::zoomToFit() {
  // In steps of 1 / kZoomSteps, so this is a factor of 10. The bisection rounds down and never
  // tries this upper end itself.
  constexpr int32_t largestZoom = 10 * kZoomSteps;
  const std::optional<double> zoom = afterZoomToFit(findZoomForPages(1, largestZoom));
  status_ = OutputStatus::ok;  // that of the trials
  statusText_.clear();
  if (!zoom) {
    return setOutputError(OutputStatus::zoomTooSmall,
                          "Zoom factor needed would be lower than 0.0001!");
  }
  // The last trial need not have been one that fitted, so canvas and inner page are set once more.
  // The caller then counts the pages again for the same reason.
  setOutputZoom(*zoom);
  return true;
}

// Bisects for the largest zoom that fits, taking it that a smaller one fits wherever a larger one
// does. From 1 to 10 it tries 5; if that fits 7, if that does not 6, and if that fits the next
// middle is 6 again and ends the search. Nothing is returned when no trial fits.
std::optional<double> ChartOutput::findZoomForPages(int32_t least, int32_t most) {
  std::optional<double> best;
  for (int32_t tried = 0, middle = (least + most) / 2; middle != tried;
       middle = (least + most) / 2) {
    tried = middle;
    const double zoom = double(middle) / kZoomSteps;
    const bool fits = fitsAtZoom(zoom);
    if (fits) best = zoom;
    (fits ? least : most) = middle;
  }
  return best;
}

// A trial leaves its traces: canvas zoom, inner page, page counts and perhaps an error status stay
// as it set them, and zoomToFit has to put them right.
bool ChartOutput::fitsAtZoom(double zoom) {
  setOutputZoom(zoom);
  const PerAxis<int32_t>& allowed = settings().maxPages;
  return refreshAfterZoom() && checkPageSpace() && countPages() && pages_.row <= allowed.row &&
         pages_.column <= allowed.column;
}

// Counting

bool ChartOutput::countPages() {
  if (!cutsAtBands()) {
    countTiles();
    return true;
  }
  // Decided at the first count and then kept while it is set, so the inner page of that count
  // settles it for later ones.
  if (!honoursBreaks_) {
    // Marks give way where they alone would take more pages than are allowed.
    const auto marksFit = [&](Axis axis) {
      // Fitting to pages limits both directions, plain zoom neither, and the other scalings only
      // the pages across.
      const bool isLimited = settings().scaling == Scaling::fitToPages ||
                             (settings().scaling != Scaling::zoom && axis == Axis::column);
      // The last page is not among the breaks, so 2 of them make at least 3 pages: with 3 allowed
      // they are honoured, with 2 they are not.
      return !isLimited || pagination_->cut(axis, along(innerPage_, axis), true).breaks <
                               settings().maxPages[axis];
    };
    honoursBreaks_ = {marksFit(Axis::row), marksFit(Axis::column)};
  }
  // Without units the cut has no pages, but a chart takes at least one.
  pages_.column = std::max(countColumnPages(honoursBreaks_->column), 1);
  const PageCuts& rows = pagination_->cut(Axis::row, innerPage_.height, honoursBreaks_->row);
  pages_.row = std::max(rows.pages(), 1);
  return !rows.tooLong ||
         setOutputError(OutputStatus::rowTooHigh,
                        misfitText("Row band too high! Total inner page height: ",
                                   innerPage_.height, "height for band", *rows.tooLong));
}

int32_t ChartOutput::countColumnPages(bool honoursBreaks) {
  return pagination_->cut(Axis::column, innerPage_.width, honoursBreaks).pages();
}

// On paper, and with a dot to spare for the last line.
void ChartOutput::countTiles() {
  const auto count = [&](int32_t length, double zoom, double scale, int32_t sheet, Side first,
                         Side second) {
    // With a room of 20000 and a scale of 0.5, a length of 40000 needs 40002 and so a third page.
    // Margins that use up the sheet leave a room of 1, which avoids dividing by zero.
    const double room = sheet - work_->getTotalMarginWd(first) - work_->getTotalMarginWd(second);
    const double needed = std::ceil(length * zoom) + std::ceil(1 / scale);
    return truncToInt32(std::ceil(needed / std::max(room, 1.0)));
  };
  const Factors zooms = canvas_->getZooms();
  const Factors scale = canvas_->getScale();
  pages_ = {count(chart_.getHeight(), zooms.y, scale.y, work_->getSheetHeightWd(), Side::top,
                  Side::bottom),
            count(chart_.getWidth(), zooms.x, scale.x, work_->getSheetWidthWd(), Side::left,
                  Side::right)};
}

// What must fit on a page

KlString misfitText(const KlString& complaint, int64_t room, const KlString& what, int64_t needed) {
  KlString text = complaint;
  for (const KlString& piece :
       {millimetres(room), KlString(", needed "), what, KlString(": "), millimetres(needed)}) {
    text.append(piece);
  }
  return text;
}

bool ChartOutput::checkPageSpace() {
  const SizeWd page = canvas_->getExtentWd();
  const auto noSpace = [&](Axis axis, OutputStatus status, KlString text,
                           const KlString& repeated) {
    // What is repeated is the difference to the inner page: 200 with an inner page of -20 gives
    // 220.
    const int64_t whole = along(page, axis);
    for (const KlString& piece :
         {millimetres(whole), repeated, millimetres(whole - along(innerPage_, axis))}) {
      text.append(piece);
    }
    return setOutputError(status, text);
  };
  if (innerPage_.height <= 0) {
    return noSpace(Axis::y, OutputStatus::noSpaceDown,
                   "No space left vertically! Total page height: ", ", repeated height per page: ");
  }
  if (innerPage_.width <= 0) {
    return noSpace(Axis::x, OutputStatus::noSpaceAcross,
                   "No space left horizontally! Total page width: ", ", repeated width per page: ");
  }
  // Pages cut at bands repeat the edges, so the boxes must fit on one page.
  return !cutsAtBands() || checkPagesForBorderBoxes({1, 1});
}

bool ChartOutput::checkPagesForBorderBoxes(PerAxis<int32_t> pages) {
  const SizeWd page = canvas_->getExtentWd();
  // Whole pages, strips included, and in 64 bits, as the product may exceed 32.
  PerAxis<int64_t> room{int64_t{page.height} * pages.row, int64_t{page.width} * pages.column};
  for (const auto& [side, status, complaint] : kBorderChecks) {
    const Axis length = across(axisOf(side));
    for (const Ref<YcBox>& box : chart_.borderBoxes().on(side)) {
      const SizeWd size = BorderBoxes::neededSize(*box);
      if (along(size, length) > room[length]) {
        const char* const what = length == Axis::x ? "width for box" : "height for box";
        return setOutputError(status,
                              misfitText(complaint, room[length], what, along(size, length)));
      }
      // With 1000 down the pages, a top box of 200 and a bottom one of 100 leave 700 for those at
      // the sides.
      if (length == Axis::x) room.row -= size.height;
    }
  }
  return chart_.isBarChart() || checkBandsFit(pages);
}

bool ChartOutput::checkBandsFit(PerAxis<int32_t> pages) {
  const YcRaster& raster = chart_.getRaster();
  const int64_t height = int64_t{innerPage_.height} * pages.row;
  const auto isRepeated = [&](const YcBand& band) {
    return cutsAtBands() && band.is(BandType::fixed | BandType::adjust);
  };
  for (const YcBand* const row : raster.bands(Axis::row)) {
    if (row->extent() <= height || isRepeated(*row)) continue;
    return setOutputError(
        OutputStatus::rowTooHigh,
        misfitText("Row band too high! Total height: ", height, "height for band", row->extent()));
  }
  const int64_t width = int64_t{innerPage_.width} * pages.column;
  const BandList& columns = raster.bands(Axis::column);
  for (int index = 0; index < columns.size(); ++index) {
    YcBand& first = *columns.at(index);
    // Columns of a page group are measured as one: if the group runs from 2 to 4, its width goes
    // from the start of 2 to the end of 4, and the loop goes on with 5. The maximum keeps it from
    // stepping back.
    index = std::max(index, raster.getBandIndex(chart_.getPageGroupEnd(first)));
    const int32_t needed = columns.at(index)->to() - first.from();
    if (needed <= width || isRepeated(first)) continue;
    return setOutputError(
        OutputStatus::columnTooWide,
        misfitText("Column band too wide! Total width: ", width, "width for band", needed));
  }
  return true;
}

}  // namespace engine
