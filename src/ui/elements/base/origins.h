#pragma once

#include <unordered_map>

#include "app/base/watched.h"
#include "app/elements/handler.h"

namespace ui {

// Which element of the chart a working copy stands for, through all further copies and renames, and
// how that was when it was copied.
//
// The program may change the chart while a dialog is open. So what a dialog brings back is never
// its copies as they are: first `follow` takes what the program has changed into them. Where both
// have changed the same value, the user's counts.
class Origins {
 public:
  // `copies` and `formers` have just been made of the chart's list, and all three go on alike.
  void noteLists(app::RyHandler& originals, app::RyHandler& copies, app::RyHandler& formers);
  // The same for one element, with all that it owns.
  void noteElement(app::RyAttribute& original, app::RyAttribute& copy, app::RyAttribute& former);
  // A copy of an element of the chart, or of such a copy.
  void noteCopy(app::RyAttribute& copy, app::RyAttribute& from);
  void noteNew(app::RyAttribute& element);  // it stands for none
  // In place of the elements that the first list has, which are copies too.
  void copyElements(app::RyHandler& to, const app::RyHandler& from);

  app::RyAttribute* find(const app::RyAttribute& copy) const;  // null: it is new, or that has gone
  app::RyAttribute* findFormer(const app::RyAttribute& copy) const;  // null: it is new

  // The program has removed its original, and the user hasn't changed it: it won't be committed.
  bool leavesWithOriginal(const app::RyAttribute& copy) const;

  // Elements that the program has added join the copies, and those that it has removed leave them
  // unless the user has changed them. `used` are those that come back although he has removed them.
  void follow(const app::RyHandler& originals, app::RyHandler& copies,
              const app::RyHandler& formers, const std::vector<const app::RyAttribute*>& used = {});
  void follow(app::RyAttribute& copy);

 private:
  struct Entry {
    app::Watched<app::RyAttribute> copy;
    app::Watched<app::RyAttribute> original;
    app::Watched<app::RyAttribute> former;
  };

  const Entry* entryOf(const app::RyAttribute& copy) const;
  void followParts(app::RyAttribute& copy, const app::RyAttribute& former,
                   const app::RyAttribute& original);

  std::unordered_map<const app::RyAttribute*, Entry> entries_;  // originals stand for themselves
};

}  // namespace ui
