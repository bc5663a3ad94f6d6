#pragma once

#include "engine/links/unique_section.h"
#include "engine/raster/areas/cell.h"

namespace engine {

class YcAnnLinkSect;

// The cell in which a link of a net shows its data. It lies where the link's band crosses another
// one, and its section draws it.
class YcLinkAnnCell : public YcCell {
  KL_CLASS(357, 357, 34, 56, 27)

 public:
  YcLinkAnnCell() = default;
  explicit YcLinkAnnCell(YcAnnLinkSect& section);

  YcAnnLinkSect* getOwnerSection() const { return section_; }  // null when that has ended

  void setBand(YcBand& band) override;
  void noteObjectAdded(YcGraphObject& object, YcBand& band) override;
  void noteObjectRemoved(YcGraphObject& object, YcBand& band) override;

  // Around the point at which the link runs through. A link on a track beside the cell's band
  // moves that track to the cell's edge, as long as no other cell lies in the band.
  Sides<int32_t> getPortDistances() const override;
  Sides<int32_t> getHalfExtents() const override { return getPortDistances(); }
  UpdateBox getUpdateBox() const override;
  Span getTrackRange() const override;
  // It keeps a gap to its neighbours in the row.
  int32_t getAnnotationLimit(int32_t position, int32_t delta) override;

  void draw(YcView&, YcBand&) override {}
  void drawWithHilite(YcView& view, YcHilite& hilite);

  void fields(Fields& fields) override;

 private:
  friend class YcAnnLinkSect;

  YcBand* getSectionBand() const;
  bool countsCellsOf(const YcBand& band) const;

  YcAnnLinkSect* section_ = nullptr;
  int otherCells_ = 0;  // in its band along the link; counted when links have bands of their own
  mutable bool inUpdateBox_ = false;
};

// The head of a link that runs on bands, with a cell for its annotation.
class YcAnnLinkSect : public YcUnqLinkSect {
  KL_CLASS(358, 358, 32, 28, 50, 27)

 public:
  explicit YcAnnLinkSect(KlSystem* system = nullptr, YcBand* fromBand = nullptr,
                         YcProjectLink* link = nullptr);
  ~YcAnnLinkSect() noexcept override;

  void setProjectLink(YcProjectLink* link) override;
  YcAreaObject* getAnnotationObject() const override { return cell_.get(); }
  std::optional<RectWd> getAnnotationBox() const override;

  // Without `annotationBand`, which crosses `band`, the cell stays out of the chart.
  void insertIntoRaster(YcBand* band, YcBand* annotationBand = nullptr) override;
  void removeSections() override;

  bool touchesRect(const RectWd& rect, Reach reach) const override;
  void setVisibility(Visibility visibility) override;
  void setSuppressed(bool suppressed) override;
  void drawItself(YcView& view) override;  // the line on top of the cell

  void fields(Fields& fields) override;

 private:
  Ref<YcLinkAnnCell> cell_;
};

}  // namespace engine
