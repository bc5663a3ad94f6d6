/*
 * Sets up the canvases for EPS and ZMF files. The constructors take the file name from the printer
 * properties, prepareOutput makes the device size equal to the size in world units, and
 * beginDrawing checks the name before the pass.
 */
#include "canvas/files/file_canvases.h"

#include "canvas/files/file_name.h"
#include "canvas/print/printer_properties.h"

namespace canvas {
namespace {

foundation::KlString outputName(const KlPrinterProperties& properties,
                                std::u16string_view extension) {
  const foundation::KlString& name = properties.getOutputFileName();
  // An empty name must stay empty, because the extension alone would make it ".eps" and
  // beginDrawing would no longer notice that it is missing.
  return name.isEmpty() ? name : withExtension(name, extension);
}

}  // namespace

KlPostscriptCanvas::KlPostscriptCanvas(foundation::KlSystem* system,
                                       KlPrinterProperties* properties)
    : KlCanvas(system, properties->getOutputType()), fileName_(outputName(*properties, u".eps")) {
  set(yUpwards, true);
}

void KlPostscriptCanvas::prepareOutput(KlPrinterProperties*, SizeWd size) {
  setDeviceSize({size.width, size.height});
  fitZoom(false, {size.width + 1, size.height + 1});
}

int KlPostscriptCanvas::beginDrawing() {
  if (!fileName_.isEmpty()) return KlCanvas::beginDrawing();
  setError(Result::badPath, "No name for the EPS file!");
  return -1;
}

KlZmfCanvas::KlZmfCanvas(foundation::KlSystem* system, KlPrinterProperties* properties)
    : KlCanvas(system, zmfOutput), fileName_(outputName(*properties, u".zmf")) {}

void KlZmfCanvas::prepareOutput(KlPrinterProperties*, SizeWd size) {
  setExtentWd(size);
  setDeviceSize({size.width, size.height});
}

int KlZmfCanvas::beginDrawing() {
  // Unlike the EPS canvas, this one leaves the error and still answers what the base class
  // answers.
  if (fileName_.isEmpty()) setError(Result::badPath, "No name for the ZMF file!");
  return KlCanvas::beginDrawing();
}

}  // namespace canvas
