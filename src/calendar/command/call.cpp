/*
 * Checks what callers pass to a command and writes the answers into their parameters. Each failure
 * leaves through refuse, so code after a check can rely on it.
 */
#include "calendar/command/call.h"

#include "foundation/time/date_format.h"

namespace calendar {

std::int32_t Call::valueWithin(std::int32_t least, std::int32_t most) const {
  if (params.value < least || params.value > most) refuse(GsResult::outOfRange);
  return params.value;
}

Seconds Call::date() const {
  if (params.text.isEmpty()) return 0;
  const auto format = client.settings().getDateFormat();
  // 0 stands for no date, so a text in another format and one that converts to 0 are refused
  // alike.
  const Seconds date = format->isWrittenSo(params.text) ? format->stringToTime(params.text) : 0;
  if (date == 0) refuse(GsResult::noDate);
  return date;
}

void Call::answer(std::u16string_view text) const {
  if (!params.text.hasBuffer()) refuse(GsResult::noRoomForAnswer);
  params.text.assign(text);
}

void Call::answerDate(Seconds date) const {
  answer(client.settings().getDateFormat()->formatTime(date));
}

void Call::answerHandle(KlObject* object) const {
  result() = system.handles().getHandleFromObj(object);
}

}  // namespace calendar
