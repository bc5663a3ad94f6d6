#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "control/dialogs/dialog_host.h"
#include "control/grouping/team_plan.h"
#include "support/control/workshop.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

struct PropertyPages : InteractionTest {
  explicit PropertyPages(const YcConfigurationStorage& storage = testLook())
      : InteractionTest(storage) {
    chart.SetDialogFolder(folder / "");
  }

  // A new control with the present settings and the same records.
  std::string pictureOfSuccessor() { return smallPlan(chart.ConfigurationStorage()).RenderPng(); }

  controls::Point onTitle() {
    const controls::Rect sheet = desktop.windows().back()->bounds();
    return {sheet.x + 30, sheet.y + 10};
  }

  ScratchFolder folder;
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script user{desktop};
};

struct Edit {
  const char* what;
  std::function<void(Script&)> make;
  bool isSeen = true;  // in the picture
};

void PrintTo(const Edit& edit, std::ostream* out) { *out << edit.what; }

auto choose(controls::TextView tab, controls::TextView field, controls::TextView letter) {
  return [=](Script& user) { user.click(tab).click(field).type(letter).key(Key::enter); };
}

auto enter(controls::TextView tab, controls::TextView field, controls::TextView text) {
  return [=](Script& user) { user.click(tab).type(field, text); };
}

auto toggle(controls::TextView tab, controls::TextView name) {
  return [=](Script& user) { user.click(tab).click(name); };
}

struct AppliedSettings : PropertyPages, testing::WithParamInterface<Edit> {};

INSTANTIATE_TEST_SUITE_P(
    , AppliedSettings,
    testing::Values(
        Edit{"smallest interval", enter(u"General", u"Smallest time interval:", u"2"), false},
        Edit{"date format", enter(u"General", u"Date output format:", u"YYYY-MM-DD")},
        Edit{"row height", enter(u"Layout", u"Minimum height:", u"1200")},
        Edit{"width ratio", enter(u"Layout", u"Left table/diagram width ratio:", u"20")},
        Edit{"color of rows",
             [](Script& user) {
               user.click(u"Layout").click(u"Alternating row background color:");
               user.key(Key::down).key(Key::down).key(Key::enter);
             }},
        Edit{"hidden diagram", toggle(u"Layout", u"Diagram visible")},
        Edit{"histogram", toggle(u"Layout", u"Gantt graph and histogram")},
        Edit{"histogram alone", toggle(u"Layout", u"Histogram only")},
        Edit{"end of nodes", choose(u"Nodes", u"End date field:", u"S"), false},
        Edit{"hidden links", toggle(u"Links", u"Show Links")},
        Edit{"ends of links", choose(u"Links", u"Successor fields:", u"P")},
        Edit{"scheduling", toggle(u"Schedule", u"Autoschedule")}));

TEST_P(AppliedSettings, AreSeenAtOnceAndSaved) {
  const Snapshot before = snapshot();
  GetParam().make(user);
  user.click(u"Cancel");
  EXPECT_FALSE(chart.ShowPropertyPages());
  EXPECT_TRUE(areSame(snapshot(), before));

  GetParam().make(user);
  user.click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_NE(chart.ConfigurationStorage(), before.configuration);
  EXPECT_EQ(chart.RenderPng() != before.picture, GetParam().isSeen);
  EXPECT_TRUE(areSame(chart.RenderPng(), pictureOfSuccessor()));
}

TEST_F(PropertyPages, AreCheckedTogetherBeforeAnyIsWritten) {
  const Snapshot before = snapshot();
  const int margins = chart.RowMargins();
  user.click(u"Layout").type(u"Margins:", u"200");
  user.type(u"Diagram/histogram height ratio:", u"1001").click(u"Apply");
  user.expectMessage(u"out of range").look([&] { EXPECT_EQ(chart.RowMargins(), margins); });
  user.type(u"100").click(u"General");
  user.type(u"Project end:", u"01.01.2020").click(u"OK");
  user.expectMessage(u"End date \"01.01.2020 00:00:00\" is not later than start date.");
  user.type(u"Date output format:", u"MM/YY").click(u"OK").expectMessage(u"(MM/YY) is not valid");
  user.click(u"Cancel");
  EXPECT_FALSE(chart.ShowPropertyPages());
  EXPECT_TRUE(areSame(snapshot(), before));
}

