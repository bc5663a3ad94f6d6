/*
 * Converts between packed colours and mixes of hue, saturation and value, and builds a dialog that
 * edits both forms at once. The dialog keeps a colour and its mix side by side. A drag or an arrow
 * key in one of the two fields writes a new mix, from which the colour follows; a number box
 * writes one byte of the colour, from which the mix follows. Both ways run through the setters of
 * Value objects that update the two forms together, so painting can read either.
 */
#include "platform/ui/controls/pickers/color_dialog.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/controls/spin_edit.h"

namespace controls {
namespace {

using platform::Gradient;

constexpr Argb kOpaque = 0xFF000000;
constexpr int kSmallCheckerBoard = 49;  // a style of platform::Hatch

// Each channel starts full and loses what it lacks, depending on where the hue lies on a circle of
// six sixths. For hue 0 with saturation and value 1, red gets sixth 5 and lack 0, so 255; green
// gets 3 and blue 1, both with lack 1, so 0.
Argb colorOf(const Hsv& mix) {
  const auto channel = [&](int offset) {
    const double sixth = std::fmod(offset + 6 * mix.hue, 6);
    const double lack = std::clamp(std::min(sixth, 4 - sixth), 0.0, 1.0);
    return static_cast<int>(std::lround(255 * mix.value * (1 - mix.saturation * lack)));
  };
  return platform::argb(0xFF, channel(5), channel(3), channel(1));
}

// A grey has no hue of its own, so the caller says which one to report. Black leaves by the same
// early return, which keeps the later division by the largest channel from meeting 0.
Hsv mixOf(Argb color, double hueOfGrey) {
  const double red = platform::redOf(color), green = platform::greenOf(color),
               blue = platform::blueOf(color);
  const double most = std::max({red, green, blue}), spread = most - std::min({red, green, blue});
  if (spread == 0) return {hueOfGrey, 0, most / 255};
  // Red sits at 6 instead of 0 so that a bluish red doesn't turn negative: 255, 0, 51 gives 6 -
  // 0.2 = 5.8. On the other side 6.2 is brought back to 0.2 by fmod.
  const double sixth = most == red     ? 6 + (green - blue) / spread
                       : most == green ? 2 + (blue - red) / spread
                                       : 4 + (red - green) / spread;
  return {std::fmod(sixth, 6) / 6, spread / most, most / 255};
}

// A mark is dragged over it, or moved with the arrows; with Control in smaller steps.
class MixingField : public Control {
 public:
  // It changes one number from left to right, and may change another from bottom to top.
  MixingField(Value<Hsv> mix, double Hsv::*across, double Hsv::*upwards, int height)
      : mix_(std::move(mix)), across_(across), upwards_(upwards), height_(height) {}

  Size naturalSize() const override { return {theme().scaled(240), theme().scaled(height_)}; }
  bool takesFocus() const override { return true; }

 protected:
  virtual void paintColors(Graphics& graphics, const Rect& field, const Hsv& mix) = 0;

 private:
  Rect field() const { return inset(area(), 3, 3); }

  // Clamping lets a drag run past the edge while the mark stops there. Without a member for the
  // upward direction y is ignored.
  void moveTo(double x, double y) {
    Hsv mix = mix_.get();
    mix.*across_ = std::clamp(x, 0.0, 1.0);
    if (upwards_) mix.*upwards_ = std::clamp(y, 0.0, 1.0);
    mix_.set(mix);
  }

  void press(const Input& input) override {
    isDragged_ = true;
    move(input);
  }
  void move(const Input& input) override {
    if (!isDragged_) return;
    // Dividing by one less than the width makes the first pixel 0 and the last one 1; paint()
    // places the mark by the same scale. The vertical share is turned round because y grows
    // downwards.
    const Rect room = field();
    moveTo((input.at.x - room.x) / (room.width - 1.0),
           1 - (input.at.y - room.y) / (room.height - 1.0));
  }
  void release(const Input&) override { isDragged_ = false; }
  void cancelPress() override { isDragged_ = false; }

  // Up and Down are used up even where only the horizontal number can change; the mark then stays
  // where it is.
  bool keyDown(const Input& input) override {
    const int right = (input.key == Key::right) - (input.key == Key::left);
    const int up = (input.key == Key::up) - (input.key == Key::down);
    if (right == 0 && up == 0) return false;
    const double stride = input.held.control ? 1.0 / 240 : 1.0 / 24;
    const Hsv mix = mix_.get();
    moveTo(mix.*across_ + right * stride, upwards_ ? mix.*upwards_ + up * stride : 0);
    return true;
  }

