/*
 * Logs a piece of work in two halves: the constructor appends its start without a line break, the
 * destructor appends its end with one.
 */
#include "foundation/core/watch.h"

#include <fstream>

namespace foundation {
namespace {

int classOf(const KlObject* object) { return object ? object->isA() : -1; }

}  // namespace

KlWatch::KlWatch(const KlObject* caller, const KlObject* receiver, std::string_view location,
                 std::string_view message, const std::string& logPath)
    : callerClass_(classOf(caller)) {
  if (logPath.empty()) return;
  std::ofstream log(logPath, std::ios::app);
  if (!log) return;
  // Set only once the file has opened, so a failed start writes no end.
  logPath_ = logPath;
  log << "Start C: " << callerClass_ << "; R: " << classOf(receiver) << "; L: " << location
      << "; M: " << message << "; ";
}

KlWatch::~KlWatch() noexcept {
  if (!logPath_.empty())
    std::ofstream(logPath_, std::ios::app) << "End C: " << callerClass_ << '\n';
}

}  // namespace foundation
