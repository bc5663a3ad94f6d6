#pragma once

#include <array>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "vocabulary/data.h"
#include "wrapper/core/client.h"

namespace foundation {
class TextSource;
}

namespace wrapper {

// One entry on its way to the engine ...
struct EntryToWrite {
  int32_t field = 0;
  EntryCode code = EntryCode::text;
  int32_t value = 0;
  double real = 0;
  TextView text = u"";
  foundation::TextSource* source = nullptr;
};
// ... or back.
struct EntryToRead {
  int32_t field = 0;
  EntryCode code = EntryCode::text;
  int32_t value = 0;
  double real = 0;
  Text text = {};
};

// An object with entries that are read and written by their number. Writing answers whether it
// worked; reading gives nothing when it fails. A negative number always fails.
class GfEntries : public GfObject {
 public:
  // The codes say what the text or the number is.
  bool writeEntry(int32_t field, TextView text, EntryCode code = EntryCode::text);
  bool writeEntry(int32_t field, int32_t number, EntryCode code = EntryCode::integer);
  bool writeEntry(int32_t field, const GfTime* time);
  bool writeSecondsEntry(int32_t field, uint32_t seconds, EntryCode code = EntryCode::seconds);
  bool writeDoubleEntry(int32_t field, double number);
  bool writeObjectEntry(int32_t field, const GfObject* object);
  // The source has to last until it hears that the entry has another value.
  bool writeEntry(int32_t field, foundation::TextSource& source);

  std::optional<Text> readEntry(int32_t field, EntryCode code = EntryCode::text) const;
  bool readEntry(int32_t field, GfTime& time) const;
  std::optional<int32_t> readNumberEntry(int32_t field, EntryCode code = EntryCode::integer) const;
  std::optional<uint32_t> readSecondsEntry(int32_t field,
                                           EntryCode code = EntryCode::seconds) const;
  std::optional<double> readDoubleEntry(int32_t field) const;
  GfObject* readObjectEntry(int32_t field) const;

 protected:
  using GfObject::GfObject;
  virtual void entryWritten(int32_t) {}  // for what follows from a value

 private:
  friend class GfDCCarrier;
  bool store(const EntryToWrite& entry) {
    if (entry.field < 0 || storeEntry(entry) != Result::ok) return false;
    entryWritten(entry.field);
    return true;
  }
  bool load(EntryToRead& entry) const { return entry.field >= 0 && loadEntry(entry) == Result::ok; }
  virtual int storeEntry(const EntryToWrite& entry) = 0;
  virtual int loadEntry(EntryToRead& entry) const = 0;
};

// The values of one record. The engine keeps a container as long as it has a wrapper.
class GfDataContainer : public Typed<GfEntries, DataContainerAttr> {
 public:
  using Parent = GfProject;
  GfDataContainer(GfProject& project, DataContainerKind kind);
  GfDataContainer(GfClient& client, Handle handle);

  int setAllEntries(char16_t separator, TextView text);
  void writeEntries(std::span<const EntryToWrite> entries);
  // Its place in the order of records.
  void setNumber(uint64_t number);
  int32_t getNoOfEntries() const;

  // False without another container.
  bool areAllEntriesEqual(const GfDataContainer* other);
  bool isEntryEqual(const GfDataContainer* other, int32_t field);

 private:
  int storeEntry(const EntryToWrite& entry) override;
  int loadEntry(EntryToRead& entry) const override;
};

using GfSetDataContainer = OfKind<GfDataContainer, DataContainerKind::stored>;
using GfSupplyDataContainer = OfKind<GfDataContainer, DataContainerKind::suppliedByEntry>;
using GfSupplyAllDataContainer = OfKind<GfDataContainer, DataContainerKind::suppliedByRecord>;

// An object that shows data: a node, link, box, grid or line. It has a container in each of up to
// 100 contexts, one for each table of the application. The number of a field says the context too.
class GfDCUser : public GfEntries {
 public:
  static constexpr int kContexts = 100;
  static constexpr int kNoContext = -1;
  static constexpr int32_t kFieldsPerContext = 10000;

  struct FieldInContext {
    int32_t field;
    int32_t context;
    bool operator==(const FieldInContext&) const = default;
  };
  static constexpr int32_t encryptGxDCEntry(int32_t field, int32_t context) {
    return field + context * kFieldsPerContext;
  }
  static constexpr FieldInContext decryptGxDCEntry(int32_t code) {
    if (code < kFieldsPerContext) return {code, 0};
    return {code % kFieldsPerContext, code / kFieldsPerContext};
  }

  // The one or two contexts whose containers are the object's own. The first is set once, and has
  // to be reset to kNoContext before it can be set again.
  int getContextYcDCIndex() const { return ownContexts_[0]; }
  void setContextYcDCIndex(int context);
  int getSecondYcDCIndex() const { return ownContexts_[1]; }
  void setSecondYcDCIndex(int context) { ownContexts_[1] = static_cast<int16_t>(context); }

  // A context below 0 means the first one.
  virtual int setDataContainer(GfDataContainer* container, int context = 0);
  virtual GfDataContainer* getDataContainer(int context = 0) const;

  // The containers of a new node, link or box, at once.
  struct ContainerInContext {
    int context;
    const GfDataContainer* container;
  };
  int setDataContainers(std::initializer_list<ContainerInContext> containers);

  // For all contexts at once; each answers how many containers it has handled. Where `other` has
  // none, this object gives up its own, unless the context is one of its own.
  //
  // The wrappers of containers that are made here are handed to the object. They are deleted, like
  // any other that was made with `new`, by those operations that say so.
  int shareDataContainers(const GfDCUser& other);
  int copyDataContainers(const GfDCUser& other);     // makes and deletes wrappers
  int deleteDataContainers();                        // deletes those of foreign contexts
  int releaseDataContainers();                       // only lets go of them

 protected:
  using GfEntries::GfEntries;
  int storeEntry(const EntryToWrite& entry) override;

 private:
  int loadEntry(EntryToRead& entry) const override;

  enum class Missing { leave, create };
  bool isOwn(int context) const;
  int lastContext() const;
  bool copyDataContainer(const GfDCUser& other, int context, Missing missing);
  bool giveUpContainer(int context, bool deletes);
  int giveUpContainers(bool deletes);

  std::array<int16_t, 2> ownContexts_{kNoContext, kNoContext};
};

// Holds the containers of one record as a node would, without an object in the engine. It keeps
// pointers to their wrappers, and does not own them.
class GfDCCarrier : public GfDCUser {
 public:
  static constexpr ObjectType kType{-9999};

  explicit GfDCCarrier(GfProject& project);

  ObjectType getObjectType() const override { return kType; }
  int setID(int32_t) override { return Result::ok; }
  int setID(TextView) override { return Result::ok; }

  int setDataContainer(GfDataContainer* container, int context = 0) override;
  GfDataContainer* getDataContainer(int context = 0) const override;

 private:
  int storeEntry(const EntryToWrite& entry) override;
  int loadEntry(EntryToRead& entry) const override;

  std::vector<GfDataContainer*> containers_;  // by their contexts, up to the last that has had one
};

}  // namespace wrapper
