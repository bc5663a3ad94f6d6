#pragma once

#include "app/appearance/formats/format_translation.h"
#include "control/base/property.h"

namespace gantt::detail {

// A text in which the chart shows "\n" as a line break, which is how the configuration has one.
struct ShownText : String {
  std::string read(Bound& element) const { return toUtf8(withLineFeeds(at.read(element))); }
};

}  // namespace gantt::detail
