#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <unordered_map>

namespace gantt::detail {

// The handlers of a YcGantt, one for each event, by the type of the event's arguments.
class EventHandlers {
 public:
  template <class Args>
  using Handler = std::function<void(Args&)>;

  template <class Args>
  void set(Handler<Args> handler) {
    handlers_[typeid(Args)] =
        handler ? std::make_shared<Handler<Args>>(std::move(handler)) : nullptr;
  }

  // Null without one. Whoever calls it holds it meanwhile: it may replace itself.
  template <class Args>
  std::shared_ptr<Handler<Args>> find() const {
    const auto found = handlers_.find(typeid(Args));
    return found == handlers_.end() ? nullptr
                                    : std::static_pointer_cast<Handler<Args>>(found->second);
  }

 private:
  std::unordered_map<std::type_index, std::shared_ptr<void>> handlers_;
};

}  // namespace gantt::detail
