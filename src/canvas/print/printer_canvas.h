#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "canvas/canvas.h"

namespace platform {
class MetafileGraphics;
class PrinterContext;
class PrintJob;
}  // namespace platform

namespace canvas {

// Prints, or writes a metafile: EMF, EMF+, WMF, or one for the clipboard. Failures while it is made
// leave Result::deviceFailed; later ones throw it as well.
class KlPrinterCanvas : public KlCanvas {
  KL_CLASS(66, 66)

 public:
  KlPrinterCanvas(foundation::KlSystem* system, KlPrinterProperties* properties);
  // Ends the document; after an error nothing is printed.
  ~KlPrinterCanvas() noexcept override;

  void prepareOutput(KlPrinterProperties* properties, SizeWd size) override;
  int beginDrawing() override;
  int endDrawing() override;
  // Draws a part of a page. A document holds it once for all pages on which it has the same name,
  // one after the other.
  void drawPart(std::string_view name, const std::function<void()>& draw);
  // An error of the canvas, or a page that was not ended, cancels it.
  void endDocument() override;

 protected:
  AreaDv mirroredArea() const override;

 private:
  void fitToPrinter(KlPrinterProperties& properties);
  void startMetafile();
  void saveMetafile();
  // Calls a step of the print job; the name stands before the system's text in the message.
  template <class Step>
  void print(const char* name, Step step);
  [[noreturn]] void failWith(std::int32_t code, const std::string& message);

  std::unique_ptr<platform::PrinterContext> printer_;  // as it was when the document began
  std::unique_ptr<platform::PrintJob> job_;
  std::unique_ptr<platform::MetafileGraphics> metafile_;
};

}  // namespace canvas
