// One pass of the method of Brandes and Köpf.
#include <algorithm>
#include <cstddef>
#include <limits>
#include <optional>

#include "engine/layout/layered/ranked_graph.h"

namespace engine::layered {
namespace {

// Vertices of successive ranks that stand in one row.
struct Block {
  std::vector<int> below;  // the blocks that lie directly below it in some rank
  int waitsFor = 0;        // how often it is listed so by blocks that have no row yet
  int row = 0;
};

// Whether the vertex carries on a long link from another placeholder.
bool continuesLane(const Vertices& vertices, const Vertex& vertex) {
  return vertex.isPlaceholder && vertices[vertex.predecessors.front()].isPlaceholder;
}

// For each vertex of a rank, the place in the rank before from which the next lane below it comes.
// Lanes stay straight, so the vertex can only stand in line with one above that place.
std::vector<int> nextLanesBelow(const Vertices& vertices, const Rank& rank) {
  std::vector<int> places(rank.size());
  int next = std::numeric_limits<int>::max();
  for (std::size_t place = rank.size(); place-- > 0;) {
    places[place] = next;
    const Vertex& vertex = vertices[rank[place]];
    if (continuesLane(vertices, vertex)) next = vertices[vertex.predecessors.front()].place;
  }
  return places;
}

// The upper or else the lower median predecessor, if it lies between two places.
std::optional<int> medianBetween(const Vertices& vertices, const Vertex& vertex, int above,
                                 int below) {
  std::vector<int> sorted = vertex.predecessors;
  if (sorted.empty()) return {};
  std::ranges::sort(sorted, {}, [&](int predecessor) { return vertices[predecessor].place; });
  for (const int median : {sorted[(sorted.size() - 1) / 2], sorted[sorted.size() / 2]}) {
    if (above < vertices[median].place && vertices[median].place < below) return median;
  }
  return {};
}

std::vector<Block> formBlocks(Vertices& vertices, const std::vector<Rank>& ranks) {
  std::vector<Block> blocks;
  for (const Rank& rank : ranks) {
    const std::vector<int> lanes = nextLanesBelow(vertices, rank);
    int lastTaken = -1;
    for (std::size_t place = 0; place < rank.size(); ++place) {
      Vertex& vertex = vertices[rank[place]];
      if (const auto median = medianBetween(vertices, vertex, lastTaken, lanes[place])) {
        vertex.block = vertices[*median].block;
        lastTaken = vertices[*median].place;
      } else {
        vertex.block = static_cast<int>(blocks.size());
        blocks.emplace_back();
      }
      if (place == 0) continue;
      blocks[vertices[rank[place - 1]].block].below.push_back(vertex.block);
      ++blocks[vertex.block].waitsFor;
    }
  }
  return blocks;
}

void pushUp(std::vector<Block>& blocks) {
  std::vector<const Block*> settled;
  for (const Block& block : blocks) {
    if (block.waitsFor == 0) settled.push_back(&block);
  }
  while (!settled.empty()) {
    const Block& upper = *settled.back();
    settled.pop_back();
    for (const int number : upper.below) {
      Block& lower = blocks[number];
      lower.row = std::max(lower.row, upper.row + 1);
      if (--lower.waitsFor == 0) settled.push_back(&lower);
    }
  }
}

}  // namespace

int assignRows(Vertices& vertices, const std::vector<Rank>& ranks) {
  std::vector<Block> blocks = formBlocks(vertices, ranks);
  pushUp(blocks);
  int rowCount = 0;
  for (const Rank& rank : ranks) {
    for (const int vertex : rank) {
      vertices[vertex].row = blocks[vertices[vertex].block].row;
      rowCount = std::max(rowCount, vertices[vertex].row + 1);
    }
  }
  return rowCount;
}

}  // namespace engine::layered
