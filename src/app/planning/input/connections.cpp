/*
 * Looks up the value a connection takes, either in the record itself or in one that relationships
 * lead to, and turns it into a finite number or nothing.
 */
#include "app/planning/input/connections.h"

#include "app/data/data_table_handler.h"
#include "app/data/record_transfer.h"
#include "app/data/relationships.h"
#include "app/model/document/project.h"

namespace app::RyResourceScheduler {
namespace {

std::optional<double> readEntryAs(Connection::Kind kind, const GfEntries& values, int entry) {
  if (values.readEntry(entry).value_or(Text()).empty()) return std::nullopt;
  // A filled field without a readable integer gives 0, while a number field without a readable,
  // finite number gives nothing.
  if (kind == Connection::Kind::integerField) return values.readNumberEntry(entry).value_or(0);
  const std::optional<double> number = readNumber(values, entry);
  return number && std::isfinite(*number) ? number : std::nullopt;
}

}  // namespace

std::optional<double> readConnectedField(const Context& context, RyNode& record,
                                         const Connection& connection) {
  const int table = tableOfEntry(connection.source);
  if (table == 0 || table == record.getYcDCIndex()) {
    return readEntryAs(connection.kind, record, fieldOfEntry(connection.source));
  }
  if (table >= kDataContainerIndexes) return std::nullopt;
  GfDCCarrier related(context.project);
  related.setDataContainer(&record, record.getYcDCIndex());
  context.project.getDataTableHandler().relationships().connectDataRecordsByResolvingRelationships(
      related, record.getYcDCIndex(), {.reset = false, .report = false});
  // The carrier holds several tables, so it is asked for the whole entry, where the record itself
  // is asked for the field alone.
  return readEntryAs(connection.kind, related, connection.source);
}

}  // namespace app::RyResourceScheduler
