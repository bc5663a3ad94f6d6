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

// Later than the date of any field, so that all that is stored is loaded again.
inline constexpr char kLatestVersion[] = "31.12.2099";

// Texts as applications set them.
inline ArchiveTexts archiveTexts(const std::string& versionDate = kLatestVersion) {
  return {"MIROVANT-File\n", "MIROVANT Version 5.5", versionDate + "\n", "End of MIROVANT-File\n"};
}

inline std::unique_ptr<KlArchiver> makeArchiver(ArchiveForm form,
                                                KlSystem* system = defaultSystem(),
                                                const ClassFactory& factory = foundationClasses()) {
  std::unique_ptr<KlArchiver> archiver;
  if (form == ArchiveForm::text) {
    archiver = std::make_unique<KlArchiver>(system, factory);
  } else {
    archiver = std::make_unique<KlBinaryArchiver>(system, factory);
  }
  const ArchiveTexts texts = archiveTexts();
  archiver->setFileStartSign(texts.startSign);
  archiver->setVersionName(texts.versionName);
  archiver->setVersionDate(texts.versionDate);
  archiver->setFileEndSign(texts.endSign);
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

// How an archive spells the object and all that it refers to.
inline std::string objectData(KlObject* object, ArchiveForm form) {
  const ScratchFolder folder;
  const std::unique_ptr<KlArchiver> archiver = makeArchiver(form);
  archiver->openStore(KlString((folder / "archive").c_str()));
  archiver->startStore(object);
  archiver->finishStore();
  const std::size_t start = headWithCount(archiveTexts(), 0).size();
  const std::string bytes = folder.read("archive");
  return bytes.substr(start, bytes.size() - archiveTexts().endSign.size() - start);
}

// What an archive holds whose frame is sound and whose objects have this data, written by the
// version of that date.
template <class T = KlObject>
Ref<T> loadData(std::string_view data, ArchiveForm form,
                const std::string& versionDate = "08.09.2015",
                const ClassFactory& factory = foundationClasses(),
                KlSystem* system = defaultSystem()) {
  const ArchiveTexts texts = archiveTexts(versionDate);
  const std::string header = internalFileHeader("A", 0);
  const std::string footer = internalFileEnd("A");
  const std::vector<InternalFile> files{{"A", {header, data, footer}, {}}};
  const ScratchFolder folder;
  folder.write("archive", headWithTable(texts, files) + header + std::string(data) + footer +
                              writeFAT(texts, files));
  const std::unique_ptr<KlArchiver> archiver = makeArchiver(form, system, factory);
  archiver->openInternalFileLoad(KlString((folder / "archive").c_str()), "A");
  return archiver->startLoad<T>();
}

template <class T = KlObject>
Ref<T> loadText(std::string_view data, const std::string& versionDate = "08.09.2015",
                const ClassFactory& factory = foundationClasses(),
                KlSystem* system = defaultSystem()) {
  return loadData<T>(data, ArchiveForm::text, versionDate, factory, system);
}

}  // namespace foundation
