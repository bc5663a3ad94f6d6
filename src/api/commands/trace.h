#pragma once

#include <atomic>
#include <cstdint>
#include <fstream>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "api/commands/command.h"

namespace api {

// A file of recorded calls, one line each. Clients may share it, each on its own thread.
class TraceFile {
 public:
  // Starts it anew, in place of an earlier trace but of no other file.
  explicit TraceFile(const std::string& name);

  bool isAt(const std::string& name) const;  // also by another path

  // Every piece is on disk at once, so that the last call before a crash is there. Where another
  // call cuts in, the line is written whole once it is known.
  void begin(const TraceLine& line, std::string_view call);
  void finish(const TraceLine& line, std::string_view call, std::string_view end);

 private:
  uint64_t device_ = 0;
  uint64_t number_ = 0;  // on that device

  std::mutex lock_;
  std::ofstream file_;
  const TraceLine* unfinished_ = nullptr;  // at the end of the file
};

// Where the calls of the interface are recorded: in a file of the client's own, in one for all that
// have none, or in the debug output. Any thread may call.
class CommandTrace {
 public:
  // Starts a file in place of the client's present one, or joins those who write to it already. It
  // is the client's own with `onePerClient`. The one for all is replaced or closed only by the
  // client that opened it, or by any once that has gone.
  void open(YcClient& client, const std::string& fileName);
  void openOwn(YcClient& client, const std::string& fileName);
  void close(YcClient& client);
  void forgetClient(int32_t client);  // the file for all goes on
  void reset();

  std::atomic<bool> locked = false;  // opening and closing then do nothing
  std::atomic<bool> onePerClient = false;
  void setToDebugOutput(bool on);
  bool isToDebugOutput() const { return toDebugOutput_; }

  bool isOn(const YcClient& client) const { return client.trace || showsAll_; }
  std::shared_ptr<TraceFile> fileOf(const YcClient& client);  // null without one

 private:
  std::shared_ptr<TraceFile> openFile(const std::string& name);
  void setFileForAll(std::shared_ptr<TraceFile> file);

  std::mutex lock_;
  std::vector<std::weak_ptr<TraceFile>> files_;
  std::shared_ptr<TraceFile> fileForAll_;
  std::atomic<bool> toDebugOutput_ = false;
  std::atomic<bool> showsAll_ = false;  // in either of them
  int32_t opener_ = 0;                  // 0 once it has gone
};

// The lines of one call: `ycSaveProject(1,7,"plan",0);  /* Returned: 0 - */`. A file gets the
// arguments before the call runs.
class TraceLine {
 public:
  // Without a function the call has no line of its own, see shown_calls.h.
  TraceLine(CommandTrace& trace, YcClient& client, std::string_view function,
            std::span<const Traced> traced);
  ~TraceLine() { client_.line = outer_; }
  TraceLine(const TraceLine&) = delete;
  TraceLine& operator=(const TraceLine&) = delete;

  // Finishes a line, unless that is done, and begins another one, of which nothing comes back.
  void next(std::string_view function, std::span<const Traced> traced);
  void finish(int result);

 private:
  void begin(std::string_view function, std::span<const Traced> traced);

  YcClient& client_;
  TraceLine* const outer_;
  const bool toDebugOutput_;
  const std::shared_ptr<TraceFile> file_;
  std::span<const Traced> traced_;
  std::string call_;  // empty while there is no line
};

}  // namespace api
