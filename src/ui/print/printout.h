#pragma once

#include <functional>
#include <optional>

#include "platform/graphics/bitmap.h"
#include "ui/print/print_session.h"
#include "wrapper/view.h"

namespace ui {

// One page as the engine has painted it. The pixels count from the corner of the page, as it is
// laid out: only the bitmap is mirrored.
struct PagePicture {
  platform::Bitmap bitmap;  // only the part that was asked for
  Rect drawnPixels;         // within the margins
  Rect drawnPart;           // the same in the chart
  Rect bodyPixels;          // between the repeated edges; empty without any
  Rect bodyPart;
};

// The pages that the layout would print, for a preview. Areas that were chosen end with it.
class Printout {
 public:
  explicit Printout(const PrintSession& session);
  ~Printout();
  Printout(const Printout&) = delete;
  Printout& operator=(const Printout&) = delete;

  // Counts the pages, after the layout has changed. There are none when it can't be printed.
  void update();
  // Whether the application has changed the chart since then.
  bool isOutOfDate() const { return isOutOfDate_; }
  int columns() const { return columns_; }
  int rows() const { return rows_; }
  int count() const { return columns_ * rows_; }
  Size sheet() const { return sheet_; }  // in 1/100 mm

  // A part of a page of that size, as it is laid out. Pages count from 0, row by row.
  PagePicture paint(int index, Size size, const Rect& part, double pixelRatio = 1);

  // The print area is a part of the chart that fills its page; empty for none.
  bool hasPrintArea() const { return hasPrintArea_; }
  void setPrintArea(const Rect& part);
  // Rows and times outside of the range are left out; empty for none.
  bool hasRange() const { return hasRange_; }
  void setRange(const Rect& part);

  bool canFitOnePage();  // worked out once for each update
  void fitOnePage();

 private:
  void setRegion(const PageLayoutAttr::Set<vocabulary::RectAttr>& region, const Rect& part);
  int zoomForOnePage();
  void giveChartBack();

  const PrintSession& session_;
  wrapper::GfView view_;
  int columns_ = 0;
  int rows_ = 0;
  Size sheet_;
  bool hasPrintArea_ = false;
  bool hasRange_ = false;
  bool isPainting_ = false;
  bool isOutOfDate_ = false;
  std::function<void()> returnToPaper_;
  std::optional<bool> canFit_;
};

}  // namespace ui
