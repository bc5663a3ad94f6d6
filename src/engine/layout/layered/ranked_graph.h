#pragma once

#include <cstdint>
#include <vector>

#include "engine/layout/layered/channel.h"

// What the steps of the layered layout hand to each other.
namespace engine::layered {

// A node, or the placeholder of what passes a rank. Its neighbours lie in the very next ranks.
//
// A cluster is what lies between its two borders. They pass all of its ranks, as links do, and so
// keep all others out.
struct Vertex {
  enum class Kind : int8_t { node, link, upperBorder, lowerBorder };

  Kind kind = Kind::node;
  int otherBorder = 0;  // of the same cluster in this rank
  std::vector<int> predecessors = {};
  std::vector<int> successors = {};
  int place = 0;   // in its rank, from the top
  int strand = 0;  // that it belongs to, while lanes are assigned
  Lane lane = {};

  bool isPlaceholder() const { return kind != Kind::node; }
  bool isBorder() const { return kind > Kind::link; }
};

using Vertices = std::vector<Vertex>;
using Rank = std::vector<int>;  // numbers of vertices, from the top

// The functions work on some ranks from left to right, which hold all neighbours of their vertices.

// Sorts the ranks so that few links cross, and gives each vertex its place. All stay in their
// clusters. Links between placeholders that did not cross before do not cross afterwards.
void reduceCrossings(Vertices& vertices, std::vector<Rank>& ranks);
// For vertices that know their places.
int64_t countCrossings(const Vertices& vertices, const std::vector<Rank>& ranks);

// Gives lanes to vertices that know their places, and answers how many rows that takes: hardly more
// than there are nodes in a rank. Nodes stand in rows, in line with their neighbours where there is
// room. The placeholders of one link get one lane, in a row that is free there or beside one. Those
// of a cluster's borders get its first row and its last.
int assignLanes(Vertices& vertices, const std::vector<Rank>& ranks);

}  // namespace engine::layered
