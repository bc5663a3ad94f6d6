/*
 * Turns the calls of a chart into strings that a test can compare. Hooks end in ask(), which
 * records the event and then lets onEvent answer, or in tell(), which does the same but drops the
 * answer.
 */
#include "support/app/recording_view.h"

#include "app/model/links/link.h"

namespace support {

// The lambda reads the flag at each call, so a test may switch it later.
RecordingView::RecordingView() : pending_(*this, [this] { return extendedDataTables; }) {
  pending_.setActive(true);
}

std::vector<std::string> RecordingView::eventsNamed(std::string_view name) const {
  std::vector<std::string> named;
  for (const std::string& event : events) {
    // For an event without a record, find() gives npos and the whole string is compared.
    if (std::string_view(event).substr(0, event.find(' ')) == name) named.push_back(event);
  }
  return named;
}

bool RecordingView::throwInternalError(app::TextView text) {
  errors.push_back(app::toUtf8(text));
  return true;
}

void RecordingView::writeStatusLine(app::TextView text, int) {
  statusLines.push_back(app::toUtf8(text));
}

void RecordingView::eventTextEntryNeeded(int index, app::Text& text, int& status) {
  status = onTextEntryNeeded && onTextEntryNeeded(index, text);
}

void RecordingView::setLastError(app::DataError error, app::TextView text) {
  lastError = error;
  lastErrorText = text;
}

void RecordingView::eventLinkDelete(app::RyLink& link, Status& status) {
  ask("LinkDelete", link.getRecord(), status);
}

void RecordingView::ask(std::string event, const Record* record, Status& status) {
  if (record) {
    // The copy of a deleted record has no ID; its first field stands in.
    const app::Text& id = record->getIDString();
    event += ' ' + app::toUtf8(id.empty() ? record->getText(0) : id);
  }
  // Recorded first, so that onEvent already finds the event in the list.
  events.push_back(event);
  if (onEvent) onEvent(event, status);
}

void RecordingView::tell(std::string event, const Record* record) {
  Status unheeded = Status::byDefault;
  ask(std::move(event), record, unheeded);
}

}  // namespace support
