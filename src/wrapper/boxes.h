#pragma once

#include <optional>

#include "vocabulary/box.h"
#include "vocabulary/container.h"
#include "vocabulary/node.h"
#include "wrapper/data.h"

namespace wrapper {

// Fields of data in a format: a row of a table, a title, a note.
class GfBox : public Typed<GfDCUser, BoxAttr> {
 public:
  using Parent = GfChart;
  GfBox(GfChart& chart, BoxMode mode);
  GfBox(GfClient& client, Handle handle);

  static AspectOf<BoxAttr> defaults(GfClient& client);  // what new boxes start with

  std::optional<Point> getCoord(const GfChart& chart, BoxMeasure measure) const;

  void delegateSetFieldMarkType(GfObject&, GfChart&, TextView field, MarkType type) override;
  void delegateUpdate(GfChart& chart) override;
};

using GfBorderBox = OfKind<GfBox, BoxMode::free>;

// A box that lies in the bands of its chart.
class GfBandBox : public GfBox {
 public:
  explicit GfBandBox(GfChart& chart, BoxMode mode = BoxMode::inRow) : GfBox(chart, mode) {}
  GfBandBox(GfClient& client, Handle handle) : GfBox(client, handle) {}
};

// Shows a picture, a symbol, a box or a node at any place over the chart. A new one is drawn at
// once.
class GfObjectContainer : public Typed<GfObject, ContainerAttr> {
 public:
  explicit GfObjectContainer(GfChart& chart, ContainerKind kind = ContainerKind::rectangle);
  GfObjectContainer(GfClient& client, Handle handle);

  int insert();  // into what its chart draws
  int remove();

  struct Values {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;
    bool operator==(const Values&) const = default;
  };
  int setValues(ContainerValues mode, Values values);
  std::optional<Values> getValues(ContainerValues mode) const;
};

}  // namespace wrapper
