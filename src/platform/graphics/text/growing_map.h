#pragma once

#include <atomic>
#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace platform {

// A map that many threads read without a lock. A value is made when it is first asked for, stays
// where it is and never changes.
template <class Key, class Value, class Hash = std::hash<Key>>
class GrowingMap {
 public:
  GrowingMap() { grow(); }
  GrowingMap(const GrowingMap&) = delete;
  GrowingMap& operator=(const GrowingMap&) = delete;

  // `make` gives the value when the key is new. It runs under the map's lock, and so must not ask
  // this map for anything; what it throws reaches the caller, and the key stays new. `key` may be a
  // view of what the map keeps.
  template <class View, class Make>
  const Value& get(const View& key, Make make) {
    const Value* const value = find(key);
    return value != nullptr ? *value : add(hashOf(key), key, make);
  }

  // Null when the key is new.
  template <class View>
  const Value* find(const View& key) const {
    const Entry* entry = find(*table_.load(std::memory_order_acquire), hashOf(key), key);
    return entry != nullptr ? &entry->value : nullptr;
  }

  std::size_t size() const {
    const std::lock_guard lock(mutex_);
    return entries_.size();
  }

 private:
  struct Entry {
    template <class View, class Make>
    Entry(std::size_t hash, const View& key, Make& make) : hash(hash), key(key), value(make()) {}
    const std::size_t hash;
    const Key key;
    const Value value;
  };
  // Open addressing; at least half of the slots are free.
  struct Table {
    explicit Table(int bits) : shift(64 - bits), slots(std::size_t{1} << bits) {}
    const int shift;
    std::vector<std::atomic<const Entry*>> slots;
  };

  template <class View>
  static std::size_t hashOf(const View& key) {
    return Hash()(key) * 0x9E3779B97F4A7C15;
  }

  static std::atomic<const Entry*>& firstFree(Table& table, std::size_t hash) {
    std::size_t slot = hash >> table.shift;
    while (table.slots[slot].load(std::memory_order_relaxed) != nullptr) {
      slot = (slot + 1) & (table.slots.size() - 1);
    }
    return table.slots[slot];
  }

  template <class View>
  static const Entry* find(const Table& table, std::size_t hash, const View& key) {
    for (std::size_t slot = hash >> table.shift;; slot = (slot + 1) & (table.slots.size() - 1)) {
      const Entry* entry = table.slots[slot].load(std::memory_order_acquire);
      if (entry == nullptr || entry->key == key) return entry;
    }
  }

  template <class View, class Make>
  const Value& add(std::size_t hash, const View& key, Make& make) {
    const std::lock_guard lock(mutex_);
    if (const Entry* entry = find(*tables_.back(), hash, key)) return entry->value;
    const Entry& entry = entries_.emplace_back(hash, key, make);
    if (entries_.size() * 2 > tables_.back()->slots.size()) {
      grow();
    } else {
      firstFree(*tables_.back(), hash).store(&entry, std::memory_order_release);
    }
    return entry.value;
  }

  void grow() {
    auto table = std::make_unique<Table>(static_cast<int>(tables_.size()) + 4);
    for (const Entry& entry : entries_) {
      firstFree(*table, entry.hash).store(&entry, std::memory_order_relaxed);
    }
    table_.store(table.get(), std::memory_order_release);
    tables_.push_back(std::move(table));
  }

  std::atomic<const Table*> table_;
  mutable std::mutex mutex_;
  std::deque<Entry> entries_;
  std::vector<std::unique_ptr<Table>> tables_;  // the older ones may still be read
};

}  // namespace platform
