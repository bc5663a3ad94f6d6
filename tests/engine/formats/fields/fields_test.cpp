/*
 * Checks how text and symbol fields measure, place, cut and draw their contents. A test sets
 * properties on a field of a one-field format, lays the format out again and draws it into the
 * fixture's recording painter, then compares the recorded texts, places and shapes with worked-out
 * numbers. Expected widths mostly come from the field's own font, so they follow whatever font is
 * in use. The field is a reference into the format, which therefore has to be built first and to
 * outlive it.
 */
#include "canvas/font.h"
#include "canvas/graphics_system.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/format_fixture.h"
#include "engine/layers/layer_format.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/areas/free_objects.h"

namespace engine {
namespace {

using Texts = std::vector<std::u16string>;

Ref<YcUserSymbol> squareSymbol(KlSystem* system) {
  const auto symbol = make<YcUserSymbol>(system);
  for (const int code : {101, 9901, 9999, 199}) symbol->addPoint(code);
  symbol->addSeparator();
  return symbol;
}

class TextField : public FormatFixture {
 protected:
  TextField() {
    format->setShapeType(FrameShape::none);
    field.fieldWidth = 3000;
  }

  // Changing the text does not lay out the format by itself here, so the relayout is requested
  // before drawing. Property changes made just before this call take effect through the same
  // request.
  TextCut show(std::u16string_view shown, const DataRecord* record = nullptr) {
    field.constantText = shown;
    format->requestRelayout();
    return draw(*format, record);
  }
  // Measures with the font that the field has now, so call it after any change of font.
  int32_t widthOfText(std::u16string_view shown) { return field.getFont().getTextWidthWd(shown); }
  PointDv placeOfLine(std::size_t line) {
    // A line that was not drawn makes at() throw, so the test fails instead of reading past the
    // end.
    return painter.only(Drawn::Kind::text).at(line).points[0];
  }

