#pragma once

#include "engine/links/port.h"

namespace engine {

class YcLayerDef;

// A port of a bar node: it lies on the edge of one of the bar's layers.
class YcLayerPort : public YcPort {
  KL_CLASS(2309, 2309, 38, 50, 27)

 public:
  YcLayerPort();
  YcLayerPort(KlSystem* system, PortCode code, LinkEnd kind, YcStructNode& node, YcLayerDef* layer);
  ~YcLayerPort() noexcept override;

  YcLayerDef* getLayerDef() const { return layerDef_.get(); }  // may be null
  void setLayerDef(YcLayerDef* layer);

  // Links that run on bands leave a side in a port band, a sub-band of the row at the port's
  // height.
  YcBand& ensurePortBand();
  void dropDetachedPortBand();  // one that its row has given up
  // They leave the top and the bottom on a track at the port's x, which reaches to the middle of
  // `fromBand`. Without that band the port keeps the track.
  YcBand* getPortBand(YcBand* fromBand) override;

  YcBand* getBand() const override;
  YcBand* getBandFor(Axis axis) override;

  // Leads the line on to the outline of a layer with round corners.
  void drawJoinAt(YcView& view, PointWd point, LinkEnd end, int32_t symbol,
                  const KlLineAttributes& line) override;

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  void giveUpBand();

  Ref<YcLayerDef> layerDef_;
  Ref<YcBand> portBand_;
};

}  // namespace engine
