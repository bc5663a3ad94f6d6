/*
 * Keeps one display description for the whole process; a mutex guards both reading and replacing
 * it, so readers get a consistent copy.
 */
#include "platform/graphics/display.h"

#include <mutex>

namespace platform {
namespace {

struct Setting {
  std::mutex mutex;
  Display display;
};

Setting& setting() {
  static Setting instance;
  return instance;
}

}  // namespace

Display Display::current() {
  const std::lock_guard lock(setting().mutex);
  return setting().display;
}

void Display::set(const Display& display) {
  const std::lock_guard lock(setting().mutex);
  setting().display = display;
}

}  // namespace platform
