#pragma once

#include "api/commands/command.h"
#include "foundation/tables/handle_table.h"

// For a call that does what takes several of the interface. A trace shows those, as anybody can
// repeat them: the body names each before it does the same. Nothing else depends on there being a
// trace.
//
//   return command(kSeveral, clientId, {}, [&](YcClient& client) {
//     for (const Handle layer : layers) {
//       showCall(client, "ycDeleteLayer", layer);
//       client.find<YcLayerDef>(layer).deleteFromOwner();
//     }
//   });
namespace api {

inline constexpr CommandName kSeveral{""};

void beginLine(YcClient& client, std::string_view function, std::initializer_list<Traced> traced);
template <class... Arguments>
void showCall(YcClient& client, std::string_view function, const Arguments&... arguments) {
  if (client.line) [[unlikely]]
    beginLine(client, function, {Traced(arguments)...});
}
// One that sets an attribute. The numbers are what the function takes before the text.
template <class... Numbers>
void showSetting(YcClient& client, std::string_view function, const Numbers&... numbers) {
  showCall(client, function, int32_t(numbers)..., YcText(nullptr));
}

// An object that only the shown calls need: here it is no more than its handle.
struct ShownObject : KlRObj {
  ShownObject() { KlHandleTable::newHandle(this); }
  operator int32_t() const { return getHandle(); }
};

}  // namespace api
