#pragma once

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;

// The one field that the user has pointed at: in a table row, a box or the label of a layer.
class MarkedField {
 public:
  struct Field {
    GfDCUser* node = nullptr;
    GfObject* box = nullptr;
    Text name;           // in the box's format
    int dataIndex = -1;  // of the data field that it shows
  };

  explicit MarkedField(RyBarChart& chart) : chart_(chart) {}

  // Takes the mark from the former field; the caller marks the new one.
  void setMarkedField(GfDCUser* node, GfObject* box, TextView name);
  // A table row that is marked without a field stays in the column that was marked last.
  Field getMarkedField() const;
  const GfDCUser* getMarkedNode() const { return node_; }
  RyTablePosition getTable() const { return table_; }  // `none` when the last was not in one

  void unmarkField();
  // Only when the field belongs to this node or box, which must be told before it ends.
  void unmarkFieldOf(const GfObject& nodeOrBox);

 private:
  int getMarkedFieldDataIndex() const;

  RyBarChart& chart_;
  GfDCUser* node_ = nullptr;
  GfObject* box_ = nullptr;
  RyTablePosition table_ = RyTablePosition::none;
  Text name_;
  Text previousName_;
};

}  // namespace app
