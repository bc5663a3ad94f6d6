/*
 * Checks the line counts that fields report for their text, and where page placeholders in a text
 * are filled in.
 */
#include <gtest/gtest.h>

#include "support/pages.h"

namespace support {
namespace {

TEST(FieldTexts, ALabelTellsHowManyLinesABarGivesItsText) {
  const Gantt gantt;
  const auto label = gantt.chart.create<FormatAttr>(FormatKind::layer)
                         .set(FormatAttr::layoutDefinition, u"[[$a]]");
  const auto field = label.field(u"a").set(FieldAttr::dataField, Gantt::nameEntry);
  const auto narrow = gantt.addBar(2, 1, 7, u"Pour the concrete");
  const auto wide = gantt.addBar(3, 1, 25, u"Pour the concrete");
  // As long as the label isn't the layer's format there is no count, and -1 is read.
  EXPECT_EQ(field.get(FieldAttr::linesNeeded, wide), -1);

  gantt.layer.set(LayerAttr::labelFormat, label);
  EXPECT_EQ(field.get(FieldAttr::linesNeeded, narrow), 2);
  EXPECT_EQ(field.get(FieldAttr::linesNeeded, wide), 1);
  // The count is that of one bar, so reading it without a bar is refused.
  EXPECT_EQ(field.tryGet(FieldAttr::linesNeeded), Result::wrongObject);
}

TEST(FieldTexts, PlaceholdersAreFilledInOnPagesAlone) {
  const auto picturesOf = [](const std::u16string& text, bool expands) {
    const Gantt gantt;
    const auto title = addTitle(gantt, BorderSide::top, text);
    gantt.client.object<FormatAttr>(title.get(BoxAttr::format))
        .field()
        .set(FieldAttr::expandsPagePlaceholders, expands);
    newPageLayout(gantt.chart);
    return std::pair{previewPage(gantt.chart, 1, 1), gantt.paint()};
  };
  const auto [page, screen] = picturesOf(u"{PAGE}/{NUMPAGES}", true);
  const auto [plainPage, plainScreen] = picturesOf(u"{PAGE}/{NUMPAGES}", false);
  // On page 1 of 1 the filled-in text looks like a literal 1/1. The screen shows the same picture
  // whether the field expands placeholders or not.
  EXPECT_TRUE(page == picturesOf(u"1/1", false).first);
  EXPECT_FALSE(page == plainPage);
  EXPECT_TRUE(screen == plainScreen);
}

}  // namespace
}  // namespace support
