/*
 * Checks the editing of a format's layout string: inserting and removing fields, the sides on
 * offer, marks, and the limit of a hundred fields. In a layout "/" puts fields beside each other
 * and "-" below each other; doubled signs stand for separated fields and brackets for the frame.
 * insert() takes a field, a side and the state of the control key and returns the new field's
 * index, which shifts the fields after it. For table formats finish() comes before the marks are
 * read from the format.
 */
#include "ui/elements/formats/edited_format.h"

#include <gtest/gtest.h>

#include <string>

#include "app/appearance/formats/table_spans.h"

namespace ui {
namespace {

using app::ElementType;
using app::FieldPosition;
using app::RyFormat;
using app::toUtf8;
using enum FieldPosition;

struct Edited {
  Edited(TextView layout, ElementType type, bool isCaption = false, TextView columnWidths = {}) {
    format.setString(RyFormat::kLayoutString, layout);
    format.setString(RyFormat::kColumnWidths, columnWidths);
    format.setString(RyFormat::kMinFieldWidth, columnWidths);
    use = {type, isCaption};
  }
  // Creates the editor on first use, so a test can still set slots of format beforehand, such as
  // the number of columns. Slots set later may come too late for it.
  EditedFormat& operator*() {
    if (!edited) edited.emplace(format, use);
    return *edited;
  }
  EditedFormat* operator->() { return &**this; }
  std::string layout() const { return toUtf8(format.getLayoutString()); }
  // The offered sides, as l, a, b and r.
  std::string offers(int field, bool control = false) {
    std::string sides;
    for (const auto& [side, letter] :
         {std::pair(left, 'l'), {above, 'a'}, {below, 'b'}, {right, 'r'}}) {
      if ((*this)->offers({field, side, control})) sides += letter;
    }
    return sides;
  }

