/*
 * Lets the user edit a list of elements on a working copy and writes it back to the chart in one
 * step. Three states are kept: the handler's originals, the working list, and former_, a snapshot
 * of the originals from the last commit; origins links their elements. Comparing with the snapshot
 * shows what the user has changed, while differences between snapshot and originals are the
 * program's doing. commit() merges both, replaces the originals and takes a new snapshot. A list
 * of parts has no copy of its own: it works on its owner's list and reports changes to the list
 * that the owner is in.
 */
#include "ui/elements/base/editor_helper.h"

#include <algorithm>

#include "app/appearance/visitor_pictures.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/texts/refusal_text.h"
#include "app/chart_view.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/element_usage.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/symbolic_names.h"
#include "ui/elements/base/templates.h"

namespace ui {
namespace {

using app::RyAttribute;
using app::RyHandler;

enum RefusalText {
  kStandardStays = 14612,
  kElementIsEssential = 14652,
  kNoRoom = 14639,
};

RyAttribute& asAttribute(const std::unique_ptr<app::KlBAListItemObject>& element) {
  return static_cast<RyAttribute&>(*element);
}

}  // namespace

// For a list of the chart itself, which needs a handler for its type. copyOfOriginals() reads
// kind_ and handler_, so both have to be declared before working_: members are initialized in the
// order of their declaration.
RyEditorHelper::RyEditorHelper(EditContext& context, ElementKind kind)
    : context_(context),
      kind_(std::move(kind)),
      handler_(handlerOf(context.chart, kind_.type)),
      working_(copyOfOriginals()),
      templates_(Templates::open(context, *working_)) {
  // The chart stores marks by name. They are resolved in the working list before noteCommitted(),
  // which translates them into elements of the snapshot.
  for (const ElementMark& mark : kind_.marks) {
    marked_.emplace_back(static_cast<RyAttribute*>(
        working_->getElementList().getObjectByName(mark.read(context.chart), app::Match::exact)));
  }
  noteCommitted();
  context_.opened(*this);
}

// For the parts of an owner. With neither working_ nor former_, such a list cannot be committed
// itself; its changes go along with the owner's.
RyEditorHelper::RyEditorHelper(EditContext& context, ElementKind kind, Owner owner,
                               std::function<RyHandler&(RyAttribute&)> listOf,
                               RyEditorHelper* ownersList)
    : context_(context),
      kind_(std::move(kind)),
      owner_(std::move(owner)),
      listOf_(std::move(listOf)),
      ownersList_(ownersList) {}

RyEditorHelper::~RyEditorHelper() {
  // Only lists with a working copy were announced to the context.
  if (working_) context_.closed(*this);
}

std::unique_ptr<RyHandler> RyEditorHelper::copyOfOriginals() const {
  return kind_.copyList ? kind_.copyList(*handler_) : DetachedList::copyOf(*handler_);
}

// The working list is now as that of the chart.
void RyEditorHelper::noteCommitted() {
  changed_.clear();
  former_ = copyOfOriginals();
  // The links have to be set before the marks are translated, since findFormer() depends on them.
  context_.origins.noteLists(*handler_, *working_, *former_);
  formerMarked_.clear();
  for (const auto& marked : marked_) {
    formerMarked_.push_back(marked.get() ? context_.origins.findFormer(*marked.get()) : nullptr);
  }
}

RyHandler* RyEditorHelper::list() const {
  if (working_) return working_.get();
  // The owner is asked for each time, since an edit may have replaced it by its copy. Without an
  // owner there is no list.
  RyAttribute* const owner = owner_();
  return owner ? &listOf_(*owner) : nullptr;
}

// Callers pass rows just outside the list as well, such as -1 from deleteElement() for the row
// before the first, and take null to mean that there is none.
RyAttribute* RyEditorHelper::getElement(int row) const {
  RyHandler* const own = list();
  return own ? static_cast<RyAttribute*>(own->getElementList().getObjectByIndex(row)) : nullptr;
}

// What has changed

void RyEditorHelper::noteChangeOfList() {
  ++revision_;
  if (ownersList_) ownersList_->noteChange(*getOwner());
}

// Only the outermost list keeps changed_. A list of parts passes the change on as one of its
// owner. A setting that goes from 2 to 3 and back to 2 takes the element out of changed_ again,
// whereas a new element has no former state and stays in it.
void RyEditorHelper::noteChange(RyAttribute& element) {
  noteChangeOfList();
  if (ownersList_) return;
  const RyAttribute* const former = context_.origins.findFormer(element);
  const bool isSame = former && element.hasSameSettings(*former);
  isSame ? void(changed_.erase(&element)) : void(changed_.insert(&element));
}

RyEditorHelper::Status RyEditorHelper::getStatus(RyAttribute& element) const {
  if (!changed_.contains(&element)) return Status::unchanged;
  return context_.origins.findFormer(element) ? Status::modified : Status::added;
}

bool RyEditorHelper::isModified() const {
  if (!changed_.empty() || size() != former_->size()) return true;
  if (templates_ && !templates_->isWritten(*working_)) return true;
  // Finds changes of order, which touch neither changed_ nor the size. With "A, B" in the snapshot
  // and "B, A" here, row 0 leads to the former "B" where "A" is expected.
  for (int row = 0; row < size(); ++row) {
    const auto* const former = former_->getElementList().getObjectByIndex(row);
    if (context_.origins.findFormer(*getElement(row)) != former) return true;
  }
  for (int mark = 0; mark < std::ssize(marked_); ++mark) {
    if (hasUserMarked(mark)) return true;
  }
  return false;
}

// The list

Text RyEditorHelper::makeNewName() const {
  const Text name = context_.textOf(kind_.texts.newName, kind_.type);
  return list()->getElementList().makeUniqueName(app::replaceAll(name, u" ", {}));
}

bool RyEditorHelper::hasRoom() const {
  const int most = list()->getMaximumElementCount();
  // refuse() returns false after its message, so a full list ends the expression with that result.
  return most == RyHandler::kNoLimit || size() < most ||
         context_.refuse(kNoRoom, kind_.type, {app::toText(most)});
}

// prepareNew comes before the element is registered, so what it sets belongs to the new element
// from the start.
bool RyEditorHelper::append(std::unique_ptr<RyAttribute> element) {
  RyAttribute& added = list()->addElement(std::move(element));
  if (kind_.prepareNew) kind_.prepareNew(*this, added);
  context_.origins.noteNew(added);
  noteChange(added);
  return true;
}

bool RyEditorHelper::addElement(TextView name) {
  // The order matters: list() may be null, and the conditions after it need one.
  return list() && hasRoom() && mayChangeList() &&
         append(list()->newElementWithDefaults(name.empty() ? makeNewName() : Text(name),
                                               kind_.subType));
}

bool RyEditorHelper::addTemplate(const RyAttribute& element) {
  if (!hasRoom() || !mayChangeList()) return false;
  append(list()->cloneElement(element));
  // The element just appended is expected in the last row. A list to which templates are added
  // needs templates_.
  templates_->setTemplate(*getElement(size() - 1), true);
  return true;
}

bool RyEditorHelper::copyElement(int row, TextView name) {
  const RyAttribute* const source = getElement(row);
  if (!source || !hasRoom() || !mayChangeList()) return false;
  std::unique_ptr<RyAttribute> copy = list()->cloneElementNamed(
      *source,
      name.empty() ? list()->getElementList().makeUniqueName(source->getName()) : Text(name));
  copy->setIDString({});  // the copy of the standard element is none
  return append(std::move(copy));
}

// The refusals come first, and nothing is changed until all of them have been passed.
bool RyEditorHelper::deleteElement(int row) {
  RyAttribute* const element = getElement(row);
  if (!element || !canDelete()) return false;
  const Text& name = element->getName();
  if (name == app::kStandardId) return context_.refuse(kStandardStays, kind_.type);
  if (!canEditName(*element)) {
    return context_.refuse(kElementIsEssential, kind_.type, {name});
  }
  if (element->getIDString() == app::kStandardId) {
    return context_.refuse(kStandardStays, kind_.type);
  }
  if (!mayChangeList() || (kind_.mayRemove && !kind_.mayRemove(*this, row))) return false;
  if (const Text user = context_.findUser(*element, getOwner()); !user.empty()) {
    app::KlBAMessenger::showError(user);
    return false;
  }
  RyAttribute* const following = getElement(row + 1);
  // In the rows "A, B, C", "C" follows a deleted "B", and "B" follows a deleted "C". When the only
  // element goes, next is null. A mark that is required moves on to that neighbour, and other
  // marks are cleared.
  RyAttribute* const next = following ? following : getElement(row - 1);
  for (int mark = 0; mark < std::ssize(marked_); ++mark) {
    if (marked_[mark].get() != element) continue;
    marked_[mark] = kind_.marks[mark].isRequired ? next : nullptr;
  }
  if (onReplace) onReplace(*element, next);
  if (following && kind_.exchangePlaces) kind_.exchangePlaces(*element, *following);
  // The program may begin to use it, by its former name.
  if (const RyAttribute* const former = context_.origins.findFormer(*element)) {
    // If "A" was renamed to "B" and is now deleted, the noted rename becomes "A" to "A", so that
    // the document keeps the former name.
    context_.correctRename(
        {kind_.type, name, former->getName(), getOwner() ? getOwner()->getName() : Text()});
  }
  // changed_ holds plain pointers, so the entry has to go before the element does; a later element
  // might get the same address.
  changed_.erase(element);
  list()->deleteElement(*element);
  noteChangeOfList();
  return true;
}

bool RyEditorHelper::canMove(int from, int to) const {
  // Both rows have to hold an element that may move, since moving exchanges the two. Those in
  // between stay where they are.
  const auto moves = [this](const RyAttribute* element) {
    return element && !(kind_.keepsPlace && kind_.keepsPlace(*element));
  };
  return moves(getElement(from)) && moves(getElement(to));
}

bool RyEditorHelper::moveElement(int from, int to) {
  if (!canMove(from, to) || !mayChangeList()) return false;
  if (kind_.exchangePlaces) kind_.exchangePlaces(*getElement(from), *getElement(to));
  list()->getElementList().swapObjects(from, to);
  noteChangeOfList();
  return true;
}

bool RyEditorHelper::editElement(int row) {
  RyAttribute* const element = getElement(row);
  if (!element || !kind_.edit) return false;
  // The user edits a clone, so cancelling leaves the element as it was; discard() then drops the
  // renames noted during the edit.
  std::unique_ptr<RyAttribute> copy = list()->cloneElement(*element);
  copy->setElementType(element->getElementType());
  {
    EditContext::EditedCopy editing(context_, *element, *copy);
    if (!kind_.edit(*this, *copy)) return editing.discard(), false;
  }
  // The block above has ended, so the context no longer refers to the copy. Marks, listeners and
  // templates have to be moved over while both elements still exist, as replaceElement() takes the
  // copy.
  for (auto& marked : marked_) {
    if (marked.get() == element) marked = copy.get();
  }
  if (onReplace) onReplace(*element, copy.get());
  changed_.erase(element);
  if (templates_) templates_->replaced(*element, *copy);
  noteChange(list()->replaceElement(*element, std::move(copy)));
  return true;
}

bool RyEditorHelper::canEditName(const RyAttribute& element) const {
  return !list()->isNameFixed(element.getName()) && !(kind_.isFixed && kind_.isFixed(element));
}

// Keeping the present name succeeds without a change. Unless the kind renames its users, an
// element in use is refused, because they would go on naming it by the old name.
bool RyEditorHelper::renameElement(RyAttribute& element, TextView name) {
  if (!canEditName(element)) return false;
  const Text former = element.getName();
  if (name == former) return true;
  if (name.empty()) return context_.refuse(kind_.texts.nameRequired, kind_.type);
  if (list()->getElementList().isNameInUse(name, app::Match::exact)) {
    return context_.refuse(kind_.texts.nameNotUnique, kind_.type, {name});
  }
  if (kind_.acceptsName && !kind_.acceptsName(*this, name)) return false;
  if (!kind_.renamesUsers) {
    if (const Text user = context_.findUser(element, getOwner()); !user.empty()) {
      app::KlBAMessenger::showError(user);
      return false;
    }
  }
  const EditContext::Rename rename = giveName(element, name);
  // Only an element with an original is known outside this context, so the rename of a new one
  // need not be replayed.
  if (context_.origins.find(element)) context_.noteRename(rename);
  return true;
}

// Renames without the checks of renameElement(), also for avoidNamesOfProgram(). The old name is
// saved before setName() because the copies, the kind's callback and the caller need it.
EditContext::Rename RyEditorHelper::giveName(RyAttribute& element, TextView name) {
  const EditContext::Rename rename{kind_.type, element.getName(), Text(name),
                                   getOwner() ? getOwner()->getName() : Text()};
  context_.renameInCopies(rename);
  element.setName(name);
  if (kind_.renamed) kind_.renamed(element, rename.from);
  noteChange(element);
  return rename;
}

// Marks

bool RyEditorHelper::hasUserMarked(int mark) const {
  const RyAttribute* const marked = marked_[mark].get();
  const RyAttribute* const former = marked ? context_.origins.findFormer(*marked) : nullptr;
  // The last condition is for a new element: it has no former state, so if nothing was marked
  // before, both pointers are null although the user has set a mark.
  return former != formerMarked_[mark] || (marked && !former);
}

ValueOf<bool> RyEditorHelper::isMarked(int mark) {
  return [this, mark](RyAttribute& element) -> Value<bool> {
    return {[&, mark] { return getMarked(mark) == &element; },
            [&, mark](bool on) {
              // A required mark can only be moved by setting it on another element, not switched
              // off.
              if (!on && kind_.marks[mark].isRequired) return;
              marked_[mark] = on ? &element : nullptr;
              ++revision_;
            }};
  };
}

// What the program has done meanwhile

void RyEditorHelper::handleUsageInFormers(app::KlBAElementUsageDescriptor& usage) const {
  former_->getElementList().handleElementUsage(usage);
}

// Whether it will have that name when the list follows the program.
bool RyEditorHelper::isNameKept(const RyAttribute& element) const {
  const RyAttribute* const former = context_.origins.findFormer(element);
  // A new element keeps its name, and so does one that the user has renamed. Otherwise the name
  // counts as kept only if the original has gone and the user has changed the element's settings.
  if (!former || element.getName() != former->getName()) return true;
  return !context_.origins.find(element) && !element.hasSameSettings(*former);
}

// Those that the user gave to other elements have to be different ones.
void RyEditorHelper::avoidNamesOfProgram() {
  app::KlBAListItemObList& own = working_->getElementList();
  app::KlBAListItemObList& originals = handler_->getElementList();
  for (const auto& original : originals) {
    const RyAttribute* const former = context_.origins.findFormer(asAttribute(original));
    // Only names that are new since the snapshot can collide, either because the program renamed
    // the element or because it added it.
    if (former && former->getName() == original->getName()) continue;
    auto* const other =
        static_cast<RyAttribute*>(own.getObjectByName(original->getName(), app::Match::exact));
    if (!other || !isNameKept(*other) || context_.origins.find(*other) == original.get()) continue;
    Text name = other->getName();
    // The name has to be free in both lists. One that is made unique in the first may be taken in
    // the second, so this goes on until neither has it.
    while (own.isNameInUse(name) || originals.isNameInUse(name)) {
      name = (own.isNameInUse(name) ? own : originals).makeUniqueName(name);
    }
    // If the user renamed "X" to "A" and the program has an "A" of its own by now, the noted
    // rename becomes "X" to the new name. The replay then never gives the document a second "A".
    context_.correctRename(giveName(*other, name));
  }
}

std::vector<const RyAttribute*> RyEditorHelper::marksOfChart() const {
  std::vector<const RyAttribute*> all;
  for (const ElementMark& mark : kind_.marks) {
    all.push_back(static_cast<const RyAttribute*>(
        handler_->getElementList().getObjectByName(mark.read(context_.chart), app::Match::exact)));
  }
  return all;
}

// The program names them by now, which it did not when the user removed them.
std::vector<const RyAttribute*> RyEditorHelper::removedButUsed() const {
  const Origins& origins = context_.origins;
  std::unordered_set<const RyAttribute*> kept;
  // New elements add null here, which does no harm, since only addresses of originals are looked
  // up.
  for (int row = 0; row < size(); ++row) kept.insert(origins.find(*getElement(row)));
  const std::vector<const RyAttribute*> marks = marksOfChart();
  std::vector<const RyAttribute*> used;
  for (const auto& listed : handler_->getElementList()) {
    RyAttribute& original = asAttribute(listed);
    const RyAttribute* const former = origins.findFormer(original);
    // An original without a former state was added by the program and not removed by the user. One
    // in kept still has its element in the working list.
    if (!former || kept.contains(&original)) continue;
    // Another one may have its name now.
    if (working_->getElementList().isNameInUse(original.getName(), app::Match::exact)) continue;
    bool isUsed = !context_.findUser(original).empty();
    for (std::size_t mark = 0; mark < marks.size(); ++mark) {
      // A mark counts as use only if the program has set it since the snapshot. If it was there
      // before, the user removed the element in spite of it.
      isUsed |= marks[mark] == &original && formerMarked_[mark] != former;
    }
    if (isUsed) used.push_back(&original);
  }
  return used;
}

void RyEditorHelper::followProgram(const std::vector<const RyAttribute*>& marksOfChart,
                                   const std::vector<const RyAttribute*>& used) {
  // This has to be determined before follow() changes the lists, as it compares the marks with
  // their former elements.
  std::vector<bool> isUsers;
  for (int mark = 0; mark < std::ssize(marked_); ++mark) isUsers.push_back(hasUserMarked(mark));
  context_.origins.follow(*handler_, *working_, *former_, used);
  context_.followRenames();
  ++revision_;
  for (int mark = 0; mark < std::ssize(marked_); ++mark) {
    // A mark set by the user stays, except a required one whose element has gone. All others are
    // taken from the chart, by way of the original that the working element stands for.
    const bool isMissing = kind_.marks[mark].isRequired && !marked_[mark].get();
    if (isUsers[mark] && !isMissing) continue;
    marked_[mark] = nullptr;
    for (int row = 0; marksOfChart[mark] && row < size(); ++row) {
      RyAttribute* const element = getElement(row);
      if (context_.origins.find(*element) == marksOfChart[mark]) marked_[mark] = element;
    }
  }
}

// The commit

app::KlBAListItemObList::Elements RyEditorHelper::replaceOriginals() {
  // All clones are made before the originals are taken out, since the section names and takeOver
  // still read from them. New elements have no original and start with an empty section name.
  std::vector<std::unique_ptr<RyAttribute>> elements;
  for (int row = 0; row < size(); ++row) {
    const RyAttribute& own = *getElement(row);
    RyAttribute& element = *elements.emplace_back(handler_->cloneElement(own));
    RyAttribute* const original = context_.origins.find(own);
    element.setSectionName(original ? original->getSectionName() : Text());
    if (kind_.takeOver && original) kind_.takeOver(context_.chart, element, *original);
  }
  app::KlBAListItemObList::Elements former = handler_->takeElements();
  for (auto& element : elements) handler_->addElement(std::move(element));
  return former;
}

// Does nothing and answers false when there is nothing to write. The names are made distinct
// first, and the marks and removed elements are determined while the document still has its old
// names. Only then are the renames replayed, the program's changes merged and the originals
// replaced.
bool RyEditorHelper::commit() {
  if (!isModified()) return false;
  app::RyBarChart& chart = context_.chart;
  const bool changesFields = app::isPartOfDataStructure(kind_.type);
  const app::VisitorPictures pictures(chart);
  auto verdict = app::VisitorPictures::Change::allowed;
  app::KlBAListItemObList::Elements former;  // the chart shows them until the suspension ends
  avoidNamesOfProgram();
  const std::vector<const RyAttribute*> marks = marksOfChart();
  const std::vector<const RyAttribute*> used = removedButUsed();
  const auto replace = [&] {
    context_.replayRenames();
    followProgram(marks, used);
    // The chart has to let go of the old elements while they are still in the handler; the new
    // ones are shown at the end of this function.
    if (kind_.takeOut) {
      kind_.takeOut(chart, *handler_);
    } else {
      for (const auto& element : handler_->getElementList()) {
        handler_->releaseChartObjects(asAttribute(element), chart);
      }
    }
    app::KlBAIniFile ini(context_.holder());
    former = replaceOriginals();
    if (!changesFields) verdict = pictures.judge(chart);
    // The marks are written by name, after followProgram() has settled both the marked elements
    // and their names.
    for (std::size_t mark = 0; mark < marked_.size(); ++mark) {
      const RyAttribute* const marked = marked_[mark].get();
      kind_.marks[mark].write(chart, ini, marked ? marked->getName() : Text());
    }
    handler_->writeSettings(ini);
    context_.holder().invalidateReferenceElements(kind_.type);
    kind_.putBack ? kind_.putBack(chart, *handler_) : handler_->updateChart(chart);
  };
  chart.updates().whileSuspended([&] {
    changesFields ? withFieldsByName(context_.project(), replace) : replace();
    // For parts of the data structure, the pictures are judged only after withFieldsByName() has
    // returned, but still before the updates resume.
    if (changesFields) verdict = pictures.judge(chart);
  });
  chart.updates().updatePanes(app::PaneUpdate::rows);
  if (templates_) templates_->write(*working_);
  // The originals are new objects now, so the snapshot and the links have to be renewed; the next
  // comparison starts from here.
  noteCommitted();
  // The message is all that follows from this verdict: the changes stay written, and the result is
  // still true.
  if (verdict == app::VisitorPictures::Change::refused)
    app::KlBAMessenger::showError(context_.holder().getText(app::RefusalText::closedPicture));
  return true;
}

}  // namespace ui
