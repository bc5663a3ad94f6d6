#pragma once

#include <optional>
#include <span>
#include <type_traits>

#include "app/planning/context.h"

namespace app::RyResourceScheduler {

// What a connection takes from a field of the record, or of one that it leads to. Nothing for an
// empty field.
std::optional<double> readConnectedField(const Context& context, RyNode& record,
                                         const Connection& connection);

// Fills the columns of a row that the configuration connects to fields, constants or other columns.
// A connection that reaches beyond the row is skipped.
template <class Number>
void applyFieldConnections(const Context& context, Connection::Table table, RyNode& record,
                           std::span<Number> row) {
  using Kind = Connection::Kind;
  const auto isInside = [&](int column) { return column >= 0 && column < std::ssize(row); };
  for (const Connection& connection : context.connectionsOf(table)) {
    if (connection.source < 0 || !isInside(connection.column)) continue;
    Number& target = row[connection.column];
    if (connection.kind == Kind::constant) {
      target = static_cast<Number>(connection.source);
    } else if (connection.kind == Kind::copyOfColumn) {
      if (isInside(connection.source)) target = row[connection.source];
    } else if (connection.kind == Kind::integerField || connection.kind == Kind::numberField) {
      // There 0 stands for the tolerance of the run, and a negative number for none.
      const bool isTolerance = table == Connection::Table::operations &&
                               connection.column == OperationColumn::startTolerance &&
                               connection.kind == Kind::integerField;
      const double value =
          readConnectedField(context, record, connection).value_or(isTolerance ? -1 : 0);
      target = saturated<Number>(std::is_integral_v<Number> ? std::round(value) : value);
    }
  }
}

}  // namespace app::RyResourceScheduler
