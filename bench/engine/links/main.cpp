// How routing, painting and hitting links grow with their number.
#include <memory>
#include <string>
#include <vector>

#include "../../growth.h"
#include "engine/core/chart/chart.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "support/bars.h"
#include "support/link_scene.h"

using namespace support;

namespace {

// A chain of n bars, `perRow` of them in each row, and n − 1 links that are not routed yet.
struct Chain {
  // The row count is rounded up, so 4001 bars at 10 a row need 401 rows. The sum n + perRow - 1
  // must fit an int, which is why a caller who wants a single row passes n and not a huge number.
  Chain(int n, int perRow, RoutingKind kind, int dates = 100, const std::u16string& name = {})
      : scene((n + perRow - 1) / perRow, perRow / 4 + 200) {
    if (!name.empty()) scene.layer.set(LayerAttr::labelFormat, newLabel(scene, u"[[%a]]$b"));
    // The bars go in while the layout is off, and it is on again before the first link is added.
    scene.chart.set(ChartAttr::layoutOn, false);
    for (int i = 0; i < n; ++i) {
      // Above 100 bars a row the bars stand a quarter of a day apart, so 4000 of them span 1000
      // days, within the perRow / 4 + 200 given to the scene.
      const double step = perRow > 100 ? 0.25 : 4;
      // Each row starts a day later than the one before, until the shift wraps after `dates` rows.
      // With 10 bars a row, bar 23 is number 3 of row 2: day 4 * 3 + 2 = 14, ending at 16, in band
      // 4.
      const double day = step * (i % perRow) + i / perRow % dates;
      bars.push_back(scene.addBar(2 + i / perRow, day, day + step / 2, name));
    }
    scene.chart.set(ChartAttr::layoutOn, true);
    for (int i = 1; i < n; ++i) addLink(bars[i - 1], bars[i], kind);
  }

  // Only records the link; it has no route until route() runs. The routing kind and the end symbol
  // belong to the link within a chart, so they are set after in().
  void addLink(Handle from, Handle to, RoutingKind kind) {
    links.push_back(scene.project.create<LinkAttr>(LinkKind::inNet)
                        .set(LinkAttr::predecessor, from)
                        .set(LinkAttr::successor, to)
                        .in(scene.chart)
                        .set(ChartLinkAttr::routingKind, kind)
                        .set(ChartLinkAttr::endSymbol, LinkScene::arrow));
  }
  // Takes the links in the order of `links`, so a caller picks what is routed by clearing and
  // refilling that list first.
  void route() const {
    for (const Handle link : links) check(ycRouteLink(scene.client, scene.chart, link, 0));
  }

  // Declared first, so that it is built before the objects in the two lists and destroyed after
  // them.
  const LinkScene scene;
  std::vector<Object<NodeAttr>> bars;
  std::vector<Object<LinkAttr>> links;
};

// Routes and paints before it returns, so the work of the caller starts from a chart that has
// already been drawn once.
std::shared_ptr<Chain> routedChain(int n, int perRow, RoutingKind kind = RoutingKind::byChart) {
  const auto chain = std::make_shared<Chain>(n, perRow, kind);
  chain->route();
  chain->scene.paint();
  return chain;
}

void routing(const char* name, int perRow, RoutingKind kind) {
  bench::growth(
      name, 4000,
      [=](int n) {
        // The capture builds the chain when the outer lambda is called, so the returned work holds
        // nothing but the routing. The minimum turns INT32_MAX into n, one full row, and keeps the
        // sum in the constructor from overflowing.
        return [chain = std::make_shared<Chain>(n, std::min(perRow, n), kind)] { chain->route(); };
      },
      3);
}

}  // namespace

