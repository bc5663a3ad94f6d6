/*
 * Works out the lines, fills and colours that objects are drawn with. A highlight stores just what
 * it sets; the getters fill the gaps from the client's default highlight and then let a data
 * record replace colours. Highlights that lie over each other become one combined object, found
 * again through the combinations_ of its first component or newly made. HiliteSlot counts the
 * uses, and the first and last use take and drop the object's reference.
 */
#include "engine/formats/highlight.h"

#include <algorithm>

#include "canvas/graphics_system.h"
#include "engine/core/data/data_record.h"
#include "engine/formats/combined_highlight.h"
#include "engine/formats/format_system.h"
#include "engine/formats/stored_values.h"
#include "foundation/core/error.h"

namespace engine {
namespace {

template <class T>
T orElse(T own, T fallback) {
  // The zero value of a type means unset, so a zero, such as priority 0, cannot be set on purpose.
  return own != T{} ? own : fallback;
}

BoundColor orDefault(BoundColor own, BoundColor fallback) {
  // Index and field are filled in separately, and field 0 counts as set: an own {5, -1} with a
  // fallback {1, 3} gives {5, 3}.
  return {orElse(own.index, fallback.index), own.field >= 0 ? own.field : fallback.field};
}

HiliteLine orDefault(const HiliteLine& own, const HiliteLine& fallback) {
  return {orDefault(own.color, fallback.color), orElse(own.type, fallback.type),
          orElse(own.thickness, fallback.thickness)};
}

// A colour takes the place of the lower one's data field too.
BoundColor over(BoundColor upper, BoundColor lower) {
  // Here {5, -1} over {1, 3} stays {5, -1}; otherwise the lower field could still recolour what
  // the upper one set.
  return upper.index != Color::unset ? upper : orDefault(upper, lower);
}

HiliteLine over(const HiliteLine& upper, const HiliteLine& lower) {
  HiliteLine line = orDefault(upper, lower);
  line.color = over(upper.color, lower.color);
  return line;
}

HiliteLine strikeOf(const HiliteValues& values) {
  HiliteLine strike = values.strike;
  // Follows the frame line of the same values. If that is unset, the strike becomes unset too, and
  // a later fallback can fill it.
  if (strike.type == LineType::asFrameLine) strike.type = values.line.type;
  if (strike.thickness == HiliteLine::asFrameLine) strike.thickness = values.line.thickness;
  return strike;
}

bool isCombinedAuxCode(uint8_t code) {
  constexpr uint8_t combined[] = {2, 3, 5, 6, 9, 11};
  return std::ranges::count(combined, code) > 0;
}

bool isInPalette(KlSystem* system, int32_t index) {
  // getColorAtIndex reports an unknown index by throwing, and that serves as the test.
  try {
    KlTGISystem::of(system).getColorAtIndex(index);
    return true;
  } catch (const KlError&) {
    return false;
  }
}

// Since April 2005. Of further fills only the third exists; further lines were never written.
void furtherFields(Fields f, HiliteValues& values) {
  f.u16(values.strike.type).u16(values.strike.thickness);
  // Writing gives a list of one. On reading, entries after the first are dropped, and an empty
  // list leaves fill[2] as it was.
  std::vector fills{values.fill[2]};
  f.elements(fills, [&](BoundColor& color) { f.i32(color.index).i32(color.field); });
  if (!fills.empty()) values.fill[2] = fills.front();
  // Written as an empty list; entries found on reading are consumed to keep the position, then
  // dropped.
  std::vector<std::array<int32_t, 6>> lines;
  f.elements(lines, [&](std::array<int32_t, 6>& line) {
    for (int32_t& value : line) f.i32(value);
  });
}

}  // namespace

// HiliteValues

HiliteValues HiliteValues::defaults() {
  constexpr HiliteLine thinLine{{Color::black}, LineType::solid, 1};
  HiliteValues values{.line = thinLine,
                      .separator = thinLine,
                      .fill = {{{Color::white}, {Color::black}, {Color::black}}},
                      .fillPattern = FillPattern::solid,
                      .fieldFill = FieldFill::plain,
                      .strikePattern = StrikePattern::none};
  values.strike.color = thinLine.color;
  return values;
}

void HiliteValues::overlay(const HiliteValues& upper) {
  line = over(upper.line, line);
  separator = over(upper.separator, separator);
  // The upper strike is first resolved against the upper frame line. Its asFrameLine marks would
  // otherwise count as set and hide the lower strike, even where the upper highlight sets nothing.
  strike = over(strikeOf(upper), strike);
  for (std::size_t slot = 0; slot < fill.size(); ++slot) {
    fill[slot] = over(upper.fill[slot], fill[slot]);
  }
  fillPattern = orElse(upper.fillPattern, fillPattern);
  fieldFill = orElse(upper.fieldFill, fieldFill);
  strikePattern = orElse(upper.strikePattern, strikePattern);
  priority = orElse(upper.priority, priority);
  if (isCombinedAuxCode(upper.auxCode2)) auxCode2 = upper.auxCode2;
}

// What to draw with

YcHilite& YcHilite::getDefaultHilite(KlSystem* system) {
  return YcFormatSystem::of(system).getDefaultHilite();
}

int32_t YcHilite::resolveColor(BoundColor color, const DataRecord* record) const {
  if (!record || color.field < 0) return color.index;
  const DataField field(color.field);
  const YcDataContainer* const container = record->containerOf(field);
  // A field without a container, a value of zero or less, or one outside the palette leaves the
  // highlight's own colour. The palette is asked for the caller's number, before fromCaller
  // converts it.
  const int32_t index = container ? container->getLongValue(field.entry) : Color::unset;
  return index > 0 && isInPalette(getSystem(), index) ? Color::fromCaller(index) : color.index;
}

KlLineAttributes YcHilite::styleOf(const HiliteLine& line, const DataRecord* record) const {
  const int32_t color = resolveColor(line.color, record);
  return {.width = static_cast<int16_t>(line.thickness),
          .type = color == Color::none ? LineType::none : static_cast<uint8_t>(line.type),
          .color = color};
}

KlLineAttributes YcHilite::getLineStyle(const DataRecord* record) const {
  return styleOf(orDefault(values.line, defaults().line), record);
}

KlLineAttributes YcHilite::getSeparatorLineStyle(const DataRecord* record) const {
  return styleOf(orDefault(values.separator, defaults().separator), record);
}

KlLineAttributes YcHilite::getStrikeLineStyle(const DataRecord* record) const {
  // Goes through withDefaults because the strike may follow the frame line: a frame thickness of 3
  // and a strike thickness of asFrameLine give 3.
  return styleOf(withDefaults().strike, record);
}

KlFillAttributes YcHilite::getFillStyle(const DataRecord* record) const {
  const HiliteValues& fallback = defaults();
  const auto color = [&](std::size_t slot) {
    return resolveColor(orDefault(values.fill[slot], fallback.fill[slot]), record);
  };
  return {orElse(values.fillPattern, fallback.fillPattern), color(0), color(1), color(2)};
}

int32_t YcHilite::getLineColor(const DataRecord* record) const {
  return getLineStyle(record).color;
}

int32_t YcHilite::getFillColor(int slot, const DataRecord* record) const {
  const auto at = static_cast<std::size_t>(slot);
  return resolveColor(orDefault(values.fill.at(at), defaults().fill[at]), record);
}

uint16_t YcHilite::getLineType() const { return orElse(values.line.type, defaults().line.type); }

int YcHilite::getLineThickness() const {
  return orElse(values.line.thickness, defaults().line.thickness);
}

uint16_t YcHilite::getFillPattern() const {
  return orElse(values.fillPattern, defaults().fillPattern);
}

StrikePattern YcHilite::getStrikePattern() const {
  return orElse(values.strikePattern, defaults().strikePattern);
}

FieldFill YcHilite::getFieldFillMode() const {
  return orElse(values.fieldFill, defaults().fieldFill);
}

int YcHilite::getPriority() const { return orElse(values.priority, defaults().priority); }

HiliteValues YcHilite::withDefaults() const {
  const HiliteValues& fallback = defaults();
  HiliteValues all = values;
  all.line = orDefault(values.line, fallback.line);
  all.separator = orDefault(values.separator, fallback.separator);
  all.strike = orDefault(values.strike, fallback.strike);
  // The line must be filled in before this, or a strike that follows it could end up unset.
  all.strike = strikeOf(all);
  for (std::size_t slot = 0; slot < all.fill.size(); ++slot) {
    all.fill[slot] = orDefault(values.fill[slot], fallback.fill[slot]);
  }
  all.fillPattern = getFillPattern();
  all.fieldFill = orElse(values.fieldFill, fallback.fieldFill);
  all.strikePattern = getStrikePattern();
  all.priority = static_cast<uint8_t>(getPriority());
  return all;
}

void YcHilite::copyResolvedTo(YcHilite& target) const {
  target.values = values;
  // Resolved here, the strike no longer follows later changes of the target's frame line. Unset
  // values other than the priority stay unset.
  target.values.strike = strikeOf(values);
  target.values.priority = static_cast<uint8_t>(getPriority());
}

bool YcHilite::attributesEqual(const YcHilite& other) const {
  const auto comparable = [](const YcHilite& hilite) {
    HiliteValues own = hilite.values;
    // Strike, priority and field fill are compared as resolved, auxCode1 not at all. The rest is
    // compared raw, so an unset line thickness differs from an explicit one that equals the
    // default.
    own.strike = strikeOf(own);
    own.priority = static_cast<uint8_t>(hilite.getPriority());
    own.fieldFill = hilite.getFieldFillMode();
    own.auxCode1 = 0;
    return own;
  };
  return comparable(*this) == comparable(other);
}

int YcHilite::compare(const KlObject* other) const {
  if (!other || other->isA() != YcHilite::classId) return 1;
  const int others = static_cast<const YcHilite*>(other)->getPriority();
  return (values.priority > others) - (values.priority < others);
}

// Uses and combinations

void YcHilite::addUse() {
  if (useCount_++ == 0) reference(this);
}

void YcHilite::removeUse() {
  // Dropping the reference may end the object, so nothing may touch it after release.
  if (--useCount_ == 0) release();
}

bool YcHilite::containsComponent(const YcHilite* other) const {
  return std::ranges::count(getComponents(), other) > 0;
}

Ref<YcHilite> YcHilite::combinationOf(std::vector<YcHilite*> components) {
  // No component gives null, and a single one stands for itself. From two on the ordered list is
  // the key, so callers pass it sorted: {a, b} and {b, a} would be two entries.
  if (components.size() < 2) return components.empty() ? nullptr : components.front();
  const auto& known = components.front()->combinations_;
  if (const auto found = known.find(components); found != known.end()) return found->second;
  return make<YcCombiHilite>(std::move(components));
}

Ref<YcHilite> YcHilite::combineWith(const YcHilite& other) const {
  std::vector components(getComponents().begin(), getComponents().end());
  components.insert(components.end(), other.getComponents().begin(), other.getComponents().end());
  sortByPriority(components);
  return combinationOf(std::move(components));
}

Ref<YcHilite> YcHilite::removeComponent(const YcHilite& other) const {
  std::vector components(getComponents().begin(), getComponents().end());
  // Erasing keeps the order, so no new sort is needed. Taking b from {a, b, c} looks up {a, c};
  // from {a, b} it leaves plain a.
  for (const YcHilite* const gone : other.getComponents()) {
    const auto found = std::ranges::find(components, gone);
    if (found != components.end()) components.erase(found);
  }
  return combinationOf(std::move(components));
}

void YcHilite::updateCombinations() {
  for (const auto& [components, combination] : combinations_) combination->resolve();
}

void YcHilite::fields(Fields& f) {
  auto& [line, separator, strike, fill, pattern, fieldFill, strikePattern, priority, auxCode1,
         auxCode2] = values;
  const bool hasOneFill = f.since(24, 7, 1992).absent();
  // The oldest files hold a single fill colour, which goes to slot 0. Later ones begin with slot 1
  // and have slot 0 further down, with the pattern.
  f.i32(fill[hasOneFill ? 0 : 1].index);
  f.i32(line.color.index).u16(line.type).u16(line.thickness);
  f.i32(separator.color.index).u16(separator.type).u16(separator.thickness);
  int32_t unused = 0;
  f.u8(auxCode2).i32(unused).u8(priority).u8(auxCode1).u8(strikePattern).i32(unused);
  unusedObject(f);
  if (hasOneFill) {
    fill[1].index = Color::black;
    pattern = FillPattern::solid;
  }
  f.since(24, 7, 1992).i32(fill[0].index).u16(pattern);
  // Must follow the reading of the line colour, which older files use for the strike too.
  if (f.since(27, 3, 1994).i32(strike.color.index).absent()) strike.color.index = line.color.index;
  f.since(23, 7, 1999).u16(fieldFill);
  // The field of fill[2] is handled in furtherFields, next to its index.
  for (BoundColor* color : {&fill[1], &line.color, &separator.color, &fill[0], &strike.color}) {
    f.since(4, 7, 2000).i32(color->field);
  }
  furtherFields(f.since(1, 4, 2005), values);
  KlRObj::fields(f);
}

// HiliteSlot

bool HiliteSlot::add(YcHilite& hilite) {
  if (contains(&hilite)) return false;
  *this = hilite_ ? HiliteSlot(hilite_->combineWith(hilite).get()) : HiliteSlot(&hilite);
  return true;
}

bool HiliteSlot::remove(const YcHilite& hilite) {
  if (!contains(&hilite)) return false;
  *this = hilite_->removeComponent(hilite).get();
  return true;
}

void HiliteSlot::fields(Fields f) {
  YcHilite* hilite = hilite_;
  f.link(hilite);
  // Assigning a whole slot counts the use of the loaded highlight; setting hilite_ alone would
  // miss that.
  if (f.loading()) *this = hilite;
}

}  // namespace engine
