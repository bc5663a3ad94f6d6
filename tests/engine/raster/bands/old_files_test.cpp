#include <gtest/gtest.h>

#include <deque>

#include "engine/raster/bands/graph_band.h"
#include "support/old_file.h"

namespace engine {
namespace {

using support::OldFile;

TEST(OldBands, HoldTheFieldsOfTheirDate) {
  constexpr auto date = Archive::encodeVersionDate;
  const struct {
    int32_t date;
    std::deque<int32_t> numbers;  // behind the start, the end and six more that all files have
    int32_t margin;
    MarkType mark;
    SeparatorKind separators;
    int color;
  } cases[] = {
      {date(1, 1, 1993), {1, 6, 300, 0}, 0, MarkType::none, SeparatorKind::none, 0},
      {date(8, 10, 1993), {0, 1, 6, 300, 0, 1, 2}, 0, MarkType::frame, SeparatorKind::both, 0},
      {date(9, 10, 1993),
       {0, 1, 6, 300, 0, 4, 31, 5},
       0,
       MarkType::none,
       SeparatorKind::atStart,
       5},
      {date(24, 11, 1994),
       {0, 50, 50, 1, 0, 4, 1, 6, 300, 0, 2, 32, 7},
       50,
       MarkType::inverted,
       SeparatorKind::atEnd,
       7},
      {date(28, 4, 2003),
       {0, 50, 50, 2, 3, 100001, 0, 1, 6, 300, 0, 0},
       50,
       MarkType::counted,
       SeparatorKind::both,
       3},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.date);
    OldFile file(c.date, c.numbers);
    file.numbers.insert(file.numbers.begin(), {100, 500, 1, 2, 0, 1, 400, 1});
    Local<YcGraphObjBand> band;
    band.readFrom(file);
    EXPECT_TRUE(file.numbers.empty());
    EXPECT_EQ(band.getOrientation(), Axis::column);
    EXPECT_EQ(band.getCenter(), 300);
    EXPECT_EQ(band.getHalfWidths().sum(), 400 - 2 * c.margin);
    EXPECT_EQ(band.getMarkType(), c.mark);
    EXPECT_EQ(band.look.separators, c.separators);
    EXPECT_EQ(band.getBackgroundColor(), c.color);
    EXPECT_EQ(band.getTrackOffset(), YcGraphObjBand::noTrackOffset);
  }
}

}  // namespace
}  // namespace engine
