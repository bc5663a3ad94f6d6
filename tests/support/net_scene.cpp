/*
 * Builds a net chart from short texts, lays it out or places its nodes, and reads back cells,
 * corners, crossings and pictures. Nodes, links and cluster memberships are kept in maps by name,
 * so that later calls can speak of "A" or "A>B". Changes go through the engine's interface, while
 * some of the questions look into the engine's own objects. Nodes need cells, and links need
 * routes, before there is much to read.
 */
#include "support/net_scene.h"

#include <algorithm>

#include "../scratch_folder.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/links/band_lines.h"
#include "engine/links/chart_link.h"
#include "engine/links/unique_section.h"
#include "support/clean_net.h"
#include "vocabulary/field.h"
#include "vocabulary/view.h"

namespace support {
namespace {

std::vector<std::string> splitAt(char separator, std::string_view text) {
  std::vector<std::string> parts;
  while (!text.empty()) {
    // Without a separator the part reaches to the end of the text, and remove_prefix is kept
    // within it as well. Empty parts are dropped, so two blanks between A and B still give just A
    // and B.
    const std::size_t end = std::min(text.find(separator), text.size());
    if (end > 0) parts.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return parts;
}

}  // namespace

// Members are set up in the order of their declaration, and each of these is made from an earlier
// one, so the client has to stay first and the project second.
NetScene::NetScene(std::string_view chains)
    : project(client.create<ProjectAttr>()),
      chart(project.create<ChartAttr>(ChartKind::net)),
      format(chart.create<FormatAttr>(FormatKind::node)),
      clusters(project.create<StructureAttr>(StructureKind::tree)),
      layouter(project.create<NodeLayouterAttr>(LayouterKind::netNodes)) {
  chart.set(ChartAttr::autoExtend, true);
  format.set(FormatAttr::layoutDefinition, u"[[$name]]");
  format.field(u"name").set(FieldAttr::dataField, 0).set(FieldAttr::width, 1200);
  layouter.set(NodeLayouterAttr::clusterStructure, clusters);
  add(chains);
}

Object<NodeAttr> NetScene::makeNode(const std::string& name, NodeKind kind) {
  const auto data = project.create<DataContainerAttr>(DataContainerKind::stored);
  // Entry 0 is what the format's field shows. Each char is widened by itself, so names should be
  // plain ASCII.
  check(ycWriteDCEntryString(client, data, 0, std::u16string(name.begin(), name.end()).c_str()));
  return nodes_[name] = project.create<NodeAttr>(kind)
                            .in(chart)
                            .set(NodeAttr::dataContainer, data)
                            .set(ChartNodeAttr::format, format);
}

Object<NodeAttr> NetScene::operator[](const std::string& name) {
  // A node made here is never a cluster, so a cluster has to come from addCluster before its name
  // is used elsewhere.
  return nodes_.contains(name) ? nodes_[name] : makeNode(name, NodeKind::inNet);
}

Object<LinkAttr> NetScene::addLink(const std::string& from, const std::string& to) {
  // Taken before the link is made, so that the predecessor is also made before the successor.
  const Handle predecessor = (*this)[from];
  return links_[from + ">" + to] = project.create<LinkAttr>(LinkKind::inNet)
                                       .in(chart)
                                       .set(LinkAttr::predecessor, predecessor)
                                       .set(LinkAttr::successor, (*this)[to]);
}

void NetScene::add(std::string_view chains) {
  for (const std::string& chain : splitAt(' ', chains)) {
    const std::vector<std::string> names = splitAt('>', chain);
    (*this)[names.front()];
    // "A>B>C" links A to B and B to C. A name alone gets no link, but its node was made above.
    for (std::size_t i = 1; i < names.size(); ++i) addLink(names[i - 1], names[i]);
  }
}

Object<NodeAttr> NetScene::addCluster(const std::string& name, std::string_view members) {
  const auto cluster = makeNode(name, NodeKind::cluster);
  for (const std::string& member : splitAt(' ', members)) setParent(member, name);
  return cluster;
}

void NetScene::setParent(const std::string& member, const std::string& cluster) {
  // Climbs from the new cluster to the top and gives up on meeting the member. With B in A,
  // putting A into B goes from B to A and returns, before any membership has changed.
  for (std::string above = cluster;; above = memberships_.at(above).cluster) {
    if (above == member) return;
    if (!memberships_.contains(above)) break;
  }
  // A member has one cluster at most, so the old link goes first; with "" as the cluster nothing
  // replaces it.
  if (const auto old = memberships_.extract(member)) check(old.mapped().link.remove());
  if (cluster.empty()) return;
  memberships_[member] = {cluster, clusters.create<LinkAttr>(LinkKind::standard)
                                       .set(LinkAttr::predecessor, (*this)[cluster])
                                       .set(LinkAttr::successor, (*this)[member])};
}

void NetScene::remove(const std::string& node) {
  check(nodes_.extract(node).mapped().remove());
  // Memberships go on both sides: the node's own, and those of its members if it was a cluster.
  std::erase_if(memberships_, [&](const auto& each) {
    return each.first == node || each.second.cluster == node;
  });
}

Object<CollectionAttr> NetScene::collect(std::string_view nodesOrLinks) {
  const auto collection = project.create<CollectionAttr>(CollectionKind::ordered);
  for (const std::string& name : splitAt(' ', nodesOrLinks)) {
    const Handle member = links_.contains(name) ? link(name).handle : (*this)[name].handle;
    check(ycAddToCltn(client, collection, member, nullptr));
  }
  return collection;
}

int NetScene::tryLayOut(Handle nodes) const {
  return ycPosNodesByLayouter(client, layouter, chart, nodes, 0, 0);
}

Object<PositionAttr> NetScene::cell(int column, int row) const {
  const auto position = chart.create<PositionAttr>(PositionKind::cell);
  check(ycSetPosition(client, 0, position, int(Coordinates::bandNumbers), column, row));
  return position;
}

void NetScene::place(const std::string& name, int column, int row) {
  const auto position = cell(column, row);
  (*this)[name].set(ChartNodeAttr::placeAt, position);
  position.remove();
  for (const auto& [ends, link] : links_) {
    // The ">" has to be part of the comparison: without it, placing A would also match "AB>C".
    if (!ends.starts_with(name + ">") && !ends.ends_with(">" + name)) continue;
    if (cornersOf(ends) < 0) check(ycRouteLink(client, chart, link, 0));
  }
}

std::string NetScene::cellOf(const std::string& name) const {
  const Object<NodeAttr>& node = nodes_.at(name);
  Value shown;
  // A failed query counts as not shown, just like the answer 0.
  if (node.tryGet(ChartNodeAttr::isShown, shown) != Result::ok || !shown.number) return "";
  const auto position = chart.create<PositionAttr>(PositionKind::cell);
  node.get(ChartNodeAttr::position, position);
  int32_t column = 0;
  int32_t row = 0;
  check(ycGetPosition(client, 0, position, int(Coordinates::bandNumbers), &column, &row));
  position.remove();
  return "(" + std::to_string(column) + "," + std::to_string(row) + ")";
}

std::string NetScene::cells() const {
  std::string all;
  for (const auto& [name, node] : nodes_) {
    const std::string cell = cellOf(name);
    if (!cell.empty()) all += (all.empty() ? "" : " ") + name + cell;
  }
  return all;
}

int NetScene::cornersOf(const std::string& fromTo) const {
  const engine::YcChartLink* const shown =
      client.engineObject<engine::YcProjectLink>(link(fromTo))
          .findChartLink(client.engineObject<engine::YcChart>(chart));
  if (!shown || !shown->isDrawn()) return -1;
  // Corners lie between sections, so three sections make two corners. A straight line gives 0,
  // which is why links that are not drawn give -1.
  return static_cast<int>(shown->getSection()->collectLinkSections().size()) - 1;
}

int NetScene::crossings() const {
  struct Line {
    const Object<LinkAttr>* link;
    engine::RectWd rect;
  };
  std::vector<Line> level;
  std::vector<Line> upright;
  const auto& engineChart = client.engineObject<engine::YcChart>(chart);
  for (const auto& [ends, each] : links_) {
    const auto* const shown =
        client.engineObject<engine::YcProjectLink>(each).findChartLink(engineChart);
    if (!shown || !shown->isDrawn()) continue;
    const std::vector<engine::PointWd> points = shown->getSection()->getPoints();
    for (std::size_t i = 1; i < points.size(); ++i) {
      const engine::RectWd rect = engine::rectAround(points[i - 1], points[i]);
      if (rect.y1 == rect.y2) level.push_back({&each, rect});
      if (rect.x1 == rect.x2) upright.push_back({&each, rect});
    }
  }
  int count = 0;
  for (const auto& [link, a] : level) {
    for (const auto& [other, b] : upright) {
      // Strict comparisons leave out lines that merely touch. A level line from x = 0 to 100 at y
      // = 50 crosses an upright one at x = 40 from y = 10 to 90, but not one that ends at y = 50.
      count += link != other && a.x1 < b.x1 && b.x1 < a.x2 && b.y1 < a.y1 && a.y1 < b.y2;
    }
  }
  return count;
}

std::string NetScene::faults() const {
  return faultsOfNet(client.engineObject<engine::YcChart>(chart));
}

Handle NetScene::saveAndLoad() const {
  const ScratchFolder folder;
  const std::u16string file = (folder / "net").u16string();
  Handle loaded = 0;
  check(ycSaveProject(client, project, file.c_str()));
  check(ycLoadProject(client, file.c_str(), 0, &loaded));
  // The loaded project stays in this client beside the first one, and the maps go on naming the
  // nodes of the first.
  return client.engineObject<engine::YcProject>(loaded).getCharts().front()->getHandle();
}

Picture NetScene::paint(Handle anyChart) const {
  constexpr int32_t pixel = 22;  // world units
  const engine::SizeWd extent = client.engineObject<engine::YcChart>(anyChart).getExtent();
  // The division drops a part of a pixel, and the 2 makes up for that with room to spare: 2210
  // units give 100 + 2 pixels.
  const int width = extent.width / pixel + 2;
  const int height = extent.height / pixel + 2;
  const auto view = client.object<ChartAttr>(anyChart).create<ViewAttr>(ViewKind::chart);
  check(ycSetViewPtrAttr(client, view, ViewAttr::window, kNoWindow));
  check(ycResizeView(client, view, 0, 0, width, height));
  const Picture picture(client, view, width, height);
  view.remove();
  return picture;
}

}  // namespace support
