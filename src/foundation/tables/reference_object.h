#pragma once

#include <cstdint>
#include <memory>

#include "foundation/core/object.h"
#include "foundation/core/text.h"

namespace foundation {

class KlSystem;
class KlTableManager;

// The part that every object has which callers can name: its handle, the number and the name that
// users gave it, and the owner whose tables know it. It is a second base beside KlObject.
class KlRObj {
 public:
  explicit KlRObj(KlSystem* system = nullptr) : system_(system) {}
  KlRObj(const KlRObj& other) : system_(other.system_) {}  // a copy has an identity of its own
  KlRObj& operator=(const KlRObj&) { return *this; }

  // What callers see as the object's identity; 0 without a handle. See KlHandleTable.
  virtual std::int32_t getHandle() const { return handle_; }
  // What a look-up by type accepts beside the class and the kinds of the object.
  virtual ClassId getApiType() const { return 0; }

  KlSystem* getSystem() const { return system_; }
  void setSystem(KlSystem* system) { system_ = system; }
  KlTableManager* getTableManager() const { return tableManager_; }
  void setTableManager(KlTableManager* manager) { tableManager_ = manager; }

  // 0 is no number. Files keep the low 32 bits.
  std::int64_t getUserNumber() const { return userNumber_; }
  void setUserNumber(std::int64_t number) { userNumber_ = number; }
  KlString& getName();
  void setName(const KlString& name) { getName() = name; }
  // Enters the object under another ID in its owner's table: KlTableManager::setObjectID.
  // Result::idsAreChosen also for an object without an owner.
  int setID(std::int32_t number, const KlString& name);

  // Changes can be collected while updates are suspended, and taken when they are over.
  bool suspendUpdates(bool on);  // true when this call ends the last suspension
  void addPendingUpdate(std::uint32_t bits) { extras().pendingUpdates |= bits; }
  std::uint32_t takePendingUpdates();  // 0 while suspended

  // Classes pass this on after their own fields.
  void fields(Fields& fields);

 protected:
  ~KlRObj();  // gives the handle back

 private:
  friend class KlHandleTable;

  // What few objects have.
  struct Extras {
    Ref<KlString> userName;  // null until first used
    std::uint32_t pendingUpdates = 0;
    std::int32_t suspensions = 0;
  };
  Extras& extras();

  KlSystem* system_;
  KlTableManager* tableManager_ = nullptr;
  std::int64_t userNumber_ = 0;
  std::unique_ptr<Extras> extras_;
  std::int32_t handle_ = 0;
};

}  // namespace foundation
