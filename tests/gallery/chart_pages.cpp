// Cuts a Gantt chart into pages in the ways that a page layout knows, and writes them as pictures.

#include <cstdio>
#include <filesystem>

#include "canvas/output_type.h"
#include "support/pages.h"

namespace {

using namespace support;
using Layout = Object<PageLayoutAttr>;

constexpr int kDays = 120;
constexpr int kDotsPerInch = 60;

// One numbered file for each page.
void exportPages(const Object<ChartAttr>& chart, const Layout& layout,
                 const std::filesystem::path& file) {
  // These settings stay on the layout after the call, as the handle refers to a shared object.
  // Whoever uses the layout again has to replace the type and the file, as the end of main does. A
  // negative width hands over a resolution in dots per inch instead of a width.
  layout.set(PageLayoutAttr::outputType, canvas::pngPagesOutput)
      .set(PageLayoutAttr::bitmapWidth, -kDotsPerInch)
      .set(PageLayoutAttr::outputFile, file.u16string());
  check(ycPrintChart(chart.client, chart, layout, nullptr), "the export");
  // Page counts and zoom are read after printing, since they describe the layout that was printed
  // last. A zoom equal to kFullZoom prints as 100.0 %.
  std::printf("%s: %d x %d pages at %.1f %%\n", file.filename().c_str(),
              chart.get(ChartAttr::pageRows), chart.get(ChartAttr::pageColumns),
              chart.get(ChartAttr::outputZoom) * 100.0 / kFullZoom);
}

// Changes the layout it is given and returns it for further settings, so it should get a new one.
Layout repeating(const Layout& layout) {
  return layout.set(PageLayoutAttr::repeat, PageRepeat::edges)
      .set(PageLayoutAttr::alignment, NinePoint::topLeft);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: chart_pages FOLDER\n");
    return 2;
  }
  const std::filesystem::path folder = arguments[1];
  std::filesystem::create_directories(folder);

  const Gantt gantt(60, kDays);
  const auto& chart = gantt.chart;
  addStaircase(gantt, kDays, 7);
  addTitle(gantt, BorderSide::top, u"Harbour bridge");
  gantt.addDateLine(40);
  chart.set(ChartAttr::frameShown, true);

  exportPages(chart,
              newPageLayout(chart)
                  .set(PageLayoutAttr::cropMarks, true)
                  .set(PageLayoutAttr::showsPageNumbers, true)
                  .set(PageLayoutAttr::showsDescription, true)
                  .set(PageLayoutAttr::description, u"Tiles, to be glued together"),
              folder / "tiles.png");

  exportPages(chart,
              repeating(newPageLayout(chart))
                  .set(PageLayoutAttr::titleText, u"Table and scale on every page")
                  .set(PageLayoutAttr::footerText[0], u"Row {ROW}, column {COLUMN}")
                  .set(PageLayoutAttr::footerText[2], u"Page {PAGE} of {NUMPAGES}"),
              folder / "repeated.png");

  // Days 20 to 60 cut forty days out of the 120 of the chart.
  exportPages(chart,
              repeating(newPageLayout(chart))
                  .set(PageLayoutAttr::scaling, Scaling::zoomWithHorizontalFit)
                  .set(PageLayoutAttr::padsPages, true)
                  .set(PageLayoutAttr::startTime, Gantt::secondsOf(20))
                  .set(PageLayoutAttr::endTime, Gantt::secondsOf(60)),
              folder / "forty_days.png");

  // Kept in a variable because the same layout is used again at the end for the picture of the
  // whole chart.
  const Layout onePage = newPageLayout(chart)
                             .set(PageLayoutAttr::fitsToPages, true)
                             .set(PageLayoutAttr::foldingMarks, 'A');
  exportPages(chart, onePage, folder / "one_page.png");
  previewPage(chart, 1, 1).save(folder / "preview.png");

  // A parent prints its children one below the other.
  const auto both = gantt.project.create<ChartAttr>(ChartKind::parent);
  // From here on the chart is a child of the parent, yet it can still be printed by itself, as the
  // last export does.
  both.set(ChartAttr::addChild, chart).set(ChartAttr::childSpacing, 500);
  exportPages(both, newPageLayout(both).set(PageLayoutAttr::fitsToPages, true),
              folder / "parent.png");

  // This type writes one picture instead of numbered pages. The fit to pages and the resolution
  // remain from the earlier export of this layout.
  onePage.set(PageLayoutAttr::outputType, canvas::pngOutput)
      .set(PageLayoutAttr::outputFile, (folder / "whole_chart.png").u16string());
  check(ycPrintChart(chart.client, chart, onePage, nullptr), "the export");
}
