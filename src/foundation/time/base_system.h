#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>

#include "foundation/core/error.h"
#include "foundation/core/system.h"
#include "foundation/time/date_template.h"
#include "foundation/time/local_clock.h"
#include "foundation/time/names.h"

namespace foundation {

class KlDateFormat;
class KlDoubleFormat;

// How a saved chart is written.
enum class ArchiveMode : std::int32_t {
  text = 1,
  binary = 2,
  compressedText = 3,
  compressedBinary = 4,
};

// The settings that one client has made for the whole library: time origin and daylight saving,
// language, formats, archives, error reports.
class KlBaseSystem : public KlSystem {
  KL_CLASS(166)

 public:
  explicit KlBaseSystem(KlSystem* owner = nullptr);
  ~KlBaseSystem() noexcept override;
  KlBaseSystem(const KlBaseSystem&) = delete;
  KlBaseSystem& operator=(const KlBaseSystem&) = delete;

  // The settings behind any system object. Result::wrongClass when it has none.
  static KlBaseSystem& of(KlSystem* system);

  void init() override;
  KlSystem* getSubsystemObj(ClassId id) override { return id == classId ? this : nullptr; }
  void setSubsystemObj(KlSystem*) override {}
  KlSystem* owner() const { return owner_; }

  // What callers in a loop ask, in place of a KlTime or KlDate for each value.
  LocalClock clock;

  // On: takes rules and biases from the time zone of the machine, once. Off: keeps them.
  void setUseSystemTimeZone(bool on);
  bool usesSystemTimeZone() const { return usesSystemTimeZone_; }

  // Result::unknownLanguage for another language than English (1) and German (2). The date formats
  // follow.
  void setLanguage(int language);
  Language language() const { return language_; }

  // The format through which times are read and written where no other is given, and the one for
  // times that are shown. Both are made on first use.
  KlDateFormat* getDateFormat();
  KlDateFormat* getStandardDateFormat();
  const KlString& getDateFormatText();
  const KlString& getStandardDateFormatText();
  void setDateFormat(KlDateFormat* format);
  void setDateFormat(std::u16string_view text);
  void setStandardDateFormat(KlDateFormat* format);
  void setStandardDateFormat(std::u16string_view text);
  // Makes the default date format: "DDMMMYY", "YY/MM/DD", or with others "DD.MM.YYYY;hh:mm:ss;".
  enum DateFormatMode { monthByName = 2, yearFirst = 3 };
  void setDateFormatMode(int mode);
  int getDateFormatMode() const { return dateFormatMode_; }
  // Whether date formats read texts by their letters alone (KlDateFormat::variableStringToTime).
  void setVariableParsing(bool on);
  bool getVariableParsing() const { return variableParsing_; }

  // Date formats are shared: one object for each class, use and text.
  KlDateFormat* findFormat(ClassId formatClass, std::u16string_view text, bool isParseFormat) const;
  void registerFormat(KlDateFormat* format);
  // What the short date and the time of day look like: DatePatterns::usualIn, until patterns
  // are set.
  DatePatterns getDatePatterns() const;
  void setDatePatterns(const DatePatterns& patterns);

  // The same for numbers; both are "I.DDDDDD" until set.
  KlDoubleFormat* getDoubleFormat();
  KlDoubleFormat* getStandardDoubleFormat();
  const KlString& getDoubleFormatText();
  const KlString& getStandardDoubleFormatText();
  void setDoubleFormat(KlDoubleFormat* format);
  void setDoubleFormat(std::u16string_view text);
  void setStandardDoubleFormat(KlDoubleFormat* format);
  void setStandardDoubleFormat(std::u16string_view text);

  // Sees the code and the text of an error, in a buffer of at least 256 units that it may change,
  // and answers the code to report instead.
  using ErrorCallback = std::int32_t (*)(std::int32_t code, char16_t* text);
  void setErrorCallback(ErrorCallback callback) { errorCallback_ = callback; }
  ErrorCallback getErrorCallback() const { return errorCallback_; }
  // Hands an error to the callback and answers the code that the client gets to see. With
  // `reportAllErrors` off only those of the memory reach the callback.
  std::int32_t reportError(std::int32_t clientNumber, const KlError& error) const;

  // Counts the commands that change something, unless the counter is −1; it starts again at 0.
  void countCommand();

  bool reportAllErrors = true;
  ArchiveMode archiveMode = ArchiveMode::text;
  std::int32_t commandCount = 0;
  // Settings that only the commands of the engine read.
  std::int16_t interfaceVersion = 0;
  Ref<KlObject> calendarTexts;  // month, weekday and other words for the engine's date formats
  bool calendarTextsReplaced = false;
  // The height of a screen pixel in world units, asked by numeric axes; set by the graphics.
  std::function<double()> pixelHeight;

 private:
  using FormatKey = std::tuple<ClassId, bool, std::u16string>;

  template <class Action>
  void forEachDateFormat(Action action);
  KlDateFormat* shareDateFormat(std::u16string_view text, bool isParseFormat);

  KlSystem* owner_;  // not held
  ErrorCallback errorCallback_ = nullptr;
  bool usesSystemTimeZone_ = false;
  Language language_ = Language::english;
  int dateFormatMode_ = 1;
  bool variableParsing_ = false;
  std::optional<DatePatterns> datePatterns_;
  std::map<FormatKey, Ref<KlDateFormat>> formats_;
  Ref<KlDateFormat> dateFormat_;
  Ref<KlDateFormat> standardDateFormat_;
  Ref<KlDoubleFormat> doubleFormat_;
  Ref<KlDoubleFormat> standardDoubleFormat_;
};

}  // namespace foundation
