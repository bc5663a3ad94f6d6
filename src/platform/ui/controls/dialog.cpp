#include "platform/ui/controls/dialog.h"

#include <algorithm>
#include <utility>

#include "platform/ui/controls/label.h"
#include "platform/ui/controls/mnemonics.h"

namespace controls {
namespace {

Layout withRole(Layout layout, Button::Role role) {
  static_cast<Button&>(*layout.control()).role = role;
  return layout;
}

// What is switched off or hidden can't be corrected. What lies on another tab page can.
bool counts(const Control& control) {
  for (const Control* one = &control; one; one = one->parent()) {
    if (!one->isWanted()) return false;
  }
  return control.isEnabled();
}

class MessageBox final : public Dialog {
 public:
  MessageBox(Desktop& desktop, TextView text, TextView title, bool asks)
      : Dialog(desktop, !title.empty()
                            ? Text(title)
                            : desktop.textOf(asks ? CommonText::question : CommonText::message)),
        text_(text),
        asks_(asks) {}

 private:
  Layout content() override {
    return label([this] { return text_; });
  }
  std::vector<Layout> buttons() override {
    if (!asks_) return {okButton()};
    return {okButton(home().textOf(CommonText::yes)), cancelButton(home().textOf(CommonText::no))};
  }

  Text text_;
  bool asks_;
};

}  // namespace

Dialog::Dialog(Desktop& desktop, TextView title) : home_(desktop) {
  caption = title;
  rightToLeft =
      desktop.windows().empty() ? desktop.rightToLeft : desktop.windows().back()->rightToLeft;
}

// Opening and ending

void Dialog::describe() {
  confirmed_.reset();
  if (content_) return;
  const Layout body = content();
  std::vector<Layout> foot = buttons();
  foot.insert(foot.begin(), space());
  const Layout last = row(foot);
  add(body.control());
  add(last.control());
  content_ = body.control().get();
  buttons_ = last.control().get();
  described();
  assignMnemonics(*this);
}

bool Dialog::run() {
  if (!home_.source) return false;
  describe();
  isModal_ = true;
  return home_.runModal(*this, [this] { return confirmed_.has_value(); }) && *confirmed_;
}

void Dialog::runMeanwhile(const std::function<void()>& work) {
  describe();
  isModal_ = true;
  home_.runMeanwhile(*this, work);
}

void Dialog::show() {
  describe();
  isModal_ = false;
  home_.open(*this);
}

void Dialog::end(bool confirmed) {
  confirmed_ = confirmed;
  if (!isModal_) home_.close(*this);
}

Layout Dialog::okButton(TextView caption) {
  const auto confirm = [this] {
    if (commit()) end(true);
  };
  return withRole(button(caption, confirm), Button::Role::primary);
}

Layout Dialog::cancelButton(TextView caption, std::function<void()> action) {
  if (!action) action = [this] { cancel(); };
  return withRole(button(caption, action), Button::Role::cancel);
}

bool Dialog::isTyping() {
  return std::ranges::any_of(descendants(),
                             [](const Control* one) { return one->isTouched() && counts(*one); });
}

bool Dialog::storeAll() {
  for (Control* const control : descendants()) {
    const Refusal refusal = counts(*control) ? control->store() : Refusal();
    if (!refusal) continue;
    control->focus();
    if (!refusal->empty()) showMessage(home_, *refusal);
    return false;
  }
  return true;
}

bool Dialog::keyDown(const Input& input) {
  if (input.key == Key::escape) return cancel(), true;
  if (input.key != Key::enter) return TopWindow::keyDown(input);
  if (Button* const primary = primaryButton()) primary->activate();
  return true;
}

Button* Dialog::primaryButton() const {
  for (const auto& one : buttons_->children()) {
    auto* const button = dynamic_cast<Button*>(one.get());
    if (button && button->role == Button::Role::primary && button->isShown() &&
        button->isEnabled()) {
      return button;
    }
  }
  return nullptr;
}

// A button that is pressed again and again, until it can't be, must not lead on to OK.
void Dialog::passFocusOn() {
  const auto isOnButton = [this] {
    return home_.getFocus() && buttons_->contains(*home_.getFocus());
  };
  Button* const primary = isOnButton() ? primaryButton() : nullptr;
  if (primary) return primary->focus();
  focusNext();
  if (isOnButton()) focusNext(/*backwards=*/true);
}

// Its place

int Dialog::footHeight() const {
  return buttons_->children().size() > 1 ? buttons_->naturalSize().height + 2 * theme().scaled(12)
                                         : 0;
}

Size Dialog::naturalSize() const {
  const Size body = content_->naturalSize();
  const int title = roomForText(caption, theme().bold) + titleHeight();
  const int width =
      std::max({body.width, buttons_->naturalSize().width, title, theme().scaled(240)});
  return {std::min(width, widest()) + 2 * theme().margin(),
          titleHeight() + body.height + 2 * theme().margin() + footHeight()};
}

// It never shrinks: buttons would move away from under the pointer.
void Dialog::adjustBounds() {
  const Size natural = naturalSize();
  Rect place{bounds().x, bounds().y, std::max(bounds().width, natural.width),
             std::max(bounds().height, natural.height)};
  if (!std::exchange(isPlaced_, true)) {
    const Point middle{(home_.size.width - place.width) / 2,
                       (home_.size.height - place.height) / 2};
    place.x = openingCorner_.value_or(middle).x;
    place.y = openingCorner_.value_or(middle).y;
  }
  setBounds(home_.keptInSight(place));
}

void Dialog::arrange() {
  const int margin = theme().margin(), foot = bounds().height - footHeight();
  content_->setBounds(
      inset({0, titleHeight(), bounds().width, foot - titleHeight()}, margin, margin));
  buttons_->setBounds(inset({0, foot, bounds().width, footHeight()}, margin, theme().scaled(12)));
}

Rect Dialog::closeBox() const {
  return mirrored({bounds().width - titleHeight(), 0, titleHeight(), titleHeight()});
}

void Dialog::press(const Input& input) {
  if (input.at.y < titleHeight()) pressedAt_ = input.at;
}

void Dialog::move(const Input& input) {
  if (!pressedAt_ || closeBox().contains(*pressedAt_)) return;
  setBounds(home_.keptInSight({bounds().x + input.at.x - pressedAt_->x,
                               bounds().y + input.at.y - pressedAt_->y, bounds().width,
                               bounds().height}));
}

void Dialog::release(const Input& input) {
  move(input);
  const std::optional<Point> pressed = std::exchange(pressedAt_, {});
  if (pressed && closeBox().contains(*pressed) && closeBox().contains(input.at)) cancel();
}

void Dialog::paint(Graphics& graphics) {
  const int width = bounds().width, foot = bounds().height - footHeight();
  theme().drawBox(graphics, area(), footHeight() > 0 ? Theme::kPanel : Theme::kGround, 0);
  theme().drawBox(graphics, {0, 0, width, foot}, Theme::kGround, 0);
  if (footHeight() > 0) {
    fill(graphics, {0, foot - theme().margin(), width, theme().margin()}, Theme::kGround);
    fill(graphics, {0, foot, width, 1}, Theme::kLines);
  }
  fill(graphics, {0, titleHeight() - 1, width, 1}, Theme::kLines);
  theme().drawBox(graphics, area(), 0, Theme::kFieldLines);

  TextStyle style = textStyle();
  style.font = theme().bold;
  drawText(graphics, caption,
           mirrored({theme().margin(), 0, width - theme().margin() - titleHeight(), titleHeight()}),
           style);
  const platform::RectF cross = toRectF(inset(closeBox(), theme().scaled(15), theme().scaled(15)));
  const platform::Pen pen{Theme::kSoftInk, 1.5};
  const platform::SavedState saved(graphics);
  graphics.setSmoothing(true);
  graphics.drawLine(pen, {cross.x, cross.y}, {cross.right(), cross.bottom()});
  graphics.drawLine(pen, {cross.x, cross.bottom()}, {cross.right(), cross.y});
}

void showMessage(Desktop& desktop, TextView text, TextView title) {
  MessageBox(desktop, text, title, false).run();
}

bool askYesOrNo(Desktop& desktop, TextView question, TextView title) {
  return MessageBox(desktop, question, title, true).run();
}

}  // namespace controls
