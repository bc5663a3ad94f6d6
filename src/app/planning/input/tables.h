#pragma once

#include <vector>

#include "app/planning/names.h"

namespace app::RyResourceScheduler {

// The tables that a run reads. With nodes, all but that of the links are the table of the nodes.
struct Tables {
  struct ResourceType {
    RyDataTable* table;
    int groupType = kResSchedNotSet;  // the type whose records are the groups of this one's
  };

  RyDataTable* assignments = nullptr;
  std::vector<ResourceType> resources;
  RyDataTable* operations = nullptr;
  RyDataTable* tasks = nullptr;
  RyDataTable* links = nullptr;  // the only one that may be missing

  int resourceTypeCount() const { return static_cast<int>(resources.size()); }
};

// Throws a ScheduleResult for the first table that is missing, and the first field that is not set
// although it is needed, or that its table doesn't have.
Tables selectTables(const RyMultiProject& project, const ResSchedSettings& settings,
                    ResSchedMode mode);

// In their order; none without a table.
std::vector<RyNode*> recordsOf(const RyDataTable* table);

}  // namespace app::RyResourceScheduler
