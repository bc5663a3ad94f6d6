#pragma once

#include <type_traits>
#include <utility>

#include "calendar/merge_calendar.h"
#include "foundation/core/factory.h"
#include "foundation/core/fields.h"
#include "foundation/tables/reference_object.h"
#include "foundation/time/date_format.h"

namespace calendar {

using foundation::KlString;

// A class of the model with the part by which callers name its objects. `id` is its class, `kind`
// what it is besides the kinds of its model; 0 for no other.
template <class Model, ClassId id = Model::classId, ClassId kind = 0>
class Api : public Model, public foundation::KlRObj {
 public:
  static constexpr ClassId classId = id;
  template <class... Arguments>
  explicit Api(KlSystem* system = nullptr, Arguments&&... arguments)
      : Model(system, std::forward<Arguments>(arguments)...), KlRObj(system) {}
  // For models that need no system.
  template <class... Arguments>
  requires(!std::is_constructible_v<Model, KlSystem*, Arguments...>) explicit Api(
      KlSystem* system, Arguments&&... arguments)
      : Model(std::forward<Arguments>(arguments)...), KlRObj(system) {}

  ClassId isA() const override { return id; }
  bool isKindOf(ClassId other) const override {
    return (kind != 0 && other == kind) || Model::isKindOf(other);
  }
  ClassId getApiType() const override { return id; }
  void fields(Fields& fields) override {
    if (fields.loading()) setSystem(fields.archive().getSystem());
    Model::fields(fields);
    KlRObj::fields(fields);
  }
};

// The objects that the chart engine addresses by handle.
using KlCalendar = Api<GsCalendar, 2203>;
using KlMergeCalendar = Api<GsMergeCalendar, 2219>;
using KlProfile = Api<GsProfile, 2204, 2204>;
using KlWeekProfile = Api<GsWeekProfile, 2206, 2206>;
using KlDayProfile = Api<GsDayProfile, 2207, 2207>;
using KlYearProfile = Api<GsYearProfile, 2211, 2211>;
using KlVariableProfile = Api<GsVariableProfile, 2212, 2212>;
using KlInterval = Api<GsInterval, 2208, 2208>;

class KlRecurrentTime : public Api<GsRecurrentTime, 2209> {
 public:
  using Api::Api;
  std::int64_t getClientValue() const override { return clientValue_; }
  void setClientValue(std::int64_t value) override { clientValue_ = value; }

 private:
  std::int64_t clientValue_ = 0;  // in no file, like the next class' additions
};

// A moment with the formats in which users want to see it.
class KlUniqueTime : public Api<GsUniqueTime, 2210, 2210> {
 public:
  using Api::Api;
  std::int64_t getClientValue() const override { return clientValue_; }
  void setClientValue(std::int64_t value) override { clientValue_ = value; }

  // The pattern of the format; empty without it.
  KlString getSecondFormatText() const {
    return secondDateFormat ? secondDateFormat->getFormat() : KlString();
  }

  Ref<foundation::KlDateFormat> dateFormat;
  Ref<foundation::KlDateFormat> secondDateFormat;
  Seconds referenceTime = 0;  // from which the second format counts durations

 private:
  std::int64_t clientValue_ = 0;
};

// Any other unit than day, hour, minute and second becomes a day.
class KlTimeUnit : public GsTimeUnit, public foundation::KlRObj {
 public:
  static constexpr ClassId classId = 2205;
  explicit KlTimeUnit(KlSystem* system = nullptr, TimeUnit unit = TimeUnit::day) : KlRObj(system) {
    unit_ = unit;
    unit_ = getUnit();
  }
  ClassId isA() const override { return classId; }
  ClassId getApiType() const override { return classId; }
  void fields(Fields& fields) override {  // without number and name
    if (fields.loading()) setSystem(fields.archive().getSystem());
    GsTimeUnit::fields(fields);
  }
};

// Adds every class of this library that can stand in an archive.
void registerCalendarClasses(foundation::ClassFactory& factory);

}  // namespace calendar
