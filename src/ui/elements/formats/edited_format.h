#pragma once

#include "app/appearance/formats/format.h"
#include "app/elements/element_type.h"
#include "ui/names.h"

namespace app {
class RyLayerBase;
}

namespace ui {

// For what a format is. It decides what can be edited.
struct FormatUse {
  app::ElementType type;                    // one of boxes, layers, tables or lines
  bool isCaption = false;                   // of a table
  const app::RyLayerBase* layer = nullptr;  // whose label it is

  bool isBox() const { return type == app::ElementType::boxFormat; }
  bool isLabel() const { return type == app::ElementType::layerFormat; }
  bool isTable() const { return type == app::ElementType::tableFormat; }
  bool isLine() const { return type == app::ElementType::lineFormat; }
};

// A format while its fields are edited. Those of a table are cells, which may cover some columns.
class EditedFormat {
 public:
  // Brings the format into the form in which it is edited.
  EditedFormat(app::RyFormat& format, FormatUse use);
  // And back into that in which it is stored. Nothing else may follow.
  void finish();

  app::RyFormat& format() const { return format_; }
  const FormatUse& use() const { return use_; }
  int count() const { return format_.getNoOfFields(); }
  bool isModified() const;

  // ---- Its fields

  // With the Control key a field goes outside of the frame, or across the whole table.
  struct Insertion {
    int reference;
    app::FieldPosition side;  // left, above, below or right
    bool control = false;
  };
  bool offers(const Insertion& insertion) const;
  bool hasRoomFor(const Insertion& insertion) const;
  int insert(const Insertion& insertion);  // answers the new field, which is like the other one

  bool canRemove(int field) const;
  void remove(int field);

  bool areFieldsSeparated() const { return separatesFields_; }
  void separateFields(bool byLines);

  // ---- The tree of groups in a table: one field shows it, and one the indents.

  struct TreeMark {
    bool isShown = false;
    bool isLocked = false;
    app::Slot marks = {};  // by fields
    app::Slot key = {};    // the name of the field
  };
  const TreeMark& collapseMark() const { return collapse_; }
  const TreeMark& indentMark() const { return indent_; }
  bool isMarked(const TreeMark& mark, int field) const;
  void setMarked(const TreeMark& mark, int field, bool on);  // there is one at most

 private:
  app::FieldPosition positionOf(const Insertion& insertion) const;
  int spanOf(int field) const;
  std::vector<Text> values() const;
  void readMark(const TreeMark& mark);
  void writeMark(const TreeMark& mark);

  app::RyFormat& format_;
  FormatUse use_;
  TreeMark collapse_{.marks = app::RyFormat::kCollapseMarks, .key = app::RyFormat::kCollapseField};
  TreeMark indent_{.marks = app::RyFormat::kIndentMarks, .key = app::RyFormat::kIndentField};
  bool separatesFields_;
  std::vector<Text> former_;
};

}  // namespace ui
