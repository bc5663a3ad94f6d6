/*
 * Gives fixed numbers to the choices for fills, line dashes, font styles and alignment, so that
 * each can be passed as a typed value; YcDateLine takes its YcLineType from here. Every
 * enumeration is scoped and 32 bits wide, so a number becomes a value, or a value a number, only
 * through a cast. That cast doesn't check whether the number has a name. None of them names 0, so
 * a value-initialised variable, such as YcLineType{}, matches no enumerator.
 */
#pragma once

#include <cstdint>

// The enumerations for appearance.
namespace gantt {

// How an area is filled.
enum class YcFillPattern : std::int32_t {
  ycVerticalPattern = 2,
  ycHorizontalPattern = 3,
  ycFDiagonalPattern = 4,
  ycBDiagonalPattern = 5,
  ycCrossPattern = 6,
  ycDiagCrossPattern = 7,
  ycVerticalConcavePattern = 40,
  ycVerticalConvexPattern = 41,
  ycVerticalTopLightedConvexPattern = 42,
  ycVerticalBottomLightedConvexPattern = 43,
  ycAeroGlassPattern = 44,
  ycHorizontalGradientPattern = 52,
  ycVerticalGradientPattern = 62,
  // Not 0 and not the lowest value, so a test for "no pattern" has to compare with this name.
  ycNoPattern = 1276,
  // The numbers count on by one while the percentages don't: 20 is 2002, 25 is 2003 and 30 is
  // 2004. A percentage can't be turned into its value by arithmetic.
  yc05PercentPattern = 2000,
  yc10PercentPattern = 2001,
  yc20PercentPattern = 2002,
  yc25PercentPattern = 2003,
  yc30PercentPattern = 2004,
  yc40PercentPattern = 2005,
  yc50PercentPattern = 2006,
  yc60PercentPattern = 2007,
  yc70PercentPattern = 2008,
  yc75PercentPattern = 2009,
  yc80PercentPattern = 2010,
  yc90PercentPattern = 2011,
  ycLightDownwardDiagonalPattern = 2012,
  ycLightUpwardDiagonalPattern = 2013,
  ycDarkDownwardDiagonalPattern = 2014,
  ycDarkUpwardDiagonalPattern = 2015,
  ycWideDownwardDiagonalPattern = 2016,
  ycWideUpwardDiagonalPattern = 2017,
  ycLightVerticalPattern = 2018,
  ycLightHorizontalPattern = 2019,
  ycNarrowVerticalPattern = 2020,
  ycNarrowHorizontalPattern = 2021,
  ycDarkVerticalPattern = 2022,
  ycDarkHorizontalPattern = 2023,
  ycDashedDownwardDiagonalPattern = 2024,
  ycDashedUpwardDiagonalPattern = 2025,
  ycDashedHorizontalPattern = 2026,
  ycDashedVerticalPattern = 2027,
  ycSmallConfettiPattern = 2028,
  ycLargeConfettiPattern = 2029,
  ycZigZagPattern = 2030,
  ycWavePattern = 2031,
  ycDiagonalBrickPattern = 2032,
  ycHorizontalBrickPattern = 2033,
  ycWeavePattern = 2034,
  ycPlaidPattern = 2035,
  ycDivotPattern = 2036,
  ycDottedGridPattern = 2037,
  ycDottedDiamondPattern = 2038,
  ycShinglePattern = 2039,
  ycTrellisPattern = 2040,
  ycSpherePattern = 2041,
  ycSmallGridPattern = 2042,
  ycSmallCheckerBoardPattern = 2043,
  ycLargeCheckerBoardPattern = 2044,
  ycOutlinedDiamondPattern = 2045,
  ycSolidDiamondPattern = 2046,
};

// The fills that need only one colour.
enum class YcFillPatternSingleColored : std::int32_t {
  // Each number here equals that of its namesake in YcFillPattern, so a cast through the number
  // keeps the meaning. Change both together.
  ycSingleColoredVerticalConcavePattern = 40,
  ycSingleColoredVerticalConvexPattern = 41,
  ycSingleColoredVerticalTopLightedConvexPattern = 42,
  ycSingleColoredVerticalBottomLightedConvexPattern = 43,
  ycSingleColoredAeroGlassPattern = 44,
  ycSingleColoredNoPattern = 1276,
};

// How a line is dashed.
enum class YcLineType : std::int32_t {
  ycNone = 1,
  ycSolid = 2,
  ycDotted = 3,
  ycDashed = 4,
  ycDashedDotted = 5,
  // From here the value is 100 plus the number in the name: ycLineType7 is 107.
  ycLineType0 = 100,
  ycLineType1 = 101,
  ycLineType2 = 102,
  ycLineType3 = 103,
  ycLineType4 = 104,
  ycLineType5 = 105,
  ycLineType6 = 106,
  ycLineType7 = 107,
  ycLineType8 = 108,
  ycLineType9 = 109,
  ycLineType10 = 110,
  ycLineType11 = 111,
  ycLineType12 = 112,
  ycLineType13 = 113,
  ycLineType14 = 114,
  ycLineType15 = 115,
  ycLineType16 = 116,
  ycLineType17 = 117,
  ycLineType18 = 118,
};

// The style of a font.
enum class YcFontBody : std::int32_t {
  ycRegular = 1,
  ycBold = 2,
  ycItalic = 3,
  // A value of its own, not a combination of bits: ycBold | ycItalic would be 2 | 3 = 3, which is
  // ycItalic alone.
  ycBoldItalic = 4,
};

// Left, right or in the middle.
enum class YcHorizontalAlignment : std::int32_t {
  ycLeftAligned = -3,
  ycRightAligned = -2,
  ycHorCenterAligned = -1,
};

// At the top, at the bottom or in the middle.
enum class YcVerticalAlignment : std::int32_t {
  // The same number as ycHorCenterAligned; the other values of the two alignments have nothing in
  // common.
  ycVerCenterAligned = -1,
  ycTopAligned = 1,
  ycBottomAligned = 2,
};

}  // namespace gantt
