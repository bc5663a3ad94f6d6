/*
 * Registers the classes of chart links, link types, ports and sections with a class factory, so
 * that it can create their objects.
 */
#include "engine/links/classes.h"

#include "engine/links/annotated_section.h"
#include "engine/links/chart_link.h"
#include "engine/links/layer_port.h"
#include "engine/links/link_type.h"
#include "engine/links/port_connector.h"
#include "engine/links/track_section.h"
#include "engine/links/tree_section.h"
#include "engine/raster/bands/band.h"
#include "foundation/core/factory.h"

namespace engine {

void registerLinkClasses(ClassFactory& factory) {
  factory.add<YcChartLink>();
  factory.add<YcLinkType>();
  factory.add<YcJoin>();

  factory.add<YcPort>();
  factory.add<YcCrossPort>();
  factory.add<YcNonCenteredPort>();
  factory.add<YcNonCenCrossPort>();
  factory.add<YcLayerPort>();

  factory.add<YcLinkSection>();
  factory.add<YcStraightTrackSection>();
  factory.add<YcWBSLinkSection>();
  factory.add<YcUnqLinkSect>();
  factory.add<YcPortConnector>();
  factory.add<YcAnnLinkSect>();
  factory.add<YcLinkAnnCell>();

  // The oldest files have a class of their own for links that are routed.
  constexpr ClassId routedChartLink = 247;
  // No type of its own stands behind this id: the creator returns a plain YcChartLink, whose
  // routed flag is set before the factory gets it. Code that handles such an object therefore
  // meets a YcChartLink and has only the flag to tell it by.
  factory.add(routedChartLink, [](KlSystem*) -> Ref<KlObject> {
    const auto link = make<YcChartLink>();
    link->setRouted(true);
    return link;
  });
}

}  // namespace engine
