#pragma once

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/elements/handler.h"
#include "app/elements/highlight.h"

// A class of attributes with one of everything, as small as one can be.
namespace app::sample {

class Sign : public RyAttributeEx {
 public:
  enum : Slot {
    kText,
    kFilter,
    kFields,
    kMaps,
    kField,
    kColors,
    kDate,
    kWidth,
    kFactor,
    kNote = 20
  };

  Sign() : RyAttributeEx(keys()) {}

  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &look; }

  RyHighlight look{HighlightKind::layer};
  ElementHandler<RyHighlight> states{{.type = ElementType::nodeAppearance}};

 private:
  static const KeyTable& keys() {
    static constexpr Key kKeys[] = {
        {.slot = kText, .name = u"Text", .fresh = u"new", .missing = u"none"},
        {.slot = kFilter, .name = u"Filter", .refersTo = ElementType::filter, .keepsEmpty = true},
        {.slot = kFields, .name = u"Fields", .kind = Key::dataField, .list = true},
        {.slot = kMaps, .name = u"Maps", .refersTo = ElementType::map, .list = true},
        {.slot = kField, .name = u"Field", .kind = Key::dataField},
        {.slot = kColors, .name = u"Colors", .kind = Key::color, .list = true},
        {.slot = kDate, .name = u"Date", .kind = Key::date},
        {.slot = kWidth, .name = u"Width", .interactive = true},
        {.slot = kFactor},
        {.slot = kNote, .name = u"Note"},
    };
    static const KeyTable table(kKeys, {.lastCompared = kFactor});
    return table;
  }
  std::vector<OwnedPart> parts(TextView section) override {
    return {{.attribute = &look, .section = Text(section) + u"_Look"},
            {.list = &states, .section = Text(section) + u"_State"}};
  }
  TextView getFileDateFormat() const override { return u"YYYY-MM-DD"; }
};

struct Signs : ElementHandler<Sign> {
  explicit Signs(TextView configuration = {})
      : ElementHandler({.type = ElementType::box, .baseName = u"Sign"}) {
    KlBAIniFile ini = KlBAIniFile::scratch(configuration);
    readSettings(ini);
  }
};

// Tables "Main" and others, as a list of all their fields; the index is the entry.
struct FieldList : DataFieldNames {
  std::vector<Text> names;

  explicit FieldList(std::vector<Text> all) : names(std::move(all)) {}
  Text getCombinationByEncryptedYcDCEntry(int entry) const override { return names.at(entry); }
  int getEncryptedYcDCEntryByCombination(TextView name) const override {
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
  }
};

inline Text valueIn(KlBAIniFile& ini, TextView section, TextView key) {
  ini.setSection(section);
  return ini.existsKey(key) ? ini.readString(key) : u"<no key>";
}

}  // namespace app::sample
