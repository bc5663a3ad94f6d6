/*
 * Checks the archiver's two forms down to the byte, and what it does with damaged, cut, old and
 * foreign files and with failing saves. The fixture makes archivers for a scratch folder, and save
 * and savedNumber each use a new one for a whole cycle of open, store or load. BothForms repeats
 * its tests with the text and the binary form. Record, Grown and Member are small classes for
 * single features, known only to the factory from classes(), so data with them cannot be loaded
 * without it.
 */
#include "foundation/archive/archiver.h"

#include <gtest/gtest.h>

#include <array>
#include <limits>
#include <tuple>

#include "file_size_limit.h"
#include "foundation/archive/gzip_stream.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/boxes.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"

namespace foundation {
namespace {

// Has one field of each kind.
class Record : public KlObject {
  KL_CLASS(9001)

 public:
  // Runs for storing and for loading alike, so the order of the calls is the order in the file,
  // which KeepsEveryKindOfField spells out. The characters of `field` are stored without a length;
  // the 3 must match its initial value.
  void fields(Fields& f) override {
    f.i32(i32).u32(u32).enumeration(kind).i16(i16).u16(u16).i8(i8).u8(u8).f32(f32).f64(f64);
    f.string(text).ref(next, 1);
    if (f.loading()) {
      field = f.archive().readChars(3);
    } else {
      f.archive().writeChars(field);
    }
  }
  // Leaves out `kind`, which the binary form shortens from 258 to 2, and `next`, whose content has
  // to be compared by itself.
  auto values() const { return std::tie(i32, u32, i16, u16, i8, u8, f32, f64, text, field); }

  std::int32_t i32 = -5;
  std::uint32_t u32 = 0xF0000001;
  std::int32_t kind = 258;  // the binary form keeps the low byte
  std::int16_t i16 = -300;
  std::uint16_t u16 = 65535;
  std::int8_t i8 = -1;
  std::uint8_t u8 = 200;
  float f32 = -0.1f;
  // Written with std::to_string, that is with all its 309 digits, and therefore read back exactly.
  double f64 = std::numeric_limits<double>::lowest();
  std::string text = "a b";
  std::string field = "x,y";
  Ref<KlObject> next;
};

// Got its second field on 1 December 1992 and its third one a day later.
class Grown : public KlObject {
  KL_CLASS(9003)

 public:
  // The date of the file decides which fields are read. One from 1 December 1992 has the first
  // two, as the day itself counts; the third is not read and keeps its 0.
  void fields(Fields& f) override {
    f.i32(values[0]);
    f.since(1, 12, 1992).i32(values[1]);
    f.since(2, 12, 1992).i32(values[2]);
  }
  std::array<int, 3> values{};
};

// Notes when it is completed.
class Member : public KlObject {
  KL_CLASS(9002)

 public:
  // `alive` rises here and falls in the destructor, so a test can see whether a failed load left
  // objects behind.
  explicit Member(std::vector<int> levels = {}) : levels_(std::move(levels)) { ++alive; }
  ~Member() override { --alive; }
  void fields(Fields& f) override {
    f.elements(levels_, [&](int& level) { f.i32(level); });
    if (!f.loading()) return;
    // Asks for completion once per level, so an object may ask several times, even twice for the
    // same level.
    for (const int level : levels_) f.archive().addToReorganize(this, level);
  }
  void reorganize() override { order.push_back(levels_); }

  // Shared by all tests, so a test that reads it must clear it first.
  static inline std::vector<std::vector<int>> order;
  static inline int alive = 0;

 private:
  std::vector<int> levels_;
};

// Built once, at the first call. The foundation classes are needed too, since the test objects lie
// in their collections.
const ClassFactory& classes() {
  static const ClassFactory factory = [] {
    ClassFactory all;
    registerFoundationClasses(all);
    all.add<Record>();
    all.add<Member>();
    all.add<Grown>();
    return all;
  }();
  return factory;
}

class KlArchiverTest : public testing::Test {
 protected:
  KlString file(const char* name = "archive") const { return KlString((folder_ / name).c_str()); }
  // Takes form and system as they are at this moment. A test that changes the archive mode does so
  // before it asks for an archiver.
  std::unique_ptr<KlArchiver> archiver() const {
    return makeArchiver(form_, system_.get(), classes());
  }

