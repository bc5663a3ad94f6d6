#pragma once

// The proportions that the layout attributes keep, from sizes in pixels.
namespace app {

enum class RatioPrecision { wholePercent, exact };

// A table's percentage of the picture's width. Whole ones are rounded up.
double tableWidthRatio(int tableWidth, int pictureWidth, RatioPrecision precision);

// 100 × diagram ÷ histograms, and a half; whole ones are rounded up from there.
inline constexpr int kGreatestHeightRatio = 32767;
double histogramHeightRatio(int diagramHeight, int histogramHeight, RatioPrecision precision);

}  // namespace app
