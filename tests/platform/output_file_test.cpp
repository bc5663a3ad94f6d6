/*
 * Checks that a file is replaced as a whole or not at all. An OutputFile collects what is written
 * beside its target, under a name that starts with ".new-", and commit() puts it in place;
 * destroyed without a commit, it leaves the old file. The tests compare contents and the list of
 * names in a scratch folder, so a forgotten temporary file shows up as well. One test makes the
 * calls to the disk fail one after another.
 */
#include "platform/output_file.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <functional>
#include <system_error>

#include "disk_fault.h"
#include "file_size_limit.h"
#include "scratch_folder.h"

namespace platform {
namespace {

using Names = std::vector<std::string>;

// The message is for a user, who knows the file by his own name.
int errorOf(const std::function<void()>& action) {
  // Turns the outcome into a number to compare: the error code of a system_error, or 0 if nothing
  // was thrown. Other exceptions pass through and fail the test.
  try {
    action();
  } catch (const std::system_error& error) {
    EXPECT_EQ(std::string_view(error.what()).find(".new-"), std::string_view::npos);
    return error.code().value();
  }
  return 0;
}

TEST(OutputFile, ReplacesTheTargetOnlyAtTheCommit) {
  ScratchFolder folder;
  folder.write("chart", "old");
  std::filesystem::permissions(folder / "chart", std::filesystem::perms(0640));
  std::filesystem::create_symlink("chart", folder / "link");
  const std::string large(200'000, 'x');
  {
    OutputFile file(folder / "link");
    file.write("new ");
    file.write(large);
    // Both writes are done by now, yet a reader of the target must still see the old content.
    EXPECT_EQ(folder.read("chart"), "old");
    file.commit();
  }
  EXPECT_EQ(folder.read("chart"), "new " + large);
  EXPECT_EQ(std::filesystem::status(folder / "chart").permissions(), std::filesystem::perms(0640));
  EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
  EXPECT_EQ(folder.names(), (Names{"chart", "link"}));
}

TEST(OutputFile, MakesTheFileThatALinkPromises) {
  ScratchFolder folder;
  std::filesystem::create_symlink("chart", folder / "link");
  OutputFile file(folder / "link");
  file.write("new");
  file.commit();
  EXPECT_EQ(folder.read("chart"), "new");
  EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
}

// A leftover goes when an OutputFile is made in the same folder. Of the two files at the start one
// is removed and two temporary ones join, so 2 - 1 + 2 = 3 names remain. The second OutputFile
// must spare the first one's temporary file, and a user's file stays although its name begins with
// ".new-" too.
TEST(OutputFile, RemovesWhatAKilledProcessLeftButNotWhatIsBeingWritten) {
  ScratchFolder folder;
  folder.write(".new-1-1", "half");
  folder.write(".new-plans.csv", "a file of the user");
  OutputFile first(folder / "first");
  OutputFile second(folder / "second");
  EXPECT_EQ(folder.names().size(), 3u);
  for (OutputFile* const file : {&first, &second}) {
    file->write("new");
    file->commit();
  }
  EXPECT_EQ(folder.names(), (Names{".new-plans.csv", "first", "second"}));
  EXPECT_EQ(folder.read("first"), "new");
}

TEST(OutputFile, LeavesTheFileToItsOwnerAndGroup) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root may give files away";
  ScratchFolder folder;
  folder.write("chart", "old");
  // Neither id is root's, so a new file that simply kept its maker's ids would be noticed.
  ASSERT_EQ(::chown((folder / "chart").c_str(), 1000, 1001), 0);
  OutputFile file(folder / "chart");
  file.commit();
  struct stat status {};
  ::stat((folder / "chart").c_str(), &status);
  EXPECT_EQ(status.st_uid, 1000u);
  EXPECT_EQ(status.st_gid, 1001u);
}

// Whatever call fails, the old file stands there or the new one; of two that belong together, both
// are old or both are new.
TEST(OutputFile, LosesNothingWhenTheDiskFails) {
  const std::string large(100'000, 'x');
  const struct {
    const char* what;
    int refusals;
  } folders[] = {
      {"a usual folder", 0},
      {"a folder that takes no new files", StubbornFolder::newFiles},
      {"files that are mount points", StubbornFolder::otherNames},
  };
  for (const auto& [what, refusals] : folders) {
    int faults = 0;
    // Round n lets the nth call fail, so the save is broken off at one point after another. The
    // loop ends with the first round in which no call failed, because the save has fewer calls
    // than that.
    for (bool happened = true; happened; ++faults) {
      SCOPED_TRACE(what + (", call " + std::to_string(faults + 1)));
      ScratchFolder folder;
      folder.write("chart", "old chart");
      folder.write("tables", "old tables, longer than the new ones");
      const auto save = [&] {
        OutputFile chart(folder / "chart");
        OutputFile tables(folder / "tables");
        chart.write("new");
        chart.write(large);
        tables.write("new");
        OutputFile::commit({&chart, &tables});
      };
      int error = 0;
      {
        const StubbornFolder stubborn(refusals);
        const DiskFault fault(faults + 1, [&] {  // another save, which looks for leftovers
          errorOf([&] { OutputFile other(folder / "other"); });
        });
        error = errorOf(save);
        // Has to be asked while the fault is still in scope. The block then ends, so that the
        // checks below read the folder undisturbed.
        happened = DiskFault::happened();
      }
      EXPECT_EQ(folder.read("chart"), error != 0 ? "old chart" : "new" + large);
      // The old text is longer than the new one, so writing over it without cutting it off would
      // leave a tail.
      EXPECT_EQ(folder.read("tables"), error != 0 ? "old tables, longer than the new ones" : "new");
      EXPECT_EQ(folder.names(), (Names{"chart", "tables"}));
      // A save may get over a failed call and succeed, but without a failed call it must not
      // report an error.
      EXPECT_TRUE(happened || error == 0);
    }
    // The last, undisturbed round is counted too, so more than 6 means that at least 6 calls were
    // made to fail. Without this the test would pass even if no call were ever caught.
    EXPECT_GT(faults, 6) << what;
  }
}

TEST(OutputFile, LeavesNothingBehindWithoutACommit) {
  ScratchFolder folder;
  folder.write("chart", "old");
  {
    OutputFile file(folder / "chart");
    file.write("new");
  }
  EXPECT_EQ(folder.read("chart"), "old");
  EXPECT_EQ(folder.names(), Names{"chart"});
}

TEST(OutputFile, ReportsAFullDisk) {
  ScratchFolder folder;
  folder.write("chart", "old");
  EXPECT_EQ(errorOf([&] {
              const FileSizeLimit limit(4096);
              OutputFile file(folder / "chart");
              file.write(std::string(5000, 'x'));
              file.commit();
            }),
            EFBIG);
  EXPECT_EQ(folder.read("chart"), "old");
  EXPECT_EQ(folder.names(), Names{"chart"});

  // This device answers each write with "no space left". It is no regular file, so it must be
  // written to directly and still be a device afterwards, not replaced by a file.
  EXPECT_EQ(errorOf([] {
              OutputFile file("/dev/full");
              file.write("x");
              file.commit();
            }),
            ENOSPC);
  EXPECT_TRUE(std::filesystem::is_character_file("/dev/full"));
}

// The constructor alone has to refuse these, before anything is written. Missing parent folders
// are not made, and 300 characters exceed the usual limit of 255 for a name.
TEST(OutputFile, RefusesWhatCannotBeAFile) {
  ScratchFolder folder;
  EXPECT_EQ(errorOf([&] { OutputFile file(folder.path()); }), EISDIR);
  EXPECT_EQ(errorOf([&] { OutputFile file(folder / "missing" / "chart"); }), ENOENT);
  EXPECT_EQ(errorOf([&] { OutputFile file(folder / std::string(300, 'x')); }), ENAMETOOLONG);
}

}  // namespace
}  // namespace platform
