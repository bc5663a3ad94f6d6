#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "api/yc_api.h"

// What the wrapper uses beside `yc_api.h`, one header for each kind of object. For those that
// have very many, these calls do in one what takes several there, and take lists and texts as they
// are. They have no rules of their own. A trace shows the calls that one stands for, which anybody
// can repeat; it leaves out those that only read.
namespace api {

// AnyObjectAttr::hold: takes a reference, or with a negative change gives one back.
int changeHold(YcClientId, YcHandle object, int32_t change);
// Whether anything shows or holds an object, beside the table of its owner.
int isInUse(YcClientId, YcHandle object, bool* inUse);
// ObjectAttr::id, in a table that wants names.
int setName(YcClientId, YcHandle object, std::u16string_view id);

// The handles in a collection, or of all that a selector finds. Those of a collection may name
// nothing any more.
int getMembersOf(YcClientId, YcHandle object, std::vector<YcHandle>* members);

}  // namespace api
