#pragma once

#include <algorithm>
#include <cstddef>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace purnel {

/// Remembers the few results that were asked for most recently, for any number of threads.
///
/// No lock is held while a value is made. Two threads that miss the same key both make it, and both get the
/// one that was stored first. Values are handed out as copies, so large ones are shared pointers.
template <class Key, class Value>
class RecentCache {
 public:
  explicit RecentCache(std::size_t capacity) : capacity_(capacity) {}

  template <class Make>
  Value get(const Key& key, Make&& make) {
    std::unique_lock lock(mutex_);
    if (std::optional<Value> known = use(key)) return *known;
    lock.unlock();
    Value made = std::forward<Make>(make)();
    lock.lock();
    if (std::optional<Value> known = use(key)) return *known;
    if (entries_.size() >= capacity_) entries_.erase(entries_.begin());
    entries_.emplace_back(key, made);
    return made;
  }

 private:
  using Entry = std::pair<Key, Value>;

  std::optional<Value> use(const Key& key) {
    auto found = std::ranges::find(entries_, key, &Entry::first);
    if (found == entries_.end()) return std::nullopt;
    std::rotate(found, found + 1, entries_.end());
    return entries_.back().second;
  }

  std::size_t capacity_;
  std::mutex mutex_;
  std::vector<Entry> entries_;  // the most recently used last
};

}  // namespace purnel
