/*
 * Checks which picture files a visitor of the chart can bring into it by dialogs, imports and
 * texts of records. Files in the dialog folder, open, may be chosen; closed.png beside that folder
 * is the one that must not appear, and its unusual color tells in the rendered chart whether it
 * does. A change of settings is judged against a state taken before it. What the application
 * itself sets through the API stays permitted, so the tests keep calls on the chart apart from
 * changes made as a visitor.
 */
#include "app/appearance/visitor_pictures.h"

#include <gtest/gtest.h>

#include "app/base/texts/text_encoding.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "control/dialogs/dialog_host.h"
#include "platform/graphics/formats/image_codec.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

constexpr platform::Argb kClosed = 0xFFFE01FD;

struct VisitorPictures : InteractionTest {
  // Lays out one picture inside the dialog folder and one outside, each in a plain color. The link
  // lies inside but leads to the outer picture; its target is relative to the folder of the link,
  // not to the working directory.
  VisitorPictures() {
    std::filesystem::create_directory(folder / "open");
    chart.SetDialogFolder(folder / "open");
    for (const char* const name : {"open/logo.png", "closed.png"}) {
      platform::Bitmap picture(16, 16);
      picture.clear(name == std::string_view("closed.png") ? kClosed : 0xFF008000);
      platform::saveImage(picture, platform::ImageKind::png, folder / name);
    }
    chart.YcErrorOccurred([](auto&) {});  // a text that names no file
    std::filesystem::create_symlink("../closed.png", folder / "open/link.png");
  }

  app::RyBarChart& inner() { return control().chart(); }
  std::string configuration() { return chart.ConfigurationStorage().Configuration; }
  void setName(const std::string& name, const std::string& id = "2") {
    const YcNode node = chart.NodeByID(id);
    node.SetDataField(kName, name);
    node.Update();
  }
  // As a visitor changes them in a dialog.
  app::VisitorPictures::Change changeSettings(const std::function<void()>& change) {
    auto judged = app::VisitorPictures::Change::allowed;
    inside([&](auto&) {
      inner().updates().whileSuspended([&] {
        const app::VisitorPictures before(inner());
        change();
        judged = before.judge(inner());
      });
    });
    return judged;
  }
  void importAsVisitor(const YcConfigurationStorage& storage) {
    setName("Changed", "3");  // so that the dialog asks
    // Both files get the same base name: the dialog is given new.ini alone, and the interface
    // definition lies next to it as new.ifd. They go into the dialog folder, where a visitor may
    // choose files.
    writeBytes(folder / "open/new.ini", storage.Configuration);
    writeBytes(folder / "open/new.ifd", storage.InterfaceDefinition);
    controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
    Script user(desktop);
    user.click(u"Import...").expectMessage(u"all changes will be lost", u"Yes");
    user.type(u"File name:", u"new.ini").key(Key::enter).click(u"OK");
    EXPECT_TRUE(chart.ShowPropertyPages());
  }

  ScratchFolder folder;
};

// Not a mere getter: it also lets the column show a picture along with its text, and a caller that
// drops the result wants just that.
YcTableFormatField nameColumn(const YcGantt& chart) {
  const YcTable table = chart.TableCollection().FirstTable();
  const YcTableFormatField field =
      table.TableFormatCollection().FormatByName("StandardList").FormatField(1);
  field.SetTextAndGraphicsCombined(true);
  return field;
}

bool showsClosedPicture(YcGantt& chart) {
  const Png picture(chart.RenderPng());
  return picture.boxOf(kClosed & 0xFFFFFF, {0, 0, picture.width(), picture.height()}).has_value();
}

