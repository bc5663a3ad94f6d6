#pragma once

#include <span>

#include "api/commands/command.h"
#include "vocabulary/data.h"

// The entries of records, for callers in C++ that read and write them all the time. These are the
// functions behind ycReadTCEntryEx and its like; a text comes and goes without a buffer of the
// caller's, see TextBuffer::whole.
namespace api::entries {

// Of a container: any one, or with more codes a stored one.
int readAny(YcClientId, Handle container, int32_t index, EntryCode, const Outputs&);
int read(YcClientId, Handle container, int32_t index, EntryCode, const Outputs&);
// Through an object that shows data. The field says the container too.
int readOf(YcClientId, Handle object, int32_t field, EntryCode, const Outputs&);

// What is written: one of the three, as the code says. A text without any data is none.
struct Value {
  int32_t integer = 0;
  std::u16string_view text = {};
  double number = 0;
};
int write(YcClientId, Handle container, int32_t index, EntryCode, const Value&);
int writeOf(YcClientId, Handle object, int32_t field, EntryCode, const Value&);
// Many of one container, such as all of a new record.
struct Entry {
  int32_t index;
  EntryCode code;
  Value value;
};
int writeAll(YcClientId, Handle container, std::span<const Entry>);

// Gives a node, a link or a box the container that it shows under this index. Which index is
// selected doesn't matter, and stays. 0 is none.
int setContainer(YcClientId, Handle object, int32_t index, Handle container);
int getContainer(YcClientId, Handle object, int32_t index, Handle* container);
// Several at once, such as those of a new object.
struct ContainerAt {
  int32_t index;
  Handle container;
};
int setContainers(YcClientId, Handle object, std::span<const ContainerAt>);

}  // namespace api::entries
