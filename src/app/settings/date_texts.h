#pragma once

#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class KlBATextEntryHandler;

// Fills the container with the words and radixes in which the engine writes dates: those of section
// "RibbonTextEntry", and English ones where it has none.
void fillDateTexts(GfDataContainer& texts, KlBAIniFile& ini);

// Writes those over them that the application supplies.
void supplyDateTexts(GfDataContainer& texts, const KlBATextEntryHandler& application);

}  // namespace app
