#include "platform/ui/controls/label.h"

#include <algorithm>

namespace controls {

Size Label::naturalSize() const {
  return measureText(shownText(), font(), std::min(theme().scaled(480), widest()));
}

void Label::paint(Graphics& graphics) {
  const int line = measureText({}, font()).height;
  if (!source && naturalSize().height == line) {
    TextStyle style = textStyle();
    style.font = font();
    return drawCaption(graphics, caption, {0, 0, bounds().width, line}, style);
  }
  graphics.drawText(shownText(), font(), textStyle().color, toRectF(area()),
                    {.wholeLines = false, .rightToLeft = isMirrored()});
}

Layout label(TextView caption) {
  const auto made = std::make_shared<Label>();
  made->caption = caption;
  return made;
}

Layout label(std::function<Text()> text) {
  const auto made = std::make_shared<Label>();
  made->source = std::move(text);
  return made;
}

Layout heading(TextView caption) {
  const auto made = std::make_shared<Label>();
  made->caption = caption;
  made->isBold = true;
  return made;
}

}  // namespace controls
