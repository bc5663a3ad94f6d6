/*
 * Turns colour texts into packed values and back, and walks lists whose colours contain commas
 * themselves. getGFCOLOR starts from the bytes of the default and lets readComponents overwrite
 * them one after the other, so a text that breaks off leaves the remaining ones as they were. For
 * lists, getNextColorSubString puts together the pieces that were cut inside a colour, and
 * quoteColorList repeats this to the end. The position passed by the caller is the only state
 * between calls.
 */
#include "app/base/texts/color_text.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <span>

#include "app/base/texts/comma_list.h"

namespace app::KlBATool {
namespace {

// A colour without alpha; the lookup makes it opaque.
struct NamedColor {
  TextView name;
  std::uint32_t rgb;
};

// The pale colours are as dark as the dark ones: stored charts rely on it.
constexpr NamedColor kNamedColors[] = {
    {u"YC_WHITE", 0xFFFFFF},     {u"YC_BLUE", 0x0000FF},       {u"YC_RED", 0xFF0000},
    {u"YC_PINK", 0xFF00FF},      {u"YC_GREEN", 0x00FF00},      {u"YC_CYAN", 0x00FFFF},
    {u"YC_YELLOW", 0xFFFF00},    {u"YC_BLACK", 0x000000},      {u"YC_DARK_GRAY", 0x808080},
    {u"YC_DARK_GREY", 0x808080}, {u"YC_DARK_BLUE", 0x000080},  {u"YC_DARK_RED", 0x800000},
    {u"YC_DARK_PINK", 0x800080}, {u"YC_DARK_GREEN", 0x008000}, {u"YC_DARK_CYAN", 0x008080},
    {u"YC_BROWN", 0x808000},     {u"YC_GRAY", 0xC0C0C0},       {u"YC_GREY", 0xC0C0C0},
    {u"YC_PALE_BLUE", 0x000080}, {u"YC_PALE_RED", 0x800000},   {u"YC_PALE_PINK", 0x800080},
    {u"YC_PALE_GREY", 0xC0C0C0}, {u"YC_PALE_GRAY", 0xC0C0C0},
};

// Reads numbers with commas between them, up to the first fault.
void readComponents(TextView text, std::span<std::uint8_t> components) {
  for (std::size_t i = 0; i < components.size(); ++i) {
    if (i > 0) {
      // A blank may stand before a number but not before a comma: "1 ,2" sets only the first
      // component.
      if (!text.starts_with(u',')) return;
      text.remove_prefix(1);
    }
    text = trimLeft(text);
    const bool negative = text.starts_with(u'-');
    if (negative || text.starts_with(u'+')) text.remove_prefix(1);
    if (text.empty() || !isDigit(text.front())) return;
    unsigned value = 0;
    for (; !text.empty() && isDigit(text.front()); text.remove_prefix(1)) {
      value = value * 10 + (text.front() - u'0');
    }
    // Unsigned numbers wrap at a multiple of 256, so even very long ones keep the right lowest
    // byte: 300 becomes 44, and -1 becomes 255.
    components[i] = static_cast<std::uint8_t>(negative ? -value : value);
  }
}

// The text behind "RGB" or "ARGB" and its parenthesis; empty without one.
TextView insideParenthesis(TextView text) {
  text = trimLeft(text);
  return text.starts_with(u'(') ? text.substr(1) : TextView();
}

bool isOpenColor(TextView item, TextView kind) {
  // Tells a colour that was cut at its first comma, such as "RGB(1", from a whole one that came
  // out of quotes.
  return item.starts_with(kind) && item.find(u'(') != TextView::npos &&
         item.find(u')') == TextView::npos;
}

}  // namespace

std::uint32_t getGFCOLOR(TextView text, std::uint32_t defaultColor) {
  text = trim(text);
  // The last character goes without a look at what it is. The maximum keeps the length from
  // wrapping for a lone quote, which ends up empty and gives the default.
  if (text.starts_with(u'"')) text = text.substr(1, std::max<std::size_t>(text.size(), 2) - 2);
  if (text.empty()) return defaultColor;

  std::array<std::uint8_t, 4> argb;
  for (std::size_t i = 0; i < argb.size(); ++i) {
    argb[i] = static_cast<std::uint8_t>(defaultColor >> (24 - 8 * i));
  }
  const std::span rgb = std::span(argb).subspan(1);
  if (text.starts_with(u"ARGB")) {
    readComponents(insideParenthesis(text.substr(4)), argb);
  } else if (text.starts_with(u"RGB")) {
    // Alpha doesn't come from the default here, but missing components do: "RGB(10" with the
    // default 0x80000005 gives 0xFF0A0005.
    argb[0] = 255;
    readComponents(insideParenthesis(text.substr(3)), rgb);
  } else if (isDigit(text.front())) {
    argb[0] = 255;
    readComponents(text, rgb);
  } else {
    const auto* named =
        std::find_if(std::begin(kNamedColors), std::end(kNamedColors),
                     [text](const NamedColor& color) { return color.name == text; });
    return named == std::end(kNamedColors) ? defaultColor : 0xFF000000 | named->rgb;
  }
  return std::uint32_t{argb[0]} << 24 | argb[1] << 16 | argb[2] << 8 | argb[3];
}

bool isColorString(TextView text) {
  const Text packed = replaceAll(text, u" ", {});
  // Without a closing parenthesis rfind gives npos, which wraps to 0 with the addition; the empty
  // rest then has neither shape. The values themselves aren't checked, so "RGB(a,b,c)" passes.
  const TextView values = TextView(packed).substr(0, packed.rfind(u')') + 1);
  const auto hasShape = [values](TextView start, int commas) {
    return equalIgnoringCase(values.substr(0, start.size()), start) &&
           std::ranges::count(values, u',') >= commas;
  };
  return hasShape(u"RGB(", 2) || hasShape(u"ARGB(", 3);
}

Text getColorString(std::uint32_t color) {
  const auto component = [color](int shift) { return toText(std::int64_t{color >> shift & 0xFF}); };
  const Text rgb = component(16) + u',' + component(8) + u',' + component(0) + u')';
  return color >> 24 == 255 ? u"RGB(" + rgb : u"ARGB(" + component(24) + u',' + rgb;
}

Text getNextColorSubString(TextView list, int& position, char16_t separator) {
  // The separator cuts "1,2,3,YC_RED" after the 1; two more pieces complete the triple. They are
  // joined with commas whatever the separator is.
  Text item(trimLeft(getNextSubString(list, position, separator)));
  if (item.empty()) return item;
  const bool triple = isDigit(item.front());
  const int missing = triple || isOpenColor(item, u"RGB") ? 2 : isOpenColor(item, u"ARGB") ? 3 : 0;
  for (int i = 0; i < missing; ++i) {
    item += u',' + getNextSubString(list, position, separator);
  }
  return triple ? u"RGB(" + item + u')' : item;
}

Text quoteColorList(TextView list) {
  Text result;
  for (int position = 0;;) {
    const bool first = position == 0;
    const Text color = getNextColorSubString(list, position);
    // A list that ends within a colour gives a negative position together with a last item: "1,2"
    // comes out as "RGB(1,2,)". So both must hold before the loop may stop.
    if (position < 0 && color.empty()) return result;
    if (!first) result += u',';
    const bool named = !color.starts_with(u"RGB") && !color.starts_with(u"ARGB");
    // Names and empty items have no comma inside and need no quotes.
    result += named ? color : u'"' + color + u'"';
  }
}

}  // namespace app::KlBATool
