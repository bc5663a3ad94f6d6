#pragma once

#include <cstdint>
#include <vector>

// What the steps of the layered layout hand to each other.
namespace engine::layered {

// A node, or the placeholder of a link in a rank that it passes. Its neighbours lie in the very
// next ranks.
struct Vertex {
  bool isPlaceholder = false;
  std::vector<int> predecessors = {};
  std::vector<int> successors = {};
  int place = 0;  // in its rank, from the top
  int block = 0;  // the vertices of a block share a row
  int row = 0;
};

using Vertices = std::vector<Vertex>;
using Rank = std::vector<int>;  // numbers of vertices, from the top

// The functions work on some ranks from left to right, which hold all neighbours of their vertices.

// Sorts the ranks so that few links cross, and gives each vertex its place. Links between
// placeholders that did not cross before do not cross afterwards.
void reduceCrossings(Vertices& vertices, std::vector<Rank>& ranks);
// For vertices that know their places.
int64_t countCrossings(const Vertices& vertices, const std::vector<Rank>& ranks);

// Gives rows from 0 to vertices that know their places, and answers how many rows that takes. The
// placeholders of one link get one row.
int assignRows(Vertices& vertices, const std::vector<Rank>& ranks);

}  // namespace engine::layered
