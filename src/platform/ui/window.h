#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/region.h"
#include "platform/handle_table.h"

namespace platform {

struct Message {
  enum Kind : std::uint32_t {
    create = 0x0001,
    destroy = 0x0002,
    move = 0x0003,
    size = 0x0005,
    paint = 0x000F,
    eraseBackground = 0x0014,  // value: handle of the context; answer 1 when it is erased
    showWindow = 0x0018,
    setFont = 0x0030,  // value: the address of the drawing's font; detail: 1 to repaint
    timer = 0x0113,    // value: the timer's id
  };
  std::uint32_t kind = 0;
  std::int64_t value = 0;
  std::int64_t detail = 0;
};

// A window without a screen: a place in its parent, pixels of its own, and a function that answers
// its messages. Belongs to one thread at a time, any thread.
class Window {
 public:
  using Procedure = std::function<std::int64_t(Window&, const Message&)>;

  // `bounds` are in the parent's pixels, for a window without one in those of the display. Starts
  // hidden, and with everything invalid.
  explicit Window(const Rect& bounds, Window* parent = nullptr, Procedure procedure = {});
  ~Window() { close(); }
  Window(const Window&) = delete;
  Window& operator=(const Window&) = delete;

  // Sends `destroy` and closes the children. What stays is an object without a handle, parent,
  // children or pixels.
  void close();

  Handle handle() const { return handle_; }
  static Window* find(Handle handle);

  std::int64_t send(const Message& message);

  Window* parent() const { return parent_; }
  const std::vector<Window*>& children() const { return children_; }  // the topmost last

  const Rect& bounds() const { return bounds_; }
  Size clientSize() const { return {bounds_.width, bounds_.height}; }
  void setBounds(const Rect& bounds);

  bool visible() const { return visible_; }
  void show(bool visible);

  // A context serves until the window changes its size.
  const Bitmap& pixels() const { return pixels_; }
  std::unique_ptr<BitmapContext> context() { return std::make_unique<BitmapContext>(pixels_); }

  // Marks what must be painted again; `erase` also asks for the background.
  void invalidate(const Rect& rect, bool erase);
  void invalidate(bool erase) { invalidate(client(), erase); }
  const Region& invalidRegion() const { return invalid_; }
  // Sends `paint` to the window and then to its children, to each that can be seen and has
  // something invalid. It stays invalid until a WindowPaint is made.
  void update();

  // Moves the pixels within `area` together with what is invalid there, and invalidates what no
  // pixels moved to.
  void scroll(int dx, int dy, const Rect& area);

 private:
  friend class WindowPaint;

  Rect client() const { return {0, 0, bounds_.width, bounds_.height}; }

  Handle handle_ = 0;
  bool closing_ = false;
  Window* parent_ = nullptr;
  std::vector<Window*> children_;
  Procedure procedure_;
  Rect bounds_;
  bool visible_ = false;
  Bitmap pixels_;
  Region invalid_;
  bool erase_ = false;
};

// One painting of a window: takes over its invalid region as the clip, and makes the window valid.
class WindowPaint {
 public:
  // Sends `eraseBackground` first when that was asked for.
  explicit WindowPaint(Window& window);

  DeviceContext& context() { return *context_; }
  const Rect& rect() const { return rect_; }  // around the invalid region

 private:
  std::unique_ptr<BitmapContext> context_;
  Rect rect_;
};

}  // namespace platform
