#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <string>
#include <unordered_map>

#include "canvas/drawing_attributes.h"
#include "canvas/geometry.h"

namespace canvas {

class KlFont;

// What painters find the pen, brush or font by that they made for some attributes.

struct KlCachablePenAttr {
  KlLineAttributes line;

  bool operator==(const KlCachablePenAttr&) const = default;
  std::size_t hash() const;
};

struct KlCachableBrushAttr {
  KlFillAttributes fill;

  bool operator==(const KlCachableBrushAttr& other) const;  // of the colours that the pattern uses
  std::size_t hash() const;
};

struct KlCachableFontAttr {
  std::int32_t color = 0;
  double heightDv = 0;
  std::u16string faceName;
  std::int32_t style = 0;

  // Refills one object before each look-up, so that it keeps its memory.
  void assign(const KlFont& font);
  bool operator==(const KlCachableFontAttr&) const = default;
  std::size_t hash() const;
};

// The tools that were made in a drawing pass. At most `capacity`: a new one takes the place of the
// oldest.
template <class Key, class Tool, std::size_t capacity>
class ToolCache {
 public:
  // What make() made for this key, now or earlier. Valid until the next call.
  template <class Make>
  const Tool& get(const Key& key, Make make) {
    if (const auto found = tools_.find(key); found != tools_.end()) return found->second;
    if (tools_.size() == capacity) {
      tools_.erase(tools_.find(*order_.front()));
      order_.pop_front();
    }
    const auto added = tools_.emplace(key, make()).first;
    order_.push_back(&added->first);
    return added->second;
  }

  void clear() {
    tools_.clear();
    order_.clear();
  }

 private:
  struct Hash {
    std::size_t operator()(const Key& key) const { return key.hash(); }
  };
  std::unordered_map<Key, Tool, Hash> tools_;
  std::deque<const Key*> order_;  // from the oldest on
};

}  // namespace canvas
