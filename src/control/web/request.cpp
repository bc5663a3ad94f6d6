/*
 * Turns the posted fields of a page into a Post with its commands, or the input for a dialog into
 * a YcInput. PostedFields puts together the full name of a field from the id, the part and the
 * number of the command, and checks what it finds; the readers above it know which fields a
 * command needs and within which limits. A refusal ends the whole reading, so one bad field keeps
 * every command of its post from being handed on. Size, ratio and mode also need the leave of the
 * application, which the WebPage holds.
 */
#include "control/web/request.h"

#include <algorithm>
#include <charconv>
#include <climits>

#include "app/views/world/world_view.h"
#include "control/base/refusals.h"
#include "control/web/web_page.h"

namespace gantt::detail {
namespace {

using namespace app;
using Command = Request::Command;

constexpr std::size_t kLongestValue = 64 * 1024;
constexpr std::size_t kLongestName = 1024;  // the control keeps those of many pages
constexpr int kMostCommands = 8;
constexpr int kMostZoomSteps = 1000;
// What a visitor can make the server paint. A screen of 6K has so many pixels; on a larger one the
// page's script asks for a coarser picture.
constexpr int kLongestSide = 4096;
constexpr int64_t kMostPixels = 21'000'000;

// Those of one command: the first has plain names, and the third "gantt.cmd.3".
class PostedFields {
 public:
  PostedFields(const YcRequest& all, const std::string& id, int command = 1)
      : all_(all), prefix_(id + '.') {
    if (command > 1) suffix_ = '.' + std::to_string(command);
  }

  // Those of a part: "gantt.press.x".
  PostedFields of(const char* part) const {
    // The number of the command stays at the end, so for the third command "x" becomes
    // "gantt.press.x.3".
    PostedFields fields = *this;
    fields.prefix_ += std::string(part) + '.';
    return fields;
  }

  const std::string* find(const char* name) const {
    const auto found = all_.find(prefix_ + name + suffix_);
    return found == all_.end() ? nullptr : &found->second;
  }

  // Refuses a missing field too, so an optional one has to be looked for with find() first. The
  // whole text must be the number: "12px" stops short of the end, and an empty text or "+5" is an
  // error to from_chars().
  int number(const char* name, int least = INT_MIN, int most = INT_MAX) const {
    const std::string* const text = find(name);
    check(text != nullptr, name);
    const char* const end = text->data() + text->size();
    int number = 0;
    const auto [stop, error] = std::from_chars(text->data(), end, number);
    check(error == std::errc() && stop == end && number >= least && number <= most, name);
    return number;
  }

  // A missing field is off. One that is there has to be "0" or "1"; a "2" is refused and not taken
  // as on.
  bool isOn(const char* name) const { return find(name) && number(name, 0, 1) == 1; }

  std::optional<Text> text(const char* name, std::size_t longest = kLongestValue) const {
    const std::string* const bytes = find(name);
    if (!bytes) return {};
    check(bytes->size() <= longest, name);
    Text text = fromUtf8(*bytes);
    // Text that doesn't come back as the same bytes was not valid UTF-8, and is refused instead of
    // being altered. A null character would end the text early wherever it is read as a C string.
    check(toUtf8(text) == *bytes && text.find(u'\0') == text.npos, name);
    return text;
  }

  // Of a picture, a page or its visitor.
  std::optional<std::string> name(const char* field) const {
    const std::string* const name = find(field);
    check(!name || name->size() <= kLongestName, field);
    return name ? std::optional(*name) : std::nullopt;
  }

  // The text of a refusal names the field, and not what a stranger has put into it.
  void check(bool isWithin, const char* name) const {
    if (!isWithin) refuseNaming<YcOutOfRangeException>(nameOf(name));
  }

  // The application allows it with that member.
  void permit(bool isAllowed, const char* name, TextView member) const {
    if (!isAllowed) refuseNaming<YcOutOfRangeException>(nameOf(name) + u" needs " + Text(member));
  }

  // One of these words, each with what it stands for. A refusal tells them all.
  template <class Value, std::size_t count>
  Value choose(const char* name, const std::pair<TextView, Value> (&choices)[count]) const {
    // A missing field counts as the empty word, which is accepted only where the choices list it,
    // as in readCommand().
    const Text given = text(name).value_or(u"");
    Text words;
    for (const auto& [word, value] : choices) {
      if (equalIgnoringCase(word, given)) return value;
      // Collects the words for a refusal such as "gantt.mode takes select, create, link, unlink,
      // delete".
      if (!word.empty()) words += (words.empty() ? u" takes " : u", ") + Text(word);
    }
    refuseNaming<YcOutOfRangeException>(nameOf(name) + words);
  }

