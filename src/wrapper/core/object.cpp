/*
 * Ties the lifetime of C++ wrappers to that of engine objects and carries attributes between them.
 * Wrappers form a tree of member lists below their client, whose table finds the first wrapper of
 * a handle; further wrappers of the same object hang below that one. A wrapper enters both by
 * create or enter, and leaves them by end, when it goes itself, or by drop, when its holder's
 * object goes. A dropped wrapper lives on without a handle, and its calls are then refused. Reads
 * and writes travel as an Access, for which a Family supplies the engine function.
 */
#include "wrapper/core/object.h"

#include <algorithm>
#include <exception>
#include <new>
#include <utility>
#include <vector>

#include "vocabulary/node.h"
#include "vocabulary/system.h"
#include "wrapper/core/family.h"

namespace wrapper {
namespace {

constexpr int32_t kAnyType = 0;

// A family's own write function takes precedence over the other two. A function that a family
// lacks is answered as an unknown attribute instead of being called through null.
int writeThrough(const Family& family, YcClientId client, Handle handle, const Access& access) {
  if (family.write) return family.write(client, handle, access);
  if (access.form == Access::Form::pointer) {
    return family.setPointer ? family.setPointer(client, handle, access.id, access.pointer)
                             : Result::unknownAttribute;
  }
  return family.set ? family.set(client, handle, access.id, access.value, access.text.c_str())
                    : Result::unknownAttribute;
}

int readThrough(const Family& family, YcClientId client, Handle handle, Access& access,
                Buffer buffer) {
  if (family.read) return family.read(client, handle, access, buffer);
  if (access.form == Access::Form::pointer) {
    return family.getPointer ? family.getPointer(client, handle, access.id, &access.pointer)
                             : Result::unknownAttribute;
  }
  return family.get
             ? family.get(client, handle, access.id, &access.value, buffer.size, buffer.units)
             : Result::unknownAttribute;
}

Handle engineHolderOf(YcClientId client, Handle handle) {
  Handle holder = 0;
  ycGetIDFromSystem(client, handle, &holder, nullptr);
  return holder;
}

}  // namespace

// These lambdas have to tell pointers from numbers and texts themselves, since a family with read
// and write is called before the form is looked at.
constinit const Family kAnyObject{
    .write =
        [](YcClientId client, Handle object, const Access& access) {
          return access.form == Access::Form::pointer
                     ? ycSetObjectPtrAttr(client, kAnyType, object, access.id, access.pointer)
                     : ycSetObjectAttr(client, kAnyType, object, access.id, access.value,
                                       access.text.c_str());
        },
    .read =
        [](YcClientId client, Handle object, Access& access, Buffer buffer) {
          return access.form == Access::Form::pointer
                     ? ycGetObjectPtrAttr(client, kAnyType, object, access.id, &access.pointer)
                     : ycGetObjectAttr(client, kAnyType, object, access.id, &access.value,
                                       buffer.size, buffer.units);
        }};

// Beginning

GfObject::GfObject(const Family& family, const GfObject& parent, int32_t kind) : family_(&family) {
  create(parent, kind);
}

GfObject::GfObject(const Family& family, const GfObject& near, Handle handle, Ownership ownership)
    : family_(&family) {
  // `near` only lends its client: the holder is looked up from the handle. Without a handle or a
  // client the wrapper stays empty and unusable.
  if (handle != 0 && near.client_) enter(near.holderOf(handle), handle, ownership);
}

GfObject::GfObject(const Family& family, const GfObject& holder) : family_(&family) {
  if (holder.handle_ != 0) join(holder);
}

void GfObject::becomeClient(GfClient& client, int32_t id) {
  client_ = &client;
  // A client is its own object, so both numbers are the same. It joins no holder, and leave relies
  // on that to recognise it.
  clientId_ = handle_ = id;
  ownsObject_ = true;
  if (id != 0) client.wrappers_.add(*this);
}

void GfObject::create(const GfObject& parent, int32_t kind) {
  Handle handle = 0;
  parent.call(family_->create, parent.handle_, kind, &handle);
  // After a failure the wrapper is in no list and has no client, so ending it does nothing.
  if (handle == 0) return;
  // Objects of the scheduler take the parent as given, and those that stay with it take its first
  // wrapper. For the rest the engine is asked, because something made for a chart may be held by
  // its project.
  const GfObject& holder = family_->ofScheduler       ? parent
                           : family_->staysWithParent ? *parent.findWrapper(parent.handle_)
                                                      : parent.holderOf(handle);
  enter(holder, handle, Ownership::owns);
}

void GfObject::enter(const GfObject& holder, Handle handle, Ownership ownership) {
  auto& wrappers = holder.client_->wrappers_;
  // Room is made before the wrapper is linked anywhere, so that a lack of memory does not leave it
  // half entered.
  wrappers.makeRoom();
  const GfObject* const first = holder.findWrapper(handle);
  join(first ? *first : holder);
  handle_ = handle;
  if (!first) wrappers.add(*this);
  ownsObject_ = ownership == Ownership::owns;
  // A created object comes with its reference already, so only a wrapper that refers to an
  // existing one takes another.
  if (family_->counted && !ownsObject_) api::changeHold(clientId_, handle_, 1);
}

// The nearest object above that one which has a wrapper.
const GfObject& GfObject::holderOf(Handle handle) const {
  // The climb starts above the handle that is given. If a chart has no wrapper but its project has
  // one, an object in the chart gets the project as its holder.
  while ((handle = engineHolderOf(clientId_, handle)) != 0) {
    if (const GfObject* const holder = findWrapper(handle)) return *holder;
    if (handle == clientId_) break;
  }
  return *client_;
}

void GfObject::join(const GfObject& holder) {
  holder_ = const_cast<GfObject*>(&holder);  // the list is no part of what it stands for
  client_ = holder.client_;
  if (clientId_ == 0) clientId_ = holder.clientId_;
  // New members go to the front of the list, so it runs from the newest to the oldest.
  next_ = std::exchange(holder_->firstMember_, this);
  if (next_) next_->previous_ = this;
}

// Ending

// Without memory it stays until its owner goes: nothing that ends can fail.
static void removeFromEngine(const Family& family, YcClientId client, Handle handle) {
  try {
    family.remove(client, handle);
  } catch (const std::bad_alloc&) {
  }
}

GfObject::~GfObject() { end(); }

void GfObject::detach() {
  ownsObject_ = false;
  end();
}

void GfObject::end() {
  if (!client_) return;
  // Types listed by a KeepEngineObjects guard lose their wrapper here but stay in the engine.
  const bool deletes = ownsObject_ && handle_ != 0 && !client_->keeps(family_->type);
  // Further wrappers of a counted object keep it, and so their handles.
  while (deletes && !family_->counted && firstMember_) firstMember_->drop();

  // Both numbers are copied because leave clears them. The object is removed only after that, so
  // the engine cannot call back into a wrapper that is still in the table.
  const YcClientId client = clientId_;
  const Handle handle = handle_;
  leave();
  if (deletes) removeFromEngine(*family_, client, handle);
}

// The object is about to go with its holder.
void GfObject::drop() {
  while (firstMember_) firstMember_->drop();
  // Most objects vanish with their holder and need no call; deleting is left for those that would
  // outlast it.
  const bool deletes = family_->endsAlone && ownsObject_;
  const YcClientId client = clientId_;
  const Handle handle = handle_;
  leave();
  if (deletes) removeFromEngine(*family_, client, handle);
}

// Members stand in the list of the first wrapper of their holder, which may be another one.
void GfObject::dropMembers(ObjectType type) {
  const auto dropBelow = [type](const auto& self, const GfObject& holder) -> void {
    for (GfObject* next = holder.firstMember_; next;) {
      // The next member is fetched first, since dropping this one unlinks it. Members of other
      // types are searched further down, while a dropped one takes its own members along.
      GfObject& member = *std::exchange(next, next->next_);
      member.family_->type == type ? member.drop() : self(self, member);
    }
  };
  if (const GfObject* const first = findWrapper(handle_)) dropBelow(dropBelow, *first);
}

// Objects are known again by a mark in their user value, which no object from a file can have.
void GfObject::dropMembersThatVanishIn(const std::function<void()>& change) {
  constexpr int64_t kMark = int64_t{1} << 62;
  const auto valueOf = [this](const GfObject& member) {
    // Asking for an object that has vanished fails, which is expected here and should not reach
    // setLastError. The value then stays 0 and so differs from the mark.
    const QuietErrors quiet(*client_);
    int64_t value = 0;
    ycGetObjectPtrAttr(clientId_, kAnyType, member.handle_, ObjectAttr::userValue, &value);
    return value;
  };
  const auto setValue = [this](const GfObject& member, int64_t value) {
    ycSetObjectPtrAttr(clientId_, kAnyType, member.handle_, ObjectAttr::userValue, value);
  };
  std::vector<std::pair<GfObject*, int64_t>> watched;
  const GfObject* const first = findWrapper(handle_);
  for (GfObject* member = first ? first->firstMember_ : nullptr; member; member = member->next_) {
    // Other wrappers of this same object and members without a type of their own are no candidates
    // for vanishing.
    if (member->family_->type == ObjectType::none || member->handle_ == handle_) continue;
    // The old value must be saved before the mark overwrites it, as survivors get it back at the
    // end.
    watched.emplace_back(member, valueOf(*member));
    setValue(*member, kMark);
  }
  change();
  for (const auto& [member, value] : watched) {
    valueOf(*member) == kMark ? setValue(*member, value) : member->drop();
  }
}

void GfObject::adopt(GfObject& part) {
  // Leaving comes first because join sets neither the old neighbours' links nor this part's link
  // to the previous one.
  part.leaveHolder();
  part.join(*this);
}

// Gives up the handle. The members that are left go to this one's holder.
void GfObject::leave() {
  auto& wrappers = client_->wrappers_;
  if (findWrapper(handle_) == this) wrappers.remove(*this);
  GfObject* heir = holder_;
  for (GfObject* member = firstMember_; member; member = member->next_) {
    // A twin of the same object and family takes over the place in the table. Say A was first for
    // handle 7, with B and later C below it: when A leaves, C is met first and becomes the heir, C
    // joins A's holder, and B joins C.
    const bool isTwin = member->handle_ == handle_ && member->family_ == family_;
    if (isTwin && handle_ != 0 && !findWrapper(handle_)) {
      wrappers.add(*member);
      heir = member;  // another wrapper of this object is the one to be found now
    }
  }
  while (GfObject* const member = firstMember_) {
    if (!holder_) {  // a client that stays in the engine
      member->drop();
      continue;
    }
    member->leaveHolder();
    // The heir itself goes to the holder, as joining it to itself would close the list into a
    // loop.
    member->join(member == heir ? *holder_ : *heir);
  }
  if (family_->counted && handle_ != 0) api::changeHold(clientId_, handle_, -1);
  leaveHolder();
  // These are cleared last, because the steps above still need them. A null client_ also makes a
  // second end return at once.
  client_ = nullptr;
  clientId_ = handle_ = 0;
  ownsObject_ = false;
}

void GfObject::leaveHolder() {
  // A member without a previous one is the head of the list, so the holder's own pointer has to
  // move on to the next.
  if (!holder_) return;
  (previous_ ? previous_->next_ : holder_->firstMember_) = next_;
  if (next_) next_->previous_ = previous_;
  holder_ = previous_ = next_ = nullptr;
}

// In use

void GfObject::throwUnlessUnwinding() {
  // During unwinding a second exception could end the program, so lack of memory then passes
  // without one.
  if (std::uncaught_exceptions() == 0) throw std::bad_alloc();
}

bool GfObject::isUsable() const { return handle_ != 0 || (client_ && family_->needsNoHandle); }

GfObject* GfObject::findWrapper(Handle handle) const {
  return client_ ? client_->getObjectByHandle(handle) : nullptr;
}

ObjectType GfObject::getObjectType() const {
  return handle_ != 0 ? family_->type : ObjectType::none;
}

GfObject* GfObject::getParent() const {
  // The engine knows no holder for these, so the list answers. For others its direct holder
  // counts, and the result is null when that has no wrapper, whereas holderOf would climb on.
  if (handle_ == 0 || family_->ofScheduler || this == client_) return holder_;
  return findWrapper(engineHolderOf(clientId_, handle_));
}

int GfObject::setID(int32_t number) {
  Access access{.id = ObjectAttr::id, .value = number, .family = &kAnyObject};
  return write(access);
}

int GfObject::setID(TextView name) { return call(api::setName, handle_, name); }

int GfObject::write(Access& access) {
  if (!isUsable()) return Result::wrongObject;
  const Family& family = access.family ? *access.family : *family_;
  // The family of the access decides about the handle, so a template's attribute is written with 0
  // even through a wrapper that has one.
  return throwIfOutOfMemory(
      writeThrough(family, clientId_, family.needsNoHandle ? 0 : handle_, access));
}

int GfObject::read(Access& access) const {
  const Family& family = access.family ? *access.family : *family_;
  if (access.wantsNumber && family.startValue) access.value = family.startValue(access.id);
  const Handle handle = family.needsNoHandle ? 0 : handle_;
  if (!access.wantsText) {
    if (!isUsable()) return Result::wrongObject;
    return throwIfOutOfMemory(
        readThrough(family, clientId_, handle, access, {0, access.text.data()}));
  }
  // The input is moved out first because readText clears the text it is to fill.
  const Text input = std::move(access.text);
  const int32_t inputValue = access.value;
  return readText(access.text, [&](int32_t size, char16_t* buffer) {
    // Each try needs the input anew, as the one before may have overwritten it. One unit is kept
    // for the terminator: in a buffer of 4096, an input of 5000 units is cut to 4095.
    buffer[input.copy(buffer, static_cast<std::size_t>(size) - 1)] = u'\0';
    access.value = inputValue;
    return readThrough(family, clientId_, handle, access, {size, buffer});
  });
}

int GfObject::readText(Text& text, const void* ask,
                       int (*run)(const void*, int32_t, char16_t*)) const {
  // Sizes double from 4096, which is 2 to the 12th, so at most 16 further tries reach the limit of
  // 2 to the 28th.
  constexpr std::size_t kFirstSize = 4096, kLargestSize = std::size_t{1} << 28;
  text.clear();
  if (!isUsable()) return Result::wrongObject;
  // The buffer is taken away while it is in use: the engine may call back, and be asked again.
  GfClient& client = *client_;
  std::vector<char16_t> buffer = std::move(client.buffer_);
  buffer.resize(std::max(buffer.size(), kFirstSize));
  int result = Result::ok;
  for (;; buffer.resize(2 * buffer.size())) {
    const bool canGrow = buffer.size() < kLargestSize;
    // Only a try that can be repeated hides its short buffer from the error handler; at the
    // largest size it is reported like other errors. The old value is restored for calls that are
    // nested.
    const bool before = std::exchange(client.expectsShortBuffer_, canGrow);
    buffer.front() = u'\0';
    result = run(ask, static_cast<int32_t>(buffer.size()), buffer.data());
    client.expectsShortBuffer_ = before;
    if (result != Result::bufferTooSmall || !canGrow) break;
  }
  // The text ends at the first zero unit, and after a failure it stays empty.
  if (result == Result::ok) text = buffer.data();
  // The buffer goes back at the size it has reached, so the next long text may fit at the first
  // try.
  client.buffer_ = std::move(buffer);
  return throwIfOutOfMemory(result);
}

}  // namespace wrapper
