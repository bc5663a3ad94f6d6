/*
 * Holds many open connections with few threads. A watcher thread polls the idle ones and collects
 * what they send; once a request is there to its end, the connection goes through the pool's queue
 * to a thread, which answers it and gives it back to the idle ones. One mutex guards the lists of
 * both kinds, and a connection closes when the last pointer to it goes. shutdown() has to run
 * before destruction, as it joins the watcher.
 */
#include "connections.h"

#include <sys/eventfd.h>

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstdlib>
#include <utility>

namespace serve {
namespace {

constexpr std::size_t kLargestHead = 64 * 1024;
constexpr std::chrono::milliseconds kLongestSilence{5000};  // within a request or its reply
constexpr std::chrono::seconds kPatience{3};                // while others wait

using GetName = int (*)(int, sockaddr*, socklen_t*);

// With IPv6 one client can have all addresses of a network, and counts as one.
void keepNetwork(sockaddr_storage& address) {
  in6_addr& bytes = reinterpret_cast<sockaddr_in6&>(address).sin6_addr;
  // Mapped IPv4 addresses differ only in their last 4 bytes, so clearing 8 would make one client
  // of them all.
  if (address.ss_family != AF_INET6 || IN6_IS_ADDR_V4MAPPED(&bytes)) return;
  std::fill_n(bytes.s6_addr + 8, 8, 0);
}

std::pair<std::string, int> nameOf(int socket, GetName getName) {
  sockaddr_storage address{};
  socklen_t length = sizeof address;
  char host[NI_MAXHOST], port[NI_MAXSERV];
  if (getName(socket, reinterpret_cast<sockaddr*>(&address), &length) != 0) return {};
  // Only a client's address is cut to its network. The server's own stays whole, as routes.cpp
  // compares it with the Host header.
  if (getName == getpeername) keepNetwork(address);
  if (getnameinfo(reinterpret_cast<sockaddr*>(&address), length, host, sizeof host, port,
                  sizeof port, NI_NUMERICHOST | NI_NUMERICSERV) != 0) {
    return {};
  }
  std::string name = host;
  constexpr std::string_view kMapped = "::ffff:";  // precedes that of IPv4 on a socket for both
  if (name.starts_with(kMapped)) name.erase(0, kMapped.size());
  return {name, std::atoi(port)};
}

}  // namespace

Connection::Connection(int socket) : socket_(socket), address_(nameOf(socket, getpeername).first) {}

Connection::~Connection() {
  ::shutdown(socket_, SHUT_RDWR);
  close(socket_);
}

// Drops what was read and keeps what came behind it: of 500 bytes with 300 read, 200 stay for this
// request. closes_ isn't reset, so a connection once marked stays marked.
void Connection::beginRequest() {
  received_.erase(0, read_);
  read_ = 0;
  left_ = kLargestHead + kLargestBody;
  replies_ = false;
  lastUse_ = Clock::now();
}

bool Connection::isReady(short event) const {
  pollfd one{socket_, event, 0};
  // Tells other threads that this one can be hung up without loss of work. A shutdown of the
  // socket ends the poll.
  waitsForClient_ = true;
  const bool ready = poll(&one, 1, kLongestSilence.count()) > 0;
  waitsForClient_ = false;
  return ready;
}

bool Connection::collect() {
  char buffer[16 * 1024];
  while (received_.size() - read_ <= kLargestHead + kLargestBody) {
    const ssize_t got = recv(socket_, buffer, sizeof buffer, MSG_DONTWAIT);
    if (got <= 0) return got < 0 && errno == EAGAIN;
    received_.append(buffer, got);
  }
  return true;
}

bool Connection::hasWholeRequest() const {
  const std::string_view text = std::string_view(received_).substr(read_);
  const std::size_t end = text.find("\r\n\r\n");
  // Others end a head without returns.
  if (end == text.npos) return text.size() > kLargestHead || text.find("\n\n") != text.npos;
  std::string head(text.substr(0, end));
  std::ranges::transform(head, head.begin(), [](unsigned char byte) { return std::tolower(byte); });
  constexpr std::string_view kLength = "\ncontent-length:";
  const std::size_t length = head.find(kLength);
  // One that waits to be asked for its body, or tells the length on the way, is read by the thread.
  if (length == head.npos || head.find("\nexpect:") != head.npos) return true;
  const std::size_t body = std::strtoul(head.c_str() + length + kLength.size(), nullptr, 10);
  // With the head's end at 100 and a length of 10, 114 bytes have to be there. A body above the
  // limit isn't awaited, as it will be refused.
  return body > kLargestBody || text.size() - end - 4 >= body;
}

ssize_t Connection::read(char* bytes, std::size_t count) {
  if (read_ == received_.size()) {
    char buffer[16 * 1024];
    const ssize_t got = is_readable() ? recv(socket_, buffer, sizeof buffer, 0) : -1;
    if (got <= 0) return got;
    received_.assign(buffer, got);
    read_ = 0;
  }
  const std::size_t taken = std::min({count, left_, received_.size() - read_});
  if (taken == 0) return -1;
  // The library skips a line of the head that ends without a return. Others may see a length there.
  for (const char byte : std::string_view(received_).substr(read_, taken)) {
    // lastByte_ outlives the call, so a pair that is split between two reads still counts as one.
    if (byte == '\n' && lastByte_ != '\r') closes_ = true;
    lastByte_ = byte;
  }
  std::copy_n(received_.data() + read_, taken, bytes);
  read_ += taken;
  left_ -= taken;
  return taken;
}

ssize_t Connection::write(const char* bytes, std::size_t count) {
  const bool isFirst = !std::exchange(replies_, true);
  // The first bytes of a reply hold its status. Anything but a 2xx, such as a 404, closes the
  // connection, as the request's body may be unread.
  if (isFirst && !std::string_view(bytes, count).starts_with("HTTP/1.1 2")) closes_ = true;
  return is_writable() ? send(socket_, bytes, count, MSG_NOSIGNAL) : -1;
}

void Connection::get_remote_ip_and_port(std::string& address, int& port) const {
  std::tie(address, port) = nameOf(socket_, getpeername);
}

void Connection::get_local_ip_and_port(std::string& address, int& port) const {
  std::tie(address, port) = nameOf(socket_, getsockname);
}

Connections::Connections(int share, std::function<bool(Connection&)> answer)
    : ThreadPool(kThreads),
      share_(share),
      answer_(std::move(answer)),
      wakeUp_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)),
      watcher_([this] { watch(); }) {}

