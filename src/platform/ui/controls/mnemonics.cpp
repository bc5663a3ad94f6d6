#include "platform/ui/controls/mnemonics.h"

#include <set>
#include <vector>

#include "platform/ui/controls/buttons.h"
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
void takeFreeLetter(Control& control, Keys& taken) {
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

bool answersToAlt(const Control& control) {
  return control.named() || control.takesFocus() || control.takesFocusByClick();
}

// Enter and Escape press the other buttons, and Control with Tab turns the pages of tabs.
bool needsLetter(const Control& control) {
  const auto* const button = dynamic_cast<const Button*>(&control);
  return !control.caption.empty() && (!button || button->role == Button::Role::usual) &&
         !dynamic_cast<const Tabs*>(control.parent());
}

// The pages of tabs are never shown together, and wait until all else has its letters.
void collect(Control& control, std::vector<Control*>& shown, std::vector<Control*>& pages) {
  shown.push_back(&control);
  const auto* const tabs = dynamic_cast<const Tabs*>(&control);
  for (const auto& child : control.children())
    tabs && tabs->isPage(*child) ? pages.push_back(child.get()) : collect(*child, shown, pages);
}

void assign(Control& area, Keys taken) {
  std::vector<Control*> shown, pages, waiting;
  collect(area, shown, pages);
  std::erase_if(shown, [](const Control* one) { return !answersToAlt(*one); });
  for (Control* const control : shown) {
    const Key key = mnemonicOf(control->caption);
    const bool isMarked = key != Key::none;
    if (isMarked ? !taken.insert(key).second : needsLetter(*control)) waiting.push_back(control);
  }
  for (Control* const control : waiting) takeFreeLetter(*control, taken);
  for (Control* const page : pages) assign(*page, taken);
}

}  // namespace

void assignMnemonics(Control& window) { assign(window, {}); }

}  // namespace controls
