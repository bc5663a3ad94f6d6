#include "http_server.h"

#include <pthread.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <list>
#include <mutex>

namespace serve {

struct Connection {
  int socket;
  std::string address;
  std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
  std::atomic<bool> waitsForClient = false;
};

namespace {

constexpr int kConnectionsAtOnce = 64;
constexpr int kShareOfAddress = 16;
constexpr std::chrono::seconds kPatience{3};
constexpr std::size_t kLargestHead = 64 * 1024;

// The library keeps lines of any length, and any number of headers.
class BoundedStream final : public httplib::Stream {
 public:
  BoundedStream(Stream& whole, Connection& connection) : whole_(whole), connection_(connection) {}

  ssize_t read(char* bytes, std::size_t count) override {
    connection_.waitsForClient = true;
    const ssize_t got = left_ > 0 ? whole_.read(bytes, std::min(count, left_)) : -1;
    connection_.waitsForClient = false;
    if (got > 0) left_ -= got;
    return got;
  }

  ssize_t write(const char* bytes, std::size_t count) override {
    connection_.waitsForClient = true;
    const ssize_t written = whole_.write(bytes, count);
    connection_.waitsForClient = false;
    return written;
  }
  bool is_readable() const override { return whole_.is_readable(); }
  bool is_writable() const override { return whole_.is_writable(); }
  int socket() const override { return whole_.socket(); }
  void get_remote_ip_and_port(std::string& address, int& port) const override {
    whole_.get_remote_ip_and_port(address, port);
  }
  void get_local_ip_and_port(std::string& address, int& port) const override {
    whole_.get_local_ip_and_port(address, port);
  }

 private:
  Stream& whole_;
  Connection& connection_;
  std::size_t left_ = kLargestHead + kLargestBody;
};

// One request may name thousands of ranges, each of which is the whole picture. And compressing a
// reply takes longer than drawing the chart.
void askForPlainReply(httplib::Request& request) {
  request.ranges.clear();
  request.headers.erase("Accept-Encoding");
}

// The library matches paths and ranges with regular expressions, which take some hundred bytes of
// stack for each character. A thread may have as little as 2 MiB by itself.
void giveThreadsLargeStacks() {
  constexpr std::size_t kStack = 16 * 1024 * 1024;
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, kStack);
  pthread_setattr_default_np(&attributes);
  pthread_attr_destroy(&attributes);
}

}  // namespace

// The connections that have a thread. It also is the queue of those that wait for one.
class HttpServer::Connections final : public httplib::ThreadPool {
 public:
  explicit Connections(int share) : ThreadPool(kConnectionsAtOnce), share_(share) {}

  void enqueue(std::function<void()> work) override {
    makeRoom();  // as no time is idle when connections pour in
    ++waiting_;
    ThreadPool::enqueue([this, work = std::move(work)] {
      --waiting_;
      work();
    });
  }

  void on_idle() override { makeRoom(); }

  // Null when its address has its share.
  Connection* add(const httplib::Stream& stream) {
    std::string address;
    int port = 0;
    stream.get_remote_ip_and_port(address, port);
    const std::lock_guard lock(mutex_);
    if (std::ranges::count(open_, address, &Connection::address) >= share_) return nullptr;
    return &open_.emplace_back(stream.socket(), address);
  }

  void remove(const Connection* connection) {
    const std::lock_guard lock(mutex_);
    open_.remove_if([&](const Connection& one) { return &one == connection; });
  }

 private:
  // While others wait, whoever keeps a thread by being slow has to go.
  void makeRoom() {
    if (waiting_ == 0) return;
    const std::lock_guard lock(mutex_);
    for (const Connection& one : open_) {
      const bool isSlow = std::chrono::steady_clock::now() - one.start > kPatience;
      if (isSlow && one.waitsForClient) ::shutdown(one.socket, SHUT_RDWR);
    }
  }

  const int share_;
  std::atomic<int> waiting_ = 0;
  std::mutex mutex_;
  std::list<Connection> open_;
};

HttpServer::HttpServer(bool isBehindProxy) {
  giveThreadsLargeStacks();
  new_task_queue = [this, isBehindProxy] {
    return connections_ = new Connections(isBehindProxy ? kConnectionsAtOnce : kShareOfAddress);
  };
  set_idle_interval(std::chrono::milliseconds(200));
  set_payload_max_length(kLargestBody);
  // Else a reply can stall for 40 ms.
  set_tcp_nodelay(true);
  // The library's own options would let a second server share the port unnoticed.
  set_socket_options([](int socket) {
    const int on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  });
}

bool HttpServer::process_and_close_socket(int socket) {
  const auto answer = [this](httplib::Stream& whole) {
    Connection* const connection = connections_->add(whole);
    if (!connection) return false;
    BoundedStream stream(whole, *connection);
    bool closedByClient = false;
    const bool answered =
        process_request(stream, /*close_connection=*/true, closedByClient, askForPlainReply);
    connections_->remove(connection);
    return answered;
  };
  const bool answered =
      httplib::detail::process_client_socket(socket, read_timeout_sec_, read_timeout_usec_,
                                             write_timeout_sec_, write_timeout_usec_, answer);
  shutdown(socket, SHUT_RDWR);
  close(socket);
  return answered;
}

}  // namespace serve
