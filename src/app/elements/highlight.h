#pragma once

#include "app/elements/attribute.h"
#include "app/elements/engine_copies.h"

namespace app {

class RyClient;

// Whose look a highlight is. That decides which of its keys are written.
enum class HighlightKind {
  curve = 0,
  grid = 1,  // and date lines
  layer = 2,
  box = 3,
  nodeAppearance = 4,  // and table rows
  ribbon = 5,
  histogram = 6,
  link = 7,  // written like a node appearance; its format is a link format
};

// The ID strings of the node appearances of groups. A level's number follows the first two: "…_1".
constexpr TextView kGroupedId = u"RY_GROUPED";
constexpr TextView kCollapsedId = u"RY_COLLAPSED";
constexpr TextView kGroupedLevelId = u"RY_GROUPED_LEVEL";
constexpr TextView kCollapsedLevelId = u"RY_COLLAPSED_LEVEL";
constexpr TextView kHierarchyId = u"RY_HIERARCHY";
constexpr TextView kHierarchyCollapsedId = u"RY_HIERARCHY_COLLAPSED";

// A named look: lines, fill, frame and shadow. Colours and pattern may come from data fields.
class RyHighlight : public RyAttribute {
 public:
  enum : Slot {
    kModificationAllowed = 0,
    kBackgroundColor = 1,  // colours the pattern
    kLineType = 2,
    kLineColor = 3,
    kLineThickness = 4,
    kSeparationLineColor = 5,
    kFillPattern = 6,
    kPatternBackground = 7,  // colours the area
    kStrikeThrough = 8,
    kStrikeThroughColor = 9,
    kFrameShape = 10,
    k3DEffect = 11,
    kShadow = 12,
    kShadowColor = 13,
    kDoubleFeature = 14,
    kPileDepth = 15,
    kPileSeparationColor = 16,
    kFilterName = 17,
    kLineWidth = 20,
    kPatternBackgroundField = 21,
    kBackgroundColorField = 22,
    kFillPatternField = 23,
    kLineColorField = 24,
    kPatternBackgroundFieldMap = 25,
    kBackgroundColorFieldMap = 26,
    kFillPatternFieldMap = 27,
    kLineColorFieldMap = 28,
    kShowInnerFrame = 29,
    // These take no part in equality.
    kPosition = 30,  // in its list, from 1; not stored
    kLegendText = 31,
    kFormatName = 32,
    kVisibleInLegend = 33,
  };

  explicit RyHighlight(HighlightKind kind = HighlightKind::nodeAppearance);
  static const KeyTable& keyTable();  // its slots, whatever its kind
  RyHighlight(const RyHighlight& other);
  ~RyHighlight() override;

  HighlightKind getKind() const { return static_cast<HighlightKind>(getVariant()); }
  void setKind(HighlightKind kind) { setVariant(kind); }

  // The values are the engine's. Without one: a solid line, 1 thick, and no pattern.
  int getLineType() const { return getYCValue(kLineType); }
  void setLineType(int type) { setYCDefineString(kLineType, type); }
  int getLineThickness() const { return getInt(kLineThickness); }
  void setLineThickness(int thickness) { setInt(kLineThickness, thickness); }
  int getFillPattern() const { return getYCValue(kFillPattern); }
  void setFillPattern(int pattern) { setYCDefineString(kFillPattern, pattern); }
  // A rectangle at first.
  bool isFramed() const;
  void setFramed(bool framed);
  bool has3DEffect() const { return getYCValue<bool>(k3DEffect); }
  void set3DEffect(bool on) { setYCDefineString(k3DEffect, on); }

  // The subtype ElementType::tableHighlight also gives black on white.
  void setDefaults(int subType = kNoSubType) override;

  // Whether it can be the standard appearance: it always applies and lacks no value.
  bool isElementActive() const override;
  // Takes that role from the other one, with the values that it lacks.
  void completeFromElement(KlBAListItemObject& other) override;

  // Its own engine highlight, with the copies that data have called for.
  EngineCopies<GfHighlight>& engine() { return engine_; }
  GfHighlight* getGfHighlight() const { return engine_.main(); }
  GfHighlight& getOrCreateGfHighlight(GfChart& chart);  // a new one is not filled yet
  GfObject* getGfObject() const override;
  void releaseGfObjects() override;

 private:
  void readExtras(KlBAIniFile& ini) override;
  ElementType referredTypeOf(const Key& key) const override;
  bool isIdCompared() const override { return false; }
  std::vector<DataBinding> collectDataBindings() const override;
  void convertSolidFill();
  Text impliedFill() const;

  EngineCopies<GfHighlight> engine_;
};

// How line types and thicknesses are meant. `legacy` turns the small numbers of older
// configurations into the engine's finer ones.
enum class LineValues { asGiven, legacy };

// Sets lines, fill and strike-through: the value of one slot, or all. What is empty is left as it
// is, so that several highlights can be laid over each other.
void modifyGfHighlight(RyClient& client, GfHighlight& target, const RyHighlight& highlight,
                       int change = kAllSlots, LineValues lines = LineValues::asGiven);
// The same for an engine highlight and its copies.
void modifyGfHighlight(RyClient& client, EngineCopies<GfHighlight>& target,
                       const RyHighlight& highlight, int change = kAllSlots,
                       LineValues lines = LineValues::asGiven);
std::unique_ptr<GfHighlight> makeGfHighlight(RyClient& client, GfChart& chart,
                                             const RyHighlight& highlight);

// An attribute with a look of its own. The class below holds the highlights, and lists them as its
// parts; their references are then found through this attribute too.
class RyAttributeEx : public RyAttribute {
 public:
  using RyAttribute::RyAttribute;

  // Most classes have one, whatever the index.
  virtual RyHighlight* getHighlight(int index = 0) = 0;
  const RyHighlight* getHighlight(int index = 0) const {
    return const_cast<RyAttributeEx*>(this)->getHighlight(index);
  }
  GfHighlight* getGfHighlight(int index = 0) const;
  // For slots that may be either's: the highlight of that index, or this attribute.
  RyAttribute& ownerOfSlots(int highlightIndex);

  void setName(TextView name) override;  // and that of the first highlight
};

}  // namespace app
