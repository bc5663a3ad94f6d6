/*
 * Shows a graphic in a field, chosen for each record and object from marks, a fixed graphic, the
 * record's data or a file. chooseGraphic makes the choice, sizeIn fits the result into the room
 * left by margins and indentation, and layoutGraphic aligns it; drawing and identifying share
 * these steps and so agree on the place. For a width driven by the contents, updateAutoWidth has
 * to run for an object before calcMinimalExt, which reads the width it leaves behind. The gauge
 * field at the end only measures itself.
 */
#include "engine/formats/fields/symbol_field.h"

#include <algorithm>
#include <cmath>

#include "canvas/painter.h"
#include "engine/formats/stored_values.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/free_objects.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

SizeWd inProportion(KlFreeObject& graphic, ExtentRule rule, SizeWd size) {
  const SizeWd found = graphic.adjustExtent(nullptr, nullptr, static_cast<int>(rule), size);
  return {boundedLength(found.width), boundedLength(found.height)};
}

// Where the axes are zoomed apart, the graphic keeps its proportions on the device and fills the
// room in one direction.
SizeWd fillingOnDevice(SizeWd size, SizeWd room, Factors factors) {
  // Rounded down to whole device units. In a room of 1000 by 1000 with factors 0.5 and 0.25, that
  // is 500 by 250; a size of 400 by 400 is divided by 1.6 to 250 by 250 and comes back as 500 by
  // 1000. A divisor below 1 enlarges.
  const double width = std::floor(room.width * factors.x);
  const double height = std::floor(room.height * factors.y);
  // Keeps the divisions below from meeting zero; a room of less than one device unit shows
  // nothing.
  if (width < 1 || height < 1 || size.width < 1 || size.height < 1) return {};
  const double shrink = std::max(size.width / width, size.height / height);
  return {truncToInt32(std::floor(size.width / shrink) / factors.x),
          truncToInt32(std::floor(size.height / shrink) / factors.y)};
}

}  // namespace

YcSymbolField::YcSymbolField() = default;

YcSymbolField::~YcSymbolField() noexcept = default;

int YcSymbolField::setGraphicsFile(std::u16string_view name) {
  graphicsFile_ = name;
  includedGraphic_ = nullptr;  // the file may have changed
  if (name.empty()) return Result::ok;
  graphicOfFile(graphicsFile_);
  // The name is not empty here, so graphicOfFile has made the object. If the file can't be read
  // the name is cleared, and the field then behaves as if none had been set.
  if (includedGraphic_->getGraphicType() != KlInclGraphic::unknown) return Result::ok;
  graphicsFile_.clear();
  return Result::unreadableGraphic;
}

YcDataContainer* YcSymbolField::getDataContainer(const DataRecord* record) const {
  return record && dataField >= 0 ? record->containerOf(DataField(dataField)) : nullptr;
}

// One object serves all file names and is pointed at another file by each call. The result
// therefore has to be used before the next record's graphic is chosen.
KlFreeObject* YcSymbolField::graphicOfFile(std::u16string_view name) {
  if (name.empty()) return nullptr;
  if (!includedGraphic_) includedGraphic_ = make<YcInclGraphic>(getSystem());
  includedGraphic_->setFileName(name);
  return includedGraphic_.get();
}

KlFreeObject* YcSymbolField::chooseGraphic(const DataRecord* record, const YcGraphObject* object) {
  // On an area, either of these two graphics takes over the choice entirely: a mark of another
  // type, or a missing graphic for the present mark, shows nothing and does not fall back on those
  // below.
  if ((markedGraphic || unmarkedGraphic) && dynamic_cast<const YcAreaObject*>(object)) {
    const MarkType mark = object->getMarkType();
    if (mark == MarkType::fieldGraphic) return markedGraphic.get();
    return mark == MarkType::none ? unmarkedGraphic.get() : nullptr;
  }
  if (graphic) return graphic.get();
  // The file set on the field counts only without a data field; with one, the record supplies an
  // object or else a file name.
  if (dataField < 0) return graphicOfFile(graphicsFile_);
  const YcDataContainer* const container = getDataContainer(record);
  if (!container) return nullptr;
  const int entry = DataField(dataField).entry;
  auto* const held = dynamic_cast<KlFreeObject*>(container->getObject(entry));
  return held ? held : graphicOfFile(container->getSubString(entry));
}

// Counted from the field's corner.
RectWd YcSymbolField::roomFor(const DataRecord* record) const {
  // A deep level can push the left edge past the right one. The width is then negative, which
  // sizeIn answers with an empty size.
  return {margins.left + hierarchy.getIndent(getLevel(record)), margins.top,
          size.width - margins.right, size.height - margins.bottom};
}

SizeWd YcSymbolField::sizeIn(KlFreeObject& shown, SizeWd room) const {
  if (room.width < 1 || room.height < 1) return {};
  // Only a width without a height makes the width lead; otherwise the height does, taken from the
  // room if none is set.
  const bool byWidth = graphicSize.width > 0 && graphicSize.height == 0;
  const int32_t height =
      graphicSize.height > 0 ? std::min(graphicSize.height, room.height) : room.height;
  SizeWd found = byWidth
                     ? inProportion(shown, ExtentRule::heightByWidth,
                                    {std::min(graphicSize.width, room.width), 0})
                     : inProportion(shown, ExtentRule::widthByHeight, {graphicSize.width, height});
  // The side that was derived may still be too long, so each is checked in turn. A square graphic
  // with a set width of 600 in a room of 400 by 200 starts as 400 by 400 and is brought down to
  // 200 by 200.
  if (found.height > room.height) {
    found = inProportion(shown, ExtentRule::widthByHeight, {found.width, room.height});
  }
  if (found.width > room.width) {
    found = inProportion(shown, ExtentRule::heightByWidth, {room.width, found.height});
  }
  return found;
}

