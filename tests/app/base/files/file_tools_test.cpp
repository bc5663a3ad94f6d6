/*
 * Checks how addresses are told from file names, how files are copied, and in which order folders
 * are searched for a library. The library tests place copies of an existing system library in
 * several folders, load by name, and ask the dynamic linker which copy was taken. They change
 * PATH, and one changes the working directory, both of which belong to the whole process and have
 * to be restored.
 */
#include "app/base/files/file_tools.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <link.h>
#include <unistd.h>

#include "app/base/files/library_loader.h"
#include "app/base/texts/path_text.h"
#include "scratch_folder.h"

namespace app::KlBATool {
namespace {

TEST(FileTools, TellsAddressesFromFiles) {
  const struct {
    Text text;
    bool isUrl;
    TextView afterwards;
  } cases[] = {
      {u"HTTP://host/a.ini", true, u"HTTP://host/a.ini"},
      {u"https://host:8080?x", true, u"https://host:8080?x"},
      {u"http:///a.ini", false, u"http:///a.ini"},
      {u"ftp://host/a", false, u"ftp://host/a"},
      {u"File:///data/my%20chart%C3%A4%zz.ini", false, u"/data/my chartä%zz.ini"},
      {u"chart.ini", false, u"chart.ini"},
  };
  for (const auto& c : cases) {
    // Works on a copy, because isValidURL rewrites a file address into a plain path. There %20
    // becomes a space and %C3%A4 becomes ä, while %zz is no hexadecimal number and stays.
    Text text = c.text;
    EXPECT_EQ(isValidURL(text), c.isUrl) << toUtf8(c.text);
    EXPECT_EQ(text, c.afterwards);
  }
}

TEST(FileTools, CopiesCanBeWritten) {
  ScratchFolder folder;
  folder.write("file", "text");
  std::filesystem::permissions(folder / "file", std::filesystem::perms(0444));
  const Text copy = fromPath(folder / "copy");
  EXPECT_EQ(copyFileAndMakeWritable(fromPath(folder / "file"), copy), FileError::Cause::none);
  // The source was read-only for everyone, and the copy gains the write permission of its owner.
  EXPECT_EQ(std::filesystem::status(folder / "copy").permissions(), std::filesystem::perms(0644));
  EXPECT_EQ(copyFileAndMakeWritable(fromPath(folder / "none"), copy), FileError::Cause::notFound);
  // The failed copy from a missing file has left the earlier target untouched.
  EXPECT_EQ(folder.read("copy"), "text");
}

// Copies of a library that is there anyway, under a name of the process's own.
class LibraryLoader : public testing::Test {
 protected:
  LibraryLoader() {
    // Opened only to learn where its file is.
    void* mathematics = ::dlopen("libm.so.6", RTLD_LAZY);
    library_ = fileOf(mathematics);
    ::dlclose(mathematics);
    ::setenv("PATH", (folder_.path() / "on-path").c_str(), 1);
  }
  ~LibraryLoader() override {
    ::setenv("PATH", oldPath_.c_str(), 1);
    // The copy beside the program is outside the scratch folder and must be removed here. With an
    // error code the call does not throw from the destructor, and a file that does not exist is no
    // failure.
    std::error_code ignored;
    std::filesystem::remove(ownFolder() / name_, ignored);
  }

  // The link map of a loaded library holds the path it was loaded from.
  static std::filesystem::path fileOf(void* library) {
    link_map* map = nullptr;
    ::dlinfo(library, RTLD_DI_LINKMAP, &map);
    return map->l_name;
  }
  static std::filesystem::path ownFolder() { return toPath(getModuleFileName(true)); }

  void offer(const std::filesystem::path& folder) const {
    std::filesystem::create_directories(folder);
    std::filesystem::copy_file(library_, folder / name_);
  }

  // From which folder it came.
  std::filesystem::path load(TextView configured = {}) const {
    const LoadedLibrary loaded = loadLibraryFromSearchPath(fromUtf8(name_), configured);
    if (!loaded.handle) return {};
    // The link map is valid only while the library is open, so the folder is read before closing.
    const std::filesystem::path folder = fileOf(loaded.handle).parent_path();
    ::dlclose(loaded.handle);
    return folder;
  }

  // Tests run at the same time, and share the folder of their program.
  const std::string name_ = "library_loader_test_" + std::to_string(::getpid()) + ".so";
  ScratchFolder folder_;
  // Member initialisers run before the constructor body, so this still gets the PATH from before
  // the change.
  std::string oldPath_ = ::getenv("PATH");
  std::filesystem::path library_;
};

// Each step adds a copy in a place that comes earlier in the search, while the former copies
// remain. The result therefore shows the precedence and not merely that something was found.
TEST_F(LibraryLoader, SearchesOwnThenConfiguredFolderThenPath) {
  EXPECT_EQ(load(), "");
  offer(folder_ / "on-path");
  EXPECT_EQ(load(), folder_ / "on-path");
  offer(folder_ / "configured");
  EXPECT_EQ(load(fromPath(folder_ / "configured")), folder_ / "configured");
  offer(ownFolder());
  // Appending an empty name adds the closing separator with which ownFolder ends.
  EXPECT_EQ(load(fromPath(folder_ / "configured")) / "", ownFolder());
}

TEST_F(LibraryLoader, NeverLooksBelowTheWorkingDirectory) {
  offer(folder_ / "bin");
  const auto before = std::filesystem::current_path();
  std::filesystem::current_path(folder_.path());
  ::setenv("PATH", "bin:.:", 1);
  // The library does lie in bin below the working directory. Relative entries are passed over in
  // the configured folder as in PATH, including the dot and the empty entry after the last colon.
  EXPECT_EQ(load(u"bin"), "");
  EXPECT_EQ(loadLibraryFromSearchPath(u"bin/" + fromUtf8(name_)).handle, nullptr);
  // Has to happen before the scratch folder is removed, as later tests use the same working
  // directory.
  std::filesystem::current_path(before);
}

TEST_F(LibraryLoader, TellsWhyABrokenFileWasPassedOver) {
  std::filesystem::create_directories(folder_ / "on-path");
  folder_.write(std::filesystem::path("on-path") / name_, "no library");
  const LoadedLibrary loaded = loadLibraryFromSearchPath(fromUtf8(name_));
  EXPECT_EQ(loaded.handle, nullptr);
  EXPECT_NE(loaded.error.find(fromUtf8(name_)), Text::npos);
}

}  // namespace
}  // namespace app::KlBATool
