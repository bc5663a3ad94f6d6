/*
 * Builds small PDF files in memory and checks what other programs make of them: pdftoppm renders
 * pages to pixels and pdftotext reads their text, while some tests look at the bytes or their
 * number. Sheet sizes are in hundredths of a millimetre and drawings in hundredths of an inch, so
 * a sheet of 5080 by 2540 gives 200 by 100 units and, once rendered, as many pixels. A document
 * goes through startPage, drawing, endPage and finish before its bytes are used.
 */
#include "platform/graphics/pdf/pdf_document.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <stdexcept>

#include "command_output.h"
#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/output_file.h"
#include "platform/utf8.h"
#include "scratch_folder.h"

namespace platform {
namespace {

template <class Draw>
std::vector<std::byte> pdf(Size sheet, const Draw& draw) {
  // The sink writes into this by reference, so it is declared before the document and outlives it.
  // Its bytes are complete only after finish.
  ByteWriter file;
  PdfDocument document([&file](std::span<const std::byte> bytes) { file.append(bytes); });
  document.startPage(sheet);
  draw(document.graphics());
  document.endPage();
  document.finish();
  return file.take();
}

// A page, at 100 pixels an inch: one for each unit of the drawing.
Bitmap shown(std::span<const std::byte> pdf, int page = 1) {
  const ScratchFolder folder;
  OutputFile file(folder / "page.pdf");
  file.write(pdf.data(), pdf.size());
  file.commit();
  const std::string name = (folder / "page").string();
  // With -singlefile the tool writes one page and adds no number to the name, so the picture is
  // found under the same name whatever page is asked for.
  const std::string chosen = "-r 100 -png -singlefile -f " + std::to_string(page);
  if (std::system(("pdftoppm " + chosen + ' ' + name + ".pdf " + name).c_str()) != 0) {
    return {};
  }
  return loadImage(name + ".png");
}

TEST(PdfDocument, ShowsWhatIsDrawn) {
  Bitmap image(4, 1);
  for (int x = 0; x < 4; ++x) image.setPixel(x, 0, x < 2 ? 0xFFFF00FF : 0xFF00FFFF);
  const auto file = pdf({5080, 2540}, [&image](Graphics& graphics) {
    graphics.fillRectangle(Argb{0xFFFF0000}, {10, 10, 30, 20});
    {
      const SavedState saved(graphics);
      graphics.clipTo({60, 10, 20, 20});
      // The clip is set before the move and stays at 60 to 80, while the rectangle now starts at
      // 50, so the white pixel at 58 shows that the clip holds.
      graphics.translate(50, 0);
      graphics.fillRectangle(Argb{0xFF0000FF}, {0, 0, 100, 100});
    }
    {
      const SavedState saved(graphics);
      graphics.clipTo({140, 10, 20, 20});
      // The second line covers 26 to 32 and the clip ends at 30: row 28 is coloured, row 31 stays
      // white.
      for (const double y : {20, 29})
        graphics.drawLine({.color = 0xFF654321, .width = 6}, {0, y}, {900, y});
    }
    {
      const SavedState saved(graphics);
      graphics.clipTo({170, 10, 20, 20});
      graphics.drawLine({.color = 0xFF241357, .width = 4}, {180, 20}, {180, 900});
    }
    graphics.fillRectangle(Hatch{5, 0xFF00FF00, 0xFF00FF00}, {100, 10, 20, 20});
    graphics.drawLine({.color = 0xFF123456, .width = 4}, {100, 60}, {150, 60});
    // Each source pixel becomes 15 units wide: x 12 lies in the first and 68 in the last.
    graphics.drawImage(image, {10, 50, 60, 30}, {0, 0, 4, 1});
    // Nothing undoes this scale, so it has to come last.
    graphics.scale(0, 1);  // flat drawings are left out, and do no harm
    graphics.fillRectangle(Argb{0xFF000000}, {0, 0, 100, 100});
  });
  const Bitmap page = shown(file);
  ASSERT_EQ(page.size(), (Size{200, 100}));
  const struct {
    const char* what;
    Point at;
    Argb color;
  } pixels[] = {
      {"in the rectangle", {11, 11}, 0xFFFF0000},
      {"left of it", {8, 11}, 0xFFFFFFFF},
      {"in the clip", {61, 11}, 0xFF0000FF},
      {"left of the clip", {58, 20}, 0xFFFFFFFF},
      {"below the clip", {70, 32}, 0xFFFFFFFF},
      {"hatch", {110, 20}, 0xFF00FF00},
      {"line", {120, 60}, 0xFF123456},
      {"line across a clip", {141, 20}, 0xFF654321},
      {"right of that clip", {162, 20}, 0xFFFFFFFF},
      {"line along its edge", {150, 28}, 0xFF654321},
      {"below that edge", {150, 31}, 0xFFFFFFFF},
      {"line out of a clip", {180, 28}, 0xFF241357},
      {"before its start", {180, 17}, 0xFFFFFFFF},
      {"below that clip", {180, 32}, 0xFFFFFFFF},
      {"first pixel of the image", {12, 60}, 0xFFFF00FF},
      {"last pixel of the image", {68, 60}, 0xFF00FFFF},
  };
  for (const auto& p : pixels) EXPECT_EQ(page.pixel(p.at.x, p.at.y), p.color) << p.what;
}

TEST(PdfDocument, ShowsFramesAlongAClipAlsoInSmallPictures) {
  const Bitmap page = shown(pdf({2540, 2540}, [](Graphics& graphics) {
    constexpr double pixel = 100.0 / 600;
    // The clip counts in 600ths of an inch, from 61 up to 542, and the far sides of the frame fall
    // on 541, its last pixel. At 100 pixels an inch they are in column and row 90, since 541 / 6
    // is about 90.2.
    graphics.setClip(Region({61, 61, 481, 481}));
    graphics.drawRectangle({.color = 0xFF000000, .width = 0}, {61 * pixel, 61 * pixel, 80, 80});
  }));
  for (const Point at : {Point{10, 50}, {50, 10}, {90, 50}, {50, 90}}) {
    EXPECT_EQ(page.pixel(at.x, at.y), 0xFF000000) << at.x << ' ' << at.y;
  }
}

TEST(PdfDocument, HoldsAPictureOfManyPagesOnce) {
  Bitmap image(200, 200, Bitmap::Format::rgb);
  std::minstd_rand colors;
  // Noise hardly compresses, so a second copy could not hide: the colours alone take 120,000
  // bytes, and the limit for nine pages is 132,000.
  for (int i = 0; i < 200 * 200; ++i) image.row(0)[i] = 0xFF000000 | (colors() & 0xFFFFFF);
  ByteWriter jpeg;
  encodeImage(image, ImageKind::jpeg,
              [&](std::span<const std::byte> bytes) { jpeg.append(bytes); });

  const auto sizeOf = [&](int pages, const ImageOptions& options) {
    ByteWriter file;
    PdfDocument document([&file](std::span<const std::byte> bytes) { file.append(bytes); });
    for (int page = 0; page < pages; ++page) {
      document.startPage({5080, 2540});
      // Some pages show only its left half.
      document.graphics().drawImage(image, {page % 2 * 150.0, 10, 100, 60}, {0, 0, 200, 200},
                                    options);
      document.endPage();
    }
    document.finish();
    return file.size();
  };
  const std::size_t pixels = 3 * 200 * 200;
  EXPECT_LT(sizeOf(9, {}), pixels * 11 / 10);
  EXPECT_LT(sizeOf(9, {.jpeg = jpeg.bytes()}), jpeg.size() + 20'000);
  EXPECT_LT(sizeOf(9, {.transparent = 0xFFFFFFFF, .jpeg = jpeg.bytes()}), jpeg.size() + 20'000);
}

TEST(PdfDocument, ListsAPictureOnceForEachPage) {
  const Bitmap image(4, 4);
  const std::vector<std::byte> file = pdf({5080, 2540}, [&image](Graphics& graphics) {
    for (const double x : {10, 50, 90}) graphics.drawImage(image, {x, 10, 20, 20}, {0, 0, 4, 4});
  });
  const std::string text(reinterpret_cast<const char*>(file.data()), file.size());
  const std::size_t list = text.find("/XObject <<");
  ASSERT_NE(list, text.npos);
  // The 11 is the length of the text searched for. References such as 5 0 R hold no slash, so each
  // slash in the list stands for one named picture.
  const std::string names = text.substr(list + 11, text.find(">>", list) - list - 11);
  EXPECT_EQ(std::ranges::count(names, '/'), 1) << names;
}

TEST(PdfDocument, PlacesAPartOnEachPageThatNamesIt) {
  ByteWriter file;
  PdfDocument document([&file](std::span<const std::byte> bytes) { file.append(bytes); });
  std::string drawn;
  for (const std::string name : {"red", "red", "blue"}) {
    document.startPage({2540, 2540});
    document.drawPart(name, [&] {
      // Records each run of the callback: the second page names red again and must show it without
      // drawing it anew.
      drawn += name + ' ';
      document.graphics().fillRectangle(Argb{name == "red" ? 0xFFFF0000 : 0xFF0000FF},
                                        {10, 10, 30, 20});
    });
    document.graphics().fillRectangle(Argb{0xFF00FF00}, {60, 10, 30, 20});
    document.endPage();
  }
  document.finish();
  EXPECT_EQ(drawn, "red blue ");
  for (const auto& [page, color] : {std::pair(1, 0xFFFF0000), {2, 0xFFFF0000}, {3, 0xFF0000FF}}) {
    const Bitmap picture = shown(file.bytes(), page);
    EXPECT_EQ(picture.pixel(20, 20), color) << page;
    EXPECT_EQ(picture.pixel(70, 20), 0xFF00FF00) << page;
  }
}

TEST(PdfDocument, HebrewWordsCanBeSearchedFor) {
  const ScratchFolder folder;
  const std::string words[] = {"Übergabe", "בוצע", "תכנון"};
  const auto file = pdf({5000, 5000}, [&](Graphics& graphics) {
    double y = 0;
    for (const std::string& word : words)
      graphics.drawText(fromUtf8(word), Font::make(u"Arial", 10), 0xFF000000, PointF{10, y += 30});
  });
  OutputFile page(folder / "page.pdf");
  page.write(file.data(), file.size());
  page.commit();
  const std::string text = outputOf("pdftotext " + (folder / "page.pdf").string() + " -");
  // Each word must come back in the order it was typed, though Hebrew runs from right to left on
  // the page.
  for (const std::string& word : words) EXPECT_NE(text.find(word), text.npos) << word;
}

// Readers blend the pixels of a picture that they show larger.
TEST(PdfDocument, PicturesHaveNoFringeWhereAColorIsLeftOut) {
  Bitmap logo(3, 1, Bitmap::Format::rgb);
  std::ranges::fill_n(logo.row(0), 3, 0xFFFFFFFF);
  logo.row(0)[1] = 0xFFFFFF00;
  const Bitmap page = shown(pdf({5080, 2540}, [&](Graphics& graphics) {
    graphics.drawImage(logo, {10, 10, 180, 60}, {0, 0, 3, 1}, {.transparent = 0xFFFFFFFF});
  }));
  for (int x = 0; x < page.width(); ++x) {
    // White and yellow both have full red and green, so mixing them keeps both high; only a darker
    // colour under the pixels left out would pull them down. Blue is not checked, as yellow has
    // none.
    EXPECT_GT(std::min(redOf(page.pixel(x, 40)), greenOf(page.pixel(x, 40))), 0xF0) << x;
  }
}

TEST(PdfDocument, GivesTheSameBytesForTheSameDrawing) {
  const auto draw = [](Graphics& graphics) {
    graphics.drawText(u"Text, שלום עולם", Font::make(u"Arial", 12), 0xFF000000, PointF{10, 10});
  };
  EXPECT_EQ(pdf({5000, 5000}, draw), pdf({5000, 5000}, draw));
}

TEST(PdfDocument, HandsOnWhatTheSinkThrows) {
  PdfDocument document([](std::span<const std::byte>) { throw std::out_of_range("full"); });
  document.startPage({5000, 5000});
  // The sink may be called by either step, so both stand in the block. A throw as early as
  // startPage would fail the test.
  EXPECT_THROW(
      {
        document.endPage();
        document.finish();
      },
      std::out_of_range);
}

}  // namespace
}  // namespace platform
