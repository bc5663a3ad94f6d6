#pragma once

#include "vocabulary/layouter.h"
#include "wrapper/core/client.h"

namespace wrapper {

class GfLayouter : public Typed<GfObject, LayouterAttr> {
 public:
  using Parent = GfObject;  // a project, or one of its charts
  GfLayouter(GfObject& parent, LayouterKind kind);
  GfLayouter(GfClient& client, Handle handle);
};

class GfNodeLayouter : public Typed<GfLayouter, NodeLayouterAttr> {
 public:
  using Typed::Typed;

  // All nodes of its net, or only those of a collection. Answers a result code.
  int positionNodes(const GfChart& chart, const GfCollection* nodes = nullptr,
                    const GfObject* reference = nullptr, int32_t flag = 0);
};

using GfNetNodeLayouter = OfKind<GfNodeLayouter, LayouterKind::netNodes>;
using GfTreeNodeLayouter = OfKind<GfNodeLayouter, LayouterKind::treeNodes>;

class GfLinkOptimizer : public OfKind<GfLayouter, LayouterKind::linkOptimizer> {
 public:
  using OfKind::OfKind;

  // `links` may be a collection or a selector. Answers a result code.
  int optimizeLinks(const GfChart& chart, const GfObject& links);
};

// The ports between which the links of one type may run.
class GfLinkRouter : public Typed<OfKind<GfLayouter, LayouterKind::linkType>, LinkTypeAttr> {
 public:
  using Typed::Typed;
};

}  // namespace wrapper
