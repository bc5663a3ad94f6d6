/*
 * Runs the commands of outside callers, one at a time, on objects that they name by handles.
 * gsExecuteCommand goes through serve, which locks, finds the system and the client, makes the
 * client's settings current and passes a Call to runCommand, which looks the code up in kCommands.
 * Creating a client goes round that table, since there may be no system yet. Failures travel as
 * KlError and become the answer in serve. Objects either stand alone, kept by a reference that
 * goes with their handle, or belong to a project that deletes them.
 */
#include "calendar/command/gs_command.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "calendar/command/attributes.h"
#include "calendar/command/calendar_commands.h"

namespace calendar {
namespace {

// Objects without an owner are held by their handle, until they are deleted.
void createOnItsOwn(const Call& call, Ref<KlObject> object) {
  // The handle comes first: if that throws, the Ref still owns the object and frees it. takeOver
  // then gives up the reference without releasing it, and destroy releases it later.
  call.newHandle() = call.system.handles().newHandleForObj(object.get());
  object.takeOver();
}
template <class T>
void create(const Call& call) {
  createOnItsOwn(call, make<T>(&call.system));
}
template <class T>
void destroy(const Call& call) {
  T& object = call.target<T>();
  // Forgets the handle while the object is still there; release may be the end of it, so nothing
  // may touch `object` afterwards.
  foundation::KlHandleTable::forget(refOf(object));
  object.release();
}

// Objects of a project. `kind` tells apart those with one command; 0 takes any.
struct Creation {
  GsCommand code;
  std::int32_t kind;
  Ref<KlObject> (*make)(const Call& call);
};
template <class T, class Kind = int>
constexpr Creation creation(GsCommand code, Kind kind = {}) {
  // Without a kind this is an int of 0, so commands with a single class need just their code. The
  // lambda captures nothing and so fits the plain function pointer.
  return {code, static_cast<std::int32_t>(kind),
          [](const Call& call) -> Ref<KlObject> { return make<T>(&call.system); }};
}
// The first entry that fits wins, so one of kind 0 would hide later ones with the same code.
// createProfile with GsProfileKind::week passes over the year entry and makes a GsAPIWeekProfile;
// for createLink the kind chooses no class but goes to the constructor as the link's type.
constexpr Creation kCreations[] = {
    creation<GsAPINode>(GsCommand::createNode),
    {GsCommand::createLink, 0,
     [](const Call& call) -> Ref<KlObject> {
       return make<GsAPILink>(&call.system, static_cast<GsLink::Type>(call.params.kind));
     }},
    creation<GsAPICalendar>(GsCommand::createCalendar),
    creation<GsAPIYearProfile>(GsCommand::createProfile, GsProfileKind::year),
    creation<GsAPIWeekProfile>(GsCommand::createProfile, GsProfileKind::week),
    creation<GsAPIDayProfile>(GsCommand::createProfile, GsProfileKind::day),
    creation<GsAPIVariableProfile>(GsCommand::createProfile, GsProfileKind::variable),
    creation<GsAPIProfile>(GsCommand::createProfile, GsProfileKind::plain),
    creation<GsAPIRecurrentTime>(GsCommand::createTime, GsTimeKind::recurrent),
    creation<GsAPIUniqueTime>(GsCommand::createTime, GsTimeKind::unique),
    creation<GsAPIInterval>(GsCommand::createInterval),
};

void createInProject(const Call& call) {
  auto& project = call.get<GsAPIProject>(call.params.object);
  // Taken before anything is made, so that a failure here leaves the project unchanged.
  std::int32_t& handle = call.newHandle();
  const auto* const creation = std::ranges::find_if(kCreations, [&](const Creation& creation) {
    return creation.code == call.code && (creation.kind == 0 || creation.kind == call.params.kind);
  });
  if (creation == std::end(kCreations)) Call::refuse(GsResult::outOfRange);
  const Ref<KlObject> object = creation->make(call);
  // The table manager set next is the owner that deleteFromOwner asks later. Nodes also go to
  // addNode at once; a link goes to addLink when one of its ends is set.
  project.addObject(object.get());
  refOf(*object).setTableManager(&project);
  if (auto* const node = dynamic_cast<GsNode*>(object.get())) project.addNode(node);
  handle = call.system.handles().newHandleForObj(object.get());
}

// Result::stillInUse while others hold the object, Result::notFound when it has no owner.
void deleteFromOwner(KlObject& object) {
  foundation::KlTableManager* const owner = refOf(object).getTableManager();
  if (!owner) Call::refuse(Result::notFound);
  owner->deleteObject(&object);
}
template <class T>
void deleteInProject(const Call& call) {
  deleteFromOwner(call.target<T>());
}
void deleteNode(const Call& call) {
  auto& node = call.target<GsNode>();
  // Takes back the addNode of createInProject first, because the owner refuses to delete an object
  // that is still held elsewhere.
  projectOf(node).removeNode(&node);
  deleteFromOwner(node);
}
void deleteLink(const Call& call) {
  auto& link = call.target<GsLink>();
  projectOf(link).removeLink(&link);
  deleteFromOwner(link);
}

template <class T, Access access>
void attribute(const Call& call) {
  useAttribute(call.target<T>(), call, access);
}

void setUserValue(const Call& call) {
  auto& object = call.target<KlObject>();
  if (call.params.attribute != GsObjectAttr::userValue) Call::refuse(GsResult::unknownAttribute);
  refOf(object).setUserNumber(call.params.longValue);
}
void getUserValue(const Call& call) {
  auto& object = call.target<KlObject>();
  if (call.params.attribute != GsObjectAttr::userValue) Call::refuse(GsResult::unknownAttribute);
  call.longResult() = refOf(object).getUserNumber();
}

void setClientPointer(const Call& call) {
  auto& client = call.target<GsClient>();
  // Other attributes go on to setUserValue, which in turn accepts just userValue.
  if (call.params.attribute != GsClientAttr::errorCallback) return setUserValue(call);
  client.settings().setErrorCallback(
      reinterpret_cast<foundation::KlBaseSystem::ErrorCallback>(call.params.longValue));
}

// The settings are those of the client that calls, whatever the object is.
template <Access access>
void clientAttribute(const Call& call) {
  // The result goes unused: the lookup is there so that a handle it refuses ends the command.
  call.target<KlObject>();
  useAttribute(call.client, call, access);
}

// An object that is no time stays as it is.
void setTimeAttribute(const Call& call) {
  // Looks for any object and casts afterwards, so a handle of a project answers 0 with nothing
  // changed, while getTimeAttr asks for a GsTime outright.
  auto* const time = dynamic_cast<GsTime*>(&call.target<KlObject>());
  if (time) useAttribute(*time, call, Access::set);
}

void schedule(const Call& call) {
  auto& scheduler = call.get<GsScheduler>(call.params.object);
  const int result = scheduler.schedule(call.get<GsProject>(call.params.value));
  if (result != 0) Call::refuse(result);
}

struct Command {
  GsCommand code;
  void (*run)(const Call& call);
};
// Searched by runCommand, where a code that is not listed answers unknownCommand. createClient has
// no entry, as serve deals with it before the lookup.
constexpr Command kCommands[] = {
    {GsCommand::deleteClient, destroy<GsClient>},
    {GsCommand::createProject, create<GsAPIProject>},
    {GsCommand::setProjectAttr, attribute<GsProject, Access::set>},
    {GsCommand::getProjectAttr, attribute<GsProject, Access::get>},
    {GsCommand::deleteProject, destroy<GsAPIProject>},
    {GsCommand::createNode, createInProject},
    {GsCommand::setNodeAttr, attribute<GsNode, Access::set>},
    {GsCommand::getNodeAttr, attribute<GsNode, Access::get>},
    {GsCommand::deleteNode, deleteNode},
    {GsCommand::createLink, createInProject},
    {GsCommand::setLinkAttr, attribute<GsLink, Access::set>},
    {GsCommand::getLinkAttr, attribute<GsLink, Access::get>},
    {GsCommand::deleteLink, deleteLink},
    {GsCommand::createScheduler, create<GsAPIScheduler>},
    {GsCommand::schedule, schedule},
    {GsCommand::deleteScheduler, destroy<GsAPIScheduler>},
    {GsCommand::createCalendar, createInProject},
    {GsCommand::setCalendarAttr, attribute<GsCalendar, Access::set>},
    {GsCommand::getCalendarAttr, attribute<GsCalendar, Access::get>},
    {GsCommand::deleteCalendar, deleteInProject<GsCalendar>},
    {GsCommand::createProfile, createInProject},
    {GsCommand::setProfileAttr, attribute<GsProfile, Access::set>},
    {GsCommand::getProfileAttr, attribute<GsProfile, Access::get>},
    {GsCommand::deleteProfile, deleteInProject<GsProfile>},
    {GsCommand::setSchedulerAttr, attribute<GsScheduler, Access::set>},
    {GsCommand::getSchedulerAttr, attribute<GsScheduler, Access::get>},
    {GsCommand::createTime, createInProject},
    {GsCommand::setTimeAttr, setTimeAttribute},
    {GsCommand::getTimeAttr, attribute<GsTime, Access::get>},
    {GsCommand::deleteTime, deleteInProject<GsTime>},
    {GsCommand::setClientAttr, clientAttribute<Access::set>},
    {GsCommand::getClientAttr, clientAttribute<Access::get>},
    {GsCommand::setClientPtrAttr, setClientPointer},
    {GsCommand::createInterval, createInProject},
    {GsCommand::setIntervalAttr, attribute<GsInterval, Access::set>},
    {GsCommand::getIntervalAttr, attribute<GsInterval, Access::get>},
    {GsCommand::deleteInterval, deleteInProject<GsInterval>},
    {GsCommand::addMember, addMember},
    {GsCommand::removeMember, removeMember},
    {GsCommand::calcWithCalendar, calculate},
    {GsCommand::setObjectPtrAttr, setUserValue},
    {GsCommand::getObjectPtrAttr, getUserValue},
};

// A client is the current one of the system as long as this lives; then it is the one before again.
class CurrentClient {
 public:
  CurrentClient(GsSystem& system, GsClient& client)
      : system_(&system), before_(system.switchSettings(&client.settings())) {}
  ~CurrentClient() { system_->switchSettings(before_.get()); }
  CurrentClient(const CurrentClient&) = delete;
  CurrentClient& operator=(const CurrentClient&) = delete;

