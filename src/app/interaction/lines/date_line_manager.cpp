/*
 * Lets the mouse move date lines and reports clicks on them. A hit is looked up as a date line; if
 * it may move, beginDrag picks a drag by whether the line has a date of its own. FixedLineDrag
 * writes that date into the line, while NodeLineDrag shifts a date field of the node through
 * NodeEdits. Both build on dateAt for the date under the pointer. beginDrag and handleClick use
 * the lookup unchecked, so they need a hit that determineAction has accepted.
 */
#include "app/interaction/lines/date_line_manager.h"

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/changes/node_edits.h"
#include "app/interaction/base/modifiable.h"
#include "app/interaction/lines/line_drag.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/records/chart_objects.h"
#include "app/scales/grids/date_line.h"
#include "app/settings/client.h"
#include "app/settings/parameter_flags.h"
#include "app/settings/tools.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"
#include "wrapper/appearance.h"
#include "wrapper/grids.h"

namespace app {
namespace {

constexpr int kMoveDateLineText = 15063;

RyDateLine* dateLineOf(RyBarChart& chart, const GfObject& shown) {
  return static_cast<RyDateLine*>(chart.getDateLineHandler().searchElement(shown));
}

// Whose date a line without one of its own shows. The record that was made for a group is no data.
RyLogicNode* nodeOfLine(const GfObject& shown) {
  // The cast is unchecked, so the object has to be a value line; callers here ask dateLineOf
  // first.
  const RyNode* const record = recordOf(static_cast<const GfValueLine&>(shown));
  const bool isData = record && record->getDRObjectType() != DRObjectType::groupNode;
  return isData ? record->getLogicNode() : nullptr;
}

class DateLineDrag : public LineDrag {
 protected:
  DateLineDrag(RyMouseHandler& mouse, const MouseInput& press, RyDateLine& line)
      : LineDrag(mouse, Action::moveDateLine, press, LineDirection::vertical), line_(&line) {}

  virtual bool isStepwise() const = 0;

  uint32_t dateAt(int x) const {
    const uint32_t date = dateAtPixel(view(), timeColumnsOf(view()).clamp(x));
    return isStepwise() ? stepForStart(chart(), date) : date;
  }

  Watched<RyDateLine> line_;

 private:
  int constrainPosition(int pointer) const override {
    // Going from pixel to date and back makes the line jump from step to step. The second clamp is
    // for a step whose date lies outside the visible columns.
    return timeColumnsOf(view()).clamp(pixelOfDate(view(), dateAt(pointer)));
  }
  std::vector<RyBarChartComponent> getCrossedPanes() const override {
    return {RyBarChartComponent::Diagram, RyBarChartComponent::Histogram};
  }
};

class FixedLineDrag final : public DateLineDrag {
 public:
  FixedLineDrag(RyMouseHandler& mouse, const MouseInput& press, RyDateLine& line)
      : DateLineDrag(mouse, press, line) {
    registerUpdateContext(UpdateContext::dateLineDate,
                          line.getString(RyDateLine::kUpdateBehaviorName));
  }

 private:
  RyDateLineHandler& lines() const { return chart().getDateLineHandler(); }
  RyDateLine& line() const { return *line_.get(); }
  bool hasItsObjects() const override { return line_.get() && line().hasFixDate(); }
  bool isStepwise() const override { return lines().areMovedStepwise(); }

  bool prepare() override {
    const uint32_t date = dateAt(pointer());
    // With steps, rounding could give another date although the pointer is back on the pressed
    // pixel, so that pixel is tested separately. A date of 0 counts as none.
    if (date == 0 || date == line().getShownDate() || pointer() == pressPosition()) return false;
    lines().backupElement(line());
    // The backup is taken before the date is overwritten. The undo step holds a watched reference
    // and does nothing once the line is gone.
    undo().note([&lines = lines(), line = line_] {
      if (line.get()) lines.restoreElement(*line.get());
    });
    line().setString(RyDateLine::kDate, RyTool::dateULongToString(chart().getClient(), date));
    lines().applyElement(line(), RyDateLine::kDate);
    return true;
  }

  EventStatus ask() override { return view().eventDateLineModify(line()); }
  void apply() override { lines().noteInteractiveChange(); }
  void report() override { view().eventDateLineModifyComplete(line()); }
};

// The date field moves like a symbol of the node's bar: in whole steps of its work time.
class NodeLineDrag final : public DateLineDrag {
 public:
  NodeLineDrag(RyMouseHandler& mouse, const MouseInput& press, RyDateLine& line, RyLogicNode& node)
      : DateLineDrag(mouse, press, line), node_(&node) {
    registerUpdateContext(UpdateContext::nodeDates, node.getUpdateBehaviorName());
  }

