#pragma once

#include <cstdint>

namespace vocabulary {

enum class NodeKind : int32_t {
  standard = 1,
  inTree = 115,  // a standard node in the project's tree
  inNet = 116,   // a standard node in the project's net
  legend = 117,  // drawn on request only, never in a chart's bands
  cluster = 141,
  pile = 160,
  bundle = 1256,  // made by tying links
};

// Where a node goes in the project's tree, seen from another one.
enum class TreePlace : int32_t {
  firstChild = 3,
  lastChild = 4,
  before = 31,
  after = 32,
  leftChild = 33,  // a first child that tree charts draw beside its parent
  rightChild = 34,
};

// The type of the one extra value that a node may carry.
enum class ExtraValueType : int32_t { none = 1, time = 144, number = 1083, text = 1084 };

}  // namespace vocabulary
