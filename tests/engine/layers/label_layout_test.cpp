/*
 * Checks how a label's fields are placed in and around a bar, and how fonts and widths adapt to
 * it. A label is built from a definition string, its texts are given a fixed size, and layout()
 * then places the fields for one bar size and returns how far they stick out on each side.
 * Rectangles are relative to the bar's upper left corner.
 */
#include <gtest/gtest.h>

#include <map>

#include "canvas/font.h"
#include "engine/formats/fields/text_field.h"
#include "engine/layers/layer_format.h"
#include "foundation/core/error.h"
#include "support/client.h"

namespace engine {
namespace {

constexpr SizeWd kBar{1000, 300};

// Texts of 400 × 500, unless a case says otherwise.
struct LabelLayout : testing::Test {
  const support::Client client;

  // Makes the sizes independent of the font: the text is first measured without margins, and the
  // bottom margin then fills it up to 500. The margins must therefore be cleared before
  // calcMinimalExt().
  Ref<YcLayerFormat> labelOf(std::u16string_view definition) {
    const auto label = make<YcLayerFormat>(&client.system());
    EXPECT_EQ(label->setLayoutDef(definition), Result::ok);
    for (YcFmtLeaf* leaf : label->getFieldList()) {
      auto* const text = dynamic_cast<YcTextField*>(leaf);
      if (!text) continue;
      text->fieldWidth = 400;
      text->margins = {};
      text->calcMinimalExt();
      text->margins.bottom = 500 - text->size.height;
    }
    return label;
  }
};

TEST_F(LabelLayout, PutsFieldsOnAndAroundTheBar) {
  using enum LabelExtent;
  // Fields in double brackets lie on the bar, those in single brackets above or below it, and the
  // others to its left or right; / sets fields side by side and - one above the other. With ofBar
  // they share the bar's size, so three fields above 1000 get 334 each, rounded up. With ofText
  // they keep their own: a text of 500 beside a bar of 300 reaches from -100 to 400.
  const struct {
    const char16_t* definition;
    LabelExtent height, width;
    std::map<std::u16string, RectWd> fields;
    Sides<int32_t> overhang;
  } cases[] = {
      {u"[[$a]]", ofBar, ofBar, {{u"a", {0, 0, 1000, 300}}}, {}},
      {u"[[$a-($b/$c)]]",
       ofBar,
       ofBar,
       {{u"b", {0, 150, 500, 300}}, {u"c", {500, 150, 1000, 300}}},
       {}},
      {u"$a/$b[[$c]]$d",
       ofBar,
       ofBar,
       {{u"a", {-800, 0, -400, 300}}, {u"d", {1000, 0, 1400, 300}}},
       {800, 0, 400, 0}},
      {u"[[$a]]$b", ofText, ofBar, {{u"b", {1000, -100, 1400, 400}}}, {0, 100, 400, 100}},
      {u"$a-$b[[$c]]", ofBar, ofBar, {{u"b", {-400, 150, 0, 300}}}, {400, 0, 0, 0}},
      {u"[[$a]]$b-$c", ofText, ofBar, {{u"b", {1000, -350, 1400, 150}}}, {0, 350, 400, 350}},
      {u"[$a-$b[$c]$d]",
       ofBar,
       ofBar,
       {{u"a", {0, -1000, 1000, -500}}, {u"d", {0, 300, 1000, 800}}},
       {0, 1000, 0, 500}},
      {u"[$a/$b/$c[$d]]", ofBar, ofBar, {{u"b", {334, -500, 668, 0}}}, {0, 500, 0, 0}},
      {u"[$a/$b/$c[$d]]$e",
       ofBar,
       ofText,
       {{u"c", {800, -500, 1200, 0}}, {u"e", {1200, 0, 1600, 300}}},
       {0, 500, 600, 0}},
      {u"", ofBar, ofBar, {}, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(KlString(c.definition).toUtf8());
    const auto label =
        *c.definition ? labelOf(c.definition) : make<YcLayerFormat>(&client.system());
    label->heightMode = c.height;
    label->widthMode = c.width;
    label->layout({77, 33}, nullptr, nullptr);  // another bar leaves no trace
    EXPECT_EQ(label->layout(kBar, nullptr, nullptr), c.overhang);
    for (const auto& [name, rect] : c.fields) EXPECT_EQ(label->getField(name)->getRect(), rect);
  }
}

TEST_F(LabelLayout, LowersFontsToTheBarAndRaisesThemAgain) {
  const auto label = labelOf(u"[[$a]]");
  auto& text = dynamic_cast<YcTextField&>(*label->getField(u"a"));
  text.setFontSize(20);
  text.margins = {0, 20, 0, 20};
  // Read before the first layout, since layout() changes the font of the field itself.
  const int32_t own = text.getFont().getHeightWd();
  label->layout(kBar, nullptr, nullptr);
  // The margins take 20 above and below, which leaves 260 of 300 for one line, or 130 for each of
  // two. The last layout shows that the font returns to its own height, but does not grow beyond
  // it.
  EXPECT_EQ(text.getFont().getHeightWd(), 260);
  text.setLineCount(2);
  label->layout(kBar, nullptr, nullptr);
  EXPECT_EQ(text.getFont().getHeightWd(), 130);
  label->layout({1000, 9000}, nullptr, nullptr);
  EXPECT_EQ(text.getFont().getHeightWd(), own);
}

TEST_F(LabelLayout, ATextOfHighPriorityKeepsTheWidthThatItNeeds) {
  const auto label = labelOf(u"[[$a/$b]]");
  auto& first = dynamic_cast<YcTextField&>(*label->getField(u"a"));
  first.constantText = u"A text of some length";
  first.priority = 1;
  const int32_t needed = first.calcNaturalWidth(nullptr, nullptr, nullptr);
  // The bar offers 100 more than the first text needs, and the second, of lower priority, gets
  // just this rest although it is set to 400.
  label->layout({needed + 100, 500}, nullptr, nullptr);
  EXPECT_EQ(first.size.width, needed);
  EXPECT_EQ(label->getField(u"b")->size.width, 100);
}

TEST_F(LabelLayout, RefusesGaugesAndCopiesOfAnotherKind) {
  EXPECT_THROW(labelOf(u"[[$a/>b]]")->layout(kBar, nullptr, nullptr), KlError);
  EXPECT_THROW(labelOf(u"[[$a]]")->copyTo(*make<YcNodeFormat>(&client.system())), KlError);
}

}  // namespace
}  // namespace engine
