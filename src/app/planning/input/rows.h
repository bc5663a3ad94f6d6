#pragma once

#include <span>

#include "app/planning/context.h"
#include "app/planning/problem.h"

// From the fields of one record to its row. Both ways of reading a problem use these.
namespace app::RyResourceScheduler {

// By the field for the work in process alone, and also by a start lock before today.
Progress reportedProgress(const Context& context, const Fields& operation, const Fields& task);
Progress progressOf(const Context& context, const Fields& operation, const Fields& task);

// The tasks of a job all have the values of its record, but what is under way waits for nobody.
struct JobParts {
  std::vector<Progress> tasks;
  bool hasBegun = false;  // any of its operations: it goes on, however late it is
};
Job& addJob(Context& context, Problem& problem, RyNode& record, int serial, const JobParts& parts);

// What an operation learns from the record that gives it its timing resource.
struct Timing {
  RyNode* record;  // has the limits of the load; null: nobody can do it
  int group;
  double quantityMultiplier = 1;
  int strategy = planning::Strategy::ofTheRun;
};
Operation& addOperation(Context& context, Problem& problem, Task& task, RyNode& record,
                        Progress progress, const Timing& timing);

// What a percentage of all items means. It stands for whole steps on a resource of that efficiency,
// or else units, that it means when rounded, or when cut: 33 of three days are one day, 66 and 67
// are two.
int32_t loadOfPercentage(const Context& context, const Operation& operation, int percentage,
                         int efficiency);

// Both answer the new column.
int addCapacity(Problem& problem, Resource resource);
int addMaterial(Problem& problem, Resource resource);
// Makes the resource of that column a member of the last group. The record says how well it works.
void addMember(const Context& context, Problem& problem, int column, RyNode& record, int type);
void addTimekeeper(const Context& context, Problem& problem, Timekeeper timekeeper);

}  // namespace app::RyResourceScheduler
