/*
 * Fits the size of a free object to its container and draws it with the highlight it may carry.
 * The two adjustExtent overrides share one proportion rule and differ in the natural size they
 * feed it, a picture's real size or a plain square. The free functions serve containers: one picks
 * between the container's size and the object's, the others find and apply a symbol's own
 * highlight.
 */
#include "engine/raster/areas/free_objects.h"

#include "engine/core/views/view.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// With a natural size of 400 by 200 and a height of 100, widthByHeight gives a width of 400 * 100
// / 200 = 200. The product is taken in 64 bits, so it cannot overflow before it is limited. A
// natural side of zero leaves the size alone, which also avoids a division by zero.
SizeWd keepProportions(ExtentRule rule, SizeWd size, SizeWd natural) {
  if (natural.width == 0 || natural.height == 0) return size;
  if (rule == ExtentRule::widthByHeight) {
    size.width = limited(int64_t{size.height} * natural.width / natural.height);
  } else if (rule == ExtentRule::heightByWidth) {
    size.height = limited(int64_t{size.width} * natural.height / natural.width);
  }
  return size;
}

}  // namespace

SizeWd YcInclGraphic::adjustExtent(KlObject*, KlObject*, int mode, SizeWd size) {
  const ExtentRule rule{mode};
  const bool proportional = rule == ExtentRule::widthByHeight || rule == ExtentRule::heightByWidth;
  const bool hasPicture = !getFileName().isEmpty() || getImageHandle() != 0;
  // An earlier error ends it here, so a size that was not found is not looked up again while
  // errorCode stays set.
  if (!proportional || errorCode != 0 || !hasPicture) return size;
  const std::optional<SizeWd> natural = getGraphicSize();
  if (!natural) errorCode = Result::fileNotFound;
  return keepProportions(rule, size, natural.value_or(SizeWd{}));
}

void YcInclGraphic::fields(Fields& fields) {
  KlInclGraphic::fields(fields);
  if (Fields named = fields.since(30, 6, 1996); !named.absent()) KlRObj::fields(named);
}

SizeWd YcUserSymbol::adjustExtent(KlObject*, KlObject*, int mode, SizeWd size) {
  // Natural proportions of 1 to 1 make the dependent side equal to the other one.
  return keepProportions(ExtentRule{mode}, size, {1, 1});
}

void YcUserSymbol::fields(Fields& fields) {
  KlUserSymbol::fields(fields);
  KlRObj::fields(fields);
  hilite_.fields(fields.since(14, 8, 1996));
}

// For a container of 300 by 200 and an object of 80 by 50, widthOfObject gives 80 by 200.
SizeWd takeExtent(ExtentRule rule, SizeWd container, SizeWd object) {
  if (rule == ExtentRule::ofObject || rule == ExtentRule::sizeOfObject) return object;
  return {rule == ExtentRule::widthOfObject ? object.width : container.width,
          rule == ExtentRule::heightOfObject ? object.height : container.height};
}

YcHilite* ownHiliteOf(const KlFreeObject& object) {
  const auto* const symbol = dynamic_cast<const YcUserSymbol*>(&object);
  return symbol ? symbol->getHilite() : nullptr;
}

void drawWithOwnHilite(KlFreeObject& object, YcView& view, KlObject* container, const RectWd& box) {
  KlPainter& painter = view.getPainter();
  // It has to live until the object is drawn, so that the highlight's line and fill stay limited
  // to this one drawing.
  const SavedAttributes before = painter.saveAttributes();
  if (const YcHilite* const hilite = ownHiliteOf(object)) {
    painter.setLineAttributes(hilite->getLineStyle());
    painter.setFillAttributes(hilite->getFillStyle());
  }
  object.drawYourself(&view, container, painter, {box.x1, box.y1}, {widthOf(box), heightOf(box)});
}

}  // namespace engine
