/*
 * Turns drawing calls into the bytes of an EMF or WMF. Paths and image boxes are brought into the
 * frame's units first, while brushes and texts go along with their matrix. Recorder then hands the
 * call to one or two writers, which the kind of file decides, and tells them the clip when it has
 * changed. Nothing is a file until finish() joins what the writers have gathered.
 */
#include "platform/graphics/metafile/metafile_graphics.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "platform/graphics/metafile/emf/emf_plus_writer.h"
#include "platform/graphics/metafile/emf/emf_records.h"
#include "platform/graphics/metafile/gdi_writer.h"
#include "platform/graphics/metafile/wmf/wmf_records.h"
#include "platform/graphics/raster_graphics.h"

namespace platform {

// At 100 units per inch, a side of 50 units needs ceil(50 * 300 / 100) = 150 dots. Rounding up
// leaves at least one dot for a side above 0.
Size MetafileFrame::finestImage(const Rect& box) const {
  constexpr double dotsPerInch = 300;
  const auto dots = [this](int length) {
    return static_cast<int>(std::ceil(length * dotsPerInch / unitsPerInch()));
  };
  return {dots(box.width), dots(box.height)};
}

// The writers that the kind of file needs.
class MetafileGraphics::Recorder {
 public:
  // writers_ points into the optionals of this same object, and each GdiWriter refers to emf_ or
  // wmf_: a Recorder must stay where it was built.
  Recorder(MetafileKind kind, const MetafileFrame& frame)
      : kind_(kind), frame_(frame), emf_(frame), wmf_(frame) {
    if (kind == MetafileKind::emfPlus || kind == MetafileKind::emfDual) {
      writers_.push_back(&emfPlus_.emplace(frame.unitsPerInch(), kind == MetafileKind::emfDual));
    }
    // The kind wmf gets a writer here and another below, since its file holds the picture twice.
    if (kind == MetafileKind::emf || kind == MetafileKind::emfDual || kind == MetafileKind::wmf) {
      writers_.push_back(&emfWriter_.emplace(emf_));
    }
    if (kind == MetafileKind::wmf || kind == MetafileKind::placeableWmf) {
      writers_.push_back(&wmfWriter_.emplace(wmf_));
    }
  }

  const MetafileFrame& frame() const { return frame_; }

  // Calls write(writer) for each writer, after setting the clip.
  template <class Write>
  void record(const Region& clip, const Write& write) {
    // Nothing would be seen. clip_ keeps its value, as the writers have not been told of another
    // clip.
    if (clip.empty()) return;
    for (MetafileWriter* const writer : writers_) {
      if (clip != clip_) writer->setClip(clip);
      write(*writer);
    }
    // Only after the loop: set within it, the second writer would find the clip unchanged and miss
    // it.
    clip_ = clip;
  }

  std::vector<std::byte> finish() {
    record({}, [](MetafileWriter&) {});
    if (kind_ == MetafileKind::placeableWmf) return wmf_.finishPlaceable();
    // The EMF is the container of EMF+ records, so these must be finished first. For the kind wmf
    // the finished EMF is in turn embedded in the WMF.
    const std::vector<std::byte> emf =
        emf_.finish(emfPlus_ ? emfPlus_->finish() : std::vector<std::byte>());
    return kind_ == MetafileKind::wmf ? wmf_.finishWith(emf) : emf;
  }

