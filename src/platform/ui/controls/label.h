#pragma once

#include "platform/ui/controls/layout.h"

namespace controls {

// Shows its caption, and wraps a long one.
class Label : public Control {
 public:
  bool isBold = false;
  std::function<Text()> source;  // a text that is shown as it stands, in the place of the caption

  Text shownText() const { return shortened(source ? source() : plainCaption(caption)); }
  Size naturalSize() const override;

 private:
  void paint(Graphics& graphics) override;
  const platform::Font& font() const { return isBold ? theme().bold : theme().font; }
};

Layout label(TextView caption);
Layout label(std::function<Text()> text);
Layout heading(TextView caption);

}  // namespace controls
