#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/formats/hot_regions.h"
#include "foundation/core/system.h"

namespace engine {

class YcLinkLayouter;
class YcNetNodeLayouter;
class YcProjectLink;
class YcProjectNode;

// What all projects of a client share.
class YcProjectSystem : public KlSystem {
  KL_CLASS(396)

 public:
  // `owner` is the client's system, through which all services are found. It is not held.
  explicit YcProjectSystem(KlSystem* owner);
  ~YcProjectSystem() noexcept override;
  // The one behind any system object. Result::wrongClass when it has none.
  static YcProjectSystem& of(KlSystem* system);

  void init() override {}
  KlSystem* getSubsystemObj(ClassId id) override;
  void setSubsystemObj(KlSystem*) override {}

  // The templates: new nodes and links start like them, in every chart.
  YcProjectNode& getDefaultNode();
  YcProjectLink& getDefaultLink();
  // New node layouters start with its settings, and it places what callers leave to the engine.
  YcNetNodeLayouter& getDefaultNodeLayouter();

  // The charts of one class share their link layouter. Null until one is registered.
  YcLinkLayouter* getLinkLayouter(ClassId chartClass) const;
  void setLinkLayouter(ClassId chartClass, YcLinkLayouter* layouter);

  // What the mouse does in a hot region of a tree chart's node. There is a schema for each kind of
  // such nodes, 1 to 8: Result::badNodeKind for another number. Errors of the schema are raised.
  YcActivationSchema& getActivationSchema(int number);
  void setHotRegionAction(int schema, int region, int32_t action);
  int32_t getHotRegionAction(int schema, int region);

  // How bars are ordered for packing: 2 by their places alone, 1 equal ones by a second key.
  static constexpr int16_t touchingBarsOverlap = 2;
  int16_t overlapCompareMode = touchingBarsOverlap;
  // Layouts of nets report after so many nodes.
  int32_t progressStep = 10;
  // How many neighbours on each side the routing in nets tries for a link's end; below 0 all.
  int32_t neighbourSearchLimit = 0;
  // The caller's functions for those reports. One of `stopLayout` ends it by answering not 0.
  using Progress = int32_t (*)(int32_t done, int32_t total);
  Progress nodeProgress = nullptr;
  Progress linkProgress = nullptr;
  Progress stopLayout = nullptr;

 private:
  struct SharedLayouter {
    ClassId chartClass;
    Ref<YcLinkLayouter> layouter;
  };

  KlSystem* owner_;
  std::vector<YcActivationSchema> schemas_;
  std::vector<SharedLayouter> layouters_;
  Ref<YcProjectNode> defaultNode_;
  Ref<YcProjectLink> defaultLink_;
  Ref<YcNetNodeLayouter> defaultNodeLayouter_;
};

}  // namespace engine
