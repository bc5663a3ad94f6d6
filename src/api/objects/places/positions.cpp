/*
 * Creates positions, moves them and reads where they lie, by time, value, pixel, world coordinate,
 * percentage or band number. A position is interpreted through the chart that owns it, so the
 * helpers start with chartOfPlace, which refuses one without a chart. Single properties go through
 * the attribute table, pairs of coordinates through setCoordinates and getCoordinates, and steps
 * from band to band through findBand. Throughout, a time of 0 stands for no time: it moves nothing
 * and is not formatted as a date in the client's format.
 */
#include "api/objects/places/places.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/row_overlaps.h"
#include "engine/core/command_system.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/core/views/view.h"
#include "engine/netchart/net/layout_ranks.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"
#include "engine/scales/date_text.h"
#include "engine/scales/notches.h"

namespace api {
namespace {

// The kindOf function casts without a test, so it may be given only objects that includes accepts.
constexpr ObjectKind kPositionKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      return makePosition(PositionKind{kind}, &client.system());
    },
    .includes = is<YcPosition>,
    .createError = Result::wrongPositionKind,
    .kindOf =
        [](const KlObject& position) {
          return static_cast<int32_t>(static_cast<const YcPosition&>(position).getKind());
        },
};

// Either half of the crossing can be null when the position lies outside the bands of that axis,
// so callers test it or pass it through needBand.
Crossing bandsOf(const YcPosition& position, ClusterBorders borders = ClusterBorders::skipped) {
  return position.getRasterPosition(chartOfPlace(position).getRaster(), borders);
}

template <Axis axis>
BandKind kindOfBandAt(YcPosition& position) {
  return kindOfBand(needBand(bandsOf(position)[axis]));
}

// A missing row or column simply counts as not being a center band.
bool liesInCenterBand(YcPosition& position) {
  const auto [row, column] = bandsOf(position);
  return (row && row->is(BandType::center)) || (column && column->is(BandType::center));
}

Seconds timeAt(YcPosition& position) { return position.getTime(chartOfPlace(position)); }

// Ignoring 0 lets callers pass on the result of timeOfText or timeOrZero directly: a text that
// names no time leaves the position where it is.
void moveToTime(YcPosition& position, Seconds time) {
  if (time != 0) position.setTime(chartOfPlace(position), time);
}

// With the chart's names of months and days.
YcDateFormat dateFormatAt(YcPosition& position, const KlString& text) {
  return YcDateFormat(position.getSystem(), text, &chartOfPlace(position));
}

KlString standardTimeText(YcPosition& position, Call& call) {
  const KlString& format = YcCmdSystem::of(&call.system).base().getStandardDateFormatText();
  return dateFormatAt(position, format).formatTime(timeAt(position));
}

void answerTimeAt(YcPosition& position, Call& call) {
  const Seconds time = timeAt(position);
  const YcDateFormat format =
      dateFormatAt(position, YcCmdSystem::of(&call.system).base().getDateFormatText());
  // Without a time the plain number 0 is answered, as formatting it would produce a real date. The
  // format is a local object, so its address is good only during this call.
  time == 0 ? call.answer(0) : call.answerTime(time, &format);
}

template <KlTimeNotchHandler::Direction direction>
int moveToNotch(YcPosition& position) {
  // The search starts from the position's present time. A notch at time 0 is reported as noNotch,
  // because moveToTime would ignore it and the caller would be told of a move that did not happen.
  const Notch* const notch =
      chartOfPlace(position).getTimeNotchHandler().findNotch(direction, timeAt(position));
  if (!notch || notch->time == 0) return Result::noNotch;
  moveToTime(position, notch->time);
  return Result::ok;
}

void moveToValue(YcPosition& position, double value) {
  position.setValue(chartOfPlace(position), value);
}

double valueAt(YcPosition& position) { return position.getValue(chartOfPlace(position)); }

// Null is passed on as it is; any other node must be a cluster.
void setClusterNode(YcClusterPosition& position, YcProjectNode* node) {
  if (node && !node->isCluster()) refuse(Result::wrongObject);
  position.setClusterNode(node);
}

