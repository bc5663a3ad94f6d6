#pragma once

#include "app/base/dates/date_reader.h"
#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class KlBATextEntryHandler;
class RyGlobalDataHolder;

// Fills the container with the words and radixes in which the engine writes dates: those of section
// "RibbonTextEntry", and English ones where it has none.
void fillDateTexts(GfDataContainer& texts, KlBAIniFile& ini);

// Writes those over them that the application supplies.
void supplyDateTexts(GfDataContainer& texts, const KlBATextEntryHandler& application);

// A date as the chart writes it. One that lies beyond the engine's times is written without words.
Text writeShownDate(RyGlobalDataHolder& holder, std::chrono::local_seconds date, TextView format);

// What users type is read with the words that they see, beside the English and German ones.
DateReader readerOfTypedDates(RyGlobalDataHolder& holder, TextView format);

// Of the hundred years that two digits can mean.
int firstYearOfDates(const RyGlobalDataHolder& holder);

}  // namespace app
