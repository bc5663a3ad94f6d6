#pragma once

#include <optional>
#include <unordered_map>

#include "app/appearance/boxes/object_container.h"
#include "app/elements/handler.h"

namespace app {

class RyBarChart;
class RyFormat;
class RyMultiProject;
struct EngineContext;

// What can change about a box, beside its slots.
struct BoxChange {
  static constexpr int kPosition = 101;
  static constexpr int kFormat = 102;  // the format itself, not its name
  static constexpr int kTexts = 103;
  static constexpr int kHighlight = 105;
};

// What the application is told about a box that was changed for it; the bits add up.
enum class BoxModification : uint32_t { none = 0, offset = 2, text = 4, size = 8, anchoring = 16 };
VOCABULARY_FLAGS(BoxModification);

inline constexpr int kMostBoxLines = 20;
inline constexpr int kWidestBoxField = 20000;

// Free boxes keep within the diagram. They count only where its end doesn't matter to them.
enum class BoxesThatCount { anchored, all };

// A rectangle that the user has drawn, or pulled a box to.
struct BoxPlacement {
  BoxArea area;
  bool setsWidth = true;
  std::optional<int> lines;  // nothing: they stay
};

// What a box of one text field measures: with one line and with two, and at its widest.
struct BoxLimits {
  int32_t oneLine;
  int32_t twoLines;
  int32_t widest;
};

// All that the user can change about a box and its format, as it was at one moment.
struct BoxSnapshot {
  std::vector<Text> boxValues;
  std::vector<Text> formatValues;
  BoxTexts texts;
};

// The boxes of a document. It shows them in the chart, and keeps them in their places while the
// diagram and its nodes change.
class RyObjectContainerHandler : public ElementHandler<RyObjectContainer> {
 public:
  explicit RyObjectContainerHandler(RyMultiProject& project);
  ~RyObjectContainerHandler() override;

  RyObjectContainer* findBox(const GfObjectContainer& container) const;

  // --- Format and texts. ---

  // A box that names no known format gets the first one. Null only when there are none.
  RyFormat* getRyFormatForRyObjectContainer(RyObjectContainer& box) const;
  int getNoOfFormatFields(RyObjectContainer& box) const;
  // Stores and shows it. False for a field that the format lacks.
  bool setFieldText(RyObjectContainer& box, int field, TextView text);
  // The same for a text that the user has typed: it is saved with the interactive changes.
  bool setObjectContainerMapEntry(const GfObjectContainer& container, TextView field,
                                  TextView text);
  // With a text for each field, also of boxes that were never shown.
  void writeSettings(KlBAIniFile& ini) override;
  void unmarkAllFormatFields();
  void takeOver(const RyObjectContainerHandler& former);  // the marked fields
  // What its format takes, whether the box is shown or not.
  std::optional<BoxSize> measureBox(RyObjectContainer& box, RyBarChart& chart) const;

  // --- In the chart. ---

  void applyAllObjectContainers(RyBarChart& chart);
  void applyObjectContainer(RyObjectContainer& box, RyBarChart& chart);
  // Only its look and its texts, which any chart of the engine can show.
  void applyLook(RyObjectContainer& box, const EngineContext& context, int change = kAllSlots);
  // `change` is a slot or a BoxChange. Nothing for a box that was never applied.
  void modifyGfObjectContainer(RyObjectContainer& box, RyBarChart& chart, int change);
  // Lets the legend box follow the layers of the bars. To be called before each picture.
  void renewLegend(RyBarChart& chart);
  void updateBoxesOfFormat(const RyFormat& format, RyBarChart& chart);  // after it has changed
  void removeObjectContainersFromChart(RyObjectContainer::EngineObjects objects);
  // Before the chart ends.
  void resetChartObjects();

