#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/core/kind_cast.h"
#include "foundation/tables/table_manager.h"

namespace engine {

// The tables in which a project keeps its objects. Links are kept by their structures.
enum class ProjectTable : uint8_t {
  collections,
  selectors,
  dataContainers,
  nodes,
  charts,
  structures,
  layouters,  // and link types
  axes,
  sections,
  calendars,
  profiles,
  intervals,
  times,
  userSymbols,
  graphics,
};

// The objects of a table that are of a class, in its order; none without a table. They are not
// held: for loops that change the table but delete nothing that is still to come.
template <class T>
std::vector<T*> objectsOf(const KlObjectTable* table) {
  std::vector<T*> objects;
  if (!table) return objects;
  for (const Ref<KlObject>& object : table->objects()) {
    if (T* const typed = kindCast<T>(object.get())) objects.push_back(typed);
  }
  return objects;
}

// The part of a project that owns tables. Each is made on first use, and keeps its objects in the
// order in which they came.
class ProjectTables : public KlTableManager {
 public:
  // These two are Result::wrongClass for what no table holds.
  TypedTable getTable(ClassId classId) override;
  ClassId getClassOfType(int typeCode) override;

  KlObjectTable* findTable(ProjectTable table) const {  // null while it is not made
    return tables_[static_cast<std::size_t>(table)].get();
  }
  // Says by what callers name the objects, before the first one comes: later it is
  // Result::tableExists.
  void setTableKind(ProjectTable table, int kind);
  TableType getTableKind(ProjectTable table) const { return typeOf(findTable(table)); }

 protected:
  static constexpr std::size_t tableCount = static_cast<std::size_t>(ProjectTable::graphics) + 1;

  ~ProjectTables() = default;
  Ref<KlObjectTable>& slot(ProjectTable table) { return tables_[static_cast<std::size_t>(table)]; }

  std::array<Ref<KlObjectTable>, tableCount> tables_;
};

}  // namespace engine