// A time answers both its seconds and its text.
template <bool nearest>
void answerRankKey(YcPosition& position, Call& call) {
  // Needs a net chart, since the band is taken along that chart's rank axis. With nearest set, the
  // lookup may settle for a neighbouring rank. Without a band or a rank, an empty key is used.
  const auto& chart = objectAs<YcNetChart>(chartOfPlace(position), Result::unknownChartKind);
  const YcBand* const band = position.getRasterPosition(chart.getRaster())[chart.getRankAxis()];
  const YcLayoutRankBandElement* const rank =
      band ? chart.layoutRanks().find(*band, nearest) : nullptr;
  const RankKey key = rank ? keyOf(*rank) : RankKey();
  // Both answers are given defaults first, and the type held by the key then overrides what it can
  // supply. A key holding the number 7 answers 7 and an empty text; one holding the text "A"
  // answers 0 and "A".
  call.answer(0);
  call.answerText(u"");
  if (const auto* const number = std::get_if<int32_t>(&key)) call.answer(*number);
  if (const auto* const text = std::get_if<std::u16string>(&key)) call.answerText(*text);
  if (const auto* const time = std::get_if<Seconds>(&key)) {
    call.answer(*time);
    call.answerText(YcCmdSystem::of(&call.system).timeText(*time));
  }
}

// Rows made with value can be written and read, those with gets only read, those with sets only
// written. An attribute may have one row of each: inCenterBand is written as a flag of a cell
// position but read from the bands where the position lies, so the two need not agree.
constexpr AttributeRows kPositionRows = attributes({
    gets<&YcPosition::getKind>(PositionAttr::kind),
    gets<kindOfBandAt<Axis::row>>(PositionAttr::rowKind),
    gets<kindOfBandAt<Axis::column>>(PositionAttr::columnKind),
    value<&YcPosition::bandToWorldMode>(PositionAttr::addressing)
        .in<BandAddressing::row, BandAddressing::both>(),
    value<&YcPosition::anchor>(PositionAttr::anchor).in<CellAnchor::start, CellAnchor::end>(),
    sets(PositionAttr::inCenterBand, [](YcCellPosition& cell, bool on) { cell.cellFlag = on; })
        .onOff()
        .otherClassIs(Result::wrongPositionKind),
    gets<liesInCenterBand>(PositionAttr::inCenterBand),
    value<&YcPosition::crossBoundaries>(PositionAttr::crossBoundaries),
    value<&YcPosition::resolveSubView>(PositionAttr::resolveSubView),

    sets(PositionAttr::time, [](YcPosition& at, Call& call) { moveToTime(at, timeOrZero(call)); }),
    gets<answerTimeAt>(PositionAttr::time),
    value(
        PositionAttr::timeText,
        [](YcPosition& at, Call& call) { moveToTime(at, timeOfText(call)); },
        [](YcPosition& at, Call& call) {
          return YcCmdSystem::of(&call.system).timeText(timeAt(at));
        }),
    gets<standardTimeText>(PositionAttr::standardTimeText),
    value<moveToTime, timeAt>(PositionAttr::seconds),
    value(
        PositionAttr::secondsWithoutDst,
        [](YcPosition& at, Seconds local, Call& call) {
          // Zero bypasses the conversion. With an offset of one hour it would become plus or minus
          // 3600, which moveToTime would take for a real time.
          moveToTime(at, local ? YcCmdSystem::of(&call.system).fromLocalSeconds(local) : 0);
        },
        [](YcPosition& at, Call& call) -> Seconds {
          const Seconds time = timeAt(at);
          return time ? YcCmdSystem::of(&call.system).toLocalSeconds(time) : 0;
        }),
    sets<moveToNotch<KlTimeNotchHandler::Direction::before>>(PositionAttr::toPreviousNotch),
    sets<moveToNotch<KlTimeNotchHandler::Direction::after>>(PositionAttr::toNextNotch),

    sets<moveToValue>(PositionAttr::value),
    gets(PositionAttr::value,
         [](YcPosition& at) {
           const double value = valueAt(at);
           // Fractions are cut off towards zero: 2.9 gives 2 and -2.9 gives -2. Values beyond the
           // range, such as 3e9, and NaN fail the comparison and give 0; exactValue returns them
           // in full.
           return std::abs(value) <= INT32_MAX ? static_cast<int32_t>(value) : 0;
         }),
    value<moveToValue, valueAt>(PositionAttr::exactValue),

    value<&YcClusterPosition::setClusterStructure, &YcClusterPosition::getClusterStructure>(
        PositionAttr::clusterStructure)
        .otherClassIs(Result::wrongPositionKind),
    value<setClusterNode, &YcClusterPosition::getClusterNode>(PositionAttr::clusterNode)
        .otherClassIs(Result::wrongPositionKind),
    gets<answerRankKey<false>>(PositionAttr::rankKey),
    gets<answerRankKey<true>>(PositionAttr::nearestRankKey),
});
constexpr Attributes kPosition{.rows = kPositionRows};

// Slightly less than half a unit is rounded up.
int32_t shareOf(int32_t value, int32_t numerator, int32_t denominator) {
  // The product is formed in 64 bits so that large coordinates cannot overflow. 70.7 becomes 71.19
  // and is cut to 71, while an exact half is not raised: 500.5 becomes 500.99 and gives 500.
  // Negative results are cut towards zero, so -1.7 gives -1. The denominator must not be 0.
  const double exact = static_cast<double>(int64_t{value} * numerator) / denominator;
  return limited(static_cast<int64_t>(exact + 0.49));
}

