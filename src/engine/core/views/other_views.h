#pragma once

#include <span>
#include <vector>

#include "engine/core/views/chart_view.h"

namespace engine {

class YcProjectLink;
class YcProjectNode;

// Shares its window and its drawing surface with chart views, the panes, and paints them in one
// pass. It holds them.
class YcParentView : public YcView {
  KL_CLASS(399, 399, YcView::classId)

 public:
  explicit YcParentView(YcChart& chart);
  ~YcParentView() noexcept override;
  ViewKind getKind() const override { return ViewKind::parent; }

  void addChild(YcChartView& child);  // takes it from the parent that it had
  void removeChild(YcChartView& child);
  std::span<const Ref<YcChartView>> getChildren() const { return children_; }
  // A caller's walk; null at its end.
  YcChartView* getFirstChild();
  YcChartView* getNextChild();

  bool paintsBackground = false;  // between its children; without any it always does

  void repaint(const RectDv& rect, bool finish) override;
  RectDv getUpdtRegionDv() override;
  void resize(const AreaDv& area) override;  // the children too
  KlObject* identify(PointDv point) override;
  void setWindowHandle(int64_t window) override;
  void setRepaintOptions(uint32_t options) override;

 private:
  void paintBackground(const RectDv& rect);
  void paintChildren(const RectDv& rect);

  std::vector<Ref<YcChartView>> children_;
  std::size_t walked_ = 0;
};

// Draws one legend node or legend link, as large as the rectangle allows.
class YcDrawView : public YcView {
  KL_CLASS(395, 395, YcView::classId)

 public:
  explicit YcDrawView(YcChart& chart) : YcView(chart, nullptr) {}
  ViewKind getKind() const override { return ViewKind::draw; }

  // The handle of the node or link. Nothing is drawn once that has gone.
  void setLegendObject(int32_t handle) { legendHandle_ = handle; }
  void repaint(const RectDv& rect, bool finish) override;
  KlObject* identify(PointDv) override { return nullptr; }

 private:
  int32_t legendHandle_ = 0;
};

// Shows one page of its chart as it would be printed.
class YcPreView : public YcChartView {
  KL_CLASS(398, 398, YcChartView::classId, YcView::classId)

 public:
  explicit YcPreView(YcChart& chart);
  ViewKind getKind() const override { return ViewKind::preview; }

  PerAxis<int32_t> page{-1, -1};  // its row and column, from 1; below 0: nothing is painted
  // Begins the chart's output, unless that is active. The first repaint, and one of another size,
  // begin it anew.
  void repaint(const RectDv& rect, bool finish) override;

  // Of the last repaint: the area that was painted, and the bands between the repeated edges of the
  // page, on the device and in the whole chart. The last two are zeros unless pages end at bands.
  const RectDv& getPreviewArea() const { return previewArea_; }
  const RectDv& getPageAreaDv() const { return pageAreaDv_; }
  const RectWd& getPageAreaWd() const { return pageAreaWd_; }
  // What the page shows of the chart; zeros without a page or an output.
  RectWd getPrintableArea();

 private:
  bool hasPage() const { return page.row >= 0 && page.column >= 0; }

  SizeDv paintedSize_;
  RectDv previewArea_;
  RectDv pageAreaDv_;
  RectWd pageAreaWd_;
};

}  // namespace engine
