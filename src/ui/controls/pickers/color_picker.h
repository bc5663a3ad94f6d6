#pragma once

#include "platform/ui/controls/pickers/cell_matrix.h"
#include "ui/names.h"

namespace app {
class RyGlobalDataHolder;
}

namespace ui {

void paintFramedSwatch(Graphics& graphics, const Rect& area, Argb color);
Argb inkOn(Argb color);  // black or white, whichever can be read on it
// The colour, with a text in that ink.
void paintColorSwatch(Graphics& graphics, const Rect& area, Argb color, TextView text,
                      TextStyle style);

// The text that stands for a colour, a line or a pattern that is left open.
TextView notSpecifiedText();

struct ColorOffer {
  bool translucent = false;  // such colours too; the configuration may say so for all pickers
  Text defaultText = {};     // the caption of the choice "no colour"; without one there is none
};

// The client's palette, dropped down from a field or a cell. "More Colors..." leads to the colour
// dialog, whose result joins the palette. Colours are its indexes; Color::none is no colour.
class RyColorPickerPopup {
 public:
  explicit RyColorPickerPopup(app::RyGlobalDataHolder& holder);

  // One of the two follows each opening, unless `close` comes first.
  std::function<void(int color)> onChoose;  // another one than it had
  std::function<void()> onCancel;

  bool isOpen() const { return matrix_.isOpen(); }
  void open(Control& owner, const Rect& anchor, int current, const ColorOffer& offer = {});
  void close() { matrix_.close(); }
  // The owner hands its keys over while it is open.
  bool keyDown(const Input& input) { return matrix_.keyDown(input); }

 private:
  std::optional<int> colorOf(int item);
  std::optional<int> mixColor();
  void end(std::optional<int> color);

  app::RyGlobalDataHolder& holder_;
  Desktop* desktop_ = nullptr;
  bool translucent_ = false;
  int current_ = 0;
  std::vector<int> offered_;
  CellMatrix matrix_;
};

// A field that shows a colour and drops the palette down. 0 is no colour.
class RyColorPicker final : public Control {
 public:
  RyColorPicker(app::RyGlobalDataHolder& holder, Value<Argb> color, ColorOffer offer = {});

  Size naturalSize() const override;
  bool takesFocus() const override { return true; }

 private:
  void paint(Graphics& graphics) override;
  void press(const Input& input) override;
  bool keyDown(const Input& input) override;
  void focusChanged(bool) override { popup_.close(); }
  ToolTip toolTipAt(Point) override { return {shownValue()}; }
  Text shownValue() const override;

  app::RyGlobalDataHolder& holder_;
  Value<Argb> color_;
  ColorOffer offer_;
  RyColorPickerPopup popup_;
};

Layout colorPicker(app::RyGlobalDataHolder& holder, Value<Argb> color, ColorOffer offer = {});

}  // namespace ui
