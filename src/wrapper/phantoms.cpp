/*
 * Ties drag outlines to the engine's phantom calls: draws pass on a view and a pixel, and the
 * times of a node phantom are filtered before they are handed out.
 */
#include "wrapper/phantoms.h"

#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/view.h"

namespace wrapper {
namespace {

constexpr Family kPhantoms{ObjectType::phantom, ycCreatePhantom,  ycDeletePhantom,
                           ycSetPhantomAttr,    ycGetPhantomAttr, ycSetPhantomPtrAttr,
                           ycGetPhantomPtrAttr};

// The engine marks a missing time by kNoPhantomTime. That and an empty answer both come out as
// nothing.
std::optional<uint32_t> knownTime(std::optional<uint32_t> answer) {
  return answer == kNoPhantomTime ? std::nullopt : answer;
}

}  // namespace

GfPhantom::GfPhantom(GfChart& chart, PhantomKind kind) : Typed(kPhantoms, chart, int32_t(kind)) {}
GfPhantom::GfPhantom(GfClient& client, Handle handle)
    : Typed(kPhantoms, client, handle, Ownership::refers) {}

int GfPhantom::draw(const GfView& view, Point pixel) {
  return call(ycDrawPhantom, view.getHandle(), getHandle(), pixel.x, pixel.y);
}

// Erases first, so that the old outline is gone before its start changes.
int GfPhantom::draw(const GfView& view, const GfPosition& start, Point pixel) {
  set(PhantomAttr::erase);
  set(PhantomAttr::startAt, &start);
  return draw(view, pixel);
}

std::optional<uint32_t> GfNodePhantom::getStartTime() const {
  return knownTime(tryGet(PhantomAttr::startTime));
}

std::optional<uint32_t> GfNodePhantom::getEndTime() const {
  return knownTime(tryGet(PhantomAttr::endTime));
}

}  // namespace wrapper
