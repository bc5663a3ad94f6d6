/*
 * Downloads from a small web server on this machine and checks both the temporary files and the
 * errors. The fixture directs temporary files into a scratch folder, so a file left behind can be
 * seen there. The beginning of the path decides which answer the server gives: a redirection, an
 * error, silence or a short chart.
 */
#include "app/base/files/download.h"

#include <gtest/gtest.h>

#include <semaphore>

#include "app/base/files/text_file.h"
#include "app/base/loopback_server.h"
#include "app/base/texts/path_text.h"
#include "scratch_folder.h"

namespace app {
namespace {

class Download : public testing::Test {
 protected:
  // The setting no_proxy keeps requests to the loopback address away from a proxy that the
  // environment may name.
  Download() {
    ::setenv("TMPDIR", folder_.path().c_str(), 1);
    ::setenv("no_proxy", "127.0.0.1", 1);
  }
  ~Download() override { ::unsetenv("TMPDIR"); }

  static std::string answer(const std::string& path) {
    const std::string close = "Connection: close\r\n\r\n";
    if (path.starts_with("/moved")) {
      // The first six characters are the word /moved itself. From /moved/x/chart.PNG the client is
      // sent on to /x/chart.PNG.
      return "HTTP/1.1 302 Found\r\nLocation: " + path.substr(6) + "\r\n" + close;
    }
    if (path.starts_with("/none")) {
      return "HTTP/1.1 404 Not Found\r\n" + close + "<html><title>Nothing here</title></html>";
    }
    if (path.starts_with("/silent")) isGivenUp.acquire();
    return "HTTP/1.1 200 OK\r\n" + close + "[Settings]\nA=1\n";
  }
  // Starts at zero, so the server thread waits in acquire until the test releases it.
  static inline std::binary_semaphore isGivenUp{0};

  ScratchFolder folder_;
  LoopbackServer server_{&answer};
};

TEST_F(Download, ReadsAnAddressIntoATemporaryFile) {
  // Neither a query nor a dot in a folder name supplies an extension. One that is empty, too long
  // or contains an escaped slash is dropped, and upper case is kept.
  const struct {
    const char* path;
    const char* extension;
  } cases[] = {
      {"/a/chart.ini?x=1.png", ".ini"}, {"/a.b/chart", ""},
      {"/chart.muchtoolong", ""},       {"/chart.a%2Fb", ""},
      {"/moved/x/chart.PNG", ".PNG"},   {"/chart.", ""},
  };
  for (const auto& c : cases) {
    const TemporaryFile file = download(fromUtf8(server_.url(c.path)));
    EXPECT_EQ(folder_.read(file.path().filename()), "[Settings]\nA=1\n");
    EXPECT_EQ(file.path().extension(), c.extension);
  }
  // Each temporary file was deleted when its object ended with the loop pass.
  EXPECT_TRUE(folder_.names().empty());
}

TEST_F(Download, LeavesNothingBehindAFailure) {
  DownloadLimits small;
  // The answer has 15 bytes, so this limit is exceeded although the status is 200.
  small.bytes = 5;
  const struct {
    std::string url;
    DownloadLimits limits;
    // Zero stands for no answer at all, as when nobody listens at the port.
    int status;
    const char* message;
  } cases[] = {
      {server_.url("/none.ini"), {}, 404, "HTTP Error 404: Nothing here"},
      {server_.url("/movedfile:///etc/hosts"), {}, 302, "not supported"},
      {server_.url("/chart.ini"), small, 200, "too large"},
      {"http://127.0.0.1:1/chart.ini", {}, 0, "connect"},
  };
  for (const auto& c : cases) {
    try {
      download(fromUtf8(c.url), c.limits);
      ADD_FAILURE() << c.url;
    } catch (const DownloadError& error) {
      EXPECT_EQ(error.status(), c.status) << c.url;
      EXPECT_NE(std::string(error.what()).find(c.message), std::string::npos) << error.what();
    }
  }
  EXPECT_TRUE(folder_.names().empty());
  ::setenv("TMPDIR", "/missing", 1);
  EXPECT_THROW(download(fromUtf8(server_.url("/chart.ini"))), DownloadError);
}

TEST_F(Download, GivesUpAServerThatIsSilent) {
  const Text url = fromUtf8(server_.url("/silent"));
  EXPECT_THROW(download(url, {.silence = std::chrono::seconds(1)}), DownloadError);
  // The destructor of the server joins its thread, which would otherwise wait in answer for ever.
  isGivenUp.release();
}

TEST_F(Download, TextFilesReadAddressesToo) {
  const Text url = fromUtf8(server_.url("/chart.ini"));
  KlBAStdioTextFile file;
  file.open(url, KlBAStdioTextFile::Mode::read);
  Text line;
  EXPECT_TRUE(file.readLine(line));
  EXPECT_EQ(line, u"[Settings]");
  file.close();
  // The downloaded copy lasts no longer than the open file.
  EXPECT_TRUE(folder_.names().empty());
}

}  // namespace
}  // namespace app
