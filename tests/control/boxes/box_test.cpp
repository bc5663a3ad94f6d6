/*
 * Checks an annotation box on a Gantt chart by comparing what the box answers with what the
 * rendered PNG shows. A shared setup adds one box with a magenta frame, and the tests find it by
 * searching the picture for that colour, getting no rectangle when it isn't drawn. On this rest
 * the checks of pixel positions, of anchoring to a task, and of filtering, grouping, renaming or
 * deleting that task. Properties, refusals, copies, picture fields and EPS export are covered with
 * the same setup.
 */
#include <gtest/gtest.h>

#include <functional>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;

// Opaque in ARGB, but frameOfNote drops the alpha byte and searches for 0xFF00FF. Anything else
// drawn in this colour could be taken for the frame.
constexpr Argb kMagenta = 0xFFFF00FF;

YcBox note(YcGantt& chart) { return chart.BoxCollection().BoxByName("Note"); }

// Leaves the box with two fields, one above the other, because field 0 of its format is copied
// below itself. Later tests count on the indexes 0 and 1, on the format's name and on this offset.
void addNote(YcGantt& chart) {
  chart.SetInitialRowCount(6);
  const YcBoxFormat small = chart.BoxFormatCollection().Add("Small");
  small.FormatField(0).SetMinimumWidth(15);
  small.CopyFormatField(YcFormatFieldInnerPosition::ycInnerBelow, 0);
  const YcBox box = chart.BoxCollection().Add("Note");
  box.SetFormatName("Small");
  box.SetFieldText(0, "Permit");
  box.SetLineColor(kMagenta);
  box.SetXYOffset(1500, 400);
}

const Stage kWithNote{.shape = addNote};

// Renders afresh on each call, so the answer reflects the chart's present state. An empty result
// means that no frame is drawn.
std::optional<YcRect> frameOfNote(YcGantt& chart) {
  return Png(chart.RenderPng()).boxOf(kMagenta & 0xFFFFFF, {0, 0, 10'000, 10'000});
}

// What the box answers is where it is drawn.
void expectDrawnAtItsPixel(YcGantt& chart) {
  const std::optional<YcPoint> corner = note(chart).GetTopLeftPixel();
  const std::optional<YcRect> frame = frameOfNote(chart);
  // A failed ASSERT leaves only this helper, which protects the dereferences below; the calling
  // test runs on.
  ASSERT_TRUE(corner && frame);
  EXPECT_NEAR(frame->Left, corner->X, 1);
  EXPECT_NEAR(frame->Top, corner->Y, 1);
}

TEST(Box, PropertiesShowAndAreSaved) {
  // The line to the node needs a node and some distance from it before there is anything to see.
  const auto anchor = [](YcGantt& chart) {
    note(chart).SetNodeID("1");
    note(chart).SetXYOffset(2500, 1500);
  };
  // Priority can only show where the box overlaps something else, so moving the note in addNote
  // may break that row.
  checkProperties(kWithNote,
                  {
                      PROPERTY(note, Visible, false, kShows),
                      PROPERTY(note, FormatName, "Standard", kShows).after([](YcGantt& chart) {
                        note(chart).SetFieldText(1, "");
                      }),
                      PROPERTY(note, LineColor, 0xFF00FF00, kShows),
                      PROPERTY(note, LineType, YcLineType::ycDotted, kShows),
                      PROPERTY(note, LineThickness, 3, kShows),
                      PROPERTY(note, Priority, -100, kShows),
                      PROPERTY(note, Marked, true, kShows | kNotSaved),
                      PROPERTY(note, Origin, YcBoxOrigin::ycBOCenterCenter, kShows),
                      PROPERTY(note, ReferencePoint, YcBoxReferencePoint::ycBRPTopCenter, kShows),
                      PROPERTY(note, NodeID, "2", kShows),
                      PROPERTY(note, AnchoringLineVisible, true, kShows).after(anchor),
                  });
}

