/*
 * Finds containers by identity and places them by index, growing the record as needed.
 */
#include "engine/core/data/data_record.h"

namespace engine {

int DataRecord::indexOf(const YcDataContainer* container) const {
  for (int i = 0; container && i < size(); ++i) {
    if (at(i) == container) return i;
  }
  return -1;
}

void DataRecord::set(int index, YcDataContainer* container) {
  if (index < 0 || index >= mostContainers) return;
  // Emptying the only place leaves size 0, not one empty place.
  if (!container && index == 0 && size() <= 1) return clear();
  if (size() <= index) containers_.resize(index + 1);
  containers_[index] = container;
}

}  // namespace engine
