/*
 * Keeps the format, data, highlights and marks of a rectangle, and answers questions about them
 * from its own values or from the format. Rarely used state lies in a separate block that setters
 * make through extras(), while getters test the pointer and fall back to a default. The blinking
 * highlight is remembered in that block and also lies in the common highlight slot while it shows,
 * so the two must change in step. Loading and saving share one routine, whose order of calls is
 * the layout of the file.
 */
#include "engine/raster/areas/area_object.h"

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/area_extras.h"
#include "engine/raster/areas/box.h"
#include "foundation/core/fields.h"

namespace engine {

YcAreaObject::YcAreaObject(KlSystem* system) : YcGraphObject(system) {}
// Defined here because unique_ptr can delete Extras only where that type is complete.
YcAreaObject::~YcAreaObject() noexcept = default;

YcAreaObject::Extras& YcAreaObject::extras() {
  if (!extras_) extras_ = std::make_unique<Extras>();
  return *extras_;
}

// Null can also mean that the rectangle was hit but no owner is set.
KlObject* YcAreaObject::identify(const RectWd& rect) {
  return !isHidden() && touches(rect, getBoundingBox()) ? owner_ : nullptr;
}

bool YcAreaObject::isCollapsed() const {
  const auto* const box = dynamic_cast<const YcBox*>(owner_);
  return box && box->collapsed;
}

// Format and data

void YcAreaObject::setFormat(YcFormat* format, bool keepFieldData) {
  // Setting the same format again keeps the colours and marks, whatever keepFieldData says.
  if (format_ == format) return;
  if (extras_ && !keepFieldData) {
    // These name fields of the old format. The blinking highlight, the background graphic and the
    // edit value do not, and stay.
    extras_->fieldColors.clear();
    extras_->fieldMarks.clear();
    extras_->activeField = {};
  }
  format_ = format;
}

RectWd YcAreaObject::getInnerRect() const {
  const YcFormat* const format = getFormat();
  return format ? narrowed(getBoundingBox(), format->getMargins()) : getBoundingBox();
}

YcDataContainer* YcAreaObject::getDCAtIndex(int index) const { return data_.at(index); }
void YcAreaObject::setDCAtIndex(YcDataContainer* container, int index) {
  data_.set(index, container);
}

// Looks at the object's own format, not at a default from getFormat(). notifyFormat relies on this
// test before it uses format_.
bool YcAreaObject::isCountedInBand() const { return format_ && format_->hasChartTextEntries(); }

void YcAreaObject::notifyFormat(int32_t value) {
  if (isCountedInBand()) format_->forwardRecord(&getDC(), this, value);
}

// Highlights

YcHilite* YcAreaObject::getHilite() const { return &hilite_.orDefault(getSystem()); }
void YcAreaObject::setHilite(YcHilite* hilite) { hilite_ = hilite; }

void YcAreaObject::addHilite(YcHilite* hilite) {
  if (hilite && !hilite_.add(*hilite)) {
    fail(Result::highlightAssigned, this, "YcAreaObject::addHilite:Highlight already assigned");
  }
}

void YcAreaObject::removeHilite(YcHilite* hilite) {
  if (hilite && !hilite_.remove(*hilite)) {
    fail(Result::highlightNotAssigned, this, "YcAreaObject::removeHilite:Highlight not assigned");
  }
}

YcHilite* YcAreaObject::getBlinkHilite() const {
  return extras_ ? extras_->blinkHilite.get() : nullptr;
}

void YcAreaObject::setBlinkHilite(YcHilite* hilite) {
  if (hilite == getBlinkHilite()) return;
  // Must come before the assignment: blinkOff finds the old highlight through the slot, and once
  // that is overwritten it would stay among those shown.
  blinkOff();
  extras().blinkHilite = hilite;
}

void YcAreaObject::blinkOn() {
  // Unlike addHilite, this ignores the result, so switching on twice is no error; the same holds
  // for blinkOff.
  if (YcHilite* const blinking = getBlinkHilite()) hilite_.add(*blinking);
}

void YcAreaObject::blinkOff() {
  if (const YcHilite* const blinking = getBlinkHilite()) hilite_.remove(*blinking);
}

KlInclGraphic* YcAreaObject::getBackgroundGraphic() const {
  return extras_ ? extras_->backgroundGraphic.get() : nullptr;
}

void YcAreaObject::setBackgroundGraphic(KlInclGraphic* graphic) {
  // The comparison also keeps a null graphic from creating the extras, which matters when fields()
  // passes on what it has read.
  if (graphic != getBackgroundGraphic()) extras().backgroundGraphic = graphic;
}

int64_t YcAreaObject::getEditValue() const { return extras_ ? extras_->editValue : 0; }
void YcAreaObject::setEditValue(int64_t value) { extras().editValue = value; }

// Marking

MarkType YcAreaObject::getMarkType() const {
  // Only byFormat asks the format; a mark set on the object itself wins, `none` included.
  if (getOwnMarkType() != MarkType::byFormat) return getOwnMarkType();
  const YcFormat* const format = getFormat();
  return format ? format->markType : MarkType::none;
}

YcHilite* YcAreaObject::getMarkingHilite(YcChart& chart) const {
  const YcFormat* const format = getFormat();
  const HiliteSlot& ofTables = chart.hilites().tableMarking;
  // Tables take the chart's own highlight for them if it has one; everything else is left to the
  // base class.
  if (ofTables && format && format->getKind() == FormatKind::table) return ofTables.get();
  return YcGraphObject::getMarkingHilite(chart);
}

void YcAreaObject::fields(Fields& fields) {
  YcGraphObject::fields(fields);
  KlObject* owner = owner_;  // it claims a loaded object itself: a damaged file can name any
  fields.link(owner);
  data_.fields(fields);
  fields.ref(format_);
  hilite_.fields(fields);
  fieldColorFields(fields);
  activeFieldFields(fields);
  Ref<KlInclGraphic> graphic = getBackgroundGraphic();
  fields.since(5, 9, 2000).ref(graphic);
  // When saving, this hands back the same pointer and so changes nothing.
  setBackgroundGraphic(graphic.get());
}

}  // namespace engine
