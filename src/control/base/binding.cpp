/*
 * Checks public handles before they are used and steps through collections. A handle is live while
 * the control of its binding is open and the bound object still exists; liveBindingOf turns a
 * failed check into an exception. Walks hand out one binding per step and null at the end.
 */
#include "control/base/binding.h"

#include "app/base/messenger.h"

namespace gantt {

Handle::operator bool() const { return binding_ && binding_->isAlive(); }

bool Handle::operator==(const Handle& other) const {
  // Separate bindings to the same object and position are equal while it lives; once it has gone,
  // only handles that share one binding still match.
  if (binding_ == other.binding_ || (detail::isEmpty(*this) && detail::isEmpty(other))) return true;
  return *this && other && binding_->identity() == other.binding_->identity() &&
         binding_->position() == other.binding_->position();
}

namespace detail {

bool Binding::hasControl() const {
  const std::shared_ptr<ActXBaseControl> control = weak_.lock();
  return control && control->isOpen();
}

void NothingFound::refuseAsGone() const {
  refuseNaming<YcNullReferenceException>(
      app::formatText(u"there is nothing named \"%1\"", {app::fromUtf8(name_)}));
}

bool isEmpty(const Handle& handle) {
  const Binding* const binding = Access::of(handle).get();
  return !binding || dynamic_cast<const NothingFound*>(binding);
}

bool isNone(const Handle& argument) {
  const auto* const lookedUp = dynamic_cast<const NothingFound*>(Access::of(argument).get());
  if (lookedUp && !lookedUp->name().empty()) {
    app::KlBAMessenger::showError(
        app::formatText(u"There is nothing named \"%1\": an empty handle counts in its place.",
                        {app::fromUtf8(lookedUp->name())}));
  }
  return isEmpty(argument);
}

std::shared_ptr<Binding> liveBindingOf(const Handle& handle) {
  const std::shared_ptr<Binding>& binding = Access::of(handle);
  if (!binding) refuseNaming<YcNullReferenceException>(u"an empty handle: nothing was found");
  // A NothingFound binding has no control from the start, as its weak pointer was never set. It is
  // sorted out here so that the exception can name what was looked up.
  if (!binding->hasControl()) {
    if (isEmpty(handle)) binding->refuseAsGone();
    refuse<YcObjectDisposedException>();
  }
  if (!binding->identity()) binding->refuseAsGone();
  return binding;
}

std::shared_ptr<Binding> Walk::next() {
  if (!control_.hasControl()) refuse<YcObjectDisposedException>();
  return step_(control_.control());
}

std::shared_ptr<Walk> walkOver(ActXBaseControl& control,
                               std::vector<std::shared_ptr<Binding>> parts) {
  return std::make_shared<Walk>(
      control, [parts = std::move(parts), next = std::size_t{0}](ActXBaseControl&) mutable {
        while (next < parts.size() && !parts[next]->identity()) ++next;
        return next < parts.size() ? parts[next++] : nullptr;
      });
}

bool advance(Walk& walk, Handle& item) {
  Access::of(item) = walk.next();
  return Access::of(item) != nullptr;
}

std::shared_ptr<Binding> Walkable::first() {
  cursor_ = beginWalk();
  return cursor_->next();
}

std::shared_ptr<Binding> Walkable::next() {
  if (!cursor_) refuse<YcNextWithoutFirstOnCollectionException>();
  return cursor_->next();
}

}  // namespace detail
}  // namespace gantt
