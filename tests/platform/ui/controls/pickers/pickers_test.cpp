/*
 * Tries out the pickers for icons, cells, colours and fonts. Dialogs are driven by steps queued
 * before run(); the cell matrix is a popup without such a loop, so its tests send keys to it
 * directly or call play(). The Pickers fixture supplies desktop and script, and Matrix adds an
 * owner window and records what the popup reports.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "platform/graphics/device_context.h"
#include "platform/ui/controls/icons.h"
#include "platform/ui/controls/label.h"
#include "platform/ui/controls/pickers/cell_matrix.h"
#include "platform/ui/controls/pickers/color_dialog.h"
#include "platform/ui/controls/pickers/font_dialog.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"

namespace controls {
namespace {

using support::Script;

struct Pickers : testing::Test {
  Desktop desktop;
  Script user{desktop};

  // The dialog is captured by reference and has to live until the step is played.
  void lookAt(Dialog& dialog, const std::string& name) {
    user.look([&dialog, name] {
      support::expectTidy(dialog);
      support::writeGalleryPicture(dialog, name);
    });
  }
};

class IconDialog : public Dialog {
 public:
  explicit IconDialog(Desktop& desktop) : Dialog(desktop, u"Icons") {}

  bool moves = false;
  int changes = 0;

 private:
  Layout content() override {
    std::vector<Layout> all;
    for (int icon = 1; icon < kIconCount; ++icon) all.push_back(iconButton(Icon{icon}, u"", [] {}));
    return column(heading(u"All of them"), toolbar(all),
                  iconToggle(Icon::move, u"Move", value(moves)).onChange([this] { ++changes; }));
  }
};

TEST_F(Pickers, IconButtonsToggle) {
  IconDialog dialog(desktop);
  user.click(u"Move").key(Key::space).click(u"Move");
  lookAt(dialog, "icons");
  user.click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_TRUE(dialog.moves);
  EXPECT_EQ(dialog.changes, 3);
}

// Choosing stores the item and cancelling stores kNone, so an empty answer means that neither has
// happened.
struct Matrix : Pickers {
  TopWindow owner;
  CellMatrix matrix;
  std::optional<int> answer;

  Matrix() {
    desktop.open(owner);
    matrix.onChoose = [this](int item) { answer = item; };
    matrix.onCancel = [this] { answer = CellMatrix::kNone; };
  }
  void open(Cells cells, int current) {
    answer.reset();
    matrix.open(owner, {100, 100, 20, 20}, cells, current);
  }
  std::function<Point()> on(int item) {
    return [=, this] {
      const Rect all = matrix.boundsOnDesktop(), cell = matrix.rectOf(item);
      return Point{all.x + cell.x + 5, all.y + cell.y + 5};
    };
  }
};

TEST_F(Matrix, ArrowsGoRoundItsItems) {
  constexpr int kAbove = CellMatrix::kAbove, kBelow = CellMatrix::kBelow;
  const Cells seven{.count = 7}, more{.count = 11, .columns = 8, .below = u"More"};
  const Cells both{.count = 11, .columns = 8, .above = u"None", .below = u"More"};
  // Without a column count the seven cells stand in rows of two: Down leads from 1 to 3. In rows
  // of eight, Down from 9 in the last row reaches the line below, but from 5, with no cell beneath
  // it, goes round to the start: to 0, or to the line above the cells where there is one.
  const struct {
    const Cells& cells;
    int from;
    Key key;
    int to;
  } cases[] = {
      {seven, 0, Key::left, 6},        {seven, 6, Key::right, 0},
      {seven, 1, Key::down, 3},        {seven, 5, Key::down, 0},
      {seven, 1, Key::up, 6},          {seven, -1, Key::up, 6},
      {more, 9, Key::down, kBelow},    {more, 5, Key::down, 0},
      {more, 3, Key::up, kBelow},      {more, kBelow, Key::right, 0},
      {more, 10, Key::right, kBelow},  {more, kBelow, Key::up, 10},
      {both, 5, Key::down, kAbove},    {both, 3, Key::up, kAbove},
      {both, 0, Key::left, kAbove},    {both, kAbove, Key::right, 0},
      {both, kAbove, Key::up, kBelow}, {both, kBelow, Key::down, kAbove},
  };
  for (const auto& c : cases) {
    open(c.cells, c.from);
    matrix.keyDown({.key = c.key});
    matrix.keyDown({.key = Key::enter});
    EXPECT_EQ(answer, c.to) << "case " << &c - cases;
    EXPECT_FALSE(matrix.isOpen());
  }
}

TEST_F(Matrix, IsChosenFromWithTheMouseHoweverManyCellsItHas) {
  // 5000 cells in rows of eight make 625 rows, far more than fit. Item 3999 ends the row just
  // before that of 4000, so it can be clicked only if the popup has scrolled to the current item.
  open({.count = 5000, .columns = 8}, 4000);
  EXPECT_LT(matrix.bounds().height, 400);
  user.clickAt(on(3999)).play();
  EXPECT_EQ(answer, 3999);

  open({.count = 7}, 2);
  user.clickAt([] { return Point{900, 700}; }).play();
  EXPECT_EQ(answer, CellMatrix::kNone);

  open({}, 0);
  EXPECT_FALSE(matrix.isOpen());
}

TEST_F(Pickers, AColourIsMixedWithTheMouse) {
  ColorDialog dialog(desktop, 0x80808080);
  const auto in = [&](TextView name, int sixths) {
    return [=, this] {
      const Rect field = inset(user.find(name).boundsOnDesktop(), 3, 3);
      return Point{field.x + (field.width - 1) * sixths / 6, field.y + 5};
    };
  };
  // Half of the hue field is cyan. The drag ends far beyond the upper right corner of the shades
  // and has to stop there, at full strength. The mask ignores the low four bits of blue, which
  // depend on the pixel that was hit.
  user.clickAt(in(u"Hue", 3)).drag(in(u"Shade", 1), {900, -300}).click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.getColor() & 0xFFFFFFF0, 0xFF00FFF0) << "cyan, and opaque";
}

TEST_F(Pickers, AColourIsTypedAndItsTransparencyIsAByte) {
  ColorDialog dialog(desktop, 0xFF3E7CB1, ColorDialog::Transparency::offered);
  user.key(keyOf('T'), {.alt = true}).type(u"256").key(Key::enter).expectMessage(u"0 to 255");
  // The number typed is the alpha value itself: 128 becomes 0x80. Up then raises red from 0x3E to
  // 0x3F.
  user.type(u"Transparency:", u"128").key(keyOf('R'), {.alt = true}).key(Key::up);
  lookAt(dialog, "color_mixed");
  user.key(Key::enter);
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.getColor(), 0x803F7CB1);
}

TEST_F(Pickers, TheArrowsDarkenAColour) {
  ColorDialog dialog(desktop, 0xFFFF0000);
  // Eight steps take away a third of the brightness: 255 falls to 170, or 0xAA.
  for (int step = 0; step < 8; ++step) user.key(Key::down);
  user.key(Key::enter);
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.getColor(), 0xFFAA0000);
}

TEST_F(Pickers, AFontIsChosen) {
  FontDialog dialog(desktop,
                    {u"Uncommon", 10, FontChoice::kItalic | FontChoice::kStruckOut, 0xFF000000});
  user.type(u"a").type(u"Size:", u"20").click(u"Bold").key(keyOf('K'), {.alt = true});
  // The colour dialog opens inside the font dialog, so the first OK closes the inner one. Red 200
  // is 0xC8.
  user.click(u"Color ...").type(u"Red:", u"200").click(u"OK");
  lookAt(dialog, "font_chosen");
  user.click(u"OK");
  EXPECT_TRUE(dialog.run());
  const FontChoice& font = dialog.getFont();
  EXPECT_NE(font.family, u"Uncommon");
  EXPECT_EQ(font.style, FontChoice::kBold | FontChoice::kItalic);
  EXPECT_EQ(font.color, 0xFFC80000);
  // Size 20 gives 20 * 96 / 72 = 26.67, of which 26 remains.
  EXPECT_EQ(font.onScreen().size, 26);
}

}  // namespace
}  // namespace controls
