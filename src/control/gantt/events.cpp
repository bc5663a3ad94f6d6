#include "app/model/document/control_project.h"
#include "app/settings/global_data.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

#define GANTT_EVENT(Name)                                        \
  void YcGantt::Name(Handler<Name##EventArgs> handler) {         \
    DnSessionContent::of(*this)->setHandler(std::move(handler)); \
  }

GANTT_EVENT(YcNodeCreated)
GANTT_EVENT(YcNodeModified)
GANTT_EVENT(YcNodeDeleted)
GANTT_EVENT(YcNodesMarked)
GANTT_EVENT(YcGroupModified)
GANTT_EVENT(YcGroupsMarking)
GANTT_EVENT(YcGroupsMarked)
GANTT_EVENT(YcLinkCreated)
GANTT_EVENT(YcLinkModified)
GANTT_EVENT(YcLinkDeleting)
GANTT_EVENT(YcLinkDeleted)
GANTT_EVENT(YcDataRecordCreating)
GANTT_EVENT(YcDataRecordCreated)
GANTT_EVENT(YcDataRecordModifying)
GANTT_EVENT(YcDataRecordModified)
GANTT_EVENT(YcDataRecordDeleting)
GANTT_EVENT(YcDataRecordDeleted)
GANTT_EVENT(YcDataRecordNotFound)
GANTT_EVENT(YcStatusLineWritten)
GANTT_EVENT(YcErrorOccurred)

// The names of months and days were asked for before there could be a handler.
void YcGantt::YcTextEntrySupplying(Handler<YcTextEntrySupplyingEventArgs> handler) {
  const bool supplies = handler != nullptr;
  DnSessionContent::of(*this)->setHandler(std::move(handler));
  call(*this, [&](ActXBaseControl& control) {
    control.holder().getTextEntryHandler()->setEnableSupplyTextEventFlag(supplies);
    control.project().updateDateStringDisplaySettings();
  });
}

}  // namespace gantt
