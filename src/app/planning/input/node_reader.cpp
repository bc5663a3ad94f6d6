#include "app/base/texts/comma_list.h"
#include "app/data/record.h"
#include "app/planning/input/reading.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

struct NamedResources {
  Text key;  // the same for all nodes that name the same members in the same order
  std::vector<Text> members;
  std::vector<Text> materials;
};

NamedResources parseResourceText(TextView text) {
  std::vector<Text> items = KlBATool::splitList(text);
  if (items.empty()) return {};
  NamedResources named;
  auto item = items.begin();
  if (item->starts_with(u'(')) {
    item->erase(0, 1);
    for (bool isClosed = false; !isClosed && item != items.end(); ++item) {
      isClosed = item->ends_with(u')');
      if (isClosed) item->pop_back();
      if (!item->empty()) named.key += u',' + named.members.emplace_back(*item);
    }
  } else {
    named.key = *item++;
    if (!named.key.empty()) named.members = {named.key};
  }
  std::copy_if(item, items.end(), std::back_inserter(named.materials),
               [](const Text& name) { return !name.empty(); });
  return named;
}

// A name is that of a capacity or of a material, whichever it is first used as. The first node that
// uses it says all else about it.
class NodeResources {
 public:
  NodeResources(const Context& context, Problem& problem) : context_(context), problem_(problem) {}

  int groupOf(const NamedResources& named, RyNode& node) {
    if (named.key.empty()) return 0;
    int& group = groups_[named.key];
    if (group != 0) return group;
    problem_.groups.push_back({.key = named.key});
    for (const Text& name : named.members) {
      if (materials_.contains(name)) continue;
      int& column = capacities_[name];
      if (column == 0) column = addCapacity(problem_, {.record = &node, .name = name});
      addMember(context_, problem_, column, node, 0);
    }
    return group = static_cast<int>(problem_.groups.size());
  }

  std::vector<Requirement> requirementsOf(const NamedResources& named, RyNode& node) {
    std::vector<Requirement> requirements;
    for (const Text& name : named.materials) {
      if (capacities_.contains(name)) continue;
      int& column = materials_[name];
      if (column == 0) column = addMaterial(problem_, {.record = &node, .name = name});
      requirements.push_back({column, 1.0 * context_.multiplier});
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
  const std::vector<RyNode*> nodes = recordsOf(context.tables.tasks);
  for (int serial = 0; RyNode* const node : nodes) addJob(context, problem, *node, serial++);

  NodeResources resources(context, problem);
  for (Task& task : problem.tasks) {
    RyNode& node = *task.job->record.get();
    const NamedResources named = parseResourceText(context.fieldsOf(node).text(TypeField::name));
    Operation& operation =
        addOperation(context, problem, task, node, {node, resources.groupOf(named, node)});
    operation.requirements = resources.requirementsOf(named, node);
    problem.operationRecords.push_back({&node, &operation, &task});
  }
  return problem;
}

}  // namespace app::RyResourceScheduler
