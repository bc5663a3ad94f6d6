#pragma once

#include "vocabulary/band.h"
#include "vocabulary/ribbon.h"
#include "vocabulary/scale.h"
#include "wrapper/core/client.h"

namespace wrapper {

// Leads from times or values to places, section by section.
class GfAxis : public Typed<GfObject, AxisAttr> {
 public:
  using Parent = GfProject;
  GfAxis(GfProject& project, AxisKind kind);
  GfAxis(GfClient& client, Handle handle);
};

using GfTimeAxis = OfKind<GfAxis, AxisKind::time>;
using GfNumericAxis = OfKind<GfAxis, AxisKind::numeric>;

// A stretch of an axis with one unit.
class GfSection : public Typed<GfObject, SectionAttr> {
 public:
  GfSection(GfProject& project, SectionKind kind);
  GfSection(GfClient& client, Handle handle);

  // In world units, to six digits.
  int setBasicUnitWidth(double width);
  double getBasicUnitWidth() const;
};

// One labelled line of a scale.
class GfRibbon : public Typed<GfObject, RibbonAttr> {
 public:
  // Month ribbons whose major and minor intervals count years or quarters. Only the wrapper that
  // was given such a kind knows of it.
  static constexpr RibbonKind kFiscalYears{3001};
  static constexpr RibbonKind kFiscalQuarters{3002};

  GfRibbon(GfChart& chart, RibbonKind kind);
  GfRibbon(GfClient& client, Handle handle);

 protected:
  int write(Access& access) override;
  int read(Access& access) const override;

 private:
  int32_t monthsPerUnit_ = 1;
};

struct GfTimeRibbon : GfRibbon {
  using GfRibbon::GfRibbon;
};
struct GfNumericRibbon : GfRibbon {
  using GfRibbon::GfRibbon;
};

// Shows an axis as a stack of ribbons for each of its sections.
class GfScale : public Typed<GfObject, ScaleAttr> {
 public:
  using Parent = GfChart;
  GfScale(GfChart& chart, ScaleKind kind);
  GfScale(GfClient& client, Handle handle);

  int insertRibbon(const GfSection& section, const GfRibbon& ribbon,
                   Placement placement = Placement::atEnd, const GfRibbon* reference = nullptr);
  int removeRibbon(const GfSection* section, const GfRibbon& ribbon);  // no section: from all
};

using GfTimeScale = OfKind<GfScale, ScaleKind::time>;
using GfNumericScale = OfKind<GfScale, ScaleKind::numeric>;

}  // namespace wrapper
