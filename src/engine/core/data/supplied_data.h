#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/data/data_container.h"
#include "foundation/core/system.h"

// Containers that keep nothing: they ask the application whenever an entry is read. All their
// entries are texts, and empty while the client has no call-back. Archives leave them out.
namespace engine {

class YcSuCoDC;

// The call-backs of one client. `key` points to the record's number, or to its name, as `keyKind`
// says; the text that they answer with must last until it is copied, when they have returned. What
// they may call meanwhile: see YcCmdSystem::asksClient.
class YcDCSystem : public KlSystem {
  KL_CLASS(168)

 public:
  explicit YcDCSystem(KlSystem* owner) : owner_(owner) {}
  static YcDCSystem& of(KlSystem* system);
  void init() override {}
  KlSystem* getSubsystemObj(ClassId id) override { return owner_->getSubsystemObj(id); }

  using EntryCallback = int32_t (*)(int32_t client, int32_t project, int32_t container,
                                    const void* key, RecordKey keyKind, int32_t index,
                                    const char16_t** text);
  using RecordCallback = int32_t (*)(int32_t client, int32_t project, int32_t container,
                                     const void* key, RecordKey keyKind, int32_t* separator,
                                     const char16_t** text);
  EntryCallback singleRecordCallback = nullptr;
  RecordCallback collectionCallback = nullptr;
  void forgetCallbacks() { singleRecordCallback = nullptr, collectionCallback = nullptr; }

 private:
  friend class YcSuCoDC;

  KlSystem* owner_;                      // not held
  const YcSuCoDC* lastAsked_ = nullptr;  // whose record that is
  std::vector<KlString> record_;
};

class YcSuppliedDC : public YcDataContainer {
 protected:
  using YcDataContainer::YcDataContainer;

  // Calls back with what names this record, followed by the other arguments. `noID` when the
  // project's table has no number for it.
  template <class Callback, class... Arguments>
  int32_t ask(Callback callback, Arguments... arguments) const;

  // An entry that was answered lasts until this container is read again.
  std::u16string_view keep(std::u16string_view entry) const;

 private:
  mutable KlString lastEntry_;
};

// Asks for one entry at a time. The call-back's failure is that of the reading.
class YcSuSiDC : public YcSuppliedDC {
  KL_CLASS(74, apiType)

 public:
  explicit YcSuSiDC(KlSystem* system) : YcSuppliedDC(system) {}
  DataContainerKind getKind() const override { return DataContainerKind::suppliedByEntry; }
  std::u16string_view getSubString(int index) const override;
};

// Asks for the whole record, which serves until another container of this class is read. When the
// call-back fails, entries are empty.
class YcSuCoDC : public YcSuppliedDC {
  KL_CLASS(75, apiType)

 public:
  explicit YcSuCoDC(KlSystem* system) : YcSuppliedDC(system) {}
  ~YcSuCoDC() noexcept override;
  DataContainerKind getKind() const override { return DataContainerKind::suppliedByRecord; }
  std::u16string_view getSubString(int index) const override;
};

}  // namespace engine
