/*
 * Turns typed values into the text kept in an element's slots and back. Each kind reaches its slot
 * through a Place, which picks the element itself or one of its highlights, and the binding's item
 * picks the whole slot or one entry of a comma list. The setter prepares a value, compares it with
 * the one read and writes only if they differ, so a prepared value must look as it would when read
 * back. The functions at the end bracket the write, so that layout and view follow it.
 */
#include "control/base/property.h"

#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/number_text.h"
#include "app/elements/highlight.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/tools.h"
#include "app/views/bar_view.h"

namespace gantt::detail {

RyAttribute& Place::in(ElementBinding& element) const {
  return highlight == kOwn ? element.object() : element.as<RyAttributeEx>().ownerOfSlots(highlight);
}

const Key& Place::keyOf(const ElementBinding& element) const {
  return highlight == kOwn ? element.keys().at(slot) : RyHighlight::keyTable().at(slot);
}

Text Place::read(ElementBinding& element) const {
  const int item = element.item();
  return item == kWholeSlot ? in(element).getString(slot) : in(element).getString(slot, item);
}

// With an item, only that entry of the list is replaced and the others stay.
void Place::write(ElementBinding& element, TextView text) const {
  const int item = element.item();
  item == kWholeSlot ? in(element).setString(slot, text)
                     : in(element).replaceString(slot, text, item);
}

bool YesNo::read(Bound& element) const {
  return at.in(element).evaluateYesNoString(at.slot, element.item());
}
void YesNo::write(Bound& element, bool value) const {
  at.in(element).setYesNoString(at.slot, value, element.item());
}

int Number::prepare(Bound& element, int value) const {
  const Limits& limits = at.keyOf(element).limits;
  checkRange(value, limits.least, limits.most);
  return value;
}
int Number::read(Bound& element) const { return at.keyOf(element).numberOf(at.read(element)); }
void Number::write(Bound& element, int value) const { at.write(element, toText(value)); }

std::string String::prepare(Bound& element, const std::string& text) const {
  if (element.item() == kWholeSlot) return text;
  const Text item = fromUtf8(text);
  // Tries the text as the first item of a longer list and refuses it unless it comes back
  // unchanged. With "a,b" the split already ends the first item at the inner comma.
  if (KlBATool::splitList(item + u",\"").front() != item) refuse<YcIllegalCharsFoundException>();
  return text;
}

TextView Symbol::nameOf(const Bound& element, int value) const {
  const bool hasOwn = names != YCDefineContext{};
  return RyDefineMapper::getYCDefineString(hasOwn ? names : at.keyOf(element).names, value);
}
// Under asEmpty, a value without a name becomes what an empty slot reads as, so it equals the
// value read back from the empty text that write would store.
int Symbol::prepare(Bound& element, int value) const {
  const bool named = !nameOf(element, value).empty();
  checkRange(named || unnamed == asEmpty);
  return named ? value : neutral(element);
}
int Symbol::read(Bound& element) const { return at.keyOf(element).symbolOf(at.read(element)); }
void Symbol::write(Bound& element, int value) const { at.write(element, nameOf(element, value)); }

Argb ColorValue::prepare(Bound&, Argb color) const {
  constexpr Argb fullAlpha = 0xFF000000;
  // 0 stays 0 because it stands for no color; with opaque, 0x00FF0000 becomes 0xFFFF0000.
  return alpha == opaque && color != 0 ? color | fullAlpha : color;
}
Argb ColorValue::read(Bound& element) const {
  const Text text = at.read(element);
  return text.empty() ? ifEmpty : valueOf(element, text);
}
Argb ColorValue::valueOf(Bound& element, TextView text) const {
  const bool isNone = text == u"YC_TRANSPARENT" || text == kNoColorText;
  // Goes through prepare so that a stored color gets the same alpha as one given to the setter.
  return isNone ? 0 : prepare(element, KlBATool::getGFCOLOR(text, kBlack));
}
void ColorValue::write(Bound& element, Argb color) const {
  at.write(element, KlBATool::getColorString(color));
}

DateTime Date::prepare(Bound& element, DateTime date) const {
  return withinTimeBase(element.control(), date);
}
DateTime Date::read(Bound& element) const {
  RyClient& client = element.control().holder().getGfClient();
  // Must stay a named local: it has to last until the text below has been converted.
  const HiddenErrorMessages hidden(client);
  const Text text = at.read(element);
  return text.empty() ? kNoDate
                      : toDateTime(element.control(), RyTool::dateStringToULong(client, text));
}
void Date::write(Bound& element, DateTime date) const {
  const uint32_t seconds = toSeconds(element.control(), date);
  RyClient& client = element.control().holder().getGfClient();
  // Zero seconds are stored as empty text, which read answers with kNoDate.
  at.write(element, seconds == 0 ? Text() : RyTool::dateULongToString(client, seconds));
}

int FieldIndex::prepare(Bound& element, int index) const {
  if (pseudo == refused) checkIndex(index, kNoField, INT_MAX);
  const int reference = toFieldReference(element.control(), index);
  // Where pseudo fields are accepted, the index goes to a reference and back, which gives it the
  // form that read returns.
  return pseudo == refused ? reference : toFieldIndex(element.control(), reference);
}
int FieldIndex::read(Bound& element) const {
  const Text text = at.read(element);
  // Text that doesn't begin with a digit, an empty one included, counts as kNoField.
  const int reference = KlBATool::beginsWithDigit(text) ? toInt(text) : kNoField;
  return pseudo == refused ? reference : toFieldIndex(element.control(), reference);
}
void FieldIndex::write(Bound& element, int index) const {
  Number{at}.write(element, toFieldReference(element.control(), index));
}

std::string Reference::prepare(Bound& element, const std::string& name) const {
  checkReferenceElement(element.control(), fromUtf8(name), type, subType);
  return name;
}

// The exception goes on to the caller after the refresh, so setProperty then skips noteChanged. If
// after throws as well, its exception replaces the first.
void change(const std::function<void()>& write, const std::function<void()>& after) {
  try {
    write();
  } catch (...) {
    after();
    throw;
  }
  after();
}

// Has to come before the write, while noteChanged comes after it.
void prepareChange(ActXBaseControl& control) { control.chart().updates().holdLayoutIfSuspended(); }

void noteChanged(ActXBaseControl& control) { control.view().handlePaneUpdate(PaneUpdate::rows); }

}  // namespace gantt::detail
