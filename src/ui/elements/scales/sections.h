#pragma once

#include "ui/controls/dialog/spin.h"
#include "ui/elements/base/element_kind.h"

namespace app {
class RySection;
}

namespace ui {

// The stretches of a time scale. Their starts belong to their places: when one goes or is moved,
// the others still follow each other without a gap.
ElementKind timeSections();

inline constexpr int kUsualUnitWidth = 100;  // 1/100 mm
// No more than the axis has room for.
KlBASpinControlInfo widthPerTimeUnit(const EditContext& context, app::RySection& section);

}  // namespace ui
