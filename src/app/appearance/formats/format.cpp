/*
 * Keeps the fields of a format and the lists that describe them in step, and holds the engine
 * format made for it. The layout string says which fields there are; the lists hold one item per
 * field, by index. Inserting, deleting and swapping first check and rewrite the layout string,
 * then pass the same change through editFieldLists to each list by fields. A refused change
 * returns before anything is written. Whether fields are separated is read from the layout string
 * where it has separators, otherwise from a setting of its own.
 */
#include "app/appearance/formats/format.h"

#include <algorithm>

#include "app/appearance/formats/format_layout.h"
#include "app/base/texts/comma_list.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

constexpr TextView kFixedToBar = u"YC_FIXED_TO_BAR";
// The index in these two arrays is the row or column number with which getAlignment and
// setAlignment calculate, so their order must not change.
constexpr TextView kRowNames[] = {u"YC_TOP", u"YC_CENTER", u"YC_BOTTOM"};
constexpr TextView kColumnNames[] = {u"YC_LEFT", u"YC_CENTER", u"YC_RIGHT"};

// Hands each list by fields to `edit`, as its items. A list that stays without values stays empty.
template <class Edit>
void editFieldLists(RyFormat& format, const Edit& edit) {
  for (const Key& key : format.getKeyTable().keys()) {
    // Column widths go by the columns of the table, so a change of fields must not shift them.
    if (!key.list || key.slot == RyFormat::kColumnWidths) continue;
    // With "ALL:" the value is a single format, and treating it as a list would tear it apart.
    if (key.slot == RyFormat::kDateOutputFormat && getDateFormatForAllFields(format)) continue;
    const std::vector<Text> before = format.getItems(key.slot);
    std::vector<Text> items = before;
    edit(key.slot, items);
    // Without a real change nothing is written, which also keeps an empty list from turning into a
    // row of empty items.
    if (items == before || (before.empty() && std::ranges::all_of(items, &Text::empty))) continue;
    format.setItems(key.slot, items);
  }
}

// Lists may be shorter than the number of fields; what lies past the end counts as empty. The
// field must not be negative.
Text itemOf(const std::vector<Text>& items, int field) {
  return field < std::ssize(items) ? items[field] : Text();
}

TextView plainFieldValue(Slot slot) {
  switch (slot) {
    case RyFormat::kFields:
      return u"-1";
    case RyFormat::kMinFieldWidth:
      return u"1000";
    case RyFormat::kFieldNoOfLines:
      return u"1";
    case RyFormat::kFieldHorAlignments:
    case RyFormat::kFieldVerAlignments:
      return u"YC_CENTER";
    default:
      return {};
  }
}

// Decides by list, for the two kinds of new field that have a reference; insertFieldEntries
// handles plain ones before it asks. The type isn't in a list, so insertField copies that itself.
bool isCopied(Slot slot, NewField content) {
  if (content == NewField::geometryOfReference) {
    return slot == RyFormat::kMinFieldWidth || slot == RyFormat::kFieldTableColumns ||
           slot == RyFormat::kFieldSpans;
  }
  return slot != RyFormat::kCollapseMarks && slot != RyFormat::kIndentMarks;
}

}  // namespace

RyFormat::RyFormat(const RyInterface* interface, FormatKeys keys)
    : RyAttribute(keyTable()), interface_(interface) {
  setKeys(keys);
  setKind(FormatKind::node);
}

// The engine formats are not taken over: engine_ starts empty in the copy. Completing the brackets
// may write the layout string, so the modified flag is set from the other format afterwards.
RyFormat::RyFormat(const RyFormat& other) : RyAttribute(other), interface_(other.interface_) {
  setString(kLayoutString, completeBrackets(getLayoutString()));
  setModified(other.isModified());
}

RyFormat::~RyFormat() = default;

NinePoint RyFormat::getAlignment(int field) const {
  const auto placeIn = [&](const auto& names, Slot slot) {
    const auto* const found = std::ranges::find(names, getString(slot, field));
    // A missing or unknown name counts as index 0, which is top or left. NinePoint runs row by
    // row: YC_BOTTOM with YC_CENTER gives 3 * 2 + 1 = 7 steps from topLeft.
    return found == std::end(names) ? 0 : static_cast<int>(found - names);
  };
  return NinePoint{int(NinePoint::topLeft) + 3 * placeIn(kRowNames, kFieldVerAlignments) +
                   placeIn(kColumnNames, kFieldHorAlignments)};
}

