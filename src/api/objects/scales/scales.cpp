/*
 * Serves the attributes, creation and deletion of scales, and puts ribbons into scales or takes
 * them out. Constant tables describe the attributes: scaleAttributes picks one by the kind of the
 * scale, and the tables for time, numeric and grid scales share kScale as their base. The ribbon
 * functions turn handles into objects, check that they fit together, and leave the change itself
 * to the scale.
 */
#include "api/objects/scales/chart_objects.h"
#include "engine/core/chart/chart.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"
#include "engine/scales/numeric_scale.h"
#include "engine/scales/time_scale.h"

namespace api {
namespace {

// Only a numeric scale is drawn by its priority; the others are drawn with their column.
void placeScale(YcScale& scale, YcPosition* position) {
  const bool hasPriority = scale.getType() == ScaleKind::numeric;
  // A null position means removal. Both branches change the raster and the draw list together, so
  // a numeric scale taken out of the raster does not stay behind in the list.
  if (position) {
    scale.insertInRaster(cellOf(*position, chartOf(scale)));
    if (hasPriority) enterDrawList(scale);
  } else {
    scale.removeFromRaster();
    if (hasPriority) leaveDrawList(scale);
  }
}

void readScalePosition(YcScale& scale, YcPosition& position) {
  // Row and column mean something only for a placed scale, so the check has to come before they
  // are read.
  if (!scale.isPlaced()) refuse(Result::scaleNotPlaced);
  position.setPositionViaBands({scale.getRow(), scale.getColumn()});
}

constexpr AttributeRows kScaleRows = attributes({
    gets<&YcScale::getType>(ScaleAttr::kind),
    repainting(value<&YcScale::setAxis, &YcScale::getAxis>(ScaleAttr::axis)),
    sets<placeScale>(ScaleAttr::position),
    gets<readScalePosition>(ScaleAttr::readPosition),
    repainting(sets<&YcScale::setAxisScaleByExtent>(ScaleAttr::zoomToLength)),
    repainting(value<&YcScale::stretchesRibbons>(ScaleAttr::stretchesRibbons).onOff()),
});
constexpr Attributes kScale = repaintingTable(kScaleRows);

template <Seconds YcTimeScale::*end>
void setScaleTime(YcTimeScale& scale, Seconds time) {
  // A time of 0 leaves the old one standing and raises nothing: with 3600 stored, setting 0 keeps
  // 3600.
  if (time != 0) scale.*end = time;
}

constexpr AttributeRows kTimeScaleRows = attributes({
    repainting(
        value<setScaleTime<&YcTimeScale::startTime>, &YcTimeScale::startTime>(ScaleAttr::startTime))
        .noneIs(Result::noStartTime),
    repainting(
        value<setScaleTime<&YcTimeScale::endTime>, &YcTimeScale::endTime>(ScaleAttr::endTime))
        .noneIs(Result::noEndTime),
});
constexpr Attributes kTimeScale = repaintingTable(kTimeScaleRows, &kScale);

void setSpansColumn(YcNumericScale& scale, bool spans) {
  scale.spansColumnBand = spans;
  // The flag is stored in either case, but a scale outside the raster has no column whose band
  // could be measured again.
  if (scale.isPlaced()) chartOf(scale).getRaster().remeasureBand(scale.getColumn());
}

constexpr AttributeRows kNumericScaleRows = attributes({
    repainting(value<&YcNumericScale::startValue>(ScaleAttr::startValue)),
    repainting(value<&YcNumericScale::endValue>(ScaleAttr::endValue)),
    repainting(value<&YcScale::extendsLeft>(ScaleAttr::extendsLeft).onOff()),
    repainting(
        value<setSpansColumn, &YcNumericScale::spansColumnBand>(ScaleAttr::spansColumn).onOff()),
});
constexpr Attributes kNumericScale = repaintingTable(kNumericScaleRows, &kScale);

constexpr AttributeRows kGridScaleRows = attributes({
    gets<&YcNumericScale::startValue>(ScaleAttr::startValue),
    gets<&YcNumericScale::endValue>(ScaleAttr::endValue),
    gets<&YcNumericScale::spansColumnBand>(ScaleAttr::spansColumn),
});
// These rows can be read but not set. With unknownSet at ok, setting an attribute that the tables
// do not know is answered as a success.
constexpr Attributes kGridScale{.rows = kGridScaleRows, .base = &kScale, .unknownSet = Result::ok};

const Attributes& scaleAttributes(KlObject& object) {
  const ScaleKind kind = objectAs<YcScale>(object).getType();
  return kind == ScaleKind::time   ? kTimeScale
         : kind == ScaleKind::grid ? kGridScale
                                   : kNumericScale;
}

constexpr ObjectKind kScaleKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      // A number that is neither numeric nor grid gives a time scale, so an unknown kind does not
      // make creation fail.
      if (ScaleKind{kind} == ScaleKind::numeric) return make<YcNumericScale>(&client.system());
      if (ScaleKind{kind} == ScaleKind::grid) return make<YcGridScale>(&client.system());
      return make<YcTimeScale>(&client.system());
    },
    .includes = is<YcScale>,
    .remove = deleteDrawnObject,
    .kindOf =
        [](const KlObject& scale) { return int32_t(static_cast<const YcScale&>(scale).getType()); },
};

