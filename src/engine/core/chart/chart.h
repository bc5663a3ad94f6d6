#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/chart/chart_settings.h"
#include "engine/core/geometry.h"
#include "foundation/tables/reference_object.h"
#include "foundation/tables/table_manager.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/view_kinds.h"

namespace canvas {
class KlInclGraphic;
}
namespace foundation {
class KlSet;
}  // namespace foundation
namespace vocabulary {
enum class Placement : int32_t;
}  // namespace vocabulary

namespace engine {

enum class BandType : uint16_t;
class Blinking;
class BorderBoxes;
class ChartOutput;
class ChartTables;
class DrawList;
class RoutingQueue;
class ExpandButtons;
class RoutingQueue;
class YcBand;
class YcBox;
class YcChartLink;
class YcChartSystem;
class YcDataContainer;
class YcFormat;
class YcGraphObject;
class YcLayoutRankBandElement;
class YcLinkLayouter;
class YcLinkType;
class YcPageLayout;
class YcParentChart;
class YcProject;
class YcRaster;
class YcStoredDC;
class YcStructNode;
class YcTimeNotchHandler;
class YcView;
struct ChartHilites;
struct Hit;

// One picture of a project: a raster of bands with all that lies in them, the objects that callers
// have made for it, and the views that show it. The kinds of chart derive from it and decide where
// nodes and links go.
//
// Larger topics are members with headers of their own: hilites(), borderBoxes(), drawList(),
// blinking() and output(). All lengths are world units.
class YcChart : public KlObject, public KlTableManager, public KlRObj {
  KL_CLASS(24, 24)

 public:
  explicit YcChart(KlSystem* system);
  ~YcChart() noexcept override;
  YcChart(const YcChart&) = delete;
  YcChart& operator=(const YcChart&) = delete;
  // Before a chart is released: empties the raster, whose objects hold each other.
  virtual void shutDown();

  const KlRObj* getRefObj() const final { return this; }
  virtual ChartKind getKind() const { return ChartKind::other; }
  bool isBarChart() const { return getKind() == ChartKind::bar; }
  bool isNetChart() const { return getKind() == ChartKind::net; }
  bool isTreeChart() const { return getKind() == ChartKind::tree; }
  YcChartSystem& getChartSystem() const { return *chartSystem_; }
  YcProject* getProject() const;  // its owner; null until it is in one's table
  YcParentChart* getParentChart() const { return parent_; }
  YcRaster& getRaster() const { return *raster_; }
  virtual int32_t getWidth() const;
  virtual int32_t getHeight() const;
  SizeWd getExtent() const { return {getWidth(), getHeight()}; }

  ChartSettings settings;
  ChartHilites& hilites() const { return *hilites_; }
  ChartTables& tables() const { return *tables_; }
  BorderBoxes& borderBoxes() const { return *borderBoxes_; }
  DrawList& drawList() const { return *drawList_; }
  Blinking& blinking() const { return *blinking_; }

  // The objects that callers have made, in one table for each group of classes. Error
  // Result::wrongClass for a class of no group.
  TypedTable getTable(ClassId classId) override;  // makes a library table on first use
  ClassId getClassOfType(int typeCode) override;
  ClassId getHolderType() const override { return classId; }
  ClassId getOwnerClassId() const override { return classId; }
  ClassId getApiType() const override { return classId; }
  // Chooses how the objects of a group are named; an error once it has a table.
  virtual void createObjectTable(ClassId classId, int tableType);
  virtual KlObjectTable* findTable(ClassId classId) const;  // null while there is none
  // The objects of T's group that are a T, as they are now.
  template <class T>
  std::vector<Ref<T>> objectsOf(ClassId group = T::classId) const;

  // Bands and nodes. A new band is a content band; without a reference it goes to an end.
  virtual YcBand* createBand(Axis axis, Placement placement, YcBand* reference);
  virtual BandType getContentBandType() const;
  virtual void bandInserted(YcBand& /*band*/) {}
  virtual void noteBandRemoved(YcBand& /*band*/) {}
  // Bands have moved or were all laid out anew, or a box has come into them or left.
  virtual void noteTableChanged() {}
  virtual void noteBandsReordered() {}
  // Into these bands, or into the nearest ones that can hold nodes.
  virtual void placeNode(YcStructNode& node, YcBand& row, YcBand& column);
  // Tells which of its two bands went with it.
  virtual PerAxis<bool> removeNode(YcStructNode& node);
  virtual void chartNodePlaced(YcStructNode& /*node*/) {}
  virtual YcGraphObject* getOverlapBar(YcBand& /*row*/) const { return nullptr; }
  // The least height of a row whose sub-rows are printed on several pages.
  virtual int32_t getRowBandHeight(YcBand& /*row*/) const { return 0; }
  // The last one of the columns from this one on that must stay on one page.
  virtual YcBand& getPageGroupEnd(YcBand& column) const { return column; }
  // While it is, adjust bands and border boxes don't follow the other bands.
  virtual bool isLayoutLocked() const { return false; }
  virtual Axis getOrientation() const { return Axis::row; }  // the bands that get link bands
  KlSet& getChartNodes() const { return *chartNodes_; }

