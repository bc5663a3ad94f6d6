/*
 * Checks the sentences shown to a user when a typed date is refused. The first test parses inputs
 * with one format and gives the resulting error, the input and the format to the reporter. The
 * second connects a stub view, a text handler and the holder, so that the text of a message comes
 * from the page instead of the resources.
 */
#include "app/base/dialogs/input_messages.h"

#include <gtest/gtest.h>

#include "app/base/configuration/global_data_holder.h"
#include "app/base/host_view_stub.h"
#include "app/base/texts/resource_text.h"

namespace app {
namespace {

TEST(InputMessages, ExplainWhatIsWrongWithADate) {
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
  const KlBADDXErrorHandler reporter;
  for (const auto& c : cases) {
    const DateError error = KlBADateTime().parseDateString(c.typed, u"DD.MM.YY");
    EXPECT_EQ(reporter.explain(error, c.typed, u"DD.MM.YY"), c.message);
  }
  // The error is handed over directly here. It blames the format and not the input, so the message
  // quotes DD and has no syntax hint.
  EXPECT_EQ(reporter.explain(DateError::componentTwice, u"1", u"DD"),
            u"\"1\" cannot be read because the date/time format (DD) is wrong.");
}

// The page supplies its own text for every message.
class OwnTexts : public KlBATextEntryHandler {
 public:
  using KlBATextEntryHandler::KlBATextEntryHandler;
  // An index of -1 marks a text that the page may not replace.
  int getTextEntryIndex(int, int textId) const override { return textId == 11383 ? 1 : -1; }
};

TEST(InputMessages, TakeTextsOfThePageAsTheyAre) {
  HostViewStub view;
  view.supplied = u"%s%n%s";
  KlBAGlobalDataHolder holder;
  holder.setCurrentView(&view);
  holder.setTextEntryHandler(std::make_unique<OwnTexts>(&view));
  // The view is not asked for texts until this flag is set.
  holder.getTextEntryHandler()->setEnableSupplyTextEventFlag(true);
  KlBADDXErrorHandler reporter;
  reporter.setTextProvider(&holder);
  // Only the first %s takes the single argument. The %n and the second %s stay as plain
  // characters, so a text of the page cannot reach for arguments that do not exist.
  EXPECT_EQ(reporter.formatMessageWithText(11383, u"DD.MM.YY"), u"DD.MM.YY%n%s");
}

}  // namespace
}  // namespace app
