/*
 * Checks whole formats: how they share out room, react to bad definitions, place frames, labels
 * and ports, order their drawing, find fields under a point, and copy themselves. Most tests build
 * a format from a definition, set sizes or styles, and compare its geometry or the painter's
 * record with numbers worked out from those sizes. Symbol fields serve where exact sizes matter,
 * text fields where content or fonts do.
 */
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/format_fixture.h"
#include "engine/formats/format_system.h"

namespace engine {
namespace {

class Format : public FormatFixture {
 protected:
  // Of symbol fields, which have just the size that they are given.
  template <class Kind = YcNodeFormat>
  Ref<Kind> sized(std::u16string_view definition, std::vector<SizeWd> sizes) {
    const Ref<Kind> format = formatOf<Kind>(definition);
    // Sizes go to the symbol fields in the order of the field list; other kinds use none up. There
    // must be at least as many sizes as symbol fields, as the iterator is not checked.
    auto size = sizes.begin();
    for (YcFmtLeaf* const leaf : format->getFieldList()) {
      auto* const field = dynamic_cast<YcSymbolField*>(leaf);
      if (!field) continue;
      field->graphicsWidth = size->width;
      // Moves on to the next size only after the height is read, so the width has to be taken
      // first.
      field->graphicsHeight = size++->height;
    }
    format->requestRelayout();
    return format;
  }

