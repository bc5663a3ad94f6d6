#pragma once

#include "app/elements/data_binding.h"
#include "ui/elements/base/untyped_column.h"

// The columns of a table of elements, or of whatever else has values. Each says once what it shows
// of a row, and that is also how it is edited:
//
//   using In = Column<app::RyLinkAppearance>;
//   return {
//       In::check(kVisibleHeading, yesNo(Link::kVisible)),
//       In::choice(kRoutingHeading, text(Link::kRoutingType), routingTypes()).width(120),
//       In::symbol(kPortHeading, number(Link::kPrePortSymbol), ColumnKind::predecessorSymbol),
//   };
namespace ui {

// Of the string list from that number on: the shown texts, and the IDs that are stored. With a
// category, only its entries.
Choices<Text> textChoices(int firstTextId, TextView category = {});
Choices<int> numberChoices(int firstTextId);
std::vector<vocabulary::NinePoint> allNinePoints();

// What a column copies of a highlight, with the fields and maps of it.
void copyLine(const app::RyHighlight& from, app::RyHighlight& to);
void copyFill(const app::RyHighlight& from, app::RyHighlight& to);

// ---- Values of a row's slots. In a column they stand where a dialog has those of one element.

template <class T>
using ValueOf = std::function<Value<T>(app::RyAttribute&)>;

ValueOf<Text> text(SlotItem at);
ValueOf<Text> text(SlotItem at, TextView ifEmpty);
ValueOf<int> number(SlotItem at);
ValueOf<bool> yesNo(SlotItem at);
ValueOf<Argb> color(SlotItem at);
KlBASpinControlInfo within(const app::Limits& limits, KlBASpinControlInfo info);
ValueOf<int> field(SlotItem at);
ValueOf<MapValue> mapping(SlotItem field, SlotItem map, app::MapKind kind);
struct FontSlots {
  app::Slot face;
  app::Slot style;
  app::Slot size;
  app::Slot color;
};
ValueOf<FontValue> font(const FontSlots& at);

// What a column is told about its rows: a function of a Row, which is kept without the type.
template <class Row, class Answer, class... More>
class OfRow {
 public:
  using Untyped = UntypedColumn::OfRow<Answer, More...>;

  template <class Function>
  requires(!std::same_as<Function, OfRow> && std::is_invocable_r_v<Answer, Function, Row&, More...>)
      OfRow(Function function)
      : function_([function = std::move(function)](void* row, More... more) -> Answer {
          return std::invoke(function, *static_cast<Row*>(row), more...);
        }) {}

  Answer operator()(Row& row, More... more) const { return function_(&row, more...); }
  operator Untyped() const { return function_; }

 private:
  Untyped function_;
};

template <class Row>
class Column {
 public:
  // One for a class above that of the row.
  template <class Base>
  requires std::derived_from<Row, Base> Column(const Column<Base>& other)
      : column_(other.column_.after(
            [](void* row) -> void* { return static_cast<Base*>(static_cast<Row*>(row)); })) {}

  template <class T>
  using Read = OfRow<Row, T>;
  template <class T>
  using Of = Read<Value<T>>;

  // ---- Kinds of cells

  static Column shown(TextView heading, Read<Text> text) {
    return UntypedColumn(heading, {.traits = Traits::readOnly | Traits::focusable}).shows(text);
  }
  // The icon with what it means, as its tool tip.
  static Column pictured(TextView heading, Read<std::pair<Icon, Text>> icon) {
    return UntypedColumn(heading, {.traits = Traits::readOnly | Traits::centredImage})
        .pictures(icon);
  }
  // It fills the area of the cell, whose ground is painted.
  static Column painted(TextView heading, OfRow<Row, void, const CellDrawInfo&> paint) {
    constexpr Traits kTraits = Traits::ownerDrawn | Traits::readOnly | Traits::focusable;
    return UntypedColumn(heading, {.traits = kTraits}).paints(paint);
  }
  static Column check(TextView heading, Of<bool> value) {
    constexpr Traits kTraits = Traits::checkBox | Traits::centredImage | Traits::noHighlight;
    return UntypedColumn(heading, {.traits = kTraits | Traits::readOnly}).edits<bool>(value);
  }
  static Column edit(TextView heading, Of<Text> value) {
    return UntypedColumn(heading, {}).edits<Text>(value);
  }
  static Column spin(TextView heading, Of<int> value, const KlBASpinControlInfo& limits) {
    return UntypedColumn(heading, {.traits = Traits::spin | Traits::rightAligned})
        .edits<int>(value)
        .within(limits);
  }
  // A number of the row itself, within the limits of its key.
  static Column spin(TextView heading, SlotItem at, const KlBASpinControlInfo& info = {}) {
    return spin(heading, number(at), info).limitedBy([at, info](Row& row) {
      return within(row.getKeyTable().at(at.slot).limits, info);
    });
  }
  template <class T>
  static Column choice(TextView heading, std::type_identity_t<Of<T>> value, Choices<T> choices) {
    return UntypedColumn(heading, {.traits = Traits::takesEntryText | Traits::readOnly})
        .edits<T>(value)
        .offers(std::move(choices));
  }
  // Line, fill, shape or position, from a list of them.
  template <class Look>
  static Column sample(TextView heading, ColumnKind kind, std::type_identity_t<Of<Look>> value,
                       std::vector<Look> looks) {
    return UntypedColumn(heading, {.kind = kind})
        .editsValue<Look>(value)
        .offersValues(std::move(looks));
  }
  static Column color(TextView heading, Of<Argb> value, ColumnKind kind = ColumnKind::color) {
    return UntypedColumn(heading, {.kind = kind}).editsColor(value);
  }
  static Column symbol(TextView heading, Of<int> value, ColumnKind kind) {
    return UntypedColumn(heading, {.kind = kind}).editsSymbol(value);
  }
  static Column font(TextView heading, Of<FontValue> value, ColumnKind kind = ColumnKind::font) {
    return UntypedColumn(heading, {.kind = kind}).editsValue<FontValue>(value);
  }
  // In the line or the pattern dialog, on a copy of the row's highlight. Null: it has none.
  static Column line(TextView heading, Read<app::RyHighlight*> highlight) {
    return UntypedColumn(heading, {.kind = ColumnKind::lineDialog})
        .editsHighlight(highlight, &copyLine);
  }
  static Column pattern(TextView heading, Read<app::RyHighlight*> highlight,
                        ColumnKind kind = ColumnKind::patternDialog) {
    return UntypedColumn(heading, {.kind = kind}).editsHighlight(highlight, &copyFill);
  }
  // Stored as "DD.MM.YYYY;hh:mm:ss;", and shown in the other format.
  static Column date(TextView heading, Of<Text> value, TextView shownFormat,
                     ColumnKind kind = ColumnKind::dateTime) {
    return UntypedColumn(heading, {.kind = kind}).edits<Text>(value).datesAs(shownFormat);
  }

