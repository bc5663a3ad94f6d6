#pragma once

#include <memory>

#include "app/elements/handler.h"
#include "app/elements/highlight.h"
#include "vocabulary/ribbon.h"

namespace app {

class RyCalendar;
class RyCalendarHandler;

// What the units of a ribbon are.
enum class RibbonType {
  none = -1,
  year = 1,
  quarter = 2,
  month = 3,
  week = 4,
  day = 5,
  hour = 6,
  minute = 7,
  second = 8,
  shift = 12,
  calendar = 139,
  numeric = 152,
  annotation = 1032,
  numericAnnotation = 1504,
  fiscalYear = 3001,  // these two count months from the reference date
  fiscalQuarter = 3002,
};

// Where a chart has a scale. That of the histograms has no ribbons.
enum class ScalePlace { top, bottom, histograms };

// One row of labels in a section of a scale.
class RyRibbon : public RyAttributeEx {
 public:
  enum : Slot {
    kModificationAllowed = 0,
    kType = 1,
    kDateOutputFormat = 2,
    kTextEntryName = 3,  // "0": not the document's names of months and days
    kMajorTicks = 4,     // both times the divisor
    kMinorTicks = 5,
    kSerialNumbers = 6,
    kTextAlignment = 7,
    kTickPosition = 8,
    kFontColor = 9,
    kFontName = 10,
    kFontBody = 11,
    kFontSize = 12,
    kExtent = 13,
    k3DEffect = 14,
    kConversionFactor = 15,
    kDecimalFraction = 16,
    kUnitSeparation = 17,
    kBorderline = 18,
    kPositions = 19,  // "Top", "Bottom", "TopBottom" or "None"
    kDescription = 20,
    kUseReferenceDate = 21,
    kReferenceDate = 22,
    kCalendarName = 23,
    kAnnotationStrings = 24,
    kAlwaysShowFirstAnnotation = 25,
    kLongDoubleDivisor = 26,
    kDoubleOutputFormat = 27,
    kAdjustToReferenceDate = 28,
    kObserveDST = 29,
    kObjectDrawEvents = 30,
  };
  // Change codes beside the slots.
  enum { kFontChange = 101, kHighlightChange = 104, kTicksChange = 105 };

  RyRibbon();
  RyRibbon(const RyRibbon& other);
  ~RyRibbon() override;

  RibbonType getType() const;
  // What is not set goes by the type.
  int getMajorTicks() const;
  int getMinorTicks() const;
  TickSide getTickSide() const;  // of a time ribbon; unless it is set, towards the diagram
  // The lines at its ends. Only a ribbon of texts can lack one.
  struct Borderlines {
    bool before = true;
    bool after = true;
  };
  Borderlines getBorderlines() const;
  void setBorderlines(Borderlines lines);
  // Whether it asks for that place. One that asks for both stands at the top only.
  bool wants(ScalePlace place) const;

  void setDefaults(int type = kNoSubType) override;     // a type without any gets those of days
  void rescale(int divisorSlot, int divisor) override;  // the ticks keep their meaning
  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &highlight_; }

  // Behind the ribbons that the section has in the scale. One of an unknown type stays out.
  void insertIntoScale(RyBarChart& chart, GfScale& scale, const GfSection& section);
  void removeFromScale();
  // Lets the engine follow a change; with kHighlightChange, of that slot of the highlight. False
  // while it is in no scale.
  bool apply(RyBarChart& chart, int change = kAllSlots, Slot highlightChange = kAllSlots);
  // Whether only a new ribbon in the engine shows all of that change.
  bool needsRebuilding(int change) const;
  // At least so many values lie between two numbers, until its ticks are applied again.
  void widenSteps(int least);
  GfRibbon* getGfRibbon() const;
  GfObject* getGfObject() const override;

  // It gets the calendar that it names. With a calendar given, that one unless it names another.
  void reassignCalendar(RyCalendarHandler& calendars, RyCalendar* given = nullptr);
  void calendarRemoved(const GfCalendar* calendar);  // null: whichever it has

 private:
  struct InScale;

  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void afterReading() override;
  void createGfRibbon(RyBarChart& chart);
  void applyTimeSettings(RyBarChart& chart, int change);
  void applyNumericSettings(RyClient& client, int change);
  void applyAnnotations();
  void applyLook(RyClient& client, int change);

  RyHighlight highlight_{HighlightKind::ribbon};
  std::unique_ptr<InScale> inScale_;
};

using RyRibbonHandler = ElementHandler<RyRibbon>;

}  // namespace app
