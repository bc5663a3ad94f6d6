/*
 * Finds the sash under a pixel and turns its drag into new pane sizes. Each lookup computes the
 * sashes from the present layout, so determineAction, beginDrag and handleClick all go through
 * sashAt again, and the latter two rely on a hit that the first accepted. SashDrag keeps a copy of
 * the sash as it was at the press and measures the gain against it. Its subclasses turn that gain
 * into a table ratio, a histogram ratio or a plain height.
 */
#include "app/interaction/lines/sash_manager.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "app/interaction/lines/line_drag.h"
#include "app/interaction/lines/sash_ratios.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/components.h"
#include "app/views/bar_view.h"

namespace app {
namespace {

using Pane = RyBarChartComponent;

constexpr int kResizeAcrossText = 15061;
constexpr int kResizeDownText = 15062;
constexpr int kSmallestPane = 2 * kScrollBarThickness;  // one without room would lose its sash
constexpr int kLongestSlip = 5;                         // so short a move changes nothing

// A sash as it lies in the picture. Sizes count across it.
struct Sash {
  RySashType type;
  PixelRange strip;
  PixelRange length;  // along it
  int size;           // of the pane that it resizes
  int diagramSize;    // which gives or takes what that one gains or loses
  int largestSize;
  int growth;  // 1 when that pane grows with the coordinate, else −1

  bool isVertical() const {
    return type == RySashType::leftTable || type == RySashType::rightTable;
  }
};

PixelArea outerAreaOf(RyBarView& view, Pane pane) {
  return view.getViewComponent(pane).getViewRect().outer;
}

// All that is shown of the column or row of panes in which one stands.
std::optional<PixelArea> areaOfStripe(RyBarView& view, Pane member, Stripe stripe) {
  std::optional<Edges> all;
  for (const Pane pane : view.getChart().components().getStripeComponents(member, stripe)) {
    const auto [x, y, width, height] = outerAreaOf(view, pane);
    if (width == 0) continue;
    if (!all) all = Edges{x, y, x, y};
    all = Edges{std::min(all->left, x), std::min(all->top, y), std::max(all->right, x + width),
                std::max(all->bottom, y + height)};
  }
  if (!all) return {};
  return PixelArea{all->left, all->top, all->right - all->left, all->bottom - all->top};
}

PixelRange stripOf(RyBarView& view, Pane pane, ComponentSide side) {
  const auto [from, to] = view.getViewComponent(pane).getEdgeBand(side);
  return {from, to};
}

// In pixels, with the pane's sashes and scroll bars.
PixelSize sizeOfWholeContent(RyBarView& view, Pane pane) {
  const WorldArea content = view.getComponentArea(pane).value_or(WorldArea());
  const PanePlace& place = view.getViewComponent(pane).getViewRect();
  const PixelScale scale = view.getPixelScale();
  // The cap keeps the rounded number within an int, however long the content is.
  const auto pixels = [](double length) { return int(std::lround(std::min(length, 1e9))); };
  return {pixels(content.width() * scale.x) + place.outer.width - place.inner.width,
          pixels(content.height() * scale.y) + place.outer.height - place.inner.height};
}

// The strip is taken from the side of the time component, while the length runs down the whole
// diagram column. Both ends are included, so y 20 with height 300 gives 20 to 319.
std::optional<Sash> sashOfTable(RyBarView& view, RyTablePosition side) {
  const bool isLeft = side == RyTablePosition::left;
  const Pane table = getTableBodyComponentByTablePosition(side);
  const std::optional<PixelArea> column = areaOfStripe(view, table, Stripe::vertical);
  const std::optional<PixelArea> middle = areaOfStripe(view, Pane::Diagram, Stripe::vertical);
  if (!column || !middle || !view.getComponentArea(table)) return {};
  return Sash{.type = isLeft ? RySashType::leftTable : RySashType::rightTable,
              .strip = stripOf(view, view.getTimeComponent(),
                               isLeft ? ComponentSide::left : ComponentSide::right),
              .length{middle->y, middle->y + middle->height - 1},
              .size = column->width,
              .diagramSize = middle->width,
              .largestSize = sizeOfWholeContent(view, table).width,
              .growth = isLeft ? 1 : -1};
}

// A sash needs both panes. Histograms above the diagram have it at their bottom edge and grow
// downwards; otherwise it lies at the top edge and the pane grows upwards.
std::optional<Sash> sashBesideDiagram(RyBarView& view, Pane pane) {
  if (!view.getComponentArea(Pane::Diagram) || !view.getComponentArea(pane)) return {};
  const bool isHistogram = pane == Pane::Histogram;
  const bool isAbove = isHistogram && view.getChart().components().areHistogramsAboveDiagram();
  const PixelArea row = *areaOfStripe(view, pane, Stripe::horizontal);
  return Sash{.type = isHistogram ? RySashType::histogram : RySashType::additional,
              .strip = stripOf(view, pane, isAbove ? ComponentSide::bottom : ComponentSide::top),
              .length{row.x, row.x + row.width - 1},
              .size = row.height,
              .diagramSize = areaOfStripe(view, Pane::Diagram, Stripe::horizontal)->height,
              .largestSize = isHistogram ? sizeOfWholeContent(view, pane).height : INT_MAX,
              .growth = isAbove ? 1 : -1};
}

std::optional<Sash> findSash(RyBarView& view, RySashType type) {
  switch (type) {
    case RySashType::leftTable:
      return sashOfTable(view, RyTablePosition::left);
    case RySashType::rightTable:
      return sashOfTable(view, RyTablePosition::right);
    case RySashType::histogram:
      return sashBesideDiagram(view, Pane::Histogram);
    default:
      return sashBesideDiagram(view, Pane::AdditionalDiagram);
  }
}

struct SashKind {
  RySashType type;
  Action action;
};
// sashAt returns the first match, so this order decides where strips overlap.
constexpr SashKind kSashKinds[] = {{RySashType::leftTable, Action::moveLeftTableSash},
                                   {RySashType::rightTable, Action::moveRightTableSash},
                                   {RySashType::additional, Action::moveAdditionalDiagramSash},
                                   {RySashType::histogram, Action::moveHistogramSash}};

struct HitSash {
  Sash sash;
  Action action;
};

std::optional<HitSash> sashAt(RyBarView& view, Point pixel) {
  for (const auto& [type, action] : kSashKinds) {
    const std::optional<Sash> sash = findSash(view, type);
    if (!sash) continue;
    // For a horizontal sash the coordinates are swapped: pixel (40, 200) is 200 across and 40
    // along.
    const auto [across, along] = sash->isVertical() ? pixel : Point{pixel.y, pixel.x};
    if (sash->strip.contains(across) && sash->length.contains(along)) return HitSash{*sash, action};
  }
  return {};
}

// 0 or 1: each side of a pane can have two.
std::optional<int> sashButtonAt(const MouseInput& input) {
  // Codes from kFirstSash on come in pairs, one pair to a side, and the remainder tells the two
  // buttons apart: kFirstSash + 3 gives 1.
  const int area =
      input.hit.view ? input.hit.view->processClick(ClickEvent::sash, input.at).result : 0;
  return area < kFirstSash ? std::nullopt : std::optional((area - kFirstSash) % 2);
}

class SashDrag : public LineDrag {
 protected:
  SashDrag(RyMouseHandler& mouse, const HitSash& hit, const MouseInput& press)
      : LineDrag(mouse, hit.action, press,
                 hit.sash.isVertical() ? LineDirection::vertical : LineDirection::horizontal),
        sash_(hit.sash) {
    registerUpdateContext(UpdateContext::sashPosition);
  }

