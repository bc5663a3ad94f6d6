#pragma once

#include "api/yc_api.h"
#include "vocabulary/routing.h"

namespace api {

// Gives a link both its ends, and tells whether it had others.
int setEndsOf(YcClientId, YcHandle link, YcHandle predecessor, YcHandle successor, bool* changed);

int hasBothEnds(YcClientId, YcHandle link, bool* has);

// How a chart shows a link: the ChartLinkAttr of these names.
struct LinkLook {
  YcHandle hilite;  // its only one
  int32_t startSymbol;
  int32_t endSymbol;
  YcHandle linkType;
  vocabulary::RoutingKind routingKind;
};

// For callers in C++ that go through many links. Only what differs is set: the rest would repaint
// the link, or route it anew.
int setLookOf(YcClientId, YcHandle chart, YcHandle link, const LinkLook& look);

}  // namespace api
