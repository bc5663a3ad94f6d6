/*
 * Writes one chart with several writers, first unhindered to learn the size, then under a limit on
 * file size that acts like a full disk. Each hindered write has to throw, keep the older content
 * and leave no further file. The limit lives just around the write, so the test's own reading and
 * writing stay outside it.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <functional>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

// While this lives, no file of the process grows beyond so many bytes.
class SizeLimit {
 public:
  // Left to its default, SIGXFSZ would end the process; ignored, it lets the write fail with an
  // error.
  explicit SizeLimit(rlim_t bytes) : handler_(std::signal(SIGXFSZ, SIG_IGN)) {
    ::getrlimit(RLIMIT_FSIZE, &before_);
    // The hard limit stays, since an unprivileged process could not raise it again afterwards.
    const rlimit limit{bytes, before_.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~SizeLimit() {
    ::setrlimit(RLIMIT_FSIZE, &before_);
    // Comes last, so that no write meets the default action while the limit still holds.
    std::signal(SIGXFSZ, handler_);
  }

 private:
  rlimit before_{};
  void (*handler_)(int);
};

using Write = std::function<void(YcGantt&, const std::string& file)>;

Write exportAs(YcPrintOutputFormat format) {
  return [format](YcGantt& chart, const std::string& file) { chart.ExportToFile(file, format); };
}

// Turns the result into an exception, so that printing can be checked like the other writers.
void printToPdf(YcGantt& chart, const std::string& file) {
  if (chart.PrintToPdf(file) != YcPrintResultState::ycPrintingSucceeded) {
    throw std::runtime_error("not printed");
  }
}

TEST(FullDisk, IsReportedAndLeavesTheOlderFile) {
  using enum YcPrintOutputFormat;
  const std::pair<const char*, Write> writers[] = {
      {"plan.csv", &YcGantt::Save},  {"plan.ini", &YcGantt::ExportConfiguration},
      {"plan.png", exportAs(ycPNG)}, {"plan.jpg", exportAs(ycJPG)},
      {"plan.emf", exportAs(ycEMF)}, {"plan.eps", exportAs(ycEPS)},
      {"plan.pdf", printToPdf}};
  YcGantt chart(support::testLook());
  addStaircase(chart, 12);
  chart.YcErrorOccurred([](auto&) {});
  for (const auto& [name, write] : writers) {
    const ScratchFolder folder;
    const std::string file = folder / name;
    write(chart, file);
    const std::size_t size = readBytes(file).size();
    const auto fileCount = [&] {
      return std::distance(std::filesystem::directory_iterator(folder / "."), {});
    };
    const auto files = fileCount();
    writeBytes(file, "older");

    // Fails at the first byte, early, halfway and shortly before the end. The size has to be above
    // 40, or the unsigned difference would wrap round to a huge limit.
    for (const std::size_t room : {std::size_t{0}, std::size_t{100}, size / 2, size - 40}) {
      SCOPED_TRACE(std::string(name) + " with room for " + std::to_string(room));
      const std::string message = messageOf<std::runtime_error>([&] {
        const SizeLimit limit(room);
        write(chart, file);
      });
      EXPECT_NE(message, "no exception");
      EXPECT_TRUE(readBytes(file) == "older");
      EXPECT_EQ(fileCount(), files);
    }
  }
}

}  // namespace
}  // namespace support