// Eight days would become eight hours.
TEST_F(PropertyPages, ChangeTheTimeUnitOnlyWithoutRecords) {
  const auto unit = [&] {
    const std::string settings = chart.ConfigurationStorage().Configuration;
    const std::size_t at = settings.find("\nTimeUnit=") + 10;
    return settings.substr(at, settings.find_first_of("\r\n", at) - at);
  };
  const auto chooseHours = choose(u"General", u"Time unit:", u"H");
  chooseHours(user);
  user.click(u"OK").expectMessage(u"while there are records").click(u"OK");
  EXPECT_FALSE(chart.ShowPropertyPages());
  EXPECT_EQ(unit(), "YC_DAY");
  chart.Reset(YcResetAction::ycEmptyAllDataTables);
  chooseHours(user);
  user.click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(unit(), "YC_HOUR");
}

TEST_F(PropertyPages, KeepAGoodEndBesideARefusedStart) {
  user.type(u"Project end:", u"30.06.2027").type(u"Project start:", u"01.07.2027").click(u"OK");
  user.expectMessage(u"Start date \"01.07.2027 00:00:00\" is not earlier than end date.");
  user.key(controls::keyOf('A'), {.control = true}).type(u"15.02.2027").key(Key::enter);
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.VisibleProjectStart(), march(-13));
  EXPECT_EQ(chart.VisibleProjectEnd(), march(122));
  chart.InsertNodeRecord({"4", "Repairs", march(200), march(210)});
  chart.EndLoading();
  EXPECT_EQ(chart.VisibleProjectEnd(), march(122)) << "a later node moves the end that was entered";
}

// What a page of the application has done to the chart outlasts it too.
TEST_F(PropertyPages, ReopenTheChartWithItsRecords) {
  chart.NodeByID("2").SetDataField(kName, std::string("50%; \"piles\""));
  chart.NodeByID("2").Update();
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Tasks"));
  const YcHistogram load = chart.HistogramCollection().Active();
  load.SetVisible(true);
  load.CurveCollection().Add("Limit").SetValues(march(1), "3");
  int created = 0;
  chart.YcNodeCreated([&](auto&) { ++created; });
  const std::string records = snapshot().records;

  controls::Point place;
  user.drag([&] { return onTitle(); }, {-90, 40});
  user.type(u"Smallest time interval:", u"2").look([&] { place = onTitle(); });
  user.click(u"Apply");
  user.look([&] {
    EXPECT_FALSE(user.find(u"Apply").isEnabled());
    EXPECT_EQ(onTitle(), place);
  });
  user.click(u"Links").click(u"Show Links").click(u"Cancel");
  EXPECT_TRUE(chart.ShowPropertyPages());

  EXPECT_EQ(snapshot().records, records);
  EXPECT_EQ(chart.NodeCollection().Count(), 3);
  EXPECT_EQ(chart.LinkCollection().Count(), 1);
  EXPECT_EQ(chart.DataFilter().Name(), "Tasks");
  EXPECT_EQ(created, 0);
  const YcCurveCollection curves = chart.HistogramCollection().Active().CurveCollection();
  EXPECT_EQ(curves.CurveByName("Limit").GetValues(march(1))->LeftValue, 3);
  EXPECT_NE(chart.ConfigurationStorage().Configuration.find("TimeUnitsPerStep=2"),
            std::string::npos);
}

// After a drag the chart goes on showing the nodes that have passed its filter.
TEST_F(PropertyPages, ReopenTheChartWithDraggedRows) {
  chart.SetVerticalNodeMovementAllowed(true);
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Tasks"));
  drag({xOf(march(3)), yOf("1")}, {xOf(march(3)), yOf("2") + 1});
  const std::string picture = chart.RenderPng();
  user.type(u"Smallest time interval:", u"2").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(rows(), (std::vector<std::string>{"2", "1"}));
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
}

