#pragma once

#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <unordered_map>
#include <variant>
#include <vector>

#include "app/base/watched.h"

namespace app {

class RyBarGroup;
class RyCurve;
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

struct PendingEvent {
  using Subject = std::variant<std::monostate, RyNode*, RyBarGroup*, RyCurve*, RyObjectContainer*>;

  EventType type;
  Subject subject;  // nothing for the two about marking
  bool isLast;      // of this throw
  // The Modification of all changes, or how the object was created. For dataRecordNotFound the
  // field whose relationship leads nowhere.
  int value;
};

// The objects that wait for one type of event. Each is reported once, in the order of their coming.
// One that is deleted meanwhile drops out by itself.
class RyEventInfo {
 public:
  using Report = std::function<void(const PendingEvent&)>;

  // The four events of data records are taken only while `hasExtendedDataTables` says so.
  RyEventInfo(EventType type, Report report, std::function<bool()> hasExtendedDataTables);
  ~RyEventInfo();

  // It starts inactive, and takes nothing then. It can't be switched off during a throw.
  bool isActive() const { return active_; }
  void setActive(bool active) { active_ = active || (active_ && throwing_); }

  // All answer whether it waits now. The values of several calls are or-ed; for dataRecordNotFound
  // each is reported.
  template <class T>
  bool addObject(T& object) {
    return add({&object, object.lifeToken().watch()}, std::nullopt);
  }
  template <class T, class Value>
  bool addObject(T& object, Value value) {
    return add({&object, object.lifeToken().watch()}, static_cast<int>(value));
  }
  // The copy of a deleted record, which ends after its report.
  bool addObject(std::unique_ptr<RyNode> deleted);
  bool add();  // for the events without an object

  void removeObject(PendingEvent::Subject object);
  void clear();
  std::size_t size() const { return waiting_.size(); }

  // This one is reported last. From then on the first that comes to the empty list is, until the
  // initial object is set to nothing.
  void setInitialObject(PendingEvent::Subject object);

  // Reports all, also those that come meanwhile; a throw within a throw does nothing. When a report
  // throws an exception, those behind it go on waiting.
  void throwEvents();

 private:
  struct Object {
    PendingEvent::Subject subject;
    std::weak_ptr<const void> life;
  };
  struct Entry {
    Object object;
    std::vector<int> values = {};
    std::unique_ptr<RyNode> owned;
  };
  using Entries = std::list<Entry>;

  bool takesObjects() const;
  bool add(Object object, std::optional<int> value);
  void erase(Entries::iterator entry);
  void prepareNextReport();
  void report(const Entry& entry, bool isLast);

  EventType type_;
  Report report_;
  std::function<bool()> hasExtendedDataTables_;
  Entries waiting_;
  std::unordered_map<PendingEvent::Subject, Entries::iterator> places_;
  PendingEvent::Subject initial_;
  bool initialComesLast_ = false;
  bool active_ = false;
  bool throwing_ = false;
};

}  // namespace app
