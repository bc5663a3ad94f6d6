#pragma once

#include <functional>

#include "engine/links/link_section.h"

namespace engine {

class YcAreaObject;
class YcChartLink;
class YcProjectLink;

// The one section of a link that is never shared, and stands for all of it: the head of its chart
// link. Its first object leads to the start port, its next object to the end port. What it is told
// about highlights and visibility it passes on along both.
class YcUnqLinkSect : public YcLinkSection {
  KL_CLASS(32, 32, 28, 50, 27)

 public:
  explicit YcUnqLinkSect(KlSystem* system = nullptr, YcBand* fromBand = nullptr,
                         YcProjectLink* link = nullptr);
  ~YcUnqLinkSect() noexcept override;
  YcUnqLinkSect* asUnique() final { return this; }

  // Neither is held; the chart link sets both, and null when it ends.
  YcProjectLink* getProjectLink() const { return projectLink_; }
  virtual void setProjectLink(YcProjectLink* link) { projectLink_ = link; }
  YcChartLink* chartLink = nullptr;

  // The chains.
  YcLinkableObj* getFirstObj() const { return first_.get(); }
  void setFirstObj(YcLinkableObj* object, bool straight = false) { lead(first_, object, straight); }
  bool replaceNextObj(YcLinkableObj& old, YcLinkableObj& replacement) override;
  YcPort* getPort(LinkEnd end) const;  // null when that chain ends before
  YcPort* getStartPort() const { return getPort(LinkEnd::start); }
  YcPort* getEndPort() const { return getPort(LinkEnd::end); }
  // This one, those towards the end, and those towards the start.
  std::vector<YcLinkSection*> collectLinkSections();

  // A layouter builds the chains and places their sections, then has the link joined to them: they
  // get its highlight and visibility, and the ports count it.
  virtual void insertIntoRaster(YcBand* band, YcBand* annotationBand = nullptr);
  void joinChains();
  bool isPlaced() const override { return getBand(); }
  // Takes the link out of the chart, with the sections and ports that no other link needs.
  virtual void removeSections();

  // The path from the start port to the end port, its corners cut by their radius.
  virtual std::vector<PointWd> getPoints() const;
  PointWd getStartPoint(PointWd towards) const override;
  RectWd calcBoundingRect(bool forUpdate) const override;
  Span getTrackRange() const override;
  bool overlapsRange(Span range, Axis axis) const override;
  KlObject* identify(const RectWd& rect) override;
  virtual bool touchesRectAlongLink(const RectWd& rect, Reach reach);

  // The area object that shows the link's data; null for a kind that has none, or none yet.
  virtual YcAreaObject* getAnnotationObject() const { return nullptr; }
  virtual YcAreaObject* ensureAnnotation() { return getAnnotationObject(); }
  virtual std::optional<RectWd> getAnnotationBox() const { return {}; }  // while it is in the chart
  // Tells the ports whether the annotation is marked now.
  void updatePortMarks();

  // At its two ends, or at its ports, as the chart draws them; codes of KlPortSymbol.
  int32_t getSymbol(LinkEnd end) const { return symbols_[int(end)]; }
  void setSymbol(LinkEnd end, int32_t symbol);

  void addHilite(YcHilite* hilite, bool refresh = true) override;
  void removeHilite(YcHilite* hilite, bool refresh = true) override;
  void setVisibility(Visibility visibility) override;
  void setSuppressed(bool suppressed) override;

  // Or straight between its ports.
  virtual bool runsOnBands() const { return true; }

  void drawItself(YcView& view) override;

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  const YcBand* getAskingBand() const override;
  void adjustLineStyle(KlLineAttributes& style) const override;
  void drawAlongLine(YcView& view, const Line& line) override;

 private:
  YcLinkableObj* chainTowards(LinkEnd end) const;
  std::vector<YcLinkSection*> sectionsTowards(LinkEnd end) const;
  std::vector<YcLinkSection*> otherSections() const;
  void enterPorts();
  void setPortMarks(bool marked);
  void leavePorts();
  // Makes a change at the ports, which may move the other links there.
  void changeAtPorts(const std::function<void()>& change);
  void addHiliteToLink(YcHilite* hilite);
  void removeHiliteFromLink(YcHilite* hilite);
  void followShown(bool wasShown);
  void withdrawLinkFromChains();
  void drawMiddleArrow(YcView& view, const Line& line) const;
  void drawArrow(YcView& view, LinkEnd end, PointWd at, bool reversed) const;

  Lead first_{*this};
  int32_t symbols_[2] = {};  // by LinkEnd
  YcProjectLink* projectLink_ = nullptr;
  bool isJoined_ = false;  // the chains have its highlight, and count it
  bool atPorts_ = false;   // they count it
  bool countsOnBands_ = false;
  bool marksPorts_ = false;  // both count it as marked
};

}  // namespace engine
