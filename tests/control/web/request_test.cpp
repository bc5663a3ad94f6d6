/*
 * Posts web requests to a chart as maps of text fields and checks the JSON reply, the picture kept
 * for fetching and the plan's data afterwards. Small helpers put the control's ID before the field
 * names, send the request and parse the answer; the later ones also remember, for a page that
 * names itself, the picture it got last and send that name back as `seen` and `picture`. The chart
 * judges a click or a drag by that picture, so a reply's picture has to be taken over before the
 * next request refers to it. Many pixel positions rest on one layout: a table of 400 pixels, a
 * splitter of 4, a diagram that begins at 404 and 48, and rows 30 pixels high.
 */
#include <gtest/gtest.h>

#include <array>
#include <nlohmann/json.hpp>
#include <random>
#include <regex>
#include <thread>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;
using Json = nlohmann::json;

// Turns a name such as `cmd` into `gantt.cmd` with the chart's own ID, so a test that changes the
// ID needs no other change. Without fields the request is empty and still gets a full description
// of the chart. What HandleRequest throws passes through to the caller before anything is parsed.
Json post(YcGantt& chart, const YcRequest& fields = {}) {
  YcRequest request;
  for (const auto& [name, value] : fields) request[chart.ID() + '.' + name] = value;
  return Json::parse(chart.HandleRequest(request));
}

// The insertion leaves a field alone that `more` already holds, so a caller's own `cmd`, `x` or
// `y` would win over the arguments.
Json postAt(YcGantt& chart, const char* command, int x, int y, YcRequest more = {}) {
  more.insert({{"cmd", command}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
  return post(chart, more);
}

// `how` is the name of the field that carries the distance: `lines` for a relative move or
// `position` for an absolute one. A request that has both is refused, hence one name instead of
// two numbers.
Json scroll(YcGantt& chart, const char* pane, const char* vertical, const char* how, int far) {
  return post(
      chart,
      {{"cmd", "scroll"}, {"pane", pane}, {"vertical", vertical}, {how, std::to_string(far)}});
}

// Gives the first match, or a JSON null if there is none, which some tests use to see that a pane
// is gone. The key must exist in the elements that are looked at, because reading a constant JSON
// object doesn't add a missing one.
Json withValue(const Json& list, const char* key, const Json& value) {
  for (const Json& one : list) {
    if (one[key] == value) return one;
  }
  return {};
}

// Takes the first bar of that direction in the reply. If the table and the diagram both have a
// horizontal bar, look it up by its `pane` instead. Without such a bar the conversion of null to a
// number throws, so a test can't mistake a missing bar for position 0.
int positionOf(const Json& reply, bool vertical) {
  return withValue(reply["scrollBars"], "vertical", vertical)["position"];
}

// Plays the part of the page that serves pictures: the callback finds the chart under the key
// `gantt` and no other. The result is empty for a foreign key, and also as long as no reply has
// left a picture to be fetched.
std::optional<std::string> imageOf(const YcGantt& chart, const std::string& id = "gantt") {
  return YcGantt::HandleImageRequest({{"SarvikSessionStateKey", id}}, [&](const std::string& key) {
    return key == "gantt" ? &chart : nullptr;
  });
}

// A hundred rows of 30 pixels make 3000 pixels in a window of 400, so there is plenty to scroll
// vertically.
YcGantt longPlan() {
  YcGantt chart(testLook());
  chart.SetSize(1000, 400);
  addStaircase(chart, 100);
  return chart;
}

// The codes `1` and `1.1` put the task beneath the phase, so folding the first group hides node 2.
// Unfolded, node 2 lies in the second row, where openEditor clicks.
YcGantt phaseWithTask() {
  YcGantt chart;
  chart.SetSize(800, 400);
  chart.InsertNodeRecord({"1", "Phase", march(1), march(5), {}, {}, "1"});
  chart.InsertNodeRecord({"2", "Task", march(1), march(5), {}, {}, "1.1"});
  chart.EndLoading();
  chart.GroupNodes(true);
  return chart;
}

// On the name of node 2.
Json openEditor(YcGantt& chart) {
  // A click on a cell that isn't marked yet only marks it, and the next one opens the editor, so
  // the same click is sent twice and the second reply is the one that counts. The place is in the
  // first column, and 93 is 48 + 30 + 15, the middle of the second row.
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  postAt(chart, "click", 100, 93);
  return postAt(chart, "click", 100, 93);
}

FieldValue nameOfSecond(YcGantt& chart) { return chart.NodeByID("2").DataField(kName); }

TEST(Request, DescribesThePanesAndKeepsThePicture) {
  YcGantt chart = smallPlan();
  // Nothing has been posted yet, so there is nothing to fetch; the first reply below changes that.
  EXPECT_FALSE(imageOf(chart));
  const Json reply = post(chart);
  const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
  // The diagram starts behind the table and the splitter, 400 + 4 = 404. Its width and height are
  // taken from the chart, so that only its left and top edges are fixed here.
  EXPECT_EQ(withValue(reply["panes"], "id", 6), (Json{{"id", 6},
                                                      {"x", 404},
                                                      {"y", 48},
                                                      {"width", diagram.Right - 404},
                                                      {"height", diagram.Bottom - 48}}));
  EXPECT_EQ(reply["splitters"],
            Json::array(
                {{{"type", 1}, {"x", 400}, {"y", 0}, {"width", 4}, {"height", reply["height"]}}}));
  // The small plan fits into its window, and then the list of bars is empty rather than null.
  EXPECT_EQ(reply["scrollBars"], Json::array());
  EXPECT_TRUE(reply["editor"].is_null() && reply["interaction"].is_null());

  EXPECT_TRUE(imageOf(chart) == chart.RenderPng());
  EXPECT_FALSE(imageOf(chart, "other"));
  // The command is understood in any mixture of capitals. The address of the picture changes with
  // a refresh even though the chart looks the same.
  EXPECT_NE(post(chart, {{"cmd", "ReFresh"}})["imageUrl"], reply["imageUrl"]);
}

TEST(Request, BelongsToTheControlWithItsID) {
  YcGantt chart = smallPlan();
  chart.SetID("a&b");
  chart.SetImagePageUrl("/pictures?page=2");
  // The chart is now called `a&b`, so a field that begins with `gantt.` belongs to somebody else
  // and even a nonsensical command in it is ignored. The address shows two more rules: the
  // parameters are joined with `&` because the page's own address already has a `?`, and the `&`
  // of the ID is escaped as `%26`.
  const std::string url = Json::parse(chart.HandleRequest({{"gantt.cmd", "nonsense"}}))["imageUrl"];
  EXPECT_TRUE(url.starts_with("/pictures?page=2&SarvikSessionStateKey=a%26b&id=")) << url;
  // Under the chart's own name the same command is an error, and the message lists what would have
  // been understood.
  EXPECT_EQ(messageOf<YcOutOfRangeException>([&] {
              chart.HandleRequest({{"a&b.cmd", "nonsense"}});
            }),
            "Value is out of range. (a&b.cmd takes refresh, click, rightclick, doubleclick, "
            "mouseldown, mouselup, drop, cancel, scroll, zoom, key, tooltip, paint)");
}

TEST(Request, DragsABarWithAPressAndARelease) {
  YcGantt chart = smallPlan();
  const Json pressed = postAt(chart, "mouseldown", 541, 93);
  EXPECT_EQ(pressed["interaction"], 1001);
  EXPECT_EQ(pressed["phantom"]["modificationType"], 9);
  // The cancel ends the drag, so the release that follows has nothing to drop and the bar is still
  // at 8 March.
  EXPECT_TRUE(post(chart, {{"cmd", "cancel"}})["interaction"].is_null());
  postAt(chart, "mouselup", 563, 93);
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(8)));

  // The picture shows what the handler of the -ed event has done.
  chart.YcNodeModified([&](auto&) { chart.DeleteNodeRecord({"3"}); });
  postAt(chart, "mouseldown", 541, 93);
  // The release is 563 - 541 = 22 pixels to the right. A day is 11 pixels wide here, so the bar
  // goes two days further, from 8 to 10 March.
  const Json released = postAt(chart, "mouselup", 563, 93);
  EXPECT_TRUE(released["interaction"].is_null() && released["phantom"].is_null());
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(10)));
  EXPECT_FALSE(chart.NodeByID("3"));
  EXPECT_TRUE(imageOf(chart) == chart.RenderPng());
}

TEST(Request, DropsRecordsIntoTheDiagram) {
  YcGantt chart = smallPlan();
  std::string errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text + '\n'; });
  // Records are separated by a line break of either kind and their fields by semicolons. Record 18
  // has only a name, which is enough. Record 19 has a start that is no date, so it is left out and
  // reported through the error event, while the two before it stay.
  postAt(chart, "drop", 541, 93,
         {{"records", "17;Permit;2027-03-03;2027-03-05\r\n18;Fence\n19;Gate;soon"}});
  EXPECT_EQ(chart.NodeByID("17").DataField(kName), FieldValue("Permit"));
  EXPECT_TRUE(chart.NodeByID("18"));
  EXPECT_FALSE(chart.NodeByID("19"));
  EXPECT_NE(errors.find("soon"), errors.npos) << errors;
  // A drop without its `records` field is malformed and throws, unlike a drop with a bad record in
  // it.
  EXPECT_THROW(postAt(chart, "drop", 541, 93), YcOutOfRangeException);
}

// Each place of one chart lies at the other side of the other.
TEST(Request, MeansThePictureOfAChartFromRightToLeft) {
  YcGantt chart = smallPlan();
  YcGantt mirrored = smallPlan(testLookWith("[Settings]\nRightToLeft=YES"));
  // Mirrors a rectangle in a window 1000 pixels wide: the new left edge is what was right of the
  // old right edge. The table from 0 to 400, for example, gets 1000 - 0 - 400 = 600.
  const auto across = [&](Json place) {
    place["x"] = 1000 - int(place["x"]) - int(place["width"]);
    return place;
  };
  std::vector<int> clicked;
  mirrored.YcNodeLeftClicking([&](auto& event) { clicked.push_back(event.X); });
  mirrored.SetInPlaceEditingOnNodesInTableEnabled(true);
  // A single pixel x is mirrored to 999 - x, so 100 becomes 899. The event handler is told 899 as
  // well, the place in the picture that the visitor sees.
  postAt(mirrored, "click", 899, 93);
  const Json reply = postAt(mirrored, "click", 899, 93), other = openEditor(chart);
  EXPECT_EQ(clicked, (std::vector{899, 899}));
  EXPECT_EQ(reply["editor"]["text"], "Foundations");
  EXPECT_EQ(reply["editor"]["align"], "right");
  EXPECT_EQ(reply["editor"]["x"], across(other["editor"])["x"]);
  // Compares the panes by their index, so both charts have to list them in the same order.
  for (std::size_t i = 0; i < other["panes"].size(); ++i) {
    EXPECT_EQ(reply["panes"][i], across(other["panes"][i]));
  }

  const YcRect table = mirrored.ComponentRect(YcComponentType::ycListComponent);
  EXPECT_EQ(table.Right, 1000);
  EXPECT_EQ(table.Width(), chart.ComponentRect(YcComponentType::ycListComponent).Width());
  const auto field = mirrored.TableCollection().Active().IdentifyFormatField(899, 93);
  EXPECT_TRUE(field && field->FormatFieldIndex == 0);

  // Pressed at 458 and released at 436: 22 pixels to the left mean two days later in a chart that
  // runs from right to left.
  postAt(mirrored, "mouseldown", 999 - 541, 93);
  postAt(mirrored, "mouselup", 999 - 563, 93);
  EXPECT_EQ(mirrored.NodeByID("2").DataField(kStart), FieldValue(march(10)));

  // The late end makes the diagram wider than its pane, and without a horizontal bar positionOf
  // would throw. The left arrow must lower the position in the mirrored chart too.
  mirrored.SetVisibleProjectEnd(march(200));
  const int start = positionOf(post(mirrored), false);
  const YcRequest leftKey{{"cmd", "key"}, {"key", "37"}};
  EXPECT_LT(positionOf(post(mirrored, leftKey), false), start);
}

TEST(Request, AMalformedOneChangesNothing) {
  YcGantt chart = smallPlan();
  const Json open = openEditor(chart);
  ASSERT_EQ(open["editor"]["text"], "Foundations");
  // Each request breaks one rule: a field is missing, a number is empty, in another notation or
  // out of range, two fields exclude each other, or a text isn't valid UTF-8 or is too long. The
  // numbers sit close to their limits, as 32768 is one more than a signed 16-bit number holds.
  for (YcRequest request : std::initializer_list<YcRequest>{
           {{"cmd", "drop"}},
           {{"cmd", "click"}, {"x", "1"}},
           {{"cmd", "click"}, {"x", "1e9"}, {"y", "1"}},
           {{"cmd", "click"}, {"x", ""}, {"y", "1"}},
           {{"cmd", "mouselup"}, {"x", "32768"}, {"y", "1"}},
           {{"cmd", "click"}, {"x", "1"}, {"y", "1"}, {"shift", "2"}},
           {{"cmd", "key"}},
           {{"cmd", "scroll"}, {"pane", "6"}},
           {{"cmd", "scroll"}, {"pane", "6"}, {"lines", "1"}, {"position", "1"}},
           {{"cmd", "scroll"}, {"pane", "17"}, {"lines", "1"}},
           {{"cmd", "scroll"}, {"pane", "16"}, {"lines", "1"}},
           {{"cmd", "refresh"}, {"value", "\xC3("}},
           {{"cmd", "refresh"}, {"value", std::string(64 * 1024 + 1, 'x')}},
           {{"cmd", "refresh"}, {"visitor", std::string(1025, 'x')}},
       }) {
    // Every request also carries a typed text, so one that was carried out halfway would show in
    // the name of node 2. The insertion keeps the `value` of those cases that bring a bad one of
    // their own.
    request.insert({"value", "Piles"});
    EXPECT_THROW(post(chart, request), YcOutOfRangeException) << request.at("cmd");
  }
  // A tooltip is asked for while the visitor is still typing. The text that comes along is not
  // stored, and the editor and the picture stay as they were.
  const Json hovered = postAt(chart, "tooltip", 541, 93, {{"value", "Piles"}});
  EXPECT_EQ(hovered["editor"], open["editor"]);
  EXPECT_EQ(hovered["imageUrl"], open["imageUrl"]);
  // A request without a command closes the editor and drops the text, so the name is still the old
  // one.
  EXPECT_TRUE(post(chart, {{"value", "Piles"}})["editor"].is_null());
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Foundations"));
}

