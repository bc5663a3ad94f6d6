#pragma once

#include <compare>
#include <vector>

// Between two ranks lies a channel, in which links turn from one row to another.
namespace engine::layered {

// Where a link runs along the flow: in a row of nodes, or on a track beside it.
struct Lane {
  int row = 0;
  int track = 0;  // above the nodes −1, −2 ..., and below them 1, 2 ...
  friend auto operator<=>(const Lane&, const Lane&) = default;
};

// The way of one link through a channel.
struct Turn {
  Lane from;
  Lane to;
  int port = 0;   // the turns of one port lie on each other
  int track = 0;  // from 1 in the order of the flow; 0 if all of its port go straight on
};

// Gives the turns of one channel their tracks, so that few of them cross. O(n log n).
void chooseTracks(std::vector<Turn>& turns);

}  // namespace engine::layered
