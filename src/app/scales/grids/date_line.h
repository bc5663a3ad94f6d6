#pragma once

#include <memory>
#include <optional>

#include "app/elements/handler.h"
#include "app/scales/grids/grid_and_line.h"

namespace app {

// A line at one date: a fixed one through the whole chart, or in a row that of the row's record.
class RyDateLine : public RyGridAndLineBase {
 public:
  enum : Slot {
    kMoveable = 0,
    kDate = 1,  // kToday: the moment at which it is applied
    kUpdateBehaviorName = 2,
    kDateField = 3,
  };

  explicit RyDateLine(TextView fileDateFormat = kDefaultDateFormat);
  RyDateLine(const RyDateLine& other);
  ~RyDateLine() override;

  bool hasFixDate() const { return getInt(kDateField) < 0; }
  // As the engine has it; 0 while it is not installed, and without a fixed date.
  uint32_t getShownDate() const;

  void setDefaults(int subType = kNoSubType) override;  // red and dotted, at this moment
  bool updateEngineRegistration(bool registered) override;
  void removeGfObjects() override;

 private:
  friend class RyDateLineHandler;

  static const KeyTable& dateLineKeys();
  GridAndLineType getGridAndLineType() const override { return GridAndLineType::dateLine; }
  std::unique_ptr<GfGridAndLineBase> createGfObject(GfChart& chart) const override;
  void completeDefaults() override;
  void applyOwnSettings(const EngineContext& context, int change) override;
  TextView getFileDateFormat() const override { return fileDateFormat_; }
  RyFormat& getOwnFormat();

  Text fileDateFormat_;
  std::optional<Text> dateBeforeMove_;
  std::unique_ptr<RyFormat> ownFormat_;
};

// The date lines of a chart. It installs and shows only those with a fixed date; the others are
// named by the levels of the grouping.
class RyDateLineHandler : public ElementHandler<RyDateLine> {
 public:
  explicit RyDateLineHandler(RyBarChart& chart);
  RyDateLineHandler(const RyDateLineHandler&) = delete;

  bool areMovedStepwise() const { return moveStepwise_; }

  void installDateLines();
  // Over the diagram and the histograms, as far as these are on.
  void showDateLine(RyDateLine& line, bool show);
  void showDateLines(bool show);
  // Shows a change of the line, also in its copies. A new line waits for applyToChart, and so does
  // one that was replaced.
  void applyElement(RyDateLine& line, int change = kAllSlots);
  void applyToChart(RyBarChart& chart) override;
  bool doLinesWait() const { return doLinesWait_; }
  void followToday();

  // Around a move with the mouse: the second takes it back.
  void backupElement(RyDateLine& line);
  void restoreElement(RyDateLine& line);
  // The date to scroll to: that of each visible line in turn, or backwards with −1. Nothing when
  // there is none.
  std::optional<uint32_t> takeNextDateLineDate(int direction = 1);

  std::unique_ptr<RyAttribute> newElement() const override;
  bool readSettings(KlBAIniFile& ini) override;

 private:
  void beforeReadElements(KlBAIniFile& ini) override;
  void elementAdded(RyAttribute&) override { doLinesWait_ = true; }

  RyBarChart& chart_;
  bool doLinesWait_ = false;
  bool inHistograms_ = true;
  bool moveStepwise_ = false;
  int scrolledTo_ = -1;
};

}  // namespace app
