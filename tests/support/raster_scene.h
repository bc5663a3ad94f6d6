#pragma once

#include <string>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/raster.h"
#include "support/client.h"

namespace support {

// A graph object of a fixed size, centred in its cell.
class Block : public engine::YcGraphObject {
 public:
  Block(int32_t width, int32_t height) : size{width, height} {}

  int32_t getWidth() const override { return size.width; }
  int32_t getHeight() const override { return size.height; }
  canvas::RectWd getBoundingBox() const override;
  void setBand(engine::YcBand& band) override;
  void clearBand(engine::YcBand& band) override { bands_[band.getOrientation()] = nullptr; }
  engine::YcBand* getRow() const override { return bands_.row; }
  engine::YcBand* getColumn() const override { return bands_.column; }
  engine::YcBand* getRowOrColumn(engine::Axis axis) const override { return bands_[axis]; }
  KlObject* identify(const canvas::RectWd& rect) override;

  canvas::SizeWd size;

 private:
  engine::Crossing bands_;
};

// An empty chart, for tests of its raster. Net and tree charts are no more than their bands.
class RasterScene {
 public:
  explicit RasterScene(ChartKind kind = ChartKind::bar);
  ~RasterScene();

  // At the end of the list.
  engine::YcBand& add(engine::Axis axis, int32_t size = 0);
  engine::YcBand& add(engine::Axis axis, engine::BandType type);
  engine::YcBand& addRow(int32_t height = 0) { return add(engine::Axis::row, height); }
  engine::YcBand& addColumn(int32_t width = 0) { return add(engine::Axis::column, width); }
  void setHidden(engine::YcBand& band, bool hidden);

  foundation::Ref<Block> put(engine::YcBand& row, engine::YcBand& column, int32_t width,
                             int32_t height);
  void takeOut(engine::YcGraphObject& object);

  // A letter for each band: Fixed, Adjust, Rank, Centre, Opening, X closing, n for others.
  std::string letters(engine::Axis axis) const;
  std::vector<int> numbers(engine::Axis axis) const;
  // Each band starts where its predecessor ends, and the raster ends with the last one.
  bool isSeamless() const;

  Client client;
  Object<ProjectAttr> project;
  Object<ChartAttr> handle;  // of a bar chart
  foundation::Ref<engine::YcChart> chart;
  engine::YcRaster& raster;

 private:
  foundation::Ref<engine::YcChart> makeChart(ChartKind kind);
};

}  // namespace support

namespace engine {
std::ostream& operator<<(std::ostream& out, Span span);
}
