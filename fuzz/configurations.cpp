// The configuration of a control.

#include "fuzz/controls.h"

using namespace gantt;
using namespace support;

std::vector<std::string> fuzz::samples() {
  YcGantt full = smallPlan(testLookWith("[Grouping]\nArrangement=1\n[HISTOGRAM_1]\nVisible=YES"));
  full.BoxCollection().Add("Note");
  full.MapCollection().Add("Colours").CreateEntry();
  return {smallPlan().ConfigurationStorage().Configuration,
          full.ConfigurationStorage().Configuration};
}

void fuzz::use(std::string_view file) {
  YcConfigurationStorage storage;
  std::string& text = storage.Configuration = file;
  // A trace of all calls takes longer than the calls.
  for (std::size_t key; (key = text.find("YCLogFile")) != text.npos;) text.erase(key, 1);
  loadAndDraw(storage);
}
