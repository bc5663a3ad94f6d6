#pragma once

#include "ui/elements/base/edit_context.h"

namespace app {
class KlBAIniFile;
}

namespace ui {

class ElementPane;

// One element of a list that something else names, such as the current time scale. It stays the one
// while elements are moved and renamed.
struct ElementMark {
  std::function<Text(app::RyBarChart&)> read;
  std::function<void(app::RyBarChart&, app::KlBAIniFile&, TextView name)> write;
  bool isRequired = true;          // there is always one
  TextView heading = u"Selected";  // of its column in front; empty: the kind has one of its own
};

// Another list of the dialog: what the current element of this one owns.
struct ElementKind;
struct ElementDetail {
  ElementKind (*kind)();
  std::function<app::RyHandler&(app::RyAttribute& owner)> list;
};

// All that is special about the elements of one type where they are administered. What is left out
// is what most of them do.
struct ElementKind {
  app::ElementType type;
  int subType = app::kNoSubType;  // of new elements
  // `columnsOf(describe)`, with a function that answers Columns<Element>.
  std::function<std::vector<BoundColumn>(RyEditorHelper&)> columns = {};

  DialogId dialog = DialogId::elements;
  int caption = 14629;   // "{Administrate} {Elements}"
  int textCategory = 0;  // see KlBADialog::Options

  // ---- What can be done with them

  bool hasNames = true;        // a column for them
  bool hasListButtons = true;  // add, copy, remove, up and down
  bool offersNew = true;       // the first of them
  int leastCount = 0;
  bool appliesToAll = false;  // a button copies the current cell to all rows
  // Whether they can neither be removed nor renamed.
  std::function<bool(const app::RyAttribute&)> isFixed = {};
  // Neither does it move, nor another one across it.
  std::function<bool(const app::RyAttribute&)> keepsPlace = {};
  // May refuse, after telling why.
  std::function<bool(RyEditorHelper&, TextView name)> acceptsName = {};
  // Those that name an element follow when it is renamed. Otherwise one that is used can't be.
  bool renamesUsers = false;
  std::function<void(RyEditorHelper&, app::RyAttribute&)> prepareNew = {};  // added or copied
  std::function<void(app::RyAttribute&, TextView former)> renamed = {};
  // May refuse, after telling why.
  std::function<bool(RyEditorHelper&, int row)> mayRemove = {};
  // The same for adding, removing and moving.
  std::function<bool(RyEditorHelper&)> mayChangeList = {};
  // What belongs to the places of the list, not to its elements, such as the start of a section.
  // Two neighbours exchange it when they change places, and before the first of them is removed.
  std::function<void(app::RyAttribute&, app::RyAttribute&)> exchangePlaces = {};
  // A dialog for a copy of one element. True: it takes the place of the element.
  std::function<bool(RyEditorHelper&, app::RyAttribute& copy)> edit = {};
  // Further buttons below the list.
  std::function<std::vector<Layout>(RyEditorHelper&)> buttons = {};

  std::vector<ElementMark> marks = {};  // the first has a column in front
  std::vector<ElementDetail> details = {};
  // Below the list: see `RyPreview`.
  std::function<std::shared_ptr<Control>(ElementPane&)> sample = {};

  // The working copy of the chart's list, where its elements need such a list around them.
  std::function<std::unique_ptr<app::RyHandler>(const app::RyHandler&)> copyList = {};

  // ---- The commit. The defaults are those of the public collections.

  std::function<void(app::RyBarChart&, app::RyHandler&)> takeOut = {};
  std::function<void(app::RyBarChart&, app::RyHandler&)> putBack = {};
  // A new element of the chart takes over from the one that it replaces what is no configuration,
  // such as records.
  std::function<void(app::RyBarChart&, app::RyAttribute& element, app::RyAttribute& original)>
      takeOver = {};

  // ---- Texts in the place of the usual ones

  struct Texts {
    int newName = 14601;  // "New{Element}"
    int add = 14621;
    int copy = 14623;
    int remove = 14624;
    int edit = 14622;
    int up = 14625;
    int down = 14626;
    int nameRequired = 14605;
    int nameNotUnique = 14604;
  };
  Texts texts = {};
};

}  // namespace ui
