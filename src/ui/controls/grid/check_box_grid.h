#pragma once

#include "ui/controls/grid/grid.h"

namespace ui {

// A list of options, each with a check box and known by an id of the owner's. An id that it has not
// got changes nothing, and is not checked. A toggle is asked by `GridListener::optionToggling`.
class RyCheckBoxGridCtrl : public KlBAGridCtrl {
 public:
  explicit RyCheckBoxGridCtrl(GridListener* listener = nullptr);

  int addItem(int item, TextView text);  // answers its row
  int findItemRow(int item) const;       // −1 without one
  void enableItem(int item, bool enabled);
  void checkItem(int item, bool checked);
  bool isItemChecked(int item) const;

 private:
  Answer askToToggle(const CheckChange& change) override;
};

}  // namespace ui
