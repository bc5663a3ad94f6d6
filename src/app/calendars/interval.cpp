/*
 * Holds the times of an interval twice, as one info string and as separate fields, and keeps the
 * two in step in slotChanged(), whichever of them is set. From there, and from the handler when
 * intervals come or go, changes are reported to the owning calendar or profile. For the engine,
 * provideDataIndex() first gives an interval its entry, and registerHighlight() can then attach a
 * look to that.
 */
#include "app/calendars/interval.h"

#include <algorithm>

#include "app/base/texts/number_text.h"
#include "app/calendars/calendar.h"
#include "app/calendars/interval_entries.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

constexpr Slot kFirstIntervalField = RyInterval::kStart;
constexpr TextView kNewIntervalName = u"NewInterval";

constexpr Key kIntervalKeys[] = {
    {.slot = RyInterval::kProfileName,
     .name = u"ProfileName",
     .refersTo = ElementType::calendarProfile},
    {.slot = RyInterval::kInfo, .name = u"Info"},
    {.slot = RyInterval::kUseHighlight, .name = u"UseHighlight"},
    {.slot = RyInterval::kStartMonth},
    {.slot = RyInterval::kStartDay},
    {.slot = RyInterval::kEndMonth},
    {.slot = RyInterval::kEndDay},
};

const KeyTable& intervalKeys() {
  // Created with new and not destroyed, so the table outlasts intervals that end late in the
  // program.
  static const KeyTable& table =
      *new KeyTable(kIntervalKeys, {.lastCompared = RyInterval::kUseHighlight});
  return table;
}

constexpr struct {
  IntervalType type;
  TextView profileName;
  TextView info;
} kFreshIntervals[] = {
    {IntervalType::daysOfYear, RyInterval::kNonWork, u"YC_JANUARY,1,,"},
    {IntervalType::weekdays, RyInterval::kNonWork, u"YC_MONDAY,YC_MONDAY"},
    {IntervalType::timeOfDay, RyInterval::kNonWork, u"00,00,00,01,00,00"},
    {IntervalType::shift, RyInterval::kWork, u"8,YC_HOUR,"},
    {IntervalType::shiftDates, RyInterval::kNonWork, {}},
    {IntervalType::dates, RyInterval::kNonWork, {}},
};

}  // namespace

RyInterval::RyInterval() : RyAttributeEx(intervalKeys()) {}

// The copy gets the values and the look, but neither the owner nor the entry: an entry belongs to
// one interval, and the handler that copies sets the owner.
RyInterval::RyInterval(const RyInterval& other)
    : RyAttributeEx(other), highlight_(other.highlight_) {}

RyInterval::~RyInterval() = default;

bool RyInterval::namesProfile() const {
  const Text& name = getProfileName();
  return !name.empty() && name != kWork && name != kNonWork;
}

void RyInterval::setDefaults(int subType) {
  RyAttributeEx::setDefaults(subType);
  highlight_.setString(RyHighlight::kLineType, u"YC_NONE");
  highlight_.setLineThickness(1);
  highlight_.setString(RyHighlight::kFillPattern, u"YC_NO_PATTERN");
  highlight_.setString(RyHighlight::kPatternBackground, u"RGB(240,240,240)");
  for (const auto& fresh : kFreshIntervals) {
    if (fresh.type != getType()) continue;
    setString(kProfileName, fresh.profileName);
    setString(kInfo, fresh.info);
  }
}

void RyInterval::setName(TextView name) {
  RyAttributeEx::setName(name);
  if (owner_) owner_->getIntervalHandler().noteName(name);
}

void RyInterval::setElementSubType(int subType) {
  if (subType == getElementSubType()) return;
  RyAttributeEx::setElementSubType(subType);
  // The info string stays the same, but its fields are split anew by the rules of the new type.
  slotChanged(kInfo);
}

std::vector<OwnedPart> RyInterval::parts(TextView section) {
  return {{.attribute = &highlight_, .section = Text(section)}};
}

void RyInterval::afterReading() {
  if (!highlight_.getString(RyHighlight::kLineType).empty()) return;
  highlight_.setString(RyHighlight::kLineType, u"YC_NONE");
  // Filling in a missing line type must not make the look count as modified.
  highlight_.setModified(false);
}

void RyInterval::slotChanged(Slot slot) {
  // Splitting and joining set slots themselves and would come back here. While following_ is true
  // such inner calls return at once, so one change from outside gives one report.
  if (following_) return;
  const Restore following(following_, true);
  if (slot == kInfo) splitInfoString();
  if (slot >= kFirstIntervalField) joinInfoString();
  if (owner_) owner_->noteDefinitionChange();
}

