/*
 * Ties a box to the format and optional record that it owns, and detaches both before they are
 * destroyed.
 */
#include "app/appearance/box.h"

#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/core/put_back.h"

namespace app {

RyBox::RyBox(GfChart& chart, BoxMode mode, Use use, GfProject* recordParent)
    : GfBox(chart, mode), chart_(chart), use_(use) {
  resetFormat();
  if (!recordParent) return;
  record_ = std::make_unique<GfSetDataContainer>(*recordParent);
  setDataContainer(record_.get());
}

RyBox::~RyBox() {
  // Members are destroyed before the GfBox base, which would otherwise still refer to them.
  putBack([&] {
    set(BoxAttr::format, nullptr);
    if (record_) setDataContainer(nullptr);
  });
}

GfFormat& RyBox::resetFormat() {
  auto fresh = std::make_unique<GfBoxFormat>(chart_);
  set(BoxAttr::format, fresh.get());
  // The former format is destroyed here, after the box has switched to the new one.
  format_ = std::move(fresh);
  return *format_;
}

void RyBox::setFieldText(int field, TextView text) {
  if (record_) record_->writeEntry(field, text);
}

}  // namespace app
