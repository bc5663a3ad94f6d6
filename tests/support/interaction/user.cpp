/*
 * Plays mouse and keyboard input into a chart and finds the pixels to aim at. Each input method
 * hands its event to the mouse handler through `inside`, which runs it as one call on the control,
 * and a drag is composed of such calls. Two snapshots around an action tell whether it changed
 * anything.
 */
#include "support/interaction/user.h"

#include <sstream>

#include "app/model/chart/dates/diagram_end.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"
#include "control/base/conversions.h"
#include "control/gantt/session.h"
#include "failures.h"

namespace support {

using app::RyMouseHandler;

namespace {

// The first lines that differ; empty without any.
std::string differenceIn(const char* what, const std::string& one, const std::string& other) {
  // Equal texts have to leave here, since the loop below ends only at a difference.
  if (one == other) return {};
  std::istringstream lines(one), otherLines(other);
  std::string line, otherLine;
  while (line == otherLine) {
    // A text that has run out gives this mark, so that a longer one shows its first extra line
    // against it.
    if (!std::getline(lines, line)) line = "(the end)";
    if (!std::getline(otherLines, otherLine)) otherLine = "(the end)";
  }
  return what + (": " + line) + "\n  and: " + otherLine + '\n';
}

}  // namespace

testing::AssertionResult areSame(const Snapshot& one, const Snapshot& other) {
  if (one == other) return testing::AssertionSuccess();
  return testing::AssertionFailure()
         << differenceIn("records", one.records, other.records)
         << differenceIn("configuration", one.configuration.Configuration,
                         other.configuration.Configuration)
         << differenceIn("definition", one.configuration.InterfaceDefinition,
                         other.configuration.InterfaceDefinition)
         << failures::areSame(one.picture, other.picture).message();
}

gantt::detail::ActXBaseControl& User::control() const {
  return gantt::detail::DnSessionContent::of(chart)->control();
}

void User::hover(Point at, Keys keys) {
  inside([&](RyMouseHandler& mouse) { mouse.hover(at, keys); });
}

void User::press(Point at, Keys keys) {
  inside([&](RyMouseHandler& mouse) { mouse.press(at, keys); });
}

void User::release(Point at, Keys keys) {
  inside([&](RyMouseHandler& mouse) { mouse.release(at, keys); });
}

void User::click(Point at, Keys keys) {
  inside([&](RyMouseHandler& mouse) { mouse.click(at, keys); });
}

void User::rightClick(Point at, Keys keys) {
  inside([&](RyMouseHandler& mouse) { mouse.rightClick(at, keys); });
}

void User::doubleClick(Point at, Keys keys) {
  inside([&](RyMouseHandler& mouse) { mouse.doubleClick(at, keys); });
}

void User::key(app::KeyCode code, Keys keys) {
  inside([&](RyMouseHandler& mouse) { mouse.key(code, keys); });
}

void User::drag(Point from, Point to, Keys keys, int moves) {
  press(from, keys);
  for (int move = 1; move <= moves; ++move) {
    // The moves divide the way evenly without touching its ends: from x = 100 to 140, three moves
    // come at 110, 120 and 130, and the release follows at 140. Without moves, the release alone
    // covers the distance.
    hover({from.x + (to.x - from.x) * move / (moves + 1),
           from.y + (to.y - from.y) * move / (moves + 1)},
          keys);
  }
  release(to, keys);
}

void User::useLiveUpdates() {
  mouse().setTriggerSource([](auto, auto) { return app::UpdateTrigger::onMouseMove; });
}

Snapshot User::snapshot() {
  const ScratchFolder folder;
  chart.Save(folder / "records.csv");
  // Braces evaluate from left to right, so the saved file is read first and the picture drawn
  // last, before the folder goes out of scope.
  return {readBytes(folder / "records.csv"), chart.ConfigurationStorage(), chart.RenderPng()};
}

std::vector<std::string> User::rows() {
  const gantt::YcNodeCollection nodes = chart.NodeCollection();
  nodes.SelectNodes(gantt::YcSelectionType::ycAllVisible);
  std::vector<std::string> ids;
  for (const gantt::YcNode& node : nodes) ids.push_back(node.ID());
  return ids;
}

int User::xOf(gantt::DateTime date) {
  return control().run([&] {
    // The date becomes seconds, then an x in the diagram, then a pixel in the view; only the x of
    // that is used.
    const int32_t x = app::xOfDate(control().chart(), gantt::detail::toSeconds(control(), date));
    return app::pixelOfDiagramPoint(control().view(), {x, 0})->x;
  });
}

int User::yOf(const std::string& nodeId) {
  const auto [x, y] = *chart.NodeByID(nodeId).GetPositionInView(
      gantt::YcViewReferencePoint::ycVRPTopLeft, gantt::YcNodeReferencePoint::ycNRPCenterCenter);
  // The position counts from the top of the diagram, whose own top is added to get a y in the
  // control.
  return chart.ComponentRect(gantt::YcComponentType::ycDiagramComponent).Top + y;
}

}  // namespace support