  // Settings that reach into bands or other charts.
  bool isAutoExtend() const { return autoExtend_; }  // positions make the bands they need
  virtual void setAutoExtend(bool on) { autoExtend_ = on; }
  bool getSubRowMarginMode() const { return subRowMarginMode_; }  // new rows are symmetric
  virtual void setSubRowMarginMode(bool on) { subRowMarginMode_ = on; }
  uint8_t getOverlap() const { return overlap_; }
  virtual void setOverlap(uint8_t percent);  // of all columns of nodes and links
  uint8_t getRowBandFlag() const { return rowAlignment_; }
  void setRowBandFlag(uint8_t alignment);  // of all rows of nodes and links
  int32_t getDefaultBandSize(Axis axis) const;
  int32_t getMarkColorIndex() const;
  int32_t getMarkingWidth() const { return settings.markingWidth; }

  // Border boxes: each lies in a band of its own, a new one next to the diagram. Without a box
  // the band stays empty, or all boxes of the side go.
  virtual YcBand* addBorderBox(YcBox* box, BorderSide side);
  virtual void removeBorderBoxes(YcBox* box, BorderSide side);
  BorderSide getBorderBoxPosition(const YcBox& box) const;
  // Fits the boxes to the bands that they span: those along the rows (left and right), along the
  // columns, or without an axis all.
  void relayoutBorderBoxes(std::optional<Axis> axis = {});
  // The diagram is at least as long as the longest box beside it.
  void updateAdjustBandMinimum();

  // What boxes and links show of a net's ranks and of a tree's branches; other charts have neither.
  virtual std::span<const Ref<YcLayoutRankBandElement>> getLayoutRanks() const { return {}; }
  virtual int32_t getRankBorderMode() const { return 0; }
  virtual void setRankBorderMode(int32_t /*mode*/) {}
  virtual const ExpandButtons* getExpandButtons() const { return nullptr; }

  // Links. With `resolve` a length that is left to the default is never negative.
  virtual YcLinkLayouter* getLinkLayouter(bool /*useDefault*/ = true) {
    return linkLayouter_.get();
  }
  void setLinkLayouter(YcLinkLayouter* layouter);
  // Tree charts have link types that callers name by a number from 1 on.
  virtual YcLinkType* getPredefinedLinkType(int /*number*/) const { return nullptr; }
  LinkCorners getLinkCornerStyle(bool resolve = true) const;
  virtual int32_t getLinkCornerRadius(bool resolve = true) const;
  virtual int32_t getLinkTrackWidth(bool resolve = true) const;
  virtual int32_t getPortSymbolSize() const;
  virtual void notePathRemoved(const YcChartLink& /*link*/) {}  // its sections are about to go
  RoutingQueue& routingQueue() const { return *routingQueue_; }

  // Suspended updates; see also suspension.h. Resuming does the deferred work.
  bool isSuspended(Updates updates) const { return has(suspended_, updates); }
  bool isLayoutSuspended() const { return isSuspended(Updates::layout); }
  bool isDrawingSuspended() const { return isSuspended(Updates::drawing); }
  Updates getSuspendedUpdates() const { return suspended_; }
  void setUpdatesSuspended(Updates updates, bool suspended);
  virtual void setLayoutState(bool on) { setUpdatesSuspended(Updates::layout, !on); }

  // What objects have measured holds while a stamp stays. It is never 0. Whoever moves all objects
  // at once advances it, and each measures again when it is asked. Boxes keep to the first one,
  // since each object hears of its own changes. Every repaint advances the second one too: it is
  // for what is read from data that may change without a word.
  uint32_t getLayoutStamp() const { return layoutStamp_; }
  uint32_t getChangeStamp() const { return changeStamp_; }
  void advanceChangeStamp();
  void advanceForRepaint();

  // Asks the views to repaint; nothing while drawing is suspended. A rectangle of zeros is
  // everything. `marked` leaves room for a marking.
  void invalidateAll() { invalidateRectWd({}, 0, true); }
  void invalidateRectWd(const RectWd& rect, int lineWidth = 0, bool marked = false);
  void invalidateBand(YcBand& band);
  // Also tells the chart that the object may have moved, and links with it.
  void invalidateGraphObject(YcGraphObject* object, bool bordersOnly = false);
  void invalidateMarkOf(YcGraphObject& object);   // for the views that show markings
  void invalidateLinkTracksAtBand(YcBand& band);  // the links that cross it
  int64_t hiddenWindow = 0;  // of an editor: it is hidden before anything is invalidated
  std::span<YcView* const> getViews() const { return views_; }

  // Objects with a drawing priority other than 0 are drawn by the chart, which holds them.
  void setObjectPriority(YcGraphObject& object, int16_t priority);
  void addPrioritizedObject(YcGraphObject& object);  // once, however often it is added
  void removePrioritizedObject(YcGraphObject& object);
  // The topmost object in the box, and what it stands for. With a kind, only such an object counts.
  Hit identify(const RectWd& box, ClassId kind = 0);
  KlObject* identifyObject(const RectWd& box, ClassId kind = 0);
  // Collapses or expands the node whose button lies in the box.
  struct Click {
    ClickEffect effect = ClickEffect::none;
    KlObject* object = nullptr;
  };
  virtual Click processClick(const RectWd& /*box*/) { return {}; }