TEST(Request, WritesTheEditorOrSaysWhyNot) {
  YcGantt chart = smallPlan();
  openEditor(chart);
  // An empty message means that the text was stored. The umlaut and the quotation marks have to
  // survive the way into the chart unchanged.
  EXPECT_EQ(post(chart, {{"cmd", "refresh"}, {"value", "Pfähle \"1\""}})["message"], "");
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Pfähle \"1\""));

  chart.YcNodeModifying([](auto& event) { event.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  // Whether one click is enough depends on whether the cell is still marked from before, so the
  // second is sent only if the first hasn't opened the editor.
  if (postAt(chart, "click", 100, 93)["editor"].is_null()) postAt(chart, "click", 100, 93);
  // A click somewhere else brings the typed text with it, which is how an editor is left with the
  // mouse. The handler refuses the change: the reply says so in its message and in `valueRefused`,
  // the editor closes and the old name remains.
  const Json refused = postAt(chart, "click", 900, 200, {{"value", "Piles"}});
  EXPECT_NE(refused["message"], "");
  EXPECT_TRUE(refused["editor"].is_null() && refused["valueRefused"]);
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Pfähle \"1\""));
}

TEST(Request, ExplainsARefusalInTheWordsOfItsVisitor) {
  // `column` is the number of tabs from the name to the cell: 1 leads to the start, 2 to the end
  // and 3 to the percentage. The numbers in brackets in a rule are data fields, and the message
  // has to show them by their titles.
  const struct {
    std::string rule;
    int column;
    const char* typed;
    const char* message;
  } cases[] = {
      {"[5]-100", 2, "2027-03-01", "The \"End\" of \"Foundations\" lies before its \"Start\"."},
      {"[5]-100", 3, "101", "\"Foundations\" would break the rule \"[Done] <= 100\"."},
      // Its dates are in order.
      {"[2]<[3]&[5]-100", 3, "101",
       "\"Foundations\" would break the rule \"[Start] earlier than [End] AND  [Done] <= 100\"."},
      {"[2]<[3]", 2, "2027-03-08",
       "\"Foundations\" would break the rule \"[Start] earlier than [End]\"."},
  };
  // The same words are expected whether or not the extended data tables are on. The switch has to
  // be set before the plan is loaded.
  for (const bool hasMoreTables : {false, true}) {
    for (const auto& [rule, column, typed, message] : cases) {
      YcGantt chart(testLookWith("[Consistency]\nValidity=" + rule + "\n"));
      chart.SetExtendedDataTablesEnabled(hasMoreTables);
      loadSmallPlan(chart);
      openEditor(chart);
      // Each tab is sent without a value, so it only moves the editor on and stores nothing on its
      // way.
      for (int tabs = 0; tabs < column; ++tabs) post(chart, {{"cmd", "key"}, {"key", "9"}});
      EXPECT_EQ(post(chart, {{"cmd", "refresh"}, {"value", typed}})["message"], message);
    }
  }
}

TEST(Request, TabGoesOnToTheNextCell) {
  YcGantt chart = smallPlan();
  openEditor(chart);
  const auto tab = [&](const char* value, const char* shift = "0") {
    return post(chart, {{"cmd", "key"}, {"key", "9"}, {"shift", shift}, {"value", value}});
  };
  // Tab stores the text in the cell that is left and opens the next one, so the reply already
  // describes the start while the name has become `Piles`.
  const Json start = tab("Piles")["editor"];
  EXPECT_EQ(start["text"], "08.03.27");
  EXPECT_EQ(start["column"], "Start");
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Piles"));
  // `soon` is no date. The editor doesn't go on but closes with a message, and that is why the tab
  // after it finds nothing to store or to open.
  const Json refused = tab("soon");
  EXPECT_TRUE(refused["editor"].is_null());
  EXPECT_NE(refused["message"], "");
  EXPECT_TRUE(tab("Sand")["editor"].is_null()) << "nothing is open";

  openEditor(chart);
  // With shift the editor goes backwards, and from the first column that leads to the last, whose
  // text is 40. The plain tab after it stores 50 there and comes round to the name again, which by
  // then is `Sand`.
  EXPECT_EQ(tab("Sand", "1")["editor"]["text"], "40") << "round to the last column";
  EXPECT_EQ(tab("50")["editor"]["text"], "Sand");
}

TEST(Request, AnEditorHasTheLinesAndTheSecondsOfItsCell) {
  YcGantt chart = smallPlan();
  EXPECT_FALSE(openEditor(chart)["editor"]["multiline"]);
  const YcNode node = chart.NodeByID("2");
  // The editor takes its form from the value: a line break in the name makes it one of several
  // lines, and a start that isn't on a full minute is handed out with its seconds. Update has to
  // follow the two setters before the editor is opened.
  node.SetDataField(kName, "Foundations\nThe key is at the gate");
  node.SetDataField(kStart, march(8) + std::chrono::seconds(30));
  node.Update();
  EXPECT_TRUE(openEditor(chart)["editor"]["multiline"]);
  const Json start = post(chart, {{"cmd", "key"}, {"key", "9"}})["editor"];
  EXPECT_EQ(start["date"], "2027-03-08 00:00:30");
}

// A page with the library's script.

void allowAll(YcGantt& chart) {
  // Size, pixel ratio and mode are refused in a request as long as the application hasn't allowed
  // them, each by a switch of its own.
  chart.SetResizingByPageAllowed(true);
  chart.SetPixelRatioByPageAllowed(true);
  chart.SetInteractionModeByPageAllowed(true);
}

TEST(PageRequest, SetsOnlyWhatTheApplicationAllows) {
  YcGantt chart = smallPlan();
  const YcRequest wishes[] = {
      {{"width", "500"}, {"height", "300"}}, {{"ratio", "200"}}, {{"mode", "delete"}}};
  // Before anything is allowed each wish throws, and the message below names the very setter that
  // would permit it.
  for (const YcRequest& wish : wishes) EXPECT_THROW(post(chart, wish), YcOutOfRangeException);
  EXPECT_EQ(messageOf<YcOutOfRangeException>([&] {
              post(chart, {{"mode", "delete"}});
            }),
            "Value is out of range. (gantt.mode needs SetInteractionModeByPageAllowed)");
  allowAll(chart);
  for (const YcRequest& wish : wishes) post(chart, wish);
  EXPECT_EQ(chart.InteractionMode(), YcInteractionMode::ycHammer);
  // The three wishes came in separate requests and still add up: 500 by 300 at a ratio of 200
  // percent gives a picture of 1000 by 600 pixels.
  const Png picture(*imageOf(chart));
  EXPECT_EQ(picture.width(), 1000);
  EXPECT_EQ(picture.height(), 600);

  // A width needs its height, and the ratio counts towards the size of the picture. At the 200
  // percent set before, 4000 by 4000 would be 8000 by 8000 pixels, and at 120 percent still 4800
  // by 4800.
  for (const YcRequest& wish : std::initializer_list<YcRequest>{
           {{"width", "500"}},
           {{"width", "4097"}, {"height", "10"}},
           {{"ratio", "401"}},
           {{"width", "4000"}, {"height", "4000"}},  // at the ratio of before
           {{"width", "4000"}, {"height", "4000"}, {"ratio", "120"}},
           {{"mode", "rule"}},
       }) {
    EXPECT_THROW(post(chart, wish), YcOutOfRangeException) << Json(wish);
  }
  // The refused requests leave nothing behind, so the width is still the one that was accepted.
  EXPECT_EQ(post(chart)["width"], 500);
}

TEST(PageRequest, GetsThePictureUnlessItShowsIt) {
  YcGantt chart = smallPlan();
  // An empty `seen` says that the page shows no picture yet, so the whole one comes within the
  // reply, as a single part.
  const Json first = post(chart, {{"cmd", "paint"}, {"seen", ""}});
  const std::string whole = first["image"]["parts"][0]["png"];
  EXPECT_TRUE(whole.starts_with("iVBORw0KGgo")) << "in base64";
  // Base64 turns every three bytes, and a last group of one or two, into four characters. A
  // picture of 100 bytes would have (100 + 2) / 3 = 34 groups and so 136 characters.
  EXPECT_EQ(whole.size(), (chart.RenderPng().size() + 2) / 3 * 4);
  EXPECT_FALSE(imageOf(chart)) << "nobody fetches it";
  // The page names the picture it shows, and as nothing has changed the reply has the same name
  // and no image.
  const Json second = post(chart, {{"cmd", "paint"}, {"seen", first["picture"]}});
  EXPECT_EQ(second["picture"], first["picture"]);
  EXPECT_TRUE(second["image"].is_null());
  // The click marks a bar, so the picture gets another name, but only the parts that have changed
  // are sent. The size that comes with them is that of the whole picture.
  const Json marked = postAt(chart, "click", 541, 93, {{"seen", first["picture"]}});
  EXPECT_NE(marked["picture"], first["picture"]);
  EXPECT_EQ(marked["image"]["width"], 1000);
  EXPECT_LT(marked["image"].dump().size(), whole.size() / 2) << "a bar and its row";
  // A name that the chart doesn't know is treated like none: the page gets everything again
  // instead of parts that wouldn't fit what it shows.
  EXPECT_EQ(post(chart, {{"cmd", "paint"}, {"seen", "lost"}})["image"]["parts"].size(), 1);
}

std::string bytesOf(std::string_view base64) {
  constexpr std::string_view digits =
      "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string bytes;
  uint32_t group = 0;
  int bits = 0;
  // Collects six bits per character and gives out a byte as soon as there are eight. The letters
  // `iV` stand for 34 and 21, which makes 34 * 64 + 21 = 2197 in 12 bits; shifted by the 4 that
  // are left over, that is 137, the first byte of a PNG. Older bits may run out of `group` at the
  // top, as they have been used already. The padding is cut off first because it isn't among the
  // digits.
  for (const char digit : base64.substr(0, base64.find('='))) {
    group = group << 6 | static_cast<uint32_t>(digits.find(digit));
    if ((bits += 6) >= 8) bytes += static_cast<char>(group >> (bits -= 8) & 0xFF);
  }
  return bytes;
}

// What a page shows once it has drawn the parts of a reply over what was there.
struct Canvas {
  // Copies a part to its place in rows of 1000 pixels: pixel (3, 2) of a part at (200, 100) goes
  // to 102 * 1000 + 203. It fits only a picture of 1000 by 400 at a ratio of 100 percent. A part
  // that reaches below it makes `at` throw.
  void draw(const Json& image) {
    for (const Json& part : image["parts"]) {
      const Png png(bytesOf(std::string(part["png"])));
      for (int y = 0; y < png.height(); ++y) {
        for (int x = 0; x < png.width(); ++x) {
          pixels.at((y + int(part["y"])) * 1000 + x + int(part["x"])) = png.rgbAt(x, y);
        }
      }
    }
  }
  std::vector<uint32_t> pixels = std::vector<uint32_t>(1000 * 400);
};

TEST(PageRequest, PartsMakeTheWholePicture) {
  YcGantt chart = longPlan();  // whose width is no multiple of that of its parts
  // This canvas gets the whole picture once and after that only changes, so an area that a reply
  // leaves out stays outdated and shows up in the comparison.
  Canvas page;
  Json reply = post(chart, {{"cmd", "paint"}, {"seen", ""}});
  page.draw(reply["image"]);
  for (const char* const lines : {"3", "40", "-7"}) {
    reply = post(chart, {{"cmd", "scroll"},
                         {"pane", "6"},
                         {"vertical", "1"},
                         {"lines", lines},
                         {"seen", reply["picture"]}});
    page.draw(reply["image"]);
    Canvas whole;
    // A second request fetches the whole picture for comparison, but `reply` keeps the name from
    // the scrolling. The next round thus builds on what `page` really shows.
    whole.draw(post(chart, {{"cmd", "paint"}, {"seen", ""}})["image"]);
    EXPECT_TRUE(std::ranges::equal(page.pixels, whole.pixels, isNear)) << lines;
  }
}

TEST(PageRequest, RunsManyCommandsAndPaintsOnce) {
  YcGantt chart = smallPlan();
  // Fields with `.2` belong to the second command of the request, those without a number to the
  // first. Press and release arrive together, so the reply shows no drag any more.
  YcRequest drag{{"cmd", "mouseldown"}, {"x", "541"},   {"y", "93"},
                 {"cmd.2", "mouselup"}, {"x.2", "563"}, {"y.2", "93"}};
  EXPECT_TRUE(post(chart, drag)["interaction"].is_null());
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(10)));
  // The bad coordinate is in the second command, yet the whole request is refused. The start that
  // is read at the end is still 10 March, so no command of a refused request has moved the bar.
  drag["y.2"] = "far";
  EXPECT_THROW(post(chart, drag), YcOutOfRangeException);
  for (int number = 2; number <= 9; ++number) drag["cmd." + std::to_string(number)] = "paint";
  EXPECT_THROW(post(chart, drag), YcOutOfRangeException);
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(10)));
}

TEST(PageRequest, PaintingLeavesTheEditorAndADrag) {
  YcGantt chart = smallPlan();
  allowAll(chart);
  const Json open = openEditor(chart);
  // A turned phone paints in a new size while the visitor is in the middle of a word. The
  // half-typed `Fo` isn't stored, and the editor still reports the text of its cell.
  const YcRequest turned{{"cmd", "paint"}, {"width", "400"}, {"height", "900"}, {"value", "Fo"}};
  EXPECT_EQ(post(chart, turned)["editor"]["text"], "Foundations");
  // The first refresh stores the text and closes the editor. The second finds none open, and
  // `valueLost` tells the page that its text went nowhere.
  EXPECT_FALSE(post(chart, {{"cmd", "refresh"}, {"value", "Piles"}})["valueLost"]);
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Piles"));
  EXPECT_TRUE(post(chart, {{"cmd", "refresh"}, {"value", "Sand"}})["valueLost"]);
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Piles"));

  // The page has made the window 400 pixels wide, where the bar at 541 would be out of sight, so
  // the application widens it again before the press.
  chart.SetSize(1000, 240);
  postAt(chart, "mouseldown", 541, 93);
  EXPECT_EQ(post(chart, {{"cmd", "paint"}})["interaction"], 1001);
}

