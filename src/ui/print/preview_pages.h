#pragma once

#include <map>

#include "platform/ui/controls/scroll_bar.h"
#include "ui/print/preview_geometry.h"
#include "ui/print/printout.h"

namespace ui {

// The page area of the preview: all pages, or a single one that can be zoomed. A page is painted
// once and kept; of a zoomed one only what is in sight.
//
// A double click opens a page and closes it. A drag chooses the print area of a single page, with
// Ctrl a range of rows; in the overview it marks pages for the extended print dialog.
//
// Pages lie in the order of the chart, and all places are counted so. From right to left the window
// is mirrored as a whole, so that the pages join there too.
class PreviewPages final : public Control {
 public:
  explicit PreviewPages(const PrintSession& session);
  ~PreviewPages() override { stopAutoScroll(); }

  std::function<void()> onRightClick;
  bool showsPageNumbers = false;

  Printout& printout() { return printout_; }
  const PageGrid& grid() const { return grid_; }
  const std::set<int>& marks() const { return marks_; }
  std::optional<int> selected() const { return selected_; }  // nothing in the overview
  bool showsOnePage() const { return selected_ || printout_.count() == 1; }

  void select(std::optional<int> page);  // and removes the print area
  void removePrintArea() { select(selected_); }
  void layoutChanged();       // counts the pages anew, and shows the overview
  void followChart();         // where the application has changed it
  void setZoom(int percent);  // 0 fits the window

  Size naturalSize() const override { return {theme().scaled(320), theme().scaled(400)}; }
  bool wheel(const Input& input) override;

 private:
  struct Drag {
    Point start;  // from the corner of a single page, else of the window
    Point end;
    bool choosesRange = false;
    bool mayLeavePage = false;
    Point pointer = {};
  };

  void arrange() override;
  void placeZoomedPage();
  void zoomAround(Point anchor, bool larger);
  int shownZoom() const;
  const PagePicture& pictureAt(int place);  // in the grid
  Rect partInSight(int place) const;

  void paint(Graphics& graphics) override;
  void paintPage(Graphics& graphics, int place);
  void paintBand(Graphics& graphics);

  bool takesFocus() const override { return true; }
  bool keyDown(const Input& input) override;
  void press(const Input& input) override;
  void move(const Input& input) override;
  void release(const Input& input) override;
  void cancelPress() override;
  void doubleClick(const Input& input) override;
  void rightClick(const Input& input) override;
  const char* cursorAt(Point at) const override;

  bool wantsRange(const Input& input) const;
  Point dragOrigin() const { return showsOnePage() ? grid_.corner : Point(); }
  std::optional<Point> dragPoint(Point at);
  void dragTo(Point at);
  Rect band();
  void chooseArea(const Rect& band, bool asRange);
  void markPages(const Rect& band, bool adds);
  void autoScroll();
  void stopAutoScroll();

  const PrintSession& session_;
  Printout printout_;
  std::optional<int> selected_;
  std::set<int> marks_;
  PageGrid grid_;
  std::map<int, PagePicture> pictures_;
  double pixelRatio_ = 1;  // of these pictures
  Rect pictured_;          // the part of the first page that the pictures were made for
  Size picturedPage_;
  ScrollBar across_{ScrollBar::Direction::horizontal};
  ScrollBar down_{ScrollBar::Direction::vertical};
  std::optional<Drag> drag_;
  platform::Timers::Id scrollTimer_ = 0;
};

}  // namespace ui
