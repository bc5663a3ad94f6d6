#pragma once

#include "ui/controls/dialog/values.h"
#include "ui/controls/grid/typed_grid.h"

// A column of a table whose rows may be of any type: Column<Row> in columns.h is how one is
// described.
namespace ui {

// That of a check box, a number, a text, or a value of the typed columns.
using CellContent = std::variant<bool, int, Text, CellValue>;

// What a column makes of one row. It is made anew whenever somebody needs it.
struct ColumnCell {
  std::function<CellContent()> get;
  // Null where it is only shown. False leaves the row as it is; the user has then been told why.
  std::function<bool(const CellContent&)> set;
  bool enabled = true;
  Icon icon = Icon::none;
  Text toolTip;                                                      // what the icon means
  std::function<Text(const CellContent&)> show;                      // of a choice
  std::function<std::vector<Choice<CellContent>>()> offer;           // the list of a choice
  std::function<std::variant<CellContent, Text>(const Text&)> read;  // what was typed, or a refusal
  KlBASpinControlInfo limits;                                        // of a number
  Text dateFormat;                                                   // in which a date is shown
  std::optional<Value<MapValue>> map;
  bool offersMaps = false;      // in the dialog for its line or pattern
  bool offersNoLine = false;    // likewise
  std::function<bool()> press;  // its button; true when that has changed the row
  std::function<void(const CellDrawInfo&)> paint;
};

struct ColumnLook {
  Text heading = {};
  int width = 0;  // at least
  Traits traits = Traits::none;
  ColumnKind kind = ColumnKind::plain;
  bool isMapped = false;
  bool takesRest = false;  // the room that others leave
  bool appliesToAll = true;
};

// A column with the rows that it shows, by their numbers.
struct BoundColumn {
  ColumnLook look;
  std::function<ColumnCell(int row)> at;
};

// The values that a list offers, and how they are shown. One that it does not offer is shown as it
// is stored, and stays until the user chooses another.
template <class T>
class Choices {
 public:
  using List = std::vector<Choice<T>>;

  Choices(List fixed) : fixed_(std::make_shared<const List>(std::move(fixed))) {}
  // Listed when it opens, in front of the fixed ones. Without `show` they are texts that show
  // themselves.
  explicit Choices(std::function<List()> listed, std::function<Text(const T&)> show = {})
      : fixed_(std::make_shared<const List>()),
        listed_(std::move(listed)),
        show_(std::move(show)) {}

  // A last entry, such as "<not specified>" for an empty text.
  Choices with(TextView text, T value) const {
    Choices more = *this;
    List fixed = *fixed_;
    fixed.push_back({Text(text), std::move(value)});
    more.fixed_ = std::make_shared<const List>(std::move(fixed));
    return more;
  }

  List list() const {
    List all = listed_ ? listed_() : List();
    all.insert(all.end(), fixed_->begin(), fixed_->end());
    return all;
  }
  bool contains(const T& value) const {
    return std::ranges::count(list(), value, &Choice<T>::value) > 0;
  }
  Text show(const T& value) const {
    for (const Choice<T>& choice : *fixed_) {
      if (choice.value == value) return choice.text;
    }
    if (show_) return show_(value);
    if constexpr (std::is_same_v<T, Text>) return value;
    return {};
  }

 private:
  std::shared_ptr<const List> fixed_;
  std::function<List()> listed_;
  std::function<Text(const T&)> show_;
};

// All that a Column<Row> does, with rows as plain pointers. So it is compiled once, and not for
// each type of rows. Its functions are explained there.
class UntypedColumn {
 public:
  template <class Answer, class... More>
  using OfRow = std::function<Answer(void* row, More...)>;
  template <class T>
  using Of = OfRow<Value<T>>;

  UntypedColumn(TextView heading, ColumnLook look);

  // ---- What its cells show and edit

  UntypedColumn shows(OfRow<Text> text) const;
  UntypedColumn pictures(OfRow<std::pair<Icon, Text>> icon) const;
  UntypedColumn paints(OfRow<void, const CellDrawInfo&> paint) const;
  template <class T>  // of CellContent
  UntypedColumn edits(Of<T> value) const;
  template <class T>  // of CellValue
  UntypedColumn editsValue(Of<T> value) const;
  UntypedColumn editsColor(Of<Argb> value) const;
  UntypedColumn editsSymbol(Of<int> value) const;
  // On a copy of the highlight, of which `copy` takes back what has been edited.
  UntypedColumn editsHighlight(OfRow<app::RyHighlight*> highlight,
                               void (*copy)(const app::RyHighlight& from,
                                            app::RyHighlight& to)) const;
  template <class T>  // of CellContent
  UntypedColumn offers(Choices<T> choices) const;
  template <class T>  // of CellValue
  UntypedColumn offersValues(std::vector<T> values) const;

  // ---- What more there is to say of it

  UntypedColumn width(int least) const;
  UntypedColumn takesRest() const;
  UntypedColumn ofOneRow() const;
  UntypedColumn shownBy(std::function<Text(const CellContent&)> show) const;
  UntypedColumn enabledIf(OfRow<bool> holds) const;
  UntypedColumn existsIf(OfRow<bool> holds, TextView otherwise) const;
  UntypedColumn editableIf(OfRow<bool> holds) const;
  UntypedColumn setBy(OfRow<bool, const CellContent&> set) const;
  UntypedColumn allowedIf(OfRow<bool, const CellContent&> mayBecome) const;
  UntypedColumn onChange(OfRow<void> action) const;
  UntypedColumn offersIf(OfRow<bool, const CellContent&> fits) const;
  UntypedColumn refusing(OfRow<Refusal, const Text&> reasonAgainst) const;
  UntypedColumn typedBy(std::function<std::variant<CellContent, Text>(const Text&)> read) const;
  UntypedColumn within(const KlBASpinControlInfo& limits) const;
  UntypedColumn limitedBy(OfRow<KlBASpinControlInfo> limits) const;
  UntypedColumn below(Of<int> other) const;
  UntypedColumn above(Of<int> other) const;
  UntypedColumn mappedBy(Of<MapValue> map) const;
  UntypedColumn datesAs(TextView format) const;
  UntypedColumn orNoLine() const;
  UntypedColumn withMaps() const;
  UntypedColumn button(OfRow<bool> press) const;
  UntypedColumn buttonIf(OfRow<bool> holds, OfRow<bool> press) const;

  // For rows of another type, each of which `convert` turns into one of the present type.
  UntypedColumn after(void* (*convert)(void* row)) const;

  BoundColumn boundTo(std::function<void*(int)> rowAt) const;

 private:
  using Part = OfRow<void, ColumnCell&>;
  UntypedColumn bind(Part part) const;
  UntypedColumn with(const std::function<void(ColumnLook&)>& change) const;

  ColumnLook look_;
  std::vector<Part> parts_;
};

}  // namespace ui
