#include "platform/ui/controls/desktop.h"

#include <algorithm>
#include <utility>

#include "platform/ui/controls/tabs.h"

namespace controls {
namespace {

using Kind = Input::Kind;

constexpr Argb kVeil = 0x401F2933;
constexpr Argb kShadow = 0x0E1F2933;

template <class Work>
struct Finally {
  Work work;
  ~Finally() { work(); }
};
template <class Work>
Finally(Work) -> Finally<Work>;

Point within(const Control& control, Point onDesktop) {
  const Rect bounds = control.boundsOnDesktop();
  return {onDesktop.x - bounds.x, onDesktop.y - bounds.y};
}

Input inputFor(const Control& control, Input input) {
  input.at = within(control, input.at);
  return input;
}

Control* innermostAt(Control& control, Point point) {
  if (!control.isShown() || !control.bounds().contains(point)) return nullptr;
  const Point inside{point.x - control.bounds().x, point.y - control.bounds().y};
  for (auto child = control.children().rbegin(); child != control.children().rend(); ++child) {
    if (Control* const found = innermostAt(**child, inside)) return found;
  }
  return &control;
}

// Such as the "\r" of Enter. All that it does has been done when the key went down.
bool isOfControlKey(TextView text) {
  return text.size() == 1 && (text.front() < u' ' || text.front() == 0x7F);
}

bool bubble(Control* control, const std::function<bool(Control&)>& takes) {
  for (; control; control = control->parent()) {
    if (control->isEnabled() && takes(*control)) return true;
  }
  return false;
}

void paintWithChildren(Graphics& graphics, Control& control) {
  if (!control.isShown()) return;
  const platform::SavedState saved(graphics);
  graphics.translate(control.bounds().x, control.bounds().y);
  graphics.clipTo(toRectF(control.area()));
  control.paint(graphics);
  for (const auto& child : control.children()) paintWithChildren(graphics, *child);
  control.paintOver(graphics);
}

// A refresh may add and remove its own children.
void refreshWithChildren(Control& control) {
  control.refresh();
  for (std::size_t index = 0; index < control.children().size(); ++index) {
    refreshWithChildren(*control.children()[index]);
  }
}

}  // namespace

// Windows

Text Desktop::textOf(const SuppliedText& text) const {
  Text shown(text.builtIn);
  if (supplyText) supplyText(text.number, shown);
  return shown;
}

void Desktop::open(TopWindow& window) {
  if (window.isOpen()) return;
  opened_.push_back({&window, focus_});
  windows_.push_back(&window);
  window.desktop_ = this;
  refreshWithChildren(window);
  window.adjustBounds();
  if (!window.takesKeys()) return;
  setFocus(&window);
  window.focusNext();
  // The work is on the page, and not in its title.
  if (focus_ && dynamic_cast<const Tabs*>(focus_->parent())) window.focusNext();
}

void Desktop::close(TopWindow& window) {
  if (window.desktop_ != this) return;
  const auto above = std::ranges::find(windows_, &window) + 1;
  if (above != windows_.end() && !(*above)->takesKeys() && focus_ && window.contains(*focus_)) {
    close(**above);
  }
  forget(window);
  window.desktop_ = nullptr;
}

// No hook is called: this may be a destructor's work.
void Desktop::forget(const Control& control) {
  const auto isGone = [&](const Control* one) { return one && control.contains(*one); };
  if (isGone(pressed_)) pressed_ = nullptr;
  if (isGone(hovered_)) {
    hovered_ = nullptr;
    hideToolTip();
  }
  const auto own = std::ranges::find(opened_, &control, &Opened::window);
  Control* const heir = own != opened_.end() ? own->formerFocus : control.parent();
  for (Opened& one : opened_) {
    if (isGone(one.formerFocus)) one.formerFocus = heir;
  }
  if (isGone(focus_)) {
    focus_ = heir;
    hideToolTip();
  }
  if (own != opened_.end()) opened_.erase(own);
  std::erase(windows_, &control);
}

Rect Desktop::keptWithin(Size room, Rect bounds) {
  bounds.x = std::max(std::min(bounds.x, room.width - bounds.width), 0);
  bounds.y = std::max(std::min(bounds.y, room.height - bounds.height), 0);
  return bounds;
}

void Desktop::withModal(TopWindow& window, const std::function<void()>& work) {
  cancelPress();
  hideToolTip();
  for (TopWindow* const below : std::vector(windows_)) {
    if (std::ranges::count(windows_, below)) below->interrupt();
  }
  modals_.push_back(&window);
  const Finally leave{[&] {
    close(window);
    modals_.pop_back();
    if (modals_.empty()) sourceHasEnded_ = false;
  }};
  open(window);
  update();
  work();
}

void Desktop::takeInput(std::optional<Clock::time_point> until) {
  const InputSource next = source;  // it may be replaced while it waits
  const std::optional<Input> input = next ? next(until) : std::nullopt;
  sourceHasEnded_ = !input;
  if (input) dispatch(*input);
}

bool Desktop::runModal(TopWindow& window, const std::function<bool()>& isOver) {
  if (!source || sourceHasEnded_) return false;
  bool isAnswered = false;
  withModal(window, [&] {
    while (!isOver() && !sourceHasEnded_) takeInput(timers.nextDue());
    isAnswered = !sourceHasEnded_;
  });
  return isAnswered;
}

void Desktop::runMeanwhile(TopWindow& window, const std::function<void()>& work) {
  source && !sourceHasEnded_ ? withModal(window, work) : work();
}

void Desktop::poll() {
  if (isModal() && !sourceHasEnded_) takeInput(now());
}

bool Desktop::takesInput(const Control& window) const {
  const auto place = [&](const Control* one) { return std::ranges::find(windows_, one); };
  return modals_.empty() || place(&window) >= place(modals_.back());
}

// Input

void Desktop::keepUntilIdle(std::shared_ptr<void> object) {
  if (dispatching_ > 0) kept_.push_back(std::move(object));
}

bool Desktop::dispatch(const Input& input) {
  ++dispatching_;
  const Finally done{[this] {
    if (--dispatching_ == 0) std::exchange(kept_, {});
  }};
  timers.run(now());
  const bool used = passOn(input);
  update();
  return used;
}

bool Desktop::passOn(const Input& input) {
  if (input.kind == Kind::idle) return false;
  modifiers_ = input.held;
  if (input.kind == Kind::move) return passMove(input);
  if (input.kind != Kind::keyUp) hideToolTip();
  switch (input.kind) {
    case Kind::release: {
      Control* const pressed = std::exchange(pressed_, nullptr);
      if (pressed) pressed->release(inputFor(*pressed, input));
      return pressed != nullptr;
    }
    case Kind::wheel:
      return bubble(controlAt(input.at),
                    [&](Control& one) { return one.wheel(inputFor(one, input)); });
    case Kind::keyDown:
      return passKey(input);
    case Kind::keyUp:
      return bubble(focus_, [&](Control& one) { return one.keyUp(input); });
    case Kind::text:
      if (isOfControlKey(input.text)) return false;
      return bubble(focus_, [&](Control& one) { return one.type(input.text); });
    default:
      return passPress(input);
  }
}

bool Desktop::passPress(const Input& input) {
  cancelPress();
  pointer_ = input.at;
  for (std::size_t above = windows_.size(); above > 0;
       above = std::min(above - 1, windows_.size())) {
    TopWindow& window = *windows_[above - 1];
    if (!takesInput(window) || window.bounds().contains(input.at)) break;
    if (window.pressedBeside(input.at)) return true;
  }
  pressed_ = hovered_ = controlAt(input.at);
  if (!pressed_) return false;
  if (!pressed_->isEnabled()) return pressed_ = nullptr, true;

  // Whoever loses the focus may show a message or take it back, which ends the press.
  if (pressed_->takesFocusByClick() && pressed_->window()->takesKeys()) {
    setFocus(pressed_);
    if (pressed_ && !(focus_ && pressed_->contains(*focus_))) pressed_ = nullptr;
  }
  if (!pressed_) return true;
  const Input local = inputFor(*pressed_, input);
  if (input.kind == Kind::rightClick) {
    std::exchange(pressed_, nullptr)->rightClick(local);
  } else {
    input.kind == Kind::press ? pressed_->press(local) : pressed_->doubleClick(local);
  }
  return true;
}

// Who can't point at a picture learns what it stands for once a key has led there.
bool Desktop::passKey(const Input& input) {
  const Control* const former = focus_;
  const bool used = bubble(focus_, [&](Control& one) { return one.keyDown(input); });
  if (focus_ && focus_ != former && !focus_->toolTip.empty()) {
    const Rect place = focus_->boundsOnDesktop();
    startToolTip(focus_, {place.x, place.bottom() - theme.scaled(14)});
  }
  return used;
}

bool Desktop::passMove(const Input& input) {
  const bool hasMoved = std::exchange(pointer_, input.at) != input.at;
  hovered_ = controlAt(input.at);
  if (hasMoved) hideToolTip();
  if (hasMoved && hovered_ && !pressed_) startToolTip(hovered_, pointer_);
  Control* const target = pressed_ ? pressed_ : hovered_;
  if (target && target->isEnabled()) target->move(inputFor(*target, input));
  return target != nullptr;
}

void Desktop::cancelPress() {
  if (Control* const pressed = std::exchange(pressed_, nullptr)) pressed->cancelPress();
}

// A hook may move the focus again.
void Desktop::setFocus(Control* control) {
  Control* const former = std::exchange(focus_, control);
  if (former == control) return;
  if (former) former->focusChanged(false);
  if (former && former->parent()) former->parent()->childLostFocus();
  if (control && focus_ == control) control->focusChanged(true);
}

Control* Desktop::controlAt(Point point) const {
  for (auto window = windows_.rbegin(); window != windows_.rend() && takesInput(**window);
       ++window) {
    if (Control* const found = innermostAt(**window, point)) return found;
  }
  return nullptr;
}

const char* Desktop::getCursor() const {
  const Control* const control = pressed_ ? pressed_ : hovered_;
  return control && control->isEnabled() ? control->cursorAt(within(*control, pointer_))
                                         : "default";
}

// The picture

void Desktop::update() {
  for (std::size_t index = 0; index < windows_.size(); ++index) {
    TopWindow& window = *windows_[index];
    refreshWithChildren(window);
    window.adjustBounds();
  }
  if (focus_ && !(focus_->isShown() && focus_->isEnabled())) focus_->window()->passFocusOn();
}

Size Desktop::extent() const {
  Size all = size;
  for (const TopWindow* const window : windows_) {
    all = {std::max(all.width, window->bounds().right()),
           std::max(all.height, window->bounds().bottom())};
  }
  return all;
}

void Desktop::paint(Graphics& graphics) {
  for (TopWindow* const window : windows_) {
    paintShade(graphics, *window);
    paintWithChildren(graphics, *window);
  }
  if (toolTip_) paintToolTip(graphics);
}

// Only where the window doesn't cover it: all but its corners.
void Desktop::paintShade(Graphics& graphics, const TopWindow& window) const {
  const platform::SavedState saved(graphics);
  const int corner = theme.scaled(4);
  graphics.clipTo(toRectF(inset(window.bounds(), corner, corner)), platform::Combine::exclude);
  if (isModal() && &window == modals_.back())
    fill(graphics, {0, 0, extent().width, extent().height}, kVeil);
  Rect shadow = window.bounds();
  shadow.y += 2;
  for (int reach = 1; reach <= 4; ++reach)
    theme.drawBox(graphics, inset(shadow, -reach, -reach), kShadow, 0);
}

void Desktop::startToolTip(Control* const& owner, Point at) {
  hideToolTip();
  toolTipPlace_ = at;
  toolTipTimer_ = timers.start(kToolTipDelay, now(), [this, &owner](auto) {
    hideToolTip();
    ToolTip tip = owner ? owner->toolTipAt(within(*owner, toolTipPlace_)) : ToolTip();
    tip.text = shortened(tip.text);
    if (tip.picture || !tip.text.empty()) toolTip_ = std::move(tip);
  });
}

void Desktop::hideToolTip() {
  timers.stop(std::exchange(toolTipTimer_, 0));
  toolTip_.reset();
}

void Desktop::paintToolTip(Graphics& graphics) const {
  const int widest = theme.scaled(400), padding = theme.scaled(6);
  const auto& [text, picture] = *toolTip_;
  const Size content = picture ? picture->size() : measureText(text, theme.font, widest);
  const Rect box =
      keptWithin(extent(), {toolTipPlace_.x, toolTipPlace_.y + theme.scaled(20),
                            content.width + 2 * padding, content.height + 2 * padding});
  theme.drawBox(graphics, box, picture ? Theme::kGround : Theme::kInk, Theme::kInk);
  const platform::PointF corner{double(box.x + padding), double(box.y + padding)};
  if (picture) return graphics.drawImage(*picture, corner);
  graphics.drawText(text, theme.font, Theme::kGround,
                    platform::RectF{corner.x, corner.y, double(widest), 0});
}

}  // namespace controls
