#include "app/base/dialogs/dialog_exchange.h"

#include "app/base/configuration/global_data_holder.h"
#include "app/base/texts/resource_text.h"

namespace app {
namespace {

constexpr std::size_t kLongestInput = 29;

TextView orDefaultFormat(TextView format) { return format.empty() ? u"MMMDD'YY" : format; }

// What the user sees when there is nothing to explain a refusal with.
Text orHint(const Text& message, TextView missing) {
  if (!message.empty()) return message;
  return Text(missing) + u" Please contact the support of this application.";
}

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

void KlBADDXErrorHandler::showMessage(TextView text, TextView caption) const {
  KlBAMessenger::showError(text, caption);
}

void KlBADDXErrorHandler::showMessage(int textId, TextView caption) const {
  showMessage(loadString(textId), caption);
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

void DDX_Time(Exchange exchange, EditField& field, Text& value, TextView format,
              KlBADDXErrorHandler* reporter, const std::function<void(TextView)>& notify) {
  if (exchange == Exchange::load) {
    field.setText(value);
    return;
  }
  const Text typed(trimLeft(TextView(field.getText()).substr(0, kLongestInput)));
  if (typed.empty()) return;
  format = orDefaultFormat(format);
  KlBADateTime date(reporter ? reporter->getBaseYear() : -1);
  if (const DateError error = date.parseDateString(typed, format); error != DateError::none) {
    const Text message = reporter ? reporter->explain(error, typed, format) : Text();
    if (notify) {
      notify(message);
    } else if (message.empty()) {
      KlBAMessenger::showError(orHint(message, u"Resource ID not found."));
    } else {
      reporter->showMessage(message);
    }
    throw ExchangeFailure();
  }
  value = typed;
  Text neat;
  if (date.formatDateString(neat, format) && neat != typed) {
    value = neat;
    field.setText(neat);
  }
}

void DDX_SPIN(Exchange exchange, EditField& field, SpinField* spin, Text& value,
              KlBADDXErrorHandler* reporter) {
  if (!field.isEnabled()) return;
  if (exchange == Exchange::load) {
    field.setText(value);
    return;
  }
  const Text typed = field.getText().substr(0, kLongestInput);
  Text accepted = typed;
  if (!spin || !spin->setSpinPosViaFormattedText(accepted, reporter)) throw ExchangeFailure();
  value = accepted;
  if (accepted != typed) field.setText(accepted);
}

void DDX_CheckListItem(Exchange exchange, const KlBAListItemObList& elements, CheckListField& field,
                       int itemId, int& check) {
  const KlBAListItemObject* element = elements.getObjectByIDString(toText(itemId));
  if (!element) return;
  for (int i = 0; i < field.getCount(); ++i) {
    if (!equalIgnoringCase(field.getEntry(i), element->getName())) continue;
    if (exchange == Exchange::save) {
      check = field.getCheck(i);
    } else {
      if (check < 0 || check > 2) check = 0;
      field.setCheck(i, check);
    }
    return;
  }
}

bool KlBATool::validateDateText(TextView text, TextView format, KlBADDXErrorHandler* reporter,
                                KlBADateTime::Presence* presence) {
  if (text.empty()) return true;
  format = orDefaultFormat(format);
  KlBADateTime date(reporter ? reporter->getBaseYear() : -1);
  const DateError error = date.parseDateString(text, format);
  if (presence) *presence = date.presence();
  if (error == DateError::none) return true;
  if (reporter) {
    reporter->setLastMessage(reporter->explain(error, text, format));
    if (reporter->showsMessages()) {
      KlBAMessenger::showError(orHint(reporter->getLastMessage(), u"Resource Id not found."));
    }
  }
  return false;
}

}  // namespace app
