#pragma once

#include <cstddef>
#include <unordered_map>
#include <vector>

#include "app/engine_names.h"

namespace app {

class RyNode;

// Some of a document's nodes or links, each once, in the order in which they came. It remembers
// their records, so that it finds a chart object that was made anew, and passes over what has gone.
// Adding, removing and asking cost O(1).
class RyFilteredDCUserCollection {
 public:
  // An object without a record cannot be a member.
  void addDCUser(const GfDCUser& object);
  void removeDCUser(const GfDCUser& object);
  bool contains(const GfDCUser& object) const;
  void clear();

  // The chart objects of this class that the records have now.
  template <class T = GfDCUser>
  std::vector<T*> items() const {
    std::vector<T*> all;
    for (GfDCUser* const object : objects()) {
      if (auto* const item = dynamic_cast<T*>(object)) all.push_back(item);
    }
    return all;
  }

 private:
  std::vector<GfDCUser*> objects() const;
  void closeGaps();

  std::vector<Watched<RyNode>> records_;  // with gaps where some have left
  std::unordered_map<const RyNode*, std::size_t> places_;
};

}  // namespace app
