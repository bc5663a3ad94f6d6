#pragma once

#include <string>
#include <string_view>

#include "foundation/core/object.h"

namespace foundation {

// Marks in a log file where a piece of work starts and where it ends: at the end of the watch.
// A file that cannot be written is left out silently.
class KlWatch : public KlObject {
  KL_CLASS(1028, 1028)

 public:
  // Both objects may be null, and the path empty.
  KlWatch(const KlObject* caller, const KlObject* receiver, std::string_view location,
          std::string_view message, const std::string& logPath);
  ~KlWatch() noexcept override;
  KlWatch(const KlWatch&) = delete;
  KlWatch& operator=(const KlWatch&) = delete;

 private:
  int callerClass_;
  std::string logPath_;  // empty when there is nothing to write
};

}  // namespace foundation