  void paint(Graphics& graphics) override {
    const Hsv mix = mix_.get();
    const Rect room = field();
    paintColors(graphics, room, mix);
    if (hasFocus()) theme().drawFocusRing(graphics, area());
    const double x = room.x + mix.*across_ * (room.width - 1);
    const double y = room.y + (upwards_ ? 1 - mix.*upwards_ : 0.5) * (room.height - 1);
    const double radius = theme().scaled(5);
    const platform::RectF mark{x - radius, y - radius, 2 * radius, 2 * radius};
    graphics.setSmoothing(true);
    // The wider ring goes first, so that it still shows on both sides of the narrower one and the
    // mark stands out on light and dark colours.
    graphics.drawEllipse({Theme::kInk, 3.5}, mark);
    graphics.drawEllipse({Theme::kGround, 2}, mark);
  }

  Value<Hsv> mix_;
  double Hsv::*across_;
  double Hsv::*upwards_;
  int height_;
  bool isDragged_ = false;
};

class ShadeField final : public MixingField {
 public:
  explicit ShadeField(Value<Hsv> mix)
      : MixingField(std::move(mix), &Hsv::saturation, &Hsv::value, 180) {
    caption = u"Shade";
  }

 private:
  void paintColors(Graphics& graphics, const Rect& field, const Hsv& mix) override {
    const platform::RectF room = toRectF(field);
    graphics.fillRectangle(Gradient(room, Gradient::Direction::horizontal,
                                    {{0, Theme::kGround}, {1, colorOf({mix.hue, 1, 1})}}),
                           room);
    // This layer runs from transparent to opaque black, which darkens the first gradient down to
    // value 0 at the bottom.
    graphics.fillRectangle(Gradient(room, Gradient::Direction::vertical, {{0, 0}, {1, kOpaque}}),
                           room);
  }
};

class HueField final : public MixingField {
 public:
  explicit HueField(Value<Hsv> mix) : MixingField(std::move(mix), &Hsv::hue, nullptr, 24) {
    caption = u"Hue";
  }

 private:
  void paintColors(Graphics& graphics, const Rect& field, const Hsv&) override {
    // One column per pixel, with the same division as in moveTo(), so the colour under the middle
    // of the mark is the hue it stands for.
    for (int x = 0; x < field.width; ++x) {
      fill(graphics, {field.x + x, field.y, 1, field.height},
           colorOf({x / (field.width - 1.0), 1, 1}));
    }
  }
};

}  // namespace

void drawSwatch(Graphics& graphics, const Rect& area, Argb color) {
  const platform::RectF room = toRectF(area);
  // Alpha is the highest byte, so a colour is opaque exactly when it is at least 0xFF000000.
  if (color >= kOpaque) return fill(graphics, area, color);
  graphics.fillRectangle(platform::Hatch{kSmallCheckerBoard, 0xFF808080, 0xFFC0C0C0}, room);
  graphics.fillRectangle(
      Gradient(room, Gradient::Direction::vertical, {{0, color | kOpaque}, {1, color}}), room);
}

ColorDialog::ColorDialog(Desktop& desktop, Argb color, Transparency transparency)
    : Dialog(desktop, u"Color"),
      transparency_(transparency),
      color_(transparency == Transparency::offered ? color : color | kOpaque),
      mix_(mixOf(color, 0)) {}

Value<int> ColorDialog::channel(int shift) {
  return {[=, this] { return static_cast<int>(color_ >> shift & 0xFF); },
          [=, this](int to) {
            // The new number must fit into 8 bits, or it would spill into the bytes above; the
            // number boxes keep it from 0 to 255.
            color_ = (color_ & ~(0xFFu << shift)) | static_cast<Argb>(to) << shift;
            // Passing the present hue keeps it when the three channels become equal.
            mix_ = mixOf(color_, mix_.hue);
          }};
}

Layout ColorDialog::content() {
  const Value<Hsv> mix{[this] { return mix_; },
                       [this](const Hsv& to) {
                         // The mix is kept as given and not derived from the colour again. At
                         // value 0 the colour is plain black, and the saturation and hue would be
                         // lost.
                         mix_ = to;
                         // The fields don't know about transparency, so the alpha byte is carried
                         // over.
                         color_ = (color_ & kOpaque) | (colorOf(to) & ~kOpaque);
                       }};
  const auto byteAt = [this](int shift) { return integerSpin(home(), channel(shift), 0, 255); };
  const auto paintSample = [this](Graphics& graphics, const Rect& area) {
    drawSwatch(graphics, inset(area, 3, 3), color_);
    theme().drawBox(graphics, area, 0, Theme::kFieldLines);
  };
  return row(
      column(Layout(std::make_shared<ShadeField>(mix)), Layout(std::make_shared<HueField>(mix))),
      column(sample({120, 60}, paintSample),
             form({{u"&Red:", byteAt(16)},
                   {u"&Green:", byteAt(8)},
                   {u"&Blue:", byteAt(0)},
                   {u"&Transparency:",
                    byteAt(24).toolTip(u"0 is invisible, 255 is opaque").shownIf([this] {
                      return transparency_ == Transparency::offered;
                    })}})));
}

}  // namespace controls
