/*
 * Sends the same gestures to two charts built alike, one running from left to right and one from
 * right to left, and expects the same replies, events and records, and pictures that mirror each
 * other. Visitor picks places on the usual chart. Twin turns each request for the mirrored one and
 * turns its reply and events back, so that the test can compare them as they stand. Two further
 * tests look at a printed page and at a click that arrives together with a new width.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <nlohmann/json.hpp>
#include <random>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;
using Json = nlohmann::json;

constexpr int kWidth = 1000, kHeight = 460;

// Texts are not mirrored, and so they aren't drawn.
constexpr const char* kWithoutTexts =
    "[TimeScale_1Section_1Ribbon_1]\nFontColor=YC_TRANSPARENT\n"
    "[TimeScale_1Section_1Ribbon_2]\nFontColor=YC_TRANSPARENT\n";

// Pixel 0 becomes 999 and 230 becomes 769. Applied twice, it gives the first value again.
int across(int x) { return kWidth - 1 - x; }

// What a page shows of one of the two, with the places as the other has them.
void turnPlace(Json& place, int width) {
  // A place is told by its left edge, so its own width goes off too: 50 wide at 100 of 1000 comes
  // to lie at 850.
  if (!place.is_null()) place["x"] = width - int(place["x"]) - int(place["width"]);
}

void exchange(Json& word, const char* one, const char* other) {
  // Both directions are decided in one chain, since a second separate test would change the word
  // back. Other words stay.
  if (word == one) {
    word = other;
  } else if (word == other) {
    word = one;
  }
}

// Works on a copy, so the reply that Twin keeps stays as the mirrored chart gave it.
Json turned(Json reply) {
  for (const char* const list : {"panes", "scrollBars", "splitters"}) {
    for (Json& one : reply[list]) turnPlace(one, kWidth);
  }
  for (Json& bar : reply["scrollBars"]) {
    if (bar["vertical"]) continue;
    // Counts from the other end: with a maximum of 500 and a page of 200, position 50 becomes 250.
    bar["position"] = int(bar["max"]) - int(bar["page"]) - int(bar["position"]);
  }
  turnPlace(reply["editor"], kWidth);
  if (!reply["editor"].is_null()) exchange(reply["editor"]["align"], "left", "right");
  exchange(reply["cursor"], "w-resize", "e-resize");
  exchange(reply["cursor"], "nwse-resize", "nesw-resize");
  if (Json& phantom = reply["phantom"]; !phantom.is_null()) {
    // The phantom counts from the edge of its pane rather than of the chart, so the width of that
    // pane turns it. Turning the panes before has not changed their widths.
    for (const Json& pane : reply["panes"]) {
      if (pane["id"] == phantom["pane"]) turnPlace(phantom, pane["width"]);
    }
    const int moves = phantom["modificationType"];
    // Exchanges the bits 2 and 4 and keeps the rest: 3 becomes 5, 5 becomes 3, and 6 stays 6.
    phantom["modificationType"] = (moves & ~6) | (moves & 2) << 1 | (moves & 4) >> 1;
  }
  return reply;
}

// A chart and what its application hears, in places of the usual one.
class Twin {
 public:
  explicit Twin(bool isMirrored)
      : isMirrored_(isMirrored),
        chart(testLookWith(std::string(kWithoutTexts) +
                           "[Settings]\nRightToLeft=" + (isMirrored ? "YES" : "NO"))) {
    chart.SetSize(kWidth, kHeight);
    // Does for the table, the layers and the boxes what kWithoutTexts does for the ribbons.
    for (const YcTableFormat& row : chart.TableCollection().Active().TableFormatCollection()) {
      for (const YcTableFormatField& field : row) field.SetTextFontColor(0);
    }
    for (const YcLayer& layer : chart.LayerCollection()) {
      for (const YcLayerFormatField& field : layer.Format()) field.SetTextFontColor(0);
    }
    for (const YcBoxFormat& format : chart.BoxFormatCollection()) {
      for (const YcBoxFormatField& field : format) field.SetTextFontColor(0);
    }
    addStaircase(chart, 30);
    chart.InsertLinkRecord({"1", "3"});
    chart.SetVisibleProjectStart(march(-10));
    chart.SetVisibleProjectEnd(march(140));
    const YcBox note = chart.BoxCollection().Add("Note");
    note.SetFieldText(0, " ");
    note.SetNodeID("4");
    note.SetXYOffset(900, 900);
    chart.BoxCollection().Update();
    chart.SetInPlaceEditingOnNodesInTableEnabled(true);
    chart.SetScrollEventsEnabled(true);
    chart.SetToolTipTextSupplyingEventEnabled(true);
    listen();
    // Fills reply_, whose scroll bars the handler for scrolling needs from the first gesture on.
    post({});
  }

  // The fields are those for the usual chart.
  Json post(YcRequest fields) {
    // The fields came by value, so the caller can post the same request to the other twin.
    if (isMirrored_) turnRequest(fields);
    YcRequest request;
    for (const auto& [name, value] : fields) request["gantt." + name] = value;
    // Handlers called during the request still find the previous reply in reply_, as it is
    // replaced after the call returns.
    reply_ = Json::parse(chart.HandleRequest(request));
    // What names or holds the picture differs between the twins by nature; the pictures are
    // compared by difference().
    for (const char* const ofPicture : {"imageUrl", "picture", "image"}) reply_.erase(ofPicture);
    if (!reply_["editor"].is_null()) reply_["editor"].erase("cell");  // a name at random
    return isMirrored_ ? turned(reply_) : reply_;
  }

  // Writes the first eight fields of each node and the number of links as one text, which makes
  // two charts comparable at once. A value that is neither text, date nor number adds nothing.
  std::string records() const {
    std::string all;
    const auto add = [&all](const FieldValue& value) {
      std::visit(
          [&all]<class Value>(const Value& one) {
            if constexpr (std::is_same_v<Value, std::string>) {
              all += one + ' ';
            } else if constexpr (std::is_same_v<Value, DateTime>) {
              all += std::to_string(one.time_since_epoch().count()) + ' ';
            } else if constexpr (std::is_arithmetic_v<Value>) {
              all += std::to_string(one) + ' ';
            }
          },
          value);
    };
    for (const YcNode& node : chart.NodeCollection()) {
      for (int field = 0; field < 8; ++field) add(node.DataField(field));
      all += '\n';
    }
    return all + std::to_string(chart.LinkCollection().Count()) + " links";
  }

 private:
  void hear(const char* what, int x, int y) {
    // Notes the place as the usual chart would have it, so that heard can be compared without
    // further turning.
    heard += std::string(what) + ' ' + std::to_string(isMirrored_ ? across(x) : x) + ' ' +
             std::to_string(y) + '\n';
  }
  // Right lies one beyond the last pixel. Usual edges of 100 and 150 are heard as 100 and 149; the
  // mirrored area from 850 to 900 starts with 899, which also turns into 100, and ends with 850,
  // which gives 149.
  void hear(const char* what, const YcRect& area) {
    hear(what, isMirrored_ ? area.Right - 1 : area.Left, area.Top);
    hear("to", isMirrored_ ? area.Left : area.Right - 1, area.Bottom);
  }

  // The handlers hold on to this, so a Twin has to stay where it was built.
  void listen() {
    chart.YcNodeLeftClicking([this](auto& event) { hear("node", event.X, event.Y); });
    chart.YcTimeScaleLeftClicking([this](auto& event) { hear("scale", event.X, event.Y); });
    chart.YcBoxLeftClicking([this](auto& event) { hear("note", event.X, event.Y); });
    chart.YcToolTipTextSupplying([this](auto& event) { hear("tip", event.X, event.Y); });
    chart.YcFieldSelecting([this](auto& event) {
      hear("field", event.FldRectVisible);
      hear("row", event.ObjRectComplete);
    });
    chart.YcScrolled([this](auto& event) {
      const int pane = event.Component == YcComponentType::ycListComponent ? 2 : 6;
      int position = event.Position;
      for (const Json& bar : reply_["scrollBars"]) {
        // Vertical bars run alike in both charts; just the horizontal bar of the pane that was
        // scrolled counts from the other end.
        const bool turns = isMirrored_ && !bar["vertical"] && bar["pane"] == pane &&
                           event.Orientation == YcScrollOrientation::ycHorizontal;
        if (turns) position = int(bar["max"]) - int(bar["page"]) - event.Position;
      }
      heard += "scrolled " + std::to_string(position) + '\n';
    });
  }

  void turnRequest(YcRequest& fields) {
    // A field that the request doesn't have is passed over. One that is there has to hold a
    // number, or std::stoi throws.
    const auto turn = [&](const char* name, auto turned) {
      const auto found = fields.find(name);
      if (found != fields.end()) found->second = std::to_string(turned(std::stoi(found->second)));
    };
    turn("x", across);
    // Keys 37 and 39 change places, others such as 38 stay.
    turn("key", [](int key) { return key == 37 ? 39 : key == 39 ? 37 : key; });
    // Scrolling sideways by 5 means -5 in the mirrored chart; up and down mean the same in both.
    if (fields["vertical"] == "0") turn("lines", std::negate<int>());
  }

  bool isMirrored_;
  Json reply_;

 public:
  YcGantt chart;
  std::string heard;
};

// Presses, releases and clicks, most of them where there is something to take hold of.
class Visitor {
 public:
  explicit Visitor(Twin& twin) : twin_(twin) {}

  // The requests of one gesture, in the order in which they are to be posted. They depend on where
  // things lie in the usual chart now, so the previous gesture has to be finished before the next
  // is asked for.
  std::vector<YcRequest> next() {
    const YcPoint at = somewhere();
    // Ends up to 80 pixels to either side, and one time in three also up to 30 higher or lower.
    const YcPoint to{at.X + upTo(160) - 80, at.Y + (upTo(3) == 0 ? upTo(60) - 30 : 0)};
    switch (upTo(10)) {
      case 0:
        return {pointed("click", at), pointed("click", at), {{"cmd", "refresh"}, {"value", "7"}}};
      case 1:
        return {{{"cmd", "scroll"},
                 {"pane", "6"},
                 {"vertical", std::to_string(upTo(2))},
                 {"lines", std::to_string(upTo(21) - 10)}}};
      case 2:
        return {{{"cmd", "key"}, {"key", std::to_string(37 + upTo(4))}}};
      case 3:
        return {pointed("tooltip", at)};
      case 4:
        return {pointed("click", at)};
      // Half of the gestures press, move and release. The request between tells of the pointer
      // halfway across, while the button is down.
      default:
        return {pointed("mouseldown", at), pointed("tooltip", {(at.X + to.X) / 2, at.Y}),
                pointed("mouselup", to)};
    }
  }

 private:
  // From 0 to end - 1, so end must be above 0. The remainder is taken by hand because the standard
  // fixes the numbers of the engine, but not those of its distributions.
  int upTo(int end) { return static_cast<int>(random_() % static_cast<unsigned>(end)); }

  static YcRequest pointed(const char* command, YcPoint at) {
    return {{"cmd", command}, {"x", std::to_string(at.X)}, {"y", std::to_string(at.Y)}};
  }

  YcPoint somewhere() {
    YcGantt& chart = twin_.chart;
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    const YcRect titles = chart.ComponentRect(YcComponentType::ycListTitleComponent);
    // Half of the draws go to a bar, by way of the default.
    switch (upTo(8)) {
      case 0:
        return {upTo(kWidth), upTo(kHeight)};
      case 1:  // near the border of a column
        return {titles.Left + upTo(titles.Width()), titles.Top + titles.Height() / 2};
      case 2:  // the splitter of the table
        return {diagram.Left - 2, diagram.Top + upTo(100)};
      case 3: {
        const auto corner = chart.BoxCollection().BoxByName("Note").GetTopLeftPixel();
        // Without a position for the note, a fixed place near the corner serves instead.
        return corner ? YcPoint{corner->X + upTo(12), corner->Y + upTo(12)} : YcPoint{5, 5};
      }
      default: {
        constexpr YcNodeReferencePoint kPlaces[] = {YcNodeReferencePoint::ycNRPCenterLeft,
                                                    YcNodeReferencePoint::ycNRPCenterCenter,
                                                    YcNodeReferencePoint::ycNRPCenterRight};
        // The position counts from the corner of the view, so that of the diagram is added below.
        const auto bar =
            chart.NodeByID(std::to_string(1 + upTo(12)))
                .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft, kPlaces[upTo(3)]);
        return bar ? YcPoint{diagram.Left + bar->X, diagram.Top + bar->Y} : YcPoint{500, 100};
      }
    }
  }

  Twin& twin_;
  // A fixed seed repeats the same gestures in each run, so a failure can be found again by its
  // number.
  std::mt19937 random_{65};
};

// But for smooth edges, whose pixels are covered a little more from one side than from the other.
bool areAlike(uint32_t rgb, uint32_t other) {
  // Takes one of the three colour parts as a signed number, so that the difference may fall below
  // zero. A part may differ by 15, not by 16.
  const auto part = [](uint32_t color, int shift) { return int(color >> shift & 0xFF); };
  return std::abs(part(rgb, 0) - part(other, 0)) < 16 &&
         std::abs(part(rgb, 8) - part(other, 8)) < 16 &&
         std::abs(part(rgb, 16) - part(other, 16)) < 16;
}

// A pixel of one that has no counterpart in the other; nothing when they are mirror images.
std::string difference(Twin& usual, Twin& mirrored) {
  const Png one(usual.chart.RenderPng()), other(mirrored.chart.RenderPng());
  for (int y = 0; y < one.height(); ++y) {
    for (int x = 0; x < one.width(); ++x) {
      // Column 0 is held against the last column of the other, column 1 against the last but one.
      if (areAlike(one.rgbAt(x, y), other.rgbAt(one.width() - 1 - x, y))) continue;
      return "at " + std::to_string(x) + ", " + std::to_string(y);
    }
  }
  return {};
}

TEST(MirroredChart, DoesWhatItsTwinDoes) {
  Twin usual(false), mirrored(true);
  // The twins have to match before the first gesture, or later differences would tell nothing.
  ASSERT_EQ(difference(usual, mirrored), "");
  Visitor visitor(usual);
  for (int gesture = 0; gesture < 200; ++gesture) {
    for (const YcRequest& request : visitor.next()) {
      SCOPED_TRACE("gesture " + std::to_string(gesture) + ": " + Json(request).dump());
      ASSERT_EQ(mirrored.post(request), usual.post(request));
      // Holds what has been heard since the gesture began, as it is emptied after each one.
      ASSERT_EQ(mirrored.heard, usual.heard);
      ASSERT_EQ(mirrored.records(), usual.records());
    }
    usual.heard = mirrored.heard = {};
    // Comparing means looking at 460,000 pixels, so it is done after every tenth gesture, twenty
    // times in all.
    if (gesture % 10 == 9) {
      ASSERT_EQ(difference(usual, mirrored), "") << "after gesture " << gesture;
    }
  }
}

// What stands on paper counts from its left edge, whichever way the chart runs.
TEST(MirroredChart, LiesAtTheSideOfThePaperThatWasChosen) {
  YcGantt chart = smallPlan(testLookWith("[Settings]\nRightToLeft=YES"));
  const YcPrinter printer = chart.Printer();
  printer.SetScalingMode(YcScalingMode::ycZoomFactor);
  // Small enough to leave half of the page empty, which the two checks at the end rely on.
  printer.SetZoomFactor(30);
  printer.SetAlignment(YcPrinterAlignment::ycPTopLeft);
  printer.SetPageFrame(false);
  const ScratchFolder folder;
  chart.ExportToFile(folder / "%d.png", YcPrintOutputFormat::ycPNGObservingPageLayout, 800, 0);
  const Png page(readBytes(folder / "1.png"));
  // Looks for a pixel that isn't pure white, from left up to but not including right.
  const auto isDrawnIn = [&page](int left, int right) {
    for (int y = 0; y < page.height(); ++y) {
      for (int x = left; x < right; ++x) {
        if (page.rgbAt(x, y) != 0xFFFFFF) return true;
      }
    }
    return false;
  };
  EXPECT_TRUE(isDrawnIn(0, 400));
  EXPECT_FALSE(isDrawnIn(400, 800));
}

// The page may have got narrower meanwhile, which the same request tells.
TEST(MirroredChart, ReadsAClickWithTheWidthThatItsPictureHad) {
  YcGantt chart = smallPlan(testLookWith("[Settings]\nRightToLeft=YES"));
  chart.SetResizingByPageAllowed(true);
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  std::vector<int> selected;
  chart.YcFieldSelecting([&](auto& event) { selected.push_back(event.FieldIndex); });
  // The first request yields the name of the picture, which the click sends back.
  const Json first = Json::parse(chart.HandleRequest({{"gantt.seen", ""}}));
  // The place is 769, counted on a picture 1000 wide, while the request already tells of 900. Read
  // with the new width it would mean 130 instead of 230.
  chart.HandleRequest({{"gantt.cmd", "click"},
                       {"gantt.x", std::to_string(across(230))},
                       {"gantt.y", "93"},
                       {"gantt.width", "900"},
                       {"gantt.height", "240"},
                       {"gantt.picture", first["picture"]}});
  // Exactly one selection is expected, in the field with index 1.
  EXPECT_EQ(selected, std::vector{1});
}

}  // namespace
}  // namespace gantt
