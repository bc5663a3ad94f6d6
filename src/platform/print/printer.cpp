/*
 * Reads the printers of a configuration and works out what a job on one of them gets: its
 * settings, its sheet and the figures that drawing code asks for. Printers::read() starts a
 * Printer at each section and lets set() apply the lines below to it. A PrinterContext keeps a
 * copy of its printer and the settings that resolve() has merged from wishes and defaults; sheet()
 * and capability() rely on these being complete. Lengths stay in 1/100 mm until they are handed
 * out as dots or millimetres.
 */
#include "platform/print/printer.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <stdexcept>
#include <system_error>

#include "platform/utf8.h"

namespace platform {
namespace {

// The names are both what a configuration may say and what mediaOf() gives to the spooler. Number
// 256 must stay out of the table, as Paper::ownSheet uses it for a sheet that differs by printer.
constexpr Paper papers[] = {
    {1, "Letter", {21590, 27940}}, {3, "Tabloid", {27940, 43180}},
    {5, "Legal", {21590, 35560}},  {7, "Executive", {18415, 26670}},
    {8, "A3", {29700, 42000}},     {9, "A4", {21000, 29700}},
    {11, "A5", {14800, 21000}},    {66, "A2", {42000, 59400}},
    {70, "A6", {10500, 14800}},    {24, "AnsiC", {43180, 55880}},
    {25, "AnsiD", {55880, 86360}}, {26, "AnsiE", {86360, 111760}},
    {257, "A1", {59400, 84100}},   {258, "A0", {84100, 118900}},
};

// The "\r" is trimmed too, since getline() leaves it at the end of lines that close with "\r\n".
std::string_view trimmed(std::string_view text) {
  const std::size_t start = text.find_first_not_of(" \t\r");
  if (start == text.npos) return {};
  return text.substr(start, text.find_last_not_of(" \t\r") + 1 - start);
}

// -1 when the text is no number.
double toNumber(std::string_view text) {
  double number = 0;
  const char* const end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  // The whole text has to be used up, so "4.2mm" gives -1, as does an empty text. The comparisons
  // also turn away "nan" and "inf", and the upper bound keeps a hundredfold of the number within
  // an int.
  return error == std::errc() && stop == end && number >= 0 && number < 1e5 ? number : -1;
}

// "914 x 1500" in 1/100 mm; empty when the text names no sheet.
Size toSheet(std::string_view text) {
  // Without an "x" the second side is an empty text, which becomes -100 and so no sheet. The min()
  // calls keep substr() from starting beyond the end, where it would throw. "914 x 1500" gives
  // {91400, 150000}.
  const std::size_t times = std::min(text.find('x'), text.size());
  const auto side = [](std::string_view number) {
    return static_cast<int>(std::lround(toNumber(trimmed(number)) * 100));
  };
  const Size size{side(text.substr(0, times)), side(text.substr(std::min(times + 1, text.size())))};
  return size.width > 0 && size.height > 0 ? size : Size();
}

// False when printers have no such setting, or not this value.
bool set(Printer& printer, std::string_view name, std::string_view value) {
  // The value is read in each possible way beforehand; a reading that fails gives null, -1 or an
  // empty Size, which the conditions below turn away.
  const Paper* const paper = Paper::find(value);
  const double number = toNumber(value);
  const bool yes = value == "yes";
  const bool yesOrNo = yes || value == "no";
  if (name == "paper" && paper != nullptr) {
    printer.defaults.paper = paper->number;
  } else if (const Size sheet = toSheet(value); name == "paper" && sheet != Size()) {
    // The size is kept apart from the default paper: a later "paper = A3" in the section changes
    // the default, but the printer still offers its own sheet under Paper::ownSheet.
    printer.ownSheet = sheet;
    printer.defaults.paper = Paper::ownSheet;
  } else if (name == "orientation" && (value == "portrait" || value == "landscape")) {
    printer.defaults.orientation =
        value == "portrait" ? DeviceSettings::portrait : DeviceSettings::landscape;
  } else if (name == "color" && yesOrNo) {
    printer.canColor = yes;
  } else if (name == "blending" && yesOrNo) {
    printer.canBlend = yes;
  } else if (name == "dpi" && number >= 1) {
    // At least 1, so a text that is no number (-1) and zero are both refused.
    printer.dpi = number;
  } else if (name == "margin" && number >= 0) {
    printer.unprintableMargin = static_cast<int>(std::lround(number * 100));
  } else {
    return false;
  }
  return true;
}

}  // namespace

std::span<const Paper> Paper::all() { return papers; }

// The result points into the static table, so it stays valid for as long as the program runs.
const Paper* Paper::find(std::uint16_t number) {
  const auto found = std::ranges::find(papers, number, &Paper::number);
  return found == std::end(papers) ? nullptr : found;
}

const Paper* Paper::find(std::string_view name) {
  const auto found = std::ranges::find(papers, name, &Paper::name);
  return found == std::end(papers) ? nullptr : found;
}

DeviceSettings Printer::resolve(const DeviceSettings& wishes) const {
  DeviceSettings settings = defaults;
  if (wishes.orientation == DeviceSettings::portrait ||
      wishes.orientation == DeviceSettings::landscape) {
    settings.orientation = wishes.orientation;
  }
  // A wish for a paper that this printer lacks is dropped, and the default stays. This keeps
  // settings.paper a number that sheetOf() knows, as long as the default is one.
  if (wishes.paper && sheetOf(*wishes.paper)) settings.paper = wishes.paper;
  if (wishes.colorMode) settings.colorMode = wishes.colorMode;
  // Comes after the wish, so that it overrules a wish for colour as well as a default of colour.
  if (!canColor) settings.colorMode = DeviceSettings::monochrome;
  // A printer that saves files keeps the number of copies from its defaults, whatever is wished.
  if (!savesFiles) settings.copies = wishes.copies;
  return settings;
}

std::optional<Size> Printer::sheetOf(std::uint16_t paper) const {
  // Where the printer has no sheet of its own, number 256 goes on to the table, is not found
  // there, and gives nothing.
  if (paper == Paper::ownSheet && hasOwnSheet()) return ownSheet;
  const Paper* const known = Paper::find(paper);
  return known != nullptr ? std::optional(known->size) : std::nullopt;
}

std::string Printer::mediaOf(std::uint16_t paper) const {
  // Any number outside the table is taken for the own sheet, so callers must pass one that
  // sheetOf() accepts. Sides are rounded to whole millimetres: 91400 becomes (91400 + 50) / 100 =
  // 914.
  if (const Paper* const known = Paper::find(paper)) return std::string(known->name);
  const auto millimetres = [](int length) { return std::to_string((length + 50) / 100); };
  return "Custom." + millimetres(ownSheet.width) + 'x' + millimetres(ownSheet.height) + "mm";
}

Printers Printers::read(const std::filesystem::path& configuration) {
  if (!std::filesystem::exists(configuration)) {
    return Printers({{.name = u"PDF", .savesFiles = true}});
  }
  std::ifstream file(configuration);
  // A file that exists but can't be opened is an error, and does not fall back to the "PDF"
  // printer.
  if (!file) throw std::system_error(errno, std::generic_category(), configuration.string());
  std::vector<Printer> printers;
  int number = 0;
  for (std::string text; std::getline(file, text);) {
    // Blank lines and comments count too, so that the number in the error message is that of the
    // line in the file.
    ++number;
    const std::string_view line = trimmed(text);
    const std::size_t equals = line.find('=');
    if (line.empty() || line.starts_with('#')) continue;
    // Tested before the "=", so a printer's name may contain one. "[]" is too short for a section,
    // and ends in the error below.
    if (line.size() > 2 && line.starts_with('[') && line.ends_with(']')) {
      printers.push_back({.name = fromUtf8(line.substr(1, line.size() - 2))});
    } else if (printers.empty() || equals == line.npos ||
               !set(printers.back(), trimmed(line.substr(0, equals)),
                    trimmed(line.substr(equals + 1)))) {
      throw std::runtime_error(configuration.string() + ", line " + std::to_string(number) +
                               " is no printer setting: " + text);
    }
  }
  return Printers(std::move(printers));
}

Printers Printers::ofMachine() {
  const char* const file = std::getenv("GANTT_PRINTERS");
  return read(file != nullptr ? file : "/etc/gantt-printers");
}

// When two sections have the same name, the first is found.
const Printer* Printers::find(std::u16string_view name) const {
  const auto found = std::ranges::find(printers_, name, &Printer::name);
  return found == printers_.end() ? nullptr : &*found;
}

const Printer* Printers::defaultPrinter() const {
  // A file with nothing but comments gives no printers, hence the null.
  return printers_.empty() ? nullptr : &printers_.front();
}

PrinterContext::PrinterContext(const Printer& printer, const DeviceSettings& settings)
    : printer_(printer), settings_(printer.resolve(settings)) {}

Size PrinterContext::sheet() const {
  // Neither optional is checked: the paper has to be set and known to the printer, which resolve()
  // ensures if the printer's defaults do.
  const Size upright = *printer_.sheetOf(*settings_.paper);
  if (settings_.orientation == DeviceSettings::portrait) return upright;
  return {upright.height, upright.width};
}

int PrinterContext::capability(Capability what) const {
  const Size page = sheet();
  const int margin = printer_.unprintableMargin;
  const bool color = settings_.colorMode == DeviceSettings::color;
  const auto dots = [this](int length) {
    // An inch is 2540 hundredths of a millimetre: at 600 dpi the 21000 of an A4 sheet give 4960.6,
    // rounded to 4961 dots.
    return static_cast<int>(std::lround(length * printer_.dpi / 2540));
  };
  const auto millimetres = [](int length) { return (length + 50) / 100; };
  switch (what) {
    case Capability::widthMillimetres:
      return millimetres(page.width - 2 * margin);
    case Capability::heightMillimetres:
      return millimetres(page.height - 2 * margin);
    case Capability::widthPixels:
      // Page and margin are rounded separately, so that the printable width and the offsets on
      // both sides add up to pageWidth exactly. For A4 at 600 dpi with a margin of 4.2 mm this is
      // 4961 - 2 * 99 = 4763, where rounding the difference in one go would give 4762.
      return dots(page.width) - 2 * dots(margin);
    case Capability::heightPixels:
      return dots(page.height) - 2 * dots(margin);
    case Capability::bitsPerPixel:
      return color ? 24 : 1;
    case Capability::planes:
      return 1;
    case Capability::colors:
      return color ? -1 : 2;
    case Capability::dpiX:
    case Capability::dpiY:
      return static_cast<int>(std::lround(printer_.dpi));
    case Capability::pageWidth:
      return dots(page.width);
    case Capability::pageHeight:
      return dots(page.height);
    case Capability::pageOffsetX:
    case Capability::pageOffsetY:
      return dots(margin);
    case Capability::blending:
      return printer_.canBlend ? blendsPixelAlpha | blendsGradients : 0;
  }
  return 0;
}

}  // namespace platform
