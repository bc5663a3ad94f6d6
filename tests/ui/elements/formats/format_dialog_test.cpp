/*
 * Checks the dialog that edits a format and the grid columns behind it. In most tests the script
 * is queued first; edit() then runs the dialog on the format, and the stored slots are compared.
 * The last two tests work without the dialog: they bind the columns from formatColumns() to a
 * FormatField and read and set the cells directly. In cell(column, row) the row stands for a field
 * of the format, so the column numbers used here depend on the order of the columns.
 */
#include "ui/elements/formats/format_dialog.h"

#include <gtest/gtest.h>

#include "app/appearance/appearance.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "support/app/chart_fixture.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"
#include "support/ui/cells.h"
#include "support/ui/grids.h"
#include "ui/elements/base/edit_context.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyFormat;
using support::middleOf;

struct Formats : testing::Test {
  support::ChartFixture plan;
  Desktop desktop;
  DialogContext dialog{desktop, plan.holder};
  EditContext context{dialog, plan.chart()};
  support::Script user{desktop};

  // The format is changed in place. The result is true when the dialog was confirmed and something
  // has changed, so OK alone gives false.
  bool edit(RyFormat& format, const FormatUse& use) {
    return RyFormatModify(context, format, use).edit();
  }
  RyFormat rowFormat(int row) {
    // The table is a temporary copy, so the format is returned by value to outlive it.
    return app::RyTable(*plan.chart().getTableHandler().at(0))
        .getAppearanceSamples()[row]
        ->getRyFormat();
  }
};

TEST_F(Formats, ABoxGetsItsFieldsWithTheMouse) {
  RyFormat format;
  format.setString(RyFormat::kLayoutString, u"[$00]");
  // Inserting below makes a second field; the click then selects the first one again, so that the
  // next field goes to its left and not beside the new one.
  user.click(u"Insert field below the selected field").cell(1, 0);
  user.click(u"Insert field left of the selected field").click(u"Separate fields by lines");
  user.click(u"OK");
  EXPECT_TRUE(edit(format, {ElementType::boxFormat}));
  EXPECT_EQ(format.getLayoutString(), u"[[($00//$01)--$02]]");

  user.click(u"OK");
  EXPECT_FALSE(edit(format, {ElementType::boxFormat})) << "nothing has changed";
}

TEST_F(Formats, TheDeleteKeyAsksFirst) {
  RyFormat format;
  format.setString(RyFormat::kLayoutString, u"[($00/$01)]");
  // The expected message answers the question raised by Delete. After "No" nothing has changed, so
  // even OK yields false.
  user.cell(1, 0).key(Key::remove).expectMessage(u"Are you sure", u"No").click(u"OK");
  EXPECT_FALSE(edit(format, {ElementType::boxFormat}));

  user.cell(1, 0).key(Key::remove).expectMessage(u"Are you sure", u"Yes");
  user.key(Key::remove).click(u"OK");  // the last field stays, without a question
  EXPECT_TRUE(edit(format, {ElementType::boxFormat}));
  EXPECT_EQ(format.getLayoutString(), u"[[$00]]");
}

TEST_F(Formats, ALabelShowsDataOrAText) {
  app::RyLayerBase& layer = *plan.chart().getLayerHandler().at(0);
  RyFormat format = layer.getRyFormat();
  // The text is entered first and then a data field, found by its first letter. From then on the
  // text cell takes no input, so "ignored" must not replace "Ready".
  user.cell(2, 0).key(Key::f2).type(u"Ready").key(Key::enter);
  user.cell(1, 0).key(Key::f4).type(u"N").key(Key::enter);
  user.cell(2, 0).key(Key::f2).type(u"ignored");
  user.click(u"OK");
  EXPECT_TRUE(edit(format, {.type = ElementType::layerFormat, .layer = &layer}));
  EXPECT_EQ(format.getString(RyFormat::kFields), u"1");
  EXPECT_EQ(format.getString(RyFormat::kFieldTexts), u"Ready");
}