void RyInterval::splitInfoString() {
  Slot slot = kFirstIntervalField;
  // The slots from kStart on lie in the order of the fields, which joinInfoString() relies on too.
  for (const Text& field : splitIntervalInfo(getType(), getString(kInfo))) setString(slot++, field);
}

void RyInterval::joinInfoString() {
  IntervalFields fields;
  Slot slot = kFirstIntervalField;
  for (Text& field : fields) field = getString(slot++);
  setString(kInfo, joinIntervalInfo(getType(), fields));
}

// In the engine

bool RyInterval::showsOwnLook() const {
  return !namesProfile() && evaluateYesNoString(kUseHighlight);
}

int RyInterval::provideDataIndex(IntervalEntries& entries) {
  const bool isShift = getType() == IntervalType::shift && !namesProfile();
  const Text text = isShift ? getString(kShiftText) : Text();
  if (!showsOwnLook()) releaseGfObjects();
  // With neither a text nor a look there is no entry and the index is -1, so the filling sets no
  // user code. An entry that exists is kept and gets the present text.
  if (text.empty() && !showsOwnLook()) {
    entry_.reset();
  } else {
    if (!entry_) entry_ = std::make_unique<IntervalEntry>(entries, *this);
    entry_->setText(text);
  }
  return getDataIndex();
}

int RyInterval::getDataIndex() const { return entry_ ? entry_->index() : -1; }

void RyInterval::registerHighlight(RyClient& client, GfChart& chart) {
  // The entry comes from provideDataIndex(), so a look can be registered after a filling, not
  // before.
  if (!entry_ || !showsOwnLook()) return;
  GfHighlight& look = highlight_.getOrCreateGfHighlight(chart);
  modifyGfHighlight(client, look, highlight_);
  entry_->setHighlight(&look);
}

void RyInterval::releaseGfObjects() {
  if (!highlight_.getGfHighlight()) return;
  // The entry lets go of the look before that is released.
  if (entry_) entry_->setHighlight(nullptr);
  highlight_.engine().releaseAll();
}

// RyIntervalHandler

RyIntervalHandler::RyIntervalHandler(RyCalendarAndProfileBase& owner)
    : ElementHandler({.type = ElementType::interval, .baseName = u"Interval"}), owner_(owner) {}

RyIntervalHandler::RyIntervalHandler(RyCalendarAndProfileBase& owner,
                                     const RyIntervalHandler& other)
    : ElementHandler(other), owner_(owner), freeNumber_(other.freeNumber_) {
  for (RyInterval& interval : *this) interval.owner_ = &owner;
}

std::unique_ptr<RyAttribute> RyIntervalHandler::newElement() const {
  auto interval = std::make_unique<RyInterval>();
  interval->setElementSubType(owner_.getElementSubType());
  return interval;
}

std::unique_ptr<RyAttribute> RyIntervalHandler::newElementWithDefaults(TextView name, int) const {
  // The subtype of the owner takes the place of the one that was asked for.
  return ElementHandler::newElementWithDefaults(name, owner_.getElementSubType());
}

Text RyIntervalHandler::getFreeName() const {
  // A freeNumber_ of 0 gives NewInterval, 3 gives NewInterval3.
  return Text(kNewIntervalName) + (freeNumber_ > 0 ? toText(freeNumber_) : Text());
}

void RyIntervalHandler::noteName(TextView name) {
  if (!equalIgnoringCase(name.substr(0, kNewIntervalName.size()), kNewIntervalName)) return;
  // NewInterval4 raises freeNumber_ to 5; a lower number that comes later does not take it back.
  freeNumber_ = std::max(freeNumber_, KlBATool::getTrailingNumber(name, 0) + 1);
}

void RyIntervalHandler::elementAdded(RyAttribute& element) {
  auto& interval = static_cast<RyInterval&>(element);
  // For a new interval, the type is set before the owner, so that this is not reported; one report
  // follows at the end. The interval is in the list already, so a size of 1 means that the list
  // was empty and numbering starts again.
  interval.setElementSubType(owner_.getElementSubType());
  interval.owner_ = &owner_;
  if (size() == 1) freeNumber_ = 0;
  noteName(interval.getName());
  owner_.noteDefinitionChange();
}

void RyIntervalHandler::elementLeaves(RyAttribute&) { owner_.noteDefinitionChange(); }

void RyIntervalHandler::modifyGfObject(RyInterval&) { owner_.noteDefinitionChange(); }

void RyIntervalHandler::applyToChart(RyBarChart&) {
  owner_.noteDefinitionChange();
  // Where there is no owner calendar, the note above is all that happens.
  if (RyCalendar* const calendar = owner_.getOwnerCalendar()) calendar->reapplyToGf();
}

}  // namespace app
