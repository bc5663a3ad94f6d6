#pragma once

#include <cstdint>

#include "engine/core/geometry.h"
#include "engine/formats/highlight.h"
#include "engine/formats/hot_regions.h"
#include "foundation/core/system.h"
#include "vocabulary/format.h"

namespace canvas {
class KlFreeObject;
}

namespace engine {

// What all formats, fields and highlights of one client fall back on.
class YcFormatSystem : public KlSystem {
  KL_CLASS(169)

 public:
  explicit YcFormatSystem(KlSystem* owner);  // the client's command system; not held
  ~YcFormatSystem() noexcept override;

  static YcFormatSystem& of(KlSystem* system);

  void init() override;
  KlSystem* getSubsystemObj(ClassId id) override;
  void setSubsystemObj(KlSystem*) override {}

  YcHilite& getDefaultHilite() const { return *defaultHilite_; }
  // A square with a plus for collapsed rows, with a minus for the others. Both have a handle.
  KlFreeObject* getDefaultStateSymbol(bool collapsed) const;

  // Texts are drawn only when they are higher than so many device units; at least 2.
  int32_t getMinTextHeight() const { return minTextHeight_; }
  void setMinTextHeight(int32_t height) { minTextHeight_ = std::max(height, 2); }

  SpaceDistribution spaceDistribution = SpaceDistribution::equal;
  const YcActivationSchema defaultActivationSchema;

 private:
  KlSystem* owner_;
  HiliteSlot defaultHilite_;
  Ref<KlFreeObject> expandedSymbol_;
  Ref<KlFreeObject> collapsedSymbol_;
  int32_t minTextHeight_ = 6;
};

}  // namespace engine
