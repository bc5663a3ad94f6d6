/*
 * Turns resource records into columns and groups of the problem, and remembers the number each one
 * got, so that asking again returns the same one. The constructor adds the timekeepers, sorts out
 * groups and members, and adds the capacity columns up front unless unused resources are
 * eliminated. After that, groupOf and materialOf add what is still lacking when it is asked for.
 * In the maps of numbers, 0 stands for "not added yet".
 */
#include "app/planning/input/table_resources.h"

#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {

TableResources::TableResources(Context& context, Problem& problem)
    : context_(context), problem_(problem) {
  addTimekeeper(context, problem, kInstants);
  if (context.hasSupplements()) addTimekeeper(context, problem, kSupplements);
  // Has to run before the loop below, since isGroup answers from the map that this fills.
  findGroups();
  if (context.isOn(Setting::eliminateUnusedResources)) return;
  for (const auto& [record, type] : timingResources()) {
    if (isGroup(*record)) continue;
    columns_[record] = addCapacity(problem, {record, type, context.nameOfResource(*record, type)});
  }
}

std::vector<TableResources::Member> TableResources::timingResources() const {
  std::vector<Member> resources;
  for (int type = 0; type < context_.tables.resourceTypeCount(); ++type) {
    if (context_.kindOf(type) != ResSchedResourceType::timing) continue;
    for (RyNode* const record : recordsOf(context_.tables.resources[type].table)) {
      resources.push_back({record, type});
    }
  }
  return resources;
}

// A group is no member of another.
void TableResources::findGroups() {
  const auto& types = context_.tables.resources;
  for (const Member& member : timingResources()) {
    const Text id = context_.fieldsOf(*member.record, member.type).text(TypeField::group);
    if (id.empty()) continue;
    const RyDataTable& groups = *types[types[member.type].groupType].table;
    if (const RyNode* const group = groups.getDataRecordByIDString(id)) {
      members_[group].push_back(member);
      groupOfMember_[member.record] = group;
    } else {
      context_.warnings.add(Warning::groupNotFound, member.record);
    }
  }
  // This takes a second pass, because a record can turn out to be a group after it was filed as a
  // member. With A in B and B in C, B leaves the list of C, and C stays a group with an empty
  // list.
  for (auto& [group, members] : members_) {
    std::erase_if(members, [&](const Member& member) { return isGroup(*member.record); });
  }
}

bool TableResources::isMember(const RyNode& record, const RyNode& group) const {
  // groupOfMember_ still has entries for groups that name a group themselves, so these are ruled
  // out here.
  return lookUp(groupOfMember_, &record) == &group && !isGroup(record);
}

Text TableResources::nameOfMember(const RyNode& group, TextView id) const {
  for (int type = 0; type < context_.tables.resourceTypeCount(); ++type) {
    RyNode* const record = context_.tables.resources[type].table->getDataRecordByIDString(id);
    if (record && isMember(*record, group)) return context_.nameOfResource(*record, type);
  }
  return {};
}

int TableResources::groupOf(RyNode& record, int type) {
  // The key is type and name, so a second record that shares both gets the number of the first.
  int& group = groups_[{type, context_.nameOfResource(record, type)}];
  if (group != 0) return group;
  std::vector<Member> members = lookUp(members_, &record);
  problem_.groups.push_back({.record = members.empty() ? nullptr : &record});
  // A single resource, or a group left without members, becomes the sole member of its own group.
  if (members.empty()) members = {{&record, type}};
  for (const Member& member : members) {
    addMember(context_, problem_, columnOf(member), *member.record, member.type);
  }
  return group = static_cast<int>(problem_.groups.size());
}

int TableResources::columnOf(const Member& member) {
  if (const int kept = lookUp(columns_, member.record)) return kept;
  const Text name = context_.nameOfResource(*member.record, member.type);
  int& column = columnsByName_[{member.type, name}];
  if (column == 0) column = addCapacity(problem_, {member.record, member.type, name});
  return column;
}

int TableResources::materialOf(RyNode& record, int type) {
  int& column = materials_[&record];
  if (column == 0) {
    column = addMaterial(problem_, {&record, type, context_.nameOfResource(record, type)});
  }
  return column;
}

}  // namespace app::RyResourceScheduler
