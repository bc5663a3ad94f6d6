#pragma once

#include "engine/core/geometry.h"

namespace foundation {
class ClassFactory;
class KlArchiver;
}  // namespace foundation

namespace engine {

class YcChart;

// Makes every class that a saved project can hold, those of the libraries below the engine too.
// For the archivers of all threads.
const ClassFactory& engineClasses();

// The objects of a chart that can be saved without it.
enum class ChartObjects { hilites, formats, boxes };

// Legend nodes stay out of the file.
void storeChartObjects(YcChart& chart, ChartObjects group, KlArchiver& archiver);
// Adds the next table of the archive to the chart's; an object whose ID is taken comes only with
// `replace`. 0, Result::nothingLoaded, or Result::otherKindOfTable.
int loadChartObjects(YcChart& chart, ChartObjects group, KlArchiver& archiver, bool replace);

}  // namespace engine