TEST(Box, HasNoFrameButItsOwn) {
  YcGantt chart = chartOn(kWithNote);
  const YcRect frame = frameOfNote(chart).value();
  note(chart).SetLineType(YcLineType::ycDashed);
  const Png picture(chart.RenderPng());
  // Looks along the whole top edge, gaps included: a black frame beneath the dashes would show
  // through there.
  for (int x = frame.Left; x < frame.Right; ++x) EXPECT_NE(picture.rgbAt(x, frame.Top), 0) << x;
}

TEST(Box, RefusesWhatDoesNotFit) {
  // The index is captured by value because the row runs after this lambda has returned. With the
  // fields 0 and 1, the values -1 and 2 are the nearest wrong ones on either side.
  const auto text = [](int index) {
    return refusalRow<YcIndexOutOfRangeException>(
        "field", [=](YcGantt& chart) { note(chart).SetFieldText(index, "x"); });
  };
  checkRefusals(
      kWithNote,
      {REFUSED(note, Priority, 101, YcOutOfRangeException),
       REFUSED(note, FormatName, "None", YcElementDoesNotExistException), text(-1), text(2),
       refusalRow<YcElementCannotBeDeletedException>(
           "its format", [](YcGantt& chart) { chart.BoxFormatCollection().Remove("Small"); })});
}

TEST(Box, IsPlacedAndFoundByPixels) {
  YcGantt chart = chartOn(kWithNote);
  expectDrawnAtItsPixel(chart);
  ASSERT_TRUE(note(chart).SetXYOffsetByTopLeftPixel(500, 100));
  EXPECT_EQ(note(chart).GetTopLeftPixel(), (YcPoint{500, 100}));
  expectDrawnAtItsPixel(chart);

  const YcRect frame = *frameOfNote(chart);
  // The extent is in the chart's own length unit, of which 26 make one pixel here, so 2600 units
  // are 100 pixels.
  EXPECT_NEAR(note(chart).GetActualExtent()->Width / 26.0, frame.Width(), 2);
  EXPECT_NEAR(note(chart).GetActualExtent()->Height / 26.0, frame.Height(), 2);
  // Three pixels inside the corner at 500, 100 lies the upper field, and four pixels above the
  // bottom edge the lower one. 495 is five pixels left of the box and hits nothing.
  const auto hit = note(chart).IdentifyFormatField(503, 103);
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->Format.Name(), "Small");
  EXPECT_EQ(hit->FormatFieldIndex, 0);
  EXPECT_EQ(note(chart).IdentifyFormatField(503, frame.Bottom - 4).value().FormatFieldIndex, 1);
  EXPECT_FALSE(note(chart).IdentifyFormatField(495, 103));
  EXPECT_FALSE(note(chart).IdentifyFormatField(-5, 5000));

  // Even the largest offset must not lose the box: the helper demands that it is still drawn, and
  // where it says.
  note(chart).SetXYOffset(INT_MAX, INT_MAX);
  expectDrawnAtItsPixel(chart);
}

TEST(Box, KeepsItsPlaceInTheDiagramWhenThatMoves) {
  YcGantt chart = chartOn(kWithNote);
  const int before = frameOfNote(chart).value().Left;
  const YcTable table = chart.TableCollection().Active();
  // Narrowing the column by 2600 units moves the diagram 2600 / 26 = 100 pixels to the left, and
  // the box has to go with it.
  table.SetColumnWidth(1, table.ColumnWidth(1) - 2600);
  EXPECT_EQ(frameOfNote(chart).value().Left, before - 100);
  expectSameWhenReloaded(kWithNote, chart, "box.moved");
}

