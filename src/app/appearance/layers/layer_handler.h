#pragma once

#include <optional>

#include "app/appearance/layers/layer.h"
#include "app/elements/handler.h"

namespace app {

class RyMultiProject;
struct DateFields;

// What other layers follow a layer in, when the user drags it.
enum class LayerDependency { move, size };

// The layers of a chart, in the order in which they are drawn, and their way into the engine.
class RyLayerHandler : public ElementHandler<RyLayerBase> {
 public:
  explicit RyLayerHandler(RyMultiProject& project);
  ~RyLayerHandler() override;

  // A new layer spans the dates that new nodes get.
  std::unique_ptr<RyAttribute> newElementWithDefaults(TextView name,
                                                      int subType = kNoSubType) const override;
  std::unique_ptr<RyAttribute> cloneElementNamed(const RyAttribute& source,
                                                 TextView name) const override;

  // All layers that follow this one, directly or not: each once, depth first, never itself.
  std::vector<RyLayerBase*> getDependencyClosure(const RyLayerBase& layer,
                                                 LayerDependency dependency) const;
  // What the bars say of the dates of activities: the layer "Task" alone, or where that is gone or
  // hidden what all agree on. Nothing where that has other fields than those that are known.
  DateFields findDateFields(const DateFields& known) const;
  // A built-in layer that shows other dates than the tasks' bar, where no role names any: they were
  // taken for those of tasks, and may be promises.
  bool showsGuess(const RyLayerBase& layer) const;
  // A filter that does not exist is reported, and the layer then applies to all.
  void checkLayerFilters();

  // --- The engine. ---

  // Makes the engine layer if need be, and sets everything.
  RyLayer& applyLayer(const EngineContext& context, RyLayerBase& layer,
                      std::optional<LayerKind> kind = {});
  RyLayer& getLayerObject(const EngineContext& context, RyLayerBase& layer);  // applies it once
  // Sets what the change code names, in the copies too. With kHighlightChanged or kFormatChanged,
  // `slotOfPart` says which of that one's values. False when the layer is not in the engine yet.
  bool modifyGfObject(const EngineContext& context, RyLayerBase& layer, int change = kAllSlots,
                      int slotOfPart = kAllSlots);

  // The engine layer that shows this record's data, whatever the layer's filter says.
  RyLayer& getLayerObjectFor(const EngineContext& context, RyLayerBase& layer,
                             const GfDCUser& record);
  // Several values can look alike, and share a copy: then it bears the name of this record's.
  void nameCopyAfter(const EngineContext& context, RyLayer& layer, const GfDCUser& record);
  // Deletes the copies that were made for data. Nothing may show them any more.
  void releaseAllLayerObjects() { releaseGfObjects(); }
  // Of layers, and then of the labels and highlights that those showed. True when layers have gone.
  bool releaseUnusedCopies();

  void applyToChart(RyBarChart& chart) override;
  void releaseChartObjects(RyAttribute& layer, RyBarChart& chart) override;

 private:
  std::optional<DateFields> findShownDates() const;
  void beforeReadElements(KlBAIniFile& ini) override;
  void afterReadElements() override;
  void modifyNonWorkShape(RyLayerBase& layer) const;
  void showHighlight(RyLayer& target, GfHighlight* highlight) const;

  RyMultiProject& project_;
  bool nonWorkLikeOriginal_;  // time without work looks like the rest of the bar
  bool converted_ = false;
};

}  // namespace app
