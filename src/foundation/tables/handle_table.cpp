#include "foundation/tables/handle_table.h"

#include <mutex>
#include <utility>
#include <vector>

#include "foundation/tables/reference_object.h"
#include "foundation/tables/table_manager.h"

namespace foundation {
namespace {

constexpr std::int32_t firstHandle = 10000;
constexpr std::size_t mostHandles = INT32_MAX - firstHandle;

struct Entry {
  KlRObj* refObj = nullptr;    // null: the handle is free
  KlObject* object = nullptr;  // found at the first look-up
};

struct Handles {
  std::recursive_mutex lock;
  std::vector<Entry> entries;
  std::vector<std::size_t> freed;
  int tables = 0;
};

// Never destroyed: objects may outlast the statics of the process.
Handles& handles() {
  static Handles& all = *new Handles;
  return all;
}

// The entry of a handle that is in use, or null. Under the lock.
Entry* entryOf(Handles& all, std::int32_t handle) {
  const std::size_t index = static_cast<std::size_t>(std::int64_t{handle} - firstHandle);
  return index < all.entries.size() && all.entries[index].refObj ? &all.entries[index] : nullptr;
}

}  // namespace

KlHandleTable::KlHandleTable() {
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  ++all.tables;
}

KlHandleTable::~KlHandleTable() {
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  if (--all.tables > 0) return;
  for (const Entry& entry : all.entries) {
    if (entry.refObj) entry.refObj->handle_ = 0;
  }
  all.entries.clear();
  all.freed.clear();
}

std::int32_t KlHandleTable::newHandle(KlRObj* refObj) {
  if (!refObj) return 0;
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  const Entry* const old = entryOf(all, refObj->handle_);
  if (old && old->refObj == refObj) return refObj->handle_;

  std::size_t index = all.entries.size();
  if (!all.freed.empty()) {
    index = all.freed.back();
    all.freed.pop_back();
  } else if (index == mostHandles) {
    return 0;
  } else {
    all.entries.emplace_back();
  }
  all.entries[index] = {refObj};
  return refObj->handle_ = firstHandle + static_cast<std::int32_t>(index);
}

bool KlHandleTable::freeHandle(std::int32_t handle) {
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  Entry* const entry = entryOf(all, handle);
  if (!entry) return false;
  entry->refObj->handle_ = 0;
  all.freed.push_back(static_cast<std::size_t>(entry - all.entries.data()));
  *entry = {};
  return true;
}

void KlHandleTable::forget(KlRObj& refObj) {
  if (refObj.handle_ == 0) return;
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  if (getRefObjFromHandle(refObj.handle_) == &refObj) freeHandle(refObj.handle_);
}

KlRObj* KlHandleTable::getRefObjFromHandle(std::int32_t handle) {
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  const Entry* const entry = entryOf(all, handle);
  return entry ? entry->refObj : nullptr;
}

KlObject* KlHandleTable::findObject(std::int32_t handle, ClassId type) {
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  Entry* const entry = entryOf(all, handle);
  if (!entry) return nullptr;
  if (!entry->object) entry->object = getObjFromRefObj(entry->refObj);
  KlObject* const object = entry->object;
  const bool fits = object && (type == 0 || object->isA() == type || object->isKindOf(type) ||
                               entry->refObj->getApiType() == type);
  return fits ? object : nullptr;
}

KlObject* KlHandleTable::getObjFromHandle(std::int32_t handle, ClassId type) {
  KlObject* const object = findObject(handle, type);
  if (!object) fail(Result::wrongObject, nullptr, "");
  return object;
}

KlTableManager* KlHandleTable::getHolderFromHandle(std::int32_t handle, ClassId type) {
  KlTableManager* const holder = getHolderFromRefObj(getRefObjFromHandle(handle));
  if (!holder) fail(Result::unknownHolder, nullptr, "");
  if (type != 0 && holder->getHolderType() != type) fail(Result::wrongObject, nullptr, "");
  return holder;
}

std::int32_t KlHandleTable::getHandleFromRefObj(const KlRObj* refObj) {
  return refObj ? refObj->handle_ : 0;
}

KlObject* KlHandleTable::getObjFromRefObj(KlRObj* refObj) {
  return dynamic_cast<KlObject*>(refObj);
}

KlRObj* KlHandleTable::getRefObjFromObj(KlObject* object) { return dynamic_cast<KlRObj*>(object); }

KlTableManager* KlHandleTable::getHolderFromRefObj(KlRObj* refObj) {
  return dynamic_cast<KlTableManager*>(refObj);
}

KlRObj* KlHandleTable::getRefObjFromHolder(KlTableManager* holder) {
  return dynamic_cast<KlRObj*>(holder);
}

int KlHandleTable::getErrorMessage(ClassId) { notImplemented("KlHandleTable::getErrorMessage"); }

}  // namespace foundation
