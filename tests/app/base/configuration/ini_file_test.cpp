/*
 * Checks how configurations are loaded, changed and saved. The holder keeps the contents by file
 * name, and KlBAIniFile objects read and write sections in them, so two accessors of one file see
 * each other's changes. Whether a change reaches the disk depends on where the contents came from:
 * a file is saved, while text handed over in memory stays there. Errors go to the view, where the
 * tests collect them. The last tests need no holder and read values from a scratch text.
 */
#include "app/base/configuration/ini_file.h"

#include <gtest/gtest.h>

#include "app/base/configuration/global_data_holder.h"
#include "app/base/files/dir_manager.h"
#include "app/base/files/file_access.h"
#include "app/base/host_view_stub.h"
#include "app/base/loopback_server.h"
#include "app/base/texts/path_text.h"
#include "file_size_limit.h"
#include "scratch_folder.h"

namespace app {
namespace {

using Texts = std::vector<Text>;

// A control with a configuration in a folder of its own.
class Configuration : public testing::Test {
 protected:
  // Errors of the holder land in view_.errors from here on.
  Configuration() { holder_.setCurrentView(&view_); }

  void open(const std::string& name) { holder_.setConfigurationName(path(name)); }
  Text path(const std::string& name) const { return fromPath(folder_ / name); }

  // The accessor lives for this call only. When it returns, a changed file has been saved, so
  // tests can look at the disk right away.
  void change(TextView key, TextView value) {
    KlBAIniFile ini(holder_);
    ini.setSection(u"Settings");
    ini.writeString(key, value);
  }
  Text read(TextView key) {
    KlBAIniFile ini(holder_);
    ini.setSection(u"Settings");
    return ini.readString(key, u"default");
  }
  Text contents() {
    return holder_.writeConfigurationContentsIntoMemory(holder_.getConfigurationName());
  }

