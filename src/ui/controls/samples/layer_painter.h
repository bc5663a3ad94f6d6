#pragma once

#include <memory>

#include "platform/ui/controls/theme.h"
#include "ui/names.h"
#include "vocabulary/drawing.h"
#include "vocabulary/layer.h"

namespace app {
class RyGlobalDataHolder;
class RyHighlight;
}  // namespace app

// Colours are indexes into the client's palette.
namespace ui {

struct LineLook {
  int type = vocabulary::LineType::solid;
  int thickness = 1;  // 0: "<not specified>"
  int color = vocabulary::Color::black;
  bool operator==(const LineLook&) const = default;
};

struct FillLook {
  int pattern = vocabulary::FillPattern::noPattern;  // unset: "<not specified>"
  int patternColor = vocabulary::Color::grey;
  int areaColor = vocabulary::Color::lightGrey;  // behind the pattern, or its second colour
  bool operator==(const FillLook&) const = default;
};

// A bar of some shape, a line, or a symbol.
struct LayerForm {
  vocabulary::LayerKind kind = vocabulary::LayerKind::rectangle;
  int symbol = 0;
  vocabulary::LayerShape shape = {};  // with its corners: see vocabulary::withCorners
  bool operator==(const LayerForm&) const = default;
};

struct LayerSample {
  LayerForm form;
  LineLook line = {};
  FillLook fill = {};
  Text graphicsFile = {};  // in the place of a symbol
};

// Paints samples by having the engine draw a chart of one bar, so that they look like the real
// ones. It makes that chart when it is first needed, and must end before the holder's client.
class RyLayerPainter {
 public:
  explicit RyLayerPainter(app::RyGlobalDataHolder& holder);
  ~RyLayerPainter();

  // As a highlight has them, with the defaults of what it leaves open.
  LineLook lineOf(const app::RyHighlight& highlight) const;
  FillLook fillOf(const app::RyHighlight& highlight) const;

  // Each fills the area, and leaves the ground as it is. The style is for what is shown as a text.
  void drawLayer(Graphics& graphics, const Rect& area, const LayerSample& sample,
                 const TextStyle& style);
  void draw(Graphics& graphics, const Rect& area, const LineLook& line, const TextStyle& style);
  void draw(Graphics& graphics, const Rect& area, const FillLook& fill, const TextStyle& style);
  void draw(Graphics& graphics, const Rect& area, const LayerForm& form, const TextStyle& style);

  // For who can't see a sample: "dashed, 2, RGB(0,0,255)". The usual colours go without saying.
  Text textOf(const LineLook& line) const;
  Text textOf(const FillLook& fill) const;
  Text textOf(const LayerForm& form) const;

 private:
  class Scene;

  app::RyGlobalDataHolder& holder_;
  std::unique_ptr<Scene> scene_;
  bool drawing_ = false;
};

}  // namespace ui
