/*
 * Tests symbols composed of points, a built-in symbol and child symbols, by drawing them on a
 * recording painter. A point is a code of column * 100 + row, and a separator closes a figure. The
 * fixture draws at (1000, 1000) with a size of 98, so that a step on the grid is one unit: 101
 * lands on (1000, 1000) and 9901 on (1098, 1000). Further tests cover the reference point, the
 * refused codes, the limit on points and the archives.
 */
#include "canvas/symbols/user_symbol.h"

#include <gtest/gtest.h>

#include "canvas/canvas_classes.h"
#include "canvas/plain_canvas.h"
#include "canvas/recording_painter.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"

namespace canvas {
namespace {

using foundation::errorOf;
using foundation::Local;
using foundation::Ref;

class UserSymbolTest : public testing::Test {
 protected:
  // A 0 in the list stands for a separator, because it is no valid point. Both calls report
  // success with 0.
  static void add(KlUserSymbol& symbol, std::initializer_list<std::int32_t> codes) {
    for (const std::int32_t code : codes) {
      EXPECT_EQ(code == 0 ? symbol.addSeparator() : symbol.addPoint(code), 0) << code;
    }
  }
  std::string drawn(KlUserSymbol& symbol) {
    symbol.drawYourself(nullptr, nullptr, painter_, {1000, 1000}, {98, 98});
    return painter_.taken();
  }