  // If opening throws, nobody has taken over `root` yet. Tests that expect this pass an object
  // held by a Ref, which lives until the call is over.
  void save(KlObject* root, const char* name, const char* internalName,
            KlArchiver::Existing existing = KlArchiver::Existing::keep) const {
    const auto saving = archiver();
    saving->openInternalFileStore(file(name), internalName, existing);
    saving->startStore(root);
    saving->finishInternalFileStore();
  }
  std::int32_t savedNumber(const char* name, const char* internalName) const {
    const auto loading = archiver();
    loading->openInternalFileLoad(file(name), internalName);
    return loading->startLoad<KlInteger>()->value();
  }

  std::string unzipped(const char* name) const {
    KlCompressedIFStream stream;
    stream.open(file(name));
    // An unpacked archive starts with these two letters, so this shows that the file on disk is
    // really compressed.
    EXPECT_NE(folder_.read(name).substr(0, 2), "MI");
    return stream.readRest();
  }

  ArchiveForm form_ = ArchiveForm::text;
  Ref<KlBaseSystem> system_ = make<KlBaseSystem>();
  ScratchFolder folder_;
};

class BothForms : public KlArchiverTest, public testing::WithParamInterface<ArchiveForm> {
 protected:
  // Assigned in the body, because a constructor cannot initialize a member of its base class in
  // its own list.
  BothForms() { form_ = GetParam(); }
};

using namespace std::string_literals;

// An object's head gives class, number and a count of holders in brackets; @2 refers to object 2.
// The heads of a list's members come first and their contents follow, so 5 stands behind all three
// entries. The suffix `s` keeps the zero bytes, at which a plain literal would end.
const std::string textData = "#6.1,[2]3,#12.2,[4]#3.3,[3]@2,5,-4,2,a\0b\0,"s;
const std::string binaryData =
    "#\6\0\1\0\0\0\0\0\2\0\0\0\3\0\0\0#\14\0\2\0\0\0\0\0\4\0\0\0#\3\0\3\0\0\0\0\0\3\0\0\0@\2\0\0\0"
    "\5\0\0\0\xFC\xFF\xFF\xFF\2\0\0\0a\0b\0\0"s;

TEST_P(BothForms, WritesTheFormatToTheByte) {
  KlOrdCltn* const root = new KlOrdCltn;
  KlInteger* const five = new KlInteger(5);
  root->add(five);
  root->add(new KlString("ab"));
  root->add(five);
  save(root, "archive", "YC_ALL");

  const std::string& data = form_ == ArchiveForm::text ? textData : binaryData;
  // The table begins behind 82 bytes of heading, 61 for the line that opens the internal file, the
  // data, and 40 for the line that closes it. The 82 is also the position listed in the table. The
  // number fills a field of 12 characters, here three digits and nine blanks.
  const std::string table = std::to_string(183 + data.size());
  EXPECT_EQ(folder_.read("archive"),
            "MIROVANT-File\n"
            "MIROVANT Version 5.5          31.12.2099\n"
            "FAT position: " +
                table +
                "         \n"
                "--- Internal file \"YC_ALL\", no. of objects: 3. ---          \n" +
                data +
                "\n--- End of internal file \"YC_ALL\". ---\n"
                "FAT:\nYC_ALL,82\nEnd of MIROVANT-File\n");
}

TEST_P(BothForms, RefusesDataCutAtAnyPlace) {
  const std::string& data = form_ == ArchiveForm::text ? textData : binaryData;
  EXPECT_EQ(errorOf([&] { loadData(data, form_); }), 0);
  // Nothing at all is 1052, the error that also reports the end of the roots. From the first byte
  // on, a cut is damage and gives 1053.
  EXPECT_EQ(errorOf([&] { loadData("", form_); }), 1052);
  for (std::size_t size = 1; size < data.size(); ++size) {
    EXPECT_EQ(errorOf([&] { loadData(data.substr(0, size), form_); }), 1053) << size;
  }
}

// The file is cut far behind its start: whoever unpacks all of it fails to read.
TEST_F(KlArchiverTest, RefusesAnotherKindOfFileBeforeUnpackingIt) {
  std::string packed;
  GzipWriter gzip([&](const void* data, std::size_t size) {
    packed.append(static_cast<const char*>(data), size);
  });
  const std::string zeros(20 << 20, '\0');
  gzip.write(zeros.data(), zeros.size());
  // Hands over the last packed bytes; `packed` is complete only after this.
  gzip.finish();
  const ScratchFolder folder;
  folder.write("zeros", packed.substr(0, packed.size() - 100));
  Local<KlBaseSystem> system;
  system.archiveMode = ArchiveMode::compressedText;
  const auto archiver = makeArchiver(ArchiveForm::text, &system);
  EXPECT_EQ(errorOf([&] { archiver->openLoad((folder / "zeros").c_str()); }),
            Result::otherArchiveVersion);
}

TEST_F(KlArchiverTest, RefusesDamagedData) {
  // Numbers may start anywhere but must then rise by one: 70 and 71 are fine, 1 and 3 are not.
  // Malformed data gives 1053, a well-formed reference to an object not yet seen gives 1054. A
  // count of 2000000000 with hardly a byte behind it must be refused as damage, too.
  const struct {
    const char* what;
    std::string_view data;
    int error;
  } cases[] = {
      {"first number of its own", "#6.70,[2]2,#12.71,[1]@71,5,", 0},
      {"no reference", "7,", 1053},
      {"unknown character for a reference", "#6.1,[2]1,x", 1053},
      {"count for a reference", "#6.1,[2]1,[2]", 1053},
      {"skipped number", "#6.1,[2]1,#12.3,[2]5,", 1053},
      {"number used twice", "#6.1,[2]1,#12.1,[2]5,", 1053},
      {"reference to no object", "#6.1,[2]1,@2,", 1054},
      {"reference before the first object", "#6.2,[2]1,@1,", 1054},
      {"unknown class", "#9999.1,[2]", 1001},
      {"negative element count", "#6.1,[2]-1,~", 1053},
      {"more elements than bytes", "#6.1,[2]2000000000,~", 1053},
      {"text longer than the file", "#3.1,[2]-4,3,a", 1053},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(errorOf([&] { loadText(c.data); }), c.error) << c.what;
  }
}

TEST_F(KlArchiverTest, LeavesNothingBehindWhenItFails) {
  // A list that holds itself and a member.
  const char* const data = "#6.1,[2]3,@1,#9002.2,[2]x";
  // The load fails at the x, where the member's element count should be. By then the list already
  // holds itself, so counting references alone would never free it or its member.
  EXPECT_EQ(errorOf([&] { loadData(data, form_, "08.09.2015", classes()); }), 1053);
  EXPECT_EQ(Member::alive, 0);
}

TEST_F(KlArchiverTest, CountsHoldersAnew) {
  // The stored counts 9 and 0 are ignored. The results are one more than the holders seen here:
  // one Ref for the list, two places in the list for the integer.
  const Ref<KlOrdCltn> root = loadText<KlOrdCltn>("#6.1,[9]2,#12.2,[0]@2,5,");
  EXPECT_EQ(root->referenceCount(), 2u);
  EXPECT_EQ(root->at(0)->referenceCount(), 3u);
}

TEST_P(BothForms, KeepsEveryKindOfField) {
  const Ref<Record> record = make<Record>();
  record->next = new KlInteger(7);
  const auto archive = archiver();
  archive->openStore(file());
  archive->startStore(record.get());
  archive->finishStore();

  const bool text = form_ == ArchiveForm::text;
  const std::string largest = std::to_string(record->f64) + ",";
  // The referenced object's head stands where the reference is, but its 7 comes only after the
  // last field of the record. Numbers with a fraction are written as digits in both forms.
  const std::string data =
      text ? "#9001.1,[3]-5,4026531841,258,-300,65535,-1,200,-0.100000," + largest +
                 "a b,#12.2,[2]x,y,7,"
           : "#\x29\x23\1\0\0\0\0\0\3\0\0\0\xFB\xFF\xFF\xFF\1\0\0\xF0\2\xD4\xFE\xFF\xFF\xFF\xC8"
             "-0.100000,"s +
                 largest + "a b\0#\x0C\0\2\0\0\0\0\0\2\0\0\0x,y\0\7\0\0\0"s;
  // A file without internal files has the number of objects in its third line, padded to 12
  // characters, and no table.
  EXPECT_EQ(folder_.read("archive"),
            "MIROVANT-File\nMIROVANT Version 5.5          31.12.2099\n2           \n" + data +
                "End of MIROVANT-File\n");

  archive->openLoad(file());
  const Ref<Record> loaded = archive->startLoad<Record>();
  EXPECT_EQ(loaded->values(), record->values());
  EXPECT_EQ(loaded->kind, text ? 258 : 2);
  EXPECT_TRUE(loaded->next->isEqual(record->next.get()));
}

TEST_P(BothForms, RefusesTextsThatWouldNotComeBack) {
  const auto archive = archiver();
  archive->openStore(file());
  // A comma ends a string in the text form and a zero byte ends it in the binary form. Both forms
  // refuse both, and also a text of 2047 characters.
  for (const std::string& text : {"a,b"s, "a\0b"s, std::string(2047, 'a')}) {
    EXPECT_EQ(errorOf([&] { archive->writeString(text); }), 1051);
  }
}

TEST_P(BothForms, CompletesObjectsLevelByLevel) {
  KlOrdCltn* const root = new KlOrdCltn;
  for (const auto& levels : std::vector<std::vector<int>>{{2, 0}, {1}, {0, 2}, {3}, {0}, {1, 1}}) {
    root->add(new Member(levels));
  }
  Member::order.clear();
  save(root, "archive", "A");
  const auto loading = archiver();
  loading->openInternalFileLoad(file(), "A");
  loading->startLoad();
  // Each member is completed once, at the highest level it asked for: {2, 0} waits for level 2
  // although it also named 0. Within a level the order of the file holds. Level 3 is not served,
  // so {3} is missing.
  EXPECT_EQ(Member::order, (std::vector<std::vector<int>>{{0}, {1}, {1, 1}, {2, 0}, {0, 2}}));
}

TEST_P(BothForms, StoresSeveralRoots) {
  const Ref<KlInteger> shared = make<KlInteger>(5);
  const auto archive = archiver();
  archive->openInternalFileStore(file(), "A");
  for (int i = 0; i < 2; ++i) {
    KlOrdCltn* const root = new KlOrdCltn;
    root->add(shared.get());
    archive->startStore(root);
  }
  archive->finishInternalFileStore();
  archive->openInternalFileLoad(file(), "A");
  const Ref<KlOrdCltn> first = archive->startLoad<KlOrdCltn>();
  const Ref<KlOrdCltn> second = archive->startLoad<KlOrdCltn>();
  // Object numbers go on from one root to the next while the file is open, so the second list
  // refers to the integer already stored and loading yields one object, not two.
  EXPECT_EQ(first->at(0), second->at(0));
  EXPECT_EQ(errorOf([&] { archive->startLoad(); }), 1052);
}

TEST_F(KlArchiverTest, LeavesOutWhatTheApplicationSupplies) {
  struct Supplied : KlObject {
    // With this class number, the object is silently left out of a list, which then loads as
    // empty. As a root it is refused with 1051, and a null root with 1050.
    ClassId isA() const override { return 74; }
  };
  KlOrdCltn* const root = new KlOrdCltn;
  root->add(new Supplied);
  save(root, "archive", "A");
  const auto loading = archiver();
  loading->openInternalFileLoad(file(), "A");
  EXPECT_TRUE(loading->startLoad<KlOrdCltn>()->isEmpty());

  Local<Supplied> supplied;
  EXPECT_EQ(errorOf([&] { archiver()->startStore(&supplied); }), 1051);
  EXPECT_EQ(errorOf([&] { archiver()->startStore(nullptr); }), 1050);
}

TEST_P(BothForms, ReplacesOneInternalFileAmongOthers) {
  const char* const longName = "YC_HLTS YC_FMTS YC_BOXES YC_CHART_INFO";
  save(new KlInteger(1), "archive", "A");
  save(new KlInteger(2), "archive", longName);
  // In the text form the new number is nine digits longer than the old one, so the other internal
  // file may move and the table has to follow.
  save(new KlInteger(1'000'000'000), "archive", "A");
  EXPECT_EQ(savedNumber("archive", "A"), 1'000'000'000);
  EXPECT_EQ(savedNumber("archive", longName), 2);
  EXPECT_EQ(errorOf([&] { savedNumber("archive", "B"); }), 1052);
  EXPECT_EQ(errorOf([&] { archiver()->openInternalFileLoad(file("absent"), "A"); }), 450);

  // `replace` drops the other internal files too; the result equals a new file byte for byte.
  save(new KlInteger(3), "archive", "A", KlArchiver::Existing::replace);
  save(new KlInteger(3), "new", "A");
  EXPECT_EQ(folder_.read("archive"), folder_.read("new"));
}

TEST_P(BothForms, LeavesForeignFilesAlone) {
  save(new KlInteger(1), "archive", "A");
  std::string bytes = folder_.read("archive");
  // Changes the year in the heading, the first place where it occurs, and so makes the file one of
  // another version.
  bytes.replace(bytes.find("2099"), 4, "2005");
  folder_.write("archive", bytes);
  EXPECT_EQ(errorOf([&] { save(make<KlInteger>(2).get(), "archive", "B"); }), 1055);
  EXPECT_EQ(folder_.read("archive"), bytes);
  // The same file is accepted now, because its only internal file is the one being replaced.
  save(new KlInteger(2), "archive", "A");  // nothing of the other version remains
  EXPECT_EQ(savedNumber("archive", "A"), 2);

  folder_.write("letter", "Dear Sir");
  EXPECT_EQ(errorOf([&] { save(make<KlInteger>(2).get(), "letter", "A"); }), 1055);
  EXPECT_EQ(errorOf([&] { savedNumber("letter", "A"); }), 1055);
  EXPECT_EQ(folder_.read("letter"), "Dear Sir");
}

TEST_P(BothForms, KeepsTheOldFileWhenASaveFails) {
  save(new KlInteger(1), "archive", "A");
  {
    // The heading and the frame lines alone take more than 100 bytes, so the save must fail. The
    // block ends before the next check, which lifts the limit again.
    const FileSizeLimit fullDisk(100);
    EXPECT_EQ(errorOf([&] { save(make<KlInteger>(2).get(), "archive", "A"); }), 463);
  }
  EXPECT_EQ(savedNumber("archive", "A"), 1);

  // The object numbers of a failed save mean nothing to the next one.
  struct Unstorable : KlObject {};
  Ref<KlOrdCltn> root = make<KlOrdCltn>();
  root->add(new KlInteger(2));
  root->add(new Unstorable);
  const auto archive = archiver();
  archive->openStore(file());
  // The list and its integer already have numbers when the third object fails. The same archiver
  // is then used again, and must count from the start for the file to be readable.
  EXPECT_EQ(errorOf([&] { archive->startStore(root.get()); }), 1004);
  root->removeLast();
  archive->openStore(file("good"));
  archive->startStore(root.get());
  archive->finishStore();
  archive->openLoad(file("good"));
  EXPECT_EQ(archive->startLoad<KlOrdCltn>()->size(), 1);

  EXPECT_EQ(savedNumber("archive", "A"), 1);
  // Neither failed save leaves a partial file behind.
  EXPECT_EQ(folder_.names(), (std::vector<std::string>{"archive", "good"}));
}

TEST_P(BothForms, CompressesWhereTheClientWantsIt) {
  save(new KlInteger(1), "plain", "A");
  const auto store = [&](const char* name) {
    const auto archive = archiver();
    archive->openStore(file(name));
    archive->startStore(make<KlInteger>(1).get());
    archive->finishStore();
  };
  store("plain set");
  system_->archiveMode = ArchiveMode::compressedText;
  save(new KlInteger(1), "compressed", "A");
  store("compressed set");

  EXPECT_EQ(unzipped("compressed"), folder_.read("plain"));
  std::string expected = folder_.read("plain set");
  // The count is the first "1" followed by a blank, as the date before it has none.
  expected[expected.find("1 ")] = '0';  // a compressed file is not told the number of objects
  EXPECT_EQ(unzipped("compressed set"), expected);

  // Adding to a compressed file has to keep what it already holds.
  save(new KlInteger(2), "compressed", "B");
  EXPECT_EQ(savedNumber("compressed", "A"), 1);
  EXPECT_EQ(savedNumber("compressed", "B"), 2);
}

TEST_F(KlArchiverTest, ReadsOldFiles) {
  folder_.write("old",
                "MIROVANT-File\nMIROVANT Version 1.0          01.12.1992\n1           \n"
                "#9003.1,[2]5,6,End of MIROVANT-File\n");
  // This file has no table of internal files, yet it opens under an internal name. Its date can
  // still be asked for after finishLoad.
  const auto loading = archiver();
  loading->openInternalFileLoad(file("old"), "YC_ALL");
  EXPECT_EQ(loading->startLoad<Grown>()->values, (std::array{5, 6, 0}));
  loading->finishLoad();
  EXPECT_EQ(loading->getVersionDate(), 1217);
}

INSTANTIATE_TEST_SUITE_P(KlArchiverTest, BothForms,
                         testing::Values(ArchiveForm::text, ArchiveForm::binary),
                         [](const auto& form) {
                           // Becomes part of the test's name, for which gtest accepts only
                           // letters, digits and underscores.
                           return form.param == ArchiveForm::text ? "Text" : "Binary";
                         });

}  // namespace
}  // namespace foundation