void RyFormat::setAlignment(int field, NinePoint place) {
  replaceString(kFieldVerAlignments, kRowNames[rowOf(place)], field);
  replaceString(kFieldHorAlignments, kColumnNames[columnOf(place)], field);
}

bool RyFormat::isFixedToBar(Slot extent) const { return getString(extent) == kFixedToBar; }

void RyFormat::setFixedToBar(Slot extent, bool fixed) {
  setString(extent, fixed ? kFixedToBar : u"YC_INDEPENDENT");
}

void RyFormat::setFieldType(int field, FormatFieldType type) {
  setString(kLayoutString, withFieldType(getLayoutString(), field, type));
}

void RyFormat::setFieldSeparatorsVisible(bool visible) {
  setString(kLayoutString, visible ? makeFieldSeparatorsVisible(getLayoutString())
                                   : makeFieldSeparatorsInvisible(getLayoutString()));
  // Once the layout string has separators it tells the state itself, and a leftover setting would
  // contradict it. With a single field there are none, so the wish is kept as YES or NO.
  hasSeparators(getLayoutString()) ? setString(kFieldsSeparated, {})
                                   : setYesNoString(kFieldsSeparated, visible);
}

bool RyFormat::areFieldsSeparated(bool unlessSaid) const {
  if (hasSeparators(getLayoutString())) return areFieldSeparatorsVisible();
  return getString(kFieldsSeparated).empty() ? unlessSaid : evaluateYesNoString(kFieldsSeparated);
}

int RyFormat::insertField(const FieldInsertion& insertion) {
  std::optional<FormatLayout> layout = FormatLayout::parse(getLayoutString());
  if (!layout) return -1;
  // The type must be fetched before the layout string is rewritten, because the reference is a
  // number in the old layout.
  const FormatFieldType type = insertion.content == NewField::plain
                                   ? FormatFieldType::text
                                   : getFieldType(insertion.reference);
  const std::optional<int> field =
      layout->insert(insertion.position, insertion.reference, type, insertion.numbering);
  if (!field) return -1;
  setString(kLayoutString, layout->toText(insertion.separatorsVisible));
  setString(kFieldsSeparated, {});
  insertFieldEntries(*field, insertion.content, insertion.reference);
  return *field;
}

// `reference` counts as before the insertion, and its item is read before the list shifts: copying
// field 1 to place 0 turns "a,b" into "b,a,b".
void RyFormat::insertFieldEntries(int field, NewField content, int reference) {
  editFieldLists(*this, [&](Slot slot, std::vector<Text>& items) {
    const Text item = content == NewField::plain ? Text(plainFieldValue(slot))
                      : isCopied(slot, content)  ? itemOf(items, reference)
                                                 : Text();
    // An empty item past the end says nothing new, so the list stays short. Otherwise it is padded
    // up to the field: "x" with a new "1" for field 3 becomes "x,,,1".
    if (item.empty() && field >= std::ssize(items)) return;
    items.resize(std::max<std::size_t>(items.size(), field));
    items.insert(items.begin() + field, item);
  });
}

bool RyFormat::deleteField(int field) {
  std::optional<FormatLayout> layout = FormatLayout::parse(getLayoutString());
  if (!layout || getNoOfFields() < 2) return false;
  // The field that really goes may differ from the one asked for, so the lists below lose the item
  // at `gone`, not at `field`.
  const std::optional<int> gone = layout->remove(field);
  if (!gone) return false;
  const bool hadSeparators = hasSeparators(getLayoutString());
  const bool wereSeparated = areFieldSeparatorsVisible();
  setString(kLayoutString, layout->toText(wereSeparated));
  // If one field is left, the string can no longer show whether fields were separated. This call
  // then saves the former state in kFieldsSeparated; both values had to be read before the string
  // was replaced.
  if (hadSeparators) setFieldSeparatorsVisible(wereSeparated);
  editFieldLists(*this, [&](Slot, std::vector<Text>& items) {
    if (*gone < std::ssize(items)) items.erase(items.begin() + *gone);
  });
  return true;
}

