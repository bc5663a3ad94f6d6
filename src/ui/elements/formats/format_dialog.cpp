/*
 * Runs the dialog in which the fields of a format are edited, with a grid, a preview and a row of
 * buttons. All of them work on one EditedFormat, and the grid's current row is the selected field
 * for all. The columns reach a field through fieldAt, while insertions from the preview and the
 * buttons both go through insertionAt and insert. Edits change the caller's format at once; commit
 * only finds out whether there were any and, if so, brings the format back into its stored form.
 */
#include "ui/elements/formats/format_dialog.h"

#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "platform/ui/controls/label.h"
#include "ui/elements/base/edit_context.h"

namespace ui {

using app::ElementType;
using app::FieldPosition;
using app::RyFormat;

namespace {

enum DialogText {
  kCaption = 14630,
};

DialogId dialogIdOf(ElementType type) {
  switch (type) {
    case ElementType::lineFormat:
      return DialogId::editLineFormat;
    case ElementType::layerFormat:
      return DialogId::editLayerFormat;
    case ElementType::tableFormat:
      return DialogId::editTableFormat;
    default:
      return DialogId::editBoxFormat;
  }
}

}  // namespace

// The grid and the preview get functions that read format_ whenever they are called, so the count
// follows insertions and removals. format_ must stay declared before both of them.
RyFormatModify::RyFormatModify(EditContext& context, RyFormat& format, const FormatUse& use)
    : KlBADialog(context.dialog, context.textOf(kCaption, use.type, {format.getName()}),
                 dialogIdOf(use.type), {.help = true}),
      editing_(context),
      format_(format, use),
      grid_(context, [this] { return format_.count(); }),
      preview_(context.chart, [this] {
        return RyFormatPreview::Use{&format_.format(), format_.use().layer, format_.use().isBox()};
      }) {}

RyFormatModify::~RyFormatModify() = default;

FormatField* RyFormatModify::fieldAt(int row) {
  if (row < 0 || row >= format_.count()) return nullptr;
  // Asking for row 2 first makes rows 0, 1 and 2. The pointers keep each object in place when the
  // vector grows, which the columns need because they hold references to it. Removing a field
  // drops no object: a row knows only its number and so serves whichever field has that number
  // now.
  while (std::ssize(fields_) <= row) {
    fields_.push_back(std::make_unique<FormatField>(format_, static_cast<int>(fields_.size())));
  }
  return fields_[row].get();
}

Layout RyFormatModify::content() {
  grid_.setColumns(bound<FormatField>(formatColumns(editing_, format_),
                                      [this](int row) { return fieldAt(row); }));
  // The grid's delete asks the user first, while the button removes at once.
  grid_.onDelete = [this] { askAndRemove(); };
  preview_.selected = [this] { return current(); };
  preview_.onSelect = [this](int field) { select(field); };
  if (!format_.use().isTable()) {
    preview_.offersInsertion = [this](FieldPosition side) {
      return format_.offers(insertionAt(side));
    };
    preview_.onInsert = [this](FieldPosition side) { insert(side); };
  }

  const FormatUse& use = format_.use();
  const Value<bool> separated{[this] { return format_.areFieldsSeparated(); },
                              [this](bool on) { format_.separateFields(on); }};
  std::vector<Layout> parts{place(grid_).grow(), fieldButtons()};
  if (use.isTable())
    parts.push_back(label(u"(Complete lines will be created with \"Control\" key.)"));
  if (use.isLabel()) {
    parts.push_back(label(u"(Fields outside will be created with \"Control\" key.)"));
  }
  if (use.isBox()) parts.push_back(check(u"&Separate fields by lines", separated));
  parts.push_back(group(u"Preview", place(preview_)));
  return controls::column(parts);
}

// Inserting and removing

// At a side as the user sees it.
EditedFormat::Insertion RyFormatModify::insertionAt(FieldPosition side) const {
  // In a mirrored window left and right change places; above and below stay. The second test has
  // to be an else, or a left just turned into right would be turned back.
  if (isMirrored() && side == FieldPosition::left) {
    side = FieldPosition::right;
  } else if (isMirrored() && side == FieldPosition::right) {
    side = FieldPosition::left;
  }
  // The Control key is read at each call, so holding it down also changes what the buttons and the
  // preview offer.
  return {current(), side, home().getModifiers().control};
}

void RyFormatModify::select(int field) {
  // The number of rows may just have changed, so the grid has to learn of it before the cell is
  // set. The column is kept, or becomes 0 if none is current.
  grid_.refresh();
  grid_.setCurrentCell({std::max(grid_.getCurrentColumn(), 0), field});
}

void RyFormatModify::insert(FieldPosition side) {
  // Taken once, so that the check for room and the insertion see the same field, side and state of
  // the Control key.
  const EditedFormat::Insertion insertion = insertionAt(side);
  if (!format_.hasRoomFor(insertion)) {
    app::KlBAMessenger::showError(app::formatText(
        u"The maximum count (%s) of fields is reached. It is not possible to create another field.",
        {app::toText(app::kMaxFormatFields)}));
    return;
  }
  const int field = format_.insert(insertion);
  // A negative answer leaves the selection as it was.
  if (field >= 0) select(field);
}

void RyFormatModify::remove() {
  const int field = current();
  format_.remove(field);
  // The selection stays at the same number, where the next field has moved up. After removing
  // field 3 of 0 to 3, three are left and field 2 is selected.
  select(std::min(field, format_.count() - 1));
}

void RyFormatModify::askAndRemove() {
  // The button is disabled when the field cannot go, but this path does not pass through the
  // button and has to check for itself.
  if (!format_.canRemove(current())) return;
  if (app::KlBAMessenger::askUser(u"Are you sure, that you want to delete the selected field?"))
    remove();
}

Layout RyFormatModify::fieldButtons() {
  const bool isTable = format_.use().isTable();
  const auto insertButton = [&](Icon icon, FieldPosition side, TextView toolTip,
                                TextView toolTipOfTable) {
    // These functions run long after fieldButtons has returned, so they copy the side; the outer
    // one may use references because it is called only here.
    return iconButton(icon, isTable ? toolTipOfTable : toolTip, [this, side] { insert(side); })
        .enabledIf([this, side] { return format_.offers(insertionAt(side)); });
  };
  return toolbar(
      insertButton(Icon::insertAbove, FieldPosition::above,
                   u"Insert field above the selected field",
                   u"Split selected field horizontally and place new field above selected field"),
      insertButton(Icon::insertBelow, FieldPosition::below,
                   u"Insert field below the selected field",
                   u"Split selected field horizontally and place new field below selected field"),
      insertButton(Icon::insertLeft, FieldPosition::left,
                   u"Insert field left of the selected field",
                   u"Split selected field vertically and place new field left of selected field"),
      insertButton(Icon::insertRight, FieldPosition::right,
                   u"Insert field right of the selected field",
                   u"Split selected field vertically and place new field right of selected field"),
      iconButton(Icon::remove, u"Delete selected field", [this] { remove(); }).enabledIf([this] {
        return format_.canRemove(current());
      }),
      iconButton(Icon::applyToAll, u"Apply selected property to all fields", [this] {
        grid_.applyToAll(RyAssignmentDialogGridCtrl::ApplyTo::allRows);
      }).enabledIf([this] { return grid_.canApplyToAll(); }));
}

bool RyFormatModify::commit() {
  // Has to be asked before finish, after which the format may not be used in its edited form.
  // Without a change finish is left out and edit() answers false, so the caller should use its
  // copy only when the answer is true.
  isChanged_ = format_.isModified();
  if (isChanged_) format_.finish();
  return true;
}

}  // namespace ui
