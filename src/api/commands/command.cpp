#include "api/commands/command.h"

#include <new>
#include <stdexcept>

#include "api/commands/system.h"
#include "engine/core/chart/chart_system.h"
#include "engine/netchart/tree/tree_chart.h"

namespace api {
namespace {

int runAndJudge(CommandBody body, CommandName name, YcClient& client) {
  const auto withPictures = [&](YcClient&) {
    layOutWaitingTrees(client.system());
    return body(client);
  };
  const bool laysOut = name.seesPictures && !client.system().waitingTrees.empty();
  const std::optional<KlError> error =
      failureOf(laysOut ? CommandBody(withPictures) : body, client);
  if (!error) return Result::ok;
  const int code = error->getErrorCode();
  if (code == Result::cancelled || code == name.quiet) return code;
  return client.system().base().reportError(client.id(), *error);
}

[[gnu::noinline]] int runAndTrace(CommandBody body, CommandName name, YcClient& client,
                                  std::initializer_list<Traced> traced) {
  TraceLine line(YcSystem::getSystem().trace, name.function, client.id(), traced);
  const int result = runAndJudge(body, name, client);
  line.finish(result);
  return result;
}

bool isInUse(CommandName::Change what, YcClient& client) {
  if (!client.system().asksClient) return false;
  const YcChartSystem& charts = YcChartSystem::of(&client.system());
  const bool paints = charts.getCurrentChart() || charts.isPrinting();
  return what == CommandName::objects || (what == CommandName::pictures && paints);
}

}  // namespace

std::optional<KlError> failureOf(CommandBody body, YcClient& client) {
  try {
    const int code = body(client);
    return code == Result::ok ? std::nullopt : std::optional<KlError>(std::in_place, code, "");
  } catch (const KlError& thrown) {
    return thrown;
  } catch (const std::bad_alloc&) {
    return KlError(Result::outOfMemory, "");
  } catch (const std::length_error&) {
    return KlError(Result::outOfMemory, "");
  } catch (const std::exception& thrown) {
    return KlError(Result::internalError, thrown.what());
  }
}

bool isTraced() { return YcSystem::getSystem().trace.isOn(); }

int query(CommandName name, YcClientId clientId, std::initializer_list<Traced> traced,
          CommandBody body) {
  YcSystem& system = YcSystem::getSystem();
  const Ref<YcClient> client = system.findClient(clientId);  // the command may delete it
  if (!client) return system.countClients() == 0 ? Result::noSystem : Result::unknownClient;

  const YcCmdSystem::Busy busy(client->system());
  return name.function && system.trace.isOn() ? runAndTrace(body, name, *client, traced)
                                              : runAndJudge(body, name, *client);
}

int command(CommandName name, YcClientId clientId, std::initializer_list<Traced> traced,
            CommandBody body) {
  return query(name, clientId, traced, [&](YcClient& client) {
    if (isInUse(name.changes, client)) refuse(Result::stillInUse);
    client.system().base().countCommand();
    return body(client);
  });
}

YcClient& clientOf(YcClientId id) {
  YcClient* const client = YcSystem::getSystem().findClient(id);
  if (!client) refuse(Result::unknownClient);
  return *client;
}

}  // namespace api
