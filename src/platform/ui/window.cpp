#include "platform/ui/window.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace platform {
namespace {

HandleTable<Window>& windows() {
  static auto& table = *new HandleTable<Window>;
  return table;
}

Rect withoutNegativeSize(const Rect& rect) {
  return {rect.x, rect.y, std::max(rect.width, 0), std::max(rect.height, 0)};
}

// The pixels of `area` that have their new place within it too.
Rect stayingWithin(const Rect& area, int dx, int dy) {
  return intersection(area, {area.x - dx, area.y - dy, area.width, area.height});
}

}  // namespace

Window::Window(const Rect& bounds, Window* parent, Procedure procedure)
    : handle_(windows().add(*this)),
      parent_(parent),
      procedure_(std::move(procedure)),
      bounds_(withoutNegativeSize(bounds)),
      pixels_(bounds_.width, bounds_.height, Bitmap::Format::rgb),
      invalid_(client()),
      erase_(true) {
  if (parent_ != nullptr) parent_->children_.push_back(this);
  send({Message::create});
  send({Message::size});
  send({Message::move});
}

void Window::close() {
  if (handle_ == 0 || closing_) return;
  closing_ = true;
  send({Message::destroy});
  while (!children_.empty()) children_.back()->close();
  if (parent_ != nullptr) std::erase(parent_->children_, this);
  windows().remove(handle_);

  parent_ = nullptr;
  handle_ = 0;
  visible_ = false;
  pixels_ = {};
  invalid_ = Region(Rect{});
}

Window* Window::find(Handle handle) { return windows().find(handle); }

std::int64_t Window::send(const Message& message) {
  // A copy, as the procedure may destroy the window.
  const Procedure procedure = procedure_;
  return procedure ? procedure(*this, message) : 0;
}

void Window::setBounds(const Rect& bounds) {
  const Rect old = std::exchange(bounds_, withoutNegativeSize(bounds));
  const bool moved = old.x != bounds_.x || old.y != bounds_.y;
  const bool resized = old.width != bounds_.width || old.height != bounds_.height;
  if (resized) {
    pixels_ = Bitmap(bounds_.width, bounds_.height, Bitmap::Format::rgb);
    invalidate(true);
  }
  if (moved) send({Message::move});
  if (resized) send({Message::size});
}

void Window::show(bool visible) {
  if (visible_ == visible) return;
  visible_ = visible;
  send({Message::showWindow, visible});
}

void Window::invalidate(const Rect& rect, bool erase) {
  const Rect part = intersection(rect, client());
  if (part.empty()) return;
  invalid_.combine(part, Combine::unite);
  erase_ = erase_ || erase;
}

void Window::update() {
  for (const Window* window = this; window != nullptr; window = window->parent_) {
    if (!window->visible_) return;
  }
  if (!invalid_.empty()) send({Message::paint});
  const std::vector<Window*> children = children_;
  for (Window* child : children) {
    if (std::find(children_.begin(), children_.end(), child) != children_.end()) child->update();
  }
}

void Window::scroll(int dx, int dy, const Rect& area) {
  const Rect part = intersection(area, client());
  const Rect source = stayingWithin(part, dx, dy);
  const Rect target{source.x + dx, source.y + dy, source.width, source.height};
  for (int i = 0; i < source.height; ++i) {
    // Rows that still have to move are not overwritten.
    const int row = dy > 0 ? source.height - 1 - i : i;
    const std::uint32_t* const from = pixels_.row(source.y + row) + source.x;
    std::memmove(pixels_.row(target.y + row) + target.x, from, source.width * sizeof *from);
  }

  Region moved = invalid_;
  moved.combine(source, Combine::intersect);
  moved.translate(dx, dy);
  Region uncovered(part);
  uncovered.combine(target, Combine::exclude);
  invalid_.combine(part, Combine::exclude);
  invalid_.combine(moved, Combine::unite);
  invalid_.combine(uncovered, Combine::unite);
  erase_ = erase_ || !uncovered.empty();
}

WindowPaint::WindowPaint(Window& window)
    : context_(window.context()), rect_(window.invalid_.bounds()) {
  context_->graphics()->setClip(window.invalid_);
  window.invalid_ = Region(Rect{});
  if (std::exchange(window.erase_, false)) {
    window.send({Message::eraseBackground, context_->handle()});
  }
}

}  // namespace platform
