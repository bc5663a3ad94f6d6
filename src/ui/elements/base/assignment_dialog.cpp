#include "ui/elements/base/assignment_dialog.h"

#include "ui/elements/base/name_dialogs.h"
#include "ui/elements/base/templates.h"
#include "ui/elements/base/usual_columns.h"

namespace ui {
namespace {

using app::RyAttribute;

enum DialogText {
  kApplyToAll = 14646,
  kElements = 14633,
};

std::pair<Icon, Text> iconOf(RyEditorHelper::Status status) {
  switch (status) {
    case RyEditorHelper::Status::added:
      return {Icon::added, u"added"};
    case RyEditorHelper::Status::modified:
      return {Icon::modified, u"modified"};
    default:
      return {Icon::none, {}};
  }
}

bool hasMarkColumn(const ElementKind& kind) {
  return !kind.marks.empty() && !kind.marks.front().heading.empty();
}

const Text& headingOf(const BoundColumn& column) { return column.look.heading; }

// In front of those of the kind.
Columns<RyAttribute> usualColumns(RyEditorHelper& list) {
  using In = Column<RyAttribute>;
  Columns<RyAttribute> all;
  if (hasMarkColumn(list.kind())) {
    all.push_back(In::check(list.kind().marks.front().heading, list.isMarked()));
  }
  if (list.kind().hasNames) all.push_back(nameColumn(list));
  if (list.handler()) {
    all.push_back(In::pictured(
        u"Status", [&list](RyAttribute& element) { return iconOf(list.getStatus(element)); }));
  }
  return all;
}

}  // namespace

// A list

ElementPane::ElementPane(RyEditorHelper& list)
    : list_(list), grid_(list.context(), [&list] { return list.size(); }) {
  grid_.onEdited = [this](int row) {
    if (RyAttribute* const element = list_.getElement(row)) list_.noteChange(*element);
  };
  if (list.kind().hasListButtons) {
    grid_.onInsert = [this] { list_.kind().offersNew ? add() : copy(grid_.getCurrentRow()); };
    grid_.onDelete = [this] {
      if (grid_.getCurrentColumn() == names_.value_or(0)) remove(grid_.getCurrentRow());
    };
  }
  if (list.kind().edit) {
    grid_.onDoubleClick = [this] { list_.editElement(grid_.getCurrentRow()); };
  }
}

Layout ElementPane::content() {
  std::vector<BoundColumn> columns = boundTo(list_, usualColumns(list_));
  if (list_.kind().columns) {
    for (BoundColumn& column : list_.kind().columns(list_)) columns.push_back(std::move(column));
  }
  if (list_.templates()) {
    columns.push_back(boundTo<RyAttribute>(list_, {storageColumn(list_)}).front());
  }
  const auto names = std::ranges::find(columns, u"Name", headingOf);
  if (names != columns.end()) names_ = static_cast<int>(names - columns.begin());
  grid_.setColumns(std::move(columns));
  return column(place(grid_).grow(), buttons());
}

void ElementPane::goTo(int row) {
  grid_.refresh();
  if (row >= grid_.getNoOfRows()) --row;
  if (row >= 0) grid_.setCurrentCell({std::max(grid_.getCurrentColumn(), 0), row});
  grid_.focus();
}

// What the user types now is its name.
void ElementPane::goToNew() {
  goTo(list_.size() - 1);
  if (names_) grid_.setCurrentCell({*names_, grid_.getCurrentRow()});
}

void ElementPane::add() {
  if (list_.list() && addElement()) goToNew();
}

void ElementPane::copy(int row) {
  if (list_.getElement(row) && copyElement(row)) goToNew();
}

void ElementPane::remove(int row) {
  if (list_.getElement(row) && list_.canDelete() && list_.deleteElement(row)) goTo(row);
}

void ElementPane::select(TextView name) {
  const int row =
      list_.list() ? list_.list()->getElementList().getIndexByName(name, app::Match::exact) : -1;
  grid_.refresh();
  if (row >= 0) grid_.setCurrentCell({0, row});
}

bool ElementPane::addElement() {
  if (!list_.templates()) return list_.addElement();
  const app::KlBAListItemObList& own = list_.list()->getElementList();
  RyAddElementDialog dialog(list_.context(), {own, list_.templates()->elements()},
                            list_.makeNewName());
  if (!dialog.doModalWithFont()) return false;
  const RyAttribute* const chosen = dialog.getTemplate();
  return chosen ? list_.addTemplate(*chosen) : list_.addElement(dialog.getName());
}

bool ElementPane::copyElement(int row) {
  if (!list_.templates()) return list_.copyElement(row);
  app::KlBAListItemObList& own = list_.list()->getElementList();
  const Text& source = list_.getElement(row)->getName();
  RyCopyDialog dialog(list_.context(), {own, list_.templates()->elements()}, source,
                      own.makeUniqueName(source));
  return dialog.doModalWithFont() && list_.copyElement(row, dialog.getName());
}

Layout ElementPane::rowButton(Icon icon, int toolTip, std::function<bool(int)> applies,
                              std::function<void(int)> act, TextView keys) {
  return iconButton(icon, list_.context().textOf(toolTip, list_.kind().type),
                    [=, this] { act(grid_.getCurrentRow()); })
      .keys(keys)
      .enabledIf([=, this] { return applies(grid_.getCurrentRow()); });
}

Layout ElementPane::buttons() {
  const ElementKind& kind = list_.kind();
  const ElementKind::Texts& texts = kind.texts;
  const auto exists = [this](int row) { return list_.getElement(row) != nullptr; };
  const auto move = [this](int by) {
    return [=, this](int row) {
      if (list_.moveElement(row, row + by)) goTo(row + by);
    };
  };
  const auto canMove = [this](int by) {
    return [=, this](int row) { return list_.canMove(row, row + by); };
  };
  std::vector<Layout> all;
  if (kind.hasListButtons && kind.offersNew) {
    all.push_back(rowButton(
        Icon::add, texts.add, [this](int) { return list_.list() != nullptr; },
        [this](int) { add(); }, u"Ins"));
  }
  if (kind.hasListButtons) {
    all.push_back(rowButton(Icon::copy, texts.copy, exists, [this](int row) { copy(row); }));
    all.push_back(rowButton(
        Icon::remove, texts.remove, [=, this](int row) { return exists(row) && list_.canDelete(); },
        [this](int row) { remove(row); }, u"Del"));
  }
  if (kind.edit) {
    const auto edit = [this](int row) {
      list_.editElement(row);
      goTo(row);
    };
    all.push_back(rowButton(Icon::edit, texts.edit, exists, edit, u"Alt+Enter"));
  }
  if (kind.hasListButtons) {
    all.push_back(rowButton(Icon::up, texts.up, canMove(-1), move(-1)));
    all.push_back(rowButton(Icon::down, texts.down, canMove(1), move(1)));
  }
  if (kind.appliesToAll) {
    all.push_back(grid_.applyToAllButton(list_.context().textOf(kApplyToAll, kind.type)));
  }
  if (kind.buttons) {
    for (Layout& button : kind.buttons(list_)) all.push_back(std::move(button));
  }
  return toolbar(std::move(all));
}

// The dialog

RyAssignmentDialog::RyAssignmentDialog(EditContext& context, ElementKind kind, Text selected)
    : KlBADialog(context.dialog, context.textOf(kind.caption, kind.type), kind.dialog,
                 {.apply = true, .help = true, .textCategory = kind.textCategory}),
      editing_(context),
      list_(context, std::move(kind)),
      pane_(list_),
      selected_(std::move(selected)) {
  suppliedId = list_.kind().caption;
  for (const ElementDetail& detail : list_.kind().details) {
    details_.push_back(std::make_unique<OwnedPane>(
        context, detail.kind(), [this] { return pane_.getCurrent(); }, detail.list, &list_));
  }
}

Layout RyAssignmentDialog::content() {
  const auto titled = [this](ElementPane& pane) {
    return group(editing_.textOf(kElements, pane.list().kind().type), pane.content().grow()).grow();
  };
  std::vector<Layout> all;
  if (details_.empty()) {
    all.push_back(pane_.content().grow());
  } else {
    all.push_back(titled(pane_).suppliedAs(kElements));
    for (const auto& detail : details_) all.push_back(titled(detail->pane));
  }
  if (list_.kind().sample) all.push_back(group(u"Preview", Layout(list_.kind().sample(pane_))));
  pane_.select(selected_);
  first_ = pane_.getCurrent() ? pane_.getCurrent() : list_.getElement(0);
  // Where none is selected the first row has become the current one by itself. A click chooses it.
  if (first_ && first_->getName() != selected_) {
    pane_.grid().onClick = [this] { first_ = nullptr; };
  }
  list_.onReplace = [this](const RyAttribute& former, const RyAttribute* next) {
    if (first_ == &former) first_ = next;
  };
  return column(std::move(all));
}

// The program may have added elements above the current one.
bool RyAssignmentDialog::commit() {
  const RyAttribute* const current = pane_.getCurrent();
  if (!editing_.followProgram()) return false;
  if (!list_.commit()) return true;
  editing_.noteCommitted();
  const int row = current ? list_.list()->indexOf(*current) : -1;
  if (row >= 0 && current != pane_.getCurrent()) {
    pane_.grid().refresh();
    pane_.grid().setCurrentCell({pane_.grid().getCurrentColumn(), row});
  }
  return true;
}

// What was committed from within can't be taken back.
void RyAssignmentDialog::refresh() {
  if (editing_.hasCommitted() && !hasApplied()) noteApplied();
  const RyAttribute* const current = pane_.getCurrent();
  if (current && current != first_) first_ = nullptr;  // the user may come back to it
  KlBADialog::refresh();
}

DialogOutcome RyAssignmentDialog::administer() {
  const bool isConfirmed = doModalWithFont();
  DialogOutcome outcome{.changed = editing_.hasCommitted()};
  const RyAttribute* const current = pane_.getCurrent();
  if (!isConfirmed || !current || current == first_) return outcome;
  const RyAttribute* const original = editing_.origins.find(*current);  // the program may rename it
  if (original) outcome.chosen = original->getName();
  return outcome;
}

}  // namespace ui
