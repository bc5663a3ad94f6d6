/*
 * Builds the settings page for nodes: their data table, the roles of its fields, the marks drawn
 * for them and a list of behavior switches. Table and roles go through the base class, which
 * stages them and has the document opened anew after they are written. Marks, colors and switches
 * are staged too, but need no reopening. The methods only describe controls; values are read and
 * written later through the lambdas given here.
 */
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/options.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "platform/ui/controls/combo_box.h"
#include "ui/controls/dialog/values.h"
#include "ui/dialogs/pages/chart_pages.h"

namespace ui {
namespace {

constexpr int kNodesCaption = 18057;
constexpr int kMarkTypes = 18243;

// The marks that the list offers for a row of the table, and for a node.
constexpr TextView kForTable = u"B";
// Both texts are categories for listChoices(), which picks the matching entries out of one list of
// mark types.
constexpr TextView kForDiagram = u"N";

}  // namespace

KlAutoLayoutPPG::KlAutoLayoutPPG(const PageContext& context)
    : TablePage(
          kNodesCaption, DialogId::nodesPage, context,
          {[&project = context.project] {
             return project.getParameterData().getDataTableYcDCIndex(app::TableKind::mainData);
           },
           [&project = context.project, &view = context.view](int index) {
             // A handler of the host may have removed the table since it was chosen.
             const app::RyDataTable* const table =
                 project.getDataTableHandler().getDataTableByYcDCIndex(index);
             // Without a table the write is skipped, and the chart keeps the one it has. The chart
             // is fetched from the view at the time of writing, not when the page is built.
             if (table) setTableOfNodes(view.getChart(), *table);
           }}) {}

Layout KlAutoLayoutPPG::content() {
  return row(column(dataGroup(), marksGroup(),
                    row(elementsButton(u"&Filters...", app::ElementType::filter)), space()),
             column(behaviorOptions(), space()).grow());
}

Layout KlAutoLayoutPPG::dataGroup() {
  using Role = app::PseudoField;
  using Type = app::DataFieldType;
  // This is a reference, so the lambdas below that capture it hold the settings object and no
  // local of this method. They can run after it has returned.
  app::RyLayoutAttributesData& layout = project().getLayoutAttributesData();
  // No empty entry here: nodes can do without an end, a duration or a calendar, but the start date
  // has to name a field.
  const FieldOffer dates{.onlyType = Type::dateTime};
  const FieldOffer datesOrNone{.onlyType = Type::dateTime, .emptyEntry = true};
  // Leaves out date fields and takes the other types, since a duration or a calendar name is not a
  // date.
  const FieldOffer valuesOrNone{.exceptType = Type::dateTime, .emptyEntry = true};
  // The table can be changed only while the project has no records. The table's row comes first
  // because its list must be refilled before those of the fields, which depend on it. The row
  // number is stored in the layout attributes and not among the roles of the parameters, so it
  // brings its own getter and setter.
  return form(
      {{u"&Data table:", tableField().enabledIf([this] { return !hasRecords(); })},
       {u"&Start date field:", roleField(Role::start, dates)},
       {u"&End date field:", roleField(Role::finish, datesOrNone)},
       {u"D&uration field:", roleField(Role::duration, valuesOrNone)},
       {u"&Calendar name field:", roleField(Role::calendar, valuesOrNone, Offered::ofAllTables)},
       {u"&Tooltip text field:",
        roleField(Role::tooltipText, {.sorted = true, .emptyEntry = true}, Offered::ofAllTables)},
       {u"&Row number field:", roleField({[&] { return layout.getBarNodeRowFieldId(); },
                                          [&](int field) { layout.setBarNodeRowFieldId(field); }},
                                         {.emptyEntry = true}, Offered::ofAllTables)}});
}

Layout KlAutoLayoutPPG::marksGroup() {
  using Id = app::SettingId;
  app::RyMasterSettingsData& marks = holder().getMasterSettingsData();
  app::RyGraphicAttributesData& colors = holder().getGraphicAttributesData();
  // Pairs the list for a mark's type with the picker for its color. They are separate settings and
  // are staged separately. The last argument of color(), 0, means that a setting without text
  // shows as no color.
  const auto mark = [&](int type, TextView place, int colorId) {
    return row(combo(Value<Text>(staged(text(marks, type))), listChoices(kMarkTypes, place)).grow(),
               color(colors, colorId, 0));
  };
  return group(
      u"Mark types for nodes",
      form({{u"in ta&ble:", mark(Id::barBaselineMarkType, kForTable, Id::boxMarkColor)},
            {u"in diagra&m:", mark(Id::barNodeMarkType, kForDiagram, Id::nodeMarkColor)}}));
}

Layout KlAutoLayoutPPG::behaviorOptions() {
  using enum app::ChartSwitch;
  // Each switch is staged on its own by option(). No entry has a condition, so the check boxes are
  // all enabled, even where one switch seems to depend on another.
  return optionList({
      {u"Nodes use calendars", option(nodesUseCalendars)},
      {u"Layers with nonWork interval", option(layersWithNonWorkInterval)},
      {u"Selected nodes moving together", option(selectedNodesMovingTogether)},
      {u"All layers moving together", option(allLayersMovingTogether)},
      {u"All layers moving together always", option(allLayersMovingTogetherAlways)},
      {u"Moving layers as node when shift key pressed allowed",
       option(movingLayersAsNodeWithShiftKey)},
      {u"Use snap targets in interactions", option(snapTargetsInInteractions)},
      {u"Moving a node vertically via diagram allowed", option(verticalNodeMovement)},
      {u"Moving a node vertically via table allowed", option(verticalNodeMovementViaTable)},
  });
}

}  // namespace ui
