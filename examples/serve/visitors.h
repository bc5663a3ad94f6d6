#pragma once

#include <gantt/gantt.h>

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

namespace serve {

struct TooBusy : std::runtime_error {
  using runtime_error::runtime_error;
};

// One person's chart, and the thread on which all is done to it, one input after the other.
class Visitor {
 public:
  using Input = std::function<std::string(gantt::YcGantt&)>;  // gives the reply
  static constexpr std::size_t kMostWaitingInputs = 16;

  explicit Visitor(gantt::YcGantt chart);
  ~Visitor();

  // Waits for the reply, or throws what the input has thrown. TooBusy when the queue is full.
  std::string ask(Input input);
  // For YcGantt::HandleImageRequest, the one call that another thread may make.
  const gantt::YcGantt* findChart(const std::string& id) const;

 private:
  struct Waiting {
    Input input;
    std::promise<std::string> reply;
  };

  void work();
  std::optional<Waiting> nextInput();  // nothing once the visit has ended

  gantt::YcGantt chart_;
  const std::string id_;
  std::mutex mutex_;
  std::condition_variable arrived_;
  std::deque<Waiting> queue_;
  bool ended_ = false;
  std::thread thread_;
};

// All visitors of the server, each known by a random cookie. Any thread may call it.
class Visitors {
 public:
  using Time = std::chrono::steady_clock::time_point;
  static constexpr std::size_t kMost = 32;
  static constexpr std::chrono::minutes kLongestIdle{30};

  explicit Visitors(std::function<gantt::YcGantt()> makeChart) : makeChart_(std::move(makeChart)) {}

  // Answers the cookie of a new one. TooBusy when there is no room.
  std::string admit(Time now);
  // Null for a cookie that was never issued, and after too long a pause.
  std::shared_ptr<Visitor> find(const std::string& cookie, Time now);

 private:
  struct Visit {
    std::shared_ptr<Visitor> visitor;
    Time lastSeen;
  };

  void endIdleVisits(Time now);

  const std::function<gantt::YcGantt()> makeChart_;
  std::mutex mutex_;
  std::map<std::string, Visit> visits_;
};

}  // namespace serve
