/*
 * Collects the objects for which events are due and reports them to the view's hooks later, with
 * the modifications of several calls combined. An object waits in a list that keeps the order of
 * arrival, while a map from the object to its place finds it again; both must change together.
 * throwEvents takes an entry out before it calls the hook, so hooks may add, remove or delete
 * objects meanwhile. RyEventInfoHandler holds one such collection for each type and passes calls
 * on to them.
 */
#include "app/data/event_list.h"

#include <algorithm>
#include <utility>

#include "app/chart_view.h"
#include "app/data/record.h"

namespace app {
namespace {

// The order here has no effect, since the lists stand in a map sorted by the values of the types.
constexpr EventType kEventTypes[] = {
    EventType::nodeModified,      EventType::groupModified,      EventType::nodeDeleted,
    EventType::nodeCreated,       EventType::dataRecordCreated,  EventType::dataRecordModified,
    EventType::dataRecordDeleted, EventType::dataRecordNotFound, EventType::linkCreated,
    EventType::linkModified,      EventType::linkDeleted,        EventType::curveModified,
    EventType::groupsMarked,      EventType::nodesMarked,        EventType::boxCreated,
    EventType::boxModified};

// What is reported of an object that came without a value.
Modification defaultValueOf(EventType type) {
  constexpr Modification kCreatedAsRecord{6};
  constexpr Modification kCreatedAsLink{2};
  if (type == EventType::dataRecordCreated) return kCreatedAsRecord;
  if (type == EventType::linkCreated) return kCreatedAsLink;
  return type == EventType::boxModified ? Modification::none : Modification::anything;
}

// Meaningful for nodeModified, linkModified and dataRecordModified only, as anything else ends up
// at dataRecordCreated.
EventType creationBefore(EventType modified) {
  if (modified == EventType::nodeModified) return EventType::nodeCreated;
  return modified == EventType::linkModified ? EventType::linkCreated
                                             : EventType::dataRecordCreated;
}

}  // namespace

// An entry that owns its record keeps it alive until the entry itself ends.
struct RyEventInfo::Entry {
  Object object;
  std::vector<int> values = {};
  std::unique_ptr<RyNode> owned = {};
};

RyEventInfo::RyEventInfo(EventType type, ChartView& view,
                         std::function<bool()> hasExtendedDataTables)
    : type_(type), view_(view), hasExtendedDataTables_(std::move(hasExtendedDataTables)) {}

// Stands here because the list needs the complete Entry to destroy its elements.
RyEventInfo::~RyEventInfo() = default;

std::size_t RyEventInfo::size() const { return waiting_.size(); }

bool RyEventInfo::has(const EventSubject& object) const {
  const auto place = places_.find(object);
  // A gone object can still be in the map, and a new one at its address mustn't pass for it.
  return place != places_.end() && !place->second->object.isGone();
}

bool RyEventInfo::takesObjects() const {
  // Relies on the four types of data records having consecutive values, 4 to 7.
  const bool isOfDataRecords =
      type_ >= EventType::dataRecordCreated && type_ <= EventType::dataRecordNotFound;
  return active_ && (!isOfDataRecords || hasExtendedDataTables_());
}

// The empty subject is the same in each call, so the event is raised once however often it was
// added. Other types are refused.
bool RyEventInfo::add() {
  return (type_ == EventType::groupsMarked || type_ == EventType::nodesMarked) &&
         add({std::monostate()}, std::nullopt);
}

bool RyEventInfo::addObject(std::unique_ptr<RyNode> deleted) {
  // When the list doesn't take the record, the copy is deleted on return.
  if (!deleted || !addObject(*deleted)) return false;
  const auto entry = places_.at(deleted.get());
  entry->owned = std::move(deleted);
  return true;
}

bool RyEventInfo::add(Object object, std::optional<int> value) {
  if (!takesObjects()) return false;
  auto place = places_.find(object.subject);
  // The old entry must go, or the new object would inherit its values and count as gone.
  if (place != places_.end() && place->second->object.isGone()) {  // another had this address
    take(place->second);
    place = places_.end();
  }
  if (place == places_.end()) {
    // During a throw the list runs empty between reports, and an object arriving then mustn't
    // replace the initial one.
    if (waiting_.empty() && !throwing_) initial_ = object.subject;
    place = places_.emplace(object.subject, waiting_.insert(waiting_.end(), Entry{object})).first;
  }
  std::vector<int>& values = place->second->values;
  // Equal values are kept once: fields 3, 5 and 3 that weren't found give two reports.
  if (value && std::ranges::count(values, *value) == 0) values.push_back(*value);
  return true;
}

// The entry is moved out first because its subject is still needed to clear the map. If the caller
// drops the result, an owned record is deleted with it.
RyEventInfo::Entry RyEventInfo::take(Entries::iterator entry) {
  Entry taken = std::move(*entry);
  places_.erase(taken.object.subject);
  waiting_.erase(entry);
  return taken;
}

void RyEventInfo::removeObject(EventSubject object) {
  if (const auto place = places_.find(object); place != places_.end()) take(place->second);
  // Otherwise a later object at the same address would be taken for the initial one.
  if (initial_ == object) initial_ = {};
}

void RyEventInfo::clear() {
  places_.clear();
  waiting_.clear();
}

void RyEventInfo::setInitialObject(EventSubject object) {
  initial_ = object;
  initialComesLast_ = !std::holds_alternative<std::monostate>(object);
}

// So that the last one that is still there is known to be the last.
void RyEventInfo::prepareNextReport() {
  if (const auto initial = places_.find(initial_); initialComesLast_ && initial != places_.end()) {
    // Splicing moves the element without invalidating iterators, so the map stays right.
    waiting_.splice(waiting_.end(), waiting_, initial->second);
  }
  while (!waiting_.empty() && waiting_.back().object.isGone()) take(std::prev(waiting_.end()));
  while (!waiting_.empty() && waiting_.front().object.isGone()) take(waiting_.begin());
}

void RyEventInfo::throwEvents() {
  if (throwing_) return;
  // Puts the flag back even when a hook throws an exception, so that later throws aren't blocked.
  const Restore throwing(throwing_, true);
  // Prepared anew before each report, because the hook just called may have deleted or added
  // objects.
  for (prepareNextReport(); !waiting_.empty(); prepareNextReport()) {
    const Entry entry = take(waiting_.begin());
    // Gone objects have been cleared from the end, so an empty list means this is the last: of A,
    // B and a gone C, B is reported as last.
    report(entry, waiting_.empty());
  }
}

void RyEventInfo::report(const Entry& entry, bool isLast) {
  Modification how = entry.values.empty() ? defaultValueOf(type_) : Modification::none;
  for (const int value : entry.values) how |= static_cast<Modification>(value);
  const EventSubject& subject = entry.object.subject;
  // Called only for the types whose subject is a record; for others std::get would throw.
  const auto record = [&]() -> RyNode& { return *std::get<RyNode*>(subject); };

  switch (type_) {
    case EventType::nodeModified:
      return view_.eventNodeModifyComplete(record(), isLast, how);
    case EventType::groupModified:
      return view_.eventGroupModifyComplete(*std::get<RyBarGroup*>(subject));
    case EventType::nodeDeleted:
      return view_.eventNodeDeleteComplete(record(), isLast);
    case EventType::nodeCreated:
      return view_.eventNodeCreateComplete(record(), isLast, how);
    case EventType::dataRecordCreated:
      return view_.eventDataRecordCreateComplete(record(), isLast, how);
    case EventType::dataRecordModified:
      return view_.eventDataRecordModifyComplete(record(), isLast, how);
    case EventType::dataRecordDeleted:
      return view_.eventDataRecordDeleteComplete(record(), isLast);
    case EventType::dataRecordNotFound:
      for (const int field : entry.values) {
        // The hook may delete the record, so this is checked again for each field.
        if (!entry.object.isGone()) view_.eventDataRecordNotFound(record(), field);
      }
      return;
    case EventType::linkCreated:
      return view_.eventLinkCreateComplete(record(), isLast, how);
    case EventType::linkModified:
      return view_.eventLinkModifyComplete(record(), isLast);
    case EventType::linkDeleted:
      return view_.eventLinkDeleteComplete(record(), isLast);
    case EventType::curveModified:
      return view_.eventCurveModifyComplete(*std::get<GfCurve*>(subject));
    case EventType::groupsMarked:
      return view_.eventGroupsMarkComplete();
    case EventType::nodesMarked:
      return view_.eventAfterNodesMark();
    case EventType::boxCreated:
      return view_.eventObjectContainerCreateComplete(*std::get<RyObjectContainer*>(subject));
    case EventType::boxModified:
      return view_.eventObjectContainerModifyComplete(*std::get<RyObjectContainer*>(subject), how);
  }
}

RyEventInfoHandler::RyEventInfoHandler(ChartView& view,
                                       const std::function<bool()>& hasExtendedDataTables) {
  for (const EventType type : kEventTypes)
    lists_.try_emplace(type, type, view, hasExtendedDataTables);
}

bool RyEventInfoHandler::addModified(EventType type, RyNode& record, Modification how) {
  // While a record's creation waits, its changes aren't added, as the report of the new record
  // covers them. Once that is out, they are.
  return !getEventInfo(creationBefore(type)).has(&record) &&
         getEventInfo(type).addObject(record, how);
}

void RyEventInfoHandler::setActive(bool active) {
  for (auto& [type, list] : lists_) list.setActive(active);
}

// Curves have no LifeWatch, so they leave the lists through this call when they are deleted, not
// by themselves.
void RyEventInfoHandler::removeObject(EventSubject object) {
  for (auto& [type, list] : lists_) list.removeObject(object);
}

void RyEventInfoHandler::clear() {
  for (auto& [type, list] : lists_) list.clear();
}

void RyEventInfoHandler::throwEvents() {
  // Each list is gone through once, in the order of the types. What a hook adds to a list already
  // passed waits for the next call.
  for (auto& [type, list] : lists_) list.throwEvents();
}

}  // namespace app
