// What an area object says about single fields of its format.
#include <algorithm>

#include "canvas/painter.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/area_extras.h"
#include "foundation/collections/association.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Of a list of colours or marks; null when the field has none.
auto* entryFor(auto& entries, std::u16string_view name) {
  // The pointer leads into the vector itself, so it holds only until the list next grows or
  // shrinks. Callers use it at once.
  const auto found = std::ranges::find_if(entries, [&](auto& one) { return one.field == name; });
  return found == entries.end() ? nullptr : &*found;
}

// A name without an entry is no error here: the list just stays as it is.
void removeEntry(auto& entries, std::u16string_view name) {
  std::erase_if(entries, [&](const auto& entry) { return entry.field == name; });
}

bool suitsFields(MarkType type) {
  using enum MarkType;
  // The first test rests on the order in which MarkType declares its values: a value put between
  // byFormat and handlesInside becomes allowed for fields too.
  return (type >= byFormat && type <= handlesInside) || type == darkened || type == brightened ||
         type == frameInside || type == editing;
}

}  // namespace

// Having no format and having a format without this name end alike, in unknownField. The last line
// relies on fail not returning, since the pointer would be null there.
YcFmtField& YcAreaObject::fieldNamed(std::u16string_view name) const {
  const YcFormat* const format = getFormat();
  YcFmtField* const field = format ? format->getField(name) : nullptr;
  if (!field) fail(Result::unknownField, this, "");
  return *field;
}

// A miss comes back as a code, not through fail as in fieldNamed, and leaves `rect` untouched. The
// corner of `box` serves as the origin of the format.
int YcAreaObject::getFieldRect(const RectWd& box, std::u16string_view name, RectWd& rect) const {
  const YcFormat* const format = getFormat();
  const YcFmtField* const field = format ? format->getField(name) : nullptr;
  if (!field) return Result::unknownField;
  rect = field->getRect({box.x1, box.y1});
  return Result::ok;
}

KlObject* YcAreaObject::identifyField(const RectWd& box, KlPainter& painter, const RectWd& rect,
                                      KlString& name) {
  // Cleared before any test, because identifyFieldOf leaves the name alone when it finds no field.
  name.clear();
  const YcFormat* const format = overlaps(box, rect) ? getFormat() : nullptr;
  return format ? identifyFieldOf(*format, {box.x1, box.y1}, painter, rect, name) : nullptr;
}

KlObject* YcAreaObject::identifyFieldOf(const YcFormat& format, PointWd origin, KlPainter& painter,
                                        const RectWd& rect, KlString& name) {
  // Two shifts lead from the outer coordinates to those of the field. With the origin at (100, 50)
  // and the field at (20, 10), a corner at (125, 65) becomes (25, 15) in the format and (5, 5) in
  // the field.
  const RectWd inFormat = moved(rect, {-origin.x, -origin.y});
  YcFmtField* const field = format.identifyField(inFormat);
  if (!field) return nullptr;
  // Set before the field is asked, so a caller learns the name even when the field answers null.
  name = field->getName();
  const RectWd inField = moved(inFormat, {-field->position.x, -field->position.y});
  return field->identifyObject(&painter.getCanvas(), &getDC(), inField, this);
}

// Colours

void YcAreaObject::setFieldColor(int32_t color, std::u16string_view name) {
  // Called for its check alone: an unknown name fails before anything is stored.
  fieldNamed(name);
  // While no field has a colour, one that equals the fill of the highlight is not stored. If the
  // fill is 7, setting 7 first leaves the list empty and getFieldColor answers 0; once another
  // field has 3, the same call stores 7.
  const bool first = !extras_ || extras_->fieldColors.empty();
  if (first && color == getHilite()->getFillColor(0, &getDC())) return;
  std::vector<NamedColor>& colors = extras().fieldColors;
  if (NamedColor* const entry = entryFor(colors, name)) {
    entry->color = color;
  } else {
    colors.push_back({std::u16string(name), color});
  }
}

