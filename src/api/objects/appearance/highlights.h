/*
 * Shares the attribute rows of highlights, so that boxes can reuse their checks.
 */
#pragma once

#include "engine/core/attribute.h"

namespace api {

extern const engine::Attributes kHighlightAttributes;

}  // namespace api