  // Declared before edited, which works on it, and so destroyed after it.
  RyFormat format;
  FormatUse use;
  std::optional<EditedFormat> edited;
};

TEST(EditedFormat, FieldsGoBesideEachOther) {
  Edited box(u"[$00]", ElementType::boxFormat);
  EXPECT_FALSE(box->areFieldsSeparated());
  EXPECT_EQ(box->insert({0, below}), 1);
  // The new field takes index 0, and the two older ones move up to 1 and 2.
  EXPECT_EQ(box->insert({0, left}), 0);
  EXPECT_EQ(box.layout(), "[[($00/$01)-$02]]");
  box->separateFields(true);
  EXPECT_EQ(box.layout(), "[[($00//$01)--$02]]");
  EXPECT_TRUE(box->isModified());
  box->remove(0);
  box->remove(0);
  // The last field cannot be removed.
  EXPECT_FALSE(box->canRemove(0));
  EXPECT_EQ(box.layout(), "[[$00]]");
}

TEST(EditedFormat, TheControlKeyPutsThemOutsideOfTheFrame) {
  // With the control key held, a layer's new field goes outside its frame. Lines and boxes have no
  // place there, so the field joins the others inside.
  const struct {
    ElementType type;
    TextView layout;
    FieldPosition side;
    std::string after;
  } cases[] = {
      {ElementType::layerFormat, u"[[$00]]", left, "$00[[$01]]"},
      {ElementType::layerFormat, u"[[$00]]", below, "[[$00]$01]"},
      {ElementType::layerFormat, u"[[$00]]", right, "[[$00]]$01"},
      {ElementType::lineFormat, u"[[$00]]", right, "[[$00//$01]]"},
      {ElementType::boxFormat, u"[[$00]]", above, "[[$00--$01]]"},
  };
  for (const auto& c : cases) {
    Edited format(c.layout, c.type);
    format->separateFields(true);
    format->insert({0, c.side, true});
    EXPECT_EQ(format.layout(), c.after);
  }
}

TEST(EditedFormat, OffersOnlyWhereTheLayoutHasRoom) {
  // Fields 0 and 1 form a stack left of the frame, 2 and 3 a row above the inner frame, 4 is alone
  // inside it and 5 stands on the right. A stack offers above and below, a row left and right, and
  // a single field all four sides. Index 6 does not exist and offers nothing.
  Edited label(u"($00-$01)[$02/$03[$04]]$05", ElementType::layerFormat);
  EXPECT_EQ(label.offers(4), "labr");
  EXPECT_EQ(label.offers(4, true), "br") << "a stack lies on the left, a row above";
  EXPECT_EQ(label.offers(0), "ab");
  EXPECT_EQ(label.offers(2), "lr");
  EXPECT_EQ(label.offers(5), "labr");
  EXPECT_EQ(label.offers(6), "");
  EXPECT_FALSE(label->canRemove(4)) << "the only one inside of the frame";
  EXPECT_TRUE(label->canRemove(5));
}

TEST(EditedFormat, CellsOfTablesShareTheirColumns) {
  // %01 fills a column that has no field. It takes a number in the layout but is skipped in the
  // count, so $02 is field 1 here; the slots below use the layout numbers.
  Edited row(u"[[$00//%01//$02]]", ElementType::tableFormat, false, u"1000,2000,3000");
  row.format.setNoOfTableColumns(3);
  row.format.setString(RyFormat::kCollapseField, u"02");
  row.format.setString(RyFormat::kIndentField, u"00");
  ASSERT_EQ(row->count(), 2);
  EXPECT_FALSE(row->isModified());
  EXPECT_TRUE(row->isMarked(row->collapseMark(), 1));
  EXPECT_EQ(row.offers(0), "labr");
  EXPECT_EQ(row.offers(1), "ab");

  row->setMarked(row->indentMark(), 0, false);
  EXPECT_EQ(row->insert({1, below}), 2);
  EXPECT_FALSE(row->isMarked(row->collapseMark(), 2)) << "only one field can be it";
  // With control held, a whole new line is put above, so the older fields move up by one.
  EXPECT_EQ(row->insert({0, above, true}), 0);
  EXPECT_EQ(row->count(), 4);
  // Numbers the layout anew and writes the marks by those numbers: the collapse field, once 02, is
  // now 05, while the cleared indent field becomes empty.
  row->finish();
  EXPECT_EQ(row.layout(), "[[($00//%01//%02)--($03//%04//($05--$06))]]");
  EXPECT_EQ(row.format.getString(RyFormat::kCollapseField), u"05");
  EXPECT_EQ(row.format.getString(RyFormat::kIndentField), u"");
}

TEST(EditedFormat, LeavesItToTheChartWhereTheTreeIs) {
  Edited row(u"[[$00//%01]]", ElementType::tableFormat, false, u"1000,2000");
  row.format.setNoOfTableColumns(2);
  // No collapse field was set, and finish() must not choose one on its own.
  row->finish();
  EXPECT_EQ(row.format.getString(RyFormat::kCollapseField), u"");
}

TEST(EditedFormat, StopsAtAHundredFields) {
  Edited line(u"[[$00]]", ElementType::lineFormat);
  while (line->hasRoomFor({0, right})) ASSERT_GE(line->insert({0, right}), 0);
  EXPECT_EQ(line->count(), 100);
  // A refused insertion returns -1 instead of an index.
  EXPECT_EQ(line->insert({0, right}), -1);

  Edited row(u"[[$00]]", ElementType::tableFormat);
  row.format.setNoOfTableColumns(40);
  // With fillers one line holds 40 numbers and a second makes 80. A third would need 120, more
  // than the hundred allowed, although few of them are real fields.
  app::ensureTableColumnFillers(row.format, 40);
  EXPECT_TRUE(row->hasRoomFor({0, below, true}));
  row->insert({0, below, true});
  EXPECT_FALSE(row->hasRoomFor({0, below, true})) << "each line has a field for each column";
}

}  // namespace
}  // namespace ui
