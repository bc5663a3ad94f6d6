#pragma once

#include <array>

#include "app/settings/field_references.h"

namespace app {

class RyGlobalDataHolder;
class RyParameterData;

enum class ScheduleFlag {
  earlyDatesExtendable = 0,
  lateDatesExtendable = 1,
  startNodesALAP = 2,
  endNodesALAP = 3,
  independentFloat = 4,
  freeBackFloat = 5,
  freeFloat = 6,
  totalFloat = 7,
  calculateLinkDates = 8,
};
inline constexpr int kScheduleFlags = 9;

// What the scheduler reads from data fields, and writes to them.
enum class scheduleEntryEnum {
  duration = 0,
  earlyStart = 1,
  earlyEnd = 2,
  lateStart = 3,
  lateEnd = 4,
  actualStart = 5,
  actualEnd = 6,
  plannedStart = 7,
  plannedEnd = 8,
  totalFloat = 9,
  freeFloat = 10,
  linkDuration = 11,
  relationType = 12,
  ignoreLink = 13,
  dataDate = 14,
  remainingDuration = 15,
};
using ScheduleEntry = scheduleEntryEnum;
inline constexpr int kScheduleEntries = 16;

// The section "Scheduler": the switches of time scheduling, and the fields that it works on.
class RyScheduleData : public FieldReferringRecord {
 public:
  explicit RyScheduleData(RyGlobalDataHolder& owner);

  SettingsTable table() override;
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;  // marked or not

  // A configuration that names no fields gets those of the data definition, as soon as the owner
  // has its saved interface; those of the nodes follow their roles until they are set. −1 for none.
  int getFieldIndex(ScheduleEntry entry);
  // Also where the configuration names fields: it was written for another definition.
  void takeFieldsFromDefinition();
  void setFieldIndex(ScheduleEntry entry, int field);
  // After another table has become that of the nodes: the fields of the former one are left.
  void leaveTableOfNodes(int former);

  // In the default date format; empty for none. The configuration has them in the owner's format.
  const Text& getScheduleStart() const { return start_; }
  void setScheduleStart(TextView date) { change(start_, date); }
  const Text& getScheduleEnd() const { return end_; }
  void setScheduleEnd(TextView date) { change(end_, date); }

  bool getFlag(ScheduleFlag flag) const;
  bool getLinkedNodeGroupFixStartFlag() const { return linkedNodeGroupFixStart_; }
  void setLinkedNodeGroupFixStartFlag(bool on) { change(linkedNodeGroupFixStart_, on); }
  bool getForcedScheduleFlag() const { return forcedSchedule_; }
  bool getExpandTimeScaleFlag() const { return expandTimeScale_; }
  bool getForceRoundingDatesFlag() const { return forceRoundingDates_; }
  // The values of the names that begin with "GS_".
  int getCalculationOrder() const { return calculationOrder_; }
  int getNodeFixDateType() const { return nodeFixDateType_; }  // −1: none

 private:
  enum class Fields { fromDefinition, withoutTables, resolved };

  std::vector<int*> fieldReferences() override;

  bool& flag(ScheduleFlag which) { return flags_[static_cast<int>(which)]; }
  int& field(ScheduleEntry entry) { return fields_[static_cast<int>(entry)]; }
  SettingValue asDate(Text& date);
  void resolveFields();
  void leaveOutMisplacedDates(const GqTableInfo& nodes);
  int inTableOfLinks(int index) const;
  const RyParameterData* rolesOfFields() const;  // null before the data definition is there
  int fieldOfRole(ScheduleEntry entry) const;
  int storedIndexOf(ScheduleEntry entry);

  RyGlobalDataHolder& holder_;
  Text start_, end_;
  std::array<bool, kScheduleFlags> flags_{};
  bool nodeFixStartDate_ = false;
  bool linkedNodeGroupFixStart_ = false;
  bool forcedSchedule_ = false;
  bool expandTimeScale_ = false;
  bool forceRoundingDates_ = false;
  int calculationOrder_ = 0;
  int nodeFixDateType_ = -1;
  std::array<int, kScheduleEntries> fields_;
  Fields state_ = Fields::withoutTables;
};

}  // namespace app