 private:
  MetafileKind kind_;
  MetafileFrame frame_;
  EmfRecords emf_;
  WmfRecords wmf_;
  std::optional<EmfPlusWriter> emfPlus_;
  std::optional<GdiWriter> emfWriter_;
  std::optional<GdiWriter> wmfWriter_;
  std::vector<MetafileWriter*> writers_;
  Region clip_;
};

MetafileGraphics::MetafileGraphics(MetafileKind kind, const MetafileFrame& frame)
    : recorder_(std::make_unique<Recorder>(kind, frame)) {}

// Stands here because the unique_ptr can only delete a Recorder whose definition is known.
MetafileGraphics::~MetafileGraphics() = default;

std::vector<std::byte> MetafileGraphics::finish() { return recorder_->finish(); }

void MetafileGraphics::clear(Argb color) {
  if (alphaOf(color) == 0) return;
  const auto [width, height] = recorder_->frame().units;
  // The rectangle is meant in the frame's units, so the caller's transform is put aside until
  // `saved` goes out of scope.
  const SavedState saved(*this);
  setTransform({});
  fillRectangle(color, {0, 0, 1.0 * width, 1.0 * height});
}

void MetafileGraphics::drawPath(const Pen& pen, const Path& path) {
  const Matrix matrix = deviceTransform();
  const std::vector<Polyline> figures = flattened(path, matrix);
  Pen scaled = pen;
  // The figures are already in units but the pen is not. The root of the determinant is the mean
  // scale: 2 across and 8 down give sqrt(16) = 4, so a pen of 3 becomes 12.
  scaled.width *= std::sqrt(std::abs(matrix.xx * matrix.yy - matrix.xy * matrix.yx));
  scaled.width = std::max(scaled.width, 1.0);
  recorder_->record(clip(), [&](MetafileWriter& writer) { writer.stroke(scaled, figures); });
}

void MetafileGraphics::fillPath(const Brush& brush, const Path& path) {
  const Matrix matrix = deviceTransform();
  const std::vector<Polyline> figures = flattened(path, matrix);
  if (figures.empty()) return;
  recorder_->record(clip(), [&](MetafileWriter& writer) { writer.fill(brush, matrix, figures); });
}

void MetafileGraphics::drawLayout(const TextLayout& layout, Argb color) {
  const Matrix matrix = deviceTransform();
  recorder_->record(clip(),
                    [&](MetafileWriter& writer) { writer.drawText(layout, matrix, color); });
  // The bars are in the layout's own coordinates, so they go through fillRectangle and not with
  // `matrix`.
  for (const RectF& bar : layout.bars()) fillRectangle(color, bar);
}

void MetafileGraphics::drawPart(const Bitmap& image, const RectF& target, const RectF& source) {
  const Matrix matrix = deviceTransform();
  const Rect box = nearest(matrix.map(target));
  if (box.empty()) return;
  const Size finest = recorder_->frame().finestImage(box);
  // Mirrored, turned or slanted images fail this test and are redrawn below.
  const bool upright = matrix.xx > 0 && matrix.yy > 0 && matrix.xy == 0 && matrix.yx == 0;
  const bool whole = source == RectF{0, 0, 1.0 * image.width(), 1.0 * image.height()};
  const bool isFiner = image.width() > finest.width || image.height() > finest.height;
  if (upright && whole && !isFiner) {
    recorder_->record(clip(), [&](MetafileWriter& writer) { writer.drawImage(image, box); });
    return;
  }

  // Records know only whole upright images: draw what is to be seen as one, as finely as it was.
  const double diagonal = std::hypot(source.width, source.height);
  // A turned source can lie along either side, so its diagonal bounds both. With a source of 300 x
  // 400 and a finest size of 200 x 900, a turned image gets 200 x 500 pixels, an upright one 200 x
  // 400.
  const auto side = [&](double length, int most) {
    return std::min(static_cast<int>(std::ceil(upright ? length : diagonal)), most);
  };
  // A turned image leaves corners of the box uncovered, which need alpha to stay transparent.
  Bitmap drawn(side(source.width, finest.width), side(source.height, finest.height),
               upright ? image.format() : Bitmap::Format::argb);
  RasterGraphics graphics(drawn);
  // Points pass through these steps from the last to the first: `matrix` leads to units, then the
  // box's corner moves to 0, then units become pixels. For a box at 100 that is 50 wide and has
  // 150 pixels, unit 110 lands on pixel 30.
  graphics.scale(1.0 * drawn.width() / box.width, 1.0 * drawn.height() / box.height);
  graphics.translate(-box.x, -box.y);
  graphics.setTransform(graphics.transform() * matrix);
  graphics.drawImage(image, target, source);
  recorder_->record(clip(), [&](MetafileWriter& writer) { writer.drawImage(drawn, box); });
}

}  // namespace platform
