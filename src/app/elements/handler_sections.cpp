// How a list is read from the configuration and written to it.

#include <algorithm>
#include <map>
#include <unordered_map>

#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/elements/handler.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

constexpr int kNowhere = 0;  // in place of a number: the sections go

// In the text that is exported, a section that can't be read says so itself. Old versions have left
// such sections behind when elements were removed, and nobody wants to hear of them each time.
constexpr TextView kNotRead = u"; Not read, since one before it is missing or incomplete.";

// The number at the end of "Layer_3"; 0 without one.
int numberOf(TextView section) {
  std::size_t digits = section.size();
  while (digits > 0 && isDigit(section[digits - 1])) --digits;
  return toInt(section.substr(digits));
}

// Where the sections of a list's elements go, by their numbers: those named "Layer_3", all whose
// names begin so, and such as "Layer_Format_3", which the element names.
class SectionMoves {
 public:
  explicit SectionMoves(TextView baseName) : baseName_(baseName) {}

  void add(int from, int to) {
    numbers_[from] = to;
    isNeeded_ |= from != to;
  }

  void apply(KlBAIniFile& ini, RyAttribute& anyElement) const {
    if (!isNeeded_) return;
    std::unordered_map<Text, IniText::Move, IgnoringCase, IgnoringCase> named;
    for (const auto& [from, to] : numbers_) {
      const std::vector<Text> before = anyElement.getSectionsFor(numberedSection(baseName_, from));
      const std::vector<Text> after = anyElement.getSectionsFor(numberedSection(baseName_, to));
      for (std::size_t i = 0; i < before.size(); ++i) {
        named.emplace(before[i], IniText::Move{to == kNowhere ? Text() : after[i], to});
      }
    }
    ini.moveSections([&](const Text& name) -> std::optional<IniText::Move> {
      const auto found = named.find(name);
      return found == named.end() ? moveOfLongerName(name) : found->second;
    });
  }

 private:
  std::optional<IniText::Move> moveOfLongerName(TextView name) const {
    const std::size_t start = baseName_.size() + 1;
    if (name.size() <= start || !equalIgnoringCase(name.substr(0, start), baseName_ + u'_')) {
      return std::nullopt;
    }
    const TextView rest = name.substr(start);
    const auto moved = numbers_.find(toInt(rest));
    if (!isDigit(rest.front()) || moved == numbers_.end()) return std::nullopt;
    const int to = moved->second;
    if (to == kNowhere) return IniText::Move();
    const auto* const end = std::ranges::find_if_not(rest, isDigit);
    return IniText::Move{numberedSection(baseName_, to) + Text(end, rest.end()), to};
  }

  Text baseName_;
  std::map<int, int> numbers_;
  bool isNeeded_ = false;
};

}  // namespace

std::unique_ptr<RyAttribute> RyHandler::readElement(KlBAIniFile& ini, TextView section) {
  std::unique_ptr<RyAttribute> element = newElement();
  element->setElementType(getElementType());
  return element->readSettings(ini, section) ? std::move(element) : nullptr;
}

bool RyHandler::readSettings(KlBAIniFile& ini) {
  beforeReadElements(ini);
  deleteAllElements();
  while (auto element = readElement(ini, getElementSectionName(size()))) {
    ini.removeCommentAbove(element->getSectionName(), kNotRead);
    addElement(std::move(element));
  }
  storedCount_ = size();
  reportUnreadSections(ini);
  if (isEmpty()) {
    std::unique_ptr<RyAttribute> element = newElement();
    if (initializeDefaultElement(*element)) addElement(std::move(element));
  }
  afterReadElements();
  return storedCount_ > 0;
}

// A file that several programs share is none of the control's business.
void RyHandler::reportUnreadSections(KlBAIniFile& ini) const {
  const std::vector<int> numbers = ini.numbersBehind(baseName_, storedCount_);
  if (!ini.isInMemory() || (numbers.empty() && storedCount_ > 0)) return;
  const std::unique_ptr<RyAttribute> sample = newElement();
  const Text next = getElementSectionName(storedCount_);
  std::vector<Text> unread;
  for (const int number : numbers) unread.push_back(numberedSection(baseName_, number));
  // Of later elements, older versions have left such parts behind when they were removed.
  if (unread.empty() && storedCount_ == 0) {
    unread = sample->getSectionsFor(next);
    std::erase_if(unread, [&](const Text& section) { return !ini.existsSection(section); });
  }
  std::erase_if(unread,
                [&](const Text& section) { return !ini.addCommentAbove(section, kNotRead); });
  if (unread.empty()) return;
  Text sections;
  for (const Text& section : unread)
    sections += (sections.empty() ? u"[" : u", [") + section + u']';
  KlBAMessenger::showError(
      formatText(u"In your configuration file %s, %s can't be read, since %s.",
                 {ini.getFileName(), sections, sample->explainMissing(ini, next)}));
}

void RyHandler::writeElement(KlBAIniFile& ini, RyAttribute& element) {
  const int index = indexOf(element);
  if (index < 0) return;
  arrangeSections(ini);
  element.writeSettings(ini, getElementSectionName(index), true);
  noteChange();
}

void RyHandler::writeSettings(KlBAIniFile& ini) { writeElements(ini); }

void RyHandler::writeElements(KlBAIniFile& ini) {
  arrangeSections(ini);
  for (int i = 0; i < size(); ++i) elementAt(i)->writeSettings(ini, getElementSectionName(i), true);
  noteChange();
}

void RyHandler::arrangeSections(KlBAIniFile& ini) {
  std::vector<int> places(storedCount_ + 1, kNowhere);
  for (int i = 0; i < size(); ++i) {
    const int former = numberOf(elementAt(i)->getSectionName());
    if (former <= storedCount_ && places[former] == kNowhere) places[former] = i + 1;
    elementAt(i)->setSectionName(getElementSectionName(i));
  }
  SectionMoves moves(baseName_);
  for (int number = 1; number <= storedCount_; ++number) moves.add(number, places[number]);

  // What nobody has read gives way to new elements, also the parts of one whose main section is
  // missing. The gap before it stays: it may be what older versions left of removed elements.
  const std::unique_ptr<RyAttribute> sample = newElement();
  const auto isTaken = [&](int number) {
    return std::ranges::any_of(sample->getSectionsFor(numberedSection(baseName_, number)),
                               [&](const Text& section) { return ini.existsSection(section); });
  };
  int free = size() + 2;
  for (int number = storedCount_ + 1; size() > storedCount_ && number < free; ++number) {
    if (isTaken(number)) moves.add(number, free++);
  }
  moves.apply(ini, *sample);
  storedCount_ = size();
}

void RyHandler::writeInteractiveSettings(KlBAIniFile& ini) {
  for (int i = 0; i < size(); ++i) {
    elementAt(i)->writeInteractiveSettings(ini, getElementSectionName(i));
  }
}

void RyHandler::writeInteractiveChanges(KlBAIniFile& ini) {
  if (changedInteractively_) writeInteractiveSettings(ini);
}

void RyHandler::convertDataFieldReferences(const DataFieldNames& tables,
                                           FieldConversion direction) {
  convertFieldsOfElements(tables, direction);
  if (direction != FieldConversion::toIndexes || !holder_) return;
  KlBAIniFile ini(*holder_);
  writeElements(ini);
}

}  // namespace app
