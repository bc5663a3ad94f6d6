/*
 * Decides from a RowQuestion alone on which side of a row the dragged node or group may land.
 * checkVerticalTarget first refuses the node's own row, then hands over to the rules of the
 * grouping in use. Those compute a side and let sideIf turn it into nothing where the drop is
 * forbidden or would change nothing.
 */
#include "app/interaction/bars/rows/target_rows.h"

namespace app {
namespace {

std::optional<RowSide> sideIf(bool allowed, RowSide side) {
  return allowed ? std::optional(side) : std::nullopt;
}

// The near half of a neighbouring row is where the node stands already.
bool isBesideItself(const RowQuestion& q) {
  if (!q.fromRow) return false;
  // A group that heads row 4 and has 3 rows stands already above row 7 and below row 3, so both
  // are refused.
  const int rows = q.headsGroup && q.from ? q.from->rows : 1;
  return q.toRow == (q.half == RowSide::above ? *q.fromRow + rows : *q.fromRow - 1);
}

bool isOnTitle(const RowQuestion& q) { return q.to && q.toRow == q.to->firstRow; }

std::optional<RowSide> checkMemberOfLevel(const RowQuestion& q) {
  if (!q.to) return std::nullopt;
  const RowSide side = isOnTitle(q) ? RowSide::within : q.half;
  // Whether a group takes nodes matters only to those that come from elsewhere; its own members
  // can still be reordered.
  if (!q.fromRow || q.kinship != Kinship::same) return sideIf(q.to->takesNodes, side);
  const bool isFirstAlready = isOnTitle(q) && q.toRow == *q.fromRow - 1;
  return sideIf(!isBesideItself(q) && !isFirstAlready, side);
}

// It stays among its siblings, and anywhere inside one of them is behind that.
std::optional<RowSide> checkGroupOfLevel(const RowQuestion& q) {
  const RowSide side = isOnTitle(q) ? q.half : RowSide::below;
  // The neighbour that must be passed for a change: above a previous sibling or below a next one.
  const Kinship passed = side == RowSide::above ? Kinship::previousSibling : Kinship::nextSibling;
  return sideIf(q.kinship == Kinship::otherSibling || q.kinship == passed, side);
}

std::optional<RowSide> checkInOutline(const RowQuestion& q) {
  if (q.headsGroup) {
    if (q.kinship == Kinship::same || q.kinship == Kinship::descendant) return std::nullopt;
    if (q.kinship == Kinship::previousSibling && !isOnTitle(q)) return std::nullopt;
  }
  // Going into or out of a shared row is a change even where the row number suggests none.
  const bool entersSharedRow = q.to && !q.to->nodesBelow && !q.to->collapsed;
  const bool leavesSharedRow = q.from && !q.from->nodesBelow && !q.headsGroup;
  return sideIf(!isBesideItself(q) || entersSharedRow || leavesSharedRow, q.half);
}

}  // namespace

std::optional<RowSide> checkVerticalTarget(const RowQuestion& question) {
  if (question.fromRow == question.toRow) return std::nullopt;
  switch (question.grouping) {
    case RyBarGroupingState::hierarchy:
      return checkInOutline(question);
    case RyBarGroupingState::grouping:
      return question.headsGroup ? checkGroupOfLevel(question) : checkMemberOfLevel(question);
    case RyBarGroupingState::none:
      break;
  }
  return sideIf(!isBesideItself(question), question.half);
}

}  // namespace app
