/*
 * Answers a request for a subsystem with itself or the base system it was handed, and with null
 * for other classes.
 */
#include "foundation/tables/table_system.h"

#include "foundation/time/base_system.h"

namespace foundation {

KlSystem* KlObjTabSystem::getSubsystemObj(ClassId id) {
  if (id == KlBaseSystem::classId) return baseSystem_;
  return id == classId ? this : nullptr;
}

void KlObjTabSystem::setSubsystemObj(KlSystem* system) {
  if (system->isA() == KlBaseSystem::classId) baseSystem_ = system;
}

}  // namespace foundation
