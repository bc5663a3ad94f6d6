#pragma once

#include "app/base/files/text_file.h"

namespace app {

// The text of a file, and how it is stored, so that it can be written back in the same way. New
// files are UTF-8, and plain ASCII counts as that.
struct WholeFile {
  Text text = {};
  Encoding encoding = Encoding::utf8;
  bool hasByteOrderMark = false;
  int strayLine = 0;  // the first with bytes that are no UTF-8, in a text of UTF-8
};

// These throw what text_file.h throws.
WholeFile readWholeFile(TextView name);
WholeFile readWholeFileIfThere(TextView name);  // else a new one
// A text that its encoding can't hold gets a wider one. The file appears when the caller closes it.
void writeWholeFile(KlBAStdioTextFile& file, TextView name, WholeFile contents);

}  // namespace app
