/*
 * Checks the messages, painting and scrolling of windows without a real screen: pixels are read
 * back from the window itself. Procedures passed to the constructor record or answer messages,
 * beginning with those sent during construction. A WindowPaint covers one round of painting; when
 * it is destroyed, nothing is invalid any more, which later steps build on.
 */
#include "platform/ui/window.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace platform {
namespace {

// Writes down the messages of windows.
struct Log {
  std::string text;

  // The procedure keeps a pointer to this log, so the log has to outlive the windows that use it.
  Window::Procedure named(const char* name) {
    return [this, name](Window&, const Message& message) {
      const char* const kind = message.kind == Message::create       ? " create"
                               : message.kind == Message::destroy    ? " destroy"
                               : message.kind == Message::move       ? " move"
                               : message.kind == Message::size       ? " size"
                               : message.kind == Message::paint      ? " paint"
                               : message.kind == Message::showWindow ? " show"
                                                                     : " other";
      text += name + std::string(kind) + "; ";
      return 0;
    };
  }
  // Empties the log, so each check sees just the messages since the one before.
  std::string take() { return std::exchange(text, {}); }
};

TEST(Window, SendsMessagesInOrder) {
  Log log;
  Window parent({10, 20, 100, 50}, nullptr, log.named("parent"));
  Window child({5, 5, 10, 10}, &parent, log.named("child"));
  EXPECT_EQ(log.take(),
            "parent create; parent size; parent move; child create; child size; child move; ");

  child.setBounds({6, 5, 10, 10});
  // The same bounds again send nothing, which is why two moves and one size are expected.
  child.setBounds({6, 5, 10, 10});
  child.setBounds({0, 0, 20, 10});
  EXPECT_EQ(log.take(), "child move; child move; child size; ");

  child.show(true);
  child.update();
  EXPECT_EQ(log.take(), "child show; ") << "a child of a hidden window cannot be seen";
  parent.show(true);
  parent.update();
  EXPECT_EQ(log.take(), "parent show; parent paint; child paint; ");

  const Handle handle = child.handle();
  EXPECT_EQ(Window::find(handle), &child);
  // Closing goes from the parent down to its children. The child object lives on, but its handle
  // no longer finds it and it has no parent.
  parent.close();
  EXPECT_EQ(log.take(), "parent destroy; child destroy; ");
  EXPECT_EQ(Window::find(handle), nullptr);
  EXPECT_EQ(child.parent(), nullptr);
}

TEST(Window, CanBeClosedByItsOwnProcedure) {
  Window window({0, 0, 10, 10}, nullptr, [](Window& window, const Message& message) {
    if (message.kind == Message::timer) window.close();
    return message.value;
  });
  // The result still comes back although the window was closed while it handled the message.
  EXPECT_EQ(window.send({Message::timer, 21}), 21);
  EXPECT_EQ(window.handle(), 0);
}

TEST(Window, PaintsWhatIsInvalid) {
  int erased = 0;
  Window window({0, 0, 100, 50}, nullptr, [&](Window&, const Message& message) -> std::int64_t {
    if (message.kind != Message::eraseBackground) return 0;
    ++erased;
    DeviceContext::find(message.value)->graphics()->clear(0xFF0000FF);
    return 1;
  });
  WindowPaint(window).context().graphics()->clear(0xFF00FF00);
  EXPECT_EQ(erased, 1);
  EXPECT_TRUE(window.invalidRegion().empty());

  window.invalidate({90, 40, 30, 30}, true);
  window.invalidate({0, 0, 5, 5}, false);
  {
    // The rectangle encloses both invalid parts, but drawing reaches only those parts: (4, 4)
    // turns red while (5, 4) keeps its green. The fill ends at 95, so (95, 40) shows the blue of
    // the erased background.
    WindowPaint paint(window);
    EXPECT_EQ(paint.rect(), (Rect{0, 0, 100, 50}));
    paint.context().graphics()->fillRectangle(Argb{0xFFFF0000}, {0, 0, 95, 50});
  }
  EXPECT_EQ(window.pixels().pixel(4, 4), 0xFFFF0000);
  EXPECT_EQ(window.pixels().pixel(5, 4), 0xFF00FF00);
  EXPECT_EQ(window.pixels().pixel(94, 40), 0xFFFF0000);
  EXPECT_EQ(window.pixels().pixel(95, 40), 0xFF0000FF);

  window.invalidate({0, 0, 5, 5}, false);
  WindowPaint(window).context();
  EXPECT_EQ(erased, 2);

  Window empty({0, 0, -1, 50});
  WindowPaint(empty).context().graphics()->clear(0xFF00FF00);
  EXPECT_EQ(empty.clientSize(), (Size{0, 50}));
}

TEST(Window, ScrollsPixelsAndWhatIsInvalid) {
  const Rect area{10, 10, 60, 30};
  const struct {
    int dx, dy;
    std::vector<Rect> uncovered;
  } cases[] = {
      {13, 0, {{10, 10, 13, 30}}},
      {-13, 0, {{57, 10, 13, 30}}},
      {0, 13, {{10, 10, 60, 13}}},
      {0, -13, {{10, 27, 60, 13}}},
      {2, 3, {{10, 10, 60, 3}, {10, 13, 2, 27}}},
      {0, 100, {{10, 10, 60, 30}}},
      {0, 0, {}},
  };
  for (const auto& c : cases) {
    Window window({0, 0, 100, 50});
    {
      WindowPaint paint(window);
      for (int y = 0; y < 50; ++y) {
        for (int x = 0; x < 100; ++x) {
          // Every pixel gets its own coordinates as green and blue, so after scrolling its colour
          // tells where it came from.
          paint.context().graphics()->fillRectangle(argb(255, 0, y, x),
                                                    RectF{1.0 * x, 1.0 * y, 1, 1});
        }
      }
    }
    window.scroll(c.dx, c.dy, area);
    const std::span<const Rect> invalid = window.invalidRegion().rectangles();
    EXPECT_EQ(std::vector<Rect>(invalid.begin(), invalid.end()), c.uncovered);
    for (int y = 0; y < 50; ++y) {
      for (int x = 0; x < 100; ++x) {
        if (window.invalidRegion().contains({x, y})) continue;
        const bool moved = area.contains({x, y});
        ASSERT_EQ(window.pixels().pixel(x, y),
                  argb(255, 0, moved ? y - c.dy : y, moved ? x - c.dx : x));
      }
    }
  }

  // What was invalid moves along, up to the edge.
  Window window({0, 0, 100, 50});
  // Painting once clears the initial invalid region. The braces matter: with parentheses this line
  // would declare a variable named window.
  WindowPaint{window};
  window.invalidate({0, 0, 20, 20}, false);
  window.scroll(0, -5, area);
  // Outside the area the old region stays: the strip above 10 and the part left of 10. Inside, the
  // square from 10 to 20 moves up by 5 and is cut at the area's edge, which leaves 10 to 15. Rows
  // 35 to 40 are newly uncovered.
  Region expected(Rect{0, 0, 20, 10});
  expected.combine(Rect{0, 10, 10, 10}, Combine::unite);
  expected.combine(Rect{10, 10, 10, 5}, Combine::unite);
  expected.combine(Rect{10, 35, 60, 5}, Combine::unite);
  EXPECT_EQ(window.invalidRegion(), expected);
}

}  // namespace
}  // namespace platform
