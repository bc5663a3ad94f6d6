#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "support/client.h"
#include "support/picture.h"
#include "vocabulary/band.h"
#include "vocabulary/box.h"
#include "vocabulary/chart.h"
#include "vocabulary/data.h"
#include "vocabulary/field.h"
#include "vocabulary/position.h"
#include "vocabulary/project.h"
#include "vocabulary/view.h"
#include "vocabulary/symbol.h"

namespace support {

// A bar chart that has nothing but a table. Its view shows it at its natural size.
class TableChart {
 public:
  static constexpr int viewWidth = 700;
  static constexpr int viewHeight = 400;

  explicit TableChart(std::initializer_list<int> columnWidths);

  // Its fields are named "0", "1" and so on, and show these entries of a row's record.
  Object<FormatAttr> newFormat(const std::u16string& definition) const;

  struct Row {
    Object<BoxAttr> box;
    Object<DataContainerAttr> record;
    Object<BandAttr> band;
  };
  Row addRow(Handle format, const std::vector<std::u16string>& entries);
  Object<PositionAttr> cell(int column, int row) const;  // both count from 1
  Picture picture() const { return {client, view, viewWidth, viewHeight}; }

  Client client;
  Object<ProjectAttr> project;
  Object<ChartAttr> chart;
  Object<ViewAttr> view;

 private:
  void appendBand(BandKind kind) const;

  int columns_;
  int rows_ = 0;
};

}  // namespace support
