#pragma once

#include "engine/core/attribute.h"

namespace engine {
class YcChart;
class YcFreeOC;
class YcGraphObject;
}  // namespace engine

namespace api {

// Of boxes of all kinds.
extern const engine::Attributes kBoxAttributes;

// To what a chart shows for a node or box. `foreignObject` for a container of another project.
int attachContainer(engine::YcGraphObject& shown, const engine::YcChart* chart,
                    engine::YcFreeOC& container);

}  // namespace api
