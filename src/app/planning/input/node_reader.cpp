/*
 * Reads a problem from nodes alone, where a node serves as both task and operation. A first pass
 * adds the jobs and sets aside the nodes whose tasks are planned instead; a second parses the
 * resource text of each task's node, adds its operation and collects the resource groups. What a
 * node needs beside its group is worked out only after that, when all names that stand first are
 * known.
 */
#include "app/base/texts/comma_list.h"
#include "app/data/record.h"
#include "app/planning/input/reading.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

struct NamedResources {
  Text key;  // the same for all nodes that name the same members in the same order
  std::vector<Text> members;
  std::vector<Text> others;  // that have to be there beside it
};

// Blanks around names don't count.
NamedResources parseResourceText(TextView text) {
  // A text split into "(A", "B)" and "C" gives the key ",A,B", the members A and B, and C among
  // the others. The leading comma keeps the group "(A)" apart from the plain name "A", though both
  // share the capacity of A.
  std::vector<Text> items = KlBATool::splitList(text);
  for (Text& item : items) item = Text(trim(item));
  if (items.empty()) return {};
  NamedResources named;
  auto item = items.begin();
  if (item->starts_with(u'(')) {
    item->erase(0, 1);
    // A parenthesis that is not closed takes all remaining names as members.
    for (bool isClosed = false; !isClosed && item != items.end(); ++item) {
      isClosed = item->ends_with(u')');
      if (isClosed) item->pop_back();
      const TextView member = trim(*item);
      if (!member.empty()) named.key += u',' + named.members.emplace_back(member);
    }
  } else {
    // An empty first name leaves the node without a group, yet the names after it still count.
    named.key = *item++;
    if (!named.key.empty()) named.members = {named.key};
  }
  std::copy_if(item, items.end(), std::back_inserter(named.others),
               [](const Text& name) { return !name.empty(); });
  return named;
}

// Who stands first for any node works: beside another resource he is there as long as that works.
// All other names are materials. The first node that uses a name says all else about it.
class NodeResources {
 public:
  NodeResources(const Context& context, Problem& problem) : context_(context), problem_(problem) {}

  int groupOf(const NamedResources& named, RyNode& node) {
    if (named.key.empty()) return 0;
    int& group = groups_[named.key];
    // A fresh entry is 0, which means not added yet. Group numbers start at 1, as the size is
    // taken after the push.
    if (group != 0) return group;
    problem_.groups.push_back({.key = named.key});
    for (const Text& name : named.members) {
      int& column = capacities_[name];
      if (column == 0) column = addCapacity(problem_, {.record = &node, .name = name});
      addMember(context_, problem_, column, node, 0);
    }
    return group = static_cast<int>(problem_.groups.size());
  }

  // After all groups.
  std::vector<Requirement> requirementsOf(const NamedResources& named, RyNode& node) {
    std::vector<Requirement> requirements;
    for (const Text& name : named.others) {
      if (named.members == std::vector{name}) continue;
      const int worker = lookUp(capacities_, name);
      // Only the current family gets a worker as a requirement; for the others the name is
      // dropped.
      if (worker != 0 && !context_.engine.family.isCurrent()) continue;
      int& column = materials_[name];
      if (column == 0)
        column = addMaterial(problem_, {.record = &node, .name = name, .worker = worker});
      // A worker is needed for the whole step, a material once: with 60 units per step and a
      // multiplier of 10 that is 600 against 10.
      const int fullTime = worker == 0 ? 1 : context_.time.unitsPerStep();
      requirements.push_back({column, 1.0 * context_.multiplier * fullTime});
    }
    return requirements;
  }

 private:
  const Context& context_;
  Problem& problem_;
  std::unordered_map<Text, int> groups_;
  std::unordered_map<Text, int> capacities_;
  std::unordered_map<Text, int> materials_;
};

}  // namespace

Problem readNodes(Context& context) {
  Problem problem;
  // The serial number goes up only for nodes that become jobs, so those set aside leave no holes
  // in it.
  for (int serial = 0; RyNode* const node : recordsOf(context.tables.tasks)) {
    const RyLogicNode* const shown = node->getLogicNode();
    if (shown && context.phases.contains(*shown)) {  // its tasks are planned, it isn't
      problem.operationRecords.push_back({.record = node, .isNeeded = false});
    } else {
      const Fields fields = context.fieldsOf(*node);
      const Progress progress = progressOf(context, fields, fields);
      addJob(context, problem, *node, serial++, {{progress}, progress != Progress::open});
    }
  }

  NodeResources resources(context, problem);
  std::vector<std::pair<Operation*, NamedResources>> needMore;
  for (Task& task : problem.tasks) {
    RyNode& node = *task.job->record.get();
    const Fields fields = context.fieldsOf(node);
    NamedResources named = parseResourceText(fields.text(TypeField::name));
    const int group = resources.groupOf(named, node);
    Operation& operation = addOperation(context, problem, task, node,
                                        progressOf(context, fields, fields), {&node, group});
    if (operation.progress != Progress::done)
      operation.formerResource = fields.text(Field::operationResultResourceID);
    problem.operationRecords.push_back({&node, &operation, &task});
    if (!named.others.empty()) needMore.emplace_back(&operation, std::move(named));
  }
  for (const auto& [operation, named] : needMore)
    operation->requirements = resources.requirementsOf(named, *operation->record.get());
  return problem;
}

}  // namespace app::RyResourceScheduler
