#pragma once

#include <string>

#include "app/elements/attribute.h"
#include "app/elements/handler.h"
#include "control/base/binding.h"

// The bindings of the named elements of a configuration and of their lists, with what all public
// classes of such elements do alike.
namespace gantt::detail {

class ElementBinding : public BindingTo<RyAttribute> {
 public:
  // `owner` is the element that has this one in a list of its own, or as a part.
  ElementBinding(ActXBaseControl& control, RyAttribute& element, RyHandler* handler,
                 RyAttribute* owner = nullptr)
      : BindingTo(control, element),
        keys_(&element.getKeyTable()),
        handler_(handler),
        owner_(owner) {}

  const KeyTable& keys() const { return *keys_; }
  template <class Element>
  Element& as() const {
    return static_cast<Element&>(object());
  }
  RyHandler* handler() const { return handler_.get(); }
  RyAttribute* owner() const { return owner_.get(); }
  // For a binding to one item of the element's comma lists, as a field of a format is.
  virtual int item() const { return kWholeSlot; }
  // Whether its getters answer neutral values once the element is removed, instead of throwing.
  virtual bool outlastsElement() const { return true; }

  virtual void rename(TextView name);
  Text getSpecification() const;
  // An empty name means the first place, which is that of the standard element.
  void putInOrderAfter(TextView name);

  virtual bool isUsed() const;  // by another element, a setting or a node

 private:
  void moveTo(int index) const;

  const KeyTable* keys_;
  Watched<RyHandler> handler_;
  Watched<RyAttribute> owner_;
};

// The list of one handler. A class below this one says what is special about its elements.
class ElementList : public BindingTo<RyHandler>, public Walkable {
 public:
  using Element = std::shared_ptr<ElementBinding>;  // null where there is none

  ElementList(ActXBaseControl& control, RyHandler& handler, RyAttribute* owner = nullptr)
      : BindingTo(control, handler), owner_(owner) {}

  RyAttribute* owner() const { return owner_.get(); }

  // Counting and walking go by the selected subtype.
  int count() const;
  int select(int subType);  // kNoSubType: all
  std::shared_ptr<Walk> beginWalk() override;
  Element byName(TextView name) const;
  Element byIndex(int index) const;

  Element getActive() const;
  void setActive(const Handle& element);  // only its name counts; an empty one does nothing

  // A new element is shown after `update`.
  Element add(TextView name);
  Element copy(TextView source, TextView name);
  Element addBySpecification(TextView specification);
  bool remove(TextView name);
  virtual void update();

 protected:
  // Answers something that works without this binding, since a walk may outlast it.
  using Binder = std::function<Element(ActXBaseControl&, RyAttribute&)>;
  virtual Binder binder() const;
  virtual int defaultSubType() const { return kNoSubType; }
  virtual int maximumCount() const { return object().getMaximumElementCount(); }
  virtual Text activeName() const { return {}; }
  virtual void activate(RyAttribute&) {}
  virtual bool isStandardElement(const RyAttribute& element) const;
  // Each throws to refuse.
  virtual void checkAdding() const {}
  virtual void checkNewName(TextView name) const;
  virtual void checkRemoving(const RyAttribute&) const {}
  enum class Origin { defaults, copy, specification };
  virtual void elementAdded(RyAttribute&, Origin) {}

 private:
  Element bind(RyAttribute* element) const;
  RyAttribute* find(TextView name) const;
  RyAttribute& findOrRefuse(TextView name) const;
  void checkRoom() const;
  Element added(RyAttribute& element, Origin origin);

