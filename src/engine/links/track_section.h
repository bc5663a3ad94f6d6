#pragma once

#include "engine/links/link_section.h"

namespace engine {

// A piece of a link that crosses its band from edge to edge, at a slant where it must.
class YcStraightTrackSection : public YcLinkSection {
  KL_CLASS(1614, 1614, 28, 50, 27)

 public:
  // It starts at the band's first edge, or `reversed` at its second; files do not keep that.
  explicit YcStraightTrackSection(KlSystem* system = nullptr, YcBand* fromBand = nullptr,
                                  bool reversed = false)
      : YcLinkSection(system, fromBand), reversed_(reversed) {}

  PointWd getStartPoint(PointWd towards) const override;
  PointWd getRefPoint(const YcBand* asking = nullptr) const override;
  RectWd getBoundingBox() const override { return spanOfLine().value_or(RectWd{}); }
  UpdateBox getUpdateBox() const override { return {getBoundingBox()}; }
  bool touchesRect(const RectWd& rect, Reach reach) const override;

 private:
  bool reversed_;
};

}  // namespace engine
