/*
 * Sets up a chart whose raster can be filled with bands and blocks directly, without going through
 * the interface of the client. A bar chart is created in the project and then fetched as an engine
 * object, while the other kinds are a bare chart made here. Bands are appended first, then blocks
 * are put where a row and a column cross. The raster is afterwards read back as letters, numbers
 * or a check for gaps.
 */
#include "support/raster_scene.h"

#include <ostream>

namespace support {

using namespace engine;

namespace {

// Supplies only what the raster needs of a net or tree chart: its kind, the band type of its
// content and a way to insert bands of that type.
class BareChart : public YcChart {
 public:
  BareChart(KlSystem* system, ChartKind kind)
      : YcChart(system, kind == ChartKind::tree), kind_(kind) {}

  ChartKind getKind() const override { return kind_; }
  BandType getContentBandType() const override {
    return isNetChart() ? BandType::rank : BandType::content;
  }
  YcBand* createBand(Axis axis, Placement placement, YcBand* reference) override {
    return getRaster().insertBand(axis, getContentBandType(), placement, reference);
  }

 private:
  ChartKind kind_;
};

// The types are tried in this order and the first that the band answers to decides, so the order
// matters for a band that is of more than one.
char letterOf(const YcBand& band) {
  constexpr std::pair<BandType, char> letters[] = {
      {BandType::fixed, 'F'},  {BandType::adjust, 'A'},  {BandType::rank, 'R'},
      {BandType::center, 'C'}, {BandType::opening, 'O'}, {BandType::closing, 'X'}};
  for (const auto& [type, letter] : letters) {
    if (band.is(type)) return letter;
  }
  return 'n';
}

}  // namespace

RectWd Block::getBoundingBox() const {
  // Without its bands a block has no centre to measure from, so its box is empty.
  if (!isPlaced()) return {};
  const Sides<int32_t> half = getHalfExtents();
  const PointWd center{getColumn()->getCenter(), getRow()->getCenter()};
  return {center.x - half.left, center.y - half.top, center.x + half.right, center.y + half.bottom};
}

void Block::setBand(YcBand& band) {
  bands_[band.getOrientation()] = &band;
  // The new band is stored first, so that the other one finds the block at its new place. For the
  // first band of a block there is no other one yet, and nobody is told.
  if (YcBand* const other = bands_[across(band.getOrientation())]) other->changedPosition(*this);
}

KlObject* Block::identify(const RectWd& rect) {
  return touches(getBoundingBox(), rect) ? this : nullptr;
}

RasterScene::RasterScene(ChartKind kind)
    : project(client.create<ProjectAttr>()), chart(makeChart(kind)), raster(chart->getRaster()) {
  chart->getChartSystem().defaults.dropsLeastHalfWidth = true;
}

RasterScene::~RasterScene() {
  // A bar chart belongs to the project, so only a bare one is shut down here.
  if (!chart->isBarChart()) chart->shutDown();
}

// Runs while the members are being initialised. It uses the client, the project and the handle,
// which therefore have to be declared before the chart.
Ref<YcChart> RasterScene::makeChart(ChartKind kind) {
  if (kind != ChartKind::bar) return make<BareChart>(&client.system(), kind);
  handle = project.create<ChartAttr>(kind);
  return &client.engineObject<YcChart>(handle);
}

YcBand& RasterScene::add(Axis axis, int32_t size) {
  YcBand& band = *chart->createBand(axis, Placement::atEnd, nullptr);
  band.setWidth(size);
  // The raster has to hear of a new width or occupancy, since the setters are called on the band
  // alone.
  raster.updateBandWidth(&band);
  return band;
}

YcBand& RasterScene::add(Axis axis, BandType type) {
  return *raster.insertBand(axis, type, Placement::atEnd);
}

void RasterScene::setHidden(YcBand& band, bool hidden) {
  band.setOccupancy(hidden ? Occupancy::hidden : Occupancy::occupied);
  raster.updateBandWidth(&band);
}

Ref<Block> RasterScene::put(YcBand& row, YcBand& column, int32_t width, int32_t height) {
  const auto block = make<Block>(width, height);
  raster.insertGraphObject(*block, &column);
  raster.insertGraphObject(*block, &row);
  return block;
}

void RasterScene::takeOut(YcGraphObject& object) {
  for (const Axis axis : bothAxes) raster.removeGraphObject(object, object.getRowOrColumn(axis));
}

std::string RasterScene::letters(Axis axis) const {
  std::string letters;
  for (const YcBand* band : raster.bands(axis)) letters += letterOf(*band);
  return letters;
}

std::vector<int> RasterScene::numbers(Axis axis) const {
  std::vector<int> numbers;
  for (const YcBand* band : raster.bands(axis)) numbers.push_back(raster.getBandNo(*band));
  return numbers;
}

bool RasterScene::isSeamless() const {
  for (const Axis axis : bothAxes) {
    // Bands from 0 to 10 and from 10 to 25 pass if the extent is 25. A band that starts at 11
    // instead fails, and so does an extent of 30. An axis without bands needs an extent of 0.
    int32_t end = 0;
    for (const YcBand* band : raster.bands(axis)) {
      if (band->from() != end) return false;
      end = band->to();
    }
    if (raster.getExtent(axis) != end) return false;
  }
  return true;
}

}  // namespace support

std::ostream& engine::operator<<(std::ostream& out, Span span) {
  return out << span.from << " to " << span.to;
}