TEST_F(VisitorPictures, MayNotBeEnteredWhereTheChartLooksForNames) {
  // Each flag holds only where the field is a source of names. Paths count by where they lead:
  // open/../closed.png and the link both end outside and are refused. Kitchen/Bath has a slash and
  // is still allowed as an ordinary text.
  const struct {
    std::string text;
    bool mayBeName;
  } cases[] = {
      {"red.png", true},
      {folder / "open/logo.png", true},
      {"file://" + (folder / "open/logo.png"), true},
      {folder / "closed.png", false},
      {folder / "open/../closed.png", false},
      {folder / "open/link.png", false},
      {folder / "open", false},
      {"..\\closed.png", false},
      {"etc/logo.png", false},
      {"Kitchen/Bath", true},
      {"file:///etc/logo", false},
      {"http://localhost/logo.png", false},
  };
  for (const bool areNames : {false, true}) {
    if (areNames) nameColumn(chart).SetGraphicsFileNameDataFieldIndex(kName);
    for (const auto& [text, mayBeName] : cases) {
      const bool may = inside([&](auto&) {
        const app::RyLogicNode* const node = inner().getProject().records().getNodeByID(u"1");
        return mayVisitorEnter(inner(), *node->getRecord(), kName, app::fromUtf8(text));
      });
      // In the first round the field is free text and everything is allowed; in the second the
      // flag decides, so closed.png goes from true to false.
      EXPECT_EQ(may, !areNames || mayBeName) << text;
    }
  }
}

// Whatever way a visitor gives the settings another picture, it goes, and the others stay.
TEST_F(VisitorPictures, AreTakenOutOfTheSettings) {
  nameColumn(chart);
  const YcMap map = chart.MapCollection().Add("Logos");
  map.SetType(YcMapType::ycGraphicsFileMap);
  const YcMapEntry entry = map.CreateEntry();
  entry.SetDataFieldValue("1");
  const YcBox box = chart.BoxCollection().Add("Note");
  const YcBoxFormat format = chart.BoxFormatCollection().FormatByName(box.FormatName());
  // Turns the first field of the box into a picture. The case called box comes after the one that
  // uses this, and so starts from a field that already is one.
  const auto showPicture = [&] { format.FormatField(0).SetType(YcFormatFieldType::ycFFTGraphics); };
  const struct {
    const char* what;
    std::function<void(const std::string& picture)> enter;
  } cases[] = {
      {"layer",
       [&](auto& name) {
         chart.LayerCollection().LayerByName("Milestone").SetGraphicsFileName(name);
       }},
      {"map", [&](auto& name) { entry.SetGraphicsFileName(name); }},
      {"column", [&](auto& name) { nameColumn(chart).SetGraphicsFileName(name); }},
      {"text that becomes a picture",
       [&](auto& name) { box.SetFieldText(0, name), showPicture(); }},
      {"box", [&](auto& name) { box.SetFieldText(0, name); }},
  };
  for (const auto& [what, enter] : cases) {
    SCOPED_TRACE(what);
    // The permitted picture comes first, so the refused one then tries to replace it in the same
    // setting.
    for (const bool isOpen : {true, false}) {
      const std::string name = isOpen ? "open/logo.png" : "closed.png";
      const auto change = changeSettings([&] { enter(folder / name); });
      EXPECT_EQ(change == app::VisitorPictures::Change::refused, !isOpen);
      EXPECT_EQ(configuration().find(name) != std::string::npos, isOpen);
    }
  }
}

// A visitor makes a free text a source of names, and brings the text there before or afterwards.
TEST_F(VisitorPictures, AreNoTextsOfRecordsThatWereNotMeantSo) {
  const auto makeSource = [&] {
    changeSettings([&] { nameColumn(chart).SetGraphicsFileNameDataFieldIndex(kName); });
  };
  const struct {
    const char* what;
    std::function<void()> act;
  } ways[] = {
      {"after the text", [&] { setName(folder / "closed.png"), makeSource(); }},
      {"before the text", [&] { makeSource(), setName(folder / "closed.png"); }},
      {"while it is cut out",
       [&] {
         setName(folder / "closed.png");
         click({550, yOf("2")});
         key(app::KeyCode::x, kControl);
         // The cut record is no longer among the nodes when the source is made, and its text
         // returns only with the paste.
         ASSERT_FALSE(chart.NodeByID("2"));
         makeSource();
         click({450, yOf("1")});
         key(app::KeyCode::v, kControl);
         ASSERT_EQ(chart.NodeCollection().Count(), 3);
       }},
  };
  for (const auto& [what, act] : ways) {
    SCOPED_TRACE(what);
    // The new plan has neither the error handler nor the dialog folder of the former chart, so
    // both are set again.
    chart = smallPlan();
    chart.YcErrorOccurred([](auto&) {});  // names are no files
    chart.SetDialogFolder(folder / "open");
    act();
    EXPECT_FALSE(showsClosedPicture(chart));

    // No storage hands it back as the application's own, but the application may choose the same.
    YcGantt again = smallPlan(chart.ConfigurationStorage());
    // The text alone, even from the application, shows nothing; only the application's own choice
    // of the source below does.
    again.UpdateNodeRecord({"2", folder / "closed.png", march(1), march(5)});
    EXPECT_FALSE(showsClosedPicture(again));
    nameColumn(again).SetGraphicsFileNameDataFieldIndex(kName);
    EXPECT_TRUE(showsClosedPicture(again));
  }
}

