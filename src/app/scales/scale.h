#pragma once

#include <vector>

#include "app/scales/section.h"

namespace app {

// One way to show an axis: of time, or of the values of a histogram. Its sub type is its ScaleKind.
class RyScale : public RyAttribute {
 public:
  enum : Slot { kModificationAllowed = 0, kUpdateBehaviorName = 1 };

  explicit RyScale(ScaleKind kind = ScaleKind::time);

  ScaleKind getKind() const { return ScaleKind{getElementSubType()}; }
  RySectionHandler& getSectionHandler() { return sections_; }
  const RySectionHandler& getSectionHandler() const { return sections_; }

  // All answer null for what is not there.
  RySection* getSection(int index) const { return sections_.at(index); }
  RyRibbon* getRibbon(int section, int index) const;
  RyGrid* getGrid(int section, int index, GridKind kind) const;
  struct FoundGrid {
    RyGrid* grid = nullptr;
    RyGridHandler* handler = nullptr;
  };
  FoundGrid findGrid(TextView name, GridKind kind) const;
  FoundGrid findGrid(const GfObject& object, GridKind kind) const;  // also proxies and their copies

  // Of all its sections.
  std::vector<RyGridHandler*> gridHandlers(GridKind kind) const;
  std::vector<RyGrid*> grids(GridKind kind) const;
  bool hasRibbonAt(ScalePlace place) const;

  // Both keep the starts in order, and do nothing for a text that is no date. The first one moves
  // the sections from an index on that start earlier, and the very first one in any case. The
  // second one moves a section, and the others as far as they are in its way.
  void setStartDateFromIndex(const GfObject& context, int index, TextView date);
  void setStartDateForCurrentAndCheckOtherSections(const GfObject& context, RySection& section,
                                                   TextView date);

  void setDefaults(int subType = kNoSubType) override;  // one section; its kind stays
  void setName(TextView name) override;                 // the sections are named after it

 private:
  std::vector<OwnedPart> parts(TextView section) override;

  RySectionHandler sections_;
};

}  // namespace app
