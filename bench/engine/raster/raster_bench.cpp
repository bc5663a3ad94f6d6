// How the work of a raster grows with its rows. "Flat" cases do the same work in both sizes.
#include <memory>
#include <random>

#include "bench/growth.h"
#include "engine/core/chart/suspension.h"
#include "engine/raster/position.h"
#include "engine/raster/raster_search.h"
#include "support/gantt.h"
#include "support/raster_scene.h"
#include "vocabulary/frame.h"

namespace {

using namespace engine;
using support::Block;
using support::Gantt;
using support::RasterScene;

constexpr int kRows = 4000;

// One bar and one table row in each row.
struct FilledChart {
  // Fills the bands from 2 to rows + 1 with the layout off and switches it on once at the end.
  // Start days repeat every 20 rows, so the width in time does not grow with the rows.
  explicit FilledChart(int rows) : gantt(rows) {
    chart.setLayoutState(false);
    for (int row = 2; row < rows + 2; ++row) {
      bars.push_back(gantt.addBar(row, row % 20, row % 20 + 5));
      gantt.addTableRow(row, u"task");
    }
    chart.setLayoutState(true);
  }

  Gantt gantt;
  // These references point into objects that `gantt` keeps, and the raster is reached through the
  // chart, so the order of the three members must stay.
  YcChart& chart = gantt.client.engineObject<YcChart>(gantt.chart);
  YcRaster& raster = chart.getRaster();
  std::vector<Handle> bars;
};

void benchRows() {
  bench::growth("append rows by positions", kRows, [](int rows) {
    const auto scene = std::make_shared<RasterScene>();
    // No rows are inserted by hand here: positions one band further down each time make the chart
    // extend itself.
    scene->chart->setAutoExtend(true);
    return [scene, rows] {
      Local<YcCellPosition> cell;
      for (int row = 0; row < rows; ++row) cell.setPositionViaBandNo(scene->raster, {row + 2, 1});
    };
  });
  bench::growth(
      "100 rows at the top", kRows,
      [](int rows) {
        return [filled = std::make_shared<FilledChart>(rows)] {
          filled->raster.insertBands(100, Axis::row, Placement::atStart);
        };
      },
      3, 100);
  bench::growth("a run of rows into the middle, and out", 8 * kRows, [](int rows) {
    const auto scene = std::make_shared<RasterScene>();
    // This band marks the place for the run; the 5000 rows added next lie behind it, so the run
    // goes in between others and not at the end.
    YcBand* const middle = scene->raster.insertBands(100, Axis::row, Placement::atEnd);
    scene->raster.insertBands(5000, Axis::row, Placement::atEnd);
    return [scene, middle, rows] {
      // Ends with the closure, after the last deletion, so what the end of the suspension sets off
      // counts as part of the work.
      const SuspendUpdates suspended(*scene->chart, Updates::layout);
      scene->raster.insertBands(rows, Axis::row, Placement::after, middle);
      for (int row = 0; row < rows; ++row) {
        // The number stays at 102 on purpose: when a row goes, the next one moves up into its
        // place. Counting upwards would skip every second row.
        scene->raster.deleteBandIfEmpty(scene->raster.getBandByNo(Axis::row, 102));
      }
    };
  });
  bench::growth(
      "suspend, change all heights, resume", kRows,
      [](int rows) {
        return [filled = std::make_shared<FilledChart>(rows), rows] {
          const SuspendUpdates suspended(filled->chart, Updates::layout);
          // The new height is set before the band is measured again, and both happen under the
          // suspension, which ends with the closure.
          for (int row = 3; row < rows + 3; ++row) {
            YcBand* const band = filled->raster.getBandByNo(Axis::row, row);
            band->setWidth(900);
            filled->raster.remeasureBand(band);
          }
        };
      },
      3);
}

void benchObjects() {
  for (const BandType type : {BandType::table, BandType::content}) {
    const char* const name = type == BandType::table ? "cells into a table column, and out"
                                                     : "cells into a sorted column, and out";
    bench::growth(name, kRows, [type](int rows) {
      const auto scene = std::make_shared<RasterScene>();
      YcBand& column = scene->add(Axis::column, type);
      scene->raster.insertBands(rows, Axis::row, Placement::atEnd);
      // The layout stays off from here on, so the case covers the insertions and removals without
      // it.
      scene->chart->setLayoutState(false);
      return [scene, &column, rows] {
        std::vector<Ref<Block>> cells;
        for (int row = 2; row < rows + 2; ++row) {
          cells.push_back(make<Block>(100, 100));
          // Each cell joins two bands, first its row and then the shared column, which ends up
          // with as many objects as there are rows.
          scene->raster.insertGraphObject(*cells.back(), scene->raster.getBandByNo(Axis::row, row));
          scene->raster.insertGraphObject(*cells.back(), &column);
        }
        // A cell is taken out of the scene while the vector still holds its reference, and that is
        // dropped only afterwards. Going from the back removes the cells in the reverse of their
        // order of insertion.
        for (; !cells.empty(); cells.pop_back()) scene->takeOut(*cells.back());
      };
    });
  }
  bench::growth(
      "every bar changes its position", kRows,
      [](int rows) {
        const auto filled = std::make_shared<FilledChart>(rows);
        YcBand* const times = filled->raster.getFirstBand(Axis::column, BandType::time);
        // The objects are fetched during the preparation, so the work consists of nothing but the
        // calls that report a change.
        return [filled, times, bars = times->getObjects()] {
          for (const Ref<YcGraphObject>& bar : bars) times->changedPosition(*bar);
        };
      },
      3);
}

// The seed is fixed, so a raster of a given size gets the same points each time. Width and height
// must not be zero, as they are used as divisors. Each point is passed as a rectangle without
// extent.
void identifyRandomPoints(const YcRaster& raster, int points) {
  std::mt19937 random(1);
  for (int i = 0; i < points; ++i) {
    const auto x = static_cast<int32_t>(random() % raster.getWidth());
    const auto y = static_cast<int32_t>(random() % raster.getHeight());
    identifyAt(raster, {x, y, x, y});
  }
}

void benchWindows() {
  constexpr int points = 10000;
  bench::growth(
      "identify random points (flat)", kRows,
      [](int rows) {
        return [filled = std::make_shared<FilledChart>(rows)] {
          identifyRandomPoints(filled->raster, points);
        };
      },
      3, points);
  bench::growth(
      "paint the last rows (flat)", kRows,
      [](int rows) {
        const auto filled = std::make_shared<FilledChart>(rows);
        // Scrolls to 36 rows before the end: with 4000 rows the top lies at 3964 row heights. The
        // paint that follows is done in advance, so the work repeats a picture that has been made
        // before.
        filled->gantt.view.set(ViewAttr::top, (rows - 36) * Gantt::rowHeight);
        filled->gantt.paint();
        return [filled] { filled->gantt.paint(); };
      },
      3, 1);
}

// A chain of links, every hundredth on a track, and a frame in the table.
struct BusyChart : FilledChart {
  explicit BusyChart(int rows) : FilledChart(rows) {
    // The base class has switched the layout on again, so it goes off once more while the links
    // are made and routed.
    chart.setLayoutState(false);
    for (size_t i = 1; i < bars.size(); ++i) {
      // Of 34000 bars, the links numbered 100, 200 and so on up to 33900 run on bands, 339 in all;
      // the others use corridors.
      const RoutingKind kind = i % 100 == 0 ? RoutingKind::bands : RoutingKind::corridor;
      const auto link = gantt.project.create<LinkAttr>(LinkKind::inNet)
                            .set(LinkAttr::predecessor, bars[i - 1])
                            .set(LinkAttr::successor, bars[i])
                            .in(gantt.chart)
                            .set(ChartLinkAttr::routingKind, kind);
      support::check(ycRouteLink(gantt.client, gantt.chart, link, 0));
    }
    chart.setLayoutState(true);
    gantt.chart.create<FrameAttr>(FrameKind::plain).set(FrameAttr::place, rowsOfTable(2, 5));
    gantt.paint();
  }

