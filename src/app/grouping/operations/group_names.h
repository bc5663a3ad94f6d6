#pragma once

#include "app/engine_names.h"

// The values of groups by levels as people write them. A group itself knows its value in the one
// form that the engine gives it.
namespace app {

class RyBarGroup;
class RyGroupHandler;

// As setGroupString takes it: a date is written in the format of its field.
Text getGroupString(const RyBarGroup& group);
// Gives a group, and every record below it, another value. False for an empty text, for that of a
// sibling, and for a group that has no record in the table of its field. A text that the field
// can't take is also the view's last error.
bool setGroupString(RyGroupHandler& groups, RyBarGroup& group, const Text& name);
// The first subgroup that has this value, in either form; null for none.
RyBarGroup* findSubgroupByString(const RyBarGroup& parent, const Text& name);

}  // namespace app
