#pragma once

#include <condition_variable>
#include <exception>
#include <functional>
#include <mutex>
#include <thread>

namespace platform {

// Does one job at a time while its owner goes on. The thread begins with the first job and ends
// with this object. Where the system has none to give, the owner's own does the jobs.
class SideThread {
 public:
  SideThread() = default;
  ~SideThread();  // after the job at hand
  SideThread(const SideThread&) = delete;
  SideThread& operator=(const SideThread&) = delete;

  // Both wait for the job at hand first, and throw what it has thrown.
  void start(std::function<void()> job);
  void wait();

 private:
  void work();

  std::mutex mutex_;
  std::condition_variable changed_;
  std::function<void()> job_;  // none while the thread is idle
  std::exception_ptr failure_;
  bool ending_ = false;
  std::thread thread_;
};

}  // namespace platform
