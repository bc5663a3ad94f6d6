#include "app/base/dialogs/dialog_exchange.h"

#include <gtest/gtest.h>

#include "app/base/configuration/global_data_holder.h"
#include "app/base/host_view_stub.h"
#include "app/base/texts/resource_text.h"

namespace app {
namespace {

using Texts = std::vector<Text>;

struct Edit : EditField {
  explicit Edit(TextView typed = {}) : text(typed) {}
  Text getText() const override { return text; }
  void setText(TextView t) override { text = t; }
  bool isEnabled() const override { return enabled; }
  Text text;
  bool enabled = true;
};

// Two entries differ only in case, for the exact search. Indexes aren't checked, so entries and
// checks must stay equally long.
struct CheckList : CheckListField {
  int getCount() const override { return static_cast<int>(entries.size()); }
  Text getEntry(int index) const override { return entries[index]; }
  int getSelected() const override { return selected; }
  int getCheck(int index) const override { return checks[index]; }
  void setCheck(int index, int check) override { checks[index] = check; }
  Texts entries{u"a", u"A", u"Bar"};
  std::vector<int> checks{0, 0, 2};
  int selected = -1;
};

class DialogExchange : public testing::Test {
 protected:
  DialogExchange() { holder_.setCurrentView(&view_); }

