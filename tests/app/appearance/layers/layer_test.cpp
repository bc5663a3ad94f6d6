/*
 * Reads layer sections from text and checks what becomes of them: old keys are converted, faulty
 * references are reported and replaced, and followers are collected through several layers.
 * ReadLayers gives each such test a plan, whose view gathers the error messages, and a handler
 * filled from a scratch ini file. The last two tests need neither, and work on a bare RyLayerBase.
 */
#include "app/appearance/layers/layer.h"

#include <gtest/gtest.h>

#include "app/appearance/layers/layer_handler.h"
#include "app/base/configuration/ini_file.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::ChartFixture;

// The layers of a text, in the document of a plain plan.
struct ReadLayers {
  // Reading waits for the constructor body, when the plan, the ini file and the handler all exist;
  // the handler is built on the plan's project, so the plan must stay declared before it.
  explicit ReadLayers(TextView text) : ini(KlBAIniFile::scratch(text)) { layers.readSettings(ini); }

  ChartFixture plan;
  KlBAIniFile ini;
  RyLayerHandler layers{plan.project()};
};

// The old keys of one section end up in three places: the layer itself, its format and its
// highlight. Symbol=5, for example, becomes symbol 101005 with a horizontal offset of -50.
TEST(Layer, AnOldSectionIsConvertedWithoutLoss) {
  ReadLayers old(
      u"[Layer_1]\nName=Bar\nSymbol=5\nLayoutString=[$00]\nFillPattern=YC_SOLID_PATTERN\n"
      u"BackgroundColor=255,0,0\nFillPatternField=50\nDates=2\nBitmapFilenames=Start\n"
      u"FilterName=Tasks\n");
  ASSERT_EQ(old.layers.size(), 1);
  // A copy, so that the layer as first read can still be compared after the handler has been
  // written and read again.
  const RyLayerBase layer = *old.layers.at(0);
  EXPECT_EQ(layer.getSymbolType(), 101005);
  EXPECT_EQ(layer.getHorOffsetPercent(), -50);
  EXPECT_EQ(layer.getHeight(), 200);
  EXPECT_EQ(layer.getFirstDateDCEntry(), 2);
  EXPECT_EQ(layer.getSecondDateDCEntry(), -1);
  EXPECT_EQ(layer.getRyFormat().getLayoutString(), u"[[$00]]");
  EXPECT_EQ(layer.getRyFormat().getString(RyFormat::kFieldTexts), u"Start");
  const RyHighlight& look = *layer.getHighlight();
  EXPECT_EQ(look.getString(RyHighlight::kFillPattern), u"YC_NO_PATTERN");
  EXPECT_EQ(look.getString(RyHighlight::kPatternBackground), u"RGB(255,0,0)");
  EXPECT_GE(look.getInt(RyHighlight::kFillPatternField), 10000) << "the grouping level";
  EXPECT_EQ(look.getString(RyHighlight::kFilterName), u"") << "the layer's own";

  // Writing, reading and writing again must give the same text, which shows that the converted
  // values are saved in a form that is not converted a second time.
  old.layers.writeSettings(old.ini);
  ReadLayers again(old.ini.getContents());
  EXPECT_TRUE(again.layers.at(0)->isEqual(layer));
  again.layers.writeSettings(again.ini);
  EXPECT_EQ(toUtf8(again.ini.getContents()), toUtf8(old.ini.getContents()));
}

// The value stands in [Layer_1], but the message names the highlight section to which the
// conversion moves it. Comparing the whole list also proves that there is no second message.
TEST(Layer, AFaultyValueOfAnOldSectionIsToldOnce) {
  const ReadLayers old(u"[Layer_1]\nName=Bar\nFillPattern=YC_NOPATTERN\n");
  EXPECT_EQ(
      old.plan.view.errors,
      std::vector<std::string>{"[Layer_Highlight_1] FillPattern=YC_NOPATTERN can't be used."});
}

// The conversion depends on the number: 38 moves up to 101038 and gets an offset of 50, while 50
// stays as it is. A value with "file:" becomes the graphics symbol, and the rest of it, blanks
// included, the file name.
TEST(Layer, OldSymbolsGetTheirPresentNumbers) {
  const struct {
    TextView old;
    int symbol, offset;
    TextView file;
  } cases[] = {{u"38", 101038, 50, u""},
               {u"50", 50, 0, u""},
               {u"file:a b.png", kGraphicsSymbol, 0, u"a b.png"}};
  for (const auto& c : cases) {
    const ReadLayers old(u"[Layer_1]\nName=Bar\nSymbol=" + Text(c.old));
    EXPECT_EQ(old.layers.at(0)->getSymbolType(), c.symbol);
    EXPECT_EQ(old.layers.at(0)->getHorOffsetPercent(), c.offset);
    EXPECT_EQ(old.layers.at(0)->getImportFilename(), c.file);
  }
}

