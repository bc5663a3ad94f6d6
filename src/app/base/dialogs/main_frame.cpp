#include "app/base/dialogs/main_frame.h"

#include <utility>

namespace app {
namespace {

constexpr TextView kOperationModeKey = u"OperationMode";
constexpr std::pair<OperationMode, TextView> kOperationModes[] = {
    {OperationMode::arrow, u"ArrowMode"},      {OperationMode::stamp, u"StampMode"},
    {OperationMode::pencil, u"PencilMode"},    {OperationMode::hammer, u"HammerMode"},
    {OperationMode::scissors, u"ScissorMode"}, {OperationMode::createObjectContainer, u"CreateOC"},
};
constexpr unsigned kCommandsDisabledAtFirst[] = {40011, 40155};

}  // namespace

RyMainFrame::RyMainFrame(KlBAGlobalDataHolder& holder) : holder_(holder) {
  for (const auto& [mode, name] : kOperationModes) {
    menuItems_.addRadioItem(static_cast<unsigned>(mode), mode == OperationMode::arrow,
                            kOperationModeKey, name, /*stored=*/false);
  }
  for (const unsigned command : kCommandsDisabledAtFirst) {
    menuItems_.setItemEnableState(command, 0,
                                  KlBAMenuItemData::KlBAMenuItemDataFlags::keepUnmodified);
  }
}

RyMainFrame::~RyMainFrame() {
  KlBAIniFile ini(holder_);
  menuItems_.writeSettings(ini);
}

OperationMode RyMainFrame::getOperationMode() const {
  return OperationMode{menuItems_.getCheckedRadioItem(kOperationModeKey)};
}

void RyMainFrame::setOperationMode(OperationMode mode) {
  menuItems_.setRadioItem(static_cast<unsigned>(mode));
}

}  // namespace app
