#pragma once

#include <span>

#include "api/yc_api.h"
#include "engine/core/call.h"
#include "foundation/core/entry_value.h"
#include "vocabulary/data.h"

// The entries of records. These are the functions behind ycReadTCEntryEx and its like; a text comes
// and goes without a buffer of the caller's, see TextBuffer::whole.
namespace api::entries {

// Of a container: any one, or with more codes a stored one.
int readAny(YcClientId, YcHandle container, int32_t index, vocabulary::EntryCode,
            const engine::Outputs&);
int read(YcClientId, YcHandle container, int32_t index, vocabulary::EntryCode,
         const engine::Outputs&);
// Through an object that shows data. The field says the container too.
int readOf(YcClientId, YcHandle object, int32_t field, vocabulary::EntryCode,
           const engine::Outputs&);

// What is written: one of them, as the code says. A text without any data is none.
struct Value {
  int32_t integer = 0;
  std::u16string_view text = {};
  double number = 0;
  foundation::TextSource* source = nullptr;
};
int write(YcClientId, YcHandle container, int32_t index, vocabulary::EntryCode, const Value&);
int writeOf(YcClientId, YcHandle object, int32_t field, vocabulary::EntryCode, const Value&);
// Many of one container, such as all of a new record.
struct Entry {
  int32_t index;
  vocabulary::EntryCode code;
  Value value;
};
int writeAll(YcClientId, YcHandle container, std::span<const Entry>);

// Its place in the order of records, in which bars with the same dates are packed.
int setNumber(YcClientId, YcHandle container, uint64_t number);

// Gives a node, a link or a box the containers that it shows under these indexes, while 0 is the
// selected one. A container of 0 is none.
struct ContainerAt {
  int32_t index;
  YcHandle container;
};
int setContainers(YcClientId, YcHandle object, std::span<const ContainerAt>);
int getContainer(YcClientId, YcHandle object, int32_t index, YcHandle* container);

}  // namespace api::entries

namespace api {

// ycCreateTC, with the first reference.
int createHeldContainer(YcClientId, YcHandle project, int32_t kind, YcHandle* container);

}  // namespace api
