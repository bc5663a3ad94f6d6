#pragma once

#include "canvas/pictures/included_graphic.h"
#include "canvas/symbols/user_symbol.h"
#include "engine/core/geometry.h"
#include "engine/formats/highlight.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/container.h"

namespace engine {

class YcView;

// A picture that callers can name. In a container it can keep its proportions.
class YcInclGraphic : public KlInclGraphic, public KlRObj {
  KL_CLASS(1202, 1202, KlFreeObject::classId)

 public:
  explicit YcInclGraphic(KlSystem* system) : KlInclGraphic(system), KlRObj(system) {}
  ClassId getApiType() const override { return classId; }
  using KlRObj::getSystem;

  // One whose size cannot be found changes nothing, and keeps Result::fileNotFound.
  SizeWd adjustExtent(KlObject* view, KlObject* container, int mode, SizeWd size) override;

  void fields(Fields& fields) override;
};

// A symbol that callers can name and give a highlight. In a container it can stay square.
class YcUserSymbol : public KlUserSymbol, public KlRObj {
  KL_CLASS(2308, 2308, KlUserSymbol::classId, KlFreeObject::classId)

 public:
  explicit YcUserSymbol(KlSystem* system) : KlUserSymbol(system), KlRObj(system) {}
  ClassId getApiType() const override { return classId; }
  using KlRObj::getSystem;

  YcHilite* getHilite() const { return hilite_.get(); }  // null without one
  void setHilite(YcHilite* hilite) { hilite_ = hilite; }

  SizeWd adjustExtent(KlObject* view, KlObject* container, int mode, SizeWd size) override;

  void fields(Fields& fields) override;

 private:
  HiliteSlot hilite_;
};

// The size of a container for an object that has a size of its own.
SizeWd takeExtent(ExtentRule rule, SizeWd container, SizeWd object);

// The highlight that a free object brings along; null for all but symbols that have one.
YcHilite* ownHiliteOf(const KlFreeObject& object);
// With that highlight, or else with the line and the fill of the view's painter.
void drawWithOwnHilite(KlFreeObject& object, YcView& view, KlObject* container, const RectWd& box);

}  // namespace engine
