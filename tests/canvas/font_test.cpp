/*
 * Checks how KlFont turns points or a given height into drawing units and pixels, how it measures
 * texts, and how it survives being saved and loaded. A font takes its settings from a KlTGISystem,
 * so the tests set switches there before they ask the font. Pixel heights follow a new canvas
 * scale once adaptToCanvas is called. The expected numbers rest on units of 0.01 mm, in which 10
 * points are 352.8.
 */
#include "canvas/font.h"

#include <gtest/gtest.h>

#include "canvas/plain_canvas.h"
#include "foundation/round_trip.h"

namespace canvas {
namespace {

using foundation::Local;

TEST(Font, FindsItsHeightFromWhatIsGiven) {
  const struct {
    const char* what;
    int size;
    std::int32_t height;
  } cases[] = {
      {"ten points have a height of their own", 10, 350},
      {"other points", 12, 424},
      {"a height, less a point", -423, 353},
  };
  KlTGISystem* const system = newSystem();
  for (const auto& c : cases) {
    EXPECT_EQ(Local<KlFont>(system, 8, c.size, u"Arial").getHeightWd(), c.height) << c.what;
  }
  Local<KlFont> font(system, 8, 12, u"");
  // A height set directly outranks the points, and a later change of style must not compute it
  // anew from them.
  font.setHeightWd(119, true);
  font.setStyle(KlFont::bold);
  EXPECT_EQ(font.getHeightWd(), 119) << "whatever the rounding of its points";
  EXPECT_EQ(font.getFaceName(), u"Arial");

  system->lineSpacingFonts = true;
  EXPECT_EQ(Local<KlFont>(system, 8, 10, u"Arial").getHeightWd(), 406);  // 352.8 * 2355 / 2048
}

TEST(Font, TakesOverTheZoomOfACanvas) {
  Local<PlainCanvas> canvas;
  canvas.setScale({1.0 / 22, 1.0 / 22});
  Local<KlFont> font(canvas.getSystem(), 8, 10, u"Arial");
  const std::uint32_t revision = font.getRevision();
  font.adaptToCanvas(canvas);
  EXPECT_NEAR(font.getHeightDv(), 15.909, 0.001);
  EXPECT_NE(font.getRevision(), revision);

  // The number is a change in pixels, not a new height. At 22 units per pixel, -13 would leave 350
  // - 286 = 64 units and is refused without touching the height; -12 leaves 350 - 264 = 86.
  EXPECT_FALSE(font.changeDeviceHeight(canvas, -13));
  EXPECT_TRUE(font.changeDeviceHeight(canvas, -12));
  EXPECT_EQ(font.getHeightWd(), 86);
}

TEST(Font, FollowsTheSmallestChangeOfZoom) {
  Local<PlainCanvas> canvas;
  Local<KlFont> font(canvas.getSystem(), 8, 10, u"Arial");
  // Both scales give 16 pixels once rounded (15.909 and 15.766), so a font that compared rounded
  // heights would miss the second.
  for (const double unitsPerPixel : {22.0, 22.2}) {
    canvas.setScale({1 / unitsPerPixel, 1 / unitsPerPixel});
    font.adaptToCanvas(canvas);
    EXPECT_NEAR(font.getHeightDv(), 350 / unitsPerPixel, 0.001);
  }
}

TEST(Font, MeasuresTextsWithoutACanvas) {
  KlTGISystem* const system = newSystem();
  Local<KlFont> font(system, 8, 10, u"Arial");
  // Seven advances of 8190 / 2048 em, and an em of 350 * 2048 / 2355 units.
  EXPECT_EQ(font.getTextWidthWd(u"Task 17"), 1083);
  EXPECT_EQ(font.getTextWidthWd(u"Task 17", 2.0), 542);
  EXPECT_GT(font.getTextWidthWd(u"Task 17 "), 1083);
  EXPECT_EQ(font.getTextWidthWd(u""), 0);
  system->antialiasedTexts = true;
  EXPECT_EQ(font.getTextWidthWd(u"Task 17"), 1083 + 2 * 22);
}

TEST(Font, ReplacesTheFacesOfOldBitmapFonts) {
  EXPECT_EQ(mapFaceName(u"@ms serif"), u"Times New Roman");
  EXPECT_EQ(mapFaceName(u""), u"Arial");
  EXPECT_EQ(mapFaceName(u"Verdana"), u"Verdana");
}

TEST(Font, ComesBackFromArchives) {
  foundation::ClassFactory factory;
  registerFoundationClasses(factory);
  factory.add<KlFont>();
  Local<foundation::KlBaseSystem> base;
  KlTGISystem* const system = newSystem();
  system->setSubsystemObj(&base);

  Local<KlFont> font(system, -1, 14, u"Courier", KlFont::bold | KlFont::underline);
  font.setAngle(90);
  for (const auto form : {foundation::ArchiveForm::text, foundation::ArchiveForm::binary}) {
    const foundation::Ref<KlFont> loaded = roundTrip<KlFont>(&font, form, system, factory);
    EXPECT_TRUE(loaded->isEqual(&font));
    EXPECT_EQ(loaded->getHeightWd(), 494);
    EXPECT_NEAR(loaded->getPointSize(), 14, 0.01);
    loaded->setStyle(0);
    EXPECT_NEAR(loaded->getHeightDv(), 494, 0.2) << "from the size that was not in the file";
  }

  // Before 25.10.2005 the style was three numbers, and counted from 1.
  using namespace std::string_literals;
  // The date picks the old layout. The s suffix is needed because the face name has two bytes per
  // character, some of them zero, and a plain C string would end at the first zero.
  const foundation::Ref<KlFont> old = foundation::loadText<KlFont>(
      "#21.1,[2]350,15.500000,0,1,0,1,#3.2,[2]8,90,-4,2,A\0b\0,"s, "24.10.2005", factory, system);
  EXPECT_EQ(old->getStyle(), 3);
  EXPECT_EQ(old->getFaceName(), u"Ab");
  EXPECT_EQ(old->getAngle(), 90);
}

}  // namespace
}  // namespace canvas
