/*
 * Tests the built-in symbols through the calls that KlSymbolPainter makes on a recording painter.
 * The tests go through the valid numbers, the symbols that ask to stay readable, the scaling to
 * the requested size, and the point by which a symbol is placed. The fixture keeps one canvas and
 * one painter, and drawn returns the text of a single symbol in a square of the given size.
 */
#include "canvas/symbols/symbol_painter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "canvas/plain_canvas.h"
#include "canvas/recording_painter.h"

namespace canvas {
namespace {

class SymbolPainterTest : public testing::Test {
 protected:
  std::string drawn(std::int32_t id, PointWd at, std::int32_t size) {
    KlSymbolPainter::drawSymbol(painter_, id, at, {size, size});
    return painter_.taken();
  }

  foundation::Local<PlainCanvas> canvas_;
  foundation::Local<RecordingPainter> painter_{&canvas_};
};

TEST_F(SymbolPainterTest, KnowsItsSymbols) {
  // Both ends of a range are valid numbers.
  const struct {
    std::int32_t first;
    std::int32_t last;
  } ranges[] = {{0, 10},          {32, 42},         {101000, 101010},
                {101032, 101042}, {102000, 102099}, {103001, 103038}};
  const auto isListed = [&](std::int32_t id) {
    return std::ranges::any_of(ranges,
                               [id](const auto& r) { return r.first <= id && id <= r.last; });
  };
  // The loop starts below 0 and ends beyond the last range, so it also meets the gaps between the
  // ranges. ASSERT stops at the first wrong number instead of reporting thousands.
  for (std::int32_t id = -1100; id < 105000; ++id) {
    ASSERT_EQ(KlSymbolPainter::isValidSymbol(id), isListed(id)) << id;
    // 0, 101000 and 102019 are valid and yet draw nothing; numbers outside the ranges draw nothing
    // either.
    const bool isEmpty = !isListed(id) || id == 0 || id == 101000 || id == 102019;
    ASSERT_EQ(drawn(id, {}, 98).empty(), isEmpty) << id;
  }
}

TEST_F(SymbolPainterTest, TurnsDigitsBackOnAMirroredCanvas) {
  struct TurningPainter : RecordingPainter {
    using RecordingPainter::RecordingPainter;
    // Notes the area and still calls draw, since the symbol leaves the drawing of this content to
    // the painter.
    void drawReadable(const RectDv& area, const std::function<void()>& draw) override {
      turned = area;
      draw();
    }
    std::optional<RectDv> turned;
  };
  const std::pair<std::int32_t, bool> cases[] = {
      {102001, true}, {102024, true}, {102054, true}, {102044, false}, {102068, false}};
  for (const auto& [id, isTurned] : cases) {
    // A new painter for each number, so that turned starts without a value.
    foundation::Local<TurningPainter> painter(&canvas_);
    KlSymbolPainter::drawSymbol(painter, id, {100, 100}, {98, 98});
    // The area is the whole square of the symbol: 100 - 49 = 51 to 100 + 49 = 149.
    EXPECT_EQ(painter.turned, isTurned ? std::optional(RectDv{51, 51, 149, 149}) : std::nullopt)
        << id;
  }
}

TEST_F(SymbolPainterTest, FitsTheGridIntoTheSize) {
  // The position is the centre here: a size of 980 reaches 490 to each side, from 510 to 1490.
  EXPECT_EQ(drawn(103008, {1000, 1000}, 980),
            "polygon 510,510 1490,510 1490,1490 510,1490 510,510\n");
  EXPECT_EQ(drawn(103002, {1000, 1000}, 98), "line 1000,951 1000,1049\nline 951,1000 1049,1000\n");
}

TEST_F(SymbolPainterTest, PointingSymbolsStandOnTheirTip) {
  const std::string chevron = "line 51,51 100,100\nline 100,100 51,149\n";
  // Symbol 3 has its tip at the given position and lies to the left of it. 101003 is placed by its
  // centre, so it needs x 51 to get its tip to 51 + 49 = 100.
  EXPECT_EQ(drawn(3, {100, 100}, 98), chevron);
  EXPECT_EQ(drawn(101003, {51, 100}, 98), chevron) << "without the tip, by the centre";
  const struct {
    std::int32_t id;
    PointWd offset;
  } cases[] = {{5, {-50, 0}}, {38, {50, 0}}, {4, {0, 0}}, {101005, {0, 0}}};
  for (const auto& c : cases) EXPECT_EQ(KlSymbolPainter::getSymbolOffset(c.id), c.offset) << c.id;
}

}  // namespace
}  // namespace canvas
