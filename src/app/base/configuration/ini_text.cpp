#include "app/base/configuration/ini_text.h"

#include <algorithm>
#include <utility>

#include "app/base/texts/resource_text.h"
#include "foundation/core/characters.h"

namespace app {
namespace {

bool hasKey(const IniEntry& entry, TextView key) {
  return entry.key.size() == key.size() && !key.empty() && equalIgnoringCase(entry.key, key);
}

IniEntry toEntry(TextView line) {
  const std::size_t equals = line.find(u'=');
  const bool hasKey = equals != TextView::npos && equals > 0 && line.front() != u';';
  if (!hasKey) return {{}, Text(line)};
  return {Text(line.substr(0, equals)), Text(line.substr(equals + 1))};
}

// Of a merge that somebody has to finish.
bool isConflictMarker(TextView line) {
  constexpr TextView markers[] = {u"<<<<<<<", u"|||||||", u"=======", u">>>>>>>"};
  return std::ranges::any_of(markers, [&](TextView marker) {
    return line.starts_with(marker) &&
           (line.size() == marker.size() || line[marker.size()] == u' ');
  });
}

// At the start of a text, up to the next section.
std::size_t countLines(TextView text) {
  const TextView section = text.substr(0, text.find(u"\n["));
  return std::ranges::count(section, u'\n') + !section.ends_with(u'\n');
}

// "a",...,"b": the quotes at the ends belong to two different items. The last item doesn't end in
// white space, or it would look like a value that got its quotes for that.
bool isListWithQuotedEnds(TextView value) {
  const std::size_t firstEnd = value.find(u'"', 1);
  if (!value.starts_with(u'"') || firstEnd == TextView::npos || firstEnd < 2) return false;
  TextView rest = value.substr(firstEnd + 1);
  if (!rest.starts_with(u',') || !rest.ends_with(u'"') || rest.size() < 4) return false;
  rest = rest.substr(0, rest.size() - 1);
  const std::size_t lastStart = rest.rfind(u'"');
  return lastStart != TextView::npos && rest[lastStart - 1] == u',' &&
         lastStart + 1 < rest.size() && !isSpace(rest.back());
}

bool isQuoted(TextView value) {
  return value.size() > 1 && value.front() == u'"' && value.back() == u'"' &&
         !isListWithQuotedEnds(value);
}

bool isDateFormat(TextView key) { return equalIgnoringCase(key, u"DateOutputFormat"); }

// "Base_7" in its two pieces. A number has no zeros before it.
struct NumberedName {
  TextView base;
  int number = 0;  // 0: the name has none
};

NumberedName splitNumber(TextView name) {
  const std::size_t line = name.rfind(u'_');
  if (line == name.npos) return {name};
  const TextView digits = name.substr(line + 1);
  const bool isNumber =
      !digits.empty() && digits.front() != u'0' && std::ranges::all_of(digits, isDigit);
  return isNumber ? NumberedName{name.substr(0, line), toInt(digits)} : NumberedName{name};
}

}  // namespace

const IniEntry* IniSection::find(TextView key) const {
  const auto found =
      std::ranges::find_if(entries, [key](const IniEntry& entry) { return hasKey(entry, key); });
  return found == entries.end() ? nullptr : &*found;
}

IniEntry* IniSection::find(TextView key) {
  return const_cast<IniEntry*>(std::as_const(*this).find(key));
}

bool IniSection::set(TextView key, TextView value) {
  IniEntry* const entry = find(key);
  if (!entry) {
    entries.push_back({Text(key), Text(value)});
    return true;
  }
  if (entry->value == value) return false;
  entry->value = value;
  return true;
}

bool IniSection::erase(TextView key) {
  return std::erase_if(entries, [key](const IniEntry& entry) { return hasKey(entry, key); }) > 0;
}

IniText::Unread IniText::parse(TextView text) {
  Unread unread;
  IniSection* current = nullptr;
  std::unordered_map<TextView, TextView, IgnoringCase, IgnoringCase> values;  // of the section
  std::vector<Text> comments;  // whose section is not known yet
  bool isHeading = false;      // a blank line parts them from what stands above
  bool wasBlank = false;       // the line before
  const auto leaveComments = [&] {
    for (Text& comment : std::exchange(comments, {}))
      current->entries.push_back({{}, std::move(comment)});
  };
  const auto isUnread = [&](TextView line, const IniEntry& entry) {
    if (isConflictMarker(line)) return true;
    if (entry.key.empty() || line.starts_with(u'#')) return false;
    if (trim(entry.key) != entry.key) return true;  // nobody looks for "Height " or "  Height"
    const TextView value = line.substr(entry.key.size() + 1);
    return values.try_emplace(line.substr(0, entry.key.size()), value).first->second != value;
  };
  while (!text.empty()) {
    const TextView line = trimRight(takeLine(text));
    const bool isBehindBlank = std::exchange(wasBlank, line.empty());
    if (line.starts_with(u'[')) {
      Text name(line);
      std::erase_if(name, [](char16_t unit) { return unit == u'[' || unit == u']'; });
      if (findSection(name)) unread.sections.push_back(name);
      current = &addSection(name);
      current->commentsAbove = std::exchange(comments, {});
      current->entries.reserve(countLines(text));
      values.clear();
    } else if (current && line.starts_with(u';')) {
      if (comments.empty()) isHeading = isBehindBlank;
      comments.emplace_back(line);
    } else if (current) {
      if (line.empty() && isHeading) continue;
      leaveComments();
      if (line.empty()) continue;
      const IniEntry& entry = current->entries.emplace_back(toEntry(line));
      if (isUnread(line, entry)) unread.lines.push_back(u'[' + current->name + u"] " + Text(line));
    } else if (isConflictMarker(line)) {
      unread.lines.emplace_back(line);
    }
  }
  if (current) leaveComments();
  return unread;
}

Text IniText::toText() const {
  Text text;
  for (const IniSection& section : sections_) text += toText(section);
  return text;
}

Text IniText::toText(const IniSection& section) const {
  Text text = &section == &sections_.front() ? u"" : u"\n";
  for (const Text& comment : section.commentsAbove) text.append(comment) += u'\n';
  text.append(u"[").append(section.name) += u"]\n";
  for (const IniEntry& entry : section.entries) {
    if (!entry.key.empty()) text.append(entry.key) += u'=';
    text.append(entry.value) += u'\n';
  }
  return text;
}

const IniSection* IniText::findSection(TextView name) const {
  const auto found = first_.find(name);
  return found == first_.end() ? nullptr : found->second;
}

IniSection* IniText::findSection(TextView name) {
  return const_cast<IniSection*>(std::as_const(*this).findSection(name));
}

IniSection& IniText::addSection(TextView name) {
  IniSection& section = sections_.emplace_back(IniSection{Text(name)});
  noteName(section);
  return section;
}

void IniText::noteName(IniSection& section) {
  ++nameChanges_;
  first_.try_emplace(section.name, &section);
  const auto [base, number] = splitNumber(section.name);
  if (number == 0) return;
  const auto known = greatest_.find(base);
  if (known == greatest_.end()) {
    greatest_.emplace(base, number);
  } else {
    known->second = std::max(known->second, number);
  }
}

bool IniText::deleteSection(TextView name) {
  const auto found = first_.find(name);
  if (found == first_.end()) return false;
  ++nameChanges_;
  const Text deleted = found->first;
  first_.erase(found);
  sections_.remove_if(
      [&deleted](const IniSection& s) { return equalIgnoringCase(s.name, deleted); });
  return true;
}

bool IniText::renameSection(TextView oldName, TextView newName) {
  const auto found = first_.find(oldName);
  if (found == first_.end() || first_.contains(newName)) return false;
  IniSection* section = found->second;
  first_.erase(found);
  const Text former = std::exchange(section->name, Text(newName));
  noteName(*section);
  for (IniSection& other : sections_) {
    if (equalIgnoringCase(other.name, former)) first_.try_emplace(former, &other);
  }
  return true;
}

std::vector<int> IniText::numbersBehind(TextView baseName, int last) const {
  std::vector<int> numbers;
  const auto greatest = greatest_.find(baseName);
  if (greatest == greatest_.end() || greatest->second <= last) return numbers;
  for (const auto& [name, section] : first_) {
    const auto [base, number] = splitNumber(name);
    if (number > last && equalIgnoringCase(base, baseName)) numbers.push_back(number);
  }
  std::ranges::sort(numbers);
  return numbers;
}

void IniText::moveSections(const std::function<std::optional<Move>(const Text& name)>& moveOf) {
  struct Moving {
    int order;
    IniSection section;
  };
  std::vector<Moving> moving;
  std::vector<IniSection*> places;
  std::list<IniSection> repeated;
  for (auto next = sections_.begin(); next != sections_.end();) {
    const auto at = next++;
    if (findSection(at->name) != &*at) {
      repeated.splice(repeated.end(), sections_, at);
      continue;
    }
    std::optional<Move> move = moveOf(at->name);
    if (!move) continue;
    if (move->name.empty()) {
      sections_.erase(at);
      continue;
    }
    places.push_back(&*at);
    moving.push_back({move->order, std::move(*at)});
    moving.back().section.name = std::move(move->name);
  }

  std::ranges::stable_sort(moving, {}, &Moving::order);
  for (std::size_t i = 0; i < places.size(); ++i) *places[i] = std::move(moving[i].section);
  sections_.splice(sections_.end(), repeated);
  ++nameChanges_;
  first_.clear();
  greatest_.clear();
  for (IniSection& section : sections_) noteName(section);
}

bool hasConflictMarkers(TextView text) {
  return text.starts_with(u"<<<<<<<") || text.find(u"\n<<<<<<<") != text.npos;
}

bool isMisspelt(TextView key, TextView meant) {
  const auto isSame = [](char16_t a, char16_t b) { return foldCase(a) == foldCase(b); };
  while (!key.empty() && !meant.empty() && isSame(key.front(), meant.front())) {
    key.remove_prefix(1);
    meant.remove_prefix(1);
  }
  while (!key.empty() && !meant.empty() && isSame(key.back(), meant.back())) {
    key.remove_suffix(1);
    meant.remove_suffix(1);
  }
  const bool isSwapped =
      key.size() == 2 && meant.size() == 2 && isSame(key[0], meant[1]) && isSame(key[1], meant[0]);
  if (!isSwapped && std::max(key.size(), meant.size()) != 1) return false;
  return std::ranges::all_of(key, foundation::isLetter) &&
         std::ranges::all_of(meant, foundation::isLetter);
}

Text unusableSetting(TextView section, TextView key, TextView value) {
  return formatText(u"[%1] %2=%3 can't be used.", {section, key, value});
}

Text toStoredValue(TextView value, TextView key) {
  Text stored = replaceAll(replaceAll(value, u"\r\n", u"\n"), u"\r", u"\n");
  stored = replaceAll(stored, u"\n", isDateFormat(key) ? u"\v" : u"\\n");
  const bool changes = isQuoted(stored) || trimRight(stored).size() != stored.size();
  return changes ? u'"' + stored + u'"' : stored;
}

Text fromStoredValue(TextView stored, TextView key) {
  Text value(isQuoted(stored) ? stored.substr(1, stored.size() - 2) : stored);
  if (isDateFormat(key)) std::ranges::replace(value, u'\v', u'\n');
  return value;
}

}  // namespace app
