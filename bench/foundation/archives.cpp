#include <filesystem>
#include <string>

#include "bench/foundation/cases.h"
#include "bench/growth.h"
#include "foundation/archive/archiver.h"
#include "foundation/archive/foundation_classes.h"
#include "foundation/core/boxes.h"
#include "foundation/core/text.h"
#include "foundation/time/base_system.h"

using namespace foundation;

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

template <class Archiver>
class ArchiveCase {
 public:
  ArchiveCase() {
    registerFoundationClasses(classes_);
    classes_.add<List>();
  }

  void run(const char* form) {
    const std::string title = std::string("archive of n objects, ") + form;
    const bench::Growth saving =
        bench::measureGrowth((title + ": save").c_str(), objectCount, [this](std::size_t n) {
          return [this, objects = makeObjects(n)] { save(objects.get()); };
        });
    printSpeed(saving.twice);
    const bench::Growth loading =
        bench::measureGrowth((title + ": load").c_str(), objectCount, [this](std::size_t n) {
          save(makeObjects(n).get());
          return [this] { bench::keep(load()); };
        });
    printSpeed(loading.twice);
  }

 private:
  static constexpr std::size_t objectCount = 100'000;

  static Ref<List> makeObjects(std::size_t n) {
    const Ref<List> list = make<List>();
    for (std::size_t i = 1; i < n; i += 2) {
      list->add(new KlInteger(static_cast<std::int32_t>(i)));
      list->add(new KlString("Activity " + std::to_string(i)));
    }
    return list;
  }

  void save(KlObject* root) {
    Archiver archiver(&system_, classes_);
    archiver.setFileStartSign("Benchmark\n");
    archiver.setVersionName("Benchmark");
    archiver.setVersionDate("08.09.2015\n");
    archiver.openStore(file_);
    archiver.startStore(root);
    archiver.finishStore();
  }
  Ref<KlObject> load() {
    Archiver archiver(&system_, classes_);
    archiver.setFileStartSign("Benchmark\n");
    archiver.openLoad(file_);
    return archiver.startLoad();
  }
  void printSpeed(double seconds) const {
    const auto bytes = static_cast<double>(std::filesystem::file_size(file_.toUtf8()));
    std::printf("%44s %8.0f MB/s\n", "", bytes / seconds / 1e6);
  }

  Local<KlBaseSystem> system_;
  ClassFactory classes_;
  KlString file_{(std::filesystem::temp_directory_path() / "bench-archive").c_str()};
};

}  // namespace

void benchArchives() {
  ArchiveCase<KlArchiver>().run("text");
  ArchiveCase<KlBinaryArchiver>().run("binary");
}
