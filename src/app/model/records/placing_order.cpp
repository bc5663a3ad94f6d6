/*
 * Brings nodes into an order in which they can be given their places one after the other. They are
 * first sorted by structure code; if the structure type is parentChild, the ID and parent ID
 * fields then pull each parent in front of its children. The sort has to come first, since the
 * second step keeps the order of siblings that it finds.
 */
#include "app/model/records/placing_order.h"

#include <algorithm>
#include <cstdint>
#include <unordered_map>

#include "app/data/interface.h"
#include "app/data/sort_handler.h"
#include "app/data/structure_code.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/records/place_fields.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

constexpr std::size_t kNoParent = SIZE_MAX;

// Each circle loses the parent of its first member.
void cutCircles(std::vector<std::size_t>& parents) {
  // Holds the start of the walk that first reached each node, so no node is walked from twice. A
  // walk that stops at its own mark has closed a new circle. With parents {1, 2, 1}, the walk from
  // 0 marks all three and comes back to 1: the circle is 1 and 2, and 1 loses its parent.
  std::vector<std::size_t> walkOf(parents.size(), kNoParent);
  for (std::size_t start = 0; start < parents.size(); ++start) {
    std::size_t at = start;
    for (; at != kNoParent && walkOf[at] == kNoParent; at = parents[at]) walkOf[at] = start;
    if (at == kNoParent || walkOf[at] != start) continue;
    std::size_t first = at;
    for (std::size_t next = parents[at]; next != at; next = parents[next])
      first = std::min(first, next);
    parents[first] = kNoParent;
  }
}

// Each before its children, and siblings in the order that they had.
std::vector<RyLogicNode*> withParentsFirst(const PlaceFields& fields,
                                           const std::vector<RyLogicNode*>& nodes) {
  std::unordered_map<Text, std::size_t> byID;
  // Of several nodes with the same ID, emplace keeps the first, and that one gets the children.
  for (std::size_t i = 0; i < nodes.size(); ++i)
    byID.emplace(fields.read(*nodes[i], PseudoField::wbsChild), i);
  // Otherwise nodes without a parent ID would land below the first node that has no ID.
  byID.erase(Text());
  std::vector<std::size_t> parents;
  for (const RyLogicNode* const node : nodes) {
    const auto parent = byID.find(fields.read(*node, PseudoField::wbsParent));
    parents.push_back(parent == byID.end() ? kNoParent : parent->second);
  }
  cutCircles(parents);

  // All lists are backwards, as the stack wants them.
  std::vector<std::vector<std::size_t>> children(nodes.size());
  std::vector<std::size_t> open;
  for (std::size_t i = nodes.size(); i-- > 0;) {
    (parents[i] == kNoParent ? open : children[parents[i]]).push_back(i);
  }
  std::vector<RyLogicNode*> ordered;
  while (!open.empty()) {
    const std::size_t next = open.back();
    open.pop_back();
    ordered.push_back(nodes[next]);
    // The children lie on top of the stack, so a whole branch comes out before the next sibling of
    // its top.
    open.insert(open.end(), children[next].begin(), children[next].end());
  }
  return ordered;
}

void sortByCodes(const RyMultiProject& project, std::vector<RyLogicNode*>& nodes) {
  const RyParameterData& parameters = project.getParameterData();
  if (parameters.getEncryptedYcDCEntry(PseudoField::structureCode) < 0) return;
  const char16_t delimiter = structureCodeDelimiter(parameters.getStructureCodeDelimiters());
  // Without a delimiter, or where codes give no order, they are compared as plain text.
  const bool asCodes = delimiter != 0 && doCodesTellOrder(project);
  RySortHandler order;
  order.addSortInfo({.field = parameters.getEncryptedYcDCEntry(PseudoField::structureCode)});
  order.setCodeDelimiter(delimiter);
  order.sort(project.getDataTableHandler(), nodes,
             asCodes ? TextOrder::structureCodes : TextOrder::collated);
}

}  // namespace

std::vector<RyLogicNode*> inPlacingOrder(RyMultiProject& project, std::vector<RyLogicNode*> nodes) {
  sortByCodes(project, nodes);
  const bool byParents =
      project.getParameterData().getStructureType() == StructureType::parentChild;
  return byParents ? withParentsFirst(PlaceFields(project), nodes) : nodes;
}

bool doCodesTellOrder(const RyMultiProject& project) {
  return project.getInterface().getKind() != u"XER";
}

}  // namespace app
