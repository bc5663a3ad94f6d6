#include "ui/controls/dialog/values.h"

#include <charconv>
#include <cmath>

#include "app/base/configuration/settings_record.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/resource_text.h"
#include "app/settings/symbolic_names.h"

namespace ui {
namespace {

enum EntryMessage { kIntegerRequired = 17018, kNumberRequired = 17019, kOutOfRange = 17020 };

template <class T>
Value<T> converted(Value<Text> stored, std::function<T(const Text&)> read,
                   std::function<Text(T)> write) {
  return {[=] { return read(stored.get()); }, [=](T value) { stored.set(write(value)); }};
}

// With a point or a comma, and without an exponent.
template <class Number>
std::optional<Number> wholeTextAs(TextView typed) {
  std::string digits = app::toUtf8(app::replaceAll(app::trim(typed), u",", u"."));
  if (digits.starts_with('+') && !digits.starts_with("+-")) digits.erase(0, 1);
  if (digits.find_first_not_of("0123456789.-") != std::string::npos) return {};
  const char* const end = digits.data() + digits.size();
  Number number{};
  const auto [stop, error] = std::from_chars(digits.data(), end, number);
  return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

template <class Number>
TypedValue typed(Value<Number> value, std::function<bool(double)> isInRange,
                 EntryMessage ifMalformed) {
  const auto show = [=] {
    char digits[400];
    if constexpr (std::is_integral_v<Number>) {
      return Text(digits, std::to_chars(digits, std::end(digits), value.get()).ptr);
    } else {
      return Text(
          digits,
          std::to_chars(digits, std::end(digits), value.get(), std::chars_format::fixed).ptr);
    }
  };
  return {show, [=](const Text& text) -> Refusal {
            const std::optional<Number> number = wholeTextAs<Number>(text);
            if (!number) return Text(app::loadString(ifMalformed));
            if (isInRange && !isInRange(*number)) return Text(app::loadString(kOutOfRange));
            value.set(*number);
            return {};
          }};
}

}  // namespace

Value<Text> text(app::RyAttribute& element, SlotItem at, std::optional<TextView> ifEmpty) {
  const Text shown(ifEmpty.value_or(element.getKeyTable().at(at.slot).ifEmpty));
  return {[&element, at, shown] {
            const Text own = element.getString(at.slot, at.item);
            return own.empty() ? shown : own;
          },
          [&element, at](const Text& to) { element.replaceString(at.slot, to, at.item); }};
}

Value<int> number(app::RyAttribute& element, SlotItem at, std::optional<int> ifEmpty) {
  return {[=, &element] {
            return ifEmpty ? element.getIntWithDefault(at.slot, at.item, *ifEmpty)
                           : element.getInt(at.slot, at.item);
          },
          [=, &element](int to) { element.replaceInt(at.slot, to, at.item); }};
}

Value<int> field(app::RyAttribute& element, SlotItem at) { return number(element, at, -1); }

Value<bool> yesNo(app::RyAttribute& element, SlotItem at, Spelling spelling) {
  return {[&element, at] { return element.evaluateYesNoString(at.slot, at.item); },
          [&element, at, spelling](bool yes) {
            element.setYesNoString(at.slot, yes, spelling == Spelling::symbolic, at.item);
          }};
}

Value<int> symbol(app::RyAttribute& element, SlotItem at) {
  const app::Key& key = element.getKeyTable().at(at.slot);
  return converted<int>(
      text(element, at), [&key](const Text& name) { return key.symbolOf(name); },
      [&key](int value) { return Text(app::RyDefineMapper::getYCDefineString(key.names, value)); });
}

Value<Argb> color(app::RyAttribute& element, SlotItem at) {
  return converted<Argb>(
      text(element, at), [](const Text& stored) { return app::KlBATool::getGFCOLOR(stored, 0); },
      app::KlBATool::getColorString);
}

Value<Text> text(app::KlBAData& record, int id) {
  return {[&record, id] { return record.getStringValue(id); },
          [&record, id](const Text& to) { record.setStringValue(id, to); }};
}

Value<int> number(app::KlBAData& record, int id) {
  return converted<int>(
      text(record, id), [](const Text& text) { return app::toInt(text); },
      [](int number) { return app::toText(number); });
}

Value<bool> yesNo(app::KlBAData& record, int id, TextView yes, TextView no) {
  return converted<bool>(
      text(record, id), [yes = Text(yes)](const Text& stored) { return stored == yes; },
      [yes = Text(yes), no = Text(no)](bool isOn) { return isOn ? yes : no; });
}

std::vector<Choice<Text>> choicesOf(const app::KlBAListItemObList& elements, TextView category) {
  std::vector<Choice<Text>> choices;
  for (const auto& element : elements) {
    if (element->getSecondText().find(category) != Text::npos) {
      choices.push_back({element->getName(), element->getIDString()});
    }
  }
  return choices;
}

TypedValue typedInteger(Value<int> value, std::function<bool(double)> isInRange) {
  return typed(value, isInRange, kIntegerRequired);
}

TypedValue typedNumber(Value<double> value, std::function<bool(double)> isInRange) {
  return typed(value, isInRange, kNumberRequired);
}

}  // namespace ui
