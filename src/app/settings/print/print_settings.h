#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "app/base/texts/text_encoding.h"
#include "app/engine_names.h"
#include "vocabulary/nine_point.h"
#include "vocabulary/page_kinds.h"

namespace app {

class RyClient;

// A value that somebody has given, or else the one that counts until then.
template <class T>
struct PrintSetting {
  T value{};
  bool isGiven = false;

  operator const T&() const { return value; }
};

// What a control prints with. Each member that is stored has a row in print_settings.cpp, which
// knows its key, its unit, its place in the page layout, and what a missing key means.
// Configurations, the lines of a host and the layout all go by these rows.
struct PrintSettings {
  enum class Colors { grey = 0, color = 6, blackAndWhite = 15 };
  static constexpr int kListedColumns = -1;

  // The sheet. What isn't given is the printer's.
  PrintSetting<Text> printerName;
  PrintSetting<int> paperSize{9};  // A4
  PrintSetting<bool> isLandscape;
  PrintSetting<Colors> colors{Colors::color};
  // Centimetres from the edges of the sheet.
  PrintSetting<double> leftMargin;
  PrintSetting<double> topMargin;
  PrintSetting<double> rightMargin;
  PrintSetting<double> bottomMargin;
  // Or else from where the printer starts to print: below 100 centimetres, above thousandths.
  PrintSetting<int> printableLeftMargin;
  PrintSetting<int> printableTopMargin;
  PrintSetting<int> printableRightMargin;
  PrintSetting<int> printableBottomMargin;

  // How the chart lies on its pages.
  PrintSetting<vocabulary::Scaling> scaling{vocabulary::Scaling::fitToPages};
  PrintSetting<double> zoom{100};  // percent
  PrintSetting<int> pagesDown{1};
  PrintSetting<int> pagesAcross{1};
  PrintSetting<vocabulary::PageRepeat> repeat;
  PrintSetting<bool> repeatsTimeScale;  // without effect
  PrintSetting<vocabulary::NinePoint> alignment{vocabulary::NinePoint::center};
  PrintSetting<bool> padsPages;
  PrintSetting<bool> frame;
  PrintSetting<bool> cropMarks;
  PrintSetting<int> foldingMarks;  // the letter of the form, or 0

  // What is printed of it.
  PrintSetting<int> tableColumns{kListedColumns};  // the first so many
  PrintSetting<Text> columnList;
  PrintSetting<bool> adoptsTableWidth;
  PrintSetting<bool> printsDiagram{true};
  PrintSetting<bool> fitsTimeScale;
  PrintSetting<bool> repacksRows;
  PrintSetting<Text> startTime;  // in the default date format
  PrintSetting<Text> endTime;

  // The texts around it. Title and footers take the place of all that follows them.
  struct PageText {
    PrintSetting<Text> text;
    PrintSetting<Text> fontName;
    PrintSetting<int> fontStyle;
    PrintSetting<int> fontSize;
  };
  PageText title;
  std::array<PageText, 6> footers;  // two lines, each left, centre and right
  PrintSetting<bool> showsPageNumbers;
  PrintSetting<vocabulary::PageNumbering> numbering{vocabulary::PageNumbering::rowAndColumn};
  PrintSetting<bool> showsDate;
  PrintSetting<bool> showsDescription;
  PrintSetting<Text> description;
  PrintSetting<Text> documentName;

  // Several charts as one; without effect.
  PrintSetting<bool> multiChart;
  PrintSetting<bool> showsAllBorderBoxes;

  // The dialogs, and what they offer.
  PrintSetting<Text> dateTimePickerFormat;
  PrintSetting<int> previewZoomFactor;  // percent, up to 1000; 0 fits the window
  PrintSetting<bool> startsWithSinglePage;
  PrintSetting<bool> usesExtendedPrintDialog;
  PrintSetting<bool> printsDirectlyFromPreview;
  PrintSetting<bool> dragRectCompatibility;
  PrintSetting<bool> showsAbortDialog{true};  // without effect
  PrintSetting<bool> showsMarginsInInches;
  PrintSetting<bool> showsSuppressEmptyPages;
  PrintSetting<bool> showsAdjustTimeScale{true};
  PrintSetting<bool> showsTableColumnRange{true};
  PrintSetting<bool> showsFoldingMarks{true};
  PrintSetting<bool> showsPreviewZoomFactor{true};
  PrintSetting<bool> showsTimeColumnStartEnd{true};
  PrintSetting<bool> showsAdoptTableWidth{true};

  // The rest is never stored.
  // For a host that chooses the device itself: pictures then obey columns and diagram too, and the
  // lines are in the host's units.
  bool integrationMode = false;
  bool showsProgress = true;
  Text layoutSettingsFile;  // read before each dialog and written after it, unless it is empty
  Encoding encodingOfNewFiles = Encoding::ansi;
  // What the page setup offers as limits of the time scale while there are none.
  uint32_t lastStartTime = 0;
  uint32_t lastEndTime = 0;

  // A configuration also says how a page looks for which it has no key. A host leaves that to the
  // page layout.
  enum class Source { configuration, host };
  void read(const std::function<Text(TextView key)>& textOf, Source source);
  // Always the same keys in the same order. What isn't given is empty.
  std::vector<std::pair<Text, Text>> write(Source target) const;
  // The keys of what is given, and without a value those that it takes the place of.
  std::vector<std::pair<Text, std::optional<Text>>> changes() const;

  void takeFrom(const PrintSettings& given);  // only what is given there

  // What is given, onto a layout that has its defaults otherwise.
  void applyTo(RyClient& client, GfPageLayout& layout) const;
  void takeFrom(RyClient& client, GfPageLayout& layout);
  // Only the margins and the orientation that aren't given.
  void completeFrom(RyClient& client, GfPageLayout& layout);
};

}  // namespace app
