#include "app/appearance/formats/table_spans.h"

#include <algorithm>

namespace app {
namespace {

struct CellExtent {
  int width;
  int span;
};

CellExtent extentOf(const RyFormat& format, int field) {
  return {format.getInt(RyFormat::kMinFieldWidth, field),
          format.getInt(RyFormat::kFieldSpans, field)};
}

void setExtent(RyFormat& format, int field, CellExtent extent) {
  format.replaceInt(RyFormat::kMinFieldWidth, extent.width, field);
  format.replaceInt(RyFormat::kFieldSpans, extent.span, field);
}

// The receivers stand on the preferred side if there are any, else on the other.
bool deleteInFavourOfNeighbours(RyFormat& format, int field, FieldPosition preferred,
                                FieldPosition other) {
  const std::optional<FormatLayout> layout = FormatLayout::parse(format.getLayoutString());
  if (!layout) return false;
  std::vector<int> receivers = layout->getNeighbours(field, preferred);
  if (receivers.empty()) receivers = layout->getNeighbours(field, other);

  const CellExtent given = extentOf(format, field);
  if (!format.deleteField(field)) return false;
  for (int receiver : receivers) {
    if (receiver > field) --receiver;
    const CellExtent own = extentOf(format, receiver);
    setExtent(format, receiver, {own.width + given.width, own.span + given.span});
  }
  return true;
}

int splitOffColumn(RyFormat& format, const FieldInsertion& insertion) {
  const CellExtent whole = extentOf(format, insertion.reference);
  if (whole.span < 2) return -1;
  const int column = getFieldTableColumn(format, insertion.reference).column +
                     (insertion.position == FieldPosition::right ? whole.span - 1 : 0);
  const int width = format.getInt(RyFormat::kColumnWidths, column);

  const int field = format.insertField(insertion);
  if (field < 0) return field;
  const int reference = insertion.reference + (field <= insertion.reference ? 1 : 0);
  setExtent(format, reference, {whole.width - width, whole.span - 1});
  setExtent(format, field, {width, 1});
  return field;
}

int insertTableLine(RyFormat& format, const FieldInsertion& insertion) {
  const CellExtent wholeTable{format.getInt(RyFormat::kTableWidth), format.getNoOfTableColumns()};
  const int field = format.insertField(insertion);
  if (field >= 0) setExtent(format, field, wholeTable);
  return field;
}

}  // namespace

void ensureTableColumnFillers(RyFormat& format, int columns) {
  const bool separatorsVisible = format.areFieldSeparatorsVisible();
  while (format.getNoOfFields() < std::min(columns, kMaxFormatFields)) {
    const int filler = format.insertField({.position = FieldPosition::endOfRegion,
                                           .reference = format.getNoOfFields() - 1,
                                           .content = NewField::geometryOfReference,
                                           .separatorsVisible = separatorsVisible});
    if (filler < 0) return;
    format.setFieldType(filler, FormatFieldType::filler);
  }
}

void collapseTableFillers(RyFormat& format) {
  int tableWidth = 0;
  for (const Text& width : format.getItems(RyFormat::kColumnWidths)) tableWidth += toInt(width);
  format.setInt(RyFormat::kTableWidth, tableWidth);

  std::vector<Text> numbers;
  for (int field = 0; field < format.getNoOfFields(); ++field) numbers.push_back(toText(field + 1));
  format.setItems(RyFormat::kFieldTableColumns, numbers);
  format.setItems(RyFormat::kFieldSpans, std::vector<Text>(numbers.size(), u"1"));

  const bool separatorsVisible = format.areFieldSeparatorsVisible();
  while (std::optional<FormatLayout> layout = FormatLayout::parse(format.getLayoutString())) {
    const std::optional<int> filler = layout->getFirstFiller();
    if (filler &&
        deleteInFavourOfNeighbours(format, *filler, FieldPosition::left, FieldPosition::right)) {
      continue;
    }
    layout->dropParenthesesAroundSingleFields();
    format.setString(RyFormat::kLayoutString, layout->toText(separatorsVisible));
    break;
  }
}

void expandTableSpans(RyFormat& format, Numbering numbering, bool separatorsVisible) {
  for (int field = 0; field < format.getNoOfFields();) {
    const int filler = splitOffColumn(
        format,
        {FieldPosition::right, field, NewField::geometryOfReference, numbering, separatorsVisible});
    if (filler < 0) {
      ++field;
    } else {
      format.setFieldType(filler, FormatFieldType::filler);
    }
  }
  format.setString(RyFormat::kFieldTableColumns, {});
  format.setString(RyFormat::kFieldSpans, {});
  ensureTableColumnFillers(format, format.getNoOfTableColumns());
}

GridPosition getFieldTableColumn(const RyFormat& format, int field) {
  const std::optional<FormatLayout> layout = FormatLayout::parse(format.getLayoutString());
  if (!layout) return {};
  return layout->getGridPosition(field, [&](int other) { return extentOf(format, other).span; });
}

int insertFieldWithSpans(RyFormat& format, const FieldInsertion& insertion) {
  switch (insertion.position) {
    case FieldPosition::left:
    case FieldPosition::right:
      return splitOffColumn(format, insertion);
    case FieldPosition::above:
    case FieldPosition::below:
    case FieldPosition::lineAbove:
    case FieldPosition::lineBelow:
      return insertTableLine(format, insertion);
    default:
      return format.insertField(insertion);
  }
}

bool deleteFieldWithWidthTransfer(RyFormat& format, int field) {
  return deleteInFavourOfNeighbours(format, field, FieldPosition::right, FieldPosition::left);
}

}  // namespace app