Connections::~Connections() { close(wakeUp_); }

void Connections::enqueue(std::function<void()> work) {
  makeRoom();  // as no time is idle when connections pour in
  ++waiting_;
  ThreadPool::enqueue([this, work = std::move(work)] {
    --waiting_;
    work();
  });
}

void Connections::shutdown() {
  {
    const std::lock_guard lock(mutex_);
    hasEnded_ = true;
    for (const auto& connection : busy_) {
      if (connection->waitsForClient()) connection->hangUp();
    }
  }
  // The watcher ends before the pool, because it hands work to it. idle_ is cleared last, as
  // threads of the pool may call keep() until they end.
  wakeWatcher();
  watcher_.join();
  ThreadPool::shutdown();
  idle_.clear();
}

void Connections::keep(std::shared_ptr<Connection> connection) {
  {
    const std::lock_guard lock(mutex_);
    const auto isOfAddress = [&](const auto& one) {
      return one->address() == connection->address();
    };
    // The one that has been idle for longest makes room. Its browser opens another when it needs
    // to.
    if (std::ranges::count_if(idle_, isOfAddress) >= share_) {
      idle_.erase(std::ranges::find_if(idle_, isOfAddress));
    } else if (idle_.size() >= kMostIdle) {
      idle_.pop_front();
    }
    idle_.push_back(std::move(connection));
  }
  wakeWatcher();
}

// The count stays readable until somebody reads it, so a call just before the poll isn't lost.
void Connections::wakeWatcher() const { eventfd_write(wakeUp_, 1); }

void Connections::watch() {
  for (;;) {
    std::vector<pollfd> sockets{{wakeUp_, POLLIN, 0}};
    {
      const std::lock_guard lock(mutex_);
      if (hasEnded_) return;
      for (const auto& connection : idle_) sockets.push_back({connection->socket(), POLLIN, 0});
    }
    // Returns after a second even in silence, so that connections that were idle for too long are
    // found.
    poll(sockets.data(), sockets.size(), 1000);
    eventfd_t ignored;
    eventfd_read(wakeUp_, &ignored);

    std::vector<std::shared_ptr<Connection>> speaking;
    {
      const std::lock_guard lock(mutex_);
      const auto oldest = Connection::Clock::now() - kLongestIdle;
      std::erase_if(idle_, [&](const auto& one) {
        // The list may have changed during the poll, so sockets are matched by number and not by
        // place.
        const auto found = std::ranges::find(sockets, one->socket(), &pollfd::fd);
        const bool goesOn = found == sockets.end() || found->revents == 0 || one->collect();
        // A client may send a request and then end its side; it still gets its answer.
        if (one->hasWholeRequest()) speaking.push_back(one);
        return !goesOn || one->hasWholeRequest() || one->lastUse() < oldest;
      });
    }
    // Outside the lock, since enqueue() calls makeRoom(), which takes the same mutex.
    for (const auto& connection : speaking) {
      enqueue([this, connection] { answerNext(connection); });
    }
  }
}

void Connections::answerNext(const std::shared_ptr<Connection>& connection) {
  {
    const std::lock_guard lock(mutex_);
    const auto isOfAddress = [&](const auto& one) {
      return one->address() == connection->address();
    };
    // A connection beyond the share isn't queued again but dropped, and closes with its last
    // pointer.
    if (hasEnded_ || std::ranges::count_if(busy_, isOfAddress) >= share_) return;
    busy_.push_back(connection);
  }
  bool goesOn = true;
  while (goesOn) {
    connection->beginRequest();
    goesOn = answer_(*connection) && !connection->closes();
    // Requests that came together are answered in turn by this thread. When only a part of the
    // next one is there, the thread is freed and the watcher collects the rest.
    if (!connection->hasWholeRequest()) break;
  }
  {
    const std::lock_guard lock(mutex_);
    busy_.remove(connection);
  }
  if (goesOn) keep(connection);
}

// While others wait, whoever keeps a thread by being slow has to go.
void Connections::makeRoom() {
  if (waiting_ == 0) return;
  const std::lock_guard lock(mutex_);
  for (const auto& connection : busy_) {
    // Counts from the start of the request and not from its last byte, so sending it in trickles
    // gains no time.
    const bool isSlow = Connection::Clock::now() - connection->lastUse() > kPatience;
    if (isSlow && connection->waitsForClient()) connection->hangUp();
  }
}

}  // namespace serve
