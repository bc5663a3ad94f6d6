#pragma once

#include <cstdint>

#include "foundation/core/object.h"
#include "foundation/tables/reference_object.h"

namespace foundation {

class KlAxis;

// A place on an axis: the seconds of a time, or a whole number.
using AxisPlace = std::int64_t;

// A part of an axis with a scale of its own: so many world units for each basic unit. On an axis
// each section ends where the next one starts, and every change of a section lays out the axis.
class KlSection : public KlObject, public KlRObj {
 public:
  static constexpr ClassId apiType = 2201;
  ClassId getApiType() const override { return apiType; }

  KlAxis* getAxis() const { return axis_; }  // null for a free section

  // What one unit is: a TimeUnit, or a number of values. The width is for the new one, unless the
  // axis would grow beyond 32 bits: then the section keeps its length.
  std::int32_t getBasicUnit() const { return basicUnit_; }
  void setBasicUnit(std::int32_t unit);
  // World units for each basic unit. False, and no change, when the axis would grow beyond 32 bits.
  double getBasicUnitWidth() const { return basicUnitWidth_; }
  bool setBasicUnitWidth(double width);
  std::int32_t getBasicUnitCount() const { return basicUnitCount_; }
  void setBasicUnitCount(std::int32_t count);

  // World coordinates on the axis.
  std::int32_t getWorldStart() const { return worldStart_; }
  std::int32_t getWorldEnd() const { return worldEnd_; }

 protected:
  explicit KlSection(KlSystem* system) : KlRObj(system) {}

  void setStart(AxisPlace start);
  bool adjust();  // lays out the axis from here on

  // World units from the section's start to its end.
  virtual double worldLength() const = 0;
  // The last place up to `end` at which the section may end.
  virtual AxisPlace alignedEnd(AxisPlace end) const { return end; }

  // Fields of all sections, before and behind those of start and end.
  void ownerFields(Fields& fields);
  void unitFields(Fields& fields);

  AxisPlace start_ = 0;
  AxisPlace end_ = 0;

 private:
  friend class KlAxis;

  KlAxis* axis_ = nullptr;  // not held
  std::int32_t basicUnit_ = 1;
  double basicUnitWidth_ = 300;
  std::int32_t basicUnitCount_ = 1;
  std::int32_t worldStart_ = 0;
  std::int32_t worldEnd_ = 0;
};

}  // namespace foundation
