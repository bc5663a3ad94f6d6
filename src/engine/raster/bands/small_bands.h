#pragma once

#include "engine/raster/bands/graph_band.h"

namespace engine {

class YcBox;
class YcPort;

// The band behind the last one of the diagram, in each direction. It makes up for what the diagram
// is smaller than the largest border box beside it.
class YcAdjustBand : public YcBand {
  KL_CLASS(33, 52)

 public:
  explicit YcAdjustBand(YcChart* chart = nullptr, Axis axis = Axis::row);
  ~YcAdjustBand() noexcept override;

  void setMinimumBox(YcBox* box);  // the raster follows
  void forgetMinimumBox();
  // How far the overlapping columns of a tree reach into it.
  int32_t getTreeOverlap() const;

  int32_t adjustWidth() override;
  YcHilite* getHilite(bool alternate = false) const override;  // never its own
  YcHilite* getDefaultHilite(bool alternate) const override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;

 private:
  int64_t neededWidth() const;

  Ref<YcBox> minimumBox_;
};

// Lies directly behind a rank, and holds what is centred between that one and the next.
class YcCenterBand : public YcGraphObjBand {
  KL_CLASS(1609, 1609, 22, 52)

 public:
  static constexpr int32_t usualWidth = 250;
  explicit YcCenterBand(YcChart* chart = nullptr, Axis axis = Axis::row, YcBand* rank = nullptr);

  YcBand* getPartnerBand() const { return partner_; }
  void setPartnerBand(YcBand* rank) { partner_ = rank; }

  // It goes where its rank goes, and nowhere else.
  void followPartner();
  void moveBy(int32_t /*delta*/) override {}
  void calcMaxWidth() override {}
  int32_t adjustWidth() override;

  void fields(Fields& fields) override;

 private:
  YcBand* partner_;  // holds this band, and clears the pointer
};

// The sub-band in which links reach one port. It is centred on the port and lies over its siblings.
class YcPortBand : public YcGraphObjBand {
  KL_CLASS(43, 43, 22, 52)

 public:
  explicit YcPortBand(YcChart* chart = nullptr, Axis axis = Axis::row,
                      BandType type = BandType::link, YcPort* port = nullptr);

  YcPort* getPortOwner() const { return port_; }
  void setPortOwner(YcPort* port) { port_ = port; }  // the port clears it when it goes

  int32_t adjustWidth() override;
  // These are its parent's.
  void setRecalcNeeded(RecalcState state) override;
  bool isSelfHidden() const override;
  bool isOccupied() const override;

  bool isEqual(const KlObject* other) const override;
  void fields(Fields& fields) override;

 protected:
  bool takesRoom() const override { return false; }

 private:
  YcPort* port_;
};

}  // namespace engine
