#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/chart/chart_callbacks.h"
#include "engine/core/geometry.h"
#include "foundation/core/memory_reserve.h"
#include "foundation/core/system.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/drawing.h"

namespace canvas {
class KlFont;
class KlPainter;
class TimerQueue;
}  // namespace canvas

namespace engine {

class OwnerDrawing;
class Phantom;
class YcBox;
class YcChart;
class YcFormat;
class YcLinkType;
class YcPageLayout;
class YcView;

// What holds for all charts of a client, unless a chart has a value of its own.
struct ChartDefaults {
  LinkCorners linkCorners = LinkCorners::bevelled;  // see YcChartSystem::setDefaultRoutingMode
  int32_t linkCornerRadius = -1;
  int32_t linkTrackWidth = -1;
  int32_t portSymbolSize = 240;
  bool marksJoins = false;    // where links merge
  int32_t joinMarkSize = 75;  // from the middle of such a mark to its sides
  uint8_t netOrientation = 1;

  int32_t markingColor = Color::black;
  int32_t secondMarkingColor = 0;  // 0: none
  int32_t markingLineColor = 0;    // 0: none

  bool layoutOn = true;               // of new charts
  bool dropsLeastHalfWidth = false;   // else bands reach at least 1 to each side of their middle
  bool hidesEmptyColumns = true;      // of tables, when their widths are optimised
  bool overlapBarsCountTexts = true;  // bars are measured with their labels: for overlap bars,
  bool rowOverlapsCountTexts = true;  // and for sub-rows
  bool ticksInFontColor = true;       // of numeric ribbons
  bool outputRepaintsWhole = false;   // previews then scroll by repainting
  int8_t phantomXorMode = 0;

  // Only callers know these. They bear the numbers of their attributes.
  int16_t stored4 = 1;
  int32_t stored1046 = 0;
};

// What the charts of one client share: defaults, the client's callbacks, and what is going on.
class YcChartSystem : public KlSystem {
  KL_CLASS(170)

 public:
  explicit YcChartSystem(KlSystem* owner);
  ~YcChartSystem() noexcept override;
  // The one behind any system object. Error Result::wrongClass when it has none.
  static YcChartSystem& of(KlSystem* system);

  // Makes the default objects. The other services of the client are known by then.
  void init() override;
  KlSystem* getSubsystemObj(ClassId id) override;
  void setSubsystemObj(KlSystem*) override {}  // the owner knows them all

  ChartDefaults defaults;
  ChartCallbacks callbacks;
  // Right angles have no radius, the other corners the usual one.
  void setDefaultRoutingMode(LinkCorners corners);

  YcFormat& getDefaultFormat() const { return *nodeFormat_; }  // of nodes, cells and annotations
  YcFormat& getDefaultBoxFormat() const { return *boxFormat_; }
  YcLinkType& getDefaultLinkType(Axis orientation) const { return *linkTypes_[orientation]; }
  YcPageLayout& getDefaultPageLayout() const { return *pageLayout_; }
  // New boxes start as copies of it.
  YcBox* getDefaultBox(bool create);
  void setDefaultBox(YcBox* box);

  // They enter and leave by themselves: functions of the client may create one while others change.
  std::vector<YcChart*> getCharts() const { return charts_; }
  std::vector<Phantom*> phantoms;

  // For changes that would leave a chart half made if memory ran out in their middle.
  MemoryReserve reserve;

  // Printing can be cancelled only while it runs.
  bool isPrinting() const { return printing_; }
  void setPrinting(bool on);
  bool isOutputCancelled() const { return cancelled_; }
  void setCancelOutput(bool on) { cancelled_ = on && printing_; }

  // The chart, and the view if it has a handle, that a command paints for the length of a scope.
  class [[nodiscard]] RepaintContext {
   public:
    RepaintContext(YcChart& chart, YcView* view);
    ~RepaintContext();
    RepaintContext(const RepaintContext&) = delete;

   private:
    YcChartSystem& system_;
    YcChart* const chartBefore_;
    YcView* const viewBefore_;
  };
  YcChart* getCurrentChart() const { return currentChart_; }
  YcView* getCurrentView() const { return currentView_; }

  // Offers an object to the client's drawing callback. True: the engine is to draw it, and to call
  // endOwnerDraw afterwards. False: the client has drawn it, or it lies outside of the clip.
  bool beginOwnerDraw(KlPainter& painter, KlObject* object, KlObject* context, const RectWd& rect);
  void endOwnerDraw();

  // The view that a window shows, the parent view for its children; null without one.
  YcView* findViewOfWindow(int64_t window) const;
  // Brings a part of a window up to date, at once or with its next painting. With `last`, what
  // was painted at once is followed by an invalidation of the painter's canvas.
  void repaintWindowArea(int64_t window, KlPainter& painter, const RectDv& area, bool last);

  // Timers have no thread: runTimers lets those run that are due. Only tests call it.
  TimerQueue& timers() const { return *timers_; }
  void runTimers(std::chrono::steady_clock::time_point now);

 private:
  friend class YcChart;

  KlSystem* const owner_;  // not held
  std::vector<YcChart*> charts_;
  YcChart* currentChart_ = nullptr;
  YcView* currentView_ = nullptr;
  bool printing_ = false;
  bool cancelled_ = false;
  std::unique_ptr<OwnerDrawing> ownerDrawing_;  // of the object that is being drawn
  std::unique_ptr<TimerQueue> timers_;

  Ref<KlFont> font_;
  Ref<YcFormat> nodeFormat_;
  Ref<YcFormat> boxFormat_;
  Ref<YcFormat> legendFormat_;
  PerAxis<Ref<YcLinkType>> linkTypes_;
  Ref<YcPageLayout> pageLayout_;
  Ref<YcBox> box_;
};

}  // namespace engine
