/*
 * Drags that move the start of a time section or stretch the units of a time or numeric scale. The
 * functions at the end find the section and create the drag; for unit widths they return null
 * where there is nothing to take hold of. SectionDrag keeps the watched section, notes the undo
 * steps and limits new widths. In each drag prepare calculates the start or width, and ask, apply
 * and report use that stored value, so they need a prepare that succeeded.
 */
#include "app/interaction/lines/scale_drags.h"

#include <algorithm>
#include <cmath>

#include "app/histograms/histogram.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/parameter_flags.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "app/views/histogram_commands.h"
#include "app/views/scrolling.h"
#include "wrapper/scales.h"

namespace app {
namespace {

constexpr double kWidestUnit = 500000;  // world units
constexpr int kShortestSection = 10;    // pixels
constexpr double kMostNumericStretch = 5;

// Bars that share a row may overlap now, or do so no longer.
void followScaleChange(RyBarView& view) {
  view.getChart().changes().allChanged(Shared::zoom);
  view.handlePaneUpdate(PaneUpdate::tables | PaneUpdate::rows | PaneUpdate::histogramRows);
}

// Sections start within the project, not in what the diagram shows behind its end.
uint32_t dateInProjectAt(RyBarView& view, int x) {
  return std::min(dateAtPixel(view, x),
                  view.getChart().getProject().getProjectData().getUnifiedVisibleProjectEnd());
}

// A drag that changes one section of the scale that is shown.
class SectionDrag : public LineDrag {
 protected:
  SectionDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
              RyScaleHandlerBase& scales, const GfSection& section, UpdateContext context)
      : LineDrag(mouse, action, press,
                 context == UpdateContext::numericScaleUnitWidth ? LineDirection::horizontal
                                                                 : LineDirection::vertical),
        scales_(scales),
        section_(scales.getSectionOf(section)) {
    const RyScale& scale = *scales.getCurrRyScale();
    // Taken once at the press; the events name the section by this number.
    index_ = scale.getSectionHandler().indexOf(*section_.get());
    registerUpdateContext(context, scale.getString(RyScale::kUpdateBehaviorName));
  }

  // The handler lasts as long as its sections do.
  bool hasItsObjects() const override { return section_.get() && section_.get()->getGfSection(); }
  GfSection& section() const { return *section_.get()->getGfSection(); }
  int sectionIndex() const { return index_; }

  std::vector<RyBarChartComponent> getCrossedPanes() const override {
    return {RyBarChartComponent::TimeScale, RyBarChartComponent::BottomTimeScale};
  }

  // They are set again in this order.
  void noteSlots(std::initializer_list<Slot> slots) {
    noteScrollPosition();
    std::vector<std::pair<Slot, Text>> former;
    for (const Slot slot : slots) former.emplace_back(slot, section_.get()->getString(slot));
    undo().note([&view = view(), section = section_, former] {
      if (!section.get()) return;
      for (const auto& [slot, text] : former) {
        section.get()->setString(slot, text);
        section.get()->apply(view.getChart(), slot);
      }
      followScaleChange(view);
    });
  }

  // Nothing when the section would stay as it is, or become too short to be taken hold of again.
  std::optional<double> stretchedWidth(double factor, RyBarChartComponent pane) const {
    const double before = section().getBasicUnitWidth();
    // With a width of 200 and a factor of 0.5 the result is 100. A section 16 pixels long would
    // then shrink to 8, below kShortestSection, so there is no result. An unchanged width returns
    // before the division, which also covers a width of 0.
    const double width = std::min(factor * before, kWidestUnit);
    const GfView* const shown = view().getViewComponent(pane).getGfChildView();
    if (!shown || width == before ||
        scales_.getSectionPixelWidth(*shown, section()) * (width / before) < kShortestSection) {
      return {};
    }
    return width;
  }

  void storeUnitWidth(double width) {
    noteSlots({RySection::kBasicUnitWidth, RySection::kGreatestHeight});
    scales_.storeUnitWidth(section(), width);
    followScaleChange(view());
  }