  Watched<RyAttribute> owner_;
  int subType_ = kNoSubType;
};

// With the words for that type of element in the places of "{element}" and "{elements}".
Text elementText(ActXBaseControl& control, int textId, ElementType type, TextView value);
template <class Exception>
[[noreturn]] void refuseElement(ActXBaseControl& control, ElementType type, TextView value = {}) {
  refuseWith<Exception>(elementText(control, kTextOf<Exception>, type, value));
}

// A name that is not empty must be that of an element of this type, and with a subtype of that one.
// Grids are named by a comma list.
void checkReferenceElement(ActXBaseControl& control, TextView name, ElementType type,
                           int subType = kNoSubType);

// What the getter of an element answers; the neutral value once that is removed. That can be a
// function of the binding.
template <class Value, class Neutral, class Read>
Value readElement(const Handle& handle, const Neutral& neutral, const Read& read) {
  const auto* const binding = dynamic_cast<const ElementBinding*>(Access::of(handle).get());
  const bool removed = binding && binding->hasControl() && !binding->identity();
  if (!removed || !binding->outlastsElement()) return call(handle, read);
  if constexpr (requires { neutral(*binding); }) {
    return neutral(*binding);
  } else {
    return neutral;
  }
}
template <class Value, class Read>
Value readElement(const Handle& handle, Value neutral, const Read& read) {
  return readElement<Value, Value, Read>(handle, neutral, read);
}

std::string getElementName(const Handle& element);

// These define the members that have the same names in all such classes.

#define GANTT_NAME(Class)                                                          \
  std::string Class::Name() const { return getElementName(*this); }                \
  void Class::SetName(const std::string& name) const {                             \
    call(*this, [&](ElementBinding& element) { element.rename(fromUtf8(name)); }); \
  }

#define GANTT_SPECIFICATION(Class)                                                        \
  std::string Class::Specification() const {                                              \
    return toUtf8(                                                                        \
        call(*this, [](ElementBinding& element) { return element.getSpecification(); })); \
  }

#define GANTT_PUT_IN_ORDER(Class)                                                           \
  void Class::PutInOrderAfter(const std::string& name) const {                              \
    call(*this, [&](ElementBinding& element) { element.putInOrderAfter(fromUtf8(name)); }); \
  }

// Count, …ByName, …ByIndex and the walks.
#define GANTT_ELEMENTS(Collection, Item, Noun)                                                   \
  GANTT_WALK(Collection, ElementList, Item, Noun)                                                \
  int Collection::Count() const {                                                                \
    return call(*this, [](ElementList& list) { return list.count(); });                          \
  }                                                                                              \
  Item Collection::Noun##ByName(const std::string& name) const {                                 \
    return lookedUp(name, handleFor<Item>(call(*this, [&](ElementList& list) {                   \
                      return list.byName(fromUtf8(name));                                        \
                    })));                                                                        \
  }                                                                                              \
  Item Collection::Noun##ByIndex(int index) const {                                              \
    return handleFor<Item>(call(*this, [&](ElementList& list) { return list.byIndex(index); })); \
  }

#define GANTT_ADD_AND_COPY(Collection, Item)                                                     \
  Item Collection::Add(const std::string& name) const {                                          \
    return handleFor<Item>(                                                                      \
        call(*this, [&](ElementList& list) { return list.add(fromUtf8(name)); }));               \
  }                                                                                              \
  Item Collection::Copy(const std::string& source, const std::string& name) const {              \
    return handleFor<Item>(call(                                                                 \
        *this, [&](ElementList& list) { return list.copy(fromUtf8(source), fromUtf8(name)); })); \
  }

#define GANTT_ADD_BY_SPECIFICATION(Collection, Item)                            \
  Item Collection::AddBySpecification(const std::string& specification) const { \
    return handleFor<Item>(call(*this, [&](ElementList& list) {                 \
      return list.addBySpecification(fromUtf8(specification));                  \
    }));                                                                        \
  }

#define GANTT_REMOVE(Collection)                                                        \
  bool Collection::Remove(const std::string& name) const {                              \
    return call(*this, [&](ElementList& list) { return list.remove(fromUtf8(name)); }); \
  }

#define GANTT_UPDATE(Collection)                           \
  void Collection::Update() const {                        \
    call(*this, [](ElementList& list) { list.update(); }); \
  }

// In control/dialogs/element_dialogs.cpp.
bool administer(const Handle& elements);

#define GANTT_ADMIN(Collection) \
  bool Collection::AdminElements() const { return administer(*this); }

#define GANTT_ACTIVE(Collection, Item)                                                       \
  Item Collection::Active() const {                                                          \
    return handleFor<Item>(call(*this, [](ElementList& list) { return list.getActive(); })); \
  }                                                                                          \
  void Collection::SetActive(const Item& element) const {                                    \
    call(*this, [&](ElementList& list) { list.setActive(element); });                        \
  }

}  // namespace gantt::detail
