/*
 * Runs the body of an interface call within one frame. `command` turns the id into a client, holds
 * it, marks its system busy and goes on to `runAndJudge`, by way of `runAndTrace` when a trace
 * shows the call. Failures that are thrown and those that are returned meet in `judge`, which
 * passes them to the client's error handler unless they are expected. `query` takes the same path
 * with nothing to change, while `failureOf` runs a body outside it.
 */
#include "api/commands/command.h"

#include <new>
#include <stdexcept>

#include "api/commands/system.h"
#include "engine/core/chart/chart_system.h"
#include "engine/netchart/tree/tree_chart.h"

namespace api {
namespace {

// Needs an exception that is being handled, as the bare `throw` ends the process without one. What
// is neither a KlError nor a std::exception passes through to the caller.
KlError errorUnderWay() {
  try {
    throw;
  } catch (const KlError& thrown) {
    return thrown;
  } catch (const std::bad_alloc&) {
    return {Result::outOfMemory, ""};
  } catch (const std::length_error&) {
    return {Result::outOfMemory, ""};
  } catch (const std::exception& thrown) {
    return {Result::internalError, thrown.what()};
  }
}

bool isInUse(CommandName::Change what, YcClient& client) {
  if (what == CommandName::nothing) return false;
  const YcChartSystem& charts = YcChartSystem::of(&client.system());
  const bool paints = charts.getCurrentChart() || charts.isPrinting();
  // While a chart paints, `objects` and `pictures` are in use but `settings` are not; with no
  // painting, only `objects` are.
  return what == CommandName::objects || (what == CommandName::pictures && paints);
}

[[gnu::noinline]] int judge(const KlError& error, CommandName name, const YcClient& client) {
  const int code = error.getErrorCode();
  if (code == Result::cancelled || code == name.quiet) return code;
  return client.system().base().reportError(client.id(), error);
}

// Within its callers: a large plan asks for very many small things.
[[gnu::always_inline]] inline int runAndJudge(CommandBody body, CommandName name,
                                              YcClient& client) {
  int code = Result::ok;
  try {
    YcCmdSystem& system = client.system();
    // Comes before the count and the layout, so a refused command leaves both untouched.
    if (system.asksClient && isInUse(name.changes, client)) refuse(Result::stillInUse);
    if (name.changes != CommandName::nothing) system.base().countCommand();
    if (name.seesPictures && !system.waitingTrees.empty()) layOutWaitingTrees(system);
    code = body(client);
  } catch (...) {
    return judge(errorUnderWay(), name, client);
  }
  return code == Result::ok ? code : judge({code, ""}, name, client);
}

[[gnu::noinline]] int runAndTrace(CommandBody body, CommandName name, YcClient& client,
                                  std::initializer_list<Traced> traced) {
  TraceLine line(YcSystem::getSystem().trace, client, name.function, traced);
  const int result = runAndJudge(body, name, client);
  line.finish(result);
  return result;
}

}  // namespace

std::optional<KlError> failureOf(CommandBody body, YcClient& client) {
  int code = Result::ok;
  try {
    code = body(client);
  } catch (...) {
    return errorUnderWay();
  }
  return code == Result::ok ? std::nullopt : std::optional<KlError>(std::in_place, code, "");
}

int command(CommandName name, YcClientId clientId, std::initializer_list<Traced> traced,
            CommandBody body) {
  YcSystem& system = YcSystem::getSystem();
  const Ref<YcClient> client = system.findClient(clientId);  // the command may delete it
  if (!client) return system.countClients() == 0 ? Result::noSystem : Result::unknownClient;

  // Declared after `client`, so it is destroyed first, while the reference still keeps the client
  // and its system.
  const YcCmdSystem::Busy busy(client->system());
  return name.function && system.trace.isOn(*client) ? runAndTrace(body, name, *client, traced)
                                                     : runAndJudge(body, name, *client);
}

int query(CommandName name, YcClientId clientId, std::initializer_list<Traced> traced,
          CommandBody body) {
  // `name` is a copy. Whatever `painting` or `apart` chose is replaced, so the call is neither
  // counted nor refused as in use.
  name.changes = CommandName::nothing;
  return command(name, clientId, traced, body);
}

YcClient& clientOf(YcClientId id) {
  YcClient* const client = YcSystem::getSystem().findClient(id);
  if (!client) refuse(Result::unknownClient);
  return *client;
}

}  // namespace api
