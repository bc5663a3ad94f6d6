#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "canvas/print/printer_properties.h"
#include "engine/core/geometry.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/nine_point.h"
#include "vocabulary/page_kinds.h"

namespace engine {

class YcChart;
class YcFormat;

// Pages, or rows or columns of pages, counted from 1; both ends belong to it.
struct PageRange {
  int32_t first = 1;
  int32_t last = 32767;

  bool contains(int32_t page) const { return first <= page && page <= last; }
  bool operator==(const PageRange&) const = default;
};

// A text in the margin of every page; it may hold the placeholders of page_texts.h.
struct PageText {
  KlString text;
  KlString fontName;
  int32_t fontStyle = 1;  // one more than a KlFont::Style
  int32_t fontSize = 10;

  bool operator==(const PageText&) const = default;
};

// How a chart is scaled and cut into pages, and what else they show. Lengths are world units.
struct PageSettings {
  Scaling scaling = Scaling::fitToPages;
  double zoom = 1.0;                // unless the chart is fitted to pages
  PerAxis<int32_t> maxPages{1, 1};  // down and across

  // What is printed. The rectangles count once their second corner is set.
  PageRange pages;
  PerAxis<PageRange> pageRanges;
  RectWd printSection;  // fills the page
  RectWd printRange;    // bands outside of it are left out
  EmptyPages emptyPages = EmptyPages::printed;

  // Pages end between bands, and each repeats the edges of the chart, its table and its scale.
  bool repeatsEdges = false;
  NinePoint alignment = NinePoint::center;
  bool alignsByBands = false;  // empty bands pad the chart, so that its frame fills the page
  static constexpr uint8_t frameOfChart = 255;
  uint8_t frame = frameOfChart;  // or 0 without a frame, 1 with one

  // Bar charts.
  bool printsDiagram = true;
  uint32_t startTime = 0;  // of the part that is printed; 0: that of the time band
  uint32_t endTime = 0;
  bool fitsTimeScale = false;
  bool repacksRows = false;   // for the time scale as it is fitted
  int32_t tableColumns = -1;  // the first so many; below 0: those of the list, such as "1-5;7"
  KlString tableColumnList;
  bool adoptsTableWidth = false;  // of the view

  // The margins of the page. Title and footers take the place of number, description and date.
  PageText title;
  std::array<PageText, 6> footers;  // two lines, each left, centre and right
  bool showsPageNumbers = false;
  PageNumbering numbering = PageNumbering::rowAndColumn;
  bool showsDescription = false;
  KlString description;
  bool showsDate = false;
  KlString dateLine;  // "%1" is the date; empty: the date alone
  bool showsCropMarks = false;
  int8_t foldingMarks = 0;  // 'A', 'B' or 'C'; they replace the crop marks

  // Only callers know these.
  Ref<YcFormat> annotationFormat;
  KlString annotationField;
  uint8_t stored1482 = 0;
  uint8_t repeatsTimeScale = 0;

  PageSettings();
  PageSettings(const PageSettings&);
  PageSettings& operator=(const PageSettings&);
  ~PageSettings();
  bool operator==(const PageSettings&) const = default;

  bool hasPageText() const;
  bool hasPrintSection() const { return printSection.x2 != 0 && printSection.y2 != 0; }
  bool alwaysFitsTimeScale() const { return scaling == Scaling::zoomWithHorizontalFit; }
};

// Everything about one output of a chart: the device and its sheets, and the PageSettings. A change
// restarts the outputs that are active with it, once for all while automatic update is off.
class YcPageLayout : public KlPrinterProperties, public KlRObj {
  KL_CLASS(165, 165, KlPrinterProperties::classId)

 public:
  explicit YcPageLayout(KlSystem* system);
  ~YcPageLayout() noexcept override;
  ClassId getApiType() const override { return classId; }
  using KlPrinterProperties::getSystem;

  const PageSettings& settings() const { return settings_; }
  void setSettings(const PageSettings& settings, bool quiet = false) {
    setValue(settings_, settings, quiet);
  }
  template <class T>
  void set(T PageSettings::*setting, const std::type_identity_t<T>& value, bool quiet = false) {
    setValue(settings_.*setting, value, quiet);
  }
  void setTableColumns(int32_t count, const KlString& list);
  // An orientation that a copy can take over; otherwise a printer keeps its own.
  void chooseOrientation(uint16_t orientation);

  void resetToDefaults() override;
  bool isEqual(const KlObject* other) const override;
  // All of it, or for a printer only what is no matter of the device.
  enum class Copy { all, ontoPrinter };
  void copyTo(YcPageLayout& target, Copy what = Copy::all) const;

  // The charts whose output is active with it. It does not hold them.
  void addUser(YcChart& chart);
  void removeUser(YcChart& chart);
  void releaseUsers();  // ends their outputs
  void settingsChanged() override;
  void detach() override { releaseUsers(); }

  bool showsProgress = false;  // only callers know it

  void fields(Fields&) override {}  // a loaded one has the defaults

 private:
  PageSettings settings_;
  bool orientationChosen_ = false;
  std::vector<YcChart*> users_;
};

// The page layout of a client's printer. Printing gives it the page settings of the chart.
class YcPrinter : public YcPageLayout {
  KL_CLASS(1603, 1603, YcPageLayout::classId, KlPrinterProperties::classId)

 public:
  // An empty name is the default printer.
  explicit YcPrinter(KlSystem* system, const KlString& name = {});
  ClassId getApiType() const override { return classId; }
};

}  // namespace engine
