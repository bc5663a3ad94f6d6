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

// The ports between which the links of one type may run.
class GfLinkRouter : public Typed<OfKind<GfLayouter, LayouterKind::linkType>, LinkTypeAttr> {
 public:
  using Typed::Typed;
};

}  // namespace wrapper
