#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "control/base/control.h"
#include "gantt/handle.h"

// What stands behind the public handles. A member of a public class is one `call`:
//
//   int YcDataRecordCollection::Count() const {
//     return call(*this, [](TableRecords& records) { return records.object().getDataRecordCount();
//     });
//   }
//
// The parameter of the lambda names the class of the binding.
namespace gantt::detail {

// Ties a handle and its copies to an object of a control. It may outlive both, and then does
// nothing at its own end: it owns only plain values.
class Binding {
 public:
  explicit Binding(ActXBaseControl& control)
      : weak_(control.weak_from_this()), control_(&control) {}
  virtual ~Binding() = default;

  // Only inside a call.
  ActXBaseControl& control() const { return *control_; }
  RyBarChart& chart() const { return control_->chart(); }
  RyMultiProject& project() const { return control_->project(); }

  bool hasControl() const;
  bool isAlive() const { return hasControl() && identity(); }
  // The object; null once it has gone. A binding to the control as a whole answers that.
  virtual const void* identity() const { return control_; }
  // For bindings to parts of one object, such as the fields of a format.
  virtual int position() const { return 0; }
  // For a call after the object has gone.
  [[noreturn]] virtual void refuseAsGone() const { refuse<YcObjectDisposedException>(); }

 protected:
  Binding() = default;

 private:
  std::weak_ptr<ActXBaseControl> weak_;
  ActXBaseControl* control_ = nullptr;
};

template <class Object>
class BindingTo : public Binding {
 public:
  BindingTo(ActXBaseControl& control, Object& object) : Binding(control), object_(&object) {}

  // It may go in the middle of a call, by an event: this throws then.
  Object& object() const {
    if (!object_.get()) refuseAsGone();
    return *object_.get();
  }
  const void* identity() const override { return object_.get(); }

 private:
  Watched<Object> object_;
};

// What a look-up by name answers when there is nothing: an empty handle that can tell the name.
class NothingFound final : public Binding {
 public:
  explicit NothingFound(std::string name) : name_(std::move(name)) {}
  const void* identity() const override { return nullptr; }
  [[noreturn]] void refuseAsGone() const override;
  const std::string& name() const { return name_; }

 private:
  std::string name_;
};

struct Access {
  static std::shared_ptr<Binding>& of(Handle& handle) { return handle.binding_; }
  static const std::shared_ptr<Binding>& of(const Handle& handle) { return handle.binding_; }
};

// Null gives an empty handle.
template <class Public>
Public handleFor(std::shared_ptr<Binding> binding) {
  Public handle;
  Access::of(handle) = std::move(binding);
  return handle;
}

// Whether it stands for nothing, and never did.
bool isEmpty(const Handle& handle);

// The same of an argument that may be empty. One that a look-up has left so is hardly meant: that
// is told, and counts as empty all the same.
bool isNone(const Handle& argument);

// An empty handle remembers what was looked up.
template <class Public>
Public lookedUp(const std::string& name, Public handle) {
  if (isEmpty(handle)) Access::of(handle) = std::make_shared<NothingFound>(name);
  return handle;
}

// Throws for an empty handle, and for one whose object or control has gone.
std::shared_ptr<Binding> liveBindingOf(const Handle& handle);

// Of a handle that is an argument of a call to that control; null when it belongs to another one.
template <class B>
std::shared_ptr<B> argumentOf(const Handle& handle, const ActXBaseControl& control) {
  const std::shared_ptr<Binding> binding = liveBindingOf(handle);
  return &binding->control() == &control ? std::dynamic_pointer_cast<B>(binding) : nullptr;
}

template <class Body, class Answer, class B>
B* bindingClassOf(Answer (Body::*)(B&) const);

template <class Body>
auto call(const Handle& handle, const Body& body) {
  using B = std::remove_pointer_t<decltype(bindingClassOf(&Body::operator()))>;
  const std::shared_ptr<Binding> binding = liveBindingOf(handle);
  return binding->control().run([&] { return body(static_cast<B&>(*binding)); });
}

// Walks.

// Answers the bindings of what a collection held when it began, as far as that is still there.
class Walk {
 public:
  using Step = std::function<std::shared_ptr<Binding>(ActXBaseControl&)>;
  Walk(ActXBaseControl& control, Step step) : control_(control), step_(std::move(step)) {}

  std::shared_ptr<Binding> next();  // null behind the last

 private:
  Binding control_;
  Step step_;
};

// `bind(control, object)` makes the binding of one object.
template <class Object, class Bind>
std::shared_ptr<Walk> walkOver(ActXBaseControl& control, std::vector<Watched<Object>> objects,
                               Bind bind) {
  return std::make_shared<Walk>(control,
                                [objects = std::move(objects), bind, next = std::size_t{0}](
                                    ActXBaseControl& control) mutable -> std::shared_ptr<Binding> {
                                  while (next < objects.size()) {
                                    if (Object* const object = objects[next++].get())
                                      return bind(control, *object);
                                  }
                                  return nullptr;
                                });
}

// For a few parts of one object, whose bindings know whether they are still there.
std::shared_ptr<Walk> walkOver(ActXBaseControl& control,
                               std::vector<std::shared_ptr<Binding>> parts);

// The base of the bindings of collections, beside Binding. Each has a cursor of its own.
class Walkable {
 public:
  virtual std::shared_ptr<Walk> beginWalk() = 0;

  std::shared_ptr<Binding> first();
  std::shared_ptr<Binding> next();  // throws before `first`

 protected:
  ~Walkable() = default;
  std::shared_ptr<Walk> cursor_;
};

// Defines begin, end, First… and Next… of a public collection whose binding is Walkable.
#define GANTT_WALK(Collection, CollectionBinding, Item, Noun)                                    \
  Iterator<Item> Collection::begin() const {                                                     \
    return Iterator<Item>(                                                                       \
        call(*this, [](CollectionBinding& items) { return items.beginWalk(); }));                \
  }                                                                                              \
  Iterator<Item> Collection::end() const { return {}; }                                          \
  Item Collection::First##Noun() const {                                                         \
    return handleFor<Item>(call(*this, [](CollectionBinding& items) { return items.first(); })); \
  }                                                                                              \
  Item Collection::Next##Noun() const {                                                          \
    return handleFor<Item>(call(*this, [](CollectionBinding& items) { return items.next(); }));  \
  }

}  // namespace gantt::detail