// Counted from the field's corner; without a graphic the point where one would be.
RectWd YcSymbolField::layoutGraphic(KlFreeObject* shown, const DataRecord* record,
                                    const KlCanvas* canvas) const {
  const RectWd room = roomFor(record);
  const SizeWd most{widthOf(room), heightOf(room)};
  SizeWd taken = shown ? sizeIn(*shown, most) : SizeWd{};
  // Without a canvas there are no factors, and the size stays as found in world units.
  if (canvas && !canvas->has(KlCanvas::isotropicZoom)) {
    taken = fillingOnDevice(taken, most, canvas->getFactors());
  }
  return moved({0, 0, taken.width, taken.height}, alignIn(room, taken));
}

int32_t YcSymbolField::updateAutoWidth(const DataRecord* record, YcGraphObject* object) {
  constexpr int32_t any = boundedLength(INT32_MAX);
  KlFreeObject* const shown = chooseGraphic(record, object);
  // A graphic without a size of its own is as high as the field.
  const int32_t height = graphicSize != SizeWd{} ? any
                         : graphicsHeight > 0    ? graphicsHeight
                                                 : heightOf(roomFor(record));
  // The width is left practically open here, so the height alone limits the graphic. No graphic
  // gives 0, which also replaces the width of the object before.
  autoWidth_ = shown ? sizeIn(*shown, {any, height}).width : 0;
  return autoWidth_;
}

void YcSymbolField::calcMinimalExt() {
  size = withMargins({isContentDriven() ? autoWidth_ : graphicsWidth, graphicsHeight});
}

TextCut YcSymbolField::drawContents(const FormatPaint& paint) {
  if (size.width < 1) return TextCut::none;
  const KlCanvas& canvas = paint.painter.getCanvas();
  // Holds the graphic for as long as it is being drawn.
  const Ref<KlFreeObject> shown = chooseGraphic(paint.record, paint.object);
  const RectWd field = getRect(paint.origin);
  RectWd box = moved(layoutGraphic(shown.get(), paint.record, &canvas), {field.x1, field.y1});
  if (hierarchy.showsTree) {
    // Lengthens the row's line where the graphic is narrower than the content is high: 200 against
    // 120 adds 40. Without a graphic it runs on until drawTreeLines stops it at the field's right
    // edge.
    const int32_t reach = shown ? std::max((contentHeight() - widthOf(box)) / 2, 0) : size.width;
    drawTreeLines(*this, paint,
                  {along(getContentRect(paint.origin), Axis::x), along(box, Axis::y).middle(),
                   box.y2, reach});
  }
  // Done after the tree lines, which are to meet the unmoved box. The right edge stays, so the box
  // becomes slightly narrower.
  box.x1 += canvas.lengthDvToWdX(1);  // off the line on its left
  if (shown) drawGraphic(*shown, paint.painter, box, paint.hilite, paint.record);
  return TextCut::none;
}

// The picture of a file is no object that callers know.
KlObject* YcSymbolField::identifyObject(const KlCanvas* canvas, const DataRecord* record,
                                        const RectWd& rect, YcGraphObject* object) {
  KlFreeObject* const shown = chooseGraphic(record, object);
  if (shown && shown != includedGraphic_.get() &&
      touches(rect, layoutGraphic(shown, record, canvas))) {
    return shown;
  }
  // Starts at the left margin, as the tree lines do when drawn.
  return identifyStateSymbol(*this, canvas, record, rect, object, margins.left);
}

void YcSymbolField::copyAttributesTo(YcFmtLeaf& target) const {
  YcFmtField::copyAttributesTo(target);
  auto* const field = dynamic_cast<YcSymbolField*>(&target);
  if (!field) return;
  field->graphicsWidth = graphicsWidth;
  field->graphicsHeight = graphicsHeight;
  field->graphicSize = graphicSize;
  field->markedGraphic = markedGraphic;
  field->unmarkedGraphic = unmarkedGraphic;
  field->graphic = graphic;
  field->dataField = dataField;
  // The object made for the file is not handed over, since graphicOfFile makes one for the target
  // when needed.
  field->graphicsFile_ = graphicsFile_;
}

void YcSymbolField::fields(Fields& f) {
  YcFmtField::fields(f);
  // Holds a place in the stored layout; the value read is dropped.
  int8_t unused = 0;
  storedLengths(f, graphicsHeight);
  f.i8(unused);
  storedLengths(f, graphicsWidth);
  storedText(f, graphicsFile_);
  // Graphic and size are stored together inside a free rectangle, which is built for storing and
  // taken apart again on loading.
  storedObject<YcFreeRectOC>(
      f.since(28, 3, 1996),
      [this] {
        Ref<YcFreeRectOC> holder = make<YcFreeRectOC>(getSystem(), PointWd{}, graphicSize);
        holder->setFreeObject(graphic.get());
        return holder;
      },
      [this](const YcFreeRectOC& holder) {
        graphic = holder.getFreeObject();
        const SizeWd stored = holder.getOwnSize();
        graphicSize = {boundedLength(stored.width), boundedLength(stored.height)};
      });
  // The number of the data field is stored as two halves with other values between them, so it can
  // be put together only after both have been read.
  StoredDataField data(dataField);
  f.since(10, 5, 1996).i16(data.field.entry);
  f.since(20, 5, 1996).ref(markedGraphic).ref(unmarkedGraphic);
  f.since(10, 12, 1998).i16(data.field.container);
  if (f.loading()) dataField = data.number();
}

// As high as one line of the font as it was set, so a font lowered for drawing does not change the
// measure.
void YcGaugeField::calcMinimalExt() { size = withMargins({0, getOwnFont().getHeightWd()}); }

}  // namespace engine
