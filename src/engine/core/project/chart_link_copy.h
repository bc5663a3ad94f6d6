#pragma once

namespace engine {

class CopyMap;
class YcChartLink;

// Gives the target the look and the port settings of the source. For a link of another chart
// `copies` tells which formats and highlights stand for the source's there; without it the target
// gets none.
void copyChartLinkAttributes(const YcChartLink& source, YcChartLink& target, const CopyMap* copies);

}  // namespace engine
