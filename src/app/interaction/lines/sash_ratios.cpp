/*
 * Calculates the layout ratios from pixel sizes, with limits so that neither a zero width nor a
 * zero height is divided by.
 */
#include "app/interaction/lines/sash_ratios.h"

#include <algorithm>
#include <cmath>

namespace app {
namespace {

double withPrecision(double ratio, RatioPrecision precision) {
  return precision == RatioPrecision::exact ? ratio : std::ceil(ratio);
}

}  // namespace

double tableWidthRatio(int tableWidth, int pictureWidth, RatioPrecision precision) {
  return withPrecision(100.0 * tableWidth / std::max(pictureWidth, 1), precision);
}

double histogramHeightRatio(int diagramHeight, int histogramHeight, RatioPrecision precision) {
  const double diagram = 100.0 * diagramHeight;
  if (diagram < 0.5 * histogramHeight) return 0;
  // This also catches a histogram height of 0, so the division below has a positive divisor.
  if (diagram / kGreatestHeightRatio >= histogramHeight) return kGreatestHeightRatio;
  return withPrecision(diagram / histogramHeight + 0.5, precision);
}

}  // namespace app
