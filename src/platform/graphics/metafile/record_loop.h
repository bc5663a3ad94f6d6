#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>

#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/path.h"

namespace platform {

// Metafiles may come from strangers, and a few of their bytes can ask for much time or memory. What
// no program's picture needs ends all of it, with ImageError::Cause::tooCostly.
constexpr std::size_t deepestState = 1000;        // of those that are saved and not yet restored
constexpr std::size_t mostObjects = 1 << 16;      // pens, brushes and fonts at a time
constexpr std::size_t longestShape = 1 << 18;     // points of a path, or characters of a text
constexpr std::size_t mostImagePixels = 1 << 25;  // of all images that are kept at a time

inline void refuseAbove(std::size_t most, std::size_t wanted) {
  if (wanted > most) {
    throw ImageError(ImageError::Cause::tooCostly, "The picture takes too long to draw.");
  }
}

// A path takes longer with the square of how often it crosses the picture, whose place after
// `toTarget` is `area`. The pen is 0 for one that is filled.
void refuseTangle(const Path& path, double penWidth, const Matrix& toTarget, const RectF& area);

// Plays the records of one picture, and leaves out those that are damaged.
class RecordLoop {
 public:
  template <class Play>
  void play(const Play& play) {
    checkTime();
    try {
      play();
    } catch (const ImageError& error) {
      if (error.cause() == ImageError::Cause::tooCostly) throw;
    }
  }

 private:
  using Clock = std::chrono::steady_clock;

  void checkTime() {
    if (Clock::now() >= nextLook_) lookAtProcessorTime();
  }
  void lookAtProcessorTime();

  // Other threads may keep the processor busy meanwhile: only the time of this one counts.
  const Clock::duration start_ = processorTime();
  Clock::time_point nextLook_ = Clock::now() + longest;
  static Clock::duration processorTime();
  static constexpr Clock::duration longest = std::chrono::seconds(5);
};

}  // namespace platform
