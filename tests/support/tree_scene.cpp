/*
 * Turns a short text outline into a tree chart, and turns the chart that the engine lays out back
 * into text, pictures, boxes and paths that a test can compare. The constructor reads the outline
 * sign by sign and gives each name to tryInsert(), which makes the node if need be and keeps it by
 * name in nodes_. The readers first go through laidOut(), or ask the chart for its size, so that
 * they see a finished layout.
 */
#include "support/tree_scene.h"

#include <algorithm>
#include <cctype>
#include <set>

#include "engine/core/chart/chart.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/raster.h"
#include "foundation/logic/tree.h"
#include "support/clean_net.h"
#include "support/link_scene.h"
#include "vocabulary/data.h"
#include "vocabulary/field.h"

namespace support {
namespace {

constexpr int kNameEntry = 0;

// World units become whole pixels, rounded down, with two to spare: a width of 1000 gives 1000 /
// 22 = 45, and 47 with the addition.
std::pair<int, int> pixelsOf(const Object<ChartAttr>& chart) {
  return {chart.get(ChartAttr::width) / TreeScene::pixel + 2,
          chart.get(ChartAttr::height) / TreeScene::pixel + 2};
}

}  // namespace

TreeScene::TreeScene(std::string_view outline)
    : project(client.create<ProjectAttr>()),
      chart(project.create<ChartAttr>(ChartKind::tree)),
      format(chart.create<FormatAttr>(FormatKind::node)) {
  format.set(FormatAttr::layoutDefinition, u"[[$name]]").set(FormatAttr::allMargins, 200);
  format.field(u"name").set(FieldAttr::dataField, kNameEntry).set(FieldAttr::width, 1000);
  // The format is set once, on node 0 in this chart, and not on each node that make() creates.
  client.object<NodeAttr>(0).in(chart).set(ChartNodeAttr::format, format);

  // The names whose brackets are open, with "" at the bottom for the root. In "R(A*(C D) B) S", R
  // goes below "", the first bracket pushes R, the second pushes A for C and D, and each closing
  // one drops a name, so that B lands below R and S beside R.
  std::vector<std::string> parents{""};
  std::string last;
  TreePlace place = TreePlace::lastChild;
  for (std::size_t at = 0; at < outline.size(); ++at) {
    const char sign = outline[at];
    if (sign == '(') parents.push_back(last);
    if (sign == ')') parents.pop_back();
    if (sign == '<') place = TreePlace::leftChild;
    if (sign == '>') place = TreePlace::rightChild;
    // The star belongs to the name before it; without one, at() throws.
    if (sign == '*') nodes_.at(last).set(ChartNodeAttr::arrangement, TreeArrangement::vertical);
    if (!std::isalpha(sign)) continue;
    // A name starts with a letter and runs to a bracket, star or blank, or to the end of the
    // outline, where substr cuts the count. "<" and ">" don't end a name, so a blank or bracket
    // must stand before them.
    last = outline.substr(at, outline.find_first_of("()* ", at) - at);
    // Stops on the last letter, as the loop itself steps on; the sign right after the name is
    // still read.
    at += last.size() - 1;
    // The exchange resets the place, so "<" or ">" counts for one name only.
    check(tryInsert(last, std::exchange(place, TreePlace::lastChild), parents.back()));
  }
}

Object<NodeAttr> TreeScene::make(const std::string& name) {
  const auto record = project.create<DataContainerAttr>(DataContainerKind::stored);
  // Widens character by character, which is right for ASCII names only.
  const std::u16string text(name.begin(), name.end());
  check(ycWriteDCEntryString(client, record, kNameEntry, text.c_str()));
  return nodes_[name] = project.create<NodeAttr>(NodeKind::standard)
                            .set(NodeAttr::dataContainer, record)
                            .in(chart);
}

int TreeScene::tryInsert(const std::string& name, TreePlace place, const std::string& reference) {
  // A known name keeps its node, so make() may be called first to set attributes before the
  // insertion.
  const Handle node = nodes_.contains(name) ? nodes_.at(name) : make(name);
  // The engine's result is handed on unchecked, for tests that expect a refusal.
  return ycInsertNode(client, node, static_cast<int32_t>(place),
                      reference.empty() ? 0 : nodes_.at(reference).handle);
}

Object<LinkAttr> TreeScene::linkTo(const std::string& child) const {
  const auto& node = client.engineObject<engine::YcProjectNode>(nodes_.at(child));
  const auto& link =
      dynamic_cast<engine::YcProjectLink&>(*node.getProject()->getTree().getParentLink(&node));
  return client.object<LinkAttr>(link.getHandle()).in(chart);
}

// Any question to a chart makes up for the layout that it waits for.
const engine::YcChart& TreeScene::laidOut(Handle anyChart) const {
  client.object<ChartAttr>(anyChart).get(ChartAttr::width);
  return client.engineObject<engine::YcChart>(anyChart);
}

std::string TreeScene::cellsOf(Handle anyChart) const {
  const auto& shown = laidOut(anyChart);
  const engine::YcRaster& raster = shown.getRaster();
  std::map<int, std::map<int, std::string>> rows;
  std::set<int> columns;
  // The engine gives handles, so the map of names is turned round for the search.
  std::map<Handle, std::string> names;
  for (const auto& [name, node] : nodes_) names[node] = name;
  for (const engine::YcStructNode* node : engine::collectShownChartNodes(shown)) {
    const int column = raster.getBandIndex(*node->getColumn());
    // Appended, not assigned: two nodes that share a cell show up as "AB" instead of hiding each
    // other.
    rows[raster.getBandIndex(*node->getRow())][column] +=
        names.at(engine::projectNodeOf(*node)->getHandle());
    columns.insert(column);
  }
  std::string text;
  for (const auto& [index, row] : rows) {
    if (!text.empty()) text += " /";
    for (const int column : columns) {
      // Nothing is written after a row's last node. With nodes in columns 0 to 2 and R alone in
      // column 1, the row reads ". R". Columns without any node are not in the set and leave no
      // dot.
      if (column > row.rbegin()->first) break;
      text += (text.empty() ? "" : " ") + (row.contains(column) ? row.at(column) : ".");
    }
  }
  return text;
}

std::string TreeScene::faults() const { return faultsOfNet(laidOut(chart)); }

Object<ViewAttr> TreeScene::makeView(Handle anyChart) const {
  const auto view = client.object<ChartAttr>(anyChart).create<ViewAttr>(ViewKind::chart);
  const auto [width, height] = pixelsOf(client.object<ChartAttr>(anyChart));
  check(ycSetViewPtrAttr(client, view, ViewAttr::window, kNoWindow));
  check(ycResizeView(client, view, 0, 0, width, height));
  return view;
}

Picture TreeScene::paint(Handle anyChart) const {
  const auto view = makeView(anyChart);
  const auto [width, height] = pixelsOf(client.object<ChartAttr>(anyChart));
  Picture picture(client, view, width, height);
  // The view goes only after the picture has been made from it, so painting leaves no view behind
  // in the chart.
  check(view.remove());
  return picture;
}

canvas::RectWd TreeScene::boxOf(const std::string& name) const {
  return client.engineObject<engine::YcProjectNode>(nodes_.at(name))
      .findChartNode(laidOut(chart))
      ->getInnerBox();
}

std::vector<canvas::PointWd> TreeScene::pathTo(const std::string& child) const {
  // Called for its effect alone: the path is read from the link afterwards and needs the layout.
  laidOut(chart);
  return pathOfLink(client, chart, linkTo(child));
}

}  // namespace support
