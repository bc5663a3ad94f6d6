#pragma once

#include "app/elements/highlight.h"
#include "ui/controls/dialog/dialog.h"
#include "ui/controls/pickers/color_picker.h"
#include "ui/controls/samples/sample_combos.h"

namespace ui {

// Edits some values of a copy of a highlight, which its caller takes after OK. Its public members
// are set before it runs.
class HighlightDialog : public KlBADialog {
 public:
  // A value that may come from a data field through a map.
  struct Mapping {
    app::MapKind kind;
    app::Slot field;
    app::Slot map;
  };
  // With this, each such value has a button that calls it.
  std::function<void(app::RyHighlight&, const Mapping&)> editMapping;

  const app::RyHighlight& getHighlight() const { return highlight_; }

 protected:
  HighlightDialog(const DialogContext& context, TextView caption, DialogId id,
                  const app::RyHighlight& highlight);

  Layout withMapButton(Layout field, const Mapping& mapping);

  app::RyHighlight highlight_;
  RyLayerPainter painter_;
};

// Type, thickness and colour of a line. A thickness of −1 can't be changed.
class RyLineTypeDialog final : public HighlightDialog {
 public:
  RyLineTypeDialog(const DialogContext& context, const app::RyHighlight& highlight);
  explicit RyLineTypeDialog(const DialogContext& context, const LineLook& line = {});

  std::vector<LineLook> typeChoices = usualLineTypes(NoLine::leftOut);
  std::vector<LineLook> thicknessChoices = usualThicknesses();

  void setLine(const LineLook& line);
  LineLook getLine() const { return painter_.lineOf(highlight_); }

 private:
  Layout content() override;
};

// A fill pattern with its two colours.
class RyPatternDialog final : public HighlightDialog {
 public:
  RyPatternDialog(const DialogContext& context, const app::RyHighlight& highlight);

  bool offersAllColors = false;     // translucent ones too
  bool allowsNotSpecified = false;  // as the background

 private:
  Layout content() override;
};

}  // namespace ui
