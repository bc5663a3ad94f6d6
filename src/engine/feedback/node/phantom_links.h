#pragma once

#include "engine/feedback/figure.h"

namespace engine {

class YcPhantomNode;

// The links of a dragged node: a straight line to each neighbour, from `centre` or from the side of
// its port. A link that the application has made for the subject keeps its own look and route.
// Between two phantoms of one group only one of them has the link.
Figure figureOfLinks(YcPhantomNode& phantom, PointWd centre, const YcView& view);

}  // namespace engine
