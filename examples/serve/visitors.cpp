#include "visitors.h"

#include <unistd.h>

#include <system_error>

namespace serve {
namespace {

std::string randomCookie() {
  unsigned char bytes[16];
  if (getentropy(bytes, sizeof bytes) != 0) throw std::system_error(errno, std::generic_category());
  constexpr char kDigits[] = "0123456789abcdef";
  std::string cookie;
  for (const unsigned char byte : bytes) cookie += {kDigits[byte / 16], kDigits[byte % 16]};
  return cookie;
}

}  // namespace

Visitor::Visitor(gantt::YcGantt chart)
    : chart_(std::move(chart)), id_(chart_.ID()), thread_([this] { work(); }) {}

Visitor::~Visitor() {
  {
    const std::lock_guard lock(mutex_);
    ended_ = true;
  }
  arrived_.notify_one();
  thread_.join();
}

std::string Visitor::ask(Input input) {
  std::unique_lock lock(mutex_);
  if (queue_.size() >= kMostWaitingInputs) throw TooBusy("Too many requests are waiting.");
  std::future<std::string> reply = queue_.emplace_back(Waiting{std::move(input), {}}).reply.get_future();
  lock.unlock();
  arrived_.notify_one();
  return reply.get();
}

const gantt::YcGantt* Visitor::findChart(const std::string& id) const {
  return id == id_ ? &chart_ : nullptr;
}

void Visitor::work() {
  while (std::optional<Waiting> next = nextInput()) {
    try {
      next->reply.set_value(next->input(chart_));
    } catch (...) {
      next->reply.set_exception(std::current_exception());
    }
  }
}

std::optional<Visitor::Waiting> Visitor::nextInput() {
  std::unique_lock lock(mutex_);
  arrived_.wait(lock, [this] { return ended_ || !queue_.empty(); });
  if (ended_) return {};
  Waiting next = std::move(queue_.front());
  queue_.pop_front();
  return next;
}

std::string Visitors::admit(Time now) {
  const std::lock_guard lock(mutex_);
  endIdleVisits(now);
  if (visits_.size() >= kMost) throw TooBusy("There are too many visitors. Please come back later.");
  const std::string cookie = randomCookie();
  visits_.emplace(cookie, Visit{std::make_shared<Visitor>(makeChart_()), now});
  return cookie;
}

std::shared_ptr<Visitor> Visitors::find(const std::string& cookie, Time now) {
  const std::lock_guard lock(mutex_);
  endIdleVisits(now);
  const auto found = visits_.find(cookie);
  if (found == visits_.end()) return nullptr;
  found->second.lastSeen = now;
  return found->second.visitor;
}

void Visitors::endIdleVisits(Time now) {
  std::erase_if(visits_, [&](const auto& one) { return now - one.second.lastSeen >= kLongestIdle; });
}

}  // namespace serve
