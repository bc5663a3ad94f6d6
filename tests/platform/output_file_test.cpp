#include "platform/output_file.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <functional>
#include <system_error>

#include "file_size_limit.h"
#include "scratch_folder.h"

namespace platform {
namespace {

using Names = std::vector<std::string>;

int errorOf(const std::function<void()>& action) {
  try {
    action();
  } catch (const std::system_error& error) {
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

TEST(OutputFile, PassesOverWhatAKilledProcessLeft) {
  ScratchFolder folder;
  for (int i = 1; i < 20; ++i) {
    folder.write(".new-" + std::to_string(::getpid()) + "-" + std::to_string(i), "half");
  }
  OutputFile file(folder / "chart");
  file.write("new");
  file.commit();
  EXPECT_EQ(folder.read("chart"), "new");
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

  EXPECT_EQ(errorOf([] {
              OutputFile file("/dev/full");
              file.write("x");
              file.commit();
            }),
            ENOSPC);
  EXPECT_TRUE(std::filesystem::is_character_file("/dev/full"));
}

TEST(OutputFile, RefusesWhatCannotBeAFile) {
  ScratchFolder folder;
  EXPECT_EQ(errorOf([&] { OutputFile file(folder.path()); }), EISDIR);
  EXPECT_EQ(errorOf([&] { OutputFile file(folder / "missing" / "chart"); }), ENOENT);
}

}  // namespace
}  // namespace platform