TEST(PageRequest, SeveralPagesEditAtTheSameTime) {
  YcGantt chart = smallPlan();
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  // Opens an editor for the page named, in the row at height `y`. Both clicks carry the page,
  // because marks and editors are kept for each page separately.
  const auto open = [&](const char* page, const char* y) {
    const YcRequest click{{"cmd", "click"}, {"x", "100"}, {"y", y}, {"page", page}};
    post(chart, click);
    return post(chart, click)["editor"]["text"];
  };
  const auto store = [&](const char* page, const char* value) {
    return post(chart, {{"cmd", "refresh"}, {"value", value}, {"page", page}})["valueLost"];
  };
  EXPECT_EQ(open("a", "63"), "Survey");
  EXPECT_EQ(open("b", "93"), "Foundations");
  // Page b has opened its editor in the meantime, and page a still gets its own back.
  EXPECT_EQ(post(chart, {{"cmd", "paint"}, {"page", "a"}})["editor"]["text"], "Survey");
  EXPECT_FALSE(store("a", "Look"));
  EXPECT_FALSE(store("b", "Dig"));
  EXPECT_EQ(chart.NodeByID("1").DataField(kName), FieldValue("Look"));
  EXPECT_EQ(chart.NodeByID("2").DataField(kName), FieldValue("Dig"));

  EXPECT_EQ(open("a", "63"), "Look");
  EXPECT_EQ(open("b", "93"), "Dig");
  // The task is deleted while page a edits its name, so the text has no cell to go to and is
  // reported as lost.
  chart.NodeByID("1").Delete();
  EXPECT_TRUE(store("a", "Nobody"));
}

TEST(PageRequest, EachPageLooksWhereItHasScrolled) {
  YcGantt chart = longPlan();
  int left = 0;
  // Returns the vertical position and leaves the horizontal one in `left`, so `left` belongs to
  // the page that was asked last.
  const auto send = [&](const char* page, YcRequest fields) {
    fields["page"] = page;
    const Json reply = post(chart, fields);
    left = positionOf(reply, false);
    return positionOf(reply, true);
  };
  const auto look = [&](const char* page) { return send(page, {{"cmd", "paint"}}); };
  const auto scrollTo = [&](const char* page, const char* position) {
    return send(page,
                {{"cmd", "scroll"}, {"pane", "6"}, {"vertical", "1"}, {"position", position}});
  };
  scrollTo("a", "900");
  // A page that asks for the first time begins where the chart was scrolled to last. From then on
  // the two go their own ways.
  EXPECT_EQ(look("b"), 900) << "a new one";
  scrollTo("b", "300");
  EXPECT_EQ(look("a"), 900);
  EXPECT_EQ(look("b"), 300);
  // Page b has row 11 at its top (300 / 30 rows lie above it) and loses two of these, so it goes
  // to 300 - 60 = 240. Page a has 30 rows above its top and loses all three, which makes 900 - 90
  // = 810.
  for (const char* const id : {"2", "3", "20"}) chart.NodeByID(id).Delete();
  EXPECT_NEAR(look("b"), 240, 1);
  EXPECT_NEAR(look("a"), 810, 1) << "its rows stay in view";

  // When the application itself scrolls to a date, that applies to every page, but only
  // horizontally.
  chart.ScrollToDate(march(100), YcHorizontalAlignment::ycLeftAligned);
  EXPECT_NEAR(look("b"), 240, 1) << "they have nothing to do with the date";
  const int date = left;
  EXPECT_GT(date, 500);
  EXPECT_NEAR(look("a"), 810, 1);
  EXPECT_EQ(left, date);
  // While the filter hides node 50 the call can't move anybody. After the filter is removed the
  // same call takes effect: with three rows deleted, 46 rows lie above node 50, so it begins at 46
  // * 30 = 1380.
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  chart.NodeByID("50").SetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                         YcNodeReferencePoint::ycNRPTopLeft, 0, 0);
  chart.SetDataFilter({});
  EXPECT_NEAR(look("b"), 240, 1) << "nobody can be led to what is hidden";
  chart.NodeByID("50").SetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                         YcNodeReferencePoint::ycNRPTopLeft, 0, 0);
  const int chosen = look("a");
  EXPECT_GT(chosen, 1300);
  EXPECT_EQ(look("b"), chosen) << "the application has led all there";
}

TEST(PageRequest, EachPageKeepsItsDatesInAnotherScale) {
  // Each visitor of the shared chart is compared with one who has a chart to himself. If both are
  // at the same position after the scale has changed, sharing has made no difference.
  YcGantt shared, own[2];
  const auto positionIn = [](YcGantt& chart, const char* page, YcRequest fields) {
    fields["page"] = page;
    return positionOf(post(chart, fields), false);
  };
  const struct {
    const char* page;
    YcGantt& own;
    const char* position;
  } visitors[] = {{"a", own[0], "900"}, {"b", own[1], "2500"}};
  for (YcGantt* const chart : {&shared, &own[0], &own[1]}) {
    chart->SetSize(900, 400);
    addStaircase(*chart, 100);
  }
  for (const auto& [page, alone, position] : visitors)
    for (YcGantt* const chart : {&shared, &alone})
      positionIn(*chart, page, {{"cmd", "scroll"}, {"pane", "6"}, {"position", position}});

  // The scales follow one another without scrolling in between, so an error made in one of them
  // would be carried into the next.
  for (const char* const scale : {"Hours", "Months", "Days"}) {
    for (YcGantt* const chart : {&shared, &own[0], &own[1]}) {
      const YcTimeScaleCollection scales = chart->TimeScaleCollection();
      scales.SetActive(scales.TimeScaleByName(scale));
    }
    for (const auto& [page, alone, position] : visitors)
      EXPECT_EQ(positionIn(shared, page, {{"cmd", "paint"}}),
                positionIn(alone, page, {{"cmd", "paint"}}))
          << scale << ", " << page;
  }
}

TEST(PageRequest, NobodyOverwritesWhatHeHasNotSeen) {
  YcGantt chart = smallPlan();
  const std::string cell = openEditor(chart)["editor"]["cell"];
  // `former` is the text that the visitor had before him when he began to type. A text is turned
  // down only if the cell has changed since and differs from both what he had and what he wants.
  const auto store = [&](const char* page, const char* value, const char* former) {
    const Json reply = post(
        chart,
        {{"cmd", "refresh"}, {"page", page}, {"cell", cell}, {"value", value}, {"former", former}});
    return std::string(reply["message"]);
  };
  EXPECT_EQ(store("a", "Piles", "Foundations"), "");
  EXPECT_EQ(store("b", "Sand", "Foundations"),
            "“Sand” was not stored, as the cell has been changed to “Piles” meanwhile.");
  EXPECT_EQ(store("b", "Piles", "Foundations"), "") << "they agree";
  // His text equals what he started with, so he has no wish to change anything, and the other
  // page's `Piles` stays.
  EXPECT_EQ(store("b", "Foundations", "Foundations"), "") << "he has changed nothing";
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Piles"));
  EXPECT_EQ(store("b", "Sand", "Piles"), "");
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Sand"));
  // A typed `value` of more than 64 * 1024 characters is refused, but `former` repeats what the
  // application has put into the cell and may be longer.
  const std::string book(100'000, 'x');  // of the application
  chart.UpdateNodeRecord({"2", book});
  EXPECT_EQ(store("b", "Note", book.c_str()), "");
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Note"));

  chart.YcNodeModified([](YcNodeModifiedEventArgs& event) {
    // The handler runs when the name is stored and changes the start, the very cell that the tab
    // opens next. The reply has to show the date after that change; otherwise `former` wouldn't
    // match the cell and the last request would get a message instead of an empty one.
    event.Node.SetDataField(kStart, march(10));  // after the editor has opened on it
    event.Node.Update();
  });
  const Json next = post(chart, {{"cmd", "key"}, {"key", "9"}, {"cell", cell}, {"value", "Dig"}});
  const std::string start = next["editor"]["text"];
  EXPECT_EQ(post(chart, {{"cmd", "refresh"}, {"value", "11.03.27"}, {"former", start}})["message"],
            "");
}

TEST(PageRequest, StoresATextWhereItWasTyped) {
  YcGantt chart = smallPlan();
  const std::string cell = openEditor(chart)["editor"]["cell"];
  const auto goOn = [&](const char* text) {
    // Names the cell in which the text was typed. The chart may already have its editor in the
    // next cell while the page, whose reply got lost, still shows the former one.
    return post(chart, {{"cmd", "key"}, {"key", "9"}, {"value", text}, {"cell", cell}});
  };
  const Json next = goOn("Piles")["editor"];  // this reply gets lost
  EXPECT_NE(next["cell"], cell);
  // By now the editor of the chart stands on the start. The `cell` sends `Sand` to the name all
  // the same, the start keeps its date, and the reply is the one the page has missed.
  EXPECT_EQ(goOn("Sand")["editor"], next);
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Sand"));
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(8)));
  chart.NodeByID("2").Delete();
  EXPECT_TRUE(goOn("Nobody")["valueLost"]);
}

TEST(PageRequest, ALabelIsEditedThoughItsBarGetsAnotherLookMeanwhile) {
  YcGantt chart = smallPlan(
      testLookWith("[Parameter]\nBARShowInPlaceEditorOnNode=YES\n[Layer_Format_1]\nFields=1\n"));
  // Hides one layer and lets the height of the other follow a data field, so a change of that
  // field gives the bar another look without moving it in time.
  chart.LayerCollection().LayerByName("Done").SetVisible(false);
  chart.LayerCollection().LayerByName("Task").SetHeightDataFieldIndex(kDone);
  // Renders at once, so that the bar has its new height before the next request comes.
  const auto showWithHeight = [node = chart.NodeByID("2"), &chart](int height) {
    node.SetDataField(kDone, height);
    node.Update();
    chart.RenderPng();
  };
  showWithHeight(400);
  for (int click = 0; click < 2; ++click) postAt(chart, "click", 541, 93);
  // The height changes between the opening of the editor and the storing of its text. The label
  // must still be found, though its bar isn't drawn as it was.
  showWithHeight(500);
  EXPECT_EQ(post(chart, {{"cmd", "refresh"}, {"value", "Piles"}})["message"], "");
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Piles"));
  postAt(chart, "click", 100, 63);
}

TEST(PageRequest, TellsAScreenReaderTheMarkedRowAsTheTableShowsIt) {
  // The four formats belong to the four columns, and an empty one keeps the usual form. With `/e`
  // the end, midnight of 6 March, is read out as its last day, 05 Mar.
  YcGantt chart =
      smallPlan(testLookWith("[Table_1_Format_2]\nDateOutputFormat=,DDD DD.MM.,DD MMM YY/e,\n"));
  chart.UpdateNodeRecord({"1", "Survey", march(1) + std::chrono::hours(8), march(6), 5, 100});
  EXPECT_EQ(post(chart, {{"cmd", "key"}, {"key", "40"}})["marked"],
            "Survey, Mon 01.03., 05 Mar 27, 100");
  // A column of width 0 isn't shown, so its text is missing from the row that is read out.
  chart.TableCollection().Active().SetColumnWidth(2, 0);
  EXPECT_EQ(post(chart, {{"cmd", "paint"}})["marked"], "Survey, 05 Mar 27, 100");
}

TEST(PageRequest, TellsAScreenReaderTheRowOfATableAtTheRight) {
  // Takes the table at the left away and shows one at the right instead. The marked row has to be
  // read from whichever table is there.
  YcGantt chart =
      smallPlan(testLookWith("[LayoutAttributes]\nBarList=NO\nBarListTitle=NO\nBarRightList=YES\n"
                             "BarRightListTitle=YES\n[Table]\nCurrentRightTableName=Standard\n"));
  EXPECT_EQ(post(chart, {{"cmd", "key"}, {"key", "40"}})["marked"],
            "Survey, 01.03.27, 06.03.27, 100");
}

TEST(PageRequest, IsRunOnceThoughItComesAgain) {
  YcGantt chart = smallPlan();
  const auto goDown = [&](const char* page, const char* number) {
    // `number` counts the requests of a page. One that comes twice, perhaps because its reply was
    // lost, must not move the mark down a second time.
    const YcRequest key{{"cmd", "key"}, {"key", "40"}, {"page", page}, {"number", number}};
    return post(chart, key)["marked"];
  };
  const Json first = goDown("a", "1");
  EXPECT_EQ(first, "Survey, 01.03.27, 06.03.27, 100");
  EXPECT_EQ(goDown("a", "1"), first);
  EXPECT_EQ(goDown("b", "1"), first) << "another page has numbers of its own";

  // Number 3 is carried out before number 2 arrives. The late one changes nothing and is answered
  // with the present state.
  const Json third = goDown("a", "3");
  EXPECT_EQ(goDown("a", "2"), third) << "it was under way for long";

  const YcRequest late{{"cmd", "refresh"}, {"value", "Nobody"}, {"page", "a"}, {"number", "4"}};
  // The lost text is reported at the repetition too, for the page may not have got the first
  // answer.
  for (int time = 0; time < 2; ++time) EXPECT_TRUE(post(chart, late)["valueLost"]);
}

TEST(PageRequest, NeverHitsWhatHasMovedToThePointer) {
  YcGantt chart(testLook());
  allowAll(chart);
  chart.SetSize(1000, 400);
  addStaircase(chart, 6);
  int bars[6];
  for (int row = 0; row < 6; ++row) {
    // The middle of each bar is noted before anything is deleted, since the clicks below aim at
    // where the visitor saw the bars.
    bars[row] = 404 + chart.NodeByID(std::to_string(row + 1))
                          .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                             YcNodeReferencePoint::ycNRPCenterCenter)
                          ->X;
  }
  // `picture` names what the visitor looked at when he clicked, which can be older than the
  // present state. The row is counted from 0, so row 2 is at 63 + 60 = 123, on node 3 as long as
  // nothing has moved.
  const auto clickRow = [&](int row, const Json& seen, const char* mode) {
    return post(chart, {{"cmd", "click"},
                        {"x", std::to_string(bars[row])},
                        {"y", std::to_string(63 + 30 * row)},
                        {"picture", seen["picture"]},
                        {"seen", seen["picture"]},
                        {"mode", mode}});
  };
  const Json first = post(chart, {{"cmd", "paint"}, {"seen", ""}});
  clickRow(4, first, "select");
  clickRow(2, first, "delete");  // a mark elsewhere is no reason to refuse
  EXPECT_FALSE(chart.NodeByID("3"));
  // Node 3 is gone and the rows below have moved up, so node 4 now lies where row 2 was in the
  // first picture and node 6 where row 4 was. Neither is what the visitor aimed at, and five of
  // the six tasks remain.
  clickRow(2, first, "delete");
  clickRow(4, first, "delete");
  EXPECT_EQ(chart.NodeCollection().Count(), 5) << "rows have moved up";
  clickRow(1, first, "delete");
  EXPECT_FALSE(chart.NodeByID("2")) << "this one has not";
  // With the name of a picture that the chart doesn't know nobody can tell what was clicked, so
  // nothing is deleted. The reply brings a current picture, and the same click works with that.
  const Json now = clickRow(0, {{"picture", "forgotten"}}, "delete");
  EXPECT_EQ(chart.NodeCollection().Count(), 4);
  clickRow(0, now, "delete");
  EXPECT_FALSE(chart.NodeByID("1"));
}

