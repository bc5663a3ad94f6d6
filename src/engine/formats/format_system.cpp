/*
 * Sets up the fallbacks of a client and makes them reachable from its systems. of asks the given
 * system by class id; getSubsystemObj answers for that id itself and passes other ids to the
 * owner. init must have run before the default highlight or the symbols are used, since the
 * constructor only stores the owner.
 */
#include "engine/formats/format_system.h"

#include "engine/raster/areas/free_objects.h"
#include "foundation/tables/handle_table.h"

namespace engine {
namespace {

constexpr int32_t expandedSymbolNumber = -103033;
constexpr int32_t collapsedSymbolNumber = -103034;

Ref<KlFreeObject> newStateSymbol(KlSystem* system, int32_t number) {
  const Ref<YcUserSymbol> symbol = make<YcUserSymbol>(system);
  symbol->setSymbolNumber(number);
  KlHandleTable::newHandle(symbol.get());
  return symbol;
}

}  // namespace

YcFormatSystem::YcFormatSystem(KlSystem* owner) : owner_(owner) {}

YcFormatSystem::~YcFormatSystem() noexcept = default;

YcFormatSystem& YcFormatSystem::of(KlSystem* system) {
  KlSystem* const found = system ? system->getSubsystemObj(classId) : nullptr;
  if (!found) fail(Result::wrongClass, system, "YcFormatSystem::of: no format system");
  return static_cast<YcFormatSystem&>(*found);
}

void YcFormatSystem::init() {
  defaultHilite_ = new YcHilite(owner_);
  // Without these, the highlight that others fall back on would itself have its values unset.
  defaultHilite_->values = HiliteValues::defaults();
  expandedSymbol_ = newStateSymbol(owner_, expandedSymbolNumber);
  collapsedSymbol_ = newStateSymbol(owner_, collapsedSymbolNumber);
}

KlSystem* YcFormatSystem::getSubsystemObj(ClassId id) {
  return id == classId ? this : owner_->getSubsystemObj(id);
}

KlFreeObject* YcFormatSystem::getDefaultStateSymbol(bool collapsed) const {
  return (collapsed ? collapsedSymbol_ : expandedSymbol_).get();
}

}  // namespace engine
