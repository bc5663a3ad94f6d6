#pragma once

#include <cstdint>
#include <cstdio>
#include <filesystem>

#include "support/client.h"
#include "support/picture.h"
#include "vocabulary/chart.h"
#include "vocabulary/client.h"
#include "vocabulary/field.h"
#include "vocabulary/format.h"
#include "vocabulary/highlight.h"
#include "vocabulary/view.h"

// What the examples of net and tree charts share.
namespace support {

// A highlight with a solid fill and a thin line, both as 0xRRGGBB.
inline Handle lookOf(const Object<ChartAttr>& chart, uint32_t fill, uint32_t line) {
  const auto color = [&](uint32_t rgb) {
    return Object<ClientAttr>(chart.client, chart.client)
        .get(ClientAttr::findColor[1], 0xFF000000 | rgb);
  };
  return chart.create<HighlightAttr>()
      .set(HighlightAttr::fillColor, color(fill))
      .set(HighlightAttr::fillPattern, FillPattern::solid)
      .set(HighlightAttr::lineColor, color(line))
      .set(HighlightAttr::lineType, LineType::solid)
      .set(HighlightAttr::lineThickness, 1);
}

// The field "name" of a format shows that entry of a node's record.
inline void showName(const Object<FormatAttr>& format, int entry, int width) {
  format.field(u"name")
      .set(FieldAttr::dataField, entry)
      .set(FieldAttr::width, width)
      .set(FieldAttr::fontSize, 9)
      .set(FieldAttr::topMargin, 120)
      .set(FieldAttr::bottomMargin, 120)
      .set(FieldAttr::horizontalAlignment, HorizontalAlignment::center);
}

inline void drawWholeChart(const Object<ChartAttr>& chart, const std::filesystem::path& png) {
  constexpr int pixel = 22;  // all other lengths are 1/100 mm
  const int width = chart.get(ChartAttr::width) / pixel + 1;
  const int height = chart.get(ChartAttr::height) / pixel + 1;
  const auto view = chart.create<ViewAttr>(ViewKind::chart);
  check(ycSetViewPtrAttr(chart.client, view, ViewAttr::window, kNoWindow));
  check(ycResizeView(chart.client, view, 0, 0, width, height));
  Picture(chart.client, view, width, height).save(png);
  std::printf("%s\n", png.c_str());
}

}  // namespace support
