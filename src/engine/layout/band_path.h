#pragma once

#include <vector>

// The ways of links that run on bands of their own between the bars of a Gantt chart.
namespace engine {

class YcBand;
class YcPort;

// The bands along which a link runs, from its start to its end; each crosses the one before.
using BandPath = std::vector<YcBand*>;

// Finds the shortest way that is clear of other links and of names, and makes the tracks that it
// needs: with one track or none, or else from a track at each end to the edge of the start's row.
// Empty where one of the bars isn't to be seen.
BandPath layBandPath(YcPort& start, YcPort& end);

}  // namespace engine
