/*
 * Builds a table column out of small steps. Each describing call returns a changed copy of the
 * column, with another look or with one more part at the end. `boundTo` runs these parts in order
 * on a fresh cell for each row asked for. So a later part sees what earlier ones have set, and may
 * wrap or replace it: calls that wrap `set`, `get`, `show` or `offer` belong behind those that
 * supply them. Cell functions hold the bare row pointer, so they must not be used once the row is
 * gone.
 */
#include "ui/elements/base/untyped_column.h"

#include <algorithm>
#include <tuple>

#include "app/base/texts/resource_text.h"
#include "app/elements/highlight.h"

namespace ui {
namespace {

CellValue sharedCopyOf(const app::RyHighlight* highlight) {
  // The cell gets a copy of its own, so the row's highlight stays untouched until a value is set.
  return highlight ? HighlightValue(std::make_shared<const app::RyHighlight>(*highlight))
                   : HighlightValue();
}

// A value that a cell holds within a `Wrapper`, such as the colour of a ColorValue.
template <class Wrapper, class T>
UntypedColumn::Of<CellValue> wrapped(UntypedColumn::Of<T> value, T Wrapper::*member) {
  return [value, member](void* row) -> Value<CellValue> {
    const Value<T> own = value(row);
    return {[own] { return CellValue(Wrapper{own.get()}); },
            [own, member](const CellValue& to) { own.set(std::get<Wrapper>(to).*member); }};
  };
}

}  // namespace

UntypedColumn::UntypedColumn(TextView heading, ColumnLook look) : look_(std::move(look)) {
  look_.heading = heading;
}

UntypedColumn UntypedColumn::bind(Part part) const {
  UntypedColumn more = *this;
  // The column it is called on stays as it was and can serve as the base of several others.
  more.parts_.push_back(std::move(part));
  return more;
}

UntypedColumn UntypedColumn::with(const std::function<void(ColumnLook&)>& change) const {
  UntypedColumn changed = *this;
  change(changed.look_);
  return changed;
}

UntypedColumn UntypedColumn::after(void* (*convert)(void* row)) const {
  UntypedColumn other = *this;
  for (Part& part : other.parts_) {
    // The lambda captures the old part by value before the slot is overwritten. Each part converts
    // the row for itself, so three parts call `convert` three times per cell. Parts bound later
    // get the row unconverted.
    part = [part, convert](void* row, ColumnCell& cell) { part(convert(row), cell); };
  }
  return other;
}

BoundColumn UntypedColumn::boundTo(std::function<void*(int)> rowAt) const {
  return {look_, [rowAt, parts = parts_](int index) {
            ColumnCell cell;
            // Without a row the cell keeps its defaults, with no functions to call.
            if (void* const row = rowAt(index)) {
              for (const Part& part : parts) part(row, cell);
            }
            return cell;
          }};
}

// ---- What its cells show and edit

UntypedColumn UntypedColumn::shows(OfRow<Text> text) const {
  // The text is worked out when `get` is called, not when the cell is made. `set` isn't touched,
  // so by itself this column is only shown.
  return bind(
      [text](void* row, ColumnCell& cell) { cell.get = [row, text] { return text(row); }; });
}

UntypedColumn UntypedColumn::pictures(OfRow<std::pair<Icon, Text>> icon) const {
  return bind(
      [icon](void* row, ColumnCell& cell) { std::tie(cell.icon, cell.toolTip) = icon(row); });
}

UntypedColumn UntypedColumn::paints(OfRow<void, const CellDrawInfo&> paint) const {
  return bind([paint](void* row, ColumnCell& cell) {
    cell.paint = [row, paint](const CellDrawInfo& info) { paint(row, info); };
  });
}

template <class T>
UntypedColumn UntypedColumn::edits(Of<T> value) const {
  return bind([value](void* row, ColumnCell& cell) {
    const Value<T> own = value(row);
    cell.get = [own]() -> CellContent { return own.get(); };
    // Setting a value this way always reports success; refusals come from `allowedIf` or `setBy`.
    // Content of another type than T makes `std::get` throw.
    cell.set = [own](const CellContent& to) { return own.set(std::get<T>(to)), true; };
  });
}
// The template bodies are only in this file, so each type that others use needs its line here.
template UntypedColumn UntypedColumn::edits(Of<bool>) const;
template UntypedColumn UntypedColumn::edits(Of<int>) const;
template UntypedColumn UntypedColumn::edits(Of<Text>) const;

template <class T>
UntypedColumn UntypedColumn::editsValue(Of<T> value) const {
  return edits<CellValue>([value](void* row) -> Value<CellValue> {
    const Value<T> own = value(row);
    // The value lies two variants deep, T within CellValue within CellContent. This layer handles
    // the inner one and `edits` the outer.
    return {[own] { return CellValue(own.get()); },
            [own](const CellValue& to) { own.set(std::get<T>(to)); }};
  });
}
template UntypedColumn UntypedColumn::editsValue(Of<FillLook>) const;
template UntypedColumn UntypedColumn::editsValue(Of<FontValue>) const;
template UntypedColumn UntypedColumn::editsValue(Of<LayerForm>) const;
template UntypedColumn UntypedColumn::editsValue(Of<LineLook>) const;
template UntypedColumn UntypedColumn::editsValue(Of<vocabulary::NinePoint>) const;

UntypedColumn UntypedColumn::editsColor(Of<Argb> value) const {
  return edits(wrapped(std::move(value), &ColorValue::color));
}

UntypedColumn UntypedColumn::editsSymbol(Of<int> value) const {
  return edits(wrapped(std::move(value), &SymbolValue::code));
}

UntypedColumn UntypedColumn::editsHighlight(OfRow<app::RyHighlight*> highlight,
                                            void (*copy)(const app::RyHighlight& from,
                                                         app::RyHighlight& to)) const {
  return edits<CellValue>([highlight, copy](void* row) -> Value<CellValue> {
    app::RyHighlight* const own = highlight(row);
    return {[own] { return sharedCopyOf(own); },
            [own, copy](const CellValue& to) {
              // Without a highlight the edit is dropped, though the cell's `set` still returns
              // true.
              if (own) copy(*std::get<HighlightValue>(to), *own);
            }};
  });
}

template <class T>
UntypedColumn UntypedColumn::offers(Choices<T> choices) const {
  return bind([choices](void*, ColumnCell& cell) {
    cell.show = [choices](const CellContent& value) { return choices.show(std::get<T>(value)); };
    // The list is put together each time it is opened, so listed choices are up to date.
    cell.offer = [choices] {
      std::vector<Choice<CellContent>> all;
      for (const Choice<T>& one : choices.list()) all.push_back({one.text, one.value});
      return all;
    };
  });
}
template UntypedColumn UntypedColumn::offers(Choices<bool>) const;
template UntypedColumn UntypedColumn::offers(Choices<int>) const;
template UntypedColumn UntypedColumn::offers(Choices<Text>) const;

template <class T>
UntypedColumn UntypedColumn::offersValues(std::vector<T> values) const {
  std::vector<Choice<CellContent>> all;
  // These choices carry no text, only the value itself.
  for (const T& value : values) all.push_back({{}, CellValue(value)});
  return bind([all](void*, ColumnCell& cell) { cell.offer = [all] { return all; }; });
}
template UntypedColumn UntypedColumn::offersValues(std::vector<FillLook>) const;
template UntypedColumn UntypedColumn::offersValues(std::vector<LayerForm>) const;
template UntypedColumn UntypedColumn::offersValues(std::vector<LineLook>) const;
template UntypedColumn UntypedColumn::offersValues(std::vector<vocabulary::NinePoint>) const;

// ---- What more there is to say of it

UntypedColumn UntypedColumn::width(int least) const {
  return with([least](ColumnLook& look) { look.width = least; });
}

UntypedColumn UntypedColumn::takesRest() const {
  return with([](ColumnLook& look) { look.takesRest = true; });
}

UntypedColumn UntypedColumn::ofOneRow() const {
  return with([](ColumnLook& look) { look.appliesToAll = false; });
}

UntypedColumn UntypedColumn::shownBy(std::function<Text(const CellContent&)> show) const {
  return bind([show](void*, ColumnCell& cell) { cell.show = show; });
}

UntypedColumn UntypedColumn::enabledIf(OfRow<bool> holds) const {
  // Conditions add up: once one has failed, a later one that holds doesn't enable the cell again.
  return bind([holds](void* row, ColumnCell& cell) { cell.enabled &= holds(row); });
}

UntypedColumn UntypedColumn::existsIf(OfRow<bool> holds, TextView otherwise) const {
  return bind([holds, text = Text(otherwise)](void* row, ColumnCell& cell) {
    if (holds(row)) return;
    // This wipes all that earlier parts have set, `set` and `offer` included. Parts bound after it
    // still apply, so a later `edits` would make the cell editable again.
    cell = {};
    cell.get = [text]() -> CellContent { return text; };
    cell.enabled = false;
  });
}

UntypedColumn UntypedColumn::editableIf(OfRow<bool> holds) const {
  return bind([holds](void* row, ColumnCell& cell) {
    // This belongs behind `allowedIf` and `onChange`. Called before them, its null would be
    // wrapped in a new function, and the cell would look editable.
    if (!holds(row)) cell.set = nullptr;
  });
}

UntypedColumn UntypedColumn::setBy(OfRow<bool, const CellContent&> set) const {
  return bind([set](void* row, ColumnCell& cell) {
    // It replaces the former `set` together with any checks and actions wrapped around it.
    cell.set = [row, set](const CellContent& to) { return set(row, to); };
  });
}

UntypedColumn UntypedColumn::allowedIf(OfRow<bool, const CellContent&> mayBecome) const {
  return bind([mayBecome](void* row, ColumnCell& cell) {
    cell.set = [row, mayBecome, set = cell.set](const CellContent& to) {
      // The check comes first, so a refused value never reaches the wrapped `set`.
      return mayBecome(row, to) && set(to);
    };
  });
}

UntypedColumn UntypedColumn::onChange(OfRow<void> action) const {
  return bind([action](void* row, ColumnCell& cell) {
    cell.set = [row, action, set = cell.set](const CellContent& to) {
      if (!set(to)) return false;
      // The action runs only after a successful change and so sees the new value. Of two calls,
      // the action of the first runs first, since the second wraps it.
      action(row);
      return true;
    };
  });
}

UntypedColumn UntypedColumn::offersIf(OfRow<bool, const CellContent&> fits) const {
  return bind([fits](void* row, ColumnCell& cell) {
    cell.offer = [row, fits, offer = cell.offer] {
      auto all = offer();
      std::erase_if(all, [&](const Choice<CellContent>& one) { return !fits(row, one.value); });
      return all;
    };
  });
}

UntypedColumn UntypedColumn::refusing(OfRow<Refusal, const Text&> reasonAgainst) const {
  return bind([reasonAgainst](void* row, ColumnCell& cell) {
    cell.read = [row, reasonAgainst,
                 get = cell.get](const Text& typed) -> std::variant<CellContent, Text> {
      const CellContent content(typed);
      // Text equal to the present content is accepted without asking. So a check for duplicates,
      // for example, can't refuse a row its own name.
      const Refusal reason = content == get() ? Refusal() : reasonAgainst(row, typed);
      if (reason) return *reason;
      return content;
    };
  });
}

UntypedColumn UntypedColumn::typedBy(
    std::function<std::variant<CellContent, Text>(const Text&)> read) const {
  return with([](ColumnLook& look) { look.traits = without(look.traits, Traits::readOnly); })
      .bind([read](void*, ColumnCell& cell) {
        cell.read = read;
        cell.offer = [get = cell.get, show = cell.show, offer = cell.offer] {
          auto all = offer();
          const CellContent own = get();
          const Text text = show(own);
          // A typed value that isn't in the list is added at its end, so that the list still has
          // an entry for it: with "a" and "b" offered and "c" in the cell, it shows all three.
          // Shown texts are compared, not values.
          if (std::ranges::count(all, text, &Choice<CellContent>::text) == 0) {
            all.push_back({text, own});
          }
          return all;
        };
      });
}

UntypedColumn UntypedColumn::within(const KlBASpinControlInfo& limits) const {
  return bind([limits](void*, ColumnCell& cell) { cell.limits = limits; });
}

UntypedColumn UntypedColumn::limitedBy(OfRow<KlBASpinControlInfo> limits) const {
  return bind([limits](void* row, ColumnCell& cell) { cell.limits = limits(row); });
}

UntypedColumn UntypedColumn::below(Of<int> other) const {
  return bind([other](void* row, ColumnCell& cell) {
    // It only tightens the limit: with a maximum of 100 and 40 in the other column it becomes 39,
    // while a maximum of 30 stays. `within` and `limitedBy` replace the limits, so they have to
    // come before.
    cell.limits.maximum = std::min(cell.limits.maximum, other(row).get() - 1);
  });
}

UntypedColumn UntypedColumn::above(Of<int> other) const {
  return bind([other](void* row, ColumnCell& cell) {
    // The counterpart of `below`: 40 in the other column gives a minimum of at least 41.
    cell.limits.minimum = std::max(cell.limits.minimum, other(row).get() + 1);
  });
}

UntypedColumn UntypedColumn::mappedBy(Of<MapValue> map) const {
  return with([](ColumnLook& look) { look.isMapped = true; })
      .bind([map](void* row, ColumnCell& cell) { cell.map = map(row); });
}

UntypedColumn UntypedColumn::datesAs(TextView format) const {
  return bind([format = Text(format)](void*, ColumnCell& cell) { cell.dateFormat = format; });
}

UntypedColumn UntypedColumn::orNoLine() const {
  return bind([](void*, ColumnCell& cell) { cell.offersNoLine = true; });
}

UntypedColumn UntypedColumn::withMaps() const {
  return bind([](void*, ColumnCell& cell) { cell.offersMaps = true; });
}

UntypedColumn UntypedColumn::button(OfRow<bool> press) const {
  // The trait holds for the whole column, while `press` is bound to the single row.
  return with([](ColumnLook& look) { look.traits = look.traits | Traits::ellipsisButton; })
      .bind([press](void* row, ColumnCell& cell) {
        cell.press = [row, press] { return press(row); };
      });
}

UntypedColumn UntypedColumn::buttonIf(OfRow<bool> holds, OfRow<bool> press) const {
  return button(std::move(press)).bind([holds](void* row, ColumnCell& cell) {
    // A cell keeps either its button or its list. The list has to be offered before this call, or
    // it would stay beside the button.
    holds(row) ? void(cell.offer = nullptr) : void(cell.press = nullptr);
  });
}

}  // namespace ui
