#pragma once

#include <array>
#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/settings/layout_attributes.h"
#include "wrapper/view.h"

// Divides a picture among the components of a chart. All measures are pixels.
namespace app {

inline constexpr int kScrollBarThickness = 10;

struct PixelSize {
  int width = 0;
  int height = 0;
  bool operator==(const PixelSize&) const = default;
};

inline bool contains(const PixelArea& area, Point pixel) {
  return pixel.x >= area.x && pixel.x < area.x + area.width && pixel.y >= area.y &&
         pixel.y < area.y + area.height;
}

template <class T>
struct PerComponent : std::array<T, kComponentCount> {
  T& operator[](RyBarChartComponent component) { return this->at(static_cast<int>(component)); }
  const T& operator[](RyBarChartComponent component) const {
    return this->at(static_cast<int>(component));
  }
};

struct ScrollBarModes {
  RyBarScrollBarMode horizontal = RyBarScrollBarMode::off;
  RyBarScrollBarMode vertical = RyBarScrollBarMode::off;
  bool operator==(const ScrollBarModes&) const = default;
};

struct PaneWishes {
  static constexpr double kOwnSize = -1;

  PixelSize picture;
  PerComponent<std::optional<PixelSize>> contents{};  // nothing for a component that is off
  bool histogramsAbove = false;

  // A table gets this percentage of the picture's width, or with kOwnSize up to a half. It never
  // gets more than its columns need.
  double leftTableRatio = kOwnSize;
  double rightTableRatio = kOwnSize;
  // 100 × diagram ÷ histograms. With kOwnSize the histograms get up to a third of the picture.
  double heightRatio = kOwnSize;
  // Of the additional diagram, with its sash. Without one it gets up to a half of the diagram's
  // room.
  std::optional<int> additionalHeight = {};

  struct Sashes {
    int leftTable = 4;
    int rightTable = 4;
    int histogram = 4;
    int additionalDiagram = 4;
    bool operator==(const Sashes&) const = default;
  } sashes;
  ScrollBarModes diagramBars;
  ScrollBarModes histogramBars;
  RyBarScrollBarMode tableBars = RyBarScrollBarMode::off;  // below the tables
  // The picture is no larger than the chart.
  bool adaptsWidth = false;
  bool adaptsHeight = false;

  bool operator==(const PaneWishes&) const = default;
};

struct PanePlace {
  PixelArea outer;             // with its sashes and scroll bars
  PixelArea inner;             // where the chart is to be seen
  Edges sashes;                // their thickness along each edge
  bool horizontalBar = false;  // at the bottom
  bool verticalBar = false;    // on the right

  bool isShown() const { return inner.width > 0 && inner.height > 0; }
  bool operator==(const PanePlace&) const = default;
};

struct PaneLayout {
  PixelSize picture;
  PerComponent<PanePlace> panes{};  // empty for those that are off, or have no room
  std::vector<PixelArea> docked{};  // the room of each other view; see dockView
  PixelArea paneArea = {};          // the rest of the picture
};

// Panes that scroll together are equally long in that direction: where one of a row or column has a
// scroll bar, the others leave that room free.
PaneLayout layOutPanes(const PaneWishes& wishes);

// Another view beside the panes, at one side of the picture. It gets at most half of that.
struct Docking {
  ComponentSide side;
  int length;
};
PixelSize roomBeside(const Docking& docking, PixelSize picture);  // for the panes
// Moves the panes of that room aside, and what is docked beside them already.
void dockView(PaneLayout& layout, const Docking& docking, PixelSize picture);

}  // namespace app
