#pragma once

#include <memory>
#include <optional>

#include "app/appearance/boxes/box_geometry.h"
#include "app/elements/caching_attribute.h"
#include "app/elements/highlight.h"
#include "vocabulary/container.h"

namespace app {

class LegendBox;

class RyBox;

enum class BoxType { text = 1, userSymbol = 2, includedGraphic = 3, legend = 4 };

// What RyObjectContainer::getResizing answers; any other value allows both directions.
struct BoxResizing {
  static constexpr int kNone = 0;
  static constexpr int kHeight = 23;
  static constexpr int kWidth = 24;
};

// The texts of a box, by the names of its format's fields. They are stored in double quotes.
class BoxTexts : public RyCachingAttribute {
 public:
  Text getText(TextView field) const;
  bool setText(TextView field, TextView text);  // false when the list is full
  // Afterwards there is an entry for each of so many fields, and no other. True after a change.
  bool fitToFields(int count);

  // Older sections have no name.
  bool readSettings(KlBAIniFile& ini, TextView section, TextView nameKey = {}) override;
  void writeInteractiveSettings(KlBAIniFile& ini, TextView section) override;
};

// A box that floats over the chart: at a place of the diagram, at a date, or beside a node.
// RyObjectContainerHandler shows it.
class RyObjectContainer : public RyAttributeEx {
 public:
  enum : Slot {
    kUpdateBehaviorName = 0,
    kMoveable = 1,
    kOrigin = 2,    // the point of the diagram or node from which the offsets count
    kRefPoint = 3,  // the point of the box that lies there
    kXOffset = 4,
    kYOffset = 5,
    kDrawingPriority = 6,
    kVisible = 7,
    kFormatName = 8,
    kResizing = 9,
    kAnchoringInteractionsAllowed = 10,
    kAnchoringLineVisible = 11,
    kNodeID = 12,
    // These two are not stored.
    kFixingInteractionsAllowed = 13,
    kFixingDate = 14,
  };
  enum class Positioning { fixed = 1, free = 2, anchored = 3 };

  RyObjectContainer();
  RyObjectContainer(const RyObjectContainer& other);
  ~RyObjectContainer() override;

  BoxType getType() const { return static_cast<BoxType>(getElementSubType()); }
  BoxTexts& texts() { return texts_; }
  const BoxTexts& texts() const { return texts_; }
  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &highlight_; }

  bool isMoveable() const { return evaluateYesNoString(kMoveable); }
  bool isVisible() const { return evaluateYesNoString(kVisible); }
  void setVisible(bool visible) { setYesNoString(kVisible, visible); }
  int getPriority() const { return getInt(kDrawingPriority); }
  void setPriority(int priority) { setInt(kDrawingPriority, priority); }
  int getResizing() const { return getYCValue(kResizing); }

  // --- Its place. ---

  NinePoint getOrigin() const { return getYCValue<NinePoint>(kOrigin); }
  void setOrigin(NinePoint point) { setYCDefineString(kOrigin, point); }
  NinePoint getReferencePoint() const { return getYCValue<NinePoint>(kRefPoint); }
  void setReferencePoint(NinePoint point) { setYCDefineString(kRefPoint, point); }
  Point getXYOffset() const { return {getInt(kXOffset), getInt(kYOffset)}; }
  void setXYOffset(Point offset);

  // A date holds over a node. It is anchored only while that node is found.
  Positioning detectPositioning() const;

  const Text& getNodeID() const { return getString(kNodeID); }
  void setNodeID(TextView id);
  GfNode* getAnchorNode() const;
  bool isAnchoringLineVisible() const { return evaluateYesNoString(kAnchoringLineVisible); }
  bool areAnchoringInteractionsAllowed() const {
    return evaluateYesNoString(kAnchoringInteractionsAllowed);
  }
  bool isAnchoringInteractionPossible() const;

  // `context` is any wrapper of the client.
  struct Fixing {
    uint32_t date;
    int yOffset;
  };
  bool isFixed() const { return !getString(kFixingDate).empty(); }
  Fixing getFixing(const GfObject& context) const;
  void setFixing(const GfObject& context, Fixing fixing);

  // Why a box that is visible may not be seen.
  struct Concealment {
    bool anchorHidden = false;
    bool outsideOfArea = false;
  };
  Concealment& concealment() { return concealment_; }
  bool isShown() const;

  // --- In the engine. ---

  GfObjectContainer* getGfObjectContainer() const;  // null until it is made
  GfObjectContainer& createGfObjectContainer(GfChart& chart);
  RyBox* getBox() const;
  RyBox& createBox(GfChart& chart, GfProject& project);
  LegendBox& createLegend(GfChart& chart, GfProject& project);  // in its box
  std::optional<BoxArea> getBoxRectangle() const;
  void detachFromAnchor();
  enum class EngineObjects { kept, deleted };
  void removeFromChart(EngineObjects objects);

  // One field at most is marked; an empty name marks none. True after a change.
  const Text& getMarkedFieldName() const { return markedField_; }
  bool markFormatField(TextView name);

  void setName(TextView name) override;
  void setDefaults(int subType = kNoSubType) override;
  GfObject* getGfObject() const override;

 private:
  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  void afterReading() override;

  BoxTexts texts_;
  RyHighlight highlight_{HighlightKind::box};
  Transient<Concealment> concealment_;
  Transient<Text> markedField_;
  Transient<std::unique_ptr<RyBox>> box_;
  Transient<std::unique_ptr<LegendBox>> legend_;
  Transient<std::unique_ptr<GfObjectContainer>> container_;
};

}  // namespace app
