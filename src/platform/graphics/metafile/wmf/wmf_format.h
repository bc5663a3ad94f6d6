#pragma once

#include <cstdint>

namespace platform {

// The records of a WMF that are written or read here, by their numbers in the file.
enum class WmfRecord : std::uint16_t {
  endOfFile = 0x0000,
  saveState = 0x001E,
  createPalette = 0x00F7,
  setBackgroundMode = 0x0102,
  setMapMode = 0x0103,
  setPolygonFillMode = 0x0106,
  restoreState = 0x0127,
  selectObject = 0x012D,
  setTextAlign = 0x012E,
  createPatternBrush = 0x0142,
  deleteObject = 0x01F0,
  createBitmapBrush = 0x01F9,  // of the first versions; it is not shown
  setBackgroundColor = 0x0201,
  setTextColor = 0x0209,
  setWindowOrigin = 0x020B,
  setWindowExtent = 0x020C,
  lineTo = 0x0213,
  moveTo = 0x0214,
  createPen = 0x02FA,
  createFont = 0x02FB,
  createBrush = 0x02FC,
  polygon = 0x0324,
  polyline = 0x0325,
  excludeClipRect = 0x0415,
  intersectClipRect = 0x0416,
  ellipse = 0x0418,
  rectangle = 0x041B,
  textOut = 0x0521,
  polyPolygon = 0x0538,
  roundRect = 0x061C,
  patternBlt = 0x061D,
  escape = 0x0626,
  createRegion = 0x06FF,
  arc = 0x0817,
  pie = 0x081A,
  chord = 0x0830,
  bitBlt = 0x0940,
  extTextOut = 0x0A32,
  stretchBlt = 0x0B41,
  setPixelsToDevice = 0x0D33,
  stretchPixels = 0x0F43,
};

constexpr std::uint32_t placeableKey = 0x9AC6CDD7;
constexpr std::size_t placeableHeaderSize = 22;
constexpr std::size_t wmfHeaderSize = 18;

// An escape record can hold a part of an EMF that shows the same picture. The numbers at its start.
struct EmfPart {
  static constexpr std::uint16_t escape = 15;
  static constexpr std::uint32_t signature = 0x43464D57;  // "WMFC"
  static constexpr std::uint32_t type = 1;
  static constexpr std::uint32_t version = 0x10000;
  static constexpr std::size_t headSize = 34;
  static constexpr std::size_t largest = 8192;
};

}  // namespace platform
