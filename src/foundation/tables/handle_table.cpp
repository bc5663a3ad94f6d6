#include "foundation/tables/handle_table.h"

#include <array>
#include <atomic>
#include <mutex>
#include <vector>

#include "foundation/core/kind_cast.h"
#include "foundation/core/large_pages.h"
#include "foundation/tables/reference_object.h"
#include "foundation/tables/table_manager.h"

namespace foundation {
namespace {

struct HandleEntry {
  std::atomic<const KlSystem*> system = nullptr;
  std::atomic<KlRObj*> refObj = nullptr;    // null: the handle is free
  std::atomic<KlObject*> object = nullptr;  // found at the first look-up
};

// Entries lie in blocks that never move or go, so that readers need no lock.
constexpr std::uint32_t kEntriesPerBlock = 1 << 13;
constexpr std::uint32_t kMostHandles = 1 << 30;
constinit std::array<std::atomic<HandleEntry*>, kMostHandles / kEntriesPerBlock> handleBlocks{};

// What only those touch who give and take handles.
struct Handles {
  std::mutex lock;
  std::int32_t end = KlHandleTable::firstHandle;  // behind all that were ever given
  std::vector<std::int32_t> freed;
  int tables = 0;
};

// Never destroyed: objects may outlast the statics of the process.
Handles& handles() {
  static Handles& all = *new Handles;
  return all;
}

std::uint32_t indexOfHandle(std::int32_t handle) {
  return static_cast<std::uint32_t>(handle) - KlHandleTable::firstHandle;
}

// Null beyond the blocks.
inline HandleEntry* entryOf(std::int32_t handle) {
  const std::uint32_t index = indexOfHandle(handle);
  if (index >= kMostHandles) return nullptr;
  HandleEntry* const block = handleBlocks[index / kEntriesPerBlock];
  return block ? block + index % kEntriesPerBlock : nullptr;
}

// 0 when none is left. Under the lock, like the next one.
std::int32_t takeFreeHandle(Handles& all) {
  if (!all.freed.empty()) {
    const std::int32_t handle = all.freed.back();
    all.freed.pop_back();
    return handle;
  }
  const std::uint32_t index = indexOfHandle(all.end);
  if (index == kMostHandles) return 0;
  if (!entryOf(all.end)) handleBlocks[index / kEntriesPerBlock] = new HandleEntry[kEntriesPerBlock];
  return all.end++;
}

// Answers the object that had the handle, or null.
KlRObj* clearEntry(std::int32_t handle) {
  HandleEntry* const entry = entryOf(handle);
  if (!entry) return nullptr;
  KlRObj* const refObj = entry->refObj.exchange(nullptr);
  entry->object = nullptr;
  entry->system = nullptr;
  return refObj;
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
  while (all.end > firstHandle) {
    if (KlRObj* const refObj = clearEntry(--all.end)) refObj->handle_ = 0;
  }
  all.freed.clear();
}

std::int32_t KlHandleTable::newHandle(KlRObj* refObj, KlObject* object) {
  if (!refObj) return 0;
  if (getRefObjFromHandle(refObj->handle_) == refObj) return refObj->handle_;
  growInLargePages();  // what fills the heap are such objects, and what belongs to them
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  refObj->handle_ = takeFreeHandle(all);
  if (HandleEntry* const entry = entryOf(refObj->handle_)) {
    entry->system = refObj->getSystem();
    entry->object = object;
    entry->refObj = refObj;
  }
  return refObj->handle_;
}

bool KlHandleTable::freeHandle(std::int32_t handle) {
  Handles& all = handles();
  const std::lock_guard guard(all.lock);
  KlRObj* const refObj = clearEntry(handle);
  if (!refObj) return false;
  refObj->handle_ = 0;
  all.freed.push_back(handle);
  return true;
}

void KlHandleTable::forget(KlRObj& refObj) {
  if (getRefObjFromHandle(refObj.handle_) == &refObj) freeHandle(refObj.handle_);
}

KlRObj* KlHandleTable::getRefObjFromHandle(std::int32_t handle) {
  const HandleEntry* const entry = entryOf(handle);
  return entry ? entry->refObj.load() : nullptr;
}

const KlSystem* KlHandleTable::getSystemFromHandle(std::int32_t handle) {
  const HandleEntry* const entry = entryOf(handle);
  return entry ? entry->system.load() : nullptr;
}

KlObject* KlHandleTable::getObjOfSystem(std::int32_t handle, const KlSystem& system) {
  HandleEntry* const entry = entryOf(handle);
  if (!entry || entry->system != &system) return nullptr;
  if (KlObject* const known = entry->object) return known;
  return entry->object = dynamic_cast<KlObject*>(entry->refObj.load());
}

KlObject* KlHandleTable::findObject(std::int32_t handle, ClassId type) {
  HandleEntry* const entry = entryOf(handle);
  KlRObj* const refObj = entry ? entry->refObj.load() : nullptr;
  if (!refObj) return nullptr;
  if (!entry->object) entry->object = getObjFromRefObj(refObj);
  KlObject* const object = entry->object;
  const bool fits = object && (type == 0 || object->isA() == type || object->isKindOf(type) ||
                               refObj->getApiType() == type);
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

KlRObj* KlHandleTable::getRefObjFromObj(KlObject* object) { return kindCast<KlRObj>(object); }

KlTableManager* KlHandleTable::getHolderFromRefObj(KlRObj* refObj) {
  return dynamic_cast<KlTableManager*>(refObj);
}

KlRObj* KlHandleTable::getRefObjFromHolder(KlTableManager* holder) {
  return dynamic_cast<KlRObj*>(holder);
}

int KlHandleTable::getErrorMessage(ClassId) { notImplemented("KlHandleTable::getErrorMessage"); }

}  // namespace foundation
