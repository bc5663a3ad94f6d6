/*
 * Decides what the mouse can do with a box, starts the matching drag, and handles clicks on boxes
 * and their fields. determineAction() turns the hit into an offer, and beginDrag() later receives
 * the chosen action with the press, from which it finds the box and zone again. Clicks ask the
 * application first, then open the dialog or go on to the field, where marking and the in-place
 * editor take over. The application can delete a box during any of these questions, so the box is
 * looked up again after each.
 */
#include "app/interaction/boxes/box_manager.h"

#include "app/appearance/formats/format.h"
#include "app/interaction/boxes/box_changes.h"
#include "app/interaction/boxes/box_drags.h"
#include "app/interaction/boxes/box_sizes.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/parameter_flags.h"
#include "app/views/bar_view.h"
#include "wrapper/boxes.h"

namespace app {
namespace {

// The corners on the rising diagonal name their own cursor; the other zones leave it at the
// default. No zone means no action.
Offer offerInZone(HotRegion zone) {
  using enum HotRegion;
  switch (zone) {
    case topLeft:
    case bottomRight:
      return {Action::resizeBox};
    case topRight:
    case bottomLeft:
      return {Action::resizeBox, Cursor::resizeRising};
    case top:
    case bottom:
      return {Action::resizeBoxHeight};
    case left:
    case right:
      return {Action::resizeBoxWidth};
    case center:
      return {Action::moveBox};
    default:
      return {};
  }
}

}  // namespace

RyObjectContainerHandler& RyObjectContainerInteractionManager::boxes() const {
  return chart().getProject().getObjectContainerHandler();
}

// Null when the hit is no container, or one that belongs to no box.
RyObjectContainer* RyObjectContainerInteractionManager::boxOf(const Hit& hit) const {
  const auto* const container = dynamic_cast<const GfObjectContainer*>(hit.object);
  return container ? boxes().findBox(*container) : nullptr;
}

// Only a box of one text field can be resized.
HotRegion RyObjectContainerInteractionManager::zoneAt(RyObjectContainer& box,
                                                      const MouseInput& input) const {
  const RyFormat* const format = boxes().getRyFormatForRyObjectContainer(box);
  const bool isOneText =
      format && format->getNoOfFields() == 1 && format->getFieldType(0) == FormatFieldType::text;
  // Any other box counts as not resizable, so all of it acts as its middle.
  return effectiveZone(zoneOfRegion(input.hit.view->identifyHotRegion(input.at, input.hit.object)),
                       isOneText ? box.getResizing() : BoxResizing::kNone, box.isMoveable());
}

std::optional<Offer> RyObjectContainerInteractionManager::determineAction(const MouseInput& input) {
  if (input.hit.type != ObjectType::container) return Offer{Action::createBox};
  RyObjectContainer* const box = boxOf(input.hit);
  if (!box) return {};
  // Comes before the zones, so with shift even an edge anchors instead of resizing.
  if (input.keys.shift && box->isAnchoringInteractionPossible()) return Offer{Action::anchorBox};
  return offerInZone(zoneAt(*box, input));
}

std::unique_ptr<Drag> RyObjectContainerInteractionManager::beginDrag(Action action,
                                                                     const MouseInput& press) {
  // Handled first, as there is no box under the press to look up.
  if (action == Action::createBox) return beginBoxCreation(mouse(), press);
  // The other actions are offered only where boxOf() finds a box, so a press that carries one must
  // have hit a box.
  RyObjectContainer& box = *boxOf(press.hit);
  if (action == Action::moveBox) return beginBoxMove(mouse(), press, box);
  if (action == Action::anchorBox) return beginBoxAnchoring(mouse(), press, box);
  // The zone is needed beside the action: a change of width, for one, can pull at the left or the
  // right edge.
  return beginBoxResizing(mouse(), action, press, box, zoneAt(box, press));
}

void RyObjectContainerInteractionManager::handleClick(RyClickType type, Action,
                                                      const MouseInput& input) {
  // Watched, as both the event and the dialog below may end the box's life.
  const Watched box(boxOf(input.hit));
  if (!box.get() || !accepts(view().eventObjectContainerClick({type, input.at}, *box.get()))) {
    return;
  }
  if (type == RyClickType::twice && box.get()) editObjectContainer(view(), *box.get());
  if (type == RyClickType::left && box.get() && box.get()->getType() != BoxType::legend &&
      !input.hit.field.empty()) {
    handleFieldClick(*box.get(), input);
  }
}

void RyObjectContainerInteractionManager::handleFieldClick(RyObjectContainer& box,
                                                           const MouseInput& input) {
  const ShownField field(chart(), box, input.hit.field);
  // Has to be read before the marks are cleared below.
  const bool wasMarked = box.getMarkedFieldName() == field.getName();
  // Other marks stay only when control is held and the flag allows several.
  if (!input.keys.control ||
      !mouse().getFlag(ParameterFlag::allowMultipleObjectContainersMarking)) {
    boxes().unmarkAllFormatFields();
  }
  field.mark();

  RyInPlaceEditor& editor = mouse().getInPlaceEditor();
  // A click on the marked field opens the editor, unless a key is held. It does not ask the
  // application again.
  if (wasMarked) {
    if (!input.keys.any()) editor.open(field, input.at);
    return;
  }
  editor.close();
  // The field is marked already, so a refusal takes the mark away, provided the box is still
  // there.
  if (!accepts(view().eventSelectField(field.describe(view(), input.at))) && field.getBox()) {
    field.getBox()->markFormatField({});
  }
}

}  // namespace app
