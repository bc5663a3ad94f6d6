/*
 * Keeps undo steps in order of noting, and also by subject, so that all or one subject's can be
 * reverted, latest first.
 */
#include "app/interaction/base/undo_list.h"

namespace app {

void UndoList::note(Undo undo, const void* subject) {
  notesOf_[subject].push_back(notes_.insert(notes_.end(), {std::move(undo), subject}));
}

void UndoList::undoLatestOf(const void* subject) {
  std::vector<Notes::iterator>& own = notesOf_.at(subject);
  // Taken out of both containers before it runs, so a step that throws is not run again.
  const Undo undo = std::move(own.back()->undo);
  notes_.erase(own.back());
  own.pop_back();
  if (own.empty()) notesOf_.erase(subject);
  undo();
}

void UndoList::playBack() {
  while (!notes_.empty()) undoLatestOf(notes_.back().subject);
}

void UndoList::playBack(const void* subject) {
  while (hasNoteOf(subject)) undoLatestOf(subject);
}

void UndoList::forget() {
  notes_.clear();
  notesOf_.clear();
}

}  // namespace app
