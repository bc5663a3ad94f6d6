/*
 * Turns the drawing calls of a Graphics into PDF pages through Cairo and hands the bytes to a
 * sink. Shapes are mapped by deviceTransform() to the pixels of `dpi` and drawn on context_, whose
 * own matrix leads on to points on the sheet. startPage() sets that matrix, so it has to come
 * before the drawing of a page. Cairo's bytes run through PdfOutput into PictureLists, which holds
 * some back until finish(). Solid level and upright lines and boxes are cut by arithmetic where a
 * clip would otherwise be needed.
 */
#include "platform/graphics/pdf/pdf_document.h"

#include <cairo-pdf.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <functional>
#include <new>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>

#include "platform/graphics/cairo/cairo_support.h"
#include "platform/graphics/cairo/image_pattern.h"
#include "platform/graphics/cairo/stroke.h"
#include "platform/graphics/cairo/surface_grid.h"
#include "platform/graphics/pdf/pdf_text.h"
#include "platform/graphics/pdf/picture_lists.h"
#include "platform/utf8.h"

namespace platform {
namespace {

constexpr std::size_t kPageBytes = 1024 * 1024;  // which Cairo writes at once
constexpr double pointsPerInch = 72;
constexpr double unitsPerInch = 100;
constexpr double paperUnitsPerInch = 2540;

struct Rule {
  PointF from;
  PointF to;
  double width;
};

// Viewers that show a page small draw each line as wide as one of their pixels. Where a clip runs
// along it they leave it pale, or out. So lines that a clip would cut by less than this are not
// clipped, and of wider ones only what is within it is drawn.
constexpr double toleratedPoints = 0.2;

// Whether each point, once mapped, keeps `margin` from the edges of the area. Whole numbers are
// the centres of pixels, so an area with x 10 and right() 15 reaches from 9.5 to 14.5. Control
// points are tested like the others, which is enough for curves, as they stay within the hull of
// these points. With a negative margin, points may lie that far outside.
bool isWithin(const Path& path, const Matrix& matrix, double margin, const Rect& pixels) {
  return std::ranges::all_of(path.points(), [&](PointF point) {
    const PointF at = matrix.map(point);
    return at.x - margin >= pixels.x - 0.5 && at.x + margin <= pixels.right() - 0.5 &&
           at.y - margin >= pixels.y - 0.5 && at.y + margin <= pixels.bottom() - 0.5;
  });
}

// Whether a path is a rectangle with level and upright sides, also on the page.
bool isUprightBox(const Path& path, const Matrix& matrix) {
  using enum Path::Step;
  // Comparing the steps first ensures that there are four points before corners are read. The
  // first side has to be the level one. A matrix with a quarter turn is refused, too, as its xy
  // and yx are not 0; such paths take the general way.
  constexpr Path::Step box[] = {move, line, line, line, close};
  const std::span<const PointF> corners = path.points();
  return std::ranges::equal(path.steps(), box) && matrix.xy == 0 && matrix.yx == 0 &&
         corners[0].y == corners[1].y && corners[1].x == corners[2].x &&
         corners[2].y == corners[3].y && corners[3].x == corners[0].x;
}

// The part of a level or upright line that lies within an area, with its caps. Nothing for other
// lines, and where there is none.
std::optional<Rule> cutRule(PointF a, PointF b, double width, Cap cap, double tolerated,
                            const Rect& pixels) {
  const bool level = a.y == b.y;
  // Ends that are equal in both coordinates make a point, ends that differ in both an oblique
  // line.
  if (level == (a.x == b.x)) return {};
  // One code serves both directions: `along` is the coordinate that changes, `across` the one that
  // both ends share.
  double PointF::*const along = level ? &PointF::x : &PointF::y;
  double PointF::*const across = level ? &PointF::y : &PointF::x;
  const PointF low{pixels.x - 0.5, pixels.y - 0.5};
  const PointF high{pixels.right() - 0.5, pixels.bottom() - 0.5};
  double first = a.*across - width / 2, last = a.*across + width / 2;
  // At 600 dpi `tolerated` is about 1.67 pixels. Take a clip whose edge is at 99.5 and a line at
  // 100: with a width of 4 it starts at 98, only 1.5 outside, and stays whole. With a width of 10
  // it starts at 95 and is cut to 99.5 to 105, which leaves a width of 5.5 around 102.25.
  if (first < low.*across - tolerated) first = low.*across;
  if (last > high.*across + tolerated) last = high.*across;
  if (first >= last) return {};

  if (a.*along > b.*along) std::swap(a, b);
  // Caps reach half the width beyond the ends, so a line that was cut thinner gets shorter caps.
  // With 10 cut to 5.5, `reach` is 2.75 and `lost` 2.25: moving each end outwards by 2.25 lets the
  // caps end where they did. The limits leave room for `reach`, so that the caps, too, stay within
  // the area. A width of exactly 1 counts as having caps whatever the pen says.
  const bool hasCaps = width == 1 || cap == Cap::square;
  const double reach = hasCaps ? (last - first) / 2 : 0, lost = hasCaps ? width / 2 - reach : 0;
  a.*along = std::max(a.*along - lost, low.*along + reach);
  b.*along = std::min(b.*along + lost, high.*along - reach);
  if (a.*along >= b.*along) return {};
  a.*across = b.*across = (first + last) / 2;
  return Rule{a, b, last - first};
}

// Cairo keeps the bytes until it has written the page.
void attach(cairo_surface_t* surface, const char* kind, std::span<const std::byte> bytes) {
  // `bytes` must not be empty: malloc may return null for a size of 0, which would count as a lack
  // of memory here.
  auto* const copy = static_cast<unsigned char*>(std::malloc(bytes.size()));
  if (copy == nullptr) throw std::bad_alloc();
  std::memcpy(copy, bytes.data(), bytes.size());
  const cairo_status_t status =
      cairo_surface_set_mime_data(surface, kind, copy, bytes.size(), std::free, copy);
  // Cairo takes over the copy, and calls std::free for it later, only if this succeeds. It has to
  // be freed before checkMemory, which may throw.
  if (status != CAIRO_STATUS_SUCCESS) std::free(copy);
  checkMemory(status, bytes.size());
}

// The pattern keeps ownership: the surface must not be destroyed by the caller, nor used after the
// pattern is gone.
cairo_surface_t* surfaceOf(const CairoPattern& pattern) {
  cairo_surface_t* surface = nullptr;
  cairo_pattern_get_surface(pattern.get(), &surface);
  return surface;
}

RectF boundsOf(const Bitmap& image) { return {0, 0, 1.0 * image.width(), 1.0 * image.height()}; }

// The whole image, also where a page shows only a part. By its name Cairo recognises it on further
// pages, and writes it only once.
CairoPattern sharedImage(const Bitmap& image, const Matrix& toPage) {
  CairoPattern pattern = imagePattern(image, boundsOf(image), toPage, Region::everything);
  if (pattern == nullptr) return nullptr;
  cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_NONE);  // else Cairo draws a larger one
  cairo_surface_t* const surface = surfaceOf(pattern);
  const std::string_view pixels(
      reinterpret_cast<const char*>(cairo_image_surface_get_data(surface)),
      std::size_t(cairo_image_surface_get_stride(surface)) *
          cairo_image_surface_get_height(surface));
  // Equal pixels give the same name even when they come from different Bitmaps. The width is part
  // of it because the same bytes could also form an image of other proportions.
  const std::size_t name[] = {std::hash<std::string_view>()(pixels), pixels.size(),
                              std::size_t(cairo_image_surface_get_width(surface))};
  attach(surface, CAIRO_MIME_TYPE_UNIQUE_ID, std::as_bytes(std::span(name)));
  return pattern;
}

// Opaque but for the pixels of one colour.
Bitmap maskOf(const Bitmap& image, Argb transparent) {
  Bitmap mask(image.width(), image.height());
  for (int y = 0; y < image.height(); ++y) {
    const std::uint32_t* const row = image.row(y);
    std::transform(row, row + image.width(), mask.row(y), [transparent](std::uint32_t pixel) {
      // Only exact matches become holes: a pixel whose colour is merely close to the given one
      // stays opaque.
      return straight(pixel) == transparent ? 0u : 0xFF000000u;
    });
  }
  return mask;
}

}  // namespace

