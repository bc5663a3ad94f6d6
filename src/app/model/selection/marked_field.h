#pragma once

#include "app/base/watched.h"
#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBandBox;
class RyBarChart;
class RyLayerBase;

// The one field that the user has pointed at: in a table row, a box or the label of a layer.
class MarkedField {
 public:
  struct Field {
    GfDCUser* node = nullptr;
    GfObject* box = nullptr;
    Text name;           // in the box's format
    int dataIndex = -1;  // of the data field that it shows
  };

  // That of the field that was marked last.
  struct Column {
    RyTablePosition table = RyTablePosition::none;  // `none` for a field that was not in one
    Text name = {};
  };

  explicit MarkedField(RyBarChart& chart) : chart_(chart) {}

  // Takes the mark from the former field; the caller marks the new one.
  void setMarkedField(GfDCUser* node, GfObject* box, TextView name);
  // After a bar has got other layers: a field in its label was marked in the former ones.
  void markLabelAgain(const GfNode& bar);
  // The same for a field in a table row, which ends while its node is out of sight.
  void rowEnds(const RyBandBox& row);
  void markInNewRow(RyBandBox& row);
  // A table row that is marked without a field stays in the column that was marked last.
  Field getMarkedField() const;
  const GfDCUser* getMarkedNode() const { return node_; }
  const Column& getColumn() const { return column_; }
  void goToColumn(const Column& column) { column_ = column; }

  void unmarkField();
  // Only when the field belongs to this node, which must be told before it ends.
  void unmarkFieldOf(const GfNode& node);

 private:
  GfObject* getBox() const;
  int getMarkedFieldDataIndex() const;

  RyBarChart& chart_;
  GfDCUser* node_ = nullptr;
  GfObject* box_ = nullptr;     // none while its row is out of sight, nor in a label:
  Watched<RyLayerBase> layer_;  // its bar may get another copy of this at any time
  Text name_;
  Column column_;
};

}  // namespace app
