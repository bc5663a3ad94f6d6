/*
 * Sends formats, shapes and highlights through an archive and checks that they come back equal and
 * draw the same. The parameterised tests do so in text and in binary form through reloaded. The
 * others build the data of old or damaged files, either by replacing fields in the text of a new
 * object or by feeding single numbers, and check what the reader makes of them.
 */
#include "engine/core/chart/archivers.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/format_fixture.h"
#include "engine/formats/shapes/rounded.h"
#include "engine/formats/shared_format.h"
#include "engine/raster/areas/free_objects.h"
#include "foundation/round_trip.h"
#include "support/old_file.h"

namespace engine {
namespace {

// Its TEST_P cases run once per archive form. Its TEST_F cases have no parameter and therefore
// must not call reloaded.
class FormatArchive : public FormatFixture, public testing::WithParamInterface<ArchiveForm> {
 protected:
  // Writes the object and reads it back as a new one within the same system.
  template <class T>
  Ref<T> reloaded(const Ref<T>& object) {
    return roundTrip(object.get(), GetParam(), system.get(), engineClasses());
  }

  // Returns a copy, because the painter is shared and the next drawing uses it again.
  std::vector<Drawn> drawingOf(const YcFormat& format, const DataRecord* record = nullptr) {
    draw(format, record);
    return painter.drawn;
  }
};

INSTANTIATE_TEST_SUITE_P(Forms, FormatArchive,
                         testing::Values(ArchiveForm::text, ArchiveForm::binary));

TEST_P(FormatArchive, FieldsComeBackAndDrawAsBefore) {
  const auto format = formatOf<YcBoxFormat>(u"$a[[($b//@c)--%d-->e]$f]");
  YcTextField& big = text(*format, u"b");
  big.setFontSize(24);
  big.setLineCount(2);
  big.setLineSpacingPercent(50);
  big.dataField = 10001;
  big.fieldWidth = 4000;
  big.fillPattern = FillPattern::threeColorGradient;
  big.fillColors = {Color::red, Color::green, Color::blue};
  big.hierarchy.levelField = 10000;
  big.hierarchy.treeLineHilite = hilite.get();
  text(*format, u"f").constantText = u"x";
  auto& symbol = static_cast<YcSymbolField&>(*format->getField(u"c"));
  // A graphic of the user's own kind, so the archive also has to carry an object that the field
  // refers to.
  const auto square = make<YcUserSymbol>(system.get());
  square->setSymbolNumber(-103033);
  symbol.graphic = square;
  symbol.graphicsWidth = 800;
  symbol.graphicSize = {0, 500};
  format->setFrameStyle({.lineThickness = 20, .labelled = 1, .title = u"title"});
  DataRecord record;
  record.set(1, recordOf({u"2", u"two\nlines"}).at(0));

  const Ref<YcBoxFormat> loaded = reloaded(format);
  EXPECT_EQ(drawingOf(*loaded, &record), drawingOf(*format, &record));
  // The second comparison has the loaded format arrange its fields anew, so the fields themselves
  // must have come back and not merely their finished layout.
  loaded->requestRelayout();
  EXPECT_EQ(drawingOf(*loaded, &record), drawingOf(*format, &record));
  EXPECT_EQ(painter.texts().size(), 4u);
  EXPECT_EQ(text(*loaded, u"b").getFontSize(), 24);
  // The loaded field is the sole owner of the highlight, so reading has left no reference behind.
  EXPECT_EQ(text(*loaded, u"b").hierarchy.treeLineHilite->getUseCount(), 1);
}

TEST_P(FormatArchive, FontSizesAndLineSpacingsComeBackInWhateverOrderTheyWereSet) {
  for (const int points : {8, 24, 140, 141, 500}) {
    for (const int16_t percent : {-33, 0, 1, 33, 150}) {
      const auto format = formatOf(u"$a/$b");
      // The percentage is set before the font size it refers to, and has to survive both that
      // change and the archive.
      text(*format, u"a").setLineSpacingPercent(percent);
      text(*format, u"a").setFontSize(points);
      text(*format, u"b").setLineSpacing(100);
      const Ref<YcNodeFormat> loaded = reloaded(format);
      EXPECT_EQ(text(*loaded, u"a").getFontSize(), points);
      EXPECT_EQ(text(*loaded, u"a").getLineSpacingPercent(), percent) << points;
      EXPECT_EQ(text(*loaded, u"b").getLineSpacing(), 100);
      // The spacing of this text was given as a length. Read as a percentage of its font, which
      // keeps its default size, the same 100 is 28.
      EXPECT_EQ(text(*loaded, u"b").getLineSpacingPercent(), 28);
    }
  }
}

TEST_P(FormatArchive, EveryShapeComesBackEvenAroundAHiddenText) {
  for (const int type : {1, 2, 3, 4, 7, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21}) {
    for (const int32_t width : {0, 60, 1000}) {
      const auto format = formatOf(u"$a");
      text(*format, u"a").fieldWidth = width;
      // A width of 0 also gives 0 lines, which hides the text. The two other widths give one line.
      text(*format, u"a").setLineCount(width > 0);
      format->setShapeType(FrameShape(type));
      // Just the width of 1000 gets the double frame, so the shapes are drawn with and without it.
      format->setFrameStyle({.doubleFrame = width > 60, .shadow = 1, .pileOffset = 600});
      const Ref<YcNodeFormat> loaded = reloaded(format);
      EXPECT_EQ(loaded->getShapeType(), FrameShape(type));
      EXPECT_EQ(drawingOf(*loaded), drawingOf(*format)) << type << " around " << width;
    }
  }
}

TEST_P(FormatArchive, ALoadedCombinationFollowsItsComponents) {
  const auto upper = make<YcHilite>(system.get());
  upper->values = {.line = {{Color::red, 3}, LineType::dotted, 30}, .priority = 5};
  hilite->values.fill[2] = {Color::green, 10004};
  const Ref<YcHilite> combination = hilite->combineWith(*upper);

  const Ref<YcHilite> loaded = reloaded(combination);
  EXPECT_EQ(loaded->values, combination->values);
  const auto components = loaded->getComponents();
  ASSERT_EQ(components.size(), 2u);
  // Combining the two loaded components again yields the loaded object itself and not an equal
  // second one.
  EXPECT_EQ(components[0]->combineWith(*components[1]), loaded);
  components[0]->values.fillPattern = FillPattern::cross;
  // A change in a component reaches the combination with this call.
  components[0]->updateCombinations();
  EXPECT_EQ(loaded->getFillPattern(), FillPattern::cross);
}

// The object's data in today's file, with the fields of an old one in their place.
template <class T>
Ref<T> loadOld(KlSystem* system, const Ref<T>& object, std::string_view firstFields,
               std::string_view lastFields, std::string_view oldFields, const char* date) {
  std::string data = objectData(object.get(), ArchiveForm::text);
  // Everything from the first occurrence of firstFields to the end of the last occurrence of
  // lastFields is replaced, so the caller needs values that can't be mistaken for others. If
  // firstFields does not occur, replace throws.
  const std::size_t start = data.find(firstFields);
  data.replace(start, data.rfind(lastFields) + lastFields.size() - start, oldFields);
  return loadText<T>(data, date, engineClasses(), system);
}

TEST_F(FormatArchive, AShapeOf1992HasNoPileAndNoLabel) {
  const Ref<YcShape> shape = createFrameShape(FrameShape::rectangle);
  // Conspicuous numbers, by which loadOld finds the style in the text: 55 and 77 open it and 999
  // ends it.
  shape->style = {.lineThickness = 77, .doubleFrame = 55, .pileOffset = 999};
  const Ref<YcShape> old =
      loadOld(system.get(), shape, "55,77,", "999,", "1,20,1,3,1000,500,2,", "24.07.1992");
  // The old fields begin with the double frame and the thickness of 20. The pile offset is back at
  // its default, although the object that supplied the rest of the text had 999.
  EXPECT_EQ(old->style, (FrameStyle{.lineThickness = 20,
                                    .doubleFrame = 1,
                                    .effect3D = Effect3D::raisedFrame,
                                    .shadow = 1,
                                    .shadowColor = Color::red}));
  EXPECT_EQ(old->getInnerExtent(), (SizeWd{1000, 500}));
}

TEST_F(FormatArchive, ATextFieldOf1998HasFixedLinesAndNoSymbol) {
  // The date decides which fields the reader expects, and the numbers are handed to it in the
  // order of the file.
  support::OldFile file(Archive::encodeVersionDate(1, 1, 1998),
                        {1,  0, 300, 900, 0, 0, 2,   1, 0,         // the leaf
                         -1, 2, 1,   2,   3, 4, 350, 3, 1152, 77,  // the field
                         5,  0, 900, 3,   1, 2, 0,   0, 1236},
                        system.get());
  const auto field = make<YcTextField>();
  field->readFrom(file);
  // Nothing is left over, so the reader took exactly the fields that a file of this date has.
  EXPECT_TRUE(file.numbers.empty());
  // The file has the margins 1, 2, 3 and 4 in the order bottom, left, right, top.
  EXPECT_EQ(field->margins, (Sides<int32_t>{.left = 2, .top = 4, .right = 3, .bottom = 1}));
  EXPECT_EQ(field->getFontSize(), 10);
  EXPECT_EQ(field->dataField, 5);
  EXPECT_EQ(field->cutMode, CutMode::keepWordsComplete);
  // The single line count of 3 in the file sets both the minimum and the maximum.
  EXPECT_EQ(field->getMinLineCount(), 3);
  EXPECT_EQ(field->getMaxLineCount(), 3);
  EXPECT_EQ(field->symbolDataField, -1);
  EXPECT_FALSE(field->hierarchy.expandedSymbol.byDefault);
}

// As the two classes of old files wrote themselves.
template <ClassId id>
struct OldFormat : YcNodeFormat {
  using YcNodeFormat::YcNodeFormat;
  // Makes the archive store the old class id, which the reader then has to turn into a class of
  // today.
  ClassId isA() const override { return id; }
  // The base class's fields come first, followed by three references, of which the last two are
  // null.
  void fields(Fields& f) override {
    YcNodeFormat::fields(f);
    Ref<KlObject> none;
    f.ref(original).ref(none).ref(none);
  }
  // Stays null in the original itself.
  Ref<YcFormat> original;
};

TEST_P(FormatArchive, AnOldCopyBecomesAnInstanceOfItsOriginal) {
  const auto original = formatOf<OldFormat<YcNodeFormatOriginal::storedId>>(u"$a");
  const auto copy = formatOf<OldFormat<YcNodeFormatCopy::storedId>>(u"$a");
  copy->original = original;
  const auto both = make<KlOrdCltn>();
  // The copy goes first, so the reader meets the reference to the original before the original's
  // own place in the collection.
  both->add(copy.get());
  both->add(original.get());

  const Ref<KlOrdCltn> loaded = reloaded(both);
  auto& instance = dynamic_cast<YcFormat&>(*loaded->at(0));
  // The instance shares the very object that the collection holds, not a second one read for the
  // reference.
  EXPECT_EQ(instance.getSharedFormat(), loaded->at(1));
  EXPECT_EQ(instance.getSharedFormat()->collectInstanceFormats().size(), 1u);
  // After loading, the old class has given way to the ordinary one.
  EXPECT_EQ(instance.isA(), YcNodeFormat::classId);
}

TEST_F(FormatArchive, AnArcOfElevenPointsIsRefused) {
  const auto arc = make<YcArc>();
  arc->pointCount = 0;
  std::string data = objectData(arc.get(), ArchiveForm::text);
  // Refers to data, so the second call loads the changed text. The first call proves that the
  // unchanged text is accepted.
  const auto load = [&] { loadText(data, "08.09.2015", engineClasses(), system.get()); };
  EXPECT_EQ(errorOf(load), Result::ok);
  std::string points = "11,";
  // Each of the eleven points needs two numbers, and two more follow the points, which makes 24.
  for (int number = 0; number < 2 * 11 + 2; ++number) points += "0,";
  // The three zeros at the end are the point count and the two numbers after the points. The new
  // text has as many numbers as its count demands, so the refusal is due to the count itself.
  data.replace(data.rfind("0,0,0,"), 6, points);
  EXPECT_EQ(errorOf(load), Result::corruptedArchive);
}

}  // namespace
}  // namespace engine
