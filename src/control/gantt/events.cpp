/*
 * Takes the caller's event handlers and stores them in the session of the chart. Nearly all of
 * these members do nothing else, so a macro writes them out, and a second one covers the three
 * clicks on a kind of object. The supply of texts is the exception: its handler also switches a
 * flag and has the project fetch its texts again.
 */
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "control/gantt/session.h"
#include "gantt/interaction_events.h"

namespace gantt {

using namespace detail;

// The argument type is all that tells `setHandler` which event is meant, so each event needs an
// argument type of its own, named after the event with `EventArgs` at the end.
#define GANTT_EVENT(Name)                                        \
  void YcGantt::Name(Handler<Name##EventArgs> handler) {         \
    DnSessionContent::of(*this)->setHandler(std::move(handler)); \
  }

// Each line here needs a matching declaration in `YcGantt`, or it doesn't compile.
GANTT_EVENT(YcNodeCreating)
GANTT_EVENT(YcNodeCreated)
GANTT_EVENT(YcNodeModifying)
GANTT_EVENT(YcNodeModified)
GANTT_EVENT(YcNodeDeleted)
GANTT_EVENT(YcNodesMarked)
GANTT_EVENT(YcGroupModified)
GANTT_EVENT(YcGroupsMarking)
GANTT_EVENT(YcGroupsMarked)
GANTT_EVENT(YcLinkCreating)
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
GANTT_EVENT(YcResourceSchedulingWarning)
GANTT_EVENT(YcResourceSchedulingProgressing)
GANTT_EVENT(YcScrolling)
GANTT_EVENT(YcScrolled)
GANTT_EVENT(YcToolTipTextSupplying)
GANTT_EVENT(YcHelpRequested)
GANTT_EVENT(YcStatusLineWritten)
GANTT_EVENT(YcErrorOccurred)

#define GANTT_CLICKS(Noun)         \
  GANTT_EVENT(Noun##LeftClicking)  \
  GANTT_EVENT(Noun##RightClicking) \
  GANTT_EVENT(Noun##DoubleClicking)

GANTT_CLICKS(YcNode)
GANTT_CLICKS(YcGroup)
GANTT_CLICKS(YcLink)
GANTT_CLICKS(YcBox)
GANTT_CLICKS(YcTableCaption)
GANTT_CLICKS(YcTimeScale)
GANTT_CLICKS(YcNumericScale)
GANTT_CLICKS(YcCurve)
GANTT_CLICKS(YcDateLine)
GANTT_CLICKS(YcCalendarGrid)

GANTT_EVENT(YcWorldViewClosed)
GANTT_EVENT(YcZoomFactorChanged)
GANTT_EVENT(YcSashButtonClicked)
GANTT_EVENT(YcFieldSelecting)
GANTT_EVENT(YcInPlaceEditorShowing)
GANTT_EVENT(YcNodeResizeStarting)
GANTT_EVENT(YcGroupModifying)
GANTT_EVENT(YcBoxCreating)
GANTT_EVENT(YcBoxCreated)
GANTT_EVENT(YcBoxModifying)
GANTT_EVENT(YcBoxModified)
GANTT_EVENT(YcDateLineModifying)
GANTT_EVENT(YcDateLineModified)
GANTT_EVENT(YcColumnWidthResizing)
GANTT_EVENT(YcColumnWidthResized)
GANTT_EVENT(YcColumnWidthOptimizing)
GANTT_EVENT(YcTableWidthResizing)
GANTT_EVENT(YcTableWidthResized)
GANTT_EVENT(YcHistogramsHeightResizing)
GANTT_EVENT(YcHistogramsHeightResized)
GANTT_EVENT(YcTimeScaleSectionStartModifying)
GANTT_EVENT(YcTimeScaleSectionStartModified)
GANTT_EVENT(YcTimeScaleSectionRescaling)
GANTT_EVENT(YcTimeScaleSectionRescaled)
GANTT_EVENT(YcNumericScaleRescaling)
GANTT_EVENT(YcNumericScaleRescaled)

// The names of months, days and links were asked for before there could be a handler.
void YcGantt::YcTextEntrySupplying(Handler<YcTextEntrySupplyingEventArgs> handler) {
  // This has to be noted before the handler is moved away, because a moved-from handler no longer
  // tells whether there was one.
  const bool supplies = handler != nullptr;
  // The handler is stored first, then the flag is set, then the texts are updated, as the update
  // may already call the handler. With an empty handler the flag goes off, and the same update
  // runs without it.
  DnSessionContent::of(*this)->setHandler(std::move(handler));
  call(*this, [&](ActXBaseControl& control) {
    control.holder().getTextEntryHandler()->setEnableSupplyTextEventFlag(supplies);
    control.project().updateSuppliedTexts();
  });
}

}  // namespace gantt
