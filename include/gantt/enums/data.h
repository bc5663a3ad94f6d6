#pragma once

#include <cstdint>

// The enumerations for data, filters and maps.
namespace gantt {

// The table of the nodes, or that of the links.
enum class YcDataTableType : std::int32_t {
  ycMaindata = 0,
  ycRelations = 1,
};

// The values that a field of a data table holds.
enum class YcDataTableFieldType : std::int32_t {
  ycDataTableFieldStringType = 1,
  ycDataTableFieldIntegerType = 2,
  ycDataTableFieldDateTimeType = 4,
  ycDataTableFieldDoubleType = 6,
};

// The values that a field of the data definition holds.
enum class YcDataDefinitionFieldType : std::int32_t {
  ycDefFieldStringType = 1,
  ycDefFieldIntegerType = 2,
  ycDefFieldDateTimeType = 4,
  ycDefFieldDoubleType = 6,
};

// What a map gives for the value of a field.
enum class YcMapType : std::int32_t {
  ycAnyMap = 0,
  ycColorMap = 1,
  ycPatternMap = 3,
  ycTextMap = 6,
  ycGraphicsFileMap = 7,
  ycFontMap = 8,
  ycMillimeterMap = 9,
  ycNumberMap = 10,
};

// The comparison of a sub-condition.
enum class YcOperator : std::int32_t {
  ycInvalidOp = 0,
  ycStringEqual = 1,
  ycStringNotEqual = 2,
  ycStringBeginsWith = 3,
  ycStringNotBeginsWith = 4,
  ycStringContains = 5,
  ycStringNotContains = 6,
  ycStringIn = 7,
  ycStringNotIn = 8,
  ycIntEqual = 9,
  ycIntNotEqual = 10,
  ycIntLess = 11,
  ycIntLessOrEqual = 12,
  ycIntGreater = 13,
  ycIntGreaterOrEqual = 14,
  ycIntIn = 15,
  ycIntNotIn = 16,
  ycDateEqual = 25,
  ycDateNotEqual = 26,
  ycDateEarlier = 27,
  ycDateEarlierOrEqual = 28,
  ycDateLater = 29,
  ycDateLaterOrEqual = 30,
  ycDateIn = 31,
  ycDateNotIn = 32,
  ycDoubleEqual = 33,
  ycDoubleNotEqual = 34,
  ycDoubleLess = 35,
  ycDoubleLessOrEqual = 36,
  ycDoubleGreater = 37,
  ycDoubleGreaterOrEqual = 38,
  ycDoubleIn = 39,
  ycDoubleNotIn = 40,
};

// How a sub-condition is joined to the next.
enum class YcConnectionOperator : std::int32_t {
  ycInvalidConnOp = 0,
  ycAnd = 1,
  ycOr = 2,
};

// Values that the chart keeps for each node, to be used in place of a field index.
enum class YcFilterSubConditionBarDataField : std::int32_t {
  ycLinkDirection = -11,
  ycGroupNodeOrSummaryNode = -10,
  ycRowNumberInGroup = -9,
  ycNodesOverlaid = -8,
  ycNodesInSeparateRows = -7,
  ycGroupCollapsed = -6,
  ycBarGroupLevel = -5,
  ycSumBarLevel = -2,
};

// The direction of sorting.
enum class YcNodeSortingOrder : std::int32_t {
  ycAscending = 1,
  ycDescending = 2,
};

}  // namespace gantt
