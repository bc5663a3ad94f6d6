#pragma once

#include "app/base/texts/text.h"

// A layout string says where the fields of a format stand:
//
//   left [ above [ inside the frame ] below ] right
//
// A field is its type and a number of two digits. "/" puts fields side by side, "-" one above the
// other; doubled, they draw a line. Parentheses enclose a group that runs the other way:
// "[[$00//($01--$02)]]".
namespace app {

inline constexpr int kMaxFormatFields = 100;

enum class FormatFieldType : char16_t {
  none = 0,
  text = u'$',
  symbol = u'@',
  filler = u'%',  // continues the field before it into the next column of a table
  legendNode = u'&',
};

// Where a new field goes, seen from one that is there.
enum class FieldPosition {
  left = 0,
  above = 1,  // of the whole group that the field stands in side by side
  below = 3,
  right = 4,
  endOfRegion = 6,
  outsideLeft = 8,  // of the frame; from a field that is outside already, these four stay there
  outsideAbove = 9,
  outsideBelow = 11,
  outsideRight = 12,
  splitAbove = 17,  // within the field's own cell
  splitBelow = 19,
  lineAbove = 33,  // across the whole region
  lineBelow = 35,
};

enum class Numbering {
  inOrder,   // by its place; the fields behind it count up
  appended,  // the next free number
};

// These work on any text; FormatLayout changes the arrangement.
Text getFieldNameByIndex(int index);  // "07"
int getFieldIndexByName(TextView name);
int countFields(TextView layout);  // without legend nodes
FormatFieldType getFieldType(TextView layout, int index);
Text withFieldType(TextView layout, int index, FormatFieldType type);
bool hasSeparators(TextView layout);  // fields that stand beside or below each other
bool hasVisibleSeparators(TextView layout);
Text makeFieldSeparatorsVisible(TextView layout);
Text makeFieldSeparatorsInvisible(TextView layout);
Text completeBrackets(TextView layout);  // "[$00]" means "[[$00]]"
bool isInsideFrame(TextView layout, int index);
// If any field is named by a word, all are numbered in their order.
Text renumberSymbolicFieldNames(TextView layout);

}  // namespace app
