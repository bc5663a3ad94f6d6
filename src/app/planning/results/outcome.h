#pragma once

#include "app/planning/engine/call.h"

namespace app::RyResourceScheduler {

struct OperationDates {
  uint32_t preparationStart;
  uint32_t start;
  uint32_t end;
  uint32_t postEnd;
  uint32_t supplementEnd;
};

struct OperationOutcome {
  Watched<RyNode> record;
  const Operation* operation;  // null for one that had no row
  OperationStatus status;
  // Of one that is not booked they are a guess, which only tables get. What is done keeps its own.
  std::optional<OperationDates> dates = {};
  const Resource* resource = nullptr;  // on which it is booked, or was last tried
};

// Of a job that has bookings. Only made where something is written of it.
struct JobOutcome {
  std::vector<const Operation*> operations;  // that are booked, in the order of the planning
  const Resource* resource;                  // of the first
  int firstStep;
  int endStep;  // the one behind the last
};

// The plan, in the terms of the records.
struct Outcome {
  std::vector<OperationOutcome> operations;  // those that are booked come first, in their order
  std::unordered_map<const Job*, JobOutcome> jobs;

  bool isComplete() const;  // no task is left unplanned
};

Outcome deriveOutcome(const Context& context, const Problem& problem, const EngineArrays& arrays,
                      const Reports& reports);

}  // namespace app::RyResourceScheduler
