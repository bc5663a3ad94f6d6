/*
 * Gives the application handles to the engine's value maps and their entries. An entry is known by
 * its key, not its position: the handles of one entry share a key text held in EntryKeys, and each
 * rename or deletion made here goes through that table so that they follow. A new entry waits in
 * its binding until it has a key. Values of every type are stored as text, which EntryValue parses
 * on reading and prints on writing.
 */
#include "gantt/map.h"

#include <map>
#include <utility>

#include "app/appearance/maps/map_handler.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"
#include "app/model/document/project.h"
#include "app/settings/tools.h"
#include "control/base/look_properties.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

using ValueMap = RyMapStringToString;
using MapEntry = ValueMap::MapEntry;

// The keys by which the handles of a map know their entries. Such a key follows when its entry is
// renamed, and is empty once that is deleted.
class EntryKeys {
 public:
  using Key = std::shared_ptr<Text>;

  Key of(const Text& key) {
    return keys_.try_emplace(key, std::make_shared<Text>(key)).first->second;
  }
  void renamed(const Key& key, const Text& to) {
    // Writes the new name into the shared text, so the handles of the entry see it at once, and
    // erases the old name. Renaming "A" to "B" files the same text under "B"; a deleted entry is
    // filed nowhere, so a later entry of that name gets a text of its own.
    keys_.erase(std::exchange(*key, to));
    if (!to.empty()) keys_[to] = key;
  }
  void deleted(const Text& key) { renamed(of(key), {}); }

 private:
  std::map<Text, Key> keys_;
};

std::shared_ptr<EntryKeys> keysOf(ActXBaseControl& control, const ValueMap& map) {
  return control.sharedStates().of<EntryKeys>(map);
}

// An entry is in one of three states: key_ is null while it waits for a name, holds the name while
// it is in the map, and points to an empty text once it has been deleted.
class EntryBinding : public BindingTo<ValueMap> {
 public:
  EntryBinding(ActXBaseControl& control, ValueMap& map, const Text& key)
      : BindingTo(control, map), key_(key.empty() ? nullptr : keysOf(control, map)->of(key)) {}

  const void* identity() const override {
    if (!BindingTo::identity()) return nullptr;
    if (!isSet()) return this;
    return position() < 0 ? nullptr : &object();
  }
  int position() const override {
    return isSet() && !key_->empty() ? object().indexOfKey(*key_) : -1;
  }

  const MapEntry& entry() const { return isSet() ? *object().getMapEntry(position()) : waiting_; }

  void change(Text MapEntry::*part, Text text) {
    MapEntry changed = entry();
    changed.*part = std::move(text);
    // Checked just for a new key, since an entry would otherwise find itself and be refused as a
    // duplicate. The checks work on a copy and come before anything is stored, so a refusal leaves
    // the entry as it was.
    if (changed.key != entry().key) checkNewKey(changed.key);
    if (!object().canHold(changed)) refuse<YcIllegalCharsFoundException>();
    // Still without a name, so the texts stay in the binding. An entry of the map does not get
    // here, because EntryText::write drops an empty key.
    if (changed.key.empty()) {
      waiting_ = std::move(changed);
      return;
    }
    // Must precede renamed(), because position() searches the map by the old key and would not
    // find the new one yet. A waiting entry has position -1 here and gets its key text afterwards,
    // which makes isSet() true.
    object().setMapEntry(position(), changed);
    if (!key_) key_ = std::make_shared<Text>();
    keysOf(control(), object())->renamed(key_, changed.key);
  }

 private:
  bool isSet() const { return key_ != nullptr; }

  void checkNewKey(TextView key) const {
    if (object().lookup(key)) {
      refuseElement<YcElementNameAlreadyInSpecificationException>(control(), ElementType::mapEntry,
                                                                  key);
    }
    // Renaming adds nothing, so the limit concerns an entry not yet in the map: with kMostEntries
    // present, the next one is refused.
    if (!isSet() && std::ssize(object().entries()) >= ValueMap::kMostEntries) {
      refuseElement<YcMaxCountReachedException>(control(), ElementType::mapEntry,
                                                toText(ValueMap::kMostEntries));
    }
  }

  EntryKeys::Key key_;
  MapEntry waiting_;  // its texts, until it has a key
};

class MapBinding : public ElementBinding, public Walkable {
 public:
  using ElementBinding::ElementBinding;

