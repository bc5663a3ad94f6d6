/*
 * Keeps a box's format, data, size and highlights in a band object that the box owns and that
 * paints it. A new format goes through showFormat, which invalidates the old area, has the band or
 * frame that depends on the size remeasured, and invalidates the new area. Where the box lies
 * comes from its band object, or from its frame if it is a caption in no band. A loaded box is
 * usable only after reorganize has linked the band object back to it.
 */
#include "engine/raster/areas/box.h"

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/copy_map.h"
#include "engine/core/handles.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/legend_field.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/areas/nine_points.h"
#include "engine/raster/areas/rank_border_box.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// The mode also comes from saved charts as a bare number. A value other than the three named ones
// becomes free, so later tests of the mode meet no unknown value.
BoxMode knownMode(BoxMode mode) {
  const bool known =
      mode == BoxMode::inRow || mode == BoxMode::inColumn || mode == BoxMode::rankBorder;
  return known ? mode : BoxMode::free;
}

// What stands for a format or highlight in another chart, or in its own; null when nothing does.
template <class T>
T* counterpartIn(const YcChart* chart, T& object, const CopyMap* copies) {
  const YcChart* const owner = ownerOf<YcChart>(object);
  // An object that no chart owns serves any chart as it is; one from another chart needs the map,
  // and without a map the result is null.
  if (!owner || owner == chart) return &object;
  return copies ? copies->copyOf(&object) : nullptr;
}

}  // namespace

YcBox::YcBox(KlSystem* system, BoxMode mode)
    : KlFreeObject(system),
      KlRObj(system),
      bandObject_(make<YcBandObj>(system)),
      mode_(knownMode(mode)) {
  // The band object is counted by reference and bands hold it too, so it can outlive the box. The
  // destructor therefore clears this link.
  bandObject_->setOwner(this);
  if (system) bandObject_->setFormat(&YcChartSystem::of(system).getDefaultBoxFormat());
}

YcBox::~YcBox() noexcept { bandObject_->setOwner(nullptr); }

Ref<YcBox> YcBox::create(KlSystem* system, BoxMode mode) {
  // The constructor cannot choose a class, so a box for the border of a rank has to be made here.
  if (mode == BoxMode::rankBorder) return make<YcLayoutRankBorderBox>(system);
  return make<YcBox>(system, mode);
}

YcChart* YcBox::getChart() const { return ownerOf<YcChart>(*this); }

void YcBox::setClusterFrame(YcFrame* frame) {
  // The old frame is told first and frame_ is set last, so the new frame stands whatever the old
  // one does meanwhile. Passing null tells no frame, which lets a frame release the box from its
  // own code.
  if (frame && frame_ && frame_ != frame) frame_->setBox(nullptr);
  frame_ = frame;
}

RectWd YcBox::getBoundingBox() const {
  return frame_ && !isPlaced() ? frame_->getBoxBoundingBox() : bandObject_->getBoundingBox();
}

void YcBox::invalidate(bool bordersOnly) const {
  YcChart* const chart = getChart();
  if (!chart) return;
  // A caption in no band takes its room from the frame, so the frame has to be repainted with it.
  if (frame_ && !isPlaced()) chart->invalidateGraphObject(frame_);
  chart->invalidateGraphObject(bandObject_.get(), bordersOnly);
}

void YcBox::withdraw() {
  // Leaving the raster, the frame and the chart's lists can drop the last other reference; this
  // one keeps the box alive to the end of the method.
  const Ref<YcBox> self = this;
  removeFromRaster();
  if (frame_) frame_->setBox(nullptr);
  if (YcChart* const chart = getChart()) {
    chart->setObjectPriority(*bandObject_, 0);
    chart->removeBlinkingObject(*bandObject_);
  }
}

// Format and data

void YcBox::setBoxFormat(YcFormat* format) {
  showFormat(format, false);
  followFormat();
}