  const Sash& sash() const { return sash_; }
  RyLayoutAttributesData& layout() const { return chart().getLayoutAttributesData(); }
  // Pixels that the resized pane wins, negative when it loses. For the right table growth is −1,
  // so a line moved 30 to the left gives a gain of 30.
  int gain() const { return (position() - pressPosition()) * sash_.growth; }
  // A gain of 5 pixels is dropped, one of 6 counts.
  bool prepare() override { return std::abs(gain()) > kLongestSlip; }

  using RatioSetter = void (RyLayoutAttributesData::*)(double);
  // Setting and undoing share one function, so the panes are updated in both directions. The
  // caller reads the former value before anything is stored.
  void storeRatio(RatioSetter set, double before, double ratio) {
    const auto store = [&view = view(), &layout = layout(), set](double value) {
      (layout.*set)(value);
      view.handlePaneUpdate(PaneUpdate::tables | PaneUpdate::rows);
    };
    undo().note([=] { store(before); });
    store(ratio);
  }

 private:
  int constrainPosition(int pointer) const override {
    // The pane may grow up to its content, and as long as the diagram keeps kSmallestPane. With
    // size 100, content 180 and a diagram of 300, and kSmallestPane taken as 40, the gain lies
    // between −60 and 80.
    const int most = std::min(sash_.largestSize - sash_.size, sash_.diagramSize - kSmallestPane);
    // Zero always stays in the range, so a pane that is already too small or larger than its
    // content does not jump when the drag begins.
    const PixelRange gains{std::min(kSmallestPane - sash_.size, 0), std::max(most, 0)};
    return pressPosition() + gains.clamp((pointer - pressPosition()) * sash_.growth) * sash_.growth;
  }

  std::vector<Pane> getCrossedPanes() const override {
    return chart().components().getStripeComponents(
        Pane::Diagram, sash_.isVertical() ? Stripe::vertical : Stripe::horizontal);
  }

  std::vector<int> getLineOffsets() const override {
    // Offsets run from the pressed pixel to the strip's edges, so the line keeps its distance from
    // the pointer. Pressed at 103 on a strip from 100 to 104, they are −3 and, for the twin line,
    // 1.
    std::vector offsets{sash_.strip.from - pressPosition()};
    if (layout().getTwinLineSashPhantomFlag()) offsets.push_back(sash_.strip.to - pressPosition());
    return offsets;
  }

