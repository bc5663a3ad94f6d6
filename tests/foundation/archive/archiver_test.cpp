#include "foundation/archive/archiver.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "file_size_limit.h"
#include "foundation/core/boxes.h"
#include "foundation/core/error.h"
#include "foundation/round_trip.h"

namespace foundation {
namespace {

class List : public KlObject {
  KL_CLASS(6)

 public:
  void add(KlObject* object) { members.emplace_back(object); }
  void fields(Fields& f) override {
    f.elements(members, [&](Ref<KlObject>& member) { f.ref(member); });
  }
  std::vector<Ref<KlObject>> members;
};

const ClassFactory& classes() {
  static const ClassFactory factory = [] {
    ClassFactory all;
    registerFoundationClasses(all);
    all.add<List>();
    return all;
  }();
  return factory;
}

int errorOf(const std::function<void()>& action) {
  try {
    action();
  } catch (const KlError& error) {
    return error.getErrorCode();
  }
  return 0;
}

class KlArchiverTest : public testing::TestWithParam<ArchiveForm> {
 protected:
  KlString file(const char* name = "archive") const { return KlString((folder_ / name).c_str()); }
  std::unique_ptr<KlArchiver> archiver(ArchiveForm form = GetParam()) const {
    return makeArchiver(form, nullptr, classes());
  }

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

  // Loads an archive whose frame is sound and which holds just this data.
  Ref<KlObject> loadData(std::string_view data, ArchiveForm form) const {
    const ArchiveTexts texts{"MIROVANT-File\n", "MIROVANT Version 5.5", "08.09.2015\n",
                             "End of MIROVANT-File\n"};
    const std::string bytes = internalFileHeader("A", 3) + std::string(data) + internalFileEnd("A");
    const std::vector<InternalFile> files{{"A", bytes, {}}};
    folder_.write("made", headWithTable(texts, files) + bytes + endWithTable(texts, files));
    const auto loading = archiver(form);
    loading->openInternalFileLoad(file("made"), "A");
    return loading->startLoad();
  }

  ScratchFolder folder_;
};

using namespace std::string_literals;

const std::string textData = "#6.1,[2]3,#12.2,[4]#3.3,[3]@2,5,-4,2,a\0b\0,"s;
const std::string binaryData =
    "#\6\0\1\0\0\0\0\0\2\0\0\0\3\0\0\0#\14\0\2\0\0\0\0\0\4\0\0\0#\3\0\3\0\0\0\0\0\3\0\0\0@\2\0\0\0"
    "\5\0\0\0\xFC\xFF\xFF\xFF\2\0\0\0a\0b\0\0"s;

TEST_P(KlArchiverTest, WritesTheFormatToTheByte) {
  List* const root = new List;
  KlInteger* const five = new KlInteger(5);
  root->add(five);
  root->add(new KlString("ab"));
  root->add(five);
  save(root, "archive", "YC_ALL");

  const std::string& data = GetParam() == ArchiveForm::text ? textData : binaryData;
  const std::string table = std::to_string(183 + data.size());
  EXPECT_EQ(folder_.read("archive"),
            "MIROVANT-File\n"
            "MIROVANT Version 5.5          08.09.2015\n"
            "FAT position: " +
                table +
                "         \n"
                "--- Internal file \"YC_ALL\", no. of objects: 3. ---          \n" +
                data +
                "\n--- End of internal file \"YC_ALL\". ---\n"
                "FAT:\nYC_ALL,82\nEnd of MIROVANT-File\n");
}

TEST_P(KlArchiverTest, RefusesDataCutAtAnyPlace) {
  const std::string& data = GetParam() == ArchiveForm::text ? textData : binaryData;
  EXPECT_EQ(errorOf([&] { loadData(data, GetParam()); }), 0);
  EXPECT_EQ(errorOf([&] { loadData("", GetParam()); }), 1052);
  for (std::size_t size = 1; size < data.size(); ++size) {
    EXPECT_EQ(errorOf([&] { loadData(data.substr(0, size), GetParam()); }), 1053) << size;
  }
}

INSTANTIATE_TEST_SUITE_P(Forms, KlArchiverTest,
                         testing::Values(ArchiveForm::text, ArchiveForm::binary),
                         [](const auto& form) {
                           return form.param == ArchiveForm::text ? "Text" : "Binary";
                         });

}  // namespace
}  // namespace foundation
