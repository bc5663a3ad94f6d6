#pragma once

#include "app/elements/highlight.h"
#include "control/base/property.h"
#include "gantt/enums/appearance.h"

// The rows that many classes have. A class says once how a change reaches the picture:
//
//   constexpr Look kLook{showLayerLook};                      // the slots of its first highlight
//   GANTT_LINE(YcLayer, kLook)                                // LineColor, LineType, LineThickness
//   GANTT_PROPERTY(YcLayer, BackgroundColor, Argb, kLook.backgroundColor())
//   GANTT_MAPPED(YcLayer, LineColor, kLook, kMappedLineColor)  // …MapName and …DataFieldIndex
//
//   constexpr Slots kOwn{rebuildLayers};                      // its own slots
//   GANTT_PROPERTY(YcLayer, Visible, bool, kOwn.yesNo(RyLayerBase::kVisible))
namespace gantt::detail {

// Is told where a value has changed; after a font, the slot is kAllSlots.
using ShowChange = void (*)(ElementBinding& element, Place changed);

// The updater of these rows. Without a function the value is only stored.
struct Shown {
  ShowChange show;
  Place changed;
  void operator()(ElementBinding& element, const std::function<void()>& write) const;
};

// Sets the value in the engine's highlight and its copies. A new map or data field lets the handler
// apply its list again.
void showHighlightChange(ElementBinding& element, Place changed);
// Lets the handler apply its list again.
void showWholeList(ElementBinding& element, Place changed);

// Whether a slot of a highlight names a map or a data field.
bool isMappingOfHighlight(Slot slot);

// A fill pattern. The solid one of older configurations, and one without a name, read as none.
struct PatternValue {
  using Bound = ElementBinding;
  static constexpr YcFillPattern kNeutral = YcFillPattern::ycNoPattern;
  Place at;

  int prepare(Bound& element, int pattern) const;
  int read(Bound& element) const;
  void write(Bound& element, int pattern) const;
};

// Bold, italic, underlined and struck out, as the bits that configurations have for them.
int getStyleBits(const TextFont& font);
TextFont withStyleBits(TextFont font, int bits);

// A font in three slots. A size below 1 is refused.
struct FontValue {
  using Bound = ElementBinding;
  Place name;
  Place body;
  Place size;

  TextFont prepare(Bound& element, TextFont font) const;
  TextFont read(Bound& element) const;
  void write(Bound& element, const TextFont& font) const;
};

// The slots that take a value from each record: the data field, and the map that translates it.
struct Mapping {
  Slot field;
  Slot map;
  MapKind kind;
};

constexpr Mapping kMappedLineColor{RyHighlight::kLineColorField, RyHighlight::kLineColorFieldMap,
                                   MapKind::color};
constexpr Mapping kMappedBackgroundColor{RyHighlight::kPatternBackgroundField,
                                         RyHighlight::kPatternBackgroundFieldMap, MapKind::color};
constexpr Mapping kMappedPatternColor{RyHighlight::kBackgroundColorField,
                                      RyHighlight::kBackgroundColorFieldMap, MapKind::color};
constexpr Mapping kMappedPattern{RyHighlight::kFillPatternField, RyHighlight::kFillPatternFieldMap,
                                 MapKind::pattern};

// Makes the rows for slots whose changes are shown in the same way.
struct Slots {
  ShowChange show = nullptr;
  int highlight = Place::kOwn;

  constexpr Place at(Slot slot) const { return {slot, highlight}; }
  constexpr Shown shown(Slot slot) const { return {show, at(slot)}; }
  template <class Kind, class Check = Unchecked>
  constexpr Property<Kind, Check, Shown> row(Kind kind, Check check = {}) const {
    return {kind, check, shown(kind.at.slot)};
  }

  constexpr auto yesNo(Slot slot) const { return row(YesNo{at(slot)}); }
  constexpr auto text(Slot slot) const { return row(String{at(slot)}); }
  constexpr auto number(Slot slot) const { return row(Number{at(slot)}); }
  constexpr auto symbol(Slot slot, Symbol::Unnamed unnamed = Symbol::refused) const {
    return row(Symbol{at(slot), unnamed});
  }
  constexpr auto color(Slot slot, ColorValue::Alpha alpha = ColorValue::opaque) const {
    return row(ColorValue{at(slot), alpha});
  }
  constexpr auto fillPattern(Slot slot) const { return row(PatternValue{at(slot)}); }
  constexpr auto dataField(Slot slot) const { return row(FieldIndex{at(slot)}); }
  constexpr auto reference(Slot slot, ElementType type, int subType = kNoSubType) const {
    return row(Reference{at(slot), type, subType});
  }
  constexpr auto mapName(Mapping mapping) const {
    return reference(mapping.map, ElementType::map, static_cast<int>(mapping.kind));
  }
  constexpr auto font(Slot name, Slot body, Slot size) const {
    return Property{FontValue{at(name), at(body), at(size)}, Unchecked{}, shown(kAllSlots)};
  }
};

// Line and fill of one highlight of an RyAttributeEx.
struct Look : Slots {
  constexpr explicit Look(ShowChange show = showHighlightChange, int highlight = 0)
      : Slots{show, highlight} {}

  constexpr auto lineColor() const {
    return row(ColorValue{.at = at(RyHighlight::kLineColor), .ifEmpty = ColorValue::kBlack});
  }
  constexpr auto lineType() const { return symbol(RyHighlight::kLineType, Symbol::asEmpty); }
  constexpr auto lineThickness() const { return number(RyHighlight::kLineThickness); }
  constexpr auto pattern() const { return fillPattern(RyHighlight::kFillPattern); }
  constexpr auto threeDEffect() const { return symbol(RyHighlight::k3DEffect); }
  // Of the area, and of the pattern on it.
  constexpr auto backgroundColor(ColorValue::Alpha alpha = ColorValue::kept) const {
    return color(RyHighlight::kPatternBackground, alpha);
  }
  constexpr auto patternColor(ColorValue::Alpha alpha = ColorValue::kept) const {
    return color(RyHighlight::kBackgroundColor, alpha);
  }
};

#define GANTT_LINE(Class, look)                                  \
  GANTT_PROPERTY(Class, LineColor, Argb, (look).lineColor())     \
  GANTT_PROPERTY(Class, LineType, YcLineType, (look).lineType()) \
  GANTT_PROPERTY(Class, LineThickness, int, (look).lineThickness())

#define GANTT_MAPPED(Class, Name, slots, mapping)                             \
  GANTT_PROPERTY(Class, Name##MapName, std::string, (slots).mapName(mapping)) \
  GANTT_PROPERTY(Class, Name##DataFieldIndex, int, (slots).dataField((mapping).field))

}  // namespace gantt::detail
