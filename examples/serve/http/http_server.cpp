#include "http_server.h"

#include <pthread.h>

namespace serve {
namespace {

constexpr int kShareOfAddress = 16;

// One request may name thousands of ranges, each of which is the whole picture. And the library's
// way to compress for "br" takes longer than drawing the chart; gzip makes a third less of it in a
// millisecond.
void simplifyReply(httplib::Request& request) {
  const std::string encodings = request.get_header_value("Accept-Encoding");
  request.ranges.clear();
  request.headers.erase("Accept-Encoding");
  if (encodings.find("gzip") != std::string::npos) request.set_header("Accept-Encoding", "gzip");
}

// A proxy can send the requests of many clients through one connection. Where it and this server
// don't agree on the end of one, its sender could write the start of somebody else's.
bool endsPlainly(const httplib::Request& request) {
  for (const auto& [name, value] : request.headers) {
    if (name.find_first_of(" \t") != std::string::npos) return false;  // may mean a length
  }
  const std::size_t lengths = request.get_header_value_count("Content-Length");
  if (request.has_header("Transfer-Encoding") || lengths > 1) return false;
  if (request.method != "POST") return lengths == 0;  // else nobody reads the body
  const std::string length = request.get_header_value("Content-Length");
  return !length.empty() && length.find_first_not_of("0123456789") == std::string::npos;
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

HttpServer::HttpServer(bool isBehindProxy) {
  giveThreadsLargeStacks();
  new_task_queue = [this, isBehindProxy] {
    return connections_ =
               new Connections(isBehindProxy ? Connections::kMostIdle : kShareOfAddress,
                               [this](Connection& connection) { return answer(connection); });
  };
  set_idle_interval(std::chrono::milliseconds(200));
  set_payload_max_length(kLargestBody);
  set_keep_alive_timeout(Connections::kLongestIdle.count());  // as the replies tell
  set_keep_alive_max_count(1000);
  set_post_routing_handler([](const httplib::Request&, httplib::Response& response) {
    if (response.status >= 400) response.set_header("Connection", "close");
  });
  // Else a reply can stall for 40 ms.
  set_tcp_nodelay(true);
  // The library's own options would let a second server share the port unnoticed.
  set_socket_options([](int socket) {
    const int on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  });
}

bool HttpServer::process_and_close_socket(int socket) {
  connections_->keep(std::make_shared<Connection>(socket));
  return true;
}

bool HttpServer::answer(Connection& connection) {
  bool closedByClient = false;
  const auto prepare = [&](httplib::Request& request) {
    simplifyReply(request);
    if (!endsPlainly(request)) connection.closeAfterRequest();
  };
  const bool answered =
      process_request(connection, /*close_connection=*/false, closedByClient, prepare);
  return answered && !closedByClient;
}

}  // namespace serve