  Local<PlainCanvas> canvas_;
  Local<RecordingPainter> painter_{&canvas_};
  Local<KlUserSymbol> symbol_;
};

TEST_F(UserSymbolTest, DrawsClosedAndOpenFigures) {
  // A separator makes the points before it a polygon that returns to its first point; points
  // without one become an open line. A negative code starts a new figure at that point: 5050,
  // 5060, -7070, 7080 gives two lines. A lone point draws nothing in an open figure but stays a
  // polygon of one point when closed, and a separator with no points before it adds nothing.
  const struct {
    const char* what;
    std::initializer_list<std::int32_t> codes;
    const char* drawn;
  } cases[] = {
      {"closed", {101, 9901, 9999, 0}, "polygon 1000,1000 1098,1000 1098,1098 1000,1000\n"},
      {"two open ones",
       {5050, 5060, -7070, 7080},
       "line 1049,1049 1049,1059\nline 1069,1069 1069,1079\n"},
      {"an open one behind a closed one",
       {101, 202, 0, -303, 404},
       "polygon 1000,1000 1001,1001 1000,1000\nline 1002,1002 1003,1003\n"},
      {"a point without a line", {101, -202, 303}, "line 1001,1001 1002,1002\n"},
      {"nothing between two ends", {0, 101, 0, 0}, "polygon 1000,1000\n"},
  };
  for (const auto& c : cases) {
    Local<KlUserSymbol> symbol;
    add(symbol, c.codes);
    EXPECT_EQ(drawn(symbol), c.drawn) << c.what;
    // The second drawing shows that the first one left the symbol unchanged.
    EXPECT_EQ(drawn(symbol), c.drawn) << c.what << ", once more";
  }
}

TEST_F(UserSymbolTest, StandsOnOthersAndSharesItsReferencePoint) {
  EXPECT_EQ(symbol_.setSymbolNumber(-103006), 0);
  // 5 is refused with 8 and -103006 stays: it draws the first line of the expected text below.
  EXPECT_EQ(symbol_.setSymbolNumber(5), 8) << "a built-in symbol stays";
  add(symbol_, {101, 199});
  const Ref<KlUserSymbol> child = new KlUserSymbol;
  add(*child, {9901, 9999});
  symbol_.addChildSymbol(child.get());
  // The symbol becomes a child of itself and of its own child. Drawing still has to end and to
  // show each symbol once, which the three lines below confirm.
  symbol_.addChildSymbol(&symbol_);
  child->addChildSymbol(&symbol_);
  // getFirstChild starts the walk and getNextChild continues it, so the order of these calls
  // matters.
  EXPECT_EQ(symbol_.getFirstChild(), child.get());
  EXPECT_EQ(symbol_.getNextChild(), &symbol_);
  EXPECT_EQ(symbol_.getNextChild(), nullptr);

  // The sign makes no difference to the place: 150 is column 1, row 50. Against the default 5050
  // this moves the symbol by 50 - 1 = 49 columns and no rows.
  EXPECT_EQ(symbol_.setReferencePoint(-150), 0);
  EXPECT_EQ(symbol_.getReferenceOffset(), (PointWd{49, 0}));
  // The built-in symbol comes first, then the child, then the symbol's own points. The child moves
  // along with its parent, from x 1098 to 1147, although its own reference point stays 5050.
  EXPECT_EQ(drawn(symbol_),
            "line 1049,1049 1147,1049\n"
            "line 1147,1000 1147,1098\n"
            "line 1049,1000 1049,1098\n");
  EXPECT_EQ(child->getReferencePoint(), 5050);
}

TEST_F(UserSymbolTest, RefusesPointsOffTheGridAndBeyondTheLast) {
  // Columns and rows go from 1 to 99: 100 would be row 0 of column 1, and 10000 column 100.
  for (const std::int32_t code : {0, 100, 10000, -10000}) {
    EXPECT_EQ(symbol_.addPoint(code), 456) << code;
    EXPECT_EQ(symbol_.setReferencePoint(code), 456) << code;
  }
  for (int i = 0; i < 100; ++i) EXPECT_EQ(symbol_.addPoint(101), 0);
  // The symbol holds 100 points, and once it is full a separator is refused as well.
  EXPECT_EQ(symbol_.addPoint(101), 1031);
  EXPECT_EQ(symbol_.addSeparator(), 1031);
}

TEST_F(UserSymbolTest, ComesBackFromArchives) {
  foundation::ClassFactory factory;
  registerFoundationClasses(factory);
  registerCanvasClasses(factory);
  const auto load = [&](const std::string& data, const std::string& date) {
    return foundation::loadText<KlUserSymbol>(data, date, factory);
  };

  add(symbol_, {101, 9901, 9999, 0});
  symbol_.setSymbolNumber(-103002);
  symbol_.setReferencePoint(150);
  const Ref<KlUserSymbol> child = new KlUserSymbol;
  add(*child, {101, 199});
  symbol_.addChildSymbol(child.get());
  for (const auto form : {foundation::ArchiveForm::text, foundation::ArchiveForm::binary}) {
    const Ref<KlUserSymbol> loaded =
        roundTrip<KlUserSymbol>(&symbol_, form, foundation::defaultSystem(), factory);
    // Comparing the drawings covers the points, the built-in number, the reference point and the
    // child at once.
    EXPECT_EQ(drawn(*loaded), drawn(symbol_));
    EXPECT_EQ(loaded->getSystem(), foundation::defaultSystem());
  }

  // Before 14.3.1996 the reference point and the last point of the grid stood in the symbol itself.
  const Ref<KlUserSymbol> old =
      load("#4002.1,[2]7,2,101,199,150,9950,0,0,0,#6.2,[2]0,", "13.03.1996");
  EXPECT_EQ(old->getReferencePoint(), 150);
  // 9950 in the text is the last point of this symbol's grid, so row 51 is refused here although
  // 9951 is a valid code by default.
  EXPECT_EQ(old->addPoint(9951), 456);

  // The first 101 is the count and the loop appends as many points, one more than a symbol may
  // hold.
  std::string full = "101,";
  for (int i = 0; i < 101; ++i) full += "101,";
  const std::string rest = "#1022.2,[2]0,0,0,#6.3,[2]";
  const std::string date = "08.09.2015";
  EXPECT_EQ(errorOf([&] { load("#4002.1,[2]" + full + rest + "101,9999,5050,2,0,", date); }), 1053);
  EXPECT_EQ(errorOf([&] { load("#4002.1,[2]0," + rest + "101,9999,5050,4,0,", date); }), 1053);
  // The same text as before with 2 in place of 4 loads without an error, so the refusal above is
  // due to that value alone.
  EXPECT_EQ(errorOf([&] { load("#4002.1,[2]0," + rest + "101,9999,5050,2,0,", date); }), 0);
}

}  // namespace
}  // namespace canvas