void setFromPixel(YcPosition& position, YcView& view, PointDv pixel) {
  YcView* shown = &view;
  // Only a parent view is searched for a child under the pixel. If something other than a view is
  // found there, the given view stays in use.
  if (position.resolveSubView && view.getKind() == ViewKind::parent) {
    if (auto* const child = dynamic_cast<YcView*>(view.identify(pixel))) shown = child;
  }
  // Must follow the choice of the view, because it is the origin of the view finally used that the
  // conversion depends on.
  shown->updateCanvasOrigin();
  position.setPositionViaDv(*shown, chartOfPlace(position).getRaster(), pixel);
}

// Callers count rows from 1, like columns; the raster has one more fixed band before them.
void setCoordinates(YcClient& client, Handle reference, YcPosition& position, Coordinates mode,
                    int32_t first, int32_t second) {
  // Fetched before the switch, so a position without a chart is refused in each mode, even where
  // the raster is not used. The reference handle is looked up for device coordinates alone.
  YcRaster& raster = chartOfPlace(position).getRaster();
  switch (mode) {
    case Coordinates::device:
      return setFromPixel(position, client.find<YcView>(reference, Result::wrongViewKind),
                          {first, second});
    case Coordinates::world:
      return position.setPositionViaWd(raster, {first, second});
    case Coordinates::bandNumbers:
      // The caller gives the column first, the raster takes the row first. Column 3 and row 1
      // become row 2 and column 3. The sum is formed in 64 bits so that the largest row number
      // does not overflow.
      return position.setPositionViaBandNo(raster, {limited(int64_t{second} + 1), first});
    case Coordinates::percent:
      // With a raster 800 wide, 25 percent gives the world coordinate 200.
      return position.setPositionViaWd(raster, {shareOf(first, raster.getWidth(), 100),
                                                shareOf(second, raster.getHeight(), 100)});
    case Coordinates::stored:
      // Keeps the pair as given, without moving the position in the raster; the same mode reads it
      // back unchanged.
      position.stored = {first, second};
      return;
    default:
      refuse(Result::unknownMode);
  }
}

PointWd getCoordinates(YcClient& client, Handle reference, const YcPosition& position,
                       Coordinates mode) {
  const YcChart& chart = chartOfPlace(position);
  const YcRaster& raster = chart.getRaster();
  // Reverses the shift made in setCoordinates: raster row 2 and column 3 are answered as column 3
  // and row 1.
  const auto forCallers = [](BandNumbers at) { return PointWd{at.column, at.row - 1}; };
  switch (mode) {
    case Coordinates::device: {
      YcView& view = client.find<YcView>(reference);
      // A pixel is meaningful only in a view that shows the position's own chart. The origin is
      // then refreshed before the conversion, so that scrolling is taken into account.
      if (view.getChart() != &chart) refuse(Result::foreignObject);
      view.updateCanvasOrigin();
      const PointDv pixel = view.getCanvas().wdToDv(position.getWorldPosition());
      return {pixel.x, pixel.y};
    }
    case Coordinates::world:
      return position.getWorldPosition();
    case Coordinates::bandNumbers:
    case Coordinates::plainBandNumbers:
      return forCallers(position.getBandNoPosition(raster));
    case Coordinates::virtualBandNumbers:
      return forCallers(position.getVirtualBandNoPosition(raster));
    case Coordinates::percent: {
      const PointWd point = position.getWorldPosition();
      // An empty raster has a size of 0; at least 1 is used so that the division is defined. At a
      // width of 800, the coordinate 200 gives 200 * 100 / 800 = 25.
      return {shareOf(point.x, 100, std::max(raster.getWidth(), 1)),
              shareOf(point.y, 100, std::max(raster.getHeight(), 1))};
    }
    case Coordinates::stored:
      return position.stored;
  }
  refuse(Result::unknownMode);
}

struct SearchedBands {
  BandSearch search;
  Axis axis;
  BandType types;
};
constexpr SearchedBands kSearchedBands[] = {
    {BandSearch::rows, Axis::row, BandType::nodes},
    {BandSearch::columns, Axis::column, BandType::nodes},
    {BandSearch::timeColumns, Axis::column, BandType::time},
    {BandSearch::numericRows, Axis::row, BandType::numeric},
    {BandSearch::tableColumns, Axis::column, BandType::table},
    {BandSearch::allRows, Axis::row, BandType::rowContent},
    {BandSearch::allColumns, Axis::column, BandType::columnContent},
};

