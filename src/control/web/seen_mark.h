#pragma once

#include <optional>

#include "app/interaction/editing/shown_field.h"

namespace gantt::detail {

using namespace app;

// The row that a visitor sees marked, and the cell in it. His next key means these, whatever others
// have marked since.
class SeenMark {
 public:
  SeenMark() = default;  // nobody knows which
  static SeenMark of(RyBarChart& chart);
  bool operator==(const SeenMark& other) const;

  bool isStillShown(RyBarChart& chart) const;
  void markAgain(RyBarView& view) const;

 private:
  Watched<RyLogicNode> row_;
  std::optional<ShownField> cell_;  // the marked one, or that in which F2 opens the editor
  bool isCellMarked_ = false;
};

}  // namespace gantt::detail
