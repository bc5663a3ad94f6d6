/*
 * Draws colour swatches and lets the user pick a colour from the client's palette, in a popup or
 * through a field that drops that popup down. The popup works in palette indexes and the field in
 * ARGB values, where 0 is no colour, so the field converts on the way in and out. Opening the
 * popup gathers the offered indexes and gives the matrix callbacks that look them up by cell. A
 * chosen cell is turned back into an index, by way of the colour dialog if need be, and is then
 * reported as a choice or as a cancellation.
 */
#include "ui/controls/pickers/color_picker.h"

#include <algorithm>

#include "app/base/texts/color_text.h"
#include "app/base/texts/resource_text.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/pickers/color_dialog.h"
#include "vocabulary/drawing.h"

namespace ui {
namespace {

constexpr int kPaletteColumns = 8;
constexpr int kFirstOfferedColor = 25;  // those below it are reserved

}  // namespace

void paintFramedSwatch(Graphics& graphics, const Rect& area, Argb color) {
  // The line colour fills the whole area first; the swatch, inset by 1 on each side, leaves it
  // visible as the frame.
  fill(graphics, area, Theme::kFieldLines);
  drawSwatch(graphics, inset(area, 1, 1), color);
}

Argb inkOn(Argb color) {
  constexpr Argb kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;
  // The limit is exclusive: a lightness of 127 gets white ink, 128 gets black.
  return app::RyClient::getLightness(color) < 128 ? kWhite : kBlack;
}

void paintColorSwatch(Graphics& graphics, const Rect& area, Argb color, TextView text,
                      TextStyle style) {
  drawSwatch(graphics, area, color);
  style.color = inkOn(color);
  drawText(graphics, text, inset(area, 4, 0), style);
}

TextView notSpecifiedText() { return u"<not specified>"; }

// The palette

RyColorPickerPopup::RyColorPickerPopup(app::RyGlobalDataHolder& holder) : holder_(holder) {
  matrix_.onChoose = [this](int item) { end(colorOf(item)); };
  // An empty optional tells `end` that nothing was chosen, which differs from choosing
  // Color::none.
  matrix_.onCancel = [this] { end({}); };
}

void RyColorPickerPopup::open(Control& owner, const Rect& anchor, int current,
                              const ColorOffer& offer) {
  app::RyClient& client = holder_.getGfClient();
  desktop_ = owner.desktop();
  translucent_ = offer.translucent || holder_.getGraphicAttributesData().getAlphaOnColorPicker();
  // The reserved colours are not offered, but their twins are.
  const bool isReserved = current >= 0 && current < kFirstOfferedColor;
  // `end` compares with current_ too, so it has to be an index in the same terms as the offered
  // ones.
  current_ = isReserved ? client.getColorIndex(client.getGFCOLOR(current)) : current;
  offered_.clear();
  // The palette size is read at each opening because the colour dialog can add entries. Inside
  // this loop `end` is the bound, not the method.
  for (int index = kFirstOfferedColor, end = client.get(vocabulary::ClientAttr::paletteSize);
       index < end; ++index) {
    // Without translucent_, only colours with full alpha are listed, so positions in offered_ can
    // differ from index minus 25.
    if (translucent_ || platform::alphaOf(client.getGFCOLOR(index)) == 0xFF)
      offered_.push_back(index);
  }

  // The matrix passes cell numbers that count from 0, not palette indexes. offered_ must therefore
  // stay unchanged for as long as the matrix may call back.
  const auto paint = [this, &client](Graphics& graphics, int item, const Rect& area) {
    paintFramedSwatch(graphics, area, client.getGFCOLOR(offered_[item]));
  };
  // A current colour that is not offered, such as a translucent one in an opaque list, marks no
  // cell. "No colour" marks the caption above, but only where there is a caption.
  const auto found = std::ranges::find(offered_, current_);
  const bool isDefault = current_ == vocabulary::Color::none && !offer.defaultText.empty();
  matrix_.open(
      owner, anchor,
      {.count = static_cast<int>(offered_.size()),
       .columns = kPaletteColumns,
       .paint = paint,
       .toolTip = [this, &client](int item) { return client.getColorString(offered_[item]); },
       .above = offer.defaultText,
       .below = Text(u"More Colors...")},
      isDefault                 ? CellMatrix::kAbove
      : found != offered_.end() ? static_cast<int>(found - offered_.begin())
                                : CellMatrix::kNone);
}

std::optional<int> RyColorPickerPopup::colorOf(int item) {
  // The two special cells are handled first, since their numbers must not be used as positions in
  // offered_.
  if (item == CellMatrix::kBelow) return mixColor();
  return item == CellMatrix::kAbove ? vocabulary::Color::none : offered_[item];
}

std::optional<int> RyColorPickerPopup::mixColor() {
  using enum ColorDialog::Transparency;
  constexpr Argb kBlack = 0xFF000000;
  app::RyClient& client = holder_.getGfClient();
  // The dialog needs a real colour to start from, so "no colour" starts at opaque black. desktop_
  // is null until `open` has run.
  const Argb present = current_ == vocabulary::Color::none ? kBlack : client.getGFCOLOR(current_);
  ColorDialog dialog(*desktop_, present, translucent_ ? offered : none);
  return dialog.run() ? std::optional(client.getColorIndex(dialog.getColor())) : std::nullopt;
}

void RyColorPickerPopup::end(std::optional<int> color) {
  // Picking the colour that is already set counts as a cancellation: with current_ at 30, choosing
  // 30 calls onCancel.
  if (!color || *color == current_) {
    // The callback is copied before the call, so it survives if the call replaces the member or
    // destroys the popup. No member is touched afterwards.
    if (const std::function<void()> tell = onCancel) tell();
  } else if (const std::function<void(int)> tell = onChoose) {
    tell(*color);
  }
}

// The field

RyColorPicker::RyColorPicker(app::RyGlobalDataHolder& holder, Value<Argb> color, ColorOffer offer)
    : holder_(holder), color_(std::move(color)), offer_(std::move(offer)), popup_(holder) {
  popup_.onChoose = [this](int index) {
    color_.set(holder_.getGfClient().getGFCOLOR(index));
    changed();
  };
}

Size RyColorPicker::naturalSize() const {
  const int text = measureText(offer_.defaultText, theme().font).width;
  // At a scale of 1, a caption 50 wide gives 64 + 8 plus the arrow, and one 100 wide gives 100 + 8
  // plus the arrow.
  return {std::max(text, theme().scaled(64)) + theme().scaled(8) + dropArrowWidth(theme()),
          theme().fieldHeight()};
}

void RyColorPicker::press(const Input&) {
  const Argb color = color_.get();
  popup_.open(*this, area(),
              color == 0 ? vocabulary::Color::none : holder_.getGfClient().getColorIndex(color),
              offer_);
}

bool RyColorPicker::keyDown(const Input& input) {
  // While the popup is open it gets every key, so Space cannot open it a second time.
  if (popup_.isOpen()) return popup_.keyDown(input);
  if (input.key != Key::space && !opensDropDown(input)) return false;
  press(input);
  return true;
}

Text RyColorPicker::shownValue() const {
  return color_.get() == 0 ? offer_.defaultText : app::KlBATool::getColorString(color_.get());
}

void RyColorPicker::paint(Graphics& graphics) {
  theme().drawField(graphics, area(), isEnabled(), hasFocus());
  const int margin = theme().scaled(6), arrow = bounds().width - dropArrowWidth(theme());
  // Positions are worked out from left to right and then mirrored. With a width of 100, an arrow
  // of 16 and a margin of 6, the room starts at 6, is 78 wide and ends at 84, where the arrow
  // begins.
  const Rect room = mirrored({margin, margin, arrow - margin, bounds().height - 2 * margin});
  // A disabled field that has a colour draws neither caption nor swatch.
  if (color_.get() == 0) {
    drawText(graphics, offer_.defaultText, room, textStyle());
  } else if (isEnabled()) {
    paintFramedSwatch(graphics, room, color_.get());
  }
  drawDropArrow(graphics, theme(), mirrored({arrow, 0, dropArrowWidth(theme()), bounds().height}),
                isEnabled());
}

Layout colorPicker(app::RyGlobalDataHolder& holder, Value<Argb> color, ColorOffer offer) {
  return std::make_shared<RyColorPicker>(holder, std::move(color), std::move(offer));
}

}  // namespace ui
