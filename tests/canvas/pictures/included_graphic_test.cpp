/*
 * Checks how a KlInclGraphic finds out what a file holds and how it draws it on the screen, into
 * output files and for printers. The tests write small pictures into a scratch folder, give the
 * graphic a file name and then draw it or ask for its type and size. A new file name resets the
 * transparent colour and clears an earlier failure, so it has to come before the other settings.
 * Helpers turn the result into a row of letters, captured pixels or an output file that the checks
 * can read.
 */
#include "canvas/pictures/included_graphic.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "canvas/canvas_classes.h"
#include "canvas/files/zmf_painter.h"
#include "canvas/output_run.h"
#include "canvas/pictures/bitmap.h"
#include "canvas/plain_canvas.h"
#include "canvas/recording_painter.h"
#include "canvas/screen_picture.h"
#include "foundation/round_trip.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/metafile/metafile_graphics.h"

namespace canvas {
namespace {

using foundation::KlString;
using foundation::Local;
using platform::Bitmap;
using platform::ImageKind;

constexpr platform::Argb red = 0xFFFF0000, green = 0xFF00FF00, white = 0xFFFFFFFF;

// Writes pixels down as files with pictures need them.
struct FilePainter : RecordingPainter {
  using RecordingPainter::RecordingPainter;
  void drawBitmap(const KlBitmap& picture, const AreaDv& area) override {
    bitmap = picture;
    target = area;
  }
  KlBitmap bitmap;
  AreaDv target;
};

std::string textOf(std::span<const std::byte> bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

class IncludedGraphicTest : public testing::Test {
 protected:
  // Two red columns, and two that are green or, for alpha, empty.
  static Bitmap picture(Bitmap::Format format = Bitmap::Format::rgb) {
    Bitmap bitmap(4, 4, format);
    bitmap.fill({0, 0, 2, 4}, red);
    // With alpha the right half keeps the value 0 of a new bitmap, which counts as empty.
    if (format == Bitmap::Format::rgb) bitmap.fill({2, 0, 2, 4}, green);
    return bitmap;
  }
  KlString write(const char* name, const std::string& bytes) const {
    folder_.write(name, bytes);
    return (folder_ / name).c_str();
  }
  KlString save(const char* name, ImageKind kind, const Bitmap& bitmap = picture()) const {
    platform::saveImage(bitmap, kind, folder_ / name);
    return (folder_ / name).c_str();
  }
  // The box has the picture's own size: one more than the numbers say.
  static void draw(KlInclGraphic& graphic, KlPainter& painter) {
    graphic.drawYourself(nullptr, nullptr, painter, {1, 0}, {3, 3});
  }
  static std::string firstRow(KlInclGraphic& graphic) {
    // The picture fills columns 1 to 4 of 6, so the outer two letters show that nothing is drawn
    // outside the box.
    ScreenPicture screen(6, 4);
    draw(graphic, *screen.painter);
    return screen.taken().substr(0, 6);
  }

  bool isInEps(KlInclGraphic& graphic) const {
    runOutput(*outputTo(epsOutput, folder_ / "page"), {1000, 1000}, [&](KlPainter& painter) {
      graphic.drawYourself(nullptr, nullptr, painter, {0, 0}, {500, 500});
    });
    // PostScript paints colour images with the operator colorimage, so without that word no such
    // picture got into the file.
    return folder_.read("page.eps").find("colorimage") != std::string::npos;
  }

  ScratchFolder folder_;
  Local<PlainCanvas> canvas_;
  Local<KlInclGraphic> graphic_;
};

TEST_F(IncludedGraphicTest, KnowsWhatAFileHolds) {
  const std::string qmf = "ID              *       0      0*    1000    500\n";
  // The content decides, not the ending of the name, as the PNG in png.txt shows. A file of
  // unknown content is no error: errorCode stays 0 and the size stays empty.
  const struct {
    KlString file;
    KlInclGraphic::Type type;
    std::optional<SizeWd> size;
  } cases[] = {
      {save("a.bmp", ImageKind::bmp), KlInclGraphic::image, SizeWd{4, 4}},
      {save("png.txt", ImageKind::png), KlInclGraphic::image, SizeWd{4, 4}},
      {write("a.qmf", qmf), KlInclGraphic::qmf, SizeWd{1000, 500}},
      {write("a.txt", "text"), KlInclGraphic::unknown, {}},
      {u"", KlInclGraphic::unknown, {}},
  };
  for (const auto& c : cases) {
    graphic_.setFileName(c.file);
    EXPECT_EQ(graphic_.getGraphicSize(), c.size) << c.file.toUtf8();
    EXPECT_EQ(graphic_.getGraphicType(), c.type) << c.file.toUtf8();
    EXPECT_EQ(graphic_.errorCode, 0) << c.file.toUtf8();
  }
}

TEST_F(IncludedGraphicTest, AMissingFileStaysAnErrorUntilTheNameChanges) {
  const KlString name((folder_ / "later.bmp").c_str());
  graphic_.setFileName(name);
  EXPECT_EQ(graphic_.getGraphicType(), KlInclGraphic::unknown);
  EXPECT_EQ(graphic_.errorCode, 450);
  save("later.bmp", ImageKind::bmp);
  // The file exists by now, but the failure is remembered and drawing does not try again.
  EXPECT_EQ(firstRow(graphic_), "......");
  graphic_.setFileName(u"");
  graphic_.setFileName(name);
  EXPECT_EQ(firstRow(graphic_), ".rrgg.");
}

TEST_F(IncludedGraphicTest, LeavesOutTheTransparentColour) {
  const KlString bmp = save("a.bmp", ImageKind::bmp);
  const KlString png = save("a.png", ImageKind::png, picture(Bitmap::Format::argb));
  // Colours are decimal numbers with three digits each for red, green and blue: 255000 is green
  // and 255000000 is red. likeFirstPixel removes the red of the BMP but not that of the PNG, which
  // has empty pixels of its own. A colour given as a number is left out of either.
  const struct {
    KlString file;
    std::int32_t color;
    const char* row;
  } cases[] = {
      {bmp, KlBmManager::opaque, ".rrgg."},
      {bmp, KlBmManager::likeFirstPixel, "...gg."},
      {bmp, 255000, ".rr..."},
      {png, KlBmManager::likeFirstPixel, ".rr..."},
      {png, 255000000, "......"},
  };
  for (const auto& c : cases) {
    graphic_.setFileName(c.file);
    // Has to follow setFileName, which would undo it.
    graphic_.transparentColor = c.color;
    EXPECT_EQ(firstRow(graphic_), c.row) << c.file.toUtf8() << ", " << c.color;
  }
  graphic_.setFileName(bmp);
  EXPECT_EQ(firstRow(graphic_), ".rrgg.") << "forgotten with the old name";
}

TEST_F(IncludedGraphicTest, TakesABitmapInPlaceOfTheFile) {
  graphic_.setFileName(save("a.bmp", ImageKind::bmp));
  std::int64_t handle = 0;
  {
    Bitmap bitmap(4, 4);
    bitmap.clear(white);
    platform::BitmapContext context(bitmap);
    handle = context.handle();
    EXPECT_TRUE(graphic_.setImage(handle));
  }
  // The bitmap and its context ended with the block, so the white row must come from a copy that
  // setImage made of the pixels.
  EXPECT_EQ(firstRow(graphic_), ".wwww.");
  EXPECT_EQ(graphic_.getGraphicType(), KlInclGraphic::unknown);
  EXPECT_FALSE(graphic_.setImage(handle)) << "it is gone";
  EXPECT_EQ(graphic_.getImageHandle(), handle);
  // Zero gives up the bitmap and brings back the file, whose name was kept all along.
  EXPECT_TRUE(graphic_.setImage(0));
  EXPECT_EQ(firstRow(graphic_), ".rrgg.");
}

TEST_F(IncludedGraphicTest, GivesFilesPixelsOrItsName) {
  Local<FilePainter> painter(&canvas_);
  graphic_.setFileName(save("a.png", ImageKind::png, picture(Bitmap::Format::argb)));
  draw(graphic_, painter);
  EXPECT_EQ(painter.bitmap.pixel(1, 3), red);
  EXPECT_EQ(painter.bitmap.pixel(2, 3), 0u);
  // The last two numbers are an extent, one more than the box was given: 3 becomes 4.
  EXPECT_EQ(painter.target, (AreaDv{1, 0, 4, 4}));
  canvas_.setSize(100, 100);
  canvas_.set(KlCanvas::yUpwards, true);
  draw(graphic_, painter);
  // With y upwards the corner is the lower one: the box ends 3 below the top, and 100 - 3 = 97.
  EXPECT_EQ(painter.target, (AreaDv{1, 97, 4, 4})) << "from its lower corner";

  struct NamePainter : RecordingPainter {
    using RecordingPainter::RecordingPainter;
    // The class that a painter reports decides what it is given: this one gets the name and the
    // box unchanged instead of pixels, and the file need not exist for that.
    foundation::ClassId isA() const override { return KlZmfPainter::classId; }
    void drawBitmap(std::u16string_view fileName, PointWd at, SizeWd extent) override {
      name = fileName;
      corner = at;
      size = extent;
    }
    std::u16string name;
    PointWd corner;
    SizeWd size;
  };
  Local<NamePainter> names(&canvas_);
  graphic_.setFileName(u"nowhere.png");
  draw(graphic_, names);
  EXPECT_EQ(names.name, u"nowhere.png");
  EXPECT_EQ(names.corner, (PointWd{1, 0}));
  EXPECT_EQ(names.size, (SizeWd{3, 3}));
}

TEST_F(IncludedGraphicTest, IsGreyOnMonochromePrinters) {
  // The environment variable is set while this object lives, so it has to outlast the loops, where
  // the printer settings are made.
  const PrintersOfTest printers("[Plotter]\ncolor = no\n");
  platform::MetafileGraphics metafile(platform::MetafileKind::emf, {{100, 100}, {2540, 2540}});
  metafile.fillRectangle(red, {0, 0, 100, 100});
  const std::vector<std::byte> emf = metafile.finish();
  for (const KlString& file : {save("a.bmp", ImageKind::bmp), write("a.emf", textOf(emf))}) {
    graphic_.setFileName(file);
    // The third pass shows that the grey version has not replaced the colours.
    for (const bool monochrome : {false, true, false}) {
      ScreenPicture screen(40, 40);
      const auto plotter = outputTo(printerOutput, folder_ / "page");
      if (monochrome) screen.canvas.setPrinterProperties(plotter.get());
      graphic_.drawYourself(nullptr, nullptr, *screen.painter, {0, 0}, {30, 30});
      // The grey is the weighted brightness of pure red: 0.299 * 255 is about 76, or 0x4C.
      EXPECT_EQ(screen.bitmap.pixel(5, 5), monochrome ? 0xFF4C4C4C : red) << file.toUtf8();
    }
  }
}

TEST_F(IncludedGraphicTest, GivesAHugeMetafileNoMorePixelsThanItsBoxNeeds) {
  platform::MetafileGraphics metafile(platform::MetafileKind::emf, {{100, 100}, {410000, 410000}});
  metafile.fillRectangle(red, {0, 0, 100, 100});
  graphic_.setFileName(write("a.emf", textOf(metafile.finish())));
  Local<PlainCanvas> canvas;
  Local<FilePainter> painter(&canvas);
  graphic_.drawYourself(nullptr, nullptr, painter, {0, 0}, {2540, 1270});
  // The box is 2540 units of 0.01 mm wide, which is one inch, and half as high, at 300 pixels per
  // inch. At its own size of 410000 units the drawing would need about 48,000 pixels each way.
  EXPECT_EQ(painter.bitmap.width(), 300);
  EXPECT_EQ(painter.bitmap.height(), 150);
}

// Else a plan that shows its own exports would be several times as long with each of them.
TEST_F(IncludedGraphicTest, TakesNoMoreRoomInAMetafileThanInPrint) {
  const auto drawing = [](int lines) {
    platform::MetafileGraphics metafile(platform::MetafileKind::emf, {{9999, 9999}, {9999, 9999}});
    for (int i = 0; i < lines; ++i) metafile.fillRectangle(red, {0, 1.0 * i, 9999, 1});
    return textOf(metafile.finish());
  };
  // The box of 1000 units is 10 mm, or about 118 pixels at 300 per inch. The limit allows 120 *
  // 120 pixels of 4 bytes and 2000 bytes for the rest, 59,600 in all. The short drawing has to
  // stay below 3000, which leaves no room for such a picture.
  const struct {
    const char* what;
    KlString file;
    std::size_t most;
  } cases[] = {
      {"photo", save("a.png", ImageKind::png, Bitmap(2000, 1000)), 120 * 120 * 4 + 2000},
      {"long drawing", write("long.emf", drawing(9000)), 120 * 120 * 4 + 2000},
      {"short drawing, which keeps its lines", write("short.emf", drawing(9)), 3000},
  };
  for (const auto& c : cases) {
    graphic_.setFileName(c.file);
    runOutput(*outputTo(emfOutput, folder_ / "plan"), {5000, 5000}, [&](KlPainter& painter) {
      graphic_.drawYourself(nullptr, nullptr, painter, {0, 0}, {1000, 1000});
    });
    EXPECT_LT(folder_.read("plan.emf").size(), c.most) << c.what;
    // A plan without the picture would pass the upper limit too, so there is a lower one.
    EXPECT_GT(folder_.read("plan.emf").size(), 500u) << c.what;
  }
}

TEST_F(IncludedGraphicTest, TakesNothingForAPictureThatIsNone) {
  graphic_.setFileName(write("a", "BM and nothing more"));
  EXPECT_EQ(graphic_.getGraphicType(), KlInclGraphic::unknown);
  const std::string pipe = (folder_ / "pipe").string();
  // Opening a named pipe for reading normally waits for a writer, so the kind of file has to be
  // known before its content is read.
  ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
  graphic_.setFileName(KlString(pipe));  // which would never end
  EXPECT_EQ(graphic_.getGraphicType(), KlInclGraphic::unknown);
}

TEST_F(IncludedGraphicTest, DrawsNothingOfHostilePictures) {
  graphic_.setFileName(save("a.bmp", ImageKind::bmp));
  // A good picture does reach the output. Without this check, its absence further down would prove
  // nothing.
  EXPECT_TRUE(isInEps(graphic_));
  // Overwrites bytes of a good picture in place, so the file keeps its length. BMP has its width
  // at byte 18, low byte first; PNG has width and height from byte 16, high byte first, where
  // 0xEA60 is 60000.
  const auto changed = [this](ImageKind kind, std::size_t at, const std::string& bytes) {
    save("sound", kind);
    return folder_.read("sound").replace(at, bytes.size(), bytes);
  };
  save("sound", ImageKind::tiff);
  const std::string tiff = folder_.read("sound");
  using namespace std::string_literals;
  const struct {
    const char* what;
    std::string bytes;
    KlBmManager::Status status;
  } cases[] = {
      {"BMP with 0x7FFFFFFF columns", changed(ImageKind::bmp, 18, "\xFF\xFF\xFF\x7F"),
       KlBmManager::truncated},
      {"PNG with 60000 rows and columns", changed(ImageKind::png, 16, "\0\0\xEA\x60\0\0\xEA\x60"s),
       KlBmManager::truncated},
      {"GIF with 65535 rows and columns",
       "GIF89a\xFF\xFF\xFF\xFF\0\0\0,\0\0\0\0\xFF\xFF\xFF\xFF\0\2\1\1\0;"s,
       KlBmManager::outOfMemory},
      {"cut TIFF", tiff.substr(0, tiff.size() / 2), KlBmManager::truncated},
      {"GIF without frames", "GIF89a\4\0\4\0\0\0\0;"s, KlBmManager::unsupported},
  };
  for (const auto& c : cases) {
    const KlString file = write("hostile", c.bytes);
    // The manager is asked as well because it tells the reason, while the graphic just leaves its
    // box empty.
    KlBmManager bitmaps;
    bitmaps.setFileName(file);
    EXPECT_FALSE(bitmaps.load()) << c.what;
    EXPECT_EQ(bitmaps.getStatus(), c.status) << c.what;

    Local<KlInclGraphic> graphic;
    graphic.setFileName(file);
    EXPECT_EQ(firstRow(graphic), "......") << c.what;
    EXPECT_FALSE(isInEps(graphic)) << c.what;
  }
}

TEST_F(IncludedGraphicTest, ComesBackFromArchives) {
  foundation::ClassFactory factory;
  registerFoundationClasses(factory);
  registerCanvasClasses(factory);
  graphic_.setFileName(save("a.bmp", ImageKind::bmp));
  graphic_.transparentColor = 255000;
  for (const auto form : {foundation::ArchiveForm::text, foundation::ArchiveForm::binary}) {
    const auto loaded =
        roundTrip<KlInclGraphic>(&graphic_, form, foundation::defaultSystem(), factory);
    EXPECT_EQ(loaded->getFileName(), graphic_.getFileName());
    EXPECT_EQ(firstRow(*loaded), ".rr...");
  }
  // The date decides how the fields are read: the oldest form has the name after two numbers, the
  // next puts it first, and the last adds the colour at the end. Where no colour is stored the
  // picture is opaque. Names have one byte per character here, so 0xE9 becomes U+00E9.
  const struct {
    const char* data;
    const char* date;
    std::int32_t color;
  } old[] = {{"0,0,\xE9.bmp,", "15.08.1996", KlBmManager::opaque},
             {"\xE9.bmp,0,0,0,0,", "27.08.1998", KlBmManager::opaque},
             {"\xE9.bmp,0,0,0,0,255000,", "31.12.2003", 255000}};
  for (const auto& c : old) {
    const auto loaded =
        foundation::loadText<KlInclGraphic>("#1202.1,[2]" + std::string(c.data), c.date, factory);
    EXPECT_EQ(loaded->getFileName(), u"\u00E9.bmp") << c.date;
    EXPECT_EQ(loaded->transparentColor, c.color) << c.date;
  }
}

}  // namespace
}  // namespace canvas