// Only "Gone" is reported. "Tasks" exists, and <NEVER> passes without a message although no filter
// section defines it here.
TEST(Layer, AnUnknownFilterIsReportedAndReplaced) {
  const ReadLayers read(
      u"[Layer_1]\nName=A\nFilterName=Gone\n[Layer_2]\nName=B\nFilterName=Tasks\n"
      u"[Layer_3]\nName=C\nFilterName=<NEVER>\n");
  EXPECT_EQ(read.layers.at(0)->getFilterName(), kAlways);
  EXPECT_EQ(read.layers.at(1)->getFilterName(), u"Tasks");
  EXPECT_EQ(read.plan.view.errors,
            std::vector<std::string>{"The layer \"A\" uses the non-existent filter \"Gone\". "
                                     "The filter entry is corrected to \"<always>\"."});
}

// From A the walk takes B, then B's follower C, then D, hence "BCD". B names A in return, but the
// start is left out, which also ends the cycle; the empty name and "Gone" are skipped. Moving and
// sizing have separate lists.
TEST(Layer, FollowersAreListedOnceAndDepthFirst) {
  const ReadLayers read(
      u"[Layer_1]\nName=A\nMoveDependentLayers=B,,Gone,D\nSizeDependentLayers=D\n"
      u"[Layer_2]\nName=B\nMoveDependentLayers=A,C\n[Layer_3]\nName=C\n[Layer_4]\nName=D\n");
  const auto followers = [&read](TextView name, LayerDependency dependency) {
    Text names;
    for (const auto* layer :
         read.layers.getDependencyClosure(*read.layers.find(name), dependency)) {
      names += layer->getName();
    }
    return names;
  };
  EXPECT_EQ(followers(u"A", LayerDependency::move), u"BCD");
  EXPECT_EQ(followers(u"B", LayerDependency::move), u"ADC");
  EXPECT_EQ(followers(u"A", LayerDependency::size), u"D");
}

TEST(Layer, HotRegionsSayWhatADragDoes) {
  using enum RyHotRegionType;
  const struct {
    RyHotRegionType moving, sizing;
    LayerKind kind;
    int completion;
    // With a completion entry of 5 the right end of a rectangle moves it instead of sizing it, and
    // a symbol is moved wherever it is gripped.
    std::string actions;  // left, middle, right: [ and ] size, m moves
  } cases[] = {
      {all, leftRight, LayerKind::rectangle, -1, "[m]"},
      {middle, leftRight, LayerKind::rectangle, 5, "[mm"},
      {all, leftRight, LayerKind::symbol, -1, "mmm"},
      {left, right, LayerKind::line, -1, "m.]"},
      {none, all, LayerKind::rectangle, -1, "..."},
  };
  for (const auto& c : cases) {
    RyLayerBase layer;
    layer.setMovingHotRegion(c.moving);
    layer.setSizingHotRegion(c.sizing);
    layer.setLayerType(c.kind);
    layer.setCompletionDCEntry(c.completion);
    std::string actions;
    // The number of the action picks its sign, 0 for "." up to 3 for "m", so this relies on the
    // order of the enumerators. The ninths 7, 2 and 6 are the left, middle and right ones.
    for (const int ninth : {7, 2, 6}) actions += ".[]m"[int(layer.getHotRegionAction(ninth))];
    EXPECT_EQ(actions, c.actions);
  }
}

// The layout has three fields but only one alignment is given: YC_TOP stays with the first, and
// the other two are filled up with YC_CENTER.
TEST(Layer, EachFieldOfItsLabelGetsAnAlignment) {
  RyLayerBase layer;
  layer.getRyFormat().setString(RyFormat::kLayoutString, u"[[$00/$01/$02]]");
  layer.getRyFormat().setString(RyFormat::kFieldVerAlignments, u"YC_TOP");
  layer.completeFormatDefaults();
  EXPECT_EQ(layer.getRyFormat().getString(RyFormat::kFieldVerAlignments),
            u"YC_TOP,YC_CENTER,YC_CENTER");
}

}  // namespace
}  // namespace app