// Keeps what the sink throws until it can be thrown again outside of Cairo.
struct PdfOutput {
  PictureLists file;
  std::exception_ptr failure;

  static cairo_status_t write(void* self, const unsigned char* data, unsigned int size) {
    PdfOutput& output = *static_cast<PdfOutput*>(self);
    try {
      output.file.write(std::as_bytes(std::span(data, size)));
      return CAIRO_STATUS_SUCCESS;
    } catch (...) {
      // Cairo is C code, through which no exception may pass. The status makes Cairo stop, and
      // check() throws the kept exception once control is back here.
      output.failure = std::current_exception();
      return CAIRO_STATUS_WRITE_ERROR;
    }
  }
};

class PdfDocument::PdfGraphics final : public Graphics {
 public:
  // Cairo gets the address of output_, so this object must stay where it is; PdfDocument holds it
  // by pointer. At 600 dpi the base matrix makes 6 pixels of each unit. The surface has no size
  // until startPage().
  PdfGraphics(ByteSink sink, std::u16string_view title, double dpi)
      : Graphics(Matrix::scaling(dpi / unitsPerInch, dpi / unitsPerInch)),
        dpi_(dpi),
        output_{PictureLists(std::move(sink)), nullptr},
        surface_(cairo_pdf_surface_create_for_stream(PdfOutput::write, &output_, 0, 0)),
        context_(cairo_create(surface_.get())) {
    cairo_pdf_surface_set_metadata(surface_.get(), CAIRO_PDF_METADATA_TITLE, toUtf8(title).c_str());
    cairo_pdf_surface_set_metadata(surface_.get(), CAIRO_PDF_METADATA_CREATE_DATE, "");  // none
  }

