#include "foundation/tables/reference_object.h"

#include <utility>

#include "foundation/core/fields.h"
#include "foundation/tables/handle_table.h"
#include "foundation/tables/table_manager.h"

namespace foundation {

KlRObj::~KlRObj() { KlHandleTable::forget(*this); }

KlRObj::Extras& KlRObj::extras() {
  if (!extras_) extras_ = std::make_unique<Extras>();
  return *extras_;
}

KlString& KlRObj::getName() {
  Ref<KlString>& name = extras().userName;
  if (!name) name = make<KlString>();
  return *name;
}

int KlRObj::setID(std::int32_t number, const KlString& name) {
  return tableManager_ ? tableManager_->setObjectID(this, number, name) : 25;
}

bool KlRObj::suspendUpdates(bool on) {
  if (on) return ++extras().suspensions, false;
  return extras_ && extras_->suspensions > 0 && --extras_->suspensions == 0;
}

std::uint32_t KlRObj::takePendingUpdates() {
  if (!extras_ || extras_->suspensions > 0) return 0;
  return std::exchange(extras_->pendingUpdates, 0);
}

void KlRObj::fields(Fields& f) {
  if (f.loading()) system_ = f.archive().getSystem();
  f.since(2, 7, 1993).i32(userNumber_);
  Ref<KlString> userName = extras_ ? extras_->userName : nullptr;
  f.since(27, 2, 1997).ref(userName);
  if (f.loading() && userName) extras().userName = userName;
}

}  // namespace foundation
