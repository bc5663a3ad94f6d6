#pragma once

#include <array>
#include <chrono>

#include "platform/ui/controls/control.h"

namespace controls {

using Day = std::chrono::local_days;

Day today();

// English ones at first.
struct CalendarWords {
  CalendarWords();

  std::array<Text, 12> months;
  std::array<Text, 7> weekdays;  // from Sunday on
  std::chrono::weekday firstOfWeek = std::chrono::Monday;

  // Two letters or three, by which all weekdays can be told apart.
  Text shortNameOf(std::chrono::weekday weekday) const;
};

// The six weeks around the month of one day. The arrows move that day, Page Up and Page Down by
// months and with Control by years.
class MonthCalendar final : public Control {
 public:
  std::function<void(Day)> onChoose;  // by a click, Enter or Space
  CalendarWords words;

  void show(Day day, Day earliest, Day latest);

  Size naturalSize() const override;
  bool keyDown(const Input& input) override;
  Rect rectOf(Day day) const;
  Rect turnButton(bool forwards) const;

 private:
  Size cellSize() const { return {theme().scaled(30), theme().scaled(26)}; }
  Rect rectAt(int row, int column) const;  // the title and the weekdays are the first two rows
  Day firstShownDay() const;
  std::vector<Day> shownDays() const;
  bool offers(Day day) const { return day >= earliest_ && day <= latest_; }
  void goTo(Day day) { day_ = std::clamp(day, earliest_, latest_); }
  void turn(int months);
  void choose(Day day);
  void paintDay(Graphics& graphics, Day day) const;

  void paint(Graphics& graphics) override;
  void release(const Input& input) override;
  bool wheel(const Input& input) override { return turn(input.notches), true; }

  Day day_, earliest_, latest_;
};

}  // namespace controls
