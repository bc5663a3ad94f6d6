#pragma once

#include <cstdint>

#include "engine/core/data/data_record.h"
#include "engine/core/geometry.h"
#include "foundation/core/time_unit.h"
#include "foundation/tables/reference_object.h"

namespace calendar {
class GsCalendar;
}

namespace engine {

class YcChart;
class YcProject;

// What the nodes and the links of a project have in common: the caller's data, and the calendar
// and unit in which their durations count.
class ProjectItem : public KlObject, public KlRObj, public DataCarrier {
 public:
  ~ProjectItem() noexcept override;
  ProjectItem(const ProjectItem&) = delete;
  ProjectItem& operator=(const ProjectItem&) = delete;

  const KlRObj* getRefObj() const final { return this; }
  // Null for the default node and the default link.
  virtual YcProject* getProject() const = 0;
  // A chart shows nothing of another project: asking for that is Result::foreignObject.
  bool isForeignTo(const YcChart& chart) const;

  DataRecord& dataRecord() override { return data_; }
  const DataRecord& getData() const { return data_; }
  YcDataContainer* getDC(int index = 0) const { return data_.at(index); }
  // Shows in every chart. The others keep their places; a negative index changes nothing.
  void setDC(YcDataContainer* container, int index = 0);
  // After a change of the data: hands them to what stands for the item in the charts.
  virtual void showData() = 0;
  // The index that the attribute for the data container means.
  int16_t currentDCIndex = 0;

  calendar::GsCalendar* getCalendar() const { return calendar_.get(); }
  virtual void setCalendar(calendar::GsCalendar* calendar);
  TimeUnit getTimeUnit() const { return timeUnit_; }
  virtual void setTimeUnit(TimeUnit unit) { timeUnit_ = unit; }

  // Where a caller's walk over its highlights in a chart stands.
  uint16_t hilitesWalked = 0;

 protected:
  explicit ProjectItem(KlSystem* system);

  // Gives the target the same containers. Those that it has beyond them stay, unless this item
  // has none at all.
  void copyDataTo(ProjectItem& target) const;
  void clearData();

  // The number of the unit has another one above its low byte, which is answered when loading.
  int calendarFields(Fields& fields, int above = 0);

 private:
  TimeUnit timeUnit_ = TimeUnit::day;
  DataRecord data_;
  Ref<calendar::GsCalendar> calendar_;
};

}  // namespace engine