TEST_F(Formats, AllFieldsOfALabelGetAFontWithItsMap) {
  app::RyLayerBase& layer = *plan.chart().getLayerHandler().at(0);
  RyFormat format = layer.getRyFormat();
  format.setString(RyFormat::kFieldFonts, u"Courier New");
  format.setString(RyFormat::kFieldFontFields, u"1");
  format.setString(RyFormat::kFieldFontFieldMaps, u"Teams");
  user.click(u"Insert field right of the selected field");
  // Gives the second field another font, with no data field and no map, straight in the format
  // while the dialog is open. Without this it might already agree with the first field, and the
  // test would prove nothing.
  user.look([&] {
    format.replaceString(RyFormat::kFieldFonts, u"Arial", 1);
    format.replaceString(RyFormat::kFieldFontFields, u"-1", 1);
    format.replaceString(RyFormat::kFieldFontFieldMaps, {}, 1);
  });
  constexpr int kFont = 9;
  // Applying the font column copies three slots at once: the font, the field that controls it and
  // the map for that field.
  user.cell(kFont, 0).click(u"Apply selected property to all fields").click(u"OK");
  EXPECT_TRUE(edit(format, {.type = ElementType::layerFormat, .layer = &layer}));
  EXPECT_EQ(format.getString(RyFormat::kFieldFonts, 1), u"Courier New");
  EXPECT_EQ(format.getString(RyFormat::kFieldFontFields, 1), u"1");
  EXPECT_EQ(format.getString(RyFormat::kFieldFontFieldMaps, 1), u"Teams");
}

TEST_F(Formats, AHeightGoesIntoAllFieldsAlsoWhereItWaits) {
  RyFormat format;
  // The first field is written with @ instead of $ and has the height 700, which applying to all
  // must carry over to field 1.
  format.setString(RyFormat::kLayoutString, u"[(@00/$01)]");
  format.replaceString(RyFormat::kMinFieldHeight, u"700", 0);
  // The cell is found by its heading, so this does not depend on the number of the column.
  user.clickAt(support::cellUnder(desktop, u"Height"));
  user.click(u"Apply selected property to all fields").click(u"OK");
  EXPECT_TRUE(edit(format, {ElementType::boxFormat}));
  EXPECT_EQ(format.getString(RyFormat::kMinFieldHeight, 1), u"700");
}

TEST_F(Formats, ALineRefusesWhatIsNoDateFormat) {
  RyFormat format;
  format.setDefaults(ElementType::lineFormat);
  format.setString(RyFormat::kDateOutputFormat, u"ALL:DD.MM.YY");
  user.click(u"Insert field right of the selected field");
  // Control+A selects the old text, so that typing replaces it instead of adding to it.
  user.cell(5, 0).key(Key::f2).key(keyOf('A'), {.control = true}).type(u"XX").key(Key::enter);
  user.expectMessage(u"not valid").key(Key::escape);
  user.key(Key::f2).key(keyOf('A'), {.control = true}).type(u"MM-YY").key(Key::enter).click(u"OK");
  EXPECT_TRUE(edit(format, {ElementType::lineFormat}));
  // The entry "ALL:" held for every field. Once one field differs it is split into an entry per
  // field: MM-YY for the first and the former format for the second.
  EXPECT_EQ(format.getString(RyFormat::kDateOutputFormat), u"MM-YY,DD.MM.YY");
}

