#pragma once

#include "app/base/texts/text_entry_handler.h"

namespace app {

// Where a text is needed that the page may replace.
struct TextContext {
  static constexpr int message = 1;
  static constexpr int recordDialog = 2000;
  static constexpr int worldView = 2003;
  static constexpr int legendView = 2004;
  static constexpr int contextMenu = 2100;
  static constexpr int engine = 2110;
  static constexpr int furtherDialogs = 2120;
  // The texts of ribbons, each counted from 0.
  static constexpr int month = 2200;
  static constexpr int weekday = 2201;
  static constexpr int quarter = 2202;
  static constexpr int calendarWeek = 2203;
  static constexpr int oClock = 2204;
  static constexpr int beforeNoon = 2205;
  static constexpr int afterNoon = 2206;
  static constexpr int ownIndex = 3000;
};

// Knows the public index of each text that the page may replace.
class RyTextEntryHandler : public KlBATextEntryHandler {
 public:
  using KlBATextEntryHandler::KlBATextEntryHandler;

  int getTextEntryIndex(int context, int textId) const override;
};

}  // namespace app
