#include "app/interaction/boxes/box_sizes.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "support/interaction/drag_checks.h"

namespace support {
namespace {

using namespace gantt;
using vocabulary::HotRegion;
using Kind = YcBoxModificationTypes;

TEST(BoxSizes, HeightsAreWholeLines) {
  const app::BoxLimits limits{.oneLine = 20, .twoLines = 35, .widest = 500};
  for (const auto& [height, lines] : {std::pair(0, 1), {20, 1}, {21, 2}, {50, 4}, {1000, 20}}) {
    EXPECT_EQ(app::linesForHeight(height, limits), lines) << height;
  }
  EXPECT_EQ(app::linesForHeight(99, {20, 20, 500}), 1);
}

TEST(BoxSizes, TheOppositeEdgesStay) {
  const struct {
    HotRegion zone;
    app::Point pointer;
    app::BoxArea area;
  } cases[] = {
      {HotRegion::right, {250, 999}, {100, 100, 250, 135}},
      {HotRegion::right, {9000, 0}, {100, 100, 600, 135}},
      {HotRegion::top, {0, 90}, {100, 85, 200, 135}},
      {HotRegion::topLeft, {50, 130}, {50, 115, 200, 135}},
      {HotRegion::bottomRight, {60, 70}, {60, 65, 100, 100}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(app::pullBox({100, 100, 200, 135}, c.zone, c.pointer, {20, 35, 500}).area, c.area);
  }
}

TEST(BoxSizes, AZoneThatCannotResizeMoves) {
  using enum HotRegion;
  using Resizing = app::BoxResizing;
  constexpr int both = static_cast<int>(YcBoxResizing::ycBRWidthHeight);
  const struct {
    HotRegion zone;
    int resizing;
    bool moveable;
    HotRegion acts;
  } cases[] = {
      {topLeft, Resizing::kNone, true, center},
      {topLeft, Resizing::kNone, false, none},
      {topLeft, Resizing::kHeight, true, top},
      {left, Resizing::kHeight, true, center},
      {bottomRight, Resizing::kWidth, true, right},
      {bottom, Resizing::kWidth, false, none},
      {topRight, both, false, topRight},
      {none, both, true, none},
  };
  for (const auto& c : cases) EXPECT_EQ(app::effectiveZone(c.zone, c.resizing, c.moveable), c.acts);
}

// Two boxes of one format. "Note" lies at (704, 148) and is 100 pixels wide.
User withBoxes() {
  const std::string common =
      "FormatName=Shared\nVisible=YES\nMoveable=YES\n"
      "Resizing=YC_WIDTH_HEIGHT\nAnchoringInteractionsAllowed=YES\n";
  User user(
      testLookWith("[Parameter]\nBARShowInPlaceEditorOnTable=YES\n"
                   "[BOX_OC_FORMAT_1]\nFormatName=Shared\nLayoutString=[[$00]]\n"
                   "MinFieldWidth=2600\nFieldNoOfLines=2\n"
                   "[BAR_OC_1]\nName=Note\nXOffset=7800\nYOffset=2600\n" +
                   common + "[BAR_OC_2]\nName=Other\nXOffset=500\nYOffset=3000\n" + common));
  user.chart.SetSize(1000, 400);
  user.chart.SetInitialRowCount(11);
  user.chart.SetVisibleProjectEnd(march(60));
  user.chart.BoxCollection().BoxByName("Note").SetFieldText(0, "Crane");
  return user;
}

YcBox boxOf(const User& user, const char* name = "Note") {
  return user.chart.BoxCollection().BoxByName(name);
}

YcRect placeOf(const YcBox& box) {
  const auto [x, y] = *box.GetTopLeftPixel();
  const auto [width, height] = *box.GetActualExtent();
  return {x, y, x + (width + 13) / 26, y + (height + 13) / 26};
}

User modify(Stroke stroke, Kind kind, const std::function<User()>& make = withBoxes) {
  User user = make();
  Kind told{};
  user.chart.YcBoxModified([&](auto& args) { told = args.ModificationType; });
  user.drag(stroke.from, stroke.to, stroke.keys);
  EXPECT_EQ(told, kind);
  return checkDrag(make, stroke, &YcGantt::YcBoxModifying, &YcGantt::YcBoxModified);
}

constexpr Kind operator+(Kind a, Kind b) { return Kind{static_cast<int>(a) | static_cast<int>(b)}; }

TEST(Boxes, MoveWithThePointerWithinTheDiagram) {
  const User user = modify({{750, 162}, {770, 202}}, Kind::ycBMTXYOffsetModified);
  EXPECT_EQ(*boxOf(user).GetXYOffset(), (YcPoint{7800 + 20 * 26, 2600 + 40 * 26}));
  const User far = modify({{750, 162}, {0, 0}}, Kind::ycBMTXYOffsetModified);
  EXPECT_EQ(*boxOf(far).GetXYOffset(), (YcPoint{0, 0}));
}

TEST(Boxes, APageShowsWhereTheyWillLie) {
  using enum app::BrowserMoves;
  User user = withBoxes();
  const YcRect place = placeOf(boxOf(user));
  const std::pair<app::Point, app::BrowserMoves> grips[] = {
      {{750, 162}, horizontal | vertical},
      {{place.Right - 2, place.Bottom - 2}, rightEdge | bottomEdge}};
  for (const auto& [grip, moves] : grips) {
    user.press(grip);
    const app::PhantomDescription phantom = user.mouse().getPhantomDescription().value();
    EXPECT_NEAR(phantom.area.width, place.Width(), 1);
    EXPECT_NEAR(phantom.area.height, place.Height(), 1);
    EXPECT_EQ(phantom.modificationType, moves);
    user.key(app::KeyCode::escape);
  }
}

TEST(Boxes, AResizedOneGetsAFormatOfItsOwn) {
  const YcRect before = placeOf(boxOf(withBoxes()));
  const YcRect other = placeOf(boxOf(withBoxes(), "Other"));
  const User user = modify({{before.Right - 2, before.Bottom - 2}, {854, before.Bottom + 10}},
                           Kind::ycBMTSizeModified);
  const YcRect after = placeOf(boxOf(user));
  EXPECT_EQ((YcRect{after.Left, after.Top, after.Right, 0}), (YcRect{704, 148, 854, 0}));
  EXPECT_GE(after.Bottom, before.Bottom + 10);
  EXPECT_LT(after.Height(), 2 * before.Height());
  EXPECT_NE(boxOf(user).FormatName(), "Shared");
  EXPECT_EQ(placeOf(boxOf(user, "Other")), other);
}

TEST(Boxes, ARefusalKeepsTheNewFormatWhileAnotherBoxHasIt) {
  User user = withBoxes();
  user.chart.YcBoxModifying([&](auto& args) {
    boxOf(user, "Other").SetFormatName(args.Box.FormatName());
    args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  const int rightEdge = placeOf(boxOf(user)).Right - 2;
  user.drag({rightEdge, 162}, {rightEdge + 50, 162});
  EXPECT_EQ(boxOf(user).FormatName(), "Shared");
  EXPECT_EQ(user.chart.BoxFormatCollection().Count(), 2);
}

TEST(Boxes, TheLeftEdgeMovesTheReferencePointToo) {
  const YcRect before = placeOf(boxOf(withBoxes()));
  const User user =
      modify({{705, 162}, {674, 300}}, Kind::ycBMTSizeModified + Kind::ycBMTXYOffsetModified);
  EXPECT_EQ(placeOf(boxOf(user)), (YcRect{674, 148, before.Right, before.Bottom}));
}

TEST(Boxes, KeepTheirOppositeCornerWhateverTheyCountFrom) {
  for (const bool isAnchored : {false, true}) {
    for (const auto point :
         {YcBoxReferencePoint::ycBRPCenterCenter, YcBoxReferencePoint::ycBRPBottomRight}) {
      User user = withBoxes();
      boxOf(user).SetReferencePoint(point);
      if (isAnchored) boxOf(user).AnchorToNode(user.chart.NodeByID("2"));
      const YcRect before = placeOf(boxOf(user));
      user.drag({before.Right - 2, before.Bottom - 2}, {before.Right + 40, before.Bottom + 10});
      const YcRect after = placeOf(boxOf(user));
      EXPECT_EQ((YcRect{after.Left, after.Top, after.Right, 0}),
                (YcRect{before.Left, before.Top, before.Right + 40, 0}))
          << isAnchored;
    }
  }
}

TEST(Boxes, AreAnchoredToABarAndFreedThereWithoutMoving) {
  const Stroke ontoBar{{750, 162}, {541, 93}, User::kShift};
  const auto anchored = [] {
    User user = withBoxes();
    boxOf(user).AnchorToNode(user.chart.NodeByID("2"));
    return user;
  };
  const YcRect place = placeOf(boxOf(withBoxes()));
  const Kind kind = Kind::ycBMTAnchoringModified + Kind::ycBMTXYOffsetModified;

  const auto withLine = [](User user) {
    boxOf(user).SetAnchoringLineVisible(true);
    return user;
  };
  const User first = modify(ontoBar, kind, [&] { return withLine(withBoxes()); });
  EXPECT_EQ(boxOf(first).NodeID(), "2");
  EXPECT_EQ(placeOf(boxOf(first)), place);
  const User second = modify(ontoBar, kind, [&] { return withLine(anchored()); });
  EXPECT_EQ(boxOf(second).NodeID(), "");
  EXPECT_EQ(placeOf(boxOf(second)), place);
  expectNoChange(anchored(), {{750, 162}, {800, 300}, User::kShift}, &YcGantt::YcBoxModifying);

  const User moved = modify({{750, 162}, {760, 182}}, Kind::ycBMTXYOffsetModified, anchored);
  EXPECT_EQ(*boxOf(moved).GetTopLeftPixel(), (YcPoint{714, 168}));
}

TEST(Boxes, OneThatIsFixedToADateMovesToAnotherAndIsFreedWhereItIs) {
  User user = withBoxes();
  const auto toggleFixing = [&] {
    return user.inside([&](auto&) {
      app::RyObjectContainerHandler& boxes = user.control().project().getObjectContainerHandler();
      return boxes.handleFixing(user.control().chart(), *boxes.find(u"Note")) &&
             boxes.find(u"Note")->isFixed();
    });
  };
  user.chart.RenderPng();
  EXPECT_TRUE(toggleFixing());
  EXPECT_EQ(*boxOf(user).GetTopLeftPixel(), (YcPoint{704, 148}));
  user.drag({750, 162}, {772, 172});
  EXPECT_EQ(*boxOf(user).GetTopLeftPixel(), (YcPoint{726, 158}));
  EXPECT_FALSE(toggleFixing());
  EXPECT_NEAR(boxOf(user).GetXYOffset()->X, 7800 + 22 * 26, 1);
}

TEST(Boxes, AreDrawnInAnyDirection) {
  const auto creating = [] {
    User user = withBoxes();
    user.chart.SetInteractionMode(YcInteractionMode::ycCreateBox);
    return user;
  };
  const User user = checkDrag(creating, {{900, 300}, {820, 260}}, &YcGantt::YcBoxCreating,
                              &YcGantt::YcBoxCreated);
  ASSERT_EQ(user.chart.BoxCollection().Count(), 3);
  const YcRect place = placeOf(user.chart.BoxCollection().BoxByIndex(2));
  EXPECT_EQ((YcRect{place.Left, 0, place.Right, place.Bottom}), (YcRect{820, 0, 900, 300}));
  EXPECT_NEAR(place.Top, 252, 8);
  expectNoChange(creating(), {{900, 300}, {900, 260}}, &YcGantt::YcBoxCreating);
}

TEST(Boxes, TheirChangesAreInTheStoredConfiguration) {
  User user = withBoxes();
  const int rightEdge = placeOf(boxOf(user)).Right - 2;
  user.drag({rightEdge, 162}, {rightEdge + 50, 162});
  user.drag({750, 162}, {541, 93}, User::kShift);
  User loaded(user.chart.ConfigurationStorage());
  loaded.chart.SetSize(1000, 400);
  EXPECT_EQ(placeOf(boxOf(loaded)), placeOf(boxOf(user)));
  EXPECT_EQ(boxOf(loaded).NodeID(), "2");
}

TEST(Boxes, AHandlerMayRemoveTheBox) {
  User user = withBoxes();
  user.chart.YcBoxModifying([&](auto&) { user.chart.BoxCollection().Remove("Note"); });
  user.chart.YcBoxModified([](auto&) { ADD_FAILURE(); });
  user.drag({750, 162}, {770, 202});
  EXPECT_EQ(user.chart.BoxCollection().Count(), 1);
}

TEST(Boxes, TheSecondClickOnAFieldEditsIt) {
  User user = withBoxes();
  app::RyInPlaceEditor& editor = user.mouse().getInPlaceEditor();
  const auto type = [&](app::TextView text) {
    return user.inside([&](auto&) { return editor.setCurrentFieldText(text); });
  };
  user.chart.YcFieldSelecting(
      [](auto& args) { args.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  user.click({750, 162});
  user.chart.YcFieldSelecting(nullptr);
  user.click({750, 162});
  EXPECT_FALSE(editor.isOpen()) << "the first mark was refused";
  user.click({750, 162});
  ASSERT_TRUE(editor.isOpen());
  EXPECT_EQ(editor.getInput()->text, u"Crane");
  EXPECT_TRUE(editor.getInput()->multiline);
  EXPECT_NEAR(editor.getInput()->rect.x, 704, 2);

  Kind told{};
  user.chart.YcBoxModified([&](auto& args) { told = args.ModificationType; });
  EXPECT_TRUE(type(u"Crane\r\nat noon"));
  EXPECT_EQ(editor.getCurrentFieldText(), u"Crane\nat noon");
  EXPECT_EQ(told, Kind::ycBMTTextModified);

  const Snapshot before = user.snapshot();
  user.chart.YcBoxModifying([](auto& args) { args.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  EXPECT_FALSE(type(u"Never"));
  EXPECT_TRUE(areSame(user.snapshot(), before));
  user.chart.YcBoxModifying([](auto&) { throw std::domain_error("no"); });
  EXPECT_THROW(type(u"Never"), std::domain_error);
  EXPECT_TRUE(areSame(user.snapshot(), before));
}

}  // namespace
}  // namespace support
