/*
 * Asks what lies under given pixels of a Gantt view: objects, ribbons, hot regions, layers, fields
 * and shaded intervals. The fixture draws one bar in row 2 from day 2 to day 12, and its helpers
 * wrap the calls and check that they succeed. Most tests then vary x along the middle of that row.
 * Layer searches continue from one call to the next, so the order of those expectations matters.
 * The last test calls the functions directly to compare their result codes.
 */
#include "vocabulary/identify.h"

#include <gtest/gtest.h>

#include "support/bars.h"
#include "vocabulary/object_type.h"

namespace support {
namespace {

struct Identify : testing::Test {
  const Gantt gantt;
  const Object<NodeAttr> node = gantt.addBar(2, 2, 12, u"Name");
  const int y = Gantt::middleOf(2);

  // Both outputs start at -1, so a call that wrote nothing could not pass for "none", which is
  // expected as type none with object 0.
  std::pair<ObjectType, Handle> objectAt(int x, int atY) const {
    int32_t type = -1;
    Handle object = -1;
    check(ycIdentifyObject(gantt.client, gantt.view, x, atY, &type, &object));
    return {ObjectType{type}, object};
  }
  std::u16string fieldAt(int x, Handle object) const {
    // The text is filled beforehand, so an empty name in a test proves that the call wrote one.
    // The 20 passed below is the size of this array.
    char16_t name[20] = u"unset";
    check(ycIdentifyField(gantt.client, gantt.view, x, y, object, 20, name));
    return name;
  }
  std::pair<Handle, HotRegion> layerAt(int x, LayerSearch search) const {
    Handle layer = -1;
    int32_t region = -1;
    check(ycIdentifyLayer(gantt.client, gantt.view, x, y, int(search), node, &layer, &region));
    return {layer, HotRegion{region}};
  }
};

TEST_F(Identify, FindsWhatLiesUnderAPixel) {
  const auto box = gantt.addTableRow(2, u"Name");
  EXPECT_EQ(objectAt(Gantt::xOf(5), y), std::pair(ObjectType::node, node.handle));
  EXPECT_EQ(objectAt(50, y), std::pair(ObjectType::box, box.handle));
  // Day 15 lies past the end of the bar at day 12, and x = -5 lies left of the view.
  EXPECT_EQ(objectAt(Gantt::xOf(15), y), std::pair(ObjectType::none, 0));
  EXPECT_EQ(objectAt(-5, y), std::pair(ObjectType::none, 0));

  Handle ribbon = 0;
  check(ycIdentifyRibbon(gantt.client, gantt.view, Gantt::xOf(5.5), Gantt::middleOf(1), gantt.scale,
                         &ribbon));
  EXPECT_EQ(ribbon, gantt.ribbon);
}

TEST_F(Identify, TellsHotRegionsOfNodesThatTheChartHas) {
  const auto regionAt = [&](int x, Handle object) {
    // The start value is part of the test: for a node that was never placed the call succeeds and
    // leaves the -1 as it is.
    int32_t region = -1;
    check(ycIdentifyHotRegion(gantt.client, gantt.view, x, y, object, &region));
    return HotRegion{region};
  };
  EXPECT_EQ(regionAt(Gantt::xOf(2.5), node), HotRegion::left);
  EXPECT_EQ(regionAt(Gantt::xOf(11.5), node), HotRegion::right);
  EXPECT_EQ(regionAt(3, 0), HotRegion::left) << "of the view";
  EXPECT_EQ(regionAt(3, gantt.layer), HotRegion::none);
  EXPECT_EQ(regionAt(3, gantt.project.create<NodeAttr>(NodeKind::standard)), HotRegion{-1});

  // The node belongs to another project of the same client, and that alone makes it foreign.
  const auto foreign = gantt.client.create<ProjectAttr>().create<NodeAttr>(NodeKind::standard);
  int32_t region = 0;
  EXPECT_EQ(ycIdentifyHotRegion(gantt.client, gantt.view, 0, 0, foreign, &region),
            Result::foreignObject);
}

TEST_F(Identify, StepsThroughLayersWithOrWithoutTheirLabels) {
  using enum LayerSearch;
  // The format puts the field "in" inside the bar and "after" to its right. Day 12.5 is past the
  // bar's end, so only the label can be hit there.
  const auto upper = newLayer(gantt, LayerKind::rectangle, 0)
                         .set(LayerAttr::labelFormat, newLabel(gantt, u"[[$in]]$after"));
  node.set(ChartNodeAttr::addLayer, upper);
  const int onBar = Gantt::xOf(7), onLabel = Gantt::xOf(12.5);
  // A search for next without an earlier first finds nothing. After first gives the added layer,
  // next gives the Gantt's own layer and then 0 at the end. Moving or adding a search here changes
  // what the following ones return.
  EXPECT_EQ(layerAt(onBar, next), std::pair(0, HotRegion::none));
  EXPECT_EQ(layerAt(onBar, first), std::pair(upper.handle, HotRegion::center));
  EXPECT_EQ(layerAt(onBar, next).first, gantt.layer);
  EXPECT_EQ(layerAt(onBar, next).first, 0);
  EXPECT_EQ(layerAt(onLabel, first).first, 0);
  EXPECT_EQ(layerAt(onLabel, firstWithLabels).first, upper);

  EXPECT_EQ(fieldAt(onBar, upper), u"in");
  EXPECT_EQ(fieldAt(onLabel, upper), u"after");
  EXPECT_EQ(fieldAt(onBar, gantt.layer), u"");

  node.set(ChartNodeAttr::removeLayer, upper);
  EXPECT_EQ(upper.remove(), Result::ok) << "having been found does not keep it";
}

TEST_F(Identify, NamesTheFieldsOfNodesAndBoxes) {
  // The bar's middle is day 7, so day 9 falls in "right", while day 1.5 is before the bar and
  // falls in "before".
  node.set(ChartNodeAttr::format, newLabel(gantt, u"$before[[$left/$right]]"));
  EXPECT_EQ(fieldAt(Gantt::xOf(1.5), node), u"before");
  EXPECT_EQ(fieldAt(Gantt::xOf(9), node), u"right");
  EXPECT_EQ(fieldAt(Gantt::xOf(20), node), u"");
  EXPECT_EQ(fieldAt(50, gantt.addTableRow(2, u"Name")), u"00");
}

TEST_F(Identify, NamesTheFieldOfASampleInALegend) {
  const auto sample = gantt.project.create<NodeAttr>(NodeKind::legend).in(gantt.chart);
  const auto format = newLabel(gantt, u"[[$left/$right]]");
  format.field().set(FieldAttr::width, 30 * Gantt::pixel);
  sample.set(ChartNodeAttr::format, format);
  const auto legend = gantt.chart.create<FormatAttr>(FormatKind::box)
                          .set(FormatAttr::layoutDefinition, u"[[&sample]]");
  // The box shows the node in its field "sample", and the node's format has fields of its own. The
  // call is given the outer name and answers with the inner one, "right".
  legend.field(u"sample").set(FieldAttr::legendNode, sample);
  const auto box = gantt.chart.create<BoxAttr>(BoxMode::inRow)
                       .set(BoxAttr::format, legend)
                       .set(BoxAttr::placeAt, gantt.cell(Gantt::tableColumn, 2));
  char16_t name[20] = u"unset";
  check(ycIdentifyLegendField(gantt.client, gantt.view, 50, y, box, u"sample", 20, name));
  EXPECT_EQ(std::u16string(name), u"right");
}

TEST_F(Identify, FindsTheIntervalThatAGridShades) {
  const auto grid = gantt.chart.create<GridAttr>(GridKind::calendar)
                        .set(GridAttr::calendar, newWorkWeek(gantt))
                        .set(GridAttr::addSection, gantt.section)
                        .set(GridAttr::identifiable, true)
                        .set(GridAttr::fromPosition, gantt.cell(Gantt::timeColumn, 2))
                        .set(GridAttr::toPosition, gantt.cell(Gantt::timeColumn, 4));
  // The call writes the start of the interval into this object: a hit at day 5.5 gives day 5. The
  // returned interval handle is not checked.
  const auto start = gantt.project.create<TimeAttr>(TimeKind::moment);
  Handle interval = 0;
  check(
      ycIdentifyInterval(gantt.client, gantt.view, Gantt::xOf(5.5), y, grid, start, 0, &interval));
  EXPECT_EQ(start.get(TimeAttr::seconds), Gantt::secondsOf(5));
}

TEST_F(Identify, RefusesWhatItCannotAnswer) {
  const Client& client = gantt.client;
  const Handle view = gantt.view, unplaced = gantt.project.create<NodeAttr>(NodeKind::standard);
  const Handle link = gantt.addLink(node, gantt.addBar(3, 14, 16));
  // The click below expects second to be -1 still, so this also relies on the refused layer
  // searches leaving it alone.
  int32_t first = -1, second = -1;
  char16_t name[20];
  EXPECT_EQ(ycIdentifyLayer(client, view, 0, 0, 2, node, &first, &second), Result::unknownMode);
  EXPECT_EQ(ycIdentifyLayer(client, view, 0, 0, 3, unplaced, &first, &second), Result::noBarNode);
  EXPECT_EQ(ycIdentifyField(client, view, 0, 0, gantt.axis, 20, name), Result::wrongClass);
  EXPECT_EQ(ycIdentifyLegendField(client, view, 0, 0, node, u"", 20, name), Result::unknownField);
  EXPECT_EQ(ycIdentifyLegendField(client, view, 0, 0, node, u"a", 20, name), Result::wrongClass);
  EXPECT_EQ(ycIdentifyLinkRegion(client, view, 0, 0, link, &first), Result::unknownChartKind);

  EXPECT_EQ(ycProcessClick(client, view, u"TS", 0, 0, -1, &first, &second), Result::ok);
  EXPECT_EQ(std::pair(first, second), std::pair(0, -1)) << "no sash, and the object is left alone";
  EXPECT_EQ(ycProcessClick(client, view, u"TX", 0, 0, -1, &first, &second), Result::emptyText);
  // Unlike the click before it, this refused one does write the object: second goes from -1 to 0.
  EXPECT_EQ(second, 0);
}

}  // namespace
}  // namespace support