  Sash sash_;
};

RatioPrecision precisionOf(bool isHigher) {
  return isHigher ? RatioPrecision::exact : RatioPrecision::wholePercent;
}

class TableSashDrag final : public SashDrag {
 public:
  TableSashDrag(RyMouseHandler& mouse, const HitSash& hit, const MouseInput& press)
      : SashDrag(mouse, hit, press),
        side_(hit.sash.type == RySashType::leftTable ? RyTablePosition::left
                                                     : RyTablePosition::right) {}

 private:
  bool prepare() override {
    // Calculated before the base class judges the distance; ask, apply and report then all use
    // this same number.
    ratio_ =
        tableWidthRatio(sash().size + gain(), view().getPaneRoom().width,
                        precisionOf(layout().getUseHigherTableDiagramWidthRatioPrecisionFlag()));
    return SashDrag::prepare();
  }
  EventStatus ask() override { return view().eventResizeTableWidth(side_, ratio_); }
  void apply() override {
    using Layout = RyLayoutAttributesData;
    if (side_ == RyTablePosition::left) {
      storeRatio(&Layout::setTableDiagramWidthRatio, layout().getTableDiagramWidthRatio(), ratio_);
    } else {
      storeRatio(&Layout::setRightTableDiagramWidthRatio, layout().getRightTableDiagramWidthRatio(),
                 ratio_);
    }
  }
  void report() override { view().eventResizeTableWidthComplete(side_, ratio_); }

  RyTablePosition side_;
  double ratio_ = 0;
};

class HistogramSashDrag final : public SashDrag {
 public:
  HistogramSashDrag(RyMouseHandler& mouse, const HitSash& hit, const MouseInput& press)
      : SashDrag(mouse, hit, press) {}

 private:
  bool prepare() override {
    // The ratio sets the diagram and the additional diagram together against the histograms. With
    // 300, 100 and 200 pixels and a gain of 50, it is calculated from 350 and 250.
    const int diagrams = sash().diagramSize + outerAreaOf(view(), Pane::AdditionalDiagram).height;
    ratio_ = histogramHeightRatio(
        diagrams - gain(), sash().size + gain(),
        precisionOf(layout().getUseHigherDiagramHistogramHeightRatioPrecisionFlag()));
    return SashDrag::prepare();
  }
  EventStatus ask() override { return view().eventResizeHistogramsHeight(ratio_); }
  void apply() override {
    storeRatio(&RyLayoutAttributesData::setBarDiagramHistogramHeightRatio,
               layout().getBarDiagramHistogramHeightRatio(), ratio_);
  }
  void report() override { view().eventResizeHistogramsHeightChanged(ratio_); }

  double ratio_ = 0;
};

class AdditionalSashDrag final : public SashDrag {
 public:
  AdditionalSashDrag(RyMouseHandler& mouse, const HitSash& hit, const MouseInput& press)
      : SashDrag(mouse, hit, press) {}

 private:
  // No event is sent, so the default answer stands for the application's.
  EventStatus ask() override { return EventStatus::byDefault; }
  void apply() override {
    // The former height is read when the step is noted, before the new one is set.
    undo().note([&view = view(), before = view().getAdditionalDiagramHeight()] {
      view.setAdditionalDiagramHeight(before);
    });
    view().setAdditionalDiagramHeight(sash().size + gain());
  }
};

}  // namespace

std::optional<Offer> RySashInteractionManager::determineAction(const MouseInput& input) {
  const std::optional<HitSash> hit = sashAt(view(), input.at);
  if (!hit) return {};
  // Buttons lie on the sash itself, so they are tested before a resize is offered.
  if (sashButtonAt(input)) return Offer{Action::pressSashButton};
  const int text = hit->sash.isVertical() ? kResizeAcrossText : kResizeDownText;
  return Offer{.action = hit->action, .statusText = text};
}

std::unique_ptr<Drag> RySashInteractionManager::beginDrag(Action action, const MouseInput& press) {
  const HitSash hit = *sashAt(view(), press.at);
  // Both tables share one drag class, which takes its side from the sash type.
  if (hit.sash.isVertical()) return std::make_unique<TableSashDrag>(mouse(), hit, press);
  if (action == Action::moveHistogramSash) {
    return std::make_unique<HistogramSashDrag>(mouse(), hit, press);
  }
  return std::make_unique<AdditionalSashDrag>(mouse(), hit, press);
}

void RySashInteractionManager::handleClick(RyClickType type, Action action,
                                           const MouseInput& input) {
  if (type != RyClickType::left || action != Action::pressSashButton) return;
  // Both lookups are dereferenced: the action pressSashButton is offered only where a sash and a
  // button were found.
  view().eventSashButtonClick(sashAt(view(), input.at)->sash.type, *sashButtonAt(input));
}

}  // namespace app
