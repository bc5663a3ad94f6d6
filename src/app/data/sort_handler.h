#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "app/engine_names.h"

namespace app {

class RyDataTableHandler;

struct SortInfo {
  static constexpr char16_t kAscending = u'A';
  static constexpr char16_t kDescending = u'D';

  int field = -1;
  char16_t direction = kAscending;  // all but kDescending count as ascending
  int secondField = -1;             // kept for the caller

  bool operator==(const SortInfo&) const = default;
};

enum class TextOrder {
  collated,        // as the language of the process has it
  structureCodes,  // part by part, the shorter first: 1.9 before 1.10
};

// The fields by which nodes or records are sorted, the most significant first. A value that is
// missing comes first in ascending order.
class RySortHandler {
 public:
  RySortHandler() = default;
  explicit RySortHandler(TextView text) { addSortInfos(text); }

  // From a text like "12/D,20004", or like "Level:3/A in X:5/D,6".
  void addSortInfos(TextView text);
  void addSortInfo(SortInfo info) { infos_.push_back(info); }
  // As "12/D,20004/A".
  Text getSortInfos(bool withUnsetFields = false) const;

  const std::vector<SortInfo>& infos() const { return infos_; }
  // Outside of the list, no field and a blank.
  SortInfo getSortInfo(int index) const;
  // The list grows to have the index. A field below −1 and a direction other than the two are not
  // taken; with neither, the entry is reset and the answer is false.
  bool setSortInfo(int index, int field, char16_t direction);

  void setCodeDelimiter(char16_t delimiter) { codeDelimiter_ = delimiter; }

  // −1, 0 or 1. `tables` knows the types of the fields.
  int compare(const RyDataTableHandler& tables, const GfEntries& a, const GfEntries& b,
              TextOrder texts = TextOrder::collated) const;

  // Stable, and reads the values of each object once. `objectOf` leads from an item to a reference
  // to the node or record with its values; by default the items point to them.
  template <class T, class ObjectOf>
  void sort(const RyDataTableHandler& tables, std::vector<T>& items, TextOrder texts,
            const ObjectOf& objectOf) const {
    std::vector<const GfEntries*> objects;
    objects.reserve(items.size());
    for (const T& item : items) objects.push_back(&objectOf(item));
    std::vector<T> sorted;
    sorted.reserve(items.size());
    for (const std::size_t index : order(tables, objects, texts)) {
      sorted.push_back(std::move(items[index]));
    }
    items = std::move(sorted);
  }
  template <class T>
  void sort(const RyDataTableHandler& tables, std::vector<T*>& items,
            TextOrder texts = TextOrder::collated) const {
    sort(tables, items, texts, [](T* item) -> T& { return *item; });
  }

  // The indexes of the objects in sorted order.
  std::vector<std::size_t> order(const RyDataTableHandler& tables,
                                 std::span<const GfEntries* const> objects,
                                 TextOrder texts = TextOrder::collated) const;

  bool operator==(const RySortHandler&) const = default;

 private:
  std::vector<SortInfo> infos_;
  char16_t codeDelimiter_ = u'.';
};

// −1, 0 or 1, in the order of TextOrder::structureCodes. "1.2." is "1.2".
int compareStructureCodes(TextView a, TextView b, char16_t delimiter);

}  // namespace app