  ScratchFolder folder_;
  HostViewStub view_;
  KlBAGlobalDataHolder holder_;
  // Uses the messenger of holder_ and therefore has to be declared after it.
  MessengerScope scope_{holder_.getMessenger()};
};

TEST_F(Configuration, TellsOfMisspeltKeysWhenAllHaveRead) {
  // A key is told only if it is like one that was asked for and is missing. Keys that differ just
  // in a number don't count as misspelt, nor does one whose proper form is there as well.
  const struct {
    TextView line, asked;
    bool isTold;
  } cases[] = {
      {u"Heigth=1", u"Height", true},
      {u";Heigth=1", u"Height", false},
      {u"Level2=1", u"Level1", false},
      {u"Color=1", u"Colour", false},  // "Color" is read later
      {u"Height=1\nHeigth=2", u"Height", false},
  };
  for (const auto& c : cases) {
    holder_.readConfigurationContentsFromMemory(u"", u"[Settings]\n" + Text(c.line));
    read(c.asked);
    read(u"Color");
    // Nothing may be told while reading goes on, as the key could still be asked for.
    EXPECT_EQ(view_.errors, Texts()) << toUtf8(c.line);
    // The second call shows that a key isn't told twice.
    for (int time = 0; time < 2; ++time) holder_.loadConfigurationFile(u"")->tellMisspeltKeys();
    const Text told =
        u"[Settings] " + Text(c.line) + u" isn't read. The name of the key may be \"Height\".";
    // Empties the list, so that the next case starts without messages.
    EXPECT_EQ(std::exchange(view_.errors, {}), c.isTold ? Texts{told} : Texts()) << toUtf8(c.line);
  }
}

TEST_F(Configuration, ReadsAFileAndSavesWhatChanged) {
  folder_.write("cfg.ini", "[Settings]\r\nA=1\r\n\r\n[settings]\r\nB=2\r\n");
  open("cfg.ini");
  // Keys are found regardless of case. Sections are too, which makes [settings] a duplicate: the
  // first one counts, and B isn't found.
  EXPECT_EQ(read(u"a"), u"1");
  EXPECT_EQ(read(u"B"), u"default");
  EXPECT_EQ(view_.errors, Texts{u"Your configuration file " + path("cfg.ini") +
                                u" is corrupt.\n[settings] must be unique."});
  // Saving must keep the permissions, so they are set to something recognizable first.
  std::filesystem::permissions(folder_ / "cfg.ini", std::filesystem::perms(0640));
  // Writing the value that is there already leaves the file alone. A real change replaces the one
  // line and keeps even the duplicate section.
  change(u"A", u"1");
  EXPECT_EQ(folder_.read("cfg.ini"), "[Settings]\r\nA=1\r\n\r\n[settings]\r\nB=2\r\n");
  change(u"A", u"3");
  EXPECT_EQ(folder_.read("cfg.ini"), "[Settings]\r\nA=3\r\n\r\n[settings]\r\nB=2\r\n");
  EXPECT_EQ(std::filesystem::status(folder_ / "cfg.ini").permissions(),
            std::filesystem::perms(0640));
}

TEST_F(Configuration, HandedOverAsTextNeverTouchesTheDisk) {
  folder_.write("cfg.ini", "[Settings]\nA=from the disk\n");
  // The name is that of an existing file, yet the text handed over takes precedence.
  EXPECT_TRUE(holder_.readConfigurationContentsFromMemory(path("cfg.ini"), u"[Settings]\nA=1\n"));
  change(u"A", u"2");
  EXPECT_EQ(contents(), u"[Settings]\nA=2\n");
  // Text without a section is accepted as a configuration in which no key is found.
  EXPECT_TRUE(holder_.readConfigurationContentsFromMemory(path("cfg.ini"), u"no section\n"));
  EXPECT_EQ(read(u"A"), u"default");
  EXPECT_EQ(folder_.read("cfg.ini"), "[Settings]\nA=from the disk\n");

  // An empty text takes the one in memory away, and the next reading goes to the file.
  EXPECT_FALSE(holder_.readConfigurationContentsFromMemory(path("cfg.ini"), u""));
  EXPECT_EQ(read(u"A"), u"from the disk");
}

TEST_F(Configuration, ReplacesTheContentsOfASection) {
  holder_.readConfigurationContentsFromMemory(u"x.ini", u"[P]\nA=1\n\n[Q]\nB=2\n");
  // The first header of the new text is dropped, since its lines belong to P, but later sections
  // come along. P moves to the end.
  EXPECT_TRUE(holder_.replaceSectionContentsByMemoryStream(u"x.ini", u"P", u"[other]\nC=3\n[R]\n"));
  EXPECT_EQ(contents(), u"[Q]\nB=2\n\n[P]\nC=3\n\n[R]\n");
  // An empty text removes the section and reports false.
  EXPECT_FALSE(holder_.replaceSectionContentsByMemoryStream(u"x.ini", u"P", u""));
  EXPECT_EQ(contents(), u"[Q]\nB=2\n\n[R]\n");
}

TEST_F(Configuration, CopiesKeepTheirOrigin) {
  folder_.write("target.ini", "[T]\n");
  holder_.readConfigurationContentsFromMemory(u"source.ini", u"[S]\nA=1\n");
  // Loads target.ini as a file before the copying, whereas new.ini is first known through the
  // copy.
  holder_.loadConfigurationFile(path("target.ini"));
  for (const char* name : {"target.ini", "new.ini"}) {
    holder_.copyFileSpecifics(u"source.ini", path(name));
    // Copying alone doesn't count as a change, so nothing would be saved without the writing
    // below.
    EXPECT_FALSE(holder_.loadConfigurationFile(path(name))->modified);
    KlBAIniFile ini(holder_, path(name));
    ini.setSection(u"S");
    ini.writeString(u"A", u"2");
  }
  // The target is still a file and is saved with the copied contents. new.ini has inherited its
  // origin from a text in memory and never appears on the disk.
  EXPECT_EQ(folder_.read("target.ini"), "[S]\r\nA=2\r\n");
  EXPECT_EQ(folder_.names(), std::vector<std::string>{"target.ini"});
  EXPECT_EQ(contents(), u"[S]\nA=1\n");

  // The second call finds nothing left to release.
  EXPECT_TRUE(holder_.releaseConfigurationFile(path("new.ini")));
  EXPECT_FALSE(holder_.releaseConfigurationFile(path("new.ini")));
}

TEST_F(Configuration, AFileAddressIsAPath) {
  // The address is decoded, so %20 becomes a space. A file that doesn't exist yet is no error and
  // is created on saving.
  holder_.setConfigurationName(u"file://" + path("my%20cfg.ini"));
  change(u"A", u"1");
  EXPECT_EQ(folder_.read("my cfg.ini"), "[Settings]\r\nA=1\r\n");
  EXPECT_EQ(view_.errors, Texts());
}

TEST_F(Configuration, FileNamesDifferByCase) {
  // Needs a file system that distinguishes case. Elsewhere the second file would overwrite the
  // first.
  folder_.write("cfg.ini", "[Settings]\nA=small\n");
  folder_.write("CFG.ini", "[Settings]\nA=large\n");
  KlBAIniFile small(holder_, path("cfg.ini"));
  KlBAIniFile large(holder_, path("CFG.ini"));
  small.setSection(u"Settings");
  large.setSection(u"Settings");
  EXPECT_EQ(small.readString(u"A") + large.readString(u"A"), u"smalllarge");
}

TEST_F(Configuration, NeverWritesOverWhatItCouldNotRead) {
  // A folder under this name can't be read as a file, which stands for contents that are there but
  // unknown.
  std::filesystem::create_directory(folder_ / "cfg.ini");
  open("cfg.ini");
  change(u"A", u"1");
  // The change is kept in memory although it can't be saved, and the error is told once.
  EXPECT_EQ(read(u"A"), u"1");
  EXPECT_EQ(view_.errors.size(), 1u);
  EXPECT_THROW(holder_.save(path("cfg.ini")), FileError);
  EXPECT_EQ(folder_.names(), std::vector<std::string>{"cfg.ini"});
  // A copy under another name endangers nothing and is allowed.
  holder_.saveCopyAs(path("copy.ini"));
  EXPECT_EQ(folder_.read("copy.ini"), "[Settings]\r\nA=1\r\n");
}

TEST_F(Configuration, AFullDiskLeavesTheOldFile) {
  folder_.write("cfg.ini", "[Settings]\nA=1\n");
  open("cfg.ini");
  {
    // The new text has 17 bytes and doesn't fit into 8, so saving breaks off. The block ends the
    // limit before the file is read again.
    const FileSizeLimit full(8);
    change(u"A", u"2");
  }
  EXPECT_EQ(view_.errors.size(), 1u);
  EXPECT_EQ(folder_.read("cfg.ini"), "[Settings]\nA=1\n");
  // Reading is enough to save the change that was left over.
  EXPECT_EQ(read(u"A"), u"2") << "and with room again it is saved";
  EXPECT_EQ(folder_.read("cfg.ini"), "[Settings]\r\nA=2\r\n");
}

TEST_F(Configuration, SavingACopyChangesNothingInMemory) {
  folder_.write("cfg.ini", "[Settings]\nA=1\n");
  open("cfg.ini");
  read(u"A");
  holder_.saveCopyAs(path("copy.ini"));
  // The configuration keeps its name, so later changes don't go to the copy.
  EXPECT_EQ(holder_.getConfigurationName(), path("cfg.ini"));
  EXPECT_EQ(read(u"A"), u"1");
  EXPECT_EQ(folder_.read("copy.ini"), "[Settings]\r\nA=1\r\n");
}

TEST_F(Configuration, AScratchTextLeavesTheConfigurationAlone) {
  const Text text = u"[Settings]\nA=1\n\n[Layer_1]\nName=Bar\n";
  holder_.readConfigurationContentsFromMemory(u"x.ini", text);
  KlBAIniFile written = KlBAIniFile::scratch();
  written.setSection(u"Layer_1");
  written.writeString(u"Name", u"Line");
  EXPECT_EQ(written.getContents(), u"[Layer_1]\nName=Line\n");
  KlBAIniFile read = KlBAIniFile::scratch(written.getContents());
  // A section that is found also becomes the current one, which is why the reading below needs no
  // setSection.
  EXPECT_TRUE(read.existsSection(u"layer_1"));
  EXPECT_TRUE(read.isInMemory());
  EXPECT_EQ(read.readString(u"Name"), u"Line");
  EXPECT_EQ(contents(), text);
}

TEST_F(Configuration, WritesAFileOfUtf8BackAsSuch) {
  folder_.write("a.ini", "[Settings]\nName=Müller\n");
  open("a.ini");
  change(u"Town", u"Київ");
  // The text begins without a byte order mark, and the encoding of the file is kept even for
  // letters that ANSI lacks.
  EXPECT_TRUE(folder_.read("a.ini").starts_with("[Settings]\r\nName=Müller\r\nTown=Київ\r\n"));
}

TEST_F(Configuration, ChoosesTheSmallestEncodingThatServes) {
  // Without a constraint, a value beyond ASCII is enough for Unicode, while names need it only if
  // ANSI lacks their letters. The constraint keeps the file in ANSI in each of these cases.
  const struct {
    const char* what;
    TextView section, key, value;
    bool unicode, unicodeWithConstraint;
  } cases[] = {
      {"plain", u"s", u"k", u"v", false, false},
      {"a value beyond ASCII", u"s", u"k", u"ä", true, false},
      {"names that ANSI has", u"ä", u"ö", u"v", false, false},
      {"a key that ANSI lacks", u"s", u"ж", u"v", true, false},
      {"a section that ANSI lacks", u"ж", u"k", u"v", true, false},
  };
  for (const auto& c : cases) {
    for (const bool constrained : {false, true}) {
      // The constraint stands in the current configuration but applies to the other file written
      // below.
      holder_.readConfigurationContentsFromMemory(
          u"cfg.ini", constrained ? u"[Settings]\nEncodingConstraint=ANSI\n" : u"[Settings]\n");
      KlBAIniFile ini(holder_, path("other.ini"));
      ini.setSection(c.section);
      ini.writeString(c.key, c.value);
      ini.close();
      // FF FE is the byte order mark of UTF-16 in little-endian order.
      EXPECT_EQ(folder_.read("other.ini").starts_with("\xFF\xFE"),
                constrained ? c.unicodeWithConstraint : c.unicode)
          << c.what;
      if (!constrained) {
        // Forgets the contents in memory, so that the value really comes from the disk. With the
        // constraint this is left out, as ANSI can't hold some of the letters.
        holder_.destroyFileMemory();
        KlBAIniFile again(holder_, path("other.ini"));
        again.setSection(c.section);
        EXPECT_EQ(again.readString(c.key), c.value) << c.what;
      }
      std::filesystem::remove(folder_ / "other.ini");
    }
  }
}

TEST_F(Configuration, AWebAddressIsReadOnce) {
  ::setenv("no_proxy", "127.0.0.1", 1);
  // Counts what reaches the server. The change and the reading use separate accessors but must
  // share one download, and the change stays in memory without an error.
  int requests = 0;
  const LoopbackServer server([&requests](const std::string&) {
    ++requests;
    return std::string("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n[Settings]\nA=1\n");
  });
  holder_.setConfigurationName(fromUtf8(server.url("/cfg.ini")));
  change(u"A", u"2");
  EXPECT_EQ(read(u"A"), u"2");
  EXPECT_EQ(requests, 1);
  EXPECT_EQ(view_.errors, Texts());
}

TEST_F(Configuration, AFileOpenedByItsPathIsItsOwn) {
  folder_.write("calendar.qdc", "[Calendar]\nEmpty=\n");
  KlBAIniFile shared(path("calendar.qdc"));
  EXPECT_FALSE(shared.isInMemory());
  EXPECT_TRUE(shared.existsSection(u"Calendar"));
  // A key without a value is found here and reads as empty, unlike one that is missing.
  EXPECT_EQ(shared.readString(u"Empty", u"default"), u"");
  EXPECT_EQ(shared.readString(u"None", u"default"), u"default");
  shared.writeString(u"Name", u"Week");
  // The change waits in the accessor until close, which also turns the line ends into CR LF.
  EXPECT_EQ(folder_.read("calendar.qdc"), "[Calendar]\nEmpty=\n");
  shared.close();
  EXPECT_EQ(folder_.read("calendar.qdc"), "[Calendar]\r\nEmpty=\r\nName=Week\r\n");
}

TEST_F(Configuration, AnAccessorStaysWithItsOwn) {
  holder_.readConfigurationContentsFromMemory(path("text.ini"), u"[Settings]\nA=text\n");
  KlBAIniFile ini(holder_);
  KlBAIniFile other(holder_);
  ini.setSection(u"Settings");
  EXPECT_EQ(ini.readString(u"A"), u"text");
  // Both accessors work on the same contents, so the section is gone for the first one too. Its
  // next writing creates it again.
  other.deleteSection(u"Settings");
  EXPECT_EQ(ini.readString(u"A"), u"");
  ini.writeString(u"A", u"again");

  // Another configuration becomes the current one, but the open accessor stays with the contents
  // that it began with. Its last change must reach neither the new configuration nor the disk.
  holder_.readConfigurationContentsFromMemory(path("new.ini"), u"[Settings]\nA=new\n");
  EXPECT_EQ(ini.readString(u"A"), u"again");
  ini.writeString(u"A", u"changed");
  ini.close();
  EXPECT_EQ(contents(), u"[Settings]\nA=new\n");
  EXPECT_EQ(folder_.names(), std::vector<std::string>());
}

TEST_F(Configuration, ThePageMayReplaceACorruptOneAtOnce) {
  folder_.write("cfg.ini", "[Settings]\nA=1\n[settings]\n[Settings]\n");
  // The view answers an error by handing over another configuration while the corrupt one is still
  // being read. That reading has to finish undisturbed, and both duplicates are told.
  view_.onError = [this] {
    holder_.readConfigurationContentsFromMemory(u"good.ini", u"[Settings]\nA=good\n");
  };
  open("cfg.ini");
  read(u"A");
  EXPECT_EQ(view_.errors.size(), 2u);
  EXPECT_EQ(read(u"A"), u"good");
}

TEST_F(Configuration, AMasterSharesItWithItsSlaves) {
  holder_.readConfigurationContentsFromMemory(
      u"x.ini", u"[Settings]\nApplicationName=Plan\nWorkingDirectory=C:\\data\\\\ \n");
  // The slave is given the master and shares its view and configuration.
  KlBAGlobalDataHolder slave(&holder_);
  slave.initialize();
  EXPECT_EQ(holder_.getCaption(), u"Plan");
  EXPECT_EQ(slave.getCurrentView(), &view_);
  // Backslashes become slashes, and the separators and the space at the end are dropped. The
  // argument decides whether one slash is put back.
  EXPECT_EQ(slave.getWorkingDirectory(false), u"C:/data");
  EXPECT_EQ(slave.getWorkingDirectory(true), u"C:/data/");
  EXPECT_EQ(slave.getInstallDirectory(true), KlBADirManager::getCurrentDirectory(true));
}

TEST_F(Configuration, NamesTheRegisteredFile) {
  folder_.write("here.ini", "[Registration]\nINIFile=/etc/there.ini\n");
  // The file may point to another one. Without such an entry or without the file, the name comes
  // back as it is, and a bare name is completed with a folder.
  EXPECT_EQ(KlBAIniFile::getRegisteredIniFileName(path("here.ini")), u"/etc/there.ini");
  EXPECT_EQ(KlBAIniFile::getRegisteredIniFileName(path("none.ini")), path("none.ini"));
  EXPECT_TRUE(KlBAIniFile::getRegisteredIniFileName(u"chart.ini").ends_with(u"/chart.ini"));
}

class IniValues : public testing::Test {
 protected:
  // The text is a member and is initialised before this body runs, so the section can be chosen
  // here for all tests.
  IniValues() { ini_.setSection(u"s"); }
  KlBAIniFile ini_ = KlBAIniFile::scratch(
      u"[s]\nint=12abc\nyes=yc_on\nempty=\nlist=a,\"b, c\",\nnumbers=3,4\nflag=NO:label\n"
      u"bare=:label\nlower=yes:label\nplain=label\n");
};

TEST_F(IniValues, ReadWithDefaults) {
  // The number ends at the first character that isn't a digit. An empty value counts as none and
  // gives the default.
  EXPECT_EQ(ini_.readInt(u"int", 7), 12);
  EXPECT_EQ(ini_.readInt(u"empty", 7), 7);
  EXPECT_TRUE(ini_.readBool(u"yes", false));
  EXPECT_TRUE(ini_.readBool(u"none", true));
  EXPECT_EQ(ini_.readString(u"empty", u"default"), u"default");
  EXPECT_TRUE(ini_.existsKey(u"EMPTY"));
  // With this option an empty text removes the key instead of leaving it without a value.
  ini_.writeString(u"int", u"", KlBAIniFile::EmptyValue::deletesKey);
  EXPECT_FALSE(ini_.existsKey(u"int"));
}

TEST_F(IniValues, SplitFlagsFromTexts) {
  // Without a colon, the default and the text passed in both stay. With nothing before the colon
  // the flag is the default, and a lowercase "yes" gives false although the default is true.
  const struct {
    TextView key;
    bool value;
    TextView text;
  } cases[] = {
      {u"flag", false, u"label"},  {u"bare", true, u"label"},  {u"lower", false, u"label"},
      {u"plain", true, u"before"}, {u"none", true, u"before"},
  };
  for (const auto& c : cases) {
    Text text = u"before";
    EXPECT_EQ(ini_.readYesNoPrefixedString(c.key, true, text), c.value) << toUtf8(c.key);
    EXPECT_EQ(text, c.text) << toUtf8(c.key);
  }
  ini_.writeYesNoPrefixedString(u"flag", true, u"a:b");
  Text text;
  EXPECT_TRUE(ini_.readYesNoPrefixedString(u"flag", false, text));
  // The text is split at the first colon only, so it may contain others.
  EXPECT_EQ(text, u"a:b");
}

TEST_F(IniValues, ListsComeItemByItem) {
  // The accessor remembers its place in the list, so the order of the calls matters. Quotes
  // protect the comma inside an item.
  EXPECT_EQ(ini_.readFirstSubString(u"list"), u"a");
  EXPECT_EQ(ini_.readNextSubString(), u"b, c");
  EXPECT_EQ(ini_.readFirstSubInt(u"numbers"), 3);
  // Looking at the rest doesn't use it up, so the next call still gets 4. After the end the result
  // is -1.
  EXPECT_EQ(ini_.getRemainingSubString(), u"4");
  EXPECT_EQ(ini_.readNextSubInt(), 4);
  EXPECT_EQ(ini_.readNextSubInt(), -1);
}

}  // namespace
}  // namespace app