  void startPage(Size sheet, Point origin) {
    const auto points = [](int length) { return length * pointsPerInch / paperUnitsPerInch; };
    sheet_ = {0, 0, points(sheet.width), points(sheet.height)};
    // Cairo accepts a new size only before anything is drawn on the page. A sheet 21000 wide, in
    // 1/100 mm, becomes 595.28 points.
    cairo_pdf_surface_set_size(surface_.get(), sheet_.width, sheet_.height);
    // The context lives on from page to page, so the matrix of the last one has to go first. The
    // origin is moved in points, before the scale; from then on one unit is a device pixel, 0.12
    // points at 600 dpi.
    cairo_identity_matrix(context_.get());
    cairo_translate(context_.get(), points(origin.x), points(origin.y));
    cairo_scale(context_.get(), pointsPerInch / dpi_, pointsPerInch / dpi_);
    const auto pixels = [this](int length) {
      return static_cast<int>(length * dpi_ / paperUnitsPerInch) + 1;
    };
    // Rounded outwards by whole pixels: at 600 dpi, a width of 21000 is 4960.6 pixels and becomes
    // 4962, starting at -1 when the origin is 0.
    page_ = {-pixels(origin.x), -pixels(origin.y), pixels(sheet.width) + 1,
             pixels(sheet.height) + 1};
  }

  void endPage() {
    cairo_show_page(context_.get());
    check();
  }

  // Records the part once and paints the recording on each page that asks for the same name in
  // succession; `draw` is not called again then. Only the last part is kept, so names that
  // alternate are recorded anew each time.
  void drawPart(std::string_view name, const std::function<void()>& draw) {
    if (!part_ || partName_ != name) {
      part_.reset(cairo_recording_surface_create(CAIRO_CONTENT_COLOR_ALPHA, &sheet_));
      partName_.clear();  // in case that it fails
      const Redirection toPart(*this, part_.get());
      draw();
      partName_ = name;
    }
    cairo_save(context_.get());
    // The recording already contains the page matrix of the time when it was made. Under the
    // identity it is not applied twice, and the part keeps its place on the sheet even if this
    // page has another origin.
    cairo_identity_matrix(context_.get());
    cairo_set_source_surface(context_.get(), part_.get(), 0, 0);
    cairo_paint(context_.get());
    cairo_restore(context_.get());
  }

