#include "calendar/command/gs_system.h"

#include <algorithm>
#include <utility>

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
    {GsClient::classId, 10, false},     {GsProject::classId, 11, false},
    {GsNode::classId, 12, true},        {GsLink::classId, 13, true},
    {GsScheduler::classId, 14, false},  {GsCalendar::classId, 15, true},
    {GsYearProfile::classId, 16, true}, {GsWeekProfile::classId, 16, true},
    {GsDayProfile::classId, 16, true},  {GsVariableProfile::classId, 16, true},
    {GsProfile::classId, 16, true},     {GsRecurrentTime::classId, 17, true},
    {GsUniqueTime::classId, 17, true},  {GsInterval::classId, 18, true},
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
  return kind ? kind->notFoundCode : 3;
}

GsClient::GsClient(GsSystem* system)
    : KlRObj(system), system_(system), settings_(make<KlBaseSystem>(system)) {
  ++system->clients_;
  GsSystem::system_ = system;
}

GsClient::~GsClient() {
  if (--system_->clients_ == 0) GsSystem::system_ = nullptr;
}

GsAPIProject::~GsAPIProject() {
  for (auto& [code, table] : tables_) deleteTable(table);
}

GsAPIProject::TypedTable GsAPIProject::getTable(ClassId classId) {
  const Kind* const kind = findKind(classId);
  if (!kind || !kind->belongsToProject) foundation::fail(4, nullptr, "");
  Ref<foundation::KlObjectTable>& table = tables_[kind->notFoundCode];
  if (!table) table = createTable(library);
  return {table.get(), -1, kind->notFoundCode};
}

void GsAPIProject::clear() {
  for (const ClassId classId : {GsNode::classId, GsLink::classId}) {
    deleteTable(tables_[findKind(classId)->notFoundCode]);
  }
  reset();
}

}  // namespace calendar
