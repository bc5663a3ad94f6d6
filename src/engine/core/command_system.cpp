/*
 * Sets up the services of one client and finds them by class id, holds back news of chart sizes
 * until the outermost command is done, and converts times between the client's form and seconds.
 * The services stand in the order in which they were made. They are initialised once all exist,
 * and end in reverse, as later ones may use earlier ones.
 */
#include "engine/core/command_system.h"

#include <algorithm>

#include "canvas/graphics_system.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/data/supplied_data.h"
#include "engine/core/handles.h"
#include "engine/core/project/project_system.h"
#include "engine/formats/format_system.h"
#include "engine/scales/date_text.h"
#include "foundation/tables/table_system.h"

namespace engine {

template <class Service, class... Arguments>
Service& YcCmdSystem::addService(Arguments... arguments) {
  // The list takes over the reference that `make` returns, and the destructor gives it back with
  // `release`.
  Service* const service = make<Service>(arguments...).takeOver();
  services_.emplace_back(Service::classId, service);
  return *service;
}

YcCmdSystem::YcCmdSystem(int32_t clientId) : clientId_(clientId) {
  // The base comes first, because the services after it are handed it and the date methods read
  // through it.
  base_ = &addService<KlBaseSystem>(this);
  addService<KlTGISystem>().setSubsystemObj(base_);
  KlObjTabSystem& tables = addService<KlObjTabSystem>();
  tables.setSubsystemObj(base_);
  tables.setHandleTable(new KlHandleTable);
  addService<YcDCSystem>(this);
  addService<YcFormatSystem>(this);
  addService<YcChartSystem>(this);
  addService<YcProjectSystem>(this);

  base_->calendarTexts = make<YcStoredDC>(this);
  fillDefaultDateTexts(calendarTexts(), base_->language());
  // Only now can the `init` of one service find any other.
  for (const auto& [id, service] : services_) service->init();
}

// A service can still be found while it ends: what it owns may ask for it.
YcCmdSystem::~YcCmdSystem() noexcept {
  // These texts were made with this system and are let go while all its services are still there.
  base_->calendarTexts = nullptr;
  for (; !services_.empty(); services_.pop_back()) services_.back().second->release();
}

YcCmdSystem& YcCmdSystem::of(KlSystem* system) {
  KlSystem* const found = system ? system->getSubsystemObj(classId) : nullptr;
  if (!found) fail(Result::wrongClass, system, "YcCmdSystem::of: no command system");
  return *static_cast<YcCmdSystem*>(found);
}

KlSystem* YcCmdSystem::getSubsystemObj(ClassId id) {
  if (id == classId) return this;
  for (const auto& [serviceId, service] : services_) {
    if (serviceId == id) return service;
  }
  return nullptr;
}

bool YcCmdSystem::includes(const KlSystem* system) const {
  return system == this || std::any_of(services_.begin(), services_.end(),
                                       [&](const auto& entry) { return entry.second == system; });
}

YcStoredDC& YcCmdSystem::calendarTexts() const {
  return static_cast<YcStoredDC&>(*base_->calendarTexts);
}

void YcCmdSystem::noteNewExtent(Handle chart, ExtentChange which) {
  const NewExtent news{chart, which};
  // A width that changes twice is told once, but width and height of the same chart are two
  // entries.
  if (std::ranges::find(newExtents_, news) == newExtents_.end()) {
    const MemoryReserve::Use memory(YcChartSystem::of(this).reserve);
    newExtents_.push_back(news);
  }
  if (!isBusy()) tellNewExtents();
}

// The client may run commands from within the callback, which can add news or come back here. So
// each entry is copied and removed before it is told, and the loop goes on until none is left.
// News of a chart that has been deleted meanwhile is dropped; the handle 0 passes without a
// lookup.
void YcCmdSystem::tellNewExtents() {
  while (!newExtents_.empty()) {
    const auto [chart, which] = newExtents_.front();
    newExtents_.erase(newExtents_.begin());
    const auto tell = YcChartSystem::of(this).callbacks.extentChanged;
    const bool isThere = chart == 0 || objectOf(*this, chart);
    if (tell && isThere) tell(clientId_, chart, which);
  }
}

std::optional<Seconds> YcCmdSystem::readTimeValue(int32_t value, std::u16string_view text) {
  // The mode decides which argument counts: `text` in text mode, `value` in the others.
  if (timeMode == TimeMode::text ? text.empty() : value == 0) return std::nullopt;
  if (timeMode == TimeMode::seconds) return static_cast<Seconds>(value);
  if (timeMode == TimeMode::object) return timeObject(value).getSeconds();
  const Seconds time = base_->getDateFormat()->stringToTime(text);
  // A result of 0 counts as unreadable, unlike an empty text, which gives no time and no error.
  if (time == 0) refuse(Result::badDateText);
  return time;
}

Seconds YcCmdSystem::readRequiredTime(int32_t value, std::u16string_view text) {
  if (const std::optional<Seconds> time = readTimeValue(value, text)) return *time;
  refuse(timeMode == TimeMode::text      ? Result::badDateText
         : timeMode == TimeMode::seconds ? Result::noSeconds
                                         : Result::noTime);
}

KlString YcCmdSystem::timeText(Seconds time, const KlDateFormat* format) {
  return (format ? format : base_->getDateFormat())->formatTime(time);
}

calendar::KlUniqueTime& YcCmdSystem::timeObject(Handle handle) {
  return find<calendar::KlUniqueTime>(*this, handle, Result::wrongClass);
}

Seconds YcCmdSystem::toLocalSeconds(Seconds time) const {
  const LocalClock& clock = base_->clock;
  // The bias is in minutes and negative where clocks go ahead: with -60, the time 36000 becomes
  // 39600.
  return clock.isDaylightSavingTime(time) ? time - clock.daylightBias * 60 : time;
}

Seconds YcCmdSystem::fromLocalSeconds(Seconds local) const {
  const LocalClock& clock = base_->clock;
  // In the hour that the clocks skip, the time is as long after their jump as `local` says.
  const Seconds before = local + clock.daylightBias * 60;
  // Suppose daylight saving starts at 2:00 with a bias of -60. The local time 3:30 gives 2:30, as
  // both tests hold. For 2:30, which no clock shows, `before` is 1:30 and fails the test, so 2:30
  // stays: half an hour after the jump.
  const bool isDaylight = clock.isDaylightSavingTime(local) && clock.isDaylightSavingTime(before);
  return isDaylight ? before : local;
}

}  // namespace engine
