/*
 * Creates, deletes and configures boxes for callers that hold only handles. Each attribute
 * function packs its arguments into one Call for kBoxAttributes; a set is applied to the boxes the
 * dispatcher yields for the handle, a get to a single box. Handle 0 stands for the system's
 * template box, from which new boxes are copied, so a setting made there reaches boxes created
 * later.
 */
#include "api/commands/object_kind.h"
#include "api/objects/boxes/box_attributes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/data/dispatcher.h"
#include "engine/raster/areas/box.h"

namespace api {
namespace {

YcBox& templateBox(KlSystem& system) { return *YcChartSystem::of(&system).getDefaultBox(true); }

constexpr ObjectKind kBoxKind{
    .make = [](YcClient& client, KlObject&, int32_t mode) -> Ref<KlObject> {
      return YcBox::create(&client.system(), BoxMode{mode});
    },
    .includes = is<YcBox>,
    .createError = Result::badBoxMode,
    .created =
        [](KlObject& object) {
          // The box must already belong to a system, because its template is looked up through
          // getSystem().
          YcBox& box = objectAs<YcBox>(object);
          templateBox(*box.getSystem()).copyTo(box, nullptr);
        },
};

// It stops at the first box that refuses.
int setOnBoxes(YcClient& client, Handle boxes, const Call& call) {
  if (boxes == 0) return kBoxAttributes.access(templateBox(client.system()), call);
  for (YcBox& box : YcDispatcher<YcBox>(client.system(), boxes)) {
    // A nonzero result ends the loop and nothing is rolled back: if the second of three boxes
    // refuses, the first keeps its new value and the third is untouched.
    if (const int result = kBoxAttributes.access(box, call)) return result;
  }
  return Result::ok;
}

}  // namespace
}  // namespace api

using namespace api;

YC_CREATE_FUNCTION(Box, kBoxKind)

int ycDeleteBox(YcClientId clientId, YcHandle boxes) {
  return command(__func__, clientId, {boxes}, [&](YcClient& client) {
    // Checked ahead of the loop, so an unknown handle is reported before any box is deleted.
    if (!client.tryFind(boxes)) refuse(Result::unknownHandle);
    for (YcBox& box : YcDispatcher<YcBox>(client.system(), boxes)) {
      // Withdrawn while it still has its owner; the reference must not be used after
      // deleteFromOwner().
      box.withdraw();
      deleteFromOwner(box);
    }
  });
}

int ycSetBoxAttr(YcClientId clientId, YcHandle boxes, int32_t attribute, int32_t value,
                 YcText text) {
  return command(__func__, clientId, {boxes, attribute, value, text}, [&](YcClient& client) {
    return setOnBoxes(client, boxes, Call::toSet(client.system(), attribute, value, text));
  });
}

int ycSetBoxPtrAttr(YcClientId clientId, YcHandle boxes, int32_t attribute, int64_t pointer) {
  return command(__func__, clientId, {boxes, attribute, pointer}, [&](YcClient& client) {
    return setOnBoxes(client, boxes, Call::toSetPointer(client.system(), attribute, pointer));
  });
}

int ycGetBoxAttr(YcClientId clientId, YcHandle handle, int32_t attribute, int32_t* value,
                 int32_t size, char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  return query(__func__, clientId, {handle, attribute, &outputs}, [&](YcClient& client) {
    YcBox& box = handle == 0 ? templateBox(client.system()) : client.find<YcBox>(handle);
    return kBoxAttributes.access(box, Call::toGet(client.system(), attribute, outputs));
  });
}
