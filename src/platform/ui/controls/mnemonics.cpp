#include "platform/ui/controls/mnemonics.h"

#include <set>

#include "platform/ui/controls/tabs.h"

namespace controls {
namespace {

using Keys = std::set<Key>;

// The caption with its mark before that letter; without a mark at the end.
Text markedAt(const Text& plain, std::size_t letter) {
  Text caption;
  for (std::size_t at = 0; at < plain.size(); ++at) {
    if (at == letter) caption += u'&';
    caption += plain[at];
    if (plain[at] == u'&') caption += u'&';
  }
  return caption;
}

bool hasKey(char16_t letter) {
  return (letter >= u'a' && letter <= u'z') || (letter >= u'A' && letter <= u'Z') ||
         (letter >= u'0' && letter <= u'9');
}

// The starts of words catch the eye.
void takeAnotherLetter(Control& control, Keys& taken) {
  const Text plain = plainCaption(control.caption);
  for (const bool onlyStarts : {true, false}) {
    for (std::size_t at = 0; at < plain.size(); ++at) {
      const bool starts = at == 0 || plain[at - 1] == u' ';
      if (!hasKey(plain[at]) || (onlyStarts && !starts)) continue;
      const Text marked = markedAt(plain, at);
      if (!taken.insert(mnemonicOf(marked)).second) continue;
      control.caption = marked;
      return;
    }
  }
  control.caption = markedAt(plain, plain.size());
}

// The pages of tabs are never shown together, and wait until all else has its letters.
void separate(Control& control, Keys& taken, std::vector<Control*>& pages) {
  const Key key = mnemonicOf(control.caption);
  if (key != Key::none && !taken.insert(key).second) takeAnotherLetter(control, taken);
  const auto* const tabs = dynamic_cast<const Tabs*>(&control);
  for (const auto& child : control.children()) {
    tabs && tabs->isPage(*child) ? pages.push_back(child.get()) : separate(*child, taken, pages);
  }
}

void separateAll(Control& control, Keys taken) {
  std::vector<Control*> pages;
  separate(control, taken, pages);
  for (Control* const page : pages) separateAll(*page, taken);
}

}  // namespace

void separateMnemonics(Control& window) { separateAll(window, {}); }

}  // namespace controls