  // The order of these members matters: the holder is given the address of the view, and the scope
  // the messenger of the holder. Members are destroyed in reverse, so each outlives what was set
  // up with it.
  HostViewStub view_;
  KlBAGlobalDataHolder holder_;
  MessengerScope scope_{holder_.getMessenger()};
  KlBADDXErrorHandler reporter_;
};

TEST_F(DialogExchange, ExplainsWhatIsWrongWithADate) {
  // Ends the messages about syntax only; a wrong day, month or year is explained without it.
  const Text syntax = u"\n\nThe correct syntax is \"DD.MM.YY\".";
  const struct {
    TextView typed;
    Text message;
  } cases[] = {
      {u"31.02.24", u"Date/time \"31.02.24\" includes a wrong day."},
      {u"01.13.24", u"Date/time \"01.13.24\" includes a wrong month."},
      {u"01.02.60",
       u"Date/time \"01.02.60\" is too old.\nThe smallest possible year number is 1970."},
      {u"01.02", u"Syntax error in date/time \"01.02\".\n\nYear was not found." + syntax},
      {u"01.02.24 x",
       u"Syntax error in date/time \"01.02.24 x\".\n\nDate/time includes too many "
       u"parameters." +
           syntax},
      {u"01-02-24", u"Syntax error in date/time \"01-02-24\"." + syntax},
      {u"01.XYZ.24", u"The month abbreviation in date/time \"01.XYZ.24\" is wrong."},
  };
  // Messages are still kept for getLastMessage() but no longer reach the view, whose list of
  // errors must be empty at the end.
  reporter_.setShowsMessages(false);
  for (const auto& c : cases) {
    EXPECT_FALSE(KlBATool::validateDateText(c.typed, u"DD.MM.YY", &reporter_));
    EXPECT_EQ(reporter_.getLastMessage(), c.message);
  }
  // An empty text counts as valid, and the handler may be null.
  EXPECT_TRUE(KlBATool::validateDateText(u"", u"DD.MM.YY", &reporter_));
  EXPECT_TRUE(KlBATool::validateDateText(u"MAR05'24", u"", nullptr));
  EXPECT_EQ(view_.errors, Texts());
  EXPECT_EQ(reporter_.explain(DateError::componentTwice, u"1", u"DD"),
            u"\"1\" cannot be read because the date/time format (DD) is wrong.");
}

// The page supplies its own text for every message.
class OwnTexts : public KlBATextEntryHandler {
 public:
  using KlBATextEntryHandler::KlBATextEntryHandler;
  // Text 11383 alone has an entry here; other ids give -1.
  int getTextEntryIndex(int, int textId) const override { return textId == 11383 ? 1 : -1; }
};

TEST_F(DialogExchange, TakesTextsOfThePageAsTheyAre) {
  view_.supplied = u"%s%n%s";
  holder_.setTextEntryHandler(std::make_unique<OwnTexts>(&view_));
  holder_.getTextEntryHandler()->setEnableSupplyTextEventFlag(true);
  reporter_.setTextProvider(&holder_);
  // Only the first %s is replaced. The %n and the second %s must come out as plain characters, as
  // the supplied text isn't a printf format.
  EXPECT_EQ(reporter_.formatMessageWithText(11383, u"DD.MM.YY"), u"DD.MM.YY%n%s");
}

TEST_F(DialogExchange, AcceptedDatesAreWrittenNeatly) {
  Edit field(u"  5.3.24");
  Text value = u"before";
  DDX_Time(Exchange::save, field, value, u"DD.MM.YY", &reporter_);
  // The date is written anew by the format, with its zeros, into both the value and the field.
  EXPECT_EQ(value, u"05.03.24");
  EXPECT_EQ(field.text, u"05.03.24");
  field.text.clear();
  DDX_Time(Exchange::save, field, value, u"DD.MM.YY", &reporter_);
  // Saving an empty field leaves the value as it was.
  EXPECT_EQ(value, u"05.03.24");
  // Loading copies the value as it is and needs neither a format nor a handler.
  DDX_Time(Exchange::load, field, value, u"", nullptr);
  EXPECT_EQ(field.text, u"05.03.24");
}

TEST_F(DialogExchange, RefusedDatesStopTheExchange) {
  Edit field(u"31.02.24");
  Text value = u"before";
  Text noted;
  // A callback receives the message in place of the view. The next two calls have none, so their
  // errors reach the view: first the same message, then, for want of a handler, one about a
  // resource.
  EXPECT_THROW(DDX_Time(Exchange::save, field, value, u"DD.MM.YY", &reporter_,
                        [&noted](TextView message) { noted = message; }),
               ExchangeFailure);
  EXPECT_EQ(noted, u"Date/time \"31.02.24\" includes a wrong day.");
  EXPECT_EQ(view_.errors, Texts());
  EXPECT_THROW(DDX_Time(Exchange::save, field, value, u"DD.MM.YY", &reporter_), ExchangeFailure);
  EXPECT_THROW(DDX_Time(Exchange::save, field, value, u"DD.MM.YY", nullptr), ExchangeFailure);
  ASSERT_EQ(view_.errors.size(), 2u);
  EXPECT_EQ(view_.errors[0], noted);
  EXPECT_TRUE(view_.errors[1].starts_with(u"Resource ID not found."));
  EXPECT_EQ(value, u"before");
}

TEST_F(DialogExchange, SpinButtonsDecideAboutNumbers) {
  struct Spin : SpinField {
    // Alters the text before it decides, so a refused text has been changed as well; the field
    // must still hold "x" at the end.
    bool setSpinPosViaFormattedText(Text& text, KlBADDXErrorHandler*) override {
      text += u" mm";
      return text != u"x mm";
    }
  } spin;
  Edit field(u"5");
  Text value;
  DDX_SPIN(Exchange::save, field, &spin, value, &reporter_);
  EXPECT_EQ(value, u"5 mm");
  EXPECT_EQ(field.text, u"5 mm");
  field.text = u"x";
  EXPECT_THROW(DDX_SPIN(Exchange::save, field, &spin, value, &reporter_), ExchangeFailure);
  EXPECT_THROW(DDX_SPIN(Exchange::save, field, nullptr, value, &reporter_), ExchangeFailure);
  // A disabled field is passed over in both directions, so even the missing spin button, refused
  // just above, does no harm.
  field.enabled = false;
  DDX_SPIN(Exchange::save, field, nullptr, value, &reporter_);
  DDX_SPIN(Exchange::load, field, nullptr, value, &reporter_);
  EXPECT_EQ(value, u"5 mm");
  EXPECT_EQ(field.text, u"x");
}

TEST_F(DialogExchange, ChecksBelongToTheElementOfTheirName) {
  KlBAListItemObList elements;
  // The number leads to the element and its name to the entry of the field, whatever the case: 7
  // is BAR, which matches "Bar" at index 2.
  elements.AddTail(std::make_unique<KlBAListItemObject>(u"BAR;7"));
  elements.AddTail(std::make_unique<KlBAListItemObject>(u"gone;8"));
  CheckList field;
  int check = 9;
  DDX_CheckListItem(Exchange::save, elements, field, 7, check);
  EXPECT_EQ(check, 2);
  // A check of 9 arrives in the field as 0.
  check = 9;
  DDX_CheckListItem(Exchange::load, elements, field, 7, check);
  EXPECT_EQ(field.checks[2], 0);
  check = 9;
  // Number 8 has an element but no entry in the field, and 9 has no element; both leave the check
  // untouched.
  DDX_CheckListItem(Exchange::save, elements, field, 8, check);
  DDX_CheckListItem(Exchange::save, elements, field, 9, check);
  EXPECT_EQ(check, 9);
}

TEST(DialogFields, FindEntriesExactly) {
  CheckList field;
  EXPECT_EQ(KlBATool::findComboStringExact(field, u"A"), 1);
  EXPECT_EQ(KlBATool::findComboStringExact(field, u"bar"), -1);
  EXPECT_EQ(KlBATool::getComboSelectedText(field), u"");
  field.selected = 2;
  EXPECT_EQ(KlBATool::getComboSelectedText(field), u"Bar");
}

TEST(DialogFields, TakeAChosenFile) {
  Edit field(u"old.png");
  Text path = u"old.png";
  FileQuestion asked;
  // The answer takes the place of a file dialog. Giving none or the old name again counts as no
  // change and returns false.
  const auto browse = [&](std::optional<Text> answer) {
    return KlBATool::browseForFile(10001, u"png", 10002, u"old.png", path, &field,
                                   [&](const FileQuestion& question) {
                                     asked = question;
                                     return answer;
                                   });
  };
  EXPECT_FALSE(browse(std::nullopt));
  EXPECT_FALSE(browse(u"old.png"));
  EXPECT_TRUE(browse(u"new.png"));
  // Joined, so that one comparison shows that both the field and the path took the new name.
  EXPECT_EQ(field.text + path, u"new.pngnew.png");
  EXPECT_EQ(asked.filter + asked.title, Text(loadString(10001)).append(loadString(10002)));
}

TEST(DialogFields, CutTextsToTheirWidth) {
  const struct {
    TextView text;
    int width;
    TextView cut;
  } cases[] = {
      {u"abcdefgh", 8, u"abcdefgh"},
      {u"abcdefgh", 7, u"abcd..."},
      {u"abcdefgh", 1, u"a..."},
      {u"ab😀cdefg", 6, u"ab..."},
      {u"😀bcdefg", 1, u"😀..."},
      {u"a", 0, u"a..."},
      {u"", 0, u""},
  };
  for (const auto& c : cases) {
    // The extra 2 is taken off again as the margin, which leaves the width of the table. The
    // measure counts UTF-16 units, so the emoji is 2 wide: at width 6 half of it would fit before
    // the dots, but it is dropped whole. The first character stays even when it is too wide.
    EXPECT_EQ(KlBATool::abbreviateToWidth(c.text, c.width + 2, 2,
                                          [](TextView t) { return static_cast<int>(t.size()); }),
              c.cut);
  }
}

}  // namespace
}  // namespace app
