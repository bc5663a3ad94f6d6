/*
 * Creates user symbols and serves the attributes that build a figure point by point or add other
 * symbols as components. Results of the figure methods pass through figureResult, which replaces
 * two of them with those that callers know.
 */
#include "api/commands/object_kind.h"
#include "canvas/symbols/symbol_painter.h"
#include "engine/raster/areas/free_objects.h"
#include "vocabulary/symbol.h"

namespace api {
namespace {

Ref<KlObject> makeSymbol(YcClient& client, KlObject&, int32_t kind) {
  // The empty symbol is let in separately, so it does not depend on what the painter counts as
  // valid.
  if (kind != kEmptySymbol && !KlSymbolPainter::isValidSymbol(kind)) return nullptr;
  const Ref<YcUserSymbol> symbol = make<YcUserSymbol>(&client.system());
  // The kind is passed on with its sign turned, so kind 7 becomes -7, while the number attribute
  // hands its value on unchanged.
  symbol->setSymbolNumber(-kind);
  return symbol;
}

constexpr ObjectKind kSymbolKind{
    .make = makeSymbol, .includes = is<YcUserSymbol>, .createError = Result::unknownSymbolKind};

// What callers know the failures of a figure as.
int figureResult(int result) {
  if (result == Result::cannotGrow) return Result::symbolFull;
  return result == Result::cellOffGrid ? Result::outOfRange : result;
}

// Null is accepted and changes nothing. A component that already includes this symbol is refused,
// since the two would then contain each other and a walk down through them would not end.
int addComponent(YcUserSymbol& symbol, YcUserSymbol* component) {
  if (!component) return Result::ok;
  if (component->includes(symbol)) return Result::outOfRange;
  symbol.addChildSymbol(component);
  return Result::ok;
}

constexpr AttributeRows kSymbolRows = attributes({
    sets(SymbolAttr::number,
         [](YcUserSymbol& symbol, int number) {
           return symbol.setSymbolNumber(number) == Result::ok ? Result::ok
                                                               : Result::unknownAttribute;
         }),
    gets<&YcUserSymbol::getSymbolNumber>(SymbolAttr::number),
    sets(SymbolAttr::hilite,
         [](YcUserSymbol& symbol, YcHilite* hilite) {
           // Null is passed over, so this row can replace the highlight but not remove it.
           if (hilite) symbol.setHilite(hilite);
         }),
    gets<&YcUserSymbol::getHilite>(SymbolAttr::hilite),
    sets(SymbolAttr::addPoint,
         [](YcUserSymbol& symbol, int point) { return figureResult(symbol.addPoint(point)); }),
    sets(SymbolAttr::closeFigure,
         [](YcUserSymbol& symbol) { return figureResult(symbol.addSeparator()); }),
    sets(SymbolAttr::referencePoint,
         [](YcUserSymbol& symbol, int point) {
           return figureResult(symbol.setReferencePoint(point));
         }),
    gets<&YcUserSymbol::getReferencePoint>(SymbolAttr::referencePoint),
    sets<addComponent>(SymbolAttr::addComponent),
    gets<&YcUserSymbol::getFirstChild>(SymbolAttr::firstComponent),
    gets<&YcUserSymbol::getNextChild>(SymbolAttr::nextComponent),
});
constexpr Attributes kSymbol{.rows = kSymbolRows};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Symbol, kSymbolKind)
YC_ATTRIBUTE_FUNCTIONS(Symbol, only<YcUserSymbol, kSymbol>)
