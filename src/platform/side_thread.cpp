/*
 * Runs the owner's jobs one after the other on a thread that is kept between them. Owner and
 * thread share job_, failure_ and ending_ under mutex_, and announce changes through changed_. A
 * job_ that is set means busy, so work() empties it after the job has run and its failure is
 * stored.
 */
#include "platform/side_thread.h"

#include <system_error>
#include <utility>

namespace platform {

SideThread::~SideThread() {
  if (!thread_.joinable()) return;
  {
    const std::lock_guard lock(mutex_);
    ending_ = true;
  }
  changed_.notify_all();
  thread_.join();
}

void SideThread::start(std::function<void()> job) {
  wait();
  if (!thread_.joinable()) {
    try {
      thread_ = std::thread([this] { work(); });
    } catch (const std::system_error&) {
      return job();
    }
  }
  {
    const std::lock_guard lock(mutex_);
    job_ = std::move(job);
  }
  changed_.notify_all();
}

void SideThread::wait() {
  std::unique_lock lock(mutex_);
  changed_.wait(lock, [this] { return !job_; });
  // The exchange clears the failure, so it is thrown once.
  if (failure_) std::rethrow_exception(std::exchange(failure_, nullptr));
}

void SideThread::work() {
  std::unique_lock lock(mutex_);
  for (;;) {
    changed_.wait(lock, [this] { return job_ || ending_; });
    // A job that is still waiting goes before ending_, so the destructor does not drop it.
    if (!job_) return;
    lock.unlock();
    std::exception_ptr failure;
    try {
      job_();
    } catch (...) {
      failure = std::current_exception();
    }
    lock.lock();
    failure_ = failure;
    job_ = nullptr;
    lock.unlock();  // or the owner would wake up and wait for it
    changed_.notify_all();
    lock.lock();
  }
}

}  // namespace platform
