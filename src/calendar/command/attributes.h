#pragma once

#include <span>

#include "calendar/command/call.h"

namespace calendar {

// What callers can change in an object, or ask of it; null when they cannot.
template <class T>
struct Attribute {
  std::int32_t id;
  void (*set)(T& object, const Call& call);
  void (*get)(T& object, const Call& call);
};

enum class Access { set, get };

// Runs the attribute that the caller names. GsResult::unknownAttribute when the object does not
// have it.
void useAttribute(GsClient& client, const Call& call, Access access);
void useAttribute(GsProject& project, const Call& call, Access access);
void useAttribute(GsNode& node, const Call& call, Access access);
void useAttribute(GsLink& link, const Call& call, Access access);
void useAttribute(GsScheduler& scheduler, const Call& call, Access access);
void useAttribute(GsCalendar& calendar, const Call& call, Access access);
void useAttribute(GsProfile& profile, const Call& call, Access access);
void useAttribute(GsTime& time, const Call& call, Access access);
void useAttribute(GsInterval& interval, const Call& call, Access access);

// The same with the tables in which the attribute can be.
template <class T, class... Tables>
void useAttributeOf(T& object, const Call& call, Access access, const Tables&... tables) {
  const auto runFrom = [&](const auto& table) {
    for (const auto& attribute : table) {
      if (attribute.id != call.params.attribute) continue;
      const auto run = access == Access::set ? attribute.set : attribute.get;
      if (!run) Call::refuse(GsResult::unknownAttribute);
      run(object, call);
      return true;
    }
    return false;
  };
  if (!(runFrom(tables) || ...)) Call::refuse(GsResult::unknownAttribute);
}

inline foundation::KlRObj& refOf(KlObject& object) {
  return dynamic_cast<foundation::KlRObj&>(object);
}

// Of an activity or a link.
inline GsProject& projectOf(KlObject& object) {
  return dynamic_cast<GsProject&>(*refOf(object).getTableManager());
}

// The number that callers keep with an object; the pointer commands pass all of its 64 bits.
inline constexpr Attribute<KlObject> kUserNumber[] = {
    {GsObjectAttr::userValue,
     [](KlObject& object, const Call& call) { refOf(object).setUserNumber(call.params.value); },
     [](KlObject& object, const Call& call) {
       call.result() = static_cast<std::int32_t>(refOf(object).getUserNumber());
     }},
};

}  // namespace calendar
