/*
 * Shows the hierarchy of groups in a table, by an indent for the level and a sign for expanded or
 * collapsed. modifyTableFormatFields prepares a format in one of two ways: the engine draws a tree
 * in one column, or a field shows the symbol stored in the node's record. updateTreeValues
 * supplies the record's side, the indent entry for both ways and the collapse entry for the second
 * only. The two must choose alike, or a format would read entries that nobody keeps up to date.
 */
#include "app/appearance/tables/tree_column.h"

#include <algorithm>

#include "app/appearance/tables/table.h"
#include "app/data/field_sources.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/applicability.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

constexpr int kSignSize = 200;
constexpr int kUsualIndent = 300;

bool canShowTree(const RyFormat& format, int field) {
  const FormatFieldType type = format.getFieldType(field);
  return type != FormatFieldType::none && type != FormatFieldType::filler;
}

// A name in the settings wins; the fallback counts only where none is given.
int fieldNamedIn(const RyFormat& format, Slot slot, int otherwise) {
  const Text& name = format.getString(slot);
  return name.empty() ? otherwise : getFieldIndexByName(name);
}

// The level is read from the entry that updateTreeValues writes, so nodes of different levels can
// share a format.
void indentByLevel(AspectOf<FieldAttr> field, const RyInterface& interface, int width) {
  field.set(FieldAttr::levelField, interface.getAdditionalFieldIndex(AdditionalField::indent));
  field.set(FieldAttr::indentWidth, width);
}

void showDrawnTree(RyBarChart& chart, const RyFormat& format, GfFormat& target, bool manually,
                   bool hangsBelow) {
  // A column chosen by hand but left without a name means field 0, not the default one. If the
  // field can't show a tree, the format stays as it is.
  const int column = manually ? fieldNamedIn(format, RyFormat::kCollapseField, 0)
                              : getDefaultCollapseFieldIndex(format);
  if (!canShowTree(format, column)) return;
  const auto signOf = [&](TreeSymbol kind) {
    return static_cast<int>(handleOf(chart.decoration().getPlusMinusSymbol(kind)));
  };
  AspectOf<FieldAttr> field = target.field(getFieldNameByIndex(column));
  field.set(FieldAttr::showsTree, true);
  field.set(FieldAttr::collapsedSymbol, signOf(TreeSymbol::plus));
  field.set(FieldAttr::expandedSymbol, signOf(TreeSymbol::minus));
  field.set(FieldAttr::stateSymbolSize, kSignSize);
  field.set(FieldAttr::levelOffset, hangsBelow ? -1 : 0);
  // The format's own indent width counts only with a column chosen by hand.
  indentByLevel(
      field, chart.getInterface(),
      manually ? format.getIntWithDefault(RyFormat::kIndentWidth, kUsualIndent) : kUsualIndent);
}

void showSignsOfRecords(const RyInterface& interface, const RyFormat& format, GfFormat& target,
                        bool withSigns) {
  const int column = fieldNamedIn(format, RyFormat::kCollapseField,
                                  withSigns ? 0 : getDefaultCollapseFieldIndex(format));
  // Without signs the link is set to no field rather than left alone, so that a format which had
  // one loses it.
  const int signs =
      withSigns ? interface.getAdditionalFieldIndex(AdditionalField::collapse) : kNoField;
  AspectOf<FieldAttr> field = target.field(getFieldNameByIndex(column));
  // A text field gets the sign beside its text, and a symbol field becomes the sign itself. Other
  // types show none, but the indent below still applies.
  if (format.getFieldType(column) == FormatFieldType::text) {
    field.set(FieldAttr::symbolDataField, signs);
  } else if (format.getFieldType(column) == FormatFieldType::symbol) {
    field.set(FieldAttr::graphicWidth, kSignSize);
    field.set(FieldAttr::graphicHeight, kSignSize);
    field.set(FieldAttr::dataField, signs);
  }

  // Unless a field is named for the indent, the column of the sign is indented.
  const int indented = fieldNamedIn(format, RyFormat::kIndentField, column);
  if (!canShowTree(format, indented)) return;
  AspectOf<FieldAttr> indentedField = target.field(getFieldNameByIndex(indented));
  indentedField.set(FieldAttr::levelOffset, 1);
  indentByLevel(indentedField, interface,
                format.getIntWithDefault(RyFormat::kIndentWidth, kUsualIndent));
}

