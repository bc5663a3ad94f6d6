/*
 * Holds a format in a form that suits editing and turns it back at the end. For a table the
 * constructor replaces the names of the tree fields by marks on the fields and folds filler fields
 * into spans; finish() undoes both and has to come after the last edit. In between, insert() and
 * remove() first ask offers(), hasRoomFor() and canRemove(), so a request that doesn't fit changes
 * nothing. All of this works on the caller's format itself, and isModified() compares it with the
 * values taken at the start.
 */
#include "ui/elements/formats/edited_format.h"

#include <algorithm>

#include "app/appearance/formats/format_layout.h"
#include "app/appearance/formats/table_spans.h"

namespace ui {

using app::FieldPosition;
using app::FormatLayout;
using app::LayoutRegion;
using app::RyFormat;
using app::Separator;

namespace {

constexpr app::TextView kMark = u"X";

}  // namespace

EditedFormat::EditedFormat(RyFormat& format, FormatUse use)
    : format_(format), use_(use), separatesFields_(format.areFieldsSeparated(use.isTable())) {
  format_.setString(RyFormat::kLayoutString, app::completeBrackets(format_.getLayoutString()));
  if (use_.isTable()) {
    const bool showsTree = format_.evaluateYesNoString(RyFormat::kTreeViewStyle);
    collapse_.isShown = !use_.isCaption;
    // In the tree view style the user can choose the field to collapse only if the format leaves
    // that column to manual choice.
    collapse_.isLocked =
        showsTree && !format_.evaluateYesNoString(RyFormat::kTreeViewColumnManually);
    indent_.isShown = !use_.isCaption && !showsTree;
    // Marks are read while the fields still have their stored numbers, as folding the fillers can
    // shift them.
    readMark(collapse_);
    readMark(indent_);
    app::collapseTableFillers(format_);
  }
  // Taken last, so that completed brackets, marks and folded fillers don't count as changes by the
  // user.
  former_ = values();
}

std::vector<Text> EditedFormat::values() const {
  std::vector<Text> all;
  for (const app::Key& key : format_.getKeyTable().keys())
    all.push_back(format_.getString(key.slot));
  return all;
}

bool EditedFormat::isModified() const { return values() != former_; }

void EditedFormat::finish() {
  if (!use_.isTable()) return;
  // The spans are expanded first, since that brings the fields back to their stored numbering.
  // writeMark then derives the names from the final positions.
  app::expandTableSpans(format_, app::Numbering::inOrder, separatesFields_);
  writeMark(collapse_);
  writeMark(indent_);
}

// The tree

void EditedFormat::readMark(const TreeMark& mark) {
  // Cleared even if the mark isn't shown, so that no old mark is left in the slot.
  format_.setString(mark.marks, {});
  if (!mark.isShown) return;
  const int field = app::getFieldIndexByName(format_.getString(mark.key));
  // A name that leads to no field of this format leaves all fields unmarked.
  if (field >= 0 && field < count()) format_.replaceString(mark.marks, kMark, field);
}

void EditedFormat::writeMark(const TreeMark& mark) {
  if (!mark.isShown) return;
  const std::vector<Text> marks = format_.getItems(mark.marks);
  const auto marked = std::ranges::find(marks, kMark);
  const int former = app::getFieldIndexByName(format_.getString(mark.key));
  if (marked != marks.end()) {
    // Without a name it is the first field, unless the chart finds a better one.
    const int field = static_cast<int>(marked - marks.begin());
    // Written only if the field is another one. If the first field is marked and the name was
    // empty, it stays empty and the chart can still look for a better field.
    if (field != former) format_.setString(mark.key, app::getFieldNameByIndex(field));
  } else if (former >= 0) {
    format_.setString(mark.key, {});
  }
  // The marks serve only the editing and must not stay in the finished format.
  format_.setString(mark.marks, {});
}

bool EditedFormat::isMarked(const TreeMark& mark, int field) const {
  return format_.getString(mark.marks, field) == kMark;
}

void EditedFormat::setMarked(const TreeMark& mark, int field, bool on) {
  // All marks go before one is set, so at most one field has it. Switching off clears the mark
  // wherever it is.
  format_.setString(mark.marks, {});
  if (on) format_.replaceString(mark.marks, kMark, field);
}

// Fields

int EditedFormat::spanOf(int field) const {
  // A span that is missing or zero counts as one column.
  return std::max(format_.getInt(RyFormat::kFieldSpans, field), 1);
}

bool EditedFormat::offers(const Insertion& insertion) const {
  const auto [reference, side, control] = insertion;
  if (reference < 0 || reference >= count()) return false;
  const bool beside = side == FieldPosition::left || side == FieldPosition::right;
  // Above and below are always possible in a table. Left and right need a cell over several
  // columns, because the new cell takes its place from that span.
  if (use_.isTable()) return !beside || spanOf(reference) > 1;

  const std::optional<FormatLayout> layout = FormatLayout::parse(format_.getLayoutString());
  // A layout that can't be parsed, or in which the field isn't found, offers no insertion.
  const auto neighbourhood = layout ? layout->getFieldRegionAndSeparator(reference) : std::nullopt;
  if (!neighbourhood) return false;
  // Outside the inner region a new field has to follow the direction already there: fields side by
  // side take others at the left or right, stacked ones above or below. A field that is alone
  // there takes either.
  if (neighbourhood->region != LayoutRegion::inside) {
    return neighbourhood->separator == Separator::none ||
           (neighbourhood->separator == Separator::sideBySide) == beside;
  }
  if (!control) return true;
  // With control the new field goes to the outer region on that side, which must not already run
  // in the other direction. For the left side, a left region with stacked fields refuses it.
  const LayoutRegion outside = side == FieldPosition::left    ? LayoutRegion::left
                               : side == FieldPosition::right ? LayoutRegion::right
                               : side == FieldPosition::above ? LayoutRegion::above
                                                              : LayoutRegion::below;
  return layout->getRegionSeparator(outside) !=
         (beside ? Separator::stacked : Separator::sideBySide);
}

FieldPosition EditedFormat::positionOf(const Insertion& insertion) const {
  const auto [reference, side, control] = insertion;
  const int base = static_cast<int>(side);
  if (use_.isTable()) {
    if (side == FieldPosition::above) {
      // In a table, control adds a whole line, while without it only the cell at the reference is
      // split.
      return control ? FieldPosition::lineAbove : FieldPosition::splitAbove;
    }
    if (side == FieldPosition::below) {
      return control ? FieldPosition::lineBelow : FieldPosition::splitBelow;
    }
    return side;
  }
  // Shifts a side to its outside counterpart, as from left to outsideLeft. This needs both groups
  // of the enum to list the sides in the same order.
  constexpr int kOutside = int(FieldPosition::outsideLeft) - int(FieldPosition::left);
  return control && use_.isLabel() ? FieldPosition{base + kOutside} : side;
}

// Each column that a cell of a table covers is stored as a field.
bool EditedFormat::hasRoomFor(const Insertion& insertion) const {
  int fields = 0;
  // Cells with spans of 2, 1 and 1 count as four fields, since finish() will store them that way.
  for (int field = 0; field < count(); ++field) fields += use_.isTable() ? spanOf(field) : 1;
  switch (positionOf(insertion)) {
    case FieldPosition::splitAbove:
    case FieldPosition::splitBelow:
      // Splitting adds as many stored fields as the reference covers, and a new line adds one for
      // each column of the table.
      return fields + spanOf(insertion.reference) <= app::kMaxFormatFields;
    case FieldPosition::lineAbove:
    case FieldPosition::lineBelow:
      return fields + format_.getNoOfTableColumns() <= app::kMaxFormatFields;
    default:
      // Beside a cell in a table, the new one uses columns of an existing span, so the number of
      // stored fields does not grow.
      return use_.isTable() || fields < app::kMaxFormatFields;
  }
}

int EditedFormat::insert(const Insertion& insertion) {
  if (!offers(insertion) || !hasRoomFor(insertion)) return -1;
  const app::FieldInsertion request{.position = positionOf(insertion),
                                    .reference = insertion.reference,
                                    .content = app::NewField::copyOfReference,
                                    .separatorsVisible = separatesFields_};
  if (!use_.isTable()) return format_.insertField(request);
  const int field = app::insertFieldWithSpans(format_, request);
  for (const TreeMark* const mark : {&collapse_, &indent_}) {
    // The new field is a copy of the reference and could have its marks too. They are taken off,
    // so that each mark stays on a single field.
    if (field >= 0) format_.replaceString(mark->marks, {}, field);
  }
  return field;
}

bool EditedFormat::canRemove(int field) const {
  // The last field can't be removed, so a format always keeps at least one.
  if (field < 0 || field >= count() || count() < 2) return false;
  if (use_.isTable()) return true;
  const std::optional<FormatLayout> layout = FormatLayout::parse(format_.getLayoutString());
  const auto neighbourhood = layout ? layout->getFieldRegionAndSeparator(field) : std::nullopt;
  // A field of the inner region without a separator is alone there, and removing it would leave
  // that region empty.
  return neighbourhood && (neighbourhood->region != LayoutRegion::inside ||
                           neighbourhood->separator != Separator::none);
}

void EditedFormat::remove(int field) {
  if (!canRemove(field)) return;
  use_.isTable() ? app::deleteFieldWithWidthTransfer(format_, field) : format_.deleteField(field);
}

void EditedFormat::separateFields(bool byLines) {
  // Remembered as well as applied, because insert() and finish() pass it on for the fields that
  // they create.
  separatesFields_ = byLines;
  format_.setFieldSeparatorsVisible(byLines);
}

}  // namespace ui
