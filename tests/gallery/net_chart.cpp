// A network of forty activities with two clusters, made through the engine's interface: net_chart
// FOLDER

#include <cstdio>
#include <exception>
#include <filesystem>
#include <vector>

#include "engine_looks.h"
#include "vocabulary/box.h"
#include "vocabulary/data.h"
#include "vocabulary/field.h"
#include "vocabulary/format.h"
#include "vocabulary/frame.h"
#include "vocabulary/layouter.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/project.h"
#include "vocabulary/structure.h"

using namespace support;

namespace {

// The teams also serve as indexes into kTeamNames, kTeamColors and clusters_, so their order has
// to match. kNobody is no valid index and must be ruled out first.
enum Team { kNobody = -1, kHull, kEngine };

// follows holds the positions of the predecessors in kActivities.
struct Activity {
  YcText name;
  std::vector<int> follows = {};
  Team team = kNobody;
};

// An activity may follow only those above it, because add looks up its predecessors among the
// nodes made so far. Join blocks, at 11, follows 8, 9 and 10. Inserting a line shifts the later
// positions, and the numbers in follows have to be adapted.
const Activity kActivities[] = {
    {u"Contract"},  // 0
    {u"Design", {0}},
    {u"Financing", {0}},
    {u"Tank tests", {1}},
    {u"Approval", {1, 2}},
    {u"Order steel", {2}},  // 5
    {u"Cut plates", {3, 5}, kHull},
    {u"Lay keel", {4, 5}, kHull},
    {u"Bow block", {6}, kHull},
    {u"Stern block", {6, 7}, kHull},
    {u"Mid block", {7}, kHull},  // 10
    {u"Join blocks", {8, 9, 10}, kHull},
    {u"Test welds", {10}, kHull},
    {u"Paint hull", {11, 12}, kHull},
    {u"Order engine", {4}, kEngine},
    {u"Order shaft", {4}, kEngine},  // 15
    {u"Bench run", {14}, kEngine},
    {u"Gearbox", {14, 15}, kEngine},
    {u"Propeller", {15}, kEngine},
    {u"Fit engine", {16, 17}, kEngine},
    {u"Align shaft", {18, 19}, kEngine},  // 20
    {u"Launch", {13, 20}},
    {u"Cabin plans", {1}},
    {u"Order timber", {22}},
    {u"Order galley", {22}},
    {u"Build cabins", {23}},  // 25
    {u"Furnish", {24, 25}},
    {u"Order radar", {3}},
    {u"Wire bridge", {27}},
    {u"Software", {27}},
    {u"Test bridge", {28, 29}},  // 30
    {u"Hire crew", {2}},
    {u"Train crew", {31}},
    {u"Safety drill", {32}},
    {u"Outfit", {26, 30}},
    {u"Sea trials", {21, 33, 34}},  // 35
    {u"Manuals", {30}},
    {u"Insurance", {33}},
    {u"Naming", {21}},
    {u"Handover", {35, 36, 37, 38}},
};

constexpr YcText kTeamNames[] = {u"Hull", u"Engine room"};
constexpr uint32_t kTeamColors[] = {0xFDF3DC, 0xE4F3E6};
constexpr uint32_t kLineColor = 0x44506A;
// recordOf writes the name to this entry and nameFormat reads it from there, for activities and
// clusters alike.
constexpr int kNameEntry = 0;

class Network {
 public:
  Network() {
    constexpr int filledArrowhead = 4 * 32 + 8;
    chart_.set(ChartAttr::newBandSize, 300);
    // The settings on object 0 come before any node or link is made. add sets neither format nor
    // look, so activities and their links depend on them.
    client_.object<NodeAttr>(0)
        .in(chart_)
        .set(ChartNodeAttr::format, nameFormat(FormatKind::node))
        .set(ChartNodeAttr::addHilite, lookOf(chart_, 0x9CC3F0, 0x2F6DB5));
    client_.object<LinkAttr>(0)
        .in(chart_)
        .set(ChartLinkAttr::addHilite, lookOf(chart_, kLineColor, kLineColor))
        .set(ChartLinkAttr::endSymbol, filledArrowhead);
    // Clusters come before the activities, which link to them, and in the order of the enum, since
    // clusters_ is filled by appending and read by team.
    for (const Team team : {kHull, kEngine}) addCluster(team);
    for (const Activity& activity : kActivities) add(activity);
    layouter_.set(NodeLayouterAttr::clusterStructure, teams_);
  }

