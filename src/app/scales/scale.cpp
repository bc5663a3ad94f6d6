/*
 * Keeps a scale as an ordered list of sections and reaches their ribbons and grids through it.
 * Lookups by number start at getSection, while searches for a grid walk the handlers that
 * gridHandlers collects and stop at the first hit. The two date setters turn their text into a
 * time first, give up on 0, and then move neighbouring starts so that none overtakes another.
 */
#include "app/scales/scale.h"

#include <algorithm>

#include "app/settings/tools.h"

namespace app {
namespace {

constexpr Key kScaleKeys[] = {
    {.slot = RyScale::kModificationAllowed, .name = u"ModificationAllowed", .fresh = u"YES"},
    {.slot = RyScale::kUpdateBehaviorName,
     .name = u"UpdateBehaviorName",
     .refersTo = ElementType::updateBehavior,
     .keepsEmpty = true},
};

// Allocated once and never deleted, so the table outlives even scales that are destroyed while the
// program ends.
const KeyTable& scaleKeys() {
  static const KeyTable& table = *new KeyTable(kScaleKeys);
  return table;
}

uint32_t readSectionStart(const GfObject& context, TextView date) {
  return date.empty() ? 0 : RyTool::dateStringToULong(context, date);
}

}  // namespace

RyScale::RyScale(ScaleKind kind)
    : RyAttribute(scaleKeys()),
      sections_(kind == ScaleKind::numeric ? SectionKind::numeric : SectionKind::time) {
  setElementSubType(int(kind));
}

RyRibbon* RyScale::getRibbon(int section, int index) const {
  const RySection* const owner = getSection(section);
  return owner ? owner->getRibbonHandler().at(index) : nullptr;
}

RyGrid* RyScale::getGrid(int section, int index, GridKind kind) const {
  RySection* const owner = getSection(section);
  const RyGridHandler* const grids = owner ? owner->getGridHandler(kind) : nullptr;
  return grids ? grids->at(index) : nullptr;
}

RyScale::FoundGrid RyScale::findGrid(TextView name, GridKind kind) const {
  for (RyGridHandler* const handler : gridHandlers(kind)) {
    if (RyGrid* const grid = handler->find(name)) return {grid, handler};
  }
  return {};
}

RyScale::FoundGrid RyScale::findGrid(const GfObject& object, GridKind kind) const {
  for (RyGridHandler* const handler : gridHandlers(kind)) {
    if (RyGrid* const grid = handler->findGrid(object)) return {grid, handler};
  }
  return {};
}

// The handler's own kind is compared as well, so one that a section returns for another kind stays
// out.
std::vector<RyGridHandler*> RyScale::gridHandlers(GridKind kind) const {
  std::vector<RyGridHandler*> all;
  for (RySection& section : sections_) {
    RyGridHandler* const handler = section.getGridHandler(kind);
    if (handler && handler->getKind() == kind) all.push_back(handler);
  }
  return all;
}

std::vector<RyGrid*> RyScale::grids(GridKind kind) const {
  std::vector<RyGrid*> all;
  for (const RyGridHandler* const handler : gridHandlers(kind)) {
    for (RyGrid& grid : *handler) all.push_back(&grid);
  }
  return all;
}

bool RyScale::hasRibbonAt(ScalePlace place) const {
  return std::ranges::any_of(sections_, [place](const RySection& section) {
    return std::ranges::any_of(section.getRibbonHandler(),
                               [place](const RyRibbon& ribbon) { return ribbon.wants(place); });
  });
}

// With starts 10, 20 and 50, index 1 and time 30, the second section moves to 30 and the walk ends
// at the third. Time 15 changes nothing there, as 20 is already later.
void RyScale::setStartDateFromIndex(const GfObject& context, int index, TextView date) {
  const uint32_t time = readSectionStart(context, date);
  if (time == 0) return;
  for (; RySection* const section = getSection(index); ++index) {
    const bool startsLater = section->getStartTime(context) > time;
    if (!startsLater || index == 0) section->setStartTime(context, time);
    if (startsLater) return;
  }
}

// The section must belong to this scale, as isBehind turns true only on meeting it. With starts
// 10, 20, 30 and 40, moving the second to 35 pulls the third to 35; moving it to 5 pulls the first
// to 5.
void RyScale::setStartDateForCurrentAndCheckOtherSections(const GfObject& context,
                                                          RySection& section, TextView date) {
  const uint32_t time = readSectionStart(context, date);
  if (time == 0) return;
  bool isBehind = false;
  for (RySection& other : sections_) {
    const uint32_t start = other.getStartTime(context);
    const bool isInTheWay = isBehind ? start < time : start > time;
    if (&other == &section || isInTheWay) other.setStartTime(context, time);
    isBehind |= &other == &section;
  }
}

// The argument is ignored: passing on the present sub type keeps what getKind reads.
void RyScale::setDefaults(int) {
  RyAttribute::setDefaults(getElementSubType());
  sections_.deleteAllElements();
  sections_.addWithDefaults({});
}

void RyScale::setName(TextView name) {
  RyAttribute::setName(name);
  RyTool::renumberElements(getName() + u"Section", sections_.getElementList());
}

std::vector<OwnedPart> RyScale::parts(TextView section) {
  return {{.list = &sections_, .section = Text(section) + u"Section", .required = true}};
}

}  // namespace app
