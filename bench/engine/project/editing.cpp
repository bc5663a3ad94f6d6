// How changes to many nodes, selections and scheduling grow with the size of a project.

#include <memory>
#include <vector>

#include "bench/growth.h"
#include "support/gantt.h"
#include "vocabulary/selector.h"
#include "vocabulary/structure.h"

namespace {

using namespace support;

// n bars in a row each, every one linked to the next, and in groups of ten in the tree.
struct Chain {
  // The layout is switched off here and stays off, so the cases below change a chart that is not
  // being laid out.
  explicit Chain(int n) : gantt(n) {
    gantt.chart.set(ChartAttr::layoutOn, false);
    for (int i = 0; i < n; ++i) {
      bars.push_back(gantt.addBar(i + 2, i % 20, i % 20 + 2));
      if (i > 0) gantt.addLink(bars[i - 1], bars[i]);
      // Bars 1 to 10 go under bar 0, bars 11 to 20 under bar 1, and bar 25 under bar 2. A parent
      // has a lower number than its child, so it is already in the list and in the tree.
      const Handle parent = i == 0 ? 0 : bars[(i - 1) / 10];
      check(ycInsertNode(gantt.client, bars[i], int32_t(TreePlace::lastChild), parent));
      check(ycAddToCltn(gantt.client, all, bars[i], nullptr));
    }
  }

  Gantt gantt;
  // Created from the project of `gantt`, so it has to stay below that member.
  Object<CollectionAttr> all = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
  std::vector<Handle> bars;
};

// n nodes at the top of the tree and in no chart, each linked to a last one.
struct Star {
  // The last node is put neither into the tree nor into `all`, so deleting the collection does not
  // name it, though every link ends there.
  explicit Star(int n) {
    for (int i = 0; i < n; ++i) {
      const auto node = project.create<NodeAttr>(NodeKind::standard);
      project.create<LinkAttr>(LinkKind::inNet)
          .set(LinkAttr::predecessor, node)
          .set(LinkAttr::successor, last);
      check(ycInsertNode(client, node, int32_t(TreePlace::lastChild), 0));
      check(ycAddToCltn(client, all, node, nullptr));
    }
  }

  // The order of the members matters: the project is made from the client, and the last node and
  // the collection from the project.
  Client client;
  Object<ProjectAttr> project = client.create<ProjectAttr>();
  Object<NodeAttr> last = project.create<NodeAttr>(NodeKind::standard);
  Object<CollectionAttr> all = project.create<CollectionAttr>(CollectionKind::ordered);
};

// The scene type comes first and has a default, so a case can name Star alone and leave the type
// of its work to be deduced.
template <class Scene = Chain, class Work>
void measure(const char* name, int n, Work work, int operations = 0) {
  const auto prepare = [&](int size) {
    // The scene is built when `prepare` is called, outside the returned work. That work owns both
    // the scene and a copy of `work`, so it needs nothing from this frame.
    return [scene = std::make_shared<Scene>(size), work] { work(*scene); };
  };
  bench::growth(name, n, prepare, 3, operations);
}

}  // namespace

int main() {
  measure("delete a collection of linked bars", 4000,
          [](Chain& chain) { check(ycDeleteNode(chain.gantt.client, chain.all)); });
  measure("empty the project", 4000,
          [](Chain& chain) { chain.gantt.project.set(ProjectAttr::empty); });
  measure("delete the chart", 4000, [](Chain& chain) { check(chain.gantt.chart.remove()); });
  measure("mark a collection", 4000, [](Chain& chain) {
    // One call on the collection stands for all its bars; there is no loop over them here.
    chain.all.as<NodeAttr>().in(chain.gantt.chart).set(ChartNodeAttr::markType, MarkType::frame);
  });
  measure("cut and paste a collection", 4000, [](Chain& chain) {
    check(ycCutNodes(chain.gantt.client, chain.all));
    check(ycPasteNodes(chain.gantt.client, chain.bars[0], int32_t(TreePlace::lastChild), 0));
  });
  measure("select the nodes on paths between all", 4000, [](Chain& chain) {
    const auto selector = chain.gantt.project.create<SelectorAttr>(SelectorKind::object);
    // The selector gets its source first, then its criterion. The collection serves twice: its
    // nodes are the ends of the paths, and it also receives the selector.
    check(selector.trySet(int32_t(SelectorSource::mainNet), chain.gantt.project));
    check(selector.trySet(int32_t(Criterion::nodesOnPaths), chain.all));
    check(ycAddToCltn(chain.gantt.client, chain.all, selector, nullptr));
  });
  measure("schedule", 4000, [](Chain& chain) {
    // The field for early starts and the start of the project must be set before the scheduling
    // call, which works from them along a chain of n - 1 links.
    chain.gantt.project.set(ProjectAttr::earlyStartField, Gantt::startEntry)
        .set(ProjectAttr::start, Gantt::textOf(0));
    check(ycScheduleProject(chain.gantt.client, chain.gantt.project, 0));
  });

  measure("levels and needless links", 4000, [](Chain& chain) {
    const auto net = chain.gantt.project.as<StructureAttr>();
    // The values are dropped, as only the effort of finding them counts.
    net.get(StructureAttr::levelCount);
    net.get(StructureAttr::needlessLinks, chain.all);
  });

  measure<Star>("star: cycles, levels and needless links", 8000, [](Star& star) {
    const auto net = star.project.as<StructureAttr>();
    net.get(StructureAttr::hasCycles);
    net.get(StructureAttr::needlessLinks, star.all);
  });
  measure<Star>("star: walk over the predecessors", 8000, [](Star& star) {
    // The count is read anew in every round, so there are 8000 reads of it beside 8000 reads by
    // index. If either walked the list from its start, the whole would grow with the square of n.
    for (int i = 0; i < star.last.get(NodeAttr::predecessorCount); ++i) {
      star.last.get(NodeAttr::predecessor[i]);
    }
  });
  measure<Star>("star: delete a collection", 8000,
                [](Star& star) { check(ycDeleteNode(star.client, star.all)); });

  constexpr int changes = 1000;
  measure(
      "give 1000 bars a new record", 4000,
      [](Chain& chain) {
        // The number of changes stays at 1000 however many bars there are, so n must not be
        // smaller. Each bar gets a record of its own.
        for (int i = 0; i < changes; ++i) {
          chain.gantt.client.object<NodeAttr>(chain.bars[i])
              .set(NodeAttr::dataContainer, chain.gantt.record(3, 9));
        }
      },
      changes);
}