// The name must exist in the format even if there is nothing to remove.
void YcAreaObject::removeFieldColor(std::u16string_view name) {
  fieldNamed(name);
  if (extras_) removeEntry(extras_->fieldColors, name);
}

// Does not ask the format, so an unknown name gives 0 just as a field without a colour does.
int32_t YcAreaObject::getFieldColor(std::u16string_view name) const {
  const NamedColor* const entry = extras_ ? entryFor(extras_->fieldColors, name) : nullptr;
  return entry ? entry->color : 0;
}

// The place of the walk is kept in the object, so two callers cannot walk the same object at the
// same time.
YcAreaObject::NamedColor YcAreaObject::getFirstFieldColor() {
  if (extras_) extras_->colorsWalked = 0;
  return getNextFieldColor();
}

YcAreaObject::NamedColor YcAreaObject::getNextFieldColor() {
  // The end is known by the empty name. A colour of 0 does not mark it, as 0 can be stored like
  // any other.
  if (!extras_ || extras_->colorsWalked >= extras_->fieldColors.size()) return {};
  return extras_->fieldColors[extras_->colorsWalked++];
}

// Adds to the colours that are here already and replaces those of the same name. A name that this
// format lacks fails in setFieldColor, and the entries copied before it stay.
void YcAreaObject::copyFieldColorsFrom(const YcAreaObject& other) {
  if (&other == this || !other.extras_) return;
  for (const NamedColor& entry : other.extras_->fieldColors) {
    setFieldColor(entry.color, entry.field);
  }
}

std::vector<FieldColor> YcAreaObject::colorsOfFields() const {
  const YcFormat* const format = extras_ ? getFormat() : nullptr;
  if (!format) return {};
  std::vector<FieldColor> colors;
  // Names can outlive their fields when setFormat was told to keep them. Those that the present
  // format lacks are passed over, but stay in the list.
  for (const auto& [name, color] : extras_->fieldColors) {
    if (const YcFmtField* const field = format->getField(name)) colors.push_back({field, color});
  }
  return colors;
}

// Marks

// `none` also for a field that is to be marked in its own way, and has none.
MarkType YcAreaObject::checkedFieldMark(MarkType type, std::u16string_view name) const {
  // The type is tested before the name, so if both are wrong the caller gets outOfRange.
  if (!suitsFields(type)) fail(Result::outOfRange, this, "");
  const MarkType own = fieldNamed(name).markType;
  // If the field has a mark of its own, byFormat is passed on unresolved, and a later change of
  // that mark still counts.
  return type == MarkType::byFormat && own == MarkType::none ? own : type;
}

// `none` is never stored: having no entry means the same, and getFieldMarkType relies on that.
void YcAreaObject::noteFieldMark(MarkType type, std::u16string_view name) {
  if (type == MarkType::none) {
    if (extras_) removeEntry(extras_->fieldMarks, name);
  } else if (FieldMark* const entry = entryFor(extras().fieldMarks, name)) {
    entry->type = type;
  } else {
    // The condition above has called extras(), so the pointer is set here.
    extras_->fieldMarks.push_back({std::u16string(name), type});
  }
}

void YcAreaObject::setFieldMarkType(MarkType type, std::u16string_view name) {
  noteFieldMark(checkedFieldMark(type, name), name);
}

MarkType YcAreaObject::getFieldMarkType(std::u16string_view name) const {
  const FieldMark* const entry = extras_ ? entryFor(extras_->fieldMarks, name) : nullptr;
  return entry ? entry->type : MarkType::none;
}

std::vector<YcAreaObject::FieldMark> YcAreaObject::getFieldMarks() const {
  return extras_ ? extras_->fieldMarks : std::vector<FieldMark>();
}

