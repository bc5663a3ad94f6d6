#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/formats/highlight.h"
#include "engine/links/linkable.h"

namespace canvas {
class KlPainter;
struct KlLineAttributes;
}  // namespace canvas

namespace engine {

class YcPort;

struct Line {
  PointWd start;
  PointWd end;
  bool operator==(const Line&) const = default;
};

// What a hit test asks of a rectangle: that it meets the link, or that it holds all of it.
enum class Reach { touches, contains };

// One straight piece of a link. It follows the centre line of its band, from where that crosses its
// from band to where the next object begins.
//
// A section that several links share has all their highlights, and is hidden or suppressed only
// when all of them are. Nothing here fails: a section that lacks a band or a next object is empty.
class YcLinkSection : public YcLinkableObj {
  KL_CLASS(28, 28, 50, 27)

 public:
  explicit YcLinkSection(KlSystem* system = nullptr, YcBand* fromBand = nullptr);
  ~YcLinkSection() noexcept override;

  // That of its bands, unless it has been told before.
  YcChart* getChart() const { return chart_; }
  void setChart(YcChart* chart) { chart_ = chart; }
  virtual YcUnqLinkSect* asUnique() { return nullptr; }

  // Bands. The from band counts the section as a user; in bar charts a sub-band goes with its last.
  YcBand* getBand() const override { return band_.get(); }
  YcBand* getFromBand() const override { return fromBand_.get(); }
  void setFromBand(YcBand* band);
  YcBand* getEndBand() const;  // where it meets the next object
  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  YcBand* getRowOrColumn(Axis axis) const override;
  YcBand* getRow() const override { return getRowOrColumn(Axis::row); }
  YcBand* getColumn() const override { return getRowOrColumn(Axis::column); }
  // From the from band to the end band; the default is for two that lie at one place.
  Direction getDirection() const;
  Direction defaultDirection = Direction::none;

  // The chain. `straight`: it goes on in the same direction. No section leads to a unique one.
  YcLinkableObj* getNextObj() const override { return next_.get(); }
  void setNextObj(YcLinkableObj* object, bool straight = false);
  // False when it does not lead to `old`.
  virtual bool replaceNextObj(YcLinkableObj& old, YcLinkableObj& replacement);
  YcLinkSection* getMidPrecObj() const override;
  YcLinkSection* getLeftPrecObj() const override { return findPredecessor(1); }
  YcLinkSection* getRightPrecObj() const override { return findPredecessor(-1); }
  // Takes it out of the chart. False when other links run through it: it stays if they turn into
  // it, and one that comes straight on takes its place.
  bool remove();

  // Geometry. An end at kNowhere makes it empty.
  virtual Line getEndPoints() const;
  virtual PointWd getStartPoint(PointWd towards) const;
  PointWd getRefPoint(const YcBand* asking = nullptr) const override;
  std::optional<Join> getJoinCoord(const YcBand* asking, bool forUpdate = false) const override;
  // Its line, as wide as a track, with the corner at its end.
  virtual RectWd calcBoundingRect(bool forUpdate) const;
  RectWd getBoundingBox() const override { return calcBoundingRect(false); }
  UpdateBox getUpdateBox() const override;
  int32_t getWidth() const override;  // both: across its line
  int32_t getHeight() const override { return getWidth(); }
  bool overlapsRange(Span range, Axis axis) const override;
  bool liesInBand(const YcBand& band) const override;

  virtual bool touchesRect(const RectWd& rect, Reach reach) const;
  // The project link; null for a section that several links share.
  KlObject* identify(const RectWd& rect) override;

  // A highlight that is added twice must be removed twice. With `refresh`, that of the link whose
  // annotation or end lies here comes to the top.
  YcHilite* getHilite() const override { return hilite_.get(); }  // null without one
  int32_t getHiliteCount() const;
  virtual void addHilite(YcHilite* hilite, bool refresh = true);
  virtual void removeHilite(YcHilite* hilite, bool refresh = true);
  void copyHiliteFrom(const YcLinkSection& other);

  bool isShown() const;  // not hidden, and not suppressed unless the chart shows such links
  void setVisibility(Visibility visibility) override;
  void setSuppressed(bool suppressed) override;
  // Its link is being deleted: neither highlights nor bands are brought up to date.
  bool holdRefresh = false;

  void drawItself(YcView& view) override;
  void drawJoin(YcView& view, const YcBand* asking, YcHilite& hilite) override;

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  // Makes the lead end at the object, as the straight predecessor of a section if so told.
  void lead(Lead& lead, YcLinkableObj* object, bool straight);
  void predecessorLeft(YcLinkSection& section) override;
  // The band for which the next object is asked where this section ends.
  virtual const YcBand* getAskingBand() const { return fromBand_.get(); }
  Axis getRunAxis() const;  // the coordinate that changes along its line; it needs its band
  bool isVertical() const { return getRunAxis() == Axis::y; }
  PointWd getCrossing() const;  // of its two bands
  // Of the two end points and the next section's corner.
  std::optional<RectWd> spanOfLine() const;

  YcHilite& getDrawnHilite() const;  // the default one without one of its own
  void drawSection(YcView& view);
  virtual void adjustLineStyle(KlLineAttributes& /*style*/) const {}
  virtual void drawAlongLine(YcView& /*view*/, const Line& /*line*/) {}

 private:
  YcLinkSection* findPredecessor(int turn) const;
  void leaveRaster();
  int32_t getCornerRadius() const;
  void adoptPredecessorHilite();
  bool overlapsLengthwise(Span range) const;
  void repeatHilite(int32_t times);
  void repeat(YcHilite* component, int32_t times);
  bool removeRepeat(const YcHilite* component);  // false without one
  void checkLoaded(Archive& archive) const;

  bool turnsBackInTree() const;
  std::optional<PointWd> getOvershoot(const Line& line) const;
  void drawOutlineFrame(KlPainter& painter, const Line& line);
  void drawJoinLine(YcView& view, const YcBand* asking, YcHilite& hilite, PointWd shift);
  bool showsMergeMark(const YcBand* asking) const;

  YcChart* chart_ = nullptr;
  Ref<YcBand> band_;
  Ref<YcBand> fromBand_;
  Lead next_{*this};
  mutable std::optional<YcLinkSection*> straight_;  // the predecessor; nothing until it is known
  HiliteSlot hilite_;
  struct Repeats {
    YcHilite* component;
    int32_t count;
  };
  // The components that were added more than once; null while there are none.
  std::unique_ptr<std::vector<Repeats>> repeated_;
};

// Null for null, and for the other kind of linkable object.
YcLinkSection* asSection(YcLinkableObj* object);
YcPort* asPort(YcLinkableObj* object);

}  // namespace engine
