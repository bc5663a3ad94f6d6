#pragma once

#include <optional>
#include <vector>

#include "app/filters/filter.h"
#include "ui/names.h"

namespace app {
class RyFilterHandler;
}

// What the filter dialogs edit, without a window.
namespace ui {

// The values of one filter as the texts of cells, and what a cell offers.
class FilterCells {
 public:
  FilterCells(const app::RyFilter& filter, const app::RyFilterHandler& handler)
      : filter_(filter), handler_(handler) {}

  Text show(const app::RyFilterValue& value) const;
  // A constant that was typed; nothing when it is none of that type. Dates are picked.
  std::optional<app::SingleOperand> parse(app::FilterType type, TextView typed) const;
  Text dateFormat(bool withHourAndMinute) const;
  Text dateFormatOf(const app::FilterField& field) const;  // as the data has its dates

  std::vector<app::RyFilterValue> fields() const;
  static std::vector<app::RyFilterValue> operators(app::FilterType type);
  std::vector<app::RyFilterValue> operands(app::FilterType type) const;  // other than constants

 private:
  std::vector<app::FilterField> dataFields(bool withPseudoFields) const;

  app::RyFilter filter_;  // a copy: the application may delete its own meanwhile
  const app::RyFilterHandler& handler_;
};

// Subconditions whose parts are kept fitting together. All but the last have a connection.
class FilterRows {
 public:
  enum Column { kField, kOperator, kOperand, kConnection, kColumns };

  // What the user has once answered for "<input>" is open again.
  explicit FilterRows(app::RyFilterValueArr values);

  const app::RyFilterValueArr& values() const { return values_; }
  int size() const { return values_.getNoOfSubconditions(); }
  const app::Subcondition& at(int row) const { return values_.subconditions.at(row); }

  // Any of its four values. A field for the row behind the last adds a subcondition.
  void set(int row, const app::RyFilterValue& value);
  void copy(int row);
  void remove(int row);
  // Each takes its connection along, but for the last two: there it stays between them.
  void swapWithNext(int row);

  bool hasDates() const;
  bool comparesHourAndMinute() const { return withHourAndMinute_; }
  void compareHourAndMinute(bool exact);

  std::optional<Text> check() const;  // why they make no condition

 private:
  void setField(int row, const app::FilterField& field);
  void complete();

  app::RyFilterValueArr values_;
  bool withHourAndMinute_ = false;
};

Text incompleteLineMessage(int row);
Text invalidCellMessage(int column, int row);

}  // namespace ui