TEST_F(PropertyPages, ReopenTheChartWithTheDatesThatParentsHaveForThemselves) {
  chart.GroupNodes(true);
  chart.InsertNodeRecord({"4", "Phase", march(1), march(6), 5, {}, "8"});
  chart.InsertNodeRecord({"5", "Step", march(8), march(10), 2, {}, "8.1"});
  chart.EndLoading();
  EXPECT_EQ(chart.NodeByID("4").DataField(kEnd), FieldValue(march(10)));
  user.type(u"Smallest time interval:", u"2").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.NodeByID("4").DataField(kEnd), FieldValue(march(10)));
  chart.GroupNodes(false);
  const FieldValues values = chart.NodeByID("4").AllData();
  EXPECT_EQ((FieldValues{values[kStart], values[kEnd], values[kDuration]}),
            (FieldValues{march(1), march(6), 5}));
}

TEST_F(PropertyPages, TellNoFaultsOfTheConfigurationThatWereToldBefore) {
  chart.ExportConfiguration(folder / "plan.ini");
  std::string text = readBytes(folder / "plan.ini");
  const std::string key = "\nFillPattern=";
  writeBytes(folder / "plan.ini", text.insert(text.find(key) + key.size(), "YC_NOPATTERN"));
  int told = 0;
  chart.YcErrorOccurred([&](auto&) { ++told; });
  chart.ImportConfiguration(folder / "plan.ini");
  EXPECT_EQ(told, 1);
  user.type(u"Smallest time interval:", u"2").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(told, 1);
}

TEST_F(PropertyPages, LeaveEachPageOfTheWebWhereItHasScrolledAndWhatItHasMarked) {
  for (int i = 10; i < 60; ++i)
    chart.InsertNodeRecord({i, "Task " + std::to_string(i), march(1), march(6)});
  chart.EndLoading();
  const auto send = [&](const char* page, YcRequest fields) {
    YcRequest request{{"gantt.page", page}};
    for (const auto& [name, value] : fields) request["gantt." + name] = value;
    return nlohmann::json::parse(chart.HandleRequest(request));
  };
  const auto rowsAbove = [&](const char* page, const YcRequest& fields) {
    return send(page, fields)["scrollBars"][0]["position"].get<int>();
  };
  const auto scrollTo = [&](const char* page, const char* position) {
    return rowsAbove(page,
                     {{"cmd", "scroll"}, {"pane", "6"}, {"vertical", "1"}, {"position", position}});
  };
  EXPECT_EQ(scrollTo("a", "400"), 400);
  EXPECT_EQ(scrollTo("b", "90"), 90);
  const auto mark = [&](const char* page, const char* y) {
    return send(page, {{"cmd", "click"}, {"x", "100"}, {"y", y}})["marked"];
  };
  const auto first = mark("a", "100"), second = mark("b", "200");
  EXPECT_NE(first, second);
  chart.SetSize(1200, 9000);  // shows all rows
  for (const char* const page : {"a", "b"})
    chart.HandleRequest({{"gantt.page", page}, {"gantt.cmd", "paint"}});
  user.type(u"Smallest time interval:", u"2").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  chart.SetSize(1200, 600);
  EXPECT_EQ(rowsAbove("a", {{"cmd", "paint"}}), 400);
  EXPECT_EQ(rowsAbove("b", {{"cmd", "paint"}}), 90);
  EXPECT_EQ(send("a", {{"cmd", "paint"}})["marked"], first);
  EXPECT_EQ(send("b", {{"cmd", "paint"}})["marked"], second);
}