void YcBox::showFormat(YcFormat* format, bool keepFieldData) {
  // Without this test, setting the same format again would cost a remeasuring and two repaints.
  if (format == getFormat()) return;
  invalidate();
  bandObject_->setFormat(format, keepFieldData);
  if (YcBand* const band = bandObject_->getBand()) {
    band->getRaster().remeasureBand(band);
    // Reached by a box that is in a band but in no cell, such as one on a border.
    if (!liesInCells()) band->getChart()->updateAdjustBandMinimum();
  } else if (frame_) {
    frame_->remeasureBands();
  }
  invalidate();
}

void YcBox::setDataContainer(YcDataContainer* container, int index) {
  bandObject_->setDCAtIndex(container, index);
  // The format is the same, but the size it needs can depend on the data, so the bands have to
  // follow again.
  followFormat();
  invalidate();
}

int32_t YcBox::getWidth() const {
  const int32_t width = getFormat() ? neededSizeOf(*getFormat()).width : 0;
  // A negative limit means none, while 0 is a real limit. If the format needs 500, a limit of 300
  // gives 300, −1 gives 500 and 0 gives 0.
  return bandObject_->widthLimit >= 0 ? std::min(width, bandObject_->widthLimit) : width;
}

int32_t YcBox::getHeight() const { return getFormat() ? neededSizeOf(*getFormat()).height : 0; }

// Fields

int YcBox::getFieldRect(RectWd& rect, std::u16string_view name) {
  const RectWd box = getBoundingBox();
  // Zeros mean "nowhere" only for a box in no band; a placed one may have them and goes on.
  // Without a format the result is ok and `rect` stays as it was.
  if (!isPlaced() && box == RectWd{}) return Result::boxNotPlaced;
  if (!getFormat()) return Result::ok;
  const FormatKind kind = getFormat()->getKind();
  if (kind != FormatKind::box && kind != FormatKind::table) return Result::unknownField;
  bandObject_->fitFormatToBox(false);
  return bandObject_->getFieldRect(box, name, rect);
}

KlObject* YcBox::identifyField(KlPainter& painter, const RectWd& rect, KlString& name) {
  bandObject_->fitFormatToBox(false);
  bandObject_->keepInSight(painter.getCanvas());
  return bandObject_->identifyField(getBoundingBox(), painter, rect, name);
}

KlObject* YcBox::identifyLegendField(std::u16string_view legendField, KlPainter& painter,
                                     const RectWd& rect, KlString& name) {
  const RectWd box = getBoundingBox();
  const auto* const field =
      getFormat() ? dynamic_cast<YcLegendNodeField*>(getFormat()->getField(legendField)) : nullptr;
  name.clear();  // it may be the text that named the legend field
  if (!overlaps(box, rect)) return nullptr;
  // The test for overlap comes first, so a wrong field is reported only when the rectangle touches
  // the box.
  if (!field) fail(Result::wrongFieldKind, this, "");

  bandObject_->fitFormatToBox(false);
  const PointWd sample = field->getSamplePosition();
  // Moves the rectangle into the coordinates of the sample. With the box at x 1000 and the sample
  // at 200 within it, an x of 1250 becomes 50.
  const RectWd inSample = moved(rect, {-box.x1 - sample.x, -box.y1 - sample.y});
  if (YcChartNode* const node = field->getLegendNode()) {
    return node->identifyField(painter, inSample, name);
  }
  const YcFormat* const format =
      field->getLegendLink() ? field->getLegendLink()->getFormat() : nullptr;
  // A link gives only the name of the field; the object returned stays null, unlike for a node.
  if (const YcFmtField* const found = format ? format->identifyField(inSample) : nullptr) {
    name = found->getName();
  }
  return nullptr;
}

// Copying

