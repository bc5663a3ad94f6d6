#pragma once

#include "api/yc_api.h"
#include "vocabulary/routing.h"

namespace api {

// Both its ends; 0 where it has none.
int getEndsOf(YcClientId, YcHandle link, YcHandle* predecessor, YcHandle* successor);
int setEndsOf(YcClientId, YcHandle link, YcHandle predecessor, YcHandle successor);

// How a chart shows a link: the attributes of these names, and its only highlight. What is so
// already stays, and costs nothing.
struct LinkLook {
  YcHandle hilite;
  int32_t startSymbol;
  int32_t endSymbol;
  YcHandle linkType;
  vocabulary::RoutingKind routingKind;
};
int setLookOf(YcClientId, YcHandle chart, YcHandle link, const LinkLook&);

// Before a chart is shown after changes; see engine::settleLinks.
int settleLinks(YcClientId, YcHandle chart);

}  // namespace api