  ValueMap& map() const { return as<ValueMap>(); }
  std::shared_ptr<Binding> bindEntry(const Text& key) const {
    return std::make_shared<EntryBinding>(control(), map(), key);
  }
  bool deleteEntry(int index) const {
    const MapEntry* const entry = map().getMapEntry(index);
    // The keys are told first: `entry` points into the map, and after removeAt its key could no
    // longer be read.
    if (entry) keysOf(control(), map())->deleted(entry->key);
    return map().removeAt(index);
  }
  void deleteAllEntries() const {
    for (const auto& entry : map().entries()) keysOf(control(), map())->deleted(entry.key);
    map().removeAll();
  }
  // Binds the entries as they are at the start. These bindings follow renames, and entries added
  // later are not part of the walk.
  std::shared_ptr<Walk> beginWalk() override {
    std::vector<std::shared_ptr<Binding>> entries;
    for (const ValueMap::Entry& entry : map().entries()) entries.push_back(bindEntry(entry.key));
    return walkOver(control(), std::move(entries));
  }
};

class MapList : public ElementList {
 public:
  using ElementList::ElementList;

 private:
  Binder binder() const override {
    return [handler = Watched(&object())](ActXBaseControl& control, RyAttribute& map) {
      return std::make_shared<MapBinding>(control, map, handler.get());
    };
  }
};

// The members of an entry

struct EntryText {
  using Bound = EntryBinding;
  Text MapEntry::*part;

  std::string read(Bound& entry) const { return toUtf8(entry.entry().*part); }
  void write(Bound& entry, const std::string& text) const {
    // An empty key is passed over; change() would otherwise treat a named entry as a waiting one
    // and leave the map untouched.
    if (part != &MapEntry::key || !text.empty()) entry.change(part, fromUtf8(text));
  }
};

// The value in one type of map.
template <class Value>
struct EntryValue {
  using Bound = EntryBinding;
  MapKind kind;
  Value (*parse)(TextView stored);
  Text (*print)(Value value, TextView before);
  Value (*inOtherMaps)() = [] { return Value{}; };

  bool applies(Bound& entry) const { return entry.object().getKind() == kind; }
  // In a map of another type the value counts as held already, so that a number, say, does not
  // replace the text of a color map.
  bool holds(Bound& entry, const Value&) const { return !applies(entry); }
  Value read(Bound& entry) const {
    return applies(entry) ? parse(entry.entry().value) : inOtherMaps();
  }
  void write(Bound& entry, const Value& value) const {
    entry.change(&MapEntry::value, print(value, entry.entry().value));
  }
};

constexpr EntryValue<Argb> kEntryColor{
    MapKind::color, [](TextView text) { return KlBATool::getGFCOLOR(text, ColorValue::kBlack); },
    [](Argb color, TextView) { return KlBATool::getColorString(color); },
    [] { return ColorValue::kBlack; }};

constexpr EntryValue<YcFillPattern> kEntryPattern{
    MapKind::pattern,
    [](TextView text) { return RyDefineMapper::getValue(text, YcFillPattern::ycNoPattern); },
    [](YcFillPattern pattern, TextView) {
      return Text(RyDefineMapper::getYCDefineString(YCDefineContext::fillPattern, pattern));
    },
    [] { return YcFillPattern::ycNoPattern; }};

constexpr EntryValue<std::string> entryString(MapKind kind) {
  return {kind, [](TextView text) { return toUtf8(text); },
          [](std::string text, TextView) { return fromUtf8(text); }};
}

constexpr EntryValue<int> entryNumber(MapKind kind) {
  return {kind, [](TextView text) { return toInt(text); },
          [](int number, TextView) { return toText(number); }};
}

// A font is "name,size,style".
using RyTool::FontAttributes;

FontAttributes parseFont(TextView text) {
  const auto item = [text](int index) { return KlBATool::getSubStringWithDefault(text, index); };
  return RyTool::inquireFontAttributesWithDefaults(item(0), item(1), item(2));
}

template <class Value>
Text fontWith(Value FontAttributes::*part, Value value, TextView before) {
  // Takes the stored text apart, changes one part and joins all three again. Size 12 for a stored
  // font of size 10 keeps its name and style; a part that was not stored is written with its
  // default.
  FontAttributes font = parseFont(before);
  font.*part = std::move(value);
  return KlBATool::joinList(
      {font.name, toText(font.size),
       Text(RyDefineMapper::getYCDefineString(YCDefineContext::fontStyle, font.style))});
}

constexpr EntryValue<std::string> kEntryFontName{
    MapKind::font, [](TextView text) { return toUtf8(parseFont(text).name); },
    [](std::string name, TextView before) {
      return fontWith(&FontAttributes::name, fromUtf8(name), before);
    }};

template <int FontAttributes::*part>
constexpr EntryValue<int> kEntryFontNumber{
    MapKind::font, [](TextView text) { return parseFont(text).*part; },
    [](int number, TextView before) { return fontWith(part, number, before); }};

