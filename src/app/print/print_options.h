#pragma once

#include "app/base/texts/text_encoding.h"
#include "vocabulary/client.h"

namespace app {

// What the print object keeps itself, beside its page layout.
struct PrintOptions {
  // For a host that chooses the device itself: pictures then obey columns and diagram too, and the
  // settings are written in the host's units.
  bool integrationMode = false;
  bool showsProgress = true;

  Text layoutSettingsFile;  // read before each dialog and written after it, unless it is empty
  Encoding encodingOfNewFiles = Encoding::ansi;

  // For the dialogs.
  vocabulary::DateLanguage language = vocabulary::DateLanguage::english;
  Text dateTimePickerFormat;
  int previewZoomFactor = 0;  // percent, up to 1000; 0 fits the window
  bool startsWithSinglePage = false;
  bool usesExtendedPrintDialog = false;
  bool printsDirectlyFromPreview = false;
  bool dragRectCompatibility = false;
  bool showsSuppressEmptyPages = false;
  bool showsAdjustTimeScale = true;
  bool showsTableColumnRange = false;
  bool showsFoldingMarks = false;
  bool showsPreviewZoomFactor = false;
  bool showsMarginsInInches = false;
  bool showsTimeColumnStartEnd = false;
  bool showsAdoptTableWidth = false;
  bool showsAbortDialog = true;
  // What the page setup offers as limits of the time scale while there are none.
  uint32_t lastStartTime = 0;
  uint32_t lastEndTime = 0;
};

}  // namespace app
