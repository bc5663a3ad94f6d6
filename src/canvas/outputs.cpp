#include "canvas/canvas.h"
#include "canvas/export_canvas.h"
#include "canvas/file_canvases.h"
#include "canvas/postscript_painter.h"
#include "canvas/printer_canvas.h"
#include "canvas/printer_properties.h"
#include "canvas/screen_painter.h"
#include "canvas/zmf_painter.h"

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
    default:
      return new KlScreenPainter(this);
  }
}

}  // namespace canvas