  void finish() {
    // This makes Cairo write what is left, so it comes before the check for failures, and
    // PictureLists passes on its last bytes only after that.
    cairo_surface_finish(surface_.get());
    check();
    output_.file.finish();
  }

  double dpiX() const override { return dpi_; }
  double dpiY() const override { return dpi_; }

  void clear(Argb color) override {
    if (alphaOf(color) == 0) return;
    draw([&](cairo_t* context, const Matrix&) {
      setColor(context, color);
      cairo_paint(context);
    });
  }

  void drawPath(const Pen& pen, const Path& path) override {
    if (drawRule(pen, path)) return;
    const Matrix toPixels = deviceTransform();
    // Half the pen reaches beyond the points, of which tolerated() may stick out. At 600 dpi, a
    // pen 6 pixels wide needs 3 - 1.67 = 1.33 pixels between the points and the clip's edge. For
    // thin pens the margin is negative.
    const double margin = strokeWidth(pen, toPixels) / 2 - tolerated();
    const bool fits = clip().isRectangle() && isWithin(path, toPixels, margin, clip().bounds());
    if (!fits && drawFrame(pen, path)) return;
    draw(
        [&](cairo_t* context, const Matrix& matrix) {
          setColor(context, pen.color);
          stroke(context, path, matrix, pen, page_);
        },
        fits ? Region() : clip());
  }

  void fillPath(const Brush& brush, const Path& path) override {
    if (fillBox(brush, path)) return;
    draw([&](cairo_t* context, const Matrix& matrix) {
      // A pixel of a hatch is dpi / 100 device pixels wide, 6 at 600 dpi. Mapping the origin lets
      // the pattern move with the drawing.
      const HatchGrid grid{matrix.map(hatchOrigin()), dpi_ / unitsPerInch, isMirrored()};
      if (!setSource(context, brush, matrix, grid)) return;
      addPath(context, path, matrix);
      cairo_set_fill_rule(context, CAIRO_FILL_RULE_EVEN_ODD);
      cairo_fill(context);
    });
  }

  void drawLayout(const TextLayout& layout, Argb color) override {
    Path bounds;
    bounds.addRectangle(layout.bounds());
    const bool fits =
        clip().isRectangle() && isWithin(bounds, deviceTransform(), 0, clip().bounds());
    // Within the clip, text is written without one. The bars follow outside of this call, because
    // transform() leaves the context in world units until draw() restores it, while other drawing
    // counts on device pixels.
    draw(
        [&](cairo_t* context, const Matrix& matrix) {
          setColor(context, color);
          transform(context, matrix);
          showText(context, layout);
        },
        fits ? Region() : clip());
    for (const RectF& bar : layout.bars()) fillRectangle(color, bar);
  }

  void drawPart(const Bitmap& image, const RectF& target, const RectF& source) override {
    draw([&](cairo_t* context, const Matrix& matrix) {
      // The matrix places the whole image so that `source` falls on `target`; fill() then shows
      // only what is within `target`.
      const CairoPattern pattern = sharedImage(image, matrix * Matrix::between(source, target));
      if (pattern) fill(context, pattern, target, matrix);
    });
  }

  // Readers blend neighbouring pixels: with a mask, those left out keep the colour that suits.
  bool holdImage(const Bitmap& image, const RectF& target, const ImageOptions& options) override {
    // Takes only images with a transparent colour or with JPEG data, neither grey nor too large.
    // For others it returns false before anything is drawn.
    if (options.grey || std::max(image.width(), image.height()) > maximumImageSide) return false;
    if (!options.transparent && options.jpeg.empty()) return false;
    const Bitmap mask = options.transparent ? maskOf(image, *options.transparent) : Bitmap();
    draw([&](cairo_t* context, const Matrix& matrix) {
      const Matrix toPage = matrix * Matrix::between(boundsOf(image), target);
      const CairoPattern pattern = sharedImage(image, toPage);
      if (!options.jpeg.empty()) {
        // Cairo puts these bytes into the PDF as they are, instead of compressing the pixels
        // again.
        attach(surfaceOf(pattern), CAIRO_MIME_TYPE_JPEG, options.jpeg);
      }
      if (mask.empty()) return fill(context, pattern, target, matrix);
      // Image and mask use the same matrix, so their pixels coincide.
      cairo_set_source(context, pattern.get());
      cairo_mask(context, sharedImage(mask, toPage).get());
    });
    return true;
  }