TEST(PropertyPagesOfAWorkshop, KeepTheRecordsOfAllTables) {
  Workshop shop("op A On=M Load=3; op B On=M Load=2; link B A Lag=1; material Steel");
  const std::string records = shop.allRecords();
  const std::string picture = shop.chart.RenderPng();
  Script user(detail::DnSessionContent::of(shop.chart)->dialogHost().desktop);
  user.type(u"Smallest time interval:", u"2").click(u"OK");
  EXPECT_TRUE(shop.chart.ShowPropertyPages());
  EXPECT_EQ(shop.allRecords(), records);
  EXPECT_TRUE(areSame(shop.chart.RenderPng(), picture));
}

TEST_F(PropertyPages, SwitchTheHistogramsOnAndOff) {
  user.click(u"Layout").click(u"Administer histograms...");
  user.expectMessage(u"Please switch on histograms").click(u"Cancel");
  EXPECT_FALSE(chart.ShowPropertyPages());
  chart.HistogramCollection().Active().SetVisible(true);
  const auto heightOf = [this](YcComponentType component) {
    return chart.ComponentRect(component).Height();
  };
  const struct {
    controls::TextView areas;
    bool showsGantt, showsHistogram;
  } cases[] = {{u"Histogram only", false, true},
               {u"Gantt graph only", true, false},
               {u"Gantt graph and histogram", true, true}};
  for (const auto& one : cases) {
    user.click(u"Layout").click(one.areas).click(u"OK");
    EXPECT_TRUE(chart.ShowPropertyPages());
    EXPECT_EQ(heightOf(YcComponentType::ycDiagramComponent) > 0, one.showsGantt);
    EXPECT_EQ(heightOf(YcComponentType::ycHistogramComponent) > 0, one.showsHistogram);
    EXPECT_TRUE(areSame(chart.RenderPng(), pictureOfSuccessor()));
  }
}

TEST_F(PropertyPages, KeepWhatADialogOfElementsHasChanged) {
  const int count = chart.LinkAppearanceCollection().Count();
  const int margins = chart.RowMargins();
  int helpedWith = 0;
  chart.YcHelpRequested([&](auto& event) { helpedWith = static_cast<int>(event.DialogType); });
  user.click(u"Layout").type(u"Margins:", u"200").click(u"Objects").click(u"Help");
  user.click(u"Link appearances...").click(u"Add link appearance").click(u"OK");
  user.click(u"Cancel");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.LinkAppearanceCollection().Count(), count + 1);
  EXPECT_EQ(helpedWith, 5311);
  EXPECT_EQ(chart.RowMargins(), margins);
}

TEST_F(PropertyPages, ImportAndExportConfigurations) {
  user.click(u"Layout").type(u"Margins:", u"70").click(u"Apply").click(u"General");
  user.click(u"Export...").type(u"File name:", u"wide").key(Key::enter);
  user.click(u"Layout").type(u"Margins:", u"90").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.RowMargins(), 90);

  user.click(u"Import...").expectMessage(u"all changes will be lost", u"No").click(u"Cancel");
  EXPECT_FALSE(chart.ShowPropertyPages());
  writeBytes(folder / "lonely.ini", "");
  const auto import = [&](controls::TextView file) {
    user.click(u"Import...").expectMessage(u"all changes will be lost", u"Yes");
    user.type(u"File name:", file).key(Key::enter).click(u"OK");
  };
  import(u"lonely.ini");
  user.expectMessage(u"lonely.ifd").click(u"Cancel");
  EXPECT_FALSE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.NodeCollection().Count(), 3);
  chart.SetDataFilter(chart.FilterCollection().Add("Mine"));  // which the file doesn't have
  import(u"wide.ini");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.RowMargins(), 70);
  EXPECT_EQ(chart.NodeCollection().SelectNodes(YcSelectionType::ycAllVisible), 3);

  // Whatever the file says, durations go on to count days.
  YcGantt(testLookWith(kInHours)).ExportConfiguration(folder / "hours.ini");
  import(u"hours.ini");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.ConfigurationStorage().Configuration.find("TimeUnit=YC_HOUR"), std::string::npos);

  std::string tables = readBytes(folder / "wide.ifd");
  tables.replace(tables.find("Team"), 4, "Crew");
  writeBytes(folder / "other.ifd", tables);
  writeBytes(folder / "other.ini", readBytes(folder / "wide.ini"));
  for (const bool agrees : {false, true}) {
    import(u"other.ini");
    user.expectMessage(u"All activities and links will be removed", agrees ? u"Yes" : u"No");
    if (!agrees) user.click(u"Cancel");
    EXPECT_EQ(chart.ShowPropertyPages(), agrees);
    EXPECT_EQ(chart.NodeCollection().Count(), agrees ? 0 : 3);
  }
}