TEST(PageRequest, APressOnAnEmptyPlaceSparesTheBarThatHasComeThere) {
  YcGantt chart = smallPlan();
  allowAll(chart);
  const auto deleteBefore = [&](const Json& seen) {  // in the row of node 2, where it was not yet
    return post(chart, {{"cmd", "click"},
                        {"x", "490"},
                        {"y", "93"},
                        {"picture", seen["picture"]},
                        {"seen", seen["picture"]},
                        {"mode", "delete"}});
  };
  // The bar of node 2 isn't at 490 in this picture. Its start is then moved to 1 March, and the
  // bar reaches there.
  const Json first = post(chart, {{"cmd", "paint"}, {"seen", ""}});
  const YcNode node = chart.NodeByID("2");
  node.SetDataField(kStart, march(1));
  node.Update();
  const Json now = deleteBefore(first);
  EXPECT_TRUE(chart.NodeByID("2")) << "the visitor hasn't seen it there";
  deleteBefore(now);
  EXPECT_FALSE(chart.NodeByID("2")) << "now he has";
}

TEST(PageRequest, KnowsTheRowsWhereverOneScrolls) {
  YcGantt chart(testLook());
  allowAll(chart);
  chart.SetSize(1000, 400);
  addStaircase(chart, 600);
  // Positions such as 10 and 12,510 lie in the middle of a row of 30 pixels, and 12,500 is far
  // down in a plan of 600 rows, beyond the 400 or so that lie above it.
  for (const int position : {0, 10, 12'500, 12'510, 12'520}) {
    scroll(chart, "6", "1", "position", position);
    const Json reply = post(chart, {{"cmd", "paint"}, {"seen", ""}});
    int y = withValue(reply["panes"], "id", 6)["y"];
    const int end = y + int(withValue(reply["panes"], "id", 6)["height"]);
    // The places whose names begin with `r` are the rows. They have to follow one another without
    // a gap from the upper edge of the diagram to below its lower one, or a click between them
    // couldn't be told to a row.
    for (const Json& place : reply["places"]) {
      if (std::string(place["name"])[0] != 'r') continue;
      EXPECT_EQ(place["y"], y) << position;
      y += int(place["height"]);
    }
    EXPECT_GE(y, end) << position;
  }
}

TEST(PageRequest, DropsABarOnlyWhereTheVisitorSawIt) {
  YcGantt chart = longPlan();
  allowAll(chart);
  Json seen = post(chart, {{"cmd", "paint"}, {"seen", ""}});
  const YcPoint bar = *chart.NodeByID("1").GetPositionInView(
      YcViewReferencePoint::ycVRPTopLeft, YcNodeReferencePoint::ycNRPCenterCenter);
  const int x = 404 + bar.X, y = 48 + bar.Y;
  const FieldValue start = chart.NodeByID("1").DataField(kStart);
  // Press and release both name the picture in `seen`, so to the visitor nothing has moved,
  // whatever the callback does in between.
  const auto drag = [&](auto betweenPressAndRelease) {
    postAt(chart, "mouseldown", x, y, {{"picture", seen["picture"]}, {"seen", ""}});
    betweenPressAndRelease();
    postAt(chart, "mouselup", x + 40, y, {{"picture", seen["picture"]}, {"seen", ""}});
    return chart.NodeByID("1").DataField(kStart);
  };
  // The chart scrolls by 30 pixels between press and release, so the release doesn't lie where the
  // visitor saw it, and the bar keeps its start.
  EXPECT_EQ(drag([&] { scroll(chart, "6", "0", "position", 30); }), start)
      << "another page scrolls";
  // Back at position 0 the old picture fits again, and the same drag is carried out.
  scroll(chart, "6", "0", "position", 0);
  EXPECT_NE(drag([] {}), start);
}

// Several pages that show a chart, each by its name. They know no more than their latest pictures.
struct Pages {
  YcGantt* chart;
  std::map<std::string, std::string> pictures = {};

  // Adds the page's name and its latest picture to the fields, then remembers the picture of the
  // reply. The reference into the map stays valid when other pages are added. A field that the
  // caller has set himself isn't replaced.
  Json send(const std::string& page, YcRequest fields) {
    std::string& picture = pictures[page];
    fields.insert({{"page", page}, {"seen", picture}, {"picture", picture}});
    const Json reply = post(*chart, fields);
    if (reply.contains("picture")) picture = reply["picture"];
    return reply;
  }
};

// Only builds the fields, as postAt does, but sends nothing, so a test can keep a request and let
// several pages send it.
YcRequest at(const char* command, int x, int y, YcRequest more = {}) {
  more.insert({{"cmd", command}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
  return more;
}

const YcRequest kPaint{{"cmd", "paint"}};
// The text has no line break at its end, so whatever is appended to it must begin with one.
constexpr char kF2EditsMarkedCells[] =
    "[Parameter]\nExtendedEditingBehaviour=YES\nIndividualExtensions=YES\n"
    "FunctionKeyF2InvokesInplaceEditor=YES";

TEST(PageRequest, ADragArrivesWhateverOtherPagesDo) {
  YcGantt chart = longPlan();
  allowAll(chart);
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  const YcPoint bar = *chart.NodeByID("1").GetPositionInView(
      YcViewReferencePoint::ycVRPTopLeft, YcNodeReferencePoint::ycNRPCenterCenter);
  const int x = 404 + bar.X, y = 48 + bar.Y;
  const YcRequest up{{"cmd", "key"}, {"key", "38"}}, down{{"cmd", "key"}, {"key", "40"}};
  const struct {
    const char* what;
    int pages;  // each of which does this before the press, and again before the release
    std::vector<YcRequest> requests;
  } cases[] = {
      {"many look", 150, {kPaint}},
      {"one looks in another mode and size",
       1,
       {{{"cmd", "paint"}, {"mode", "delete"}, {"width", "700"}, {"height", "300"}},
        at("tooltip", 100, 93, {{"mode", "delete"}})}},
      {"one moves the selection", 1, {down, down, up, down, up, down, up, down, up, down, up}},
      {"one drags too", 1, {at("mouseldown", x + 40, y + 30)}},
      {"one types", 1, {at("click", 100, 123), at("click", 100, 123)}},
  };
  for (const auto& [what, count, requests] : cases) {
    Pages pages{&chart};
    const auto disturb = [&] {
      for (int page = 0; page < count; ++page) {
        for (const YcRequest& request : requests) pages.send(std::to_string(page), request);
      }
    };
    // The visitor sends his own mode and size with each step, since another page may have asked
    // for deleting or for a window of 700 by 300 just before.
    const YcRequest own{{"mode", "select"}, {"width", "1000"}, {"height", "400"}};
    // The chart is shared by all the cases, so the bar is put back to 1 March before each. A
    // release 22 pixels further then means 3 March.
    chart.UpdateNodeRecord({"1", "Task", march(1), march(6)});
    pages.send("own", {{"cmd", "paint"}, {"width", "1000"}, {"height", "400"}});
    disturb();
    pages.send("own", at("mouseldown", x, y, own));
    disturb();
    EXPECT_EQ(pages.send("own", at("mouselup", x + 22, y, own))["missed"], Json::array()) << what;
    EXPECT_EQ(chart.NodeByID("1").DataField(kStart), FieldValue(march(3))) << what;
  }
}

// Whatever others have moved on his screen in the meantime.
TEST(PageRequest, ABarGoesAsFarAsItsVisitorHasDraggedIt) {
  using namespace std::chrono_literals;
  // The bar goes as far as it was dragged, stays because the mouse wasn't moved, or can't be found
  // any more, which the reply has to say.
  enum Outcome { goes, stays, isTold };
  const auto write = [](const char* id, int from, int to) {
    return [=](YcGantt& chart) { chart.UpdateNodeRecord({id, "Task", march(from), march(to)}); };
  };
  // Also serves as one of the disturbances: the tasks are removed and inserted again with the same
  // IDs while one of them is held. The last task ends far in the future, so the diagram is wide
  // enough to be scrolled.
  const auto load = [](YcGantt& chart) {
    chart.Reset(YcResetAction::ycRemoveNodes);
    for (const int id : {1, 2, 3, 4})
      chart.InsertNodeRecord({id, "Task", march(id == 1 ? 1 : 8), march(id == 4 ? 200 : 12)});
    chart.EndLoading();
  };
  const auto remove = [](const char* id) {
    return [=](YcGantt& chart) { chart.DeleteNodeRecord({id}); };
  };
  const struct {
    const char* what;
    std::function<void(YcGantt&)> happens;
    Outcome outcome;
    int way = 22;
  } cases[] = {
      {"the scale begins earlier", write("1", -20, 3), goes},
      {"the bar is moved", write("2", 15, 19), goes},
      {"it is moved while he clicks it", write("2", 15, 19), stays, 0},
      {"it gets longer", write("2", 8, 20), goes},
      {"the row above it goes", remove("1"), goes},
      {"the plan is loaded anew", load, goes},
      {"the task is deleted", remove("2"), isTold},
  };
  for (const bool isInterrupted : {false, true}) {
    for (const bool isScrolled : {false, true}) {
      for (const auto& [what, happens, outcome, way] : cases) {
        SCOPED_TRACE(std::string(what) + (isInterrupted ? ", another page works" : "") +
                     (isScrolled ? ", the chart is scrolled" : ""));
        YcGantt chart(testLook());
        chart.SetSize(1000, 400);
        // Without calendars a move of two days is exactly 48 hours, with no days off to be
        // skipped.
        chart.SetNodesUseCalendars(false);
        chart.InfoWindow().SetVisible(true);
        load(chart);
        if (isScrolled) chart.ScrollToDate(march(4), YcHorizontalAlignment::ycLeftAligned);
        Pages pages{&chart};
        pages.send("own", kPaint);
        const auto middle = [&] {
          return *chart.NodeByID("2").GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                        YcNodeReferencePoint::ycNRPCenterCenter);
        };
        const auto datesOf = [&] {
          const YcNode node = chart.NodeByID("2");
          return std::pair(std::get<DateTime>(node.DataField(kStart)),
                           std::get<DateTime>(node.DataField(kEnd)));
        };
        // The place of the press is taken from the picture before the change, and the release is
        // counted from it, not from where the bar has gone since.
        const int x = 404 + middle().X, y = 48 + middle().Y;
        pages.send("own", at("mouseldown", x, y));
        happens(chart);
        // A key from another page makes the chart work for somebody else, so the drag has to be
        // kept for its visitor and taken up again afterwards.
        if (isInterrupted) pages.send("other", {{"cmd", "key"}, {"key", "40"}});
        pages.send("own", kPaint);
        const std::string info = pages.send("own", at("tooltip", x + way, y))["tooltip"];
        if (outcome == isTold) {
          // In braces `Json{1}` is a list that holds 1, so the first and only command of this
          // request is reported as missed.
          EXPECT_EQ(pages.send("own", at("mouselup", x + way, y))["missed"], Json{1});
          continue;
        }
        // The dates are read after the disturbance and before the release, since the distance is
        // added to where the bar is now: one that was moved to 15 March ends up at 17 March, not
        // at 10.
        const auto [start, end] = datesOf();
        const int row = middle().Y;
        EXPECT_EQ(pages.send("own", at("mouselup", x + way, y))["missed"], Json::array());
        // 22 pixels at 11 pixels a day are two days, that is 48 hours. A release at the place of
        // the press is a mere click, which moves nothing but marks the bar, as the last check
        // shows.
        const auto distance = outcome == goes ? 48h : 0h;
        EXPECT_EQ(datesOf(), std::pair(start + distance, end + distance));
        EXPECT_EQ(middle().Y, row);
        if (!info.empty()) {
          // The text that is shown during the drag begins with the day of the month, which is all
          // that stoi reads. It must already announce the start that the release brings about.
          EXPECT_EQ(march(std::stoi(info)), datesOf().first);
        }
        EXPECT_EQ(chart.NodeByID("2").Marked(), outcome == stays);
      }
    }
  }
}

// A phone is turned, for one, or a program hides the table. The diagram begins elsewhere then.
TEST(PageRequest, ABarGoesAsFarWhenThePanesMoveUnlessItIsOutOfSight) {
  const auto resize = [](int width, int height) {
    return [=](YcGantt& chart) { chart.SetSize(width, height); };
  };
  const auto hideTable = [](YcGantt& chart) { chart.TableCollection().Active().SetVisible(false); };
  const struct {
    const char* what;
    std::function<void(YcGantt&)> happens;
    int end;  // of the plan
    bool isMirrored;
    // The start that is expected in the end: 8 + 2 = 10 if the drag counts. In a window of 90 by
    // 60 the bar is out of sight, so it stays at 8 and the release is reported as missed.
    int start;
  } cases[] = {{"narrower", resize(600, 400), 200, false, 10},
               {"from right to left", resize(600, 400), 200, true, 10},
               {"hardly anything is left", resize(90, 60), 200, false, 8},
               {"no table, at the end of the plan", hideTable, 12, false, 10}};
  for (const auto& [what, happens, end, isMirrored, start] : cases) {
    SCOPED_TRACE(what);
    YcGantt chart(isMirrored ? testLookWith("[Settings]\nRightToLeft=YES") : testLook());
    chart.SetSize(1000, 400);
    chart.SetNodesUseCalendars(false);
    chart.InsertNodeRecord({"1", "Task", march(8), march(12)});
    chart.InsertNodeRecord({"2", "Task", march(-200), march(end)});
    chart.EndLoading();
    chart.ScrollToDate(march(4), YcHorizontalAlignment::ycLeftAligned);
    Pages pages{&chart};
    pages.send("own", kPaint);
    const YcPoint middle = *chart.NodeByID("1").GetPositionInView(
        YcViewReferencePoint::ycVRPTopLeft, YcNodeReferencePoint::ycNRPCenterCenter);
    // Asks the chart for the left edge of the diagram, because 404 isn't right for the chart that
    // runs from right to left.
    const int left = chart.ComponentRect(YcComponentType::ycDiagramComponent).Left;
    const int x = left + middle.X, y = 48 + middle.Y;
    pages.send("own", at("mouseldown", x, y));
    happens(chart);
    // The release is given in the picture from before the change, which is the one the page still
    // shows. In the mirrored chart later lies to the left, hence the negative distance.
    const Json reply = pages.send("own", at("mouselup", x + (isMirrored ? -22 : 22), y));
    EXPECT_EQ(reply["missed"].empty(), start == 10);
    EXPECT_EQ(chart.NodeByID("1").DataField(kStart), FieldValue(march(start)));
  }
}

// It is held by its end, whatever others do with its start.
TEST(PageRequest, ABarGetsAsMuchLongerAsItsVisitorHasPulledIt) {
  for (const bool isInterrupted : {false, true}) {
    SCOPED_TRACE(isInterrupted ? "another page works" : "a program works");
    YcGantt chart(testLook());
    chart.SetSize(1000, 400);
    chart.SetNodesUseCalendars(false);
    chart.InsertNodeRecord({"1", "Task", march(1), march(30)});
    chart.InsertNodeRecord({"2", "Task", march(8), march(12)});
    chart.EndLoading();
    Pages pages{&chart};
    pages.send("own", kPaint);
    const YcPoint end = *chart.NodeByID("2").GetPositionInView(
        YcViewReferencePoint::ycVRPTopLeft, YcNodeReferencePoint::ycNRPCenterRight);
    // Two pixels inside the right end, where a press takes hold of the end instead of the whole
    // bar.
    const int x = 404 + end.X - 2, y = 48 + end.Y;
    pages.send("own", at("mouseldown", x, y));
    // The start goes from 8 to 6 March while the visitor holds the end. The release moves the end
    // alone by two days, from 12 to 14, and must not bring the old start back.
    chart.UpdateNodeRecord({"2", "Task", march(6), march(12)});
    if (isInterrupted) pages.send("other", {{"cmd", "key"}, {"key", "40"}});
    pages.send("own", at("mouselup", x + 22, y));
    EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(6)));
    EXPECT_EQ(chart.NodeByID("2").DataField(kEnd), FieldValue(march(14)));
  }
}