void YcBox::copyTo(YcBox& target, const CopyMap* copies) const {
  if (&target == this) return;
  const YcBandObj& source = *bandObject_;
  YcBandObj& copy = *target.bandObject_;
  const YcChart* const own = getChart();
  YcChart* const chart = target.getChart();

  // The mode decides which axis holds the box and which it spans. Changing it on a placed target
  // would swap the two while the bands still hold the box the old way.
  if (own && !target.isPlaced()) target.mode_ = mode_;
  target.setPriority(source.getDrawingPriority());
  // The map is asked for the shared format, not for an instance that this box may be showing.
  YcFormat* const format =
      getFormat() ? counterpartIn(chart, *getFormat()->getSharedFormat(), copies) : nullptr;
  const bool sameProject = own && chart && own->getProject() == chart->getProject();
  // A data record is carried over only within one project; otherwise the copy starts with an empty
  // one.
  copy.setDC(sameProject ? source.getDC() : DataRecord());
  target.setBoxFormat(format ? format : &YcChartSystem::of(getSystem()).getDefaultBoxFormat());

  copyHilitesTo(target, copies);
  copy.setMarkType(source.getMarkType());
  copy.setBandMarking(source.getBandMarking());
  copy.setVisibility(source.getVisibility());
  // Active field and field colours belong to the fields of the source's format, so they are left
  // out when the default format had to step in.
  if (format) {
    copy.copyActiveFieldFrom(source);
    copy.copyFieldColorsFrom(source);
  }
  target.invalidate();
}

// A highlight in no table is one that the box has made for itself.
void YcBox::copyHilitesTo(YcBox& target, const CopyMap* copies) const {
  target.bandObject_->setHilite(nullptr);
  const YcHilite* const all = bandObject_->getOwnHilite();
  if (!all) return;
  for (YcHilite* const hilite : all->getComponents()) {
    // The default highlight and the blinking one are states of this box and do not go to the copy.
    if (hilite->isDefault() || hilite == bandObject_->getBlinkHilite()) continue;
    Ref<YcHilite> copy = counterpartIn(target.getChart(), *hilite, copies);
    // Its values are copied into a new highlight, so that a later change to one box's highlight
    // does not show in the other.
    if (!hilite->getTableManager()) {
      copy = make<YcHilite>(getSystem());
      copy->values = hilite->values;
    }
    target.bandObject_->addHilite(copy.get());
  }
}

void YcBox::setPriority(int16_t priority) {
  if (YcChart* const chart = getChart()) {
    chart->setObjectPriority(*bandObject_, priority);
  } else {
    bandObject_->setDrawingPriority(priority);
  }
}

// As a free object

void YcBox::drawYourself(KlObject* view, KlObject*, KlPainter& painter, PointWd corner,
                         SizeWd size) {
  if (auto* const shownIn = dynamic_cast<YcView*>(view)) {
    // In a view the band object paints into the given size; with a bare painter only the format is
    // drawn, at its own size.
    bandObject_->drawIn(*shownIn, boxAt(corner, NinePoint::topLeft, size));
  } else {
    bandObject_->drawFormat(painter, corner);
  }
}

SizeWd YcBox::adjustExtent(KlObject*, KlObject*, int mode, SizeWd size) {
  const YcFormat* const format = getFormat();
  if (!format) return size;
  return takeExtent(ExtentRule{mode}, size, {format->getTotalWidth(), format->getTotalHeight()});
}

KlObject* YcBox::getContentObject() { return getFormat(); }

void YcBox::fields(Fields& fields) {
  fields.required(bandObject_);
  fields.since(13, 4, 1993).i32(mode_);
  mode_ = knownMode(mode_);
  KlRObj::fields(fields);
  int32_t unused = 0;
  // Two numbers without use keep their place in the saved form: loading drops them and saving
  // writes zeros. Leaving them out would shift what follows.
  fields.since(21, 10, 1996).i32(unused).i32(unused);
  fields.since(9, 2, 1999).i32(collapsed);
  if (fields.loading()) fields.archive().addToReorganize(this, 2);
}

void YcBox::reorganize() {
  // Loading may have replaced the band object that the constructor linked, so the link is set
  // again before the format is joined.
  bandObject_->setOwner(this);
  joinFormat();
}

}  // namespace engine