TEST(PropertyPagesOfGroups, KeepWhatIsSelectedAndCollapsed) {
  User person{YcGantt(testLookWith(kTwoLevels))};
  YcGantt& chart = person.chart;
  loadTeams(chart);
  chart.SetVerticalNodeMovementAllowed(true);
  const int x = person.xOf(march(8));
  person.drag({x, person.yOf("2")}, {x, person.yOf("1") - 7});
  EXPECT_EQ(orderOf(chart), "421356");
  const auto group = [&](const char* name) { return chart.GroupCollection().GroupByName(name); };
  group("Blue").SetCollapsed(true);
  group("Blue").SetMarked(true);
  for (const char* id : {"3", "1"}) chart.NodeByID(id).SetMarked(true);
  chart.NodeByID("2").SetMoveMode(YcNodeMoveMode::ycNodeMoveModeX);
  const std::string picture = chart.RenderPng();

  Script user(detail::DnSessionContent::of(chart)->dialogHost().desktop);
  user.type(u"Smallest time interval:", u"2").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
  const YcNodeCollection nodes = chart.NodeCollection();
  nodes.SelectNodes(YcSelectionType::ycSelected);
  EXPECT_EQ(idsOf(nodes), "31");
  EXPECT_TRUE(group("Blue").Marked());
  EXPECT_EQ(chart.NodeByID("2").MoveMode(), YcNodeMoveMode::ycNodeMoveModeX);
  group("Blue").SetCollapsed(false);
  chart.GroupNodes(true);
  EXPECT_FALSE(group("Blue").Collapsed()) << "nothing has been saved";
}

// Without records, tables may come and go while the pages refer to them.
struct PagesAndTables : InteractionTest {
  static YcGantt emptyChart(bool extended) {
    YcGantt chart(testLook());
    chart.SetSize(1000, 400);
    chart.SetExtendedDataTablesEnabled(extended);
    return chart;
  }
  explicit PagesAndTables(bool extended = true) : InteractionTest(emptyChart(extended)) {}

  Script& openTables() { return user.click(u"Objects").click(u"Data tables..."); }

  Script user{detail::DnSessionContent::of(chart)->dialogHost().desktop};
};

TEST_F(PagesAndTables, ForgetAChosenTableThatIsRemoved) {
  const std::string before = chart.ConfigurationStorage().Configuration;
  openTables().click(u"Copy data table").click(u"OK");
  user.click(u"Nodes").click(u"Data table:").key(Key::end).key(Key::enter);
  user.click(u"End date field:").key(Key::end).key(Key::enter);
  user.click(u"Schedule").click(u"Early End").key(Key::home).key(Key::down).key(Key::enter);
  openTables().cell(0, 2).click(u"Remove data table");
  user.click(u"Add data table").click(u"OK").click(u"OK");  // it takes the place of that one
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.ConfigurationStorage().Configuration, before);
  loadSmallPlan(chart);
  EXPECT_TRUE(areSame(chart.RenderPng(), smallPlan().RenderPng()));
}

struct PagesAndPlainTables : PagesAndTables {
  PagesAndPlainTables() : PagesAndTables(false) {}
};

TEST_F(PagesAndPlainTables, KeepTheTableOfTheLinks) {
  user.click(u"Links").look([&] {
    EXPECT_FALSE(user.find(u"Data table:").isEnabled());
    EXPECT_TRUE(user.find(u"Relation type field:").isEnabled());
  });
  user.click(u"Cancel");
  EXPECT_FALSE(chart.ShowPropertyPages());
}

}  // namespace
}  // namespace gantt
