/*
 * Builds the text of an EPS page in memory, line by line, until takeText() fetches it. startPage()
 * begins anew and writes the short operator names, the fonts and the scale that the later commands
 * rely on; endPage() closes the page. The attributes last written are kept in set_, so that the
 * setters write only what differs. Path segments wait unstroked, marked by hasLines_, and whatever
 * would change their look calls finishLines() first.
 */
#include "canvas/files/postscript_text.h"

#include <strings.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <iterator>
#include <utility>

#include "canvas/font.h"
#include "foundation/core/code_page.h"
#include "platform/graphics/bitmap.h"
#include "platform/graphics/path.h"

namespace canvas {
namespace {

// Never through printf: its decimal sign follows the locale.
std::string decimal(double value) {
  // The longest double has 309 digits before the point; with sign, point and three decimals that
  // makes 314 characters, so the room always suffices.
  std::array<char, 400> digits;
  const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), value,
                                 std::chars_format::fixed, 3);
  return {digits.data(), end.ptr};
}

std::string coordinates(PostscriptText::Point point) {
  return ' ' + std::to_string(point.x) + ' ' + std::to_string(point.y) + ' ';
}

// Three digits in every case, so that a digit behind it in the text isn't read as part of the
// code: 163 becomes 243 in octal.
std::string octal(unsigned char byte) {
  return {'\\', char('0' + (byte >> 6)), char('0' + (byte >> 3 & 7)), char('0' + (byte & 7))};
}

// "times new roman" starts with "Times".
bool startsWithName(std::string_view face, std::string_view name) {
  // Without the first test the empty twin of a family would match each face.
  return !name.empty() && face.size() >= name.size() &&
         ::strncasecmp(face.data(), name.data(), name.size()) == 0;
}

// The letters to which the encoding of the page's fonts gives a code, by their bytes in
// windows-1252.
constexpr struct {
  unsigned char byte;
  // Codes 128 to 141 are those that v puts into the fonts; 163 and 251 are where PostScript's
  // standard encoding has these letters.
  unsigned char code;
} encodedLetters[] = {{0xA3, 163}, {0xC4, 128}, {0xD6, 129}, {0xDC, 130}, {0xDF, 251}, {0xE4, 131},
                      {0xE5, 137}, {0xE8, 139}, {0xE9, 138}, {0xF6, 132}, {0xF9, 141}, {0xFC, 133}};

// The others have names: from 0x80 on.
constexpr std::string_view glyphNames =
    "Euro question quotesinglbase florin quotedblbase ellipsis dagger daggerdbl circumflex "
    "perthousand Scaron guilsinglleft OE question Zcaron question question quoteleft quoteright "
    "quotedblleft quotedblright bullet endash emdash tilde trademark scaron guilsinglright oe "
    "question zcaron Ydieresis space exclamdown cent sterling currency yen brokenbar section "
    "dieresis copyright ordfeminine guillemotleft logicalnot hyphen registered macron degree "
    "plusminus twosuperior threesuperior acute mu paragraph periodcentered cedilla onesuperior "
    "ordmasculine guillemotright onequarter onehalf threequarters questiondown Agrave Aacute "
    "Acircumflex Atilde Adieresis Aring AE Ccedilla Egrave Eacute Ecircumflex Edieresis Igrave "
    "Iacute Icircumflex Idieresis Eth Ntilde Ograve Oacute Ocircumflex Otilde Odieresis multiply "
    "Oslash Ugrave Uacute Ucircumflex Udieresis Yacute Thorn germandbls agrave aacute "
    "acircumflex atilde adieresis aring ae ccedilla egrave eacute ecircumflex edieresis igrave "
    "iacute icircumflex idieresis eth ntilde ograve oacute ocircumflex otilde odieresis divide "
    "oslash ugrave uacute ucircumflex udieresis yacute thorn ydieresis ";

// Skips a name for each byte after 0x80: for 0x82 it passes Euro and question and returns
// quotesinglbase. The last name ends with a blank too, so find() always hits.
std::string_view glyphName(unsigned char byte) {
  std::size_t start = 0;
  for (int before = byte - 0x80; before > 0; --before) start = glyphNames.find(' ', start) + 1;
  return glyphNames.substr(start, glyphNames.find(' ', start) - start);
}