 private:
  RyScaleHandlerBase& scales_;
  Watched<RySection> section_;
  int index_;
};

class SectionStartDrag final : public SectionDrag {
 public:
  SectionStartDrag(RyMouseHandler& mouse, const MouseInput& press, const GfSection& section)
      : SectionDrag(mouse, Action::moveSectionStart, press,
                    mouse.view().getChart().getTimeScaleHandler(), section,
                    UpdateContext::timeScaleSectionStart) {}

 private:
  RyTimeScaleHandler& scales() const { return chart().getTimeScaleHandler(); }

  // The date is limited to the visible columns and the project's end, then rounded to a step if
  // the flag is set. The neighbours' starts come last, so rounding cannot carry a section past
  // them, though it may meet them.
  uint32_t startAt(int x) const {
    uint32_t start = dateInProjectAt(view(), timeColumnsOf(view()).clamp(x));
    if (mouse().getFlag(ParameterFlag::modifySectionStartDateStepwise)) {
      start = stepForStart(chart(), start);
    }
    const std::vector<GfSection*> all = scales().getEngineSections();
    // The section has to be in this list, since its neighbours are read relative to the place
    // found.
    const auto own = std::ranges::find(all, &section());
    if (own != all.begin()) start = std::max(start, own[-1]->get(SectionAttr::startTime));
    if (own + 1 != all.end()) start = std::min(start, own[1]->get(SectionAttr::startTime));
    return start;
  }

  int constrainPosition(int pointer) const override {
    // Uses the same calculation as prepare, so the line shows where the section will start.
    return pixelOfDate(view(), startAt(pointer));
  }

  bool prepare() override {
    start_ = startAt(pointer());
    return start_ != section().get(SectionAttr::startTime);
  }

  EventStatus ask() override {
    return view().eventTimeScaleSectionStartModify(sectionIndex(), start_);
  }

  // The time that changes its section changes its width too; the border stays with the pointer.
  void apply() override {
    noteSlots({RySection::kStartDate});
    scales().setSectionStart(section(), start_);
    followScaleChange(view());
    const PixelArea pane = view().getViewComponent(view().getTimeComponent()).getViewRect().inner;
    // The new widths may have moved the start away from the line. The share of the pane is kept
    // instead: position 340 in a pane at 100 that is 800 wide gives 0.3.
    if (pixelOfDate(view(), start_) != position()) {
      scrollToDate(view(), start_, double(position() - pane.x) / std::max(pane.width, 1));
    }
  }

  void report() override {
    view().eventTimeScaleSectionStartModifyComplete(sectionIndex(), start_);
  }

  uint32_t start_ = 0;
};

class TimeUnitDrag final : public SectionDrag {
 public:
  TimeUnitDrag(RyMouseHandler& mouse, const MouseInput& press, const GfSection& section, int anchor)
      : SectionDrag(mouse, Action::resizeUnitWidth, press,
                    mouse.view().getChart().getTimeScaleHandler(), section,
                    UpdateContext::timeScaleUnitWidth),
        anchor_(anchor) {}

 private:
  int constrainPosition(int pointer) const override {
    // The line stops at the anchor. There the factor is 0, and stretchedWidth gives no width.
    return PixelRange{anchor_, timeColumnsOf(view()).to}.clamp(pointer);
  }

  bool prepare() override {
    // With the anchor at 100, a press at 150 and the line at 200, the factor is 100 / 50 = 2.
    // beginTimeUnitDrag lets only presses right of the anchor through, so the divisor is positive.
    const double factor = double(position() - anchor_) / (pressPosition() - anchor_);
    width_ = stretchedWidth(factor, view().getTimeComponent());
    return width_ && chart().getTimeScaleHandler().isValidUnitWidth(section(), *width_);
  }

  EventStatus ask() override {
    return view().eventTimeScaleSectionRescale(sectionIndex(), *width_);
  }
  void apply() override { storeUnitWidth(*width_); }
  void report() override { view().eventTimeScaleSectionRescaleComplete(sectionIndex(), *width_); }

