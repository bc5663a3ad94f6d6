#pragma once

#include <stdlib.h>

#include <filesystem>

#include "canvas/graphics_system.h"
#include "canvas/painter.h"
#include "canvas/print/printer_properties.h"
#include "scratch_folder.h"

namespace canvas {

inline KlTGISystem* systemOfOutputs() {
  static const foundation::Ref<KlTGISystem> system = new KlTGISystem;
  return system.get();
}

// The settings of an output into a file, without margins.
inline foundation::Ref<KlPrinterProperties> outputTo(std::int32_t type,
                                                     const std::filesystem::path& file) {
  const auto properties = foundation::make<KlPrinterProperties>(
      systemOfOutputs(), type, foundation::KlString(file.u16string()));
  for (const Side side : allSides) properties->setMargin(side, 0);
  return properties;
}

// Draws one page, as charts do it. False when a pass cannot be drawn.
template <class Draw>
bool drawPage(KlPainter& painter, Draw draw) {
  do {
    if (painter.beginDrawing() < 0) return false;
    draw(painter);
  } while (painter.endDrawing() != 0);
  return true;
}

// The whole way of an output with one page.
template <class Draw>
foundation::Ref<KlCanvas> runOutput(KlPrinterProperties& properties, SizeWd size, Draw draw) {
  const foundation::Ref<KlCanvas> canvas = createOutputCanvas(properties.getSystem(), &properties);
  canvas->prepareOutput(&properties, size);
  const foundation::Ref<KlPainter> painter = canvas->createPainter();
  if (drawPage(*painter, draw)) canvas->endDocument();
  return canvas;
}

// The printers of this machine are those of a text, while it lives.
class PrintersOfTest {
 public:
  explicit PrintersOfTest(const std::string& configuration) {
    folder_.write("printers", configuration);
    ::setenv("GANTT_PRINTERS", (folder_ / "printers").c_str(), 1);
  }
  ~PrintersOfTest() { ::unsetenv("GANTT_PRINTERS"); }

 private:
  const ScratchFolder folder_;
};

}  // namespace canvas
