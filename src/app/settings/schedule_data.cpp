/*
 * Holds the settings of the section "Scheduler" and finds out which data field supplies each
 * schedule entry. Reading decides whether the fields come from the configuration or from the data
 * definition, and puts that in state_. The fields are settled later, by resolveFields, once the
 * holder has a saved interface; the methods that hand out, change or write fields call it first.
 * After that an entry holds an index, kNoField, or kFieldNotConfigured, which means that its role
 * is looked up anew at each query.
 */
#include "app/settings/schedule_data.h"

#include <algorithm>

#include "app/base/configuration/ini_text.h"
#include "app/base/messenger.h"
#include "app/data/interface.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/settings_data.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"

namespace app {
namespace {

constexpr TextView kSchedulerSection = u"Scheduler";

// What supplies an entry when the configuration names no fields: a role, or a qualifier of the
// main table.
struct ScheduleField {
  ScheduleEntry entry;
  TextView key;
  std::optional<PseudoField> role = {};
  TextView qualifier = {};
};

// In the order of writing. The first tells whether a configuration names the fields.
constexpr ScheduleField kScheduleFields[] = {
    {ScheduleEntry::duration, u"DurationField", PseudoField::duration},
    {ScheduleEntry::actualStart, u"ActualStartField", {}, u"IF_ACT_START"},
    {ScheduleEntry::remainingDuration, u"RemainingDurationField"},
    {ScheduleEntry::dataDate, u"DataDateField"},
    {ScheduleEntry::actualEnd, u"ActualEndField", {}, u"IF_ACT_END"},
    {ScheduleEntry::earlyStart, u"EarlyStartField", PseudoField::start},
    {ScheduleEntry::earlyEnd, u"EarlyEndField", PseudoField::finish},
    {ScheduleEntry::freeFloat, u"FreeFloatField", PseudoField::freeFloat},
    {ScheduleEntry::lateStart, u"LateStartField", PseudoField::secondStart},
    {ScheduleEntry::lateEnd, u"LateEndField", PseudoField::secondFinish},
    {ScheduleEntry::plannedStart, u"PlannedStartField", {}, u"IF_PS"},
    {ScheduleEntry::plannedEnd, u"PlannedEndField", {}, u"IF_PE"},
    {ScheduleEntry::totalFloat, u"TotalFloatField", PseudoField::totalFloat},
    {ScheduleEntry::linkDuration, u"LinkDurationField", PseudoField::lag},
    {ScheduleEntry::relationType, u"RelationTypeField", PseudoField::linkType},
    {ScheduleEntry::ignoreLink, u"IgnoreLinkForScheduleField"},
};

// Uses the result of the search without comparing it with the end, so each entry passed in needs a
// row in kScheduleFields.
constexpr std::optional<PseudoField> roleOf(ScheduleEntry entry) {
  return std::ranges::find(kScheduleFields, entry, &ScheduleField::entry)->role;
}

constexpr ScheduleEntry kEntriesOfLinks[] = {
    ScheduleEntry::linkDuration, ScheduleEntry::relationType, ScheduleEntry::ignoreLink};

constexpr bool isOfLinks(ScheduleEntry entry) {
  return std::ranges::find(kEntriesOfLinks, entry) != std::end(kEntriesOfLinks);
}

// Depends on the order of the enum: an enumerator added between earlyStart and plannedEnd counts
// as a date, and leaveOutMisplacedDates will then check its field.
constexpr bool isDate(ScheduleEntry entry) {
  return (entry >= ScheduleEntry::earlyStart && entry <= ScheduleEntry::plannedEnd) ||
         entry == ScheduleEntry::dataDate;
}

// Keeps values cast from outside of the enum away from fields_. It holds as long as duration stays
// the first enumerator and remainingDuration the last.
constexpr bool isScheduleEntry(ScheduleEntry entry) {
  return entry >= ScheduleEntry::duration && entry <= ScheduleEntry::remainingDuration;
}

// These values have no category, and aren't written.
SettingKey schedulerConstant(TextView key, int& value) {
  // Both functions refer to the caller's member, so the key must not outlive the record.
  const SettingValue named(
      [&value] { return toText(value); },
      [&value](TextView name) { value = RyDefineMapper::getValue(name, value); });
  return SettingKey(key, named).readOnly();
}

}  // namespace

RyScheduleData::RyScheduleData(RyGlobalDataHolder& owner)
    : FieldReferringRecord(&owner), holder_(owner) {
  flag(ScheduleFlag::freeFloat) = flag(ScheduleFlag::totalFloat) = true;
  fields_.fill(kNoField);
}

// The fields have no rows while they are to come from the data definition.
SettingsTable RyScheduleData::table() {
  std::vector<SettingKey> settings = {
      SettingKey(u"ScheduleStart", asDate(start_)).ifMissing(u""),
      SettingKey(u"ScheduleEnd", asDate(end_)).ifMissing(u""),
      SettingKey(u"EarlyDatesExtendable", flag(ScheduleFlag::earlyDatesExtendable)),
      SettingKey(u"LateDatesExtendable", flag(ScheduleFlag::lateDatesExtendable)),
      SettingKey(u"StartNodesALAP", flag(ScheduleFlag::startNodesALAP)).readOnly(),
      SettingKey(u"EndNodesALAP", flag(ScheduleFlag::endNodesALAP)),
      SettingKey(u"IndependentFloat", flag(ScheduleFlag::independentFloat)),
      SettingKey(u"FreeBackFloat", flag(ScheduleFlag::freeBackFloat)),
      SettingKey(u"FreeFloat", flag(ScheduleFlag::freeFloat)),
      SettingKey(u"TotalFloat", flag(ScheduleFlag::totalFloat)),
      SettingKey(u"CalculateLinkDates", flag(ScheduleFlag::calculateLinkDates)),
      SettingKey(u"NodeFixStartDate", nodeFixStartDate_),
      SettingKey(u"ForcedSchedule", forcedSchedule_),
      SettingKey(u"LinkedNodeGroupFixStart", linkedNodeGroupFixStart_),
      SettingKey(u"ExpandTimeScale", expandTimeScale_),
      SettingKey(u"ForceRoundingDates", forceRoundingDates_),
      schedulerConstant(u"NodeFixDateType", nodeFixDateType_),
      schedulerConstant(u"CalculationOrder", calculationOrder_),
  };
  // The state has to be settled before the table is asked for. Without these rows, indexes in the
  // configuration are neither read nor written.
  if (state_ != Fields::fromDefinition) {
    for (const ScheduleField& source : kScheduleFields) {
      // The captured source refers to an element of the constant table, not to the loop variable,
      // so it stays valid after the loop. Reading stores the plain index, and the check against
      // the tables waits for resolveFields; writing goes through storedIndexOf.
      const SettingValue index(
          [this, &source] { return toText(storedIndexOf(source.entry)); },
          [this, &source](TextView text) { field(source.entry) = toInt(text); });
      settings.push_back(SettingKey(source.key, index).ifMissing(u"-1"));
    }
  }
  return {{kSchedulerSection, std::move(settings)}};
}

// In memory the date is always in kDefaultDateFormat. The owner's format is used just at the
// border to the configuration, in both directions.
SettingValue RyScheduleData::asDate(Text& date) {
  const Text& storedFormat = holder_.getSettingsData().getDateIniFileFormat();
  return {
      [&] { return RyTool::rewriteDate(date, kDefaultDateFormat, storedFormat); },
      [&](TextView text) { date = RyTool::rewriteDate(text, storedFormat, kDefaultDateFormat); }};
}

void RyScheduleData::readSettings(KlBAIniFile& ini, TextView) {
  ini.setSection(kSchedulerSection);
  // The key of the duration decides for all: a section with "EarlyStartField" but no
  // "DurationField" counts as naming no fields, and they come from the definition.
  const bool namesFields = !ini.readString(kScheduleFields[0].key).empty();
  state_ = namesFields ? Fields::withoutTables : Fields::fromDefinition;
  // schedulerConstant passes the present value along with the name it looks up, so the order of a
  // configuration read earlier must not be left in it.
  calculationOrder_ = 0;
  SettingsRecord::readSettings(ini);
}

void RyScheduleData::writeSettings(KlBAIniFile& ini, TextView) {
  // Turns the state to resolved, which gives the fields their rows in table(). Without a saved
  // interface a record that waits for the definition stays so, and is written without fields.
  resolveFields();
  writeAll(ini);
}

void RyScheduleData::takeFieldsFromDefinition() {
  // Entries with neither a role nor a qualifier, such as dataDate, aren't touched by resolveFields
  // and would otherwise keep their old index.
  fields_.fill(kNoField);
  state_ = Fields::fromDefinition;
}

void RyScheduleData::resolveFields() {
  const RyInterface* data = holder_.getSavedInterface();
  // Without an interface the state stays as it is, so the next call tries again. Once resolved,
  // further calls cost nothing and don't overwrite indexes set since.
  if (state_ == Fields::resolved || !data) return;

  if (state_ == Fields::fromDefinition) {
    for (const auto& [entry, key, role, qualifier] : kScheduleFields) {
      // Links get their index at once, as inTableOfLinks below needs it. The other roles stay open
      // as kFieldNotConfigured, so getFieldIndex asks the interface each time and follows a change
      // of the role.
      if (role)
        field(entry) = isOfLinks(entry) ? data->getEncryptedYcDCEntry(*role) : kFieldNotConfigured;
      if (!qualifier.empty()) field(entry) = data->getMainQualifierFieldID(qualifier);
    }
  } else if (const GqTableInfo* const nodes = data->getTableInfo(TableKind::mainData)) {
    leaveOutMisplacedDates(*nodes);
  }
  state_ = Fields::resolved;
  for (const ScheduleEntry entry : kEntriesOfLinks) field(entry) = inTableOfLinks(field(entry));
}

void RyScheduleData::leaveOutMisplacedDates(const GqTableInfo& nodes) {
  for (const ScheduleField& named : kScheduleFields) {
    int& index = field(named.entry);
    // Negative values are marks and not fields, so they are passed over.
    if (index < 0 || !isDate(named.entry) || canHold(nodes, index, /*isDate=*/true)) continue;
    // The message must come before the reset, as it shows the index that is dropped. If
    // "EarlyStartField" is 7 and field 7 can't hold a date, it reports the key and 7, and the
    // entry then has no field.
    KlBAMessenger::showError(unusableSetting(kSchedulerSection, named.key, toText(index)));
    index = kNoField;
  }
}

int RyScheduleData::inTableOfLinks(int index) const {
  const RyInterface* const data = holder_.getSavedInterface();
  const int relations = data ? data->getDataTableYcDCIndex(TableKind::relation) : 0;
  // Without an interface, or with a table index below 1, there are no relations to refer to, and
  // the entry loses its field.
  return relations >= 1 ? inTable(index, relations) : kNoField;
}

int RyScheduleData::getFieldIndex(ScheduleEntry entry) {
  resolveFields();
  if (!isScheduleEntry(entry)) return kNoField;
  // An open role is looked up now. An index that is set is returned unless the parameter data
  // leaves that field out; the index itself stays in fields_, so it comes back when the field is
  // no longer left out.
  if (field(entry) == kFieldNotConfigured) return fieldOfRole(entry);
  const RyParameterData* const roles = rolesOfFields();
  return roles && roles->isLeftOut(field(entry)) ? kNoField : field(entry);
}

const RyParameterData* RyScheduleData::rolesOfFields() const {
  const RyInterface* const data = holder_.getSavedInterface();
  return data ? data->getParameterData() : nullptr;
}

int RyScheduleData::fieldOfRole(ScheduleEntry entry) const {
  const RyInterface* const data = holder_.getSavedInterface();
  const std::optional<PseudoField> role = roleOf(entry);
  return data && role ? data->getEncryptedYcDCEntry(*role) : kNoField;
}

// What the bars say stays open: each chart asks its own.
int RyScheduleData::storedIndexOf(ScheduleEntry entry) {
  resolveFields();
  // Doesn't ask whether the field is left out, unlike getFieldIndex, so a field hidden for the
  // moment isn't lost from the configuration.
  if (field(entry) != kFieldNotConfigured) return field(entry);
  const RyParameterData* const roles = rolesOfFields();
  return roles && roleOf(entry) ? roles->getNamedEntry(*roleOf(entry)) : kNoField;
}

void RyScheduleData::leaveTableOfNodes(int former) {
  resolveFields();
  for (const ScheduleField& source : kScheduleFields) {
    int& index = field(source.entry);
    if (index >= 0 && !isOfLinks(source.entry) && tableOfEntry(index) == former)
      index = source.role ? kFieldNotConfigured : kNoField;
  }
}

void RyScheduleData::setFieldIndex(ScheduleEntry entry, int index) {
  // Comes first because resolving from the definition later on would replace the new index.
  resolveFields();
  if (!isScheduleEntry(entry)) return;
  change(field(entry), isOfLinks(entry) ? inTableOfLinks(index) : index);
}

bool RyScheduleData::getFlag(ScheduleFlag which) const {
  const auto index = static_cast<std::size_t>(which);
  // A negative value becomes a very large size_t, so this one comparison rejects it as well as
  // values that are too high. Both give false.
  return index < flags_.size() && flags_[index];
}

std::vector<int*> RyScheduleData::fieldReferences() {
  // Resolving later would overwrite what the caller changes through the pointers. They point into
  // this record and may lead to kNoField or kFieldNotConfigured, which aren't indexes.
  resolveFields();
  std::vector<int*> references;
  for (int& entry : fields_) references.push_back(&entry);
  return references;
}

}  // namespace app
