#pragma once

#include <map>
#include <mutex>
#include <utility>

namespace purnel {

/// Remembers answers for the rest of a run. Its lock is never held while one is worked out: two threads may
/// both do that, and both get the answer that came first. Nothing is forgotten: large answers belong in a
/// `RecentCache`.
template <class Key, class Value>
class Memo {
 public:
  template <class WorkOut>
  Value get(const Key& key, const WorkOut& work_out) {
    {
      std::lock_guard lock(mutex_);
      if (auto found = answers_.find(key); found != answers_.end()) return found->second;
    }
    Value value = work_out();
    std::lock_guard lock(mutex_);
    return answers_.try_emplace(key, std::move(value)).first->second;
  }

 private:
  std::mutex mutex_;
  std::map<Key, Value> answers_;
};

}  // namespace purnel
