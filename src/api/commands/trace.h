#pragma once

#include <atomic>
#include <cstdint>
#include <fstream>
#include <map>
#include <mutex>
#include <span>
#include <string>
#include <string_view>

#include "api/commands/command.h"

namespace api {

// Where the calls of the interface are recorded, one line each: a file that all clients share, a
// file for each, or the debug output. Any thread may call.
class CommandTrace {
 public:
  // Starts the file anew, in place of the client's present one. A shared file is replaced or closed
  // only by the client that opened it, or by any once that has gone.
  void open(int32_t client, const KlString& fileName);
  void close(int32_t client);
  void forgetClient(int32_t client);  // ends a file of its own; a shared one goes on
  void reset();

  std::atomic<bool> locked = false;  // opening and closing then do nothing
  std::atomic<bool> onePerClient = false;
  std::atomic<bool> toDebugOutput = false;

  bool isOn() const { return hasFiles_ || toDebugOutput; }
  // Every piece is on disk at once, so that the last call before a crash is there. False when the
  // client has no file.
  bool write(int32_t client, std::string_view text);

 private:
  using Files = std::map<int32_t, std::ofstream>;  // by the client that opened them
  Files::iterator fileOf(int32_t client);
  void closeFor(int32_t client);

  std::mutex lock_;
  Files files_;
  std::atomic<bool> hasFiles_ = false;
};

// The line of one call: `ycSaveProject(1,7,"plan",0);  /* Returned: 0 - */`. A file gets the
// arguments before the call runs.
class TraceLine {
 public:
  TraceLine(CommandTrace& trace, std::string_view function, int32_t client,
            std::span<const Traced> traced);
  void finish(int result);

 private:
  CommandTrace& trace_;
  int32_t client_;
  std::span<const Traced> traced_;
  std::string call_;
  bool begun_ = false;  // in a file
};

}  // namespace api