  // Needs a real team, not kNobody. The change shows in the next draw, which places the nodes
  // again.
  void collapse(Team team) {
    check(ycCollapseNodeInStructure(client_, project_, clusters_[team], teams_, chart_, 0, 0));
  }

  // The flow has to be set before the nodes are placed, or they would follow the previous one.
  // Each call places them anew, so the same network can be drawn several times.
  void draw(MainFlow flow, const std::filesystem::path& file) const {
    layouter_.set(NodeLayouterAttr::flow, flow);
    check(ycPosNodesByLayouter(client_, layouter_, chart_, 0, 0, 0));
    drawWholeChart(chart_, file);
  }

 private:
  void addCluster(Team team) {
    // The cluster node and the title box share this record, so both show the same name.
    const Handle record = recordOf(kTeamNames[team]);
    const Handle look = lookOf(chart_, kTeamColors[team], kLineColor);
    clusters_.push_back(project_.create<NodeAttr>(NodeKind::cluster)
                            .in(chart_)
                            .set(NodeAttr::dataContainer, record)
                            .set(ChartNodeAttr::addHilite, look));
    const auto title = chart_.create<BoxAttr>(BoxMode::inRow)
                           .set(BoxAttr::format, nameFormat(FormatKind::box))
                           .set(BoxAttr::dataContainer, record);
    // The frame finds its cluster through the node appended just above.
    chart_.create<FrameAttr>(FrameKind::cluster)
        .set(FrameAttr::clusterNode, clusters_.back())
        .set(FrameAttr::hilite, look)
        .set(FrameAttr::anchorPosition, NinePoint::topLeft)
        .set(FrameAttr::box, title);
  }

  // Two separate kinds of links are made: those of the project form the network, while those of
  // teams_ hang an activity below its cluster in the tree. Launch gets links from nodes 13 and 20
  // but none in the tree, as it has no team.
  void add(const Activity& activity) {
    const auto node = project_.create<NodeAttr>(NodeKind::inNet)
                          .set(NodeAttr::dataContainer, recordOf(activity.name));
    const auto linkFrom = [&](Handle predecessor, const Object<LinkAttr>& link) {
      link.set(LinkAttr::predecessor, predecessor).set(LinkAttr::successor, node);
    };
    for (const int predecessor : activity.follows) {
      linkFrom(nodes_[predecessor], project_.create<LinkAttr>(LinkKind::inNet));
    }
    if (activity.team != kNobody) {
      linkFrom(clusters_[activity.team], teams_.create<LinkAttr>(LinkKind::standard));
    }
    // Appending each node keeps its index equal to the activity's position, on which follows
    // relies.
    nodes_.push_back(node);
  }

  Handle recordOf(YcText name) const {
    const auto record = project_.create<DataContainerAttr>(DataContainerKind::stored);
    check(ycWriteDCEntryString(client_, record, kNameEntry, name));
    return record;
  }

  Handle nameFormat(FormatKind kind) const {
    const auto format = chart_.create<FormatAttr>(kind);
    // Activities get a margin around the name; the title boxes of clusters get none.
    format.set(FormatAttr::layoutDefinition, u"[[$name]]")
        .set(FormatAttr::allMargins, kind == FormatKind::node ? 200 : 0);
    showName(format, kNameEntry, 2000);
    return format;
  }

  // Members are initialized in the order of their declaration, and each object here is created
  // from one above it, so this order must stay.
  const Client client_;
  const Object<ProjectAttr> project_ = client_.create<ProjectAttr>();
  const Object<ChartAttr> chart_ = project_.create<ChartAttr>(ChartKind::net);
  const Object<StructureAttr> teams_ = project_.create<StructureAttr>(StructureKind::tree);
  const Object<NodeLayouterAttr> layouter_ =
      project_.create<NodeLayouterAttr>(LayouterKind::netNodes);
  std::vector<Handle> clusters_;  // by team
  std::vector<Handle> nodes_;
};

}  // namespace

int main(int argc, char** argv) try {
  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
  Network network;
  network.draw(MainFlow::leftToRight, folder / "net_chart.png");
  // The second picture differs in two ways: the engine room is collapsed and the flow runs
  // downwards.
  network.collapse(kEngine);
  network.draw(MainFlow::topToBottom, folder / "net_chart_downwards.png");
} catch (const std::exception& error) {
  std::fprintf(stderr, "net_chart: %s\n", error.what());
  return 1;
}
