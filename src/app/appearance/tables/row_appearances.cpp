/*
 * Gives each row of a table the engine format and highlight that it is shown with. provideFor
 * works out the node's status, adds the settings of the chart that change the layout, and looks up
 * the shared look for it, which makeLook builds if there is none. Data of the single row come in
 * last and may lead to a format of its own. getEntryOfRow follows the same choice of format, but
 * makes nothing for the engine.
 */
#include "app/appearance/tables/row_appearances.h"

#include <algorithm>
#include <ranges>

#include "app/appearance/formats/format_translation.h"
#include "app/appearance/maps/data_mapping.h"
#include "app/appearance/tables/table.h"
#include "app/appearance/tables/tree_column.h"
#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/applicability.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

constexpr int kTableBackgroundColor = 20;  // its place in the palette

// Nothing for a node that heads no group, or whose group has no level info. A level with a title
// text shows it through the additional field; otherwise the level names the field, which may
// depend on whether the group is collapsed.
std::optional<int> groupTitleFieldOf(const RyLogicNode& node, const RyInterface& interface) {
  const RyBarGroup* group = node.getHeadedGroup();
  if (!group || !group->getInfo()) return {};
  const RyBarGroupLevelInfo& level = *group->getInfo();
  return level.getGroupTitleText().empty()
             ? level.getGroupTitleField(group->isCollapsed())
             : interface.getAdditionalFieldIndex(AdditionalField::groupTitle);
}

// Before any row has stretched the format. Nothing if a text takes as many lines as it needs.
std::optional<int> fixedHeightOf(const GfFormat& format) {
  for (const Text& name : format.fieldNames()) {
    const AspectOf<FieldAttr> field = format.field(name);
    // A text field with one to three lines makes the height depend on the data; one with exactly
    // two lines doesn't.
    if (field.get(FieldAttr::kind) == FieldKind::text &&
        field.get(FieldAttr::minLineCount) < field.get(FieldAttr::maxLineCount)) {
      return {};
    }
  }
  return format.get(FormatAttr::totalHeight);
}

// Of several that share the format, the one that gives it to the row.
RyHighlight* findEntry(const RyTable& table, const std::vector<RyHighlight*>& applying,
                       const RyFormat& format) {
  // Formats are compared by address, so the one passed in must be the table's own and not a copy.
  // The search runs backwards because the last appearance that names a format decides. If none
  // that applies has it, as when the choice fell back to "Standard", the first highlight of the
  // table that names it is taken, or null.
  const auto hasFormat = [&](const RyHighlight* one) { return table.getFormatOf(one) == &format; };
  const auto given = std::ranges::find_if(applying | std::views::reverse, hasFormat);
  if (given != applying.rend()) return *given;
  for (RyHighlight& highlight : table.highlights()) {
    if (hasFormat(&highlight)) return &highlight;
  }
  return nullptr;
}

}  // namespace

// Data are mapped by the table's own format, which follows when maps are renamed and fields move.
struct RowAppearances::Look : RyAppearance {
  // The highlight starts out blank, and makeLook lays the applying ones over it.
  explicit Look(RyFormat& format) : RyAppearance(format, RyHighlight()), original(&format) {}
  Watched<RyFormat> original;
  std::optional<int> fixedHeight;
};

RowAppearance RowAppearances::provideFor(RyLogicNode& node) {
  // Comes before the status, which is worked out from the table's highlights. It also creates the
  // standard formats if they are missing, and makeLook needs at least one format in the table.
  table_.normalize();
  NodeStatus status = getVisibilityMask(chart_, node, table_.highlights().getElementList());
  // These three are part of the key, because rows that differ in them can't share a laid-out
  // format. kNoField stands for a row without a title field.
  status.groupingMode = static_cast<int>(chart_.getGroupingState());
  status.showsTree = useTreeView(chart_);
  status.groupTitleField = groupTitleFieldOf(node, chart_.getInterface()).value_or(kNoField);
  RyAppearance* found = looks_.find(status);
  if (!found) {
    found = &looks_.add(status, makeLook(status, node));
    static_cast<Look&>(*found).fixedHeight = fixedHeightOf(*found->getGfFormat());
  }

  Look& look = static_cast<Look&>(*found);
  // The table's format may be gone while the look is still in use; the look's own copy then takes
  // its place.
  RyFormat& format = look.original.get() ? *look.original.get() : look.getRyFormat();
  return {look, modifyGfFormatDataDepending(chart_.context(), format, look.getRyFormat().engine(),
                                            &node)};
}

std::optional<int> RowAppearances::fixedHeightFor(RyLogicNode& node) {
  const RowAppearance appearance = provideFor(node);
  // A format other than the shared one was made for the row's data, so the height noted for the
  // look says nothing about it.
  const bool isShared = appearance.format == appearance.shared.getGfFormat();
  return isShared ? static_cast<Look&>(appearance.shared).fixedHeight : std::nullopt;
}

std::unique_ptr<RowAppearances::Look> RowAppearances::makeLook(const NodeStatus& status,
                                                               const RyLogicNode& node) const {
  const EngineContext context = chart_.context();
  const KlBAListItemObList& highlights = table_.highlights().getElementList();
  RyFormat& format = *getFormatByStatus(status, highlights, table_.formats().getElementList());
  auto look = std::make_unique<Look>(format);
  GfFormat& gfFormat = look->getRyFormat().getOrCreateGfFormat(context.chart, FormatKind::table);
  GfHighlight& gfHighlight = look->getHighlight().getOrCreateGfHighlight(context.chart);
  // Has to come before the highlights below, so that one with a background of its own replaces
  // this one.
  clearTableHighlight(gfHighlight);

  // Lasts until the function returns, so it covers the changes to both fields and frame.
  const FormatLayoutSuspension suspension(gfFormat);
  modifyGfFormat(context, gfFormat, format, kAllSlots,
                 {.bitmapsInTextFields = table_.isTreeViewStyle(),
                  .groupTitleField = groupTitleFieldOf(node, chart_.getInterface())});
  modifyTableFormatFields(chart_, table_, node, format, gfFormat);

  std::vector<RyHighlight*> layered = getApplyingHighlights(status, highlights);
  // The entry that gives the format is laid on once more, above all others. With A, B and C
  // applying and only B naming a format, the order is A, B, C, B, so B's frame and colours win
  // over those of C.
  if (RyHighlight* entry = findEntry(table_, layered, format)) layered.push_back(entry);
  for (const RyHighlight* highlight : layered) {
    modifyGfFormatFrame(context.client, gfFormat, *highlight);
    modifyGfHighlight(context.client, gfHighlight, *highlight);
  }
  return look;
}

// Doesn't normalise the table, so it may meet one without formats and then gives null.
RyHighlight* getEntryOfRow(RyBarChart& chart, const RyTable& table, RyLogicNode& node) {
  const KlBAListItemObList& highlights = table.highlights().getElementList();
  const NodeStatus status = getVisibilityMask(chart, node, highlights);
  const RyFormat* format = getFormatByStatus(status, highlights, table.formats().getElementList());
  return format ? findEntry(table, getApplyingHighlights(status, highlights), *format) : nullptr;
}

void clearTableHighlight(GfHighlight& highlight) {
  highlight.set(HighlightAttr::patternBackgroundColor, kTableBackgroundColor);
}

}  // namespace app
