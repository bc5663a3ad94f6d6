#pragma once

#include "engine/formats/format.h"

namespace api {

// Lets the chart follow what one command does to a format or its fields.
class FormatChange {
 public:
  explicit FormatChange(engine::YcFormat& format);

  // Does the layout that was asked for; then bands follow the new size, and all is repainted. Both
  // wait while the format or its chart suspends that.
  void finish() const;
  // For a change that leaves all sizes as they are.
  void repaint() const;

 private:
  engine::YcFormat& format_;
  canvas::SizeWd before_;
  bool wasWaiting_;
};

// Callers' values for a StateSymbolMode. They read it as on or off.
vocabulary::StateSymbolMode stateSymbolModeOf(int32_t value);

}  // namespace api
