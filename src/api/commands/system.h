#pragma once

#include <array>
#include <atomic>
#include <mutex>
#include <string_view>

#include "api/commands/client.h"
#include "api/commands/trace.h"

namespace api {

// All that the clients of a process share: their table and the trace. Any thread may call; finding
// a client takes no lock. When the last client goes, everything is as it was at the start.
class YcSystem {
 public:
  static YcSystem& getSystem();

  int countClients() const { return count_.load(std::memory_order_relaxed); }
  YcClient* findClient(int32_t id) const {  // null when there is none
    return id > 0 && id < kSlots ? clients_[id].load(std::memory_order_acquire) : nullptr;
  }
  bool isAnyClientBusy() const;

  // Makes a client with the lowest free id.
  YcClient& addClient(std::u16string_view name);
  // The client ends once no command of its own is running. `unknownClient` when there is none.
  void removeClient(int32_t id);

  CommandTrace trace;

 private:
  static constexpr int32_t kSlots = 10000;  // ids stay below all handles

  mutable std::mutex lock_;
  std::array<std::atomic<YcClient*>, kSlots> clients_{};  // each holds a reference
  std::atomic<int> count_ = 0;
};

}  // namespace api
