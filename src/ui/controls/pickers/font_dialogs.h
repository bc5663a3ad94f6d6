#pragma once

#include "app/settings/tools.h"
#include "platform/ui/controls/desktop.h"
#include "ui/names.h"

namespace app {
class KlBAFontData;
}

namespace ui {

// The font as the screen shows it.
platform::Font fillLogFont(const app::RyTool::FontAttributes& font);

// Edits a font with its colour, which comes back opaque.
class KlBAFontDialog {
 public:
  explicit KlBAFontDialog(app::KlBAFontData& font) : font_(font) {}

  bool run(Desktop& desktop);  // only true changes the record

 private:
  app::KlBAFontData& font_;
};

// Edits a font without a colour. What it lacks is that of a regular Arial of 10 points, and counts
// as changed after OK.
class RyFontDialogCaller {
 public:
  struct Changes {
    bool name = false;
    bool size = false;
    bool style = false;
    explicit operator bool() const { return name || size || style; }
    bool operator==(const Changes&) const = default;
  };

  RyFontDialogCaller(Desktop& desktop, app::RyTool::FontAttributes font)
      : desktop_(desktop), font_(std::move(font)) {}

  Changes run();  // none after Cancel
  const app::RyTool::FontAttributes& getFont() const { return font_; }

 private:
  Desktop& desktop_;
  app::RyTool::FontAttributes font_;
};

}  // namespace ui
