#include "wrapper/layouters.h"

#include "wrapper/core/family.h"

namespace wrapper {

constexpr Family kLayouters{ObjectType::layouter, ycCreateLayouter, ycDeleteLayouter,
                            ycSetLayouterAttr, ycGetLayouterAttr};

GfLayouter::GfLayouter(GfObject& parent, LayouterKind kind)
    : Typed(kLayouters, projectFor(parent), int32_t(kind)) {}
GfLayouter::GfLayouter(GfClient& client, Handle handle)
    : Typed(kLayouters, client, handle, Ownership::refers) {}

}  // namespace wrapper
