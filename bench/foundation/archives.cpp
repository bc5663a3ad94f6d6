/*
 * Measures how fast a list of numbers and strings is saved to an archive and loaded again, as text
 * and as binary, and sets that against plain reading and writing of the same bytes. Both forms go
 * through one temporary file, which each save writes and the loads read, so a load needs a save
 * before it. The comparison comes last and relies on the file that the last timed round left
 * behind.
 */
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <string>

#include "bench/foundation/cases.h"
#include "bench/growth.h"
#include "foundation/archive/archiver.h"
#include "foundation/archive/foundation_classes.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/boxes.h"
#include "foundation/time/base_system.h"

using namespace foundation;

namespace {

// Makes count - 2 elements for an even count, half of them numbers and half strings: 10 gives the
// pairs for 2, 4, 6 and 8.
Ref<KlOrdCltn> makeObjects(int count) {
  Ref<KlOrdCltn> list = make<KlOrdCltn>();
  for (int i = 2; i < count; i += 2) {
    list->add(new KlInteger(i));
    list->add(new KlString("Activity " + std::to_string(i)));
  }
  return list;
}

class ArchiveCase {
 public:
  ArchiveCase() { registerFoundationClasses(classes_); }
  ~ArchiveCase() { std::filesystem::remove(path_); }

  template <class Archiver>
  void run(const std::string& form) {
    constexpr int count = 100'000;
    const double saving = bench::growth(("save objects, " + form).c_str(), count, [&](int n) {
      return [this, objects = makeObjects(n)] { save<Archiver>(objects.get()); };
    });
    const double loading = bench::growth(("load objects, " + form).c_str(), count, [&](int n) {
      // Outside the timing: writes the file of just this size that the returned function then
      // loads.
      save<Archiver>(makeObjects(n).get());
      return [this] { load<Archiver>(); };
    });
    // The last round of `growth` ran at 2n, so the file is now the archive for a count of 200,000,
    // the size that both times belong to.
    compareWithPlainFile(saving, loading);
  }

 private:
  template <class Archiver>
  std::unique_ptr<Archiver> archiver() {
    auto archiver = std::make_unique<Archiver>(&system_, classes_);
    archiver->setFileStartSign("Benchmark\n");
    archiver->setVersionName("Benchmark");
    archiver->setVersionDate("08.09.2015\n");
    return archiver;
  }
  template <class Archiver>
  void save(KlObject* root) {
    const auto saving = archiver<Archiver>();
    saving->openStore(file_);
    saving->startStore(root);
    saving->finishStore();
  }
  template <class Archiver>
  void load() {
    const auto loading = archiver<Archiver>();
    loading->openLoad(file_);
    loading->startLoad();
  }

  // Reads the last archive, and writes its bytes again.
  void compareWithPlainFile(double saving, double loading) const {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    std::string bytes(std::filesystem::file_size(path_), '\0');
    std::FILE* file = std::fopen(path_.c_str(), "rb");
    bytes.resize(std::fread(bytes.data(), 1, bytes.size(), file));
    std::fclose(file);
    const auto middle = Clock::now();
    file = std::fopen(path_.c_str(), "wb");
    std::fwrite(bytes.data(), 1, bytes.size(), file);
    std::fclose(file);
    const std::chrono::duration<double> writing = Clock::now() - middle;
    const std::chrono::duration<double> reading = middle - start;

    const double megabytes = static_cast<double>(bytes.size()) / 1e6;
    std::printf("%16s %.0f MB/s saved (fwrite %.0f), %.0f MB/s loaded (fread %.0f)\n", "",
                megabytes / saving, megabytes / writing.count(), megabytes / loading,
                megabytes / reading.count());
  }

  Local<KlBaseSystem> system_;
  ClassFactory classes_;
  // Must stay before `file_`, which is initialized from it.
  std::filesystem::path path_ = std::filesystem::temp_directory_path() / "bench-archive";
  KlString file_{path_.c_str()};
};

}  // namespace

void benchArchives() {
  ArchiveCase archives;
  archives.run<KlArchiver>("text");
  archives.run<KlBinaryArchiver>("binary");
}
