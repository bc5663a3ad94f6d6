#pragma once

#include <string>
#include <vector>

#include "support/app/chart_fixture.h"

namespace app {
class RyBarGroup;
class RyGroupHandler;
class RyNode;
struct RowDrop;
}  // namespace app

namespace support {

// The fields that a GroupedPlan has beside those of PlanField. A job refers to a phase, and a phase
// to a project.
struct JobField {
  enum { department = PlanField::totalFloat + 1, unit, phase };
};
struct ProjectField {
  enum { id = 20000, name };
};
struct PhaseField {
  enum { id = 30000, name, project };
};
inline constexpr uint32_t kSummaryBarColor = 0x3B4559;

struct Job {
  std::string id;
  std::string department = {};
  std::string team = {};
  int start = 1;  // 0: it has no dates
  int end = 2;
  std::string code = {};
  std::string unit = {};
  std::string phase = {};
  std::string name = {};  // by default its ID
  int done = 0;

  operator app::RecordValue() const;
};

// A plan with a layer for summary bars and table rows for groups, in one of three groupings.
class GroupedPlan : public ChartFixture {
 public:
  enum class Grouping {
    byFields,   // department and team
    byRecords,  // project and phase
    outline,
  };
  // All groups start expanded, with their nodes below and with summary bars; nothing is sorted.
  explicit GroupedPlan(Grouping grouping = Grouping::byFields, app::TextView changes = {});

  app::RyGroupHandler& groups() const { return chart().getGroupHandler(); }

  void load(const std::vector<Job>& jobs);
  // As a visitor who drags the node there. False when it can't go there.
  bool drop(app::RyLogicNode& node, const app::RowDrop& drop);
  app::RyNode* addProject(const std::string& id, const std::string& name);
  app::RyNode* addPhase(const std::string& id, const std::string& name, const std::string& project);

  app::RyLogicNode& job(const std::string& id) const { return node(app::fromUtf8(id)); }
  // By its path like "A/x", or in an outline by the ID of its node. Throws when there is none.
  app::RyBarGroup& group(const std::string& name) const;
  std::string nameOf(const app::RyLogicNode& node) const;  // a path or an ID

  // Whose table box stands in each diagram row, as "A, 4, A/x"; without the empty rows at the end.
  std::string tableRows() const;
  // The raster row of its table box; 0 without one.
  int tableRowOf(const app::RyLogicNode& node) const;
  // The days that a node's dates name, as "1-10"; empty without dates.
  std::string daysOf(const app::GfDCUser* node) const;
};

}  // namespace support
