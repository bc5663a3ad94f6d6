#pragma once

#include <unordered_set>

#include "app/elements/handler.h"
#include "ui/elements/base/element_kind.h"

namespace ui {

class Templates;

// A list of elements while it is edited, without any window. The chart's own elements stay as they
// are until `commit`, which brings them what the user has changed: see `Origins`.
//
// Operations answer whether they have been done; else the user has been told why.
class RyEditorHelper {
 public:
  // Edits a copy of the chart's list.
  RyEditorHelper(EditContext& context, ElementKind kind);
  // Edits in place what an element owns that is a working copy itself: the current one of another
  // list, or the one of an edit dialog. Null: there is none.
  using Owner = std::function<app::RyAttribute*()>;
  RyEditorHelper(EditContext& context, ElementKind kind, Owner owner,
                 std::function<app::RyHandler&(app::RyAttribute&)> listOf,
                 RyEditorHelper* ownersList = nullptr);
  ~RyEditorHelper();
  RyEditorHelper(const RyEditorHelper&) = delete;

  const ElementKind& kind() const { return kind_; }
  EditContext& context() const { return context_; }
  app::RyHandler* handler() const { return handler_; }  // the chart's; null for an owner's list

  app::RyHandler* list() const;  // null without an owner
  int size() const { return list() ? list()->size() : 0; }
  app::RyAttribute* getElement(int row) const;               // null outside of the list
  Templates* templates() const { return templates_.get(); }  // null where there are none
  app::RyAttribute* getOwner() const { return owner_ ? owner_() : nullptr; }
  RyEditorHelper* getOwnersList() const { return ownersList_; }

  bool addElement(TextView name = {});  // at the end; without a name it gets a new one
  bool copyElement(int row, TextView name = {});
  bool addTemplate(const app::RyAttribute& element);
  bool deleteElement(int row);
  bool moveElement(int from, int to);
  bool editElement(int row);  // in its dialog
  bool canEditName(const app::RyAttribute& element) const;
  bool renameElement(app::RyAttribute& element, TextView name);

  // Another element takes the place of one that is edited or removed. Null: none is left.
  std::function<void(const app::RyAttribute& former, app::RyAttribute* next)> onReplace;

  Text makeNewName() const;
  bool hasRoom() const;
  bool canDelete() const { return size() > kind_.leastCount; }
  bool canMove(int from, int to) const;  // to a neighbour's place

  // ---- What has changed

  enum class Status { unchanged, added, modified };
  Status getStatus(app::RyAttribute& element) const;
  bool isModified() const;
  // For a change that does not come from here, as in a cell.
  void noteChange(app::RyAttribute& element);
  int revision() const { return revision_; }  // grows with each change

  // ---- Marks, by their place in the kind

  app::RyAttribute* getMarked(int mark = 0) const { return marked_.at(mark).get(); }
  ValueOf<bool> isMarked(int mark = 0);  // for a column of check boxes

  // ---- The commit

  // In one suspension of the chart. False, and nothing is done, when the user has changed nothing.
  // Then the list is as that of the chart, also where the program has changed that.
  bool commit();
  // What the elements were when they were copied takes part when others are renamed.
  void handleUsageInFormers(app::KlBAElementUsageDescriptor& usage) const;

 private:
  bool mayChangeList() { return !kind_.mayChangeList || kind_.mayChangeList(*this); }
  bool append(std::unique_ptr<app::RyAttribute> element);
  EditContext::Rename giveName(app::RyAttribute& element, TextView name);
  void noteChangeOfList();
  std::unique_ptr<app::RyHandler> copyOfOriginals() const;
  void noteCommitted();
  bool isNameKept(const app::RyAttribute& element) const;
  void avoidNamesOfProgram();
  bool hasUserMarked(int mark) const;
  std::vector<const app::RyAttribute*> marksOfChart() const;
  std::vector<const app::RyAttribute*> removedButUsed() const;
  void followProgram(const std::vector<const app::RyAttribute*>& marksOfChart,
                     const std::vector<const app::RyAttribute*>& used);
  app::KlBAListItemObList::Elements replaceOriginals();

  EditContext& context_;
  const ElementKind kind_;
  app::RyHandler* handler_ = nullptr;
  std::unique_ptr<app::RyHandler> working_;
  std::unique_ptr<app::RyHandler> former_;  // the chart's list when it was copied
  std::unique_ptr<Templates> templates_;
  Owner owner_;
  std::function<app::RyHandler&(app::RyAttribute&)> listOf_;
  RyEditorHelper* ownersList_ = nullptr;

  std::vector<app::Watched<app::RyAttribute>> marked_;
  std::vector<const app::RyAttribute*> formerMarked_;
  std::unordered_set<const app::RyAttribute*> changed_;  // by the user
  int revision_ = 0;
};

// Whose rows are the elements of the list.
template <class Element>
std::vector<BoundColumn> boundTo(RyEditorHelper& list, const Columns<Element>& columns) {
  return bound<Element>(columns,
                        [&list](int row) { return static_cast<Element*>(list.getElement(row)); });
}

template <class Element>
std::function<std::vector<BoundColumn>(RyEditorHelper&)> columnsOf(
    Columns<Element> (*describe)(RyEditorHelper&)) {
  return [describe](RyEditorHelper& list) { return boundTo(list, describe(list)); };
}

}  // namespace ui
