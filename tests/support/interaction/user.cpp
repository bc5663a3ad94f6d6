#include "support/interaction/user.h"

#include "app/model/chart/dates/diagram_end.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"
#include "control/base/conversions.h"
#include "control/gantt/session.h"

namespace support {

using app::RyMouseHandler;

void PrintTo(const Snapshot& snapshot, std::ostream* out) {
  const std::hash<std::string> hash;
  *out << "configuration " << hash(snapshot.configuration.Configuration) << ", picture "
       << hash(snapshot.picture) << ", records\n"
       << snapshot.records;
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
    const int32_t x = app::xOfDate(control().chart(), gantt::detail::toSeconds(control(), date));
    return app::pixelOfDiagramPoint(control().view(), {x, 0})->x;
  });
}

int User::yOf(const std::string& nodeId) {
  const auto [x, y] = *chart.NodeByID(nodeId).GetPositionInView(
      gantt::YcViewReferencePoint::ycVRPTopLeft, gantt::YcNodeReferencePoint::ycNRPCenterCenter);
  return chart.ComponentRect(gantt::YcComponentType::ycDiagramComponent).Top + y;
}

}  // namespace support
