/*
 * Keeps the settings of the world view and the legend view, and moves those of the world view from
 * older parameter keys to its own section. The type slot decides which variant of the key table
 * applies, so followType must run whenever the type may have changed. After reading, the handler
 * adds a view with defaults for a type that has none. The import fills the world view from the
 * older keys, and writing that view deletes them, so that a later import finds nothing to
 * overwrite the newer settings with.
 */
#include "app/settings/interaction/additional_views.h"

#include "app/base/configuration/ini_file.h"
#include "app/settings/flag_keys.h"

namespace app {
namespace {

using ViewData = RyAdditionalViewData;

// Set by code for the world view, in setDefaults and readExtras, rather than by the key table.
constexpr TextView kDefaultMarkingColor = u"RGB(0,255,0)";

constexpr Key kAdditionalViewKeys[] = {
    {.slot = ViewData::kType, .name = u"Type", .ifEmpty = u"1", .interactive = true},
    {.slot = ViewData::kBorder, .name = u"Border", .fresh = u"YES"},
    {.slot = ViewData::kBorderColor,
     .name = u"BorderColor",
     .fresh = u"RGB(0,0,0)",
     .missing = u"RGB(0,0,0)"},
    {.slot = ViewData::kWindowMode, .name = u"WindowMode", .ifEmpty = u"6"},
    {.slot = ViewData::kScrollBarMode, .name = u"ScrollBarMode"},
    {.slot = ViewData::kVisible, .name = u"Visible", .interactive = true},
    {.slot = ViewData::kLeft, .name = u"Left", .ifEmpty = u"-1", .interactive = true},
    {.slot = ViewData::kTop, .name = u"Top", .ifEmpty = u"-1", .interactive = true},
    {.slot = ViewData::kWidth, .name = u"Width", .ifEmpty = u"100", .interactive = true},
    {.slot = ViewData::kHeight, .name = u"Height", .ifEmpty = u"100", .interactive = true},
    {.slot = ViewData::kUpdateBehaviorName,
     .name = u"UpdateBehaviorName",
     .refersTo = ElementType::updateBehavior},
    {.slot = ViewData::kMarkingColor,
     .name = u"MarkingColor",
     .variants = variantsOf(AdditionalViewType::world)},
    {.slot = ViewData::kSuppressed},
};

const KeyTable& additionalViewKeys() {
  // Made at the first use and never destroyed, so the reference stays valid for objects that end
  // late in the program.
  static const KeyTable& table = *new KeyTable(kAdditionalViewKeys);
  return table;
}

constexpr TextView kOlderVisibilityKey = u"WorldViewVisibility";
constexpr TextView kOlderPositionKey = u"WorldViewPosition";  // left, top, width and height
// Importing and deleting both go through these pairs, so a further pair takes part in both. The
// position is apart because one key holds four slots.
constexpr std::pair<Slot, TextView> kOlderWorldViewKeys[] = {
    {ViewData::kBorder, u"WorldViewHasBorder"},
    {ViewData::kWindowMode, u"WorldViewMode"},
    {ViewData::kScrollBarMode, u"WorldViewScrollBarMode"},
    {ViewData::kVisible, kOlderVisibilityKey},
    {ViewData::kMarkingColor, u"WorldViewPhantomColor"},
};

}  // namespace

RyAdditionalViewData::RyAdditionalViewData() : RyAttribute(additionalViewKeys()) { followType(); }

AdditionalViewType RyAdditionalViewData::getType() const {
  // The number isn't checked: a type of 5 equals neither enumerator, gets the variant of the
  // legend and isn't found by getAdditionalViewByType.
  return AdditionalViewType{getInt(kType)};
}

// What a configuration asks for in vain is as if it were missing.
AdditionalViewMode RyAdditionalViewData::getWindowMode() const {
  using enum AdditionalViewMode;
  const AdditionalViewMode mode{getInt(kWindowMode)};
  // Modes run from 1 to 6, so 0 and 7 both give floating.
  return mode >= dockedLeft && mode <= floating ? mode : floating;
}

AdditionalViewScrolling RyAdditionalViewData::getScrollBarMode() const {
  using enum AdditionalViewScrolling;
  const AdditionalViewScrolling mode{getInt(kScrollBarMode)};
  return mode >= none && mode <= automatic ? mode : none;
}

void RyAdditionalViewData::followType() {
  const bool isWorld = getType() == AdditionalViewType::world;
  setVariant(isWorld ? AdditionalViewType::world : AdditionalViewType::legend);
}

void RyAdditionalViewData::slotChanged(Slot slot) {
  if (slot == kType) followType();
}

void RyAdditionalViewData::setDefaults(int subType) {
  if (subType == kNoSubType) subType = static_cast<int>(AdditionalViewType::legend);
  // The order matters: the type is set on top of the general defaults, and the colour depends on
  // the type.
  RyAttribute::setDefaults(subType);
  setInt(kType, subType);
  if (getType() == AdditionalViewType::world) setString(kMarkingColor, kDefaultMarkingColor);
}

void RyAdditionalViewData::readExtras(KlBAIniFile&) {
  followType();
  if (getType() == AdditionalViewType::world && getString(kMarkingColor).empty()) {
    setString(kMarkingColor, kDefaultMarkingColor);
  }
}

bool RyAdditionalViewData::writeSettings(KlBAIniFile& ini, TextView section, bool force) {
  // If the base class returns false, the older keys stay. After a world view has been written, the
  // ini is left in the parameter section.
  if (!RyAttribute::writeSettings(ini, section, force)) return false;
  if (getType() != AdditionalViewType::world) return true;
  ini.setSection(kParameterSection);
  for (const auto& [slot, key] : kOlderWorldViewKeys) ini.deleteKey(key);
  ini.deleteKey(kOlderPositionKey);
  return true;
}

RyAdditionalViewHandler::RyAdditionalViewHandler(RyGlobalDataHolder& holder)
    : ElementHandler({.type = ElementType::additionalView,
                      .baseName = u"BarAdditionalView",
                      .registers = true},
                     &holder) {}

void RyAdditionalViewHandler::afterReadElements() {
  const auto provide = [this](AdditionalViewType type, TextView name) {
    if (!getAdditionalViewByType(type)) addWithDefaults(name, static_cast<int>(type));
  };
  provide(AdditionalViewType::world, u"WorldView");
  provide(AdditionalViewType::legend, u"LegendView");
}

RyAdditionalViewData* RyAdditionalViewHandler::getAdditionalViewByType(
    AdditionalViewType type) const {
  for (RyAdditionalViewData& view : *this) {
    if (view.getType() == type) return &view;
  }
  return nullptr;
}

void RyAdditionalViewHandler::toggleAdditionalViewVisibility(AdditionalViewType type) {
  RyAdditionalViewData* view = getAdditionalViewByType(type);
  if (!view) return;
  // Turns the stored setting, not what is shown: a suppressed view changes too, but appears only
  // once it is no longer suppressed.
  view->setVisible(!view->isVisible());
  noteChangeByUser();
}

void RyAdditionalViewHandler::noteChangeByUser() {
  noteChange();
  noteInteractiveChange();
}

void RyAdditionalViewHandler::setViewsSuppressed(bool suppressed) {
  // The visibility of each view stays untouched, so lifting the suppression brings back what was
  // set before. No change is noted, as the slot isn't stored.
  for (RyAdditionalViewData& view : *this) view.setYesNoString(ViewData::kSuppressed, suppressed);
}

void RyAdditionalViewHandler::importLegacyWorldViewSettings(KlBAIniFile& ini) {
  ini.setSection(kParameterSection);
  RyAdditionalViewData* view = getAdditionalViewByType(AdditionalViewType::world);
  // The visibility key tells whether there are older settings at all. The world view must exist by
  // now, so this belongs after reading the elements.
  if (!view || ini.readString(kOlderVisibilityKey).empty()) return;

  for (const auto& [slot, key] : kOlderWorldViewKeys) view->setString(slot, ini.readString(key));
  // The four numbers are read one after the other, so the order of these calls is that of the key.
  // Left 10, top 20, width -1 and height 300 become 10, 20, 100 and 300; a position of -1 is kept,
  // as it has a meaning of its own.
  view->setString(ViewData::kLeft, ini.readFirstSubString(kOlderPositionKey));
  view->setString(ViewData::kTop, ini.readNextSubString());
  for (const Slot slot : {ViewData::kWidth, ViewData::kHeight}) {
    const Text length = ini.readNextSubString();
    view->setString(slot, length == u"-1" ? u"100" : length);
  }
}

}  // namespace app
