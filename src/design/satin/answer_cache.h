#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <utility>

namespace purnel {

/// Remembers costly answers by a fingerprint of their question, for any number of threads.
///
/// It holds two generations: when the young one is full the old one is forgotten, but for what has been asked
/// for meanwhile. The lock is never held while an answer is worked out, so two threads may work out the same.
template <class Answer>
class AnswerCache {
 public:
  explicit AnswerCache(std::size_t generation_size) : generation_size_(generation_size) {}

  template <class WorkOut>
  std::shared_ptr<const Answer> get(std::uint64_t key, WorkOut&& work_out) {
    if (std::shared_ptr<const Answer> known = find(key)) return known;
    auto answer = std::make_shared<const Answer>(work_out());
    std::lock_guard lock(lock_);
    if (young_.size() >= generation_size_) old_ = std::exchange(young_, {});
    young_[key] = answer;
    return answer;
  }

 private:
  std::shared_ptr<const Answer> find(std::uint64_t key) {
    std::lock_guard lock(lock_);
    young_.insert(old_.extract(key));
    auto entry = young_.find(key);
    return entry == young_.end() ? nullptr : entry->second;
  }

  std::size_t generation_size_;
  std::mutex lock_;
  std::unordered_map<std::uint64_t, std::shared_ptr<const Answer>> young_, old_;
};

}  // namespace purnel
