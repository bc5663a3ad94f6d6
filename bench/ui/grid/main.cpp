/*
 * Measures how a grid in a dialog copes with many rows or entries: filling it, adding to a
 * drop-down list, sorting, and moving down by key with a picture after each. Each run gets a scene
 * of its own, with a desktop, a shown dialog and a grid of five columns. Rows that the work needs
 * beforehand, such as those to sort, are filled in before the clock starts.
 */
#include <memory>

#include "app/base/texts/text.h"
#include "bench/growth.h"
#include "platform/graphics/device_context.h"
#include "platform/ui/controls/dialog.h"
#include "ui/controls/grid/grid.h"

namespace {

using namespace ui;

constexpr int kRows = 10'000;
constexpr int kKeys = 100;

// 100,003 is prime, so numbers below it give different names, in no order: 1 gives 7919, 13 gives
// 2944.
Text scatteredName(int number) { return u"Part " + app::toText(number * 7919 % 100'003); }

struct PartsDialog : Dialog {
  explicit PartsDialog(Desktop& desktop) : Dialog(desktop, u"Parts") {}
  Layout content() override { return place(grid); }

  KlBAGridCtrl grid;
};

struct Scene {
  explicit Scene(int rows) {
    for (int column = 0; column < 5; ++column) grid.InsertColumn(column, u"Column", 100);
    grid.setColumnType(1, Traits::takesEntryText | Traits::sortedEntries);
    dialog.show();
    fill(rows);
  }
  void fill(int rows) {
    for (int row = 0; row < rows; ++row) grid.InsertItem(grid.kAtEnd, scatteredName(row));
  }

  // The order counts: `dialog` is built on `desktop`, and `grid` refers into `dialog`.
  Desktop desktop;
  PartsDialog dialog{desktop};
  KlBAGridCtrl& grid = dialog.grid;
};

}  // namespace

int main() {
  bench::growth("filling rows", kRows, [](int rows) {
    return [=, scene = std::make_shared<Scene>(0)] { scene->fill(rows); };
  });
  bench::growth("adding entries, and opening their list", kRows, [](int entries) {
    // One row, so that there is a cell in column 1 and row 0 to open the list in.
    return [=, scene = std::make_shared<Scene>(1)] {
      for (int entry = 0; entry < entries; ++entry) {
        scene->grid.addComboEntry(1, {scatteredName(entry)}, true);
      }
      scene->grid.setCurrentCell({1, 0});
      scene->grid.openDropDown();
    };
  });
  bench::growth("sorting", kRows, [](int rows) {
    return [scene = std::make_shared<Scene>(rows)] { scene->grid.sortByColumn(0); };
  });
  const auto pressKeys = [](int rows) {
    const auto scene = std::make_shared<Scene>(rows);
    // From the middle, 100 keys down stay within the rows: 5,000 to 5,100 of 10,000.
    scene->grid.setCurrentCell({0, rows / 2});
    return [scene] {
      const Size size = scene->desktop.size;
      platform::Bitmap picture(size.width, size.height, platform::Bitmap::Format::rgb);
      platform::BitmapContext context(picture);
      for (int key = 0; key < kKeys; ++key) {
        scene->desktop.dispatch({.kind = Input::Kind::keyDown, .key = Key::down});
        scene->desktop.paint(*context.graphics());
      }
    };
  };
  bench::growth("100 keys, each with its picture", kRows, pressKeys, 5, kKeys);
}
