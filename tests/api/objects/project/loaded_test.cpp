/*
 * Saves a project, loads it again, applies the same edit to both and expects equal pictures.
 * Contents finds the objects of either project by their place in its lists, because the two share
 * no handles. A fixed plan with links, a hierarchy, a raised bar, a free bar and a cut one gives
 * the edits something to go wrong on. Saving comes before the edit, so the loaded project has to
 * rebuild from the file whatever that edit relies on.
 */
#include <gtest/gtest.h>

#include <vector>

#include "scratch_folder.h"
#include "support/gantt.h"
#include "vocabulary/selector.h"

namespace support {
namespace {

// The objects of a project by their places in its tables, which saving and loading keeps.
struct Contents {
  explicit Contents(Object<ProjectAttr> project) : project(project) {}

  // Runs a selector and puts it into an ordered collection, which at() can then walk.
  Object<CollectionAttr> select(SelectorSource source, Handle from, Criterion criterion) const {
    const auto selector = project.create<SelectorAttr>(SelectorKind::object);
    check(selector.trySet(int32_t(source), from));
    check(selector.trySet(int32_t(criterion), 0));
    const auto found = project.create<CollectionAttr>(CollectionKind::ordered);
    check(ycAddToCltn(project.client, found, selector, nullptr));
    return found;
  }
  template <class Kind>
  Object<Kind> at(Handle collection, int place) const {
    // Starts over at the first element in each call, with places counted from 0: place 2 takes one
    // first step and two next steps.
    Handle member = 0;
    for (int i = 0; i <= place; ++i) {
      check(ycGetCltnElement(project.client, collection, int32_t(i == 0 ? Walk::first : Walk::next),
                             nullptr, &member));
    }
    return {project.client, member};
  }
  Object<NodeAttr> node(int place) const { return at<NodeAttr>(nodes, place).in(chart); }
  Object<LinkAttr> link(int place) const { return at<LinkAttr>(links, place).in(chart); }
  // The column comes second here because it is seldom given, but first in the call below.
  Object<PositionAttr> row(int number, int column = Gantt::timeColumn) const {
    const auto cell = chart.create<PositionAttr>(PositionKind::cell);
    check(ycSetPosition(project.client, 0, cell, int(Coordinates::bandNumbers), column, number));
    return cell;
  }

  // Makes a view of its own without a window. Starting at the scale row and table column with a
  // fixed zoom gives both projects the same section to paint.
  Picture paint(int width, int height) const {
    const auto view = chart.create<ViewAttr>(ViewKind::chart);
    check(ycSetViewPtrAttr(project.client, view, ViewAttr::window, kNoWindow));
    check(ycResizeView(project.client, view, 0, 0, width, height));
    view.set(ViewAttr::startAt, row(Gantt::scaleRow, Gantt::tableColumn))
        .set(ViewAttr::zoomTo, kFullZoom);
    return {project.client, view, width, height};
  }

