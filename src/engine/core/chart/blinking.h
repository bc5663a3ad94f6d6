#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/core/geometry.h"

namespace engine {

class YcChart;
class YcGraphObject;

// Switches the blinking highlights and layers of a chart's objects on and off, twice a second. The
// timer runs while there are such objects.
class Blinking {
 public:
  explicit Blinking(YcChart& chart);
  ~Blinking();
  Blinking(const Blinking&) = delete;
  Blinking& operator=(const Blinking&) = delete;

  void add(YcGraphObject& object);
  void remove(YcGraphObject& object);
  void clear();
  bool isLit() const { return lit_; }  // the first step lights them
  void blinkStep();

  // Pictures that last show no blinking: it is switched off for a scope.
  class [[nodiscard]] Pause {
   public:
    explicit Pause(Blinking& blinking);
    ~Pause() { --blinking_.pauses_; }
    Pause(const Pause&) = delete;

   private:
    Blinking& blinking_;
  };

 private:
  YcChart& chart_;
  std::unordered_map<const YcGraphObject*, Ref<YcGraphObject>> objects_;
  uint64_t timer_ = 0;
  bool lit_ = false;
  int pauses_ = 0;
};

}  // namespace engine
