#pragma once

#include <cstdint>
#include <vector>

#include "engine/scales/ribbons/ribbon.h"
#include "foundation/axis/section.h"
#include "vocabulary/band.h"

namespace engine {

// The ribbons that a scale shows along one section of its axis, stacked from the scale's start on.
// The derived classes differ only in their files.
class YcGraphSection : public KlObject {
  KL_CLASS(2102)

 public:
  KlSection* getAxisSection() const { return axisSection_.get(); }  // null in a grid scale
  const std::vector<Ref<YcRibbon>>& getRibbons() const { return ribbons_; }
  bool containsRibbon(const YcRibbon& ribbon) const;

  // Result::notFound when it lacks the reference ribbon of `before` or `after`.
  void insertRibbon(Placement place, const YcRibbon* reference, YcRibbon& ribbon);
  void removeRibbon(const YcRibbon& ribbon);

  int32_t getExtent() const;  // of all its ribbons

  struct PlacedRibbon {
    YcRibbon& ribbon;
    Span across;
  };
  // With `stretch` they share what is left of the room, in proportion to their heights.
  std::vector<PlacedRibbon> placeRibbons(Span room, bool stretch) const;

  void fields(Fields& fields) override;

 protected:
  explicit YcGraphSection(KlSection* axisSection) : axisSection_(axisSection) {}
  void placeFields(Fields& fields);

 private:
  Ref<KlSection> axisSection_;
  std::vector<Ref<YcRibbon>> ribbons_;
};

class YcGraphTimeSection : public YcGraphSection {
  KL_CLASS(2117)

 public:
  explicit YcGraphTimeSection(KlSection* axisSection = nullptr) : YcGraphSection(axisSection) {}
  void fields(Fields& fields) override;
};

class YcGraphNumericSection : public YcGraphSection {
  KL_CLASS(2118)

 public:
  static constexpr ClassId ofGridScale = 2139;  // some files call it so

  explicit YcGraphNumericSection(KlSection* axisSection = nullptr) : YcGraphSection(axisSection) {}
  void fields(Fields& fields) override;
};

}  // namespace engine