TEST(Box, GoesWithItsNodeUntilThatIsDeleted) {
  YcGantt chart = chartOn(kWithNote);
  const std::optional<YcRect> free = frameOfNote(chart);
  // False, because the box hangs at no node from which it could be freed.
  EXPECT_FALSE(note(chart).AnchorToNode({}));
  ASSERT_TRUE(note(chart).AnchorToNode(chart.NodeByID("2")));
  EXPECT_EQ(note(chart).NodeID(), "2");
  // Anchoring through this method must not move the box in the picture.
  EXPECT_EQ(frameOfNote(chart), free);

  chart.UpdateNodeRecord({"2", "Foundations", march(10), march(20), 10, 40});
  const std::optional<YcRect> moved = frameOfNote(chart);
  EXPECT_EQ(moved.value().Left, free->Left + 22);
  expectDrawnAtItsPixel(chart);

  // A filter that hides the node hides its box too, but the anchor survives and brings the box
  // back to the same place.
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  EXPECT_FALSE(frameOfNote(chart));
  chart.SetDataFilter({});
  EXPECT_EQ(frameOfNote(chart), moved);

  // Deleting the node, unlike filtering it, releases the box, which stays where it was last drawn.
  chart.NodeByID("2").Delete();
  EXPECT_EQ(note(chart).NodeID(), "");
  EXPECT_EQ(frameOfNote(chart), moved);
}

TEST(Box, FindsItsNodeAgain) {
  const ScratchFolder folder;
  YcGantt chart = chartOn(kWithNote);
  note(chart).SetNodeID("2");
  const std::optional<YcRect> place = frameOfNote(chart);
  // The cases run in turn on one chart, so each has to end with node 2 present and the box
  // anchored to it, or the next starts from a wrong state.
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"opened again",
       [&] {
         chart.Save(folder / "plan.csv");
         chart.Open(folder / "plan.csv");
       }},
      {"all removed and loaded again",
       [&] {
         chart.Reset(YcResetAction::ycRemoveNodes);
         // Removing all nodes keeps the ID in the box, so it finds node 2 again after loading.
         EXPECT_EQ(note(chart).NodeID(), "2");
         loadSmallPlan(chart);
       }},
      {"renamed, and back",
       [&] {
         const YcNode node = chart.NodeByID("2");
         for (const std::string id : {"9", "2"}) {
           node.SetDataField(kId, id);
           node.Update();
           EXPECT_EQ(note(chart).NodeID(), id);
         }
       }},
      {"away while another is there",
       [&] {
         const YcNode node = chart.NodeByID("2");
         // No node has this ID yet. The box is back in place once node 2 takes it, and follows
         // when the node is renamed back.
         note(chart).SetNodeID("9");
         node.SetDataField(kId, "9");
         node.Update();
         EXPECT_EQ(frameOfNote(chart), place);
         node.SetDataField(kId, "2");
         node.Update();
       }},
  };
  for (const auto& [what, happens] : cases) {
    happens();
    EXPECT_EQ(note(chart).NodeID(), "2") << what;
    EXPECT_EQ(frameOfNote(chart), place) << what;
  }
}

TEST(Box, KeepsItsOffsetsWhenItIsFreedFromANodeOutOfSight) {
  const auto filter = [](YcGantt& chart) {
    chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  };
  const auto empty = [](YcGantt& chart) { chart.Reset(YcResetAction::ycRemoveNodes); };
  const auto erase = [](YcGantt& chart) { chart.NodeByID("2").Delete(); };
  const auto free = [](YcGantt& chart) { EXPECT_TRUE(note(chart).AnchorToNode({})); };
  using Step = std::function<void(YcGantt&)>;
  // Emptying is not paired with erasing, since no node would be left to delete.
  for (const auto& [hide, leave] : std::initializer_list<std::pair<Step, Step>>{
           {filter, erase}, {filter, free}, {empty, free}}) {
    YcGantt chart = chartOn(kWithNote);
    note(chart).SetNodeID("2");
    hide(chart);
    leave(chart);
    EXPECT_EQ(note(chart).NodeID(), "");
    // With the node out of sight there is no bar to convert the position from, so the numbers set
    // by addNote must stay.
    EXPECT_EQ(note(chart).GetXYOffset(), (YcPoint{1500, 400}));
    EXPECT_TRUE(frameOfNote(chart));
  }
}