void updateSign(RyBarChart& chart, RyLogicNode& node) {
  const RyBarGroup* group = node.getHeadedGroup();
  const bool inHierarchy = chart.isOutline();
  // An outline has one level information for all its nodes. Otherwise it is that of the group the
  // node heads, and a mere member has none.
  const RyBarGroupLevelInfo* level = inHierarchy ? chart.getGroupHandler().getHierarchyLevelInfo()
                                     : group     ? group->getInfo()
                                                 : nullptr;
  const bool levelShowsSigns = level && level->isOn(RyBarGroupLevelInfo::kShowCollapseFields);
  // An outline that shows no signs leaves the collapse entry untouched.
  if (inHierarchy && !levelShowsSigns) return;

  const bool hasSign = group && levelShowsSigns && level->getAllowInteractiveModifications();
  // A collapsed group gets a plus if its level shows signs and allows changes; if either is off,
  // it gets the leaf symbol, as members do.
  const TreeSymbol sign = !hasSign               ? TreeSymbol::leaf
                          : group->isCollapsed() ? TreeSymbol::plus
                                                 : TreeSymbol::minus;
  // Without a tree view the entry is emptied, so no earlier symbol remains in the record.
  node.writeObjectEntry(chart.getInterface().getAdditionalFieldIndex(AdditionalField::collapse),
                        useTreeView(chart) ? chart.decoration().getPlusMinusSymbol(sign) : nullptr);
}

}  // namespace

bool useTreeView(const RyBarChart& chart) {
  // One level that shows signs is enough for the whole chart; nodes of the other levels then get
  // the leaf symbol.
  return chart.isOutline() ||
         (chart.isGrouped() && chart.getGroupHandler().hasLevelWithYesNoValue(
                                   RyBarGroupLevelInfo::kShowCollapseFields, true));
}

int getDefaultCollapseFieldIndex(const RyFormat& format) {
  const auto showsData = [](const Text& source) {
    // The group title counts as data even if findFieldSource knows it; any other source known
    // there is passed over.
    return !source.empty() && (source == kGroupTitleSource || !findFieldSource(source));
  };
  const std::vector<Text> sources = format.getItems(RyFormat::kFields);
  for (int field = 0; field < std::ssize(sources); ++field) {
    if (format.getFieldType(field) == FormatFieldType::text && showsData(sources[field])) {
      return field;
    }
  }
  // Field 0 is also the answer when nothing fits, so callers still have to check its type.
  return 0;
}

void modifyTableFormatFields(RyBarChart& chart, const RyTable& table, const RyLogicNode& node,
                             const RyFormat& format, GfFormat& target) {
  if (!chart.isGrouped()) return;
  // A table in tree style whose chart has no tree view takes the second way, with signs off.
  if (table.isTreeViewStyle() && useTreeView(chart)) {
    // A member has the level of its group, and hangs below that.
    const bool hangsBelow = !node.getHeadedGroup() && chart.isGroupedByLevels();
    showDrawnTree(chart, format, target, table.isTreeViewStyleColumnManually(), hangsBelow);
  } else {
    showSignsOfRecords(chart.getInterface(), format, target, useTreeView(chart));
  }
}

void updateTreeValues(RyBarChart& chart, const RyTable& table, RyLogicNode& node) {
  const int indentField = chart.getInterface().getAdditionalFieldIndex(AdditionalField::indent);
  if (!chart.isGrouped()) {
    if (!node.getRecord()->hasSecondRecord()) return;  // it shares a blank one with others
    // Takes back an indent left from an earlier grouping: 2 becomes 0, while a missing entry
    // counts as 0 and is not written.
    if (node.readNumberEntry(indentField).value_or(0) != 0) node.writeEntry(indentField, 0);
    return;
  }
  node.writeEntry(indentField, getAdditionalFieldValue(chart, node));
  // In a drawn tree the sign comes from the state of the row's box, so the collapse entry is not
  // needed.
  if (!table.isTreeViewStyle()) updateSign(chart, node);
}

}  // namespace app