  // ---- What more there is to say of it

  Column width(int least) const { return column_.width(least); }
  Column takesRest() const { return column_.takesRest(); }
  // Its value can't be copied to all rows.
  Column ofOneRow() const { return column_.ofOneRow(); }
  // For a cell that does not show its value as it is.
  Column shownBy(std::function<Text(const CellContent&)> show) const {
    return column_.shownBy(std::move(show));
  }
  Column enabledIf(Read<bool> holds) const { return column_.enabledIf(holds); }
  // Elsewhere the cell shows only that text. This comes last.
  Column existsIf(Read<bool> holds, TextView otherwise = u"") const {
    return column_.existsIf(holds, otherwise);
  }
  // Elsewhere the cell looks as usual.
  Column editableIf(Read<bool> holds) const { return column_.editableIf(holds); }
  // For a value whose setter may refuse.
  Column setBy(OfRow<Row, bool, const CellContent&> set) const { return column_.setBy(set); }
  // Asked before a change. After false it does not happen, and the user has been told why.
  Column allowedIf(OfRow<Row, bool, const CellContent&> mayBecome) const {
    return column_.allowedIf(mayBecome);
  }
  Column onChange(OfRow<Row, void> action) const { return column_.onChange(action); }
  // A choice leaves out the others, in that row.
  Column offersIf(OfRow<Row, bool, const CellContent&> fits) const {
    return column_.offersIf(fits);
  }
  // A typed text stays out of the cell when there is a reason, which is told.
  Column refusing(OfRow<Row, Refusal, const Text&> reasonAgainst) const {
    return column_.refusing(reasonAgainst);
  }
  // A choice in which other texts can be typed, and which then offers that one too. `read` answers
  // the value, or why there is none.
  Column typedBy(std::function<std::variant<CellContent, Text>(const Text&)> read) const {
    return column_.typedBy(std::move(read));
  }
  Column limitedBy(Read<KlBASpinControlInfo> limits) const { return column_.limitedBy(limits); }
  Column below(Of<int> other) const { return column_.below(other); }
  Column above(Of<int> other) const { return column_.above(other); }
  Column mappedBy(Of<MapValue> map) const { return column_.mappedBy(map); }
  // Its line may also be none.
  Column orNoLine() const { return column_.orNoLine(); }
  // The values of its line or pattern may come from data fields.
  Column withMaps() const { return column_.withMaps(); }
  // A button in the cell. `press` answers whether it has changed the row.
  Column button(Read<bool> press) const { return column_.button(press); }
  // In such rows the button takes the place of the list.
  Column buttonIf(Read<bool> holds, Read<bool> press) const {
    return column_.buttonIf(holds, press);
  }

  // For the rows that `rowAt` gives. Null: there is none any more.
  BoundColumn boundTo(const std::function<Row*(int)>& rowAt) const {
    return column_.boundTo([rowAt](int index) -> void* { return rowAt(index); });
  }

 private:
  template <class>
  friend class Column;
  Column(UntypedColumn column) : column_(std::move(column)) {}

  UntypedColumn column_;
};

template <class Row>
using Columns = std::vector<Column<Row>>;

template <class Row>
std::vector<BoundColumn> bound(const Columns<Row>& columns, const std::function<Row*(int)>& rowAt) {
  std::vector<BoundColumn> all;
  for (const Column<Row>& column : columns) all.push_back(column.boundTo(rowAt));
  return all;
}

}  // namespace ui
