#include "api/commands/trace.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <utility>

#include "api/commands/version.h"
#include "foundation/archive/archive_format.h"
#include "foundation/core/format_number.h"

namespace api {
namespace {

constexpr std::size_t kLongestText = 154;
constexpr std::size_t kLongestPart = 255;
constexpr int32_t kNobody = 0;  // has a shared file once its client has gone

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
    if (name == function) return traced;
  }
  return function;
}

std::string item(int64_t value) { return ',' + std::to_string(value); }
std::string item(double value) { return ',' + formatNumber("%f", value); }
std::string item(std::u16string_view text) {
  return ",\"" + KlString(text.substr(0, kLongestText)).toUtf8() + '"';
}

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
  std::string operator()(const Outputs* outputs) const {
    return item(int64_t{outputs->value ? *outputs->value : 0}) + (*this)(outputs->text) +
           item(outputs->number ? *outputs->number : 0.0);
  }
  std::string operator()(const auto& /*argument*/) const { return {}; }
};

std::string joined(std::string start, std::span<const Traced> traced, const auto& textOf) {
  for (const Traced& one : traced) start += std::visit(textOf, one);
  return start.substr(0, kLongestPart);
}

}  // namespace

CommandTrace::Files::iterator CommandTrace::fileOf(int32_t client) {
  return onePerClient ? files_.find(client) : files_.begin();
}

void CommandTrace::closeFor(int32_t client) {
  if (files_.erase(client) == 0 && !onePerClient) files_.erase(kNobody);
  hasFiles_ = !files_.empty();
}

// A trace goes over an earlier one, but never over a user's file.
static bool isOtherFile(const std::string& name, std::string_view startOfTraces) {
  std::error_code failed;
  if (!std::filesystem::is_regular_file(name, failed)) return false;
  std::string start(startOfTraces.size(), '\0');
  std::ifstream file(name, std::ios::binary);
  file.read(start.data(), static_cast<std::streamsize>(start.size()));
  return file.gcount() > 0 && start != startOfTraces;
}

void CommandTrace::open(int32_t client, const KlString& fileName) {
  const std::lock_guard guard(lock_);
  closeFor(client);
  if (!onePerClient && !files_.empty()) return;

  const ArchiveTexts texts{.startSign = std::string(version::product) + "-CTR-File\n",
                           .versionName = std::string(version::name) + " 1." + version::build,
                           .versionDate = std::string(version::date) + '\n',
                           .endSign = {}};
  std::ofstream file;
  if (!isOtherFile(fileName.toUtf8(), texts.startSign)) {
    file.open(fileName.toUtf8(), std::ios::binary);
  }
  if (!file.is_open() || !(file << texts.startSign << texts.versionRecord() << std::flush)) {
    fail(Result::cannotOpenFile, nullptr, "Error opening file " + fileName.toUtf8() + " !");
  }
  files_[client] = std::move(file);
  hasFiles_ = true;
}

void CommandTrace::close(int32_t client) {
  const std::lock_guard guard(lock_);
  closeFor(client);
}

void CommandTrace::forgetClient(int32_t client) {
  const std::lock_guard guard(lock_);
  Files::node_type file = files_.extract(client);
  if (file && !onePerClient) {
    file.key() = kNobody;
    files_.insert(std::move(file));
  }
  hasFiles_ = !files_.empty();
}

void CommandTrace::reset() {
  const std::lock_guard guard(lock_);
  files_.clear();
  hasFiles_ = locked = onePerClient = toDebugOutput = false;
}

bool CommandTrace::write(int32_t client, std::string_view text) {
  const std::lock_guard guard(lock_);
  const auto file = fileOf(client);
  if (file == files_.end()) return false;
  file->second << text << std::flush;
  return true;
}

TraceLine::TraceLine(CommandTrace& trace, std::string_view function, int32_t client,
                     std::span<const Traced> traced)
    : trace_(trace), client_(client), traced_(traced) {
  call_ = joined(std::string(tracedName(function)) + '(' + std::to_string(client), traced,
                 ArgumentText());
  begun_ = !trace.toDebugOutput && trace.write(client, call_);
}

void TraceLine::finish(int result) {
  const std::string end = joined({}, traced_, ResultText()) + ");  /* " +
                          (result == Result::ok ? "Returned: " : "ERROR: ") +
                          std::to_string(result) + " - */\n";
  if (begun_) {
    trace_.write(client_, end);
  } else if (trace_.toDebugOutput) {
    std::clog << call_ + end;
  }
}

}  // namespace api