TEST_F(Formats, APatternIsStoredItemByItem) {
  RyFormat format(*plan.chart().getFormatsHighlights().boxFormats().at(0));
  EditedFormat edited(format, {ElementType::boxFormat});
  // A second field is needed to show that a change to one leaves the other alone.
  edited.insert({0, app::FieldPosition::right});
  FormatField field{edited, 1};
  for (const Column<FormatField>& column : formatColumns(context, edited)) {
    // Each row is bound to the same field, so the 1 in at(1) does not select field 1; the
    // FormatField above does.
    const BoundColumn pattern = column.boundTo([&](int) { return &field; });
    if (pattern.look.heading != u"Pattern") continue;
    // The cell hands out a shared value, so a copy is made, one item of it changed, and the copy
    // set back into the cell.
    const auto chosen = std::make_shared<app::RyHighlight>(
        *std::get<HighlightValue>(std::get<CellValue>(pattern.at(1).get())));
    chosen->setString(app::RyHighlight::kPatternBackground, u"RGB(1,2,3)");
    EXPECT_TRUE(pattern.at(1).set(CellValue(HighlightValue(chosen))));
  }
  EXPECT_EQ(format.getString(RyFormat::kFieldPatternBackgroundColors, 1), u"RGB(1,2,3)");
  EXPECT_NE(format.getString(RyFormat::kFieldPatternBackgroundColors, 0), u"RGB(1,2,3)");
}

// After saving and loading too.
TEST_F(Formats, EachCellKeepsWhatItIsGiven) {
  // Covers each kind of format; of the rows of the table, row 0 is the caption and row 1 holds
  // data.
  const struct {
    FormatUse use;
    RyFormat format;
  } cases[] = {
      {{ElementType::boxFormat}, *plan.chart().getFormatsHighlights().boxFormats().at(0)},
      {{ElementType::lineFormat}, *plan.chart().getFormatsHighlights().lineFormats().at(0)},
      {{ElementType::layerFormat}, plan.chart().getLayerHandler().at(0)->getRyFormat()},
      {{ElementType::tableFormat}, rowFormat(1)},
      {{ElementType::tableFormat, true}, rowFormat(0)},
  };
  for (const auto& [use, original] : cases) {
    // The number of columns is not known before the format is opened, so count starts at 1 and
    // cellOf sets the true number during each pass.
    for (int column = 0, count = 1; column < count; ++column) {
      // Both start as fresh copies for each column, so no cell sees what was set in another.
      RyFormat format(original), loaded(original);
      // Builds the columns anew for the given editor and returns the heading and the cell of the
      // current column, so the same cell can be read from the edited and from the reloaded format.
      const auto cellOf = [&](EditedFormat& edited, FormatField& field) {
        const Columns<FormatField> columns = formatColumns(context, edited);
        count = static_cast<int>(columns.size());
        const BoundColumn bound = columns[column].boundTo([&field](int) { return &field; });
        return std::pair(app::toUtf8(bound.look.heading), bound.at(0));
      };
      EditedFormat edited(format, use);
      FormatField field{edited, edited.count() - 1};
      const auto [heading, cell] = cellOf(edited, field);
      SCOPED_TRACE(heading + " of " + std::to_string(int(use.type)));
      const std::vector<CellContent> others = support::otherContents(cell);
      // A cell with no other possible content cannot be changed, so there is nothing to check.
      if (others.empty()) continue;
      // Each value is read back right after it is set. The last one stays in the format and is
      // what the reloaded cell is compared with.
      for (const CellContent& other : others) {
        ASSERT_TRUE(cell.set(other));
        EXPECT_TRUE(support::areEqual(cellOf(edited, field).second.get(), other));
      }
      EXPECT_TRUE(edited.isModified());
      // Has to come before the format is written, so that the file gets the finished layout and
      // marks.
      edited.finish();

      app::KlBAIniFile ini = app::KlBAIniFile::scratch();
      ASSERT_TRUE(format.writeSettings(ini, u"Format", true));
      ASSERT_TRUE(loaded.readSettings(ini, u"Format"));
      // These two slots are taken from the starting format, so the comparison does not depend on
      // the file for them.
      for (const app::Slot slot : {RyFormat::kColumnWidths, RyFormat::kTreeViewStyle}) {
        loaded.setString(slot, original.getString(slot));
      }
      EditedFormat again(loaded, use);
      // Counted from the reloaded layout, so a field lost in saving would show up as a different
      // cell.
      FormatField sameField{again, again.count() - 1};
      EXPECT_TRUE(support::areEqual(cellOf(again, sameField).second.get(), others.back()));
    }
  }
}

}  // namespace
}  // namespace ui
