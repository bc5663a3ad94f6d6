/*
 * Edits the keys, values and legend texts of one map as rows of a list, and writes them back when
 * the dialog is committed. MapEntries turns the map into elements that the general list editor can
 * handle, mapValueColumns chooses the controls by the kind of map, and RyMapModify joins both. A
 * value is a single string slot, in which fonts and symbols keep several items, and the accessors
 * here take these apart and put them together. The map stays untouched until each entry has passed
 * the test in commit.
 */
#include "ui/elements/maps/map_entries.h"

#include "app/base/texts/resource_text.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "ui/controls/pickers/graphics_file.h"
#include "ui/controls/samples/sample_combos.h"

namespace ui {
namespace {

using app::MapKind;
using app::RyMapStringToString;
using app::YCDefineContext;

enum EntryText {};

constexpr app::Key kEntryKeys[] = {{.slot = MapEntry::kValue}, {.slot = MapEntry::kLegend}};

const app::KeyTable& entryKeys() {
  // Created at the first use and never deleted, so the reference stays valid even for entries that
  // are destroyed while the program ends.
  static const app::KeyTable& table = *new app::KeyTable(kEntryKeys);
  return table;
}

// In items of the value: face, size and style.
Value<FontValue> fontOf(MapEntry& entry) {
  return {[&entry] {
            const auto item = [&](int index) { return entry.getString(MapEntry::kValue, index); };
            const auto font =
                app::RyTool::inquireFontAttributesWithDefaults(item(0), item(1), item(2));
            return FontValue{.face = font.name, .size = font.size, .style = font.style};
          },
          [&entry](const FontValue& font) {
            // Writes the three items together, whichever part of the font has changed. A default
            // that the getter has filled in can thereby become a stored value.
            entry.setItems(MapEntry::kValue, {font.face, app::toText(font.size),
                                              Text(app::RyDefineMapper::getYCDefineString(
                                                  YCDefineContext::fontStyle, font.style))});
          }};
}

Value<FillLook> patternOf(MapEntry& entry) {
  return {[&entry] {
            return FillLook{.pattern = entry.getYCValue(MapEntry::kValue,
                                                        vocabulary::FillPattern::backwardDiagonal)};
          },
          [&entry](const FillLook& look) {
            entry.setYCDefineString(MapEntry::kValue, YCDefineContext::fillPattern, look.pattern);
          }};
}

Value<LayerForm> symbolOf(MapEntry& entry) {
  // Reads and writes item 0 alone, because item 1 of the same slot holds the graphics file, which
  // has its own column. The kind is fixed, and what a form says about it is ignored when it is
  // set.
  const Value<int> symbol = number(entry, {MapEntry::kValue, 0});
  return {
      [symbol] { return LayerForm{.kind = vocabulary::LayerKind::symbol, .symbol = symbol.get()}; },
      [symbol](const LayerForm& form) { symbol.set(form.symbol); }};
}

}  // namespace

MapEntry::MapEntry() : RyAttribute(entryKeys()) {}

MapEntries::MapEntries(const RyMapStringToString* map)
    : ElementHandler(
          {.type = app::ElementType::mapEntry, .limit = RyMapStringToString::kMostEntries}) {
  // Stops at the first index without an entry, and at once for a null map. With entries at 0 to 4,
  // five rows arise.
  for (int index = 0; map && map->getMapEntry(index); ++index) {
    const RyMapStringToString::MapEntry& stored = *map->getMapEntry(index);
    MapEntry& entry = addWithDefaults(stored.key);
    entry.setString(MapEntry::kValue, stored.value);
    entry.setString(MapEntry::kLegend, stored.legend);
  }
}

void MapEntries::writeTo(RyMapStringToString& map) const {
  // Emptying the map first makes its size the next free index: the first entry goes to 0, the
  // second to 1. Without this, the new entries would follow the old ones.
  map.removeAll();
  for (const MapEntry& entry : *this) {
    map.setMapEntry(
        static_cast<int>(map.entries().size()),
        {entry.getName(), entry.getString(MapEntry::kValue), entry.getString(MapEntry::kLegend)});
  }
}

// The returned columns refer to the context, which has to outlive them. The legend is offered for
// colours and patterns only, but a legend text of another kind still survives, since MapEntries
// reads and writes it regardless of the columns.
Columns<MapEntry> mapValueColumns(const EditContext& context, MapKind kind) {
  using In = Column<MapEntry>;
  const auto file = [&context](SlotItem at) {
    return In::edit(u"Graphics file name", text(at))
        .refusing([&context](MapEntry&, const Text& typed) {
          return reasonAgainstPicture(context.dialog, typed);
        })
        .button([&context, at](MapEntry& entry) {
          return chooseGraphicsFile(context.dialog, text(entry, at));
        })
        .width(220);
  };
  const In legend = In::edit(u"Legend text", text(MapEntry::kLegend)).width(150);
  constexpr int kWidest = 100000;
  switch (kind) {
    case MapKind::color:
    case MapKind::colorWithAlpha:
      return {In::color(u"Color", color(MapEntry::kValue)).width(100), legend};
    case MapKind::pattern:
      return {
          In::sample(u"Pattern", ColumnKind::patternList, patternOf, usualPatterns()).width(100),
          legend};
    case MapKind::layerSymbol:
    case MapKind::symbol:
      return {In::sample(u"Symbol", ColumnKind::layerShape, symbolOf,
                         usualLayerForms({.shapes = false, .line = false}))
                  .width(100),
              file({MapEntry::kValue, 1})};
    case MapKind::graphicsFile:
      return {file(MapEntry::kValue)};
    case MapKind::font:
      return {In::font(u"Font", fontOf, ColumnKind::fontWithoutColor).width(200)};
    case MapKind::millimeter:
      return {
          In::spin(u"Value", number(MapEntry::kValue),
                   {.format = u"%5.2f mm", .factor = 100, .minimum = -kWidest, .maximum = kWidest})
              .width(100)};
    case MapKind::number:
      return {
          In::spin(u"Value", number(MapEntry::kValue), {.minimum = -kWidest, .maximum = kWidest})
              .width(100)};
    // Leaves the switch for the plain text column below, which thus also serves a number that
    // matches none of the listed kinds.
    case MapKind::text:
      break;
  }
  return {In::edit(u"Text", text(MapEntry::kValue)).width(220)};
}

// The dialog

namespace {

// A key is typed, or chosen from the filters.
Column<MapEntry> keyColumn(RyEditorHelper& list) {
  // Given as a function and not as a finished list, since which filters are still free depends on
  // the entries at the time of asking.
  const Choices<Text> filters([&list] {
    std::vector<Choice<Text>> all;
    for (const Choice<Text>& filter : list.context().names(app::ElementType::filter).list()) {
      const Text key = Text(app::kFilterEntryMark) + filter.value;
      // A filter whose key already has an entry is left out, so a choice can't collide with a name
      // in use.
      if (!list.list()->getElementList().isNameInUse(key, app::Match::exact)) {
        all.push_back({filter.text, key});
      }
    }
    return all;
  });
  // Has no setter because the key is the element's name. Changes go through renameElement of the
  // list, set below.
  const auto key = [](MapEntry& entry) -> Value<Text> {
    return {[&entry] { return entry.getName(); }, {}};
  };
  // Typed text is taken as it is, without any test. Characters that the map can't hold are noticed
  // only in commit.
  return Column<MapEntry>::choice(u"Data field entry", key, filters)
      .typedBy(
          [](const Text& typed) -> std::variant<CellContent, Text> { return CellContent(typed); })
      .setBy([&list](MapEntry& entry, const CellContent& to) {
        return list.renameElement(entry, std::get<Text>(to));
      })
      .width(170);
}

ElementKind entriesOf(MapKind kind) {
  return {
      .type = app::ElementType::mapEntry,
      .columns =
          [kind](RyEditorHelper& list) {
            Columns<MapEntry> all{keyColumn(list)};
            for (const auto& column : mapValueColumns(list.context(), kind)) all.push_back(column);
            return boundTo(list, all);
          },
      .hasNames = false,
  };
}

}  // namespace

// The order of the members matters: list_ hands out entries_, and pane_ is built on list_. The
// handler function returns the same entries whatever attribute it is given, as there is only this
// one map.
RyMapModify::RyMapModify(EditContext& context, RyMapStringToString& map)
    : KlBADialog(context.dialog, app::formatText(u"Edit Map \"%s\"", {map.getName()}),
                 DialogId::editMap, {.help = true}),
      map_(map),
      entries_(&map),
      considersFilters_(map.getConsiderFilterEntries()),
      list_(
          context, entriesOf(map.getKind()), [&map] { return &map; },
          [this](app::RyAttribute&) -> app::RyHandler& { return entries_; }),
      pane_(list_) {}

Layout RyMapModify::content() {
  return column(pane_.content().grow(),
                check(u"&Consider filter entries", value(considersFilters_)));
}

bool RyMapModify::commit() {
  // Tests all entries before the first one is written, because writeTo begins by emptying the map.
  // A refused entry is selected for correction, and the map keeps its former content.
  for (const MapEntry& entry : entries_) {
    const RyMapStringToString::MapEntry stored{entry.getName(), entry.getString(MapEntry::kValue),
                                               entry.getString(MapEntry::kLegend)};
    if (map_.canHold(stored)) continue;
    showMessage(home(), u"Illegal characters in the string!");
    pane_.select(entry.getName());
    return false;
  }
  entries_.writeTo(map_);
  if (considersFilters_ != map_.getConsiderFilterEntries()) {
    map_.setConsiderFilterEntries(considersFilters_);
  }
  return true;
}

}  // namespace ui