  // The order of these members matters: select() needs the project, and node(), link() and row()
  // need the chart, which is found last.
  Object<ProjectAttr> project;
  Handle nodes = select(SelectorSource::project, project, Criterion::nodes);
  Handle links = select(SelectorSource::mainNet, project, Criterion::links);
  Object<ChartAttr> chart =
      at<ChartAttr>(select(SelectorSource::project, project, Criterion::charts), 0);
};

// Five linked bars: the second is drawn above the others, the fourth is placed freely, and the last
// one lies on a clipboard. A legend node follows.
void fill(const Gantt& gantt) {
  std::vector<Object<NodeAttr>> bars;
  for (int i = 0; i < 5; ++i) {
    // Bar i lies in row 2 + i and starts at day 1 + 4 * i, so the last one is in row 6 from day 17
    // to 19.
    bars.push_back(gantt.addBar(2 + i, 1 + 4 * i, 3 + 4 * i));
    // Dividing by 3 puts bars 1 and 2 below bar 0, and bars 3 and 4 below bar 1.
    check(ycInsertNode(gantt.client, bars[i], int32_t(TreePlace::lastChild),
                       i ? Handle(bars[i / 3]) : 0));
    if (i > 0) gantt.addLink(bars[i - 1], bars[i]);
  }
  // The fifth link created, after the four of the chain. It skips a bar and is routed differently
  // from them.
  gantt.addLink(bars[0], bars[2]).set(ChartLinkAttr::routingKind, RoutingKind::bands);
  bars[1].set(ChartNodeAttr::drawingPriority, 5).set(ChartNodeAttr::markWithLinks, MarkType::frame);
  bars[3].set(ChartNodeAttr::liesInCell, false);
  check(ycCutNodes(gantt.client, bars[4]));
  gantt.project.create<NodeAttr>(NodeKind::legend)
      .in(gantt.chart)
      .set(ChartNodeAttr::addLayer, gantt.layer);
}

TEST(LoadedProject, IsEditedLikeTheOneThatWasSaved) {
  using Edit = void (*)(const Contents&);
  // The edits capture nothing and get all they need from Contents, so the same function runs on
  // the saved and the loaded project.
  const std::pair<const char*, Edit> edits[] = {
      {"nothing", [](const Contents&) {}},
      {"move", [](const Contents& c) { c.node(2).set(ChartNodeAttr::placeAt, c.row(7)); }},
      {"move the raised bar",
       [](const Contents& c) { c.node(1).set(ChartNodeAttr::placeAt, c.row(7)); }},
      {"move the free bar",
       [](const Contents& c) { c.node(3).set(ChartNodeAttr::placeAt, c.row(7)); }},
      {"drop the free bar",
       [](const Contents& c) { c.node(3).set(ChartNodeAttr::liesInCell, true); }},
      {"unmark",
       [](const Contents& c) { c.node(1).set(ChartNodeAttr::markWithLinks, MarkType::none); }},
      {"other data",
       [](const Contents& c) {
         // Takes over the data of the bar on the clipboard, which moves this one to days 17 to 19.
         c.node(2).set(NodeAttr::dataContainer, c.node(4).get(NodeAttr::dataContainer));
       }},
      {"other end", [](const Contents& c) { c.link(4).set(LinkAttr::successor, c.node(4)); }},
      {"delete a link", [](const Contents& c) { check(c.link(4).remove()); }},
      {"delete a bar", [](const Contents& c) { check(c.node(2).remove()); }},
      {"delete all", [](const Contents& c) { check(ycDeleteNode(c.project.client, c.nodes)); }},
      {"take all out",
       [](const Contents& c) { check(ycRemoveNode(c.project.client, c.chart, c.nodes)); }},
      {"empty", [](const Contents& c) { c.project.set(ProjectAttr::empty); }},
      {"paste",
       [](const Contents& c) {
         // Works only if the clipboard was saved as well. Bar 1 is the first child of bar 0, so
         // what is pasted before it takes that place.
         check(ycPasteNodes(c.project.client, c.node(4), int32_t(TreePlace::before), c.node(1)));
         EXPECT_EQ(c.node(0).get(NodeAttr::child[0]), c.node(4));
       }},
  };
  const ScratchFolder folder;
  const std::u16string file = (folder / "plan").u16string();
  for (const auto& [name, edit] : edits) {
    SCOPED_TRACE(name);
    // A new chart for each edit keeps the edits from adding up.
    const Gantt gantt(6);
    fill(gantt);
    Handle handle = 0;
    // Contents creates selectors and collections in its project, so saving first keeps them out of
    // the file.
    check(ycSaveProject(gantt.client, gantt.project, file.c_str()));
    check(ycLoadProject(gantt.client, file.c_str(), 0, &handle));
    const Contents saved(gantt.project), loaded(gantt.client.object<ProjectAttr>(handle));
    edit(saved);
    edit(loaded);
    EXPECT_TRUE(loaded.paint(gantt.width, gantt.height) == saved.paint(gantt.width, gantt.height));
    // The loaded project must also be removable after the edit, whatever state that left it in.
    EXPECT_EQ(loaded.project.remove(), Result::ok);
  }
}

}  // namespace
}  // namespace support
