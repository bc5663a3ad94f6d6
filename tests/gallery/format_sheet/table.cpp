/*
 * Builds a table of tasks in a hierarchy and saves its picture. Two formats with the same four
 * fields are set up first, one for the head and one for the tasks; then the rows are added from
 * top to bottom. The order matters, because a row's place in the hierarchy follows from its level
 * and the rows before it.
 */
#include "support/table_chart.h"
#include "tests/gallery/format_sheet/sheet.h"

namespace format_sheet {

using namespace support;

void drawTable(const std::filesystem::path& png) {
  TableChart table({900, 5200, 1800, 4200});

  const auto head =
      table.newFormat(u"[[$0//$1//$2//$3]]").set(FormatAttr::effect3D, Effect3D::raised);
  head.field()
      .set(FieldAttr::allMargins, 60)
      .set(FieldAttr::fontStyle, 2)
      .set(FieldAttr::horizontalAlignment, HorizontalAlignment::center)
      .set(FieldAttr::fillColor, Color::lightGrey);
  table.addRow(head, {u"No.", u"Task", u"Days", u"Note"});

  const auto task = table.newFormat(u"[[$0//$1//$2//$3]]");
  task.field()
      .set(FieldAttr::allMargins, 60)
      .set(FieldAttr::cutMode, CutMode::trimCharacters)
      .set(FieldAttr::verticalAlignment, VerticalAlignment::center);
  // This field shows a row number instead of the first text, which serves as the level.
  task.field(u"0")
      .set(FieldAttr::dataField, PseudoField::rowNumber)
      .set(FieldAttr::numberOffset, -1);
  // The level comes from the first text of each row: Shell is 1, Foundations 2, Excavate 3.
  task.field(u"1")
      .set(FieldAttr::levelField, 0)
      .set(FieldAttr::indentWidth, 400)
      .set(FieldAttr::showsTree, true)
      .set(FieldAttr::stateSymbolSize, 240);
  task.field(u"2").set(FieldAttr::horizontalAlignment, HorizontalAlignment::right);
  task.field(u"3").set(FieldAttr::maxLineCount, 3);

  table.addRow(task, {u"1", u"Shell", u"42"});
  table.addRow(task, {u"2", u"Foundations", u"12"});
  table.addRow(task,
               {u"3", u"Excavate", u"4", u"The soil report has to be in before the digger comes."});
  table.addRow(task, {u"3", u"Pour concrete", u"8"})
      .box.set(BoxAttr::fieldColor, {Color::yellow, u"2"});
  const auto walls = table.addRow(task, {u"2", u"Walls", u"30", u"Collapsed"});
  table.addRow(task, {u"3", u"Ground floor", u"15"});
  table.addRow(task, {u"1", u"Interior", u"25"})
      .box.set(BoxAttr::activeField, {MarkType::frameInside, u"2"});
  table.addRow(task, {u"2", u"Wiring, plumbing and heating of all floors", u"10"});
  // Ground floor, on level 3 right after Walls on level 2, belongs to the group that is collapsed
  // here.
  walls.box.set(BoxAttr::groupState, GroupState::collapsed);
  table.picture().save(png);
}

}  // namespace format_sheet