  int anchor_;
  std::optional<double> width_;
};

// Serves two actions. One stretches the unit width; the other only asks the application with the
// present width and changes nothing itself.
class NumericUnitDrag final : public SectionDrag {
 public:
  NumericUnitDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
                  const HistogramInView& shown, const GfSection& section)
      : SectionDrag(mouse, action, press, shown.histogram.getNumericScaleHandler(), section,
                    UpdateContext::numericScaleUnitWidth),
        histogram_(&shown.histogram),
        anchor_(shown.bottom + 1) {}

 private:
  static constexpr RyBarChartComponent kPane = RyBarChartComponent::HistogramVerScale;

  bool stretches() const { return getAction() == Action::resizeNumericUnitWidth; }
  PixelArea pane() const { return view().getViewComponent(kPane).getViewRect().inner; }
  // Events get the rounded width, while the section stores the exact one.
  int wholeWidth() const { return static_cast<int>(std::lround(*width_)); }

  int constrainPosition(int pointer) const override {
    return PixelRange{pane().y, pane().y + pane().height - 1}.clamp(pointer);
  }
  std::vector<RyBarChartComponent> getCrossedPanes() const override { return {kPane}; }

  bool prepare() override {
    const double factor = double(anchor_ - position()) / (anchor_ - pressPosition());
    width_ = stretches() ? stretchedWidth(std::min(factor, kMostNumericStretch), kPane)
                         : section().getBasicUnitWidth();
    return width_.has_value();
  }

  EventStatus ask() override {
    return view().eventNumericScaleRescale(*histogram_.get(), wholeWidth());
  }

  void apply() override {
    if (!stretches()) return;
    // Value and place are read before the width changes, because afterwards the same pixel stands
    // for another value. Scrolling then puts the bottom value back: anchor 301 in a pane at 1 with
    // height 400 is 0.75.
    const double bottomValue = valueAtPixel(view(), *histogram_.get(), anchor_);
    const double place = double(anchor_ - pane().y) / std::max(pane().height, 1);
    storeUnitWidth(*width_);
    scrollToValue(view(), *histogram_.get(), static_cast<int>(std::lround(bottomValue)), place);
  }

  void report() override {
    if (stretches()) view().eventNumericScaleRescaleComplete(*histogram_.get(), wholeWidth());
  }

  Watched<RyHistogram> histogram_;
  int anchor_;
  std::optional<double> width_;
};

}  // namespace

std::unique_ptr<Drag> beginSectionStartDrag(RyMouseHandler& mouse, const MouseInput& press,
                                            const GfSection& section) {
  return std::make_unique<SectionStartDrag>(mouse, press, section);
}

std::unique_ptr<Drag> beginTimeUnitDrag(RyMouseHandler& mouse, const MouseInput& press) {
  RyBarView& view = mouse.view();
  const GfSection* const section =
      view.getChart().getTimeScaleHandler().getEngineSectionAt(dateInProjectAt(view, press.at.x));
  if (!section) return nullptr;
  const int leftEdge = view.getViewComponent(view.getTimeComponent()).getViewRect().inner.x;
  // A section that starts left of the pane is stretched from the pane's edge: with its start at
  // −50 and the edge at 100, the anchor is 100.
  const int anchor = std::max(pixelOfDate(view, section->get(SectionAttr::startTime)), leftEdge);
  // A press on the anchor or left of it would leave no positive distance to divide by.
  if (anchor >= press.at.x) return nullptr;
  return std::make_unique<TimeUnitDrag>(mouse, press, *section, anchor);
}

std::unique_ptr<Drag> beginNumericUnitDrag(RyMouseHandler& mouse, Action action,
                                           const MouseInput& press, const HistogramInView& shown) {
  const double value = valueAtPixel(mouse.view(), shown.histogram, press.at.y);
  // The section is looked up by the value at the pressed row, rounded to a whole number.
  const GfSection* const section =
      shown.histogram.getNumericScaleHandler().getEngineSectionAt(std::llround(value));
  if (!section) return nullptr;
  return std::make_unique<NumericUnitDrag>(mouse, action, press, shown, *section);
}

}  // namespace app
