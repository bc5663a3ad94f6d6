#pragma once

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <variant>
#include <vector>

#include "app/base/watched.h"
#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class ChartView;
class RyBarGroup;
class RyNode;
class RyObjectContainer;

// The events that wait until the work that caused them is done. They are raised in this order.
enum class EventType {
  nodeModified = 0,
  groupModified = 1,
  nodeDeleted = 2,
  nodeCreated = 3,
  dataRecordCreated = 4,
  dataRecordModified = 5,
  dataRecordDeleted = 6,
  dataRecordNotFound = 7,
  linkCreated = 8,
  linkModified = 9,
  linkDeleted = 10,
  curveModified = 11,
  groupsMarked = 15,
  nodesMarked = 16,
  boxCreated = 17,
  boxModified = 18,
};

// What an event is about; nothing for the two about marking.
using EventSubject =
    std::variant<std::monostate, RyNode*, RyBarGroup*, GfCurve*, RyObjectContainer*>;

// The objects that wait for one type of event. Each is reported once to the view's hook for it, in
// the order of their coming. One that has a LifeToken drops out by itself when it is deleted.
class RyEventInfo {
 public:
  // The four events of data records are taken only while `hasExtendedDataTables` says so.
  RyEventInfo(EventType type, ChartView& view, std::function<bool()> hasExtendedDataTables);
  ~RyEventInfo();

  // It starts inactive, and takes nothing then. It can't be switched off during a throw.
  bool isActive() const { return active_; }
  void setActive(bool active) { active_ = active || (active_ && throwing_); }

  // All answer whether it waits now. The value is a Modification, and those of several calls add
  // up; for dataRecordNotFound it is a field, and each is reported.
  template <class T>
  bool addObject(T& object) {
    return add(watch(object), std::nullopt);
  }
  template <class T, class Value>
  bool addObject(T& object, Value value) {
    return add(watch(object), static_cast<int>(value));
  }
  // The copy of a deleted record, which ends after its report.
  bool addObject(std::unique_ptr<RyNode> deleted);
  bool add();  // for the events without an object

  void removeObject(EventSubject object);
  void clear();
  std::size_t size() const;
  bool has(const EventSubject& object) const;

  // This one is reported last. From then on the first that comes to the empty list is, until the
  // initial object is set to nothing.
  void setInitialObject(EventSubject object);

  // Reports all, also those that come meanwhile; a throw within a throw does nothing. When a hook
  // throws an exception, those behind it go on waiting.
  void throwEvents();

 private:
  struct Object {
    EventSubject subject;
    std::optional<LifeWatch> life = {};
    bool isGone() const { return life && life->isOver(); }
  };
  struct Entry;
  using Entries = std::list<Entry>;

  template <class T>
  static Object watch(T& object) {
    if constexpr (std::is_base_of_v<GfCurve, T>) {
      return {static_cast<GfCurve*>(&object)};
    } else {
      return {&object, LifeWatch(object.lifeToken())};
    }
  }

  bool takesObjects() const;
  bool add(Object object, std::optional<int> value);
  Entry take(Entries::iterator entry);
  void prepareNextReport();
  void report(const Entry& entry, bool isLast);

  EventType type_;
  ChartView& view_;
  std::function<bool()> hasExtendedDataTables_;
  Entries waiting_;
  std::unordered_map<EventSubject, Entries::iterator> places_;
  EventSubject initial_;
  bool initialComesLast_ = false;
  bool active_ = false;
  bool throwing_ = false;
};

// A view's lists, one for each type.
class RyEventInfoHandler {
 public:
  RyEventInfoHandler(ChartView& view, const std::function<bool()>& hasExtendedDataTables);

  RyEventInfo& getEventInfo(EventType type) { return lists_.at(type); }

  // Adds a changed record to one of the lists in -Modified, unless the same listeners are still to
  // hear that it is new. Answers whether it waits there now.
  bool addModified(EventType type, RyNode& record, Modification how);

  // Of all lists.
  void setActive(bool active);
  void removeObject(EventSubject object);
  void clear();
  void throwEvents();

 private:
  std::map<EventType, RyEventInfo> lists_;
};

}  // namespace app