YcBand* stepThrough(const YcRaster& raster, const SearchedBands& bands, Placement direction,
                    const Crossing& from) {
  const auto [search, axis, types] = bands;
  // Only the search from the start also accepts cluster borders; the last band and the steps use
  // the plain types of the table.
  if (direction == Placement::atStart) {
    return raster.getFirstBand(axis, types | BandType::clusterBorder);
  }
  if (direction == Placement::atEnd) return raster.getLastBand(axis, types);
  // A nested band is replaced by its root before stepping. If the position has no band on this
  // axis, the raster is given null as its starting point.
  const YcBand* const start = from[axis] ? from[axis]->getRootBand() : nullptr;
  return direction == Placement::after ? raster.getNextBand(axis, start, types)
                                       : raster.getPrevBand(axis, start, types);
}

// The table covers searches that step by type of band. The four outer bands ignore both direction
// and starting point, and the search for overlaps needs a bar chart.
YcBand* findBand(YcChart& chart, BandSearch search, Placement direction, const Crossing& from) {
  const YcRaster& raster = chart.getRaster();
  for (const SearchedBands& bands : kSearchedBands) {
    if (bands.search == search) return stepThrough(raster, bands, direction, from);
  }
  switch (search) {
    case BandSearch::topBand:
      return raster.bands(Axis::row).first();
    case BandSearch::bottomBand:
      return raster.bands(Axis::row).last();
    case BandSearch::leftBand:
      return raster.bands(Axis::column).first();
    case BandSearch::rightBand:
      return raster.bands(Axis::column).last();
    case BandSearch::rowsWithOverlaps:
      return findOverlapRow(objectAs<YcBarChart>(chart, Result::notABarChart), direction, from.row);
    default:
      refuse(Result::unknownMode);
  }
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Position, kPositionKind)
YC_ATTRIBUTE_FUNCTIONS(Position, only<YcPosition, kPosition>)

int ycSetPositionDoubleAttr(YcClientId client, YcHandle position, int32_t attribute, int32_t value,
                            YcText text, double number) {
  return setAttribute(__func__, only<YcPosition, kPosition>, client, position, attribute, value,
                      text, number);
}

int ycGetPositionDoubleAttr(YcClientId client, YcHandle position, int32_t attribute, int32_t* value,
                            int32_t size, char16_t* buffer, double* number) {
  return getAttribute(__func__, only<YcPosition, kPosition>, client, position, attribute,
                      {value, {size, buffer}, number});
}

int ycSetPosition(YcClientId clientId, YcHandle reference, YcHandle position, int32_t mode,
                  int32_t first, int32_t second) {
  return command(__func__, clientId, {reference, position, mode, first, second},
                 [&](YcClient& client) {
                   setCoordinates(client, reference, client.find<YcPosition>(position),
                                  Coordinates{mode}, first, second);
                 });
}

int ycGetPosition(YcClientId clientId, YcHandle reference, YcHandle position, int32_t mode,
                  int32_t* first, int32_t* second) {
  return query(
      __func__, clientId, {reference, position, mode, first, second}, [&](YcClient& client) {
        // Both pointers are required, and they are tested before any lookup. They are written once
        // the pair is complete, so a refusal leaves both values as they were.
        if (!first || !second) refuse(Result::noResultPointer);
        const PointWd pair =
            getCoordinates(client, reference, client.find<YcPosition>(position), Coordinates{mode});
        *first = pair.x;
        *second = pair.y;
      });
}

int ycGetNextRasterPosition(YcClientId clientId, YcHandle source, int32_t search, int32_t direction,
                            YcHandle target) {
  return command(__func__, clientId, {source, search, direction, target}, [&](YcClient& client) {
    const Placement step{direction};
    // Only these two directions need a starting point. For the first or last band the source
    // handle is not looked up, and the target serves as the start itself.
    const bool fromSource = step == Placement::before || step == Placement::after;
    if (!fromSource && step != Placement::atStart && step != Placement::atEnd) {
      refuse(Result::unknownDirection);
    }
    YcPosition& position = client.find<YcPosition>(target);
    const YcPosition& start = fromSource ? client.find<YcPosition>(source) : position;
    if (start.getChart() != position.getChart()) refuse(Result::foreignObject);

    Crossing bands = bandsOf(start);
    // If no band is found in that direction, needBand ends the call before the target has been
    // moved, so a caller can step until it is refused.
    YcBand& found = needBand(findBand(chartOfPlace(position), BandSearch{search}, step, bands));
    // Replaces the band of one axis and keeps the other. Starting in row 4 and column 2, a step
    // that finds row 5 moves the target to row 5 and column 2.
    bands[found.getOrientation()] = &found;
    position.setPositionViaBands(bands);
  });
}
