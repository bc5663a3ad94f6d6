#pragma once

#include <functional>
#include <optional>
#include <type_traits>

#include "app/elements/attribute.h"
#include "ui/names.h"

namespace app {
class KlBAData;
class KlBAListItemObList;
}  // namespace app

// The values of an element's slots and of a settings record, for controls. Each refers to its
// owner, which is the dialog's working copy.
namespace ui {

// A slot, or one item of its comma list.
struct SlotItem {
  constexpr SlotItem(app::Slot slot, int item = app::kWholeSlot) : slot(slot), item(item) {}
  app::Slot slot;
  int item;
};

// An empty one shows what its key says, or what is given here.
Value<Text> text(app::RyAttribute& element, SlotItem at, std::optional<TextView> ifEmpty = {});
Value<int> number(app::RyAttribute& element, SlotItem at, std::optional<int> ifEmpty = {});
Value<bool> yesNo(app::RyAttribute& element, SlotItem at);
Value<int> symbol(app::RyAttribute& element, SlotItem at);  // one of the key's names
Value<Argb> color(app::RyAttribute& element, SlotItem at);  // 0 for none
Value<int> field(app::RyAttribute& element, SlotItem at);  // a data field's reference; −1 for none

Value<Text> text(app::KlBAData& record, int id);
Value<int> number(app::KlBAData& record, int id);
Value<bool> yesNo(app::KlBAData& record, int id, TextView yes = u"YES", TextView no = u"NO");

// By a getter and a setter of the owner.
template <class Owner, class Get, class Set>
auto property(Owner& owner, Get get, Set set) {
  using T = std::decay_t<std::invoke_result_t<Get, const Owner&>>;
  return Value<T>{[&owner, get] { return std::invoke(get, owner); },
                  [&owner, set](const T& to) { std::invoke(set, owner, to); }};
}

// The names of the elements whose second text contains the category, with their ID strings.
std::vector<Choice<Text>> choicesOf(const app::KlBAListItemObList& elements,
                                    TextView category = {});

// The whole text must be a number, and pass `isInRange` if there is one.
TypedValue typedInteger(Value<int> value, std::function<bool(double)> isInRange = {});

}  // namespace ui
