/*
 * Tells for each kind of work when it follows a drag, and after which delay. A behaviour stores
 * this as text entries, with the number of the context as key and trigger and delay as value; they
 * are built from one table and parsed again at each query. The two built-in behaviours are
 * recognized by their IDs and rebuilt from the table on reading, while others read their entries
 * from the configuration. The handler adds the live one if it is missing, completes the user's own
 * from the standard one, and answers queries by name with the standard one as fallback.
 */
#include "app/settings/interaction/update_behaviors.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/comma_list.h"
#include "app/settings/keywords.h"

namespace app {
namespace {

// Serves both directions, from trigger to word and back. The unknown trigger has no word here; the
// two lookups supply it as their fallback.
constexpr Keyword<UpdateTrigger> kTriggerWords[] = {
    {UpdateTrigger::onMouseUp, u"OnMouseUp"},
    {UpdateTrigger::onPause, u"OnPauseWhileMouseMoving"},
    {UpdateTrigger::onMouseMove, u"OnMouseMove"},
};

constexpr UpdateTiming kAtTheEnd{UpdateTrigger::onMouseUp, 0};
constexpr UpdateTiming kOnPause{UpdateTrigger::onPause, 500};
constexpr UpdateTiming kAllAlong{UpdateTrigger::onMouseMove, 500};

// All contexts, with their timing in live updates. The standard is the end, for each of them.
struct LiveTiming {
  UpdateContext context;
  UpdateTiming timing;
};
// A new context needs a row here: setDefaults makes its entries from these rows, and
// isKnownContextId accepts no other contexts. The standard behaviour takes just the contexts and
// ignores the timings.
constexpr LiveTiming kLiveTimings[] = {
    {UpdateContext::nodeDates, kAllAlong},
    {UpdateContext::nodeGroup, kOnPause},
    {UpdateContext::nodeFiltering, kOnPause},
    {UpdateContext::nodeGrouping, kOnPause},
    {UpdateContext::nodeScheduling, kOnPause},
    {UpdateContext::nodeSorting, kOnPause},
    {UpdateContext::hierarchySummaryBars, kAllAlong},
    {UpdateContext::hierarchyCollapse, kOnPause},
    {UpdateContext::hierarchyRestoreCollapsed, kAtTheEnd},
    {UpdateContext::hierarchyExpandTarget, kOnPause},
    {UpdateContext::hierarchyRestoreExpanded, kOnPause},
    {UpdateContext::linkSuccessor, kAllAlong},
    {UpdateContext::groupSorting, kOnPause},
    {UpdateContext::groupOptimization, kOnPause},
    {UpdateContext::groupSummaryBars, kAllAlong},
    {UpdateContext::groupOverlapSorting, kOnPause},
    {UpdateContext::groupCollapse, kOnPause},
    {UpdateContext::groupRestoreCollapsed, kAtTheEnd},
    {UpdateContext::groupExpandTarget, kOnPause},
    {UpdateContext::groupRestoreExpanded, kOnPause},
    {UpdateContext::dateLineDate, kAllAlong},
    {UpdateContext::tableColumnWidth, kAllAlong},
    {UpdateContext::timeScaleUnitWidth, kAllAlong},
    {UpdateContext::timeScaleSectionStart, kAllAlong},
    {UpdateContext::histogramCurves, kAllAlong},
    {UpdateContext::numericScaleUnitWidth, kAllAlong},
    {UpdateContext::curveX, kAllAlong},
    {UpdateContext::curveY, kAllAlong},
    {UpdateContext::curveXAndY, kAllAlong},
    {UpdateContext::boxSize, kAllAlong},
    {UpdateContext::boxPosition, kAllAlong},
    {UpdateContext::boxAnchor, kAllAlong},
    {UpdateContext::sashPosition, kAllAlong},
    {UpdateContext::worldViewSize, kAllAlong},
    {UpdateContext::worldViewPosition, kAllAlong},
};

// Positions within the value of an entry, such as "OnMouseMove,500". The context isn't part of the
// value but is its key.
constexpr int kTriggerItem = 0;
constexpr int kDelayItem = 1;
constexpr TextView kVersionKey = u"Version";
constexpr TextView kCurrentNameKey = u"CurrentName";

constexpr Key kUpdateBehaviorKeys[] = {{.slot = kIdSlot, .name = u"UpdateBehaviorID"}};

const KeyTable& updateBehaviorKeys() {
  static const KeyTable& table = *new KeyTable(kUpdateBehaviorKeys);
  return table;
}

Text entryKeyOf(UpdateContext context) { return toText(static_cast<int>(context)); }

}  // namespace

RyUpdateBehavior::RyUpdateBehavior() : RyCachingAttribute(updateBehaviorKeys()) {}

void RyUpdateBehavior::setDefaults(int subType) {
  if (subType == kNoSubType) subType = kStandard;
  RyCachingAttribute::setDefaults(subType);
  // Entries of a former subtype must not survive. A subtype other than the two built-in ones ends
  // up without entries.
  removeAll();
  if (subType != kStandard && subType != kLiveUpdate) return;
  if (subType == kLiveUpdate) version_ = kLiveUpdate;
  for (const auto& [context, live] : kLiveTimings) {
    // For nodeDates, the entry with key "101" becomes "OnMouseMove,500" in live updates and
    // "OnMouseUp,0" in the standard.
    const UpdateTiming timing = subType == kLiveUpdate ? live : kAtTheEnd;
    addEntry(entryKeyOf(context),
             Text(getTriggerName(timing.trigger)) + u',' + toText(timing.delay));
  }
}

void RyUpdateBehavior::becomeStandard() {
  setDefaults(kStandard);
  setName(u"Standard");
  setIDString(kStandardId);
}

void RyUpdateBehavior::becomeLiveUpdate(int version) {
  // The version doubles as the subtype, so 101 selects the live timings. It is stored once more
  // below because setDefaults notes it for that subtype alone.
  setDefaults(version);
  version_ = version;
  setName(u"LiveUpdate");
  setIDString(kLiveUpdateId);
}

bool RyUpdateBehavior::isModifiable() const {
  // The ID decides, not the name or the subtype, so a renamed built-in behaviour still counts as
  // one.
  return getIDString() != kStandardId && getIDString() != kLiveUpdateId;
}

void RyUpdateBehavior::readExtras(KlBAIniFile& ini) {
  // For the built-in IDs the stored entries aren't read; just the version of the live one is, with
  // 101 if the key is missing.
  if (getIDString() == kStandardId) {
    becomeStandard();
  } else if (getIDString() == kLiveUpdateId) {
    becomeLiveUpdate(ini.readInt(kVersionKey, kLiveUpdate));
  } else {
    RyCachingAttribute::readExtras(ini);
  }
}

void RyUpdateBehavior::writeExtras(KlBAIniFile& ini) const {
  RyCachingAttribute::writeExtras(ini);
  if (getIDString() == kLiveUpdateId) {
    ini.writeInt(kVersionKey, version_);
  } else {
    // Keeps a section that now holds another behaviour from carrying on a version.
    ini.deleteKey(kVersionKey);
  }
}

std::optional<UpdateTiming> RyUpdateBehavior::findTiming(UpdateContext context) const {
  const Entry* entry = lookup(entryKeyOf(context));
  if (!entry) return std::nullopt;
  // An entry with a word that isn't in the table still gives a timing, with the unknown trigger;
  // only a missing entry gives none.
  return UpdateTiming{getTriggerCode(KlBATool::getSubStringWithDefault(entry->value, kTriggerItem)),
                      toInt(KlBATool::getSubStringWithDefault(entry->value, kDelayItem))};
}

UpdateTiming RyUpdateBehavior::getTriggerAndDelay(UpdateContext context) const {
  return findTiming(context).value_or(kAtTheEnd);
}

bool RyUpdateBehavior::setTrigger(UpdateContext context, UpdateTrigger trigger) {
  return replaceItem(context, kTriggerItem, getTriggerName(trigger));
}

bool RyUpdateBehavior::setDelay(UpdateContext context, int delay) {
  return replaceItem(context, kDelayItem, toText(delay));
}

bool RyUpdateBehavior::replaceItem(UpdateContext context, int item, TextView text) {
  const Text key = entryKeyOf(context);
  const Entry* entry = lookup(key);
  if (!entry) return false;
  // Works on a copy, as the entry found is read-only. Replacing item 1 of "OnMouseMove,500" by
  // "200" gives "OnMouseMove,200"; the trigger stays. A negative result of update counts as
  // failure.
  Text value = entry->value;
  KlBATool::replaceSubString(value, text, item);
  return update(key, {}, value) >= 0;
}

TextView RyUpdateBehavior::getTriggerName(UpdateTrigger trigger) {
  return wordOf(kTriggerWords, trigger, u"unknown");
}

UpdateTrigger RyUpdateBehavior::getTriggerCode(TextView name) {
  return valueOfWord(kTriggerWords, name, UpdateTrigger::unknown);
}

RyUpdateBehaviorHandler::RyUpdateBehaviorHandler(RyGlobalDataHolder& holder)
    : ElementHandler({.type = ElementType::updateBehavior, .baseName = u"BarUpdateBehavior"},
                     &holder) {}

bool RyUpdateBehaviorHandler::readSettings(KlBAIniFile& ini) {
  ini.setSection(getSectionBaseName());
  // Read before the elements, because initializeDefaultElement sets the current name too and a
  // later read would replace it.
  currentName_ = ini.readString(kCurrentNameKey);
  return ElementHandler::readSettings(ini);
}

void RyUpdateBehaviorHandler::writeSettings(KlBAIniFile& ini) {
  writeCurrentName(ini);
  ElementHandler::writeSettings(ini);
}

void RyUpdateBehaviorHandler::writeCurrentName(KlBAIniFile& ini) {
  ini.setSection(getSectionBaseName());
  ini.writeString(kCurrentNameKey, currentName_);
  noteChange();
}

bool RyUpdateBehaviorHandler::initializeDefaultElement(RyAttribute& element) {
  // The cast relies on this handler holding no other class of elements. The new element also
  // becomes the current one, so that objects without a behaviour of their own find it.
  static_cast<RyUpdateBehavior&>(element).becomeStandard();
  currentName_ = element.getName();
  return true;
}

void RyUpdateBehaviorHandler::afterReadElements() {
  if (!findById(kLiveUpdateId)) add(newElement()).becomeLiveUpdate();
  const RyUpdateBehavior* standard = findById(kStandardId);
  if (!standard) return;
  for (RyUpdateBehavior& behavior : *this) {
    // The built-in ones have their entries from setDefaults. The user's own need one per context,
    // since setTrigger and setDelay change existing entries but don't add any.
    if (!behavior.isModifiable()) continue;
    for (const auto& [key, value] : standard->entries()) behavior.setAtOnce(key, value);
  }
}

UpdateTiming RyUpdateBehaviorHandler::lookupTrigger(UpdateContext context,
                                                    TextView behaviorName) const {
  const RyUpdateBehavior* behavior = find(behaviorName.empty() ? currentName_ : behaviorName);
  // A name that isn't found leads here, to the standard behaviour and not to the current one. A
  // behaviour that is found but lacks the context answers "on mouse up" itself.
  if (!behavior) behavior = findById(kStandardId);
  return behavior ? behavior->getTriggerAndDelay(context) : UpdateTiming{UpdateTrigger::unknown, 0};
}

bool RyUpdateBehaviorHandler::isKnownContextId(int id) {
  return std::ranges::any_of(kLiveTimings, [id](const LiveTiming& known) {
    const int context = static_cast<int>(known.context);
    // Rounding down to the hundred gives the group: 402 makes 400 known as well, while 401 and 500
    // stay unknown.
    return id == context || id == context / 100 * 100;
  });
}

}  // namespace app