 private:
  Text nameOf(const char* field) const { return fromUtf8(prefix_ + field + suffix_); }

  // Not a copy: the posted fields must outlive this object and those that of() makes of it.
  const YcRequest& all_;
  std::string prefix_;
  std::string suffix_;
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
      {u"drop", Command::drop},
      {u"cancel", Command::cancel},
      {u"scroll", Command::scroll},
      {u"zoom", Command::zoom},
      {u"key", Command::key},
      {u"tooltip", Command::tooltip},
      {u"paint", Command::paint},
  };
  return fields.choose("cmd", kCommands);
}

Request::Scroll readScroll(const PostedFields& fields) {
  Request::Scroll scroll{
      RyBarChartComponent{fields.number("pane", 0, static_cast<int>(kWorldViewPane))},
      fields.isOn("vertical") ? ScrollAxis::vertical : ScrollAxis::horizontal};
  // Exactly one of the two is wanted: both together are refused here, and neither of them by
  // number("lines") below.
  fields.check(!fields.find("position") || !fields.find("lines"), "lines");
  if (fields.find("position")) {
    scroll.position = fields.number("position");
  } else {
    scroll.lines = fields.number("lines");
  }
  return scroll;
}

std::vector<Text> readRecords(const PostedFields& fields) {
  const Text text = fields.text("records").value_or(Text());
  fields.check(!text.empty(), "records");
  std::vector<Text> records;
  for (TextView rest = text; !rest.empty();) {
    if (const TextView record = takeLine(rest); !record.empty()) records.emplace_back(record);
  }
  return records;
}

// Keys have no place.
Gesture readGesture(const PostedFields& fields, bool hasPlace) {
  const auto spot = [&](const char* name) {
    const std::string* const names = fields.find(name);
    return names ? std::optional(readSpot(*names)) : std::nullopt;
  };
  Gesture gesture{.keys = {fields.isOn("shift"), fields.isOn("control")},
                  .picture = fields.name("picture"),
                  .there = spot("there"),
                  .latest = spot("latest")};
  if (hasPlace) {
    gesture.at = {fields.number("x", INT16_MIN, INT16_MAX),
                  fields.number("y", INT16_MIN, INT16_MAX)};
    gesture.byFinger = fields.isOn("finger");
  }
  return gesture;
}

Request readRequest(const PostedFields& fields) {
  // These three are read whatever the command is, so the input of a cell can come along with any
  // of them.
  Request request{.command = readCommand(fields),
                  .cell = fields.text("cell"),
                  .value = fields.text("value"),
                  .former = fields.text("former", SIZE_MAX)};  // the application may write more
  switch (request.command) {
    case Command::none:
    case Command::refresh:
    case Command::cancel:
    case Command::paint:
      break;
    case Command::scroll:
      request.scroll = readScroll(fields);
      break;
    case Command::key:
      request.key = fields.number("key", 0, UINT8_MAX);
      request.gesture = readGesture(fields, /*hasPlace=*/false);
      break;
    case Command::drop:
      request.records = readRecords(fields);
      request.gesture = readGesture(fields, /*hasPlace=*/true);
      break;
    case Command::zoom:
      request.zoomSteps = fields.number("lines", -kMostZoomSteps, kMostZoomSteps);
      request.gesture = readGesture(fields, /*hasPlace=*/true);
      break;
    case Command::release:
      // Where the button went down, if the release tells it. Once x is there, y has to be there
      // too.
      if (const PostedFields press = fields.of("press"); press.find("x")) {
        request.press = readGesture(press, /*hasPlace=*/true);
      }
      [[fallthrough]];
    default:
      request.gesture = readGesture(fields, /*hasPlace=*/true);
  }
  return request;
}

// Picture and drag mode belong to the application until it lets the page have them.

std::optional<PixelSize> readSize(const PostedFields& fields, const WebPage& page) {
  // Either one is enough to ask for a size, and number() then refuses the other if it is missing.
  if (!fields.find("width") && !fields.find("height")) return {};
  fields.permit(page.mayResize, "width", u"SetResizingByPageAllowed");
  return PixelSize{fields.number("width", 1, kLongestSide),
                   fields.number("height", 1, kLongestSide)};
}

std::optional<int> readPixelRatio(const PostedFields& fields, const WebPage& page) {
  if (!fields.find("ratio")) return {};
  fields.permit(page.maySetPixelRatio, "ratio", u"SetPixelRatioByPageAllowed");
  return fields.number("ratio", kLeastPixelRatio, kGreatestPixelRatio);
}

std::optional<BasicMode> readMode(const PostedFields& fields, const WebPage& page) {
  using enum BasicMode;
  constexpr std::pair<TextView, BasicMode> kModes[] = {{u"select", arrow},
                                                       {u"create", stamp},
                                                       {u"link", pencil},
                                                       {u"unlink", scissor},
                                                       {u"delete", hammer}};
  if (!fields.find("mode")) return {};
  fields.permit(page.maySetMode, "mode", u"SetInteractionModeByPageAllowed");
  return fields.choose("mode", kModes);
}

}  // namespace

