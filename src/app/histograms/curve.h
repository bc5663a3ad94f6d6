#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "app/chart_types.h"
#include "app/elements/highlight.h"
#include "app/histograms/curve_values.h"
#include "vocabulary/curve.h"
#include "vocabulary/flags.h"

namespace app {

// Where the values of a curve come from; as flags, which curves are meant.
enum class Determination : uint32_t {
  none = 0,
  dates = 1,       // each record's value, between two of its dates
  layer = 2,       // the same along its bar of one layer
  containers = 4,  // the engine's data containers
  setExtern = 8,   // the points that the application sets
  fields = 16,     // is stored, and gives no values
  records = dates | layer,
  all = 31,
};
VOCABULARY_FLAGS(Determination);

// In which directions the user can drag the point of a curve.
enum class PointMove : uint32_t { none = 0, time = 1, value = 2, both = 3 };

// Values over time in a histogram. Its sub type is its CurveKind.
class RyCurve : public RyAttributeEx {
 public:
  enum : Slot {
    kFilterName = 0,
    kLayerName = 1,
    kUpdateBehaviorName = 2,
    kStackReferenceCurve = 3,
    kFillReferenceCurve = 4,   // a curve, or kAxis
    kFillReference2Curve = 5,  // above this one it is overloaded
    kDates = 6,                // two data fields
    kFields = 7,
    kTimeUnit = 8,  // the step of equidistant points
    kTimeUnitsPerStep = 9,
    kAccumulateValues = 10,
    kValencyField = 11,  // without one, each record counts 1
    kDetermination = 12,
    kAddValue = 13,
    kEquidistant = 14,
    // These take no part in equality.
    kDrawingPriority = 16,
    kVisible = 17,
    kMoveCurvePointMode = 18,
    kOverloadResultsCalendarName = 19,
    kOverloads = 20,
  };
  // Change codes beside the slots.
  enum { kKindChange = 101, kHighlightChange = 102, kAdditionalHighlightChange = 103 };
  // Its highlights; the second one fills the overload.
  enum { kCurveHighlight = 0, kAdditionalHighlight = 1 };
  static constexpr TextView kAxis = u"YC_AXIS";

  RyCurve();
  RyCurve(const RyCurve& other);
  ~RyCurve() override;

  CurveKind getKind() const { return CurveKind{getElementSubType()}; }
  Determination getCurveDeterminationType() const;  // `layer` for an unknown text
  void setCurveDeterminationType(Determination determination);
  bool isDetermined(Determination by) const;
  int getFirstDateDCEntry() const { return getInt(kDates, 0); }
  int getSecondDateDCEntry() const { return getInt(kDates, 1); }
  int getValencyFieldID() const { return getInt(kValencyField); }
  std::optional<TimeUnit> getSetCurveTimeUnit() const;
  int getSetCurveUnitsPerStep() const { return getInt(kTimeUnitsPerStep); }
  bool isEquidistant() const { return evaluateYesNoString(kEquidistant); }
  bool isVisible() const { return evaluateYesNoString(kVisible); }
  // Empty without a second fill reference: then nothing is an overload.
  Text getOverloadCalendarName() const;
  int getAddValue() const { return getInt(kAddValue); }
  std::optional<PointMove> getMoveCurvePointMode() const;  // nothing: as the histogram says

  void setDefaults(int subType = kNoSubType) override;
  void setName(TextView name) override;
  void followChanges(const RyAttribute& former,
                     const RyAttribute& present) override;  // its points too
  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int index = kCurveHighlight) override;

  // --- The points that the application has set: the handler shows them, nobody saves them. ---

  const std::vector<SetPoint>& getPoints() const { return points_; }
  std::vector<SetPoint>& getPoints() { return points_; }
  void addPoint(uint32_t time, double value);
  void addValues(uint32_t time, TextView values);
  // Of the first point at that time; false without one.
  bool modifyPoint(uint32_t time, uint32_t newTime, double value, PointMove what);
  bool deletePoint(uint32_t time);
  void clearPoints() { points_.clear(); }
  // There is one backup at a time, and it stays until it is discarded. False when there is nothing
  // to do.
  enum class Backup { save, restore, discard };
  bool backupPoints(Backup step);

  // --- In the engine. ---

  bool isInstalled() const { return engine_ != nullptr; }
  GfCurve* getGfCurve() const;
  GfObject* getGfObject() const override;
  void installGfObjects(GfChart& chart, GfProject& project);
  void removeGfObjects();  // no other curve may refer to it
  // In place of the points that the engine has.
  void setEntries(std::span<const CurveEntry> entries);
  void setFlatData(VisibleTime visible);

  // Only free points that were set can be marked and dragged.
  bool isMarkable() const;
  bool isMarked() const;
  bool markCurve(bool marked);  // false while it is not installed

  // Its own points before and after a time, with the added value. On a point, and beyond the ends,
  // the two are the same. Nothing without points.
  struct Neighbours {
    CurveEntry before;
    CurveEntry after;
  };
  std::optional<Neighbours> getValues(uint32_t time) const;
  // The sum of its values before a time, on which one of a cumulated curve stands; else 0.
  double getSumBefore(uint32_t time) const;
  // How high it is at a time, without the curves below it.
  double getLevel(uint32_t time) const;
  // Where it rises above its second fill reference, and where it comes down again.
  struct Overload {
    CurveEntry start;
    CurveEntry end;
  };
  // A walk in steps, of which a curve has one at a time; nothing behind the last.
  enum class Step { first, next };
  std::optional<Overload> getOverload(GfChart& chart, Step step) const;

  // What its calendar has of it. While it is hidden, these are the overloads that were last shown,
  // also before it was saved; nothing for a curve that has never been.
  std::optional<std::vector<DateSpan>> getKnownOverloads(const GfObject& context) const;
  void noteOverloads(GfChart& chart);
  void clearOverloads() { setOverloads({}); }

 private:
  struct InEngine;

  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  void afterReading() override { completeHighlights(); }
  void completeHighlights();
  std::vector<SetPoint>::iterator pointAt(uint32_t time);
  std::vector<CurveEntry> readEntries() const;  // in no order
  void setOverloads(const std::vector<Text>& dates);

  RyHighlight highlight_{HighlightKind::curve};
  RyHighlight additionalHighlight_{HighlightKind::curve};
  std::vector<SetPoint> points_;
  std::optional<std::vector<SetPoint>> backup_;
  std::unique_ptr<InEngine> engine_;
};

// The mode that a slot holds; nothing for an empty or unknown text.
std::optional<PointMove> readPointMove(TextView text);
inline constexpr TextView kOlderNoPointMove = u"YC_NONE";

}  // namespace app
