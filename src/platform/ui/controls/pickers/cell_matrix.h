#pragma once

#include "platform/ui/controls/popup.h"
#include "platform/ui/controls/scroll_bar.h"

namespace controls {

// Painted cells to choose from, row by row.
struct Cells {
  int count = 0;
  int columns = 0;    // 0: about as many as rows
  Size size{24, 24};  // of each, at the usual font
  std::function<void(Graphics&, int index, const Rect& area)> paint = {};
  std::function<Text(int index)> toolTip = {};
  Text above = {};  // the captions of two more choices, which are as wide as all columns
  Text below = {};
};

// Cells that drop down from a field or from the cell of a grid.
class CellMatrix final : public Control {
 public:
  // Items beside the indexes of the cells.
  static constexpr int kNone = -1;
  static constexpr int kBelow = -2;
  static constexpr int kAbove = -3;

  CellMatrix() {
    add(bar_);
    popup_.onDismiss = [this] { choose(kNone); };
  }

  std::function<void(int item)> onChoose;  // after it has closed
  std::function<void()> onCancel;          // by Escape, or a press beside it

  bool isOpen() const { return popup_.isOpen(); }
  // Without anything to choose it stays closed.
  void open(Control& owner, const Rect& anchor, Cells cells, int current);
  void close() { popup_.close(); }

  // The owner hands its keys over while it is open. Tab cancels, and is not used up.
  bool keyDown(const Input& input) override;

  Size naturalSize() const override;
  Rect rectOf(int item) const;

 private:
  int rowCount() const { return (cells_.count + cells_.columns - 1) / cells_.columns; }
  Size cellSize() const;
  int boxHeight(TextView caption) const;
  Rect cellArea() const;
  std::vector<int> shownItems() const;
  int itemAt(Point point) const;
  int firstItem() const;
  int lastItem() const;
  int itemAfter(Key key) const;
  void makeHot(int item);
  void choose(int item);

  void arrange() override;
  void paint(Graphics& graphics) override;
  void move(const Input& input) override { hot_ = itemAt(input.at); }
  void release(const Input& input) override { choose(itemAt(input.at)); }
  bool wheel(const Input& input) override;
  ToolTip toolTipAt(Point point) override { return {cellText(itemAt(point))}; }
  Text cellText(int item) const;
  Text shownValue() const override;

  Cells cells_{.columns = 1};
  int current_ = kNone;
  int hot_ = kNone;
  ScrollBar bar_{ScrollBar::Direction::vertical};
  Popup popup_{*this};
};

}  // namespace controls
