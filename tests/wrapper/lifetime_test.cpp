/*
 * Pins down what happens when a wrapper or its engine object ends before the other. A wrapper that
 * created its object deletes it at its end, one made from a client and a handle only refers to it,
 * and detach() lets go without deleting. When the object goes first, its wrappers fall back to
 * handle 0, and later calls must fail without touching anything else. Inner scopes and unique_ptr
 * resets set the order of ends, and one test shuffles that order for many kinds of objects. The
 * last tests check which wrappers exist after a file has been loaded.
 */
#include <algorithm>
#include <random>

#include "scratch_folder.h"
#include "wrapper/layouters.h"
#include "wrapper/printing.h"
#include "wrapper/scheduling.h"
#include "wrapper/studio.h"

namespace wrapper {
namespace {

using Lifetime = Studio;

TEST_F(Lifetime, AWrapperThatOutlivesItsChartLeavesStrangersAlone) {
  auto other = std::make_unique<GfBarChart>(project);
  auto old = std::make_unique<GfHighlight>(*other);
  GfHighlight second(client, old->getHandle());
  // The chart takes its highlight along, so both the wrapper that created it and the one made from
  // its handle must lose their handles.
  other.reset();
  EXPECT_EQ(old->getHandle(), 0);
  EXPECT_EQ(second.getHandle(), 0);

  // One of these new highlights may well get the number that old once had. Ending old must not
  // delete any of them, which the loop proves by setting each one.
  std::vector<GfHighlight*> strangers;
  for (int i = 0; i < 50; ++i) strangers.push_back(&make<GfHighlight>(chart));
  old.reset();
  for (GfHighlight* look : strangers) EXPECT_EQ(look->set(HighlightAttr::lineColor, 3), Result::ok);
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

TEST_F(Lifetime, WithoutAHandleNoCallReachesTheTemplate) {
  const TimeUnit before = GfNode::defaults(client).get(NodeAttr::timeUnit);
  // The test writes minute through a dead wrapper, so the template must hold another value first,
  // or the comparison would prove nothing.
  ASSERT_NE(before, TimeUnit::minute);
  auto other = std::make_unique<GfProject>(client);
  GfLogicNode node(*other);
  GfSetDataContainer record(*other);
  node.setDataContainer(&record);
  other.reset();
  // The node's project is gone, so its handle is 0. The call has to fail instead of changing the
  // defaults of new nodes.
  EXPECT_EQ(node.set(NodeAttr::timeUnit, TimeUnit::minute), Result::wrongObject);
  EXPECT_FALSE(record.writeEntry(0, u"late"));
  EXPECT_EQ(GfNode::defaults(client).get(NodeAttr::timeUnit), before);

  // Shows that the template can be changed when it is addressed on purpose, so the unchanged value
  // above does not come from a setter without effect.
  GfNode::defaults(client).set(NodeAttr::timeUnit, TimeUnit::minute);
  EXPECT_EQ(GfNode::defaults(client).get(NodeAttr::timeUnit), TimeUnit::minute);
}

TEST_F(Lifetime, TheFirstWrapperIsFoundUntilItGoes) {
  auto first = std::make_unique<GfLogicNode>(project);
  const GfLink& relation = link(*first, make<GfLogicNode>(project));
  const Handle handle = first->getHandle();
  { const GfLogicNode passing(client, handle); }
  // Another wrapper for the same handle has come and gone in between. The engine must still lead
  // to the first one.
  EXPECT_EQ(relation.get(LinkAttr::predecessor), first.get());

  GfLogicNode second(client, handle);
  // detach() leaves the node in the engine, and from here on the remaining wrapper stands for it.
  first->detach();
  EXPECT_EQ(relation.get(LinkAttr::predecessor), &second);
}

TEST_F(Lifetime, OnlyAnOwnerDeletes) {
  auto layer = std::make_unique<GfLayer>(chart, LayerKind::line);
  { const GfLayer passing(client, layer->getHandle()); }
  const GfLayer second(client, layer->getHandle());
  // The passing wrapper has ended by now. That this call succeeds shows that it did not delete the
  // layer.
  EXPECT_EQ(layer->set(LayerAttr::height, 123), Result::ok);
  EXPECT_EQ(second.get(LayerAttr::height), 123);
  // This wrapper created the layer, so its end deletes it and second loses its handle.
  layer.reset();
  EXPECT_EQ(second.getHandle(), 0);
}

TEST_F(Lifetime, ALinkOutlivesItsNode) {
  auto node = std::make_unique<GfLogicNode>(project);
  GfLink& relation = link(*node, make<GfLogicNode>(project));
  // The link's predecessor goes, but the link itself stays readable and no error is left behind.
  node.reset();
  EXPECT_EQ(relation.tryGet(AnyObjectAttr::type), ObjectType::link);
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

TEST_F(Lifetime, KeptObjectsStayWithoutWrappers) {
  GfSetCollection all(project);
  Handle node = 0;
  {
    // The inner guard adds collections only for its own scope. When passing ends, only nodes are
    // still kept, so the collection is deleted with its wrapper while the node stays.
    const KeepEngineObjects outer(client, {ObjectType::node});
    { const KeepEngineObjects inner(client, {ObjectType::collection}); }
    // The temporary wrapper ends with this statement, so only the number is left to find the node
    // again.
    node = GfLogicNode(project).getHandle();
    GfSetCollection passing(project);
  }
  { GfLogicNode passing(project); }
  const auto count = [&](Criterion criterion) {
    GfSelector selector(project);
    selector.lookIn(SelectorSource::project, &project);
    selector.select(criterion);
    // The collection is used for every count, so members of an earlier one have to go first.
    all.clear();
    return all.add(selector);
  };
  // The one collection is all itself. Were the passing one still there, the count would be 2.
  EXPECT_EQ(count(Criterion::collections), 1);
  EXPECT_EQ(count(Criterion::nodes), 1);
  // This reads what the last count left in the collection, so the nodes have to be counted last.
  EXPECT_EQ(all.handles(), std::vector{node});
  EXPECT_EQ(client.getObjectByHandle(node), nullptr);
}

TEST_F(Lifetime, EmptyingAndRecreatingAProjectTakeHandlesAway) {
  GfLogicNode a(project), b(project);
  GfSetDataContainer record(project);
  const GfLink& relation = link(a, b);
  // This attribute is an action and takes no value. It removes nodes, links and containers but
  // leaves the chart.
  project.set(ProjectAttr::empty);
  // The handles joined by OR give 0 only if every one of them is 0.
  EXPECT_EQ(a.getHandle() | b.getHandle() | record.getHandle() | relation.getHandle(), 0);
  EXPECT_NE(chart.getHandle(), 0);

  // Recreating goes further than emptying: the chart loses its handle too, while the project
  // wrapper stays usable for new objects.
  EXPECT_EQ(project.recreate(), Result::ok);
  EXPECT_EQ(chart.getHandle(), 0);
  EXPECT_EQ(GfLogicNode(project).getParent(), &project);
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

// Holds under the sanitizers: nothing leaks, and nothing is used after its end.
TEST_F(Lifetime, EmptyingThroughASecondWrapperTakesHandlesAwayToo) {
  GfLink relation(project);
  // The temporary wrapper only refers to the project. relation was made through the fixture's
  // wrapper and must notice the change nevertheless.
  GfProject(client, project.getHandle()).set(ProjectAttr::empty);
  EXPECT_EQ(relation.getHandle(), 0);
}

TEST_F(Lifetime, AChartThatHasGoneDoesNotStandForAllCharts) {
  GfLogicNode node(project);
  auto& calendar = make<GfCalendar>(project);
  GfProject other(client);
  GfBarChart gone(other);
  // Recreating the other project leaves gone with handle 0. The call below must refuse such a
  // chart and must not treat it like a missing one, which would set the calendar on the node
  // itself.
  other.recreate();
  EXPECT_EQ(node.setCalendar(&gone, &calendar), Result::wrongObject);
  EXPECT_EQ(node.get(NodeAttr::calendar), nullptr);
}

// An object that is still in use may stay; any other failure comes from a stale handle.
struct StrictClient : GfClient {
  // Every reported error is checked as it arrives, so the test below needs no check after each
  // call.
  void setLastError(int32_t code, TextView) override { EXPECT_EQ(code, Result::stillInUse); }
};

TEST(Wrappers, EndInAnyOrder) {
  for (unsigned seed = 0; seed < 200; ++seed) {
    SCOPED_TRACE(seed);
    std::vector<std::unique_ptr<GfObject>> all;
    // The vector owns the object and the reference names it. When the vector grows only the
    // pointers move, so earlier references stay valid.
    const auto make = [&]<class T>(T* object) -> T& { return all.emplace_back(object), *object; };
    auto& client = make(new StrictClient);
    auto& project = make(new GfProject(client));
    auto& chart = make(new GfBarChart(project));
    auto &a = make(new GfLogicNode(project)), &b = make(new GfLogicNode(project));
    auto& relation = make(new GfLink(project));
    auto& layer = make(new GfLayer(chart, LayerKind::rectangle));
    relation.set(LinkAttr::predecessor, &a);
    relation.set(LinkAttr::successor, &b);
    a.setDataContainer(&make(new GfSetDataContainer(project)));
    a.in(chart).set(ChartNodeAttr::addLayer, &layer);
    layer.set(LayerAttr::hilite, &make(new GfHighlight(chart)));
    // Second wrappers for a node and a chart that already have one, so the shuffle may end either
    // of the two first.
    make(new GfLogicNode(client, a.getHandle()));
    make(new GfChart(client, chart.getHandle()));
    make(new GfPane(chart, make(new GfParentView(chart)))).getView();
    // This link lies in a net structure apart from the project's net but joins the same two nodes.
    auto& inStructure = make(new GfLink(make(new GfNetStructure(project))));
    inStructure.set(LinkAttr::predecessor, &a);
    inStructure.set(LinkAttr::successor, &b);
    auto& axis = make(new GfTimeAxis(project));
    auto& section = make(new GfSection(project, SectionKind::time));
    auto& scale = make(new GfTimeScale(chart));
    section.set(SectionAttr::startTime, u"01.01.2014;00:00:00;");
    axis.set(AxisAttr::startTime, u"01.01.2014;00:00:00;");
    axis.set(AxisAttr::endTime, u"01.02.2014;00:00:00;");
    axis.set(AxisAttr::addSection, &section);
    scale.set(ScaleAttr::axis, &axis);
    scale.insertRibbon(section, make(new GfRibbon(chart, RibbonKind::month)));
    auto& calendar = make(new GfCalendar(project));
    calendar.addProfile(nullptr, make(new GfWeekProfile(project)));
    make(new GfCalendarGrid(chart)).set(GridAttr::calendar, &calendar);
    make(new GfBandBox(chart)).set(BoxAttr::format, &make(new GfBoxFormat(chart)));
    chart.set(ChartAttr::pageLayout, &make(new GfPageLayout(chart)));
    chart.set(ChartAttr::backgroundGraphic, &make(new GfInclGraphic(chart)));
    make(new GfOrderedCollection(client)).add(a);
    make(new GfLegendNode(chart));
    make(new GfLinkRouter(chart));
    make(new GfObjectContainer(chart));
    make(new GfCellPosition(chart));
    make(new GfDCCarrier(project));
    make(new GfSystem(client));
    make(new GfPrinter(client));
    make(new GfLinkRouter(project));
    auto& scheduling = make(new GfgsClient(client));
    make(new GfgsNode(make(new GfgsProject(scheduling))));
    make(new GfgsScheduler(scheduling));

    // The seed fixes the order, and SCOPED_TRACE reports it with a failure, so a failing order can
    // be repeated.
    std::ranges::shuffle(all, std::mt19937(seed));
    // The witnesses belong to a client outside the shuffled set, so they do not depend on what has
    // already ended.
    GfClient stranger;
    for (; !all.empty(); all.pop_back()) {
      // A handle that was given back goes to the next object at once.
      GfProject& witness = *new GfProject(stranger);
      // Only the pointer is cleared here, and the element leaves the vector after the checks. That
      // is why the loop below has to skip a null entry.
      all.back().reset();
      // Fails if ending the wrapper above hit the witness through a handle that was no longer its
      // own.
      EXPECT_EQ(witness.set(ProjectAttr::name, u"here"), Result::ok);
      for (const auto& each : all) {
        if (each && each->getObjectType() != ObjectType::none)
          each->getParent();  // asks the engine
      }
      // Detaching first leaves the engine's project in place when the wrapper is deleted, so its
      // handle stays taken and the next witness needs another one.
      witness.detach();
      delete &witness;
    }
  }
}

TEST_F(Lifetime, LoadedObjectsHaveWrappersOfTheirOwnClasses) {
  auto& axis = make<GfTimeAxis>(project);
  axis.set(AxisAttr::startTime, u"01.01.2020;00:00:00;");
  axis.set(AxisAttr::endTime, u"01.01.2021;00:00:00;");
  for (const TextView start : {u"01.01.2020;00:00:00;", u"01.06.2020;00:00:00;"}) {
    auto& section = make<GfSection>(project, SectionKind::time);
    section.set(SectionAttr::startTime, start);
    section.set(SectionAttr::startTime, u"01.01.2014;00:00:00;");
    axis.set(AxisAttr::startTime, u"01.01.2014;00:00:00;");
    axis.set(AxisAttr::endTime, u"01.02.2014;00:00:00;");
    axis.set(AxisAttr::addSection, &section);
  }
  make<GfLayer>(chart, LayerKind::line);
  make<GfValueLine>(chart);
  make<GfTimeRibbon>(chart, RibbonKind::week);
  link(make<GfLogicNode>(project), make<GfLogicNode>(project));
  const ScratchFolder folder;
  const Text file = (folder / "project").u16string();
  // Everything after this reads the file, so the test stops here if saving fails.
  ASSERT_EQ(client.saveProject(project, file), Result::ok);

  const std::unique_ptr<GfProject> loaded = client.loadProject(file);
  ASSERT_TRUE(loaded);
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
  // The first parameter only gives the type T and its value is not used, so a null pointer will
  // do. The lambda expects exactly one match with a wrapper of class T. Otherwise it throws, which
  // ends the test before front() is called on an empty vector.
  const auto find = [&]<class T>(T*, SelectorSource source, GfObject& where, Criterion criterion) {
    GfSelector selector(*loaded);
    selector.lookIn(source, &where);
    selector.select(criterion);
    GfOrderedCollection found(*loaded);
    found.add(selector);
    const std::vector<T*> items = found.items<T>();
    if (items.size() != 1) throw std::logic_error(typeid(T).name());
    return items.front();
  };
  using enum Criterion;
  // The loaded chart comes first because the next searches look inside it.
  GfChart& itsChart = *find(&chart, SelectorSource::project, *loaded, charts);
  find(static_cast<GfLayer*>(nullptr), SelectorSource::chart, itsChart, layers);
  find(static_cast<GfValueLine*>(nullptr), SelectorSource::chart, itsChart, valueLines);
  EXPECT_EQ(find(static_cast<GfTimeRibbon*>(nullptr), SelectorSource::chart, itsChart, ribbons)
                ->get(RibbonAttr::kind),
            RibbonKind::week);
  EXPECT_TRUE(find(static_cast<GfLink*>(nullptr), SelectorSource::mainNet, *loaded, links)
                  ->get(LinkAttr::successor));
  // Both sections must hang on the loaded axis, reached by walking from the first to the next.
  EXPECT_EQ(find(&axis, SelectorSource::project, *loaded, axes)
                ->getAll(AxisAttr::firstSection, AxisAttr::nextSection)
                .size(),
            2u);

  // A failed load answers with a null pointer.
  EXPECT_FALSE(client.loadProject(file + u".missing"));
}

TEST_F(Lifetime, ObjectsThatAFileReplacesLoseTheirWrappers) {
  chart.set(ChartAttr::hiliteTableType, int(Identification::byName));
  GfHighlight saved(chart);
  saved.setID(u"saved");
  saved.set(HighlightAttr::lineColor, 3);
  const ScratchFolder folder;
  const Text file = (folder / "looks").u16string();
  ASSERT_EQ(chart.saveChartObjects(file, ChartGroups::highlights), Result::ok);
  // Created after saving, so the file does not contain it.
  GfHighlight later(chart);
  later.setID(u"later");
  later.set(ObjectAttr::userValue, int64_t{77});

  // The file replaces the highlight it contains, so the wrapper of the old one loses its handle.
  // The later highlight is not in the file and keeps its user value.
  EXPECT_EQ(chart.loadChartObjects(file, ChartGroups::highlights, true), Result::ok);
  EXPECT_EQ(saved.getHandle(), 0);
  EXPECT_EQ(later.get(ObjectAttr::userValue), 77);
  // The lookup leads to a new wrapper for the loaded object. The cast gives null if that is
  // missing or of another class, and the assertion then stops the test before it is used.
  const auto* const loaded = dynamic_cast<GfHighlight*>(
      GfSystem(client).getObjectByID(chart, ObjectType::highlight, u"saved"));
  ASSERT_TRUE(loaded);
  EXPECT_EQ(loaded->get(HighlightAttr::lineColor), 3);
  EXPECT_NE(chart.loadChartObjects(file + u".missing", ChartGroups::highlights, true), Result::ok);
}

}  // namespace
}  // namespace wrapper
