/*
 * Hands workloads on wrapper objects to bench::growth, mostly as a function that builds a Scene of
 * a given size and returns the work to do on it. lifetimes makes and destroys nodes in different
 * orders, calls sets a wrapper's accessor beside the bare yc call for the same attribute, and
 * bulkWork passes over whole collections. onScene joins the two sides: it builds the scene while
 * preparing, so that the work itself starts with finished objects.
 */
#include <memory>
#include <vector>

#include "api/yc_api.h"
#include "bench/growth.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace {

using namespace wrapper;

// Nodes with a record each.
struct Scene {
  explicit Scene(int count) {
    for (int i = 0; i < count; ++i) {
      records.push_back(std::make_unique<GfSetDataContainer>(*project));
      nodes.push_back(std::make_unique<GfLogicNode>(*project));
      nodes.back()->setDataContainer(records.back().get());
    }
  }
  // Ends the project while its nodes and records still exist. Left to themselves, the members
  // would go in reverse order of declaration: nodes, records and only then the project.
  ~Scene() { project.reset(); }

  // Leaves null pointers in both slots instead of erasing them, so indexes and sizes hold while
  // lifetimes loops in either direction.
  void destroy(std::size_t index) {
    nodes[index].reset();
    records[index].reset();
  }

  GfClient client;
  std::unique_ptr<GfProject> project = std::make_unique<GfProject>(client);
  std::vector<std::unique_ptr<GfSetDataContainer>> records;
  std::vector<std::unique_ptr<GfLogicNode>> nodes;
};

template <class Work>
void onScene(const char* name, int n, Work work, int operations = 0) {
  const auto prepare = [&](int count) {
    // The scene is built when prepare is called, not when the returned function runs. A shared_ptr
    // keeps the lambda copyable, which a unique_ptr would not, and its copies share one scene.
    return [work, scene = std::make_shared<Scene>(count)] { work(*scene); };
  };
  bench::growth(name, n, prepare, 5, operations);
}

void lifetimes(int n) {
  // Here the scene is built inside the returned function, so making and ending it both count as
  // work.
  bench::growth("make nodes, and end their project", n,
                [](int count) { return [count] { Scene{count}; }; });
  onScene("destroy from first to last", n, [](Scene& scene) {
    for (std::size_t i = 0; i < scene.nodes.size(); ++i) scene.destroy(i);
  });
  onScene("destroy from last to first", n, [](Scene& scene) {
    // The index is unsigned, so the test comes before the decrement: three nodes give 2, 1, 0, and
    // an empty scene gives none.
    for (std::size_t i = scene.nodes.size(); i-- > 0;) scene.destroy(i);
  });
}

// The same number of calls among few and many wrappers.
void calls(int n) {
  constexpr int kCalls = 200'000;
  const auto onLayer = [&](const char* name, auto call) {
    onScene(
        name, n,
        [call](Scene& scene) {
          GfBarChart chart(*scene.project);
          GfLayer layer(chart, LayerKind::rectangle);
          // The mask keeps values within 0 to 255, and each differs from the one before it, also
          // where 255 is followed by 0.
          for (int i = 0; i < kCalls; ++i) call(layer, i & 255);
        },
        kCalls);
  };
  onLayer("layer.set",
          [](GfLayer& layer, int value) { layer.set(LayerAttr::legendOffsetX, value); });
  onLayer("  the bare call", [](GfLayer& layer, int value) {
    ycSetLayerAttr(layer.getClient()->getHandle(), layer.getHandle(), LayerAttr::legendOffsetX,
                   value);
  });

  const auto onLink = [&](const char* name, auto call) {
    onScene(
        name, n,
        [call](Scene& scene) {
          GfLink link(*scene.project);
          // front and back need at least one node in the scene. With exactly one, both ends of the
          // link are the same node.
          link.set(LinkAttr::predecessor, scene.nodes.front().get());
          link.set(LinkAttr::successor, scene.nodes.back().get());
          for (int i = 0; i < kCalls; ++i) call(link);
        },
        kCalls);
  };
  onLink("link.get", [](GfLink& link) { link.get(LinkAttr::successor); });
  onLink("  the bare call", [](GfLink& link) {
    int32_t node = 0;
    ycGetLinkAttr(link.getClient()->getHandle(), 0, link.getHandle(), LinkAttr::successor, &node);
  });
}

void bulkWork(int n) {
  onScene("share and delete containers of two contexts", n, [](Scene& scene) {
    GfDCCarrier carrier(*scene.project);
    for (const auto& node : scene.nodes) {
      node->setContextYcDCIndex(0);
      node->setDataContainer(new GfSetDataContainer(*scene.project), 1);
      carrier.shareDataContainers(*node);
      node->deleteDataContainers();
    }
  });
  onScene("add, contains, remove in an ordered list", n, [](Scene& scene) {
    GfOrderedCollection list(*scene.project);
    // Three separate passes: contains searches a list that holds all the records, and remove takes
    // them in the order in which they were added.
    for (const auto& record : scene.records) list.add(*record);
    for (const auto& record : scene.records) list.contains(*record);
    for (const auto& record : scene.records) list.remove(*record);
  });
}

}  // namespace

int main() {
  lifetimes(20'000);
  calls(1'000);
  calls(50'000);
  bulkWork(20'000);
}
