/*
 * Saves charts and projects to a scratch file, loads them again and checks what arrives, what is
 * replaced and how a spoilt file is refused. The fixture holds two charts of one project: source
 * is saved and target is loaded into. The groups to carry are added up from 2 for highlights, 4
 * for formats and 8 for boxes. The fixture's tests share one file name, so a save replaces what an
 * earlier save in the same test left. Later tests edit the saved text before they load it.
 */
#include <gtest/gtest.h>

#include "scratch_folder.h"
#include "support/gantt.h"
#include "support/net_scene.h"
#include "vocabulary/calendar.h"
#include "vocabulary/container.h"
#include "vocabulary/system.h"

namespace support {
namespace {

struct Files : testing::Test {
  int save(int groups) { return ycSaveChartObjects(client, source, file.c_str(), groups); }
  int load(int groups, int merge = 0) {
    return ycLoadChartObjects(client, target, file.c_str(), groups, merge);
  }
  // Yields 0, and no failure, if the owner has no object of the type. Tests use that to show that
  // something did not arrive.
  Handle firstIn(Handle owner, ObjectType type) {
    int32_t id = 1;
    Handle found = 0;
    check(ycGetHandleFromSystem(client, owner, int(type), &id, &found));
    return found;
  }
  Handle firstInTarget(ObjectType type) { return firstIn(target, type); }

  ScratchFolder folder;
  std::u16string file = (folder / "saved").u16string();
  Client client;
  Object<ProjectAttr> project = client.create<ProjectAttr>();
  Object<ChartAttr> source = project.create<ChartAttr>(ChartKind::bar);
  Object<ChartAttr> target = project.create<ChartAttr>(ChartKind::bar);
};

TEST_F(Files, CarryGroupsOfObjectsToAnotherChart) {
  source.create<HighlightAttr>().set(HighlightAttr::lineThickness, 3);
  source.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"[[$a/$b]]");
  check(save(2 + 4));
  EXPECT_NE(folder.read("saved").find("YC_HLTS YC_FMTS"), std::string::npos);
  // The file does hold a format, but behind the highlights. Asking for formats alone loads nothing
  // from it; the groups it was saved with do.
  EXPECT_EQ(load(4), Result::nothingLoaded);
  EXPECT_EQ(firstInTarget(ObjectType::format), 0);