 private:
  // What is drawn while it lives goes there.
  class Redirection {
   public:
    // Sets the page's context aside and gives the new one its matrix, so that the same device
    // pixels lead to the same place. The destructor puts the page's context back, also when the
    // drawing throws.
    Redirection(PdfGraphics& graphics, cairo_surface_t* target)
        : graphics_(graphics), page_(std::move(graphics.context_)) {
      cairo_matrix_t matrix;
      cairo_get_matrix(page_.get(), &matrix);
      graphics.context_.reset(cairo_create(target));
      cairo_set_matrix(graphics.context_.get(), &matrix);
    }
    ~Redirection() { graphics_.context_ = std::move(page_); }
    Redirection(const Redirection&) = delete;
    Redirection& operator=(const Redirection&) = delete;

   private:
    PdfGraphics& graphics_;
    CairoContext page_;
  };

  double tolerated() const { return toleratedPoints * dpi_ / pointsPerInch; }

  void check() const {
    // The sink's own exception goes first, as Cairo's status would tell only that writing failed.
    // A finished surface is no error, since finish() checks after closing it.
    if (output_.failure) std::rethrow_exception(output_.failure);
    for (const cairo_status_t status :
         {cairo_surface_status(surface_.get()), cairo_status(context_.get())}) {
      checkMemory(status, kPageBytes);
      if (status != CAIRO_STATUS_SUCCESS && status != CAIRO_STATUS_SURFACE_FINISHED) {
        throw std::runtime_error(std::string("PDF: ") + cairo_status_to_string(status));
      }
    }
  }

  // Charts rule their pages with solid lines, many of which reach far beyond. Cairo would write a
  // clip and the whole pen anew for each one, so they are cut here. False for any other path.
  bool drawRule(const Pen& pen, const Path& path) {
    // Two points and two steps are a single open line. Oblique ones pass this test, but cutRule()
    // gives nothing for them, and drawPath() goes on with the clip.
    if (path.points().size() != 2 || path.steps().size() != 2 || !pen.dashes.empty() ||
        pen.startCap != pen.endCap || pen.startCap == Cap::round || !clip().isRectangle()) {
      return false;
    }
    return drawRule(pen, path.points()[0], path.points()[1]);
  }

  // So are the rectangles with which they fill their rows. False for all else.
  bool fillBox(const Brush& brush, const Path& path) {
    const Argb* const color = std::get_if<Argb>(&brush);
    const Matrix matrix = deviceTransform();
    // True means that the box is dealt with, also when nothing of it lies within the clip and
    // nothing is drawn.
    if (!color || !clip().isRectangle() || !isUprightBox(path, matrix)) return false;
    const PointF a = matrix.map(path.points()[0]), b = matrix.map(path.points()[2]);
    const Rect within = clip().bounds();
    const double left = std::max(std::min(a.x, b.x), within.x - 0.5);
    const double top = std::max(std::min(a.y, b.y), within.y - 0.5);
    const double right = std::min(std::max(a.x, b.x), within.right() - 0.5);
    const double bottom = std::min(std::max(a.y, b.y), within.bottom() - 0.5);
    if (left >= right || top >= bottom) return true;
    cairo_save(context_.get());
    setColor(context_.get(), *color);
    cairo_rectangle(context_.get(), left, top, right - left, bottom - top);
    cairo_fill(context_.get());
    cairo_restore(context_.get());
    return true;
  }

