#pragma once

#include <vector>

#include "app/engine_names.h"
#include "app/print/print_options.h"

namespace app {

class RyClient;

// A page layout and the print object's options as a text: one line "key=value" for each setting.
class PrintSettings {
 public:
  PrintSettings(RyClient& client, GfPageLayout& layout, PrintOptions& options);

  // The layout starts from its defaults; the options keep what the text doesn't name. Keys ignore
  // case, the first line of a key counts, and an empty value counts only for a text of the layout.
  void read(TextView text);
  // Always the same keys in the same order. Options that the last text didn't name are empty.
  Text write() const;

  // What the keys are read into and written from.
  struct Subject {
    RyClient& client;
    GfPageLayout& layout;
    PrintOptions& options;
  };

 private:
  Subject subject_;
  std::vector<bool> wasRead_;  // for each key
};

}  // namespace app
