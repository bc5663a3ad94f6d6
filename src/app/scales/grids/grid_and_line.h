#pragma once

#include <array>
#include <memory>
#include <optional>
#include <unordered_map>

#include "app/chart_types.h"
#include "app/elements/highlight.h"
#include "vocabulary/nine_point.h"

namespace app {

class RyBarChart;
class RyFormat;
class RyLogicNode;
struct EngineContext;

// What is drawn across the rows of a chart: a grid or a date line. It has one object in the engine,
// and a copy of that for each row or histogram that shows it on its own.
class RyGridAndLineBase : public RyAttributeEx {
 public:
  enum : Slot {
    kModificationAllowed = 10,
    kVisible = 11,
    kVisibleField = 12,  // for the copies of rows
    kVisibleFieldMap = 13,
    kDrawingPriority = 14,
    kUseReferenceDate = 15,
    kReferenceDate = 16,
    kAdjustToReferenceDate = 17,
    // Labels in a line format.
    kFormatName = 18,
    kTextRotate = 19,
    kHorAlignment = 20,
    kVerPositions = 21,  // yes or no for the top, the middle and the bottom
    // Whether bars snap to it.
    kLeftNotched = 22,
    kCenterNotched = 23,
    kRightNotched = 24,
    // The label of a date line that names no format.
    kFontName = 31,
    kFontBody = 32,
    kFontSize = 33,
    kFontColor = 34,
    kTextPosition = 35,
    kText = 36,
    kIdentifiable = 37,
  };
  // Change codes beside the slots: a value of the highlight, and one of its maps or data fields.
  enum { kHighlightChange = 101, kMappingChange = 102 };
  static constexpr int kLabelCount = 3;

  ~RyGridAndLineBase() override;

  bool isVisible() const { return evaluateYesNoString(kVisible); }
  // Where label 0, 1 or 2 of a line format stands, from the top; kNoLabel for one that is off.
  NinePoint getLabelAlignment(int label) const;

  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &highlight_; }

  // Makes its engine object unless it has one, and sets all its values. It is in no area yet.
  void install(RyBarChart& chart);
  // The same in any chart of the engine, and without a calendar.
  void install(const EngineContext& context);
  // Lets the object and its copies follow a change. False when it is not installed.
  bool apply(RyBarChart& chart, int change = kAllSlots);
  // Whether it has copies that have to be made anew after that change, since their data count.
  virtual bool outdatesCopies(int change) const;
  // Over this area, beside those that it has.
  void showIn(const GfRect& area);
  void hide();
  // With the copies, which their nodes forget.
  virtual void removeGfObjects();

  GfGridAndLineBase* getGfGridAndLineBase() const { return engine_.main(); }
  GfObject* getGfObject() const override;
  bool isShownBy(const GfObject& object) const override;
  // Offers it to dragged bars for snapping if it is a visible snap target, or takes it back.
  bool updateEngineRegistration(bool registered) override;

  // The node's copy, with its records and the visibility, look, labels and calendar that they give.
  // It is made if need be, and the node remembers it; laying it over the rows is left to the
  // caller.
  GfGridAndLineBase& applyToGroup(RyBarChart& chart, RyLogicNode& node);
  GfGridAndLineBase* getCopyOf(const RyLogicNode& node) const;  // null without one
  void forgetNode(RyLogicNode& node);                           // deletes the copy

 protected:
  using Copies = EngineCopies<GfGridAndLineBase, const void*>;

  static const KeyTable& commonKeys();
  explicit RyGridAndLineBase(const KeyTable& keys);
  RyGridAndLineBase(const RyGridAndLineBase& other);

  virtual GridAndLineType getGridAndLineType() const = 0;
  virtual std::unique_ptr<GfGridAndLineBase> createGfObject(GfChart& chart) const = 0;
  virtual void completeDefaults() {}
  virtual void applyOwnSettings(const EngineContext& context, int change) = 0;
  virtual void applyCalendar(RyBarChart&, int /*change*/) {}
  virtual void applyOwnData(RyBarChart&, RyLogicNode&, GfGridAndLineBase& /*copy*/) {}

  // For classes with labels. `ownFormat` serves where no line format is named.
  void applyLabels(const EngineContext& context, int change, RyFormat* ownFormat);
  GfGridAndLineBase& provideCopy(RyBarChart& chart, const void* owner);
  // The text of a node's field, through the map if there is one. Nothing without a field.
  std::optional<Text> readMappedField(RyBarChart& chart, const RyLogicNode& node, Slot fieldSlot,
                                      Slot mapSlot);
  Copies& engine() { return engine_; }
  const Copies& engine() const { return engine_; }

 private:
  void afterReading() override;
  std::vector<OwnedPart> parts(TextView section) override;
  void applyLook(const EngineContext& context, int change);
  void setLabelFormat(const EngineContext& context, RyFormat& format);
  void placeLabels(const std::array<NinePoint, kLabelCount>& places);
  void applyLabelData(RyBarChart& chart, RyLogicNode& node, GfGridAndLineBase& copy);

  RyHighlight highlight_{HighlightKind::grid};
  std::unique_ptr<GfHighlight> labelHighlight_;
  Watched<RyFormat> labelFormat_;
  Copies engine_;
  std::unordered_map<const void*, Watched<RyLogicNode>> nodes_;  // that have a copy
};

// What a grid or line of the whole chart lies over: the diagram and the histograms, where they are
// on.
std::vector<const GfRect*> areasOfGrids(RyBarChart& chart, bool withHistograms);

}  // namespace app