  static RectWd rectOfField(const YcFormat& format, std::u16string_view name) {
    return format.getLeaf(name)->getRect();
  }
};

TEST_F(Format, SharesOutSpareRoomEquallyOrInProportion) {
  const auto format = sized(u"[[(@00//@01)--@02]]", {{1000, 300}, {500, 350}, {2000, 300}});
  format->setFrameStyle({.lineThickness = 20});
  // The lower field is the widest: 2000 plus a line of 20 on both sides. The height is 350 + 300 +
  // 40.
  EXPECT_EQ(format->getTotalWidth(), 2040);
  EXPECT_EQ(format->getTotalHeight(), 690);
  // The upper row has 2000 - 1500 = 500 to spare, 250 for each field, so they become 1250 and 750
  // wide. Both also grow to the row's height of 350.
  EXPECT_EQ(rectOfField(*format, u"00"), (RectWd{20, 20, 1270, 370}));
  EXPECT_EQ(rectOfField(*format, u"01"), (RectWd{1270, 20, 2020, 370}));
  EXPECT_EQ(rectOfField(*format, u"02"), (RectWd{20, 370, 2020, 670}));
  EXPECT_EQ(format->getLeaf(u"00")->getEdgeCode(), 0x0Fu);
  EXPECT_EQ(format->getLeaf(u"01")->getEdgeCode(), 0x1Eu);
  EXPECT_EQ(format->getLeaf(u"02")->getEdgeCode(), 0x2Du);

  YcFormatSystem::of(system.get()).spaceDistribution = SpaceDistribution::proportional;
  format->requestRelayout();
  // In proportion, the fields get 1000 * 2000 / 1500 = 1333 and 500 * 2000 / 1500 = 666, rounded
  // down.
  EXPECT_EQ(format->getLeaf(u"00")->size.width, 1333);
  EXPECT_EQ(format->getLeaf(u"01")->size.width, 666);
}

TEST_F(Format, ABoxGrowsToItsRoomAndFillersTakeAllOfThat) {
  const auto box = sized<YcBoxFormat>(u"[[@00/%01/@02]]", {{1000, 300}, {800, 300}});
  box->setMargins({.left = 150, .right = 50});
  box->relayout(2100, 0);
  EXPECT_EQ(box->getTotalWidth(), 2100);
  EXPECT_EQ(box->getOuterWidth(), 2000);
  // The filler gets what is left: 2100 - 200 for the margins - 1800 for the fields = 100, starting
  // at 150 + 1000.
  EXPECT_EQ(rectOfField(*box, u"01"), (RectWd{1150, 0, 1250, 300}));
  box->relayout(1500, 500);
  // 1500 is less than the contents need, so the width stays at 1000 + 800 + 200, while the height
  // still grows to the 500 asked for.
  EXPECT_EQ(box->getTotalWidth(), 2000);
  EXPECT_EQ(box->getTotalHeight(), 500);
}

TEST_F(Format, AFailedDefinitionLeavesItEmptyAndUsable) {
  const auto format = formatOf(u"$a");
  EXPECT_EQ(format->setLayoutDef(u"[[$a$b]]"), Result::badLayoutDefinition);
  // Neither the old field nor the part that was read before the failure remains.
  EXPECT_EQ(format->getLayoutDef(), u"[[]]");
  EXPECT_EQ(format->createCopy()->getTotalWidth(), 0);
  draw(*format);
  EXPECT_EQ(painter.summary(), "");

  // This failure is read through errorOf, unlike the one above, which comes back as a result. The
  // format accepts a new definition after either.
  EXPECT_EQ(errorOf([&] { format->setLayoutDef(u"$a[[]]"); }), Result::emptyContainer);
  EXPECT_EQ(format->setLayoutDef(u"$b"), Result::ok);
  EXPECT_EQ(format->getTotalWidth(), 100);
}

TEST_F(Format, ALabelWidensTheMarginsThatAreTooSmallForIt) {
  const auto format = formatOf(u"$a");
  format->setFrameStyle({.labelled = 1, .title = u"four"});
  format->setMargins({.left = 1009});
  // 1009 is one too few for the label, so the margin is widened to 1110, and the bottom margin,
  // which was not given, becomes 455. The 1010 set further down is just enough and is kept as it
  // is.
  EXPECT_EQ(format->getMargins(), (Sides<int32_t>{.left = 1110, .bottom = 455}));
  EXPECT_EQ(format->getFramePosition().x, 1110);
  format->setMargins({.left = 1010});
  EXPECT_EQ(format->getLeftMargin(), 1010);
}

TEST_F(Format, DrawsFillBackgroundsTextsLinesAndOutlineInThisOrder) {
  const auto format = formatOf(u"[[$00//$01]]$02");
  for (const auto name : {u"00", u"01", u"02"}) {
    text(*format, name).constantText = name;
    text(*format, name).fieldWidth = 1000;
    text(*format, name).fillColors[0] = Color::red;
  }
  format->requestRelayout();
  draw(*format);
  // The first fill is the frame's own background, followed by those of the two fields inside.
  // Their texts come next, then the line between them. The field outside follows with its own fill
  // and text, and the outline comes last.
  EXPECT_EQ(painter.summary(), "fill fill fill text text line fill text frame");
  EXPECT_EQ(painter.texts(), (std::vector<std::u16string>{u"00", u"01", u"02"}));
  EXPECT_EQ(painter.only(Drawn::Kind::line)[0].bounds(), (RectDv{1000, 0, 1000, 352}));
}

TEST_F(Format, TheFieldColoursOfOneObjectDoNotStay) {
  const auto format = sized(u"[[@a]]@b", {{500, 300}, {500, 300}});
  // The same field is named twice. It is filled once, in the later colour.
  const FieldColor colors[] = {{format->getField(u"b"), Color::red},
                               {format->getField(u"b"), Color::green}};
  format->draw({.painter = painter, .origin = {}, .hilite = *hilite, .fieldColors = colors});
  ASSERT_EQ(painter.summary(), "fill fill frame");
  EXPECT_EQ(painter.drawn[1].fill.color1, Color::green);
  draw(*format);
  // Just the background and the outline are left, so the colour passed for the previous draw was
  // not stored in the field.
  EXPECT_EQ(painter.summary(), "fill frame");
}

TEST_F(Format, PortsLieAtTheFrameOrBeyondTheFieldsAroundIt) {
  const auto format = sized(u"@a[[@b--@c]]@d", {{300, 100}, {1000, 100}, {1000, 300}, {200, 100}});
  format->setMargins({10, 20, 30, 40});
  const PortCode left(Side::left), right(Side::right), top(Side::top);
  // The frame starts at 10 + 300 and is 400 high below a margin of 20, so its middle is at 220.
  EXPECT_EQ(format->getPortOffset(left), (PointWd{310, 220}));
  // Distances from the port to all four sides. The whole is 1540 by 460, which leaves 1540 - 1310
  // = 230 to the right and 460 - 20 = 440 below.
  EXPECT_EQ(format->getPortPosition(right, top), (Sides<int32_t>{1310, 20, 230, 440}));
  EXPECT_EQ(format->getFirstFieldPortCodes().right, PortCode(Side::right, -50));
  format->portsAtFrame = 0;
  // Off the frame, the left port moves out past the first field to the margin, and the right one
  // to 1310 + 200. No field lies above, so the top port stays at the frame.
  EXPECT_EQ(format->getPortOffset(left), (PointWd{10, 220}));
  EXPECT_EQ(format->getPortOffset(right), (PointWd{1510, 220}));
  EXPECT_EQ(format->getPortOffset(top), (PointWd{810, 20}));
}

TEST_F(Format, IdentifiesFieldsAndHotRegions) {
  const auto format = sized(u"[[@a/@b]]", {{200, 400}, {200, 400}});
  format->setMargins({100, 100, 100, 100});
  EXPECT_EQ(format->identifyField({301, 200, 302, 201}), format->getField(u"b"));
  EXPECT_EQ(format->identifyField({90, 200, 100, 201}), nullptr);

  const YcActivationSchema regions;
  // The codes run in rows of six over the 600 by 600 area. The point 250, 250 is in the third
  // column of the third row, 2 * 6 + 3 = 15, and the last corner is 36. A border such as 100 or
  // 300 belongs to the region before it, and points outside have none.
  const std::pair<PointWd, std::optional<int>> cases[] = {
      {{0, 0}, 1},   {{100, 0}, 1},    {{101, 0}, 2},    {{300, 0}, 3}, {{301, 0}, 4},
      {{500, 0}, 5}, {{250, 250}, 15}, {{600, 600}, 36}, {{-1, 0}, {}}, {{0, 601}, {}}};
  for (const auto& [point, region] : cases) {
    EXPECT_EQ(format->getHotRegionCode(regions, point), region) << point.x << ',' << point.y;
  }
  EXPECT_EQ(errorOf([&] { regions.getEntry(37); }), Result::badIndex);
}

TEST_F(Format, AFieldOfAnotherKindKeepsWhatBothKindsHave) {
  const auto box = formatOf<YcBoxFormat>(u"[[$100//$00]]");
  text(*box, u"00").margins.left = 70;
  text(*box, u"00").fieldWidth = 900;
  text(*box, u"00").horAlignment = HorizontalAlignment::right;
  box->changeFieldType(*box->getLeaf(u"00"), FieldKind::symbol);
  EXPECT_EQ(box->getLayoutDef(), u"[[$100//@00]]");
  // The new symbol field takes over the width of 900 and the left margin of 70.
  EXPECT_EQ(box->getField(u"00")->size.width, 970);
  EXPECT_EQ(box->getField(u"00")->horAlignment, HorizontalAlignment::right);

  box->changeFieldType(*box->getLeaf(u"00"), FieldKind::filler);
  box->relayout(1000, 0);
  // The filler takes what the other field, 100 wide, leaves of 1000. That this equals the earlier
  // width is a coincidence of the numbers.
  EXPECT_EQ(box->getLeaf(u"00")->size.width, 900);
}

TEST_F(Format, CopiesAndSuspendedChangesTakeOneLayout) {
  struct Counting : YcNodeFormat {
    using YcNodeFormat::YcNodeFormat;
    // Counts the layouts and passes them on, so that the sizes compared below are still real ones.
    void relayout(int32_t width, int32_t height) override {
      ++layouts;
      YcNodeFormat::relayout(width, height);
    }
    int layouts = 0;
  };
  const auto source = formatOf(u"[[$a--$b]]");
  source->setShapeType(FrameShape::rounded);
  source->setFrameStyle({.shadow = 1, .pileOffset = 600});
  text(*source, u"b").setFontSize(20);
  text(*source, u"b").setLineCount(2);
  text(*source, u"b").setLineSpacingPercent(50);
  source->requestRelayout();

  const auto target = make<Counting>(system.get());
  source->copyTo(*target);
  EXPECT_EQ(target->layouts, 1);
  EXPECT_EQ(target->getTotalWidth(), source->getTotalWidth());
  // One line of 352, then two lines of 705 with half a line between them, 705 * 250 / 100 = 1762,
  // and the pile offset of 600: 2714 in all.
  EXPECT_EQ(target->getTotalHeight(), 352 + 705 * 250 / 100 + 600);

  // Suspending is counted. The first resume below still leaves the layout suspended, and the
  // second brings one layout for all twenty changes.
  target->suspendLayout();
  target->suspendLayout();
  for (int depth = 1; depth <= 20; ++depth) target->setPileDepth(depth);
  target->resumeLayout();
  EXPECT_EQ(target->layouts, 1);
  target->resumeLayout();
  EXPECT_EQ(target->layouts, 2);
}

}  // namespace
}  // namespace engine
