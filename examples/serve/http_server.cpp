#include "http_server.h"

#include <pthread.h>

namespace serve {
namespace {

constexpr int kConnectionsAtOnce = 64;
constexpr std::size_t kLargestHead = 64 * 1024;

// The library keeps lines of any length, and any number of headers.
class BoundedStream final : public httplib::Stream {
 public:
  explicit BoundedStream(Stream& whole) : whole_(whole) {}

  ssize_t read(char* bytes, std::size_t count) override {
    const ssize_t got = left_ > 0 ? whole_.read(bytes, std::min(count, left_)) : -1;
    if (got > 0) left_ -= got;
    return got;
  }

  ssize_t write(const char* bytes, std::size_t count) override {
    return whole_.write(bytes, count);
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

HttpServer::HttpServer() {
  giveThreadsLargeStacks();
  new_task_queue = [] { return new httplib::ThreadPool(kConnectionsAtOnce); };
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
    BoundedStream stream(whole);
    bool closedByClient = false;
    return process_request(stream, /*close_connection=*/true, closedByClient, askForPlainReply);
  };
  const bool answered =
      httplib::detail::process_client_socket(socket, read_timeout_sec_, read_timeout_usec_,
                                             write_timeout_sec_, write_timeout_usec_, answer);
  shutdown(socket, SHUT_RDWR);
  close(socket);
  return answered;
}

}  // namespace serve
