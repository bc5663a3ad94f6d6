#pragma once

#include "app/engine_names.h"

// All records of a document: from its interface's data file and back, or from another document.
namespace app {

class RyDataTableHandler;

// Enters the records into their tables. Those that are refused, and values that stay texts for not
// fitting their fields, give one message together. False, after a message, when there is a file
// that can't be read.
bool readDataFile(RyDataTableHandler& tables, GfProject& project);

// False after a message; a former file of that name is then as it was.
bool writeDataFile(const RyDataTableHandler& tables, const GfProject& project);

// Enters the records of another document with the same tables. They are saved as those would be.
void copyRecords(const RyDataTableHandler& from, RyDataTableHandler& tables, GfProject& project);

}  // namespace app
