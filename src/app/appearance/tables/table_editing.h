#pragma once

namespace app {

class RyFormat;
class RyTable;

// Changes of a table's columns and kinds of rows, for its editor. They reach all formats: each has
// a field for every column. The marks for the columns that show the tree of groups follow theirs,
// and go with it.

// Its fields then tell the columns no more, so that the next three can't be used.
bool hasSeveralLines(const RyFormat& format);
bool hasRowOfSeveralLines(const RyTable& table);

void copyColumn(RyTable& table, int column);  // behind the last one
void removeColumn(RyTable& table, int column);
void swapColumns(RyTable& table, int one, int other);
void setColumnWidth(RyTable& table, int column, int width);

// Afterwards each highlight has a format.
void completeFormats(RyTable& table);
void dropUnusedFormats(RyTable& table);

// The kinds of rows for groups of so many levels, and for those of a hierarchy.
bool lacksGroupRows(const RyTable& table, int levels);
void createGroupRows(RyTable& table, int levels);

}  // namespace app
