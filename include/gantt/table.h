#pragma once

#include <optional>
#include <string>

#include "gantt/enums/layers.h"
#include "gantt/format.h"

namespace gantt {

struct YcTableFieldHit {
  YcTableFormat Format;
  int FormatFieldIndex;
};

// A table beside the diagram, with a row for each node and group.
//
//   const YcTable table = chart.TableCollection().Active();
//   table.SetColumnTitle(1, "Activity");
//   table.SetColumnWidth(6, 2000);  // shows the team; 0 hides a column
//
// The built-in table has eight columns: Task, Start, End and Done, and hidden ones for Days, Team,
// Code and ID. Each can show another field, such as one of your own:
//
//   const YcTable table = chart.TableCollection().Active();
//   for (const char* rows : {"StandardList", "Hierarchy"}) {  // tasks, and parents in an outline
//     const YcTableFormat format = table.TableFormatCollection().FormatByName(rows);
//     format.FormatField(6).SetTextDataFieldIndex(8);  // both from 0: the seventh column
//   }
//   table.SetColumnTitle(7, "Cost");
//   table.SetColumnWidth(7, 2000);
//
// The configuration says how many columns there are: each section [Table_1_Format_…] has them in
// its LayoutString and NoOfTableColumns, and in lists with an entry for each. The dialog of
// YcTableCollection::AdminElements copies a column in all of them. They count from 1; another
// number throws YcIndexOutOfRangeException.
class YcTable : public Handle {
 public:
  std::string Name() const;
  // On the right when the configuration names it for that side and not for the left one.
  YcTablePosition Position() const;
  // Only the current table of its side can be shown; for others nothing happens.
  bool Visible() const;
  void SetVisible(bool visible) const;
  // What the caption and each kind of row show, and how they look.
  YcTableFormatCollection TableFormatCollection() const;

  int NoOfColumns() const;
  // Quotes that would not read back throw YcIllegalCharsFoundException.
  std::string ColumnTitle(int column) const;
  void SetColumnTitle(int column, const std::string& title) const;
  // In 1/100 mm, up to 10 m; a negative one counts as 0.
  int ColumnWidth(int column) const;
  void SetColumnWidth(int column, int width) const;
  // Of a table that is shown: as wide as its longest text, also a column that was hidden. 0 stands
  // for all columns but the hidden ones.
  void OptimizeColumnWidth(int column) const;

  // What lies at a pixel of YcGantt::RenderPng; nothing outside of its caption and rows.
  std::optional<YcTableFieldHit> IdentifyFormatField(int x, int y) const;
};

// YcGantt::TableCollection: the tables of the configuration.
class YcTableCollection : public Handle {
 public:
  // The one left of the diagram. Only the name of a table counts: one that this control lacks
  // throws YcElementDoesNotExistException.
  YcTable Active() const;
  void SetActive(const YcTable& table) const;

  int Count() const;
  // Empty when there is none.
  YcTable TableByName(const std::string& name) const;
  YcTable TableByIndex(int index) const;
  Iterator<YcTable> begin() const;
  Iterator<YcTable> end() const;
  YcTable FirstTable() const;
  YcTable NextTable() const;

  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
