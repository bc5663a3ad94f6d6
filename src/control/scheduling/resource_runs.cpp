/*
 * Starts the resource engine for two public schedulers, one for nodes and one for tables, and sets
 * its numbered parameters. Run and Process both end in runResourceScheduling, which turns the
 * engine's result into an exception, a message or a plain true or false. They share the project's
 * settings, including the mode: Process switches it to tables and back, and Run counts on finding
 * it at nodes. Parameters are looked up by code in lists that lead either to a setting or to a
 * parameter number.
 */
#include <algorithm>
#include <span>
#include <variant>

#include "app/base/messenger.h"
#include "app/model/document/project.h"
#include "app/planning/resource_scheduler.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/resource_scheduling.h"
#include "control/base/binding.h"
#include "control/gantt/session.h"
#include "gantt/events.h"
#include "gantt/resource_scheduler.h"

namespace gantt {

using namespace detail;

namespace {

// Results

// The numbers of the texts; 0 where that scheduler only answers false.
struct RunFailure {
  ScheduleResultEnum result;
  void (*refuse)(TextView message);
  int textForNodes;
  int textForTables;
};

template <class Exception>
constexpr RunFailure failureAs(ScheduleResultEnum result, int textForTables = kTextOf<Exception>) {
  // This relies on the order of the enumerators: results up to alreadyRunning get a text for
  // nodes, and later ones get 0. Moving an enumerator across that border changes whether Run
  // refuses or just answers false.
  const bool concernsNodes = result <= ScheduleResultEnum::alreadyRunning;
  return {result, refuseWith<Exception>, concernsNodes ? kTextOf<Exception> : 0, textForTables};
}

// These replace the exception's own text for the tables' scheduler only; the text for nodes stays
// that of the exception.
constexpr int kNamedFieldNotSetText = 18410;
constexpr int kNamedFieldOutOfRangeText = 18409;
constexpr int kProcessIsRunningText = 18413;

using Outcome = ScheduleResultEnum;
// A result without a row, such as failed, raises no exception and leaves only the answer of the
// run.
constexpr RunFailure kRunFailures[] = {
    failureAs<YcResourceSchedulingDLLNotFoundException>(Outcome::libraryNotFound),
    failureAs<YcResourceSchedulingWrongDLLVersionException>(Outcome::wrongLibraryVersion),
    failureAs<YcResourceSchedulingCyclicStructureException>(Outcome::cyclic),
    failureAs<YcResourceSchedulingDataFieldIndexNotSetException>(Outcome::fieldNotSet,
                                                                 kNamedFieldNotSetText),
    failureAs<YcResourceSchedulingDataFieldIndexOutOfRangeException>(Outcome::fieldOutOfRange,
                                                                     kNamedFieldOutOfRangeText),
    failureAs<YcResourceSchedulingConcurrencyForbiddenException>(Outcome::alreadyRunning,
                                                                 kProcessIsRunningText),
    failureAs<YcResourceSchedulingDataTableNotFoundException>(Outcome::tableNotFound),
    failureAs<YcResourceSchedulingGroupResourceDataTableNotDeclaredException>(
        Outcome::groupTableNotDeclared),
    failureAs<YcResourceSchedulingNotAvailableForTimingResourcesException>(
        Outcome::notForTimingResources),
};

// What the texts without places for values are about: those for nodes, and that for a circle.
Text subjectOf(const ScheduleResult& result) {
  switch (result.result) {
    case Outcome::cyclic:
      return result.setting;
    case Outcome::fieldNotSet:
      return result.setting.starts_with(u"ResourceName")
                 ? u"ResourceNameNodeDataField"
                 : u"two of ResultStartDate-, ResultEndDate- and ResultDurationNodeDataField";
    // Indexes start at 0, so with a fieldCount of 12 the text names 11 as the last one.
    case Outcome::fieldOutOfRange:
      return formatText(u"%1, where the last one of \"%2\" is %3",
                        {toText(result.field), result.table, toText(result.fieldCount - 1)});
    default:
      return {};
  }
}

// The setting "ResourceName(3)" is the property "ResourceNameFieldIndex(3)".
Text messageOfRun(int text, const ScheduleResult& result) {
  constexpr TextView kEnding = u"FieldIndex";
  Text pattern(loadString(text));
  // A text with no % has no place for values, so the subject follows it in brackets. One that has
  // places is filled further down, even if there is a subject.
  if (const Text subject = subjectOf(result);
      !subject.empty() && pattern.find(u'%') == Text::npos) {
    return formatText(u"%1 (%2)", {pattern, subject});
  }
  TextView setting = result.setting;
  // In "ResourceName(3)" the bracket is found at 12, so "(3)" goes into the pattern right behind
  // "FieldIndex", and "ResourceName" remains as the value. The insertion has to come first, as the
  // cut takes the bracket away from the setting. Unless both are found, pattern and setting stay
  // as they are.
  if (const std::size_t ending = pattern.find(kEnding), type = setting.find(u'(');
      ending != Text::npos && type != Text::npos) {
    pattern.insert(ending + kEnding.size(), setting.substr(type));
    setting = setting.substr(0, type);
  }
  // The order of the values has to suit the numbered places in the loaded text; tableNotFound puts
  // the table first.
  switch (result.result) {
    case Outcome::fieldOutOfRange:
      return formatText(pattern,
                        {setting, toText(result.field), toText(result.fieldCount), result.table});
    case Outcome::tableNotFound:
      return formatText(pattern, {result.table, setting});
    default:
      return formatText(pattern, {setting, result.table});
  }
}

// False alone doesn't say why. Whoever hears the warnings or reads the status knows it otherwise.
void explainFailure(Binding& bound, const ScheduleResult& result) {
  const ResSchedSettings& settings = bound.project().getParameterData().getResSchedSettings();
  // The table is preferred to the setting. When the result names neither, a message appears only
  // if the status has no field, which a negative index stands for, and no handler listens for
  // warnings.
  const Text& subject = result.table.empty() ? result.setting : result.table;
  if (!subject.empty()) {
    KlBAMessenger::showError(formatText(
        u"Nothing is planned: the engine cannot take the values for \"%1\".", {subject}));
  } else if (settings[ResSchedFieldSettingEnum::operationResultStatus] < 0 &&
             !bound.control().hasHandlerOf<YcResourceSchedulingWarningEventArgs>()) {
    KlBAMessenger::showError(
        u"Not all is planned. A handler of YcResourceSchedulingWarning learns what isn't, and "
        u"why.");
  }
}

// The member pointer picks the column of texts, so both schedulers share this loop.
bool runResourceScheduling(Binding& bound, int RunFailure::*text) {
  bound.control().endLoading();
  const ScheduleResult result = RyResourceScheduler::run(bound.chart());
  for (const RunFailure& failure : kRunFailures) {
    // A result whose text is 0 passes the loop without an exception and ends as false below.
    if (failure.result == result.result && failure.*text != 0) {
      failure.refuse(messageOfRun(failure.*text, result));
    }
  }
  if (result.result == Outcome::failed) explainFailure(bound, result);
  return result.result == Outcome::scheduled;
}

// Internal parameters

// Each code stands for a setting, or for a value of the keys "Param…".
struct InternalParam {
  int code;
  // The type held here decides how the value is stored: an enumerator indexes the project's
  // settings, and a plain number is the parameter for setResSchedParam.
  std::variant<ResSchedIntSettingEnum, ResSchedFieldSettingEnum, int> target;
};

// Code 3520 with the value 1, for example, sets parameter 352 to 1.
constexpr InternalParam kParamsOfBoth[] = {
    {3001, ResSchedIntSettingEnum::toleranceOnReleaseDates},
    {3002, ResSchedIntSettingEnum::toleranceOnDueDates},
    {4224, ResSchedIntSettingEnum::toleranceOnStartLocks},
    {5906, ResSchedIntSettingEnum::resourceDescriptionFile},
    {5907, ResSchedIntSettingEnum::compactDebugDump},
    {2802, 282},  // tasks are left out with those that they are linked to
    {3520, 352},  // the kind of run
    {3872, 382},  // how the largest load is meant
};
// Only the tables' scheduler searches this list, so the other one ignores these codes.
constexpr InternalParam kParamsOfTables[] = {
    {5901, ResSchedIntSettingEnum::userParameterRows},
    {5902, ResSchedIntSettingEnum::userParameterColumns},
    {5903, ResSchedIntSettingEnum::internalMultiplier},
    {5904, ResSchedIntSettingEnum::resultTimesInWholeSteps},
    {5905, ResSchedIntSettingEnum::eliminateUnusedResources},
    {5908, ResSchedIntSettingEnum::oneTaskPerOperation},
    {5909, ResSchedFieldSettingEnum::operationResultResourceName},
    {5910, ResSchedFieldSettingEnum::operationResultResourceID},
    {1370, 132},  // how the operations of a task share a resource
    {3441, 341},  // this and the next are not read by the engine
    {3599, 351},
};

// Chosen for plain numbers: where both overloads fit an int equally well, C++ prefers the one that
// is no template.
void setInternalTarget(Binding& bound, int param, int value) {
  KlBAIniFile ini(bound.control().holder());
  setResSchedParam(ini, param, value);
}

void setInternalTarget(Binding& bound, auto setting, int value) {
  bound.project().getParameterData().changeResSchedSettings()[setting] = value;
}

void setInternalParam(Binding& bound, std::span<const InternalParam> params, int code, int value) {
  const auto found = std::ranges::find(params, code, &InternalParam::code);
  // An unknown code is dropped without a refusal, which lets a caller try one list after the other
  // with the same code.
  if (found == params.end()) return;
  // The lambda is instantiated for each type in the variant, so the overload follows from what the
  // row holds.
  std::visit([&](auto target) { setInternalTarget(bound, target, value); }, found->target);
}

std::optional<std::string> operationAtEnd(const Handle& scheduler, const std::string& taskID,
                                          RyResourceScheduler::TaskEnd end) {
  return call(scheduler, [&](Binding& bound) {
    const Text id =
        RyResourceScheduler::findOperationOfTask(bound.project(), fromUtf8(taskID), end);
    // An empty ID counts as no operation and becomes nullopt.
    return id.empty() ? std::nullopt : std::optional(toUtf8(id));
  });
}

}  // namespace

YcResourceScheduler1 YcGantt::ResourceScheduler1() const {
  return call(*this, [](ActXBaseControl& control) {
    return handleFor<YcResourceScheduler1>(std::make_shared<Binding>(control));
  });
}

YcResourceScheduler2 YcGantt::ResourceScheduler2() const {
  return call(*this, [](ActXBaseControl& control) {
    return handleFor<YcResourceScheduler2>(std::make_shared<Binding>(control));
  });
}

bool YcResourceScheduler1::Run() const {
  return call(*this, [](Binding& bound) {
    return runResourceScheduling(bound, &RunFailure::textForNodes);
  });
}

bool YcResourceScheduler2::Process() const {
  return call(*this, [](Binding& bound) {
    const auto setMode = [&](ResSchedMode mode) {
      setInternalTarget(bound, ResSchedIntSettingEnum::schedulerMode, static_cast<int>(mode));
    };
    setMode(ResSchedMode::tables);
    // This restores the mode on every way out, also when a refusal throws. Without it the next Run
    // would start in the mode for tables.
    const OnExit back([&] { setMode(ResSchedMode::nodes); });
    return runResourceScheduling(bound, &RunFailure::textForTables);
  });
}

std::optional<std::string> YcResourceScheduler2::DetermineIDOfFirstOperationByTaskID(
    const std::string& taskID) const {
  return operationAtEnd(*this, taskID, RyResourceScheduler::TaskEnd::first);
}

std::optional<std::string> YcResourceScheduler2::DetermineIDOfLastOperationByTaskID(
    const std::string& taskID) const {
  return operationAtEnd(*this, taskID, RyResourceScheduler::TaskEnd::last);
}

void YcResourceScheduler1::SetInternalParam(int code, int value) const {
  call(*this, [&](Binding& bound) { setInternalParam(bound, kParamsOfBoth, code, value); });
}

// The lowest codes name the values of the keys themselves.
void YcResourceScheduler2::SetInternalParam(int code, int value) const {
  constexpr int kHighestPlainCode = 512;
  constexpr int kValuesOfKey = 2;
  call(*this, [&](Binding& bound) {
    setInternalParam(bound, kParamsOfBoth, code, value);
    setInternalParam(bound, kParamsOfTables, code, value);
    // This admits 352, as its last digit is at most 2, but neither 353 nor 520. Negative codes
    // need their own test, because their remainder is never positive and would pass the last
    // condition. The codes in the lists all lie above 512 and none is in both, so at most one of
    // the three steps stores anything.
    const bool isPlain = code >= 0 && code <= kHighestPlainCode && code % 10 <= kValuesOfKey;
    if (isPlain) setInternalTarget(bound, code, value);
  });
}

void YcResourceScheduler2::SetInternalConnection(int table, int index, int source, int column,
                                                 int kind) const {
  call(*this, [&](Binding& bound) {
    KlBAIniFile ini(bound.control().holder());
    setResSchedFieldConnection(ini, table, static_cast<uint8_t>(index),
                               {source, column, static_cast<ResSchedFieldConnection::Kind>(kind)});
  });
}

void YcResourceScheduler2::SetInternalParam2(int index, const std::string& text) const {
  call(*this, [&](Binding& bound) {
    KlBAIniFile ini(bound.control().holder());
    setResSchedUGParam(ini, index, fromUtf8(text));
  });
}

}  // namespace gantt
