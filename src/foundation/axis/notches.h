#pragma once

#include <list>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "foundation/core/object.h"
#include "foundation/core/time_unit.h"

namespace foundation {

// A time that editing snaps or jumps to, and the object that has something there; it isn't held.
struct Notch {
  Seconds time;
  const KlObject* object;
};

// Knows the notches of a chart, in the order of time. They come from sources, such as bars and date
// lines. Before a notch is looked for, those are asked that are new or may have changed: of very
// many mostly a few.
class KlTimeNotchHandler : public KlObject {
  KL_CLASS(121, 121, 120)

 public:
  explicit KlTimeNotchHandler(KlObject* owner) : owner_(owner) {}
  KlObject* getOwner() const { return owner_; }  // the chart, for the sources to know

  // False when nothing changes.
  bool addSource(KlObject* source);
  bool removeSource(KlObject* source);
  bool removeAllSources();
  void sourceMayHaveChanged(const KlObject& object);  // any may say so, be it a source or not
  void allMayHaveChanged() { haveAllChanged_ = true; }
  // A caller's walk; null at its end.
  KlObject* getFirstSource() { return walked_ = sources_.begin(), getNextSource(); }
  KlObject* getNextSource() {
    return walked_ != sources_.end() ? (walked_++)->object.get() : nullptr;
  }

  // What a source calls in KlObject::collectTimeMarks.
  void addNotch(Seconds time, const KlObject* object);

  // The nearest notch strictly before or after a time; with `wrap` the last one is followed by the
  // first. Null without one, and for time 0. Valid until a source is added or removed.
  const Notch* findNotchBefore(Seconds time, bool wrap = false);
  const Notch* findNotchAfter(Seconds time, bool wrap = false);

  enum class Direction { after = 3, before = 4 };
  // Never a notch at the time itself.
  const Notch* findNotch(Direction direction, Seconds time, bool wrap = false);
  // Up to so many seconds away; with `otherSideToo` on the other side when this one has none.
  const Notch* findNotchWithin(Direction direction, Seconds time, Seconds distance,
                               bool otherSideToo);

 private:
  struct IsEarlier {
    bool operator()(const Notch& a, const Notch& b) const { return a.time < b.time; }
    using is_transparent = void;
    bool operator()(const Notch& a, Seconds b) const { return a.time < b; }
    bool operator()(Seconds a, const Notch& b) const { return a < b.time; }
  };
  using Notches = std::multiset<Notch, IsEarlier>;
  struct Source {
    Ref<KlObject> object;
    std::vector<Notches::iterator> notches = {};
  };
  using Sources = std::list<Source>;
  struct NewNotch {
    Notch notch;
    Source* source;
  };

  void update();
  void ask(Source& source);
  void forgetNotches(Source& source);

  KlObject* owner_;  // not held
  Sources sources_;
  std::unordered_map<const KlObject*, Sources::iterator> places_;  // of these
  Notches notches_;
  std::unordered_set<const KlObject*> changed_;  // the sources that have to be asked
  bool haveAllChanged_ = false;
  std::vector<NewNotch> told_;  // by the sources that are being asked
  Source* asked_ = nullptr;
  Sources::iterator walked_ = sources_.end();
};

}  // namespace foundation
