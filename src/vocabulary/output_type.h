#pragma once

#include <cstdint>

namespace vocabulary {

// What an output goes to, by the codes of page layouts.
enum OutputType : int32_t {
  printerOutput = 1,  // also the screen
  epsOutput = 3,
  placeableWmfOutput = 12,
  clipboardOutput = 13,  // a metafile
  zmfOutput = 14,
  jpegOutput = 15,
  bmpOutput = 16,
  tiffOutput = 17,
  gifOutput = 18,
  pngOutput = 20,
  emfOutput = 22,
  wmfOutput = 24,
  emfPlusOutput = 25,
  dualEmfOutput = 26,

  // Added to a code: sheets as on the printer, one numbered file for each page.
  pageMode = 128,
  pngPagesOutput = pngOutput + pageMode,
};

}  // namespace vocabulary
