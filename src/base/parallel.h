#pragma once

#include <cstddef>
#include <functional>
#include <limits>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

namespace purnel {

/// How many threads a parallel call may use here: the processors that this process may run on, or
/// fewer inside a `ThreadLimit`.
std::size_t thread_count();

/// While it lives, parallel calls of this thread use at most `limit` threads. Results never depend on it.
class ThreadLimit {
 public:
  explicit ThreadLimit(std::size_t limit);
  ~ThreadLimit();
  ThreadLimit(const ThreadLimit&) = delete;
  ThreadLimit& operator=(const ThreadLimit&) = delete;

 private:
  std::size_t before_;
};

/// Runs `job(i)` once for every i below `count`, on as many threads as there are processors, but no
/// more than `most_threads`. Returns when all are done.
///
/// Items are handed out in rising order. Anything thrown stops the handing out. Once every running job has
/// ended, the fault of the earliest item is thrown again here: the one that a single thread would have met.
/// A call from inside a job runs in place: the outer call already keeps every processor busy.
void parallel_for(std::size_t count, const std::function<void(std::size_t)>& job,
                  std::size_t most_threads = std::numeric_limits<std::size_t>::max());

/// `job(i)` for every i below `count`, in the order of i whatever the threads did.
template <class Job>
auto parallel_map(std::size_t count, Job&& job,
                  std::size_t most_threads = std::numeric_limits<std::size_t>::max()) {
  using Result = std::invoke_result_t<Job&, std::size_t>;
  std::vector<std::optional<Result>> slots(count);
  parallel_for(
      count, [&](std::size_t i) { slots[i].emplace(job(i)); }, most_threads);
  std::vector<Result> results;
  results.reserve(count);
  for (std::optional<Result>& slot : slots) results.push_back(std::move(*slot));
  return results;
}

}  // namespace purnel
