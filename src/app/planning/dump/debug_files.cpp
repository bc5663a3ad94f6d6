/*
 * Gathers the text of the dump in memory during a run and saves it twice: before the engine
 * starts, so that the input is on disk even if the engine doesn't come back, and complete at the
 * end. The calls have to come in the order `describeInput`, `beginScheduling`, `endScheduling`,
 * `appendDebugResults`, `finish`, as they extend one text and measure adjoining times. Refused
 * periods go straight to a file of their own while the engine runs.
 */
#include "app/planning/dump/debug_files.h"

#include "app/base/files/file_access.h"
#include "app/base/files/text_file.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/resource_text.h"
#include "app/planning/dump/sections.h"

namespace app::RyResourceScheduler {
namespace {

constexpr TextView kDumpFile = u"TRV_debug.txt";
constexpr TextView kRefusalsFile = u"TRV_debug2.txt";
constexpr TextView kGroupsFile = u"TRV_debug_resources_des.txt";

constexpr TextView kPerformance =
    u"-- X Performance --\n"
    u"Time spent in adapter:            %s ms\n"
    u"Time spent in scheduling:         %s ms\n"
    u"Time spent in callback:           %s ms (called %s times)\n"
    u"Time spent for writing this file: %s ms\n";

// False after a file error.
bool tryWriting(const auto& write) {
  // Only a `FileError` ends here; other exceptions pass on to the caller.
  try {
    write();
    return true;
  } catch (const FileError&) {
    return false;
  }
}

void saveDump(TextView name, Encoding encoding, TextView text) {
  tryWriting([&] {
    KlBAStdioTextFile file;
    file.open(name, KlBAStdioTextFile::Mode::write, encoding);
    file.writeText(text);
    file.close();
  });
}

Text inMilliseconds(std::chrono::steady_clock::duration time) {
  return rightAligned(std::chrono::duration_cast<std::chrono::milliseconds>(time).count(), 7);
}

}  // namespace

DebugFiles::DebugFiles(const Context& context) : context_(context) {
  if (context.writesDumps) start_ = Clock::now();
}

// Defined here because the header only declares `KlBAStdioTextFile`, and `std::unique_ptr` needs
// the whole type to delete it.
DebugFiles::~DebugFiles() = default;

void DebugFiles::describeInput(const Problem& problem, const EngineArrays& arrays) {
  // Comes before the test of `writesDumps`, since the file of groups doesn't depend on that
  // switch.
  if (!context_.usesTables() && context_.settings[Setting::resourceDescriptionFile] == 0) {
    groups_ = describeGroupsOfNodes(problem);
  }
  if (!context_.writesDumps) return;
  const Clock::time_point start = Clock::now();
  text_ = describeRecords(context_, problem, arrays);
  if (!isCompactDump(context_)) text_ += describeInputArrays(context_, arrays);
  writing_ += Clock::now() - start;
}

RefusalLog DebugFiles::beginScheduling() {
  if (groups_) saveDump(kGroupsFile, Encoding::ansi, *groups_);
  if (!context_.writesDumps) return {};
  const Clock::time_point start = Clock::now();
  std::error_code ignored;
  // `logRefusal` creates this file at the first refusal. Without the removal, a run without
  // refusals would leave the file of an earlier run in place.
  std::filesystem::remove(toPath(kRefusalsFile), ignored);
  saveDump(kDumpFile, Encoding::unicode, text_);
  schedulingStart_ = Clock::now();
  writing_ += schedulingStart_ - start;
  // The log keeps a pointer to this object, which therefore has to outlive it and must not move.
  return [this](std::span<const int32_t> words) { logRefusal(words); };
}

void DebugFiles::logRefusal(std::span<const int32_t> words) {
  if (refusalsFailed_) return;
  Text line;
  for (const int32_t word : words) {
    // Both forms fill five places, but a number that isn't negative keeps a blank before it even
    // with five digits: 12345 becomes " 12345".
    line += (word < 0 ? rightAligned(word, 5) : u' ' + rightAligned(word, 4)) + u';';
  }
  // After one failure no more refusals are written in this run, and `endScheduling` doesn't close
  // the file.
  refusalsFailed_ = !tryWriting([&] {
    if (!refusals_) {
      refusals_ = std::make_unique<KlBAStdioTextFile>();
      refusals_->open(kRefusalsFile, KlBAStdioTextFile::Mode::write, Encoding::ansi);
    }
    refusals_->writeText(line + u'\n');
  });
}

void DebugFiles::endScheduling() {
  if (context_.writesDumps) scheduling_ = Clock::now() - schedulingStart_;
  if (refusals_ && !refusalsFailed_) tryWriting([&] { refusals_->close(); });
}

void DebugFiles::appendDebugResults(const EngineArrays& arrays,
                                    const std::vector<GroupResult>& groupResults) {
  if (!context_.writesDumps) return;
  const Clock::time_point start = Clock::now();
  text_ += describeWarnings(context_);
  if (!isCompactDump(context_)) {
    text_ += describeResultArrays(context_, arrays) + describeGroupResults(context_, groupResults);
  }
  writing_ += Clock::now() - start;
}

void DebugFiles::finish(const Reports& reports) {
  if (!context_.writesDumps) return;
  if (!isCompactDump(context_)) {
    // The four times add up to the whole run. With 1000 ms in all, `scheduling_` 600, `writing_`
    // 50, `reports.time` 200 and `loggingTime` 30, they are 350, 400, 170 and 80. The last saving,
    // below, isn't in them.
    text_ += formatText(kPerformance,
                        {inMilliseconds(Clock::now() - start_ - scheduling_ - writing_),
                         inMilliseconds(scheduling_ - reports.time),
                         inMilliseconds(reports.time - reports.loggingTime), toText(reports.count),
                         inMilliseconds(writing_ + reports.loggingTime)});
  }
  saveDump(kDumpFile, Encoding::unicode, text_);
}

}  // namespace app::RyResourceScheduler