// The form of a byte inside the brackets of a text; empty when it is only known by its name.
std::string encodedByte(unsigned char byte) {
  if (byte >= ' ' && byte < 0x7F) {
    return byte == '(' || byte == ')' || byte == '\\' ? octal(byte) : std::string(1, char(byte));
  }
  if (byte < 0x80) return octal(byte);
  for (const auto& letter : encodedLetters) {
    if (letter.byte == byte) return octal(letter.code);
  }
  return {};
}

}  // namespace

struct PostscriptText::Family {
  std::string_view name;
  std::string_view shortName;
  // Regular, and bold italic at the end. Which of the two others is the bold one?
  std::string_view forms[4];
  // The index of the bold form, 1 or 2. The italic one is then at 3 - bold, and the two add up to
  // 3, the index of bold italic.
  std::size_t bold;
  std::string_view twin = {};  // a face of the same widths

  std::string formName(std::string_view start, std::size_t form) const {
    std::string name(start);
    if (!forms[form].empty()) name.append("-").append(forms[form]);
    return name;
  }
  std::string formName(std::int32_t style) const {
    const std::size_t form =
        (style & KlFont::bold ? bold : 0) + (style & KlFont::italic ? 3 - bold : 0);
    return formName(shortName, form);
  }
};

// The order counts: familyOf() falls back on the fourth entry and takes the last match, so
// Helvetica-Narrow has to stand behind Helvetica, whose name it starts with.
const PostscriptText::Family PostscriptText::families[] = {
    {"AvantGarde", "AG", {"Book", "BookOblique", "Demi", "DemiOblique"}, 2},
    {"Bookman", "B", {"Light", "LightItalic", "Demi", "DemiItalic"}, 2},
    {"Courier", "C", {"", "Bold", "Oblique", "BoldOblique"}, 1, "Liberation Mono"},
    {"Helvetica", "H", {"", "Bold", "Oblique", "BoldOblique"}, 1},
    {"Helvetica-Narrow", "HN", {"", "Bold", "Oblique", "BoldOblique"}, 1, "Arial Narrow"},
    {"NewCenturySchlbk", "NCS", {"Roman", "Bold", "Italic", "BoldItalic"}, 1},
    {"Palatino", "P", {"", "Bold", "Italic", "BoldItalic"}, 1},
    {"Times", "T", {"Roman", "Bold", "Italic", "BoldItalic"}, 1, "Liberation Serif"},
};

const PostscriptText::Family& PostscriptText::familyOf(std::string_view face) {
  const Family* found = &families[3];
  for (const Family& family : families) {
    if (startsWithName(face, family.name) || startsWithName(face, family.twin)) found = &family;
  }
  return *found;
}

void PostscriptText::line(std::string_view text) { text_.append(text).append("\r\n"); }

// The page

void PostscriptText::startPage(std::int32_t width, std::int32_t height, Point end) {
  *this = {};
  // The reset above also drops text that wasn't taken yet and forgets the attributes, so that the
  // first setters write theirs.
  line("%!PS-Adobe-3.0 EPSF-3.0");
  line("%%BoundingBox: 0 0 " + std::to_string(width) + ' ' + std::to_string(height));
  line("/l {lineto} def /m {moveto} def /n {newpath} def /s {stroke} def ");
  line("/ff {findfont} def /scf {scalefont} def /cp {closepath} def ");
  line("/ef {eofill} def /slw {setlinewidth} def /sg {setgray} def ");
  line("/stf {setfont} def /sc {setrgbcolor} def /sd {setdash} def");
  line("/v [128/Adieresis 129/Odieresis 130/Udieresis ");
  line("131/adieresis 132/odieresis 133/udieresis ");
  line("134/Ccedilla 135/ccedilla 136/Aring 137/aring ");
  line("138/eacute 139/egrave 140/ecircumflex ");
  line("141/ugrave] def ");
  defineFonts();
  line("%%Page: 1 1");
  // 72 / 300 = 0.24: from here on a unit is 1/300 inch, for the clip below too.
  line(" 0.240 0.240  scale");
  line(" 0 0" + coordinates(end) + " rectclip");
}

