#pragma once

#include <cstdint>

#include "canvas/geometry.h"
#include "foundation/core/object.h"

namespace foundation {
class KlSystem;
}

namespace canvas {

class KlPainter;

// Something that paints itself into a box: a picture, a user's symbol, the nodes and free boxes of
// charts. What view, container and the numbers mean is the chart engine's business.
class KlFreeObject : public foundation::KlObject {
  KL_CLASS(4001, 4001)

 public:
  explicit KlFreeObject(foundation::KlSystem* system = nullptr) : system_(system) {}

  foundation::KlSystem* getSystem() const { return system_; }

  // Result::notImplemented unless the class defines them.
  virtual void drawYourself(foundation::KlObject* view, foundation::KlObject* container, int flag);
  virtual void drawYourself(foundation::KlObject* view, foundation::KlObject* container,
                            KlPainter& painter, PointWd corner, SizeWd size);

  // The size that keeps the object's proportions: the mode says whether its width or its
  // height is to be found.
  virtual SizeWd adjustExtent(foundation::KlObject* /*view*/, foundation::KlObject* /*container*/,
                              int /*mode*/, SizeWd size) {
    return size;
  }
  virtual foundation::KlObject* getContentObject() { return nullptr; }
  virtual foundation::KlObject* getBandObject() { return nullptr; }
  virtual void setAlignment(std::int32_t /*code*/) {}

  void fields(foundation::Fields& fields) override;

 private:
  foundation::KlSystem* system_;  // not held
};

}  // namespace canvas
