/*
 * Sets up and takes down what one client owns: its system, a table for each row of kOwnedKinds,
 * and references to the objects it holds. Such an object keeps its reference until letGo or the
 * destructor gives it back. Systems of other clients can be kept too, and then count when isAsked
 * looks for a pending question.
 */
#include "api/commands/client.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/chart_tables.h"
#include "engine/core/data/collections.h"
#include "engine/core/data/supplied_data.h"
#include "engine/core/output/page_layout.h"
#include "engine/core/project/project.h"

namespace api {
namespace {

// A row belongs to the table with the same index in tables_, so a new kind needs a place in both.
struct OwnedKind {
  ClassId classId;
  ObjectType type;
  int notFound;
};

// In the order in which they end: the page layouts of projects know printers.
constexpr OwnedKind kOwnedKinds[] = {
    {YcUserDict::classId, ObjectType::dictionary, Result::unknownDictionary},
    {YcUserCltn::classId, ObjectType::collection, Result::unknownCollection},
    {YcProject::classId, ObjectType::project, Result::unknownProject},
    {YcPrinter::classId, ObjectType::printer, Result::unknownPrinter},
};

}  // namespace

YcClient::YcClient(int32_t id, std::u16string_view name) : system_(make<YcCmdSystem>(id)) {
  setSystem(system_.get());
  setName(name);
  for (Ref<KlObjectTable>& table : tables_) table = createTable(library);
}

YcClient::~YcClient() noexcept {
  const foundation::MemoryReserve::Use memory(YcChartSystem::of(system_.get()).reserve);
  attachments.clear();
  // Emptied before the first release: a letGo that comes while an object ends finds nothing, and
  // can't release it twice.
  const auto held = std::exchange(held_, {});
  held.forEach([](const KlObject& object) { object.release(); });
  // A phantom may be to show a project, and hold it.
  const std::vector<YcChart*> known = YcChartSystem::of(system_.get()).getCharts();
  // Own references keep each chart alive through the loop, even if clearing phantoms drops the
  // last other one.
  for (const Ref<YcChart>& chart : std::vector<Ref<YcChart>>(known.begin(), known.end())) {
    chart->tables().clear(ChartTable::phantoms);
  }
  for (Ref<KlObjectTable>& table : tables_) deleteTable(table);
}

void YcClient::forgetFunctions() {
  YcChartSystem::of(system_.get()).callbacks = {};
  YcDCSystem::of(system_.get()).forgetCallbacks();
}

// Pair each with one letGo, which returns false and releases nothing for an object that isn't
// held.
void YcClient::hold(KlObject& object) {
  held_.add(object);
  KlObject::reference(&object);
}

bool YcClient::letGo(const KlObject& object) {
  if (!held_.remove(object)) return false;
  object.release();
  return true;
}

// Shares ownership, so that system outlives its client if need be. Itself and repeats are skipped.
void YcClient::keepServicesOf(const YcClient& other) {
  if (&other != this &&
      std::count(otherSystems_.begin(), otherSystems_.end(), other.system_) == 0) {
    otherSystems_.push_back(other.system_);
  }
}

bool YcClient::isAsked() const {
  return system_->asksClient ||
         std::ranges::any_of(otherSystems_, [](const auto& other) { return other->asksClient; });
}

// A class without a row is refused with wrongClass; for YcProject::classId, index 2 gives the
// third table and unknownProject.
KlTableManager::TypedTable YcClient::getTable(ClassId id) {
  for (std::size_t i = 0; i < tables_.size(); ++i) {
    const OwnedKind& kind = kOwnedKinds[i];
    if (kind.classId == id) return {tables_[i].get(), static_cast<int>(kind.type), kind.notFound};
  }
  refuse(Result::wrongClass);
}

ClassId YcClient::getClassOfType(int typeCode) {
  for (const OwnedKind& kind : kOwnedKinds) {
    if (kind.type == ObjectType{typeCode}) return kind.classId;
  }
  refuse(Result::wrongClass);
}

}  // namespace api