  check(load(2 + 4));
  EXPECT_EQ(client.object<HighlightAttr>(firstInTarget(ObjectType::highlight))
                .get(HighlightAttr::lineThickness),
            3);
  EXPECT_EQ(
      client.object<FormatAttr>(firstInTarget(ObjectType::format)).get(FormatAttr::fieldCount), 2);
}

TEST_F(Files, PutObjectsInThePlaceOfOthersThatThenLeaveTheChart) {
  source.create<HighlightAttr>().set(HighlightAttr::lineThickness, 3);
  source.create<BoxAttr>(BoxMode::free);
  check(save(2 + 8));
  const auto look = target.create<HighlightAttr>();
  const auto box = target.create<BoxAttr>(BoxMode::free).set(BoxAttr::addHilite, look);
  // Without the merge flag the loaded objects join the ones already there, which are still found
  // first.
  check(load(2 + 8));
  EXPECT_EQ(firstInTarget(ObjectType::highlight), look);
  EXPECT_EQ(firstInTarget(ObjectType::box), box);

  // With the flag the loaded objects take the place of the old ones. The old handles end with
  // that, even for a box that was using the old highlight.
  check(load(2 + 8, 1));
  EXPECT_NE(firstInTarget(ObjectType::highlight), look);
  EXPECT_EQ(box.remove(), Result::unknownHandle);
  EXPECT_EQ(client.object<HighlightAttr>(firstInTarget(ObjectType::highlight))
                .get(HighlightAttr::lineThickness),
            3);
}

// The leak sanitizer judges whether they end with their chart.
TEST_F(Files, CarryFormatsThatShowABoxOfTheSameFormat) {
  const auto format = source.create<FormatAttr>(FormatKind::box)
                          .set(FormatAttr::layoutDefinition, u"[[$text]$symbol]");
  const auto box = source.create<BoxAttr>(BoxMode::free).set(BoxAttr::format, format);
  // This closes a ring: the box uses the format, and fields of the format show the box. Code that
  // copies or frees one by following its references comes back to where it began, so it has to
  // know when to stop.
  format.field(u"symbol").set(FieldAttr::kind, FieldKind::symbol).set(FieldAttr::graphic, box);
  format.field(u"text").set(FieldAttr::graphic, box).set(FieldAttr::expandedSymbol, box);
  check(save(4));
  check(load(4));
  // One more load beside the existing format and one in its place, so that the ring is both
  // doubled and dissolved.
  for (const bool merge : {false, true}) check(load(4, merge));
  EXPECT_EQ(
      client.object<FormatAttr>(firstInTarget(ObjectType::format)).get(FormatAttr::fieldCount), 2);
}

TEST_F(Files, TellTheFirstGroupThatFailsAndGoOn) {
  source.create<BoxAttr>(BoxMode::free);
  check(save(2 + 8));
  // The result names the failure of the first group, while the boxes behind it are loaded all the
  // same.
  EXPECT_EQ(load(2 + 8), Result::nothingLoaded);  // there were no highlights
  EXPECT_NE(firstInTarget(ObjectType::box), 0);
  EXPECT_EQ(save(4 + 16), Result::notSupported);
  EXPECT_EQ(save(0), Result::unknownMode);
}

TEST_F(Files, YieldNoProjectUnlessTheyHoldOne) {
  // No call below may touch this value, not even the one that fails halfway through a file. The
  // last line checks that.
  Handle loaded = -1;
  EXPECT_NE(ycLoadProject(client, file.c_str(), 0, &loaded), Result::ok);
  source.create<HighlightAttr>();
  check(save(2));
  EXPECT_EQ(ycLoadProject(client, file.c_str(), 0, &loaded), Result::nothingLoaded);
  client.set(ClientAttr::fileFormat, FileFormat::text);
  check(ycSaveProject(client, project, file.c_str()));
  EXPECT_EQ(folder.read("saved").find("YC_HLTS"), std::string::npos);  // it has replaced the file
  EXPECT_TRUE(folder.read("saved").starts_with("MIROVANT-File\nMIROVANT Version 5.5"));

  const std::string whole = folder.read("saved");
  folder.write("saved", whole.substr(0, whole.size() / 2));
  EXPECT_EQ(ycLoadProject(client, file.c_str(), 0, &loaded), Result::corruptedArchive);
  EXPECT_EQ(loaded, -1);
}

TEST_F(Files, LeaveOutWhatBelongsToAnotherProject) {
  const auto other = client.create<ProjectAttr>().create<ChartAttr>(ChartKind::bar);
  const auto box = other.create<BoxAttr>(BoxMode::free);
  // The layer accepts a box of another project, though attachContainer below refuses a foreign
  // object. The saved file cannot refer to an object that it does not hold, so the layer must come
  // back without a graphic.
  source.create<LayerAttr>(LayerKind::symbol).set(LayerAttr::graphic, box);
  const auto own = source.create<BoxAttr>(BoxMode::inRow);
  EXPECT_EQ(
      own.trySet(BoxAttr::attachContainer, other.create<ContainerAttr>(ContainerKind::rectangle)),
      Result::foreignObject);
  for (int i = 0; i < 2; ++i) own.set(BoxAttr::addHilite, other.create<HighlightAttr>());
  project.create<NodeAttr>(NodeKind::standard)
      .in(source)
      .set(ChartNodeAttr::addLayer, other.create<LayerAttr>(LayerKind::rectangle));
  const auto week = client.create<ProjectAttr>().create<ProfileAttr>(ProfileKind::week);
  check(ycAddProfile(client, project.create<CalendarAttr>(), 0, 0, week));

  Handle loaded = 0;
  check(ycSaveProject(client, project, file.c_str()));
  check(ycLoadProject(client, file.c_str(), 0, &loaded));
  const Handle layer = firstIn(firstIn(loaded, ObjectType::chart), ObjectType::layer);
  EXPECT_EQ(client.object<LayerAttr>(layer).get(LayerAttr::graphic), 0);
}

TEST_F(Files, WithARowAmongTheColumnsYieldNoProject) {
  const Gantt gantt;
  gantt.addBar(2, 1, 4, u"dig");
  check(ycSaveProject(gantt.client, gantt.project, file.c_str()));
  // A band begins with its start, its end, its occupancy and its axis. This is the second column.
  std::string text = folder.read("saved");
  // The nine characters ",2,4,0,1," become ",2,4,0,0,": start, end and occupancy stay, and the
  // axis turns from column to row. The length of the text does not change.
  folder.write("saved", text.replace(text.find(",2,4,0,1,0,1,~"), 9, ",2,4,0,0,"));
  Handle loaded = 0;
  EXPECT_EQ(ycLoadProject(client, file.c_str(), 0, &loaded), Result::corruptedArchive);
}

TEST_F(Files, WithADateLineThatItsBandLacksYieldNoProject) {
  const Gantt gantt;
  gantt.addBar(2, 1, 4, u"dig");
  gantt.addDateLine(5);
  check(ycSaveProject(gantt.client, gantt.project, file.c_str()));
  // The band of times names its objects first, and the line as the last of them.
  std::string text = folder.read("saved");
  const std::string start = "#2107.";
  const std::size_t number = text.find(start) + start.size();
  // Builds the reference to the date line from its number: "#2107.12," would give "@12,", with the
  // comma included so that @12 is not found within @123.
  const std::string line = '@' + text.substr(number, text.find(',', number) + 1 - number);
  const std::size_t named = text.find(line);
  // Overwrites that reference with the one just before it, so the band names its previous object
  // twice and the line not at all. This needs both numbers to have equally many digits.
  folder.write("saved", text.replace(named, line.size(), text, named - line.size(), line.size()));
  Handle loaded = 0;
  EXPECT_EQ(ycLoadProject(client, file.c_str(), 0, &loaded), Result::corruptedArchive);
}

TEST(DamagedFiles, AreRefusedOrCanBeSavedAgain) {
  const ScratchFolder folder;
  const std::u16string file = (folder / "saved").u16string();
  NetScene scene("A>B");
  scene.addCluster("K", "A B");
  scene.layOut();
  check(ycSaveProject(scene.client, scene.project, file.c_str()));
  const std::string sound = folder.read("saved");
  // Each round raises one byte of a fresh copy by one, at offsets 0, 41, 82 and so on. The sound
  // text stays in memory, since the file itself is overwritten.
  for (std::size_t at = 0; at < sound.size(); at += 41) {
    std::string damaged = sound;
    ++damaged[at];
    folder.write("saved", damaged);
    const Client client;
    Handle loaded = 0;
    // Some damage goes unnoticed by the loader, so success is allowed here. What was accepted must
    // then be whole enough to be saved.
    if (ycLoadProject(client, file.c_str(), 0, &loaded) == Result::ok) {
      check(ycSaveProject(client, loaded, file.c_str()));
    }
  }
}

}  // namespace
}  // namespace support
