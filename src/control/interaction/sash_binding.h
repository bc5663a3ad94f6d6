/*
 * Binds a public sash handle to its control and a sash type, whose number also serves as the
 * position.
 */
#pragma once

#include "app/settings/layout_attributes.h"
#include "control/base/binding.h"

namespace gantt::detail {

class SashBinding final : public Binding {
 public:
  SashBinding(ActXBaseControl& control, RySashType type) : Binding(control), type_(type) {}

  RySashType type() const { return type_; }
  int position() const override { return static_cast<int>(type_); }

 private:
  RySashType type_;
};

}  // namespace gantt::detail
