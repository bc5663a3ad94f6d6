/*
 * Checks the finished geometry of a net or tree chart and collects a line of text for each fault.
 * The constructor of Inspection does all the work: it gathers the boxes of the nodes, then adds
 * the links one by one, and looks at cluster frames and tracks last. The order matters, because
 * links and frames are compared with the boxes already gathered, and each link with the paths
 * before it.
 */
#include "support/clean_net.h"

#include <algorithm>
#include <vector>

#include "engine/core/data/data_container.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/links/band_lines.h"
#include "engine/links/chart_link.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/raster/raster.h"

namespace support {
namespace {

using namespace engine;

// A node without data is named by its handle, such as "#17". Otherwise each UTF-16 unit becomes
// one char, so only ASCII entries come through unchanged.
std::string nameOfNode(const YcProjectNode& node) {
  if (!node.getDC()) return "#" + std::to_string(node.getHandle());
  const std::u16string_view name = node.getDC()->getSubString(0);
  return {name.begin(), name.end()};
}

// The inner box adds nothing to the union, so edges that coincide still count as enclosed.
bool encloses(const RectWd& outer, const RectWd& inner) { return unite(outer, inner) == outer; }

// Both are horizontal or vertical lines.
bool lieOnEachOther(const RectWd& a, const RectWd& b) {
  // Two horizontal lines at the same height, from 0 to 100 and from 80 to 200, lie on each other.
  // Lines that merely cross don't, since no axis has zero length for both.
  return std::ranges::any_of(bothAxes, [&](Axis axis) {
    return along(a, axis).length() == 0 && along(a, axis) == along(b, axis) &&
           overlaps(along(a, across(axis)), along(b, across(axis)));
  });
}

class Inspection {
 public:
  explicit Inspection(const YcChart& chart) : chart_(chart), nodes_(collectShownChartNodes(chart)) {
    // Boxes are added in the order of nodes_, so that boxes_[i] belongs to nodes_[i]. The later
    // checks rely on this.
    for (const YcStructNode* node : nodes_)
      addBox(nameOfNode(*projectNodeOf(*node)), node->getInnerBox());
    const NodeGraph net = chart.getProject()->getDefaultStructure(chart).graphIn(&chart);
    for (const YcProjectNode* node : net.nodes()) {
      for (const YcProjectLink* link : net.links(*node, LinkDirection::outgoing)) addLink(*link);
    }
    for (const YcClusterFrame* frame : clusterFramesOf(chart)) inspectFrame(*frame);
    inspectTracks();
  }

  std::string faults;

 private:
  struct Path {
    std::string name;
    std::vector<RectWd> pieces;
    const YcPort* ports[2];
  };

  void expect(bool holds, const std::string& first, const char* fault,
              const std::string& second = "") {
    if (!holds) faults += first + " " + fault + " " + second + "\n";
  }

  // Compares with the boxes so far, so each pair is looked at once. Annotations come in through
  // here too, after all nodes.
  void addBox(const std::string& name, const RectWd& box) {
    for (const auto& [otherName, other] : boxes_) {
      expect(!overlaps(box, other) && box != other, name, "lies on", otherName);
    }
    boxes_.emplace_back(name, box);
  }

  void addLink(const YcProjectLink& link) {
    const YcChartLink* const shown = link.findChartLink(chart_);
    Path path{nameOfNode(*link.getPredecessor()) + ">" + nameOfNode(*link.getSuccessor()), {}, {}};
    // A link is due when both its nodes are shown. Drawn but not due is as much a fault as due but
    // not drawn, and in neither case is there a path worth inspecting.
    const bool isDue =
        link.getPredecessor()->isShownIn(chart_) && link.getSuccessor()->isShownIn(chart_);
    const bool isDrawn = shown && shown->isDrawn();
    expect(isDrawn == isDue, path.name, isDue ? "is not drawn" : "is drawn without its nodes");
    if (!isDrawn || !isDue) return;

    for (const LinkEnd end : bothEnds) path.ports[int(end)] = shown->getPort(end);
    const std::vector<PointWd> points = shown->getSection()->getPoints();
    // The first point must be at port 0 and the last at port 1. A link without points is reported
    // here and skips the loop below.
    expect(!points.empty() && points.front() == path.ports[0]->getRefPoint() &&
               points.back() == path.ports[1]->getRefPoint(),
           path.name, "misses its ports");
    for (std::size_t i = 1; i < points.size(); ++i) {
      const RectWd piece = rectAround(points[i - 1], points[i]);
      const auto [across, length] = std::minmax({widthOf(piece), heightOf(piece)});
      // Points come in pairs, so odd pieces are straight runs and even ones the corners between
      // them. With a corner radius of 100, an even piece of 100 by 100 passes, as 100 <= 101,
      // while an odd one of 100 by 2 is askew. Corners aren't kept for the checks against nodes
      // and other links.
      const bool isCorner = i % 2 == 0 && length <= chart_.getLinkCornerRadius() + 1;
      expect(across <= 1 || isCorner, path.name, "is askew");
      if (i % 2) path.pieces.push_back(piece);
    }
    // Must come before the path is stored, or it would be compared with itself.
    inspectPath(path);
    paths_.push_back(path);
    if (const auto annotation = shown->getAnnotationBox()) addBox(path.name, *annotation);
  }

