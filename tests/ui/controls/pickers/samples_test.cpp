/*
 * Checks how samples of fills, lines, layer forms and symbols are painted, and the dialogs in
 * which a line or a pattern is chosen. The painting tests draw into small bitmaps with a margin
 * and compare pixels. The dialog tests queue all input first, then call doModalWithFont(), which
 * plays it, and read the result from the dialog afterwards. Places inside popups are therefore
 * passed as functions, since those popups do not exist yet when the script is written.
 */
#include <gtest/gtest.h>

#include <set>

#include "app/settings/client.h"
#include "platform/graphics/device_context.h"
#include "support/app/chart_fixture.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"
#include "ui/controls/samples/highlight_dialogs.h"

namespace ui {
namespace {

using app::RyHighlight;
using vocabulary::Color;
using vocabulary::FillPattern;
using vocabulary::LineType;

struct Samples : testing::Test {
  support::ChartFixture plan;
  Desktop desktop;
  DialogContext context{desktop, plan.holder};
  support::Script user{desktop};
  RyLayerPainter painter{plan.holder};

  static constexpr Argb kPaper = 0xFFFFEECC;

  platform::Bitmap pictureOf(const auto& look, Size size = {100, 20}) {
    return pictureBy(painter, look, size);
  }
  // Paints with a margin of two pixels of kPaper on each side, so a test can see whether a sample
  // leaves its area. Taking the painter as a parameter lets a fresh one be compared with the
  // shared one.
  platform::Bitmap pictureBy(RyLayerPainter& artist, const auto& look, Size size = {100, 20}) {
    platform::Bitmap picture(size.width + 4, size.height + 4);
    picture.clear(kPaper);
    platform::BitmapContext device(picture);
    artist.draw(*device.graphics(), {2, 2, size.width, size.height}, look, {desktop.theme.font});
    return picture;
  }
  static std::vector<Argb> pixelsOf(const platform::Bitmap& picture) {
    // The end is the row after the last one, so the list holds the whole picture, margin included.
    return {picture.row(0), picture.row(picture.height())};
  }
  // Gives a point relative to the window that is last on the desktop when the step is played. The
  // offset is copied, as the function is called long after this one has returned.
  std::function<Point()> inPopup(Point at) {
    return [=, this] {
      return Point{desktop.windows().back()->bounds().x + at.x,
                   desktop.windows().back()->bounds().y + at.y};
    };
  }
  std::function<Point()> onMoreColors() {
    // Counted from the bottom edge, because the height of the popup is known only once it is open.
    return [this] { return inPopup({20, desktop.windows().back()->bounds().height - 12})(); };
  }
  void lookAt(Dialog& dialog, const std::string& name) {
    // The dialog is held by reference and has to live until the script has been played; the name
    // is copied.
    user.look([&dialog, name] { support::writeGalleryPicture(dialog, name); });
  }
};

TEST_F(Samples, FillTheirAreaAndLeaveTheGround) {
  for (const Size size : {Size{100, 20}, Size{31, 57}, Size{400, 9}}) {
    const platform::Bitmap bar = pictureOf(FillLook{.areaColor = Color::red}, size);
    EXPECT_EQ(bar.pixel(4, 4), 0xFFFF0000);
    EXPECT_EQ(bar.pixel(size.width - 1, size.height - 1), 0xFFFF0000);
    // For a width of 100 the area covers x from 2 to 101, so x = 102 is the first column of the
    // margin.
    EXPECT_EQ(bar.pixel(size.width + 2, size.height), kPaper);
  }
  const platform::Bitmap line = pictureOf(LineLook{LineType::solid, 4, Color::blue});
  // The area spans y from 2 to 21, so a centred line of thickness 4 covers y = 11 but not y = 4.
  EXPECT_EQ(line.pixel(50, 11), 0xFF0000FF);
  EXPECT_EQ(line.pixel(50, 4), kPaper);
  // An unset pattern and a line without thickness have to give the same picture.
  EXPECT_EQ(pixelsOf(pictureOf(FillLook{FillPattern::unset})),
            pixelsOf(pictureOf(LineLook{.thickness = 0})));
  // An area one pixel high has no room for a line of thickness 4; nothing may be painted, not even
  // in the margin.
  const std::vector<Argb> tooLow = pixelsOf(pictureOf(LineLook{.thickness = 4}, {100, 1}));
  EXPECT_EQ(std::ranges::count(tooLow, kPaper), std::ssize(tooLow));
}

TEST_F(Samples, ShowAPictureInThePlaceOfASymbol) {
  platform::Bitmap logo(16, 16, platform::Bitmap::Format::rgb);
  // The green square covers the middle of the logo. Finding it at the middle of the larger picture
  // shows that the logo was drawn there.
  logo.fill({3, 3, 10, 10}, 0xFF008000);
  plan.holder.defineImageResource(u"logo", &logo);
  const auto middleOf = [&](TextView file) {
    platform::Bitmap picture(40, 40);
    platform::BitmapContext device(picture);
    painter.drawLayer(*device.graphics(), picture.bounds(),
                      {.form = {vocabulary::LayerKind::symbol}, .graphicsFile = Text(file)},
                      {desktop.theme.font});
    return picture.pixel(20, 20);
  };
  EXPECT_EQ(middleOf(u"logo"), 0xFF008000);
  EXPECT_NE(middleOf(u"missing.png"), 0xFF008000);
  EXPECT_NE(middleOf(u""), 0xFF008000);
  // Neither a missing file nor an empty name may be reported to the view as an error.
  EXPECT_TRUE(plan.view.errors.empty());
}

// A dialog that shows the collected samples as a table; the test fills items before it calls
// show().
class SampleSheet : public Dialog {
 public:
  explicit SampleSheet(Desktop& desktop) : Dialog(desktop, u"Samples") {}
  std::vector<Layout> items;

