#include "ui/controls/dialog/sides.h"

#include "app/base/texts/text.h"

namespace ui {

Text sideAsSeen(TextView text, bool mirrored) {
  constexpr TextView kPairs[][2] = {
      {u"Left", u"Right"}, {u"left", u"right"}, {u"Right", u"Left"}, {u"right", u"left"}};
  for (const auto [side, other] : kPairs) {
    if (mirrored && text.find(side) != TextView::npos) return app::replaceAll(text, side, other);
  }
  return Text(text);
}

}  // namespace ui
