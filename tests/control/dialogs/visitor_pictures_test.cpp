#include "app/model/document/visitor_pictures.h"

#include <gtest/gtest.h>

#include "app/base/texts/text_encoding.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

struct VisitorPictures : InteractionTest {
  VisitorPictures() {
    std::filesystem::create_directory(folder / "open");
    chart.SetDialogFolder(folder / "open");
    for (const char* const name : {"open/logo.png", "closed.png"}) {
      writeBytes(folder / name, chart.RenderPng());
    }
    std::filesystem::create_symlink("../closed.png", folder / "open/link.png");
  }

  app::RyBarChart& inner() { return control().chart(); }
  std::string configuration() { return chart.ConfigurationStorage().Configuration; }

  ScratchFolder folder;
};

YcTableFormatField nameColumn(const YcGantt& chart) {
  const YcTable table = chart.TableCollection().FirstTable();
  const YcTableFormatField field =
      table.TableFormatCollection().FormatByName("StandardList").FormatField(1);
  field.SetTextAndGraphicsCombined(true);
  return field;
}

TEST_F(VisitorPictures, MayNotBeEnteredWhereTheChartLooksForNames) {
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
      {"etc/logo", false},
      {"http://localhost/logo.png", false},
  };
  for (const bool areNames : {false, true}) {
    if (areNames) nameColumn(chart).SetGraphicsFileNameDataFieldIndex(kName);
    for (const auto& [text, mayBeName] : cases) {
      const bool may = inside([&](auto&) {
        const app::RyLogicNode* const node = inner().getProject().records().getNodeByID(u"1");
        return mayVisitorEnter(inner(), *node->getRecord(), kName, app::fromUtf8(text));
      });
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
    for (const bool isOpen : {true, false}) {
      const std::string name = isOpen ? "open/logo.png" : "closed.png";
      const app::VisitorPictures before(inner());
      enter(folder / name);
      EXPECT_EQ(inside([&](auto&) { return before.removeForeign(inner()); }), !isOpen);
      EXPECT_EQ(configuration().find(name) != std::string::npos, isOpen);
    }
  }
}

TEST_F(VisitorPictures, AreNoTextsOfRecordsThatWereNotMeantSo) {
  const auto isSource = [&] { return nameColumn(chart).GraphicsFileNameDataFieldIndex() == kName; };
  const auto makeSource = [&] {
    const app::VisitorPictures before(inner());
    nameColumn(chart).SetGraphicsFileNameDataFieldIndex(kName);
    return inside([&](auto&) { return before.removeForeign(inner()); });
  };
  const YcNode node = chart.NodeByID("2");
  node.SetDataField(kName, folder / "closed.png");
  node.Update();
  EXPECT_TRUE(makeSource());
  EXPECT_FALSE(isSource());
  node.SetDataField(kName, std::string("red.png"));
  node.Update();
  EXPECT_FALSE(makeSource());
  EXPECT_TRUE(isSource());
}

TEST_F(VisitorPictures, AndFilesOfTheServerAreNotChosenByAnImport) {
  const YcConfigurationStorage storage = chart.ConfigurationStorage();
  writeBytes(folder / "open/new.ini",
             builtInWith("[Parameter]\nYCLogFile=" + (folder / "trace") +
                         "\n[Settings]\nWorkingDirectory=/etc\n[Layer_1]\nGraphicsFilename=" +
                         (folder / "closed.png") +
                         "\n[Layer_2]\nGraphicsFilename=" + (folder / "open/logo.png"))
                 .Configuration);
  writeBytes(folder / "open/new.ifd", storage.InterfaceDefinition);

  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script user(desktop);
  user.click(u"Import...").expectMessage(u"all changes will be lost", u"Yes");
  user.type(u"File name:", u"new.ini").key(Key::enter).click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  for (const char* const refused : {"trace", "WorkingDirectory=/etc", "closed.png"}) {
    EXPECT_EQ(configuration().find(refused), std::string::npos) << refused;
  }
  EXPECT_NE(configuration().find("logo.png"), std::string::npos);
  EXPECT_FALSE(std::filesystem::exists(folder / "trace"));
}

}  // namespace
}  // namespace gantt
