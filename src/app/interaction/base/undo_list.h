#pragma once

#include <functional>
#include <list>
#include <unordered_map>
#include <vector>

namespace app {

// How to take back what a drag has written. Before a step first writes to a record or an element,
// it notes how to restore the old values. A note holds its objects as Watched.
class UndoList {
 public:
  using Undo = std::function<void()>;

  // The subject is only compared: it tells which notes belong together.
  void note(Undo undo, const void* subject = nullptr);
  bool hasNoteOf(const void* subject) const { return notesOf_.contains(subject); }
  bool isEmpty() const { return notes_.empty(); }

  // From the latest note to the first; each runs once, and is gone then.
  void playBack();
  void playBack(const void* subject);  // costs only what its own notes cost
  void forget();                       // the changes stay

 private:
  struct Note {
    Undo undo;
    const void* subject;
  };
  using Notes = std::list<Note>;

  void undoLatestOf(const void* subject);

  Notes notes_;
  std::unordered_map<const void*, std::vector<Notes::iterator>> notesOf_;
};

}  // namespace app