// A post paints unless all its commands are tooltips. Even one without a command counts, as its
// request has Command::none.
bool Post::paints() const {
  return std::ranges::any_of(
      requests, [](const Request& request) { return request.command != Command::tooltip; });
}

Post readPost(const YcRequest& posted, const WebPage& page, const PictureScale& present) {
  const PostedFields fields(posted, page.id);
  Post post{.requests = {readRequest(fields)},
            .size = readSize(fields, page),
            .pixelRatio = readPixelRatio(fields, page),
            .seen = fields.name("seen"),
            .page = fields.name("page").value_or("")};
  // A page that names no visitor stands for itself.
  post.visitor = fields.name("visitor").value_or(post.page);
  // Size or ratio alone can raise the number of pixels, so the one that is missing is taken from
  // the present scale.
  if (post.size || post.pixelRatio) {
    const auto [width, height] = post.size.value_or(present.size);
    const int64_t ratio = post.pixelRatio.value_or(present.pixelRatio);
    // The ratio counts in hundredths and applies to both sides, so the limit is multiplied by 100
    // twice, which avoids the rounding of a division. 1920 by 1080 at 200 gives 82,944,000,000,
    // within 210,000,000,000. Such products don't fit into an int of 32 bits, hence the 64 bits of
    // ratio.
    fields.check(width * ratio * height * ratio <= kMostPixels * 100 * 100, "ratio");
  }
  if (fields.find("number")) post.number = fields.number("number");
  // The first command has no number, so further ones begin at 2. They must follow each other: the
  // loop ends at the first gap.
  for (int number = 2; number <= kMostCommands; ++number) {
    const PostedFields further(posted, page.id, number);
    if (!further.find("cmd")) break;
    post.requests.push_back(readRequest(further));
    post.requests.back().number = number;
  }
  // A ninth command gets the post refused instead of being dropped in silence.
  fields.check(!PostedFields(posted, page.id, kMostCommands + 1).find("cmd"), "cmd");
  const std::optional<BasicMode> mode = readMode(fields, page);
  // The mode is posted once, without the number of a command, and holds for all commands of the
  // post.
  for (Request& request : post.requests) request.mode = mode;
  return post;
}

// Without an "input" field there is nothing for a dialog, and nullopt says so. With one, missing
// numbers count as 0, but a number that is there must lie within 16 bits.
std::optional<YcInput> readInput(const YcRequest& posted, const std::string& controlId) {
  using enum YcInputKind;
  constexpr std::pair<TextView, YcInputKind> kKinds[] = {
      {u"idle", ycIdle},       {u"move", ycMove},
      {u"press", ycPress},     {u"doubleclick", ycDoubleClick},
      {u"release", ycRelease}, {u"rightclick", ycRightClick},
      {u"wheel", ycWheel},     {u"keydown", ycKeyDown},
      {u"keyup", ycKeyUp},     {u"text", ycText}};
  const PostedFields fields(posted, controlId);
  if (!fields.find("input")) return {};
  const auto number = [&](const char* name) {
    return fields.find(name) ? fields.number(name, INT16_MIN, INT16_MAX) : 0;
  };
  return YcInput{.Kind = fields.choose("input", kKinds),
                 .X = number("x"),
                 .Y = number("y"),
                 .Shift = fields.isOn("shift"),
                 .Control = fields.isOn("control"),
                 .Alt = fields.isOn("alt"),
                 .Key = number("key"),
                 .Notches = number("notches"),
                 .Text = toUtf8(fields.text("text").value_or(Text()))};
}

}  // namespace gantt::detail
