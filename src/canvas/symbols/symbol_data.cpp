/*
 * Holds the built-in symbols as lists of grid codes and finds the figures that belong to an id.
 * findSymbol splits the id into group and number and passes the number to findMarker, findSign or
 * findShape, which combine up to two outlines with flags for filling and for a smaller scale. The
 * results refer to the constant outlines by span, so the codes themselves are not copied. An
 * entry's place in its table is its number, so inserting or moving one changes the symbols of
 * existing ids.
 */
#include "canvas/symbols/symbol_data.h"

#include <iterator>

namespace canvas {
namespace {

using Code = std::int32_t;

// Outlines: each closed one repeats its first point. y grows downwards.
constexpr Code circle[] = {-250, 244,  339,  533,  728,  1023, 1418, 1814, 2310, 2807, 3305,
                           3903, 4402, 5002, 5602, 6103, 6705, 7207, 7710, 8214, 8618, 9023,
                           9328, 9533, 9739, 9844, 9850, 9856, 9761, 9567, 9372, 9077, 8682,
                           8286, 7790, 7293, 6795, 6197, 5698, 5098, 4498, 3997, 3395, 2893,
                           2390, 1886, 1482, 1077, 772,  567,  361,  256,  250};
constexpr Code octagon[] = {-3001, 7001, 9930, 9970, 7099, 3099, 170, 130, 3001};
constexpr Code square[] = {-101, 9901, 9999, 199, 101};
constexpr Code diamond[] = {-5001, 9950, 5099, 150, 5001};
constexpr Code smallSquare[] = {-1515, 8515, 8585, 1585, 1515};
// The edges from 130 to 9970 and from 9930 to 170 cross at the centre 5050, which makes two
// triangles out of one outline.
constexpr Code bowTie[] = {-130, 9970, 9930, 170, 130};

// The shaft runs from x 35 to 65; that of the wide arrows from 25 to 75.
constexpr Code arrowDown[] = {-5099, 150, 3550, 3501, 6501, 6550, 9950, 5099};
constexpr Code arrowUp[] = {-5001, 9950, 6550, 6599, 3599, 3550, 150, 5001};
constexpr Code arrowLeft[] = {-150, 5001, 5035, 9935, 9965, 5065, 5099, 150};
constexpr Code arrowRight[] = {-9950, 5099, 5065, 165, 135, 5035, 5001, 9950};
constexpr Code wideArrowDown[] = {-5099, 150, 2550, 2501, 7501, 7550, 9950, 5099};
constexpr Code wideArrowUp[] = {-5001, 9950, 7550, 7599, 2599, 2550, 150, 5001};
constexpr Code wideArrowLeft[] = {-150, 5001, 5025, 9925, 9975, 5075, 5099, 150};
constexpr Code wideArrowRight[] = {-9950, 5099, 5075, 175, 125, 5025, 5001, 9950};

constexpr Code triangleDown[] = {-101, 9901, 5099, 101};
constexpr Code triangleUp[] = {-5001, 9999, 199, 5001};
constexpr Code triangleLeft[] = {-150, 9901, 9999, 150};
constexpr Code triangleRight[] = {-9950, 199, 101, 9950};
constexpr Code narrowTriangleDown[] = {-3001, 7001, 5099, 3001};
constexpr Code narrowTriangleUp[] = {-5001, 7099, 3099, 5001};
constexpr Code flatTriangleRight[] = {-9950, 5099, 5001, 9950};
constexpr Code flatTriangleLeft[] = {-150, 5001, 5099, 150};
// Its upper corners 130 and 9930 are corners of the octagon, and its tip 5099 lies on the
// octagon's lower edge.
constexpr Code triangleInOctagon[] = {-5099, 130, 9930, 5099};

// Lines.
constexpr Code horizontalLine[] = {-150, 9950};
constexpr Code verticalLine[] = {-5001, 5099};
// The second negative code starts a separate stroke. Without its sign a line would run from 5099
// to 150.
constexpr Code plus[] = {-5001, 5099, -150, 9950};
constexpr Code cross[] = {-101, 9999, -9901, 199};
// Its arms reach about 54 grid steps from the centre, close to the 49 of the plus it is combined
// with; those of the full cross reach about 69.
constexpr Code smallCross[] = {-1212, 8888, -8812, 1288};
constexpr Code star[] = {-5001, 5099, -150, 9950, -101, 9999, -9901, 199};
constexpr Code shortLine[] = {-2050, 8050};
constexpr Code shortPlus[] = {-5020, 5080, -2050, 8050};
// Does not return to its first point, so unfilled it stays two strokes.
constexpr Code chevronRight[] = {-5001, 9950, 5099};
constexpr Code chevronLeft[] = {-5001, 150, 5099};

constexpr Code digit0[] = {-3501, 6501, 8016, 8084, 6599, 3599, 2084, 2016, 3501};
constexpr Code digit1[] = {-2525, 5001, 5099, -2599, 7599};
constexpr Code digit2[] = {-2016, 3501, 6501, 8016, 8038, 2099, 8099};
// The middle bar ends at 4049, so the lower half starts again at 6549 as a figure of its own.
constexpr Code digit3[] = {-2016, 3501, 6501, 8016, 8034, 6549, 4049,
                           -6549, 8064, 8084, 6599, 3599, 2084};
constexpr Code digit4[] = {-6599, 6501, 2068, 8068};
constexpr Code digit5[] = {-8001, 2001, 2043, 6543, 8058, 8084, 6599, 3599, 2084};
constexpr Code digit6[] = {-8016, 6501, 3501, 2016, 2084, 3599, 6599, 8084, 8058, 6543, 3543, 2058};
constexpr Code digit7[] = {-2001, 8001, 4099};
// The upper loop already draws the edge between 6549 and 3549, so the lower one leaves it out.
constexpr Code digit8[] = {-3501, 6501, 8016, 8034, 6549, 3549, 2034, 2016, 3501,
                           -3549, 2064, 2084, 3599, 6599, 8084, 8064, 6549};
constexpr Code digit9[] = {-2084, 3599, 6599, 8084, 8016, 6501, 3501, 2016, 2042, 3557, 6557, 8042};

constexpr bool filled = true;

// The markers. From 32 on the same symbols stand in an octagon.
constexpr SymbolPart markers[] = {
    {},
    {arrowDown, filled},
    {triangleDown, filled},
    {chevronRight},
    {narrowTriangleUp, filled},
    {flatTriangleRight, filled},
    {flatTriangleLeft, filled},
    {diamond, filled},
    {bowTie, filled},
    {narrowTriangleDown, filled},
    {smallSquare, filled},
};
// Also the distance by which pointingSideOfSymbol finds the marker inside an octagon.
constexpr std::int32_t firstInOctagon = 32;

// Numbers 0 to 10 are the plain markers and 32 to 42 those in an octagon; 11 to 31 and everything
// above 42 give nothing. Number 0 counts as found although it has no figures, and 32 is the bare
// octagon. The number must not be negative, as it is used as an index; findSymbol sees to that.
std::optional<SymbolParts> findMarker(std::int32_t number) {
  constexpr auto count = static_cast<std::int32_t>(std::size(markers));
  if (number < count) return SymbolParts{markers[number]};
  const std::int32_t inner = number - firstInOctagon;
  if (inner < 0 || inner >= count) return std::nullopt;
  // The corners 101 and 9901 of the plain triangle would stick out of the octagon, so marker 34
  // takes a narrower one.
  if (inner == 2) return SymbolParts{{octagon}, {triangleInOctagon, filled}};
  return SymbolParts{{octagon}, markers[inner]};
}

// The signs stand in rows of ten.
constexpr SymbolPart digits[10] = {{digit0}, {digit1}, {digit2}, {digit3}, {digit4},
                                   {digit5}, {digit6}, {digit7}, {digit8}, {digit9}};
// The empty last sign makes 19 a blank, 39 a bare ring and 79 a bare disc.
constexpr SymbolPart signs[10] = {
    {horizontalLine}, {verticalLine}, {cross},  {star},           {plus},
    {chevronRight},   {chevronLeft},  {circle}, {circle, filled}, {}};
constexpr SymbolPart arrows[10] = {{diamond, filled},       {arrowDown, filled},
                                   {arrowUp, filled},       {arrowLeft, filled},
                                   {arrowRight, filled},    {triangleDown, filled},
                                   {triangleUp, filled},    {triangleLeft, filled},
                                   {triangleRight, filled}, {narrowTriangleUp, filled}};
enum class Frame { none, ring, disc };
// Indexed by the tens of the number. The fixed extent of 10 keeps the units digit within the row.
constexpr struct {
  std::span<const SymbolPart, 10> signs;
  Frame frame;
  bool outlined = false;  // whatever the sign itself says
} rows[10] = {
    {digits, Frame::none},       {signs, Frame::none},        {digits, Frame::ring},
    {signs, Frame::ring},        {arrows, Frame::ring, true}, {digits, Frame::disc},
    {arrows, Frame::none},       {signs, Frame::disc},        {arrows, Frame::disc},
    {arrows, Frame::disc, true},
};

// Number 43 takes row 4, the arrows in a ring, and there entry 3, the left arrow. The row is
// outlined, so the arrow loses its filling and stands small inside an unfilled circle.
std::optional<SymbolParts> findSign(std::int32_t number) {
  if (number >= 100) return std::nullopt;
  const auto& row = rows[number / 10];
  SymbolPart sign = row.signs[number % 10];
  // Compares the address of the table, so a row counts as digits when it refers to that very
  // array.
  const bool isDigit = row.signs.data() == digits;
  if (row.outlined) sign.filled = false;
  // The diamond at 60 is the one entry of its row that gets a ring.
  const Frame frame = number == 60 ? Frame::ring : row.frame;
  if (frame == Frame::none) return SymbolParts{sign, {}, isDigit};
  // Makes the sign fit the circle, whose radius is 48 grid steps. A corner 49 steps off on both
  // axes comes to 29.4, about 42 along the diagonal.
  sign.small = true;
  return SymbolParts{{circle, frame == Frame::disc}, sign, isDigit};
}

// The shapes, from 1 on.
constexpr SymbolParts shapes[] = {
    {{circle, filled}},
    {{plus}},
    {{plus}, {smallCross}},
    {{circle}},
    {{cross}},
    {{horizontalLine}},
    {{square}},
    {{square, filled}},
    {{diamond}},
    {{diamond, filled}},
    {{wideArrowDown}},
    {{wideArrowDown, filled}},
    {{wideArrowUp}},
    {{wideArrowUp, filled}},
    {{wideArrowLeft}},
    {{wideArrowLeft, filled}},
    {{wideArrowRight}},
    {{wideArrowRight, filled}},
    {{triangleUp}},
    {{triangleUp, filled}},
    {{triangleDown}},
    {{triangleDown, filled}},
    {{triangleLeft}},
    {{triangleLeft, filled}},
    {{triangleRight}},
    {{triangleRight, filled}},
    {{square}, {cross}},
    {{diamond}, {plus}},
    {{circle}, {plus}},
    {{square}, {plus}},
    {{shortLine}},
    {{shortPlus}},
    {{square}, {shortLine}},
    {{square}, {shortPlus}},
    {{circle}, {shortLine}},
    {{circle}, {shortPlus}},
    {{diamond}, {shortLine}},
    {{diamond}, {shortPlus}},
};

// Numbers start at 1 and the table at 0: 103001 is the filled circle and 103038 the last shape,
// while 103000 has none.
std::optional<SymbolParts> findShape(std::int32_t number) {
  if (number < 1 || number > std::ssize(shapes)) return std::nullopt;
  return shapes[number - 1];
}

}  // namespace

std::optional<SymbolParts> findSymbol(std::int32_t id) {
  const std::int32_t number = id % 1000;
  // Division truncates towards zero, so ids from -999 to -1 would otherwise pass as group 0 and
  // index the markers with a negative number.
  if (number < 0) return std::nullopt;
  enum Group { oldMarkers = 0, markerGroup = 101, signGroup = 102, shapeGroup = 103 };
  switch (id / 1000) {
    case oldMarkers:
    // Both groups lead to the same markers: 3 and 101003 give the same chevron.
    case markerGroup:
      return findMarker(number);
    case signGroup:
      return findSign(number);
    case shapeGroup:
      return findShape(number);
    default:
      return std::nullopt;
  }
}

// Compares the whole id, so 3, 5, 35 and 37 give 1 and 6 and 38 give -1, while 101003 gives 0
// although it looks like 3.
int pointingSideOfSymbol(std::int32_t id) {
  for (const std::int32_t marker : {id, id - firstInOctagon}) {
    if (marker == 3 || marker == 5) return 1;
  }
  return id == 6 || id == firstInOctagon + 6 ? -1 : 0;
}

}  // namespace canvas
