#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/text.h"
#include "foundation/time/base_system.h"
#include "foundation/time/date_template.h"

namespace foundation {

// Writes times as texts and reads them, by a format such as "DD.MM.YYYY;hh:mm:ss;".
//
// Runs of the letters of DateField are fields, all else stands for itself. "TS" and "TT" are date
// and time as is usual in the client's language, "TL" is the long date. A backslash makes the next
// character an ordinary one. "/e" is left out; with it midnight is written as 24:00 of the day
// before, and fields that a text lacks are those of the period's end.
class KlDateFormat : public KlObject {
  KL_CLASS(1021)

 public:
  explicit KlDateFormat(KlSystem* system = nullptr);
  KlDateFormat(KlSystem* system, std::u16string_view text, bool isParseFormat);

  // A format that reads texts has two letters for the day, two or three for the month, and two or
  // four for the year: Result::badDateText otherwise, and nothing changes.
  void setup(std::u16string_view text, bool isParseFormat);
  const KlString& getFormat() const { return *formatText_; }
  bool isParseFormat() const { return isParseFormat_; }
  // Differs for all formats of the process: a text that is kept tells by it how it was made.
  std::uint32_t serial() const { return serial_; }

  // Of the month abbreviations; "TS" and "TT" become what the client's settings now make of them.
  // Result::unknownLanguage for another than English (1) and German (2).
  void setLanguage(int language);
  void setVariableParsing(bool on) { variableParsing_ = on; }
  bool getVariableParsing() const { return variableParsing_; }

  // The text of a time, empty for none. Derived formats replace it.
  virtual KlString formatTime(Seconds time) const { return timeToString(time); }
  // Each field in the place and width of its letters. Of a field that occurs twice the first keeps
  // its letters, as do those of derived formats. Result::badDateText for a year of neither 2 nor 4
  // letters.
  KlString timeToString(Seconds time) const;

  // Reads a text; 0 when it is too short or names no existing date. Result::badDateText when no
  // month has that name, or the format is for writing only.
  Seconds stringToTime(std::u16string_view text) const;
  // Fields stand where the format has them, but a number with fewer digits draws the rest closer.
  // What the format lacks is taken from today.
  Seconds constStringToTime(std::u16string_view text) const;
  // Whether a text is written in this format, though its numbers may be shorter and its signs
  // others. The operations above take for a date whatever has digits in the right places.
  bool isWrittenSo(std::u16string_view text) const;
  // Only D, M, Y, h, m and s count, each where it first occurs in the format.
  Seconds variableStringToTime(std::u16string_view text) const;

  void fields(Fields& fields) override;

 protected:
  // A time as people read it.
  struct LocalTime {
    DayNumber day;
    MonthDayYear date;
    int hour;  // 24 at the end of a period
    int minute;
    int second;
  };

  // A text with fields of natural length, which a derived format writes together with this one:
  //   FlowingText text = beginFlowingText(time, true);
  //   while (const auto field = getTokenKind(text)) appendTokenText(text, its own text for it);
  struct FlowingText {
    LocalTime time;
    bool handBackPrefixed;
    std::size_t token = 0;  // the one that the derived format has to write
    std::u16string text;
  };
  // With `handBackPrefixed` all fields with "T" are left to the derived format.
  FlowingText beginFlowingText(Seconds time, bool handBackPrefixed) const;
  // Nothing at the end of the text.
  std::optional<DateField> getTokenKind(const FlowingText& flowing) const;
  // Appends the derived format's text, or for an empty one the quarter, month or weekday; then all
  // up to the next field that the derived format has to write.
  void appendTokenText(FlowingText& flowing, std::u16string_view fieldText) const;

  // "TL", in the order that is usual for the user.
  std::u16string writeLongDate(const LocalTime& time, std::u16string_view weekday,
                               std::u16string_view month) const;

  const DateTemplate& getTemplate() const { return template_; }
  KlBaseSystem& settings() const { return KlBaseSystem::of(system_); }

 private:
  LocalTime localTimeOf(Seconds time) const;
  std::u16string numberOf(const DateToken& token, const LocalTime& time) const;
  std::u16string wordOf(DateField field, const LocalTime& time) const;
  int yearBehindWeek(const LocalTime& time) const;
  void continueFlowingText(FlowingText& flowing) const;
  void appendToken(FlowingText& flowing, std::u16string_view text) const;

  void checkParsing(const char* operation) const;
  int completeYear(int year) const;
  int monthOf(std::u16string_view abbreviation, const char* operation) const;
  int determinePositionAndValue(std::u16string_view text, std::size_t& position) const;

  KlSystem* system_;  // not held
  const std::uint32_t serial_;
  Ref<KlString> formatText_;
  DateTemplate template_;
  bool isParseFormat_ = true;
  bool variableParsing_ = false;
  Language language_ = Language::english;
};

}  // namespace foundation
