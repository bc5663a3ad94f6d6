#pragma once

#include <vector>

#include "engine/raster/bands/band.h"

// Records of old files of net charts. They are only read; cluster frames and the chart take over
// what they say.
namespace engine {

// The two border bands of a cluster. It is a user of the bands that it is given.
class YcClusterArea : public KlObject {
  KL_CLASS(1705, 1705)

 public:
  ~YcClusterArea() noexcept override;

  void setOpeningBand(YcBand* band);
  void setClosingBand(YcBand* band);
  Ref<KlObject> others[2];  // in the order of the file
  uint8_t flag = 1;

  void fields(Fields& fields) override;

 private:
  Ref<YcBand> opening_;
  Ref<YcBand> closing_;
};

// The bands of a layout's rank, of which the file counts it as a user.
class YcRankBandArea : public KlObject {
  KL_CLASS(1706, 1706)

 public:
  ~YcRankBandArea() noexcept override;

  Ref<YcBand> firstBand;
  Ref<YcBand> secondBand;
  std::vector<Ref<YcBand>> bands;

  void fields(Fields& fields) override;
};

}  // namespace engine
