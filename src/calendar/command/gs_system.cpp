/*
 * Keeps what the clients share: a system with a handle table, the settings in force, and a count
 * of clients that decides how long the system is on offer. kKinds ties each class to the code for
 * a missing object, and a project files its objects in tables under that same code.
 */
#include "calendar/command/gs_system.h"

#include <algorithm>
#include <utility>

#include "calendar/command/gs_command.h"
#include "foundation/core/error.h"

namespace calendar {
namespace {

using foundation::KlBaseSystem;
using foundation::KlObjTabSystem;

struct Kind {
  ClassId classId;
  int notFoundCode;
  bool belongsToProject;
};
constexpr Kind kKinds[] = {
    {GsClient::classId, GsResult::unknownClient, false},
    {GsProject::classId, GsResult::unknownProject, false},
    {GsNode::classId, GsResult::unknownNode, true},
    {GsLink::classId, GsResult::unknownLink, true},
    {GsScheduler::classId, GsResult::unknownScheduler, false},
    {GsCalendar::classId, GsResult::unknownCalendar, true},
    {GsYearProfile::classId, GsResult::unknownProfile, true},
    {GsWeekProfile::classId, GsResult::unknownProfile, true},
    {GsDayProfile::classId, GsResult::unknownProfile, true},
    {GsVariableProfile::classId, GsResult::unknownProfile, true},
    {GsProfile::classId, GsResult::unknownProfile, true},
    {GsRecurrentTime::classId, GsResult::unknownTime, true},
    {GsUniqueTime::classId, GsResult::unknownTime, true},
    {GsInterval::classId, GsResult::unknownInterval, true},
};

const Kind* findKind(ClassId classId) {
  const auto* const kind = std::ranges::find(kKinds, classId, &Kind::classId);
  return kind == std::end(kKinds) ? nullptr : kind;
}

}  // namespace

GsSystem* GsSystem::system_ = nullptr;

GsSystem::GsSystem() : ownSettings_(make<KlBaseSystem>(this)), tables_(make<KlObjTabSystem>()) {
  tables_->setHandleTable(make<GsHandleTable>().get());
}

KlSystem* GsSystem::getSubsystemObj(ClassId id) {
  if (id == KlBaseSystem::classId)
    return clientSettings_ ? clientSettings_.get() : ownSettings_.get();
  return id == KlObjTabSystem::classId ? tables_.get() : nullptr;
}

Ref<KlBaseSystem> GsSystem::switchSettings(KlBaseSystem* settings) {
  return std::exchange(clientSettings_, settings);
}

int GsHandleTable::getErrorMessage(ClassId classId) {
  const Kind* const kind = findKind(classId);
  return kind ? kind->notFoundCode : GsResult::unknownObject;
}

GsClient::GsClient(GsSystem* system)
    : KlRObj(system), system_(system), settings_(make<KlBaseSystem>(system)) {
  // Counts once the members are made, so a failure while making them leaves the count as it was.
  ++system->clients_;
  GsSystem::system_ = system;
}

GsClient::~GsClient() {
  // With two clients the first deletion leaves 1 and the system stays. The second reaches 0, and
  // the next createClient makes a new system even if a project still holds this one.
  if (--system_->clients_ == 0) GsSystem::system_ = nullptr;
}

GsAPIProject::~GsAPIProject() {
  // Done in the body, while the members and bases of the project are still whole.
  for (auto& [code, table] : tables_) deleteTable(table);
}

GsAPIProject::TypedTable GsAPIProject::getTable(ClassId classId) {
  const Kind* const kind = findKind(classId);
  if (!kind || !kind->belongsToProject) foundation::fail(GsResult::wrongType, nullptr, "");
  // GsYearProfile and GsDayProfile both lead to unknownProfile and so to one table, made when
  // first asked for.
  Ref<foundation::KlObjectTable>& table = tables_[kind->notFoundCode];
  if (!table) table = createTable(library);
  return {table.get(), -1, kind->notFoundCode};
}

void GsAPIProject::clear() {
  for (const ClassId classId : {GsNode::classId, GsLink::classId}) {
    // Calendars, profiles, times and intervals stay. If no node was ever made, the index adds an
    // empty entry, so deleteTable can be handed an empty Ref.
    deleteTable(tables_[findKind(classId)->notFoundCode]);
  }
  reset();
}

}  // namespace calendar