KlSection& sectionOnAxisOf(const YcScale& scale, YcClient& client, Handle handle) {
  // The axis is checked first because it is dereferenced below to look for the section.
  if (!scale.getAxis()) refuse(Result::scaleWithoutAxis);
  KlSection& section = client.find<KlSection>(handle);
  if (!scale.getAxis()->containsSection(&section)) refuse(Result::sectionNotOnAxis);
  return section;
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Scale, kScaleKind)
YC_ATTRIBUTE_FUNCTIONS(Scale, scaleAttributes)

int ycInsertRibbon(YcClientId clientId, YcHandle scaleHandle, YcHandle section,
                   YcHandle ribbonHandle, int32_t place, YcHandle referenceRibbon) {
  const auto body = [&](YcClient& client) {
    auto& scale = client.find<YcScale>(scaleHandle);
    auto& ribbon = client.find<YcRibbon>(ribbonHandle);
    const Placement placement{place};
    // The reference ribbon counts only for before and after. With atStart or atEnd its handle is
    // not looked up, so callers may pass anything there.
    const bool isBeside = placement == Placement::before || placement == Placement::after;
    if (!isBeside && placement != Placement::atStart && placement != Placement::atEnd) {
      refuse(Result::badInsertMode);
    }
    const YcRibbon* const reference = isBeside ? &client.find<YcRibbon>(referenceRibbon) : nullptr;
    const bool showsRows = is<YcGridRibbon>(ribbon);
    // A grid ribbon goes in without a section: the section handle is ignored and no axis is needed
    // here. For other ribbons the section must lie on the scale's axis.
    if (showsRows && !is<YcGridScale>(scale)) refuse(Result::wrongScaleKind);
    scale.insertRibbon(showsRows ? nullptr : &sectionOnAxisOf(scale, client, section), placement,
                       reference, ribbon);
  };
  return command(__func__, clientId, {section, ribbonHandle, scaleHandle, place, referenceRibbon},
                 body);
}

int ycRemoveRibbon(YcClientId clientId, YcHandle scaleHandle, YcHandle section, YcHandle ribbon) {
  return command(__func__, clientId, {scaleHandle, section, ribbon}, [&](YcClient& client) {
    auto& scale = client.find<YcScale>(scaleHandle);
    // A section handle of 0 is passed on as null; another one must name a section on the axis of
    // the scale.
    scale.removeRibbon(section ? &sectionOnAxisOf(scale, client, section) : nullptr,
                       client.find<YcRibbon>(ribbon));
  });
}
