/*
 * Checks how link appearances draw the links between bars: filter, line, route, end symbols and
 * the layers they attach to. Several tests color the links in a shade of their own and then look
 * for it in the rendered picture, so position and presence can be measured without knowing the
 * route. Others build the same chart in different orders and expect equal pictures, because
 * drawing may not depend on the history of changes. Appearances apply in the order of their
 * collection, with a later one winning for the links that its filter accepts.
 */
#include <gtest/gtest.h>

#include "looks.h"

namespace gantt {
namespace {

using namespace support;

// Asks for the appearance by name on each call, so it needs a chart that still has "Standard".
YcLinkAppearance links(YcGantt& chart) {
  return chart.LinkAppearanceCollection().LinkAppearanceByName("Standard");
}

// The filter accepts links of type SS, which is one of the two loaded here: from 1 to 3 but not
// from 2 to 3. This lets a test treat the two differently. The load function replaces the usual
// one, so it loads the small plan itself.
const Stage kLinks{
    .configuration = "[Filter_4]\nFilterName=Together\nCondition=[10002]=\"SS\"\nTable=Relation\n",
    .load = [](YcGantt& chart) {
      loadSmallPlan(chart);
      chart.InsertLinkRecord({"2", "3"});
      chart.InsertLinkRecord({"1", "3", "SS"});
      chart.EndLoading();
    }};

TEST(LinkAppearance, PropertiesShowAndAreSaved) {
  // Moves "Done" away from the other layers, as a link attached to it might otherwise end at the
  // same place as before.
  const auto lowerDone = [](YcGantt& chart) {
    chart.LayerCollection().LayerByName("Done").SetVerticalOffset(200);
  };
  // A layer name that does not exist is accepted and saved for a link, but changes nothing in the
  // picture. The filter entry first clears the filter, so that narrowing it to one link has an
  // effect.
  checkProperties(
      kLinks,
      {
          PROPERTY(links, Visible, false, kShows),
          PROPERTY(links, FilterName, "Together", kShows).after([](YcGantt& chart) {
            links(chart).SetFilterName("");
          }),
          PROPERTY(links, LineColor, 0xFFFF0000, kShows),
          PROPERTY(links, LineType, YcLineType::ycDotted, kShows),
          PROPERTY(links, LineThickness, 3, kShows),
          PROPERTY(links, RoutingType, YcLinkRoutingType::ycLRTStraightLined, kShows),
          PROPERTY(links, RoutingType, YcLinkRoutingType::ycLRTOrthogonalDistinguishable, kShows),
          PROPERTY(links, PredecessorPortSymbol, YcLinkPredecessorPortSymbol::ycLPSRhomb, kShows),
          PROPERTY(links, SuccessorPortSymbol, YcLinkSuccessorPortSymbol::ycLSSNone, kShows),
          PROPERTY(links, PredecessorLayerName, "Done", kShows).after(lowerDone),
          PROPERTY(links, SuccessorLayerName, "Done", kShows).after(lowerDone),
          PROPERTY(links, SuccessorLayerName, "Nowhere", kInvisible),
      });
  // Filters belong to one kind of record: "Tasks" is refused for links and "Together" for layers.
  checkRefusals(kLinks, {
                            REFUSED(links, LineThickness, 0, YcOutOfRangeException),
                            REFUSED(links, FilterName, "Tasks", YcInvalidFilterTypeException),
                            REFUSED(task, FilterName, "Together", YcInvalidFilterTypeException),
                        });
}

TEST(LinkAppearance, ALinkShowsOverTheBarsThatItCrossesAndLeavesThemThePress) {
  YcGantt chart(testLook());
  chart.SetSize(1000, 200);
  chart.InsertNodeRecord({"1", "First", march(1), march(6)});
  // Node 2 lies between the linked nodes and spans March 2 to 27, so the link from 1 to 3 has to
  // cross its bar.
  chart.InsertNodeRecord({"2", "Third", march(2), march(27)});
  chart.InsertNodeRecord({"3", "Second", march(15), march(20)});
  chart.InsertLinkRecord({"1", "3"});
  links(chart).SetLineColor(0xFFFF0000);
  std::string clicked;
  chart.YcNodeLeftClicking([&](auto& event) { clicked += event.Node.ID(); });
  chart.YcLinkLeftClicking([&](auto&) { clicked += "link"; });

  const Png picture(chart.RenderPng());
  const YcRect link = picture.boxOf(0xFF0000, {0, 0, 1000, 200}).value();
  const int middle = (link.Top + link.Bottom) / 2;  // of the third bar
  // A strip one pixel high across the middle of that bar. Finding red in it proves that the link
  // is drawn on top.
  const auto crossing = picture.boxOf(0xFF0000, {0, middle, 1000, middle + 1});
  // Stops the test here if nothing was found, because the result is dereferenced below.
  ASSERT_TRUE(crossing);
  // Both presses are on the link. In the middle of the bar the node takes the press, and 15 pixels
  // lower, beyond the bar, the link does, which gives "2link".
  for (const int y : {middle, middle + 15}) {
    chart.HandleRequest({{"gantt.cmd", "click"},
                         {"gantt.x", std::to_string(crossing->Left)},
                         {"gantt.y", std::to_string(y)}});
  }
  EXPECT_EQ(clicked, "2link");
}

TEST(LinkAppearance, ALinkBetweenParentsShowsAtTheBarsThatTheyHave) {
  for (const auto routing :
       {YcLinkRoutingType::ycLRTOrthogonal, YcLinkRoutingType::ycLRTOrthogonalDistinguishable}) {
    YcGantt chart(testLook());
    chart.SetSize(1000, 250);
    // The last value is the place in the outline: 1.1 is a child of 1, and 2.1 a child of 2. The
    // link joins the two parents.
    chart.InsertNodeRecord({"1", "Design", march(1), march(6), 5, 0, "1"});
    chart.InsertNodeRecord({"2", "Drawings", march(1), march(6), 5, 0, "1.1"});
    chart.InsertNodeRecord({"3", "Building", march(15), march(20), 5, 0, "2"});
    chart.InsertNodeRecord({"4", "Walls", march(15), march(20), 5, 0, "2.1"});
    chart.InsertLinkRecord({"1", "3"});
    links(chart).SetLineColor(0xFFFF0000);
    links(chart).SetRoutingType(routing);
    // Gives the right edge of the red link, or 0 when no link is drawn.
    const auto right = [&] {  // the arrow touches the third bar
      const auto box = Png(chart.RenderPng()).boxOf(0xFF0000, {0, 0, 1000, 250});
      return box ? box->Right : 0;
    };
    const int before = right();
    EXPECT_GT(before, 0);
    chart.GroupNodes(true);
    EXPECT_NEAR(right(), before, 8) << "a summary bar has tips";
    // The summary bar of node 3 follows its child, so moving the child from March 15 to 18 takes
    // the arrow along to the right.
    chart.UpdateNodeRecord({"4", "Walls", march(18), march(23), 5, 0, "2.1"});
    EXPECT_GT(right(), before + 20);
    // Without summary bars the parents have nothing to attach a link to, so the link disappears
    // and returns with them.
    chart.SetSummaryBarsVisible(-1, false);
    EXPECT_EQ(right(), 0) << "no bars";
    chart.SetSummaryBarsVisible(-1, true);
    EXPECT_GT(right(), before + 20);
    // Ungrouped, the parents have bars of their own again.
    chart.GroupNodes(false);
    EXPECT_GT(right(), 0);
    // Deleting a node takes its link out of the picture too.
    chart.DeleteNodeRecord({"3"});
    EXPECT_EQ(right(), 0);
  }
}

TEST(LinkAppearance, ALinkKeepsItsArrowWhateverEndsBesideIt) {
  using enum YcLinkRoutingType;
  for (const auto routing : {ycLRTOrthogonal, ycLRTOrthogonalDistinguishable, ycLRTStraightLined}) {
    // A small letter brings a link and a capital deletes it: "a" has an arrow, and "p" is plain.
    const auto pictureAfter = [&](const std::string& steps) {
      YcGantt chart(testLookWith(kLinks.configuration));
      chart.SetSize(900, 200);
      for (const int i : {1, 2, 3}) {
        // The bars follow one another: 5 to 9, 10 to 14 and 15 to 19 March.
        chart.InsertNodeRecord({std::to_string(i), "Task", march(5 * i), march(5 * i + 4)});
      }
      chart.EndLoading();
      links(chart).SetRoutingType(routing);
      // The copy comes after "Standard" and accepts SS links, so those lose their arrow while the
      // FS link keeps it.
      const YcLinkAppearance plain = chart.LinkAppearanceCollection().Copy("Standard", "Plain");
      plain.SetFilterName("Together");
      plain.SetSuccessorPortSymbol(YcLinkSuccessorPortSymbol::ycLSSNone);
      chart.LinkAppearanceCollection().Update();
      for (const char step : steps) {
        // Both links arrive at the start of task 3, one from the end of task 1 and one from the
        // start of task 2. That is where a plain end could hide an arrow.
        const FieldValues link =
            step == 'a' || step == 'A' ? FieldValues{"1", "3", "FS"} : FieldValues{"2", "3", "SS"};
        // Capitals come before small letters in ASCII, so one comparison tells adding from
        // deleting. The casts give both branches the same type.
        step >= 'a' ? void(chart.UpdateLinkRecord(link)) : void(chart.DeleteLinkRecord(link));
        chart.RenderPng();
      }
      return chart.RenderPng();
    };
    SCOPED_TRACE(int(routing));
    EXPECT_TRUE(pictureAfter("ap") == pictureAfter("pa"));
    // Proves that the two links look different, without which the equalities would be worth
    // little.
    EXPECT_FALSE(pictureAfter("a") == pictureAfter("p"));
    // The plain link comes and goes, and the arrow beside it must be left as if nothing had
    // happened.
    EXPECT_TRUE(pictureAfter("apP") == pictureAfter("a"));
    EXPECT_TRUE(pictureAfter("paA") == pictureAfter("p"));
  }
}

TEST(LinkAppearance, DistinguishableLinksTakeTheSameWaysWhicheverPhaseIsUnfoldedFirst) {
  YcGantt chart(testLook());
  chart.SetSize(1600, 2600);
  links(chart).SetRoutingType(YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
  constexpr int phases = 6, tasks = 60;
  for (int i = 0; i < tasks; ++i) {
    // Integer division spreads 60 tasks over 6 phases of ten: task 9 gives 1 + 54 / 60 = 1, and
    // task 10 gives 1 + 60 / 60 = 2.
    const std::string phase = std::to_string(1 + i * phases / tasks), id = std::to_string(i);
    // Runs for the first task of each phase, so the parent is there before its children.
    if (i % (tasks / phases) == 0)
      chart.InsertNodeRecord({"P" + phase, "Phase", {}, {}, {}, {}, phase});
    // Staggers the starts: task 3 gives 1 + 3 + 21 % 5 = 5, and with 3 + 3 added below it ends on
    // day 11.
    const int start = 1 + i + i * 7 % 5;
    chart.InsertNodeRecord({id,
                            "Task",
                            march(start),
                            march(start + 3 + i % 4),
                            {},
                            {},
                            phase + '.' + std::to_string(1 + i % 10)});
  }
  // Links tasks that are 1, 3, 5 and 13 apart, 218 links in total. The longer ones cross from one
  // phase to another, so folding a phase affects routes outside it.
  for (const int length : {1, 3, 5, 13}) {
    for (int i = 0; i + length < tasks; ++i) {
      chart.InsertLinkRecord({std::to_string(i), std::to_string(i + length)});
    }
  }
  chart.GroupNodes(true);
  const std::string before = chart.RenderPng();
  std::vector<YcGroup> groups;
  // The groups are kept in a vector so that they can be unfolded out of order by number.
  for (const YcGroup& group : chart.GroupCollection()) groups.push_back(group);
  for (const YcGroup& group : groups) group.SetCollapsed(true);
  // Names each of the six phases once. Rendering after each step makes the chart choose routes
  // while part of the phases are still folded, and the end result must match the picture from
  // before the folding.
  for (const int i : {3, 0, 5, 1, 4, 2}) {
    groups[i].SetCollapsed(false);
    chart.RenderPng();
  }
  EXPECT_TRUE(areSame(chart.RenderPng(), before));
}

TEST(LinkAppearance, AHandlerSeesTheChartWithItsLinksDuringAChange) {
  YcGantt chart(testLook());
  links(chart).SetRoutingType(YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
  for (int i = 1; i <= 8; ++i) {
    chart.InsertNodeRecord({std::to_string(i), "Task", march(i), march(i + 4)});
    if (i > 1) chart.InsertLinkRecord({std::to_string(i - 1), std::to_string(i)});
  }
  chart.EndLoading();
  const ScratchFolder folder;
  const auto placeOfLast = [&] {
    return chart.NodeByID("8")
        .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                           YcNodeReferencePoint::ycNRPCenterCenter)
        .value()
        .Y;
  };
  const auto heightOfExport = [&] {
    chart.ExportToFile(folder / "plan.png", YcPrintOutputFormat::ycPNG);
    return Png(readBytes(folder / "plan.png")).height();
  };
  int place = 0, height = 0;
  std::string picture;
  // Asks for position, picture and export in the middle of the change. All three are compared
  // below with the finished state, so the handler must already see the new dates and complete
  // links.
  chart.YcDataRecordModifying([&](auto&) {
    place = placeOfLast();
    picture = chart.RenderPng();
    height = heightOfExport();
  });
  const YcNode task = chart.NodeByID("5");
  // Fields 2 and 3 are start and end, by their place in the records above. Task 5 grows from March
  // 5 to 9 into March 2 to 20.
  task.SetDataField(2, march(2));
  task.SetDataField(3, march(20));
  // The handler runs during this call. If it did not, picture would stay empty and the comparison
  // would fail.
  task.Update();
  EXPECT_EQ(place, placeOfLast());
  EXPECT_TRUE(areSame(picture, chart.RenderPng()));
  EXPECT_EQ(height, heightOfExport());
}

TEST(LinkAppearance, SortingShowsNoLinksWhereTheyAreSwitchedOff) {
  // Either setting switches links off by itself, so both are tried.
  for (const char* off :
       {"[LayoutAttributes]\nShowLogic=NO", "[RylixSettings]\nBarLinksVisible=NO"}) {
    YcGantt chart = smallPlan(testLookWith(off));
    chart.SetSortField(0, kName);
    chart.SetSortOrder(0, YcNodeSortingOrder::ycDescending);
    const std::string picture = chart.RenderPng();
    // Hiding the appearance as well must change nothing, which proves that sorting had not brought
    // any links back.
    links(chart).SetVisible(false);
    EXPECT_TRUE(areSame(chart.RenderPng(), picture)) << off;
  }
}

TEST(LinkAppearance, IgnoresWhatIsNoSymbol) {
  YcGantt chart(testLook());
  // Values that are no symbol are ignored without an exception, unlike an unknown layer shape, and
  // the filled arrow stays.
  for (const int symbol : {-1, 223}) {
    links(chart).SetSuccessorPortSymbol(YcLinkSuccessorPortSymbol{symbol});
    EXPECT_EQ(links(chart).SuccessorPortSymbol(), YcLinkSuccessorPortSymbol::ycLSSFilledArrow);
  }
}

TEST(LinkAppearance, ALaterOneHoldsForItsLinksUntilItIsRemoved) {
  YcGantt chart = chartOn(kLinks);
  const YcLinkAppearanceCollection all = chart.LinkAppearanceCollection();
  const std::string first = chart.RenderPng();
  const auto shows = [&](uint32_t rgb) {
    return Png(chart.RenderPng()).boxOf(rgb, {0, 0, 1000, 240}).has_value();
  };

  const YcLinkAppearance together = all.Add("Together");
  together.SetFilterName("Together");
  together.SetLineColor(0xFFC00000);
  all.Update();
  // The SS link takes the new color while the other link keeps that of "Standard".
  EXPECT_TRUE(shows(0xC00000));
  EXPECT_TRUE(shows(0x44506A));
  expectSameWhenReloaded(kLinks, chart, "together");

  // Placed first, the new appearance is overruled by "Standard", which accepts its link too.
  together.PutInOrderAfter("");
  EXPECT_FALSE(shows(0xC00000));
  together.PutInOrderAfter("Standard");
  all.Remove("Together");
  EXPECT_TRUE(areSame(chart.RenderPng(), first));

  // Leaves the collection empty, a state that has to survive saving as well.
  all.Remove("Standard");
  expectSameWhenReloaded(kLinks, chart, "no appearances");
}

TEST(LinkAppearance, KeepsTheLayerThatItNames) {
  YcGantt chart = chartOn(kLinks);
  links(chart).SetPredecessorLayerName("Done");
  chart.RenderPng();
  // While an appearance names the layer, the layer can be neither removed nor renamed, since the
  // reference is by name.
  EXPECT_THROW(chart.LayerCollection().Remove("Done"), YcElementCannotBeDeletedException);
  EXPECT_THROW(chart.LayerCollection().LayerByName("Done").SetName("Finished"),
               YcElementCannotBeDeletedNorRenamedException);

  // Clearing the name must release the layer at once, even though the redrawing is still held
  // back, or the removal would throw.
  chart.SuspendUpdate(true);
  links(chart).SetPredecessorLayerName("");
  chart.LayerCollection().Remove("Done");
  chart.SuspendUpdate(false);
  expectSameWhenReloaded(kLinks, chart, "without its layer");
}

TEST(LinkAppearance, ANewOneDrawsTheSameAfterSaving) {
  YcGantt chart = chartOn(kLinks);
  links(chart).SetRoutingType(YcLinkRoutingType::ycLRTStraightLined);
  // The new appearance comes after "Standard" with its settings left as they are, so its defaults
  // must be the same before and after saving.
  chart.LinkAppearanceCollection().Add("New");
  chart.LinkAppearanceCollection().Update();
  expectSameWhenReloaded(kLinks, chart, "new appearance");
}

}  // namespace
}  // namespace gantt
