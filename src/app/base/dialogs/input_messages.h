#pragma once

#include "app/base/dates/date_time.h"
#include "app/base/texts/text.h"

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

// Explains refused input, with the texts of the page where it supplies its own.
class KlBADDXErrorHandler {
 public:
  void setTextProvider(const KlBAGlobalDataHolder* holder) { provider_ = holder; }

  Text loadMessage(int textId) const;  // empty when there is no such text
  Text formatMessageWithText(int textId, TextView text) const;
  Text explain(DateError error, TextView date, TextView format) const;

 private:
  const KlBAGlobalDataHolder* provider_ = nullptr;
};

}  // namespace app
