/*
 * Turns one element into a line of text that can be passed on, and such a line back into a new
 * element of a handler. Export writes a clone into a scratch configuration, escapes it, puts a
 * checksum in front and scrambles both. Import undoes these steps in reverse and adds the element
 * only after every check has passed.
 */
#include "app/elements/portable_text.h"

#include <numeric>
#include <optional>

#include "app/base/configuration/ini_file.h"
#include "app/elements/handler.h"

// The text is ":0:", and then, scrambled, a checksum and the element's sections on one line.
namespace app {
namespace {

constexpr TextView kVersionMark = u":0:";
constexpr TextView kUpperDigits = u"0123456789ABCDEF";
constexpr TextView kLowerDigits = u"0123456789abcdef";
constexpr char16_t kFirstPrintable = u' ';

Text hexByte(unsigned value, TextView digits) {
  return {digits[value >> 4 & 15], digits[value & 15]};
}

// Only the low eight bits of the sum are kept: "AB" gives 65 + 66 = 131, thus "83".
Text checksumOf(TextView text) {
  return hexByte(std::accumulate(text.begin(), text.end(), 0u), kLowerDigits);
}

// Undoes itself.
Text scrambled(Text text) {
  unsigned counter = 7;
  for (char16_t& unit : text) {
    // Only the low four bits change, so this test gives the same answer on the way back. The first
    // "A", 0x41, becomes 0x41 ^ 7 = 0x46, "F". The counter also advances over units that are
    // skipped.
    if (unit & 0xF0) unit = static_cast<char16_t>(unit ^ (counter & 0x0F));
    ++counter;
  }
  return text;
}

Text escaped(TextView text) {
  Text result;
  for (const char16_t unit : text) {
    if (unit == u'\\' || unit < kFirstPrintable) result += u'\\';
    if (unit < kFirstPrintable) {
      result += hexByte(unit, kUpperDigits);
    } else {
      result += unit;
    }
  }
  return result;
}

// The control character whose two digits start the text.
std::optional<char16_t> controlCharacterAt(TextView text) {
  if (text.size() < 2) return std::nullopt;
  const std::size_t high = kUpperDigits.find(text[0]), low = kUpperDigits.find(text[1]);
  // A failed search gives npos, which is also greater than 1. "0A" gives 10, a line feed; "20" is
  // refused.
  if (high > 1 || low == TextView::npos) return std::nullopt;
  return static_cast<char16_t>(high * 16 + low);
}

Text unescaped(TextView text) {
  Text result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // The backslash is added first and then kept, or replaced by the control character. One that
    // starts no known sequence stays as it is.
    result += text[i];
    if (text[i] != u'\\') continue;
    const TextView rest = text.substr(i + 1);
    if (rest.starts_with(u'\\')) {
      ++i;
    } else if (const auto control = controlCharacterAt(rest)) {
      result.back() = *control;
      i += 2;
    }
  }
  return result;
}

// Empty when the text does not start with a section's header.
TextView firstSectionOf(TextView configuration) {
  const std::size_t end = configuration.find(u'\n');
  // An empty first line fails at starts_with, so end - 1 is not reached with end at 0.
  if (end == TextView::npos || !configuration.starts_with(u'[') || configuration[end - 1] != u']') {
    return {};
  }
  return configuration.substr(1, end - 2);
}

}  // namespace

ExportedElement getElementAsText(const RyHandler& handler, TextView name) {
  if (name.empty()) return {PortableStatus::noName};
  const KlBAListItemObList& list = handler.getElementList();
  const int index = list.getIndexByName(name, Match::exact);
  if (index < 0) return {PortableStatus::noSuchElement};

  // Writing counts as saving, so a copy is written.
  KlBAIniFile ini = KlBAIniFile::scratch();
  handler.cloneElement(static_cast<const RyAttribute&>(*list.getObjectByIndex(index)))
      ->writeSettings(ini, handler.getElementSectionName(index), true);
  const Text line = escaped(ini.getContents());
  return {PortableStatus::done, Text(kVersionMark) + scrambled(checksumOf(line) + line)};
}

ImportedElement createElementFromText(RyHandler& handler, TextView text) {
  if (!text.starts_with(kVersionMark)) return {PortableStatus::notAnElementText};
  const Text plain = scrambled(Text(text.substr(kVersionMark.size())));
  // The length is tested first, because substr(2) throws on a shorter text.
  if (plain.size() < 2 || !equalIgnoringCase(plain.substr(0, 2), checksumOf(plain.substr(2)))) {
    return {PortableStatus::wrongChecksum};
  }
  const Text configuration = unescaped(plain.substr(2));
  const TextView section = firstSectionOf(configuration);
  if (section.empty() || !handler.isSectionOfItsKind(section)) return {PortableStatus::wrongKind};

  KlBAIniFile ini = KlBAIniFile::scratch(configuration);
  std::unique_ptr<RyAttribute> element = handler.readElement(ini, section);
  if (!element) return {PortableStatus::notCreated};
  if (handler.getElementList().isNameInUse(element->getName(), Match::exact)) {
    return {PortableStatus::nameInUse};
  }
  element->setModified(true);
  // The name that was read belongs to the imported text, not to a section of this handler.
  element->setSectionName({});
  handler.noteChange();
  return {PortableStatus::done, &handler.addElement(std::move(element))};
}

}  // namespace app