// Each font once more, with the letters of `v` in its encoding.
void PostscriptText::defineFonts() {
  for (const Family& family : families) {
    for (std::size_t form = 0; form < std::size(family.forms); ++form) {
      const std::string name = family.formName(family.shortName, form);
      // Copies the dictionary of the font into nf, without FID, which definefont adds itself, and
      // with a copy of the Encoding array, so that the original font keeps its letters.
      line("12 dict begin /b /" + family.formName(family.name, form));
      line(" findfont def /nf b maxlength dict def b {exch dup /FID eq {pop pop}");
      line(" {dup /Encoding eq {exch dup length array copy nf 3 1 roll put}");
      line(" {exch nf 3 1 roll put} ifelse} ifelse} forall nf /FontName");
      line(" /" + name + " put v aload length 2 idiv {nf /Encoding get 3 1 roll put}");
      line(" repeat /" + name + " nf definefont pop end ");
    }
  }
}

void PostscriptText::endPage() {
  finishLines();
  line(" showpage");
  line("");
}

// Attributes

void PostscriptText::setColor(KlColor color) {
  color = color.onWhite();
  if (set_.color == color) return;
  // A stroke takes the colour that holds when it is drawn, so waiting lines are drawn in the old
  // one first.
  finishLines();
  const auto part = [](int value) { return ' ' + decimal(value / 255.0); };
  line(part(color.red()) + part(color.green()) + part(color.blue()) + "  sc");
  set_.color = color;
}

void PostscriptText::setLine(std::int32_t width, std::string_view dashes) {
  if (width != set_.lineWidth) {
    finishLines();
    line(' ' + std::to_string(width) + "  slw");
    set_.lineWidth = width;
  }
  if (dashes != set_.dashes) {
    finishLines();
    line(" [" + std::string(dashes) + "] 0   sd");
    set_.dashes = dashes;
  }
}

void PostscriptText::setFont(std::u16string_view face, std::int32_t style, std::int32_t size) {
  // No finishLines() here, as a font has no effect on waiting lines. The size counts in page
  // units.
  const std::string font = '/' + familyOf(foundation::toUtf8(face)).formName(style) + " ff\r\n " +
                           std::to_string(size) + "  scf\r\n stf";
  if (font == set_.font) return;
  line(font);
  set_.font = font;
}

void PostscriptText::startClip(double x, double y, double width, double height) {
  finishLines();
  outsideClips_.push_back(set_);
  line(" gsave");
  line(' ' + decimal(x) + ' ' + decimal(y) + ' ' + decimal(width) + ' ' + decimal(height) +
       "  rectclip");
}

void PostscriptText::endClip() {
  finishLines();
  line(" grestore");
  // grestore brings the old attributes back, so set_ has to follow, or a setter would skip a value
  // that no longer holds. Each call needs a startClip() before it: back() of an empty vector is
  // undefined.
  set_ = std::move(outsideClips_.back());
  outsideClips_.pop_back();
}

// Paths

void PostscriptText::startPath() {
  // Only the first move of a path clears the old one; later moves add parts to it, which one
  // stroke draws together.
  if (!inPath_) line(" n");
  inPath_ = true;
}

void PostscriptText::finishLines() {
  if (hasLines_) strokePath();
}

void PostscriptText::moveTo(Point point) {
  startPath();
  line(coordinates(point) + " m");
}

void PostscriptText::lineTo(Point point) {
  line(coordinates(point) + " l");
  hasLines_ = true;
}

void PostscriptText::closePath() { line(" cp"); }

void PostscriptText::strokePath() {
  line(" s");
  inPath_ = hasLines_ = false;
}

void PostscriptText::fillPath() {
  if (!inPath_) return;
  line(" cp");
  // Filled by the even-odd rule. The path is used up by it, so its segments aren't stroked later.
  line(" ef");
  inPath_ = hasLines_ = false;
}

void PostscriptText::addEllipse(double x, double y, double radiusX, double radiusY) {
  startPath();
  // Only the path is stretched, not the line that is drawn along it.
  line(" matrix currentmatrix");
  line(' ' + decimal(x) + ' ' + decimal(y) + "  translate");
  line(' ' + decimal(radiusX) + ' ' + decimal(radiusY) + "  scale");
  // Without this move, arc would first draw a line from the last point to the circle.
  line(" 1 0  m");
  line(" 0 0 1 0 360  arc");
  line(" setmatrix");
  hasLines_ = true;
}

// Texts and pictures

