#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "engine/raster/bands/band.h"

// What lies along the bands of a net chart. It counts in the order of the bands across them, not in
// coordinates: so it holds while bands grow, come and go, and before they are measured.
namespace engine {

class YcChartLink;
class YcPort;
class YcStructNode;

// A place on the way along a band: where another band crosses it, or beside that one.
struct Place {
  // Steps from a band of nodes, or from a rank, times −1 or +1 for the side.
  static constexpr int atPort = 1;
  static constexpr int beforeTracks = 2;
  static constexpr int behindTracks = 1 << 28;
  static constexpr int atEdge = 1 << 29;

  YcBand* band = nullptr;
  int step = 0;

  static Place of(const YcPort& port);
  // Of all places along a band. It changes whenever a band comes or goes.
  int64_t order() const;
};

// Both ends belong to it.
struct Stretch {
  int64_t from = 0;
  int64_t to = 0;

  static Stretch at(const Place& place) { return {place.order(), place.order()}; }
  static Stretch over(const YcBand& first, const YcBand& last);  // whole ranks
  bool isEmpty() const { return from > to; }
};

// The line that a piece of a link follows: the middle of a band, or that of the ports which lie so
// many percent off it.
struct BandLine {
  const YcBand* band = nullptr;
  int offset = 0;

  static BandLine of(const YcBand& band);  // of a port band too
};

// Either may be null.
using PortPair = std::array<const YcPort*, 2>;

// The ports by which a piece may lie on others. One that leads to a single port has no other.
PortPair sharedPortsOf(PortPair ofLink, bool isFirst, bool isLast);

// What a link with an annotation keeps to itself: its lane, but not the ranks at whose ports that
// ends. Nothing may remain.
std::optional<std::array<Place, 2>> privatePartOf(Place from, Place to);

// Each question, and each node or link that comes or goes, costs O(log n).
class BandOccupancy {
 public:
  explicit BandOccupancy(const YcChart& chart);
  ~BandOccupancy();

  // Those that are not placed, or not drawn on bands, are passed over.
  void add(YcStructNode& node);
  void add(YcChartLink& link);
  void remove(const KlObject& nodeOrLink);
  // After bands have changed places. The next question reads the whole chart anew.
  void forget();

  enum class Room { taken, free, shared };
  // For a piece of a link. It is `shared` where pieces lie that all have one of its ports.
  // `isWhole`: the link is straight, and has no other piece.
  Room roomFor(BandLine line, Stretch stretch, PortPair ports, bool isWhole);
  bool isUnused(BandLine line, Stretch stretch);

  std::vector<YcStructNode*> nodesIn(YcBand& band, Stretch stretch);
  bool holdsNode(Crossing cell);
  std::vector<YcChartLink*> linksThrough(Crossing cell);

 private:
  // Straight links stand apart, since the pieces at both of their ports lie on them.
  enum class Kind { node, annotation, piece, straightLink };
  struct HeldPlace;
  struct Claim;
  struct Run;
  struct ByStart;
  struct Shelf;
  using Key = std::tuple<const YcBand*, int, Kind>;

  // What a failure leaves half done is forgotten.
  template <class Work>
  void change(const Work& work);
  void readChart();
  void claimCell(YcStructNode& node);
  void claimPath(YcChartLink& link);
  void claim(KlObject& owner, Kind kind, BandLine line, Place a, Place b, PortPair ports = {});
  std::vector<const Run*> runsIn(Kind kind, BandLine line, Stretch stretch, std::size_t most);

  const YcChart& chart_;
  bool isCurrent_ = false;
  std::map<Key, std::unique_ptr<Shelf>> shelves_;
  std::unordered_map<const KlObject*, std::vector<std::unique_ptr<Claim>>> claims_;
};

}  // namespace engine
