#include "wrapper/scheduling.h"

#include "calendar/command/activity_calls.h"
#include "calendar/command/gs_wrappers.h"
#include "wrapper/calendars.h"
#include "wrapper/core/family.h"

namespace wrapper {
namespace {

using namespace calendar;

// The library's functions are objects; a family takes plain ones.
template <const auto& function, class... Arguments>
int plain(Arguments... arguments) {
  return function(arguments...);
}

template <const auto& create, const auto& remove, const auto& set, const auto& get>
constexpr Family familyOf(ObjectType type, bool endsAlone) {
  return {.type = type,
          .create = plain<create>,
          .remove = plain<remove>,
          .set = plain<set>,
          .get = plain<get>,
          .endsAlone = endsAlone,
          .ofScheduler = true};
}

constexpr Family kSchedulingClients{.remove = plain<gsDeleteClient>,
                                    .set = plain<gsSetClientAttr>,
                                    .get = plain<gsGetClientAttr>,
                                    .setPointer = plain<gsSetClientPtrAttr>,
                                    .endsAlone = true,
                                    .ofScheduler = true};
constexpr Family kSchedulingProjects =
    familyOf<gsCreateProject, gsDeleteProject, gsSetProjectAttr, gsGetProjectAttr>({}, true);
constexpr Family kSchedulers =
    familyOf<gsCreateScheduler, gsDeleteScheduler, gsSetSchedulerAttr, gsGetSchedulerAttr>({},
                                                                                           true);
constexpr Family kActivities =
    familyOf<gsCreateNode, gsDeleteNode, gsSetNodeAttr, gsGetNodeAttr>(ObjectType::node, false);
constexpr Family kRelations =
    familyOf<gsCreateLink, gsDeleteLink, gsSetLinkAttr, gsGetLinkAttr>(ObjectType::link, false);

}  // namespace

GfgsClient::GfgsClient(GfClient& client) : Typed(kSchedulingClients) {
  Handle handle = 0;
  if (client.getHandle() == 0 || gsCreateClient(&handle) != GsResult::ok) return;
  serveClient(handle);
  enter(client, handle, Ownership::owns);
}

GfgsProject::GfgsProject(GfgsClient& client) : Typed(kSchedulingProjects, client, 0) {}

int GfgsProject::write(Access& access) {
  if (access.id == GsProjectAttr::clear) {
    dropMembers(ObjectType::link);
    dropMembers(ObjectType::node);
  }
  return GfObject::write(access);
}

std::vector<GfgsNode*> GfgsProject::getChangedNodes() const {
  std::vector<Handle> handles;
  call(gsGetChangedNodes, getHandle(), &handles);
  std::vector<GfgsNode*> nodes;
  nodes.reserve(handles.size());
  for (const Handle handle : handles) {
    if (auto* const node = wrapperOf<GfgsNode>(handle)) nodes.push_back(node);
  }
  return nodes;
}

GfgsNode::GfgsNode(GfgsProject& project) : Typed(kActivities, project, 0) {}

int GfgsNode::setUp(const ActivitySetup& setup) {
  return call(gsSetUpActivity, getHandle(),
              GsActivitySetup{.kind = setup.kind,
                              .calendar = handleOf(setup.calendar),
                              .timeUnit = setup.timeUnit,
                              .duration = setup.duration,
                              .actualStart = setup.actualStart,
                              .actualEnd = setup.actualEnd,
                              .startNotEarlierThan = setup.startNotEarlierThan,
                              .endNotLaterThan = setup.endNotLaterThan});
}

ActivityResults GfgsNode::getResults() const {
  GsActivityResults results;
  call(gsGetResults, getHandle(), &results);
  return {.earlyStart = results.early.start,
          .earlyEnd = results.early.end,
          .lateStart = results.late.start,
          .lateEnd = results.late.end,
          .totalFloat = results.totalFloat,
          .freeFloat = results.freeFloat,
          .timeUnit = results.timeUnit};
}

GfgsLink::GfgsLink(GfgsProject& project, GsLinkType type)
    : Typed(kRelations, project, int32_t(type)) {}

GfgsScheduler::GfgsScheduler(GfgsClient& client) : Typed(kSchedulers, client, 0) {}

int GfgsScheduler::schedule(GfgsProject& project) {
  return call(gsSchedule, getHandle(), project.getHandle());
}

}  // namespace wrapper
