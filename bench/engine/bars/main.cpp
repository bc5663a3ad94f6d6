/*
 * Times how adding, packing, painting, restyling and hitting bars grow with their number. Charts
 * come from oneRow, which piles bars up in a single row, or from manyRows, which gives each row
 * one bar; both keep layoutOn off while they add bars, so the layout follows once at the end. The
 * cases build their chart first and return a function with the work, which shares ownership of the
 * chart and so keeps it alive.
 */
#include <memory>
#include <random>

#include "bench/growth.h"
#include "support/bars.h"

namespace {

using namespace support;
using bench::growth;

constexpr int kDays = 360;

// Bars of one row, spread evenly over the days so that `depth` of them lie on top of each other.
std::shared_ptr<Gantt> oneRow(int bars, int depth) {
  auto gantt = std::make_shared<Gantt>(1, kDays);
  // A bar starts at every step and lasts depth - 0.5 steps. With a depth of 5, bar 4 starts while
  // bars 0 to 3 still run, and bar 0 ends half a step later, before bar 5 starts. The last bar
  // ends 1.5 steps before the end of the days.
  const double step = double{kDays} / (bars + depth);
  gantt->section.set(SectionAttr::unitWidth, 100 * Gantt::dayWidth);
  gantt->cell(Gantt::timeColumn, 2).as<BandAttr>().set(BandAttr::timeAxis, gantt->axis);
  gantt->chart.set(ChartAttr::layoutOn, false);
  for (int i = 0; i < bars; ++i) gantt->addBar(2, i * step, (i + depth - 0.5) * step);
  gantt->chart.set(ChartAttr::layoutOn, true);
  return gantt;
}

// One bar in each row, with three layers and a label.
std::shared_ptr<Gantt> manyRows(int rows) {
  auto gantt = std::make_shared<Gantt>(rows, 90);
  gantt->layer.set(LayerAttr::labelFormat, newLabel(*gantt, u"[[%a]]$b"));
  // Both layers are made once and shared by the bars of all rows.
  const auto line = newLayer(*gantt, LayerKind::line, 0),
             symbol = newLayer(*gantt, LayerKind::symbol, 0);
  gantt->chart.set(ChartAttr::layoutOn, false);
  for (int i = 0; i < rows; ++i) {
    // Bars start on days 0 to 59 and end by day 71, so they fit into the 90 days of the chart.
    gantt->addBar(2 + i, i % 60, i % 60 + 12, u"Pour the foundations")
        .set(ChartNodeAttr::addLayer, line)
        .set(ChartNodeAttr::addLayer, symbol);
  }
  gantt->chart.set(ChartAttr::layoutOn, true);
  return gantt;
}

// The bars are added from row 2 on, so that is the first row that holds any.
Object<BandAttr> firstRowOf(const Gantt& gantt) {
  return gantt.cell(Gantt::timeColumn, 2).as<BandAttr>();
}

void rows() {
  growth("bars into one row, at random dates", 4000, [](int n) {
    return [n, gantt = std::make_shared<Gantt>(1, kDays)] {
      // The fixed seed gives the same dates in every run, and the first n of them are also the
      // first of a larger n.
      std::mt19937 random(1);
      for (int i = 0; i < n; ++i) {
        // Picks one of 8640 whole hours: 100 becomes 100 / 24, which is four o'clock on day 4.
        const double start = random() % (24 * kDays) / 24.0;
        gantt->addBar(2, start, start + 1);
      }
    };
  });
  for (const auto& [name, depth] :
       {std::pair("packing a row, 5 deep", 5), {"packing a row, 500 deep", 500}}) {
    growth(name, 5000, [depth](int n) {
      return [gantt = oneRow(n, depth)] {
        // The bars are already laid out, so the timed part is just what the switch to packing
        // causes.
        firstRowOf(*gantt).set(BandAttr::packRow, RowPacking::pack);
      };
    });
  }
  growth("painting a row with an overlap bar", 4000, [](int n) {
    const auto gantt = oneRow(n, 2);
    firstRowOf(*gantt).set(BandAttr::overlapLayer, newLayer(*gantt, LayerKind::rectangle, 0));
    return [gantt] { gantt->paint(); };
  });
}

void layers() {
  growth("a new highlight for the layer of all bars", 4000, [](int n) {
    const auto gantt = manyRows(n);
    // The look is made while capturing, so the timed part only assigns it to the layer that the
    // bars have in common.
    return [gantt, look = gantt->look(0)] { gantt->layer.set(LayerAttr::hilite, look); };
  });
}

// These are to take the same time for n and 2n.
void flat() {
  const auto painting = [](std::shared_ptr<Gantt> gantt) { return [gantt] { gantt->paint(); }; };
  growth(
      "painting a window of n rows (flat)", 4000, [&](int n) { return painting(manyRows(n)); }, 5,
      1);
  growth(
      "1,000 hits among n rows (flat)", 4000,
      [](int n) {
        return [gantt = manyRows(n)] {
          // Starting the generator anew in each run makes every run ask about the same thousand
          // points.
          std::mt19937 random(1);
          int32_t type = 0, object = 0;
          for (int i = 0; i < 1000; ++i) {
            check(ycIdentifyObject(gantt->client, gantt->view, random() % gantt->width,
                                   random() % gantt->height, &type, &object));
          }
        };
      },
      5, 1000);
  growth(
      "a month of a bar of n weeks (flat)", 3000,
      [&](int n) {
        const auto gantt = std::make_shared<Gantt>();
        // For 3000 weeks the bar starts 21,000 days before day 0, so nearly all of its working
        // time lies outside the painted chart.
        gantt->addBar(2, -7.0 * n, 500).set(NodeAttr::calendar, newWorkWeek(*gantt));
        return painting(gantt);
      },
      5, 1);
}

}  // namespace

int main() {
  rows();
  layers();
  flat();
}
