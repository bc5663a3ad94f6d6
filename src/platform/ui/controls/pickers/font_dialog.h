#pragma once

#include "platform/ui/controls/dialog.h"

namespace controls {

struct FontChoice {
  // The bits of a style.
  static constexpr int kBold = 1;
  static constexpr int kItalic = 2;
  static constexpr int kUnderlined = 4;
  static constexpr int kStruckOut = 8;

  Text family;
  int points = 10;
  int style = 0;
  std::optional<Argb> color = {};  // without one the dialog offers none

  platform::Font onScreen() const;  // in whole pixels, at 96 of them to the inch
};

// Offers the installed families, and the given one in any case.
class FontDialog final : public Dialog {
 public:
  FontDialog(Desktop& desktop, FontChoice font)
      : Dialog(desktop, u"Font"), font_(std::move(font)) {}

  const FontChoice& getFont() const { return font_; }

 private:
  Layout content() override;
  Layout familyList();
  Value<bool> style(int bit);
  void editColor();

  FontChoice font_;
};

}  // namespace controls