  Handle rowsOfTable(int first, int last) const {
    return gantt.chart.create<RectAttr>(RectKind::cells)
        .set(RectAttr::setFirstCorner, gantt.cell(Gantt::tableColumn, first))
        .set(RectAttr::setSecondCorner, gantt.cell(Gantt::tableColumn, last));
  }

  // With a bar and a table row each; they go with those.
  void insertAndDeleteRows(int first, int count) const {
    std::vector<support::AnyObject> objects;
    for (int row = first; row < first + count; ++row) {
      // The new band goes in before the present one at this number and takes the number over, so
      // the bar and the table row below land in it and the older rows move down.
      support::check(ycInsertBand(gantt.client, gantt.chart, static_cast<int>(BandKind::row),
                                  static_cast<int>(Placement::before),
                                  gantt.cell(Gantt::timeColumn, row)));
      objects.push_back(gantt.addBar(row, 2, 5));
      objects.push_back(gantt.addTableRow(row, u"task"));
    }
    for (const support::AnyObject& object : objects) support::check(object.remove());
  }
};

// What an application does in its largest charts. These are made once for each size.
void benchLargeCharts() {
  constexpr int rows = 34000, run = 1000, pictures = 10;
  // All cases below share these two charts, and changes stay in them. A case must therefore leave
  // the number of rows as it was, and the order of the cases matters.
  BusyChart small(rows), large(2 * rows);
  const auto flat = [&](const char* name, int operations, const auto& work) {
    // The size only chooses between the two charts; nothing is built. It is copied into the work
    // because it is a parameter and gone by then, while the charts may be held by reference as
    // they outlive the call of growth.
    const auto prepare = [&](int n) { return [&, n] { work(n == rows ? small : large); }; };
    bench::growth(name, rows, prepare, 5, operations);
  };
  const auto paint = [](const BusyChart& busy) {
    for (int i = 0; i < pictures; ++i) busy.gantt.paint();
  };

  flat("paint among links and a frame (flat)", pictures, paint);
  flat("identify random points (flat)", 10 * run,
       [](const BusyChart& busy) { identifyRandomPoints(busy.raster, 10 * run); });
  flat("a row's height changes, paint (flat)", pictures, [](const BusyChart& busy) {
    const auto row = busy.gantt.cell(Gantt::timeColumn, 10).as<BandAttr>();
    for (int i = 0; i < pictures; ++i) {
      // The heights run from 700 to 1600, each unlike the one before, so no picture follows an
      // unchanged row. A further pass starts at 700 again, which also differs from the last 1600.
      row.set(BandAttr::rowHeight, 700 + 100 * i);
      busy.gantt.paint();
    }
  });

  // Switched off outside the work, so that the next case covers the rows alone. It is on again
  // before the case after that, which does its own switching inside the work.
  for (BusyChart* busy : {&small, &large}) busy->chart.setLayoutState(false);
  flat("a run of filled rows in and out (flat)", run,
       [](const BusyChart& busy) { busy.insertAndDeleteRows(rows / 2, run); });
  for (BusyChart* busy : {&small, &large}) busy->chart.setLayoutState(true);
  flat("suspend, such a run, resume, paint", 1, [](const BusyChart& busy) {
    busy.chart.setLayoutState(false);
    busy.insertAndDeleteRows(rows / 2, run);
    busy.chart.setLayoutState(true);
    busy.gantt.paint();
  });

  for (const BusyChart* busy : {&small, &large}) {
    // The area leaves the first rows and the last 40 or so uncovered, so what it spans grows with
    // the chart. It is never taken away again, so this case has to come last.
    busy->gantt.chart.create<AreaAttr>().set(AreaAttr::placeOverRows,
                                             busy->rowsOfTable(20, busy->gantt.rows - 40));
  }
  flat("paint across hidden rows (flat)", pictures, paint);
}

}  // namespace

int main() {
  benchRows();
  benchObjects();
  benchWindows();
  benchLargeCharts();
}
