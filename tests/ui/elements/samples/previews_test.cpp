/*
 * Shows preview controls in a small dialog and judges them by their pixels and callbacks. A
 * preview gets what it draws from a function, so a test changes the variable behind that function
 * and takes another picture. Orange is set on the thing under test, and the number of pixel
 * columns in that colour tells whether and how wide it was drawn. Clicks are queued beforehand and
 * played when the dialog next opens, be it for a picture or by open().
 */
#include <gtest/gtest.h>

#include "app/appearance/appearance.h"
#include "app/appearance/boxes/object_container.h"
#include "app/appearance/formats/table_spans.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/scales/grids/date_line.h"
#include "platform/graphics/device_context.h"
#include "platform/ui/controls/dialog.h"
#include "support/app/chart_fixture.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"
#include "ui/elements/samples/bar_previews.h"
#include "ui/elements/samples/field_previews.h"
#include "ui/elements/samples/table_previews.h"

namespace ui {
namespace {

using app::FieldPosition;
using app::RyFormat;
using app::RyLayerBase;

// Holds just a reference, so the preview must outlive the dialog. The preview grows to fill the
// content.
struct PreviewDialog : Dialog {
  PreviewDialog(Desktop& desktop, Control& preview)
      : Dialog(desktop, u"Preview"), preview_(preview) {}
  Layout content() override { return column(place(preview_).grow()); }
  Control& preview_;
};

struct Previews : testing::Test {
  support::ChartFixture plan;
  Desktop desktop;
  support::Script user{desktop};

  Previews() { plan.load({{u"A", 1, 4}, {u"B", 4, 6}}); }

