#pragma once

#include <algorithm>
#include <cstdint>

#include "calendar/command/gs_command.h"

namespace calendar {

// A function for each command. They answer 0 or the code of the failure. Handles are 0 for none;
// texts end with a zero and can be null; a buffer has room for so many units, the zero included.

template <std::int32_t code>
struct GsCreate {
  std::int32_t operator()(std::int32_t client, std::int32_t project, std::int32_t kind,
                          std::int32_t* newHandle) const {
    GsCommandParams params{
        .client = client, .object = project, .kind = kind, .newHandle = newHandle};
    return gsExecuteCommand(code, params);
  }
};

template <std::int32_t code>
struct GsDelete {
  std::int32_t operator()(std::int32_t client, std::int32_t object) const {
    GsCommandParams params{.client = client, .object = object};
    return gsExecuteCommand(code, params);
  }
};

template <std::int32_t code>
struct GsSetAttr {
  std::int32_t operator()(std::int32_t client, std::int32_t object, std::int32_t attribute,
                          std::int32_t value, const char16_t* text = nullptr) const {
    GsCommandParams params{
        .client = client, .object = object, .attribute = attribute, .value = value, .text = text};
    return gsExecuteCommand(code, params);
  }
};

template <std::int32_t code>
struct GsGetAttr {
  std::int32_t operator()(std::int32_t client, std::int32_t object, std::int32_t attribute,
                          std::int32_t* result, std::int32_t bufferSize = 0,
                          char16_t* buffer = nullptr) const {
    if (bufferSize > 0) buffer[0] = u'\0';
    GsCommandParams params{.client = client,
                           .object = object,
                           .attribute = attribute,
                           .result = result,
                           .text = foundation::KlString::borrow(
                               buffer, static_cast<std::size_t>(std::max(bufferSize, 0)))};
    return gsExecuteCommand(code, params);
  }
};

template <std::int32_t code>
struct GsSetPointer {
  std::int32_t operator()(std::int32_t client, std::int32_t object, std::int32_t attribute,
                          std::int64_t value) const {
    GsCommandParams params{
        .client = client, .object = object, .attribute = attribute, .longValue = value};
    return gsExecuteCommand(code, params);
  }
};

template <std::int32_t code>
struct GsChangeMember {
  std::int32_t operator()(std::int32_t client, std::int32_t container, std::int32_t mode,
                          std::int32_t qualifier, std::int32_t member) const {
    GsCommandParams params{.client = client,
                           .object = container,
                           .attribute = mode,
                           .value = qualifier,
                           .value2 = member};
    return gsExecuteCommand(code, params);
  }
};

inline std::int32_t gsCreateClient(std::int32_t* newHandle) {
  return GsCreate<1>()(0, 0, 0, newHandle);
}
inline std::int32_t gsCreateClientEx(std::int32_t* newHandle, std::int32_t kind) {
  return GsCreate<1>()(0, 0, kind, newHandle);
}
inline constexpr GsDelete<2> gsDeleteClient;
inline constexpr GsCreate<3> gsCreateProject;
inline constexpr GsSetAttr<4> gsSetProjectAttr;
inline constexpr GsGetAttr<5> gsGetProjectAttr;
inline constexpr GsDelete<6> gsDeleteProject;
inline constexpr GsCreate<7> gsCreateNode;
inline constexpr GsSetAttr<8> gsSetNodeAttr;
inline constexpr GsGetAttr<9> gsGetNodeAttr;
inline constexpr GsDelete<10> gsDeleteNode;
inline constexpr GsCreate<11> gsCreateLink;
inline constexpr GsSetAttr<12> gsSetLinkAttr;
inline constexpr GsGetAttr<13> gsGetLinkAttr;
inline constexpr GsDelete<14> gsDeleteLink;
inline constexpr GsCreate<15> gsCreateScheduler;
inline std::int32_t gsSchedule(std::int32_t client, std::int32_t scheduler, std::int32_t project) {
  GsCommandParams params{.client = client, .object = scheduler, .value = project};
  return gsExecuteCommand(16, params);
}
inline constexpr GsDelete<17> gsDeleteScheduler;
inline constexpr GsCreate<18> gsCreateCalendar;
inline constexpr GsSetAttr<19> gsSetCalendarAttr;
inline constexpr GsGetAttr<20> gsGetCalendarAttr;
inline constexpr GsDelete<21> gsDeleteCalendar;
inline constexpr GsCreate<22> gsCreateProfile;
inline constexpr GsSetAttr<24> gsSetProfileAttr;
inline constexpr GsGetAttr<25> gsGetProfileAttr;
inline constexpr GsDelete<26> gsDeleteProfile;
inline constexpr GsSetAttr<27> gsSetSchedulerAttr;
inline constexpr GsGetAttr<28> gsGetSchedulerAttr;
inline constexpr GsCreate<29> gsCreateTime;
inline constexpr GsSetAttr<30> gsSetTimeAttr;
inline constexpr GsGetAttr<31> gsGetTimeAttr;
inline constexpr GsDelete<32> gsDeleteTime;
inline constexpr GsSetAttr<33> gsSetClientAttr;
inline constexpr GsGetAttr<34> gsGetClientAttr;
inline constexpr GsSetPointer<35> gsSetClientPtrAttr;
inline constexpr GsCreate<36> gsCreateInterval;
inline constexpr GsSetAttr<37> gsSetIntervalAttr;
inline constexpr GsGetAttr<38> gsGetIntervalAttr;
inline constexpr GsDelete<39> gsDeleteInterval;
inline constexpr GsChangeMember<40> gsAddMember;
inline constexpr GsChangeMember<41> gsRemoveMember;
// `value` is a time or an interval; `result` also gives the amount to add or subtract.
inline std::int32_t gsCalcWithCalendar(std::int32_t client, std::int32_t calendar,
                                       std::int32_t operation, std::int32_t value,
                                       std::int32_t unit, std::int32_t* result) {
  GsCommandParams params{.client = client,
                         .object = calendar,
                         .attribute = operation,
                         .value = value,
                         .value2 = unit,
                         .result = result};
  return gsExecuteCommand(42, params);
}
inline constexpr GsSetPointer<43> gsSetObjectPtrAttr;
inline std::int32_t gsGetObjectPtrAttr(std::int32_t client, std::int32_t object,
                                       std::int32_t attribute, std::int64_t* result) {
  GsCommandParams params{
      .client = client, .object = object, .attribute = attribute, .longResult = result};
  return gsExecuteCommand(44, params);
}

}  // namespace calendar
