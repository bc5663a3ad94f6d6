#pragma once

#include "app/base/dialogs/menu_item_data.h"

namespace app {

// What the mouse does in the chart. The values are the commands of the menu items.
enum class OperationMode : unsigned {
  arrow = 40021,
  stamp = 40022,
  pencil = 40023,
  hammer = 40024,
  scissors = 40025,
  createObjectContainer = 40309,
};

// The states of a control's main menu. What has changed goes into the configuration at its end. No
// control has that menu so far.
class RyMainFrame {
 public:
  explicit RyMainFrame(KlBAGlobalDataHolder& holder);
  ~RyMainFrame();
  RyMainFrame(const RyMainFrame&) = delete;
  RyMainFrame& operator=(const RyMainFrame&) = delete;

  KlBAMenuItemData& getMenuItemData() { return menuItems_; }
  OperationMode getOperationMode() const;
  void setOperationMode(OperationMode mode);

 private:
  KlBAGlobalDataHolder& holder_;
  KlBAMenuItemData menuItems_;
};

}  // namespace app
