#pragma once

#include "app/base/dates/date_format.h"
#include "app/settings/date_texts.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/pickers/month_calendar.h"
#include "platform/ui/controls/popup.h"
#include "ui/names.h"

namespace app {
class RyGlobalDataHolder;
}

namespace ui {

using DateTime = std::chrono::local_seconds;

// A bound that is missing is open.
struct DateRange {
  std::optional<DateTime> earliest = {};
  std::optional<DateTime> latest = {};

  DateTime nearest(DateTime date) const;
};

// A field for a date or a time of day, which is shown as in the chart. What is typed is read (see
// TypedDates) once the field is left, or stored; what is no date, or lies outside of the range, is
// refused. A click marks one part of it, and Up and Down change that. With a date in its layout it
// drops down a calendar; otherwise it has two arrows.
//
// Layouts are texts such as "DD.MM.YYYY hh:mm". One is for the user: at first the settings' input
// format. The other is for the texts that go in and out.
class RyDateTimeCtrl : public Edit {
 public:
  // Without a value it keeps the date itself.
  explicit RyDateTimeCtrl(app::RyGlobalDataHolder& holder,
                          Value<std::optional<DateTime>> value = {});

  bool mayBeEmpty = false;
  std::function<void()> onCloseUp;  // the calendar has closed, with a chosen day or without

  std::optional<DateTime> getDate() const { return date_; }  // without what is being typed
  void setDate(std::optional<DateTime> date);

  const Text& getValueLayout() const { return valueLayout_; }
  void setValueLayout(TextView layout) { valueLayout_ = layout; }
  // A date may also be typed as its data field has it.
  void setDisplayLayout(TextView layout, TextView formOfField = {});

  // False, and nothing changes, for what is no date. An empty text is one where it may be empty.
  bool setValueText(TextView text);
  Text getValueText() const { return write(date_, valueLayout_); }
  Text getDisplayText() const;

  // It limits what the user enters, not what is set: at first to the hundred years from the
  // settings' base year on. An empty text is the usual bound, and one that is no date leaves that
  // end open.
  struct RangeText {
    Text minimum = {};
    Text maximum = {};
  };
  void setRangeText(const RangeText& bounds);
  RangeText getRangeText() const;
  void resetRange() { setRangeText({}); }

  // The same in the engine's seconds.
  bool setValueNumber(uint32_t seconds);
  uint32_t getValueNumber() const;  // 0 for none
  void setRangeNumber(uint32_t minimum, uint32_t maximum);

  void openCalendar();
  bool isCalendarOpen() const { return popup_.isOpen(); }
  MonthCalendar& calendar() { return calendar_; }

  Size naturalSize() const override;
  bool keyDown(const Input& input) override;
  bool type(TextView text) override;
  void press(const Input& input) override;
  void release(const Input& input) override;

 protected:
  void refresh() override;
  void focusChanged(bool has) override;

 private:
  const app::DateReader& reader() const { return typed_->ofPlace(); }
  std::optional<DateTime> read(TextView text, TextView layout) const;
  static Text write(std::optional<DateTime> date, TextView layout);
  Text show(DateTime date) const;
  DateRange usualRange() const;

  Refusal take(const Text& typed);
  bool enter(std::optional<DateTime> date);  // in the user's name; false when it was that already
  void step(int count);
  std::optional<app::DatePart> partAtCaret() const;
  void mark(const app::DatePart& part);
  void chooseDay(Day day);
  void closeCalendar();

  bool namesDate() const;
  int buttonWidth() const override { return theme().scaled(24); }
  void paint(Graphics& graphics) override;
  void doubleClick(const Input& input) override;
  bool wheel(const Input& input) override;

  app::RyGlobalDataHolder& holder_;
  Value<std::optional<DateTime>> value_;
  std::optional<DateTime> date_;
  DateRange range_;
  Text valueLayout_{app::kDefaultDateFormat};
  Text displayLayout_;
  std::optional<app::TypedDates> typed_;
  MonthCalendar calendar_;
  Popup popup_{calendar_};
};

// A date that is kept in the engine's seconds, where 0 is none.
Value<std::optional<DateTime>> asDate(app::RyGlobalDataHolder& holder, Value<uint32_t> seconds);

}  // namespace ui
