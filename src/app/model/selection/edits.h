#pragma once

#include <memory>
#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLink;
class RyLogicNode;
class RyMultiProject;

// One node or link whose record is being edited, or has been.
template <class Object>
struct RyDC {
  enum class State { waiting, applied, refused };

  Watched<Object> object;
  std::shared_ptr<GfDCUser> before;  // copies of its records as they were; null for a new one
  State state = State::waiting;
  bool filteredOut = false;  // the chart's filter rejects it since
};

// The objects of one edit. An editor opens on the first.
template <class Object>
class RyDCList {
 public:
  using Entry = RyDC<Object>;

  void add(Object& object, std::shared_ptr<GfDCUser> before = nullptr) {
    entries_.push_back({.object = &object, .before = std::move(before)});
  }
  std::size_t size() const { return entries_.size(); }
  bool isEmpty() const { return entries_.empty(); }
  Entry& operator[](std::size_t index) { return entries_[index]; }
  auto begin() { return entries_.begin(); }
  auto end() { return entries_.end(); }

 private:
  std::vector<Entry> entries_;
};

// Copies of all records of an object, for RyDC::before.
std::shared_ptr<GfDCUser> copyRecords(RyMultiProject& project, const GfDCUser& object);

bool haveSameValues(const GfDCUser& object, const GfDCUser& copies);

struct EditKind {
  bool newRecords = false;
  Modification modification = Modification::anything;
  bool confirmed = false;  // the caller has asked the application, and reports to it
};

// After the records have changed: asks the application about each, and brings filter, rows, layers,
// calendars and groups in line. Entries that have had their turn, or whose object is gone, are
// skipped.
void applyEdits(RyBarChart& chart, RyDCList<RyLogicNode>& edits, EditKind kind = {});
void applyEdits(RyBarChart& chart, RyDCList<RyLink>& edits);

// By the whole numbers in the parts of their IDs.
void sortByIDs(const RyMultiProject& project, std::vector<RyLogicNode*>& nodes);

// These open the view's record editor.
struct EditOutcome {
  bool confirmed = false;
  bool keep = true;  // false: a new object is to be dropped, or an edited one is gone
};
enum class Edited { existing, created };
EditOutcome editSelectedNodes(RyBarChart& chart, Edited what);
// Whether the user has confirmed it.
bool editLink(RyBarChart& chart, RyLink& link);

}  // namespace app
