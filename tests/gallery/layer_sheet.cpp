// Draws all that bars can be made of: shapes, interruptions, symbols, labels, markings, overlap
// bars, packed rows, and bars that are wrapped over the days of a folded week.

#include <cstdio>
#include <filesystem>

#include "support/bars.h"

namespace {

using namespace support;

constexpr uint32_t kBlue = 0x8DB4E8, kOrange = 0xF4B860, kGrey = 0xD0D0D0, kRed = 0xD83030;
constexpr int32_t kBarHeight = 16 * Gantt::pixel;

// Builds one chart row by row. nextRow moves row_ on and put adds bars to that row, so each
// section has to begin with nextRow, and the order in which the sections are called is their order
// in the picture. paint comes last.
class Sheet {
 public:
  Sheet() { gantt_.layer.set(LayerAttr::height, kBarHeight); }

  void shapes() {
    using enum LayerShape;
    nextRow(u"Plain");
    put(1, 8, bar());
    put(10, 17,
        bar().set(LayerAttr::roundCorners, RoundCorners::all).set(LayerAttr::cornerRadius, 150));
    put(19, 26,
        bar().set(LayerAttr::labelFormat,
                  newLabel(gantt_, u"[[$a]]").set(FormatAttr::effect3D, Effect3D::raised)));
    put(28, 35, layer(LayerKind::line, kRed));
    rowOfShapes(u"Triangles", {triangleTopLeft, triangleLeft, triangleBottomLeft, triangleTopRight,
                               triangleRight, triangleBottomRight});
    rowOfShapes(u"Summary", {summaryBar1, summaryBar2, summaryBar3, summaryBar4});

    nextRow(u"Symbols");
    // The ten symbols stand four days apart, from day 4 to day 40; 0 is passed in place of an end.
    for (int symbol = 1; symbol <= 10; ++symbol) {
      put(4 * symbol, 0, layer(LayerKind::symbol, kOrange).set(LayerAttr::symbol, symbol));
    }
    nextRow(u"Cut off");
    // This bar starts before the first day, and the next one runs past the 70 days of the chart.
    put(-9, 9, bar().set(LayerAttr::continuationSymbols, Continuation::on));
    put(60, 99, bar().set(LayerAttr::shape, summaryBar4));
  }

  void interruptions() {
    const auto week = newWorkWeek(gantt_);
    for (const LayerShape shape :
         {LayerShape::rectangle, LayerShape::triangleRight, LayerShape::summaryBar4}) {
      nextRow(u"Weekends");
      double day = 2;
      // Bars of 16 days are longer than two weeks, so each crosses weekends. The step of 21 days
      // is three whole weeks: the bars start on days 2, 23 and 44, the same day of the week, and
      // their gaps fall in the same places.
      for (const NonWorkShape gaps :
           {NonWorkShape::line, NonWorkShape::empty, NonWorkShape::rectangle}) {
        const auto layer = bar().set(LayerAttr::shape, shape).set(LayerAttr::nonWorkShape, gaps);
        put(day, day + 16, layer.set(LayerAttr::nonWorkHilite, outlined(kGrey)))
            .set(NodeAttr::calendar, week);
        day += 21;
      }
    }
  }

  void labels() {
    nextRow(u"Labels");
    double day = 6;
    // The bars start on days 6, 19, 32 and 45. The two days between them leave some space for
    // labels outside, and the last bar ends on day 56, well before the symbol on day 64.
    for (const char16_t* places : {u"$a[[%b]]", u"[[$a]]", u"[[$a//$b]]", u"[[%a]]$b"}) {
      put(day, day + 11, labelled(bar(), places));
      day += 13;
    }
    put(64, 0, labelled(layer(LayerKind::symbol, kOrange), u"[[%a]]$b"));
    nextRow(u"Around");
    put(2, 12, labelled(bar(), u"[$a[%b]]"));
    put(15, 25, labelled(bar(), u"[[%a]$b]"));
    put(36, 52, labelled(bar(), u"$a[$b/$c[$d]$e]$f-$g"));
  }

  void markings() {
    using enum MarkType;
    gantt_.chart.set(ChartAttr::markingColor, Color::blue);
    nextRow(u"Markings");
    double day = 1;
    // Nine bars of five days, 7.5 days apart, run from day 1 to day 66 and so stay inside the
    // chart. The gaps leave room for markings that reach beyond the bar.
    for (const MarkType type : {frame, frameInside, handles, handlesInside, inverted, darkened,
                                brightened, color, halo}) {
      put(day, day + 5, bar(kOrange)).set(ChartNodeAttr::markType, type);
      day += 7.5;
    }
  }

