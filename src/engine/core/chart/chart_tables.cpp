#include "engine/core/chart/chart_tables.h"

#include <algorithm>
#include <optional>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/raster/areas/box.h"
#include "foundation/core/fields.h"
#include "vocabulary/object_type.h"

namespace engine {
namespace {

struct TableGroup {
  ChartTable table;
  ObjectType type;
  int notFound;
  std::array<ClassId, 8> classes;  // the first one stands for all; old files know further ones
};

constexpr TableGroup kTableGroups[] = {
    {ChartTable::boxes, ObjectType::box, Result::unknownBox, {100, 1611}},
    {ChartTable::positions,
     ObjectType::position,
     Result::unknownPosition,
     {235, 236, 237, 1617, 1707}},
    {ChartTable::frames, ObjectType::frame, Result::noFrame, {1600, 1704}},
    {ChartTable::formats,
     ObjectType::format,
     Result::linkHasNoFormat,
     {39, 82, 90, 1512, 1514, 1601, 2307}},
    {ChartTable::hilites, ObjectType::highlight, Result::noHighlight, {93}},
    {ChartTable::phantoms,
     ObjectType::phantom,
     Result::unknownPhantom,
     {238, 239, 240, 243, 377, 1900, 1901}},
    {ChartTable::rects, ObjectType::rect, Result::unknownRect, {249}},
    {ChartTable::pageLayouts, ObjectType::pageLayout, Result::unknownPageLayout, {165}},
    {ChartTable::areas, ObjectType::area, Result::unknownArea, {29}},
    {ChartTable::views, ObjectType::view, Result::unknownView, {37, 394, 395, 398, 399}},
    {ChartTable::scales, ObjectType::scale, Result::unknownScale, {2116, 2100, 2119, 2138}},
    {ChartTable::ribbons, ObjectType::ribbon, Result::unknownRibbon, {2101, 2120, 2132, 2140}},
    {ChartTable::valueLines, ObjectType::valueLine, Result::unknownValueLine, {2122, 2107, 2121}},
    {ChartTable::grids,
     ObjectType::grid,
     Result::unknownGrid,
     {2110, 2112, 2123, 2124, 2128, 2136}},
    {ChartTable::curves, ObjectType::curve, Result::unknownCurve, {1606}},
    {ChartTable::containers, ObjectType::container, Result::unknownContainer, {1023, 1024}},
};

const TableGroup* findTableGroup(ClassId classId) {
  for (const TableGroup& group : kTableGroups) {
    if (classId != 0 && std::ranges::find(group.classes, classId) != group.classes.end()) {
      return &group;
    }
  }
  return nullptr;
}

const TableGroup& tableGroupOf(ClassId classId) {
  const TableGroup* const group = findTableGroup(classId);
  if (!group) refuse(Result::wrongClass);
  return *group;
}

// Its format, its data and its containers can each show the box, and would then hold it for ever.
void emptyBox(YcBox& box) {
  box.leaveFormat();
  box.bandObject().setFormat(nullptr, false);
  box.bandObject().detachAllObjects();
  box.dataRecord().clear();
}

}  // namespace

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

void ChartTables::create(ClassId classId, int tableType) {
  Ref<KlObjectTable>& table = (*this)[tableGroupOf(classId).table];
  if (table) refuse(Result::tableExists);
  table = KlTableManager::createTable(tableType, true);
}

KlObjectTable* ChartTables::find(ClassId classId) const {
  const TableGroup* const group = findTableGroup(classId);
  return group ? tables_[std::size_t(group->table)].get() : nullptr;
}

void ChartTables::clear() {
  for (Ref<KlObjectTable>& table : tables_) {
    if (!table) continue;
    const std::vector<Ref<KlObject>> objects = table->objects();
    KlTableManager::deleteTable(table);
    // Others may hold them for longer than the chart lives.
    for (const Ref<KlObject>& object : objects) {
      if (auto* const box = dynamic_cast<YcBox*>(object.get())) emptyBox(*box);
      if (auto* const named = dynamic_cast<KlRObj*>(object.get())) named->setTableManager(nullptr);
    }
  }
}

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
      const TableGroup* const group = object ? findTableGroup(object->isA()) : nullptr;
      if (!group || group->table != ChartTable::frames) continue;
      owner.addObject(object.get());
      boxes->removeObject(object.get());
    }
  }
  for (const Ref<KlObjectTable>& table : tables_) {
    if (table) owner.registerTableObjects(*table);
  }
}

}  // namespace engine
