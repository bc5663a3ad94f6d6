#pragma once

#include <httplib.h>
#include <poll.h>

#include <chrono>
#include <list>

namespace serve {

// So that nobody fills cells with books. A request has the former text of its cell, too.
inline constexpr std::size_t kLargestBody = 32 * 1024;

// A socket that brings one request after the other. What came behind one is kept for the next.
class Connection final : public httplib::Stream {
 public:
  using Clock = std::chrono::steady_clock;

  explicit Connection(int socket);
  ~Connection() override;  // closes it

  void beginRequest();
  // For one whose body nobody reads: that must not be taken for the next request. A refusal does it
  // by itself.
  void closeAfterRequest() { closes_ = true; }
  bool closes() const { return closes_; }
  // Takes what the client has sent, without waiting. False when there won't be any more.
  bool collect();
  // Whether its answer need not wait for the client: the next request is there to its end, or to
  // where it will be refused.
  bool hasWholeRequest() const;

  const std::string& address() const { return address_; }
  Clock::time_point lastUse() const { return lastUse_; }
  bool waitsForClient() const { return waitsForClient_; }
  void hangUp() { shutdown(socket_, SHUT_RDWR); }  // from any thread

  bool is_readable() const override { return isReady(POLLIN); }
  bool is_writable() const override { return isReady(POLLOUT); }
  ssize_t read(char* bytes, std::size_t count) override;
  ssize_t write(const char* bytes, std::size_t count) override;
  void get_remote_ip_and_port(std::string& address, int& port) const override;
  void get_local_ip_and_port(std::string& address, int& port) const override;
  int socket() const override { return socket_; }

 private:
  bool isReady(short event) const;

  const int socket_;
  std::string address_;
  std::string received_;
  std::size_t read_ = 0;
  std::size_t left_ = 0;  // of the bytes that the request may have
  char lastByte_ = 0;
  bool replies_ = false;
  bool closes_ = false;
  std::atomic<Clock::time_point> lastUse_ = Clock::now();
  mutable std::atomic<bool> waitsForClient_ = false;
};

// The threads of a server, and its connections. One has a thread from the last byte of a request
// until the reply is written. Each address gets a share of all.
class Connections final : public httplib::ThreadPool {
 public:
  static constexpr int kThreads = 64;
  static constexpr int kMostIdle = 512;
  static constexpr std::chrono::seconds kLongestIdle{60};

  // `answer` reads a request and writes the reply; false when the connection is of no more use.
  Connections(int share, std::function<bool(Connection&)> answer);
  ~Connections() override;

  void keep(std::shared_ptr<Connection> connection);  // until it brings a request

  void enqueue(std::function<void()> work) override;
  void on_idle() override { makeRoom(); }
  void shutdown() override;

 private:
  void watch();
  void wakeWatcher() const;
  void answerNext(const std::shared_ptr<Connection>& connection);
  void makeRoom();

  const int share_;
  const std::function<bool(Connection&)> answer_;
  std::atomic<int> waiting_ = 0;
  std::mutex mutex_;
  std::list<std::shared_ptr<Connection>> busy_;
  std::list<std::shared_ptr<Connection>> idle_;  // the longest one first
  bool hasEnded_ = false;
  const int wakeUp_;
  std::thread watcher_;
};

}  // namespace serve
