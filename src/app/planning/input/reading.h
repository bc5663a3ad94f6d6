#pragma once

#include "app/planning/context.h"
#include "app/planning/problem.h"

namespace app::RyResourceScheduler {

// Each node is a task with one operation, and names its resources in one field: "M1", or a group
// "(M1,M2)", with its materials behind that.
Problem readNodes(Context& context);

// Assignments tie operations to resources. Only an operation with a timing resource can be planned,
// and only a task with such an operation.
Problem readTables(Context& context);

// Who has begun goes on, if it is known who that is.
void keepResources(const Context& context, Problem& problem);

// The links of the table whose two ends can be planned, and those between the tasks of each job.
void readLinks(Context& context, Problem& problem);

// Lets what is in one node wait for what is in another, as a link between them says. Each is a task
// or a phase. One between a phase and its own tasks binds nothing. Where both have several tasks, a
// milestone without a record stands between them: else each would be linked with all others.
void linkTasks(const Context& context, Problem& problem, const Link& link, RyLogicNode& from,
               RyLogicNode& to);

// Sorts the tasks and their operations, and gives them their rows. Where links demand an order
// among tasks of equal priority, their priorities are made to say so. Throws a ScheduleResult when
// the links form a cycle. O(n log n).
void orderTasks(const Context& context, Problem& problem);

// Param::taskOrder and Param::mode as this engine is to get them.
struct TaskOrder {
  int taskOrder;
  int mode = 0;
};
TaskOrder taskOrderOf(const Context& context);

}  // namespace app::RyResourceScheduler
