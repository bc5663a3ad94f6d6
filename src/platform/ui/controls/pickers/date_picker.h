#pragma once

#include "platform/ui/controls/layout.h"
#include "platform/ui/controls/pickers/date_entry.h"
#include "platform/ui/controls/pickers/month_calendar.h"
#include "platform/ui/controls/popup.h"

namespace controls {

// A field for a date or a time of day. Left and Right go from part to part, digits and Up and Down
// change one, and Delete empties a field that may be empty. With a date in its format it drops down
// a calendar; otherwise it has two arrows.
class DatePicker : public Control {
 public:
  // Without a value it keeps the date itself. What is typed is written when the field is left, or
  // stored; steps and chosen days at once.
  explicit DatePicker(Value<std::optional<DateTime>> value = {});

  bool mayBeEmpty = false;
  std::function<void()> onDropDown;
  std::function<void()> onCloseUp;  // with a chosen day or without

  void setFormat(DateFormat format) { entry_.setFormat(std::move(format)); }
  DateRange& range() { return entry_.range; }  // it limits what the user enters, not what is set
  const DateRange& range() const { return entry_.range; }

  std::optional<DateTime> getDate() const { return entry_.get(); }  // with what is being typed
  void setDate(std::optional<DateTime> date);
  Text shownText() const { return entry_.text(); }

  void openCalendar();
  bool isCalendarOpen() const { return popup_.isOpen(); }
  MonthCalendar& calendar() { return calendar_; }

  Size naturalSize() const override;
  bool takesFocus() const override { return true; }
  Refusal store() override;
  bool isTouched() const override { return entry_.isTouched(); }
  bool keyDown(const Input& input) override;
  bool type(TextView text) override;
  void press(const Input& input) override;

 protected:
  void focusChanged(bool has) override;

 private:
  Rect button() const;
  Rect rectOf(int part) const;
  void step(int count);
  void closeCalendar();

  void refresh() override;
  void paint(Graphics& graphics) override;
  bool wheel(const Input& input) override;

  Value<std::optional<DateTime>> value_;
  DateEntry entry_;
  std::optional<DateTime> stored_;
  MonthCalendar calendar_;
  Popup popup_{calendar_};
};

}  // namespace controls
