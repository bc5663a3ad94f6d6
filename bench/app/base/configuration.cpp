/*
 * Times the reading, saving and editing of a configuration, and a notification sent through a long
 * list. File generates a configuration in the temporary directory and removes it when destroyed;
 * Loaded adds a holder that has read such a file. The cases build these while preparing and return
 * a closure that shares their ownership, so the file on disk lasts as long as the work that needs
 * it.
 */
#include <unistd.h>

#include <filesystem>
#include <memory>

#include "app/base/configuration/global_data_holder.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/elements/named_list.h"
#include "app/base/texts/path_text.h"
#include "bench/growth.h"

// A configuration of n entries, 20 in a section, and a list of n elements.
namespace {

using namespace app;

constexpr int kEntriesPerSection = 20;
constexpr int kNotifications = 100;  // one alone is too short to time

Text sectionName(int i) { return u"Layer_" + toText(i); }
Text keyName(int i) { return u"Key" + toText(i); }

struct File {
  // The process ID in the name keeps two programs running at once from using the same file.
  explicit File(int entries)
      : path(std::filesystem::temp_directory_path() /
             ("bench-" + std::to_string(::getpid()) + ".ini")) {
    Text text;
    for (int i = 0; i < entries; ++i) {
      // Entry 40 opens section Layer_2, and entry 45 becomes its Key5; the editing case in main
      // finds the entries by the same arithmetic.
      if (i % kEntriesPerSection == 0) text += u"[" + sectionName(i / kEntriesPerSection) + u"]\n";
      text += keyName(i % kEntriesPerSection) + u"=RGB(1,2,3)\n";
    }
    ConfigurationFile file;
    file.parse(text);
    file.saveCopyAs(fromPath(path), true);
  }
  ~File() { std::filesystem::remove(path); }

  std::filesystem::path path;
};

struct Loaded {
  explicit Loaded(int entries) : file(entries) {
    // The holder must know its file before load is built on it. load is made only for what its
    // constructor does and goes at once.
    holder.setConfigurationName(fromPath(file.path));
    KlBAIniFile load(holder);
  }
  File file;
  KlBAGlobalDataHolder holder;
};

// Keeps a pointer to the element it refers to.
struct Listener : KlBAListItemObject {
  using KlBAListItemObject::KlBAListItemObject;
  // Does next to nothing, so the time measured is that of reaching the elements; after the first
  // notification the pointer is null already.
  void invalidateReferenceElements(ElementType) override { referenced = nullptr; }
  const KlBAListItemObject* referenced = this;
};

}  // namespace

int main() {
  constexpr int n = 20'000;

  bench::growth("read a configuration file", n, [](int entries) {
    return
        [file = std::make_shared<File>(entries)] { const KlBAIniFile ini(fromPath(file->path)); };
  });
  bench::growth("write it back to disk", n, [](int entries) {
    auto loaded = std::make_shared<Loaded>(entries);
    return [loaded] { loaded->holder.save(fromPath(loaded->file.path)); };
  });
  bench::growth("read and change every entry", n, [](int entries) {
    auto loaded = std::make_shared<Loaded>(entries);
    auto ini = std::make_shared<KlBAIniFile>(loaded->holder);
    return [loaded, ini, entries] {
      for (int i = 0; i < entries; ++i) {
        // Keys repeat in every section, so the section has to be changed at each multiple of 20
        // before its keys are read.
        if (i % kEntriesPerSection == 0) ini->setSection(sectionName(i / kEntriesPerSection));
        const Text key = keyName(i % kEntriesPerSection);
        // The added "!" makes each value differ from the stored one, so no write is a repetition,
        // in later runs either.
        ini->writeString(key, ini->readString(key) + u"!");
      }
    };
  });
  bench::growth("notify the elements of a list 100 times", n, [](int elements) {
    auto list = std::make_shared<KlBAListItemObList>();
    for (int i = 0; i < elements; ++i) list->AddTail(std::make_unique<Listener>(sectionName(i)));
    return [list] {
      for (int i = 0; i < kNotifications; ++i) list->invalidateReferenceElements(kNoElementType);
    };
  });
}
