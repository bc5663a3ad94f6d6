#include "platform/ui/controls/mnemonics.h"

#include <map>
#include <set>
#include <vector>

#include "platform/ui/controls/buttons.h"
#include "platform/ui/controls/tabs.h"

namespace controls {
namespace {

// Who has a letter. Those that stay with their control have none here.
using Owners = std::map<Key, Control*>;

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

// The caption with each letter that it could have. The starts of words catch the eye.
std::vector<Text> markedCaptions(const Text& caption) {
  const Text plain = plainCaption(caption);
  std::vector<Text> starts, others;
  for (std::size_t at = 0; at < plain.size(); ++at) {
    if (!hasKey(plain[at])) continue;
    (at == 0 || plain[at - 1] == u' ' ? starts : others).push_back(markedAt(plain, at));
  }
  starts.insert(starts.end(), others.begin(), others.end());
  return starts;
}

// Where all of its letters are taken, another control may go over to one that is free. `asked` are
// the letters whose owners have been asked for that.
bool takeLetter(Control& control, Owners& owners, std::set<Key>& asked) {
  const std::vector<Text> captions = markedCaptions(control.caption);
  for (const Text& marked : captions) {
    if (!owners.try_emplace(mnemonicOf(marked), &control).second) continue;
    control.caption = marked;
    return true;
  }
  for (const Text& marked : captions) {
    const Key key = mnemonicOf(marked);
    Control* const owner = owners[key];
    if (!owner || !asked.insert(key).second || !takeLetter(*owner, owners, asked)) continue;
    owners[key] = &control;
    control.caption = marked;
    return true;
  }
  return false;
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

void assign(Control& area, Owners owners) {
  std::vector<Control*> shown, pages, waiting;
  collect(area, shown, pages);
  std::erase_if(shown, [](const Control* one) { return !answersToAlt(*one); });
  for (Control* const control : shown) {
    const Key key = mnemonicOf(control->caption);
    const bool isMarked = key != Key::none;
    if (isMarked ? !owners.try_emplace(key).second : needsLetter(*control))
      waiting.push_back(control);
  }
  for (Control* const control : waiting) {
    std::set<Key> asked;
    if (takeLetter(*control, owners, asked)) continue;
    const Text plain = plainCaption(control->caption);
    control->caption = markedAt(plain, plain.size());
  }
  for (auto& [key, owner] : owners) owner = nullptr;
  for (Control* const page : pages) assign(*page, owners);
}

}  // namespace

void assignMnemonics(Control& window) { assign(window, {}); }

}  // namespace controls
