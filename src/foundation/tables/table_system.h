#pragma once

#include "foundation/core/system.h"
#include "foundation/tables/handle_table.h"

namespace foundation {

// The service of a client through which the handle table is found.
class KlObjTabSystem : public KlSystem {
  KL_CLASS(379)

 public:
  void init() override {}
  KlSystem* getSubsystemObj(ClassId classId) override;  // itself and the base system
  void setSubsystemObj(KlSystem* system) override;      // keeps a base system only

  KlHandleTable* getHandleTable() const { return handleTable_.get(); }
  void setHandleTable(KlHandleTable* table) { handleTable_ = table; }

 private:
  KlSystem* baseSystem_ = nullptr;
  Ref<KlHandleTable> handleTable_;
};

}  // namespace foundation