  // Of a frame, too, a clip that runs along a line would hide it.
  bool drawFrame(const Pen& pen, const Path& path) {
    const std::span<const PointF> corners = path.points();
    // The sides are drawn one by one and overlap at the corners, where a translucent colour would
    // show twice. Square caps fill those corners.
    if (!pen.dashes.empty() || alphaOf(pen.color) != 255 || !clip().isRectangle() ||
        !isUprightBox(path, deviceTransform())) {
      return false;
    }
    Pen corner = pen;
    corner.startCap = corner.endCap = Cap::square;
    // The result does not matter here: a side outside of the clip is just left out.
    for (int i = 0; i < 4; ++i) drawRule(corner, corners[i], corners[(i + 1) % 4]);
    return true;
  }

  // False when nothing of it is within the clip.
  bool drawRule(const Pen& pen, PointF from, PointF to) {
    const Matrix matrix = deviceTransform();
    const std::optional<Rule> rule =
        cutRule(matrix.map(from), matrix.map(to), strokeWidth(pen, matrix), pen.startCap,
                tolerated(), clip().bounds());
    if (!rule) return false;
    Pen cut = pen;
    cut.width = rule->width;
    Path visible;
    visible.addLine(rule->from, rule->to);
    cairo_save(context_.get());
    setColor(context_.get(), pen.color);
    // The rule is in device pixels already, hence the empty matrix, and its width is the one that
    // the cut has left.
    stroke(context_.get(), visible, {}, cut, page_);
    cairo_restore(context_.get());
    return true;
  }

  static void fill(cairo_t* context, const CairoPattern& pattern, const RectF& target,
                   const Matrix& matrix) {
    cairo_set_source(context, pattern.get());
    Path path;
    path.addRectangle(target);
    addPath(context, path, matrix);
    cairo_fill(context);
  }

  static void transform(cairo_t* context, const Matrix& matrix) {
    const cairo_matrix_t cairo{matrix.xx, matrix.yx, matrix.xy, matrix.yy, matrix.dx, matrix.dy};
    cairo_transform(context, &cairo);
  }

  // Calls work(context, matrix) within the clip; the matrix leads from world units to the context.
  template <class Work>
  void draw(const Work& work) {
    draw(work, clip());
  }
  template <class Work>
  void draw(const Work& work, const Region& clip) {
    const Matrix matrix = deviceTransform();
    // Cairo refuses a matrix that cannot be inverted and keeps that error in the context, so that
    // check() would throw for the whole document.
    if (matrix.xx * matrix.yy == matrix.xy * matrix.yx) return;  // everything is flat
    cairo_save(context_.get());
    // An empty Region as argument means no clip at all; callers pass it for what fits anyway.
    // Otherwise the rectangles together form one clip, moved by half a pixel because whole numbers
    // are centres.
    if (clip != Region()) {
      for (const Rect& rect : clip.rectangles()) {
        cairo_rectangle(context_.get(), rect.x - 0.5, rect.y - 0.5, rect.width, rect.height);
      }
      cairo_clip(context_.get());
    }
    work(context_.get(), matrix);
    cairo_restore(context_.get());
  }

  double dpi_;
  Rect page_;                  // in device pixels
  cairo_rectangle_t sheet_{};  // in points
  // Has to stand before surface_: Cairo may still write when the surface is destroyed, and members
  // are destroyed in reverse order.
  PdfOutput output_;
  CairoSurface surface_;
  CairoContext context_;
  CairoSurface part_;
  std::string partName_;
};

PdfDocument::PdfDocument(ByteSink sink, std::u16string_view title, double dpi)
    : graphics_(std::make_unique<PdfGraphics>(std::move(sink), title, dpi)) {}

// Defined here, where PdfGraphics is complete, as unique_ptr needs that to delete it. It does not
// call finish(), without which the bytes held back by PictureLists do not reach the sink.
PdfDocument::~PdfDocument() = default;

Graphics& PdfDocument::graphics() { return *graphics_; }

void PdfDocument::drawPart(std::string_view name, const std::function<void()>& draw) {
  graphics_->drawPart(name, draw);
}

void PdfDocument::startPage(Size sheet, Point origin) { graphics_->startPage(sheet, origin); }

void PdfDocument::endPage() { graphics_->endPage(); }

void PdfDocument::finish() { graphics_->finish(); }

}  // namespace platform
