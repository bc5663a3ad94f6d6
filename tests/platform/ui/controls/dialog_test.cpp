/*
 * Plays scripted input into modal dialogs and checks what arrives in their data. A Script collects
 * its steps first; run() then opens the dialog and blocks while they are played, so tests write
 * down their input, and the look() callbacks that check things midway, ahead of that call.
 * NoteDialog is the usual subject: its controls work on a copy of a Note, and commit() writes the
 * copy back. Comparing the two afterwards tells what was touched from what was confirmed.
 */
#include "platform/ui/controls/dialog.h"

#include <gtest/gtest.h>

#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/label.h"
#include "platform/ui/controls/tabs.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"

namespace controls {
namespace {

using namespace std::chrono_literals;
using support::middleOf;
using support::Script;

struct Note {
  bool hasTitle = true;
  Text title = u"Plan";
  Text code = u"A1";
  Text text = u"One\nTwo and three";
  int side = 7;  // which no radio button offers
};

// Binds its controls to the public copy, so the caller's note stays as it was until commit(). That
// note has to outlive the dialog, which keeps a reference to it. In the constructor the parameter
// hides the member of the same name.
class NoteDialog : public Dialog {
 public:
  NoteDialog(Desktop& desktop, Note& note)
      : Dialog(desktop, u"Edit Note"), original_(note), note(note) {}

 private:
  Layout content() override {
    // Gives back a Refusal with a message, or an empty one once the text is stored. The size
    // counts UTF-16 units: "A1" and a single emoji both pass as two, while "ABC" is refused.
    const auto takeCode = [this](const Text& typed) {
      if (typed.size() != 2) return Refusal(u"A code has two characters.");
      return note.code = typed, Refusal();
    };
    return column(
        check(u"With &title", value(note.hasTitle)).toolTip(u"Above the text"),
        row(edit(value(note.title), {.longest = 6}).grow().toolTip(u"Title"),
            button(u"More ...", [this] { more(); }))
            .enabledIf([this] { return note.hasTitle; }),
        row(group(u"Content",
                  form({{u"&Code:", edit(TypedValue{[this] { return note.code; }, takeCode})},
                        {u"Text:", edit(value(note.text), {.lines = 3})}})),
            group(u"Side",
                  radios<int>(value(note.side), {{u"Left", 1}, {u"Middle", 2}, {u"Right", 3}}))),
        label(u"It has no title.").shownIf([this] { return !note.hasTitle; }));
  }
  bool commit() override { return original_ = note, true; }

  Note& original_;

