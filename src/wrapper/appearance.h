#pragma once

#include <memory>
#include <vector>

#include "vocabulary/container.h"
#include "vocabulary/field.h"
#include "vocabulary/format.h"
#include "vocabulary/highlight.h"
#include "vocabulary/layer.h"
#include "vocabulary/symbol.h"
#include "wrapper/core/client.h"

namespace wrapper {

// What several objects can show at once.
class GfShared : public GfObject {
 public:
  bool isInUse() const;  // whether any does

 protected:
  using GfObject::GfObject;
};

// Lines and fills.
class GfHighlight : public Typed<GfShared, HighlightAttr> {
 public:
  explicit GfHighlight(GfChart& chart);
  GfHighlight(GfClient& client, Handle handle);

  // A new one in the same chart, with this one's priority, lines, fill and strike-through.
  std::unique_ptr<GfHighlight> copy() const;
};

// Lays out the fields of a node, a box, a table row or the label of a bar.
class GfFormat : public Typed<GfShared, FormatAttr> {
 public:
  using Parent = GfChart;
  GfFormat(GfChart& chart, FormatKind kind);
  GfFormat(GfClient& client, Handle handle);

  // Without a name, what is set reaches every field. A data field that cannot be read is −1.
  AspectOf<FieldAttr> field(TextView name = {}) const;
  std::vector<Text> fieldNames() const;
};

using GfNodeFormat = OfKind<GfFormat, FormatKind::node>;
using GfBoxFormat = OfKind<GfFormat, FormatKind::box>;
using GfBarFormat = OfKind<GfFormat, FormatKind::layer>;

// Leaves the widths of the columns to its caller, also when it is made for a handle.
class GfTableFormat : public GfFormat {
 public:
  explicit GfTableFormat(GfChart& chart);
  GfTableFormat(GfClient& client, Handle handle);
};

// One of the shapes that bars are made of. Its LayerAttr::shape also carries the round corners: see
// withCorners.
class GfLayer : public Typed<GfShared, LayerAttr> {
 public:
  GfLayer(GfChart& chart, LayerKind kind);
  GfLayer(GfClient& client, Handle handle);

  // Marks a field in this layer's label of a node.
  void delegateSetFieldMarkType(GfObject& node, GfChart& chart, TextView field,
                                MarkType type) override;

 protected:
  int write(Access& access) override;
  int read(Access& access) const override;
};

// A figure of lines: one of the built-in ones, or an empty one to be drawn point by point.
class GfSymbol : public Typed<GfObject, SymbolAttr> {
 public:
  explicit GfSymbol(GfProject& project, int32_t number = kEmptySymbol);
  GfSymbol(GfClient& client, Handle handle);
};

// A picture from a file or from memory.
class GfInclGraphic : public Typed<GfShared, GraphicAttr> {
 public:
  explicit GfInclGraphic(GfObject& parent);  // a project, or one of its charts
  GfInclGraphic(GfClient& client, Handle handle);

  // How high it is at that width; 0 without a picture.
  int heightAt(int width) const;
};

}  // namespace wrapper
