/*
 * Checks port symbols by the calls they make on a painter, not by pixels. In the first test a
 * RecordingPainter turns the calls into text, which is compared with the expected lines, together
 * with the bounding box of the symbol. The second test replaces one painter method to catch the
 * connection dot and then looks at the attributes the painter is left with.
 */
#include "canvas/symbols/port_symbol.h"

#include <gtest/gtest.h>

#include "canvas/plain_canvas.h"
#include "canvas/recording_painter.h"

namespace canvas {
namespace {

// The options take the lowest five bits of the code and the type stands above them: type 3 with
// 0x10 gives 112, and type -1 with 0x1F gives -1.
constexpr KlPortSymbol symbol(std::int32_t type, std::int32_t options, std::int32_t orientation) {
  return {.code = type * 32 + options, .position = {1000, 1000}, .orientation = orientation};
}

TEST(PortSymbol, DrawsWhatItsCodeSays) {
  // The orientation is the side of the port on which the symbol lies: toRight takes x from 1000 to
  // 1160, toLeft from 700 to 1000. Type 0 still draws the bars its options ask for, while the
  // unknown types draw nothing even with all options set, and their box shrinks to the position of
  // the port.
  const struct {
    const char* what;
    KlPortSymbol symbol;
    RectWd box;
    const char* drawn;
  } cases[] = {
      {"two arrowheads",
       symbol(1, 0x01, KlPortSymbol::up),
       {850, 550, 1150, 1000},
       "line 850,700 1000,1000\nline 1000,1000 1150,700\n"
       "line 850,550 1000,850\nline 1000,850 1150,550\n"},
      {"filled triangle",
       symbol(4, 0x08, KlPortSymbol::toRight),
       {1000, 920, 1160, 1080},
       "polygon 1160,920 1000,1000 1160,1080 1160,920 1160,920\n"},
      {"half circle and a filled one further out",
       symbol(3, 0x10, KlPortSymbol::down),
       {850, 1000, 1150, 1300},
       "line 850,1000 880,1080\nline 880,1080 920,1120\nline 920,1120 1000,1150\n"
       "line 1000,1150 1080,1120\nline 1080,1120 1120,1080\nline 1120,1080 1150,1000\n"
       "polygon 850,1150 880,1230 920,1270 1000,1300 1080,1270 1120,1230 1150,1150 850,1150\n"},
      {"triangle whose bar has no length",
       symbol(5, 0x02, KlPortSymbol::down),
       {920, 1000, 1080, 1160},
       "line 920,1000 1000,1160\nline 1000,1160 1080,1000\nline 1080,1000 920,1000\n"
       "line 1000,1000 1000,1000\n"},
      {"bars alone",
       symbol(0, 0x06, KlPortSymbol::toLeft),
       {700, 850, 1000, 1150},
       "line 800,850 800,1150\nline 700,850 700,1150\n"},
      {"no symbol", symbol(0, 0, KlPortSymbol::up), {1000, 1000, 1000, 1000}, ""},
      {"unknown type", symbol(8, 0x1F, KlPortSymbol::up), {1000, 1000, 1000, 1000}, ""},
      {"type below 0", symbol(-1, 0x1F, KlPortSymbol::up), {1000, 1000, 1000, 1000}, ""},
  };
  foundation::Local<PlainCanvas> canvas;
  foundation::Local<RecordingPainter> painter(&canvas);
  for (const auto& c : cases) {
    c.symbol.draw(painter);
    // One painter serves all cases, so the text taken here must not contain calls of the case
    // before.
    EXPECT_EQ(painter.taken(), c.drawn) << c.what;
    EXPECT_EQ(c.symbol.getBoundingBox(), c.box) << c.what;
  }
}

// The dot stands beside the port, and the next thing is drawn as before.
TEST(PortSymbol, ShowsAConnection) {
  struct DotPainter : RecordingPainter {
    using RecordingPainter::RecordingPainter;
    void drawMarkingHandlesDv(const RectDv& rect, HandleFlag kind) override {
      dot = {rect.x1, rect.y1};
      // The color is read during the call, because the symbol puts the former fill attributes back
      // afterwards. Any other kind of handle leaves -1 and fails the test.
      color = kind == singleHandle ? getFillAttributes().color1 : -1;
    }
    PointDv dot;
    std::int32_t color = -1;
  };
  foundation::Local<PlainCanvas> canvas;
  foundation::Local<DotPainter> painter(&canvas);
  // Both sets are given explicitly, so that drawDot has to restore the caller's values.
  const KlLineAttributes line{3, LineType::dashed};
  const KlFillAttributes fill{2, 5, 6, 7};
  painter.setLineAttributes(line);
  painter.setFillAttributes(fill);
  symbol(1, 0, KlPortSymbol::toLeft).drawDot(painter, 3);
  // For toLeft the dot stands 5 to the left of the port at x 1000, on the same height.
  EXPECT_EQ(painter.dot, (PointDv{995, 1000}));
  EXPECT_EQ(painter.color, 3);
  EXPECT_EQ(painter.getLineAttributes(), line);
  EXPECT_EQ(painter.getFillAttributes(), fill);
}

}  // namespace
}  // namespace canvas
