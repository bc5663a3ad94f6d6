/*
 * Keeps what nodes and links of a project share and passes a changed record on through showData,
 * which each kind of item answers for its own chart objects.
 */
#include "engine/core/project/project_item.h"

#include "calendar/calendar.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/stored_forms.h"

namespace engine {

ProjectItem::ProjectItem(KlSystem* system) : KlRObj(system) {}
ProjectItem::~ProjectItem() noexcept = default;

bool ProjectItem::isForeignTo(const YcChart& chart) const {
  return getProject() && getProject() != chart.getProject();
}

void ProjectItem::setDC(YcDataContainer* container, int index) {
  if (index < 0) return;
  // An item without data stays so: null is stored only in a record that already has entries.
  if (container || data_.size() > 0) data_.set(index, container);
  showData();
}

void ProjectItem::setCalendar(calendar::GsCalendar* calendar) { calendar_ = calendar; }

void ProjectItem::copyDataTo(ProjectItem& target) const {
  if (data_.size() == 0) return target.clearData();
  for (int index = 0; index < data_.size(); ++index) target.data_.set(index, data_.at(index));
  target.showData();
}

void ProjectItem::clearData() {
  if (data_.size() == 0) return;
  data_.clear();
  showData();
}

int ProjectItem::calendarFields(Fields& fields, int above) {
  Fields f = fields.since(17, 3, 1999);
  f.ref(calendar_);
  if (f.loading() && f.archive().isVersionBefore(10, 12, 1999)) {
    timeUnitField(f, timeUnit_);
    return 0;
  }
  // One number carries both values: 3 above unit 8 is 3 << 8 | 8 = 776, and loading 776 gives back
  // 8 and 3.
  int32_t code = static_cast<int32_t>(timeUnit_) | above << 8;
  f.i16(code);
  timeUnit_ = static_cast<TimeUnit>(code & 0xFF);
  return code >> 8;
}

}  // namespace engine
