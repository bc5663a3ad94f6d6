#pragma once

#include "app/elements/data_binding.h"
#include "ui/controls/dialog/values.h"
#include "ui/controls/grid/typed_grid.h"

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

// That of a check box, a number, a text, or a value of the typed columns.
using CellContent = std::variant<bool, int, Text, CellValue>;

// What a column makes of one row. It is made anew whenever somebody needs it.
struct ColumnCell {
  std::function<CellContent()> get;
  // Null where it is only shown. False leaves the row as it is; the user has then been told why.
  std::function<bool(const CellContent&)> set;
  bool enabled = true;
  Icon icon = Icon::none;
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

// A text, or the number of one.
struct Caption {
  Caption(int textId);
  Caption(const char16_t* text) : text(text) {}
  Caption(Text text) : text(std::move(text)) {}
  Text text;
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
  Choices with(const Caption& text, T value) const {
    Choices more = *this;
    List fixed = *fixed_;
    fixed.push_back({text.text, std::move(value)});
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

// Of the string list from that number on: the shown texts, and the IDs that are stored. With a
// category, only its entries.
Choices<Text> textChoices(int firstTextId, TextView category = {});
Choices<int> numberChoices(int firstTextId);
std::vector<vocabulary::NinePoint> allNinePoints();

// What a column copies of a highlight, with the fields and maps of it.
void copyLine(const app::RyHighlight& from, app::RyHighlight& to);
void copyFill(const app::RyHighlight& from, app::RyHighlight& to);
CellValue sharedCopyOf(const app::RyHighlight* highlight);

// ---- Values of a row's slots. In a column they stand where a dialog has those of one element.

template <class T>
using ValueOf = std::function<Value<T>(app::RyAttribute&)>;

ValueOf<Text> text(SlotItem at);
ValueOf<Text> text(SlotItem at, TextView ifEmpty);
ValueOf<int> number(SlotItem at);
ValueOf<bool> yesNo(SlotItem at, Spelling spelling = Spelling::plain);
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

template <class Row>
class Column {
 public:
  // One for a class above that of the row.
  template <class Base>
  requires std::derived_from<Row, Base> Column(const Column<Base>& other)
      : look_(other.look_), parts_(other.parts_.begin(), other.parts_.end()) {}
  Column(const Column&) = default;

  template <class T>
  using Of = std::function<Value<T>(Row&)>;
  template <class T>
  using Read = std::function<T(Row&)>;

  // ---- Kinds of cells

  static Column shown(const Caption& heading, Read<Text> text) {
    Column column(heading, {.traits = Traits::readOnly | Traits::focusable});
    return column.bind(
        [text](Row& row, ColumnCell& cell) { cell.get = [&row, text] { return text(row); }; });
  }
  static Column pictured(const Caption& heading, Read<Icon> icon) {
    Column column(heading, {.traits = Traits::readOnly | Traits::centredImage});
    return column.bind([icon](Row& row, ColumnCell& cell) { cell.icon = icon(row); });
  }
  // It fills the area of the cell, whose ground is painted.
  static Column painted(const Caption& heading,
                        std::function<void(Row&, const CellDrawInfo&)> paint) {
    Column column(heading, {.traits = Traits::ownerDrawn | Traits::readOnly | Traits::focusable});
    return column.bind([paint](Row& row, ColumnCell& cell) {
      cell.paint = [&row, paint](const CellDrawInfo& info) { paint(row, info); };
    });
  }
  static Column check(const Caption& heading, Of<bool> value) {
    constexpr Traits kTraits = Traits::checkBox | Traits::centredImage | Traits::noHighlight;
    return Column(heading, {.traits = kTraits | Traits::readOnly}).edits(std::move(value));
  }
  static Column edit(const Caption& heading, Of<Text> value) {
    return Column(heading, {}).edits(std::move(value));
  }
  static Column spin(const Caption& heading, Of<int> value, const KlBASpinControlInfo& limits) {
    return Column(heading, {.traits = Traits::spin | Traits::rightAligned})
        .edits(std::move(value))
        .bind([limits](Row&, ColumnCell& cell) { cell.limits = limits; });
  }
  // A number of the row itself, within the limits of its key.
  static Column spin(const Caption& heading, SlotItem at, const KlBASpinControlInfo& info = {}) {
    return spin(heading, number(at), info).limitedBy([at, info](Row& row) {
      return within(row.getKeyTable().at(at.slot).limits, info);
    });
  }
  template <class T>
  static Column choice(const Caption& heading, std::type_identity_t<Of<T>> value,
                       Choices<T> choices) {
    Column column(heading, {.traits = Traits::takesEntryText | Traits::readOnly});
    return column.edits(std::move(value)).bind([choices](Row&, ColumnCell& cell) {
      cell.show = [choices](const CellContent& value) { return choices.show(std::get<T>(value)); };
      cell.offer = [choices] {
        std::vector<Choice<CellContent>> all;
        for (const Choice<T>& one : choices.list()) all.push_back({one.text, one.value});
        return all;
      };
    });
  }
  // Line, fill, shape or position, from a list of them.
  template <class Look>
  static Column sample(const Caption& heading, ColumnKind kind,
                       std::type_identity_t<Of<Look>> value, std::vector<Look> looks) {
    Column column(heading, {.kind = kind});
    return column.editsValue(std::move(value)).bind([looks](Row&, ColumnCell& cell) {
      cell.offer = [looks] {
        std::vector<Choice<CellContent>> all;
        for (const Look& look : looks) all.push_back({{}, CellValue(look)});
        return all;
      };
    });
  }
  static Column color(const Caption& heading, Of<Argb> value, ColumnKind kind = ColumnKind::color) {
    return Column(heading, {.kind = kind}).edits(wrapped<ColorValue>(value, &ColorValue::color));
  }
  static Column symbol(const Caption& heading, Of<int> value, ColumnKind kind) {
    return Column(heading, {.kind = kind}).edits(wrapped<SymbolValue>(value, &SymbolValue::code));
  }
  static Column font(const Caption& heading, Of<FontValue> value) {
    return Column(heading, {.kind = ColumnKind::font}).editsValue(std::move(value));
  }
  // In the line or the pattern dialog, on a copy of the row's highlight. Null: it has none.
  static Column line(const Caption& heading, Read<app::RyHighlight*> highlight) {
    return look(heading, ColumnKind::lineDialog, std::move(highlight), &copyLine);
  }
  static Column pattern(const Caption& heading, Read<app::RyHighlight*> highlight,
                        ColumnKind kind = ColumnKind::patternDialog) {
    return look(heading, kind, std::move(highlight), &copyFill);
  }
  // Stored as "DD.MM.YYYY;hh:mm:ss;", and shown in the other format.
  static Column date(const Caption& heading, Of<Text> value, TextView shownFormat,
                     ColumnKind kind = ColumnKind::dateTime) {
    return Column(heading, {.kind = kind})
        .edits(std::move(value))
        .bind([format = Text(shownFormat)](Row&, ColumnCell& cell) { cell.dateFormat = format; });
  }

  // ---- What more there is to say of it

  Column width(int least) const {
    return with([=](ColumnLook& look) { look.width = least; });
  }
  Column takesRest() const {
    return with([](ColumnLook& look) { look.takesRest = true; });
  }
  // Its value can't be copied to all rows.
  Column ofOneRow() const {
    return with([](ColumnLook& look) { look.appliesToAll = false; });
  }
  // For a cell that does not show its value as it is.
  Column shownBy(std::function<Text(const CellContent&)> show) const {
    return bind([show](Row&, ColumnCell& cell) { cell.show = show; });
  }
  Column enabledIf(Read<bool> holds) const {
    return bind([holds](Row& row, ColumnCell& cell) { cell.enabled &= holds(row); });
  }
  // Elsewhere the cell shows only that text. This comes last.
  Column existsIf(Read<bool> holds, const Caption& otherwise = u"") const {
    return bind([holds, text = otherwise.text](Row& row, ColumnCell& cell) {
      if (holds(row)) return;
      cell = {};
      cell.get = [text]() -> CellContent { return text; };
      cell.enabled = false;
    });
  }
  // Elsewhere the cell looks as usual.
  Column editableIf(Read<bool> holds) const {
    return bind([holds](Row& row, ColumnCell& cell) {
      if (!holds(row)) cell.set = nullptr;
    });
  }
  // For a value whose setter may refuse.
  Column setBy(std::function<bool(Row&, const CellContent&)> set) const {
    return bind([set](Row& row, ColumnCell& cell) {
      cell.set = [&row, set](const CellContent& to) { return set(row, to); };
    });
  }
  // Asked before a change. After false it does not happen, and the user has been told why.
  Column allowedIf(std::function<bool(Row&, const CellContent&)> mayBecome) const {
    return bind([mayBecome](Row& row, ColumnCell& cell) {
      cell.set = [&row, mayBecome, set = cell.set](const CellContent& to) {
        return mayBecome(row, to) && set(to);
      };
    });
  }
  Column onChange(std::function<void(Row&)> action) const {
    return bind([action](Row& row, ColumnCell& cell) {
      cell.set = [&row, action, set = cell.set](const CellContent& to) {
        if (!set(to)) return false;
        action(row);
        return true;
      };
    });
  }
  // A choice leaves out the others, in that row.
  Column offersIf(std::function<bool(Row&, const CellContent&)> fits) const {
    return bind([fits](Row& row, ColumnCell& cell) {
      cell.offer = [&row, fits, offer = cell.offer] {
        auto all = offer();
        std::erase_if(all, [&](const Choice<CellContent>& one) { return !fits(row, one.value); });
        return all;
      };
    });
  }
  // A typed text stays out of the cell when there is a reason, which is told.
  Column refusing(std::function<Refusal(Row&, const Text&)> reasonAgainst) const {
    return bind([reasonAgainst](Row& row, ColumnCell& cell) {
      cell.read = [&row, reasonAgainst,
                   get = cell.get](const Text& typed) -> std::variant<CellContent, Text> {
        const CellContent content(typed);
        const Refusal reason = content == get() ? Refusal() : reasonAgainst(row, typed);
        if (reason) return *reason;
        return content;
      };
    });
  }
  // A choice in which other texts can be typed, and which then offers that one too. `read` answers
  // the value, or why there is none.
  Column typedBy(std::function<std::variant<CellContent, Text>(const Text&)> read) const {
    return with([](ColumnLook& look) { look.traits = without(look.traits, Traits::readOnly); })
        .bind([read](Row&, ColumnCell& cell) {
          cell.read = read;
          cell.offer = [get = cell.get, show = cell.show, offer = cell.offer] {
            auto all = offer();
            const CellContent own = get();
            const Text text = show(own);
            if (std::ranges::count(all, text, &Choice<CellContent>::text) == 0) {
              all.push_back({text, own});
            }
            return all;
          };
        });
  }
  Column limitedBy(Read<KlBASpinControlInfo> limits) const {
    return bind([limits](Row& row, ColumnCell& cell) { cell.limits = limits(row); });
  }
  Column below(Of<int> other) const {
    return bind([other](Row& row, ColumnCell& cell) {
      cell.limits.maximum = std::min(cell.limits.maximum, other(row).get() - 1);
    });
  }
  Column above(Of<int> other) const {
    return bind([other](Row& row, ColumnCell& cell) {
      cell.limits.minimum = std::max(cell.limits.minimum, other(row).get() + 1);
    });
  }
  Column mappedBy(Of<MapValue> map) const {
    return with([](ColumnLook& look) { look.isMapped = true; })
        .bind([map](Row& row, ColumnCell& cell) { cell.map = map(row); });
  }
  // Its line may also be none.
  Column orNoLine() const {
    return bind([](Row&, ColumnCell& cell) { cell.offersNoLine = true; });
  }
  // The values of its line or pattern may come from data fields.
  Column withMaps() const {
    return bind([](Row&, ColumnCell& cell) { cell.offersMaps = true; });
  }
  // A button in the cell. `press` answers whether it has changed the row.
  Column button(Read<bool> press) const {
    return with([](ColumnLook& look) { look.traits = look.traits | Traits::ellipsisButton; })
        .bind([press](Row& row, ColumnCell& cell) {
          cell.press = [&row, press] { return press(row); };
        });
  }

  // In such rows the button takes the place of the list.
  Column buttonIf(Read<bool> holds, Read<bool> press) const {
    return button(press).bind([holds](Row& row, ColumnCell& cell) {
      holds(row) ? void(cell.offer = nullptr) : void(cell.press = nullptr);
    });
  }

  // For the rows that `rowAt` gives. Null: there is none any more.
  BoundColumn boundTo(std::function<Row*(int)> rowAt) const {
    return {look_, [rowAt, parts = parts_](int index) {
              ColumnCell cell;
              if (Row* const row = rowAt(index)) {
                for (const Part& part : parts) part(*row, cell);
              }
              return cell;
            }};
  }

 private:
  template <class>
  friend class Column;
  using Part = std::function<void(Row&, ColumnCell&)>;

  Column(const Caption& heading, ColumnLook look) : look_(std::move(look)) {
    look_.heading = heading.text;
  }
  Column bind(Part part) const {
    Column more = *this;
    more.parts_.push_back(std::move(part));
    return more;
  }
  template <class Change>
  Column with(const Change& change) const {
    Column changed = *this;
    change(changed.look_);
    return changed;
  }
  template <class T>
  Column edits(Of<T> value) const {
    return bind([value](Row& row, ColumnCell& cell) {
      const Value<T> own = value(row);
      cell.get = [own]() -> CellContent { return own.get(); };
      cell.set = [own](const CellContent& to) { return own.set(std::get<T>(to)), true; };
    });
  }
  template <class T>
  Column editsValue(Of<T> value) const {
    return edits<CellValue>([value](Row& row) -> Value<CellValue> {
      const Value<T> own = value(row);
      return {[own] { return CellValue(own.get()); },
              [own](const CellValue& to) { own.set(std::get<T>(to)); }};
    });
  }
  template <class Wrapper, class T>
  static Of<CellValue> wrapped(Of<T> value, T Wrapper::*member) {
    return [value, member](Row& row) -> Value<CellValue> {
      const Value<T> own = value(row);
      return {[own] { return CellValue(Wrapper{own.get()}); },
              [own, member](const CellValue& to) { own.set(std::get<Wrapper>(to).*member); }};
    };
  }
  using CopyLook = void(const app::RyHighlight& from, app::RyHighlight& to);
  static Column look(const Caption& heading, ColumnKind kind, Read<app::RyHighlight*> highlight,
                     CopyLook* copy) {
    return Column(heading, {.kind = kind}).edits(Of<CellValue>([=](Row& row) -> Value<CellValue> {
      app::RyHighlight* const own = highlight(row);
      return {[own] { return sharedCopyOf(own); },
              [own, copy](const CellValue& to) {
                if (own) copy(*std::get<HighlightValue>(to), *own);
              }};
    }));
  }

  ColumnLook look_;
  std::vector<Part> parts_;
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
