#pragma once

#include <cstdint>

#include "engine/core/geometry.h"
#include "foundation/core/time_unit.h"
#include "foundation/tables/reference_object.h"

namespace calendar {
class GsCalendar;
}

namespace engine {

class YcChart;
class YcDataContainer;
class YcProject;

// What the nodes and the links of a project have in common: the caller's data, and the calendar
// and unit in which their durations count.
class ProjectItem : public KlObject, public KlRObj {
 public:
  ~ProjectItem() noexcept override;
  ProjectItem(const ProjectItem&) = delete;
  ProjectItem& operator=(const ProjectItem&) = delete;

  // Null for the default node and the default link.
  virtual YcProject* getProject() const = 0;

  // None, one data container, or an array of them: see YcDataContainer::getDCAtIndex.
  KlObject* getDCReference() const { return data_.get(); }
  YcDataContainer* getDC(int index = 0) const;
  // Shows in every chart. The others keep their places; a negative index changes nothing.
  void setDC(YcDataContainer* container, int index = 0);
  // The index that the attribute for the data container means.
  int16_t currentDCIndex = 0;

  calendar::GsCalendar* getCalendar() const { return calendar_.get(); }
  virtual void setCalendar(calendar::GsCalendar* calendar);
  TimeUnit getTimeUnit() const { return timeUnit_; }
  virtual void setTimeUnit(TimeUnit unit) { timeUnit_ = unit; }

  int64_t getClientValue() const override { return clientValue_; }
  void setClientValue(int64_t value) override { clientValue_ = value; }

 protected:
  explicit ProjectItem(KlSystem* system);

  // Hands the data to what stands for the item in the charts.
  virtual void showData(int changedIndex) = 0;
  // Gives the target the same containers. Those that it has beyond them stay, unless this item
  // has none at all; containers do not pass into another project.
  void copyDataTo(ProjectItem& target) const;
  void clearData();

  void dataField(Fields& fields) { dataField(fields, data_); }
  void calendarFields(Fields& fields);

 private:
  static void dataField(Fields& fields, Ref<KlObject>& data);

  Ref<KlObject> data_;
  Ref<calendar::GsCalendar> calendar_;
  int64_t clientValue_ = 0;
  TimeUnit timeUnit_ = TimeUnit::day;
};

}  // namespace engine
