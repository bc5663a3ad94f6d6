/*
 * Creates, names and deletes a document's filters, and turns their conditions into text for users.
 * `newElement` gives each filter the current input request, and `setInputRequest` passes a new one
 * on to those that exist. For display, `getConditionDisplayText` joins the texts of the single
 * values, which `getValueDisplayText` makes with DisplayTexts in the formats of the current
 * settings. Pseudo fields get their texts from one table that is read in both directions.
 */
#include "app/filters/filter_handler.h"

#include <algorithm>

#include "app/base/dates/date_time.h"
#include "app/base/texts/number_format.h"
#include "app/data/data_table_handler.h"
#include "app/filters/literals.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"

namespace app {
namespace {

using Shown = RyFilterHandler::Shown;

struct PseudoFieldText {
  int code;
  TextView text;
};
// The texts are shown and also parsed back, so each must be unique. They stand here without a
// leading blank, because parsing removes blanks before it compares.
constexpr PseudoFieldText kPseudoFieldTexts[] = {
    {FilterField::kInputBox, u"<input>"},
    {FilterField::kToday, u"<today>"},
    {FilterField::kSummaryBarLevel, u"<Summary bar level>"},
};

// A visitor with one overload for each kind of value. `inCell` is worked out from `shown` and must
// therefore be declared after it.
struct DisplayTexts {
  const RyDataTableHandler& tables;
  Text dateFormat;
  NumberFormat numberFormat;
  Shown shown;
  bool inCell = shown == Shown::inCell;

  Text operator()(std::monostate) const { return {}; }

  Text operator()(CompOp op) const {
    // An operator without code and type has not been chosen yet and shows as nothing; one that has
    // a type but no code is invalid.
    if (op.code() == 0) return op.type == FilterType::none ? u"" : u"<invalid>";
    return Text(inCell ? op.words() : op.symbol());
  }

  Text operator()(ConnOp connection) const {
    switch (connection) {
      case ConnOp::end:
        return {};
      case ConnOp::all:
        return inCell ? u"and" : u"AND";
      case ConnOp::any:
        return inCell ? u"or" : u"OR";
    }
    return inCell ? u"<invalid_op>" : u"<INVALID_OP>";
  }

  // Negative codes have fixed texts. Messages show the name of the field alone, as in "[Name]",
  // and nothing for an unknown field; the other forms leave the text to the tables.
  Text operator()(const FilterField& field) const {
    if (field.code == FilterField::kOtherFilter) return u"<FILTER>'" + field.filterName + u'\'';
    if (field.code < 0) {
      const Text text = RyFilterHandler::getPseudoFieldText(field.code);
      return inCell ? Text(trimLeft(text)) : text;
    }
    if (shown == Shown::inMessage) {
      const RyDataTableField* const own = tables.getDataTableFieldByEncryptedYcDCEntry(field.code);
      return own ? u'[' + own->getName() + u']' : Text();
    }
    return tables.getFieldTextByEncryptedYcDCEntry(
        field.code, {.brackets = true, .blankBeforePseudoField = !inCell});
  }

  Text operator()(std::int64_t number) const { return toText(number); }
  Text operator()(FixedPoint number) const {
    return numberFormat.withOwnSign(fixedPointText(number));
  }
  Text operator()(double number) const { return numberFormat.withOwnSign(toText(number, 6)); }
  Text operator()(const Text& text) const { return inCell ? text : RyTool::quoteString(text); }

  // The time is shown when the date has one, whatever the settings say. With the format
  // "DD.MM.YYYY hh:mm", a date without a time uses "DD.MM.YYYY"; with "DD.MM.YYYY", a date with a
  // time gets " hh:mm" added.
  Text operator()(const FilterDate& date) const {
    if (!date.time) return inCell ? u"" : u"<no entry>";
    constexpr TextView kTimePart = u" hh:mm";
    const std::size_t timePart = dateFormat.find(kTimePart);
    Text format = dateFormat;
    if (!isDateWithHourAndMin(SingleOperand(date))) {
      // Cuts from the time part to the end. If the format has none, the position is `npos` and the
      // whole format stays.
      format = format.substr(0, timePart);
    } else if (timePart == Text::npos) {
      format += kTimePart;
    }
    KlBADateTime time;
    time.setLocalTime(*date.time);
    Text text;
    time.formatDateString(text, format);
    return text;
  }

