/*
 * Reads a configuration into sections and entries, answers requests for keys, and writes it back
 * in an encoding chosen by its contents. load() passes the text of the file to parse(), and a
 * failed read sets a flag that makes save() refuse. ask() marks what it finds as used and collects
 * guesses for what it misses; tellMisspeltKeys() sorts these out later, when more keys have been
 * asked for.
 */
#include "app/base/configuration/configuration_file.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "app/base/files/file_access.h"
#include "app/base/files/file_tools.h"
#include "app/base/files/text_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/resource_text.h"

namespace app {
namespace {

constexpr std::size_t kNamedLines = 20;  // in one message

// Tests each UTF-16 unit by itself against windows-1252, whatever code page the system uses. A
// character made of two units therefore doesn't fit.
bool fitsAnsi(TextView text) {
  return std::all_of(text.begin(), text.end(), [](char16_t unit) {
    return foundation::encode(foundation::CodePage::windows1252, unit).has_value();
  });
}

bool isAscii(TextView text) {
  return std::all_of(text.begin(), text.end(), [](char16_t unit) { return unit < 0x80; });
}

// Values ask for UTF-16 sooner than names do.
bool needsUnicode(const IniText& ini) {
  // Comments are treated like values. A key Größe leaves the file ANSI, as windows-1252 has ö and
  // ß; the same word as a value or in a comment asks for UTF-16.
  return std::any_of(ini.sections().begin(), ini.sections().end(), [](const IniSection& section) {
    return !fitsAnsi(section.name) || !std::ranges::all_of(section.commentsAbove, isAscii) ||
           std::any_of(section.entries.begin(), section.entries.end(), [](const IniEntry& entry) {
             return !fitsAnsi(entry.key) || !isAscii(entry.value);
           });
  });
}

}  // namespace

// Sections that are refused get a message each, lines that aren't read share one. Of 23 such lines
// it shows 20 and then dots.
void ConfigurationFile::parse(TextView text) {
  const IniText::Unread unread = ini.parse(text);
  for (const Text& section : unread.sections) {
    KlBAMessenger::showError(formatText(
        u"Your configuration file %s is corrupt.\n[%s] must be unique.", {name, section}));
  }
  if (unread.lines.empty()) return;
  Text lines;
  for (const Text& line : unread.lines | std::views::take(kNamedLines)) lines += u'\n' + line;
  if (unread.lines.size() > kNamedLines) lines += u"\n...";
  KlBAMessenger::showError(
      formatText(u"In your configuration file %s, these lines aren't read:%s", {name, lines}));
}

const IniEntry* ConfigurationFile::ask(IniSection& section, TextView key) {
  if (IniEntry* const found = section.find(key)) {
    found->isUsed = true;
    return found;
  }
  for (const IniEntry& entry : section.entries) {
    // An entry that was asked for under its own name is no misspelling of another.
    if (entry.isUsed || entry.key.empty()) continue;
    // A cheap test before the real comparison: for Colour, Color is looked at and Col isn't.
    if (std::abs(std::ssize(entry.key) - std::ssize(key)) > 1) continue;
    if (isMisspelt(entry.key, key)) misspelt_.push_back({section.name, entry.key, Text(key)});
  }
  return nullptr;
}

void ConfigurationFile::tellMisspeltKeys() {
  // The list is emptied before the first message, so each guess is told or dropped once, and new
  // guesses made meanwhile don't disturb the loop.
  for (const auto& [name, key, meant] : std::exchange(misspelt_, {})) {
    IniSection* const section = ini.findSection(name);
    IniEntry* const entry = section ? section->find(key) : nullptr;
    // A guess lapses if its entry is gone or has been asked for since, or if the key that was
    // missing now exists.
    if (!entry || entry->isUsed || section->find(meant)) continue;
    entry->isUsed = true;  // it is told once
    KlBAMessenger::showError(
        formatText(u"[%1] %2=%3 isn't read. The name of the key may be \"%4\".",
                   {name, key, entry->value, meant}));
  }
}

void ConfigurationFile::load() {
  Text address = name;
  // With this origin an accessor won't try to save to the address when it ends.
  if (KlBATool::isValidURL(address)) origin = Origin::text;
  try {
    KlBAStdioTextFile file;
    file.open(name, KlBAStdioTextFile::Mode::read);
    utf8 = file.getEncoding() == Encoding::utf8;
    parse(file.readRest());
  } catch (const FileError& error) {
    // The flag stays unset here, so that save() can create the file.
    if (error.cause() == FileError::Cause::notFound) return;
    incomplete = true;
    KlBAMessenger::showError(error);
  } catch (const DownloadError& error) {
    incomplete = true;
    KlBAMessenger::showError(error);
  }
}

void ConfigurationFile::save(bool ansiOnly) {
  // Thrown before the file is opened for writing, so what couldn't be read stays on the disk. If
  // saveCopyAs() throws, modified remains set.
  if (incomplete) throw FileError(FileError::Cause::accessDenied, toPath(name));
  saveCopyAs(name, ansiOnly);
  modified = false;
}

void ConfigurationFile::saveCopyAs(TextView path, bool ansiOnly) const {
  Encoding encoding = Encoding::ansi;
  if (!ansiOnly && (utf8 || needsUnicode(ini)))
    encoding = utf8 ? Encoding::utf8 : Encoding::unicode;
  KlBAStdioTextFile file;
  file.open(path, KlBAStdioTextFile::Mode::write, encoding);
  for (const IniSection& section : ini.sections()) file.writeText(ini.toText(section));
  file.close();
}

}  // namespace app
