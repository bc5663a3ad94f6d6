/*
 * Keeps the tree of controls and moves the focus within a window. Desktop, mirroring, position and
 * the shown and enabled states are found by climbing parent_ to the outermost control. A parent
 * holds its children by shared pointers while parent_ is a plain pointer back, so whatever takes a
 * control out must undo both sides and have the Desktop forget it. Tab and the Alt letters share
 * the order that roundFromFocus gives.
 */
#include "platform/ui/controls/control.h"

#include <algorithm>
#include <climits>

#include "platform/ui/controls/desktop.h"

namespace controls {
namespace {

// All controls of an open window, from the one behind the focus round to the one that has it.
std::vector<Control*> roundFromFocus(TopWindow& window, bool backwards) {
  // With the focus on B, A B C D becomes C D A B, and backwards A D C B. The focused control comes
  // last, so it is found again only if no other one fits.
  std::vector<Control*> all = window.descendants();
  if (backwards) std::ranges::reverse(all);
  const auto present = std::ranges::find_if(all, &Control::hasFocus);
  if (present != all.end()) std::ranges::rotate(all, present + 1);
  return all;
}

}  // namespace

Control::~Control() {
  // Comes first, while parent_ still leads to the desktop.
  if (Desktop* const on = desktop()) on->forget(*this);
  // Children may live on through other shared pointers and must not point to a destroyed parent.
  for (const auto& child : children_) child->parent_ = nullptr;
  if (parent_) std::erase_if(parent_->children_, [this](auto& one) { return one.get() == this; });
}

void Control::add(std::shared_ptr<Control> child) {
  // Keeps a control from having two parents; the shared pointer in child holds it alive meanwhile.
  if (child->parent_) child->parent_->remove(*child);
  children_.push_back(child);
  child->parent_ = this;
}

// This shared pointer has no owner behind it and never deletes the member, which belongs to its
// enclosing object.
void Control::add(Control& member) { add({std::shared_ptr<void>(), &member}); }

void Control::remove(Control& child) {
  const auto found = std::ranges::find(children_, &child, &std::shared_ptr<Control>::get);
  if (found == children_.end()) return;
  // Keeps the child alive past the erase, after which its parent_ is still written.
  const std::shared_ptr<Control> removed = *found;
  if (Desktop* const on = desktop()) {
    on->keepUntilIdle(removed);
    on->forget(child);
  }
  children_.erase(found);
  child.parent_ = nullptr;
}

bool Control::contains(const Control& other) const {
  return &other == this || (other.parent_ && contains(*other.parent_));
}

// Itself first, then each child with all that is in it; this gives the order for Tab.
std::vector<Control*> Control::descendants() {
  std::vector<Control*> all{this};
  for (const auto& child : children_) {
    const std::vector<Control*> more = child->descendants();
    all.insert(all.end(), more.begin(), more.end());
  }
  return all;
}

TopWindow* Control::window() {
  return parent_ ? parent_->window() : dynamic_cast<TopWindow*>(this);
}

// Only the desktop_ of the outermost control counts.
Desktop* Control::desktop() const { return parent_ ? parent_->desktop() : desktop_; }

const Theme& Control::theme() const {
  // For controls that are on no desktop. It is never deleted, so it can be used even while the
  // program shuts down.
  static const Theme& usual = *new Theme;
  const Desktop* const on = desktop();
  return on ? on->theme : usual;
}

int Control::widest() const {
  constexpr int kSmallestPhone = 320;
  const Desktop* const on = desktop();
  // A desktop narrower than 320 counts as 320: 300 wide with a margin of 10 gives 300. Off a
  // desktop there is no limit.
  return on ? std::max(on->size.width, kSmallestPhone) - 2 * theme().margin() : INT_MAX;
}

bool Control::isMirrored() const {
  if (parent_) return parent_->isMirrored();
  const auto* const top = dynamic_cast<const TopWindow*>(this);
  return top && top->rightToLeft;
}

Rect Control::boundsOnDesktop() const {
  const Rect outer = parent_ ? parent_->boundsOnDesktop() : Rect();
  return {outer.x + bounds_.x, outer.y + bounds_.y, bounds_.width, bounds_.height};
}

void Control::setBounds(const Rect& bounds) {
  bounds_ = bounds;
  arrange();
}

bool Control::isShown() const {
  // A control can be hidden by itself, by its parent's shows(), or by anything further out.
  return isWanted() && (!parent_ || (parent_->shows(*this) && parent_->isShown()));
}

bool Control::isEnabled() const {
  // Without a condition a control is enabled, but a disabled parent disables everything in it.
  return (!enabledIf || enabledIf()) && (!parent_ || parent_->isEnabled());
}

bool Control::hasFocus() const { return desktop() && desktop()->getFocus() == this; }
bool Control::isHovered() const { return desktop() && desktop()->getHovered() == this; }

void Control::focus() {
  for (Control* inner = this; inner->parent_; inner = inner->parent_)
    inner->parent_->reveal(*inner);
  if (Desktop* const on = desktop()) on->setFocus(this);
}

Rect Control::mirrored(const Rect& place) const {
  // In a control 100 wide, a place from 10 to 40 moves to 60 to 90.
  return isMirrored() ? Rect{bounds_.width - place.right(), place.y, place.width, place.height}
                      : place;
}

TextStyle Control::textStyle(Align align) const {
  return {theme().font, isEnabled() ? Theme::kInk : Theme::kDisabledInk, align, isMirrored()};
}

void Control::changed() {
  // The control's own handler runs first, then those outwards, so a group hears of changes in its
  // fields.
  if (onChange) onChange();
  if (parent_) parent_->changed();
}

void TopWindow::focusNext(bool backwards) {
  if (!isOpen()) return;
  const std::vector<Control*> all = roundFromFocus(*this, backwards);
  const auto next = std::ranges::find_if(
      all, [](Control* one) { return one->takesFocus() && one->isShown() && one->isEnabled(); });
  if (next != all.end()) (*next)->focus();
}

bool TopWindow::keyDown(const Input& input) {
  // With Control it leaves a grid at once, which takes it for its cells otherwise.
  if (input.key == Key::tab && !input.held.alt) {
    focusNext(input.held.shift);
    return true;
  }
  // Alt with Control is how some keyboards reach their third level.
  if (!input.held.alt || input.held.control || input.key == Key::none) return false;
  // Starting behind the focus makes repeated presses of a shared letter go on to the next control.
  std::vector<Control*> named = roundFromFocus(*this, false);
  std::erase_if(named, [&](const Control* one) {
    return !(one->takesFocus() || one->takesFocusByClick()) ||
           mnemonicOf(one->caption) != input.key || !one->isShown() || !one->isEnabled();
  });
  if (named.empty()) return false;
  // Where several share a letter, it only goes round among them.
  named.size() == 1 ? named.front()->activate() : named.front()->focus();
  return true;
}

}  // namespace controls
