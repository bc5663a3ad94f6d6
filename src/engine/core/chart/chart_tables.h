#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/tables/table_manager.h"

namespace engine {

class YcChart;

// In the order in which a chart that ends lets go of them: those that use others come first.
enum class ChartTable {
  views,
  phantoms,
  containers,
  curves,
  grids,
  valueLines,
  scales,
  ribbons,
  areas,
  boxes,
  frames,
  positions,
  rects,
  pageLayouts,
  formats,
  hilites,
};

// The tables in which a chart keeps the objects that callers make for it, each in the order in
// which they came. A table is null until it is first used.
class ChartTables {
 public:
  // These are Result::wrongClass for what no table holds.
  KlTableManager::TypedTable get(ClassId classId);
  static ClassId classOfType(int typeCode);
  void create(ClassId classId, int tableType);  // Result::tableExists

  KlObjectTable* find(ClassId classId) const;
  Ref<KlObjectTable>& operator[](ChartTable table) { return tables_[std::size_t(table)]; }

  void clear();
  void clear(ChartTable table);
  // What has left its table, but may be in use, belongs to no chart any more, and has no handle.
  static void letGo(KlObject& object);
  // Formats out of a file bring the boxes in their fields along, which are in no table. A box may
  // be shown with the very format that shows it, and so they end with the chart.
  void keepLoadedBoxes(const KlObjectTable& formats);
  void fields(Fields& fields);
  void reorganize(YcChart& owner);

 private:
  std::array<Ref<KlObjectTable>, std::size_t(ChartTable::hilites) + 1> tables_;
  std::vector<Ref<KlObject>> loadedBoxes_;
};

}  // namespace engine
