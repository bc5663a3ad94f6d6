#include "control/web/request.h"

#include <algorithm>
#include <charconv>
#include <climits>

#include "app/views/world/world_view.h"
#include "control/base/refusals.h"

namespace gantt::detail {
namespace {

using namespace app;
using Command = Request::Command;

constexpr std::size_t kLongestValue = 64 * 1024;

class PostedFields {
 public:
  PostedFields(const YcRequest& all, const std::string& id) : all_(all), prefix_(id + '.') {}

  const std::string* find(const char* name) const {
    const auto found = all_.find(prefix_ + name);
    return found == all_.end() ? nullptr : &found->second;
  }

  int number(const char* name, int least = INT_MIN, int most = INT_MAX) const {
    const std::string* const text = find(name);
    check(text != nullptr, name);
    const char* const end = text->data() + text->size();
    int number = 0;
    const auto [stop, error] = std::from_chars(text->data(), end, number);
    check(error == std::errc() && stop == end && number >= least && number <= most, name);
    return number;
  }

  bool isOn(const char* name) const { return find(name) && number(name, 0, 1) == 1; }

  std::optional<Text> text(const char* name) const {
    const std::string* const bytes = find(name);
    if (!bytes) return {};
    check(bytes->size() <= kLongestValue, name);
    Text text = fromUtf8(*bytes);
    check(toUtf8(text) == *bytes, name);
    return text;
  }

  // The text of a refusal names the field, and not what a stranger has put into it.
  void check(bool isWithin, const char* name) const {
    if (!isWithin) refuseNaming<YcOutOfRangeException>(fromUtf8(prefix_ + name));
  }

 private:
  const YcRequest& all_;
  std::string prefix_;
};

Command readCommand(const PostedFields& fields) {
  constexpr std::pair<TextView, Command> kCommands[] = {
      {u"", Command::none},
      {u"refresh", Command::refresh},
      {u"click", Command::click},
      {u"rightclick", Command::rightClick},
      {u"doubleclick", Command::doubleClick},
      {u"mouseldown", Command::press},
      {u"mouselup", Command::release},
      {u"cancel", Command::cancel},
      {u"scroll", Command::scroll},
      {u"key", Command::key},
      {u"tooltip", Command::tooltip},
  };
  const Text name = fields.text("cmd").value_or(u"");
  const auto* const known = std::ranges::find_if(
      kCommands, [&](const auto& entry) { return equalIgnoringCase(entry.first, name); });
  fields.check(known != std::end(kCommands), "cmd");
  return known->second;
}

Request::Scroll readScroll(const PostedFields& fields) {
  Request::Scroll scroll{
      RyBarChartComponent{fields.number("pane", 0, static_cast<int>(kWorldViewPane))},
      fields.isOn("vertical") ? ScrollAxis::vertical : ScrollAxis::horizontal};
  fields.check(!fields.find("position") || !fields.find("lines"), "lines");
  if (fields.find("position")) {
    scroll.position = fields.number("position");
  } else {
    scroll.lines = fields.number("lines");
  }
  return scroll;
}

}  // namespace

Request readRequest(const YcRequest& posted, const std::string& controlId) {
  const PostedFields fields(posted, controlId);
  Request request{.command = readCommand(fields),
                  .keys = {fields.isOn("shift"), fields.isOn("control")},
                  .value = fields.text("value")};
  switch (request.command) {
    case Command::none:
    case Command::refresh:
    case Command::cancel:
      break;
    case Command::scroll:
      request.scroll = readScroll(fields);
      break;
    case Command::key:
      request.key = fields.number("key", 0, UINT8_MAX);
      break;
    default:
      request.at = {fields.number("x", INT16_MIN, INT16_MAX),
                    fields.number("y", INT16_MIN, INT16_MAX)};
  }
  return request;
}

}  // namespace gantt::detail
