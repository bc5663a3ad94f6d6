#pragma once

#include <vector>

#include "app/data/field_reference.h"
#include "ui/controls/dialog/dialog.h"
#include "ui/elements/base/columns.h"
#include "ui/elements/base/origins.h"

namespace app {
class RyBarChart;
class RyHandler;
class RyMultiProject;
}  // namespace app

namespace ui {

class RyEditorHelper;

// The chart's list of the elements of that type; null when it has none.
app::RyHandler* handlerOf(app::RyBarChart& chart, app::ElementType type);

// What the lists and dialogs have in common that are committed together. A dialog that is opened
// from within one of them, and commits on its own, has a context of its own with that one as outer.
class EditContext {
 public:
  EditContext(const DialogContext& dialog, app::RyBarChart& chart, EditContext* outer = nullptr)
      : dialog(dialog), chart(chart), outer_(outer) {}
  EditContext(const EditContext&) = delete;

  const DialogContext& dialog;
  app::RyBarChart& chart;
  Origins origins;

  app::RyGlobalDataHolder& holder() const { return dialog.holder; }
  app::RyMultiProject& project() const;

  // ---- Texts, with the words for that type of element and with values in their places

  Text textOf(int textId, app::ElementType type, std::initializer_list<TextView> values = {}) const;
  // A message box. False, so that it can be returned.
  bool refuse(int textId, app::ElementType type, std::initializer_list<TextView> values = {}) const;
  bool ask(int textId, app::ElementType type, std::initializer_list<TextView> values = {}) const;

  // ---- Other elements, for the columns that name them

  // The names of the elements of that type, as they are in this context.
  Choices<Text> names(app::ElementType type);
  // Of the filters for nodes or for links, with "<always>" and, if it is offered, "<never>".
  enum class Never { offered, leftOut };
  Choices<Text> filterNames(app::TableKind table, Never never = Never::offered);
  // Columns that offer elements of another list note them here: the user may choose one, and the
  // program then rename or remove it. `owner` is the element that has the list.
  const app::KlBAListItemObList& offer(const app::KlBAListItemObList& list,
                                       const app::RyAttribute* owner = nullptr);
  // Opens the dialog of that kind, which commits on its own, and answers the name that the user has
  // chosen instead of the present one. That follows when its element is renamed there.
  // `subType` is that of new elements.
  std::optional<Text> administrate(app::ElementType type, Text& present,
                                   int subType = app::kNoSubType);
  // The press of a button beside such a name: `choice(…).button(context.chooser(type, value))`
  // With `among`, others of that type are not taken.
  template <class Row>
  std::function<bool(Row&)> chooser(app::ElementType type,
                                    std::type_identity_t<std::function<Value<Text>(Row&)>> value,
                                    std::optional<Choices<Text>> among = {},
                                    int subType = app::kNoSubType) {
    return [=, this](Row& row) {
      Text present = value(row).get();
      const std::optional<Text> chosen = administrate(type, present, subType);
      if (!chosen || (among && !among->contains(*chosen))) return false;
      value(row).set(*chosen);
      return true;
    };
  }

  // ---- Who uses an element

  // Working lists take the place of their handlers' ones, and copies that are being edited that of
  // their elements.
  void opened(RyEditorHelper& list) { lists_.push_back(&list); }
  void closed(RyEditorHelper& list) { std::erase(lists_, &list); }
  class EditedCopy {
   public:
    EditedCopy(EditContext& context, app::RyAttribute& element, app::RyAttribute& copy)
        : context_(context), renameCount_(std::ssize(context.renames_)) {
      context_.copies_.push_back({&element, &copy});
      if (&copy != &element) context_.origins.noteCopy(copy, element);
    }
    ~EditedCopy() { context_.copies_.pop_back(); }
    EditedCopy(const EditedCopy&) = delete;

    // Nothing that was renamed in the copy has to follow.
    void discard() {
      context_.renames_.erase(context_.renames_.begin() + renameCount_, context_.renames_.end());
    }

   private:
    EditContext& context_;
    std::ptrdiff_t renameCount_;
  };

  // The message that names who uses the element; empty when nobody does.
  Text findUser(app::RyAttribute& element, const app::RyAttribute* owner = nullptr);
  // An element is renamed at once in the working copies, and elsewhere when they are committed.
  // Until then all others know it by the name of its original.
  struct Rename {
    app::ElementType type;
    Text from;
    Text to;
    Text owner = {};  // of a data field: its table
  };
  void renameInCopies(const Rename& rename);
  void noteRename(const Rename& rename) { renames_.push_back(rename); }
  void correctRename(const Rename& rename);  // of one that has just been noted
  void replayRenames();                      // in the document, and in the dialogs further out
  // The program may rename what the user has chosen from a list: the copies then name it so, too.
  void followRenames();
  // Before a commit. False when the program has removed what the user has chosen: he has been told,
  // and the copies name nothing there.
  bool followProgram();

  // Something has been written that the outer dialogs can't take back.
  void noteCommitted() { committed_ = true; }
  bool hasCommitted() const { return committed_; }

 private:
  struct Edited {
    const app::RyAttribute* element;
    app::RyAttribute* copy;
  };
  struct PresentName {
    app::ElementType type;
    Text* name;
  };
  struct Offered {  // by a list, from which the user may have chosen it
    app::Watched<app::RyAttribute> element;
    app::ElementType type;
    app::ElementType ownerType;
    Text owner;
    Text name;  // that the copies have for it
  };
  bool isStillThere(const Offered& offered) const;
  void renameEverywhere(const Rename& rename) const;  // in the copies, and in what they were
  void walkFormers(app::KlBAElementUsageDescriptor& usage) const;
  // For dialogs further in, elements count beside their edited copies: the edit may be cancelled.
  enum class Replaced { leftOut, included };
  void walkCopies(app::KlBAElementUsageDescriptor& usage,
                  Replaced replaced = Replaced::leftOut) const;
  const app::KlBAListItemObList* listOf(app::ElementType type) const;

  EditContext* outer_;
  std::vector<RyEditorHelper*> lists_;
  std::vector<Edited> copies_;
  std::vector<Offered> offered_;
  std::optional<PresentName> present_;  // while the dialog is open that may rename its element
  std::vector<Rename> renames_;
  bool committed_ = false;
};

}  // namespace ui
