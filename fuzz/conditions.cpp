// The condition of the filter that chooses the bars of a layer.

#include "fuzz/controls.h"

std::vector<std::string> fuzz::samples() {
  return {"[2]#[3]^DD.MM.YYYY;hh:mm$&BAR_GROUP_IS_GROUP#1",
          R"([1]="S*"|[1]{"ound"&[2]-08.03.2027;00:00:00;)",
          R"([4] in {1,2,5}|[7] not_in {"Roof","Walls"}&[5]+1.5)",
          "<FILTER>'Milestones'|[3]>TODAY&SB_GRPLVL#0"};
}

void fuzz::use(std::string_view file) {
  // Made once, as building a control takes time; each run changes a copy.
  static const gantt::YcConfigurationStorage builtIn = gantt::YcGantt().ConfigurationStorage();
  gantt::YcConfigurationStorage storage = builtIn;
  std::string& text = storage.Configuration;
  // The line break in the key keeps out longer keys that end alike. The '=' is 10 characters
  // behind that break, so the value starts at 11.
  const std::size_t start = text.find('=', text.find("\nCondition=")) + 1;
  text.replace(start, text.find_first_of("\r\n", start) - start, file);
  loadAndDraw(storage);
}
