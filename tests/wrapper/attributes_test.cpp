/*
 * Checks how typed attributes are written and read through the wrapper classes, first at compile
 * time and then against live objects. The static assertions settle which pairs of name and value
 * type a class accepts. The runtime tests write through one wrapper or method and read back
 * through another, so conversions and the shared state behind a handle are tested together. Tests
 * of the Attributes suite use the client, project and chart of the fixture, while the thread test
 * builds its own chain of objects in each round.
 */
#include <thread>

#include "wrapper/layouters.h"
#include "wrapper/studio.h"

namespace wrapper {
namespace {

// What must not compile.
template <class Object, const auto& name, class... Value>
constexpr bool kCanSet = requires(Object& object, Value... value) {
  // The pack may be empty, so the same check also covers set(name) without a value. A call that
  // does not compile makes the constant false instead of breaking the build.
  object.set(name, value...);
};
template <class Object, const auto& name>
constexpr bool kCanGet = requires(Object& object) {
  object.get(name);
};

static_assert(kCanSet<GfLayer, LayerAttr::height, int>);
static_assert(!kCanSet<GfLayer, HighlightAttr::lineColor, int>);
// C++ would convert a double or a std::size_t to int silently, so these two lines make sure that
// set() refuses such narrowing.
static_assert(!kCanSet<GfLayer, LayerAttr::height, double>);
static_assert(!kCanSet<GfLayer, LayerAttr::height, std::size_t>);
static_assert(!kCanSet<GfLayer, LayerAttr::height>);
static_assert(!kCanSet<GfLayer, LayerAttr::kind, int>);
static_assert(kCanSet<GfLayer, LayerAttr::hilite, GfHighlight*>);
static_assert(!kCanSet<GfLayer, LayerAttr::hilite, GfLayer*>);
static_assert(!kCanSet<GfChart, ChartAttr::layoutOn, const char16_t*>);
static_assert(!kCanSet<GfChart, ChartAttr::width, int>);
static_assert(!kCanGet<GfChart, ChartAttr::addChild>);
// An attribute that depends on the chart cannot be read from the node alone. The aspect type
// accepts it, and the tests below get at such attributes through in(chart).
static_assert(!kCanGet<GfNode, ChartNodeAttr::visible>);
static_assert(kCanGet<AspectOf<ChartNodeAttr>, ChartNodeAttr::visible>);

using Attributes = Studio;

TEST_F(Attributes, ErrorsReachTheirOwnClientUnlessTheyAreQuiet) {
  GfClient second;
  GfProject itsProject(second);
  GfBarChart itsChart(itsProject);
  {
    // The nested guard ends before the failing call, so this also checks that leaving an inner
    // guard does not lift the outer one.
    const QuietErrors quiet(second);
    { const QuietErrors nested(second); }
    EXPECT_EQ(GfLayer(itsChart, LayerKind{4}).getHandle(), 0);
  }
  EXPECT_EQ(second.getLastErrorCode(), Result::ok);
  // The same refused layer kind, now without a guard, must leave its code in second, while the
  // fixture's client still reports ok.
  EXPECT_EQ(GfLayer(itsChart, LayerKind{4}).getHandle(), 0);
  EXPECT_EQ(second.getLastErrorCode(), Result::unknownLayerKind);
  EXPECT_EQ(second.getLastErrorText(), u"Class 109:  ");
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
  EXPECT_EQ(client.getLastErrorText(), u"No Error!");
}

// Thread number wanted provokes that many errors per round, so thread 3 expects exactly 3 and
// thread 0 none. An error delivered to the wrong client would make one count too high or another
// too low.
TEST(Clients, GetOnlyTheirOwnErrorsOnEightThreads) {
  struct Counting : GfClient {
    void setLastError(int32_t, TextView) override { ++errors; }
    int errors = 0;
  };
  // A std::jthread joins in its destructor, so the test does not return before all threads have
  // ended.
  std::vector<std::jthread> threads;
  for (int wanted = 0; wanted < 8; ++wanted) {
    // The number is captured by value because the loop goes on changing its variable while the
    // thread runs.
    threads.emplace_back([wanted] {
      for (int round = 0; round < 20; ++round) {
        Counting client;
        GfProject project(client);
        GfBarChart chart(project);
        for (int i = 0; i < wanted; ++i) GfLayer(chart, LayerKind{4});
        EXPECT_EQ(client.errors, wanted);
      }
    });
  }
}

TEST_F(Attributes, MomentsCrossAsSecondsOrTextsWhateverTheClientsMode) {
  client.set(ClientAttr::timeMode, TimeMode::object);
  GfValueLine line(chart);
  // Noon of the date text in the next line, in seconds. The attribute takes a text or a number,
  // and get() answers with seconds after either.
  constexpr uint32_t kNoon = 3581665200;
  line.set(ValueLineAttr::date, u"01.07.2014;12:00:00;");
  EXPECT_EQ(line.get(ValueLineAttr::date), kNoon);
  line.set(ValueLineAttr::date, kNoon + 60);
  EXPECT_EQ(line.get(ValueLineAttr::date), kNoon + 60);
  // Reading and writing moments must not leave the client in another mode than the one set at the
  // start.
  EXPECT_EQ(client.get(ClientAttr::timeMode), TimeMode::object);
}

// Handle 0 stands for no object, so each read fails and gives a fixed answer for its type: -1 for
// the row kind, a null pointer for the node. Only tryGet() lets the caller tell a failure from a
// real value.
TEST_F(Attributes, GettersThatFailAnswerTheirStartValues) {
  const GfCellPosition position(client, 0);
  EXPECT_EQ(position.get(PositionAttr::value), GfPosition::kUnreadable);
  EXPECT_EQ(position.get(PositionAttr::rowKind), BandKind{-1});
  EXPECT_EQ(position.get(PositionAttr::clusterNode), nullptr);
  EXPECT_EQ(position.getCode(PositionAttr::addressing), 0);
  EXPECT_FALSE(position.tryGet(PositionAttr::seconds));
  EXPECT_EQ(GfBoxFormat(chart).field(u"missing").get(FieldAttr::dataField), -1);
  EXPECT_EQ(GfClient(u"").get(ClientAttr::fontHeight, u"Arial") > 0, true);
}

// One number holds both the shape and its corners. After 20482 is set, the corners read as 5, and
// the shape reads as the rectangle combined with them, not as the bare rectangle.
TEST_F(Attributes, TheShapeOfALayerCarriesItsCorners) {
  GfLayer layer(chart, LayerKind::rectangle);
  layer.set(LayerAttr::shape, LayerShape{20482});
  EXPECT_EQ(layer.get(LayerAttr::roundCorners), RoundCorners{5});
  EXPECT_EQ(layer.get(LayerAttr::shape), withCorners(LayerShape::rectangle, RoundCorners{5}));
}

TEST_F(Attributes, FiscalRibbonsCountYearsAndQuarters) {
  GfTimeRibbon ribbon(chart, GfRibbon::kFiscalYears);
  // A plain ribbon wrapper on the same handle shows what the engine stores, without the conversion
  // to fiscal units.
  GfRibbon inEngine(client, ribbon.getHandle());
  ribbon.set(RibbonAttr::majorInterval, 2);
  EXPECT_EQ(inEngine.get(RibbonAttr::majorInterval), 24);
  EXPECT_EQ(inEngine.get(RibbonAttr::kind), RibbonKind::month);
  // 25 months are no whole number of years. The fiscal wrapper rounds down, 25 / 12 = 2.
  inEngine.set(RibbonAttr::majorInterval, 25);
  EXPECT_EQ(ribbon.get(RibbonAttr::majorInterval), 2);
  ribbon.set(RibbonAttr::kind, GfRibbon::kFiscalQuarters);
  EXPECT_EQ(ribbon.get(RibbonAttr::kind), GfRibbon::kFiscalQuarters);
  // Quarters are counted in the same way, with three months each: 7 / 3 = 2.
  inEngine.set(RibbonAttr::majorInterval, 7);
  EXPECT_EQ(ribbon.get(RibbonAttr::majorInterval), 2);
}

TEST_F(Attributes, FormatsNameTheirFields) {
  GfBoxFormat format(chart);
  format.set(FormatAttr::layoutDefinition, u"[[$a/$bb//$c]]");
  // Each name starts after a dollar sign and ends before the slash or bracket, and the names come
  // in the order of the definition.
  EXPECT_EQ(format.fieldNames(), (std::vector<Text>{u"a", u"bb", u"c"}));
  // field() without a name addresses all fields, which is why c has the size 20 further down.
  format.field().set(FieldAttr::fontSize, 20);
  format.field(u"bb").set(FieldAttr::constantText, u"text");
  EXPECT_EQ(format.field(u"c").get(FieldAttr::fontSize), 20);
  EXPECT_EQ(format.field(u"bb").get(FieldAttr::constantText), u"text");
  format.set(AnyObjectAttr::name, u"title");
  EXPECT_EQ(format.get(AnyObjectAttr::name), u"title");
}

TEST_F(Attributes, ACopyOfAHighlightIsOneOfItsOwn) {
  GfHighlight look(chart);
  look.set(HighlightAttr::fillColor, 5);
  const std::unique_ptr<GfHighlight> copy = look.copy();
  // Changing the original after copying shows that the two share no state: the copy stays at 5.
  look.set(HighlightAttr::fillColor, 6);
  EXPECT_EQ(copy->get(HighlightAttr::fillColor), 5);
  EXPECT_EQ(copy->getParent(), &chart);
}

TEST_F(Attributes, ABarAndALinkChangeTheirWholeLookAtOnce) {
  GfLogicNode &from = make<GfLogicNode>(project), &to = make<GfLogicNode>(project);
  const GfLayer &task = make<GfLayer>(chart, LayerKind::rectangle),
                &mark = make<GfLayer>(chart, LayerKind::symbol);
  const GfLayer* const one[] = {&task};
  const GfLayer* const two[] = {&mark, &task};
  // The result tells whether an earlier set of layers gave way to a different one. First layers
  // and a repeated set both answer false, and going from one layer to two answers true.
  EXPECT_FALSE(from.setLayers(chart, one));  // it had none
  EXPECT_FALSE(from.setLayers(chart, one));
  EXPECT_TRUE(from.setLayers(chart, two));
  EXPECT_EQ(from.getLayers(chart).size(), 2u);
  // A node given an empty list of layers still counts as being in the chart.
  EXPECT_FALSE(to.setLayers(chart, {}));
  EXPECT_TRUE(to.in(chart).get(ChartNodeAttr::isInChart));

  GfLink& line = link(from, to);
  GfHighlight &thin = make<GfHighlight>(chart), &thick = make<GfHighlight>(chart);
  const GfLinkRouter& router = make<GfLinkRouter>(project);
  // Both highlights are attached beforehand, so the check below proves that setLook() replaces the
  // list and does not add to it.
  for (const GfHighlight* const look : {&thin, &thick}) line.addHighlight(chart, *look);
  // The symbols go from 0 and 40 to 40 and 0, so the second pass must overwrite both ends of a
  // link that already has a look.
  for (const int symbol : {0, 40}) {
    EXPECT_EQ(line.setLook(chart, {thick, symbol, 40 - symbol, router, RoutingKind::direct}),
              Result::ok);
    const auto shown = line.in(chart);
    EXPECT_EQ(shown.getAll(ChartLinkAttr::firstHilite, ChartLinkAttr::nextHilite),
              std::vector<GfHighlight*>{&thick});
    EXPECT_EQ(shown.get(ChartLinkAttr::startSymbol), symbol);
    EXPECT_EQ(shown.get(ChartLinkAttr::endSymbol), 40 - symbol);
    EXPECT_EQ(shown.get(ChartLinkAttr::linkType), &router);
    EXPECT_EQ(shown.get(ChartLinkAttr::routingKind), RoutingKind::direct);
  }
}

}  // namespace
}  // namespace wrapper
