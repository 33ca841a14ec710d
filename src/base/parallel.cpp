#include "base/parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>

namespace purnel {

namespace {

thread_local bool inside_job = false;
thread_local std::size_t limit_here = std::numeric_limits<std::size_t>::max();

/// What the threads of one call share.
class Call {
 public:
  Call(std::size_t count, const std::function<void(std::size_t)>& job) : count_(count), job_(job) {}

  void work() {
    inside_job = true;
    try {
      for (std::size_t i = next_++; i < count_; i = next_++) job_(i);
    } catch (...) {
      next_ = count_;
      std::lock_guard lock(fault_lock_);
      if (!fault_) fault_ = std::current_exception();
    }
    inside_job = false;
  }

  /// Only once every thread has ended.
  void throw_fault() const {
    if (fault_) std::rethrow_exception(fault_);
  }

 private:
  std::size_t count_;
  const std::function<void(std::size_t)>& job_;
  std::atomic<std::size_t> next_ = 0;
  std::mutex fault_lock_;
  std::exception_ptr fault_;
};

}  // namespace

std::size_t thread_count() {
  return std::min<std::size_t>(std::max(std::thread::hardware_concurrency(), 1U), limit_here);
}

ThreadLimit::ThreadLimit(std::size_t limit) : before_(limit_here) {
  limit_here = std::max<std::size_t>(limit, 1);
}

ThreadLimit::~ThreadLimit() {
  limit_here = before_;
}

void parallel_for(std::size_t count, const std::function<void(std::size_t)>& job, std::size_t most_threads) {
  std::size_t threads = std::min({inside_job ? 1 : thread_count(), count, most_threads});
  if (threads < 2) {
    for (std::size_t i = 0; i < count; ++i) job(i);
    return;
  }
  Call call(count, job);
  {
    std::vector<std::jthread> helpers;
    helpers.reserve(threads - 1);
    try {
      while (helpers.size() + 1 < threads) helpers.emplace_back([&call] { call.work(); });
    } catch (const std::system_error&) {
      // No more threads to be had: the ones there are do all the work.
    }
    call.work();
  }
  call.throw_fault();
}

}  // namespace purnel
