/*
 * Checks the log lines that a watch writes when it is made and when it goes out of scope.
 */
#include "foundation/core/watch.h"

#include <gtest/gtest.h>

#include "foundation/core/boxes.h"
#include "scratch_folder.h"

namespace foundation {
namespace {

TEST(KlWatch, MarksTheStartAndTheEndOfWork) {
  const ScratchFolder folder;
  const std::string log = folder / "log";
  {
    const KlInteger number;
    const KlWatch outer(nullptr, &number, "open", "all", log);
    const KlWatch inner(&number, nullptr, "read", "one", log);
    // A log that can't be opened must not disturb the work. The watches end in reverse order, so
    // inner closes before outer.
    const KlWatch nowhere(nullptr, nullptr, "a", "b", folder / "no folder" / "log");
  }
  EXPECT_EQ(folder.read("log"),
            "Start C: -1; R: 12; L: open; M: all; "
            "Start C: 12; R: -1; L: read; M: one; End C: 12\nEnd C: -1\n");
}

}  // namespace
}  // namespace foundation