bool PostscriptText::hasLettersFor(std::u16string_view text) {
  return std::ranges::all_of(text, [](char16_t unit) {
    return foundation::encode(foundation::CodePage::windows1252, unit).has_value();
  });
}

void PostscriptText::moveOrigin(Point to, int angle) {
  line(" gsave");
  line(coordinates(to) + " translate");
  if (angle != 0) line(' ' + std::to_string(angle) + "  rotate");
}

void PostscriptText::showText(std::u16string_view text, Point start, int angle) {
  finishLines();
  // The turned text starts at the new origin, so start becomes 0 0 once its old value is passed
  // on.
  if (angle != 0) moveOrigin(std::exchange(start, {}), angle);
  moveTo(start);
  std::string shown;
  const auto show = [&] {
    if (shown.empty()) return;
    line(" (" + shown + ")");
    line(" show");
    shown.clear();
  };
  for (const char letter : foundation::encode(foundation::CodePage::windows1252, text)) {
    const auto byte = static_cast<unsigned char>(letter);
    const std::string encoded = encodedByte(byte);
    // A letter without a code ends the string so far and is shown by its name. Each piece moves
    // the current point on, so they join: oe as one letter between a and b gives (a) show, /oe
    // glyphshow, (b) show.
    if (encoded.empty()) {
      show();
      line(" /" + std::string(glyphName(byte)) + " glyphshow");
    }
    shown += encoded;
  }
  show();
  if (angle != 0) line(" grestore");
  inPath_ = false;
}

void PostscriptText::fillShape(const platform::Path& shape, Point start, int angle) {
  constexpr double parts = 10;  // of a unit: letters are small
  // Both tables are indexed by the number of the step, so they depend on the order in Path::Step.
  constexpr std::string_view commands[] = {" m", " l", " curveto", " cp"};
  constexpr std::size_t pointCounts[] = {1, 1, 3, 0};
  finishLines();
  moveOrigin(start, angle);
  line(" n");
  // Points are written as whole tenths, as coordinates() knows no fractions, and scaled back here:
  // 2.34 becomes 23 and is drawn at 2.3. The minus turns y upwards.
  line(' ' + decimal(1 / parts) + ' ' + decimal(-1 / parts) + "  scale");
  auto point = shape.points().begin();
  for (const platform::Path::Step step : shape.steps()) {
    std::string command;
    for (const auto end = point + pointCounts[int(step)]; point != end; ++point) {
      command += coordinates({std::int32_t(std::lround(point->x * parts)),
                              std::int32_t(std::lround(point->y * parts))});
    }
    line(command.append(commands[int(step)]));
  }
  line(" fill");
  line(" grestore");
}

void PostscriptText::showImage(const platform::Bitmap& image, Point corner, double width,
                               double height) {
  finishLines();
  const std::string columns = std::to_string(image.width());
  const std::string rows = std::to_string(image.height());
  moveOrigin(corner, 0);
  line(' ' + decimal(width) + ' ' + decimal(height) + "  scale");
  // One procedure, as the pixels start right behind it.
  line(" {/pixels currentfile /ASCIIHexDecode filter def");
  // The negative height, with an offset of all rows, makes the first row of pixels the top one.
  line(" " + columns + " " + rows + " 8 [" + columns + " 0 0 -" + rows + " 0 " + rows + "]");
  // flushfile reads on to the end mark, so that no hex digits are left for the interpreter.
  line(" pixels false 3 colorimage pixels flushfile} exec");
  constexpr char digits[] = "0123456789abcdef";
  constexpr std::int32_t bytesInLine = 39;
  std::string row;
  for (std::int32_t y = 0; y < image.height(); ++y) {
    for (std::int32_t i = 0; i < 3 * image.width(); ++i) {
      // Takes red, green and blue from bits 16, 8 and 0: the pixel 0x123456 gives the digits
      // 123456.
      const std::uint32_t byte = image.row(y)[i / 3] >> (16 - 8 * (i % 3)) & 0xFF;
      row += digits[byte >> 4];
      row += digits[byte & 15];
      if (i % bytesInLine == bytesInLine - 1) {
        line(row);
        row.clear();
      }
    }
    // The rest of the row. It is empty when the width is a multiple of 13 pixels, and the decoder
    // skips the line break.
    line(row);
    row.clear();
  }
  line(">");
  line(" grestore");
}

}  // namespace canvas