void YcAreaObject::setActiveField(MarkType type, std::u16string_view name) {
  // Checked before setOnlyFieldMark clears the list, so a call that fails leaves the former marks.
  const MarkType shown = checkedFieldMark(type, name);
  // Keeps the type that was asked for, not the one shown. For byFormat on a field without a mark
  // that is an empty name with byFormat, and no field is active.
  FieldMark active{shown == MarkType::none ? u"" : std::u16string(name), type};
  setOnlyFieldMark(shown, active.field);
  extras().activeField = std::move(active);
}

// The name is not looked up, and activeField stays as it was.
void YcAreaObject::setOnlyFieldMark(MarkType type, std::u16string_view name) {
  if (extras_) extras_->fieldMarks.clear();
  noteFieldMark(type, name);
}

YcFmtField* YcAreaObject::getActiveField() const {
  const YcFormat* const format = getFormat();
  if (!extras_ || extras_->activeField.field.empty() || !format) return nullptr;
  return format->getField(extras_->activeField.field);
}

YcAreaObject::FieldMark YcAreaObject::getActiveFieldMark() const {
  if (!extras_) return {};
  const auto& [name, type] = extras_->activeField;
  const YcFmtField* const field = getActiveField();
  // The type is passed on even without a field, so a caller must test the name to know whether one
  // is active.
  if (!field) return {{}, type};
  return {name, type == MarkType::byFormat ? field->markType : type};
}

// The other object has already resolved byFormat, so this one gets the actual type and no longer
// follows the format. If the other has no active field, this one keeps its own.
void YcAreaObject::copyActiveFieldFrom(const YcAreaObject& other) {
  const FieldMark active = other.getActiveFieldMark();
  if (!active.field.empty()) setActiveField(active.type, active.field);
}

// Files name the fields by reference.

void YcAreaObject::fieldColorFields(Fields& fields) {
  // Stays null when no colour belongs to a field of the present format; the flag then says so in
  // the file.
  Ref<KlOrdCltn> list;
  if (!fields.loading()) {
    for (const auto& [field, color] : colorsOfFields()) {
      if (!list) list = make<KlOrdCltn>();
      list->add(
          make<KlObjectKeyAssociation>(const_cast<YcFmtField*>(field), make<KlInteger>(color).get())
              .get());
    }
  }
  bool present = bool(list);
  fields.i32(present).ref(list);
  if (!fields.loading() || !list) return;

  // The entries are read only once the archive is complete, as the objects they refer to may not
  // be filled before. The captured reference keeps the list alive until then.
  fields.archive().whenLoaded([this, list] {
    for (KlObject* const member : *list) {
      const auto* const entry = dynamic_cast<KlObjectKeyAssociation*>(member);
      const auto* const field = entry ? dynamic_cast<YcFmtLeaf*>(entry->getKey()) : nullptr;
      const auto* const color = entry ? dynamic_cast<KlInteger*>(entry->getValue()) : nullptr;
      // An entry with a key or value of another type is dropped alone; the rest still load.
      if (field && color) {
        // Stored directly: setFieldColor would check the name against the format and could leave
        // out the first colour.
        extras().fieldColors.push_back({std::u16string(field->getName().view()), color->value()});
      }
    }
  });
}

void YcAreaObject::activeFieldFields(Fields& fields) {
  MarkType type = extras_ ? extras_->activeField.type : MarkType::none;
  YcFmtField* field = fields.loading() ? nullptr : getActiveField();
  Ref<KlString> name = make<KlString>(field ? field->getName().view() : u"");
  fields.since(24, 7, 1992).i32(type).link(field);
  fields.since(28, 7, 1998).ref(name);
  if (!fields.loading() || type == MarkType::none) return;

  // The text of the name is likewise taken only after loading. A null name becomes an empty one,
  // which means no active field.
  fields.archive().whenLoaded([this, type, name] {
    extras().activeField = {std::u16string(name ? name->view() : u""), type};
  });
}

}  // namespace engine
