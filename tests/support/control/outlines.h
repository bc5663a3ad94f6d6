/*
 * Lets tests run against three configurations that all turn grouping on.
 */
#pragma once

#include "support/control/random_changes.h"

namespace support {

// In the order of `kOutlines`, so that `byParents` is 1, the index of "Parents".
enum class Outline { byCodes, byParents, byLevels };

// How field 6 of the tasks tells their places.
inline const Variant kOutlines[] = {
    {"Codes", "[Grouping]\nGroupingOn=YES\n"},
    {"Parents",
     "[Grouping]\nGroupingOn=YES\n[Parameter]\nStructureType=PARENT-CHILD\n"
     "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n"},
    {"Levels",
     "[Grouping]\nGroupingOn=YES\n[Parameter]\nStructureType=LEVEL\n"
     "[EncryptedDataFieldIDs]\nIF_SC2=6\n"},
};

}  // namespace support
