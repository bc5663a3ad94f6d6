#pragma once

#include <limits>

#include "foundation/axis/axis.h"

namespace foundation {

// A part of a numeric axis. Its basic unit is a step of whole values; the count divides it.
class KlNumericSection : public KlSection {
  KL_CLASS(2215)

 public:
  explicit KlNumericSection(KlSystem* system = nullptr) : KlSection(system) {}

  // Values of one basic unit.
  double getStep() const;
  // World units for each value. 0 when width, unit or count are: all conversions then answer the
  // start of the section.
  double getScale() const;

  // The section before ends where this one starts.
  std::int32_t getStartValue() const { return static_cast<std::int32_t>(start_); }
  std::int32_t getEndValue() const { return static_cast<std::int32_t>(end_); }
  void setStartValue(std::int32_t value) { setStart(value); }

  // World units from the section's start, rounded.
  double valueToOffset(double value) const;

  void fields(Fields& fields) override;

 protected:
  double worldLength() const override { return valueToOffset(getEndValue()); }
};

// Turns the values of a chart's numeric band into world coordinates and back.
class KlNumericAxis : public KlAxis {
  KL_CLASS(2214)

 public:
  static constexpr std::int32_t unset = std::numeric_limits<std::int32_t>::max() - 1;

  explicit KlNumericAxis(KlSystem* system = nullptr);

  // `unset` at first. The first section moves with the start, the last one with the end.
  std::int32_t getStartValue() const { return static_cast<std::int32_t>(start_); }
  std::int32_t getEndValue() const { return static_cast<std::int32_t>(end_); }
  void setStartValue(std::int32_t value) { setStart(value); }
  void setEndValue(std::int32_t value) { setEnd(value); }

  // By what ribbons divide the values that they write: 1, 10, 100 and so on, else
  // Result::unknownAxis.
  std::int32_t getCommaFactor() const { return commaFactor_; }
  void setCommaFactor(std::int32_t factor);

  // 0 for values outside the axis.
  std::int32_t nValueToWorld(double value) const;
  // Up to one pixel behind the axis counts as its end; Result::valueOffAxis further out.
  double nWorldToValue(std::int32_t world) const;

  // One basic unit: its bounds, as world units from the start of its section and as values.
  struct Cell {
    std::int32_t worldFrom, worldTo;
    double valueFrom, valueTo;
  };
  Cell nWorldToCell(std::int32_t world) const;  // Result::valueOffAxis outside

  void fields(Fields& fields) override;

 protected:
  bool allows(const KlSection&, double) const override { return true; }

 private:
  static const Kind kind;

  double pixelHeight() const;

  std::int32_t commaFactor_ = 1;
};

}  // namespace foundation
