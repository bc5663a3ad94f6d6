/*
 * Chooses from combo boxes, a spin edit and a long list on two tabs, with the mouse and with keys.
 * OrderDialog binds its controls directly to its public fields, which the tests read after run()
 * has played the queued steps. Positions are passed as functions, because popups and controls have
 * their places only while the dialog is open.
 */
#include <gtest/gtest.h>

#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/dialog.h"
#include "platform/ui/controls/spin_edit.h"
#include "platform/ui/controls/tabs.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"

namespace controls {
namespace {

using support::middleOf;
using support::Script;

class OrderDialog : public Dialog {
 public:
  explicit OrderDialog(Desktop& desktop) : Dialog(desktop, u"Order") {}

  int wood = 20, part = -1, count = 8;
  Text finish;

 private:
  Layout content() override {
    // Exactly one digit is stored; the comma then gives back an empty Refusal, which means
    // accepted.
    const TypedValue typedCount{[this] { return digitsOf(count); },
                                [this](const Text& typed) {
                                  if (typed.size() != 1 || typed[0] < u'0' || typed[0] > u'9')
                                    return Refusal(u"One digit");
                                  return count = typed[0] - u'0', Refusal();
                                }};
    // Returns false and leaves the count alone where a step would leave 0 to 9.
    const auto step = [this](int by) {
      return count + by >= 0 && count + by <= 9 && (count += by, true);
    };
    const Entries parts{[] { return 10'000; },
                        [](int index) { return u"Piece " + digitsOf(index); }};
    return tabs(
        {{u"Material",
          form({{u"Finish:", editableCombo(anyText(value(finish)), Entries::of({u"Oil", u"Wax"}))},
                {u"Count:", std::make_shared<SpinEdit>(typedCount, step)},
                {u"Wood:",
                 combo<int>(value(wood),
                            {{u"Ash", 10}, {u"Beech", 20}, {u"Birch", 30}, {u"Oak", 40}})}})},
         {u"Pieces", form({{u"Piece:", list(parts, value(part), 5)}})}});
  }
};

struct Lists : testing::Test {
  Desktop desktop;
  OrderDialog dialog{desktop};
  Script user{desktop};

  // Window 0 is the dialog and window 1 its popup; at() throws if none is open.
  Rect popup() const { return desktop.windows().at(1)->bounds(); }
  std::function<Point()> popupRow(int row) const {
    return [=, this] { return Point{popup().x + 10, popup().y + 12 + 24 * row}; };
  }
};

TEST_F(Lists, AreChosenFromWithTheMouse) {
  user.click(u"Wood:")
      .look([&] { support::writeGalleryPicture(dialog, "order"); })
      .clickAt(popupRow(3));
  user.click(u"Wood:").click(u"Wood:").look([&] { EXPECT_EQ(desktop.windows().size(), 1u); });
  user.click(u"Wood:").click(u"Pieces").look([&] { support::expectTidy(dialog); });
  const auto inList = [&](int fromRight, int y) {
    return [=, this] {
      const Rect list = user.find(u"Piece:").boundsOnDesktop();
      return Point{list.right() - fromRight, list.y + y};
    };
  };
  // Grips the scroll bar 6 pixels inside the right edge and pulls it far past its end. The list
  // then shows its last five rows, and a click at 110 hits the fifth, piece 9999.
  user.drag(inList(6, 10), {0, 500}).clickAt(inList(40, 110));
  user.look([&] { support::writeGalleryPicture(dialog, "order_pieces"); }).click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.wood, 40);
  EXPECT_EQ(dialog.part, 9999);
}

TEST_F(Lists, AreChosenFromWithKeys) {
  user.key(Key::down, {.alt = true}).type(u"w").key(Key::tab);  // it begins on the page
  // The first Up takes the count from 8 to 9, the second is turned down by the step function.
  user.key(Key::up).key(Key::up).key(Key::tab);
  user.key(Key::f4).key(Key::end).key(Key::escape).look([&] { EXPECT_EQ(dialog.wood, 20); });
  user.type(u"b").key(Key::tab, {.control = true}).key(Key::pageUp, {.control = true});
  user.key(Key::pageDown, {.control = true});
  user.key(Key::tab).key(Key::down).key(Key::pageDown).key(Key::enter);
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.wood, 30);
  EXPECT_EQ(dialog.finish, u"Wax");
  EXPECT_EQ(dialog.count, 9);
  EXPECT_EQ(dialog.part, 5);
}

TEST_F(Lists, FindWhatIsTypedLetterByLetter) {
  const Entries entries = Entries::of({u"Code", u"Done", u"Duration", u"End", u"Name"});
  const struct {
    const char* typed;  // with a pause at each blank
    int from, found;
  } cases[] = {{"d", -1, 1},   {"d", 1, 2},   {"dd", 0, 2},  {"dur", 0, 2}, {"n", 3, 4},
               {"done", 2, 1}, {"dx", 0, -1}, {"dxe", 0, 3}, {"do n", 0, 4}};
  for (const auto& c : cases) {
    TypedStart start;
    TypedStart::Clock::time_point now;
    std::optional<int> at = c.from;
    for (const char letter : std::string(c.typed)) {
      now += letter == ' ' ? 2 * TypedStart::kPause : TypedStart::kPause / 2;
      // A failed search gives no position, and the next letter begins anew: in "dxe" the x finds
      // nothing and e leads to "End". A repeated letter goes on to the next match, so "dd" from 0
      // passes "Done" and stops at "Duration".
      if (letter != ' ') at = start.add(Text{char16_t(letter)}, entries, at.value_or(-1), now);
    }
    EXPECT_EQ(at.value_or(-1), c.found) << c.typed << " from " << c.from;
  }
}

TEST_F(Lists, ARefusalTurnsBackToItsPage) {
  user.type(u"Count:", u"12")
      .key(Key::down)
      .click(u"Pieces")
      .click(u"OK")
      .expectMessage(u"One digit");
  // Typing reaches the Count field without a click, so the refusal has brought back both page and
  // focus. The 3 replaces the refused "12", and Down makes it 2.
  user.type(u"3").key(Key::down).key(Key::enter);
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.count, 2);
}

// The picture is as large as the dialog where that is larger than the desktop.
TEST_F(Lists, OpenUpwardsAtTheLowerEdge) {
  desktop.size.height = 60;
  user.click(u"Wood:")
      .look([&] { EXPECT_EQ(popup().bottom(), user.find(u"Wood:").boundsOnDesktop().y); })
      .leave();
  EXPECT_FALSE(dialog.run());
  EXPECT_TRUE(desktop.windows().empty());
}

}  // namespace
}  // namespace controls
