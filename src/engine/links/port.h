#pragma once

#include <vector>

#include "engine/links/linkable.h"

namespace canvas {
class KlPortSymbol;
struct KlLineAttributes;
}  // namespace canvas

namespace engine {

class YcStructNode;
struct PortRequest;

// Where links meet a node, and the symbol (an arrowhead, mostly) that is drawn there.
//
// The node holds its ports, and so do the links at them. A port that has lost its node lies
// nowhere.
class YcPort : public YcLinkableObj {
  KL_CLASS(38, 38, 50, 27)

 public:
  YcPort() = default;
  // `kind` is the end of the link that it is made for.
  YcPort(KlSystem* system, PortCode code, LinkEnd kind, YcStructNode& node);
  // Of the class that suits the node's band.
  static Ref<YcPort> create(YcStructNode& node, const PortRequest& request);

  YcStructNode* getNode() const { return node_; }
  void forgetNode() { node_ = nullptr; }  // the node calls it when it lets the port go
  YcChart* getChart() const;
  PortCode getCode() const { return code_; }
  LinkEnd getKind() const { return kind_; }
  Axis getOrientation() const { return code_.bandAxis(); }
  // A link has left: the node drops the port, unless anybody but the caller still holds it.
  static void remove(Ref<YcPort> port);

  // The bands of its node.
  YcBand* getRow() const override;
  YcBand* getColumn() const override;
  YcBand* getRowOrColumn(Axis axis) const override;
  YcBand* getBand() const override { return getRowOrColumn(getOrientation()); }
  YcBand* getFromBand() const override { return getRowOrColumn(across(getOrientation())); }
  // The band for a section that leads from `fromBand` to the port.
  virtual YcBand* getPortBand(YcBand* /*fromBand*/) { return getBand(); }
  // Its own band, or across it the band in which the connected section starts, if links can share
  // that one.
  virtual YcBand* getBandFor(Axis axis);

  // The short section between the port and the rest of its links; see startLinkSection.
  YcLinkSection* getConnectedObj() const { return connected_; }
  YcBand* getConnectedFromBand() const;
  // Puts such a section before the port, from `fromBand` on. Nothing when that band runs the same
  // way as the port's.
  void startLinkSection(YcBand& fromBand);

  // The first section that leads here along the port's band.
  YcLinkSection* getMidPrecObj() const override;
  // The section that lies in a direction from the end of the connected one, and the last one when
  // going straight on from there. Null for unique sections.
  YcLinkSection* getNeighbour(Direction direction) const;
  bool hasNeighbours() const;  // to either side

  // Result::notInBand for a node that has neither its bands nor a place of its own.
  PointWd getRefPoint(const YcBand* asking = nullptr) const override;
  // The same without an error: nothing for such a node, and for a port that lies nowhere.
  std::optional<PointWd> findPoint() const;
  // For a port at that point: the box of its symbol, and the end of a stub that reaches `distance`
  // beyond it.
  RectWd getSymbolBox(PointWd point) const;
  PointWd getStubEnd(PointWd point, int32_t distance) const;
  std::optional<Join> getJoinCoord(const YcBand* asking, bool forUpdate = false) const override;
  RectWd getBoundingBox() const override;  // of the symbol

  // The symbols (codes of KlPortSymbol) are those of the links that start or end here; 0 is none.
  // Where any link has one for its end, those for the start aren't drawn. All links leave room for
  // them, and a section that several share has the highest code.
  int32_t getSymbolType(LinkEnd end) const;
  int32_t getSymbolType() const { return getSymbolType(shownEnd()); }
  bool isSymbolShown() const;
  // How far the links here run straight on before they turn; 0 while there are none. On bands, a
  // few tracks have room there beside each other.
  int32_t getReachOfLinks() const;
  int32_t getRoomForTracks() const { return getRoomForTracks(*getChart()); }
  static int32_t getRoomForTracks(const YcChart& chart);
  static int32_t getReachOfConnector(const YcChart& chart, bool withSymbol);

  // The links that aren't hidden tell the port who starts or ends here, and who is marked.
  void addLink(LinkEnd end, int32_t symbol, bool onBands);
  void removeLink(LinkEnd end, int32_t symbol, bool onBands) noexcept;
  void countMarkedLink(int change) { markedLinks_ = std::max(markedLinks_ + change, 0); }
  int getMarkedLinkCount() const { return markedLinks_; }
  // Before and after a link comes or goes. The others move if it is the only one with its symbol.
  void invalidateAroundLink(LinkEnd end, int32_t symbol);

  void drawJoin(YcView& view, const YcBand* asking, YcHilite& hilite) final;
  // The same for one link with that end here, which has a symbol of its own and need not meet the
  // port exactly at its point.
  virtual void drawJoinAt(YcView& view, PointWd point, LinkEnd end, int32_t symbol,
                          const KlLineAttributes& line);
  // Any symbol in any direction, in the size and with the marking of this port.
  void drawSymbolAt(YcView& view, YcHilite& hilite, int32_t type, PointWd point,
                    Direction direction) const;

  int compare(const KlObject* other) const override;  // by code
  void fields(Fields& fields) override;

 protected:
  bool isInHiddenBand() const;
  void predecessorLeft(YcLinkSection& section) override;
  // Cross ports of old files keep their connected section at their very end.
  void oldConnectionFields(Fields& fields);

 private:
  struct LinkCount {
    LinkEnd end;
    int32_t symbol;
    int links;
    int onBands;  // of these
  };

  std::vector<LinkCount>::const_iterator findCount(LinkEnd end, int32_t symbol) const;
  LinkEnd shownEnd() const {
    return getSymbolType(LinkEnd::end) != 0 ? LinkEnd::end : LinkEnd::start;
  }
  PointWd getRefPointInBands() const;
  PointWd getSuppressedPoint() const;
  KlPortSymbol symbolAt(PointWd point, int32_t lineWidth = 0) const;
  void invalidateLinks();
  void checkLoaded();

  YcStructNode* node_ = nullptr;
  YcLinkSection* connected_ = nullptr;  // one of its predecessors
  PortCode code_;
  LinkEnd kind_ = LinkEnd::end;
  std::vector<LinkCount> links_;  // none of them is 0
  int markedLinks_ = 0;
};

// A new YcPortBand, as the last sub-band of the band of the port's node. The port, which must be
// whole, holds it, and gives it up when it ends.
void makePortBand(YcPort& port, Ref<YcBand>& held);
void giveUpPortBand(Ref<YcBand>& held);

// A port whose links cannot follow the centre line of its node's band, and have a sub-band there.
class YcNonCenteredPort : public YcPort {
  KL_CLASS(47, 47, 38, 50, 27)

 public:
  using YcPort::YcPort;
  ~YcNonCenteredPort() noexcept override;

  // A new port needs it once: the band lies where the whole port says.
  void makeBand() { makePortBand(*this, band_); }
  YcBand* getBand() const override;  // Result::notInBand without one
  void fields(Fields& fields) override;

 private:
  Ref<YcBand> band_;
};

// Ports on a side that lies across the way of their links.
class YcCrossPort : public YcPort {
  KL_CLASS(46, 38, 50, 27)

 public:
  void fields(Fields& fields) override;
};

class YcNonCenCrossPort : public YcNonCenteredPort {
  KL_CLASS(48, 47, 38, 50, 27)

 public:
  using YcNonCenteredPort::YcNonCenteredPort;
  void fields(Fields& fields) override;
};

}  // namespace engine
