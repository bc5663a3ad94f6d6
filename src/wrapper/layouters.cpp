#include "wrapper/layouters.h"

#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/core/family.h"

namespace wrapper {

constexpr Family kLayouters{ObjectType::layouter, ycCreateLayouter, ycDeleteLayouter,
                            ycSetLayouterAttr, ycGetLayouterAttr};

GfLayouter::GfLayouter(GfObject& parent, LayouterKind kind)
    : Typed(kLayouters, projectFor(parent), int32_t(kind)) {}
GfLayouter::GfLayouter(GfClient& client, Handle handle)
    : Typed(kLayouters, client, handle, Ownership::refers) {}

int GfNodeLayouter::positionNodes(const GfChart& chart, const GfCollection* nodes,
                                  const GfObject* reference, int32_t flag) {
  return call(ycPosNodesByLayouter, getHandle(), chart.getHandle(), handleOf(nodes),
              handleOf(reference), flag);
}

int GfLinkOptimizer::optimizeLinks(const GfChart& chart, const GfObject& links) {
  return call(ycOptimizeLinks, getHandle(), chart.getHandle(), links.getHandle());
}

}  // namespace wrapper
