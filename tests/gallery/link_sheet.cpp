// Draws links of all kinds: between all four pairs of ends, from the top and the bottom of bars,
// around bars that are in the way, and with all kinds of corners.
#include <filesystem>

#include "support/link_scene.h"
#include "vocabulary/format.h"

using namespace support;

namespace {

constexpr int32_t kTop = LinkScene::top, kRight = LinkScene::right;
constexpr int32_t kBottom = LinkScene::bottom, kLeft = LinkScene::left;

// From left to right: finish to start, the same backwards, start to start, finish to finish, start
// to finish, and bottom to top.
void addRelations(const LinkScene& scene, int lane, RoutingKind kind) {
  const struct {
    int32_t from, to, startPort, endPort;
  } relations[] = {{3000, 5400, kRight, kLeft},  {8600, 8000, kRight, kLeft},
                   {12000, 12800, kLeft, kLeft}, {15400, 16200, kRight, kRight},
                   {19600, 20000, kLeft, kRight}, {23000, 24200, kBottom, kTop}};
  for (const auto& [from, to, startPort, endPort] : relations) {
    scene.link(scene.bar(lane, from, from + 1400), scene.bar(lane + 1, to, to + 1400), kind,
               startPort, endPort);
  }
}

// One bar with several successors, bars in the way, and a labelled link.
void addCrowd(const LinkScene& scene, int lane, RoutingKind kind) {
  const auto hub = scene.bar(lane, 3000, 4400);
  for (int next = 1; next <= 2; ++next) scene.link(hub, scene.bar(lane + next, 6000, 7400), kind);

  scene.bar(lane, 10800, 11400);
  scene.link(scene.bar(lane, 8600, 10000), scene.bar(lane + 2, 12600, 14000), kind);
  scene.link(scene.bar(lane + 2, 14800, 15600), scene.bar(lane, 16600, 17400), kind);

  const auto label = scene.chart.create<FormatAttr>(FormatKind::node);
  label.set(FormatAttr::layoutDefinition, u"[[$00]]");
  label.field(u"00").set(FieldAttr::constantText, u"2 days").set(FieldAttr::width, 1200);
  scene.link(scene.bar(lane + 1, 19000, 20000), scene.bar(lane + 1, 23000, 24200), kind)
      .set(ChartLinkAttr::format, label)
      .set(ChartLinkAttr::startSymbol, 72);
}

}  // namespace

int main(int argc, char** argv) {
  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
  const LinkScene scene(16, 112);
  check(ycResizeView(scene.client, scene.view, 0, 0, 1240, 580));
  int lane = 1;
  for (const RoutingKind kind : {RoutingKind::corridor, RoutingKind::direct, RoutingKind::bands}) {
    addRelations(scene, lane, kind);
    addCrowd(scene, lane + 2, kind);
    lane += 5;
  }
  const auto save = [&](const char* name) {
    Picture(scene.client, scene.view, 1240, 580).save(folder / name);
  };
  save("links.png");
  scene.chart.set(ChartAttr::linkCorners, LinkCorners::rounded);
  save("links_rounded.png");
}
