#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "foundation/archive/archive_format.h"
#include "foundation/archive/codec.h"
#include "foundation/core/factory.h"
#include "foundation/core/fields.h"
#include "foundation/core/text.h"

namespace foundation {

// Writes graphs of objects into a file, or reads them back. Each archiver serves one file:
//
//   KlArchiver archiver(system, factory);              or a KlBinaryArchiver
//   archiver.setFileStartSign(...);                    and the three other texts
//   archiver.openInternalFileStore(name, "YC_ALL");    archiver.openInternalFileLoad(...);
//   archiver.startStore(project);                      project = archiver.startLoad<YcProject>();
//   archiver.finishInternalFileStore();                archiver.finishLoad();
//
// The file appears when the storing is finished; until then, and after any error, what stood there
// is untouched. Whether it is compressed goes by the archive mode of the system.
//
// Objects that refer to each other are stored once: the first reference gives an object its number,
// its fields follow in the order of the numbers.
class KlArchiver : public KlObject, public Archive {
  KL_CLASS(45)

 public:
  // The factory, needed for loading only, must outlive the archiver.
  KlArchiver(KlSystem* system, const ClassFactory& factory)
      : KlArchiver(system, factory, textCodec()) {}
  KlArchiver(const KlArchiver&) = delete;
  KlArchiver& operator=(const KlArchiver&) = delete;

  void setVersionName(std::string text) { texts_.versionName = std::move(text); }
  void setVersionDate(std::string text) { texts_.versionDate = std::move(text); }
  void setFileStartSign(std::string text) { texts_.startSign = std::move(text); }
  void setFileEndSign(std::string text) { texts_.endSign = std::move(text); }

  // A file with one set of objects.
  void openStore(const KlString& fileName) { startFile(fileName); }
  void finishStore();

  // A file with several sets. The other ones of an existing archive stay, unless it starts anew. As
  // one version record serves them all, an archive of another version date is refused.
  enum class Existing { keep, replace };
  void openInternalFileStore(const KlString& fileName, std::string internalName,
                             Existing existing = Existing::keep);
  void finishInternalFileStore();

  // Stores the root and all that it refers to. Further roots may follow.
  void startStore(KlObject* root);
  // References to objects for which this is true are read back as none.
  std::function<bool(const KlObject&)> leavesOut;

  // Opens a file of either kind. An archive without internal files has one set, whatever its name.
  void openLoad(const KlString& fileName) { openInternalFileLoad(fileName, {}); }
  void openInternalFileLoad(const KlString& fileName, std::string_view internalName);
  // The next root, with all that it refers to. Result::emptyArchive when there is none.
  template <class T = KlObject>
  Ref<T> startLoad() {
    T* root = dynamic_cast<T*>(loadRoot());
    if (!root) corrupted();
    return root;
  }
  // Lets go of the file and of all loaded objects. The version date stays known.
  void finishLoad() { reset(); }

  // What the fields of classes use.
  void writeDouble(double value) override;
  void writeString(std::string_view text) override;
  void writeChars(std::string_view bytes) override;
  double readDouble() override;
  std::string readString() override;
  std::string readChars(std::size_t size) override;
  void store(KlObject* object, std::uint32_t uncounted = 0) override;
  KlObject* load() override;
  void whenLoaded(std::function<void()> action) override;
  void addToReorganize(KlObject* object, int level) override;
  std::int32_t getVersionDate() const override { return versionDate_; }
  KlSystem* getSystem() const override { return system_; }

 protected:
  KlArchiver(KlSystem* system, const ClassFactory& factory, const Codec& codec);

  void writeNumber(std::int64_t value, int bytes) override;
  std::int64_t readNumber(int bytes) override;
  std::size_t bytesLeft() const override { return input_.left(); }

 private:
  void reset();
  void startFile(const KlString& fileName);
  void readFile(const KlString& fileName);
  void writeFile(const std::vector<std::string_view>& pieces);
  std::vector<std::string_view> dataBetween(std::string_view head, std::string_view end) const;
  std::uint32_t nextNumber() const { return static_cast<std::uint32_t>(objects_.size() + 1); }
  void writeNewObject(KlObject* object, std::uint32_t uncounted);
  KlObject* loadNewObject();
  KlObject* loadRoot();
  // After a failure: objects that hold each other would outlive everybody.
  void separate(std::size_t first);
  void reorganize() override;  // those that asked for it

  KlSystem* const system_;
  const ClassFactory& factory_;
  const Codec& codec_;
  const bool compressed_;
  ArchiveTexts texts_;

  KlString fileName_;
  std::string file_;  // as it was when opened; the views of files_ and input_ point into it
  std::vector<InternalFile> files_;
  std::int32_t versionDate_ = 0;

  // Held until the storing or loading ends: the first one has the number firstNumber_.
  std::vector<Ref<KlObject>> objects_;
  std::uint32_t firstNumber_ = 1;

  std::string internalName_;
  ArchiveOutput output_;
  std::unordered_map<const KlObject*, std::uint32_t> numbers_;  // 0: left out

  ArchiveInput input_{*this};
  std::vector<std::function<void()>> whenLoaded_;
  std::unordered_map<KlObject*, std::pair<int, std::size_t>> toReorganize_;  // level and order
  std::size_t registrations_ = 0;
};

// The same with object data in binary form.
class KlBinaryArchiver : public KlArchiver {
  KL_CLASS(1018)

 public:
  KlBinaryArchiver(KlSystem* system, const ClassFactory& factory)
      : KlArchiver(system, factory, binaryCodec()) {}
};

}  // namespace foundation
