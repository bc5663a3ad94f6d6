/*
 * Keeps the fields of a table row in line with the column bands of a raster. One recursive walk,
 * placeInColumns, goes through the partition tree and the columns together; adjustToBand uses it
 * to take widths from the columns, while optimizeColumnWidths and widenColumnsToTexts change each
 * column through its callback before the field reads it. The walk relies on the column spans,
 * which are set anew when the tree changes. Fields are added and removed by rewriting the layout
 * definition and rebuilding the tree from it.
 */
#include "engine/formats/table_format.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/layout_definition.h"
#include "engine/formats/stored_values.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/table_band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// Null for a group.
YcFmtLeaf* asTableLeaf(YcFmtPartition& partition) {
  if (!partition.isKindOf(YcFmtLeaf::kind)) return nullptr;
  auto* const leaf = static_cast<YcFmtLeaf*>(&partition);
  const FieldKind kind = leaf->getKind();
  // Any other kind of field is an error in a table, wherever in the tree it stands.
  if (kind != FieldKind::text && kind != FieldKind::symbol && kind != FieldKind::filler) {
    fail(Result::wrongFormatKind, partition.getFormat(), "Invalid Partitionclass");
  }
  return leaf;
}

// Fillers give their columns to the field before them in their group.
void assignColumns(YcFmtPartition& group) {
  // In a horizontal group of a text, two fillers and another text, the first text ends with span 3
  // and the second with 1.
  YcFmtLeaf* field = nullptr;
  for (const Ref<YcFmtPartition>& child : group.getChildren()) {
    YcFmtLeaf* const leaf = asTableLeaf(*child);
    if (!leaf) {
      assignColumns(*child);
      // A filler right after a subgroup has no single field to widen, so it widens none.
      field = nullptr;
      continue;
    }
    // Set back first, so that repeated calls do not add up.
    leaf->columnSpan = 1;
    if (leaf->getKind() != FieldKind::filler) {
      field = leaf;
    } else if (field && group.orientation == Axis::x) {
      ++field->columnSpan;
    }
  }
}

YcBand* nextColumn(const YcBand* column) {
  // Passes null on, so a row with more fields than columns just runs out of them.
  return column ? column->getRaster().getNextBand(Axis::column, column, BandType::columnContent)
                : nullptr;
}

int32_t widthOfColumns(const YcBand* column, int32_t count) {
  int64_t width = 0;
  // Asks for another column only while one is still wanted, and stops early at the last one. The
  // sum has 64 bits and is bounded at the end.
  for (; column && count > 0; column = --count > 0 ? nextColumn(column) : nullptr) {
    width += column->extent();
  }
  return boundedLength(width);
}

// Places a partition at x, and its first field in a column; answers the column of its last leaf.
// `prepare` sees each field with its column first.
template <class Prepare>
YcBand* placeInColumns(YcFmtPartition& partition, int32_t x, YcBand* column, Prepare& prepare) {
  partition.position.x = x;
  if (YcFmtLeaf* const leaf = asTableLeaf(partition)) {
    const bool takesRoom = column && leaf->getKind() != FieldKind::filler;
    // Comes before the width is read, because the callback may change the column's extent.
    if (takesRoom) prepare(*leaf, *column);
    leaf->size.width = takesRoom ? widthOfColumns(column, leaf->columnSpan) : 0;
    // A filler has no width of its own but still uses up its column. With a field of span 2 in
    // column 1, the filler stands in column 2 and the next field starts in column 3.
    return column;
  }
  const bool sideBySide = partition.orientation == Axis::x;
  YcBand* last = column;
  int32_t end = x;
  for (const Ref<YcFmtPartition>& child : partition.getChildren()) {
    // Only children side by side move on to the next column; those stacked in a vertical group all
    // start at the same x and column.
    const bool follows = sideBySide && child != partition.getChildren().front();
    last = placeInColumns(*child, follows ? end : x, follows ? nextColumn(last) : column, prepare);
    end = boundedLength(child->getRect().x2);
  }
  partition.size.width = end - x;
  return last;
}

template <class Prepare>
int32_t placeRow(YcFmtPartition* root, YcBand& firstColumn, Prepare prepare) {
  if (!root) return 0;
  placeInColumns(*root, 0, &firstColumn, prepare);
  return root->size.width;
}

// What is left to a field's first column.
int32_t shareOfFirstColumn(int32_t width, const YcFmtLeaf& field, const YcBand& column) {
  // A field 100 wide over three columns, the later ones 30 and 20 wide, leaves 50. The result is
  // negative when the later columns are wider than the field.
  return width -
         (field.columnSpan > 1 ? widthOfColumns(nextColumn(&column), field.columnSpan - 1) : 0);
}

void setHalfWidths(YcBand& column, int32_t half) {
  if (auto* const table = dynamic_cast<YcTableBand*>(&column)) {
    // Callers pass width / 2, so an odd width of 25 becomes two halves of 12. Bands of other types
    // are left alone.
    table->setHalfWidth(half);
  } else if (auto* const content = dynamic_cast<YcGraphObjBand*>(&column)) {
    content->setHalfWidths(half);
  }
}

Ref<YcFmtLeaf> copyOf(const YcFmtLeaf& model, std::u16string_view name, YcFormat& format) {
  Ref<YcFmtLeaf> copy = newField(model.getKind(), name);
  copy->setFormat(&format);
  model.copyAttributesTo(*copy);
  return copy;
}

}  // namespace

YcTableFormat::YcTableFormat(KlSystem* system) : YcFormat(system) {}

YcTableFormat::~YcTableFormat() noexcept = default;

