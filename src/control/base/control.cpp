/*
 * Sets up a control, frames the calls made to it and takes it apart again. `open` builds the
 * object and runs `start` as its first call; runFrame translates failures and, for the outermost
 * call, raises pending events and reports messages. The counter openCalls_ tells that call from
 * nested ones, such as those made by an event handler. Filters that lack input are only noted by
 * name and asked about later. Suspensions of updates are counted too, and finishChanges releases
 * what is left of them before it settles the chart.
 */
#include "control/base/control.h"

#include <chrono>
#include <cstdio>
#include <system_error>
#include <unordered_set>

#include "app/appearance/boxes/box_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/files/download.h"
#include "app/base/files/file_access.h"
#include "app/calendars/calendar_handler.h"
#include "app/data/record.h"
#include "app/filters/filter_handler.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/records/logic_module.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "control/base/bar_control.h"
#include "control/base/element.h"
#include "control/dialogs/dialog_host.h"
#include "control/dialogs/filter_editing.h"
#include "foundation/core/error.h"
#include "gantt/events.h"

namespace gantt::detail {
namespace {

// Those of the public classes, of handlers and for lack of memory stay as they are.
std::exception_ptr asPublicException() {
  // Has to be called from within a catch block: the bare `throw` below rethrows the exception
  // being handled, and without one it would end the program.
  const auto internal = [](const std::exception& failure) {
    return std::make_exception_ptr(
        YcInternalErrorException(toUtf8(KlBAMessenger::getExceptionMessage(failure))));
  };
  try {
    throw;
  } catch (const FileError& failure) {
    return internal(failure);
  } catch (const DownloadError& failure) {
    return internal(failure);
  } catch (const foundation::KlError& failure) {
    return internal(failure);
  } catch (const std::system_error& failure) {
    return internal(failure);
  } catch (...) {
    return std::current_exception();
  }
}

// Who hasn't let go by then has left.
constexpr std::chrono::minutes kLongestHold{5};

}  // namespace

ActXBaseControl::ActXBaseControl(std::shared_ptr<EventHandlers> handlers)
    : handlers_(std::move(handlers)),
      holder_(std::make_unique<RyGlobalDataHolder>()),
      view_(std::make_unique<ActXBarControl>(*holder_, *this)) {}

std::shared_ptr<ActXBaseControl> ActXBaseControl::open(const ConfigurationTexts& texts,
                                                       std::shared_ptr<EventHandlers> handlers) {
  foundation::ObjectCount objects;
  // The constructor runs outside any call, so no frame has put an object count in use yet; this
  // one serves until the control keeps its own copy.
  const foundation::ObjectCount::Use untilItHasItsOwn(objects);
  const std::shared_ptr<ActXBaseControl> control(new ActXBaseControl(std::move(handlers)));
  control->objects_ = objects;
  // Not part of the constructor, because the frame calls shared_from_this, which needs a
  // shared_ptr that already owns the control. Running it as a call also translates its failures.
  control->run([&] { control->start(texts); });
  return control;
}

void ActXBaseControl::start(const ConfigurationTexts& texts) {
  if (!texts.opensPictures) holder_->leaveOutPictures();
  holder_->pictureFields() = texts.pictureFields;
  holder_->readConfigurationContentsFromMemory(texts.name, texts.configuration);
  // Such as a data file, or the name of a file in place of its text.
  if (KlBAIniFile(*holder_).isEmpty()) {
    refuseWith<YcInternalErrorException>(u"This is no configuration: it has no section.");
  }
  holder_->initialize();
  if (handlers_->find<YcTextEntrySupplyingEventArgs>()) {
    holder_->getTextEntryHandler()->setEnableSupplyTextEventFlag(true);
  }
  project_ = std::make_unique<RyMultiProject>(*holder_);
  if (!project_->open(texts.definition)) fail();
  configuration_ = holder_->loadConfigurationFile(holder_->getConfigurationName());
  configuration_->tellMisspeltKeys();
  // Drops what has been collected up to here, so that the end of this first call does not report
  // it; later messages still are.
  if (texts.faultsAreTold) view_->messages().clear();
  // Only the name is kept. askForMissingInput puts the question once the outermost call has done
  // its work, and looks the filter up again, as it may have gone by then.
  project_->getFilterHandler().setInputRequest(
      [this](const RyFilter& filter) { filtersWithoutInput_.emplace_back(filter.getName()); });
  view_->showChart(chart());
  mouse_ = std::make_unique<RyMouseHandler>(*view_);
  activateEventLists();
}

ActXBaseControl::~ActXBaseControl() {
  const foundation::MemoryReserve::Use reserve(reserve_);
  const foundation::ObjectCount::Use counting(objects_);
  close();
  {
    // In a block of its own, so that the scope ends before the holder, whose messenger it uses, is
    // destroyed. Users go before what they use: the mouse handler before the view, project and
    // view before the holder.
    const MessengerScope scope(holder_->getMessenger());
    mouse_ = nullptr;
    view_->releaseChart();
    project_ = nullptr;
  }
  view_ = nullptr;
  holder_ = nullptr;
}

RyBarChart& ActXBaseControl::chart() const { return *project_->getRyBarChart(); }
RyBarView& ActXBaseControl::view() const { return *view_; }

bool ActXBaseControl::getFlag(ParameterFlag flag) const {
  return project_->getParameterData().getFlag(flag);
}

void ActXBaseControl::activateEventLists() { view_->activateEventLists(); }

// Calls

void ActXBaseControl::runFrame(void* body, void (*run)(void*)) {
  // Once memory has run out in a call, the control stays unusable: each later call ends here
  // before it touches any state.
  if (ranOutOfMemory_) throw std::bad_alloc();
  // Keeps the control alive to the end of the call, even if an event handler lets go of the last
  // handle to it.
  const std::shared_ptr<ActXBaseControl> self = shared_from_this();
  const MessengerScope scope(holder_->getMessenger());
  const foundation::ObjectCount::Use counting(objects_);
  const Restore open(openCalls_, openCalls_ + 1);
  const Restore apiMode = view_->enterApiMode();
  // Each call starts with no error, and a nested one gives the outer call its own error back at
  // the end.
  const Restore outerError(view_->lastError(), {});

  std::exception_ptr failure;
  try {
    run(body);
    if (openCalls_ == 1 && configuration_) configuration_->tellMisspeltKeys();
    askForMissingInput();
  } catch (const std::bad_alloc&) {
    ranOutOfMemory_ = true;
    throw;
  } catch (const PaintingFailed&) {
    // Taking the message removes it from the list, so it is not reported a second time as an event
    // below.
    failure = std::make_exception_ptr(YcInternalErrorException(toUtf8(takeLastMessage())));
  } catch (...) {
    failure = asPublicException();
  }
  // A failure is held back until here, so that events and messages still go out after a body that
  // threw. A nested call leaves them to the outermost one. If a handler failed as well, its
  // exception replaces that of the body.
  if (openCalls_ == 1) {
    const OnExit forget([&] { handlerFailure_ = nullptr; });
    raisePendingEvents();
    reportMessages();
    if (handlerFailure_) failure = handlerFailure_;
  }
  if (failure) std::rethrow_exception(failure);
}

void ActXBaseControl::askForMissingInput() {
  if (openCalls_ > 1 || filtersWithoutInput_.empty() || !hasInputSource(*this)) return;
  // Emptied before asking, so that a request noted meanwhile goes into the fresh list and not into
  // the one being walked.
  const std::vector<Text> names = std::exchange(filtersWithoutInput_, {});
  const ElementList filters(*this, project_->getFilterHandler());
  for (const Text& name : names) {
    if (const ElementList::Element filter = filters.byName(name)) askForFilterInput(*filter);
  }
}

void ActXBaseControl::raisePendingEvents() {
  // The project is null when `start` failed before creating it. While updates are suspended, the
  // events stay queued for a later call.
  const RyBarChart* const shown = project_ ? project_->getRyBarChart() : nullptr;
  if (shown && isOpen() && !shown->updates().isSuspended())
    view_->getEventInfoHandler().throwEvents();
}

// Messages that a handler of this event causes are not reported to it: that might never end.
void ActXBaseControl::reportMessages() {
  const auto log = [](const Text& message) {
    std::fprintf(stderr, "%s\n", toUtf8(message).c_str());
  };
  std::unordered_set<Text> told;  // a picture that is missing is missed once for each layout
  // The messages A, B, A raise two events, for A and for B. A message for which no event could be
  // raised goes to stderr instead.
  for (const Text& message : std::exchange(view_->messages(), {})) {
    if (!told.insert(message).second) continue;
    if (!raise([&] { return YcErrorOccurredEventArgs{toUtf8(message)}; })) log(message);
  }
  raisePendingEvents();  // of what the handler has changed
  for (const Text& message : std::exchange(view_->messages(), {})) log(message);
}

Text ActXBaseControl::takeLastMessage() {
  std::vector<Text>& messages = view_->messages();
  if (messages.empty()) return {};
  // The return value is copied before this guard runs, so popping the message does not harm it.
  const OnExit taken([&] { messages.pop_back(); });
  return messages.back();
}

void ActXBaseControl::handleLastError() {
  // Reading the error also clears it, so it is thrown once. The cases need no break, since
  // refusing leaves by an exception.
  const auto [error, text] = std::exchange(view_->lastError(), {});
  switch (error) {
    case DataError::none:
      return;
    case DataError::keyNotUnique:
      refuse<YcPrimaryKeyNotUniqueException>({text});
    case DataError::keyEmpty:
      refuse<YcPrimaryKeyIsEmptyException>();
    case DataError::keyNotDefined:
      refuse<YcPrimaryKeyDefinitionMissingException>();
    case DataError::idsNotEnabled:
      refuse<YcIDHandlingNotEnabledException>();
    case DataError::structureNotSupported:
      refuse<YcDataStructureNotSupportedException>();
    case DataError::badValue:
      refuseWith<YcOutOfRangeException>(text);
  }
}

void ActXBaseControl::checkForInitializing() const {
  if (project_->isEmpty()) return;
  refuseNaming<YcOnlyAvailableForInitializingException>(u"it has to come before the first record");
}

// Loading

void ActXBaseControl::endLoading() {
  project_->endLoading();
  if (!isInHand()) chart().changes().followClock();
}

bool ActXBaseControl::isInHand() {
  const auto now = std::chrono::system_clock::now();
  if (!mouse_->isPressed() && !mouse_->getInPlaceEditor().isOpen()) {
    // The time counts from the first check that finds the chart held, not from the press itself.
    // Found held at 10:00, it counts as in hand until just before 10:05, and then no longer until
    // a check finds it released.
    heldSince_.reset();
  } else if (!heldSince_) {
    heldSince_ = now;
  }
  return heldSince_ && now - *heldSince_ < kLongestHold;
}

void ActXBaseControl::finishChanges() {
  endLoading();
  while (suspensions_ > 0) suspendUpdate(false);
  project_->getCalendarHandler().applyPendingIntervals();
  chart().changes().releaseUnusedPictures();
  if (!isInHand()) chart().links().settlePaths();
  chart().updates().layWaitingLinks();
  project_->getObjectContainerHandler().renewLegend(chart());
  askForMissingInput();
}

void ActXBaseControl::suspendUpdate(bool suspend) {
  // A release without a matching suspension is ignored, which keeps the counter from going below
  // zero.
  if (!suspend && suspensions_ == 0) return;
  if (!suspend && suspensions_ == 1) endLoading();  // what was inserted belongs to the run
  // Two suspensions count 1, 2 and their releases 1, 0. The run of changes ends only at 0, and its
  // flag is already off when the last resume comes.
  suspensions_ += suspend ? 1 : -1;
  chart().updates().setInRunOfChanges(suspensions_ > 0);
  suspend ? chart().updates().suspend(Hold::layoutIfMany) : chart().updates().resume();
}

}  // namespace gantt::detail
