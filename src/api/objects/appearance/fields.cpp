#include <vector>

#include "api/commands/command.h"
#include "api/objects/appearance/field_attributes.h"
#include "api/objects/appearance/format_changes.h"
#include "engine/formats/partition.h"
#include "foundation/time/base_system.h"

namespace api {
namespace {

// Older callers take fillers for fields without attributes.
bool refusesFillers(const Call& call) {
  constexpr int firstVersion = 5301;
  return KlBaseSystem::of(&call.system).interfaceVersion >= firstVersion;
}

int setInLeaf(YcFmtLeaf& leaf, const Call& call) {
  if (leaf.getKind() != FieldKind::filler) return accessField(leaf, call);
  return refusesFillers(call) ? Result::wrongFieldKind : Result::ok;
}

// Without a name in all the fields that have the attribute.
int setInFormat(YcFormat& format, std::u16string_view name, Call call) {
  std::vector<Ref<YcFmtLeaf>> leaves;  // a change of their kind replaces them
  if (name.empty()) {
    leaves.assign(format.getFieldList().begin(), format.getFieldList().end());
  } else if (YcFmtLeaf* const named = format.getLeaf(name)) {
    leaves.emplace_back(named);
  } else {
    return Result::unknownField;
  }
  call.context = &format;
  for (const Ref<YcFmtLeaf>& leaf : leaves) {
    if (leaf->getKind() == FieldKind::gauge) return Result::wrongFieldKind;
    const int result = setInLeaf(*leaf, call);
    if (result != Result::ok && (result != Result::wrongFieldKind || !name.empty())) return result;
  }
  return Result::ok;
}

int getOfFiller(const Call& call) {
  const bool asksKind = call.id == FieldAttr::kind || call.id == FieldAttr::kindToo;
  if (!asksKind && (refusesFillers(call) || !isCommonFieldAttribute(call))) {
    return Result::wrongFieldKind;
  }
  put(call.outputs.value, asksKind ? static_cast<int32_t>(FieldKind::filler) : 0);
  if (!asksKind) call.outputs.text.write({});
  return Result::ok;
}

}  // namespace
}  // namespace api

using namespace api;

int ycSetFieldAttr(YcClientId clientId, YcHandle handle, YcText field, int32_t attribute,
                   int32_t value, YcText text) {
  return command(__func__, clientId, {handle, field, attribute, value, text},
                 [&](YcClient& client) {
                   YcFormat& format = client.find<YcFormat>(handle);
                   if (format.getLayoutDef().isEmpty()) return Result::badLayoutDefinition;
                   const Call call = Call::toSet(client.system(), attribute, value, text);
                   const FormatChange change(format);
                   const int result = setInFormat(format, textOf(field), call);
                   if (format.isRelayoutPending()) {
                     change.finish();  // with new instances
                   } else {
                     for (const Ref<YcFormat>& instance : format.collectInstanceFormats()) {
                       setInFormat(*instance, textOf(field), call);
                     }
                     if (result == Result::ok) change.repaint();
                   }
                   return result;
                 });
}

int ycGetFieldAttr(YcClientId clientId, YcHandle handle, YcText field, int32_t attribute,
                   int32_t* value, int32_t size, char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  return query(__func__, clientId, {handle, field, attribute, &outputs}, [&](YcClient& client) {
    YcFormat& format = client.find<YcFormat>(handle);
    YcFmtLeaf* const leaf = textOf(field).empty() ? nullptr : format.getLeaf(field);
    if (!leaf || leaf->getKind() == FieldKind::gauge) return Result::unknownField;
    Call call = Call::toGet(client.system(), attribute, outputs);
    call.context = &format;
    return leaf->getKind() == FieldKind::filler ? getOfFiller(call) : accessField(*leaf, call);
  });
}
