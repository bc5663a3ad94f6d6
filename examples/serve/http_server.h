#pragma once

#include <httplib.h>

namespace serve {

inline constexpr std::size_t kLargestBody = 256 * 1024;

// The library's server, with a bound on all that a stranger can make it read or write.
//
// A connection brings one request: the body of a refused one stays unread, and must not be taken
// for the next.
class HttpServer final : public httplib::Server {
 public:
  HttpServer();

 private:
  bool process_and_close_socket(int socket) override;
};

}  // namespace serve
