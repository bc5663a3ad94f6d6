#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "vocabulary/data.h"
#include "vocabulary/selector.h"
#include "vocabulary/structure.h"
#include "wrapper/core/client.h"

namespace wrapper {

// What stands for any number of objects.
class GfObjects : public GfObject {
 public:
  using GfObject::GfObject;

  // The objects that have a wrapper of this class, in their order.
  template <class T = GfObject>
  std::vector<T*> items() const {
    std::vector<T*> all;
    for (const Handle handle : handles()) {
      if (T* const item = wrapperOf<T>(handle)) all.push_back(item);
    }
    return all;
  }
  // Of all objects, for callers that make wrappers.
  std::vector<Handle> handles() const;
};

// A list of objects, which it does not own.
class GfCollection : public Typed<GfObjects, CollectionAttr> {
 public:
  using Parent = GfObject;  // a project or a client
  GfCollection(GfObject& parent, CollectionKind kind);
  GfCollection(GfClient& client, Handle handle);

  // One object, the members of a collection, or what a selector finds. Both answer how many.
  virtual int32_t add(const GfObject& objects);
  virtual int32_t remove(const GfObject& objects);
  virtual void clear();
  bool contains(const GfObject& object) const;

  // For Walk::first or Walk::last: null when there is none, or when it has no wrapper.
  GfObject* getItem(Walk end) const;
};

using GfSetCollection = OfKind<GfCollection, CollectionKind::set>;
using GfOrderedCollection = OfKind<GfCollection, CollectionKind::ordered>;

// A question for objects, which is answered anew each time.
class GfSelector : public Typed<GfObjects, SelectorAttr> {
 public:
  using Parent = GfProject;
  explicit GfSelector(GfProject& project, SelectorKind kind = SelectorKind::object);
  GfSelector(GfClient& client, Handle handle);

  int lookIn(SelectorSource source, const GfObject* object);
  int setReferenceChart(const GfChart& chart);
  // `value` is the structure, the nodes to start from or the chart, where the criterion needs one.
  int select(Criterion criterion, const GfObject* value = nullptr);
};

using GfObjectSelector = OfKind<GfSelector, SelectorKind::object>;
using GfChartSelector = GfObjectSelector;
using GfNetworkSelector = OfKind<GfSelector, SelectorKind::network>;
using GfUsedAttributesSelector = OfKind<GfSelector, SelectorKind::usedAttributes>;
using GfTreeSelector = OfKind<GfSelector, SelectorKind::tree>;
using GfProjectSelector = OfKind<GfSelector, SelectorKind::project>;

class GfDictionary : public Typed<GfObject, DictionaryAttr> {
 protected:
  GfDictionary(GfClient& client, DictionaryKind kind);
};

// What is not there reads as −1.
class GfNumberKeyDictionary : public GfDictionary {
 public:
  explicit GfNumberKeyDictionary(GfClient& client)
      : GfDictionary(client, DictionaryKind::byNumber) {}

  int add(int32_t key, int32_t value);
  int remove(int32_t key);
  int32_t getValue(int32_t key) const;
  int32_t getKey(int32_t value) const;
  std::vector<std::pair<int32_t, int32_t>> pairs() const;
};

// What is not there reads as 0, or as an empty text.
class GfStringKeyDictionary : public GfDictionary {
 public:
  explicit GfStringKeyDictionary(GfClient& client) : GfDictionary(client, DictionaryKind::byText) {}

  int add(TextView key, int32_t value);
  int remove(TextView key);
  int32_t getValue(TextView key) const;
  Text getKey(int32_t value) const;
  std::vector<std::pair<Text, int32_t>> pairs() const;
};

// A tree or net of nodes with links of its own.
class GfStructure : public Typed<GfObject, StructureAttr> {
 public:
  using Parent = GfProject;
  GfStructure(GfProject& project, StructureKind kind);
  GfStructure(GfClient& client, Handle handle);

  bool isOfProject() const { return ofProject_; }

 protected:
  struct OfProject {};
  GfStructure(GfProject& project, OfProject);

 private:
  bool ofProject_ = false;
};

using GfTreeStructure = OfKind<GfStructure, StructureKind::tree>;

class GfNetStructure : public GfStructure {
 public:
  explicit GfNetStructure(GfProject& project) : GfStructure(project, StructureKind::net) {}
  GfNetStructure(GfClient& client, Handle handle) : GfStructure(client, handle) {}
  // The net of all nodes and links of a project. It has the handle of that, and owns nothing.
  static GfNetStructure ofProject(GfProject& project) { return {project, OfProject{}}; }

  // Adds the links that StructureAttr::hasCycles has found.
  void getLinksInCycles(GfCollection& links) const;

 private:
  GfNetStructure(GfProject& project, OfProject tag) : GfStructure(project, tag) {}
};

}  // namespace wrapper
