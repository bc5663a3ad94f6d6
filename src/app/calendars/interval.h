#pragma once

#include <memory>

#include "app/calendars/interval_text.h"
#include "app/elements/handler.h"
#include "app/elements/highlight.h"

namespace app {

class IntervalEntries;
class IntervalEntry;
class RyCalendarAndProfileBase;

// A period of a calendar or profile, and what applies in it: work, no work, or a profile. The info
// text and the four fields say the same, and each follows a change of the other.
class RyInterval : public RyAttributeEx {
 public:
  enum : Slot {
    kProfileName = 0,
    kInfo = 1,
    kUseHighlight = 2,  // calendar grids draw it in its own look
    // The fields, by the types that have them; see IntervalType.
    kStart = 10,
    kEnd = 11,
    kStartMonth = 10,
    kStartDay = 11,
    kEndMonth = 12,
    kEndDay = 13,
    kDuration = 10,
    kDurationUnit = 11,
    kShiftText = 12,
  };

  // In place of a profile's name.
  static constexpr const char16_t* kWork = u"<WORK>";
  static constexpr const char16_t* kNonWork = u"<NONWORK>";

  RyInterval();
  RyInterval(const RyInterval& other);
  ~RyInterval() override;

  IntervalType getType() const { return IntervalType{getElementSubType()}; }
  const Text& getProfileName() const { return getString(kProfileName); }
  bool namesProfile() const;
  RyCalendarAndProfileBase* getRyCalendarAndProfileBase() const { return owner_; }

  void setDefaults(int subType = kNoSubType) override;
  void setName(TextView name) override;
  void setElementSubType(int subType) override;
  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &highlight_; }

  // The number under which ribbons find its text and grids its look; −1 when it has neither. It
  // keeps its number as long as it has one of them.
  int provideDataIndex(IntervalEntries& entries);
  int getDataIndex() const;
  // Its look goes to that number, or leaves it.
  void registerHighlight(RyClient& client, GfChart& chart);
  void releaseGfObjects() override;

 private:
  friend class RyIntervalHandler;

  std::vector<OwnedPart> parts(TextView section) override;
  void afterReading() override;
  void slotChanged(Slot slot) override;
  void splitInfoString();
  void joinInfoString();
  bool showsOwnLook() const;

  RyCalendarAndProfileBase* owner_ = nullptr;
  bool following_ = false;  // the info text and the fields are being brought in line
  RyHighlight highlight_{HighlightKind::grid};
  std::unique_ptr<IntervalEntry> entry_;
};

// The intervals of one calendar or profile. Later ones go over earlier ones.
class RyIntervalHandler : public ElementHandler<RyInterval> {
 public:
  explicit RyIntervalHandler(RyCalendarAndProfileBase& owner);
  RyIntervalHandler(RyCalendarAndProfileBase& owner, const RyIntervalHandler& other);

  // With the owner's type, whichever is asked for.
  std::unique_ptr<RyAttribute> newElement() const override;
  std::unique_ptr<RyAttribute> newElementWithDefaults(TextView name,
                                                      int subType = kNoSubType) const override;
  // "NewInterval", "NewInterval1" and so on. O(1).
  Text getFreeName() const;

  // After a change of an interval's look; those of its own slots are noticed without this.
  void modifyGfObject(RyInterval& interval);
  void applyToChart(RyBarChart& chart) override;
  void updateChart(RyBarChart&) override {}  // a deletion is noticed too

 private:
  friend class RyInterval;

  void elementAdded(RyAttribute& element) override;
  void elementLeaves(RyAttribute& element) override;
  void noteName(TextView name);

  RyCalendarAndProfileBase& owner_;
  int64_t freeNumber_ = 0;  // no name has this number, or a higher one
};

}  // namespace app
