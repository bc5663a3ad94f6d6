#pragma once

#include <functional>
#include <stdexcept>

#include "app/base/dates/date_time.h"
#include "app/base/dialogs/dialog_fields.h"
#include "app/base/elements/named_list.h"

namespace app {

class KlBAGlobalDataHolder;

// The texts that explain a refused date.
enum class DateMessage {
  wrongFormat = 11381,
  syntaxError,
  correctSyntax,
  notFound,
  year,
  month,
  day,
  tooManyParts,
  tooOld,
  tooNew,
  wrongMonthName,
  wrongPart,
  wrongMonth,
  wrongDay,
  wrongHour,
  wrongMinute,
  wrongSecond,
  wrongCharacter,
};

// The texts that explain a refused number, with or without a unit.
enum class ValueMessage {
  unitNotAllowed = 11401,
  unitMissing,
  takeUnit,
  takeNoUnit,
  noValue,
  notWhole,
  notDecimal,
  tooHigh,
  tooLow,
  spinButtonMissing,
  wrongFormat,
};

// Explains refused input. The page may replace the texts, when a provider is set.
class KlBADDXErrorHandler {
 public:
  virtual ~KlBADDXErrorHandler() = default;

  // Empty when there is no such text.
  virtual Text loadMessage(int textId) const;
  virtual void showMessage(TextView text, TextView caption = {}) const;
  void showMessage(int textId, TextView caption = {}) const;

  Text formatMessageWithText(int textId, TextView text) const;
  Text explain(DateError error, TextView date, TextView format) const;

  int getBaseYear() const { return baseYear_; }
  void setBaseYear(int year) { baseYear_ = year; }
  void setTextProvider(const KlBAGlobalDataHolder* holder) { provider_ = holder; }

  // While messages aren't shown, only the last one is kept.
  bool showsMessages() const { return showsMessages_; }
  void setShowsMessages(bool shows) { showsMessages_ = shows; }
  const Text& getLastMessage() const { return lastMessage_; }
  void setLastMessage(TextView text) { lastMessage_ = text; }

 private:
  const KlBAGlobalDataHolder* provider_ = nullptr;
  int baseYear_ = -1;
  bool showsMessages_ = true;
  Text lastMessage_;
};

// Between the controls of a dialog and its data: `load` fills the controls, `save` reads them.
enum class Exchange { load, save };

// Input was refused, and the user told why: the dialog stays open.
class ExchangeFailure : public std::runtime_error {
 public:
  ExchangeFailure() : std::runtime_error("Input refused") {}
};

// A date under a format ("MMMDD'YY" when that is empty), written neatly once it is accepted. An
// empty field leaves the value as it is. The reporter may be null. The message of a refusal is
// shown, or handed to `notify` when there is one.
void DDX_Time(Exchange exchange, EditField& field, Text& value, TextView format,
              KlBADDXErrorHandler* reporter,
              const std::function<void(TextView message)>& notify = {});

// A number beside a spin button. A field that is not enabled is left alone.
void DDX_SPIN(Exchange exchange, EditField& field, SpinField* spin, Text& value,
              KlBADDXErrorHandler* reporter);

// The check of the entry that bears the name of the element with this number as its ID string.
void DDX_CheckListItem(Exchange exchange, const KlBAListItemObList& elements, CheckListField& field,
                       int itemId, int& check);

namespace KlBATool {

// Whether a text is empty or a date under the format. The reporter keeps the message of a refusal,
// and shows it when it shows messages.
bool validateDateText(TextView text, TextView format, KlBADDXErrorHandler* reporter,
                      KlBADateTime::Presence* presence = nullptr);

}  // namespace KlBATool

}  // namespace app
