/*
 * Paints push buttons, check boxes and radio buttons and turns input into their effect. Clickable
 * reduces mouse, Space and activation to one virtual click(), which a Button answers with its
 * action and the others by writing a Value and calling changed(). Option lays out a mark beside a
 * caption and leaves the mark to its subclasses. Radio buttons of a group get the same Value and
 * find each other through their parent, so their indexes must match their places among its
 * children, as radios() arranges.
 */
#include "platform/ui/controls/buttons.h"

#include <algorithm>
#include <array>
#include <utility>

#include "platform/ui/controls/common_texts.h"
#include "platform/ui/controls/desktop.h"

namespace controls {
namespace {

using platform::Brush;
using platform::PointF;

constexpr Argb kPressedAccent = 0xFF32648F;

Argb markColor(bool enabled) { return enabled ? Theme::kAccent : Theme::kDisabledInk; }

// A mark, and a caption beside it.
class Option : public Clickable {
 public:
  Size naturalSize() const override {
    const Size text = measureText(plainCaption(caption), theme().font);
    // The 4 units behind the text leave room for the focus box of paint(), which begins 3 units
    // before the text and ends at this width.
    return {textStart() + text.width + theme().scaled(4),
            std::max(text.height, theme().scaled(20))};
  }

 protected:
  virtual void paintMark(Graphics& graphics, const Rect& box) = 0;

 private:
  int textStart() const { return theme().iconSize() + theme().scaled(6); }

  void paint(Graphics& graphics) override {
    const int side = theme().iconSize(), height = bounds().height;
    paintMark(graphics, mirrored({0, (height - side) / 2, side, side}));
    drawCaption(graphics, caption, mirrored({textStart(), 0, bounds().width - textStart(), height}),
                textStyle());
    if (!hasFocus()) return;
    const int start = textStart() - theme().scaled(3);
    // The box goes by the natural width, not by the bounds, so in a wide column it still encloses
    // just the caption.
    theme().drawBox(graphics, mirrored({start, 0, naturalSize().width - start, height}), 0,
                    Theme::kAccent);
  }
};

class CheckBox final : public Option {
 public:
  explicit CheckBox(Value<bool> isOn) : isOn_(std::move(isOn)) {}

 private:
  void click() override {
    isOn_.set(!isOn_.get());
    changed();
  }
  void paintMark(Graphics& graphics, const Rect& box) override {
    drawCheckMark(graphics, theme(), box, isOn_.get(), isEnabled());
  }
  Text shownValue() const override { return sayCheckMark(*desktop(), isOn_.get()); }

  Value<bool> isOn_;
};

class RadioButton final : public Option {
 public:
  RadioButton(Value<int> chosen, int index) : chosen_(std::move(chosen)), index_(index) {}

  // Makes a group a single Tab stop, the chosen button. When the value fits none of them, the
  // first stands in: of three buttons with -1 chosen, index 0 takes the focus, and with 2 chosen
  // only index 2 does.
  bool takesFocus() const override {
    const int chosen = chosen_.get();
    return chosen == index_ ||
           (index_ == 0 && (chosen < 0 || chosen >= std::ssize(parent()->children())));
  }

 private:
  // A button that is not chosen refuses the focus in takesFocus(), but a click must still be able
  // to bring it there.
  bool takesFocusByClick() const override { return true; }

  void click() override {
    // Choosing the chosen button again is no change, so nobody is told of one.
    if (chosen_.get() == index_) return;
    chosen_.set(index_);
    changed();
  }

  bool keyDown(const Input& input) override {
    const bool back = input.key == Key::up || input.key == Key::left;
    if (!back && input.key != Key::down && input.key != Key::right) return Option::keyDown(input);
    const auto& all = parent()->children();
    // Wraps around at both ends: of three buttons, back from 0 gives (0 + 2) % 3 = 2, and onward
    // from 2 gives 3 % 3 = 0. Going back adds size - 1, since the index is unsigned here and must
    // not fall below zero. activate() then moves the focus and chooses in one step.
    all[(index_ + (back ? all.size() - 1 : 1)) % all.size()]->activate();
    return true;
  }

  void paintMark(Graphics& graphics, const Rect& box) override {
    const platform::SavedState saved(graphics);
    graphics.setSmoothing(true);
    graphics.translate(-0.5, -0.5);
    const bool isOn = chosen_.get() == index_;
    // The mark is two filled ellipses, the second inset by this width. A wide ring leaves a small
    // dot of ground in the middle and means chosen; a ring of 1 is a mere outline.
    const int ring = isOn ? theme().scaled(5) : 1;
    graphics.fillEllipse(Brush(isOn ? markColor(isEnabled()) : Theme::kFieldLines), toRectF(box));
    graphics.fillEllipse(Brush(isEnabled() ? Theme::kGround : Theme::kPanel),
                         toRectF(inset(box, ring, ring)));
  }