TEST_F(VisitorPictures, OfTheApplicationStay) {
  nameColumn(chart).SetGraphicsFileNameDataFieldIndex(kName);
  setName(folder / "closed.png");
  const struct {
    const char* what;
    // The ways run one after another on the same chart, so each starts from what the one before
    // has left and must leave the picture in place.
    std::function<void()> act;
  } ways[] = {
      {"a dialog that removes the source and makes it anew",
       [&] {
         for (const int field : {-1, int{kName}})
           changeSettings([&] { nameColumn(chart).SetGraphicsFileNameDataFieldIndex(field); });
       }},
      {"cutting and pasting",
       [&] {
         click({550, yOf("2")});
         key(app::KeyCode::x, kControl);
         EXPECT_FALSE(showsClosedPicture(chart));
         click({450, yOf("1")});
         key(app::KeyCode::v, kControl);
       }},
      {"an import of the same settings",
       [&] {
         chart.Save(folder / "plan.csv");
         chart.Open(folder / "plan.csv");
         importAsVisitor(chart.ConfigurationStorage());
       }},
  };
  for (const auto& [what, act] : ways) {
    act();
    EXPECT_TRUE(showsClosedPicture(chart)) << what;
  }
}

// The texts of one field come to another, from which the application takes names.
TEST_F(VisitorPictures, AreNotReachedByOtherTables) {
  setName(folder / "closed.png");
  chart.Save(folder / "plan.csv");
  chart.Open(folder / "plan.csv");
  nameColumn(chart).SetGraphicsFileNameDataFieldIndex(kTeam);
  YcConfigurationStorage storage = chart.ConfigurationStorage();
  std::string& tables = storage.InterfaceDefinition;
  const std::size_t name = tables.find("1;Name;1;"), team = tables.find("1;Team;7;");
  // Also fails if the first entry is missing, since npos is not less than anything. Both entries
  // have nine characters, so the first replacement does not shift the place of the other.
  ASSERT_LT(name, team);
  tables.replace(team, 9, "1;Name;1;").replace(name, 9, "1;Team;7;");
  importAsVisitor(storage);
  EXPECT_EQ(chart.NodeCollection().Count(), 3);
  EXPECT_FALSE(showsClosedPicture(chart));
}

TEST_F(VisitorPictures, AndFilesOfTheServerAreNotChosenByAnImport) {
  YcConfigurationStorage storage = chart.ConfigurationStorage();
  storage.Configuration =
      testLookWith("[Parameter]\nYCLogFile=" + (folder / "trace") +
                   "\n[Settings]\nWorkingDirectory=/etc\n[Layer_1]\nGraphicsFilename=" +
                   (folder / "closed.png") +
                   "\n[Layer_2]\nGraphicsFilename=" + (folder / "open/logo.png"))
          .Configuration;
  importAsVisitor(storage);
  // These parts of the imported settings must be gone, whereas the logo from the dialog folder, in
  // the same import, is kept.
  for (const char* const refused : {"trace", "WorkingDirectory=/etc", "closed.png"}) {
    EXPECT_EQ(configuration().find(refused), std::string::npos) << refused;
  }
  EXPECT_NE(configuration().find("logo.png"), std::string::npos);
  EXPECT_FALSE(std::filesystem::exists(folder / "trace"));
}

}  // namespace
}  // namespace gantt
