#pragma once

#include <cstdint>

namespace platform {

// The records of EMF+ that are written or read here, by their numbers in the file. They lie in
// comments of an EMF, whose data start with this signature.
constexpr std::uint32_t emfPlusSignature = 0x2B464D45;  // "EMF+"

enum class EmfPlusRecord : std::uint16_t {
  header = 0x4001,
  endOfFile = 0x4002,
  object = 0x4008,
  clear = 0x4009,
  fillRects = 0x400A,
  drawRects = 0x400B,
  fillPolygon = 0x400C,
  drawLines = 0x400D,
  fillEllipse = 0x400E,
  drawEllipse = 0x400F,
  fillPie = 0x4010,
  drawPie = 0x4011,
  drawArc = 0x4012,
  fillPath = 0x4014,
  drawPath = 0x4015,
  drawImage = 0x401A,
  drawImagePoints = 0x401B,
  drawString = 0x401C,
  save = 0x4025,
  restore = 0x4026,
  beginContainer = 0x4028,
  endContainer = 0x4029,
  setTransform = 0x402A,
  resetTransform = 0x402B,
  multiplyTransform = 0x402C,
  translate = 0x402D,
  scale = 0x402E,
  rotate = 0x402F,
  setPageTransform = 0x4030,
  resetClip = 0x4031,
  setClipRect = 0x4032,
  drawDriverString = 0x4036,
};

// Objects have numbers below this; a new one takes the place of the old.
constexpr int emfPlusObjects = 64;
enum class EmfPlusObject : std::uint8_t { brush = 1, pen, path, region, image, font, stringFormat };
constexpr std::uint32_t emfPlusVersion = 0xDBC01002;  // stands at the start of each object

// In the flags of records.
constexpr std::uint16_t emfPlusPlainColor = 0x8000;  // the brush is a colour, not an object
constexpr std::uint16_t emfPlusShortNumbers = 0x4000;
constexpr std::uint16_t emfPlusClosed = 0x2000;     // the last point joins the first
constexpr std::uint16_t emfPlusAfter = 0x2000;      // the transform comes after the one that is set
constexpr std::uint16_t emfPlusContinued = 0x8000;  // the object goes on in the next record

enum class EmfPlusBrush : std::uint32_t { solid, hatch, texture, pathGradient, linearGradient };
enum class EmfPlusUnit : std::uint32_t { world, display, pixel, point, inch, document, millimetre };

}  // namespace platform
