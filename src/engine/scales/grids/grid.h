#pragma once

#include <vector>

#include "engine/scales/grids/areas_and_labels.h"
#include "foundation/axis/axis.h"

namespace engine {

// Lines or strips that repeat along an axis. A grid is drawn in the sections that it was given.
class YcGrid : public YcGridAndLineBase {
  KL_CLASS(2110, 2110, YcGridAndLineBase::classId, YcGraphObject::classId)

 public:
  ClassId getApiType() const override { return YcGrid::classId; }
  virtual GridKind getKind() const = 0;

  const std::vector<Ref<KlSection>>& getSections() const { return sections_; }
  void addSection(KlSection& section);  // unless it has it
  void removeSection(KlSection& section);
  void addAxisSections(KlAxis& axis);
  void removeAllSections() { sections_.clear(); }
  // A walk for callers that ask one at a time; null at the end.
  KlSection* getFirstSection();
  KlSection* getNextSection();

  RectWd getBoundingBox() const override;
  int getRelativePriority() const override { return -8; }  // behind value lines
  void fields(Fields& fields) override;

 protected:
  using YcGridAndLineBase::YcGridAndLineBase;

  void drawObject(const GridPass& pass) override;
  // Where a section lies in the axis band; nothing unless it is one of that band's axis.
  std::optional<Span> getSpanOf(const KlSection& section) const;
  // Only asked for those that are.
  virtual void drawGrid(const GridPass& pass, const KlSection& section) = 0;

 private:
  std::vector<Ref<KlSection>> sections_;
  std::size_t sectionCursor_ = 0;
};

}  // namespace engine
