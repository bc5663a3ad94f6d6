#pragma once

#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/views/user_events.h"
#include "wrapper/view.h"

namespace app {

class RyBarChart;
class RyBarView;
class RyFormat;
class RyLayerBase;
class RyLogicNode;
class RyObjectContainer;

// One field of a format where the chart shows it: in a node's table row, in the label of one of its
// layers, or in a box. It may be kept while these go; then it has no format and no place.
class ShownField {
 public:
  // `shownBy` is a table row or a layer. `node` may be a summary bar, which shows its group's node.
  ShownField(RyBarChart& chart, GfDCUser& node, GfObject& shownBy, TextView name);
  ShownField(RyBarChart& chart, RyObjectContainer& box, TextView name);
  static std::optional<ShownField> marked(RyBarChart& chart);  // see MarkedField
  // Of what was selected last: the cells of its table rows, and then the labels on its bar, which
  // is all that a bar has in a row with others.
  static std::vector<ShownField> ofLastSelected(RyBarChart& chart);
  // Its cell in the column in which a field was marked last.
  static std::optional<ShownField> inMarkedColumn(RyBarChart& chart);
  // By its lasting name, which another process that has opened the same plan gives it, too. Nothing
  // when its object has gone; then it has no such name.
  static std::optional<ShownField> find(RyBarChart& chart, TextView lastingName);
  Text getLastingName() const;

  // Fields of which the objects have gone are all the same.
  bool operator==(const ShownField& other) const;

  const Text& getName() const { return name_; }
  int getIndex() const;
  ShownField withName(TextView name) const;  // another field of the same object

  // Each is null where the field is not of that sort, or its object has gone.
  RyLogicNode* getNode() const { return node_.get(); }
  RyLayerBase* getLayer() const { return layer_.get(); }
  RyObjectContainer* getBox() const { return box_.get(); }
  RyTablePosition getTablePosition() const { return side_; }  // `none` outside of the tables

  GfFormat* getGfFormat() const;
  RyFormat* getRyFormat() const;
  // Nothing while no pane has its object.
  std::optional<FieldRects> getRects(RyBarView& view) const;
  Point getMiddle(RyBarView& view) const;                    // as it is seen
  bool isInHiddenColumn(RyBarView& view) const;              // which is one without a width
  FieldInView describe(RyBarView& view, Point pixel) const;  // for an event
  bool isCut(RyBarView& view) const;           // whether its text needs more room than is seen
  void scrollIntoView(RyBarView& view) const;  // for a field of a table row
  // Makes it the chart's or the box's marked field.
  void mark() const;

 private:
  ShownField(RyBarChart& chart, TextView name) : chart_(&chart), name_(name) {}

  GfNode* getBar() const;
  GfObject* getShowingObject() const;

  RyBarChart* chart_;
  Watched<RyLogicNode> node_;
  Watched<RyLayerBase> layer_;
  Watched<RyObjectContainer> box_;
  RyTablePosition side_ = RyTablePosition::none;
  bool onSummaryBar_ = false;
  Text name_;
};

}  // namespace app
