/*
 * Converts fill patterns and fonts between slots and public values, and brings a changed look to
 * the chart. A setter compares the prepared value with the one it reads, so both must come out in
 * the same form here. Shown then runs the write and hands the changed place to its show function,
 * which updates one highlight or has the handler apply its whole list.
 */
#include "control/base/look_properties.h"

#include <algorithm>

#include "app/settings/client.h"
#include "app/settings/global_data.h"

namespace gantt::detail {
namespace {

constexpr int kWithoutPattern = static_cast<int>(YcFillPattern::ycNoPattern);
constexpr int kRegularBody = static_cast<int>(YcFontBody::ycRegular);

// A font's body is the regular one plus these.
constexpr struct {
  bool TextFont::*style;
  int bit;
} kFontStyles[] = {{&TextFont::Bold, 1},
                   {&TextFont::Italic, 2},
                   {&TextFont::Underline, 4},
                   {&TextFont::Strikeout, 8}};

constexpr Symbol patternSymbol(Place at) { return {at, Symbol::asEmpty}; }

// Prepare and read both pass through here, so setting no pattern over a stored one from below the
// vertical pattern compares equal and writes nothing.
int withoutSolidPattern(int pattern) {
  return pattern < static_cast<int>(YcFillPattern::ycVerticalPattern) ? kWithoutPattern : pattern;
}

}  // namespace

void Shown::operator()(ElementBinding& element, const std::function<void()>& write) const {
  change(write, [&] {
    if (show) show(element, changed);
  });
}

// Relies on the order of the slot numbers: a slot added between these bounds would count as a
// mapping too.
bool isMappingOfHighlight(Slot slot) {
  return slot >= RyHighlight::kPatternBackgroundField && slot <= RyHighlight::kLineColorFieldMap;
}

void showWholeList(ElementBinding& element, Place) {
  if (RyHandler* const handler = element.handler()) handler->applyToChart(element.chart());
}

// The changed place must lie in a highlight, as the cast is unchecked.
void showHighlightChange(ElementBinding& element, Place changed) {
  auto& look = static_cast<RyHighlight&>(changed.in(element));
  if (isMappingOfHighlight(changed.slot)) return showWholeList(element, changed);
  modifyGfHighlight(element.control().holder().getGfClient(), look.engine(), look, changed.slot);
}

int PatternValue::prepare(Bound& element, int pattern) const {
  return withoutSolidPattern(patternSymbol(at).prepare(element, pattern));
}
int PatternValue::read(Bound& element) const {
  return withoutSolidPattern(patternSymbol(at).read(element));
}
void PatternValue::write(Bound& element, int pattern) const {
  patternSymbol(at).write(element, pattern);
}

int getStyleBits(const TextFont& font) {
  int bits = 0;
  for (const auto& [style, bit] : kFontStyles) bits |= font.*style ? bit : 0;
  return bits;
}

// Overwrites all four flags: 3 is 1 + 2, so bold and italic are set and the others cleared.
TextFont withStyleBits(TextFont font, int bits) {
  for (const auto& [style, bit] : kFontStyles) font.*style = bits & bit;
  return font;
}

TextFont FontValue::prepare(Bound& element, TextFont font) const {
  checkRange(font.Size, 1, INT16_MAX);
  font.Name = font.Name.empty() ? TextFont().Name : String{name}.prepare(element, font.Name);
  return font;
}

TextFont FontValue::read(Bound& element) const {
  TextFont font;
  if (const Text stored = name.read(element); !stored.empty()) font.Name = toUtf8(stored);
  if (const int points = Number{size}.read(element); points > 0) font.Size = points;
  // A stored body below the regular one gives 0, hence no style.
  return withStyleBits(font, std::max(Symbol{body}.read(element) - kRegularBody, 0));
}

void FontValue::write(Bound& element, const TextFont& font) const {
  String{name}.write(element, font.Name);
  Symbol{body}.write(element, kRegularBody + getStyleBits(font));
  Number{size}.write(element, font.Size);
}

}  // namespace gantt::detail