  void inspectPath(const Path& path) {
    for (const RectWd& piece : path.pieces) {
      for (std::size_t i = 0; i < nodes_.size(); ++i) {
        // The box is shrunk by 2, so that a link may end at a node's edge. Only the first
        // nodes_.size() boxes are tested, which leaves out annotations.
        expect(!touches(piece, widened(boxes_[i].second, -2)), path.name, "crosses",
               boxes_[i].first);
      }
      for (const Path& other : paths_) {
        // Links that share a port may run on top of each other.
        if (std::ranges::find_first_of(path.ports, other.ports) != std::end(path.ports)) continue;
        for (const RectWd& otherPiece : other.pieces) {
          expect(!lieOnEachOther(piece, otherPiece), path.name, "lies on", other.name);
        }
      }
    }
  }

  void inspectFrame(const YcClusterFrame& frame) {
    YcClusterNode* const cluster = frame.getClusterNode();
    if (!cluster || !frame.getStructure()) return;
    const std::string name = "frame " + nameOfNode(*cluster);
    const RectWd rect = frame.getBoundingBox();
    // A collapsed cluster counts as having no members, so its frame may not overlap any node's box
    // except those of bundle nodes.
    const NodeList members = cluster->isCollapsedIn(chart_)
                                 ? NodeList()
                                 : subtreeOf(frame.getStructure()->graph(), *cluster);
    for (std::size_t i = 0; i < nodes_.size(); ++i) {
      const YcProjectNode* const node = projectNodeOf(*nodes_[i]);
      if (std::ranges::count(members, node) > 0) {
        expect(encloses(rect, boxes_[i].second), name, "leaves out", boxes_[i].first);
      } else if (!node->isKindOf(YcBundleNode::classId)) {
        // Bundle nodes that aren't members may lie in the frame.
        expect(!overlaps(rect, boxes_[i].second), name, "takes in", boxes_[i].first);
      }
    }
    for (const YcClusterFrame* other : clusterFramesOf(chart_)) {
      if (other == &frame || !other->hasAllBands() || !other->getClusterNode()) continue;
      const RectWd otherRect = other->getBoundingBox();
      const bool isInner = std::ranges::count(members, other->getClusterNode()) > 0;
      // The frame of a member has to lie inside with at least 1 to spare. Any other frame must be
      // apart from this one or enclose it; the latter is the same nesting seen from the inner
      // frame.
      expect(isInner ? encloses(widened(rect, -1), otherRect)
                     : !overlaps(rect, otherRect) || encloses(otherRect, rect),
             name, "crosses frame", nameOfNode(*other->getClusterNode()));
    }
  }

  void inspectTracks() {
    for (const Axis axis : bothAxes) {
      for (const YcBand* rank : chart_.getRaster().bands(axis)) {
        for (const Ref<YcBand>& band : rank->subBands()) {
          // A track is a link band directly within a rank; other bands may be empty.
          const bool isTrack = band->is(BandType::link) && rank->is(BandType::rank);
          expect(!isTrack || !band->isEmpty(), "a track", "is empty");
        }
      }
    }
  }

  const YcChart& chart_;
  const std::vector<YcStructNode*> nodes_;
  // Annotations follow the nodes, so an index into nodes_ is valid here as well.
  std::vector<std::pair<std::string, RectWd>> boxes_;  // those of the nodes first
  std::vector<Path> paths_;
};

}  // namespace

std::string faultsOfNet(const engine::YcChart& chart) { return Inspection(chart).faults; }

}  // namespace support