  // Must stay above the field: members are built in the order of their declaration, and the field
  // is looked up in this format.
  const Ref<YcFormat> format = formatOf(u"$a");
  YcTextField& field = text(*format, u"a");
};

TEST_F(TextField, ShowsEachKindOfEntryInItsFormat) {
  const DataRecord record = recordOf({u"text"});
  // The cast relies on recordOf having put a YcStoredDC at index 0. The text is its entry 0; the
  // next lines add a long, a double and a time as entries 1 to 3.
  auto& container = static_cast<YcStoredDC&>(*record.at(0));
  container.setLongValue(1, 42);
  container.setDoubleValue(2, 2.5);
  KlBaseSystem& base = system->base();
  container.setTimeValue(3, base.getDateFormat()->stringToTime(u"24.12.2014;10:30:00;"));
  // The double follows the system's standard format, so 2.5 becomes 2.50, while the time follows
  // the field's own date format set below.
  base.setStandardDoubleFormat(u"I.DD");
  field.setDateFormat(u"YYYY-MM-DD");
  field.constantText = u"constant";
  // Entries 9 and 10000 were not filled and give an empty text, as does the row number when no
  // object is passed.
  const std::pair<int32_t, const char16_t*> cases[] = {{0, u"text"},
                                                       {1, u"42"},
                                                       {2, u"2.50"},
                                                       {3, u"2014-12-24"},
                                                       {9, u""},
                                                       {10000, u""},
                                                       {PseudoField::constantText, u"constant"},
                                                       {PseudoField::rowNumber, u""}};
  for (const auto& [dataField, expected] : cases) {
    field.dataField = dataField;
    EXPECT_EQ(field.getText(&record, nullptr), expected) << dataField;
  }
}

TEST_F(TextField, HasRoomForWhatTheFontKeepsBetweenLines) {
  KlTGISystem::of(system.get()).lineSpacingFonts = true;
  field.setFontSize(14);
  field.setLineCount(4);
  show(u"x");
  // The tolerance of 4 leaves one unit of rounding for each of the four lines.
  EXPECT_NEAR(field.size.height, 4 * field.getFont().getHeightWd(), 4);
}

TEST_F(TextField, IsAsLargeAsItsLinesAndMargins) {
  field.margins = {10, 20, 30, 40};
  field.setLineCount(2);
  field.setLineSpacingPercent(50);
  show(u"x");
  // The width is 3000 + 10 + 30. Two lines of 352 with half a line between them make 2.5 * 352 =
  // 880, and the upper and lower margins add 20 + 40.
  EXPECT_EQ(field.size, (SizeWd{3040, 880 + 60}));
  field.rotation = 90;
  show(u"x");
  // A quarter turn swaps the text's width and height but not the margins: 880 still gets 10 + 30
  // and 3000 still gets 20 + 40.
  EXPECT_EQ(field.size, (SizeWd{880 + 40, 3060}));
  field.rotation = 0;
  field.setLineCount(0);
  show(u"x");
  // With no lines the margins do not count either, so the height is 0 and not 60.
  EXPECT_EQ(field.size.height, 0);
  EXPECT_EQ(painter.summary(), "");
}

TEST_F(TextField, MeasuringAndFittingLeaveItsOwnFontAlone) {
  KlTGISystem::of(system.get()).exactFontHeights = true;
  field.setFontStyle(0);
  EXPECT_EQ(field.getFontHeight(), 353);
  field.setFontHeightWd(260);
  EXPECT_EQ(field.getFont().getHeightWd(), 260);
  field.setFontHeightWd(field.getFontHeight());
  // Had fitting to 260 changed the field's own font, getFontHeight() would have led back to 260
  // here. It leads to 350 instead.
  EXPECT_EQ(field.getFont().getHeightWd(), 350);
}

TEST_F(TextField, AWidthOfTheContentFollowsEachRecord) {
  field.fieldWidth = FieldValue::widthOfContent;
  field.dataField = 0;
  // The long text comes first, so the second pass proves that the width shrinks again as well as
  // grows.
  for (const auto entry : {u"a rather long text", u"short"}) {
    const DataRecord record = recordOf({entry});
    EXPECT_TRUE(format->updateContentDrivenWidths(&record, nullptr));
    EXPECT_NEAR(format->getTotalWidth(), widthOfText(entry), 30);
    EXPECT_EQ(draw(*format, &record), TextCut::none);
  }
}

TEST_F(TextField, IsNoWiderThanTheLinesThatItShows) {
  field.fieldWidth = FieldValue::widthOfContent;
  field.dataField = 0;
  const DataRecord record = recordOf({u"short\nand a rather long text"});
  for (const CutMode mode : {CutMode::wrapWords, CutMode::ellipsisCharacters}) {
    field.cutMode = mode;
    // One line shows just the part before the line break, so the longer second part must not count
    // until there are two lines. Going back to one line for the next cut mode makes the width
    // change at each step, which is why every update is expected to return true.
    for (const auto& [lines, widest] : {std::pair{1, u"short"}, {2, u"and a rather long text"}}) {
      field.setLineCount(lines);
      EXPECT_TRUE(format->updateContentDrivenWidths(&record, nullptr));
      EXPECT_NEAR(format->getTotalWidth(), widthOfText(widest), 30) << lines;
    }
  }
}

TEST_F(TextField, AWordThatIsTooLongGoesOnInTheNextLineHoweverTextsAreCut) {
  field.setLineCount(2);
  // Room for seven letters; the 20 is slack too small for an eighth.
  field.fieldWidth = widthOfText(u"foundat") + 20;
  for (const CutMode mode : {CutMode::trimNone, CutMode::ellipsisCharacters, CutMode::wrapWords}) {
    field.cutMode = mode;
    show(u"foundations");
    EXPECT_EQ(painter.texts(), (Texts{u"foundat", u"ions"}));
  }
}

TEST_F(TextField, AlignsEachLineInItsMargins) {
  field.margins = {100, 50, 200, 50};
  field.setLineCount(3);
  field.horAlignment = HorizontalAlignment::right;
  field.verAlignment = VerticalAlignment::bottom;
  show(u"first\nsecond");
  // The text's room runs from 100 to 100 + 3000, so a line aligned right ends at 3100.
  EXPECT_EQ(placeOfLine(0).x, 3100 - widthOfText(u"first"));
  // Three lines of 352 end at 50 + 1056 = 1106. The last line starts one font height of 350 above
  // that, at 756, which leaves the spare line above the text.
  EXPECT_EQ(placeOfLine(1), (PointDv{3100 - widthOfText(u"second"), 50 + 3 * 352 - 350}));
  field.horAlignment = HorizontalAlignment::center;
  field.verAlignment = VerticalAlignment::top;
  show(u"first");
  EXPECT_EQ(placeOfLine(0), (PointDv{100 + (3000 - widthOfText(u"first")) / 2, 50}));
}

TEST_F(TextField, ATextTooSmallToReadIsDrawnInBoxesOnly) {
  const auto box = make<YcBoxFormat>(system.get());
  show(u"x");
  // Copied after show(), so the box has the same text and both formats are drawn at the same zoom.
  format->copyTo(*box);
  for (const auto& [pixels, drawn] : {std::pair{6, false}, {7, true}}) {
    // Brings the font height of 350 to just below the given pixels: 5.99 is too small for the node
    // format, 6.99 is large enough.
    painter.getCanvas().setZoom((pixels - 0.01) / 350);
    draw(*format);
    // The bool counts as 0 or 1 text. The box below shows its text in both cases.
    EXPECT_EQ(painter.texts().size(), drawn) << pixels;
    draw(*box);
    EXPECT_EQ(painter.texts(), Texts{u"x"});
  }
}

TEST_F(TextField, AShortBarShowsFirstLettersWhereATableShowsThatAValueIsCut) {
  field.cutMode = CutMode::ellipsisCharacters;
  const auto label = make<YcLayerFormat>(system.get());
  // With room for "E.." the table has just the dots, while the bar shows "Ea". Once "E..." fits,
  // both show the same. The digits of 1000 are not shortened to first letters, so the bar has dots
  // there too.
  const struct {
    std::u16string_view shown, room, inTable, inBar;
  } cases[] = {
      {u"Early", u"E..", u"...", u"Ea"},
      {u"Early", u"E...", u"E...", u"E..."},
      {u"1000", u"1..", u"...", u"..."},
  };
  for (const auto& c : cases) {
    // The room is given as a text whose width just fits, which keeps the cases independent of the
    // font's letter widths.
    field.fieldWidth = widthOfText(c.room) + 20;
    show(c.shown);
    EXPECT_EQ(painter.texts(), Texts{std::u16string(c.inTable)});
    format->copyTo(*label);
    draw(*label);
    EXPECT_EQ(painter.texts(), Texts{std::u16string(c.inBar)});
  }
}

TEST_F(TextField, MeasuringDrawsNothingAndTellsWhetherItFitsOnAnyPainter) {
  field.cutMode = CutMode::trimCharacters;
  // Gives the field a background, so that measuring would leave a trace in the summary even if it
  // drew no text.
  field.fillColors[0] = Color::red;
  for (const bool screen : {false, true}) {
    painter.actsAsScreen = screen;
    for (const auto& [shown, cut] : {std::pair{u"short", TextCut::none},
                                     {u"a text that is far too wide for it", TextCut::textLost},
                                     {u"two\nlines", TextCut::textLost}}) {
      show(shown);
      // Drops what show() has drawn, so that what follows comes from measure() alone.
      painter.drawn.clear();
      EXPECT_EQ(format->measure({painter, {}, *hilite}), cut) << screen;
      EXPECT_EQ(painter.summary(), "");
    }
  }
}

TEST_F(TextField, RepeatsItsTextWhereThatCanBeSeen) {
  field.repeatText = true;
  field.repeatDistance = 200;
  show(u"ab");
  const int32_t step = widthOfText(u"ab") + 200;
  // The last copy needs no gap behind it, so one gap is added to the room before dividing by the
  // step.
  EXPECT_EQ(std::ssize(painter.texts()), (3000 + 200) / step);
  EXPECT_EQ(placeOfLine(2).x, 2 * step);

  field.fieldWidth = 9'000'000;
  show(u"ab");
  // A huge field is filled for about 100'000 units and not for its full 9'000'000, which bounds
  // the number of copies.
  EXPECT_NEAR(painter.texts().size(), 100'000 / step, 1);
  // Without text and distance the step is zero, so counting copies by it would not end or would
  // divide by zero. Nothing is drawn.
  field.repeatDistance = 0;
  show(u"");
  EXPECT_EQ(painter.summary(), "");
}

TEST_F(TextField, OverflowsIntoTheFreeRoomBesideItsObject) {
  struct InTrack : YcDummyAreaObject {
    Span getTrackRange() const override { return {1000, 9000}; }
  };
  const auto object = make<InTrack>();
  const std::u16string wide = u"a text that is wider than its field";
  const auto shownAt = [&](int32_t x) {
    show(wide);
    painter.drawn.clear();
    // Drawn directly, since the fixture's draw() passes neither a place nor an object, and the
    // free room comes from the object's track.
    format->draw({painter, {x, 0}, *hilite, nullptr, object.get()});
    return painter.texts();
  };
  EXPECT_NE(shownAt(5000), Texts{wide});
  field.overflowMode = TextOverflow::intoFreeSpace;
  EXPECT_EQ(shownAt(5000), Texts{wide});
  // The whole text ends one unit before the track's end at 9000, wherever that puts its start.
  EXPECT_EQ(placeOfLine(0).x, 8999 - widthOfText(wide));
  // The overflow mode is still set, yet this cut mode leaves the text out altogether.
  field.cutMode = CutMode::reduceFontAndSuppress;
  EXPECT_EQ(shownAt(5000), Texts{});
}

TEST_F(TextField, ItsLinesTurnWithThePainter) {
  field.cutMode = CutMode::trimCharacters;
  field.setLineCount(2);
  painter.actsAsScreen = true;
  painter.setRotation({90, {0, 0}, {3000, 3000}});
  show(u"one\ntwo");
  EXPECT_EQ(painter.texts(), (Texts{u"one", u"two"}));
  // After a quarter turn the lines lie side by side: they share their y and differ in x by one
  // font height.
  EXPECT_EQ(placeOfLine(1).y, placeOfLine(0).y);
  EXPECT_NEAR(placeOfLine(1).x - placeOfLine(0).x, field.getFontHeight(), 4);
}

TEST_F(TextField, IndentationAndSymbolStandBeforeTheText) {
  field.hierarchy.levelField = 0;
  field.hierarchy.levelOffset = 1;
  field.symbol = squareSymbol(system.get());
  const DataRecord third = recordOf({u"3"});
  show(u"x", &third);
  // Level 3 less the offset of 1 gives two steps of 300. Another 346 goes to the symbol before the
  // text starts, at 946.
  EXPECT_EQ(placeOfLine(0).x, 2 * 300 + 246 + 100);
  EXPECT_EQ(field.identifyObject(nullptr, &third, {700, 100, 701, 101}, nullptr),
            field.symbol.get());
  EXPECT_EQ(field.identifyObject(nullptr, &third, {600, 100, 601, 101}, nullptr), nullptr);

  // Two billion steps of 300 exceed 32 bits by far. The text has to count as lost rather than turn
  // up at a wrapped-around place.
  const DataRecord absurd = recordOf({u"2000000000"});
  EXPECT_EQ(show(u"x", &absurd), TextCut::textLost);
  EXPECT_EQ(painter.summary(), "");
}

TEST_F(TextField, ItsMarkLiesOnItsContentsOrAroundAllOfIt) {
  field.margins = {100, 100, 100, 100};
  // Lays the field out with its new margins; there is no text that could add to the marks.
  show(u"");
  // Marks on the contents start inside the left margin, at 1000 + 100, and the shaded one starts
  // at the field's own edge, 1000. For the last two types nothing is drawn, so their left value is
  // not compared.
  const struct {
    MarkType type;
    const char* drawn;
    int32_t left;
  } cases[] = {{MarkType::frameInside, "marking", 1100},
               {MarkType::inverted, "marking", 1100},
               {MarkType::handles, "marking", 1100},
               {MarkType::shaded, "frame", 1000},
               {MarkType::none, "", 0},
               {MarkType::color, "", 0}};
  for (const auto& c : cases) {
    painter.drawn.clear();
    field.drawMark(c.type, painter, {1000, 1000}, nullptr);
    // Stops the test at a wrong kind of mark, before its bounds are compared.
    ASSERT_EQ(painter.summary(), c.drawn) << int(c.type);
    for (const Drawn& mark : painter.drawn) EXPECT_NEAR(mark.bounds().x1, c.left, 2);
  }
}

TEST_F(TextField, AnEditorGetsThePlaceOfItsText) {
  field.margins.left = 100;
  show(u"typed");
  painter.drawn.clear();
  painter.getCanvas().set(KlCanvas::windowInvalidation, true);
  field.drawContents({.painter = painter, .origin = {}, .hilite = *hilite, .editor = 4711});
  EXPECT_EQ(painter.summary(), "");
  EXPECT_EQ(painter.savedWindow.window, 4711);
  // The place leaves out the left margin of 100 and one unit more, and reaches to 100 + 3000 and
  // down one line of 352. The text itself is left to the editor, hence the empty summary.
  EXPECT_EQ(painter.savedWindow.place, (RectDv{101, 0, 3100, 352}));
}

class SymbolField : public FormatFixture {
 protected:
  SymbolField() {
    format->setShapeType(FrameShape::none);
    field.graphicsWidth = 1000;
    field.graphicsHeight = 400;
    format->requestRelayout();
  }

  // Asks with a rectangle that is a single point, so a hit means that the graphic covers exactly
  // that place.
  KlObject* objectAt(PointWd at, const DataRecord* record, YcGraphObject* object = nullptr) {
    return field.identifyObject(nullptr, record, {at.x, at.y, at.x, at.y}, object);
  }

  const Ref<YcFormat> format = formatOf(u"@a");
  YcSymbolField& field = static_cast<YcSymbolField&>(*format->getField(u"a"));
  const Ref<YcUserSymbol> square = squareSymbol(system.get());
};

TEST_F(SymbolField, KeepsTheProportionsOfItsGraphicWithinItsRoom) {
  field.graphic = square;
  field.horAlignment = HorizontalAlignment::right;
  field.verAlignment = VerticalAlignment::center;
  // Sizes of zero are free. The square then takes the full height of 400 at the right end; a
  // height of 200 gives 800 to 1000 across and (400 - 200) / 2 = 100 to 300 down. A width of 5000
  // is held to the 400 that the room allows.
  const std::pair<SizeWd, RectDv> cases[] = {{{}, {600, 0, 1000, 400}},
                                             {{0, 200}, {800, 100, 1000, 300}},
                                             {{100, 0}, {900, 150, 1000, 250}},
                                             {{5000, 0}, {600, 0, 1000, 400}}};
  for (const auto& [size, expected] : cases) {
    field.graphicSize = size;
    draw(*format);
    const RectDv drawn = painter.drawn.at(0).bounds();
    EXPECT_NEAR(drawn.x1, expected.x1, 8) << size.width;
    EXPECT_NEAR(drawn.y2, expected.y2, 8) << size.width;
  }
  field.graphicsWidth = FieldValue::widthOfContent;
  field.graphicSize = {};
  format->updateContentDrivenWidths(nullptr, nullptr);
  // The width now follows the graphic: a square in a height of 400 is 400 wide.
  EXPECT_EQ(format->getTotalWidth(), 400);
}

TEST_F(SymbolField, ItsGraphicKeepsItsProportionsOnTheDeviceWhenTheAxesAreZoomedApart) {
  field.graphic = square;
  painter.getCanvas().setIsotropicZoom(false);
  painter.getCanvas().setZooms({2, 0.5});
  draw(*format);
  const RectDv drawn = painter.drawn.at(0).bounds();
  // On the device the room of 1000 by 400 becomes 2000 by 200, so the square is limited by the
  // height and measures 200 both ways.
  EXPECT_NEAR(drawn.x2 - drawn.x1, 200, 8);
  EXPECT_NEAR(drawn.y2 - drawn.y1, 200, 8);
}

TEST_F(SymbolField, ChoosesItsGraphicByDataAndMark) {
  const DataRecord record = recordOf({u"no such file"});
  static_cast<YcStoredDC*>(record.at(0))->setObject(1, square.get());
  // Entry 0 is a text that leads to no graphic, which draws nothing instead of failing. Entry 1
  // holds the symbol itself.
  field.dataField = 0;
  draw(*format, &record);
  EXPECT_EQ(painter.summary(), "");
  field.dataField = 1;
  EXPECT_EQ(objectAt({200, 200}, &record), square.get());
  // The square is 400 wide and starts at the left, so 200 hits it and 600 lies in the empty rest
  // of the field.
  EXPECT_EQ(objectAt({600, 200}, &record), nullptr);

  const auto object = make<YcDummyAreaObject>(system.get());
  field.markedGraphic = squareSymbol(system.get());
  object->setMarkType(MarkType::fieldGraphic);
  EXPECT_EQ(objectAt({200, 200}, &record, object.get()), field.markedGraphic.get());
  object->setMarkType(MarkType::frame);
  // Once a marked graphic is set, an object with another mark shows no graphic at all, not even
  // the one from entry 1.
  EXPECT_EQ(objectAt({200, 200}, &record, object.get()), nullptr);
}

}  // namespace
}  // namespace engine