TEST(PageRequest, EachVisitorHasMarksOfHisOwn) {
  YcGantt chart = longPlan();
  const auto marked = [&] {
    std::string ids;
    for (const YcNode& node : chart.NodeCollection())
      if (node.Marked()) ids += node.ID() + ' ';
    return ids;
  };
  const auto markedAfter = [&](const char* page, YcRequest request) {
    request["gantt.page"] = page;
    std::string ids;
    // The second argument is run during the request, while the marks of that page are in force.
    // What it sees is what `marked()` says for this visitor, which can differ from what the
    // application sees outside of a request.
    chart.HandleRequest(request, [&] { ids = marked(); });
    return ids;
  };
  const auto click = [](const char* y, const char* control = "0") {
    return YcRequest{
        {"gantt.cmd", "click"}, {"gantt.x", "100"}, {"gantt.y", y}, {"gantt.control", control}};
  };
  const YcRequest look{{"gantt.cmd", "paint"}}, down{{"gantt.cmd", "key"}, {"gantt.key", "40"}};
  EXPECT_EQ(markedAfter("a", click("93")), "2 ");
  // With control the row is added to the marks: 183 is 48 + 4 * 30 + 15, the middle of row 5.
  EXPECT_EQ(markedAfter("a", click("183", "1")), "2 5 ");
  EXPECT_EQ(markedAfter("b", look), "");
  EXPECT_EQ(marked(), "2 5 ") << "who only looks changes nothing for the application";
  EXPECT_EQ(markedAfter("b", click("243")), "7 ");
  EXPECT_EQ(marked(), "7 ");
  // An exception from the action reaches the caller, and the marks that the application saw before
  // the request are in force again.
  EXPECT_THROW(chart.HandleRequest({{"gantt.cmd", "paint"}, {"gantt.page", "a"}},
                                   [] { throw std::runtime_error("no room"); }),
               std::runtime_error);
  EXPECT_EQ(marked(), "7 ") << "nor does an action that fails";
  EXPECT_EQ(markedAfter("a", look), "2 5 ");

  // What the action does with the marks is done for page a alone: node 9 is marked for it only.
  // The deletion of node 5 applies to the plan and so to everybody.
  chart.HandleRequest({{"gantt.cmd", "paint"}, {"gantt.page", "a"}}, [&] {
    for (const YcNode& node : chart.NodeCollection())
      if (node.Marked() && node.ID() != "2") node.Delete();
    chart.NodeByID("9").SetMarked(true);
  });
  EXPECT_FALSE(chart.NodeByID("5"));
  EXPECT_EQ(markedAfter("b", down), "8 ");
  EXPECT_EQ(markedAfter("a", look), "2 9 ");

  // Outside of a request a mark is set for every page, also for `c`, which hasn't asked for
  // anything before. Taking it away works in the same way.
  chart.NodeByID("20").SetMarked(true);
  const std::pair<const char*, const char*> all[] = {
      {"a", "2 9 20 "}, {"b", "8 20 "}, {"c", "20 "}};
  for (const auto& [page, marked] : all)
    EXPECT_EQ(markedAfter(page, look), marked) << "the application has marked it for all";
  chart.NodeByID("9").SetMarked(false);
  chart.NodeByID("20").SetMarked(false);
  EXPECT_EQ(markedAfter("a", look), "2 ");
}

TEST(PageRequest, APhaseThatWasTakenOutOfTheMarksStaysOut) {
  YcGantt chart;
  chart.SetSize(800, 300);
  for (const char* code : {"1", "1.1", "2"})
    chart.InsertNodeRecord({code, "Task", march(1), march(6), 5, 0, code});
  chart.EndLoading();
  chart.GroupNodes(true);
  const int top = chart.ComponentRect(YcComponentType::ycListComponent).Top;
  // `key` is the name of a field that is set to 1. With `gantt.none` that is one the chart has no
  // use for, so the click goes without shift or control.
  const auto markedAfter = [&](const char* page, const char* command, int row, const char* key) {
    std::string ids;
    chart.HandleRequest({{"gantt.page", page},
                         {"gantt.cmd", command},
                         {"gantt.x", "100"},
                         {"gantt.y", std::to_string(top + 15 + 30 * row)},
                         {key, "1"}},
                        [&] {
                          for (const YcNode& node : chart.NodeCollection())
                            if (node.Marked()) ids += node.ID() + ' ';
                        });
    return ids;
  };
  markedAfter("a", "click", 0, "gantt.none");
  EXPECT_EQ(markedAfter("a", "click", 1, "gantt.shift"), "1 1.1 ");
  // The control click takes the phase out and leaves its task marked. When the marks are restored
  // for page a after another page's turn, the task must not bring its phase back with it.
  EXPECT_EQ(markedAfter("a", "click", 0, "gantt.control"), "1.1 ");
  EXPECT_EQ(markedAfter("b", "paint", 0, "gantt.none"), "");
  EXPECT_EQ(markedAfter("a", "paint", 0, "gantt.none"), "1.1 ");
}

TEST(PageRequest, WhatTheApplicationMarksIsMarkedForAll) {
  YcGantt chart;
  const auto isMarkedFor = [&](const char* page, const auto& object) {
    bool isMarked = false;
    chart.HandleRequest({{"gantt.cmd", "paint"}, {"gantt.page", page}},
                        [&] { isMarked = object.Marked(); });
    return isMarked;
  };
  // `plan` also serves as the name of a page. In each round one page may be known from before and
  // the other is new, so the mark has to reach both, also after the chart has been reset.
  for (const char* const plan : {"first", "next"}) {
    chart.Reset(YcResetAction::ycReloadConfiguration);
    loadSmallPlan(chart);
    const YcNode node = chart.NodeByID("2");
    node.SetMarked(true);
    for (const char* const page : {"a", plan}) EXPECT_TRUE(isMarkedFor(page, node)) << plan;
    EXPECT_TRUE(node.Marked()) << plan;
  }
  const YcHistogram histogram = chart.HistogramCollection().HistogramByName("Load");
  histogram.SetVisible(true);
  const YcCurve curve = histogram.CurveCollection().Add("Staff");
  curve.SetMarked(true);
  for (const char* const page : {"a", "b"}) EXPECT_TRUE(isMarkedFor(page, curve)) << page;
}

TEST(PageRequest, ANotesEditorOpensForWhoHasMarkedIt) {
  YcGantt chart = longPlan();
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  const YcBox note = chart.BoxCollection().Add("Note");
  note.SetFieldText(0, "Mind the gap");
  note.SetNodeID("4");
  note.SetXYOffset(900, 900);
  chart.BoxCollection().Update();
  Pages pages{&chart};
  const YcRequest click = at("click", 575, 180);
  for (const char* const page : {"a", "b"}) pages.send(page, kPaint);
  // The pages take turns: both click once to mark the note and then both once more. The mark of
  // page a has to outlast the click of page b, or a's second click would be a first one again.
  for (const char* const page : {"a", "b"})
    EXPECT_EQ(pages.send(page, click)["editor"], nullptr) << page;
  for (const char* const page : {"a", "b"})
    EXPECT_EQ(pages.send(page, click)["editor"]["text"], "Mind the gap") << page;
}

TEST(PageRequest, ACurveIsMarkedForWhoHasClickedIt) {
  YcGantt chart = smallPlan(testLookWith(
      "[LayoutAttributes]\nBarDiagramHistogramHeightRatio=100\n[HISTOGRAM_1]\nEndValue=8"));
  chart.SetSize(1000, 500);
  const YcHistogram histogram = chart.HistogramCollection().HistogramByIndex(0);
  histogram.SetVisible(true);
  const YcCurve curve = histogram.CurveCollection().FirstCurve();
  curve.SetSource(YcCurveSource::ycSetCurve);
  curve.SetPointsEquidistant(false);
  curve.SetValues(march(1), "4");
  const auto look = [&](const char* page) {
    std::string picture;
    // Renders during the request, so the picture shows the chart with the marks of this page.
    chart.HandleRequest({{"gantt.cmd", "paint"}, {"gantt.page", page}},
                        [&] { picture = chart.RenderPng(); });
    return picture;
  };
  const std::string plain = look("b");
  const int top = chart.ComponentRect(YcComponentType::ycHistogramComponent).Top;
  postAt(chart, "click", 600, top + 80, {{"page", "a"}});
  // Looks at a, b and a again, so that showing the chart to one page is seen not to change it for
  // the other.
  EXPECT_TRUE(look("a") != plain);
  EXPECT_TRUE(look("b") == plain);
  EXPECT_TRUE(look("a") != plain);
}

TEST(Request, TellsWhoeverDragsThatTheApplicationRefuses) {
  YcGantt chart =
      smallPlan(testLookWith("[DateLine_1]\nDate=15.03.2027;00:00:00;\nMoveable=YES\n"));
  const auto refuse = [](auto& change) { change.ReturnStatus = YcReturnStatus::ycRetStatFalse; };
  // A press and a release as two requests, of which the second has the message.
  const auto drag = [&](int fromX, int toX, int y) {
    postAt(chart, "mouseldown", fromX, y);
    return postAt(chart, "mouselup", toX, y)["message"];
  };
  const Json refused = "The change was not accepted.";
  chart.YcNodeModifying(refuse);
  chart.YcDateLineModifying(refuse);
  chart.YcTableWidthResizing(refuse);
  EXPECT_EQ(drag(541, 563, 93), refused);
  EXPECT_EQ(drag(591, 613, 63), refused) << "a date line";
  // The splitter reaches from 400 to 404, so 402 takes hold of it in its middle.
  EXPECT_EQ(drag(402, 350, 63), refused) << "the edge of the table";
  EXPECT_EQ(postAt(chart, "click", 541, 93)["message"], "");

  // Here the handler doesn't refuse by its status but deletes the new task. The visitor is told
  // the same, as there is no task where he has drawn one.
  chart.YcNodeCreating([](YcNodeCreatingEventArgs& change) { change.Node.Delete(); });
  chart.SetInteractionMode(YcInteractionMode::ycStamp);
  EXPECT_EQ(drag(541, 601, 153), refused);
}

TEST(Request, ATaskStaysWhereItIsIfItsCalendarHasNotEnoughWorkFurtherOn) {
  YcGantt chart = smallPlan();
  std::string errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text; });
  const YcCalendar calendar = chart.CalendarCollection().Active();
  const YcInterval closed = calendar.IntervalCollection().Add("Closed");
  closed.SetCalendarProfileName("<NONWORK>");
  // From 20 March on there is no working time and no end of it is given. The drag of 585 - 541 =
  // 44 pixels would lead four days on, where not enough work is left before that date, so the task
  // keeps its old start without an error being raised.
  closed.SetStartDateTime(march(20));
  calendar.Update();
  postAt(chart, "mouseldown", 541, 93);
  postAt(chart, "mouselup", 585, 93);
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(8)));
  EXPECT_EQ(errors, "");
}

