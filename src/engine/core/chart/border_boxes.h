#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/core/geometry.h"
#include "vocabulary/chart_kinds.h"

namespace engine {

class YcBand;
class YcBox;
class YcChart;

constexpr BorderSide allBorderSides[] = {BorderSide::top, BorderSide::bottom, BorderSide::left,
                                         BorderSide::right};

// The axis of the bands in which the boxes of a side lie. Any unknown side is the right one.
constexpr Axis axisOf(BorderSide side) {
  return side == BorderSide::top || side == BorderSide::bottom ? Axis::row : Axis::column;
}

// The titles, legends and other boxes around the diagram of a chart. Each lies in a sub-band of one
// of the four outermost bands and spans the diagram across. Add and remove them through the chart.
class BorderBoxes {
 public:
  explicit BorderBoxes(YcChart& chart);
  ~BorderBoxes();

  // From the top to the bottom, or from left to right.
  std::span<const Ref<YcBox>> on(BorderSide side) const { return lists_[side]; }
  BorderSide sideOf(const YcBox& box) const;
  bool anyIn(Axis axis) const;
  // A caller's walk from the outermost box inwards; null at its end.
  YcBox* getFirstBorderBox(BorderSide side);
  YcBox* getNextBorderBox(BorderSide side);

  // With the margins of its format.
  static SizeWd neededSize(YcBox& box);
  // The top and bottom boxes end after that width; −1 lets them span the chart again.
  void setTitleBoxWidthLimit(int32_t width);

  void fields(Fields& fields);
  // Old files have the only box of a side in the outermost band itself.
  void reorganize();

 private:
  friend class YcChart;

  template <class T>
  struct PerSide : Sides<T> {
    T& operator[](BorderSide side) {
      return side == BorderSide::top      ? this->top
             : side == BorderSide::bottom ? this->bottom
             : side == BorderSide::left   ? this->left
                                          : this->right;
    }
    const T& operator[](BorderSide side) const { return const_cast<PerSide&>(*this)[side]; }
  };

  YcBand* add(YcBox* box, BorderSide side);
  void remove(YcBox& box, BorderSide side);
  YcBox* longest(Axis axis) const;

  YcChart& chart_;
  PerSide<std::vector<Ref<YcBox>>> lists_;
  PerSide<std::size_t> walked_;
};

}  // namespace engine
