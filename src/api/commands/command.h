#pragma once

#include <initializer_list>
#include <optional>
#include <type_traits>
#include <variant>

#include "api/commands/client.h"
#include "api/yc_api.h"
#include "engine/core/call.h"

// The frame of every function of the interface. It finds the client, marks it busy, writes the
// trace, and lets the client's error handler judge a failure:
//
//   int ycClearCltn(YcClientId clientId, YcHandle collection) {
//     return command(__func__, clientId, {collection},
//                    [&](YcClient& client) { client.find<YcUserCltn>(collection).clear(); });
//   }
//
// The body returns a result code or nothing, and may end with `refuse` or any other KlError.
namespace api {

// What the trace shows of a call: values before it runs, what pointers point to afterwards.
using Traced = std::variant<std::monostate, int32_t, int64_t, double, YcText, std::u16string_view,
                            int32_t*, TextBuffer, const Outputs*>;

struct CommandName {
  constexpr CommandName(const char* function, int quiet = Result::ok)
      : function(function), quiet(quiet) {}

  const char* function;  // null: no trace shows it; empty: see shown_calls.h
  int quiet;             // a result that callers expect: no error handler sees it
  bool seesPictures = true;
  enum Change : uint8_t { nothing, objects, pictures, settings } changes = objects;
};

// Tree charts put their layout off until the next call that may see it; if it fails, so does that
// call. A blind one leaves them waiting, so that a tree can be built node by node.
constexpr CommandName blind(CommandName name) {
  name.seesPictures = false;
  return name;
}

// A function that the engine calls halfway through something may still paint, unless that is a
// picture.
inline CommandName painting(CommandName name) {
  name.changes = CommandName::pictures;
  return name;
}

// It may always change what neither a layout nor a picture uses: settings of clients, and entries
// of dictionaries.
inline CommandName apart(CommandName name) {
  name.changes = CommandName::settings;
  return blind(name);
}

// Refers to a lambda for the length of a call.
class CommandBody {
 public:
  template <class Body>
  CommandBody(const Body& body)
      : body_(&body), run_([](const void* body, YcClient& client) -> int {
          if constexpr (std::is_void_v<std::invoke_result_t<const Body&, YcClient&>>) {
            return (*static_cast<const Body*>(body))(client), Result::ok;
          } else {
            return (*static_cast<const Body*>(body))(client);
          }
        }) {}
  int operator()(YcClient& client) const { return run_(body_, client); }

 private:
  const void* body_;
  int (*run_)(const void*, YcClient&);
};

// Runs a command that changes something, and counts it in the client's base system. `stillInUse`
// when the engine is halfway through using that, see YcCmdSystem::asksClient.
int command(CommandName name, YcClientId clientId, std::initializer_list<Traced> traced,
            CommandBody body);
// Runs one that is not counted: it reads, identifies, creates, or works on a collection.
int query(CommandName name, YcClientId clientId, std::initializer_list<Traced> traced,
          CommandBody body);

// For a call that reads what takes several of the interface. Nobody has to repeat that.
inline constexpr CommandName kReading{nullptr};

// Runs a body and nothing else of the frame. What it returns or throws comes back as an error.
std::optional<KlError> failureOf(CommandBody body, YcClient& client);

// The client of an id that a command was given; refuses with `unknownClient`.
YcClient& clientOf(YcClientId id);

}  // namespace api
