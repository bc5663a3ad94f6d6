#pragma once

#include "engine/links/link_section.h"

namespace canvas {
class KlFreeObject;
}

namespace engine {

class YcStructNode;

// What a tree chart draws where a branch leaves the trunk.
class ExpandButtons {
 public:
  enum class State { none, leaf, collapsed, expanded };

  virtual State stateOf(const YcStructNode& node) const = 0;
  // Null: the link's highlight, and a square with a plus or a minus.
  virtual YcHilite* getHilite() const = 0;
  virtual KlFreeObject* getSymbol(State state) const = 0;

 protected:
  ~ExpandButtons() = default;
};

// A piece of the trunk of a tree chart, with the button of the node whose branch joins it.
class YcWBSLinkSection : public YcLinkSection {
  KL_CLASS(1717, 1717, 28, 50, 27)

 public:
  using YcLinkSection::YcLinkSection;

  YcStructNode* getAnchorNode() const;  // at the other end of that branch; null without one
  ExpandButtons::State getExpandButtonState() const;
  // The node whose button the rectangle meets: this one's, or with `followChain` the next one's.
  YcStructNode* identifyExpandButton(const RectWd& rect, bool followChain) const;

  Line getEndPoints() const override;
  std::optional<Join> getJoinCoord(const YcBand* asking, bool forUpdate = false) const override;
  RectWd calcBoundingRect(bool forUpdate) const override;
  KlObject* identify(const RectWd&) override { return nullptr; }  // a trunk is no single link's
  void drawJoin(YcView& view, const YcBand* asking, YcHilite& hilite) override;

 private:
  YcPort* getAnchorPort() const;
  bool hasButton() const;
  bool hasRoomForButton(const YcBand* asking) const;
  void drawButton(YcView& view, const RectWd& box) const;
};

}  // namespace engine
