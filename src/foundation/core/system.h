#pragma once

#include "foundation/core/object.h"

namespace foundation {

// Settings and services of one library for one client. Systems are found through one another: any
// object that holds one asks it for the system of another library, by its class id.
class KlSystem : public KlObject {
 public:
  virtual void init() { notImplemented("KlSystem::init"); }
  // Null when this system does not know one of that id.
  virtual KlSystem* getSubsystemObj(ClassId) { notImplemented("KlSystem::getSubsystemObj"); }
  virtual void setSubsystemObj(KlSystem*) { notImplemented("KlSystem::setSubsystemObj"); }
};

}  // namespace foundation
