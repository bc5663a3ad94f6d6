/*
 * Builds the Value objects through which controls read and write an element's slots or a settings
 * record. Each is a pair of functions that go to the owner at every call, so nothing read is kept
 * and the owner must outlive them. Symbols, colours and the record's numbers and switches are
 * stored as texts, and are converted on top of the text values. Typed integers are checked before
 * they reach their Value, and choicesOf supplies lists of names to choose from.
 */
#include "ui/controls/dialog/values.h"

#include <charconv>

#include "app/base/configuration/settings_record.h"
#include "app/base/elements/named_list.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/resource_text.h"
#include "app/settings/symbolic_names.h"

namespace ui {
namespace {

// Callers name T themselves, as it can't be deduced from the lambdas that they pass.
template <class T>
Value<T> converted(Value<Text> stored, std::function<T(const Text&)> read,
                   std::function<Text(T)> write) {
  return {[=] { return read(stored.get()); }, [=](T value) { stored.set(write(value)); }};
}

// Of a text that has nothing else.
std::optional<int> readInteger(TextView typed) {
  std::string digits = app::toUtf8(app::trim(typed));
  // std::from_chars takes no leading plus. In "+-5" it stays, so that the text is refused.
  if (digits.starts_with('+') && !digits.starts_with("+-")) digits.erase(0, 1);
  const char* const end = digits.data() + digits.size();
  int number = 0;
  const auto [stop, error] = std::from_chars(digits.data(), end, number);
  // Anything left after the digits refuses the text, as in "12.0" or "12a", and so does a number
  // too large for an int.
  return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

}  // namespace

Value<Text> text(app::RyAttribute& element, SlotItem at, std::optional<TextView> ifEmpty) {
  // Copied, since the view that was passed may be gone when the value is read. The key's default
  // is looked up only here.
  const Text shown(ifEmpty.value_or(element.getKeyTable().at(at.slot).ifEmpty));
  return {[&element, at, shown] {
            const Text own = element.getString(at.slot, at.item);
            // The default is only shown: reading it does not write it into the slot.
            return own.empty() ? shown : own;
          },
          [&element, at](const Text& to) { element.replaceString(at.slot, to, at.item); }};
}

// A default of 0 counts as given; only a missing one leads to getInt.
Value<int> number(app::RyAttribute& element, SlotItem at, std::optional<int> ifEmpty) {
  return {[=, &element] {
            return ifEmpty ? element.getIntWithDefault(at.slot, at.item, *ifEmpty)
                           : element.getInt(at.slot, at.item);
          },
          [=, &element](int to) { element.replaceInt(at.slot, to, at.item); }};
}

Value<int> field(app::RyAttribute& element, SlotItem at) { return number(element, at, -1); }

Value<bool> yesNo(app::RyAttribute& element, SlotItem at) {
  return {[&element, at] { return element.evaluateYesNoString(at.slot, at.item); },
          [&element, at](bool yes) { element.setYesNoString(at.slot, yes, at.item); }};
}

// An empty slot gives the symbol of its key's default, because reading goes through text(). The
// key is held by reference, so the key table must outlive the value too.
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

// Whatever differs from the text for yes reads as false. Both texts are copied into the functions,
// which may outlive the views.
Value<bool> yesNo(app::KlBAData& record, int id, TextView yes, TextView no) {
  return converted<bool>(
      text(record, id), [yes = Text(yes)](const Text& stored) { return stored == yes; },
      [yes = Text(yes), no = Text(no)](bool isOn) { return isOn ? yes : no; });
}

std::vector<Choice<Text>> choicesOf(const app::KlBAListItemObList& elements, TextView category) {
  std::vector<Choice<Text>> choices;
  for (const auto& element : elements) {
    // An empty category is found in every text, and so lets all elements through.
    if (element->getSecondText().find(category) != Text::npos) {
      choices.push_back({element->getName(), element->getIDString()});
    }
  }
  return choices;
}

TypedValue typedInteger(Value<int> value, std::function<bool(double)> isInRange) {
  return {[value] { return app::toText(value.get()); },
          [value, isInRange](const Text& typed) -> Refusal {
            const std::optional<int> number = readInteger(typed);
            if (!number) return Text(u"Faulty entry. Integer value required!");
            // An int fits into a double exactly, so the check sees the very number that is stored.
            if (isInRange && !isInRange(*number)) return Text(u"Faulty entry. Value out of range!");
            // Comes after both checks, so that a refused entry leaves the value as it was.
            value.set(*number);
            return {};
          }};
}

}  // namespace ui
