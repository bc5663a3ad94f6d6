#pragma once

#include <chrono>
#include <exception>
#include <memory>
#include <optional>
#include <set>
#include <type_traits>
#include <typeinfo>

#include "app/engine_names.h"
#include "app/settings/picture_field.h"
#include "control/base/event_handlers.h"
#include "control/base/refusals.h"
#include "control/base/shared_states.h"
#include "foundation/core/memory_reserve.h"
#include "foundation/core/object_count.h"

namespace app {
class RyMultiProject;
class RyBarChart;
class RyBarView;
class RyGlobalDataHolder;
class RyMouseHandler;
struct ConfigurationFile;
enum class ParameterFlag;
}  // namespace app

namespace gantt::detail {

using namespace app;

class ActXBarControl;
class DnSessionContent;

// What a control is made from. The name is that of the file, if the texts came from one.
struct ConfigurationTexts {
  Text name;
  Text configuration;
  Text definition;
  bool opensPictures = true;  // false: the files and addresses that it names are left alone
  std::set<PictureField> pictureFields = {};  // of the application, before a visitor's changes
  bool faultsAreTold = false;                 // by the control that it replaces
};

// One chart with all that it needs: holder, document, view and mouse. A YcGantt has one at a time,
// and its handles point to it weakly. Everything that is done to it happens inside `run`.
class ActXBaseControl : public std::enable_shared_from_this<ActXBaseControl> {
 public:
  // Throws what a public call would.
  static std::shared_ptr<ActXBaseControl> open(const ConfigurationTexts& texts,
                                               std::shared_ptr<EventHandlers> handlers);
  ~ActXBaseControl();

  // Its YcGantt has let go of it. A call that is under way ends in peace, without further events.
  void close() { handlers_ = nullptr; }
  bool isOpen() const { return handlers_ != nullptr; }

  RyGlobalDataHolder& holder() const { return *holder_; }
  RyMultiProject& project() const { return *project_; }
  RyBarChart& chart() const;
  RyBarView& view() const;
  RyMouseHandler& mouse() const { return *mouse_; }
  bool getFlag(ParameterFlag flag) const;
  SharedStates& sharedStates() { return sharedStates_; }
  // Whose desktop its dialogs open on; none before that is made.
  std::weak_ptr<DnSessionContent>& dialogSession() { return dialogSession_; }

  // The frame of every public call. It keeps the control alive, and turns the exceptions of the
  // layers below into public ones. The outermost one ends by raising the pending events, and then
  // throws what a handler has thrown.
  template <class Body>
  auto run(Body&& body) {
    using Answer = std::invoke_result_t<Body>;
    if constexpr (std::is_void_v<Answer>) {
      runFrame(&body, [](void* body) { (*static_cast<std::remove_reference_t<Body>*>(body))(); });
    } else {
      std::optional<Answer> answer;
      run([&] { answer.emplace(body()); });
      return std::move(*answer);
    }
  }

  // Throws the exception for the view's last error, if there is one.
  void handleLastError();
  // For a call that has failed as a whole: the last message of the layers below is the reason.
  template <class Exception = YcInternalErrorException>
  [[noreturn]] void fail() {
    const Text reason = takeLastMessage();
    if (reason.empty()) throw Exception();
    refuseWith<Exception>(reason);
  }
  Text takeLastMessage();
  // Throws while any table has a record.
  void checkForInitializing() const;

  // Shows the records of a loading phase, and fits the automatic ends of the time scale to them.
  // What names the present day follows it too: for all that changes or reads what the chart shows.
  void endLoading();
  // Ends loading and every suspension: for what shows or saves the whole chart.
  void finishChanges();
  // The application's own suspensions; resuming without one does nothing.
  void suspendUpdate(bool suspend);

  // Events.

  const EventHandlers* handlers() const { return handlers_.get(); }  // null once it is closed
  // The lists of pending events take objects only while their events have handlers.
  void activateEventLists();
  // Calls the handler with what `makeArgs` gives, and answers the arguments as it has left them.
  // Nothing without a handler. If it throws, their ReturnStatus refuses.
  template <class MakeArgs, class Args = std::invoke_result_t<MakeArgs>>
  std::optional<Args> raise(const MakeArgs& makeArgs) {
    const auto handler = handlers_ ? handlers_->find<Args>() : nullptr;
    if (!handler) return {};
    Args args = makeArgs();
    const Restore raising(currentEvent_, &typeid(Args));
    try {
      (*handler)(args);
    } catch (...) {
      if (!handlerFailure_) handlerFailure_ = std::current_exception();
      if constexpr (requires { args.ReturnStatus; }) args.ReturnStatus = {};
    }
    return args;
  }
  template <class... Args>
  bool hasHandlerOf() const {
    return handlers_ && (handlers_->find<Args>() || ...);
  }
  // What handlers have said to changes since this was last asked.
  struct Decisions {
    bool accepted = false;
    bool refused = false;
  };
  Decisions takeDecisions() { return std::exchange(decisions_, {}); }
  void noteDecision(bool isAccepted) {
    (isAccepted ? decisions_.accepted : decisions_.refused) = true;
  }
  // For work that must not go on after a handler has thrown.
  void rethrowHandlerFailure() const {
    if (handlerFailure_) std::rethrow_exception(handlerFailure_);
  }
  bool isInHandler() const { return currentEvent_ != nullptr; }
  template <class Args>
  bool isRaising() const {
    return currentEvent_ && *currentEvent_ == typeid(Args);
  }

 private:
  explicit ActXBaseControl(std::shared_ptr<EventHandlers> handlers);
  void start(const ConfigurationTexts& texts);
  void runFrame(void* body, void (*run)(void*));
  // Of the filters that have just been used. Only outside of all other work, of which a dialog is
  // one: the chart is painted while it waits.
  void askForMissingInput();
  void raisePendingEvents();
  void reportMessages();
  // Whether a visitor holds something with the mouse, or writes in a cell. Then nothing moves.
  bool isInHand();

  foundation::ObjectCount objects_;  // that its calls make
  std::shared_ptr<EventHandlers> handlers_;
  int openCalls_ = 0;
  int suspensions_ = 0;
  bool ranOutOfMemory_ = false;  // in the middle of a change, which can be neither ended nor undone
  const std::type_info* currentEvent_ = nullptr;
  Decisions decisions_;
  std::exception_ptr handlerFailure_;
  SharedStates sharedStates_;
  std::vector<Text> filtersWithoutInput_;  // in which a value "<input>" is open
  std::weak_ptr<DnSessionContent> dialogSession_;

  foundation::MemoryReserve reserve_;  // for its end
  std::unique_ptr<RyGlobalDataHolder> holder_;
  std::shared_ptr<ConfigurationFile> configuration_;  // once all of it has been read
  std::unique_ptr<ActXBarControl> view_;
  std::unique_ptr<RyMultiProject> project_;
  std::unique_ptr<RyMouseHandler> mouse_;
  std::optional<std::chrono::system_clock::time_point> heldSince_;
};

}  // namespace gantt::detail
