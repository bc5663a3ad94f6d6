#pragma once

#include "connections.h"

namespace serve {

// The library's server, with a bound on all that a stranger can make it read or write, and on how
// long he can keep others waiting. Its connections stay open, and cost no thread while they do; one
// whose request was refused is closed, as its body may be unread.
class HttpServer final : public httplib::Server {
 public:
  // Behind a proxy all connections have its address. Otherwise each address gets a share of them.
  explicit HttpServer(bool isBehindProxy);

 private:
  bool process_and_close_socket(int socket) override;
  bool answer(Connection& connection);

  Connections* connections_ = nullptr;  // the library's, while it listens
};

}  // namespace serve
