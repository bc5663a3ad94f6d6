#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/core/views/phantom.h"
#include "engine/feedback/figure.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/phantom.h"

namespace engine {

class YcChartSystem;

// What follows the pointer during a drag. Each kind only builds its figure. This class keeps the
// figure as it is drawn in each view, and replaces it there in one of two ways: it flips the old
// one out of the window and the new one in, or it has the view repaint both places, on top of which
// the view paints the figure.
//
// A phantom changes nothing in its chart, and holds neither the chart nor a view.
class YcPhantom : public KlObject, public KlRObj, public Phantom {
  KL_CLASS(238, 238)

 public:
  ~YcPhantom() noexcept override;
  YcPhantom(const YcPhantom&) = delete;
  YcPhantom& operator=(const YcPhantom&) = delete;

  virtual PhantomKind getKind() const = 0;
  ClassId getApiType() const override { return YcPhantom::classId; }
  YcChart* getChart() const { return chart_; }  // that of its last draw; null when that has gone

  DragMode constraintMode = DragMode::free;
  PhantomPositioning positioningMode = PhantomPositioning::exact;
  PhantomScrolling scrollMode = PhantomScrolling::automatic;
  PhantomDrawing xorMode = PhantomDrawing::byDefault;
  uint8_t lineType = LineType::dashed;
  int32_t lineColor = Color::black;
  int16_t order = 0;
  RectDv clipRectDv;  // zeros for none
  // Whoever has changed a setting says so.
  virtual void settingChanged() {}

  struct Place {
    PointWd world;
    PointDv pixel;
  };
  const Place& getStart() const { return start_; }
  virtual Place getCurrent() const { return current_; }
  // Where it is now; unless a kind knows better, from the start to the pointer.
  virtual RectWd getRect();

  // Also puts the pointer there. Nothing is drawn.
  void startAt(const Place& place);
  // Moves the pointer to a pixel of the view. The phantom follows it in the views that were added;
  // without any, in those that show it, or else in this one.
  void drawAt(YcView& view, PointDv pixel);
  // Moves the pointer, and the phantom where it is shown.
  void moveTo(const Place& place);

  bool isShown() const { return !showings_.empty(); }
  bool isVisible() const { return visible_; }
  void setVisibility(PhantomVisibility visibility);
  // Shows it there as it is. With `withChart` it scrolls with the chart, unless told otherwise.
  void showInView(YcView& view, bool withChart = false);
  void removeFromView(YcView& view);
  void hideInAllViews();
  void erase();  // the views that were added stay so

  int drawingOrder() const override { return order; }
  bool isShownIn(const YcView& view) const override;
  void paintDuringRepaint(YcView& view) override;
  void followScroll(YcView& view, PointDv moved) override;
  void setFlipsShown(int64_t window, bool shown) override;
  void forget(YcView& view) override;
  void forget(YcChart& chart) override;
  void letGo() override {}
  void detach() override;

 protected:
  explicit YcPhantom(YcChart& chart);

  // False while it lacks what it is to show. It takes no pointer then.
  virtual bool isDrawable() const { return true; }
  // Where the pointer counts when it is at that point.
  virtual Place constrained(const Place& pointer) const;
  virtual void started() {}
  // Works out what the new pointer means. Only a draw may lead to a call of the application.
  enum class Cause { draw, scroll };
  virtual void followPointer(YcView& /*view*/, Cause) {}
  virtual Figure buildFigure(YcView& view) = 0;
  virtual bool canFlip() const { return false; }
  // Each view shows it at the pointer's pixel, so that it reaches across views that lie side by
  // side. Otherwise all show it at the same place of the chart.
  virtual bool followsPixelInEachView() const { return false; }
  virtual void erased() {}
  // Lets go of all that belongs to the chart.
  virtual void leaveChart() {}

  bool usesXorDrawing() const;
  bool isInCells() const { return positioningMode == PhantomPositioning::inCells; }
  RectDv clippedRect(const RectDv& rect) const;
  // A line outside of the clip rectangle shrinks to its first point.
  Figure::Stroke clippedLine(const Figure::Stroke& line) const;

  Place start_;
  Place current_;
  YcView* lastView_ = nullptr;  // of its last draw

 private:
  struct Showing {
    YcView* view;
    Figure figure;
    RectWd world;  // what the view showed when the figure was built
    bool flips = false;
    bool isFlipped = false;
  };
  enum class Urgency { atOnce, withNextPaint };

  void setChart(YcChart* chart);
  Showing* findShowing(const YcView& view);
  std::vector<Ref<YcView>> viewsToFollowIn() const;
  bool staysOnDevice() const;
  Place placeOfPixel(YcView& view, PointDv pixel) const;
  void refresh(YcView& view, Urgency urgency = Urgency::atOnce);
  void replaceFigure(YcView& view, Figure figure, Urgency urgency);
  void setFlipped(Showing& showing, bool flipped);
  void repaint(YcView& view, std::optional<RectDv> area, Urgency urgency);

  Ref<YcChartSystem> system_;
  YcChart* chart_;
  std::vector<Showing> showings_;
  std::vector<YcView*> addedViews_;
  bool visible_ = true;
  bool hasBeenDrawn_ = false;
  bool addedWithChart_ = false;
};

// The middle of the cell at a point. Beyond the bands the cells go on in their default size.
PointWd getCellCentre(const YcChart& chart, PointWd point);

}  // namespace engine
