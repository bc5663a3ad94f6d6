/*
 * Creates and deletes objects and reads or sets their attributes, with the differences between
 * kinds supplied by an ObjectKind or by a function that picks the attribute table. Each operation
 * hands its name to `command` or `query` as a blind one, so the frame leaves waiting trees alone;
 * attribute calls then lay them out themselves in `access`, unless the object is plain data.
 * Creation enters the new object in its owner's table before the kind's own follow-up and the
 * caller's reference.
 */
#include "api/commands/object_kind.h"

#include "api/commands/shown_calls.h"
#include "api/commands/system.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/collections.h"
#include "engine/core/data/data_container.h"
#include "engine/core/project/project.h"
#include "engine/core/selectors/selector.h"
#include "engine/netchart/tree/tree_chart.h"
#include "foundation/tables/handle_table.h"
#include "vocabulary/system.h"

namespace api {
namespace {

// For `objectOrClient` the number decides: below `firstHandle` it is a client id, otherwise a
// handle. The owner may be another client than the caller, and an object made with the caller's
// services then lives on in it, which is why it keeps those services.
KlObject& parentFor(const ObjectKind& kind, YcClient& client, Handle parent) {
  using Parent = ObjectKind::Parent;
  const bool isClient = kind.parent == Parent::client || (kind.parent == Parent::objectOrClient &&
                                                          parent < KlHandleTable::firstHandle);
  if (!isClient) return client.find(parent);
  YcClient& owner = clientOf(parent);
  owner.keepServicesOf(client);
  return owner;
}

// Evaluated as an argument of `command`, before its frame exists, so a miss is not reported here.
// An unknown client or handle, or an object of another kind, gives an empty value, which the trace
// leaves out; the frame reports the failure afterwards.
Traced oldKindOf(const ObjectKind& kind, YcClientId clientId, Handle handle) {
  const YcClient* const client = YcSystem::getSystem().findClient(clientId);
  if (!kind.kindOf || !client || !client->system().recordsOldValues) return {};
  const KlObject* const object = client->tryFind(handle);
  return object && kind.includes(*object) ? Traced(kind.kindOf(*object)) : Traced();
}

bool isPlainData(const KlObject& object) {
  return is<YcDataContainer, YcUserCltn, YcUserDict, YcSelector>(object);
}

int access(YcClient& client, AttributesOf attributesOf, Handle handle, const Call& call) {
  // Found before the layout, so that an unknown handle fails without one.
  KlObject& object = client.find(handle);
  YcCmdSystem& system = client.system();
  if (!system.waitingTrees.empty() && !isPlainData(object)) layOutWaitingTrees(system);
  return attributesOf(object).access(object, call);
}

}  // namespace

// Callers mostly mean a project or a chart.
KlTableManager& ownerPartOf(KlObject& object) {
  if (auto* const project = kindCast<YcProject>(&object)) return *project;
  if (auto* const chart = kindCast<YcChart>(&object)) return *chart;
  return objectAs<KlTableManager>(object);
}

int createObject(CommandName name, const ObjectKind& kind, YcClientId clientId, Handle parentId,
                 int32_t kindCode, Handle* handle, Hold hold) {
  return query(blind(name), clientId, {parentId, kindCode, handle}, [&](YcClient& client) {
    put(handle, 0);
    KlObject& parent = parentFor(kind, client, parentId);
    KlTableManager& owner = ownerPartOf(parent);
    const Ref<KlObject> object = kind.make(client, parent, kindCode);
    // A kind that leaves `createError` at `ok` lets the call succeed with handle 0.
    if (!object) return kind.createError;
    put(handle, enter(owner, *object));
    if (kind.created) kind.created(*object);
    if (hold == Hold::byCaller) {
      // Ends the trace line of the creation, which reads `*handle` for its result, so the handle
      // must be written by now.
      showSetting(client, "ycSetObjectAttr", *handle, AnyObjectAttr::hold, 1);
      client.hold(*object);
    }
    return Result::ok;
  });
}

int deleteObject(CommandName name, const ObjectKind& kind, YcClientId clientId, Handle handle) {
  return command(blind(name), clientId, {oldKindOf(kind, clientId, handle), handle},
                 [&](YcClient& client) {
                   KlObject* const object = client.tryFind(handle);
                   if (!object) refuse(Result::unknownHandle);
                   if (!kind.includes(*object)) refuse(Result::wrongObject);
                   kind.remove(*object);
                 });
}

int setAttribute(CommandName name, AttributesOf attributesOf, YcClientId clientId, Handle object,
                 int32_t attribute, int32_t value, YcText text, double number) {
  return command(blind(name), clientId, {object, attribute, value, text}, [&](YcClient& client) {
    return access(client, attributesOf, object,
                  Call::toSet(client.system(), attribute, value, text, number));
  });
}

int getAttribute(CommandName name, AttributesOf attributesOf, YcClientId clientId, Handle object,
                 int32_t attribute, const Outputs& outputs) {
  // `outputs` is passed by address because the trace reads it after the body has filled it.
  return query(blind(name), clientId, {object, attribute, &outputs}, [&](YcClient& client) {
    return access(client, attributesOf, object, Call::toGet(client.system(), attribute, outputs));
  });
}

int setPointer(CommandName name, AttributesOf attributesOf, YcClientId clientId, Handle object,
               int32_t attribute, int64_t pointer) {
  return command(blind(name), clientId, {object, attribute, pointer}, [&](YcClient& client) {
    return access(client, attributesOf, object,
                  Call::toSetPointer(client.system(), attribute, pointer));
  });
}

int getPointer(CommandName name, AttributesOf attributesOf, YcClientId clientId, Handle object,
               int32_t attribute, int64_t* pointer) {
  // The pointer that is read does not appear in the trace: `Traced` has no alternative for an
  // int64_t*.
  return query(blind(name), clientId, {object, attribute}, [&](YcClient& client) {
    return access(client, attributesOf, object,
                  Call::toGetPointer(client.system(), attribute, pointer));
  });
}

}  // namespace api
