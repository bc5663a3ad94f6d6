// How laying out and editing net charts grow with their size.

#include <memory>
#include <random>
#include <set>

#include "bench/growth.h"
#include "support/net_scene.h"

using namespace support;

namespace {

using Scene = std::shared_ptr<NetScene>;
using Filler = void (*)(NetScene&, int nodes);

std::string nameOf(int number) { return std::to_string(number); }

// As in a real plan, an activity follows those that were planned shortly before it.
void threeLinksANode(NetScene& scene, int nodes) {
  constexpr int reach = 40;
  // A fixed seed gives the same net in every run, so that timings can be compared.
  std::mt19937 random(1);
  // The result is dropped; the call is made for its effect on the scene, in the order of the
  // numbers and before any link names a node.
  for (int i = 0; i < nodes; ++i) scene[nameOf(i)];
  // The first 40 nodes get no predecessors, which keeps the number drawn below from going under
  // zero: node 40 draws from 0 to 39. Three draws may hit the same node, and then the link is
  // added again.
  for (int i = reach; i < nodes; ++i) {
    for (int k = 0; k < 3; ++k) scene.addLink(nameOf(i - 1 - random() % reach), nameOf(i));
  }
}

// Each task follows one to three of the last twenty.
void plan(NetScene& scene, int tasks, unsigned seed) {
  constexpr int reach = 20;
  std::mt19937 random(seed);
  scene[nameOf(0)];
  for (int task = 1; task < tasks; ++task) {
    std::set<int> predecessors;
    for (int left = 1 + random() % 3; left > 0; --left) {
      // The minimum keeps early tasks in range: task 3 draws from 0 to 2. Equal draws fall
      // together in the set, so a task may get fewer links than `left` asked for, but at least
      // one.
      predecessors.insert(task - 1 - random() % std::min(task, reach));
    }
    for (const int each : predecessors) scene.addLink(nameOf(each), nameOf(task));
  }
}

// What readers of a plan see of its layout.
void showLooks(int tasks) {
  constexpr int plans = 5;
  int crossings = 0;
  int height = 0;
  double seconds = 0;
  // Seeds 1 to 5 give the same five plans on each call, so the printed means change with the
  // layout and not with the input.
  for (unsigned seed = 1; seed <= plans; ++seed) {
    NetScene scene;
    plan(scene, tasks, seed);
    // Only the layout is timed; building the plan before it and counting the crossings after it
    // are left out.
    seconds += bench::secondsOf([&] { scene.layOut(); });
    crossings += scene.crossings();
    height += scene.chart.get(ChartAttr::height);
  }
  std::printf("a plan of %3d tasks: %5d crossings, %5d mm high, laid out in %6.2f ms\n", tasks,
              crossings / plans, height / plans / 100, 1e3 * seconds / plans);
}

void chain(NetScene& scene, int nodes) {
  for (int i = 1; i < nodes; ++i) scene.addLink(nameOf(i - 1), nameOf(i));
}

void chainWithLongLinks(NetScene& scene, int nodes) {
  std::mt19937 random(1);
  chain(scene, nodes);
  // The bound of 200 keeps the far end inside the net, as it lies 10 to 199 nodes ahead. 2000
  // nodes get 180 long links.
  for (int i = 0; i + 200 < nodes; i += 10)
    scene.addLink(nameOf(i), nameOf(i + 10 + random() % 190));
}

void star(NetScene& scene, int nodes) {
  // Even nodes lead into node 0 and odd ones come out of it, so both sides are about equally full
  // and there is no cycle. Node 1 is left out.
  for (int i = 2; i < nodes; ++i)
    i % 2 ? scene.addLink("0", nameOf(i)) : scene.addLink(nameOf(i), "0");
}

void clustersOfTwenty(NetScene& scene, int nodes) {
  for (int first = 0; first < nodes; first += 20) {
    std::string members = nameOf(first);
    for (int i = 1; i < 20; ++i) {
      // Inside a cluster the links form a binary tree: members 5 and 6 both follow member 2.
      scene.addLink(nameOf(first + (i - 1) / 2), nameOf(first + i));
      members += " " + nameOf(first + i);
    }
    // The clusters form a binary tree too, each hanging from the last member of its parent: those
    // starting at 40 and 60 both follow node 39, the end of the cluster that starts at 20.
    if (first > 0) scene.addLink(nameOf(first / 40 * 20 + 19), nameOf(first));
    scene.addCluster("K" + nameOf(first), members);
  }
}

Scene sceneOf(Filler fill, int nodes) {
  const auto scene = std::make_shared<NetScene>();
  fill(*scene, nodes);
  return scene;
}

// With `again` the scene has been laid out once before the work starts. The work shares ownership
// of the scene, which therefore outlives this function.
auto layingOut(Filler fill, bool again = false) {
  return [=](int nodes) {
    const Scene scene = sceneOf(fill, nodes);
    if (again) scene->layOut();
    return [scene] { scene->layOut(); };
  };
}

// A caller adds a single one to a chart that has just been laid out.
auto routingOneLink(int nodes) {
  const Scene scene = sceneOf(threeLinksANode, nodes);
  scene->layOut();
  // Added after the layout, so that this link is left to the routing below. It reaches 50 nodes
  // ahead, farther than the 40 of the filler, so it repeats none of the existing links; the net
  // needs more than 100 nodes.
  const Handle link = scene->addLink(nameOf(nodes / 2), nameOf(nodes / 2 + 50));
  return [scene, link] { check(ycRouteLink(scene->client, scene->chart, link, 0)); };
}

constexpr int kMoves = 200;

// Between two cells of a new lane.
auto movingOneNode(int nodes) {
  const Scene scene = sceneOf(threeLinksANode, nodes);
  scene->layOut();
  const auto node = (*scene)[nameOf(nodes / 2)];
  // Skips the first character of the cell's name and reads the number after it.
  const int column = std::stoi(scene->cellOf(nameOf(nodes / 2)).substr(1));
  const std::array cells{scene->cell(column, 200), scene->cell(column + 1, 200)};
  // The node ends in the second cell, and the work begins with the first, so every step is a real
  // move. As kMoves is even, the node is back in the second cell at the end.
  for (const auto& cell : cells) node.set(ChartNodeAttr::placeAt, cell);
  return [scene, node, cells] {
    for (int i = 0; i < kMoves; ++i) node.set(ChartNodeAttr::placeAt, cells[i % 2]);
  };
}

}  // namespace

int main() {
  for (const int tasks : {20, 50, 100, 200, 500}) showLooks(tasks);
  constexpr int runs = 3;
  for (const int n : {2000, 4000}) {
    bench::growth("lay out and route, three links a node", n, layingOut(threeLinksANode), runs);
    bench::growth("the same once more", n, layingOut(threeLinksANode, true), runs);
    bench::growth("a chain with n/10 long links", n, layingOut(chainWithLongLinks), runs);
    bench::growth("a star", n, layingOut(star), runs);
    bench::growth("n/20 clusters", n, layingOut(clustersOfTwenty), runs);
    bench::growth("route one link", n, routingOneLink, runs, 1);
    bench::growth("move one node", n, movingOneNode, runs, kMoves);
  }
}
