/*
 * Puts the page's answer ahead of the built-in string: loadText reads the string first and hands
 * it to retrieveSuppliedText, so the page gets it as the starting value.
 */
#include "app/base/texts/text_entry_handler.h"

#include "app/base/texts/resource_text.h"

namespace app {

bool KlBATextEntryHandler::retrieveSuppliedText(int contextId, int textId, Text& text) const {
  if (!enabled_ || !view_) return false;
  const int index = getTextEntryIndex(contextId, textId);
  if (index == -1) return false;
  // The page works on a copy, so a status of 0 leaves the caller's text untouched.
  Text supplied = text;
  int status = 0;
  view_->eventTextEntryNeeded(index, supplied, status);
  if (status == 0) return false;
  text = std::move(supplied);
  return true;
}

bool KlBATextEntryHandler::loadText(int contextId, int textId, Text& text, bool useBuiltIn) const {
  Text shown(loadString(textId));
  const bool isSupplied = retrieveSuppliedText(contextId, textId, shown);
  if (!isSupplied && !useBuiltIn) return false;
  text = std::move(shown);
  return isSupplied || !text.empty();
}

}  // namespace app
