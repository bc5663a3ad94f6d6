/*
 * Writes calls as lines of text, to a file or to the debug output. A TraceLine formats the
 * arguments before the body runs, and adds the outputs and the result code afterwards, when the
 * pointers have been filled. CommandTrace decides which file a client's calls go to and lets
 * clients that name the same file share one TraceFile. That one keeps track of the line left open,
 * so that lines of different calls do not run into each other.
 */
#include "api/commands/trace.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <utility>

#include "api/commands/shown_calls.h"
#include "api/commands/version.h"
#include "foundation/archive/archive_format.h"
#include "foundation/core/format_number.h"
#include "foundation/core/object_count.h"

namespace api {
namespace {

constexpr std::size_t kLongestText = 154;
constexpr std::size_t kLongestPart = 255;

// Tools that read traces know these functions by other names, or by none.
std::string_view tracedName(std::string_view function) {
  constexpr std::string_view coordinates =
      "ycGetNodeCoord/ycGetNodeCoordEx/ycGetLinkCoord/ycGetBoxCoord";
  constexpr std::pair<std::string_view, std::string_view> others[] = {
      {"ycDeleteValueLine", "YcDeleteValueLine"},
      {"ycExpandNodeInStructure", "ycCollapseNodeInStructure"},
      {"ycGetPrinterRGBValues", "ycGetRGBValues"},
      {"ycGetNodeCoord", coordinates},
      {"ycGetNodeCoordEx", coordinates},
      {"ycGetLinkCoord", coordinates},
      {"ycGetBoxCoord", coordinates},
      {"ycAddBoxHlt", ""},
      {"ycRemoveBoxHlt", ""},
      {"ycSetDictAttr", ""},
      {"ycIdentifyCurvePoint", ""},
      {"ycSetPrinterRGBValues", ""},
  };
  for (const auto& [name, traced] : others) {
    // An empty name still gives a line: `ycSetDictAttr` of client 1 with a first argument of 20000
    // begins with `(1,20000`.
    if (name == function) return traced;
  }
  return function;
}

std::string item(int64_t value) { return ',' + std::to_string(value); }
std::string item(double value) { return ',' + formatNumber("%f", value); }
std::string item(std::u16string_view text) {
  return ",\"" + KlString(text.substr(0, kLongestText)).toUtf8() + '"';
}

// ArgumentText and ResultText go over the same list, and each returns nothing for what the other
// shows, so a value appears once, before or after the call.
struct ArgumentText {
  std::string operator()(int32_t value) const { return item(int64_t{value}); }
  std::string operator()(int64_t value) const { return item(value); }
  std::string operator()(double value) const { return item(value); }
  std::string operator()(YcText text) const { return text ? item(text) : ",NULL"; }
  std::string operator()(std::u16string_view text) const {
    return text.data() ? item(text) : ",NULL";
  }
  std::string operator()(const auto& /*result*/) const { return {}; }
};

struct ResultText {
  std::string operator()(int32_t* value) const { return item(int64_t{value ? *value : -1}); }
  std::string operator()(TextBuffer buffer) const {
    if (buffer.whole) return item(*buffer.whole);
    return item(buffer.size > 0 ? buffer.read() : u"");
  }
  // Gives three items even where outputs are missing: a value of 7 alone becomes `,7,""` and a
  // zero.
  std::string operator()(const Outputs* outputs) const {
    return item(int64_t{outputs->value ? *outputs->value : 0}) + (*this)(outputs->text) +
           item(outputs->number ? *outputs->number : 0.0);
  }
  std::string operator()(const auto& /*argument*/) const { return {}; }
};

// Texts are objects, but not of the client: it has the same ones whoever looks on.
std::string joined(std::string start, std::span<const Traced> traced, const auto& textOf) {
  foundation::ObjectCount apart;
  const foundation::ObjectCount::Use counting(apart);
  for (const Traced& one : traced) start += std::visit(textOf, one);
  return start.substr(0, kLongestPart);
}

// A trace goes over an earlier one, but never over a user's file.
bool isOtherFile(const std::string& name, std::string_view startOfTraces) {
  std::error_code failed;
  if (!std::filesystem::is_regular_file(name, failed)) return false;
  std::string start(startOfTraces.size(), '\0');
  std::ifstream file(name, std::ios::binary);
  file.read(start.data(), static_cast<std::streamsize>(start.size()));
  // An empty file may be overwritten. One shorter than the sign leaves zero characters at the end
  // of `start` and so counts as somebody else's.
  return file.gcount() > 0 && start != startOfTraces;
}

}  // namespace

TraceFile::TraceFile(const std::string& name) {
  const ArchiveTexts texts{.startSign = std::string(version::product) + "-CTR-File\n",
                           .versionName = std::string(version::name) + " 1." + version::build,
                           .versionDate = std::string(version::date) + '\n',
                           .endSign = {}};
  struct stat found {};
  // Opening empties the file, so the check comes first; when it forbids opening, `is_open` leads
  // to the same error as a failed open.
  if (!isOtherFile(name, texts.startSign)) file_.open(name, std::ios::binary);
  if (!file_.is_open() || !(file_ << texts.startSign << texts.versionRecord() << std::flush) ||
      stat(name.c_str(), &found) != 0) {
    fail(Result::cannotOpenFile, nullptr, "Error opening file " + name + " !");
  }
  device_ = found.st_dev;
  number_ = found.st_ino;
}

bool TraceFile::isAt(const std::string& name) const {
  struct stat found {};
  return stat(name.c_str(), &found) == 0 && found.st_dev == device_ && found.st_ino == number_;
}

void TraceFile::begin(const TraceLine& line, std::string_view call) {
  const std::lock_guard guard(lock_);
  if (unfinished_) file_ << '\n';
  // Flushed before the body runs, so a call that never returns can still be seen in the file.
  file_ << call << std::flush;
  unfinished_ = &line;
}

void TraceFile::finish(const TraceLine& line, std::string_view call, std::string_view end) {
  const std::lock_guard guard(lock_);
  // Say A begins, then B. If B ends first, its end goes straight after its own call; A is no
  // longer the open line, so its call is written a second time, now with its end. If A ends first,
  // a line break closes B's half, and B is repeated later.
  if (unfinished_ != &line) {
    if (unfinished_) file_ << '\n';
    file_ << call;
  }
  file_ << end << std::flush;
  unfinished_ = nullptr;
}

// Callers hold the lock. A file in use must be shared, since opening it again would empty it; weak
// pointers let it close with its last user.
std::shared_ptr<TraceFile> CommandTrace::openFile(const std::string& name) {
  std::erase_if(files_, [](const auto& file) { return file.expired(); });
  for (const std::weak_ptr<TraceFile>& each : files_) {
    if (const auto file = each.lock(); file && file->isAt(name)) return file;
  }
  const auto file = std::make_shared<TraceFile>(name);
  files_.push_back(file);
  return file;
}

void CommandTrace::setFileForAll(std::shared_ptr<TraceFile> file) {
  fileForAll_ = std::move(file);
  showsAll_ = fileForAll_ || toDebugOutput_;
}

void CommandTrace::setToDebugOutput(bool on) {
  const std::lock_guard guard(lock_);
  toDebugOutput_ = on;
  setFileForAll(fileForAll_);
}

void CommandTrace::open(YcClient& client, const std::string& fileName) {
  if (onePerClient) return openOwn(client, fileName);
  close(client);
  const std::lock_guard guard(lock_);
  if (fileForAll_) return;
  setFileForAll(openFile(fileName));
  opener_ = client.id();
}

void CommandTrace::openOwn(YcClient& client, const std::string& fileName) {
  close(client);
  const std::lock_guard guard(lock_);
  client.trace = openFile(fileName);
}

void CommandTrace::close(YcClient& client) {
  if (std::exchange(client.trace, nullptr)) return;
  const std::lock_guard guard(lock_);
  // If client 2 opened the file, client 3 cannot close it. Once client 2 is removed, `opener_` is
  // 0 and any client can, except with `onePerClient`.
  if (opener_ != client.id() && (opener_ != 0 || onePerClient)) return;
  setFileForAll(nullptr);
}

void CommandTrace::forgetClient(int32_t client) {
  const std::lock_guard guard(lock_);
  if (opener_ == client) opener_ = 0;
}

void CommandTrace::reset() {
  const std::lock_guard guard(lock_);
  locked = onePerClient = toDebugOutput_ = false;
  setFileForAll(nullptr);
}

// The caller shares the file, so a line under way can still finish in it after the command has
// closed the trace.
std::shared_ptr<TraceFile> CommandTrace::fileOf(const YcClient& client) {
  if (client.trace) return client.trace;
  const std::lock_guard guard(lock_);
  return onePerClient && opener_ != client.id() ? nullptr : fileForAll_;
}

TraceLine::TraceLine(CommandTrace& trace, YcClient& client, std::string_view function,
                     std::span<const Traced> traced)
    : client_(client),
      outer_(client.line),
      toDebugOutput_(trace.isToDebugOutput()),
      file_(toDebugOutput_ ? nullptr : trace.fileOf(client)) {
  // `kSeveral` has an empty name and begins no line, but `client.line` is set all the same, which
  // lets `showCall` add lines. A list given to `next` ends before its line is finished, so it is
  // not kept in `traced_` and shown calls have no outputs.
  if (!function.empty()) {
    begin(function, traced);
    traced_ = traced;
  }
  client.line = this;
}

void TraceLine::begin(std::string_view function, std::span<const Traced> traced) {
  call_ = joined(std::string(tracedName(function)) + '(' + std::to_string(client_.id()), traced,
                 ArgumentText());
  if (file_) file_->begin(*this, call_);
}

void TraceLine::next(std::string_view function, std::span<const Traced> traced) {
  // A shown call counts as successful once the next one begins; a failing body thus marks only the
  // last line as an error.
  finish(Result::ok);
  begin(function, traced);
}

void beginLine(YcClient& client, std::string_view function, std::initializer_list<Traced> traced) {
  client.line->next(function, traced);
}

void TraceLine::finish(int result) {
  if (call_.empty()) return;
  const std::string end = joined({}, std::exchange(traced_, {}), ResultText()) + ");  /* " +
                          (result == Result::ok ? "Returned: " : "ERROR: ") +
                          std::to_string(result) + " - */\n";
  const std::string call = std::exchange(call_, {});
  if (file_) {
    file_->finish(*this, call, end);
  } else if (toDebugOutput_) {
    // Debug output gets the line only now, in one piece, so a call that never returns leaves
    // nothing there.
    std::clog << call + end;
  }
}

}  // namespace api