int main() {
  routing("route, 10 bars a row (linear)", 10, RoutingKind::byChart);
  routing("route, all in one row (linear)", INT32_MAX, RoutingKind::byChart);
  routing("route on bands, 10 bars a row (linear)", 10, RoutingKind::bands);

  bench::growth(
      "route on bands, on 20 dates (linear)", 17000,
      [](int n) {
        // With one bar a row the start day is i % 20, so 17000 bars share 20 start days, 850 on
        // each.
        return [chain = std::make_shared<Chain>(n, 1, RoutingKind::bands, 20)] { chain->route(); };
      },
      3);
  bench::growth(
      "route on bands, each over half the rows (linear)", 4000,
      [](int n) {
        const auto chain = std::make_shared<Chain>(n, 1, RoutingKind::corridor);
        // Without this, route() would also take the chain's own n - 1 corridor links.
        chain->links.clear();
        // For n = 4000, bar 0 goes to bar 2000 and bar 1999 to bar 3999: 2000 links, each reaching
        // 2000 rows down.
        for (int i = 0; i < n / 2; ++i) {
          chain->addLink(chain->bars[i], chain->bars[i + n / 2], RoutingKind::bands);
        }
        return [chain] { chain->route(); };
      },
      3);
  bench::growth(
      "route on bands past 60 names (linear)", 2000,
      [](int n) {
        const auto chain = std::make_shared<Chain>(n, 1, RoutingKind::corridor, 100, u"Carpenters");
        chain->links.clear();
        // Each link passes the 59 named bars between its ends; 2000 bars give 1940 such links.
        for (int i = 60; i < n; ++i) {
          chain->addLink(chain->bars[i - 60], chain->bars[i], RoutingKind::bands);
        }
        return [chain] { chain->route(); };
      },
      3);
  bench::growth(
      "route on bands from one bar (linear)", 2000,
      [](int n) {
        const auto chain = std::make_shared<Chain>(n, 1, RoutingKind::corridor, 20);
        chain->links.clear();
        for (int i = 1; i < n; ++i)
          chain->addLink(chain->bars[0], chain->bars[i], RoutingKind::bands);
        return [chain] { chain->route(); };
      },
      3);
  bench::growth(
      "delete links on bands (linear)", 17000,
      [](int n) {
        return [chain = routedChain(n, 1, RoutingKind::bands)] {
          // The list still holds the removed links afterwards, so the chain is used up by one
          // pass.
          for (const auto& link : chain->links) check(link.remove());
        };
      },
      3);

  bench::growth(
      "delete links (linear)", 4000,
      [](int n) {
        return [chain = routedChain(n, 10)] {
          for (const auto& link : chain->links) check(link.remove());
        };
      },
      3);

  bench::growth(
      "move a bar with n links to a row (linear)", 4000,
      [](int n) {
        const auto chain = std::make_shared<Chain>(n, 10, RoutingKind::byChart, 100, u"Carpenters");
        // Starts at 2 because the constructor has already linked bar 0 to bar 1. Bar 0 then has n
        // - 1 links, one to each other bar.
        for (int i = 2; i < n; ++i)
          chain->addLink(chain->bars[0], chain->bars[i], RoutingKind::byChart);
        chain->route();
        return [chain] { chain->bars[0].set(ChartNodeAttr::placeAt, chain->scene.cell(2, 3)); };
      },
      3);

  constexpr int rounds = 10;
  bench::growth(
      "move one bar and repaint (flat)", 4000,
      [](int n) {
        return [chain = routedChain(n, 10)] {
          for (int i = 0; i < rounds; ++i) {
            // The end alternates between 21 and 22, so every round differs from the one before and
            // the repaint has a real change to show.
            chain->bars[5].set(NodeAttr::dataContainer, chain->scene.record(20, 21 + i % 2));
            chain->scene.paint();
          }
        };
      },
      3, rounds);

  bench::growth(
      "repaint, all in one row (linear)", 4000,
      [](int n) { return [chain = routedChain(n, n)] { chain->scene.paint(); }; }, 3, 1);

  constexpr int hits = 1000;
  bench::growth(
      "hit tests, all in one row (flat)", 4000,
      [](int n) {
        return [chain = routedChain(n, n)] {
          auto& raster =
              chain->scene.client.engineObject<engine::YcChart>(chain->scene.chart).getRaster();
          for (int i = 0; i < hits; ++i) {
            // The product is taken first, then the remainder: i = 26 gives 205894 and so an offset
            // of 5894. The largest product, 999 * 7919, still fits an int, and no two of the 1000
            // offsets are equal.
            const int32_t x = LinkScene::tableWidth + i * 7919 % 200000;
            identifyAt(raster, {x, 1350, x + 1, 1351}, {.rowsOnly = true});
          }
        };
      },
      3, hits);
}
