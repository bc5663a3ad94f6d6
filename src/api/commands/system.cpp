/*
 * Keeps the process's table of clients, indexed by id. Adding and removing take the lock, while
 * lookups read the atomic slots without it.
 */
#include "api/commands/system.h"

#include <algorithm>

namespace api {

YcSystem& YcSystem::getSystem() {
  static YcSystem& system = *new YcSystem;  // clients may outlast the statics of the process
  return system;
}

bool YcSystem::isAnyClientBusy() const {
  const std::lock_guard guard(lock_);
  return std::any_of(clients_.begin(), clients_.end(), [](const std::atomic<YcClient*>& slot) {
    const YcClient* const client = slot;
    return client && client->system().isBusy();
  });
}

YcClient& YcSystem::addClient(std::u16string_view name) {
  const std::lock_guard guard(lock_);
  int32_t id = 1;
  while (findClient(id)) ++id;
  // With ids 1 to 9999 taken, the loop stops at 10000, where `findClient` gives null.
  if (id == kSlots) refuse(Result::outOfMemory);
  YcClient* const client = make<YcClient>(id, name).takeOver();
  clients_[id] = client;
  ++count_;
  return *client;
}

void YcSystem::removeClient(int32_t id) {
  YcClient* client = nullptr;
  {
    const std::lock_guard guard(lock_);
    client = findClient(id);
    if (!client) refuse(Result::unknownClient);
    clients_[id] = nullptr;
    trace.forgetClient(id);
    if (--count_ == 0) trace.reset();
  }
  // The slot is empty by now, so no new command can find the client while its functions go.
  client->forgetFunctions();
  client->release();  // can take long: others need not wait for it
}

}  // namespace api
