#pragma once

#include "app/base/dates/date_format.h"
#include "platform/ui/controls/pickers/date_picker.h"
#include "ui/names.h"

namespace app {
class RyGlobalDataHolder;
}

namespace ui {

// From a layout such as "DD.MM.YYYY hh:mm". Weeks and quarters are left out.
DateFormat convertToPickerFormat(TextView layout);

// A date picker that speaks the application's layouts: one for the texts that go in and out, and
// one for the user. At first it shows the settings' input format, and offers the hundred years from
// their base year on.
class RyDateTimeCtrl : public DatePicker {
 public:
  explicit RyDateTimeCtrl(app::RyGlobalDataHolder& holder,
                          Value<std::optional<DateTime>> value = {});

  const Text& getValueLayout() const { return valueLayout_; }
  void setValueLayout(TextView layout) { valueLayout_ = layout; }
  const Text& getDisplayLayout() const { return displayLayout_; }
  void setDisplayLayout(TextView layout);

  // False, and nothing changes, for what is no date. An empty text is one where it may be empty.
  bool setValueText(TextView text);
  Text getValueText() const { return write(getDate(), valueLayout_); }
  Text getDisplayText() const { return shownText(); }

  // An empty text is the usual bound, and one that is no date leaves that end open.
  struct RangeText {
    Text minimum = {};
    Text maximum = {};
  };
  void setRangeText(const RangeText& bounds);
  RangeText getRangeText() const;
  void resetRange() { setRangeText({}); }

  // The same in the engine's seconds.
  bool setValueNumber(uint32_t seconds);
  uint32_t getValueNumber() const { return secondsOf(getDate()); }
  void setRangeNumber(uint32_t minimum, uint32_t maximum);
  std::pair<uint32_t, uint32_t> getRangeNumber() const;

 private:
  std::optional<DateTime> read(TextView text, TextView layout) const;
  static Text write(std::optional<DateTime> date, TextView layout);
  std::optional<DateTime> dateOf(uint32_t seconds) const;
  uint32_t secondsOf(std::optional<DateTime> date) const;  // 0 for none
  DateRange usualRange() const;

  app::RyGlobalDataHolder& holder_;
  int baseYear_;
  Text valueLayout_{app::kDefaultDateFormat};
  Text displayLayout_;
};

// A date that is kept in the engine's seconds, where 0 is none.
Value<std::optional<DateTime>> asDate(app::RyGlobalDataHolder& holder, Value<uint32_t> seconds);

}  // namespace ui
