#pragma once

#include "app/base/texts/text_entry_handler.h"

namespace app {

// Where a text is needed that the page may replace.
struct TextContext {
  static constexpr int common = 0;  // the id is the public index: see controls::CommonText
  static constexpr int message = KlBATextEntryHandler::kMessages;
  static constexpr int timeScaleDialog = 2001;
  static constexpr int recordDialog = 2002;
  static constexpr int worldView = 2003;
  static constexpr int legend = 2004;
  static constexpr int legendDialog = 2005;
  static constexpr int engine = 2110;
  static constexpr int infoWindow = 2120;  // and the status line
  // The texts of ribbons, each counted from 0.
  static constexpr int month = 2200;
  static constexpr int weekday = 2201;
  static constexpr int quarter = 2202;
  static constexpr int calendarWeek = 2203;
  static constexpr int oClock = 2204;
  static constexpr int beforeNoon = 2205;
  static constexpr int afterNoon = 2206;
  static constexpr int linkType = 3000;
};

// Knows the public index of each text that the page may replace.
class RyTextEntryHandler : public KlBATextEntryHandler {
 public:
  using KlBATextEntryHandler::KlBATextEntryHandler;

  int getTextEntryIndex(int context, int textId) const override;
};

}  // namespace app
