#pragma once

#include <httplib.h>

namespace serve {

inline constexpr std::size_t kLargestBody = 256 * 1024;

// The library's server, with a bound on all that a stranger can make it read or write, and on how
// long he can keep others waiting.
//
// A connection brings one request: the body of a refused one stays unread, and must not be taken
// for the next.
class HttpServer final : public httplib::Server {
 public:
  // Behind a proxy all connections have its address. Otherwise each address gets a share of them.
  explicit HttpServer(bool isBehindProxy);

 private:
  class Connections;

  bool process_and_close_socket(int socket) override;

  Connections* connections_ = nullptr;  // the library's, while it listens
};

}  // namespace serve
