/*
 * Works out the pages that a layout would print, paints parts of them for a preview, and restricts
 * or fits what is printed. update() reads the page counts and the sheet size, and paint() relies
 * on them; the setters and fitOnePage() only change the layout, so update() has to follow them.
 * The constructor gives the host a callback that ends the output and marks the counts as out of
 * date, and the destructor withdraws it.
 */
#include "ui/print/printout.h"

#include "app/views/picture.h"
#include "platform/graphics/device_context.h"
#include "ui/print/page_setup.h"
#include "wrapper/core/put_back.h"

namespace ui {
namespace {

using vocabulary::Scaling;
using vocabulary::ViewAttr;

// The engine's edges belong to the rectangle, and four zeros are none.
Rect rectWithEdges(int left, int top, int right, int bottom) {
  // Both edges are inclusive: 10 and 19 make a width of 10.
  if (right <= left || bottom <= top) return {};
  return {left, top, right - left + 1, bottom - top + 1};
}

}  // namespace

Printout::Printout(const PrintSession& session)
    : session_(session), view_(session.chart, vocabulary::ViewKind::preview) {
  session.host.setBeforeChanges([this] { giveChartBack(); });
  update();
}

// The page that was painted last has hidden the rows and times of the others.
void Printout::giveChartBack() {
  // Ending the output now would disturb a paint or a print that is still running, so isOutOfDate_
  // stays as it is too.
  if (isPainting_ || session_.printer.control().isAtWork()) return;
  view_.set(ViewAttr::endOutput);
  isOutOfDate_ = true;
}

Printout::~Printout() {
  // Goes first, because the callback holds `this`.
  session_.host.setBeforeChanges({});
  wrapper::putBack([&] { view_.set(ViewAttr::endOutput); });
  // The next output may have the same layout.
  wrapper::putBack([&] { session_.layout().set(PageLayoutAttr::printSection, nullptr); });
  wrapper::putBack([&] { session_.layout().set(PageLayoutAttr::printRange, nullptr); });
}

void Printout::update() {
  const wrapper::GfPageLayout& layout = session_.layout();
  canFit_.reset();
  isOutOfDate_ = false;
  // paint() calls this without a test, which works because the constructor has already run
  // update().
  returnToPaper_ = session_.host.keepEndOfScale();
  session_.printer.withPrintedContents([&] {
    columns_ = session_.measure(ChartAttr::pageColumns);
    rows_ = session_.measure(ChartAttr::pageRows);
    sheet_ =
        session_.printer.goesToPrinter()
            ? Size{layout.get(PageLayoutAttr::sheetWidth), layout.get(PageLayoutAttr::sheetHeight)}
            : Size{session_.measure(ChartAttr::width), session_.measure(ChartAttr::height)};
  });
}

PagePicture Printout::paint(int index, Size size, const Rect& part, double pixelRatio) {
  const app::Restore painting(isPainting_, true);
  returnToPaper_();
  PagePicture picture;
  picture.bitmap = platform::Bitmap::ofUnits({part.width, part.height}, pixelRatio,
                                             platform::Bitmap::Format::rgb);
  picture.bitmap.clear(Theme::kGround);
  const auto rectOf = [this](const ViewAttr::Get<int>& edges) {
    return rectWithEdges(view_.get(edges[0]), view_.get(edges[1]), view_.get(edges[2]),
                         view_.get(edges[3]));
  };
  // The canvas is mirrored within itself, and has one pixel more than the page.
  const app::PictureMap map(size.width + 1, app::isMirrored(*session_.chart.getClient()));
  const int left = map.inPicture(app::PixelArea{part.x, part.y, part.width, part.height}).x;
  const auto inPage = [&](Rect pixels) {
    return Rect{pixels.x + left, pixels.y + part.y, pixels.width, pixels.height};
  };
  const wrapper::QuietErrors quiet(*session_.chart.getClient());
  session_.printer.withPrintedContents([&] {
    platform::BitmapContext context(picture.bitmap);
    // The view counts from 1: with 3 columns, index 4 is row 2, column 2. There must be pages, or
    // this divides by 0.
    view_.set(ViewAttr::pageRow, index / columns_ + 1);
    view_.set(ViewAttr::pageColumn, index % columns_ + 1);
    // The whole page is laid out, shifted so that the bitmap catches the part: with a width of 800
    // and `left` at 200, it reaches from -200 to 600.
    view_.repaintHDC(context.handle(), {-left, -part.y, size.width - left, size.height - part.y});
    picture.drawnPixels =
        inPage(rectWithEdges(view_.get(ViewAttr::updateLeft), view_.get(ViewAttr::updateTop),
                             view_.get(ViewAttr::updateRight), view_.get(ViewAttr::updateBottom)));
    picture.drawnPart = rectOf(ViewAttr::printableArea);
    picture.bodyPixels = inPage(rectOf(ViewAttr::pageAreaPixels));
    picture.bodyPart = rectOf(ViewAttr::pageArea);
  });
  return picture;
}

// Areas

void Printout::setRegion(const PageLayoutAttr::Set<vocabulary::RectAttr>& region,
                         const Rect& part) {
  if (part.empty()) return void(session_.layout().set(region, nullptr));
  wrapper::GfPointPosition first(session_.chart), last(session_.chart);
  first.setViaWorldCoordinates({part.x, part.y});
  // The last point still belongs to the part: x 100 and width 50 end at 149.
  last.setViaWorldCoordinates({part.right() - 1, part.bottom() - 1});
  wrapper::GfRect rect(session_.chart);
  rect.setPositions(first, last);
  session_.layout().set(region, &rect);
}

void Printout::setPrintArea(const Rect& part) {
  hasPrintArea_ = !part.empty();
  setRegion(PageLayoutAttr::printSection, part);
}

void Printout::setRange(const Rect& part) {
  hasRange_ = !part.empty();
  setRegion(PageLayoutAttr::printRange, part);
}

// Fitting

int Printout::zoomForOnePage() {
  // Stores a setup for one page just long enough to read the zoom that results, then puts the old
  // one back. The second refresh makes titles and legend follow that again.
  const PageSetup before = PageSetup::load(session_.layout());
  PageSetup fitted = before;
  fitted.scaling = Scaling::fitToPages;
  fitted.pagesAcross = fitted.pagesDown = 1;
  fitted.fitsTimeScale = false;
  fitted.store(session_.layout());
  session_.refreshLayout();
  const int zoom = session_.measure(ChartAttr::outputZoom);
  before.store(session_.layout());
  session_.refreshLayout();
  return zoom;
}

bool Printout::canFitOnePage() {
  // A count of 0 can be fitted too. The cheap tests come first, since zoomForOnePage() refreshes
  // the layout twice.
  if (count() != 1 || hasPrintArea_) return true;
  const wrapper::GfPageLayout& layout = session_.layout();
  if (!session_.printer.goesToPrinter()) return false;
  if (hasRange_) return true;
  if (layout.get(PageLayoutAttr::scaling) == Scaling::fitToPages) return false;
  // A single page gains from fitting only if its zoom would change: 80 now and 100 fitted gives
  // true.
  if (!canFit_) canFit_ = zoomForOnePage() != session_.measure(ChartAttr::outputZoom);
  return *canFit_;
}

// The mode stays: one that zooms gets the factor that fits.
void Printout::fitOnePage() {
  // The areas go first, so that the zoom below is worked out without them.
  setPrintArea({});
  setRange({});
  PageSetup setup = PageSetup::load(session_.layout());
  setup.pagesAcross = setup.pagesDown = 1;
  if (setup.scaling != Scaling::fitToPages) {
    // At 0 even the single page can't be printed, and the old factor stays.
    if (const int zoom = zoomForOnePage(); zoom > 0) setup.zoom = zoom;
  }
  // Has to come after zoomForOnePage(), which stores the old setup again.
  setup.store(session_.layout());
}

}  // namespace ui
