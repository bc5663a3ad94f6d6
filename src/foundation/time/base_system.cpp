/*
 * Keeps one client's settings and makes its date and number formats when they are first asked for.
 * Date formats made from a text go through shareDateFormat into formats_; one handed in as an
 * object need not be there. A change of language, patterns or parsing reaches the default, the
 * standard and the registered formats through forEachDateFormat. Date formats read the settings
 * back while they parse, so a setting has to be stored before the formats are told.
 */
#include "foundation/time/base_system.h"

#include <algorithm>
#include <vector>

#include "foundation/core/code_page.h"
#include "foundation/time/date_format.h"
#include "foundation/time/number_format.h"
#include "foundation/time/time_zone.h"

namespace foundation {

KlBaseSystem::KlBaseSystem(KlSystem* owner) : owner_(owner) {}
// Defined here because the Ref members need the complete format classes, which the header only
// declares.
KlBaseSystem::~KlBaseSystem() noexcept = default;

KlBaseSystem& KlBaseSystem::of(KlSystem* system) {
  KlSystem* base = system ? system->getSubsystemObj(classId) : nullptr;
  // A null system fails like one without a base system. The cast below relies on getSubsystemObj
  // answering this id with nothing but a KlBaseSystem.
  if (!base) fail(Result::wrongClass, system, "KlBaseSystem::of: no base system");
  return *static_cast<KlBaseSystem*>(base);
}

void KlBaseSystem::init() { dateFormatMode_ = 1; }

void KlBaseSystem::setUseSystemTimeZone(bool on) {
  // Only the change from off to on reads the machine's zone; to read it again, switch off and on.
  if (on && !usesSystemTimeZone_) clock.setTimeZone(readSystemTimeZone());
  usesSystemTimeZone_ = on;
}

template <class Action>
void KlBaseSystem::forEachDateFormat(Action action) {
  // These two may also be in formats_ and are then visited twice, so an action must do no harm
  // when repeated. They are visited apart because a format set as an object may be unregistered.
  if (dateFormat_) action(*dateFormat_);
  if (standardDateFormat_) action(*standardDateFormat_);
  for (const auto& [key, format] : formats_) action(*format);
}

void KlBaseSystem::setLanguage(int language) {
  getDateFormat()->setLanguage(language);  // refuses a bad one
  // Stored only after the default format has accepted the language, so a refused one changes
  // nothing here, and before the loop, because each format parses its template anew with the
  // patterns of language_.
  language_ = static_cast<Language>(language);
  forEachDateFormat([language](KlDateFormat& format) { format.setLanguage(language); });
}

void KlBaseSystem::setDatePatterns(const DatePatterns& patterns) {
  datePatterns_ = patterns;
  // Setting the same language again makes the formats parse their texts with the new patterns.
  setLanguage(static_cast<int>(language_));
}

DatePatterns KlBaseSystem::getDatePatterns() const {
  return datePatterns_ ? *datePatterns_ : DatePatterns::usualIn(language_);
}

KlDateFormat* KlBaseSystem::findFormat(ClassId formatClass, std::u16string_view text,
                                       bool isParseFormat) const {
  const auto found = formats_.find({formatClass, isParseFormat, std::u16string(text)});
  return found == formats_.end() ? nullptr : found->second.get();
}

void KlBaseSystem::registerFormat(KlDateFormat* format) {
  const FormatKey key{format->isA(), format->isParseFormat(),
                      std::u16string(format->getFormat().view())};
  // If the key is taken, emplace keeps the earlier format and the new one is not held here.
  formats_.emplace(key, format);
}

KlDateFormat* KlBaseSystem::shareDateFormat(std::u16string_view text, bool isParseFormat) {
  if (KlDateFormat* known = findFormat(KlDateFormat::classId, text, isParseFormat)) return known;
  // The local Ref holds the new format until the map does; the plain pointer answered stays valid
  // through the map's reference.
  const Ref<KlDateFormat> format = make<KlDateFormat>(this, text, isParseFormat);
  registerFormat(format.get());
  return format.get();
}

KlDateFormat* KlBaseSystem::getDateFormat() {
  if (!dateFormat_) setDateFormatMode(dateFormatMode_);
  return dateFormat_.get();
}

KlDateFormat* KlBaseSystem::getStandardDateFormat() {
  if (!standardDateFormat_) setStandardDateFormat(u"DD.MM.YYYY;hh:mm:ss;");
  return standardDateFormat_.get();
}

const KlString& KlBaseSystem::getDateFormatText() { return getDateFormat()->getFormat(); }
const KlString& KlBaseSystem::getStandardDateFormatText() {
  return getStandardDateFormat()->getFormat();
}

void KlBaseSystem::setDateFormat(KlDateFormat* format) { dateFormat_ = format; }
void KlBaseSystem::setDateFormat(std::u16string_view text) {
  dateFormat_ = shareDateFormat(text, true);
}
void KlBaseSystem::setStandardDateFormat(KlDateFormat* format) { standardDateFormat_ = format; }
void KlBaseSystem::setStandardDateFormat(std::u16string_view text) {
  // The use is part of the key, so the same text set for reading and for showing gives two
  // objects.
  standardDateFormat_ = shareDateFormat(text, false);
}

void KlBaseSystem::setDateFormatMode(int mode) {
  dateFormatMode_ = mode;
  setDateFormat(mode == monthByName ? u"DDMMMYY"
                : mode == yearFirst ? u"YY/MM/DD"
                                    : u"DD.MM.YYYY;hh:mm:ss;");
}

void KlBaseSystem::setVariableParsing(bool on) {
  variableParsing_ = on;
  forEachDateFormat([on](KlDateFormat& format) { format.setVariableParsing(on); });
}

KlDoubleFormat* KlBaseSystem::getDoubleFormat() {
  if (!doubleFormat_) setDoubleFormat(u"I.DDDDDD");
  return doubleFormat_.get();
}

KlDoubleFormat* KlBaseSystem::getStandardDoubleFormat() {
  if (!standardDoubleFormat_) setStandardDoubleFormat(u"I.DDDDDD");
  return standardDoubleFormat_.get();
}

const KlString& KlBaseSystem::getDoubleFormatText() { return getDoubleFormat()->getFormat(); }
const KlString& KlBaseSystem::getStandardDoubleFormatText() {
  return getStandardDoubleFormat()->getFormat();
}

void KlBaseSystem::setDoubleFormat(KlDoubleFormat* format) { doubleFormat_ = format; }
void KlBaseSystem::setDoubleFormat(std::u16string_view text) {
  doubleFormat_ = make<KlDoubleFormat>(text);
}
void KlBaseSystem::setStandardDoubleFormat(KlDoubleFormat* format) {
  standardDoubleFormat_ = format;
}
void KlBaseSystem::setStandardDoubleFormat(std::u16string_view text) {
  standardDoubleFormat_ = make<KlDoubleFormat>(text);
}

std::int32_t KlBaseSystem::reportError(std::int32_t clientNumber, const KlError& error) const {
  const std::int32_t code = error.getErrorCode();
  constexpr int firstOfMemory = 600, lastOfMemory = 609;
  const bool isReported = reportAllErrors || (code >= firstOfMemory && code <= lastOfMemory);
  if (!isReported || !errorCallback_) return code;
  const std::u16string text =
      fromUtf8("Class " + std::to_string(error.getClassId()) + ": " + error.what() + " (Client #" +
               std::to_string(clientNumber) + ")");
  // The vector starts out as zeros, so the copied text is terminated: 60 units get a buffer of
  // 256, 300 units one of 301.
  std::vector<char16_t> buffer(std::max<std::size_t>(text.size() + 1, 256));
  std::copy(text.begin(), text.end(), buffer.begin());
  return errorCallback_(code, buffer.data());
}

void KlBaseSystem::countCommand() {
  // Going from INT32_MAX to 0 avoids overflow and never reaches −1, which would stop the counting.
  if (commandCount != -1) commandCount = commandCount == INT32_MAX ? 0 : commandCount + 1;
}

}  // namespace foundation
