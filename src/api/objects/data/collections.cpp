/*
 * Lets callers create collections of object handles, fill and empty them, test for members and
 * walk through them. Members are treated as handles rather than objects, so one whose object is
 * gone can still be found and removed. Adding and removing both go through handlesFor, which turns
 * the one handle given into the list of handles to work on. The walk relies on a position that the
 * collection keeps between calls, so what a step to the next or previous member gives depends on
 * the calls before it.
 */
#include "engine/core/data/collections.h"

#include "api/commands/object_kind.h"
#include "api/typed/objects.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/hierarchy.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"

namespace api {
namespace {

constexpr ObjectKind kCollectionKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      return make<YcUserCltn>(&client.system(), CollectionKind{kind});
    },
    .includes = is<YcUserCltn>,
    .parent = ObjectKind::Parent::objectOrClient,
};

// Members that lie in the project's tree go to the end, from the top down.
void orderByHierarchy(YcUserCltn& collection, YcProject& project) {
  // Moving members to the end means something only where the collection keeps an order, so other
  // kinds are refused before anything is touched.
  if (collection.getKind() != CollectionKind::ordered) refuse(Result::wrongCollectionKind);
  // The nodes are gathered first because the loop below changes the collection, which must not
  // happen while the dispatcher walks its handles.
  std::vector<YcProjectNode*> nodes;
  for (YcProjectNode& node :
       YcDispatcher<YcProjectNode>(*collection.getSystem(), collection.handles())) {
    nodes.push_back(&node);
  }
  // Taking a member out and adding it again puts it last. With members A, X, B, where X is no node
  // and B comes before A in the tree, the steps give A, X, B and then X, B, A.
  for (const YcProjectNode* node : sortNodesInTreeOrder(project, nodes)) {
    collection.remove(node->getHandle());
    collection.add(node->getHandle());
  }
}

constexpr AttributeRows kCollectionRows = attributes({
    gets<&YcUserCltn::size>(CollectionAttr::size),
    gets<&YcUserCltn::getKind>(CollectionAttr::kind),
    sets<orderByHierarchy>(CollectionAttr::orderByHierarchy),
});
constexpr Attributes kCollection{.rows = kCollectionRows};

// A handle that names nothing stands for itself: the member that it was may still be there.
std::vector<Handle> handlesFor(YcClient& client, Handle objects) {
  KlObject* const object = client.tryFind(objects);
  return object ? membersOf(*object) : std::vector{objects};
}

// The enum value is made from a caller's plain integer, so it can be one that no case names; the
// default branch refuses it.
Handle step(YcUserCltn& collection, Walk walk) {
  switch (walk) {
    case Walk::first:
      return collection.getFirst();
    case Walk::next:
      return collection.getNext();
    case Walk::last:
      return collection.getLast();
    case Walk::previous:
      return collection.getPrev();
    default:
      refuse(Result::unknownMode);
  }
}

}  // namespace

int getMembersOf(YcClientId clientId, Handle object, std::vector<Handle>* members) {
  return query(blind(kReading), clientId, {},
               [&](YcClient& client) { *members = membersOf(client.find(object)); });
}

}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Cltn, kCollectionKind)
YC_ATTRIBUTE_FUNCTIONS(Cltn, only<YcUserCltn, kCollection>)

int ycAddToCltn(YcClientId clientId, YcHandle handle, YcHandle objects, int32_t* added) {
  return query(blind(__func__), clientId, {handle, objects, added}, [&](YcClient& client) {
    // The count is cleared before the collection is looked up, so that a call that fails there
    // leaves 0 and not an old value.
    put(added, 0);
    YcUserCltn& collection = client.find<YcUserCltn>(handle);
    int count = 0;
    for (const Handle member : handlesFor(client, objects)) count += collection.add(member);
    put(added, count);
  });
}

int ycRemoveFromCltn(YcClientId clientId, YcHandle handle, YcHandle objects, int32_t* removed) {
  return query(blind(__func__), clientId, {handle, objects, removed}, [&](YcClient& client) {
    put(removed, 0);
    YcUserCltn& collection = client.find<YcUserCltn>(handle);
    int count = 0;
    // A handle can be in the collection more than once, so each is removed until none is left;
    // removing A where it is held twice counts 2. The loop runs over a list of its own, so the
    // collection may even be given as its own argument.
    for (const Handle member : handlesFor(client, objects)) {
      while (collection.remove(member)) ++count;
    }
    put(removed, count);
  });
}

int ycIsMemberOfCltn(YcClientId clientId, YcHandle collection, YcHandle object, int32_t* isMember) {
  return query(blind(__func__), clientId, {collection, object, isMember}, [&](YcClient& client) {
    put(isMember, client.find<YcUserCltn>(collection).contains(object));
  });
}

int ycClearCltn(YcClientId clientId, YcHandle collection) {
  return query(blind(__func__), clientId, {collection},
               [&](YcClient& client) { client.find<YcUserCltn>(collection).clear(); });
}

int ycGetCltnElement(YcClientId clientId, YcHandle collection, int32_t walk, int32_t* type,
                     YcHandle* element) {
  return query(blind(__func__), clientId, {collection, walk, type, element}, [&](YcClient& client) {
    const Handle member = step(client.find<YcUserCltn>(collection), Walk{walk});
    // The handle is handed out before the check, so the caller learns which member has lost its
    // object even though the call ends in unknownHandle. Past the end the member is 0, which is no
    // error and gives the type none.
    put(element, member);
    const KlObject* const object = client.tryFind(member);
    if (member != 0 && !object) refuse(Result::unknownHandle);
    if (type) put(type, object ? typeOf(*object) : ObjectType::none);
  });
}