bool RyFormat::swapFields(int a, int b) {
  const int first = std::min(a, b), second = std::max(a, b);
  const FormatFieldType firstType = getFieldType(first), secondType = getFieldType(second);
  // Testing the second type is enough to protect field 0, as `first` is the smaller index. Both
  // types are read beforehand because the first setFieldType overwrites one of them.
  if (firstType == FormatFieldType::none || secondType == FormatFieldType::none ||
      (first == 0 && secondType == FormatFieldType::filler)) {
    return false;
  }
  setFieldType(first, secondType);
  setFieldType(second, firstType);
  editFieldLists(*this, [&](Slot, std::vector<Text>& items) {
    // Equal items, also two missing ones, need no swap and must not lengthen the list. Otherwise
    // it grows to reach `second`: swapping 0 and 2 in "a" gives ",,a".
    if (itemOf(items, first) == itemOf(items, second)) return;
    items.resize(std::max<std::size_t>(items.size(), second + 1));
    std::swap(items[first], items[second]);
  });
  return true;
}

void RyFormat::convertPositionTemplate() {
  static constexpr struct {
    TextView before;
    TextView after;
    int inside;
  } kTemplates[] = {{u"[[$d]]$00", u"[[$00]]$01", 0},
                    {u"[[$d]$00]", u"[[$00]$01]", 0},
                    {u"[$00[$d]]", u"[$00[$01]]", 1},
                    {u"$00[[$d]]", u"$00[[$01]]", 1}};
  for (const auto& [before, after, inside] : kTemplates) {
    if (getLayoutString() != before) continue;
    setString(kLayoutString, after);
    // Both fields get the same items, so it doesn't matter that in the first two templates the old
    // field moves to 1. `inside` is the place of the former "$d", which then loses its data:
    // kFields "5" becomes "5,5" and, for the first template, "-1,5". No result equals another
    // template, so the loop can go on.
    insertFieldEntries(1, NewField::copyOfReference, 0);
    replaceInt(kFields, -1, inside);
  }
}

GfFormat& RyFormat::getOrCreateGfFormat(GfChart& chart, FormatKind kind) {
  // A wrapper with handle 0 has lost its engine object and is replaced. A usable one is returned
  // whatever `kind` asks for.
  const bool usable = engine_.main() && engine_.main()->getHandle() != 0;
  return usable ? *engine_.main() : engine_.setMain(makeGfFormat(chart, kind));
}

GfObject* RyFormat::getGfObject() const { return engine_.main(); }

void RyFormat::followChanges(const RyAttribute& former, const RyAttribute& present) {
  const Text& fields = former.getString(kLayoutString);
  const bool haveFieldsMoved =
      fields != getLayoutString() || fields != present.getString(kLayoutString);
  // Items belong to fields by index, so after a move they can't be merged one by one. The change
  // is followed only if this format still has the settings of `former`.
  if (haveFieldsMoved && !hasSameSettings(former)) return;
  RyAttribute::followChanges(former, present);
}

void RyFormat::releaseGfObjects() { engine_.releaseCopies(); }

std::optional<Text> getDateFormatForAllFields(const RyFormat& format) {
  constexpr TextView kPrefix = u"ALL:";
  const TextView text = format.getString(RyFormat::kDateOutputFormat);
  // Upper and lower case don't matter, and a text shorter than the prefix simply fails the
  // comparison.
  if (!equalIgnoringCase(text.substr(0, kPrefix.size()), kPrefix)) return {};
  return KlBATool::getSubStringWithDefault(text.substr(kPrefix.size()), 0);
}

std::unique_ptr<GfFormat> makeGfFormat(GfChart& chart, FormatKind kind) {
  switch (kind) {
    case FormatKind::node:
      return std::make_unique<GfNodeFormat>(chart);
    case FormatKind::box:
      return std::make_unique<GfBoxFormat>(chart);
    case FormatKind::table:
      return std::make_unique<GfTableFormat>(chart);
    case FormatKind::layer:
      return std::make_unique<GfBarFormat>(chart);
  }
  // Reached when a stored subtype, which getKind casts without a check, matches no kind.
  return nullptr;
}

}  // namespace app
