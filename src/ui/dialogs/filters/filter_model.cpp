/*
 * Turns the parts of a filter into cell texts and typed text into constants, lists what a cell can
 * offer, and edits a list of subconditions. `FilterCells` works on its own copy of the filter and
 * changes nothing. `FilterRows` takes changes through `set`, which adapts the operand, the date
 * mask and the connections to one another, so that a caller can pass one part of a row at a time.
 * An edit may leave a row incomplete; `check` finds that out before the rows are used. Rows count
 * from zero here and from one in messages.
 */
#include "ui/dialogs/filters/filter_model.h"

#include <algorithm>

#include "app/base/texts/number_format.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table_handler.h"
#include "app/data/field_dates.h"
#include "app/data/interface.h"
#include "app/filters/filter_handler.h"
#include "app/filters/literals.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/settings_data.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/dialogs/typed_number.h"

namespace ui {

using app::CompOp;
using app::ConnOp;
using app::FilterField;
using app::FilterType;
using app::InputBox;
using app::Operand;
using app::RyFilterValue;
using app::SingleOperand;
using app::Subcondition;

namespace {

// A list of values or a constant isn't an input box: both variants have to hold the expected
// alternative, first a single operand and in it a field.
bool isInputOperand(const Operand& operand) {
  const auto* const single = std::get_if<SingleOperand>(&operand);
  const auto* const field = single ? std::get_if<FilterField>(single) : nullptr;
  return field && field->code == FilterField::kInputBox;
}

Operand inputOperandOf(FilterType type) {
  return SingleOperand(FilterField{FilterField::kInputBox, type});
}

}  // namespace

Text incompleteLineMessage(int row) {
  return app::formatText(u"Line %d is incomplete", {app::toText(row + 1)});
}

// The column comes first, so `kOperand` in row 0 is reported as field (3,1).
Text invalidCellMessage(int column, int row) {
  return app::formatText(u"Field (%d,%d) is invalid",
                         {app::toText(column + 1), app::toText(row + 1)});
}

// Cells

Text FilterCells::show(const RyFilterValue& value) const {
  const auto* const op = std::get_if<CompOp>(&value);
  // An operator with code 0 counts as not chosen, as in `FilterRows::check`, so its cell stays
  // blank.
  if (op && op->code() == 0) return {};
  return handler_.getValueDisplayText(value, app::RyFilterHandler::Shown::inCell);
}

// Text is taken as it was typed, spaces included. A number is first read by the configured output
// format and then converted to the type of the field.
std::optional<SingleOperand> FilterCells::parse(FilterType type, TextView typed) const {
  if (type == FilterType::string) return Text(typed);
  const app::NumberFormat format(
      filter_.getInterface().getGlobalDataHolder().getSettingsData().getDoubleOutputFormat());
  // A blank entry counts as zero, whereas one that the format can't read becomes an empty text.
  const Text number = app::trim(typed).empty() ? u"0" : format.read(typed).value_or(Text());
  if (type == FilterType::integer || type == FilterType::filter) {
    return readTypedNumber<std::int32_t>(number);
  }
  const std::optional<double> real = readTypedNumber<double>(number);
  // A date yields nothing here even if the text reads as a number.
  if (!real || type == FilterType::date) return std::nullopt;
  return type == FilterType::real ? SingleOperand(*real) : app::roundToFixedPoint(*real);
}

// That of `show`, so that a date can be typed as it stands there.
Text FilterCells::dateFormat(bool withHourAndMinute) const {
  constexpr TextView kTimePart = u" hh:mm";
  const Text format =
      filter_.getInterface().getGlobalDataHolder().getSettingsData().getDateOutputFormat(
          app::RyGetDateOutputFormatEnum::wholeDate);
  // The format is cut where the time begins, or kept whole if it has none. "DD.MM.YYYY hh:mm:ss"
  // thus becomes "DD.MM.YYYY", or "DD.MM.YYYY hh:mm" with the time; seconds are dropped either
  // way.
  return format.substr(0, format.find(kTimePart)) + Text(withHourAndMinute ? kTimePart : u"");
}

Text FilterCells::dateFormatOf(const FilterField& field) const {
  // Negative codes aren't looked up in the data table; they give an empty text, as does a field
  // without a definition.
  const app::RyDataTableField* const definition =
      field.code < 0
          ? nullptr
          : filter_.getDataTableHandler().getDataTableFieldByEncryptedYcDCEntry(field.code);
  return definition ? Text(app::formatOfDates(definition->getDateFormat())) : Text();
}

std::vector<FilterField> FilterCells::dataFields(bool withPseudoFields) const {
  const bool isForLinks = filter_.getTableType() == app::TableKind::relation;
  std::vector<FilterField> fields;
  for (const Choice<int>& choice :
       listFields(filter_.getDataTableHandler(),
                  {.table = isForLinks ? FieldOffer::kOfLinks : FieldOffer::kOfNodes,
                  .pseudoFields = withPseudoFields,
                  .brackets = true,
                  .sorted = true})) {
    const FilterType type = filter_.getCodeTypeForFieldID(choice.value);
    // Fields without a filter type can't be compared, so they aren't offered.
    if (type != FilterType::none) fields.push_back({choice.value, type});
  }
  return fields;
}

std::vector<RyFilterValue> FilterCells::fields() const {
  // The main data table has the pseudo fields in any case, other tables only while the flag for
  // the link direction is set.
  const bool withPseudoFields = filter_.getTableType() == app::TableKind::mainData ||
                                filter_.getInterface().getParameterData()->getFlag(
                                    app::ParameterFlag::calculateLinkDirection);
  std::vector<FilterField> fields = dataFields(withPseudoFields);
  if (withPseudoFields) {
    // Goes in front of the list, which is already sorted.
    fields.insert(fields.begin(), {FilterField::kSummaryBarLevel, FilterType::integer});
  }
  return {fields.begin(), fields.end()};
}

std::vector<RyFilterValue> FilterCells::operators(FilterType type) {
  std::vector<RyFilterValue> all;
  // Counts up until a code maps to no operator, so the codes have to be without gaps: an operator
  // behind a gap would not be offered.
  for (int code = 1; CompOp::fromCode(code).code() != 0; ++code) {
    if (CompOp::fromCode(code).type == type) all.emplace_back(CompOp::fromCode(code));
  }
  return all;
}

std::vector<RyFilterValue> FilterCells::operands(FilterType type) const {
  if (type == FilterType::filter) return {Operand(SingleOperand(1))};
  // The order is that of the offer: input box, today for dates, then the data fields of the same
  // type.
  std::vector<RyFilterValue> all{inputOperandOf(type)};
  const auto offer = [&](FilterField field) {
    // Both variants are named so that the field ends up inside an operand. A bare `FilterField`
    // would be the field of a row, and `FilterRows::set` would replace that instead of the
    // operand.
    all.emplace_back(std::in_place_type<Operand>, std::in_place_type<SingleOperand>, field);
  };
  if (type == FilterType::date) offer({FilterField::kToday, type});
  for (const FilterField& field : dataFields(/*withPseudoFields=*/false)) {
    if (field.type == type) offer(field);
  }
  return all;
}

// Rows

FilterRows::FilterRows(app::RyFilterValueArr values) : values_(std::move(values)) {
  // One flag serves all rows, so with several date rows the last one decides.
  for (const Subcondition& one : values_.subconditions) {
    if (one.field.type == FilterType::date) withHourAndMinute_ = isDateWithHourAndMin(one.operand);
  }
  values_.reopenInputs();
}

void FilterRows::set(int row, const RyFilterValue& value) {
  // Comes before the row is looked up, because a field may add the very row that `at` then
  // returns.
  if (const auto* const field = std::get_if<FilterField>(&value)) setField(row, *field);
  Subcondition& one = values_.subconditions.at(row);
  if (const auto* const op = std::get_if<CompOp>(&value)) {
    one.op = *op;
    adaptToOperator(one.operand, one.op);
  } else if (const auto* const operand = std::get_if<Operand>(&value)) {
    one.operand = *operand;
  } else if (const auto* const connection = std::get_if<ConnOp>(&value)) {
    one.connection = *connection;
  }
  // Derived anew on each call, so a constant that replaces the input box also clears its state.
  one.inputBox = isInputOperand(one.operand) ? InputBox::open : InputBox::none;
  // Field and operand need the same mask, and the new operand may have come with another one.
  if (one.field.type == FilterType::date) {
    one.field.dateMask = app::makeDateMask(withHourAndMinute_);
    setDateMask(one.operand, one.field.dateMask);
  }
  complete();
}

// A field of another type keeps the comparison if that type has it, and starts with an empty value.
void FilterRows::setField(int row, const FilterField& field) {
  if (row == size()) values_.insertSubcondition(row, {.op = {{}, app::Comparison::equal}});
  Subcondition& one = values_.subconditions.at(row);
  // The new field is stored in any case; operator and operand stay as they are if its type is that
  // of the old one.
  if (std::exchange(one.field, field).type == field.type) return;
  one.op.type = field.type;
  // Code 0 means that the new type lacks this comparison, which is then cleared.
  if (one.op.code() == 0) one.op.comparison = app::Comparison::none;
  // An input box survives the change with the new type; other operands become an empty list of
  // that type.
  one.operand = isInputOperand(one.operand) ? inputOperandOf(field.type)
                                            : Operand(app::OperandList{field.type});
  adaptToOperator(one.operand, one.op);
}

// Gives `any` to each row before the last that still has `end`, as happens when a row is added
// behind it. The last row isn't touched, and an empty list never reaches `back`.
void FilterRows::complete() {
  for (Subcondition& one : values_.subconditions) {
    if (&one == &values_.subconditions.back()) break;
    if (one.connection == ConnOp::end) one.connection = ConnOp::any;
  }
}

void FilterRows::copy(int row) {
  values_.insertSubcondition(row + 1, at(row));
  // A copy of the last row leaves `end` on the original, which now has a successor.
  complete();
}

void FilterRows::remove(int row) {
  values_.deleteSubconditionAt(row);
  // The row that has become the last may still have a connection to the removed one.
  if (size() > 0) values_.subconditions.back().connection = ConnOp::end;
}

void FilterRows::swapWithNext(int row) {
  values_.swapSubconditions(row, row + 1);
  auto& all = values_.subconditions;
  // With A `any`, B `end`, the swap gives B `end`, A `any`. Exchanging the connections makes it B
  // `any`, A `end`, so `end` stays on the last row.
  if (row + 2 == size()) std::swap(all[row].connection, all[row + 1].connection);
}

bool FilterRows::hasDates() const {
  return std::ranges::any_of(values_.subconditions,
                             [](auto& one) { return one.field.type == FilterType::date; });
}

void FilterRows::compareHourAndMinute(bool exact) {
  withHourAndMinute_ = exact;
  // Setting each row's own operand again makes `set` renew the date masks with the new flag.
  for (int row = 0; row < size(); ++row) set(row, at(row).operand);
}

// Reports the first fault from the top. Field and operator are tested before the operand, so the
// validity test sees only rows that have both. An empty list passes.
std::optional<Text> FilterRows::check() const {
  for (int row = 0; row < size(); ++row) {
    if (at(row).field.code == FilterField::kNone || at(row).op.code() == 0) {
      return incompleteLineMessage(row);
    }
    if (!values_.isSubConditionValid(row)) return invalidCellMessage(kOperand, row);
  }
  return std::nullopt;
}

}  // namespace ui
