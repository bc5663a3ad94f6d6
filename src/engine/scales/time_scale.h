#pragma once

#include "engine/scales/scale.h"
#include "engine/scales/ticks.h"

namespace engine {

class YcTimeBand;

// The calendar above or below a Gantt chart. Its column is a time band with the scale's axis; it
// shows its own range of time, as far as the band has it.
class YcTimeScale : public YcScale {
  KL_CLASS(2100, 2100, YcScale::classId, YcGraphObject::classId)

 public:
  explicit YcTimeScale(KlSystem* system) : YcScale(system, Axis::x) {}
  ScaleKind getType() const override { return ScaleKind::time; }

  RectWd getBoundingBox() const override;
  int32_t getWidth() const override;
  int32_t getHeight() const override { return getExtent(); }
  void draw(YcView& view, YcBand& band) override;
  void fields(Fields& fields) override;

  // 0 until set; it cannot be placed before.
  Seconds startTime = 0;
  Seconds endTime = 0;

 protected:
  const char* getInsertionName() const override { return "KlTimeScale::insertInRaster"; }
  void checkBands(const Crossing& bands) const override;
  Ref<YcGraphSection> createGraphSection(KlSection* axisSection) const override;
  std::optional<Span> getSectionSpan(const YcGraphSection& section) const override;

 private:
  const YcTimeBand* getTimeBand() const;  // null unless it can convert times
  TimeRange getOwnRange(const YcGraphSection& section) const;
  TimeRange getShownRange(const YcGraphSection& section) const;
  Seconds getPrecedingEnd(const YcGraphSection& section) const;
};

}  // namespace engine
