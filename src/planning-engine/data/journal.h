#pragma once

#include <cstddef>
#include <type_traits>
#include <vector>

namespace planning {

// What cells held before they were written, so that all of them can have that again.
class Journal {
 public:
  using Mark = std::size_t;

  void open() { isOpen_ = true; }
  bool isOpen() const { return isOpen_; }
  // All that was written is final.
  void close();

  // Of cells that are about to be written. Does nothing while the journal is closed.
  template <class Cell>
  void note(Cell* cells, std::size_t count = 1) {
    static_assert(std::is_trivially_copyable_v<Cell>);
    if (isOpen_) add(cells, count * sizeof(Cell));
  }

  Mark mark() const { return entries_.size(); }
  void rewindTo(Mark mark);

 private:
  struct Entry {
    void* cells;
    std::size_t size;
  };
  void add(void* cells, std::size_t size);

  bool isOpen_ = false;
  std::vector<Entry> entries_;
  std::vector<std::byte> bytes_;  // that the cells held, one entry after the other
};

}  // namespace planning