  // Objects with a blinking highlight or blinking layers.
  void addBlinkingObject(YcGraphObject& object);
  void removeBlinkingObject(YcGraphObject& object);

  // Printing and export. The output is active from its beginning to the next repaint of a screen.
  ChartOutput& output() const;
  bool isOutputActive() const { return outputActive_; }
  YcPageLayout& getPageLayout() const { return *pageLayout_; }
  void setPageLayout(YcPageLayout* layout);  // null: the default one. Ends an active output.

  // Whether marked links show the highlight that the chart has for them.
  void showLinkMarkings(bool shown);

  // Parts that others use. Those that can be missing are made on first use.
  YcTimeNotchHandler& getTimeNotchHandler();
  // After a change of what may be one: whatever is drawn sees to it. And after a change of what
  // many share, such as a layer or the time scale.
  void followSnapTarget(YcGraphObject& object);
  void followSnapTargets();
  void forgetSnapTarget(KlObject& object);
  YcFormat& getAreaFormat(Axis axis) const { return *areaFormats_[axis]; }
  int32_t getAreaSize() const;  // of the symbol in both of them
  void setAreaSize(int32_t size);
  KlInclGraphic* getBackgroundGraphic() const { return backgroundGraphic_.get(); }
  void setBackgroundGraphic(KlInclGraphic* graphic);
  // The names of months and days: its own, else the project's, else the client's; may be null.
  YcDataContainer* getDateTexts(bool orDefault = true) const;
  void setDateTexts(YcDataContainer* texts);
  // The record of "{PAGEVARn}". Text fields write one of its ten entries once for each stamp.
  YcStoredDC& getPageVariables() const { return *pageVariables_; }
  void setTargetText(int index, const KlString& text, int32_t stamp);
  int64_t editValue = 0;  // of the object that was last given one

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  // In tree charts columns may overlap.
  YcChart(KlSystem* system, bool columnsOverlap);
  virtual std::unique_ptr<ChartOutput> makeOutput();

  // The share of the kinds of chart in resuming updates, in the order of the calls.
  virtual void refitFrames() {}
  virtual void rebuildStructure() {}
  virtual void beforeColumnLayout() {}
  virtual void afterColumnLayout() {}
  virtual void afterRowLayout(Updates resumed);
  virtual void relayoutAnnotations() {}

 private:
  void invalidateWhere(bool (*isConcerned)(const YcView&), const RectWd& rect, int lineWidth,
                       bool marked);
  void invalidateLinksAt(const YcGraphObject& bar);

  friend class ChartOutput;
  friend class OverrideSuspension;
  friend class YcParentChart;
  friend class YcView;

  void suspend(Updates updates);
  void resume(Updates updates);
  void doDeferredWork(Updates resumed);
  void recalcLayout(Updates resumed);
  void resumeLinkRouting();
  void firstFields(Fields& fields);
  void laterFields(Fields& fields);

  Ref<YcChartSystem> chartSystem_;
  YcParentChart* parent_ = nullptr;
  std::vector<YcView*> views_;  // they enter and leave by themselves
  Updates suspended_ = Updates::none;
  uint32_t changeStamp_ = 1;
  uint32_t layoutStamp_ = 1;
  bool outputActive_ = false;
  bool autoExtend_ = false;
  bool subRowMarginMode_ = true;
  uint8_t overlap_ = 0;
  uint8_t rowAlignment_ = 2;

  std::unique_ptr<ChartTables> tables_;
  std::unique_ptr<ChartHilites> hilites_;
  std::unique_ptr<BorderBoxes> borderBoxes_;
  std::unique_ptr<DrawList> drawList_;
  std::unique_ptr<Blinking> blinking_;
  std::unique_ptr<RoutingQueue> routingQueue_;
  mutable std::unique_ptr<ChartOutput> output_;
  Ref<YcRaster> raster_;
  Ref<KlSet> chartNodes_;
  Ref<YcLinkLayouter> linkLayouter_;
  Ref<YcPageLayout> pageLayout_;
  PerAxis<Ref<YcFormat>> areaFormats_;
  Ref<KlInclGraphic> backgroundGraphic_;
  Ref<YcDataContainer> dateTexts_;
  Ref<YcTimeNotchHandler> timeNotchHandler_;
  Ref<YcStoredDC> pageVariables_;
  std::array<int32_t, 10> pageVariableStamps_{};
};

template <class T>
std::vector<Ref<T>> YcChart::objectsOf(ClassId group) const {
  std::vector<Ref<T>> found;
  if (const KlObjectTable* const table = findTable(group)) {
    for (const Ref<KlObject>& object : table->objects()) {
      if (T* const typed = dynamic_cast<T*>(object.get())) found.emplace_back(typed);
    }
  }
  return found;
}

}  // namespace engine
