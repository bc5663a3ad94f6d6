/*
 * Turns drawing calls into a print job or a metafile, depending on the output type. For the
 * printer the constructor takes scale and extent from the device; for other types prepareOutput()
 * sets the extent, which must be there before the first beginDrawing(). That first call creates
 * the job or metafile, later pages go into the same one, and endDocument() finishes or drops it.
 * The error code and the graphics object link the steps: an error, or graphics still set because
 * endDrawing() did not run, makes endDocument() discard the output.
 */
#include "canvas/print/printer_canvas.h"

#include <cstddef>
#include <exception>
#include <string>
#include <system_error>
#include <utility>
#include <vector>

#include "canvas/files/file_name.h"
#include "canvas/print/printer_properties.h"
#include "foundation/core/error.h"
#include "foundation/core/rounding.h"
#include "platform/graphics/metafile/metafile_graphics.h"
#include "platform/output_file.h"
#include "platform/print/print_job.h"
#include "platform/ui/clipboard.h"

namespace canvas {
namespace {

using platform::Capability;
using platform::MetafileKind;

MetafileKind metafileKind(std::int32_t outputType) {
  switch (outputType) {
    case placeableWmfOutput:
      return MetafileKind::placeableWmf;
    case wmfOutput:
      return MetafileKind::wmf;
    case emfOutput:
      return MetafileKind::emf;
    case emfPlusOutput:
      return MetafileKind::emfPlus;
    default:
      // Whatever is not listed gets the dual kind, clipboardOutput among it.
      return MetafileKind::emfDual;
  }
}

constexpr std::int32_t lineWidth = 18;  // half a point: the last lines run along the chart's edge

bool isWmf(std::int32_t outputType) {
  return outputType == placeableWmfOutput || outputType == wmfOutput;
}

}  // namespace

KlPrinterCanvas::KlPrinterCanvas(foundation::KlSystem* system, KlPrinterProperties* properties)
    : KlCanvas(system, properties->getOutputType()) {
  // The properties go in as an argument because the canvas is given them only on the next line. A
  // failure here sets the error code and does not throw, so the canvas is constructed all the
  // same.
  if (getOutputType() == printerOutput) fitToPrinter(*properties);
  setPrinterProperties(properties);
}

KlPrinterCanvas::~KlPrinterCanvas() noexcept {
  try {
    // After an explicit endDocument() both job_ and metafile_ are null, and this second call finds
    // nothing to finish.
    KlPrinterCanvas::endDocument();
  } catch (const std::exception&) {
    // Nobody is left to be told.
  }
}

void KlPrinterCanvas::fitToPrinter(KlPrinterProperties& properties) {
  const platform::PrinterContext* const printer = properties.getPrinterDC();
  if (!printer) return setError(Result::deviceFailed, "No printer handle could be created!");

  // Dots per 1/100 mm: 4800 dots over 203 mm give 4800 / 20300, about 0.236.
  const auto dotsPerUnit = [printer](Capability dots, Capability millimetres) {
    return printer->capability(dots) / (printer->capability(millimetres) * 100.0);
  };
  const auto printable = [&properties](std::int32_t sheet, Side first, Side second) {
    return sheet - properties.getUnprintableMargin(first) - properties.getUnprintableMargin(second);
  };
  const SizeWd size{printable(properties.getSheetWidthWd(), Side::left, Side::right),
                    printable(properties.getSheetHeightWd(), Side::top, Side::bottom)};
  // The millimetres are checked as well because dotsPerUnit divides by them.
  if (size.width < 1 || printer->capability(Capability::widthMillimetres) < 1) {
    return setError(Result::deviceFailed, "Printable sheet width is negative!");
  }
  if (size.height < 1 || printer->capability(Capability::heightMillimetres) < 1) {
    return setError(Result::deviceFailed, "Printable sheet height is negative!");
  }
  setScale({dotsPerUnit(Capability::widthPixels, Capability::widthMillimetres),
            dotsPerUnit(Capability::heightPixels, Capability::heightMillimetres)});
  setExtentWd(size);
  // wdToDv needs the new scale, so setScale has to come before it.
  const PointDv end = wdToDv(PointWd{size.width, size.height});
  setDeviceSize({end.x, end.y});
  recomputeExtentWd();
}

void KlPrinterCanvas::prepareOutput(KlPrinterProperties*, SizeWd size) {
  if (getOutputType() == printerOutput) return;
  // 16000 x 9000 becomes 16018 x 9018. An empty size stays as it is: with the addition it would
  // pass the check in startMetafile().
  if (size.width > 0 && size.height > 0) {
    size = {size.width + lineWidth, size.height + lineWidth};
  }
  setDeviceSize({size.width, size.height});
  setExtentWd(size);
}

int KlPrinterCanvas::beginDrawing() {
  if (getOutputType() != printerOutput) {
    if (!metafile_) startMetafile();
    setGraphics(metafile_.get());
    return KlCanvas::beginDrawing();
  }

  KlPrinterProperties& properties = *getPrinterProperties();
  if (!job_) {
    const platform::PrinterContext* const printer = properties.getPrinterDC();
    if (!printer) failWith(Result::deviceFailed, "No printer handle could be created!");
    platform::DeviceSettings settings = printer->settings();
    settings.copies = properties.getCopies();
    // The job prints through a context of its own, so a later setter that drops the printer of the
    // properties does not disturb a running document.
    printer_ = std::make_unique<platform::PrinterContext>(printer->printer(), settings);
    print("StartDoc: ", [&] {
      job_ =
          std::make_unique<platform::PrintJob>(*printer_, std::u16string(properties.documentName),
                                               properties.getOutputFileName().toUtf8());
    });
  }
  print("StartPage: ", [this] { job_->startPage(); });
  // It counts in 1/100 inch, the canvas in dots.
  platform::Graphics& page = *printer_->graphics();
  // At 600 dpi a dot is 100 / 600 of a page unit, about 0.167.
  const double dot = 100 / page.dpiX();
  page.setTransform(platform::Matrix::scaling(dot, dot));
  setGraphics(&page);
  return KlCanvas::beginDrawing();
}

void KlPrinterCanvas::startMetafile() {
  const SizeWd extent = getExtentWd();
  SizeDv units{extent.width, extent.height};
  if (!has(enhancedDrawing) && extent.width > 0 && extent.height > 0) {
    // Their coordinates have 16 bits.
    constexpr std::int32_t longerSide = 10000;
    // An extent of 16018 x 9018 has the ratio 1.776, so the units become 10000 x 5630 and both
    // scales about 0.624.
    const double ratio = double(extent.width) / extent.height;
    const auto shorter = [](double part) {
      return foundation::truncToInt32(part * longerSide + 0.5);
    };
    units = ratio < 1 ? SizeDv{shorter(ratio), longerSide} : SizeDv{longerSide, shorter(1 / ratio)};
    setDeviceSize(units);
    setScale({double(units.width) / extent.width, double(units.height) / extent.height});
  }
  // The units need their own check: an extent of 1 x 30000 gives a shorter side of 0.33 + 0.5, cut
  // to 0.
  if (extent.width < 1 || extent.height < 1 || units.width < 1 || units.height < 1) {
    failWith(Result::noGraphics, "KlPrinterContext: no graphics object for WMF/EMF/Clipboard");
  }
  metafile_ = std::make_unique<platform::MetafileGraphics>(
      metafileKind(getOutputType()),
      platform::MetafileFrame{{units.width, units.height}, {extent.width, extent.height}});
}

int KlPrinterCanvas::endDrawing() {
  // Without graphics the page counts as ended, which endDocument() relies on. After an error
  // endPage() is left out, since the job will be dropped anyway.
  setGraphics(nullptr);
  if (job_ && getErrorCode() == 0) print("EndPage: ", [this] { job_->endPage(); });
  return KlCanvas::endDrawing();
}

void KlPrinterCanvas::drawPart(std::string_view name, const std::function<void()>& draw) {
  job_ ? job_->drawPart(name, draw) : draw();
}

void KlPrinterCanvas::endDocument() {
  // This has to be read before the graphics are cleared, or an unfinished page would go unnoticed.
  const bool cancelled = getErrorCode() != 0 || graphics();
  setGraphics(nullptr);
  if (cancelled) {
    job_.reset();
    metafile_.reset();
  } else if (job_) {
    // Moving the job out first means that it is gone even if end() throws, and the destructor does
    // not try to end it again.
    const std::unique_ptr<platform::PrintJob> job = std::move(job_);
    print("EndDoc: ", [&job] { job->end(); });
  } else if (metafile_) {
    saveMetafile();
  }
}

// The room for the last lines stays at the right: readers leave out a line on that edge.
AreaDv KlPrinterCanvas::mirroredArea() const {
  AreaDv area = getRectDv();
  if (metafile_) area.width -= lengthWdToDvX(lineWidth) - 1;
  return area;
}

void KlPrinterCanvas::saveMetafile() {
  // metafile_ is null from here on, so a failed save is not repeated by the destructor.
  std::vector<std::byte> bytes = std::exchange(metafile_, nullptr)->finish();
  if (getOutputType() == clipboardOutput) {
    platform::Clipboard& clipboard = platform::Clipboard::ofProcess();
    clipboard.clear();
    clipboard.set(platform::Clipboard::metafile, std::move(bytes));
    return;
  }
  const foundation::KlString& name = getPrinterProperties()->getOutputFileName();
  const foundation::KlString fileName = withExtension(name.isEmpty() ? u"mirovant" : name.view(),
                                                      isWmf(getOutputType()) ? u".wmf" : u".emf");
  print("SaveMetafile: ", [&] {
    platform::OutputFile file(fileName.toUtf8());
    file.write(bytes.data(), bytes.size());
    file.commit();
  });
}

template <class Step>
void KlPrinterCanvas::print(const char* name, Step step) {
  // Only system errors are turned into an error of the canvas; other exceptions pass through
  // unchanged.
  try {
    step();
  } catch (const std::system_error& error) {
    failWith(Result::deviceFailed, std::string(name) + error.what());
  }
}

void KlPrinterCanvas::failWith(std::int32_t code, const std::string& message) {
  // The code is set before the throw, so that endDocument(), even when called from the destructor,
  // sees the error and cancels.
  setError(code, foundation::KlString(message));
  foundation::fail(code, this, message);
}

}  // namespace canvas