TEST(PageRequest, PastesWhatItsVisitorHasCopied) {
  YcGantt chart = smallPlan();
  std::string message;
  // Clicks a row to mark it and then presses a letter with control. The letter is turned into the
  // number of its key: `C` is sent as 67. Returns how many tasks there are afterwards and keeps
  // the message.
  const auto press = [&](const char* page, int y, char letter, YcRequest more = {}) {
    postAt(chart, "click", 100, y, {{"page", page}});
    more.insert(
        {{"cmd", "key"}, {"key", std::to_string(letter)}, {"control", "1"}, {"page", page}});
    message = post(chart, more)["message"];
    return chart.NodeCollection().Count();
  };
  press("a", 63, 'C');
  press("b", 93, 'C');
  // Two pages have copied something, but neither is this one, so it has nothing to paste and the
  // number of tasks stays at 3.
  EXPECT_EQ(press("c", 63, 'V'), 3) << "he has copied nothing";
  EXPECT_TRUE(message.starts_with("Nothing was pasted.")) << message;
  EXPECT_EQ(press("a", 123, 'V'), 4);
  EXPECT_EQ(chart.NodeByID("4").DataField(kName), FieldValue("Survey"));

  // Pages that name the same visitor share what was copied: d copies and e pastes.
  const YcRequest ann{{"visitor", "ann"}};
  press("d", 93, 'C', ann);
  EXPECT_EQ(press("e", 63, 'V', ann), 5) << "a page of the same visitor";
  EXPECT_EQ(chart.NodeByID("5").DataField(kName), FieldValue("Foundations"));

  chart.YcNodeCreating([](YcNodeCreatingEventArgs& event) {
    if (event.Node.DataField(kName) == FieldValue("Survey"))
      event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  // Marks two rows with shift, copies both and pastes them while the handler turns down every copy
  // of `Survey`. One of the two is accepted, so the count goes from 5 to 6 and the message says
  // that it was only a part.
  postAt(chart, "click", 100, 63, {{"page", "a"}});
  postAt(chart, "click", 100, 93, {{"page", "a"}, {"shift", "1"}});
  post(chart, {{"cmd", "key"}, {"key", "67"}, {"control", "1"}, {"page", "a"}});
  EXPECT_EQ(press("a", 63, 'V'), 6);
  EXPECT_EQ(message, "Only a part of it was accepted.");
}

TEST(PageRequest, ShowsTheMarksAsIfItsVisitorWereAlone) {
  const auto makePlan = [] {
    YcGantt chart;
    chart.SetSize(800, 400);
    for (int i = 0; i < 30; ++i) {
      // Makes five phases of five tasks each: 0 gets the code 1, 1 gets 1.1, 5 gets 1.5 and 6 gets
      // 2.
      const std::string code =
          std::to_string(i / 6 + 1) + (i % 6 ? '.' + std::to_string(i % 6) : "");
      chart.InsertNodeRecord({i, "Task", march(1 + i), march(5 + i), {}, {}, code});
    }
    chart.EndLoading();
    return chart;
  };
  // One chart for three pages is compared with three charts for one page each. Every request goes
  // to the shared chart and to that of its page, and both must give the same picture.
  YcGantt shared = makePlan(), alone[] = {makePlan(), makePlan(), makePlan()};
  // The fixed seed makes the steps the same in each run, so a failure at a certain step can be
  // repeated.
  std::minstd_rand random(1);
  std::array<bool, 3> mustClick{};
  for (int step = 0; step < 200; ++step) {
    // In the first three steps each page looks once, so all of them are known before the first
    // mark or deletion.
    const int page = step < 3 ? step : random() % 3;
    YcRequest request{{"gantt.page", std::to_string(page)},
                      {"gantt.cmd", step < 3       ? "paint"
                                    : random() % 3 ? "click"
                                                   : "key"},
                      {"gantt.x", std::to_string(60 + random() % 700)},
                      {"gantt.y", std::to_string(50 + random() % 330)},
                      {"gantt.key", random() % 2 ? "38" : "40"},
                      {"gantt.shift", random() % 3 ? "0" : "1"},
                      {"gantt.control", random() % 3 ? "0" : "1"}};
    // After a marked row was deleted, the next request of that page has to be a plain click, which
    // sets the marks afresh. The flag is cleared as it is read.
    if (std::exchange(mustClick[page], false)) {
      request["gantt.cmd"] = "click";
      request["gantt.shift"] = request["gantt.control"] = "0";
    }
    const auto look = [&](YcGantt& chart) {
      std::string picture;
      chart.HandleRequest(request, [&] { picture = chart.RenderPng(); });
      return picture;
    };
    ASSERT_TRUE(look(shared) == look(alone[page])) << "step " << step;
    if (random() % 8 != 0) continue;
    const std::string id = std::to_string(random() % 30);
    // A page that isn't at work knows only about where its current row was.
    for (int other = 0; other < 3; ++other) {
      const YcNode node = alone[other].NodeByID(id);
      // Has to be found out before the deletion, for afterwards the marks of that task can't be
      // asked for. The task may be gone since an earlier step, hence the check of `node`.
      mustClick[other] |= node && node.Marked();
    }
    for (YcGantt* const chart : {&shared, &alone[0], &alone[1], &alone[2]})
      chart->DeleteNodeRecord({id});
  }
}

TEST(PageRequest, F2EditsWhatItsVisitorHasMarked) {
  YcGantt chart = smallPlan(testLookWith(kF2EditsMarkedCells));
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  Pages pages{&chart};
  const YcRequest f2{{"cmd", "key"}, {"key", "113"}}, down{{"cmd", "key"}, {"key", "40"}};
  for (const char* const page : {"a", "b"}) pages.send(page, kPaint);
  pages.send("a", at("click", 450, 63));
  pages.send("b", at("click", 250, 93));  // on a start
  // The click on the bar and the one on the start have left different marks, so the same key opens
  // a name for page a and a date for page b.
  EXPECT_EQ(pages.send("a", f2)["editor"]["text"], "Survey");
  EXPECT_EQ(pages.send("b", f2)["editor"]["dataType"], 4);
  pages.send("a", down);
  EXPECT_EQ(pages.send("a", f2)["editor"]["text"], "Foundations") << "in its own column";

  // Page a marks the third row and then clicks node 2, which has moved up since its picture was
  // made. The click is missed, and the mark from before is dropped with it, so F2 has nothing to
  // edit.
  pages.send("a", at("click", 100, 123));
  chart.DeleteNodeRecord({"1"});
  EXPECT_EQ(pages.send("a", at("click", 541, 93))["missed"], Json{1});
  EXPECT_EQ(pages.send("a", f2)["editor"], nullptr) << "he doesn't mean what was marked before";
}

TEST(PageRequest, TellsWhetherWhatIsMarkedTakesLetters) {
  YcGantt chart = smallPlan(testLookWith(kF2EditsMarkedCells));
  const YcRequest f2{{"cmd", "key"}, {"key", "113"}};
  // There are three answers: null if nothing that could be edited is marked, true if the marked
  // cell can be typed into, and false if it is one that can't be changed.
  EXPECT_EQ(postAt(chart, "click", 541, 93)["takesLetters"], nullptr) << "nothing is edited here";
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  EXPECT_EQ(post(chart, {{"cmd", "paint"}})["takesLetters"], true);
  const FieldValue nothing;
  // Empties all the cells of the row. The text for the screen reader is then empty, but the cell
  // still takes letters, so a page mustn't conclude from the one to the other.
  chart.UpdateNodeRecord({"2", nothing, nothing, nothing, nothing, nothing});
  const Json empty = post(chart, {{"cmd", "paint"}});
  EXPECT_EQ(empty["marked"], "");
  EXPECT_EQ(empty["takesLetters"], true);

  chart.DataTableCollection()
      .DataTableByName("Maindata")
      .DataTableFieldCollection()
      .DataTableFieldByIndex(kEnd)
      .SetEditable(false);
  // The click goes to the end, which has just been made read-only. F2 on it gives a message
  // instead of silence.
  EXPECT_EQ(postAt(chart, "click", 300, 63)["takesLetters"], false);
  EXPECT_EQ(post(chart, f2)["message"], "What is marked can't be changed here.");
  EXPECT_EQ(postAt(chart, "click", 541, 200)["takesLetters"], nullptr);
}

TEST(PageRequest, GoesOnToTheNextCellOnlyOnceATextIsStored) {
  YcGantt chart =
      smallPlan(testLookWith(kF2EditsMarkedCells + std::string("\nEnterEditsNextCellBelow=YES\n")));
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  const auto enter = [&](const char* text) {
    return post(chart, {{"cmd", "key"}, {"key", "13"}, {"value", text}});
  };
  for (int time = 0; time < 2; ++time) postAt(chart, "click", 230, 63);
  // A day that doesn't exist is refused, and the mark stays in the row of the mistake instead of
  // going down.
  EXPECT_EQ(enter("31 Feb 27")["valueRefused"], true);
  EXPECT_EQ(post(chart, {{"cmd", "paint"}})["marked"], "Survey, 01.03.27, 06.03.27, 100");
  for (int time = 0; time < 2; ++time) postAt(chart, "click", 230, 63);
  // Now the date is valid, so it is stored and the editor opens in the cell below, with the start
  // of the second task.
  EXPECT_EQ(enter("02.03.27")["editor"]["text"], "08.03.27");
}

TEST(PageRequest, TheWheelZoomsAroundThePointerWhereThatIsAllowed) {
  for (const char* const inverted : {"NO", "YES"}) {
    YcGantt chart(
        testLookWith("[Parameter]\nAllowZoomingPerMouseWheel=YES\n"
                     "InvertZoomingPerMouseWheel=" +
                     std::string(inverted)));
    chart.SetSize(1000, 400);
    addStaircase(chart, 100);
    int told = 0;
    chart.YcZoomFactorChanged([&](auto&) { ++told; });
    // Scrolled away from the edges in both directions, so there is room to keep the place under
    // the pointer where it is.
    scroll(chart, "6", "0", "position", 900);
    scroll(chart, "6", "1", "position", 900);
    const std::string there = postAt(chart, "tooltip", 700, 250)["tooltip"];
    const bool isInverted = *inverted == 'Y';
    // With the wheel inverted, -5 has the effect that 5 has otherwise: both lead from 100 to 150
    // percent, and the event is raised once for the whole turn.
    postAt(chart, "zoom", 700, 250, {{"lines", isInverted ? "-5" : "5"}});
    EXPECT_EQ(chart.ZoomFactor(), 150);
    EXPECT_EQ(told, 1);
    // The same tooltip at the same pixel before and after shows that the zoom has kept what was
    // under the pointer.
    EXPECT_EQ(postAt(chart, "tooltip", 700, 250)["tooltip"], there);
  }
  // Without the setting the wheel leaves the factor at 100, and the request isn't an error.
  YcGantt plain = longPlan();
  postAt(plain, "zoom", 700, 250, {{"lines", "5"}});
  EXPECT_EQ(plain.ZoomFactor(), 100);
}

TEST(PageRequest, AnEditorStaysAtItsCellWhateverOthersDo) {
  YcGantt chart = smallPlan();
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  Pages pages{&chart};
  for (const char* const page : {"a", "b"}) pages.send(page, kPaint);
  for (int time = 0; time < 2; ++time) pages.send("a", at("click", 100, 93));
  const int y = pages.send("a", kPaint)["editor"]["y"];
  for (int time = 0; time < 2; ++time) pages.send("b", at("click", 100, 63));
  chart.DeleteNodeRecord({"1"});
  // The row above is deleted, so the editor of page a moves up with its own row by 30 pixels. Page
  // b was editing in the deleted row and has no editor any more.
  EXPECT_EQ(pages.send("a", kPaint)["editor"]["y"], y - 30);
  EXPECT_EQ(pages.send("b", kPaint)["editor"], nullptr);
  EXPECT_EQ(pages.send("a", {{"cmd", ""}})["editor"], nullptr) << "he has left it";
}

TEST(PageRequest, WhatIsTypedForAFoldedRowUnfoldsIt) {
  YcGantt chart = phaseWithTask();
  const YcGroup phase = chart.GroupCollection().FirstGroup();

  const std::string cell = openEditor(chart)["editor"]["cell"];
  phase.SetCollapsed(true);
  const Json folded = post(chart, {{"cmd", "paint"}})["editor"];
  // The row is hidden, so the editor keeps its cell but has no area and no text. The page can tell
  // from this that its text still has a place to go.
  EXPECT_EQ(folded, (Json{{"cell", cell}, {"x", 0}, {"y", 0}, {"width", 0}, {"height", 0}}));
  // Storing the text unfolds the phase, so the visitor sees where it has gone.
  EXPECT_FALSE(post(chart, {{"cmd", "refresh"}, {"cell", cell}, {"value", "Dig"}})["valueLost"]);
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Dig"));
  EXPECT_FALSE(phase.Collapsed());

  openEditor(chart);
  const YcRequest look{{"cmd", "paint"}, {"cell", cell}};
  EXPECT_EQ(post(chart, look)["editor"]["cell"], cell);
  chart.NodeByID("2").Delete();
  // An empty `cell` says that the cell is gone for good, which differs from the empty area of one
  // that is only hidden.
  EXPECT_EQ(post(chart, look)["editor"]["cell"], "");
}

// A page may name any cell.
TEST(PageRequest, ACellThatAVisitorCannotOpenTellsAndTakesNothing) {
  YcGantt chart = phaseWithTask();
  const std::string cell = openEditor(chart)["editor"]["cell"];
  const auto write = [&] {
    // Leaves the editor first, so the text that follows can rely only on the name of the cell.
    post(chart, {{"cmd", ""}});
    return post(chart, {{"cmd", "refresh"}, {"cell", cell}, {"value", "Dig"}})["valueLost"];
  };
  const YcGroup phase = chart.GroupCollection().FirstGroup();
  phase.SetCollapsed(true);
  chart.YcGroupModifying(
      [](auto& change) { change.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  // The cell lies in a folded phase, and the handler doesn't let it be unfolded. The text is
  // reported as lost instead of being written where it can't be seen.
  EXPECT_TRUE(write());
  EXPECT_TRUE(phase.Collapsed());

  phase.SetCollapsed(false);
  // Hides the column of the names. A cell in it can't be opened, so it neither takes a text nor
  // gives its own away.
  chart.TableCollection().Active().SetColumnWidth(1, 0);
  EXPECT_TRUE(write());
  EXPECT_FALSE(post(chart, {{"cmd", "paint"}, {"cell", cell}})["editor"].contains("text"));
  EXPECT_EQ(nameOfSecond(chart), FieldValue("Task"));
}

TEST(PageRequest, AnEditorStaysInSightInASmallerWindow) {
  YcGantt chart = longPlan();
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  chart.SetResizingByPageAllowed(true);
  const auto paint = [&](const char* height) {
    return post(chart, {{"cmd", "paint"}, {"width", "1000"}, {"height", height}})["editor"];
  };
  paint("400");
  // 363 is 63 + 300, the middle of row 11, which is in sight in a window of 400 but not in one of
  // 200.
  postAt(chart, "click", 100, 363);
  const Json editor = postAt(chart, "click", 100, 363)["editor"];
  const Json later = paint("200");
  // The chart has scrolled along when the window became smaller, so the editor is there at its
  // full height.
  EXPECT_EQ(later["cell"], editor["cell"]);
  EXPECT_EQ(later["height"], editor["height"]);
  post(chart, {{"cmd", "scroll"}, {"pane", "6"}, {"vertical", "1"}, {"lines", "-100"}});
  // Scrolled to the top, row 11 begins at 348, below a window of 200. As the visitor has done that
  // himself, the next painting doesn't fetch the editor back.
  EXPECT_EQ(paint("200")["height"], 0) << "he has scrolled away himself";
}

TEST(PageRequest, ADragIsThatOfTheLatestPress) {
  YcGantt chart = smallPlan();
  Pages pages{&chart};
  for (const char* const page : {"a", "b"}) pages.send(page, kPaint);
  const FieldValue start = chart.NodeByID("1").DataField(kStart);
  // This press stays without its release, and the request of page b makes the chart put it aside.
  // The second press has to replace it, or the release would move the first task.
  pages.send("a", at("mouseldown", 450, 63));  // its release gets lost
  pages.send("b", at("click", 100, 93));
  pages.send("a", at("mouseldown", 541, 93));
  pages.send("a", at("mouselup", 563, 93));
  EXPECT_EQ(chart.NodeByID("1").DataField(kStart), start);
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(10)));
}

TEST(PageRequest, SaysWhatItHasNotFound) {
  YcGantt chart = smallPlan();
  const Json seen = post(chart, {{"cmd", "paint"}, {"seen", ""}});
  chart.DeleteNodeRecord({"1"});
  YcRequest steps{{"seen", seen["picture"]}};
  int number = 0;
  for (const char* const step : {"cancel", "mouseldown", "mouselup", "key", "click"}) {
    // The first step has names without an ending, the second `.2` and so on, as the chart expects
    // it.
    const std::string end = ++number == 1 ? "" : '.' + std::to_string(number);
    for (const auto& [name, value] : YcRequest{{"cmd", step},
                                               {"picture", seen["picture"]},
                                               {"x", "100"},
                                               {"y", "63"},
                                               {"key", "113"}}) {
      steps[name + end] = value;
    }
  }
  // Node 1, which was at this place in the picture, is gone. The press and the click, steps 2 and
  // 5, are listed, while the release and the key that depend on a missed step aren't.
  EXPECT_EQ(post(chart, steps)["missed"], (Json{2, 5}));
}

// What the script posts beside a point.
std::string namesAt(const Json& reply, int x, int y) {
  // Lists the names of the places that contain the point, with spaces between them and in the
  // order of the reply. The right and lower edges don't belong to a place: one at 400 with a width
  // of 4 ends at 403.
  std::string names;
  for (const Json& place : reply["places"]) {
    const int left = place["x"], top = place["y"], width = place["width"], height = place["height"];
    if (x < left || y < top || x >= left + width || y >= top + height) continue;
    names += (names.empty() ? "" : " ") + std::string(place["name"]);
  }
  return names;
}

TEST(PageRequest, GoesOnInAnotherProcess) {
  const struct {
    const char* what;
    std::function<void(YcGantt&)> change;  // before the first request arrives there
    FieldValue start;                      // of the bar that is dragged
    Json missed;
    const char* name;  // where one is typed
  } cases[] = {
      {"nothing has changed", [](YcGantt&) {}, march(10), Json::array(), "Piles"},
      {"something else has", [](YcGantt& chart) { chart.DeleteNodeRecord({"3"}); }, march(10),
       Json::array(), "Piles"},
      {"another row lies there", [](YcGantt& chart) { chart.DeleteNodeRecord({"1"}); }, march(8),
       Json{1}, "Piles"},
  };
  for (const char* const look : {"", "[Settings]\nRightToLeft=YES"}) {
    // Turns an x into the one at the other side of a window 1000 pixels wide: 541 becomes 999 -
    // 541 = 458. Otherwise it stays as it is.
    const int turn = *look ? 999 : 0, sign = *look ? -1 : 1;
    const int bar = turn + sign * 541, target = turn + sign * 563;
    for (const auto& [what, change, start, missed, name] : cases) {
      // Two charts with the same plan stand for two processes. The second has not made the picture
      // that the visitor looks at and has not seen his press.
      YcGantt before = smallPlan(testLookWith(look)), after = smallPlan(testLookWith(look));
      before.SetInPlaceEditingOnNodesInTableEnabled(true);
      after.SetInPlaceEditingOnNodesInTableEnabled(true);
      const Json seen = post(before, {{"cmd", "paint"}, {"seen", ""}});
      postAt(before, "click", turn + sign * 100, 93);
      const std::string cell = postAt(before, "click", turn + sign * 100, 93)["editor"]["cell"];
      change(after);
      // The request therefore brings along what the other chart would know: the place and the
      // picture of the press, and the names of what lay there and at the target. The second chart
      // compares these names with its own places.
      const YcRequest press{
          {"press.x", std::to_string(bar)},   {"press.y", "93"},
          {"press.picture", seen["picture"]}, {"press.there", namesAt(seen, bar, 93)},
          {"picture", seen["picture"]},       {"there", namesAt(seen, target, 93)}};
      // If node 1 is missing, another task lies at 93 than the one that was pressed, so the drag
      // is refused and nothing moves.
      EXPECT_EQ(postAt(after, "mouselup", target, 93, press)["missed"], missed) << what;
      EXPECT_EQ(after.NodeByID("2").DataField(kStart), start) << what;
      // The name of the cell means the same in both charts, also if the rows have moved, so the
      // text reaches node 2 in each case.
      EXPECT_FALSE(
          post(after, {{"cmd", "refresh"}, {"value", "Piles"}, {"cell", cell}})["valueLost"]);
      EXPECT_EQ(nameOfSecond(after), FieldValue(name)) << what;
    }
  }
}

// One of several pages that show a chart. It knows no more than its latest picture.
struct ShownPage {
  struct Row {
    std::string id;
    int middle;
    int bar;  // a place within it
  };

  YcGantt* chart;
  std::string id;
  std::string picture = {};
  std::vector<Row> rows = {};
  std::string held = {};    // the task whose bar the visitor has in his hand
  std::string edited = {};  // and the one whose name he types
  std::string marked = {};

  Json send(YcRequest fields) {
    fields.insert({{"seen", picture}, {"page", id}, {"picture", picture}, {"mode", "select"}});
    const Json reply = post(*chart, fields);
    picture = reply["picture"];
    // The rows are read from the chart right after the reply, while it still stands as this page
    // sees it, so they match the picture that the page has just got.
    rows.clear();
    const YcNodeCollection shown = chart->NodeCollection();
    // The marked task has to be read first, as the selection below changes what the same
    // collection goes through.
    marked = shown.SelectNodes(YcSelectionType::ycSelected) > 0 ? shown.FirstNode().ID() : "";
    shown.SelectNodes(YcSelectionType::ycAllVisible);
    for (const YcNode& node : shown) {
      const YcPoint place = *node.GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                    YcNodeReferencePoint::ycNRPCenterCenter);
      // Leaves out rows close to the upper and lower edge of the diagram. The positions are
      // counted from its corner, so 48 and 404 are added to make them places in the picture.
      if (place.Y > 10 && place.Y < 330) rows.push_back({node.ID(), 48 + place.Y, 404 + place.X});
    }
    return reply;
  }
  Json sendAt(const char* command, int x, int y, YcRequest more = {}) {
    more.insert({{"cmd", command}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
    return send(more);
  }
};

TEST(PageRequest, ChangesOnlyWhatItsVisitorSees) {
  YcGantt chart(testLookWith(kF2EditsMarkedCells));
  allowAll(chart);
  chart.SetSize(1000, 400);
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  for (int i = 1; i <= 50; ++i) {
    chart.InsertNodeRecord({i, "Task", march(1 + i % 30), march(5 + i % 30)});
  }
  // A copy of all the data, to be compared after each step.
  const auto records = [&] {
    std::map<std::string, FieldValues> all;
    for (const YcNode& node : chart.NodeCollection()) all[node.ID()] = node.AllData();
    return all;
  };
  ShownPage pages[] = {{&chart, "a"}, {&chart, "b"}};
  for (ShownPage& page : pages) page.send({{"cmd", "paint"}});
  std::minstd_rand random(1);
  std::map<int, int> changes;
  auto before = records();
  for (int step = 0; step < 400; ++step) {
    // The page at work is the first one, and in one of four steps the two change places together
    // with all that they remember.
    if (random() % 4 == 0) std::swap(pages[0], pages[1]);
    ShownPage& page = pages[0];
    // A copy, because `send` clears and refills the rows.
    const ShownPage::Row row = page.rows[random() % page.rows.size()];
    // The list sets how often an action comes up: of ten draws, three go to pressing and releasing
    // and two to opening an editor.
    const int action = std::array{0, 1, 2, 2, 2, 3, 3, 4, 5, 6}[random() % 10];
    // The one task that the visitor means to change in this step. If it stays empty, no task may
    // change at all.
    std::string meant;
    switch (action) {
      case 0:
        page.send({{"cmd", "scroll"},
                   {"pane", "6"},
                   {"vertical", "1"},
                   {"lines", step % 2 ? "4" : "-3"}});
        break;
      case 1:
        // Only one in four of these draws deletes, so that enough of the 50 tasks are left for the
        // other actions.
        if (random() % 4 != 0) break;
        meant = row.id;
        page.sendAt("click", row.bar, row.middle, {{"mode", "delete"}});
        break;
      case 2:
        // Pressing and releasing are separate steps, so the other page can do something while the
        // bar is held.
        if (page.held.empty()) {
          page.sendAt("mouseldown", row.bar, row.middle);
          page.held = row.id;
        } else {
          meant = std::exchange(page.held, "");
          page.sendAt("mouselup", 420 + random() % 500, row.middle);
        }
        break;
      case 3: {
        page.sendAt("click", 100, row.middle);
        // The first click may have brought a newer picture in which another task lies at this
        // height. What the second click opens is judged by that one.
        const auto seen = std::ranges::find(page.rows, row.middle, &ShownPage::Row::middle);
        if (seen == page.rows.end()) break;  // the chart has scrolled
        const std::string id = seen->id;
        page.edited = page.sendAt("click", 100, row.middle)["editor"].is_null() ? "" : id;
        break;
      }
      case 4:
        meant = std::exchange(page.edited, "");
        page.send({{"cmd", "key"}, {"key", "9"}, {"value", "Typed " + std::to_string(step)}});
        // Tab has opened the next cell, and a refresh without a value closes it again without
        // storing anything.
        page.send({{"cmd", "refresh"}});
        break;
      case 5:
        // Has to be read before the key is sent, because each reply replaces `marked`.
        meant = page.marked;
        page.send({{"cmd", "key"}, {"key", "113"}});
        page.send({{"cmd", "refresh"}, {"value", "Typed " + std::to_string(step)}});
        break;
      case 6:  // the same at once, on what he has just clicked
        meant = row.id;
        // Click, F2 and the typed text arrive in one request, so the visitor hasn't seen a picture
        // in between. If the click is missed, the text must not land on what was marked before.
        page.sendAt("click", row.bar, row.middle,
                    {{"cmd.2", "key"},
                     {"key.2", "113"},
                     {"picture.2", page.picture},
                     {"cmd.3", "refresh"},
                     {"value.3", "Typed " + std::to_string(step)}});
        break;
    }
    const auto after = records();
    for (const auto& [id, values] : before) {
      const auto found = after.find(id);
      // A task that is the same as before is fine. One that was changed or deleted must be the one
      // that was meant.
      if (found != after.end() && found->second == values) continue;
      ASSERT_EQ(id, meant) << "step " << step << ", action " << action;
      ++changes[action];
    }
    before = after;
  }
  // Makes sure that the steps have really changed something: a chart that refused everything would
  // pass the check above as well.
  for (const int action : {1, 2, 4, 5, 6}) EXPECT_GT(changes[action], 5) << action;
}

TEST(PageRequest, ReadsInputForDialogs) {
  // Without an `input` field, or with the fields of another ID, there is no input to read, which
  // isn't an error. A field that is there but malformed throws, as the end of the test shows.
  EXPECT_FALSE(YcGantt::ReadInput({{"gantt.cmd", "click"}}));
  EXPECT_FALSE(YcGantt::ReadInput({{"gantt.input", "press"}}, "other"));
  const std::optional<YcInput> press = YcGantt::ReadInput(
      {{"gantt.input", "press"}, {"gantt.x", "7"}, {"gantt.y", "-8"}, {"gantt.control", "1"}});
  ASSERT_TRUE(press);
  EXPECT_EQ(press->Kind, YcInputKind::ycPress);
  EXPECT_EQ(press->X, 7);
  // A place may be negative, but 99999 is out of range.
  EXPECT_EQ(press->Y, -8);
  EXPECT_TRUE(press->Control && !press->Shift);
  EXPECT_EQ(YcGantt::ReadInput({{"gantt.input", "text"}, {"gantt.text", "ä"}})->Text, "ä");
  for (const YcRequest& malformed :
       std::initializer_list<YcRequest>{{{"gantt.input", "pull"}},
                                        {{"gantt.input", "press"}, {"gantt.x", "99999"}},
                                        {{"gantt.input", "text"}, {"gantt.text", "\xC3("}}}) {
    EXPECT_THROW(YcGantt::ReadInput(malformed), YcOutOfRangeException);
  }
}

TEST(PageRequest, FindsTheScriptWithAllItsParts) {
  const std::optional<YcWebResource> script = YcGantt::WebResource("gantt.js");
  ASSERT_TRUE(script);
  EXPECT_EQ(script->Type, "text/javascript; charset=utf-8");
  // The script is delivered as one text, so no `import` may be left in it that would ask for
  // another file.
  EXPECT_FALSE(std::regex_search(std::string(script->Content), std::regex("\\bimport\\b")));
  EXPECT_TRUE(script->Content.find("\nexport class GanttChart") != std::string_view::npos);
  // Only the exact name is found: not with other capitals, a path or a missing ending, and not the
  // name of a part.
  for (const char* other : {"", "gantt", "../gantt.js", "GANTT.JS", "view.js"}) {
    EXPECT_FALSE(YcGantt::WebResource(other));
  }
}

TEST(Request, ScrollsWithinTheLimits) {
  YcGantt chart = longPlan();
  const Json bar = withValue(post(chart)["scrollBars"], "vertical", true);
  // The position goes from 0 to `max` less the page, since the last page already shows the end. A
  // hundred rows of 30 pixels make the 3000 that are expected for `max`.
  const int page = bar["page"], last = int(bar["max"]) - page, x = bar["x"], y = bar["y"];
  EXPECT_NEAR(int(bar["max"]), 3000, 2);
  EXPECT_EQ(positionOf(scroll(chart, "6", "1", "position", 123), true), 123);
  // The table and the diagram scroll up and down together. A line is a twentieth of the page in
  // whole pixels: for a page of 340 that would be 17, and two lines back from 123 would lead to
  // 89.
  EXPECT_EQ(positionOf(scroll(chart, "2", "1", "lines", -2), true), 123 - 2 * (page / 20));
  EXPECT_EQ(positionOf(scroll(chart, "6", "1", "lines", INT_MIN), true), 0);
  EXPECT_EQ(positionOf(postAt(chart, "click", x, y + 5), true), 0);  // on the thumb
  // A click below the thumb goes on by one page, and the next one above it goes back to the start.
  EXPECT_EQ(positionOf(postAt(chart, "click", x, y + page - 5), true), page);
  EXPECT_EQ(positionOf(postAt(chart, "click", x, y), true), 0);
  EXPECT_EQ(positionOf(scroll(chart, "5", "0", "position", 777), false), 777);
  // Scrolling the table sideways doesn't touch the horizontal position of the diagram.
  EXPECT_EQ(positionOf(scroll(chart, "2", "0", "position", 0), false), 777);

  EXPECT_EQ(positionOf(scroll(chart, "6", "1", "position", INT_MAX), true), last);
  chart.SetToolTipTextSupplyingEventEnabled(true);
  chart.YcToolTipTextSupplying([](auto& event) { event.Text = event.Node.ID(); });
  // At the very end the last row lies at the lower edge of the page, so 15 pixels above it is the
  // middle of row 100 and 45 above it that of row 99.
  EXPECT_EQ(postAt(chart, "tooltip", 100, y + page - 15)["tooltip"], "100");
  EXPECT_EQ(postAt(chart, "tooltip", 100, y + page - 45)["tooltip"], "99");
}

TEST(Request, ScrollsAsFarAsTheLabelOfTheLastBar) {
  YcGantt chart(testLook());
  chart.SetSize(700, 200);
  chart.InsertNodeRecord({"1", "Survey", march(1), march(6)});
  // The last bar has no length, so the end of the plan in pixels is decided by its long label.
  chart.InsertNodeRecord({"2", "Handover of all the keys", march(90), march(90)});
  chart.EndLoading();
  const auto distanceFromEdge = [&] {
    scroll(chart, "6", "0", "position", INT_MAX);
    return chart.NodeByID("2")
        .GetPositionInView(YcViewReferencePoint::ycVRPTopRight, YcNodeReferencePoint::ycNRPTopRight)
        ->X;
  };
  EXPECT_NEAR(distanceFromEdge(), 0, 1);
  chart.SetVisibleProjectEnd(march(93));
  // An end that the application has set isn't widened or narrowed by a label, so there is now room
  // to the right of it.
  EXPECT_GT(distanceFromEdge(), 50) << "an end that was set is the end";
}

TEST(Request, ScrollsATableThatIsWiderThanItsPane) {
  YcGantt chart = longPlan();
  chart.SetSize(600, 400);
  std::vector<int> columns;
  chart.YcTableCaptionLeftClicking([&](auto& event) { columns.push_back(event.ColumnIndex); });
  scroll(chart, "6", "0", "position", 70);
  postAt(chart, "click", 290, 20);
  // The bar is found by its pane, as both the table and the diagram have a horizontal one. The
  // wish for 500 ends at 400 - 300 = 100.
  const Json bar = withValue(scroll(chart, "2", "0", "position", 500)["scrollBars"], "pane", 2);
  EXPECT_EQ(bar["position"], 100) << "the table is 400 pixels wide, and has 300";
  postAt(chart, "click", 290, 20);
  // The same pixel of the picture is in column 3 first, and 100 pixels further on in the table, at
  // 390, in column 4.
  EXPECT_EQ(columns, (std::vector{3, 4}));
  EXPECT_EQ(withValue(post(chart)["scrollBars"], "pane", 6)["position"], 70);

  // The wide window has room for the whole table, so its old offset mustn't shift the columns any
  // longer.
  chart.SetSize(1000, 400);
  postAt(chart, "click", 290, 20);
  EXPECT_EQ(columns.back(), 3) << "there is nothing to scroll";
}

// Docked on each side, over the chart and in a window of its own.
class WorldViewRequest : public testing::TestWithParam<int> {
 protected:
  // The parameter is the window mode, and the chart built here takes the place of the default
  // given at the member. The 900 rows make sure that there is much to scroll.
  WorldViewRequest()
      : chart(testLookWith("[BarAdditionalView_1]\nScrollBarMode=3\nWindowMode=" +
                           std::to_string(GetParam()))) {
    chart.SetSize(1000, 400);
    addStaircase(chart, 900);
    chart.SetWorldViewVisible(true);
  }
  YcGantt chart{testLook()};
};
// The end of the range is excluded, so the modes are 1 to 6.
INSTANTIATE_TEST_SUITE_P(, WorldViewRequest, testing::Range(1, 7));

TEST_P(WorldViewRequest, StandsAnyNumber) {
  for (const char* vertical : {"1", "0"}) {
    // The largest and smallest numbers can't be multiplied by the height of a line within an int,
    // so the chart has to limit them and still end up between 0 and the last position.
    for (const int far : {INT_MAX, INT_MIN, INT_MAX / 20, -1, 0}) {
      scroll(chart, "17", vertical, "lines", far);  // at first there is no picture yet
      scroll(chart, "17", vertical, "position", far);
      const Json reply = post(chart);
      for (const Json& bar : reply["scrollBars"]) {
        EXPECT_GE(bar["position"], 0);
        EXPECT_LE(bar["position"], int(bar["max"]) - int(bar["page"]));
      }
    }
  }
  const std::string before = chart.RenderPng();
  for (const char* number : {"", "x", "1e9", "0x7F", " 7", "7.5", "99999999999", "NaN"}) {
    for (const char* field : {"position", "lines", "pane", "vertical"}) {
      YcRequest request{{"cmd", "scroll"}, {"pane", "17"}};
      // The request is valid apart from the one field under test. With `lines` the position is
      // left out, because both together would be refused anyway and hide the reason.
      if (field != std::string("lines")) request["position"] = "7";
      request[field] = number;
      EXPECT_THROW(post(chart, request), YcOutOfRangeException) << field << number;
    }
  }
  // The fields of another control change nothing, and neither have the refused requests: the
  // picture is the one from before.
  chart.HandleRequest({{"other.cmd", "scroll"}, {"other.pane", "17"}, {"other.position", "7"}});
  EXPECT_TRUE(areSame(chart.RenderPng(), before));
}

TEST_P(WorldViewRequest, StandsADragToAnywhere) {
  constexpr int kEnds[] = {INT16_MIN, -1, 0, 399, INT16_MAX};
  for (int step = 0; step < 40; ++step) {
    const Json world = withValue(post(chart)["panes"], "id", 17);
    if (world.is_null()) break;  // its window has been closed
    // Goes through the view from its first edge to its last. The two cycles of 5 and 7 steps meet
    // in all their 35 combinations within the 40 steps.
    const int x = int(world["x"]) + int(world["width"]) * (step % 5) / 4;
    const int y = int(world["y"]) + int(world["height"]) * (step % 7) / 6;
    postAt(chart, "mouseldown", x, y);
    // Moves and releases far outside of the window as well, up to the limits of a 16-bit number.
    // After the release no drag may be left over.
    postAt(chart, "tooltip", kEnds[step % 5], kEnds[step % 4]);
    const Json reply = postAt(chart, "mouselup", kEnds[step / 5 % 5], kEnds[step % 5]);
    EXPECT_TRUE(reply["interaction"].is_null());
    EXPECT_EQ(reply["width"], 1000);
  }
  EXPECT_TRUE(imageOf(chart) == chart.RenderDesktopPng());
}

TEST(Request, AWindowOfAnySizeCanBeScrolled) {
  YcGantt chart = longPlan();
  // Some of these windows are too small for the headings or the table. Each pane that the reply
  // still lists must take a scroll request in both directions.
  for (const auto& [width, height] : {std::pair(700, 20), {20, 700}, {410, 60}, {1, 1}}) {
    chart.SetSize(width, height);
    const Json panes = post(chart)["panes"];
    for (const Json& pane : panes) {
      for (const char* vertical : {"0", "1"}) {
        EXPECT_EQ(scroll(chart, pane["id"].dump().c_str(), vertical, "lines", 3)["width"], width);
      }
    }
  }
}

TEST(Request, SaysWhyAMultiStateFieldDoesNotStep) {
  YcGantt chart = smallPlan(
      testLookWith("[Parameter]\nBARShowInPlaceEditorOnTable=YES\n"
                   "[Table_1_Format_2]\nFieldMultiStates=YC_NO,YC_NO,YC_NO,YC_YES\n"
                   "BitmapFilenameFields=-1,-1,-1,7\nMapNames=,,,Lights\n"
                   "[Map_1]\nName=Lights\nType=GraphicsFileMap\n1=red,red.png\n2=green,green.png"));
  chart.YcErrorOccurred([](auto&) {});  // the files aren't there
  for (const char* state : {"red", "green"}) {
    EXPECT_EQ(postAt(chart, "click", 370, 93)["message"], "");
    EXPECT_EQ(chart.NodeByID("2").DataField(kTeam), FieldValue(state));
  }
  chart.YcNodeModifying([](auto& event) { event.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  EXPECT_NE(postAt(chart, "click", 370, 93)["message"], "");
  // The message belongs to the request that was refused and isn't repeated by the next.
  EXPECT_EQ(post(chart)["message"], "");
}

TEST(Request, ReadsOutWhatACellHasNoRoomFor) {
  YcGantt chart = smallPlan();
  const std::string name = "Foundations for the house and the garage beside it";
  for (const std::string& one : {std::string("Foundations"), name}) {
    const YcNode node = chart.NodeByID("2");
    node.SetDataField(kName, one);
    node.Update();
    // The tooltip gives the name only if it is too long for its column. A short one, or a date
    // that fits, needs none.
    EXPECT_EQ(postAt(chart, "tooltip", 100, 93)["tooltip"], one == name ? name : "");
    EXPECT_EQ(postAt(chart, "tooltip", 230, 93)["tooltip"], "");
  }
}

TEST(Request, AsksBeforeItScrolls) {
  YcGantt chart = longPlan();
  std::vector<int> scrolled;
  chart.YcScrolling([](auto& event) {
    if (event.Position > 100) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  chart.YcScrolled([&](auto& event) { scrolled.push_back(event.Position); });
  // The handler is there already, but isn't asked before the events are switched on, so 200 is
  // reached though it would refuse it.
  EXPECT_EQ(positionOf(scroll(chart, "6", "1", "position", 200), true), 200);
  chart.SetScrollEventsEnabled(true);
  // The first 50 moves the chart, the second changes nothing and the 300 is refused. All three end
  // at 50, and only the real move is reported.
  for (const int position : {50, 50, 300}) {
    EXPECT_EQ(positionOf(scroll(chart, "6", "1", "position", position), true), 50);
  }
  EXPECT_EQ(scrolled, std::vector{50});
}

TEST(Request, TheTooltipIsAFieldOrWhatTheHandlerMakesOfIt) {
  YcGantt chart = smallPlan(testLookWith("[EncryptedDataFieldIDs]\nNodeTooltipTextFieldID=1"));
  chart.YcToolTipTextSupplying([](auto& event) { event.Text += " of " + event.Node.ID(); });
  const Json onBar = postAt(chart, "tooltip", 541, 93);
  // As long as the event isn't enabled the text comes from data field 1 alone, and the handler
  // adds nothing.
  EXPECT_EQ(onBar["tooltip"], "Foundations");
  EXPECT_EQ(onBar["cursor"], "move");
  chart.SetToolTipTextSupplyingEventEnabled(true);
  EXPECT_EQ(postAt(chart, "tooltip", 541, 93)["tooltip"], "Foundations of 2");
  EXPECT_EQ(postAt(chart, "tooltip", 900, 93)["tooltip"], "");
  EXPECT_EQ(postAt(chart, "tooltip", -5, 9000)["cursor"], "default");

  // Whoever has pressed it may have closed his page since.
  postAt(chart, "mouseldown", 541, 93, {{"page", "a"}});
  // The drag of page a mustn't show on page b, which gets the tooltip and the cursor of an idle
  // chart. Afterwards a's release still drops its bar two days later.
  const Json other = postAt(chart, "tooltip", 450, 63, {{"page", "b"}});
  EXPECT_EQ(other["tooltip"], "Survey of 1");
  EXPECT_EQ(other["cursor"], "move");
  EXPECT_EQ(postAt(chart, "tooltip", 900, 93, {{"page", "b"}})["cursor"], "default");
  postAt(chart, "mouselup", 563, 93, {{"page", "a"}});
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(10)));
}

TEST(Request, AHandlerMayReplaceOrDestroyTheControl) {
  auto chart = std::make_unique<YcGantt>(smallPlan());
  // The handler resets the chart in the middle of the click that has called it. The request goes
  // on with what is there now, and its picture fits that.
  chart->YcNodeLeftClicking([&](auto&) { chart->Reset(YcResetAction::ycReloadConfiguration); });
  postAt(*chart, "click", 541, 93);
  EXPECT_TRUE(imageOf(*chart) == chart->RenderPng());

  *chart = smallPlan();
  // Destroys the chart, and with it this handler, while the request is still running. `postAt`
  // gets a reply all the same, and nothing here uses the chart after that.
  chart->YcNodeLeftClicking([&](auto&) { chart = nullptr; });
  postAt(*chart, "click", 541, 93);
  EXPECT_FALSE(chart);
}

TEST(RequestThreads, ThePictureIsFetchedWhileTheControlWorks) {
  YcGantt chart = longPlan();
  // There must be a picture before the thread starts, as it uses the result without looking
  // whether there is one.
  post(chart);
  // Declared after the chart, so it is stopped and joined before the chart is destroyed.
  const std::jthread fetcher([&](std::stop_token stop) {
    while (!stop.stop_requested()) EXPECT_EQ(Png(*imageOf(chart)).width(), 1000);
  });
  for (int step = 0; step < 10; ++step) scroll(chart, "6", "1", "lines", 3);
}

TEST(Request, AGroupIsFoldedByAFingerBesideItsSignAndToldWhenMarked) {
  YcGantt chart(testLook());
  chart.SetSize(1000, 300);
  chart.InsertNodeRecord({1, "Roof", march(4), march(14)});
  chart.GroupLevelLayoutCollection().Add("Name").SetGroupDataFieldIndex(kName);
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupNodes(true);
  const YcGroup group = chart.GroupCollection().FirstGroup();
  const struct {
    int x, y;
    const char* finger;
    bool folds;
  } cases[] = {
      {11, 63, "0", true},  {11, 52, "0", false}, {11, 52, "1", true},
      {5, 74, "1", true},   {60, 63, "1", false},  // on the name
      {11, 82, "1", false},                        // in the next row
  };
  for (const auto& tap : cases) {
    // Unfolds the group before each tap, so that a tap which worked doesn't decide the next case.
    group.SetCollapsed(false);
    postAt(chart, "click", tap.x, tap.y, {{"finger", tap.finger}});
    EXPECT_EQ(group.Collapsed(), tap.folds) << tap.x << ' ' << tap.y << ' ' << tap.finger;
  }
  const std::string marked = postAt(chart, "click", 60, 93)["marked"];
  EXPECT_TRUE(marked.starts_with("Roof, ")) << "who can't see the group hears of it: " << marked;
}

TEST(Request, ASecondClickSparesTheBarBeneath) {
  YcGantt chart(testLook());
  chart.SetSize(1000, 300);
  for (const int id : {1, 2}) {
    // The bars reach from 4 to 14 and from 8 to 18 March. In one common row they lie over each
    // other from 8 to 14.
    chart.InsertNodeRecord({id, "Roof", march(4 * id), march(4 * id + 10)});
  }
  chart.EndLoading();
  const YcGroupLevelLayout names = chart.GroupLevelLayoutCollection().Add("Name");
  names.SetGroupDataFieldIndex(kName);
  names.SetAllNodesInOneRow(true);
  names.SetNodesArrangedOptimized(false);
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupNodes(true);
  chart.SetInteractionModeByPageAllowed(true);
  const std::string seen = post(chart, {{"cmd", "refresh"}, {"seen", ""}})["picture"];
  const YcRequest deleting{{"mode", "delete"}, {"picture", seen}};
  const int x = 404 + 11 * 15;
  EXPECT_EQ(postAt(chart, "click", x, 86, deleting)["missed"], Json::array());
  // The second click of a double click names the same picture, in which the bar just deleted was
  // on top. The one that has come to light beneath it isn't what the visitor meant, so it stays
  // and the click is reported as missed.
  EXPECT_EQ(postAt(chart, "click", x, 86, deleting)["missed"], Json::array({1}));
  EXPECT_EQ(chart.NodeCollection().Count(), 1);
}

}  // namespace
}  // namespace gantt
