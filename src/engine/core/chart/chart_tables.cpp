/*
 * Sorts the objects of a chart into one table per kind, and takes them apart when the chart lets
 * them go. A class id leads through a constant list to its group, and the group names the table,
 * the type code and the error for an unknown object. Tables come into being on first use or from a
 * file. After loading, reorganize must run before the objects count as registered with their
 * chart. Clearing breaks the references by which objects could hold each other.
 */
#include "engine/core/chart/chart_tables.h"

#include <algorithm>
#include <utility>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/output/page_layout.h"
#include "engine/core/views/chart_view.h"
#include "engine/core/views/other_views.h"
#include "engine/core/views/phantom.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/formats/highlight.h"
#include "engine/formats/shared_format.h"
#include "engine/formats/table_format.h"
#include "engine/layers/layer_format.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/raster/areas/area.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/rank_border_box.h"
#include "engine/raster/frame.h"
#include "engine/raster/position.h"
#include "engine/raster/rect.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/band_grid.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/grid.h"
#include "engine/scales/grids/numeric_grid.h"
#include "engine/scales/grids/value_lines.h"
#include "engine/scales/numeric_scale.h"
#include "engine/scales/ribbons/numeric_ribbon.h"
#include "engine/scales/ribbons/ribbon.h"
#include "engine/scales/ribbons/time_ribbon.h"
#include "engine/scales/scale.h"
#include "engine/scales/time_scale.h"
#include "foundation/core/fields.h"
#include "foundation/tables/handle_table.h"
#include "vocabulary/object_type.h"

