/*
 * Chooses the concrete canvas for an output type, and the concrete painter for a canvas.
 * createOutputCanvas goes by the type that the printer properties report, createPainter by the
 * class id of the canvas itself.
 */
#include "canvas/canvas.h"
#include "canvas/files/export_canvas.h"
#include "canvas/files/file_canvases.h"
#include "canvas/files/postscript_painter.h"
#include "canvas/files/zmf_painter.h"
#include "canvas/print/printer_canvas.h"
#include "canvas/print/printer_properties.h"
#include "canvas/screen/screen_painter.h"

namespace canvas {

foundation::Ref<KlCanvas> createOutputCanvas(foundation::KlSystem* system,
                                             KlPrinterProperties* properties) {
  switch (properties->getOutputType()) {
    case printerOutput:
    case placeableWmfOutput:
    case clipboardOutput:
    case emfOutput:
    case wmfOutput:
    case emfPlusOutput:
    case dualEmfOutput:
      return new KlPrinterCanvas(system, properties);
    case epsOutput:
      return new KlPostscriptCanvas(system, properties);
    case zmfOutput:
      return new KlZmfCanvas(system, properties);
    case jpegOutput:
    case bmpOutput:
    case tiffOutput:
    case gifOutput:
    case pngOutput:
    case pngPagesOutput:
      return new KlExportCanvas(system, properties);
    // An output type without a case gives a null reference, so callers have to check the result.
    default:
      return nullptr;
  }
}

foundation::Ref<KlPainter> KlCanvas::createPainter() {
  switch (isA()) {
    case KlPostscriptCanvas::classId:
      return new KlPostscriptPainter(this);
    case KlZmfCanvas::classId:
      return new KlZmfPainter(this);
    // Printer and export canvases have no case of their own: pages, metafiles and bitmaps are
    // drawn by the screen painter.
    default:
      return new KlScreenPainter(this);
  }
}

}  // namespace canvas
