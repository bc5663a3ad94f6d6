#pragma once

// Packing a row spreads its bars over as few sub-rows as it takes to keep them apart. The band's
// optimization state is the caller's to set.
namespace engine {

class YcBand;
class YcBarChart;

// With `trackChanges` it answers whether any bar lies in another sub-row than before, else false.
// Does nothing for a band that holds no nodes.
bool optimizeRowBand(YcBarChart& chart, YcBand& row, bool trackChanges = false);

// All bars go back into one sub-row, but for those that ask for one of their own.
void unoptimizeRowBand(YcBarChart& chart, YcBand& row);

}  // namespace engine