namespace engine {
namespace {

using ClassIds = std::array<ClassId, 8>;

// Places that are not filled become 0: the boxes have two ids and six zeros. More than eight ids
// do not compile.
template <class... Classes>
constexpr ClassIds idsOf(auto... further) {
  return {Classes::classId..., further...};
}

// The classes of drag feedback and of network charts.
constexpr ClassIds kPhantomClasses{238, 239, 240, 243, 377, 1900, 1901};

struct TableGroup {
  ChartTable table;
  ObjectType type;
  int notFound;
  ClassIds classes;  // the first one stands for all
};

// The table is chosen by the ChartTable of a row, not by the row's place. Within a row the order
// matters, because classOfType answers with the first id.
constexpr TableGroup kTableGroups[] = {
    {ChartTable::boxes, ObjectType::box, Result::unknownBox, idsOf<YcBox, YcLayoutRankBorderBox>()},
    {ChartTable::positions, ObjectType::position, Result::unknownPosition,
     idsOf<YcPosition, YcPointPosition, YcCellPosition, YcCurvePointPosition, YcClusterPosition>()},
    {ChartTable::frames, ObjectType::frame, Result::noFrame, idsOf<YcFrame, YcClusterFrame>()},
    {ChartTable::formats, ObjectType::format, Result::linkHasNoFormat,
     idsOf<YcFormat, YcNodeFormat, YcBoxFormat, YcTableFormat, YcLayerFormat>(
         YcNodeFormatCopy::storedId, YcNodeFormatOriginal::storedId)},
    {ChartTable::hilites, ObjectType::highlight, Result::noHighlight, idsOf<YcHilite>()},
    {ChartTable::phantoms, ObjectType::phantom, Result::unknownPhantom, kPhantomClasses},
    {ChartTable::rects, ObjectType::rect, Result::unknownRect, idsOf<YcRect>()},
    {ChartTable::pageLayouts, ObjectType::pageLayout, Result::unknownPageLayout,
     idsOf<YcPageLayout>()},
    {ChartTable::areas, ObjectType::area, Result::unknownArea, idsOf<YcArea>()},
    {ChartTable::views, ObjectType::view, Result::unknownView,
     idsOf<YcView, YcChartView, YcDrawView, YcPreView, YcParentView>()},
    {ChartTable::scales, ObjectType::scale, Result::unknownScale,
     idsOf<YcScale, YcTimeScale, YcNumericScale, YcGridScale>()},
    {ChartTable::ribbons, ObjectType::ribbon, Result::unknownRibbon,
     idsOf<YcRibbon, YcNumericRibbon, YcTimeRibbon, YcGridRibbon>()},
    {ChartTable::valueLines, ObjectType::valueLine, Result::unknownValueLine,
     idsOf<YcValueLine, YcDateLine, YcNumericLine>()},
    {ChartTable::grids, ObjectType::grid, Result::unknownGrid,
     idsOf<YcGrid, YcCalendarGrid, YcDateLineGrid, YcNumericLineGrid, YcShiftGrid, YcBandGrid>()},
    {ChartTable::curves, ObjectType::curve, Result::unknownCurve, idsOf<YcCurve>()},
    {ChartTable::containers, ObjectType::container, Result::unknownContainer,
     idsOf<YcFreeOC, YcFreeRectOC>()},
};

const TableGroup* findTableGroup(ClassId classId) {
  for (const TableGroup& group : kTableGroups) {
    // Without the test for 0, an id of 0 would match the filling of the first row and pass for a
    // box.
    if (classId != 0 && std::ranges::find(group.classes, classId) != group.classes.end()) {
      return &group;
    }
  }
  return nullptr;
}

// For callers that cannot go on without a group; find uses findTableGroup and answers null
// instead.
const TableGroup& tableGroupOf(ClassId classId) {
  const TableGroup* const group = findTableGroup(classId);
  if (!group) refuse(Result::wrongClass);
  return *group;
}

// Its format, its data, its background and its containers can each show the box, and would then
// hold it for ever.
// Its bands must not outlive the chart that they know.
void emptyBox(YcBox& box) {
  box.leaveFormat();
  box.bandObject().setFormat(nullptr, false);
  box.bandObject().setBackgroundGraphic(nullptr);
  box.bandObject().detachAllObjects();
  box.bandObject().setSpan(nullptr, nullptr);
  box.dataRecord().clear();
}

// The graphics that a field can show, still owned by the field. Entries may be null, and a leaf
// that is not a field has none. Every field has the two symbols of its hierarchy; a text field
// adds one graphic, a symbol field three.
std::vector<KlFreeObject*> graphicsOf(const YcFmtLeaf& leaf) {
  const auto* const field = dynamic_cast<const YcFmtField*>(&leaf);
  if (!field) return {};
  std::vector graphics{field->hierarchy.expandedSymbol.own.get(),
                       field->hierarchy.collapsedSymbol.own.get()};
  if (const auto* const text = dynamic_cast<const YcTextField*>(field)) {
    graphics.push_back(text->symbol.get());
  } else if (const auto* const symbol = dynamic_cast<const YcSymbolField*>(field)) {
    graphics.push_back(symbol->graphic.get());
    graphics.push_back(symbol->markedGraphic.get());
    graphics.push_back(symbol->unmarkedGraphic.get());
  }
  return graphics;
}

// The object to which it is attached may lie in another chart, and hold it.
void emptyContainer(YcFreeOC& container) {
  container.setFreeObject(nullptr);
  container.detachFromReference();
}

}  // namespace

// Makes a missing table of the library kind, so asking for one is enough to create it. The result
// points to the table without holding it.
KlTableManager::TypedTable ChartTables::get(ClassId classId) {
  const TableGroup& group = tableGroupOf(classId);
  Ref<KlObjectTable>& table = (*this)[group.table];
  if (!table) table = KlTableManager::createTable(KlTableManager::library, true);
  return {table.get(), int(group.type), group.notFound};
}

ClassId ChartTables::classOfType(int typeCode) {
  for (const TableGroup& group : kTableGroups) {
    if (int(group.type) == typeCode) return group.classes.front();
  }
  refuse(Result::wrongClass);
}

// Lets the caller choose the kind of table. It must come before the first get for the same group,
// which would make the table itself and cause the refusal here.
void ChartTables::create(ClassId classId, int tableType) {
  Ref<KlObjectTable>& table = (*this)[tableGroupOf(classId).table];
  if (table) refuse(Result::tableExists);
  table = KlTableManager::createTable(tableType, true);
}

// Never creates a table: null means an unknown class or a table that nobody has needed yet.
KlObjectTable* ChartTables::find(ClassId classId) const {
  const TableGroup* const group = findTableGroup(classId);
  return group ? tables_[std::size_t(group->table)].get() : nullptr;
}

void ChartTables::clear() {
  // The boxes must be collected while the formats still stand in their table, since they are
  // reached only through the fields of those formats.
  if (const Ref<KlObjectTable>& formats = (*this)[ChartTable::formats]) keepLoadedBoxes(*formats);
  for (std::size_t table = 0; table < tables_.size(); ++table) clear(ChartTable(table));
  // These boxes come last, after the tables are gone. The exchange empties the member first, so
  // the list is already clear while they are let go.
  for (const Ref<KlObject>& box : std::exchange(loadedBoxes_, {})) letGo(*box);
}

void ChartTables::keepLoadedBoxes(const KlObjectTable& formats) {
  for (const Ref<KlObject>& object : formats.objects()) {
    const auto* const format = dynamic_cast<const YcFormat*>(object.get());
    if (!format) continue;
    for (const YcFmtLeaf* const leaf : format->getFieldList()) {
      for (KlFreeObject* const graphic : graphicsOf(*leaf)) {
        const auto* const box = dynamic_cast<const YcBox*>(graphic);
        // A box with a table manager is left out here, as it is let go with its own table. The
        // others are held from now on, so they outlast their formats until clear has emptied them.
        if (box && !box->getTableManager()) loadedBoxes_.emplace_back(graphic);
      }
    }
  }
}

void ChartTables::clear(ChartTable which) {
  Ref<KlObjectTable>& table = (*this)[which];
  if (!table) return;
  // The copy holds the objects beyond the end of their table. Without it, those that only the
  // table held could be gone before letGo reaches them.
  const std::vector<Ref<KlObject>> objects = table->objects();
  KlTableManager::deleteTable(table);
  for (const Ref<KlObject>& object : objects) letGo(*object);
}

// The casts are steps, not alternatives: a box is emptied first and then, as a KlRObj, also loses
// its handle and its table manager. An object that somebody else still holds lives on without
// them.
void ChartTables::letGo(KlObject& object) {
  if (auto* const box = dynamic_cast<YcBox*>(&object)) emptyBox(*box);
  if (auto* const container = dynamic_cast<YcFreeOC*>(&object)) emptyContainer(*container);
  if (auto* const phantom = dynamic_cast<Phantom*>(&object)) phantom->letGo();
  if (auto* const named = dynamic_cast<KlRObj*>(&object)) {
    KlHandleTable::forget(*named);
    named->setTableManager(nullptr);
  }
}

// Positions, phantoms, rects, areas and views have no place here, so files do not keep their
// tables. The order is that of the file. Tables that came later stand behind their dates, and a
// file from before 2000 brings no frames of its own.
void ChartTables::fields(Fields& f) {
  using enum ChartTable;
  ChartTables& table = *this;
  f.ref(table[boxes]);
  f.since(12, 1, 2000).ref(table[frames]);
  f.ref(table[formats]).ref(table[hilites]).ref(table[pageLayouts]);
  f.since(9, 8, 1993).ref(table[scales]).ref(table[ribbons]).ref(table[valueLines]);
  f.since(1, 12, 1993).ref(table[grids]);
  f.since(27, 9, 1994).ref(table[curves]);
  f.since(15, 5, 1996).ref(table[containers]);
}

void ChartTables::reorganize(YcChart& owner) {
  // Old files have the frames among the boxes.
  const Ref<KlObjectTable> boxes = (*this)[ChartTable::boxes];
  if (boxes && !(*this)[ChartTable::frames]) {
    for (const Ref<KlObject>& object : boxes->objects()) {
      // An entry may be empty and is then passed over. Only the classes of the frames group are
      // moved; real boxes stay.
      const TableGroup* const group = object ? findTableGroup(object->isA()) : nullptr;
      if (!group || group->table != ChartTable::frames) continue;
      owner.addObject(object.get());
      boxes->removeObject(object.get());
    }
  }
  // Runs after the move, so that old frames are no longer met among the boxes. Groups without a
  // table are skipped.
  for (const Ref<KlObjectTable>& table : tables_) {
    if (table) owner.registerTableObjects(*table);
  }
}

}  // namespace engine