  // Where the diagram lies. Until that is known, offsets count from (0, 0). True after a change.
  bool setChartArea(RyBarChart& chart, const BoxArea& area);
  // The point from which the offsets of a box count.
  Point getAreaOrigin(const RyObjectContainer& box) const;
  // From offsets to the box's top left corner in the world, and back.
  Point ry2Gf(const RyObjectContainer& box, Point offset) const;
  Point gf2Ry(const RyObjectContainer& box, Point topLeft) const;
  // Where that corner is, also of a box that its offsets would put beyond the diagram.
  Point getTopLeft(const RyObjectContainer& box) const;
  BoxArea getArea(const RyObjectContainer& box) const;  // from that corner on
  // Where those that are shown end on the right; nothing without any.
  std::optional<int32_t> getRightEnd(BoxesThatCount which) const;

  // --- Anchors. Only nodes of the main table can be one. ---

  // Anchors a box to the node, or without one frees it; either way it stays where it is. False for
  // a box that is fixed to a date, and when there is nothing to do.
  bool handleAnchoring(RyBarChart& chart, const GfNode* node, RyObjectContainer& box);
  bool hasAnchoredBoxes() const { return !boxesByNodeID_.empty(); }
  // The node has come into sight, or goes out of it; its boxes do the same.
  void handleNodeVisibility(RyBarChart& chart, bool shown, const GfNode& node);
  // Before a node is deleted: its boxes become free, and the application is told.
  void updateAnchoredObjectContainers(RyBarChart& chart, const GfNode& node);
  void followNodeID(TextView former, TextView present);  // after a node has got another ID
  bool isAnyFor(TextView nodeID) const;
  // Before the chart is emptied: boxes find their nodes again when those come back.
  void leaveAllNodes();

  // --- Changes by the user. They are in box_editing.cpp. ---

  BoxLimits measureContainer(RyBarChart& chart, RyObjectContainer* box) const;  // null: a new one
  // With a format of its own, of one text field.
  RyObjectContainer& createObjectContainer(RyBarChart& chart, const BoxPlacement& placement);
  // Takes that back: the format goes too, unless another box has it.
  void deleteObjectContainer(RyBarChart& chart, RyObjectContainer& box);
  // A box that shares its format gets a copy of it. True when its reference point has moved.
  bool placeObjectContainer(RyBarChart& chart, RyObjectContainer& box,
                            const BoxPlacement& placement);
  // One that is not anchored stays in the diagram.
  void moveObjectContainer(RyBarChart& chart, RyObjectContainer& box, Point topLeft);
  // Fixes a free box to the date at which it stands, or frees a fixed one where it is. False for an
  // anchored one, and where there is no date.
  bool handleFixing(RyBarChart& chart, RyObjectContainer& box);

  BoxSnapshot copyObjectContainer(RyObjectContainer& box) const;
  // A format that the box has got since is deleted, unless another box has it too.
  void pasteObjectContainer(RyBarChart& chart, RyObjectContainer& box, const BoxSnapshot& snapshot);

  void applyToChart(RyBarChart& chart) override;
  void releaseChartObjects(RyAttribute& element, RyBarChart& chart) override;

 private:
  void fitTexts(RyObjectContainer& box) const;
  void applyFormatAndTexts(RyObjectContainer& box, const EngineContext& context, int change);
  void showFieldText(RyObjectContainer& box, const RyFormat& format, int field);
  void applyPosition(RyObjectContainer& box);
  void applyVisibility(RyObjectContainer& box);
  void applyAnchor(RyObjectContainer& box, RyBarChart& chart);
  BoxSize measureFormat(const RyFormat& format, RyBarChart& chart) const;
  bool setReferencePlace(RyBarChart& chart, RyObjectContainer& box, Point place);
  int countUsers(const RyFormat& format) const;
  void deleteFormatIfUnused(RyFormat* format);
  void noteChangeByUser(RyObjectContainer& box);
  GfNode* findBar(RyBarChart& chart, TextView id) const;
  const GfNode& getTaskOf(RyBarChart& chart, const GfNode& bar) const;
  bool canBeAnchor(const GfNode& node) const;
  std::vector<RyObjectContainer*> getBoxesNaming(const GfNode& node) const;

  RyMultiProject& project_;
  std::optional<BoxArea> area_;
  std::unique_ptr<GfRect> clipRect_;
  // May also hold boxes that have gone, or name another node by now.
  std::unordered_map<Text, std::vector<Watched<RyObjectContainer>>> boxesByNodeID_;
};

}  // namespace app
