#pragma once

#include <cstdint>
#include <optional>

#include "engine/core/data/data_container.h"
#include "engine/scales/grids/areas_and_labels.h"

namespace engine {

// One line across the diagram. Outside the range of its band it has an empty box and is not drawn.
class YcValueLine : public YcGridAndLineBase {
  KL_CLASS(2122, 2122, YcGridAndLineBase::classId, YcGraphObject::classId)

 public:
  ClassId getApiType() const override { return YcValueLine::classId; }
  virtual ValueLineKind getKind() const = 0;

  UpdateBox getUpdateBox() const override;                 // with its labels
  KlObject* identify(const RectWd& rect) override;         // also half a millimetre beside it
  int getRelativePriority() const override { return -7; }  // in front of grids

 protected:
  using YcGridAndLineBase::YcGridAndLineBase;
  // Its coordinate along the axis band.
  virtual std::optional<int32_t> getPlace() const = 0;
  void lineFields(Fields& fields, int32_t fillReferenceCount);
};

class YcDateLine : public YcValueLine {
  KL_CLASS(2107, 2107, YcValueLine::classId, YcGridAndLineBase::classId, YcGraphObject::classId)

 public:
  explicit YcDateLine(KlSystem* system) : YcValueLine(system, Axis::x) {}
  ValueLineKind getKind() const override { return ValueLineKind::date; }

  // From its data, if it has a field and that container; else its own date. 0 without one.
  Seconds getDate() const;

  RectWd getBoundingBox() const override;
  UpdateBox getUpdateBox() const override;
  bool isSnapTarget() const override { return snapTarget; }
  bool providesTimeMarks() const override { return true; }
  void collectTimeMarks(KlTimeNotchHandler& notches) override;
  void copyAttributesTo(YcGridAndLineBase& other) const override;
  void fields(Fields& fields) override;

  Seconds date = 0;
  int16_t dataContainerIndex = -1;
  int16_t dataFieldIndex = -1;
  bool snapTarget = false;

 protected:
  std::optional<int32_t> getPlace() const override;
  // Labels of lines that stand close to each other lie one below the other.
  int32_t getShiftOf(const Label& label) const override;
  void drawObject(const GridPass& pass) override;

 private:
  std::vector<const YcDateLine*> findLabelledLines() const;
  bool liesInOneRow(const YcTimeBand& band) const;
  int32_t keepOffBorder(KlPainter& painter, int32_t x) const;
};

// A level line, from the first band of all its areas to the last one.
class YcNumericLine : public YcValueLine {
  KL_CLASS(2121, 2121, YcValueLine::classId, YcGridAndLineBase::classId, YcGraphObject::classId)

 public:
  explicit YcNumericLine(KlSystem* system) : YcValueLine(system, Axis::y) {}
  ValueLineKind getKind() const override { return ValueLineKind::numeric; }

  RectWd getBoundingBox() const override;
  // The whole band while curves are filled to it.
  UpdateBox getUpdateBox() const override;
  void copyAttributesTo(YcGridAndLineBase& other) const override;
  void fields(Fields& fields) override;

  int32_t value = 0;
  int32_t fillReferenceCount = 0;  // kept by the curves

 protected:
  std::optional<int32_t> getPlace() const override;
  void drawObject(const GridPass& pass) override;
};

}  // namespace engine
