#pragma once

#include <functional>

#include "app/data/record_collection.h"
#include "ui/names.h"

namespace app {
class RyBarChart;
}

namespace ui {

// The node whose bar a sample shows, among those that the chart shows. At first that is the first
// one. A step costs the same in a small and in the largest chart.
class ShownNode {
 public:
  explicit ShownNode(app::RyBarChart& chart);

  const app::RyLogicNode* get() const;  // null when there is none
  Text name() const;                    // its ID

  enum class Step { toFirst, back, on, toLast };
  bool canMake(Step step) const;
  void make(Step step);
  // To the first one that fits, unless the present one does, or none.
  void makeFit(const std::function<bool(const app::RyLogicNode&)>& fits);

 private:
  using Records = app::RyDataRecordCollection;
  using Place = decltype(std::declval<Records>().begin());

  // The nearest one from there on; the end of the records when there is none.
  Place findOnwards(Place place) const;
  Place findBackwards(Place place) const;  // before there
  bool isShown(app::RyNode& record) const;
  void goTo(Place place);

  app::RyBarChart& chart_;
  Records* records_;  // null without a table of nodes
  const app::RyNode* first_ = nullptr;
  const app::RyNode* last_ = nullptr;
  app::Watched<app::RyNode> current_;
  Place place_{};  // of the current one, while that lives
};

}  // namespace ui
