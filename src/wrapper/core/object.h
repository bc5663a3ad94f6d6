#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "foundation/core/kind_cast.h"
#include "vocabulary/marking.h"
#include "vocabulary/object_type.h"
#include "vocabulary/result.h"

namespace wrapper {

using namespace vocabulary;

using Text = std::u16string;
using TextView = std::u16string_view;

class GfChart;
class GfClient;
struct Family;

struct Point {
  int32_t x = 0;
  int32_t y = 0;
  bool operator==(const Point&) const = default;
};

// One set or get of an attribute, on its way to the engine and back.
struct Access {
  enum class Form : uint8_t { number, pointer, real };

  int32_t id = 0;
  Form form = Form::number;
  int32_t value = 0;  // of a get also an input, and what stays when it fails
  int64_t pointer = 0;
  double real = 0;
  Text text = {};  // of a get also an input
  bool wantsText = false;
  bool wantsNumber = false;  // a number as such, not a handle or a flag: see Family::startValue

  Handle chart = 0;                 // of nodes and links
  Handle layer = 0;                 // of nodes
  const char16_t* field = nullptr;  // of formats
  const Family* family = nullptr;   // whose functions serve, if not the object's own
};

// Stands for one object of the engine. A wrapper that has made its object owns it, and deletes it
// at its own end; the engine may refuse that while others use the object, which then stays with its
// holder. A wrapper that was made for a handle only refers to the object.
//
// Wrappers can end in any order. When an object is deleted, the wrappers of all that it held lose
// their handles. Without a handle a wrapper makes no call: it answers Result::wrongObject, and its
// getters their start values.
//
// Failures are not thrown: they reach GfClient::setLastError. Only a lack of memory is thrown too,
// as std::bad_alloc; the client is then good for nothing but its end. Texts come whole, whatever
// their length. A client and all its wrappers belong to one thread at a time.
class GfObject {
 public:
  virtual ~GfObject();
  GfObject(const GfObject&) = delete;
  GfObject& operator=(const GfObject&) = delete;

  // 0 when the object could not be made, or has gone.
  Handle getHandle() const { return handle_; }
  // Null once the object has gone.
  GfClient* getClient() const { return client_; }
  virtual ObjectType getObjectType() const;
  // The wrapper of the object that holds this one; null when that has none.
  GfObject* getParent() const;

  // As the holder's table wants it.
  virtual int setID(int32_t number);
  virtual int setID(TextView name);

  // Lets go of the object without deleting it.
  void detach();

  // For callers that do not know which kind of object they have. Nodes, boxes and layers mark one
  // field of `object`; nodes and boxes have themselves repainted if they are to be seen.
  virtual void delegateSetFieldMarkType(GfObject& /*object*/, GfChart&, TextView /*field*/,
                                        MarkType) {}
  virtual void delegateUpdate(GfChart&) {}

 protected:
  enum class Ownership { refers, owns };

  // Makes an object.
  GfObject(const Family& family, const GfObject& parent, int32_t kind);
  // For an object that is there. `near` is any wrapper of the same client.
  GfObject(const Family& family, const GfObject& near, Handle handle, Ownership ownership);
  // For a wrapper without an object of its own; it serves as long as `holder` has one.
  GfObject(const Family& family, const GfObject& holder);
  // For a client.
  explicit GfObject(const Family& family) : family_(&family) {}

  // All attributes go through these two. They answer the result code.
  virtual int write(Access& access);
  virtual int read(Access& access) const;

  // Calls a function of the engine's interface for this object's client, unless there is no object.
  template <class Function, class... Arguments>
  int call(Function function, const Arguments&... arguments) const {
    return throwIfOutOfMemory(callForFile(function, arguments...));
  }
  // The same without the exception: here the engine says the same of a full disk.
  template <class Function, class... Arguments>
  int callForFile(Function function, const Arguments&... arguments) const {
    return isUsable() ? function(clientId_, arguments...) : Result::wrongObject;
  }
  static int throwIfOutOfMemory(int result) {
    if (result == Result::outOfMemory) throwUnlessUnwinding();
    return result;
  }
  const Family& family() const { return *family_; }
  // The wrapper that a handle leads to; null without one, and for one of another class.
  template <class T = GfObject>
  T* wrapperOf(Handle handle) const {
    return foundation::kindCast<T>(findWrapper(handle));
  }
  // Has `ask(size, buffer)` write a text, with as much room as it takes.
  template <class Ask>
  int readText(Text& text, const Ask& ask) const {
    return readText(text, &ask, [](const void* ask, int32_t size, char16_t* buffer) {
      return (*static_cast<const Ask*>(ask))(size, buffer);
    });
  }

  void becomeClient(GfClient& client, int32_t id);
  void serveClient(int32_t id) { clientId_ = id; }  // of the scheduling library
  void create(const GfObject& parent, int32_t kind);
  void enter(const GfObject& holder, Handle handle, Ownership ownership);
  // What the destructor does. The wrapper is without a handle afterwards.
  void end();
  // For objects of this type below this one, which the engine is about to delete.
  void dropMembers(ObjectType type);
  // For a change in which the engine may delete any members, and give their handles anew.
  void dropMembersThatVanishIn(const std::function<void()>& change);
  // For the wrapper of an object that the engine deletes together with this one.
  void adopt(GfObject& part);
  void takeOwnership() { ownsObject_ = handle_ != 0; }

 private:
  friend class Aspect;
  friend class GfClient;

  static void throwUnlessUnwinding();
  bool isUsable() const;
  GfObject* findWrapper(Handle handle) const;
  const GfObject& holderOf(Handle handle) const;
  int readText(Text& text, const void* ask, int (*run)(const void*, int32_t, char16_t*)) const;

  void join(const GfObject& holder);
  void leaveHolder();
  void drop();
  void leave();

  const Family* family_;
  GfClient* client_ = nullptr;
  int32_t clientId_ = 0;
  Handle handle_ = 0;

  // Each wrapper stands in the list of the one with whose object its own would go: its holder's, or
  // the first wrapper of the same object.
  GfObject* holder_ = nullptr;
  GfObject* previous_ = nullptr;
  GfObject* next_ = nullptr;
  GfObject* firstMember_ = nullptr;

  bool ownsObject_ = false;  // last: what classes add can begin right behind it
};

inline Handle handleOf(const GfObject* object) { return object ? object->getHandle() : 0; }

// A wrapper class that only fixes the kind of its base.
template <class Base, auto kind>
class OfKind : public Base {
 public:
  explicit OfKind(typename Base::Parent& parent) : Base(parent, kind) {}
  OfKind(GfClient& client, Handle handle) : Base(client, handle) {}
};

}  // namespace wrapper
