#include "app/base/dialogs/input_messages.h"

#include "app/base/configuration/global_data_holder.h"
#include "app/base/texts/resource_text.h"

namespace app {
namespace {

DateMessage wrongPart(DateError error) {
  switch (error) {
    case DateError::month:
      return DateMessage::wrongMonth;
    case DateError::day:
      return DateMessage::wrongDay;
    case DateError::hour:
      return DateMessage::wrongHour;
    case DateError::minute:
      return DateMessage::wrongMinute;
    case DateError::second:
      return DateMessage::wrongSecond;
    default:
      return DateMessage::wrongCharacter;
  }
}

}  // namespace

Text KlBADDXErrorHandler::loadMessage(int textId) const {
  return provider_ ? provider_->getText(textId) : Text(loadString(textId));
}

Text KlBADDXErrorHandler::formatMessageWithText(int textId, TextView text) const {
  return formatText(loadMessage(textId), {text});
}

Text KlBADDXErrorHandler::explain(DateError error, TextView date, TextView format) const {
  const auto fill = [this](DateMessage id, std::initializer_list<TextView> values) {
    return formatText(loadMessage(static_cast<int>(id)), values);
  };
  const auto word = [&fill](DateMessage id) { return fill(id, {}); };
  const auto syntaxError = [&](const Text& reason) {
    return fill(DateMessage::syntaxError, {date}) + reason +
           fill(DateMessage::correctSyntax, {format});
  };
  const auto missing = [&](DateMessage part) {
    return syntaxError(fill(DateMessage::notFound, {word(part)}));
  };
  switch (error) {
    case DateError::none:
      return {};
    case DateError::tooOld:
      return fill(DateMessage::tooOld, {date, u"1970"});
    case DateError::tooNew:
      return fill(DateMessage::tooNew, {date, u"2035"});
    case DateError::yearMissing:
      return missing(DateMessage::year);
    case DateError::monthMissing:
      return missing(DateMessage::month);
    case DateError::dayMissing:
      return missing(DateMessage::day);
    case DateError::syntax:
      return syntaxError({});
    case DateError::monthName:
      return fill(DateMessage::wrongMonthName, {date});
    case DateError::textLeft:
      return syntaxError(word(DateMessage::tooManyParts));
    case DateError::componentTwice:
      return fill(DateMessage::wrongFormat, {date, format});
    default:
      return fill(DateMessage::wrongPart, {date, word(wrongPart(error))});
  }
}

}  // namespace app