  void open(Control& preview) {
    PreviewDialog dialog(desktop, preview);
    // OK is queued last, so whatever a test has queued before is played first, and then the dialog
    // closes.
    user.click(u"OK");
    EXPECT_TRUE(dialog.run());
  }
  platform::Bitmap pictureOf(Control& preview, const std::string& name = {}) {
    platform::Bitmap picture(0, 0);
    // Queued before open() and run while the dialog is up. It writes to locals by reference, which
    // is sound because open() returns only after the script has been played.
    user.look([&] {
      TopWindow& dialog = *preview.window();
      if (!name.empty()) support::writeGalleryPicture(dialog, "preview_" + name);
      picture = support::pictureOf(dialog);
    });
    open(preview);
    return picture;
  }
  // How many columns of pixels have that colour.
  static int widthOf(Argb color, const platform::Bitmap& picture) {
    int width = 0;
    for (int x = 0; x < picture.width(); ++x) {
      for (int y = 0; y < picture.height(); ++y) {
        // The alpha bits are set before comparing, so just red, green and blue count. The match is
        // exact; blended pixels at an edge are not counted.
        if ((picture.pixel(x, y) | 0xFF000000) != color) continue;
        ++width;
        // One hit is enough for a column: a bar 100 pixels wide and 20 high gives 100, not 2000.
        break;
      }
    }
    return width;
  }
  auto inPreview(Control& preview, double x, double y) {
    // Gives a function instead of a point, since the bounds are known only once the dialog is laid
    // out. The numbers are shares of the size: 0.5 in a width of 400 is 200 from the left edge.
    return [&preview, x, y] {
      const Rect place = preview.boundsOnDesktop();
      return Point{place.x + int(place.width * x), place.y + int(place.height * y)};
    };
  }
};

// The same colour as RGB(255,128,0) in the settings below, fully opaque.
constexpr Argb kOrange = 0xFFFF8000;

TEST_F(Previews, OfLayersFollowTheWorkingCopiesAndLeaveTheChartAlone) {
  app::RyLayerHandler& layers = plan.chart().getLayerHandler();
  // Remembered to show later that drawing the preview has not replaced the graphic object of the
  // chart's layer.
  const auto* const real = layers.at(0)->getGfObject();
  RyLayerBase copy(*layers.at(0));
  // The copy stands in for the first layer, next to an untouched layer of the chart.
  RyLayerPreview::Bar bar{{&copy, layers.at(2)}};
  RyLayerPreview preview(plan.chart(), [&] { return bar; });
  EXPECT_EQ(widthOf(kOrange, pictureOf(preview, "bar")), 0);

  copy.getHighlight()->setString(app::RyHighlight::kPatternBackground, u"RGB(255,128,0)");
  const int width = widthOf(kOrange, pictureOf(preview));
  EXPECT_GT(width, 200);
  // Drawing must leave no graphic object behind in the working copy either.
  EXPECT_EQ(copy.getGfObject(), nullptr);
  EXPECT_EQ(layers.at(0)->getGfObject(), real);

  // Of two days instead of three, within the time of the longer one.
  bar.node = &plan.node(u"A");
  EXPECT_NEAR(widthOf(kOrange, pictureOf(preview, "bar_of_node")), width, 3);
  // With the end on the same date as the start, the bar shrinks to almost nothing.
  copy.setSecondDateDCEntry(copy.getFirstDateDCEntry());
  EXPECT_LT(widthOf(kOrange, pictureOf(preview)), 10);
  bar.layers.clear();
  EXPECT_EQ(widthOf(kOrange, pictureOf(preview)), 0);
  // Cleared before the node is deleted, or the bar would keep a pointer to a node that is gone.
  bar.node = nullptr;
  plan.deleteNode(u"A");
  EXPECT_EQ(plan.findNode(u"A"), nullptr) << "a sample has kept its record";
}

TEST_F(Previews, OfDateLinesSpanTheirDates) {
  app::RyDateLine line, later;
  for (app::RyDateLine* const one : {&line, &later}) {
    one->setDefaults();
    one->getHighlight()->setString(app::RyHighlight::kLineColor, u"RGB(255,128,0)");
  }
  // The other line keeps its default date. Two dates put the lines into different columns.
  later.setString(app::RyDateLine::kDate, u"01.01.2030;00:00:00;");
  later.setString(app::RyDateLine::kText, u"Later");
  RyDateLinePreview::Lines lines;
  RyDateLinePreview preview(plan.chart(), [&] { return lines; });
  EXPECT_EQ(widthOf(kOrange, pictureOf(preview)), 0);
  lines = {&line};
  const int one = widthOf(kOrange, pictureOf(preview));
  EXPECT_GT(one, 0);
  lines = {&line, &later};
  // Both lines have the same look, so the columns add up to exactly twice one line. If they lay on
  // top of each other, the width would stay the same.
  EXPECT_EQ(widthOf(kOrange, pictureOf(preview, "date_lines")), 2 * one);
}

TEST_F(Previews, OfFormatsTakeClicksForTheirFields) {
  RyFormat format;
  format.setString(RyFormat::kLayoutString, u"[[$00//$01]]");
  format.setString(RyFormat::kFields, u"1,0");
  format.setString(RyFormat::kMinFieldWidth, u"3000,3000");
  const RyLayerBase& layer = *plan.chart().getLayerHandler().at(0);
  // Runs once for a format by itself and once for the label of a layer. The cast gives both
  // entries of the list the same type, which the loop needs.
  for (const RyLayerBase* const labelled : {static_cast<const RyLayerBase*>(nullptr), &layer}) {
    RyFormatPreview preview(
        plan.chart(), [&] { return RyFormatPreview::Use{.format = &format, .layer = labelled}; });
    int current = 0;
    std::vector<FieldPosition> insertions;
    // The selection lives in the test: the preview asks for it here and reports a click through
    // onSelect.
    preview.selected = [&] { return current; };
    preview.onSelect = [&](int field) { current = field; };
    // Insertion is refused on the right, so the right click near that edge further down must not
    // add anything.
    preview.offersInsertion = [](FieldPosition side) { return side != FieldPosition::right; };
    preview.onInsert = [&](FieldPosition side) { insertions.push_back(side); };

    user.clickAt(inPreview(preview, 0.7, 0.5)).look([&] { EXPECT_EQ(current, 1); });
    // So far to the left there is no field, and the selection stays at 1.
    user.clickAt(inPreview(preview, 0.01, 0.5)).look([&] { EXPECT_EQ(current, 1); });
    pictureOf(preview, labelled ? "label" : "format");
    const auto rightClickAt = [&](double x) {
      // The variable x is captured by value, because the step is played after this lambda has
      // returned.
      user.step([=, this, &preview] {
        return support::Script::Inputs{
            {.kind = Input::Kind::rightClick, .at = inPreview(preview, x, 0.5)()}};
      });
    };
    // The fields begin further inside when a layer is given, so the clicks beside them move from
    // 0.06 to 0.13, and on the right from 0.94 to 0.87.
    rightClickAt(labelled ? 0.13 : 0.06);
    rightClickAt(0.3);
    rightClickAt(labelled ? 0.87 : 0.94);
    open(preview);
    // Three right clicks give one insertion: the left edge offers it, the middle is no edge, and
    // the right edge is refused.
    EXPECT_EQ(insertions, std::vector{FieldPosition::left});
    EXPECT_EQ(current, 1);
  }
}

TEST_F(Previews, OfTablesShowTheSelectedRow) {
  app::RyTable table(*plan.chart().getTableHandler().at(0));
  const auto samples = table.getAppearanceSamples();
  // The rows are plain pointers into the samples, which must stay alive as long as the preview is
  // used.
  RyTableAppearancePreview::Rows rows{samples[0].get()};
  // One sample of the first kind and eleven times the second make twelve rows, numbered 0 to 11.
  for (int row = 1; row < 12; ++row) rows.push_back(samples[1].get());
  int current = 0;
  RyTableAppearancePreview preview(plan.chart(), [&] { return rows; });
  preview.selected = [&] { return current; };
  preview.onSelect = [&](int row) { current = row; };
  user.clickAt(inPreview(preview, 0.5, 0.3)).look([&] { EXPECT_EQ(current, 1); });
  pictureOf(preview, "table");
  current = 11;
  // Row 11 is the last one. So many columns in the accent colour mean that its marking is in view
  // even in a long table.
  EXPECT_GT(widthOf(Theme::kAccent, pictureOf(preview, "long_table")), 300);
  RyTablePreview whole(plan.chart(), [&] { return &table; });
  pictureOf(whole, "whole_table");
}

TEST_F(Previews, OfBoxesShowTheirTexts) {
  app::RyObjectContainer box;
  box.setDefaults();
  box.texts().setText(u"00", u"A note");
  RyObjectContainerPreview preview(plan.chart(), [&] { return &box; });
  const platform::Bitmap before = pictureOf(preview, "box");
  box.getHighlight()->setString(app::RyHighlight::kLineColor, u"RGB(255,128,0)");
  EXPECT_GT(widthOf(kOrange, pictureOf(preview)), 200);
  // As with the layers, a preview must not attach a graphic object to the box it draws.
  EXPECT_EQ(box.getGfObjectContainer(), nullptr);
}

}  // namespace
}  // namespace ui
