/*
 * Implements the life of counted objects and the default answers of their root class. Each new
 * object draws its serial number from the count that its thread has in use. When the last holder
 * lets go, the object is deleted by way of a queue that bounds the depth of nested destructors.
 * Saving and loading both lead to the one virtual fields(), and operations that a class lacks end
 * in an error that names them.
 */
#include "foundation/core/object.h"

#include <string>
#include <vector>

#include "foundation/core/error.h"
#include "foundation/core/fields.h"
#include "foundation/core/object_count.h"
#include "foundation/tables/reference_object.h"

namespace foundation {
namespace {

// A destructor releases what its object holds, and so on down a chain of any length. Far down, the
// objects wait until the destructors above them have ended, so that the stack stays small.
void destroyInTurn(const KlObject* object) {
  constexpr int deepest = 256;
  thread_local int depth = 0;
  thread_local std::vector<const KlObject*>* waiting = nullptr;
  // In a chain of 1000 objects the first 256 are deleted nested; the 257th waits here until those
  // destructors have returned.
  if (depth == deepest) return waiting->push_back(object);
  if (depth > 0) {
    ++depth;
    delete object;
    --depth;
    return;
  }
  std::vector<const KlObject*> others;
  waiting = &others;
  depth = 1;
  delete object;
  // Depth is 1 again here, so each waiting object may nest as deep as the first, and may add to
  // the list while it runs.
  while (!others.empty()) {
    const KlObject* const next = others.back();
    others.pop_back();
    delete next;
  }
  depth = 0;
  waiting = nullptr;
}

}  // namespace

constinit thread_local ObjectCount* ObjectCount::inUse_ = nullptr;

ObjectCount& ObjectCount::present() noexcept {
  constinit thread_local ObjectCount ofThread;
  // Outside of any Use the thread's own count serves.
  return inUse_ ? *inUse_ : ofThread;
}

std::uint64_t ObjectCount::countOne() noexcept { return ++present().last_; }
std::uint64_t ObjectCount::last() noexcept { return present().last_; }

KlObject::KlObject() noexcept : serial_(static_cast<std::uint32_t>(ObjectCount::countOne())) {}

const KlRObj* KlObject::getRefObj() const { return dynamic_cast<const KlRObj*>(this); }

void KlObject::releaseLast() const {
  // Gets here with a count of 2 or less. 2 is the last holder plus the object's own count, 1 an
  // object without holders; both are deleted.
  if (refCount_ == 0)
    fail(Result::corruptedRefCount, this, "KlObject::release: corrupted refcount");
  --refCount_;
  destroyInTurn(this);
}

void KlObject::destroyObject(KlObject* object) {
  if (!object) return;
  if (object->referenceCount() > 1)
    fail(Result::corruptedRefCount, object, "KlObject::~KlObject: corrupted refcount");
  delete object;
}

void KlObject::fields(Fields& fields) {
  notImplemented(fields.loading() ? "KlObject::readFrom" : "KlObject::storeOn");
}

void KlObject::storeOn(Archive& archive) {
  Fields all(archive, Fields::Direction::store);
  fields(all);
}

void KlObject::readFrom(Archive& archive) {
  Fields all(archive, Fields::Direction::load);
  fields(all);
}

void KlObject::reorganize() { notImplemented("KlObject::reorganize"); }
void KlObject::printOn(std::ostream&) const { notImplemented("KlObject::printOn"); }
int KlObject::compare(const KlObject*) const { notImplemented("KlObject::compare"); }

void KlObject::notImplemented(std::string_view method) const {
  fail(Result::notImplemented, this,
       "Message " + std::string(method) + " should be implemented in a subclass");
}

void KlObject::illegalMessage(std::string_view method) const {
  fail(Result::illegalMessage, this, "Illegal Message: " + std::string(method));
}

void KlObject::checkClass(const KlObject* other) const {
  // Compares the exact ids, so a subclass with an id of its own is refused. Callers may cast the
  // other object afterwards.
  if (!other || other->isA() != isA()) fail(Result::invalidClass, this, "invalid Class");
}

}  // namespace foundation
