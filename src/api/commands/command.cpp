#include "api/commands/command.h"

#include <new>
#include <stdexcept>

#include "api/commands/system.h"
#include "engine/core/chart/chart_system.h"
#include "engine/netchart/tree/tree_chart.h"

namespace api {
namespace {

// Runs a body. What it returns or throws comes back as a result code, with its error if it failed.
int attempt(CommandBody body, YcClient& client, std::optional<KlError>& error) {
  try {
    const int code = body(client);
    if (code == Result::ok) return code;
    error.emplace(code, "");
  } catch (const KlError& thrown) {
    error = thrown;
  } catch (const std::bad_alloc&) {
    error.emplace(Result::outOfMemory, "");
  } catch (const std::length_error&) {
    error.emplace(Result::outOfMemory, "");
  } catch (const std::exception& thrown) {
    error.emplace(Result::internalError, thrown.what());
  }
  return error->getErrorCode();
}

int runAndJudge(CommandBody body, CommandName name, YcClient& client) {
  const auto withPictures = [&](YcClient&) {
    layOutWaitingTrees(client.system());
    return body(client);
  };
  const bool laysOut = name.seesPictures && !client.system().waitingTrees.empty();
  std::optional<KlError> error;
  const int code = attempt(laysOut ? CommandBody(withPictures) : body, client, error);
  if (!error || code == Result::cancelled || code == name.quiet) return code;
  return client.system().base().reportError(client.id(), *error);
}

bool isInUse(CommandName::Change what, YcClient& client) {
  if (!client.system().asksClient) return false;
  const YcChartSystem& charts = YcChartSystem::of(&client.system());
  const bool paints = charts.getCurrentChart() || charts.isPrinting();
  return what == CommandName::objects || (what == CommandName::pictures && paints);
}

}  // namespace

std::optional<KlError> failureOf(CommandBody body, YcClient& client) {
  std::optional<KlError> error;
  attempt(body, client, error);
  return error;
}

int query(CommandName name, YcClientId clientId, std::initializer_list<Traced> traced,
          CommandBody body) {
  YcSystem& system = YcSystem::getSystem();
  const Ref<YcClient> client = system.findClient(clientId);  // the command may delete it
  if (!client) return system.countClients() == 0 ? Result::noSystem : Result::unknownClient;

  const YcCmdSystem::Busy busy(client->system());
  std::optional<TraceLine> line;
  if (system.trace.isOn()) line.emplace(system.trace, name.function, clientId, traced);
  const int result = runAndJudge(body, name, *client);
  if (line) line->finish(result);
  return result;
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
