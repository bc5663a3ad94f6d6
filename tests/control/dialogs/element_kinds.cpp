/*
 * Supplies the rows for the parameterised tests of the element dialogs, and the chart they run on.
 * elementsRows() pairs a kind of element with the input that changes one, the text the
 * configuration must then contain, and whatever its dialog needs beyond the defaults. The lambdas
 * do not act at once: they record steps in a Script, which are played when a test opens the
 * dialog. planWithAllElements() builds a chart in which the elements are in use, so that a change
 * can be seen in its picture.
 */
#include "control/dialogs/element_kinds.h"

namespace support {

using app::ElementType;
using controls::Key;

namespace {

// Goes into the configuration of a new plan only; a storage that is handed to
// planWithAllElements() is used as it is. Each entry needs its own line end, since further text
// may follow.
const std::string kUsesOfFormats =
    "[TimeScale_1Section_1DateLineGrid_1]\nVisible=YES\nFormatName=Standard\n"
    "VerPositions=YES,NO,NO\nTextPosition=YC_TOP_RIGHT\n";

// Enough for kinds whose own dialog is only opened and closed again. The returned Script is
// dropped when this is stored in a std::function that returns void.
Script& confirm(Script& user) { return user.click(u"OK"); }
// For kinds that ask back before the type of an element is changed. The question comes while OK is
// still to be clicked, so this step is recorded before that click.
Script& changeType(Script& user) { return user.expectMessage(u"change the type", u"Yes"); }

// In the place of the number that a cell has.
Script& typeNumber(Script& user, controls::TextView number) {
  // Ctrl+A selects the old number, so that the typed one replaces it instead of being joined to
  // it.
  user.key(Key::f2).key(controls::keyOf('A'), {.control = true});
  return user.type(number).key(Key::enter);
}

}  // namespace

// Designated initialisers have to keep the order of the fields in ElementsRow, and a field left
// out keeps its default. The name becomes part of a test name, so it has to be unique and made of
// letters, digits or underscores. A row without .edit makes the tests skip the dialog of the
// single element.
std::vector<ElementsRow> elementsRows() {
  return {
      {.name = "TimeScales",
       .type = ElementType::timeScale,
       .change = [](Script& user) { typeNumber(user.cell(1, 0, 1), u"5"); },
       .stored = "BasicUnitWidth=500",
       .nameColumn = 1},
      {.name = "DateLines",
       .type = ElementType::dateLine,
       .change =
           [](Script& user) {
             user.cell(5, 0).key(Key::f2).key(controls::keyOf('A'), {.control = true});
             user.type(u"Review").key(Key::enter);
           },
       .stored = "TextPosition=YC_TOP_RIGHT",
       .edit = confirm},
      {.name = "Histograms",
       .type = ElementType::histogram,
       .change = [](Script& user) { typeNumber(user.cell(4, 0), u"20"); },
       .stored = "EndValue=20",
       .edit = confirm},
      {.name = "Calendars",
       .type = ElementType::calendar,
       .change = [](Script& user) { typeNumber(user.cell(4, 0), u"28800"); },
       .stored = "SecondsPerDay=28800",
       .isShown = false,
       .nameColumn = 1,
       .edit = confirm,
       .answer = changeType},
      {.name = "CalendarProfiles",
       .type = ElementType::calendarProfile,
       .change = [](Script& user) { user.cell(2, 0).key(Key::f4).key(Key::end).key(Key::enter); },
       .stored = "Name=Night\nType=YC_VARIABLE_PROFILE",
       .isShown = false,
       .edit = confirm},
      {.name = "Links",
       .type = ElementType::linkAppearance,
       .change = [](Script& user) { user.cell(2, 0); },
       .stored = "RoutingType=YC_ORTHOGONAL\nVisible=NO"},
      {.name = "Layers",
       .type = ElementType::layer,
       .change = [](Script& user) { user.cell(7, 0); },
       .stored = "Name=Task\n",
       .moveUp = 11025,
       .edit = confirm},
      {.name = "BoxFormats",
       .type = ElementType::boxFormat,
       .change =
           [](Script& user) {
             // This button opens a second dialog, so the steps after it act there. The OK at the
             // end closes only that one; the outer dialog is left open for the test to close.
             user.cell(0, 0).click(u"Edit box format");
             user.click(u"Insert field below the selected field").click(u"OK");
           },
       .stored = "LayoutString=[[$00-$01]]",
       .edit = confirm},
      {.name = "LineFormats",
       .type = ElementType::lineFormat,
       .change =
           [](Script& user) {
             user.cell(0, 0).click(u"Edit line format");
             user.cell(2, 0).key(Key::f2).type(u"Week").key(Key::enter).click(u"OK");
           },
       .stored = "Texts=Week",
       .edit = confirm},
      {.name = "Filters",
       .type = ElementType::filter,
       .change =
           [](Script& user) {
             user.cell(0, 0).click(u"Edit filter");
             user.cell(1, 0).key(Key::f4).key(Key::home).key(Key::enter).click(u"OK");
           },
       .stored = "FilterName=Tasks\nCondition=[2]=[3]",
       .edit = confirm},
      {.name = "Tables",
       .type = ElementType::table,
       .change =
           [](Script& user) {
             user.cell(1, 0).click(u"Edit table");
             user.cell(0, 0).click(u"Copy column").click(u"OK");
           },
       .stored = "InteractiveColumnWidth=",
       .nameColumn = 1,
       .edit = confirm},
      {.name = "Boxes",
       .type = ElementType::box,
       .change =
           [](Script& user) {
             user.cell(0, 0).click(u"Edit box");
             user.cell(2, 0).key(Key::f2).type(u"Crane").key(Key::enter).click(u"OK");
           },
       .stored = "Crane",
       .edit = confirm},
      {.name = "Maps",
       .type = ElementType::map,
       .change =
           [](Script& user) {
             user.cell(0, 0).click(u"Edit map");
             user.cell(0, 0).click(u"Remove map entry").click(u"OK");
           },
       .stored = "Name=Colors\nType=ColorMap",
       .edit = confirm,
       .answer = changeType},
      {.name = "DataTables",
       .type = ElementType::dataTable,
       .change =
           [](Script& user) {
             user.cell(3, 0).key(Key::f2).type(u"All tasks").key(Key::enter);
             user.cell(1, kName, 1).key(Key::f2).type(u" of the task").key(Key::enter);
           },
       .stored = "All tasks",
       .isShown = false,
       .extendedTables = true},
      {.name = "UpdateBehaviors",
       .type = ElementType::updateBehavior,
       .change = [](Script& user) { user.cell(0, 1); },
       .stored = "CurrentName=LiveUpdate",
       .isShown = false,
       .nameColumn = 1,
       .edit = confirm},
  };
}

// An empty configuration means a new plan, which gets its elements here. Otherwise they are
// expected in the storage and nothing is added, as a second "Colors" or "Night" would spoil the
// comparison.
gantt::YcGantt planWithAllElements(bool extendedTables,
                                   const gantt::YcConfigurationStorage& storage) {
  const bool isNew = storage.Configuration.empty();
  gantt::YcGantt chart(isNew ? testLookWith(kUsesOfFormats) : storage);
  chart.SetExtendedDataTablesEnabled(extendedTables);
  if (isNew) {
    // The map gives the name "Foundations" a colour, and the layer "Task" below looks up its
    // background in it by the name field. That is how a change of the map reaches the bars.
    const gantt::YcMap map = chart.MapCollection().Add("Colors");
    const gantt::YcMapEntry entry = map.CreateEntry();
    entry.SetDataFieldValue("Foundations");
    entry.SetColor(0xFFC0504D);
    chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
    chart.CalendarProfileCollection().Add("Night");
    // Lies between the visible ends set below, -3 and 60, so that the line is inside the picture.
    chart.DateLineCollection().DateLineByIndex(0).SetDate(march(12));
    const gantt::YcLayer task = chart.LayerCollection().LayerByName("Task");
    task.SetBackgroundColorDataFieldIndex(kName);
    task.SetBackgroundColorMapName("Colors");
    const gantt::YcBox note = chart.BoxCollection().Add("Note");
    note.SetFieldText(0, "Lift");
    note.SetXYOffset(12000, 0);  // beside the bars
  }
  // Automatic ends are fitted only when loading ends.
  chart.SetVisibleProjectStart(march(-3));
  chart.SetVisibleProjectEnd(march(60));
  loadSmallPlan(chart);
  return chart;
}

}  // namespace support
