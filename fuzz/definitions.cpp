// The interface definition of a control: its tables and the roles of their fields.

#include "fuzz/controls.h"

std::vector<std::string> fuzz::samples() {
  return {gantt::YcGantt().ConfigurationStorage().InterfaceDefinition};
}

void fuzz::use(std::string_view file) {
  gantt::YcConfigurationStorage storage;
  storage.InterfaceDefinition = file;
  loadAndDraw(storage);
}