 public:
  Note note;
  // Looked up when the button is pressed, so a test may set it after construction, but before any
  // press: calling an empty std::function throws.
  std::function<void()> more;
};

// The dialog takes references to the two members above it, so it has to stay last: members are
// built in this order.
struct Dialogs : testing::Test {
  Desktop desktop;
  Note note;
  NoteDialog dialog{desktop, note};
};

TEST_F(Dialogs, CancelAtOnceWithoutASource) {
  EXPECT_FALSE(dialog.run());
  EXPECT_FALSE(askYesOrNo(desktop, u"Sure?"));
}

TEST_F(Dialogs, AreTidyInEveryFontAndDirection) {
  for (const auto& [name, fontSize, mirrored] : {std::tuple{"note", 13.0, false},
                                                 {"note_large", 19.5, false},
                                                 {"note_mirrored", 13.0, true}}) {
    desktop.theme = Theme(u"Arial", fontSize);
    NoteDialog one(desktop, note);
    one.rightToLeft = mirrored;
    Script user(desktop);
    user.click(u"Middle").look([&, name = name] { support::writeGalleryPicture(one, name); });
    user.click(u"With title").look([&] { support::expectTidy(one); }).key(Key::escape);
    EXPECT_FALSE(one.run());
  }
}

TEST_F(Dialogs, WriteOnlyWhatWasTouchedAndConfirmed) {
  Script user(desktop);
  user.type(u"Title", u"Workshop").click(u"Cancel");
  EXPECT_FALSE(dialog.run());
  EXPECT_EQ(dialog.note.title, u"Plan");

  // The field takes six characters at most, so "Workshop" ends as "Worksh". The side 7 matches no
  // radio button and none is picked, so it has to survive the commit unchanged.
  NoteDialog again(desktop, note);
  user.type(u"Title", u"Workshop").key(Key::enter);
  EXPECT_TRUE(again.run());
  EXPECT_EQ(note.title, u"Worksh");
  EXPECT_EQ(note.side, 7);
}

TEST_F(Dialogs, KeepARefusedTextAndStayOpen) {
  Script user(desktop);
  user.type(u"Code:", u"ABC").click(u"Right").click(u"OK").expectMessage(u"two characters");
  // The refused OK has committed nothing, hence still 7 outside. End and Backspace reach the Code
  // field without a click, so the focus must have returned there; they turn "ABC" into "AB", which
  // passes.
  user.look([&] { EXPECT_EQ(note.side, 7); }).key(Key::end).key(Key::backspace).click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(note.code, u"AB");
  EXPECT_EQ(note.side, 3);
}

TEST_F(Dialogs, DoNotWaitForARefusedTextThatIsHidden) {
  Script user(desktop);
  user.type(u"Code:", u"ABC").look([&] {
    user.find(u"Content").shownIf = [this] { return dialog.note.hasTitle; };
  });
  // Clearing the check box hides the group that holds the refused "ABC". OK then closes the
  // dialog, and the code keeps its old value.
  user.click(u"With title").click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(note.code, u"A1");
}

TEST_F(Dialogs, WorkWithKeysAlone) {
  Script user(desktop);
  user.key(Key::space).key(Key::tab).type(u"B2");  // over the row that is now disabled
  user.key(Key::tab).key(Key::up).key(Key::end).key(Key::enter).type(u"Half");
  // Up from a side that no button offers picks the last one, 3. Alt+T sets the check box again,
  // and Enter, which broke a line in the text field, confirms here.
  user.key(Key::tab).key(Key::up).key(keyOf('T'), {.alt = true}).key(Key::enter);
  EXPECT_TRUE(dialog.run());
  EXPECT_TRUE(note.hasTitle);
  EXPECT_EQ(note.code, u"B2");
  EXPECT_EQ(note.text, u"One\nHalf\nTwo and three");
  EXPECT_EQ(note.side, 3);
}

TEST_F(Dialogs, OnlyAButtonAtTheFootHandsTheFocusToOk) {
  struct Steps : Dialog {
    explicit Steps(Desktop& desktop) : Dialog(desktop, u"Steps") {}
    // Makes a button that disables itself when pressed. Both lambdas share the flag, initially
    // false, through a pointer that keeps it alive after the return.
    static Layout once(TextView caption) {
      const auto isPressed = std::make_shared<bool>();
      return button(caption, [=] { *isPressed = true; }).enabledIf([=] { return !*isPressed; });
    }
    Layout content() override {
      return row(button(u"First", [] {}), once(u"Last"));
    }
    std::vector<Layout> buttons() override {
      return {okButton(), once(u"Apply"), button(u"Help", [] {})};
    }
  } steps(desktop);
  Script user(desktop);
  const auto focus = [&] { return plainCaption(desktop.getFocus()->caption); };
  // A focused button that becomes disabled has to pass the focus on: from the content to another
  // control there, from the foot to OK.
  user.click(u"Last").look([&] { EXPECT_EQ(focus(), u"First"); });
  user.click(u"Apply").look([&] { EXPECT_EQ(focus(), u"OK"); }).key(Key::enter);
  EXPECT_TRUE(steps.run());
}

TEST_F(Dialogs, GiveEachLetterToOneControl) {
  struct Clashing : Dialog {
    explicit Clashing(Desktop& desktop) : Dialog(desktop, u"Clashing") {}
    Layout content() override {
      const auto press = [] {};
      // A control whose letter is taken moves on to a free one. "&Save" keeps S, so "&Send now"
      // gets e, and "&S" has no other and goes without. "&Hide" finds h taken by the tab and gets
      // i; "&Hold" finds h and o taken and gets l; "Show" is left with w.
      return column(
          button(u"&Save", press), button(u"&Send now", press), button(u"&S", press),
          button(u"N", press),
          tabs({{u"S&hown", button(u"&Hide", press)}, {u"&Other", button(u"&Hold", press)}}),
          button(u"R&&D &safe", press), button(u"Show", press),
          group(u"Note", form({{u"First", edit(value(text))}}), edit(value(text))),
          group(u"Twins", edit(value(text))));
    }
    Text text;
  } clashing(desktop);
  Script user(desktop);
  std::vector<Text> captions;
  user.look([&] {
    for (const Control* const one : clashing.descendants()) {
      if (one->caption.find(u'&') != Text::npos) captions.push_back(one->caption);
    }
  });
  user.key(keyOf('T'), {.alt = true}).look([&] {
    EXPECT_EQ(desktop.getFocus()->caption, u"&Twins");
  });
  user.key(Key::escape);
  clashing.run();
  EXPECT_EQ(captions, (std::vector<Text>{u"&Save", u"S&end now", u"&N", u"S&hown", u"&Other",
                                         u"H&ide", u"Ho&ld", u"&R&&D safe", u"Sho&w", u"&First",
                                         u"&First", u"&Twins", u"&Twins"}))
      << "labels and their fields have one";
}

TEST_F(Dialogs, GoRoundAmongThoseThatShareALetter) {
  int pressed = 0;
  dialog.more = [&] { ++pressed; };
  Script user(desktop);
  user.look([&] { user.find(u"More ...").caption = u"More &titles"; });
  // A shared letter moves the focus without pressing: from the check box to the button, back, and
  // to the button again. Space then presses that button once.
  for (int time = 0; time < 3; ++time) user.key(keyOf('T'), {.alt = true});
  user.look([&] { EXPECT_EQ(pressed, 0); }).key(Key::space).key(Key::escape);
  EXPECT_FALSE(dialog.run());
  EXPECT_EQ(pressed, 1);
  EXPECT_TRUE(dialog.note.hasTitle);
}

TEST_F(Dialogs, EditsNeverSplitAPairAndShareTheClipboard) {
  Script user(desktop);
  // The field holds six UTF-16 units: a, a pair, b and another pair fill it. The line break adds
  // nothing here, and the third pair no longer fits and is left out whole.
  user.type(u"Title", u"a\U0001F600b\n\U0001F600\U0001F600");
  user.key(Key::left)
      .key(Key::left)
      .key(Key::left, {.shift = true})
      .key(keyOf('X'), {.control = true});
  user.click(u"Code:")
      .key(keyOf('A'), {.control = true})
      .key(keyOf('V'), {.control = true})
      .click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(note.title, u"ab\U0001F600");
  EXPECT_EQ(note.code, u"\U0001F600");
}

// A text that begins at the right edge, where the first letter is.
TEST_F(Dialogs, EditHebrewTextsFromTheRight) {
  note.title = u"אבגד";
  NoteDialog mirrored(desktop, note);
  mirrored.rightToLeft = true;
  Script user(desktop);
  user.clickAt([&] {
    const Rect field = user.find(u"Title").boundsOnDesktop();
    return Point{field.right() - 8, field.y + field.height / 2};
  });
  // Left goes forward in a text that runs from right to left: the caret passes the first letter,
  // and Backspace removes it.
  user.key(Key::left).key(Key::backspace).click(u"OK");
  EXPECT_TRUE(mirrored.run());
  EXPECT_EQ(note.title, u"בגד");
}

TEST_F(Dialogs, PastedLinesStayApartInOne) {
  desktop.clipboard = u"a\r\nb\r\n";
  Script user(desktop);
  user.click(u"Title").key(keyOf('A'), {.control = true}).key(keyOf('V'), {.control = true});
  user.click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(note.title, u"a b");
}

TEST_F(Dialogs, NestAndAllEndWithTheSource) {
  Script user(desktop);
  Point checkBox;
  int answers = 0;
  dialog.more = [&] { answers += askYesOrNo(desktop, u"Sure?"); };
  user.look([&] { checkBox = middleOf(user.find(u"With title")); }).click(u"More ...");
  user.clickAt([&] { return checkBox; }).expectMessage(u"Sure?", u"Yes");
  // Space presses "More ..." again, which has the focus back, so a second question opens over the
  // dialog. leave() ends the input, and both return false: the answers stay at 1.
  user.key(Key::space).look([&] { EXPECT_EQ(desktop.windows().size(), 2u); }).leave();
  EXPECT_FALSE(dialog.run());
  EXPECT_EQ(answers, 1);
  EXPECT_TRUE(dialog.note.hasTitle);
  EXPECT_TRUE(desktop.windows().empty() && !desktop.getFocus());
}

// Names and messages are as long as their authors like.
TEST_F(Dialogs, StayInSightWithEndlessTexts) {
  Text lines;
  for (int i = 0; i < 1000; ++i) lines += u"line\n";
  for (const Text& text : {Text(32'000, u'W'), lines}) {
    Script user(desktop);
    user.look([&] {
      const Rect place = desktop.windows().back()->bounds();
      EXPECT_LE(place.right(), desktop.size.width);
      EXPECT_LE(place.bottom(), desktop.size.height);
    });
    user.key(Key::escape);
    EXPECT_FALSE(askYesOrNo(desktop, text, text));
  }
}

TEST_F(Dialogs, ARowThatGoesOnBelowHasNoHoles) {
  struct Choice final : Dialog {
    using Dialog::Dialog;
    Layout content() override {
      const auto one = [](TextView caption) { return button(caption, [] {}); };
      // The space in front must leave no gap once the narrow desktop breaks the row: the first and
      // last buttons both begin at 0.
      return row(space(), one(u"North of it"), one(u"South of it"), one(u"East of it"),
                 one(u"West of it"));
    }
  };
  desktop.size = {320, 480};
  Choice choice(desktop, u"Side");
  Script user(desktop);
  user.look([&] {
    const auto placeOf = [&](TextView caption) { return user.find(caption).bounds(); };
    EXPECT_EQ(placeOf(u"North of it").x, 0);
    EXPECT_EQ(placeOf(u"West of it").x, 0);
    EXPECT_LT(placeOf(u"North of it").y, placeOf(u"West of it").y);
  });
  user.key(Key::escape);
  choice.run();
}

TEST_F(Dialogs, CloseOnAnException) {
  Script user(desktop);
  dialog.more = [] { throw std::length_error("too much"); };
  user.click(u"More ...");
  EXPECT_THROW(dialog.run(), std::length_error);
  EXPECT_TRUE(desktop.windows().empty() && !desktop.isModal());
}

TEST_F(Dialogs, ShowAToolTipAfterAPause) {
  Script user(desktop);
  user.key(Key::tab).wait(350ms).look([&] {
    EXPECT_EQ(desktop.getToolTip().value().text, u"Title") << "of what a key has led to";
  });
  user.hover(u"With title").wait(349ms).look([&] { EXPECT_FALSE(desktop.getToolTip()); });
  user.wait(1ms).look([&] { EXPECT_EQ(desktop.getToolTip().value().text, u"Above the text"); });
  user.click(u"With title").look([&] {
    EXPECT_FALSE(desktop.getToolTip() || dialog.note.hasTitle);
  });
  user.key(Key::escape);
  dialog.run();
}

TEST(Theme, CutsTextsToTheirWidth) {
  const TextStyle style{.font = platform::Font::make(u"Arial", 13)};
  const Text path = u"plans/😀😀😀😀😀😀.csv";
  const int whole = measureText(path, style.font).width;
  EXPECT_EQ(abbreviateToWidth(path, whole + 1, style), path);
  for (int width = whole / 2; width < whole; ++width) {
    const Text cut = abbreviateToWidth(path, width, style);
    EXPECT_LE(measureText(cut, style.font).width, width + 1);
    ASSERT_TRUE(cut.ends_with(u"..."));
    // The unit just before the three dots. A value from 0xD800 to 0xDBFF opens a surrogate pair,
    // so its other half would have been cut off.
    const char16_t last = cut[cut.size() - 4];
    EXPECT_FALSE(last >= 0xD800 && last < 0xDC00) << "half a character";
  }
}

}  // namespace
}  // namespace controls