  void crowdedRows() {
    // Makes a row of bars that partly cover each other; from day 12 to day 14 three of them meet.
    // It returns the attributes of the row's cell in the time column, so that the two callers can
    // treat the same bars differently.
    const auto crowd = [this](const char16_t* title) {
      nextRow(title);
      const auto layer = labelled(bar(), u"[[$a]]");
      for (const auto& [from, to] :
           {std::pair(1, 14), {9, 25}, {12, 20}, {22, 40}, {35, 50}, {52, 66}}) {
        put(from, to, layer);
      }
      return gantt_.cell(Gantt::timeColumn, row_).as<BandAttr>();
    };
    crowd(u"Overlaps")
        .set(BandAttr::overlapLayer,
             bar(kRed).set(LayerAttr::height, 90).set(LayerAttr::verticalOffset, 240));
    crowd(u"Packed").set(BandAttr::packRow, RowPacking::pack);
  }

  Picture paint() const {
    constexpr int height = 480;
    check(ycResizeView(gantt_.client, gantt_.view, 0, 0, gantt_.width, height));
    gantt_.view.set(ViewAttr::zoomTo, kFullZoom);
    return {gantt_.client, gantt_.view, gantt_.width, height};
  }

 private:
  void nextRow(const char16_t* title) { gantt_.addTableRow(++row_, title); }

  Object<HighlightAttr> outlined(uint32_t rgb) const {
    return gantt_.look(rgb).set(HighlightAttr::lineColor, Color::black);
  }
  // Lines get the plain look, the other kinds one with a black outline.
  Object<LayerAttr> layer(LayerKind kind, uint32_t rgb) const {
    return newLayer(gantt_, kind, rgb)
        .set(LayerAttr::hilite, kind == LayerKind::line ? gantt_.look(rgb) : outlined(rgb));
  }
  Object<LayerAttr> bar(uint32_t rgb = kBlue) const { return layer(LayerKind::rectangle, rgb); }
  // The label is set on the layer that is passed in, not on a copy, so callers give it a newly
  // made one.
  Object<LayerAttr> labelled(const Object<LayerAttr>& layer, const char16_t* places) const {
    const auto label = newLabel(gantt_, places);
    label.field()
        .set(FieldAttr::fontSize, 8)
        .set(FieldAttr::leftMargin, 60)
        .set(FieldAttr::rightMargin, 60)
        .set(FieldAttr::verticalAlignment, VerticalAlignment::center);
    return layer.set(LayerAttr::labelFormat, label);
  }

  // The layers a new bar already has are removed first; in the other order the given layer would
  // go too. The node is returned so that a calendar or marking can be added.
  Object<NodeAttr> put(double from, double to, const Object<LayerAttr>& layer) const {
    return gantt_.addBar(row_, from, to, u"Task")
        .set(ChartNodeAttr::removeAllLayers)
        .set(ChartNodeAttr::addLayer, layer);
  }
  // Eight days for each shape and three between them: six shapes end on day 64.
  void rowOfShapes(const char16_t* title, std::initializer_list<LayerShape> shapes) {
    nextRow(title);
    double day = 1;
    for (const LayerShape shape : shapes) {
      put(day, day + 8, bar().set(LayerAttr::shape, shape));
      day += 11;
    }
  }

  // The 13 matches the rows that the sections add: five in shapes, three in interruptions, two in
  // labels, one in markings and two in crowdedRows. Another row needs a larger number.
  const Gantt gantt_{13, 70};
  // nextRow counts up before it adds, so the first title lands just below the scale.
  int row_ = Gantt::scaleRow;
};

// Each week takes the width of a day; its days are the grid rows.
Picture wrappedBars() {
  const Gantt gantt(1, 21);
  gantt.section.set(SectionAttr::unitWidth, 160 * Gantt::pixel);
  foldWeeks(gantt, 2, 20 * Gantt::pixel);
  // Unlike in Sheet, the bars keep the chart's own layer, so the look is set once here.
  gantt.layer.set(LayerAttr::height, kBarHeight)
      .set(LayerAttr::hilite, gantt.look(kBlue).set(HighlightAttr::lineColor, Color::black))
      .set(LayerAttr::labelFormat, newLabel(gantt, u"[[$a]]"));
  gantt.addBar(2, 0.5, 2.25, u"Two nights");
  gantt.addBar(2, 5.4, 8.7, u"Into next week");
  gantt.addBar(2, 16, 17, u"One day");
  check(ycResizeView(gantt.client, gantt.view, 0, 0, 600, 190));
  gantt.view.set(ViewAttr::zoomTo, kFullZoom);
  return {gantt.client, gantt.view, 600, 190};
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: layer_sheet FOLDER\n");
    return 2;
  }
  const std::filesystem::path folder = arguments[1];
  // Creates missing parent folders as well; a folder that exists already is no error.
  std::filesystem::create_directories(folder);

  Sheet sheet;
  sheet.shapes();
  sheet.interruptions();
  sheet.labels();
  sheet.markings();
  sheet.crowdedRows();
  sheet.paint().save(folder / "layers.png");
  wrappedBars().save(folder / "wrapped_bars.png");
}
