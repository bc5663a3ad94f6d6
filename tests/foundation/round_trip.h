#pragma once

#include <memory>

#include "foundation/archive/archiver.h"
#include "foundation/archive/foundation_classes.h"
#include "foundation/time/base_system.h"
#include "scratch_folder.h"

namespace foundation {

enum class ArchiveForm { text, binary };

inline const ClassFactory& foundationClasses() {
  static const ClassFactory factory = [] {
    ClassFactory all;
    registerFoundationClasses(all);
    return all;
  }();
  return factory;
}

// The settings of a client that has changed none.
inline KlBaseSystem* defaultSystem() {
  static Local<KlBaseSystem> system;
  return &system;
}

// An archiver with texts as applications set them.
inline std::unique_ptr<KlArchiver> makeArchiver(ArchiveForm form,
                                                KlSystem* system = defaultSystem(),
                                                const ClassFactory& factory = foundationClasses()) {
  std::unique_ptr<KlArchiver> archiver;
  if (form == ArchiveForm::text) {
    archiver = std::make_unique<KlArchiver>(system, factory);
  } else {
    archiver = std::make_unique<KlBinaryArchiver>(system, factory);
  }
  archiver->setFileStartSign("MIROVANT-File\n");
  archiver->setVersionName("MIROVANT Version 5.5");
  archiver->setVersionDate("08.09.2015\n");
  archiver->setFileEndSign("End of MIROVANT-File\n");
  return archiver;
}

// What comes back when the object is stored and loaded.
template <class T>
Ref<T> roundTrip(T* object, ArchiveForm form, KlSystem* system = defaultSystem(),
                 const ClassFactory& factory = foundationClasses()) {
  const ScratchFolder folder;
  const KlString name((folder / "archive").c_str());
  const std::unique_ptr<KlArchiver> archiver = makeArchiver(form, system, factory);
  archiver->openStore(name);
  archiver->startStore(object);
  archiver->finishStore();
  archiver->openLoad(name);
  return archiver->startLoad<T>();
}

// What a text archive with this object data holds, written by the version of that date.
template <class T = KlObject>
Ref<T> loadText(std::string_view data, const std::string& versionDate = "08.09.2015",
                const ClassFactory& factory = foundationClasses(),
                KlSystem* system = defaultSystem()) {
  const ScratchFolder folder;
  const ArchiveTexts texts{"MIROVANT-File\n", "MIROVANT Version 5.5", versionDate + "\n",
                           "End of MIROVANT-File\n"};
  folder.write("archive", headWithCount(texts, 0) + std::string(data) + texts.endSign);
  const std::unique_ptr<KlArchiver> archiver = makeArchiver(ArchiveForm::text, system, factory);
  archiver->openLoad(KlString((folder / "archive").c_str()));
  return archiver->startLoad<T>();
}

}  // namespace foundation