 private:
  bool isObjectInInteraction(const GfDCUser& object) const override {
    return &object == node_.get();
  }
  bool hasItsObjects() const override {
    return node_.get() && line_.get() && !line_.get()->hasFixDate();
  }
  bool holdsBackUpdates() const override { return !isApplying_; }
  bool isStepwise() const override { return true; }

  // Measures from the field's date to the pointer in units of the node's calendar, then shifts a
  // temporary symbol layer tied to that field. An empty or zero field gives no starting point, so
  // nothing is shifted.
  void shiftDateField(RyLogicNode& node) const {
    const int field = line_.get()->getInt(RyDateLine::kDateField);
    const uint32_t date = node.readSecondsEntry(field).value_or(0);
    if (date == 0) return;
    GfLayer symbol(chart().getGfChart(), LayerKind::symbol);
    symbol.set(LayerAttr::startDateField, field);
    const int units =
        chart().getProject().nodeCalendars().calculateDuration(date, dateAt(pointer()), &node);
    if (units != 0) chart().dates().shiftLayers(node, &symbol, BarPart::whole, units);
  }

  bool prepare() override {
    // Each pass starts with fresh edits, since updateLive calls this during the drag too.
    // Unchanged records are dropped last; if none remain, the result is false.
    edits_.emplace(chart(), undo());
    edits_->note(*node_.get(), Modification::moved);
    shiftDateField(*node_.get());
    edits_->checkConsistency();
    edits_->schedule();
    edits_->dropUnchanged();
    return !edits_->isEmpty();
  }

  EventStatus ask() override { return edits_->ask(); }

  void apply() override {
    // Lifts the hold that holdsBackUpdates reports while the edits are applied.
    const Restore applying(isApplying_, true);
    edits_->apply();
  }

  void updateLive() override {
    const bool asks = mouse().getFlag(ParameterFlag::inInteractionEventsEnabled);
    // The order counts: without edits the application is not asked, and cancelling is tested last
    // because it may happen during the question.
    const bool isAccepted = prepare() && (!asks || accepts(ask())) && !isCancelled();
    isAccepted ? edits_->preview() : undo().playBack();
  }

  Watched<RyLogicNode> node_;
  std::optional<NodeEdits> edits_;
  bool isApplying_ = false;
};

}  // namespace

// A line without its own date needs a data record behind it, or there would be no field to write.
// beginDrag relies on this when it dereferences the node.
bool isMoveableDateLine(RyBarChart& chart, const GfObject& shown) {
  const RyDateLine* const line = dateLineOf(chart, shown);
  return line && line->evaluateYesNoString(RyDateLine::kMoveable) &&
         isModifiable(*line, RyDateLine::kModificationAllowed) &&
         (line->hasFixDate() || nodeOfLine(shown));
}

std::optional<Offer> RyValueLineInteractionManager::determineAction(const MouseInput& input) {
  if (!dateLineOf(chart(), *input.hit.object)) return {};
  if (isMoveableDateLine(chart(), *input.hit.object))
    return Offer{.action = Action::moveDateLine, .statusText = kMoveDateLineText};
  // A new bar may well begin today.
  const bool isDrawing = mouse().getBasicMode() == BasicMode::stamp &&
                         input.hit.component == RyBarChartComponent::Diagram;
  // No value means no offer, as for a hit that is no date line; an empty offer still claims the
  // line.
  return isDrawing ? std::nullopt : std::optional(Offer());
}

std::unique_ptr<Drag> RyValueLineInteractionManager::beginDrag(Action, const MouseInput& press) {
  RyDateLine& line = *dateLineOf(chart(), *press.hit.object);
  if (line.hasFixDate()) return std::make_unique<FixedLineDrag>(mouse(), press, line);
  return std::make_unique<NodeLineDrag>(mouse(), press, line, *nodeOfLine(*press.hit.object));
}

void RyValueLineInteractionManager::handleClick(RyClickType type, Action, const MouseInput& input) {
  RyDateLine& line = *dateLineOf(chart(), *input.hit.object);
  // A line that shows a node's date sends no click event from here.
  if (line.hasFixDate()) view().eventDateLineClick({type, input.at}, line);
}

}  // namespace app
