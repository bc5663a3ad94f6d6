/*
 * Checks that messages reach the right view and that the page can replace texts. A scope makes one
 * messenger current for the static calls made within it, and the innermost scope counts. The
 * handler asks the view only if it is enabled and the text has an index, and otherwise uses the
 * built-in text.
 */
#include "app/base/messenger.h"

#include <gtest/gtest.h>

#include <optional>
#include <thread>

#include "app/base/host_view_stub.h"
#include "app/base/texts/text_entry_handler.h"

namespace app {
namespace {

using Texts = std::vector<Text>;

TEST(Messenger, ReachesTheViewOfTheControlThatIsCalled) {
  HostViewStub viewA, viewB;
  // Optional, so that this messenger can end before the other one.
  std::optional<KlBAMessenger> a(std::in_place);
  KlBAMessenger b;
  a->setView(&viewA);
  b.setView(&viewB);
  std::thread([&] {
    for (const TextView text : {u"1", u"2"}) {
      // Both scopes end with each pass, so the second pass has to reach the first view again.
      const MessengerScope callOfA(*a);
      KlBAMessenger::showError(text);
      const MessengerScope callOfB(b);
      KlBAMessenger::showError(text);
    }
    a.reset();
    const MessengerScope callOfB(b);
    // The text of an exception is read as UTF-8, so these two bytes arrive as one letter.
    KlBAMessenger::showError(std::runtime_error("\xC3\xA4"));
  }).join();
  EXPECT_EQ(viewA.errors, (Texts{u"1", u"2"}));
  EXPECT_EQ(viewB.errors, (Texts{u"1", u"2", u"ä"}));
}

TEST(Messenger, WithoutAViewErrorsGoToTheLog) {
  testing::internal::CaptureStderr();
  EXPECT_FALSE(KlBAMessenger::showError(u"nobody listens", u"Chart"));
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "Chart: nobody listens\n");
  // With nobody to ask, the answer is no.
  EXPECT_FALSE(KlBAMessenger::askUser(u"Really?"));
  KlBAMessenger::writeStatusLine(u"working", 0, nullptr);
}

TEST(Messenger, FillsNumbersIntoTexts) {
  EXPECT_EQ(KlBAMessenger::formatString(18349, 5), u"Index (5) is out of range.");
}

// The page may replace text 11383, which it knows as number 4.
class Handler : public KlBATextEntryHandler {
 public:
  using KlBATextEntryHandler::KlBATextEntryHandler;
  // Context and text must both fit.
  int getTextEntryIndex(int contextId, int textId) const override {
    return contextId == 1 && textId == 11383 ? 4 : -1;
  }
};

TEST(TextEntryHandler, AsksThePageOnlyForTextsItMayReplace) {
  HostViewStub view;
  view.supplied = u"own text";
  Handler handler(&view);
  Text text = u"before";

  EXPECT_FALSE(handler.retrieveSuppliedText(1, 11383, text));
  EXPECT_EQ(view.askedFor, 0) << "not enabled yet";
  handler.setEnableSupplyTextEventFlag(true);
  EXPECT_FALSE(handler.retrieveSuppliedText(1, 11382, text));
  EXPECT_EQ(view.askedFor, 0);

  EXPECT_TRUE(handler.loadText(1, 11383, text));
  EXPECT_EQ(view.askedFor, 4);
  EXPECT_EQ(text, u"own text");
}

TEST(TextEntryHandler, FallsBackToTheBuiltInText) {
  HostViewStub view;
  view.supplied = u"changed, but not meant";
  // The stub still writes its text but reports that it supplies none, so the handler must discard
  // what was written.
  view.supplies = false;
  Handler handler(&view);
  handler.setEnableSupplyTextEventFlag(true);
  Text text = u"before";
  // The last argument turns the built-in text off, and the caller's text then stays as it was.
  EXPECT_FALSE(handler.loadText(1, 11383, text, false));
  EXPECT_EQ(text, u"before");
  EXPECT_TRUE(handler.loadText(1, 11383, text));
  EXPECT_EQ(text, u"\n\nThe correct syntax is \"%s\".");
  // There is no built-in text of this number either. The call fails and empties the text, unlike
  // the one above.
  EXPECT_FALSE(handler.loadText(1, 1, text));
  EXPECT_EQ(text, u"");
}

}  // namespace
}  // namespace app