// The type of a map

void changeMapKind(MapBinding& map, MapKind kind) {
  // Relies on the order of the enumerators: from color to number, less those strictly between
  // pattern and text.
  const bool isType = kind >= MapKind::color && kind <= MapKind::number &&
                      (kind <= MapKind::pattern || kind >= MapKind::text);
  if (!isType) refuse<YcInvalidMapTypeException>();
  if (map.isUsed()) {
    refuseElement<YcElementTypeCannotBeChangedException>(map.control(), ElementType::map,
                                                         map.object().getName());
  }
  // The stored texts belong to the old type. They go after both refusals have been passed, and
  // through the binding, so that handles of the entries learn of the deletion.
  map.deleteAllEntries();
  map.map().setKind(kind);
}

}  // namespace

GANTT_PROPERTY(YcMapEntry, DataFieldValue, std::string, Property{EntryText{&MapEntry::key}})
GANTT_PROPERTY(YcMapEntry, LegendText, std::string, Property{EntryText{&MapEntry::legend}})
GANTT_PROPERTY(YcMapEntry, Color, Argb, Property{kEntryColor})
GANTT_PROPERTY(YcMapEntry, Pattern, YcFillPattern, Property{kEntryPattern})
GANTT_PROPERTY(YcMapEntry, Text, std::string, Property{entryString(MapKind::text)})
GANTT_PROPERTY(YcMapEntry, GraphicsFileName, std::string,
               Property{entryString(MapKind::graphicsFile)})
GANTT_PROPERTY(YcMapEntry, Millimeter, int, Property{entryNumber(MapKind::millimeter)})
GANTT_PROPERTY(YcMapEntry, Number, int, Property{entryNumber(MapKind::number)})
GANTT_PROPERTY(YcMapEntry, FontName, std::string, Property{kEntryFontName})
GANTT_PROPERTY(YcMapEntry, FontSize, int, Property{kEntryFontNumber<&FontAttributes::size>})
GANTT_PROPERTY(YcMapEntry, FontBody, YcFontBody, Property{kEntryFontNumber<&FontAttributes::style>})

GANTT_NAME(YcMap)
GANTT_SPECIFICATION(YcMap)
GANTT_PROPERTY(YcMap, Type, YcMapType,
               Property{Accessors<MapBinding, MapKind>{
                   [](MapBinding& map) { return map.map().getKind(); }, changeMapKind}})
GANTT_PROPERTY(YcMap, ConsiderFilterEntries, bool, Slots{}.yesNo(ValueMap::kConsiderFilterEntries))
GANTT_WALK(YcMap, MapBinding, YcMapEntry, MapEntry)

int YcMap::Count() const {
  return readElement(*this, 0,
                     [](MapBinding& it) { return static_cast<int>(it.map().entries().size()); });
}

YcMapEntry YcMap::GetMapEntry(const std::string& dataFieldValue) const {
  return handleFor<YcMapEntry>(call(*this, [&](MapBinding& it) {
    const MapEntry* const entry = it.map().findMapEntry(fromUtf8(dataFieldValue));
    return entry ? it.bindEntry(entry->key) : nullptr;
  }));
}

YcMapEntry YcMap::CreateEntry() const {
  // The map stays as it is until DataFieldValue is set. A color given before that waits in the
  // binding and enters the map together with the key.
  return handleFor<YcMapEntry>(call(*this, [](MapBinding& it) { return it.bindEntry({}); }));
}

bool YcMap::DeleteEntry(const YcMapEntry& entry) const {
  return call(*this, [&](MapBinding& it) {
    const auto given = entry ? argumentOf<EntryBinding>(entry, it.control()) : nullptr;
    // A position means something only in its own map, hence the comparison of maps first; an empty
    // handle or an entry of another map gives false.
    return given && &given->object() == &it.map() && it.deleteEntry(given->position());
  });
}

GANTT_ELEMENTS(YcMapCollection, YcMap, Map)
GANTT_ADMIN(YcMapCollection)
GANTT_ADD_AND_COPY(YcMapCollection, YcMap)
GANTT_ADD_BY_SPECIFICATION(YcMapCollection, YcMap)
GANTT_REMOVE(YcMapCollection)
GANTT_UPDATE(YcMapCollection)

int YcMapCollection::SelectMaps(YcMapType type) const {
  return call(*this, [&](ElementList& maps) {
    return maps.select(type == YcMapType::ycAnyMap ? kNoSubType : static_cast<int>(type));
  });
}

YcMapCollection YcGantt::MapCollection() const {
  return handleFor<YcMapCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<MapList>(control, control.project().getMapHandler());
  }));
}

}  // namespace gantt
