#include "foundation/tables/reference_object.h"

#include <utility>

#include "foundation/core/fields.h"
#include "foundation/tables/handle_table.h"
#include "foundation/tables/table_manager.h"

namespace foundation {

KlRObj::~KlRObj() { KlHandleTable::forget(*this); }

KlString& KlRObj::getName() {
  if (!userName_) userName_ = make<KlString>();
  return *userName_;
}

int KlRObj::setID(std::int32_t number, const KlString& name) {
  return tableManager_ ? tableManager_->setObjectID(this, number, name) : 25;
}

bool KlRObj::suspendUpdates(bool on) {
  if (on) return ++suspensions_, false;
  return suspensions_ > 0 && --suspensions_ == 0;
}

std::uint32_t KlRObj::takePendingUpdates() {
  return suspensions_ > 0 ? 0 : std::exchange(pendingUpdates_, 0);
}

void KlRObj::fields(Fields& f) {
  if (f.loading()) system_ = f.archive().getSystem();
  f.since(2, 7, 1993).i32(userNumber_);
  f.since(27, 2, 1997).ref(userName_);
}

}  // namespace foundation
