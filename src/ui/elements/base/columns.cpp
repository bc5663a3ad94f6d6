#include "ui/elements/base/columns.h"

#include "app/base/texts/resource_list.h"
#include "app/elements/highlight.h"
#include "app/settings/symbolic_names.h"

namespace ui {
namespace {

using Look = app::RyHighlight;

void copySlots(const Look& from, Look& to, std::initializer_list<app::Slot> slots) {
  for (const app::Slot slot : slots) {
    if (to.getString(slot) != from.getString(slot)) to.setString(slot, from.getString(slot));
  }
}

template <class T>
Choices<T> readChoices(int firstTextId, TextView category, T (*valueOf)(const Text&)) {
  app::KlBAListItemObList entries;
  app::KlBAObListReader::readFromResource(entries, firstTextId, category);
  std::vector<Choice<T>> all;
  for (const auto& entry : entries)
    all.push_back({entry->getName(), valueOf(entry->getIDString())});
  return all;
}

}  // namespace

Choices<Text> textChoices(int firstTextId, TextView category) {
  return readChoices<Text>(firstTextId, category, [](const Text& id) { return id; });
}

Choices<int> numberChoices(int firstTextId) {
  return readChoices<int>(firstTextId, {}, [](const Text& id) {
    return app::RyDefineMapper::getValue(id, app::toInt(id));
  });
}

std::vector<vocabulary::NinePoint> allNinePoints() {
  using vocabulary::NinePoint;
  std::vector<NinePoint> all;
  for (int point = int(NinePoint::topLeft); point <= int(NinePoint::bottomRight); ++point) {
    all.push_back(NinePoint{point});
  }
  return all;
}

void copyLine(const Look& from, Look& to) {
  copySlots(from, to,
            {Look::kLineType, Look::kLineThickness, Look::kLineColor, Look::kLineColorField,
             Look::kLineColorFieldMap});
}

void copyFill(const Look& from, Look& to) {
  copySlots(from, to,
            {Look::kFillPattern, Look::kBackgroundColor, Look::kPatternBackground,
             Look::kFillPatternField, Look::kBackgroundColorField, Look::kPatternBackgroundField,
             Look::kFillPatternFieldMap, Look::kBackgroundColorFieldMap,
             Look::kPatternBackgroundFieldMap});
}

KlBASpinControlInfo within(const app::Limits& limits, KlBASpinControlInfo info) {
  info.minimum = limits.least;
  info.maximum = limits.most;
  return info;
}

ValueOf<Text> text(SlotItem at) {
  return [at](app::RyAttribute& row) { return text(row, at); };
}

ValueOf<Text> text(SlotItem at, TextView ifEmpty) {
  return [at, ifEmpty = Text(ifEmpty)](app::RyAttribute& row) { return text(row, at, ifEmpty); };
}

ValueOf<int> number(SlotItem at) {
  return [=](app::RyAttribute& row) { return number(row, at); };
}

ValueOf<bool> yesNo(SlotItem at) {
  return [=](app::RyAttribute& row) { return yesNo(row, at); };
}

ValueOf<Argb> color(SlotItem at) {
  return [at](app::RyAttribute& row) { return color(row, at); };
}

ValueOf<int> field(SlotItem at) {
  return [at](app::RyAttribute& row) { return field(row, at); };
}

ValueOf<MapValue> mapping(SlotItem fieldAt, SlotItem mapAt, app::MapKind kind) {
  return [=](app::RyAttribute& row) -> Value<MapValue> {
    const Value<int> ownField = field(row, fieldAt);
    const Value<Text> ownMap = text(row, mapAt);
    return {[=] {
              return MapValue{ownField.get(), ownMap.get(), static_cast<int>(kind)};
            },
            [=](const MapValue& to) {
              ownField.set(to.index);
              ownMap.set(to.name);
            }};
  };
}

ValueOf<FontValue> font(const FontSlots& at) {
  return [at](app::RyAttribute& row) -> Value<FontValue> {
    const Value<Text> face = text(row, at.face);
    const Value<int> size = number(row, at.size);
    const Value<int> style = symbol(row, at.style);
    const Value<Argb> textColor = color(row, at.color);
    return {[=] {
              FontValue shown{.textColor = textColor.get()};
              if (const Text own = face.get(); !own.empty()) shown.face = own;
              if (const int own = size.get(); own > 0) shown.size = own;
              if (const int own = style.get(); own > 0) shown.style = own;
              return shown;
            },
            [=](const FontValue& to) {
              face.set(to.face);
              size.set(to.size);
              style.set(to.style);
              textColor.set(to.textColor);
            }};
  };
}

}  // namespace ui
