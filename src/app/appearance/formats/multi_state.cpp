#include "app/appearance/formats/multi_state.h"

#include <algorithm>
#include <vector>

#include "app/appearance/formats/format.h"
#include "app/appearance/maps/map_handler.h"
#include "app/data/field_reference.h"
#include "wrapper/data.h"

namespace app {

int getMultiStateFieldDataIndex(const RyFormat& format, TextView fieldName) {
  const int field = getFieldIndexByName(fieldName);
  if (field < 0 || !format.evaluateYesNoString(RyFormat::kFieldMultiStates, field)) return kNoField;
  return format.getInt(RyFormat::kBitmapFilenameFields, field);
}

std::optional<Text> getNextMultiStateValue(const RyMapHandler& maps, const GfDCUser& record,
                                           const RyFormat& format, TextView fieldName) {
  const int dataField = getMultiStateFieldDataIndex(format, fieldName);
  if (dataField < 0) return std::nullopt;
  const int field = getFieldIndexByName(fieldName);
  const auto* const map = maps.getMapByName(format.getString(RyFormat::kMapNames, field));
  if (!map) return record.readEntry(dataField).value_or(Text());
  return stepMultiState(maps, *map, keyOfValue(*map, record, dataField),
                        format.getString(RyFormat::kNewBitmapFilenames, field));
}

Text stepMultiState(const RyMapHandler& maps, const RyMapStringToString& map, TextView value,
                    TextView fixedFile) {
  struct State {
    Text value;
    Text picture;
  };
  std::vector<State> states;
  int present = -1;  // before the first
  for (const RyCachingAttribute::Entry& entry : map.entries()) {
    if (trimLeft(entry.key).starts_with(kFilterEntryMark)) continue;
    if (present < 0 && entry.key == value) present = static_cast<int>(states.size());
    states.push_back({entry.key, maps.getGraphicsFileName(&map, entry.key)});
  }
  const Text shown = present < 0 ? Text(fixedFile) : states[present].picture;
  const auto showsFixedFile = [&](const State& state) { return state.picture == fixedFile; };
  if (!fixedFile.empty() && std::ranges::none_of(states, showsFixedFile)) {
    states.push_back({Text(), Text(fixedFile)});
  }

  for (std::size_t step = 1; step <= states.size(); ++step) {
    const State& next = states[(present + step) % states.size()];
    if (next.picture != shown) return next.value;
  }
  return Text(value);
}

}  // namespace app
