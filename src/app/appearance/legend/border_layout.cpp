#include "app/appearance/legend/border_layout.h"

#include "app/settings/tools.h"

namespace app {
namespace {

// L, C and R stand for the boxes, 1 and 2 for fillers, and "|" for a separator that may show.
struct RowPattern {
  TextView plain;
  TextView withFillers;
};

// By the boxes that show something: left counts 4, centred 2, right 1.
constexpr RowPattern kRowPatterns[] = {
    {u"", u""},     {u"R", u"1/R"},     {u"C", u"1/C/2"},   {u"C|R", u"1|C|R"},
    {u"L", u"L/1"}, {u"L|R", u"L|1|R"}, {u"L|C", u"L|C|2"}, {u"L|C|R", u"L|1/C/2|R"},
};

Text borderRowLayout(const BorderRow& row, int fillersBefore, BorderStyle style) {
  const RowPattern& pattern =
      kRowPatterns[4 * !row[0].empty() + 2 * !row[1].empty() + !row[2].empty()];
  Text layout;
  for (const char16_t part : style.withFillers ? pattern.withFillers : pattern.plain) {
    if (const std::size_t box = TextView(u"LCR").find(part); box != TextView::npos) {
      layout += row[box];
    } else if (isDigit(part)) {
      layout += u"%V" + toText(fillersBefore + part - u'0');
    } else {
      layout += part == u'|' && style.verticalSeparators ? u"//" : u"/";
    }
  }
  return layout;
}

}  // namespace

Text makeBorderLayout(std::span<const BorderRow> rows, BorderStyle style) {
  Text layout;
  int fillers = 0;
  for (const BorderRow& row : rows) {
    const Text one = borderRowLayout(row, fillers, style);
    fillers += static_cast<int>(row.size());
    if (!one.empty()) layout += (layout.empty() ? u"(" : u"--(") + one + u')';
  }
  return layout.empty() ? layout : u"[[" + RyTool::simplifyLayoutText(layout) + u"]]";
}

}  // namespace app
