#pragma once

#include <cstdint>
#include <span>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "wrapper/view.h"

namespace app {

class RyBarGroup;
class RyCurve;
class RyDateLine;
class RyGrid;
class RyHistogram;
class RyLayerBase;
class RyLink;
class RyLogicNode;
class RyObjectContainer;
enum class AdditionalViewType;
enum class RySashType;
enum class BoxModification : uint32_t;

enum class RyClickType { left = 0, right = 1, twice = 2 };
enum class RyLocationEnum { table = 0, diagram = 1 };
enum class GroupModification { anything = 1, collapse = 2, expand = 4, moved = 32 };

struct Click {
  RyClickType type;
  Point at;  // a pixel of the picture
};

// In pixels of the view's picture. The visible ones are cut to their pane.
struct FieldRects {
  PixelArea field;
  PixelArea visibleField;
  PixelArea object;  // the table row, layer or box
  PixelArea visibleObject;
};

// A field of a table row, of a bar's label or of a box, and where the picture has it.
struct FieldInView {
  RyLogicNode* node = nullptr;  // for the row of a group, that group's node
  RyLocationEnum location = RyLocationEnum::table;
  RyObjectContainer* box = nullptr;
  int fieldIndex = -1;  // in the format
  Point at = {};        // of the pointer
  FieldRects rects = {};
};

constexpr bool accepts(EventStatus status) { return status != EventStatus::refused; }

// The hooks through which the application hears what the user does; here they do nothing. Those
// that answer a status ask before it happens. The hooks for records are those of ChartView, and
// what is said there holds here too: any object may be gone afterwards.
class UserEvents {
 public:
  using Status = EventStatus;
  static constexpr Status kNoObjection = Status::byDefault;

  // Clicks. A refusal keeps them from marking, sorting or editing.
  virtual Status eventNodeClick(Click, RyLogicNode&, RyLocationEnum) { return kNoObjection; }
  virtual Status eventGroupClick(Click, RyBarGroup&) { return kNoObjection; }
  virtual Status eventLinkClickCltn(Click, std::span<RyLink* const>) { return kNoObjection; }
  virtual Status eventObjectContainerClick(Click, RyObjectContainer&) { return kNoObjection; }
  virtual Status eventTableCaptionClick(Click, RyTablePosition, int /*column*/) {
    return kNoObjection;
  }
  virtual Status eventTimeScaleClick(Click) { return kNoObjection; }
  virtual Status eventNumericScaleClick(Click, RyHistogram&) { return kNoObjection; }
  virtual Status eventCurveClick(Click, RyHistogram&, RyCurve&) { return kNoObjection; }
  virtual Status eventDateLineClick(Click, RyDateLine&) { return kNoObjection; }
  virtual Status eventCalendarGridClick(Click, RyGrid&) { return kNoObjection; }
  virtual void eventSashButtonClick(RySashType, int /*button*/) {}

  // Fields.
  virtual Status eventSelectField(const FieldInView&) { return kNoObjection; }
  virtual Status eventShowInPlaceEditor(const FieldInView&) { return kNoObjection; }

  // Nodes, groups and boxes. What has happened to them is told through the view's pending events.
  virtual void eventNodeResizeStart(RyLogicNode&, RyLayerBase&, bool /*atStart*/) {}
  virtual Status eventGroupModify(RyBarGroup&, GroupModification) { return kNoObjection; }
  virtual Status eventObjectContainerModify(RyObjectContainer&, BoxModification) {
    return kNoObjection;
  }
  virtual Status eventObjectContainerCreate(RyObjectContainer&, PixelArea /*in world units*/) {
    return kNoObjection;
  }

  // Date lines; the line has its new date already.
  virtual Status eventDateLineModify(RyDateLine&) { return kNoObjection; }
  virtual void eventDateLineModifyComplete(RyDateLine&) {}

  // Columns count from 0, and their widths in world units.
  virtual Status eventResizeColumnWidth(RyTablePosition, int /*column*/, int /*width*/) {
    return kNoObjection;
  }
  virtual void eventResizeColumnWidthComplete(RyTablePosition, int /*column*/, int /*width*/) {}
  virtual Status eventOptimizeTableColumnWidth(RyTablePosition, int /*column*/) {
    return kNoObjection;
  }

  // Sashes. The ratio is the one that will be stored.
  virtual Status eventResizeTableWidth(RyTablePosition, double /*ratio*/) { return kNoObjection; }
  virtual void eventResizeTableWidthComplete(RyTablePosition, double /*ratio*/) {}
  virtual Status eventResizeHistogramsHeight(double /*ratio*/) { return kNoObjection; }
  virtual void eventResizeHistogramsHeightChanged(double /*ratio*/) {}

  // The user has closed the window of an additional view, or zoomed by the frame in one.
  virtual void eventAdditionalViewClosed(AdditionalViewType) {}
  virtual void eventZoomFactorChanged() {}

  // Scales.
  virtual Status eventTimeScaleSectionStartModify(int /*section*/, uint32_t /*start*/) {
    return kNoObjection;
  }
  virtual void eventTimeScaleSectionStartModifyComplete(int /*section*/, uint32_t /*start*/) {}
  virtual Status eventTimeScaleSectionRescale(int /*section*/, double /*unitWidth*/) {
    return kNoObjection;
  }
  virtual void eventTimeScaleSectionRescaleComplete(int /*section*/, double /*unitWidth*/) {}
  virtual Status eventNumericScaleRescale(RyHistogram&, int /*unitWidth*/) { return kNoObjection; }
  virtual void eventNumericScaleRescaleComplete(RyHistogram&, int /*unitWidth*/) {}

 protected:
  ~UserEvents() = default;
};

}  // namespace app