 private:
  Layout content() override { return table(10, items); }
};

TEST_F(Samples, DifferAndOweNothingToTheOneBefore) {
  SampleSheet sheet(desktop);
  // Paints each look with the shared painter, which has already drawn the ones before, and with a
  // fresh one; equal pixels show that no state is carried over. The set then counts the pictures
  // that differ, with count as the lower limit.
  const auto check = [&](const auto& looks, std::size_t count) {
    std::set<std::vector<Argb>> pictures;
    for (const auto& look : looks) {
      RyLayerPainter fresh(plan.holder);
      // Comparing inside EXPECT_TRUE keeps a failure from printing two lists of 2496 pixels; the
      // size of items tells which look it was.
      EXPECT_TRUE(pixelsOf(pictureOf(look)) == pixelsOf(pictureBy(fresh, look)))
          << sheet.items.size();
      pictures.insert(pixelsOf(pictureOf(look)));
      // The look is copied into the function, since the sheet is painted after the loop has ended.
      sheet.items.push_back(sample({100, 20}, [=, this](Graphics& graphics, const Rect& area) {
        painter.draw(graphics, area, look, {desktop.theme.font});
      }));
    }
    EXPECT_GE(pictures.size(), count);
  };
  check(usualLayerForms(), 52);  // two symbols are plain circles
  check(usualPatterns(), 61);
  constexpr int kUnknownPattern = 9;
  // Two different pictures among the three are enough, so two of them may look alike.
  check(std::vector<FillLook>{{FillPattern::cross, Color::blue, Color::yellow},
                              {FillPattern::cross, Color::none, Color::none},
                              {kUnknownPattern, Color::red, Color::unset}},
        2);
  check(usualLineTypes(), 5);
  check(usualThicknesses(), 4);
  sheet.show();
  support::writeGalleryPicture(sheet, "samples");
}

TEST_F(Samples, ALineIsEditedWithTheMouse) {
  RyHighlight original;
  original.setLineType(LineType::dotted);
  RyLineTypeDialog dialog(context, original);
  // Stands in for the mapping editor: it stores 6 in whichever field the mapping names, here the
  // one for the line colour.
  dialog.editMapping = [](RyHighlight& edited, const auto& mapping) {
    edited.setInt(mapping.field, 6);
  };
  user.click(u"Type:").clickAt(inPopup({20, 36})).click(u"Thickness:").clickAt(inPopup({20, 60}));
  user.click(u"Configure mapping").look([&] { support::expectTidy(dialog); }).click(u"Color:");
  lookAt(dialog, "line_palette");
  user.clickAt(inPopup({40, 15})).click(u"OK");
  EXPECT_TRUE(dialog.doModalWithFont());
  EXPECT_EQ(dialog.getLine(), (LineLook{LineType::dashed, 3, 26}));
  EXPECT_EQ(dialog.getHighlight().getInt(RyHighlight::kLineColorField), 6);
  // The dialog works on its own copy, so even after OK the highlight passed in is unchanged.
  EXPECT_EQ(original.getLineType(), LineType::dotted);
}

TEST_F(Samples, ALineIsEditedWithKeysAndAFixedThicknessStays) {
  RyLineTypeDialog dialog(context, LineLook{.thickness = -1});
  // End changes the type without opening a list, and a single Tab leads on to the colour, passing
  // over the thickness, which keeps its -1. Space opens the palette, where Left and Enter choose;
  // the next Enter confirms the dialog.
  user.key(Key::end).key(Key::tab).key(Key::space).key(Key::left).key(Key::enter);
  user.key(Key::enter);
  EXPECT_TRUE(dialog.doModalWithFont());
  EXPECT_EQ(dialog.getLine().type, LineType::dashDot);
  EXPECT_EQ(dialog.getLine().thickness, -1);
  EXPECT_EQ(dialog.getHighlight().getString(RyHighlight::kLineColor), u"RGB(64,64,64)");
}

TEST_F(Samples, APatternThatIsNotListedSurvivesAChangeOfColour) {
  RyHighlight original;
  original.setFillPattern(FillPattern::solid);
  original.setString(RyHighlight::kPatternBackground, u"YC_RED");
  RyPatternDialog dialog(context, original);
  // Both switches are set before the dialog runs, as the popups used below depend on what is
  // offered.
  dialog.allowsNotSpecified = dialog.offersAllColors = true;
  user.click(u"Background color or pattern color 2:").clickAt(inPopup({20, 12}));
  user.click(u"Pattern color:").clickAt(onMoreColors());
  // The first OK closes the entry of the colour and the second the pattern dialog.
  user.type(u"Green:", u"99").type(u"Transparency:", u"77").click(u"OK").click(u"OK");
  EXPECT_TRUE(dialog.doModalWithFont());
  EXPECT_EQ(dialog.getHighlight().getFillPattern(), FillPattern::solid);
  // The row "Pattern color" is stored under kBackgroundColor, while the background row belongs to
  // kPatternBackground. Transparency comes first in the text, so 77 and green 99 give
  // ARGB(77,0,99,0).
  EXPECT_EQ(dialog.getHighlight().getString(RyHighlight::kBackgroundColor), u"ARGB(77,0,99,0)");
  EXPECT_EQ(painter.fillOf(dialog.getHighlight()).areaColor, Color::none);
}

TEST_F(Samples, APatternIsChosenWithKeys) {
  RyHighlight original;
  original.setString(RyHighlight::kPatternBackground, u"RGB(181,210,244)");
  RyPatternDialog dialog(context, original);
  // Home and two steps down reach the third entry, the cross. The list is opened again just for
  // its picture.
  user.look([&] { support::expectTidy(dialog); })
      .key(Key::f4)
      .key(Key::home)
      .key(Key::down)
      .key(Key::down)
      .key(Key::enter)
      .key(Key::f4);
  lookAt(dialog, "pattern_list");
  // Escape closes the list but not the dialog, which the next Enter confirms.
  user.key(Key::escape);
  user.key(Key::enter);
  EXPECT_TRUE(dialog.doModalWithFont());
  EXPECT_EQ(dialog.getHighlight().getFillPattern(), FillPattern::cross);
}

TEST_F(Samples, AllDialogsCloseWhenTheUserHasGone) {
  RyLineTypeDialog dialog(context);
  // Leaves while windows are stacked three deep. Red 300 is above 255, the highest value of a
  // colour part, and must not reach the line, which stays black.
  user.click(u"Color:").clickAt(onMoreColors());
  user.type(u"Red:", u"300")
      .click(u"OK")
      .look([&] { EXPECT_EQ(desktop.windows().size(), 3u); })
      .leave();
  EXPECT_FALSE(dialog.doModalWithFont());
  // Each nested window has to be closed by the time the outer call returns.
  EXPECT_TRUE(desktop.windows().empty());
  EXPECT_EQ(dialog.getHighlight().getColorAsARGB(RyHighlight::kLineColor), 0xFF000000);
}

}  // namespace
}  // namespace ui
