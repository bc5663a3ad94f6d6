/*
 * Offers the description of boxes to code that lists elements.
 */
#pragma once

#include "ui/elements/base/element_kind.h"

namespace ui {

ElementKind boxes();

}  // namespace ui
