/*
 * Each mark has a queue, and an entry keeps its place there, counted from 1, with 0 for no mark.
 * Losing a mark leaves a null, so the places of the others stay right. The list is emptied when
 * nobody waits any more.
 */
#include "app/grouping/tree/marks.h"

#include <utility>

#include "app/grouping/tree/entry_list.h"

namespace app {
namespace {

std::size_t kindOf(Mark mark) { return static_cast<std::size_t>(mark); }

}  // namespace

void Marks::set(GroupEntry& entry, Mark mark) {
  if (has(entry, mark)) return;
  Queue& queue = queues_[kindOf(mark)];
  queue.entries.push_back(&entry);
  ++queue.waiting;
  entry.marks[kindOf(mark)] = static_cast<uint32_t>(queue.entries.size());
}

bool Marks::has(const GroupEntry& entry, Mark mark) { return entry.marks[kindOf(mark)] != 0; }

void Marks::clear(GroupEntry& entry, Mark mark) {
  const uint32_t place = std::exchange(entry.marks[kindOf(mark)], 0);
  if (place == 0) return;
  Queue& queue = queues_[kindOf(mark)];
  queue.entries[place - 1] = nullptr;
  if (--queue.waiting > 0) return;
  queue.entries.clear();
  queue.next = 0;
}

void Marks::forget(GroupEntry& entry) {
  for (std::size_t kind = 0; kind < kKinds; ++kind) clear(entry, static_cast<Mark>(kind));
}

GroupEntry* Marks::take(Mark mark) {
  Queue& queue = queues_[kindOf(mark)];
  // Somebody is waiting, so the search below meets an entry before the list ends.
  if (queue.waiting == 0) return nullptr;
  while (!queue.entries[queue.next]) ++queue.next;
  GroupEntry* const entry = queue.entries[queue.next];
  // May empty the list, which is why the entry is read from it first.
  clear(*entry, mark);
  return entry;
}

std::vector<GroupEntry*> Marks::takeAll(Mark mark) {
  std::vector<GroupEntry*> entries;
  entries.reserve(count(mark));
  while (GroupEntry* const entry = take(mark)) entries.push_back(entry);
  return entries;
}

void Marks::clearAll(Mark mark) {
  while (take(mark)) continue;
}

}  // namespace app
