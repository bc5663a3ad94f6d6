// Calls at random, with right, wrong, dead and foreign handles and odd values. Each must answer a
// code; the sanitizers judge the rest. After each round some nodes and links of sound charts change
// before the eyes of windows, which must look as if all had been painted anew.
//
//   RANDOM_ROUNDS=500    runs a million calls         RANDOM_SEED=7    starts with that round
//   RANDOM_CALLS=150     ends each round early        RANDOM_TRACE=1   prints each call

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <map>
#include <random>
#include <set>
#include <tuple>

#include "api/panes/pane_control.h"
#include "api/typed/links.h"
#include "api/typed/nodes.h"
#include "api/typed/objects.h"
#include "api/typed/rows.h"
#include "canvas/output_type.h"
#include "foundation/core/guards.h"
#include "platform/graphics/device_context.h"
#include "scratch_folder.h"
#include "support/gantt.h"
#include "support/pane.h"
#include "vocabulary/calendar.h"
#include "vocabulary/curve.h"
#include "vocabulary/layouter.h"
#include "vocabulary/page_layout.h"
#include "vocabulary/phantom.h"
#include "vocabulary/structure.h"
#include "vocabulary/system.h"

namespace support {
namespace {

// An unset variable gives the default. A text that does not start with a number gives 0, as
// std::atoi does, which turns tracing off or leaves no rounds to run.
int setting(const char* name, int otherwise) {
  const char* const text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

// A kind of object, and what is found out about it before the first round.
struct KindOfObject {
  const Functions& functions;
  ObjectType type;
  ObjectType parent;
  std::vector<int32_t> kinds;
  std::vector<std::pair<int32_t, ObjectType>> settable = {};  // with the type of a good value
  // The ids that explore could read without the answer unknownAttribute, on at least one of the
  // kinds.
  std::vector<int32_t> readable = {};
};

// Names selects the table of functions through which such objects are created, read and set. Types
// without kinds of their own keep the single code 0.
template <class Names>
KindOfObject kind(ObjectType type, ObjectType parent, std::vector<int32_t> kinds = {0}) {
  return {functionsOf<Names>(), type, parent, std::move(kinds)};
}

// A code that is listed twice is drawn twice as often: a node gets kind 1 in two of seven cases.
// The entries with parent none must have no function to create objects, since sampleOf would look
// for their parent in an empty list. Fields and bands therefore borrow the formats and positions
// that are known already.
std::vector<KindOfObject> allKinds() {
  using enum ObjectType;
  return {
      kind<ClientAttr>(client, none),
      kind<ProjectAttr>(project, client),
      kind<ChartAttr>(chart, project, {1, 2, 3, 4}),
      kind<ViewAttr>(view, chart, {1, 2, 3, 4}),
      kind<NodeAttr>(node, project, {1, 1, 115, 116, 117, 141, 160}),
      kind<LinkAttr>(link, project, {119, 119, 100, 1}),
      kind<StructureAttr>(structure, project, {1, 2}),
      kind<LayouterAttr>(layouter, project, {1, 2, 13, 1288}),
      kind<DataContainerAttr>(dataContainer, project, {1, 1, 3, 4}),
      kind<CollectionAttr>(collection, project, {1, 2}),
      kind<DictionaryAttr>(dictionary, client, {1, 2}),
      kind<SelectorAttr>(selector, project, {1, 2, 3, 4, 5, 6}),
      kind<HighlightAttr>(highlight, chart),
      kind<FormatAttr>(format, chart, {1, 2, 3, 4}),
      kind<FieldAttr>(format, none),
      kind<LayerAttr>(layer, chart, {1, 2, 3}),
      kind<SymbolAttr>(symbol, project, {0, 5}),
      kind<GraphicAttr>(graphic, project),
      kind<BoxAttr>(box, chart, {1, 2, 3, 1190}),
      kind<ContainerAttr>(container, chart, {112}),
      kind<PositionAttr>(position, chart, {120, 121, 121, 145, 162}),
      kind<BandAttr>(position, none),
      kind<RectAttr>(rect, chart, {0, 4}),
      kind<FrameAttr>(frame, chart, {1, 142}),
      kind<AreaAttr>(area, chart, {0, 1, 2}),
      kind<AxisAttr>(axis, project, {131, 147}),
      kind<SectionAttr>(section, project, {149, 150}),
      kind<ScaleAttr>(scale, chart, {133, 151, 161}),
      kind<RibbonAttr>(ribbon, chart, {1, 3, 4, 5, 6, 12, 138, 139, 152, 1032, 1504}),
      kind<GridAttr>(grid, chart, {1, 2, 12, 139, 1196}),
      kind<ValueLineAttr>(valueLine, chart, {136, 156}),
      kind<CurveAttr>(curve, chart, {214, 215, 216}),
      kind<CalendarAttr>(calendar, project, {1, 139}),
      kind<ProfileAttr>(profile, project, {1, 2, 3, 4, 5}),
      kind<IntervalAttr>(interval, project),
      kind<TimeAttr>(time, project, {1, 2}),
      kind<PageLayoutAttr>(pageLayout, chart),
      kind<PhantomAttr>(phantom, chart, {2, 3, 101, 101, 104, 105, 129, 153}),
      kind<PrinterAttr>(printer, client),
  };
}

// The second and third bar share row 3 and overlap, as 7 to 9 lies within 2 to 20, and both are
// linked to the first. The cells alternate between the columns: row 1 gets one in column 2, row 2
// one in column 1, and so on.
void addBars(const Gantt& gantt) {
  const auto label = gantt.chart.create<FormatAttr>(FormatKind::layer);
  label.set(FormatAttr::layoutDefinition, u"[[$00]$01]").field(u"00").set(FieldAttr::dataField, 0);
  gantt.layer.set(LayerAttr::labelFormat, label);
  const auto first = gantt.addBar(2, 1, 5, u"first");
  gantt.addLink(first, gantt.addBar(3, 7, 9, u"second"));
  gantt.addLink(first, gantt.addBar(3, 2, 20, u"third"));
  for (int row = 1; row <= 4; ++row) gantt.addTableRow(row, u"1");
  for (int row = 1; row <= 4; ++row) gantt.cell(1 + row % 2, row);
}

// The bars as a net, with two of them in a cluster inside of another one.
void addNet(const Gantt& gantt) {
  const auto chart =
      gantt.project.create<ChartAttr>(ChartKind::net).set(ChartAttr::autoExtend, true);
  const auto clusters = gantt.project.create<StructureAttr>(StructureKind::tree);
  const auto join = [](const Object<LinkAttr>& link, Handle from, Handle to) {
    link.set(LinkAttr::predecessor, from).set(LinkAttr::successor, to);
  };
  // The first pass puts this node and a new member into a cluster. The second pass puts that
  // cluster and another member into an outer one, because inner then stands for the cluster just
  // made.
  Handle inner = gantt.project.create<NodeAttr>(NodeKind::inNet);
  for (int depth = 0; depth < 2; ++depth) {
    const Handle cluster = gantt.project.create<NodeAttr>(NodeKind::cluster);
    const Handle member = gantt.project.create<NodeAttr>(NodeKind::inNet);
    for (const Handle each : {inner, member})
      join(clusters.create<LinkAttr>(LinkKind::standard), cluster, each);
    // Each member gets a link to itself and one to what is inner so far. In the second pass the
    // latter leads to a whole cluster.
    for (const Handle to : {member, inner})
      join(gantt.project.create<LinkAttr>(LinkKind::inNet), member, to);
    inner = cluster;
  }
  const auto layouter = gantt.project.create<NodeLayouterAttr>(LayouterKind::netNodes);
  layouter.set(NodeLayouterAttr::clusterStructure, clusters);
  check(ycPosNodesByLayouter(gantt.client, layouter, chart, 0, 0, 0));
  chart.create<ViewAttr>(ViewKind::chart);
  for (int band = 1; band <= 3; ++band) {
    check(ycSetPosition(gantt.client, 0, chart.create<PositionAttr>(PositionKind::cell),
                        int(Coordinates::bandNumbers), band, band));
  }
}

// Two children a node, and lists from the second level on.
void addTree(const Gantt& gantt) {
  const auto chart = gantt.project.create<ChartAttr>(ChartKind::tree);
  chart.set(ChartAttr::showsExpandButtons, true);
  std::vector<Object<NodeAttr>> nodes;
  // Node i hangs below node (i - 1) / 2, which has a smaller index and so is already in the tree.
  // Nodes 1 and 2 are children of 0, 3 and 4 of 1, 5 and 6 of 2, and 7 of 3. Node 0 is inserted
  // with parent 0 and becomes the root.
  for (int i = 0; i < 8; ++i) {
    nodes.push_back(gantt.project.create<NodeAttr>(NodeKind::inTree).in(chart));
    check(ycInsertNode(gantt.client, nodes[i], int(TreePlace::lastChild),
                       i == 0 ? 0 : nodes[(i - 1) / 2].handle));
  }
  nodes[1].set(ChartNodeAttr::arrangement, TreeArrangement::vertical);
  chart.create<ViewAttr>(ViewKind::chart);
}

void addGrids(const Gantt& gantt) {
  const auto week = gantt.project.create<ProfileAttr>(ProfileKind::week);
  week.set(ProfileAttr::addNonWorkTime,
           gantt.project.create<TimeAttr>(TimeKind::recurrent).set(TimeAttr::weekday, 7));
  const auto calendar = gantt.project.create<CalendarAttr>();
  check(ycAddProfile(gantt.client, calendar, 0, 0, week));
  // Both grids cover the same cells, from row 2 to row 4 in column 2. Only the calendar grid is
  // given the calendar with the weekly free day.
  for (const GridKind kind : {GridKind::calendar, GridKind::dateLines}) {
    const auto grid = gantt.chart.create<GridAttr>(kind).set(GridAttr::addSection, gantt.section);
    grid.set(GridAttr::fromPosition, gantt.cell(2, 2)).set(GridAttr::toPosition, gantt.cell(2, 4));
    if (kind == GridKind::calendar) grid.set(GridAttr::calendar, calendar);
  }
  gantt.addDateLine(6);
}

void addHistogram(const Gantt& gantt) {
  const auto section = gantt.project.create<SectionAttr>(SectionKind::numeric);
  section.set(SectionAttr::startValue, 0).set(SectionAttr::unitWidth, 100);
  const auto axis = gantt.project.create<AxisAttr>(AxisKind::numeric);
  axis.set(AxisAttr::startValue, 0).set(AxisAttr::endValue, 9).set(AxisAttr::addSection, section);
  // addBars has used the rows 1 to 4, so the band added at the end is the one that the cell in row
  // 5 belongs to. This function therefore has to run after addBars.
  check(
      ycInsertBand(gantt.client, gantt.chart, int(BandKind::numericRow), int(Placement::atEnd), 0));
  const auto cell = gantt.cell(2, 5);
  // The position is addressed through the attributes of its band here, which gives the new row its
  // numeric axis and its range from 0 to 9.
  cell.as<BandAttr>()
      .set(BandAttr::numericAxis, axis)
      .set(BandAttr::minValue, 0)
      .set(BandAttr::maxValue, 9);
  const auto curve =
      gantt.chart.create<CurveAttr>(CurveKind::capacity).set(CurveAttr::position, cell);
  ycModifyCurveData(gantt.client, curve, int(CurveOperation::generate), Gantt::secondsOf(2),
                    Gantt::secondsOf(9), 0, 5);
  check(ycResizeView(gantt.client, gantt.view, 0, 0, 400, 200));
}

// One round of calls. It owns a set of charts, remembers the handles it has come across and draws
// its choices from one generator, so a seed repeats a round. New objects are added to the
// remembered handles and deleted ones are not taken out, so the calls meet more and more dead
// handles as the round goes on.
class RandomCaller {
 public:
  // The functions that build the charts do not return their objects, so the handles from 10000 to
  // 10299 are searched for them afterwards. This must come before the samples, because sampleOf
  // takes the first known object of the parent's type. The samples then add an object of each kind
  // that can be created.
  RandomCaller(unsigned seed, std::vector<KindOfObject>& kinds) : random_(seed), kinds_(kinds) {
    addBars(gantt_);
    addNet(gantt_);
    addTree(gantt_);
    addGrids(gantt_);
    addHistogram(gantt_);
    for (Handle handle = 10000; handle < 10300; ++handle) note(handle);
    known_[ObjectType::client] = {client_};
    for (const KindOfObject& one : kinds_) sampleOf(one, anyOf(one.kinds));
  }

  void trace() { ycSetSystemAttr(client_, SystemAttr::openTrace, 1, u"/dev/stderr"); }

  // Tries every id on a new object of each kind, and with an object of each type as its value.
  static void explore(KindOfObject& kind, std::vector<KindOfObject>& kinds) {
    std::set<std::pair<int32_t, ObjectType>> settable;
    std::set<int32_t> readable;
    // The set drops the repeated codes. Each kind of object gets a new caller with charts of its
    // own, so what was set on one cannot change the answers of the next. The ids found for the
    // different codes are merged, so calls will also try an id on objects of a kind that does not
    // know it.
    for (const int32_t kindCode : std::set(kind.kinds.begin(), kind.kinds.end())) {
      // The lists of ids are still empty for some kinds here. The constructor and sampleOf do
      // without them, but step would draw from an empty list.
      RandomCaller caller(0, kinds);
      const AnyObject object = caller.sampleOf(kind, kindCode);
      // Tries the ids 1 to 230 and 1000 to 1939 and leaps over the gap between them.
      for (int32_t id = 1; id < 1940; id = id == 230 ? 1000 : id + 1) {
        if (kind.type == ObjectType::client && id == ClientAttr::sharesPalette) continue;
        if (object.tryGet(id) != Result::unknownAttribute) readable.insert(id);
        // A number that is no object sorts the ids. If the answer is wrongObject, the id wants a
        // handle, and the loop below finds out of which type. With other answers it is only noted
        // as taking a number.
        const int result = object.trySet(id, kNoObject);
        if (result == Result::unknownAttribute) continue;
        settable.emplace(id, ObjectType::none);
        if (result != Result::wrongObject) continue;
        // A type is good for this id if its first object changes the answer to anything but
        // wrongClass. Even an error counts, since it shows that the engine got past the check of
        // the type.
        for (const auto& [type, handles] : caller.known_) {
          const int answer = object.trySet(id, handles.front());
          if (answer != result && answer != Result::wrongClass) settable.emplace(id, type);
        }
      }
    }
    kind.settable.assign(settable.begin(), settable.end());
    kind.readable.assign(readable.begin(), readable.end());
  }

  // Of 900 steps, on average two save and load, one copies looks, one exports pages and 896 make a
  // single call. The default of 2000 steps thus saves about four times in a round.
  void step() {
    const int seldom = below(900);
    if (seldom < 2) return saveAndLoad();
    if (seldom == 2) return copyLooks();
    if (seldom == 3) return exportPages();
    call();
  }

  // Whenever the engine calls the client, that makes some calls of its own.
  void callFromWithin() {
    // The engine calls plain functions that get no pointer to this object, so they find it here.
    // Only one caller at a time can be served in this way.
    current_ = this;
    gantt_.project.set(ProjectAttr::layoutRankKeyType, ExtraValueType::text)
        .set(ProjectAttr::layoutRankField, 0);
    // The boxes made in this loop are not noted. The lists of known handles therefore stay as they
    // are while they are being walked through.
    for (const Handle chart : known_[ObjectType::chart]) {
      const Object<ChartAttr> shown(client_, chart);
      const auto box = shown.create<BoxAttr>(BoxMode::rankBorder);
      shown.trySet(ChartAttr::addBorderBox[0], box);
    }
    for (const Handle layer : known_[ObjectType::layer]) {
      ycSetLayerAttr(client_, layer, LayerAttr::applicationDrawing, true);
    }
    gantt_.client.set(ClientAttr::layoutProgressStep, 1);
    const auto give = [&](int32_t attribute, auto* function) {
      // The function travels as a bare number, so the compiler cannot compare its parameters with
      // those that the engine passes. The template arguments below have to spell them out exactly.
      check(ycSetClientPtrAttr(client_, client_, attribute, reinterpret_cast<int64_t>(function)));
    };
    give(ClientAttr::entryCallback, answerWithText<int32_t>);
    give(ClientAttr::recordCallback, answerWithText<int32_t*>);
    give(ClientAttr::drawCallback, answer<int32_t, int32_t, int32_t, int64_t, int32_t, int32_t,
                                          const int32_t*, const int32_t*, DrawPhase, float>);
    give(ClientAttr::extentCallback, answer<int32_t, int32_t, ExtentChange>);
    give(ClientAttr::cancelPageCallback, answer<int32_t, int32_t, int64_t>);
    give(ClientAttr::rankTitleCallback,
         answer<int32_t, int32_t, int32_t, int32_t, const char16_t*, char16_t*>);
    for (const int32_t progress :
         {ClientAttr::nodeProgressCallback, ClientAttr::linkProgressCallback,
          ClientAttr::stopLayoutCallback, ClientAttr::pageProgressCallback}) {
      give(progress, answer<int32_t, int32_t>);
    }
  }

  // Of 100 calls, on average 50 set an attribute, 12 get one, 5 create, 3 remove, 1 holds an
  // object, 26 go to the other functions and 3 repaint a view. Answers are not looked at, because
  // errors are expected with such arguments.
  void call() {
    const int what = below(100);
    if (what < 50) return set(anyOf(kinds_));
    if (what < 62) return get(anyOf(kinds_));
    if (what < 67) return create(anyOf(kinds_));
    if (what < 70) return remove(anyOf(kinds_));
    if (what < 71) return hold();
    if (what < 97) return callOther();
    ycRepaintViewHDC(client_, one(ObjectType::view), surface_.handle(), 0, 0, 0, 0);
  }

  // Charts ask for these changes to be repainted. Callers do so for shared looks and for data.
  void editInWindows() {
    // Each chart that still accepts a view gets a window of its own. Dead charts answer with an
    // error and are skipped.
    std::vector<std::unique_ptr<Pane>> panes;
    for (const Handle chart : known_[ObjectType::chart]) {
      Handle view = 0;
      if (ycCreateView(client_, chart, int(ViewKind::chart), &view) != Result::ok) continue;
      panes.push_back(std::make_unique<Pane>(Object<ViewAttr>(client_, view), 400, 200));
    }
    // Runs the action on each window and closes those where it throws a Failure. One chart that
    // can no longer be painted thus does not end the test for the others.
    const auto forEachPane = [&](auto action) {
      std::erase_if(panes, [&](auto& pane) {
        try {
          return action(*pane), false;
        } catch (const Failure&) {
          return true;  // its chart has gone, or cannot be painted
        }
      });
    };
    // The windows need a full picture before the first edit, so that later updates repaint only
    // parts of it and could leave traces.
    forEachPane([](Pane& pane) { pane.update(); });
    for (int call = 0; call < 20; ++call) {
      if (below(10) != 0) {
        edit();
      } else {
        // One call in ten scrolls instead of editing. All windows move by the same distance, from
        // -30 to 69 pixels across and from -20 to 39 down, so old pixels are shifted in both
        // directions.
        const int32_t right = below(100) - 30, down = below(60) - 20;
        forEachPane([&](Pane& pane) {
          check(ycScrollView(client_, pane.view, int(ScrollUnit::pixels), right, down));
        });
      }
      // Updating after each call keeps the changes apart. If several were gathered, the repainting
      // of one could cover up what another had left out.
      forEachPane([](Pane& pane) { pane.update(); });
    }
    forEachPane([](Pane& pane) { EXPECT_TRUE(pane.hasNoTraces()); });
  }

 private:
  template <class... Arguments>
  static int32_t answer(Arguments...) {
    RandomCaller& caller = *current_;
    // Calls made from here can make the engine call back again. At the second level the answer
    // comes at once and without further calls, which ends the recursion.
    if (caller.depth_ == 2) return 0;
    // Puts the old depth back on leaving, so that calls side by side do not add up.
    const foundation::Restore deeper(caller.depth_, caller.depth_ + 1);
    for (int calls = caller.below(4); calls > 0; --calls) caller.call();
    // One answer in thirty is 1 instead of 0, so that the engine also meets the rarer reply.
    return caller.below(30) == 0;
  }
  template <class Last>
  static int32_t answerWithText(int32_t, int32_t, int32_t, const void*, RecordKey, Last last,
                                const char16_t** text) {
    // The function for records gets a pointer as its last number and has to store a separator
    // there. The one for entries gets a plain number, for which this line is not compiled.
    if constexpr (std::is_pointer_v<Last>) *last = u';';
    // The nested calls are over before the text is chosen. It is null or a literal, so the engine
    // may go on reading it after the return.
    const int32_t result = answer<>();
    *text = current_->text();
    return result;
  }

  // The remainder is used instead of a distribution of the standard library, whose results may
  // differ between libraries, while those of std::mt19937 are fixed. The end must not be 0.
  int below(std::size_t end) { return static_cast<int>(random_() % end); }
  // Returns a reference into the list where indexing does, so kinds of objects are not copied. The
  // list must not be empty.
  template <class List>
  auto anyOf(List&& list) -> decltype(list[0]) {
    return list[below(std::size(list))];
  }

  ObjectType typeOf(Handle handle) {
    int32_t type = 0;
    ycGetIDFromSystem(client_, handle, nullptr, &type);
    return ObjectType{type};
  }
  // Handles without an object, such as the 0 left by a failed creation, are dropped here. Callers
  // can therefore pass on whatever they got.
  void note(Handle handle) {
    if (typeOf(handle) == ObjectType::none) return;
    known_[typeOf(handle)].push_back(handle);
    all_.push_back(handle);
  }
  // Mostly an object of that type, and rather an early one; it may have been deleted.
  Handle one(ObjectType type) {
    const std::vector<Handle>& handles = known_[type];
    // An unknown type, or one case in twelve, gives any number instead, which may be the handle of
    // an object of a wrong type.
    if (handles.empty() || below(12) == 0) return number();
    // Drawing twice favours the front of the list. Of four handles the first is taken in about 52
    // percent of the cases and the last in about 6 percent.
    return handles[below(below(handles.size()) + 1)];
  }
  int32_t number() {
    // The list is built anew for each number because it holds a random date and the handle of a
    // project that belongs to another client.
    const int32_t odd[] = {-1,        -2,        -3,
                           -9999,     255,       300,
                           32767,     65536,     100000,
                           INT32_MAX, INT32_MIN, static_cast<int32_t>(Gantt::secondsOf(below(40))),
                           foreign_};
    // Of 20 numbers, on average six are below 4, three below 40, three are handles, two are modes,
    // four are odd values and two lie in the ranges that explore searches for ids.
    const int what = below(20);
    if (what < 6) return below(4);
    if (what < 9) return below(40);
    if (what < 12) return anyOf(all_);
    if (what < 14) return mode();
    if (what < 18) return anyOf(odd);
    return below(2) ? below(230) : 1000 + below(940);
  }
  // The modes of several commands.
  int32_t mode() {
    constexpr int32_t rare[] = {6,    7,    8,    10,   11,   21,   25,   29,   31,   32,   112,
                                1049, 1050, 1068, 1069, 1083, 1084, 1361, 1363, 1364, 1371, 1478};
    // Two of three modes lie between 1 and 5, the others come from the list above.
    return below(3) ? 1 + below(5) : anyOf(rare);
  }
  YcText text() {
    // Besides null and the empty text there are names of fields, layouts with a bracket left open,
    // dates and, in the last one, half of a surrogate pair. Being static, the texts outlive the
    // calls they are given to.
    static constexpr YcText texts[] = {nullptr,
                                       u"",
                                       u"00",
                                       u"01",
                                       u"[[$00]]",
                                       u"[[$00-@01/%02]$03]",
                                       u"[[",
                                       u"DD.MM.",
                                       u"1-2;4",
                                       u"09.01.2026;00:00:00;",
                                       u"20.01.2026;12:00:00;",
                                       u"01.01.1902;00:00:00;",
                                       u"a\nb \xD800"};
    return anyOf(texts);
  }
  // The object and the chart are drawn apart from each other, so either may be dead and they need
  // not belong together. One object in four comes with an empty name instead of 00.
  AnyObject objectOf(const KindOfObject& kind) {
    return {&kind.functions, client_, one(kind.type), one(ObjectType::chart),
            below(4) ? u"00" : u""};
  }

  // Kinds that cannot be created borrow the first known object of their type. The others are
  // created below the first known parent, where the answer 0 means success. If that fails, nothing
  // is noted and the sample is returned all the same.
  AnyObject sampleOf(const KindOfObject& kind, int32_t kindCode) {
    AnyObject sample{&kind.functions, client_, 0, gantt_.chart, u"00"};
    if (!kind.functions.create) {
      sample.handle = known_[kind.type].front();
    } else if (!kind.functions.create(client_, known_[kind.parent].front(), kindCode,
                                      &sample.handle)) {
      note(sample);
    }
    return sample;
  }

  void create(KindOfObject& kind) {
    Handle made = 0;
    if (!kind.functions.create) return;
    // One kind code in ten is any number. The parent may be wrong as well, in which case made
    // stays without an object and note drops it.
    kind.functions.create(client_, one(kind.parent), below(10) ? anyOf(kind.kinds) : number(),
                          &made);
    note(made);
  }
  void remove(KindOfObject& kind) {
    const AnyObject object = objectOf(kind);
    // Most kinds have the project or a chart as their parent, so losing the first ones early would
    // leave little for later calls to work on. They are spared in 19 of 20 cases.
    const bool isVital = object == gantt_.project.handle || object == gantt_.chart.handle;
    if (kind.functions.create && (!isVital || below(20) == 0)) object.remove();
  }
  // What has been saved can be loaded, whatever was done to it.
  void saveAndLoad() {
    const std::u16string file = (folder_ / "project").u16string();
    // The handle may be dead or no project at all, and then there is nothing to load. After a
    // successful save, loading has to succeed too.
    if (ycSaveProject(client_, one(ObjectType::project), file.c_str()) != Result::ok) return;
    Handle loaded = 0, chart = 0, view = 0;
    int32_t firstID = 1;
    ASSERT_EQ(ycLoadProject(client_, file.c_str(), 0, &loaded), Result::ok);
    // A project without such a chart leaves these handles at 0. The calls that follow then merely
    // answer with an error.
    ycGetHandleFromSystem(client_, loaded, static_cast<int>(ObjectType::chart), &firstID, &chart);
    ycCreateView(client_, chart, static_cast<int>(ViewKind::chart), &view);
    ycResizeView(client_, view, 0, 0, bitmap_.width(), bitmap_.height());
    ycRepaintViewHDC(client_, view, surface_.handle(), 0, 0, 0, 0);
    // Every other loaded project stays and becomes the preferred target of later calls. The others
    // are deleted at once, which must succeed.
    if (below(2)) return prefer(loaded, chart);
    EXPECT_EQ(ycDeleteProject(client_, loaded), Result::ok);
  }
  // Most of the calls that follow go to the first objects of the project and its chart.
  void prefer(Handle project, Handle chart) {
    // Handles at the front of a list are the likeliest to be drawn by one(). The check of the type
    // keeps out what was not found.
    const auto putFirst = [&](ObjectType type, Handle object) {
      std::vector<Handle>& known = known_[type];
      if (typeOf(object) == type) known.insert(known.begin(), object);
    };
    for (const KindOfObject& kind : kinds_) {
      // Counting down and inserting at the front leaves the object with ID 1 first, followed by
      // those with the IDs 2 to 5 as far as they exist.
      for (int32_t id = 5; id > 0; --id) {
        Handle found = 0;
        // Children of a project are looked up in the project, and those of the other kinds in the
        // chart.
        ycGetHandleFromSystem(client_, kind.parent == ObjectType::project ? project : chart,
                              static_cast<int>(kind.type), &id, &found);
        putFirst(kind.type, found);
      }
    }
    putFirst(ObjectType::project, project);
  }
  void copyLooks() {
    const std::u16string file = (folder_ / "looks").u16string();
    // An even number from 0 to 14, so the lowest bit is never set and the next three are set in
    // any combination. The same groups are saved and loaded, often from one chart into another.
    const int32_t groups = 2 * below(8);
    ycSaveChartObjects(client_, one(ObjectType::chart), file.c_str(), groups);
    ycLoadChartObjects(client_, one(ObjectType::chart), file.c_str(), groups, below(2));
  }
  void exportPages() {
    const Handle layout = one(ObjectType::pageLayout);
    const int32_t pages[] = {1, 2, 0, 0};
    // Only a living page layout can take the settings below, and without them the output could go
    // wherever earlier calls have sent it.
    if (typeOf(layout) != ObjectType::pageLayout) return;
    // Earlier calls may have changed each of these attributes, so they are all set again before
    // printing. The output then goes into the scratch folder as images 200 pixels wide.
    ycSetPageLayoutAttr(client_, layout, PageLayoutAttr::outputType, canvas::pngPagesOutput);
    ycSetPageLayoutAttr(client_, layout, PageLayoutAttr::bitmapWidth, 200);
    ycSetPageLayoutAttr(client_, layout, PageLayoutAttr::bitmapHeight, -1);
    ycSetPageLayoutAttr(client_, layout, PageLayoutAttr::outputFile, 0,
                        (folder_ / "page.png").u16string().c_str());
    ycPrintChart(client_, one(ObjectType::chart), layout, nullptr, pages);
  }
  void edit() {
    using enum ObjectType;
    // A third of the edits go to the other functions, without those that only change data. The
    // rest change, create or remove nodes, links, frames and boxes in the ratio 8 to 1 to 1.
    if (below(3) == 0) return callOther(Change::repainted);
    for (;;) {
      KindOfObject& kind = anyOf(kinds_);
      if (!std::set{node, link, frame, box}.contains(kind.type)) continue;
      const int what = below(10);
      return what < 8 ? set(kind, Change::repainted) : what < 9 ? create(kind) : remove(kind);
    }
  }
  void hold() {
    // Asks for the value -1, 0 or 1 with equal chance, on a node or a data container.
    const Handle object = one(below(2) ? ObjectType::node : ObjectType::dataContainer);
    ycSetObjectAttr(client_, 0, object, AnyObjectAttr::hold, below(3) - 1);
  }
  enum class Change { any, repainted };
  void set(KindOfObject& kind, Change wanted = Change::any) {
    const auto [id, type] = anyOf(kind.settable);
    if (wanted == Change::repainted && id == BoxAttr::visibleUnpainted) return;  // so of all kinds
    // The type found by explore decides what suits this id: an object of that type, or any number
    // if it wants none. one() still mixes in wrong values.
    const int32_t value = type == ObjectType::none ? number() : one(type);
    // Beside bars, a format for bars has the size of the one that was drawn last.
    const bool standsAlone =
        wanted == Change::repainted &&
        ((kind.type == ObjectType::node && id == ChartNodeAttr::liesInCell) ||
         (kind.type == ObjectType::box && value == gantt_.layer.get(LayerAttr::labelFormat)));
    if (standsAlone) return;
    const AnyObject object = objectOf(kind);
    kind.functions.set(object, id, value, text());
  }
  void get(KindOfObject& kind) {
    const AnyObject object = objectOf(kind);
    // The braces of the tuple have their values computed from left to right, which a plain call
    // does not promise. The random numbers are thus used in the same order with any compiler. One
    // call in four states a size of 0 for the buffer.
    std::apply(kind.functions.get, std::tuple{std::cref(object), anyOf(kind.readable), out(),
                                              below(4) ? 80 : 0, buffer()});
  }

  // Gives up to three handles. They lie in a member, so the span holds good only until the next
  // call of this function.
  std::span<const int32_t> some(ObjectType type) {
    numbers_.resize(below(4));
    for (int32_t& each : numbers_) each = one(type);
    return numbers_;
  }
  // Some functions read the number before they write it, so it gets a random value first. The
  // pointer leads to one of the first four of eight numbers, so at least four more follow it.
  int32_t* out() { return &(outs_[below(4)] = number()); }
  // The length 3 includes the closing zero, so the buffer always starts out as the ended text 00,
  // whatever an earlier call has left in it.
  char16_t* buffer() { return std::u16string_view(u"00", 3).copy(buffer_, 3), buffer_; }

  // Integers are objects of these types, as far as they go, and after those any numbers.
  template <class... Parameters>
  std::function<void()> caller(int (*function)(YcClientId, Parameters...),
                               std::vector<ObjectType> types) {
    // Nothing is drawn while the lists are being made. The arguments are chosen anew each time the
    // function runs, from a copy of the types.
    return [=, this] {
      std::size_t next = 0;
      // The braces matter: they compute the arguments from left to right, and next moves on with
      // each integer. In any other order the types would be given to the wrong parameters. The
      // tuple also keeps the structures alive that are passed by reference.
      std::apply(function, std::tuple{client_, argument<Parameters>(types, next)...});
    };
  }
  template <class T>
  std::remove_cvref_t<T> argument(const std::vector<ObjectType>& types, std::size_t& next) {
    if constexpr (std::is_same_v<T, YcText>) {
      return text();
    } else if constexpr (std::is_same_v<T, char16_t*>) {
      return buffer();
    } else if constexpr (std::is_same_v<T, int32_t*>) {
      return out();
    } else if constexpr (std::is_same_v<T, double*>) {
      return &doubleOut_;
    } else if constexpr (std::is_same_v<T, bool*>) {
      return &boolOut_;
    } else if constexpr (std::is_same_v<T, std::vector<YcHandle>*>) {
      return handles_.clear(), &handles_;
    } else if constexpr (std::is_same_v<T, std::vector<api::BarSpan>*>) {
      return spans_.clear(), &spans_;
    } else if constexpr (std::is_same_v<T, std::u16string_view>) {
      // A view must not be made from a null pointer, so null becomes the empty view.
      const YcText given = text();
      return given ? T(given) : T();
    } else if constexpr (std::is_same_v<T, const api::BarSetup&>) {
      return api::BarSetup{one(ObjectType::calendar),
                           below(2) ? BandMarking::row : BandMarking::none, number(), below(2) > 0,
                           some(ObjectType::layer)};
    } else if constexpr (std::is_same_v<T, const api::LinkLook&>) {
      return api::LinkLook{one(ObjectType::highlight), number(), number(),
                           one(ObjectType::layouter), RoutingKind(below(4))};
    } else if constexpr (std::is_same_v<T, const api::RowShape&>) {
      return api::RowShape{below(900), below(300), below(2) > 0, below(2) > 0,
                           below(2) ? MarkType::markedRow : MarkType::frame};
    } else if constexpr (std::is_same_v<T, const api::RowLines&>) {
      return api::RowLines{one(ObjectType::highlight), one(ObjectType::highlight),
                           SeparatorKind(below(3))};
    } else if constexpr (std::is_same_v<T, const api::RowLook&>) {
      return api::RowLook{one(ObjectType::highlight),
                          {one(ObjectType::highlight), one(ObjectType::highlight)},
                          PageBreak(below(3))};
    } else if constexpr (std::is_same_v<T, std::span<const int32_t>>) {
      // Lists take the last type without using it up. A last type of none gives plain numbers,
      // since no handles are known under it. The list of types must not be empty here.
      return some(types.back());
    } else {
      // Each integer takes the next type, and none keeps a place for a number. For ycResizeView
      // the types are view, none, none and two pixels, so the corner is any number while the size
      // is likely to be sensible.
      const ObjectType type = next < types.size() ? types[next++] : ObjectType::none;
      if (type == kAnything) return static_cast<T>(anyOf(all_));
      if (type == kPixel) {
        const int part = 1 + below(3);  // in this order with any compiler
        // Dividing by 1, 2 or 3 favours the upper left: five of six values are below 200, although
        // they reach up to 399.
        return static_cast<T>(below(400) / part);
      }
      // One object in eight is left out by passing 0.
      if (type != ObjectType::none) return static_cast<T>(below(8) ? one(type) : 0);
      return static_cast<T>(below(4) ? mode() : number());
    }
  }
  // These stand for ways to choose a value and are no types of the engine. They have to be dealt
  // with before one() is asked, which knows no handles for them.
  static constexpr ObjectType kPixel{-1}, kAnything{-2};
  static constexpr Handle kNoObject = 3;

  void callOther(Change wanted = Change::any) {
    // The lists are made on the first use, so the callers that only explore attributes never build
    // them.
    if (others_.empty()) listOthers();
    // The index runs through both lists as if they were one. If the change has to be repainted by
    // the chart itself, it ends with the first list.
    const std::size_t which =
        below(others_.size() + (wanted == Change::any ? changesOfData_.size() : 0));
    (which < others_.size() ? others_[which] : changesOfData_[which - others_.size()])();
  }
  void listOthers() {
    using enum ObjectType;
    // These change data or shared looks, for which the caller has to ask for the repainting. They
    // must stay out of the other list, or windows would rightly show old pixels.
    changesOfData_ = {
        caller(ycSetRGBValues, {client}),
        caller(ycSetAllTCEntries, {dataContainer}),
        caller(ycWriteDCEntryEx, {dataContainer}),
        caller(ycWriteObjectDCEntryEx, {node}),
        caller(ycModifyCurveData, {curve}),
        caller(ycAddProfile, {calendar, none, interval, profile}),
        caller(ycAddProfile, {profile, none, time, profile}),
        caller(ycRemoveProfile, {calendar, none, none, profile}),
        caller(api::setName, {kAnything}),
    };
    // The types belong to the integer parameters after the client, in their order; texts, pointers
    // and structures need no entry. A function that appears several times is called more often, as
    // ycCopyObjectAttr with its seven types of objects. A new function must go into the list above
    // if charts do not repaint its changes by themselves.
    others_ = {
        caller(ycCopyObjectAttr, {layer, layer}),
        caller(ycCopyObjectAttr, {link, link}),
        caller(ycCopyObjectAttr, {grid, grid}),
        caller(ycCopyObjectAttr, {ribbon, ribbon}),
        caller(ycCopyObjectAttr, {node, node}),
        caller(ycCopyObjectAttr, {format, format}),
        caller(ycCopyObjectAttr, {box, box}),
        caller(ycScheduleProject, {project, collection}),
        caller(ycReadDCEntryEx, {dataContainer}),
        caller(ycReadTCEntryEx, {dataContainer}),
        caller(ycReadObjectDCEntryEx, {node}),
        caller(ycAddToCltn, {collection, kAnything}),
        caller(ycAddToCltn, {collection, node}),
        caller(ycAddToCltn, {collection, selector}),
        caller(ycRemoveFromCltn, {collection, kAnything}),
        caller(ycGetCltnElement, {collection}),
        caller(ycIsMemberOfCltn, {collection, node}),
        caller(ycClearCltn, {collection}),
        caller(ycAddToDict, {dictionary}),
        caller(ycRemoveFromDict, {dictionary}),
        caller(ycGetKeyFromDict, {dictionary}),
        caller(ycGetValueFromDict, {dictionary}),
        caller(ycGetDictElement, {dictionary}),
        caller(ycUpdateChart, {chart, kAnything}),
        caller(ycGenerateSubChart, {chart, collection, structure}),
        caller(ycResizeView, {view, none, none, kPixel, kPixel}),
        caller(ycScrollView, {view}),
        caller(ycGetViewScrollDistance, {view}),
        caller(ycFitIntoView, {view, kAnything}),
        caller(ycDrawGraphObjInView, {node, view, rect}),
        caller(ycSetNodeAttrEx, {chart, collection, layer}),
        caller(ycDeleteNode, {collection}),
        caller(ycRemoveNode, {chart, node}),
        caller(ycCutNodes, {node}),
        caller(ycPasteNodes, {node, none, node}),
        caller(ycInsertNode, {node, none, node}),
        caller(ycGetNodeCoordEx, {chart, node, layer}),
        caller(ycGetLinkHandle, {node, node}),
        caller(ycRouteLink, {chart, link, position}),
        caller(ycRemoveLink, {chart, link}),
        caller(ycPosNodesByLayouter, {layouter, chart, collection, node}),
        caller(ycOptimizeLinks, {layouter, chart, link}),
        caller(ycInsertGraphicNode, {chart, node, none, node}),
        caller(ycCollapseNodeInStructure,
               {project, node, structure, chart, collection, collection}),
        caller(ycExpandNodeInStructure, {project, node, structure, chart, collection, collection}),
        caller(ycTieBundle, {project, chart, collection}),
        caller(ycUntieBundle, {kAnything}),
        caller(ycSetBundleAttr, {kAnything}),
        caller(ycGetBundleAttr, {kAnything}),
        caller(ycGetLinkCoord, {chart, link}),
        caller(ycAddNodeHlt, {chart, node, highlight}),
        caller(ycRemoveNodeHlt, {chart, node, highlight}),
        caller(ycAddLinkHlt, {chart, link, highlight}),
        caller(ycRemoveLinkHlt, {chart, link, highlight}),
        caller(ycAddBoxHlt, {chart, box, highlight}),
        caller(ycRemoveBoxHlt, {chart, box, highlight}),
        caller(ycInsertBand, {chart, none, none, position}),
        caller(ycDeleteEmptyBands, {chart}),
        caller(ycSetPosition, {view, position}),
        caller(ycGetPosition, {view, position}),
        caller(ycSetPositionDoubleAttr, {position}),
        caller(ycGetPositionDoubleAttr, {position}),
        caller(ycGetNextRasterPosition, {position, none, none, position}),
        caller(ycGetBoxCoord, {chart, box}),
        caller(ycInsertOC, {container}),
        caller(ycRemoveOC, {container}),
        caller(ycSetOCValues, {container}),
        caller(ycGetOCValues, {container}),
        caller(ycInsertRibbon, {scale, section, ribbon}),
        caller(ycRemoveRibbon, {scale, section, ribbon}),
        caller(ycCalcWithCalendar, {calendar, none, time}),
        caller(ycIdentifyObject, {view, kPixel, kPixel}),
        caller(ycIdentifyHotRegion, {view, kPixel, kPixel, node}),
        caller(ycIdentifyFieldEx, {view, kPixel, kPixel, kAnything}),
        caller(ycIdentifyLegendField, {view, kPixel, kPixel, box}),
        caller(ycIdentifyRibbon, {view, kPixel, kPixel, scale}),
        caller(ycIdentifyLayer, {view, kPixel, kPixel, none, node}),
        caller(ycIdentifyInterval, {view, kPixel, kPixel, grid, time, time}),
        caller(ycIdentifyCurvePoint, {view, kPixel, kPixel, none, curve}),
        caller(ycIdentifyLinkRegion, {view, kPixel, kPixel, link}),
        caller(ycSetClientHotRegion, {client}),
        caller(ycProcessClick, {view, kPixel, kPixel}),
        caller(ycDrawPhantom, {view, phantom, kPixel, kPixel}),
        caller(paneCreate, {chart, view}),
        caller(api::getMembersOf, {kAnything}),
        caller(api::getEndsOf, {link}),
        caller(api::setEndsOf, {link, node, node}),
        caller(api::getSpansOf, {chart, node}),
        caller(api::getLayersOf, {chart, node}),
        caller(api::setLayersOf, {chart, node, layer}),
        caller(api::getRowOf, {chart, node}),
        caller(api::placeInRow, {chart, node}),
        caller(api::moveRows, {chart, none}),
        caller(api::setUpBar, {chart, node}),
        caller(api::setLookOf, {chart, link}),
        caller(api::setRowShape, {chart}),
        caller(api::setRowLines, {chart}),
        caller(api::setRowLook, {chart}),
        caller(api::setRowOverlay, {chart, none, none, highlight}),
    };
  }

  // The order of the members counts, as some are made from earlier ones: the foreign project from
  // its client, the surface from the bitmap and client_ from gantt_. They are destroyed in
  // reverse, so the charts go before the surface and the folder.
  const ScratchFolder folder_;
  std::mt19937 random_;
  std::vector<KindOfObject>& kinds_;
  const Client otherClient_;
  const Handle foreign_ = otherClient_.create<ProjectAttr>();
  platform::Bitmap bitmap_{400, 200};
  platform::BitmapContext surface_{bitmap_};
  const Gantt gantt_;
  const YcClientId client_ = gantt_.client;
  std::map<ObjectType, std::vector<Handle>> known_;
  std::vector<Handle> all_;
  std::vector<std::function<void()>> others_, changesOfData_;
  int32_t outs_[8] = {};
  double doubleOut_ = 0;
  bool boolOut_ = false;
  std::vector<YcHandle> handles_;
  std::vector<api::BarSpan> spans_;
  std::vector<int32_t> numbers_;
  char16_t buffer_[2048] = {};
  static inline RandomCaller* current_ = nullptr;  // the one that functions of a client call for
  int depth_ = 0;                                  // of functions that calls of functions call
};

std::vector<KindOfObject>& exploredKinds() {
  // Exploring is done once for the whole process, and both tests share the result. Each call to
  // explore fills one entry while its callers refer to the same vector, which therefore must not
  // grow meanwhile.
  static std::vector<KindOfObject> kinds = [] {
    std::vector<KindOfObject> explored = allKinds();
    for (KindOfObject& kind : explored) RandomCaller::explore(kind, explored);
    return explored;
  }();
  return kinds;
}

TEST(RandomCalls, AreAllAnswered) {
  std::vector<KindOfObject>& kinds = exploredKinds();
  const int first = setting("RANDOM_SEED", 1);
  for (int seed = first; seed < first + setting("RANDOM_ROUNDS", 4); ++seed) {
    SCOPED_TRACE("RANDOM_SEED=" + std::to_string(seed));
    RandomCaller caller(seed, kinds);
    // Tracing starts after the constructor, so the calls that build the charts are not printed.
    if (setting("RANDOM_TRACE", 0)) caller.trace();
    for (int call = 0; call < setting("RANDOM_CALLS", 2000); ++call) caller.step();
    // A new caller with the same seed starts from untouched charts. After the random calls above,
    // many charts could no longer be painted, and windows would have little to compare.
    RandomCaller(seed, kinds).editInWindows();
  }
}

TEST(RandomCalls, MayComeFromFunctionsThatTheEngineCalls) {
  const int first = setting("RANDOM_SEED", 1);
  for (int seed = first; seed < first + setting("RANDOM_ROUNDS", 4); ++seed) {
    SCOPED_TRACE("RANDOM_SEED=" + std::to_string(seed));
    RandomCaller caller(seed, exploredKinds());
    // This comes after the kinds have been explored and the charts built, so neither is disturbed
    // by calls from within. From here on each step may set off further calls, and the next round
    // puts its own caller in place.
    caller.callFromWithin();
    if (setting("RANDOM_TRACE", 0)) caller.trace();
    for (int call = 0; call < setting("RANDOM_CALLS", 500); ++call) caller.step();
  }
}

}  // namespace
}  // namespace support
