#pragma once

#include "app/planning/results/outcome.h"

// The only steps of a run that change the document.
namespace app::RyResourceScheduler {

class RecordChanges;

// The member of a group that an operation has got is named by an assignment of its own.
struct GroupResult {
  const Operation* operation;
  Watched<RyNode> assignment;
};

// Dates, status and resource of each operation. Such assignments of an earlier run are used again;
// those that are left over go with `dropEarlierResults`. Without a field that marks them, they only
// stop being visible: the application may have made them.
class OperationResults {
 public:
  OperationResults(const Context& context, const Problem& problem, RecordChanges& changes);

  void write(const Outcome& outcome);
  void dropEarlierResults();
  const std::vector<GroupResult>& groupResults() const { return groupResults_; }

 private:
  void writeOperation(const OperationOutcome& outcome, const Fields& fields) const;
  void writeResource(const Resource& resource, const Fields& fields) const;
  void assignMember(const Operation& operation, const Resource& member);
  void keepMember(const Operation& operation);
  void hide(const Watched<RyNode>& assignment);

  const Context& context_;
  const Problem& problem_;
  RecordChanges& changes_;
  std::vector<Problem::EarlierResult> leftOver_;
  std::unordered_map<const Operation*, Watched<RyNode>*> reusable_;  // among those
  std::vector<GroupResult> groupResults_;
};

// After those of the operations: start and end are the ones that their records have got.
void writeTaskResults(const Context& context, const Problem& problem, const Outcome& outcome,
                      const Reports& reports, RecordChanges& changes);

// Clears the curves of an earlier run, and sets those of the loads and of the stocks. Warnings are
// raised at once; a stop ends the curves of that kind.
void writeResultCurves(Context& context, const Problem& problem, const EngineArrays& arrays,
                       const Reports& reports);

}  // namespace app::RyResourceScheduler
