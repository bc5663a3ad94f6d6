#pragma once

#include <cstdint>

#include "engine/layers/layer_object.h"

namespace engine {

struct DataField;

// No layer ends later.
constexpr Seconds kLatestLayerTime = 0xFFD02F00;

// 0 where the record has nothing.
Seconds timeAt(const DataRecord& record, DataField field);

// The dates that a node's data give a layer. A symbol ends where it starts; a layer with a
// completion ends where that is reached.
LayerDates datesOf(const YcLayerDef& layer, const LayerData& data);
// Whether there are any; cheaper than to ask for them.
bool hasDates(const YcLayerDef& layer, const LayerData& data);

}  // namespace engine
