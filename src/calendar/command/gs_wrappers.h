/*
 * Offers the commands as calls with named arguments. Each template packs its arguments into a
 * GsCommandParams and passes it to gsExecuteCommand with the code that is its template argument;
 * the answer goes back unchanged. The inline constants are objects without state that are called
 * like functions; real functions stand where the arguments differ from those of the templates. The
 * field that an argument lands in has to be the one that the command reads, so both sides change
 * together.
 */
#pragma once

#include <algorithm>
#include <cstdint>

#include "calendar/command/gs_command.h"

namespace calendar {

// A function for each command. They answer 0 or the code of the failure. Handles are 0 for none;
// texts end with a zero and can be null; a buffer has room for so many units, the zero included.

template <GsCommand code>
struct GsCreate {
  // `project` becomes the owner of the new object; createProject and createScheduler make objects
  // that stand alone and have no use for it. `kind` picks the class of a profile or a time, and
  // the type of a link.
  std::int32_t operator()(std::int32_t client, std::int32_t project, std::int32_t kind,
                          std::int32_t* newHandle) const {
    GsCommandParams params{
        .client = client, .object = project, .kind = kind, .newHandle = newHandle};
    return gsExecuteCommand(code, params);
  }
};

template <GsCommand code>
struct GsDelete {
  // `client` is the caller and `object` is what goes, so a client that ends itself passes its
  // handle twice.
  std::int32_t operator()(std::int32_t client, std::int32_t object) const {
    GsCommandParams params{.client = client, .object = object};
    return gsExecuteCommand(code, params);
  }
};

template <GsCommand code>
struct GsSetAttr {
  std::int32_t operator()(std::int32_t client, std::int32_t object, std::int32_t attribute,
                          std::int32_t value, const char16_t* text = nullptr) const {
    GsCommandParams params{
        .client = client, .object = object, .attribute = attribute, .value = value, .text = text};
    return gsExecuteCommand(code, params);
  }
};

template <GsCommand code>
struct GsGetAttr {
  std::int32_t operator()(std::int32_t client, std::int32_t object, std::int32_t attribute,
                          std::int32_t* result, std::int32_t bufferSize = 0,
                          char16_t* buffer = nullptr) const {
    // Comes before the command, so that one that fails without writing a text leaves an empty one
    // and not what was there before. With a positive size `buffer` must not be null.
    if (bufferSize > 0) buffer[0] = u'\0';
    // The text borrows `buffer`, which therefore has to last for the whole call. A negative size
    // counts as 0: cast as it is, -1 would become the largest size_t.
    GsCommandParams params{.client = client,
                           .object = object,
                           .attribute = attribute,
                           .result = result,
                           .text = foundation::KlString::borrow(
                               buffer, static_cast<std::size_t>(std::max(bufferSize, 0)))};
    return gsExecuteCommand(code, params);
  }
};

template <GsCommand code>
struct GsSetPointer {
  std::int32_t operator()(std::int32_t client, std::int32_t object, std::int32_t attribute,
                          std::int64_t value) const {
    // Goes into longValue, which has the 64 bits that a pointer can need: for errorCallback
    // setClientPointer casts the number back to a function.
    GsCommandParams params{
        .client = client, .object = object, .attribute = attribute, .longValue = value};
    return gsExecuteCommand(code, params);
  }
};

template <GsCommand code>
struct GsChangeMember {
  std::int32_t operator()(std::int32_t client, std::int32_t container, std::int32_t mode,
                          std::int32_t qualifier, std::int32_t member) const {
    // These have no fields of their own: the mode travels as attribute, the qualifier as value and
    // the handle of the member as value2.
    GsCommandParams params{.client = client,
                           .object = container,
                           .attribute = mode,
                           .value = qualifier,
                           .value2 = member};
    return gsExecuteCommand(code, params);
  }
};

inline std::int32_t gsCreateClient(std::int32_t* newHandle) {
  // There may be no client to name yet. serve takes createClient before it looks at the client
  // handle, so 0 is enough.
  return GsCreate<GsCommand::createClient>()(0, 0, 0, newHandle);
}
inline std::int32_t gsCreateClientEx(std::int32_t* newHandle, std::int32_t kind) {
  return GsCreate<GsCommand::createClient>()(0, 0, kind, newHandle);
}
inline constexpr GsDelete<GsCommand::deleteClient> gsDeleteClient;
inline constexpr GsCreate<GsCommand::createProject> gsCreateProject;
inline constexpr GsSetAttr<GsCommand::setProjectAttr> gsSetProjectAttr;
// A start or end read here is the scheduled one, not the one given with gsSetProjectAttr.
inline constexpr GsGetAttr<GsCommand::getProjectAttr> gsGetProjectAttr;
inline constexpr GsDelete<GsCommand::deleteProject> gsDeleteProject;
inline constexpr GsCreate<GsCommand::createNode> gsCreateNode;
inline constexpr GsSetAttr<GsCommand::setNodeAttr> gsSetNodeAttr;
inline constexpr GsGetAttr<GsCommand::getNodeAttr> gsGetNodeAttr;
inline constexpr GsDelete<GsCommand::deleteNode> gsDeleteNode;
// The ends are not given here; gsSetLinkAttr sets them one at a time.
inline constexpr GsCreate<GsCommand::createLink> gsCreateLink;
inline constexpr GsSetAttr<GsCommand::setLinkAttr> gsSetLinkAttr;
inline constexpr GsGetAttr<GsCommand::getLinkAttr> gsGetLinkAttr;
inline constexpr GsDelete<GsCommand::deleteLink> gsDeleteLink;
inline constexpr GsCreate<GsCommand::createScheduler> gsCreateScheduler;
inline std::int32_t gsSchedule(std::int32_t client, std::int32_t scheduler, std::int32_t project) {
  // A code other than 0 from the scheduler itself comes back as the answer.
  GsCommandParams params{.client = client, .object = scheduler, .value = project};
  return gsExecuteCommand(GsCommand::schedule, params);
}
inline constexpr GsDelete<GsCommand::deleteScheduler> gsDeleteScheduler;
inline constexpr GsCreate<GsCommand::createCalendar> gsCreateCalendar;
inline constexpr GsSetAttr<GsCommand::setCalendarAttr> gsSetCalendarAttr;
inline constexpr GsGetAttr<GsCommand::getCalendarAttr> gsGetCalendarAttr;
inline constexpr GsDelete<GsCommand::deleteCalendar> gsDeleteCalendar;
inline constexpr GsCreate<GsCommand::createProfile> gsCreateProfile;
inline constexpr GsSetAttr<GsCommand::setProfileAttr> gsSetProfileAttr;
inline constexpr GsGetAttr<GsCommand::getProfileAttr> gsGetProfileAttr;
inline constexpr GsDelete<GsCommand::deleteProfile> gsDeleteProfile;
inline constexpr GsSetAttr<GsCommand::setSchedulerAttr> gsSetSchedulerAttr;
inline constexpr GsGetAttr<GsCommand::getSchedulerAttr> gsGetSchedulerAttr;
inline constexpr GsCreate<GsCommand::createTime> gsCreateTime;
inline constexpr GsSetAttr<GsCommand::setTimeAttr> gsSetTimeAttr;
inline constexpr GsGetAttr<GsCommand::getTimeAttr> gsGetTimeAttr;
inline constexpr GsDelete<GsCommand::deleteTime> gsDeleteTime;
// Changes the settings of `client`. `object` still has to be found, but which object it is makes
// no difference.
inline constexpr GsSetAttr<GsCommand::setClientAttr> gsSetClientAttr;
inline constexpr GsGetAttr<GsCommand::getClientAttr> gsGetClientAttr;
inline constexpr GsSetPointer<GsCommand::setClientPtrAttr> gsSetClientPtrAttr;
inline constexpr GsCreate<GsCommand::createInterval> gsCreateInterval;
inline constexpr GsSetAttr<GsCommand::setIntervalAttr> gsSetIntervalAttr;
inline constexpr GsGetAttr<GsCommand::getIntervalAttr> gsGetIntervalAttr;
inline constexpr GsDelete<GsCommand::deleteInterval> gsDeleteInterval;
inline constexpr GsChangeMember<GsCommand::addMember> gsAddMember;
inline constexpr GsChangeMember<GsCommand::removeMember> gsRemoveMember;
// `value` is a time or an interval; `result` also gives the amount to add or subtract.
inline std::int32_t gsCalcWithCalendar(std::int32_t client, std::int32_t calendar,
                                       std::int32_t operation, std::int32_t value,
                                       std::int32_t unit, std::int32_t* result) {
  // The operation travels as attribute and the unit as value2. Since `result` also brings an
  // amount in, callers have to fill it before they add or subtract.
  GsCommandParams params{.client = client,
                         .object = calendar,
                         .attribute = operation,
                         .value = value,
                         .value2 = unit,
                         .result = result};
  return gsExecuteCommand(GsCommand::calcWithCalendar, params);
}
inline constexpr GsSetPointer<GsCommand::setObjectPtrAttr> gsSetObjectPtrAttr;
inline std::int32_t gsGetObjectPtrAttr(std::int32_t client, std::int32_t object,
                                       std::int32_t attribute, std::int64_t* result) {
  // Uses longResult, because getUserValue puts its number there and leaves `result` alone.
  GsCommandParams params{
      .client = client, .object = object, .attribute = attribute, .longResult = result};
  return gsExecuteCommand(GsCommand::getObjectPtrAttr, params);
}

}  // namespace calendar
