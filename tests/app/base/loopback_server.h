/*
 * Answers web requests on the loopback address from a thread of its own, one client after the
 * other. The constructor binds and listens before it starts the thread, so url can be used at
 * once. The destructor ends the thread before it closes the socket.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>

// A web server on this machine that answers each request as the test says.
class LoopbackServer {
 public:
  // Gets the path that is asked for, answers the bytes to send back.
  explicit LoopbackServer(std::function<std::string(const std::string& path)> answer)
      : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    // The port stays zero, which lets the system choose a free one. It is read back with
    // getsockname below.
    address.sin_addr.s_addr = ::htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    ::bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
    ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ::ntohs(address.sin_port);
    ::listen(socket_, 8);
    thread_ = std::thread([this, answer = std::move(answer)] { serve(answer); });
  }
  // The shutdown makes the waiting accept fail, which ends the loop in serve. Closing comes after
  // the join, so the thread never uses a closed descriptor.
  ~LoopbackServer() {
    ::shutdown(socket_, SHUT_RDWR);
    thread_.join();
    ::close(socket_);
  }
  // The thread holds a pointer to this object, so it must not be copied.
  LoopbackServer(const LoopbackServer&) = delete;
  LoopbackServer& operator=(const LoopbackServer&) = delete;

  std::string url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(port_) + path;
  }

 private:
  void serve(const std::function<std::string(const std::string&)>& answer) const {
    for (int client; (client = ::accept(socket_, nullptr, nullptr)) >= 0; ::close(client)) {
      std::string request(4096, '\0');
      const ssize_t size = ::recv(client, request.data(), request.size(), 0);
      request.resize(size > 0 ? static_cast<std::size_t>(size) : 0);
      // The path stands between the first two spaces: "GET /a HTTP/1.1" gives /a. An empty request
      // gives an empty path.
      const std::size_t start = request.find(' ') + 1;
      // The reply is sent with MSG_NOSIGNAL, because a client that has already hung up would
      // otherwise end the process with SIGPIPE.
      const std::string reply = answer(request.substr(start, request.find(' ', start) - start));
      (void)!::send(client, reply.data(), reply.size(), MSG_NOSIGNAL);
    }
  }

  int socket_;
  int port_;
  std::thread thread_;
};
