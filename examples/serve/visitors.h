#pragma once

#include <gantt/gantt.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <istream>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <semaphore>
#include <thread>
#include <utility>
#include <variant>
#include <vector>

namespace serve {

struct TooBusy : std::runtime_error {
  using runtime_error::runtime_error;
};
struct NoRoom : TooBusy {  // for another visitor
  using TooBusy::TooBusy;
};

// A new folder, which goes with all that is in it. While it is used it is locked, which tells it
// from those that a killed process has left.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;

  const std::string& path() const { return path_; }

  static void removeLeftovers();

 private:
  std::string path_;
  int lock_;
};

// It has left its folder, and goes when nobody reads it any more.
struct SavedFile {
  std::string name;
  std::size_t size;
  std::shared_ptr<std::istream> bytes;
};

using Reply = std::variant<std::string, SavedFile>;  // JSON, or what a dialog has saved

// Tells whether a page may show more pixels than most screens have. It sends its size and its pixel
// ratio when they change, and the greatest of each count.
class PictureSize {
 public:
  void read(const gantt::YcRequest& form);
  bool isLarge() const;

 private:
  int64_t width_ = 1200;
  int64_t height_ = 600;
  int64_t ratio_ = 100;
};

// One of few, for work that takes much memory. Whoever finds none free waits.
class Place {
 public:
  explicit Place(std::counting_semaphore<>& places) : places_(places) {}
  ~Place() { leave(); }
  Place(const Place&) = delete;

  void take() {
    if (!std::exchange(isTaken_, true)) places_.acquire();
  }
  void leave() {
    if (std::exchange(isTaken_, false)) places_.release();
  }

 private:
  std::counting_semaphore<>& places_;
  bool isTaken_ = false;
};

// One person's chart, and the thread on which all is done to it, one input after the other.
//
// A request is answered when that thread next waits for input. That may be in the middle of a call
// that has opened a dialog: the reply is a YcGantt::DialogReply then, and so is each further one
// until the dialog is closed. Calls are dropped meanwhile.
class Visitor {
 public:
  using Call = std::function<std::string(gantt::YcGantt&)>;  // gives the reply
  using Input = std::variant<Call, gantt::YcInput>;
  static constexpr std::size_t kMostWaitingInputs = 16;

  explicit Visitor(gantt::YcGantt chart);
  ~Visitor();

  // The pages that have begun with this visit, each by a name of its own. A page of one that has
  // ended must be told, though its browser has a new cookie already.
  void addPage(const std::string& name);
  bool hasPage(const std::string& name);

  // A chart for which memory has run out answers nothing more.
  bool hasFailed() const { return hasFailed_; }

  // Waits for the reply, or throws what the call has thrown. TooBusy when the queue is full.
  Reply ask(Input input, gantt::YcRequest form = {});

 private:
  using Time = std::chrono::steady_clock::time_point;
  struct Waiting {
    Input input;
    gantt::YcRequest form;
    std::promise<Reply> reply;
  };

  void work();
  std::optional<gantt::YcInput> waitInDialog(std::optional<Time> until);
  std::optional<gantt::YcInput> inputForDialog(std::optional<Time> until, bool mayWait);
  void answer(Reply reply);
  Reply fileOr(std::string reply);
  std::optional<SavedFile> takeFile();
  bool hasInput();
  std::optional<Input> nextInput();  // nothing once the visit has ended

  TemporaryFolder folder_;
  gantt::YcGantt chart_;
  std::promise<Reply> reply_;  // to the input that was taken last
  gantt::YcRequest form_;      // that brought it
  bool isAwaited_ = false;     // not while a dialog goes on by itself
  PictureSize size_;
  Place largePicture_, printout_;  // until it waits for input again

  std::mutex mutex_;
  std::condition_variable arrived_;
  std::deque<Waiting> queue_;
  std::deque<std::string> pages_;  // the latest last
  bool ended_ = false;
  std::atomic<bool> hasFailed_ = false;
  std::thread thread_;
};

// All visitors of the server, each known by a random cookie. Any thread may call it.
class Visitors {
 public:
  using Time = std::chrono::steady_clock::time_point;
  static constexpr std::size_t kMost = 32;
  static constexpr std::size_t kShareOfAddress = 8;
  static constexpr std::chrono::minutes kLongestIdle{30};
  static constexpr std::chrono::minutes kIdleWhileOthersWait{2};
  static constexpr std::chrono::seconds kPauseOfMany{10};

  // Behind a proxy all come from its address. Otherwise each address gets a share of the room.
  Visitors(std::function<gantt::YcGantt()> makeChart, bool areBehindProxy)
      : makeChart_(std::move(makeChart)),
        shareOfAddress_(areBehindProxy ? kMost : kShareOfAddress) {}

  // Answers the cookie of a new one, or throws NoRoom.
  std::string admit(const std::string& address, Time now);
  // Null for a cookie that was never issued, and after too long a pause.
  std::shared_ptr<Visitor> find(const std::string& cookie, Time now);

 private:
  struct Visit {
    std::shared_ptr<Visitor> visitor;  // null until his chart is made
    std::string address;
    Time lastSeen;
  };

  void reserve(const std::string& cookie, const std::string& address, Time now);
  void takeIdleVisits(std::vector<Visit>& ended, Time now,
                      std::chrono::minutes longest = kLongestIdle);
  // Few addresses could hold all places, with a request now and then. So a newcomer gets one from
  // that with the most, unless he has nearly as many: the visit that has been silent for longest.
  void takeFromMany(std::vector<Visit>& ended, const std::string& newcomer, Time now);
  std::size_t countOf(const std::string& address) const;

  const std::function<gantt::YcGantt()> makeChart_;
  const std::size_t shareOfAddress_;
  std::mutex mutex_;
  std::map<std::string, Visit> visits_;
};

}  // namespace serve
