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
  foundation::KlHandleTable::forget(refOf(object));
  object.release();
}

// Objects of a project. `kind` tells apart those with one command; 0 takes any.
struct Creation {
  std::int32_t code;
  std::int32_t kind;
  Ref<KlObject> (*make)(const Call& call);
};
template <class T>
constexpr Creation creation(std::int32_t code, std::int32_t kind = 0) {
  return {code, kind, [](const Call& call) -> Ref<KlObject> { return make<T>(&call.system); }};
}
constexpr Creation kCreations[] = {
    creation<GsAPINode>(7),
    {11, 0,
     [](const Call& call) -> Ref<KlObject> {
       return make<GsAPILink>(&call.system, static_cast<GsLink::Type>(call.params.kind));
     }},
    creation<GsAPICalendar>(18),
    creation<GsAPIYearProfile>(22, 1),
    creation<GsAPIWeekProfile>(22, 3),
    creation<GsAPIDayProfile>(22, 4),
    creation<GsAPIVariableProfile>(22, 5),
    creation<GsAPIProfile>(22, 11),
    creation<GsAPIRecurrentTime>(29, 1),
    creation<GsAPIUniqueTime>(29, 2),
    creation<GsAPIInterval>(36),
};

void createInProject(const Call& call) {
  auto& project = call.get<GsAPIProject>(call.params.object);
  std::int32_t& handle = call.newHandle();
  const auto* const creation = std::ranges::find_if(kCreations, [&](const Creation& creation) {
    return creation.code == call.code && (creation.kind == 0 || creation.kind == call.params.kind);
  });
  if (creation == std::end(kCreations)) Call::refuse(7);
  const Ref<KlObject> object = creation->make(call);
  project.addObject(object.get());
  refOf(*object).setTableManager(&project);
  if (auto* const node = dynamic_cast<GsNode*>(object.get())) project.addNode(node);
  handle = call.system.handles().newHandleForObj(object.get());
}

// Error 13 while others hold the object, 12 when it has no owner.
void deleteFromOwner(KlObject& object) {
  foundation::KlTableManager* const owner = refOf(object).getTableManager();
  if (!owner) Call::refuse(12);
  owner->deleteObject(&object);
}
template <class T>
void deleteInProject(const Call& call) {
  deleteFromOwner(call.target<T>());
}
void deleteNode(const Call& call) {
  auto& node = call.target<GsNode>();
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

constexpr std::int32_t kUserValue = 300;  // of any object, in 64 bits
void setUserValue(const Call& call) {
  auto& object = call.target<KlObject>();
  if (call.params.attribute != kUserValue) Call::refuse(5);
  refOf(object).setUserNumber(call.params.longValue);
}
void getUserValue(const Call& call) {
  auto& object = call.target<KlObject>();
  if (call.params.attribute != kUserValue) Call::refuse(5);
  call.longResult() = refOf(object).getUserNumber();
}

void setClientPointer(const Call& call) {
  auto& client = call.target<GsClient>();
  if (call.params.attribute != 1) return setUserValue(call);
  client.settings().setErrorCallback(
      reinterpret_cast<foundation::KlBaseSystem::ErrorCallback>(call.params.longValue));
}

// The settings are those of the client that calls, whatever the object is.
template <Access access>
void clientAttribute(const Call& call) {
  call.target<KlObject>();
  useAttribute(call.client, call, access);
}

// An object that is no time stays as it is.
void setTimeAttribute(const Call& call) {
  auto* const time = dynamic_cast<GsTime*>(&call.target<KlObject>());
  if (time) useAttribute(*time, call, Access::set);
}

void schedule(const Call& call) {
  auto& scheduler = call.get<GsScheduler>(call.params.object);
  const int result = scheduler.schedule(call.get<GsProject>(call.params.value));
  if (result != 0) Call::refuse(result);
}

struct Command {
  std::int32_t code;
  void (*run)(const Call& call);
};
constexpr Command kCommands[] = {
    {2, destroy<GsClient>},
    {3, create<GsAPIProject>},
    {4, attribute<GsProject, Access::set>},
    {5, attribute<GsProject, Access::get>},
    {6, destroy<GsAPIProject>},
    {7, createInProject},
    {8, attribute<GsNode, Access::set>},
    {9, attribute<GsNode, Access::get>},
    {10, deleteNode},
    {11, createInProject},
    {12, attribute<GsLink, Access::set>},
    {13, attribute<GsLink, Access::get>},
    {14, deleteLink},
    {15, create<GsAPIScheduler>},
    {16, schedule},
    {17, destroy<GsAPIScheduler>},
    {18, createInProject},
    {19, attribute<GsCalendar, Access::set>},
    {20, attribute<GsCalendar, Access::get>},
    {21, deleteInProject<GsCalendar>},
    {22, createInProject},
    {24, attribute<GsProfile, Access::set>},
    {25, attribute<GsProfile, Access::get>},
    {26, deleteInProject<GsProfile>},
    {27, attribute<GsScheduler, Access::set>},
    {28, attribute<GsScheduler, Access::get>},
    {29, createInProject},
    {30, setTimeAttribute},
    {31, attribute<GsTime, Access::get>},
    {32, deleteInProject<GsTime>},
    {33, clientAttribute<Access::set>},
    {34, clientAttribute<Access::get>},
    {35, setClientPointer},
    {36, createInProject},
    {37, attribute<GsInterval, Access::set>},
    {38, attribute<GsInterval, Access::get>},
    {39, deleteInProject<GsInterval>},
    {40, addMember},
    {41, removeMember},
    {42, calculate},
    {43, setUserValue},
    {44, getUserValue},
};
constexpr std::int32_t kCreateClient = 1;

// A client is the current one of the system as long as this lives; then it is the one before again.
class CurrentClient {
 public:
  CurrentClient(GsSystem& system, GsClient& client)
      : system_(&system), before_(system.switchSettings(&client.settings())) {}
  ~CurrentClient() { system_->switchSettings(before_.get()); }
  CurrentClient(const CurrentClient&) = delete;
  CurrentClient& operator=(const CurrentClient&) = delete;

 private:
  const Ref<GsSystem> system_;
  const Ref<foundation::KlBaseSystem> before_;
};

void createClient(GsCommandParams& params) {
  const Ref<GsSystem> system = GsSystem::getSystem() ? GsSystem::getSystem() : new GsSystem;
  const Ref<GsClient> client = make<GsClient>(system.get());
  createOnItsOwn({kCreateClient, params, *system, *client}, client);
}

void runCommand(std::int32_t code, GsCommandParams& params) {
  if (code == kCreateClient) return createClient(params);
  GsSystem* const system = GsSystem::getSystem();
  if (!system) Call::refuse(1);
  auto* const client = dynamic_cast<GsClient*>(system->handles().findObject(params.client));
  if (!client) Call::refuse(10);
  const CurrentClient current(*system, *client);
  const auto* const command = std::ranges::find(kCommands, code, &Command::code);
  if (command == std::end(kCommands)) Call::refuse(2);
  command->run({code, params, *system, *client});
}

}  // namespace

std::int32_t gsExecuteCommand(std::int32_t code, GsCommandParams& params) {
  static std::recursive_mutex oneAtATime;
  const std::lock_guard guard(oneAtATime);
  try {
    runCommand(code, params);
    return 0;
  } catch (const foundation::KlError& error) {
    return error.getErrorCode();
  }
}

}  // namespace calendar