void YcTableFormat::treeChanged() {
  // Every later placement reads these spans, so they have to match the new tree.
  if (getRoot()) assignColumns(*getRoot());
}

// Layout

void YcTableFormat::relayout(int32_t width, int32_t extraHeight) {
  const int32_t widthBefore = getInnerWidth();
  rowHeight_ = measureTree().height;
  placeTree({}, {0, std::max(extraHeight, 0)});
  // The value of the width does not matter, only whether it is 0: then the row takes the width of
  // its newly placed fields, otherwise it keeps the one it had.
  if (width != 0) setInnerWidth(widthBefore);
}

void YcTableFormat::adjustToBand(YcBand& firstColumn) {
  setInnerWidth(placeRow(getRoot(), firstColumn, [](YcFmtLeaf&, YcBand&) {}));
}

void YcTableFormat::fitToRow(YcBand& firstColumn, int32_t height) {
  rowHeight_ = measureTree().height;
  // A row of 50 whose fields need 30 gets 20 extra; a lower row than needed gets 0, not a negative
  // amount.
  placeTree({}, {0, std::max(boundedLength(height) - rowHeight_, 0)});
  // Last, because placing the tree gives the fields their own widths.
  adjustToBand(firstColumn);
}

// A row whose line counts follow its width may let go of its format when a column changes.
void YcTableFormat::optimizeColumnWidths(YcBand& firstColumn) {
  const Ref<YcFormat> self = this;
  setInnerWidth(placeRow(getRoot(), firstColumn, [](YcFmtLeaf& field, YcBand& column) {
    // The field still has its old width here, as the callback runs before the walk sets a new one.
    const int32_t width = std::max(shareOfFirstColumn(field.size.width, field, column), 0);
    if (width == column.extent()) return;
    setHalfWidths(column, width / 2);
    column.getRaster().updateBandWidth(&column);
  }));
}

void YcTableFormat::widenColumnsToTexts(YcBand& firstColumn, const DataRecord* record,
                                        YcGraphObject* object, KlPainter* painter,
                                        const std::function<bool(const YcBand&)>& chosen) {
  const Ref<YcFormat> self = this;
  constexpr int32_t widestEmptyColumn = 2;
  const bool hidesEmpty = firstColumn.getChart()->getChartSystem().defaults.hidesEmptyColumns;
  setInnerWidth(placeRow(getRoot(), firstColumn, [&](YcFmtLeaf& field, YcBand& column) {
    YcTextField* const text = asText(&field);
    if (!text || !chosen(column)) return;
    const int32_t needed =
        shareOfFirstColumn(text->calcNaturalWidth(record, painter, object), field, column);
    // An empty column of width 2 or less is set to 0 if the chart system hides such columns. Apart
    // from that, columns only grow: one of width 40 keeps it when its text needs 25.
    const bool hides = hidesEmpty && needed == 0 && column.getWidth() <= widestEmptyColumn;
    if (needed <= column.getWidth() && !hides) return;
    column.setWidth(needed);
    column.getRaster().updateBandWidth(&column);
  }));
}

// Editing

int YcTableFormat::insertTableField(std::u16string_view name, bool usePrototype) {
  if (!isFieldName(name)) return Result::badLayoutDefinition;
  // An unknown reference name counts as none, so the new field goes to the front.
  const YcFmtLeaf* const behind =
      referenceFieldName_.empty() ? nullptr : getLeaf(referenceFieldName_);
  // Without a reference the first field serves as the model, and in an empty table there is none.
  const YcFmtLeaf* const neighbour =
      behind || getFieldList().empty() ? behind : getFieldList().front();
  const YcFmtLeaf* const model = usePrototype ? prototype_.get() : neighbour;
  // Also the way taken when a prototype is asked for but none is set: a plain text field.
  const Ref<YcFmtLeaf> field =
      model ? copyOf(*model, name, *this) : newField(FieldKind::text, name);
  return rebuild(withColumn(normalizeLayoutDef(getLayoutDef()), name, field->getKind(), behind),
                 field.get());
}

int YcTableFormat::removeTableField(std::u16string_view name) {
  return getLeaf(name) ? rebuild(withoutColumn(getLayoutDef(), name)) : Result::ok;
}

int YcTableFormat::cutTableFieldToPrototype(std::u16string_view name) {
  // Holds the field over the rebuild, which takes it out of the tree.
  const Ref<YcFmtLeaf> field = getLeaf(name);
  const int result = removeTableField(name);
  // For an unknown name the result is ok, and the prototype stays as it was.
  if (!field || result != Result::ok) return result;
  prototype_ = field;
  prototype_->setFormat(this);
  return Result::ok;
}

void YcTableFormat::makeFieldPrototype(std::u16string_view name) {
  const YcFmtLeaf* const model = getLeaf(name);
  // A copy, so later changes to the field do not reach it. An unknown name clears the prototype.
  prototype_ = model ? copyOf(*model, u"dummyName", *this) : nullptr;
}

void YcTableFormat::copyTo(YcFormat& target) const {
  // The reference name and the prototype belong to editing and are not copied here.
  if (auto* const table = dynamic_cast<YcTableFormat*>(&target)) table->sizesColumns = sizesColumns;
  YcFormat::copyTo(target);
}

void YcTableFormat::fields(Fields& f) {
  YcFormat::fields(f);
  // The guards skip values that older files do not have, and a loaded height is bounded.
  storedLengths(f.since(2, 7, 1993), rowHeight_);
  f.since(3, 5, 1994).i32(sizesColumns);
}

}  // namespace engine
