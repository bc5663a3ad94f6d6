#pragma once

#include <initializer_list>
#include <memory>
#include <optional>
#include <vector>

#include "foundation/collections/pointer_table.h"
#include "vocabulary/client.h"
#include "vocabulary/system.h"
#include "wrapper/core/typed.h"

namespace wrapper {

struct Rgb {
  int32_t red = 0;
  int32_t green = 0;
  int32_t blue = 0;
  bool operator==(const Rgb&) const = default;
};

inline uint32_t hashOfHandle(const GfObject& wrapper) {
  return static_cast<uint32_t>(wrapper.getHandle());
}

// One client of the engine: all that a control makes hangs from it, and ends with it. The client's
// own ObjectAttr::userValue is taken: by it the engine's errors find their way here.
class GfClient : public Typed<GfObject, ClientAttr> {
 public:
  // With an option of 1 or more, point sizes count the whole line spacing of a font.
  explicit GfClient(TextView name = {}, TextView remark = {}, int32_t option = 1);
  ~GfClient() override;

  // Is told of every call that fails, unless errors are quiet. Overrides call this one first.
  virtual void setLastError(int32_t code, TextView text);
  int32_t getLastErrorCode() const { return lastErrorCode_; }
  const Text& getLastErrorText() const { return lastErrorText_; }

  // The first wrapper of an object, as long as that lasts; null for an object without one.
  GfObject* getObjectByHandle(Handle handle) const;

  // The project, with a wrapper for each of its objects, which it keeps. Null when it fails.
  std::unique_ptr<GfProject> loadProject(TextView fileName);
  int saveProject(const GfProject& project, TextView fileName);

  int setRGBValues(int32_t index, Rgb color);
  // What the mouse does in a region of an object.
  int32_t getHotRegion(int32_t schema, int32_t region) const;

  // No object has a data container in a later context: walks over the contexts can stop here.
  int getHighestContext() const { return highestContext_; }
  void noteContext(int context);

 protected:
  int write(Access& access) override;
  int read(Access& access) const override;

 private:
  friend class GfObject;
  friend class KeepEngineObjects;

  static int32_t onEngineError(int32_t code, char16_t* message);
  bool keeps(ObjectType type) const;

  int32_t lastErrorCode_ = Result::ok;
  Text lastErrorText_ = u"No Error!";
  foundation::PointerTable<GfObject, hashOfHandle> wrappers_;  // the first of each handle
  std::vector<ObjectType> keptTypes_;
  int highestContext_ = 0;
  std::vector<char16_t> buffer_;     // for all texts that are read
  bool expectsShortBuffer_ = false;  // that is no error: the text is asked for again
};

// While this lives, wrappers of these types leave their objects in the engine when they end. The
// scheduler's activities and links count as nodes and links. Guards nest.
class [[nodiscard]] KeepEngineObjects {
 public:
  KeepEngineObjects(GfClient& client, std::initializer_list<ObjectType> types);
  ~KeepEngineObjects() { kept_.resize(before_); }
  KeepEngineObjects(const KeepEngineObjects&) = delete;
  KeepEngineObjects& operator=(const KeepEngineObjects&) = delete;

 private:
  std::vector<ObjectType>& kept_;
  std::size_t before_;
};

// While this lives, setLastError hears only of lack of memory. For calls that may well fail.
class [[nodiscard]] QuietErrors {
 public:
  explicit QuietErrors(GfClient& client);
  ~QuietErrors();
  QuietErrors(const QuietErrors&) = delete;
  QuietErrors& operator=(const QuietErrors&) = delete;

 private:
  const Handle client_;
  int32_t before_ = 1;
};

// The engine as a whole, seen from one client.
class GfSystem : public Typed<GfObject, SystemAttr> {
 public:
  explicit GfSystem(GfClient& client);

  // SystemAttr::openTrace without the calls of other clients.
  int traceOwnCalls(TextView fileName);

  // Between objects of one kind; for data containers, all entries.
  int copyObjectAttr(const GfObject& source, GfObject& target);

  // In the table of a project or chart that names this type of object so; null for none.
  GfObject* getObjectByID(const GfObject& holder, ObjectType type, TextView name) const;
  GfObject* getObjectByID(const GfObject& holder, ObjectType type, int32_t number) const;

 private:
  GfObject* findByKey(const GfObject& holder, ObjectType type, void* key) const;
};

}  // namespace wrapper