TEST(Box, HangsAtTheSummaryBarOfAParent) {
  YcGantt chart = chartOn(kWithNote);
  chart.UpdateNodeRecord({"1", "Survey", march(1), march(6), 5, 0, "1"});
  chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 40, "1.1"});
  const std::optional<YcRect> free = frameOfNote(chart);
  chart.GroupNodes(true);
  ASSERT_TRUE(note(chart).AnchorToNode(chart.NodeByID("1")));
  EXPECT_EQ(frameOfNote(chart), free);
  chart.GroupCollection().FirstGroup().SetCollapsed(true);
  EXPECT_EQ(frameOfNote(chart), free);
  chart.GroupNodes(false);
  // Only visibility is asked here, as the task's own bar may lie elsewhere than its summary bar.
  EXPECT_TRUE(frameOfNote(chart));
  chart.GroupNodes(true);
  EXPECT_EQ(frameOfNote(chart), free);

  EXPECT_TRUE(note(chart).AnchorToNode({}));
  EXPECT_EQ(note(chart).NodeID(), "");
  EXPECT_EQ(frameOfNote(chart), free);
  EXPECT_TRUE(note(chart).AnchorToNode(chart.NodeByID("1")));
  chart.NodeByID("1").Delete();
  EXPECT_EQ(note(chart).NodeID(), "");
  EXPECT_EQ(frameOfNote(chart), free);
}

TEST(Box, ShowsInAChartWithoutRecords) {
  YcGantt chart = chartOn({.shape = addNote, .load = [](YcGantt&) {}});
  expectDrawnAtItsPixel(chart);
}

TEST(BoxCollection, CopiesTravelWithTheirTextsAndShowAfterUpdate) {
  YcGantt chart = chartOn(kWithNote);
  const YcBoxCollection boxes = chart.BoxCollection();
  // The text holds quotes, a comma and a backslash followed by n, not a line break, so a
  // specification must escape all of them to give it back.
  note(chart).SetFieldText(1, "say \"hi\", then\\ngo");
  const std::string one = chart.RenderPng();
  const YcBox copy = boxes.Copy("Note", "Second");
  copy.SetXYOffset(4000, 2000);
  // The copy stays out of the picture and knows no pixel until Update is called on the collection.
  EXPECT_TRUE(areSame(chart.RenderPng(), one));
  EXPECT_FALSE(copy.GetTopLeftPixel());
  boxes.Update();
  const std::string two = chart.RenderPng();
  EXPECT_TRUE(two != one);
  expectSameWhenReloaded(kWithNote, chart, "box.copy");

  // Taken before Remove, because afterwards reading from the handle gives an empty result and
  // writing throws.
  const std::string specification = copy.Specification();
  boxes.Remove("Second");
  EXPECT_TRUE(areSame(chart.RenderPng(), one));
  EXPECT_FALSE(copy.GetXYOffset());
  EXPECT_THROW(copy.SetXYOffset(1, 1), YcObjectDisposedException);
  EXPECT_EQ(boxes.AddBySpecification(specification).FieldText(1), "say \"hi\", then\\ngo");
  boxes.Update();
  EXPECT_TRUE(areSame(chart.RenderPng(), two));
}

TEST(Box, ShowsThePictureThatAGraphicsFieldNames) {
  const ScratchFolder folder;
  YcGantt chart = chartOn(kWithNote);
  writeBytes(folder / "logo.png", chart.RenderPng());
  const YcBoxFormatField field = chart.BoxFormatCollection().FormatByName("Small").FormatField(1);
  // From here on the text of field 1 is taken as the name of an image file.
  field.SetType(YcFormatFieldType::ycFFTGraphics);
  field.SetGraphicsHeight(8);
  const std::string without = chart.RenderPng();
  note(chart).SetFieldText(1, folder / "logo.png");
  EXPECT_TRUE(chart.RenderPng() != without);
}

TEST(Box, KeepsItsTextInAnEpsFile) {
  const ScratchFolder folder;
  YcGantt chart(testLook());
  addNote(chart);
  chart.BoxCollection().Update();
  chart.ExportToFile(folder / "plan.eps", YcPrintOutputFormat::ycEPS);
  // PostScript puts strings in parentheses, so this shows that the text was written as text and
  // not as outlines or pixels.
  EXPECT_NE(readBytes(folder / "plan.eps").find("(Permit)"), std::string::npos);
}

}  // namespace
}  // namespace gantt
