#pragma once

#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLink;
class RyLogicNode;

// A link on its way into the chart. Until it is entered no collection or file shows it.
class NewLink {
 public:
  // With a copy of these values, if any, and a new number where the key of the table needs one. No
  // link comes of it where its ID would be in use.
  NewLink(RyBarChart& chart, RyLogicNode& predecessor, RyLogicNode& successor,
          const GfDataContainer* values = nullptr);

  // Null also once a handler has deleted one of its ends.
  RyLink* get() const { return link_.get(); }
  bool editByUser() const;  // in the record editor; false after a cancel
  bool isAccepted() const;  // asks the application
  bool enter() const;       // drops it if a handler has spoilt its ID
  void drop() const;

 private:
  bool findFreeID();

  RyBarChart* chart_;
  Watched<RyLink> link_;
  bool tookNumber_ = false;
};

}  // namespace app
