#include "base/parallel.h"

#include <sched.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>

#include "base/budget.h"
#include "base/huge_pages.h"

namespace purnel {

namespace {

thread_local bool inside_job = false;
thread_local std::size_t limit_here = std::numeric_limits<std::size_t>::max();

/// Those that the process is allowed, which may be fewer than the computer has.
std::size_t processor_count() {
  static const std::size_t count = [] {
    cpu_set_t allowed;
    if (::sched_getaffinity(0, sizeof allowed, &allowed) == 0)
      return static_cast<unsigned>(CPU_COUNT(&allowed));
    return std::max(std::thread::hardware_concurrency(), 1U);
  }();
  return count;
}

/// What the threads of one call share.
class Call {
 public:
  Call(std::size_t count, const std::function<void(std::size_t)>& job) : count_(count), job_(job) {}

  void work() {
    inside_job = true;
    Budget* own_budget = Budget::adopt(budget_);
    std::size_t item = next_++;
    try {
      for (; item < count_; item = next_++) job_(item);
    } catch (...) {
      next_ = count_;
      std::lock_guard lock(fault_lock_);
      if (!fault_ || item < failed_item_) {
        fault_ = std::current_exception();
        failed_item_ = item;
      }
    }
    Budget::adopt(own_budget);
    inside_job = false;
  }

  /// Only once every thread has ended its work.
  void throw_fault() const {
    if (fault_) std::rethrow_exception(fault_);
  }

  std::size_t helpers = 0;  // at work on it; only the crew counts them

 private:
  std::size_t count_;
  const std::function<void(std::size_t)>& job_;
  Budget* budget_ = Budget::current();
  std::atomic<std::size_t> next_ = 0;
  std::mutex fault_lock_;
  std::exception_ptr fault_;
  std::size_t failed_item_ = 0;
};

/// The threads that help with parallel calls. They wait between calls, because to start one can take
/// longer than the work it is for.
class Crew {
 public:
  /// Never destroyed: its threads still wait when the process ends.
  static Crew& of_process() {
    static Crew& crew = *new Crew;
    return crew;
  }

  /// Works on the call together with up to `helpers` threads and returns when nobody does any more.
  void work_on(Call& call, std::size_t helpers) {
    {
      std::lock_guard lock(lock_);
      places_.insert(places_.end(), helpers, &call);
    }
    work_waits_.notify_all();
    grow();
    call.work();

    std::unique_lock lock(lock_);
    std::erase(places_, &call);  // whoever hasn't come by now isn't needed
    helper_done_.wait(lock, [&call] { return call.helpers == 0; });
  }

 private:
  /// Starts a thread when there is work for it. It starts the next one, so nobody waits for them all.
  void grow() {
    {
      std::lock_guard lock(lock_);
      if (places_.size() <= idle_ || threads_ + 1 >= processor_count()) return;
      ++threads_;
      ++idle_;
    }
    try {
      std::thread([this] { help(); }).detach();
    } catch (const std::exception&) {
      // No more threads to be had, or no memory for one: the ones there are do all the work.
      std::lock_guard lock(lock_);
      --threads_;
      --idle_;
    }
  }

  [[noreturn]] void help() {
    grow();
    prefer_huge_pages();
    std::unique_lock lock(lock_);
    while (true) {
      work_waits_.wait(lock, [this] { return !places_.empty(); });
      Call& call = *places_.back();
      places_.pop_back();
      ++call.helpers;
      --idle_;
      lock.unlock();
      call.work();
      lock.lock();
      ++idle_;
      if (--call.helpers == 0) helper_done_.notify_all();
    }
  }

  std::mutex lock_;
  std::condition_variable work_waits_;
  std::condition_variable helper_done_;
  std::vector<Call*> places_;  // one for each helper that a call can still use
  std::size_t threads_ = 0;
  std::size_t idle_ = 0;
};

}  // namespace

std::size_t thread_count() {
  return std::min(processor_count(), limit_here);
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
  Crew::of_process().work_on(call, threads - 1);
  call.throw_fault();
}

}  // namespace purnel
