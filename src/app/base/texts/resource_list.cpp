/*
 * Builds lists and messages from numbered texts: one function walks up the numbers and appends
 * elements, the other fills in the names within a single text.
 */
#include "app/base/texts/resource_list.h"

namespace app {

bool KlBAObListReader::readFromResource(KlBAListItemObList& list, int firstId, TextView filter,
                                        TextView (*load)(int id)) {
  bool found = false;
  for (int id = firstId;; ++id) {
    const TextView text = load(id);
    if (text.empty() || text == u"ENDE--ENDE--ENDE") return found;
    if (text == u"DUMMY--DUMMY--DUMMY") {
      // With the step of the loop this skips two numbers: from 100 on to 102.
      ++id;
      continue;
    }
    // Set before the filter, so it holds even when no element passes.
    found = true;
    auto element = std::make_unique<KlBAListItemObject>(text);
    if (element->getSecondText().find(filter) != Text::npos) list.AddTail(std::move(element));
  }
}

Text KlBATool::loadStringWithKeywordReplacements(int id, const KlBAListItemObList* keywords) {
  Text text(loadString(id));
  if (!keywords) return text;
  for (const auto& keyword : *keywords) {
    // Works on the result of the round before, so an ID string may itself hold a later name.
    text = replaceAll(text, keyword->getName(), keyword->getIDString());
  }
  return text;
}

}  // namespace app
