#pragma once

#include <cstddef>
#include <deque>
#include <vector>

#include "engine/core/handles.h"
#include "engine/core/structure/node_graph.h"

// What a caller can find out about a structure. It fetches the findings piece by piece, and may
// delete objects meanwhile: so they are kept as handles.
namespace engine {

class YcStructure;
class YcUserCltn;

// All in the order of the structure's links.
LinkList linksCausingCycles(const YcStructure& structure);
LinkList redundantLinks(const YcStructure& structure, bool alsoCausingCycles);

class FoundLinks {
 public:
  void keep(const LinkList& links);
  bool isEmpty() const { return handles_.empty(); }
  // 0 at the end.
  Handle getFirst() { return walked_ = 0, getNext(); }
  Handle getNext() { return walked_ < handles_.size() ? handles_[walked_++] : 0; }

 private:
  std::vector<Handle> handles_;
  std::size_t walked_ = 0;
};

class FoundLevels {
 public:
  // Starts a walk over the levels of NodeLevels, and answers how many there are.
  int find(const YcStructure& structure, bool backwards);
  // Leaves the nodes of the next level in the collection, and none behind the last one. From then
  // on, and without a walk, the collection stays as it is.
  void step(const YcStructure& structure, YcUserCltn& nodes);

 private:
  std::deque<std::vector<Handle>> ahead_;
};

struct StructureFindings {
  FoundLinks onCycles;
  FoundLinks redundant;
  FoundLevels levels;
};

}  // namespace engine