  Text operator()(const OperandList& list) const {
    // Even in a cell, the items are written as in a description. Strings then have quotes, and a
    // comma inside one can't be taken for the next item.
    const DisplayTexts described{tables, dateFormat, numberFormat,
                                 inCell ? Shown::inDescription : shown};
    Text text;
    for (const SingleOperand& item : list.items) {
      // The comma goes before each item but the first, so 1, 2 and 3 give "{1,2,3}" and an empty
      // list gives "{}".
      text += (&item == &list.items.front() ? u"" : u",") + described(item);
    }
    return u'{' + text + u'}';
  }

  // Takes a variant apart. If it holds another variant, the call comes back here until one of the
  // overloads above fits.
  template <class... Kinds>
  Text operator()(const std::variant<Kinds...>& value) const {
    return std::visit(*this, value);
  }
};

}  // namespace

// The interface and the tables are kept as references and must outlive the handler.
RyFilterHandler::RyFilterHandler(RyGlobalDataHolder& holder, const RyInterface& interface,
                                 const RyDataTableHandler& tables)
    : ElementHandler({.type = ElementType::filter, .baseName = u"Filter", .registers = true},
                     &holder),
      interface_(interface),
      tables_(tables) {}

std::unique_ptr<RyAttribute> RyFilterHandler::newElement() const {
  auto filter = std::make_unique<RyFilter>(interface_, tables_);
  filter->setInputRequest(inputRequest_);
  return filter;
}

RyFilter& RyFilterHandler::newFilter(TextView name, TableKind table) {
  Text generated;
  // Runs only if no name was given, and ends with the first free number: if "New Filter 0" is
  // taken, "New Filter 1" is next. `name` then points into `generated`, which must live until the
  // name is set.
  for (int number = 0; name.empty(); ++number) {
    generated = u"New Filter " + toText(number);
    if (!getElementList().isNameInUse(generated)) name = generated;
  }
  RyFilter& filter = add(newElement());
  filter.setName(name);
  filter.setIDString(u"NEWID" + generated);
  filter.setTableType(table);
  return filter;
}

void RyFilterHandler::deleteFilterByName(TextView name) {
  if (RyFilter* filter = find(name)) deleteElement(*filter);
}

void RyFilterHandler::deleteLastFilter() {
  if (RyFilter* filter = at(size() - 1)) deleteElement(*filter);
}

void RyFilterHandler::setInputRequest(RyFilter::InputRequest request) {
  inputRequest_ = std::move(request);
  // Each filter has its own copy, so those that exist must be told; later ones get theirs in
  // `newElement`.
  for (RyFilter& filter : *this) filter.setInputRequest(inputRequest_);
}

// The formats are fetched at each call, so a change of the settings shows at once.
Text RyFilterHandler::getValueDisplayText(const RyFilterValue& value, Shown shown) const {
  const RySettingsData& settings = getGlobalDataHolder()->getSettingsData();
  return DisplayTexts{tables_, settings.getDateOutputFormat(),
                      NumberFormat(settings.getDoubleOutputFormat()), shown}(value);
}

Text RyFilterHandler::getConditionDisplayText(const RyFilter& filter, Shown shown) const {
  const RyFilterValueArr& values = filter.getValueArr();
  Text text;
  for (int position = 0; position < values.size(); ++position) {
    const bool beginsSubcondition = position % RyFilterValueArr::kValuesPerSubcondition == 0;
    // Two blanks stand between subconditions and one between the values within them.
    if (position > 0) text += beginsSubcondition ? u"  " : u" ";
    // The last value isn't shown, but the blank before it has been added already, so the line ends
    // with a blank.
    if (position + 1 == values.size()) break;
    // Pseudo fields bring a blank of their own, which would double the separator.
    text += trimLeft(getValueDisplayText(values.getValue(position), shown));
  }
  return text;
}

Text RyFilterHandler::getPseudoFieldText(int code) {
  const auto row = std::ranges::find(kPseudoFieldTexts, code, &PseudoFieldText::code);
  return row == std::end(kPseudoFieldTexts) ? Text() : u' ' + Text(row->text);
}

// Blanks in front are ignored, so the result of `getPseudoFieldText` can be read back. Otherwise
// the text must match exactly: "<Today>" or a blank at the end gives `kNone`.
int RyFilterHandler::parsePseudoFieldText(TextView text) {
  const auto row = std::ranges::find(kPseudoFieldTexts, trimLeft(text), &PseudoFieldText::text);
  return row == std::end(kPseudoFieldTexts) ? FilterField::kNone : row->code;
}

}  // namespace app
