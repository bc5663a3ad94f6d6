#pragma once

#include <memory>

#include "canvas/canvas.h"

namespace platform {
class MetafileGraphics;
class PrintJob;
}  // namespace platform

namespace canvas {

// Prints, or writes a metafile: EMF, EMF+, WMF, or one for the clipboard. Failures while it is made
// leave error 476; later ones throw it as well.
class KlPrinterCanvas : public KlCanvas {
  KL_CLASS(66, 66)

 public:
  KlPrinterCanvas(foundation::KlSystem* system, KlPrinterProperties* properties);
  // Ends the document; after an error nothing is printed.
  ~KlPrinterCanvas() noexcept override;

  void prepareOutput(KlPrinterProperties* properties, SizeWd size) override;
  int beginDrawing() override;
  int endDrawing() override;
  void endDocument() override;

 private:
  std::unique_ptr<platform::PrintJob> job_;
  std::unique_ptr<platform::MetafileGraphics> metafile_;
};

}  // namespace canvas
