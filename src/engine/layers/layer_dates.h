#pragma once

#include <cstdint>
#include <optional>

#include "engine/layers/layer_object.h"

namespace engine {

struct DataField;

// No layer ends later.
constexpr Seconds kLatestLayerTime = 0xFFD02F00;

// 0 where the record has nothing.
Seconds timeAt(const DataRecord& record, DataField field);

// 0 where the record has none. One that names the last unit of work stands for that one's end.
Seconds endDateOf(const YcLayerDef& layer, const LayerData& data);

// Nothing where the record has none, which is no 0, or tells something else, as "2 wks".
std::optional<int32_t> durationOf(const YcLayerDef& layer, const LayerData& data);

// The dates that a node's data give a layer. A symbol ends where it starts; any other by its
// duration, or where that is empty at its end date. One with a completion ends where that is
// reached. Work that the calendar has no more time for reaches to the latest one.
LayerDates datesOf(const YcLayerDef& layer, const LayerData& data);
// Whether there are any; cheaper than to ask for them.
bool hasDates(const YcLayerDef& layer, const LayerData& data);

}  // namespace engine
