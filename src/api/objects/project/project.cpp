/*
 * Binds YcProject to the exported functions: kProjectKind says how a project is made and deleted,
 * and kProject maps attribute ids to setters and getters. Some rows work on the project itself,
 * others reach through it to its scheduling settings, its link tables or its layout rank key. A
 * row may name an effect with then(), and afterProjectChange acts on that effect once the value is
 * set. The macros at the end turn both descriptions into functions.
 */
#include "engine/core/project/project.h"

#include "api/commands/object_kind.h"
#include "engine/core/data/data_record.h"
#include "engine/core/project/scheduling.h"
#include "engine/core/structure/structure.h"
#include "engine/netchart/net/layout_ranks.h"
#include "engine/netchart/net/net_chart.h"
#include "foundation/core/memory_reserve.h"
#include "vocabulary/project.h"

namespace api {
namespace {

// Its parts are many, and none of them may fail to end.
void deleteProject(KlObject& project) {
  MemoryReserve reserve;
  // The reserve must outlive its use, so it is declared first and destroyed last. Both last until
  // deleteFromOwner has returned, which keeps the reserve in use for the whole deletion.
  const MemoryReserve::Use untilItHasEnded(reserve);
  deleteFromOwner(project);
}

// A project hangs directly below the client, so make ignores the parent object and the kind number
// and needs only the client's system.
constexpr ObjectKind kProjectKind{
    .make = [](YcClient& client, KlObject&, int32_t) -> Ref<KlObject> {
      return make<YcProject>(&client.system());
    },
    .includes = is<YcProject>,
    .parent = ObjectKind::Parent::client,
    .remove = deleteProject,
};

// The table is a template argument rather than a captured value, so neither lambda has to capture
// anything and the row can stay a constant.
template <ProjectTable table>
constexpr Attribute identification(const auto& name) {
  return value(
      name, [](YcProject& project, int kind) { project.setTableKind(table, kind); },
      [](YcProject& project) { return project.getTableKind(table); });
}

// Net and tree each have a link table, and both must get the same kind, since the getter for
// linkIDs asks the net alone. The tree is checked before either table is created, so a refusal
// here leaves both as they were.
void identifyLinksBy(YcProject& project, int kind) {
  if (project.getMainTree().findLinkTable()) refuse(Result::tableExists);
  project.getMainNet().createLinkTable(kind);
  project.getMainTree().createLinkTable(kind);
}

// Reaches the setting in two steps: getScheduling yields the scheduling data of the project, and
// the member pointer picks the field in it.
template <auto setting>
constexpr Attribute scheduling(const auto& name) {
  return member<&YcProject::getScheduling, setting>(name);
}

// A caller passes this number to clear a time. The setters below store 0 in its place.
constexpr int32_t kNoTime = -9999;

// What is written and what is read may be different members. Start and end are set as given but
// read as scheduled, so a get need not return the number that was set. With one template argument,
// as for the status date, both are the same member.
template <auto given, auto read = given>
constexpr Attribute schedulingTime(const auto& name) {
  return value(
             name,
             [](YcProject& project, Call& call) {
               // The marker is tested before the value is converted, so -9999 is not itself taken
               // for a time.
               project.getScheduling().*given = call.value == kNoTime ? 0 : call.time();
             },
             [](YcProject& project) { return project.getScheduling().*read; })
      .noneIs(Result::noReferenceTime);
}

// Returns a reference, so that one accessor can serve both the get and the set of an entry.
template <ScheduleField field>
int8_t& entryFor(YcProject& project) {
  return project.getScheduling().entryOf(field);
}

// A byte, with a sign or without.
template <ScheduleField field>
constexpr Attribute scheduleField(const auto& name) {
  // The range runs from -128 to 255 although the entry is an int8_t. Numbers above 127 wrap when
  // stored: 200 becomes -56, which is the same byte.
  return member<entryFor<field>>(name).template in<INT8_MIN, UINT8_MAX>();
}

// Splits one field number into container and entry; layoutRankFieldOf joins them again. If a
// container had 100 entries, field 203 would be stored as container 2, entry 3, and read back as 2
// * 100 + 3. Both halves are narrowed to 16 bits.
void setLayoutRankField(YcProject& project, int field) {
  project.layoutRankKey.container = static_cast<int16_t>(field / DataField::entriesPerContainer);
  project.layoutRankKey.entry = static_cast<int16_t>(field % DataField::entriesPerContainer);
}

int layoutRankFieldOf(const YcProject& project) {
  const LayoutRankKey& key = project.layoutRankKey;
  // This must stay the exact inverse of the split. Division truncates towards zero, so a small
  // negative number survives too: -5 is kept as container 0, entry -5.
  return key.container * DataField::entriesPerContainer + key.entry;
}

// Effect number for rows that change the layout rank key. A new row that touches the key needs it
// too, or the net charts keep their old grouping.
constexpr uint32_t kRegroupsRanks = 1;

void afterProjectChange(Call& call, uint32_t effect) {
  if (effect != kRegroupsRanks) return;
  // The cast is unchecked and relies on kProject being used for YcProject alone, as the attribute
  // macro at the end ensures.
  for (YcChart* const chart : static_cast<YcProject&>(*call.object).getCharts()) {
    // The key belongs to the project, so each of its net charts has to regroup. The dynamic cast
    // yields null for charts of other classes, which are passed over.
    if (auto* const net = dynamic_cast<YcNetChart*>(chart)) net->layoutRanks().regroup();
  }
}

constexpr AttributeRows kProjectRows = attributes({
    value(
        ProjectAttr::name,
        [](YcProject& project, std::u16string_view name) {
          // An empty name is refused before the assignment, so the project keeps the name it had.
          if (name.empty()) refuse(Result::emptyText);
          project.name = name;
        },
        [](YcProject& project) { return project.name; }),
    identification<ProjectTable::charts>(ProjectAttr::chartIDs),
    identification<ProjectTable::nodes>(ProjectAttr::nodeIDs),
    identification<ProjectTable::dataContainers>(ProjectAttr::dataContainerIDs),
    identification<ProjectTable::calendars>(ProjectAttr::calendarIDs),
    identification<ProjectTable::profiles>(ProjectAttr::profileIDs),
    identification<ProjectTable::axes>(ProjectAttr::axisIDs),
    identification<ProjectTable::sections>(ProjectAttr::sectionIDs),
    identification<ProjectTable::userSymbols>(ProjectAttr::userSymbolIDs),
    identification<ProjectTable::graphics>(ProjectAttr::graphicIDs),
    sets<identifyLinksBy>(ProjectAttr::linkIDs),
    gets(ProjectAttr::linkIDs,
         [](YcProject& project) { return project.getMainNet().getLinkTableKind(); }),
    value(
        ProjectAttr::referenceTime,
        [](YcProject& project, Call& call) {
          // A value that yields no time is stored as 0, just as the marker is. The scheduling
          // times above use call.time() instead.
          project.referenceTime = call.value == kNoTime ? 0 : call.timeOrNone().value_or(0);
        },
        [](YcProject& project) { return project.referenceTime; })
        .noneIs(Result::noReferenceTime),
    value<&YcProject::setCalendarTextDC, &YcProject::getCalendarTextDC>(ProjectAttr::calendarTexts),
    sets<&YcProject::resetStructures>(ProjectAttr::empty),

    value<setLayoutRankField, layoutRankFieldOf>(ProjectAttr::layoutRankField).then(kRegroupsRanks),
    member<&YcProject::layoutRankKey, &LayoutRankKey::type>(ProjectAttr::layoutRankKeyType)
        .then(kRegroupsRanks),
    member<&YcProject::layoutRankKey, &LayoutRankKey::timeUnit>(ProjectAttr::layoutRankTimeUnit)
        .then(kRegroupsRanks),
    member<&YcProject::layoutRankKey, &LayoutRankKey::divisor>(ProjectAttr::layoutRankDivisor)
        .then(kRegroupsRanks),

    scheduling<&Scheduling::timeUnit>(ProjectAttr::timeUnit).in<TimeUnit::day, TimeUnit::second>(),
    scheduling<&Scheduling::calendar>(ProjectAttr::calendar),
    schedulingTime<&Scheduling::start, &Scheduling::scheduledStart>(ProjectAttr::start),
    schedulingTime<&Scheduling::end, &Scheduling::scheduledEnd>(ProjectAttr::end),
    schedulingTime<&Scheduling::statusDate>(ProjectAttr::statusDate),
    scheduling<&Scheduling::startNodesLate>(ProjectAttr::startNodesLate).onOff(),
    scheduling<&Scheduling::endNodesEarly>(ProjectAttr::endNodesEarly).onOff(),
    scheduling<&Scheduling::elasticForward>(ProjectAttr::elasticForward).onOff(),
    scheduling<&Scheduling::elasticBackward>(ProjectAttr::elasticBackward).onOff(),

    scheduleField<ScheduleField::earlyStart>(ProjectAttr::earlyStartField),
    scheduleField<ScheduleField::earlyEnd>(ProjectAttr::earlyEndField),
    scheduleField<ScheduleField::lateStart>(ProjectAttr::lateStartField),
    scheduleField<ScheduleField::lateEnd>(ProjectAttr::lateEndField),
    scheduleField<ScheduleField::actualStart>(ProjectAttr::actualStartField),
    scheduleField<ScheduleField::actualEnd>(ProjectAttr::actualEndField),
    scheduleField<ScheduleField::statusDate>(ProjectAttr::statusDateField),
    scheduleField<ScheduleField::totalFloat>(ProjectAttr::totalFloatField),
    scheduleField<ScheduleField::freeFloat>(ProjectAttr::freeFloatField),
    scheduleField<ScheduleField::independentFloat>(ProjectAttr::independentFloatField),
    scheduleField<ScheduleField::freeBackwardFloat>(ProjectAttr::freeBackwardFloatField),
    scheduleField<ScheduleField::duration>(ProjectAttr::durationField),
    scheduleField<ScheduleField::maximumDuration>(ProjectAttr::maximumDurationField),
    scheduleField<ScheduleField::remainingDuration>(ProjectAttr::remainingDurationField),
    scheduleField<ScheduleField::percentComplete>(ProjectAttr::percentCompleteField),
    scheduleField<ScheduleField::startNotEarlierThan>(ProjectAttr::startNotEarlierThanField),
    scheduleField<ScheduleField::lag>(ProjectAttr::lagField),
});
constexpr Attributes kProject{.rows = kProjectRows, .after = afterProjectChange};

}  // namespace
}  // namespace api

YC_LIFE_FUNCTIONS(Project, api::kProjectKind)
YC_ATTRIBUTE_FUNCTIONS(Project, api::only<engine::YcProject, api::kProject>)
