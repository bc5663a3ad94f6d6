#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"

namespace vocabulary {

enum class DataContainerKind {
  stored = 1,
  suppliedByEntry = 3,   // asks the application for each entry
  suppliedByRecord = 4,  // asks it for all entries at once
};

struct DataContainerAttr : Names<DataContainerAttr, ObjectAttr> {
  static constexpr Get<DataContainerKind> kind{1090};
  static constexpr Set<bool> countsHighlightUses{24081410};
  static constexpr Both<DataContainerAttr> comparedWith{240814136};
  static constexpr Both<int> comparedEntry{240814137};  // −1: all of them
  static constexpr Get<bool> differs{240814138};
  static constexpr Both<int> changed{240814139};  // 1 after each write, until the caller clears it
};

// The form in which an entry of a data container is written or read.
enum class EntryCode {
  // In the text argument.
  anyText = 1,
  text = 1084,
  dateText = 10,              // in the client's date format
  standardDateText = 1398,    // read only: in its format for dates that are shown
  integerText = 227,          // write only
  numberText = 1691,          // a double, in the client's number format
  standardNumberText = 1694,  // read only: in its format for numbers that are shown
  // In the value argument.
  seconds = 11,
  localSeconds = 20,  // as the clocks show them, daylight saving included
  timeObject = 5,     // the handle of a time object
  integer = 1083,
  anyInteger = 226,  // read only
  object = 1026,     // a handle
  kind = 1575,       // read only: an EntryKind
  // Only within the library: localSeconds of an entry that holds a time as such, else 0; and write
  // only, a text that its source tells.
  ownLocalSeconds = -20,
  sourceOfText = -21,
  // In the double argument.
  number = 1692,
};

enum class EntryKind { none = 0, time = 5, integer = 1083, text = 1084, number = 1692 };

// How a supplied container names its record to the application.
enum class RecordKey { tableNumber = 1, userName = 2, userNumber = 3 };

enum class CollectionKind {
  set = 1,      // each handle once
  ordered = 2,  // as they were added, also twice
};

struct CollectionAttr : Names<CollectionAttr, ObjectAttr> {
  static constexpr Set<ProjectAttr> orderByHierarchy{1};
  static constexpr Get<int> size{1};
  static constexpr Get<CollectionKind> kind{2};
};

enum class DictionaryKind {
  byNumber = 1,
  byText = 2,
  byNumberInOrder = 1201,
  byTextInOrder = 1202
};

struct DictionaryAttr : Names<DictionaryAttr, ObjectAttr> {
  static constexpr Get<int> size{1};
  static constexpr Get<DictionaryKind> kind{1088};
};

// A step through the members of something.
enum class Walk {
  next = 1,
  first = 3,
  last = 4,
  previous = 1049,
  firstWithValue = 1053,  // dictionaries
  nextWithValue = 1054,
};

}  // namespace vocabulary