 private:
  // A counted reference: deleteClient can end the last client while this lives, and the destructor
  // still needs the system.
  const Ref<GsSystem> system_;
  const Ref<foundation::KlBaseSystem> before_;
};

void createClient(GsCommandParams& params) {
  // A new system is held by this Ref alone until the GsClient takes a reference of its own and
  // makes it the shared one. If making the client fails, the new system goes away again.
  const Ref<GsSystem> system = GsSystem::getSystem() ? GsSystem::getSystem() : new GsSystem;
  const Ref<GsClient> client = make<GsClient>(system.get());
  createOnItsOwn({GsCommand::createClient, params, *system, *client}, client);
}

void runCommand(const Call& call) {
  const auto* const command = std::ranges::find(kCommands, call.code, &Command::code);
  if (command == std::end(kCommands)) Call::refuse(GsResult::unknownCommand);
  command->run(call);
}

}  // namespace

std::int32_t serve(GsCommand code, GsCommandParams& params,
                   const std::function<void(const Call&)>& run) {
  // Recursive, so that a command may run another on the same thread, as an error callback might.
  // The lock also covers the static system pointer and the count of clients, hence it comes before
  // either is used.
  static std::recursive_mutex oneAtATime;
  const std::lock_guard guard(oneAtATime);
  try {
    if (code == GsCommand::createClient) {
      createClient(params);
      return 0;
    }
    GsSystem* const system = GsSystem::getSystem();
    if (!system) Call::refuse(GsResult::noSystem);
    auto* const client = dynamic_cast<GsClient*>(system->handles().findObject(params.client));
    if (!client) Call::refuse(GsResult::unknownClient);
    // Lives to the end of the block, so the former settings come back also when `run` throws.
    const CurrentClient current(*system, *client);
    run({code, params, *system, *client});
    return 0;
  } catch (const foundation::KlError& error) {
    return error.getErrorCode();
  }
}

std::int32_t gsExecuteCommand(GsCommand code, GsCommandParams& params) {
  return serve(code, params, runCommand);
}

}  // namespace calendar