  Value<int> chosen_;
  int index_;
};

}  // namespace

void Clickable::activate() {
  focus();
  // The focus may not arrive here, and then the click is left out as well.
  if (hasFocus()) click();
}

void Clickable::release(const Input& input) {
  // The exchange comes first, so the press is over even if nothing is clicked. The button may have
  // been disabled since it was pressed, so that is tested again here.
  if (std::exchange(isPressed_, false) && area().contains(input.at) && isEnabled()) click();
}

bool Clickable::keyDown(const Input& input) {
  if (input.key != Key::space) return false;
  click();
  return true;
}

Size Button::naturalSize() const {
  const int text = measureText(plainCaption(caption), theme().font).width;
  return {std::max(text + theme().scaled(24), theme().scaled(80)), theme().fieldHeight()};
}

// Cancel skips the focus change that Clickable would make, so the field being edited keeps the
// focus.
void Button::activate() { role == Role::cancel ? click() : Clickable::activate(); }

void Button::click() {
  // If the window can't store all that was typed, the action does not run. Cancel goes past this,
  // so it works with unfinished input too.
  if (role != Role::cancel && !window()->storeAll()) return;
  // Calls a copy, which stays alive even if the action replaces `action` or destroys this button.
  if (const std::function<void()> act = action) act();
}

bool Button::keyDown(const Input& input) {
  if (input.key != Key::enter) return Clickable::keyDown(input);
  click();
  return true;
}

void Button::paint(Graphics& graphics) {
  TextStyle style = textStyle(Align::center);
  // Comes before the role, so a disabled primary button loses its accent too.
  if (!isEnabled()) {
    theme().drawBox(graphics, area(), Theme::kPanel, Theme::kLines);
  } else if (role == Role::primary) {
    theme().drawBox(graphics, area(), looksPressed() ? kPressedAccent : Theme::kAccent, 0);
    // Drawn inside the button in the ground colour, which stands out from the accent that fills
    // it.
    if (hasFocus()) theme().drawBox(graphics, inset(area(), 2, 2), 0, Theme::kGround);
    style.color = Theme::kGround;
  } else {
    const Argb ground = looksPressed() ? Theme::kSelection
                        : isHovered()  ? Theme::kPanel
                                       : Theme::kGround;
    theme().drawBox(graphics, area(), ground, Theme::kFieldLines);
    if (hasFocus()) theme().drawFocusRing(graphics, area());
  }
  drawCaption(graphics, caption, area(), style);
}

Layout button(TextView caption, std::function<void()> action) {
  const auto made = std::make_shared<Button>();
  made->caption = caption;
  made->action = std::move(action);
  return made;
}

Layout check(TextView caption, Value<bool> isOn) {
  const auto made = std::make_shared<CheckBox>(std::move(isOn));
  made->caption = caption;
  return made;
}

Layout radios(Value<int> chosen, const std::vector<Text>& captions) {
  std::vector<Layout> items;
  for (const Text& caption : captions) {
    // size() is read before the new item is added, so the indexes run from 0 in the order of the
    // captions.
    items.emplace_back(std::make_shared<RadioButton>(chosen, static_cast<int>(items.size())))
        .control()
        ->caption = caption;
  }
  return column(items);
}

void drawCheckMark(Graphics& graphics, const Theme& theme, const Rect& box, bool isOn,
                   bool enabled) {
  if (!isOn) return theme.drawField(graphics, box, enabled, false);
  theme.drawBox(graphics, box, markColor(enabled), 0);
  const platform::SavedState saved(graphics);
  graphics.setSmoothing(true);
  // The tick is given on a grid of 16 units and grows with the box: at a width of 24 a unit is
  // 1.5, and its lowest point (6.5, 11) lies at (9.75, 16.5) from the corner. The height is not
  // looked at, so the box should be square.
  const double unit = box.width / 16.0;
  const auto at = [&](double x, double y) { return PointF{box.x + x * unit, box.y + y * unit}; };
  graphics.drawLines({Theme::kGround, 2 * unit, platform::Cap::round, platform::Cap::round},
                     std::array{at(3.5, 8), at(6.5, 11), at(11.5, 4.5)});
}

Text sayCheckMark(const Desktop& desktop, bool isOn) {
  return plainCaption(desktop.textOf(isOn ? CommonText::yes : CommonText::no));
}

}  // namespace controls
