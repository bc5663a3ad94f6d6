/*
 * Describes boxes as a kind of element: their columns, how a new one is prepared, the editor of
 * their texts, the preview and the removal from the chart. At most one legend is kept by two rules
 * together: the type column doesn't offer a second one, and a copy of the legend becomes a text
 * box. The functions get general elements and cast them to boxes, so the description fits only
 * lists that hold boxes.
 */
#include "ui/elements/boxes/boxes.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/formats/formats_highlights.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/boxes/box_dialog.h"
#include "ui/elements/samples/field_previews.h"

namespace ui {
namespace {

using app::BoxType;
using app::ElementType;
using vocabulary::NinePoint;
using Box = app::RyObjectContainer;

enum BoxText {
  kTypes = 10611,
  kCannotBeModified = 14637,
};

bool isLegend(const app::RyAttribute& box) {
  return box.getElementSubType() == static_cast<int>(BoxType::legend);
}

// The box lies with the same point at its origin, until the user chooses another.
Value<NinePoint> origin(Box& box) {
  // Setting the origin also overwrites a reference point chosen earlier, so the origin has to be
  // chosen first.
  return {[&box] { return box.getOrigin(); },
          [&box](NinePoint to) {
            box.setOrigin(to);
            box.setReferencePoint(to);
          }};
}

// Leaves the origin alone. With a corner as origin, choosing the centre here gives a box whose two
// points differ.
Value<NinePoint> referencePoint(Box& box) {
  return {[&box] { return box.getReferencePoint(); },
          [&box](NinePoint to) { box.setReferencePoint(to); }};
}

Value<Text> nodeId(Box& box) {
  return {[&box] { return box.getNodeID(); }, [&box](const Text& id) { box.setNodeID(id); }};
}

Columns<Box> boxColumns(RyEditorHelper& list) {
  using In = Column<Box>;
  EditContext& context = list.context();
  const auto format = text(Box::kFormatName, app::kStandardName);
  // Values are hundredths of a millimetre: 250 is shown as 2.5 mm, a step of 10 is 0.1 mm, and the
  // range runs from -999.99 to 1000 mm.
  const KlBASpinControlInfo kOffset{u"%4.1f mm", 100, 10, -99999, 100000};
  // There is one legend at most.
  const auto isFree = [&list](app::RyAttribute& box, const CellContent& type) {
    if (std::get<int>(type) != static_cast<int>(BoxType::legend)) return true;
    // The box itself is skipped, so the present legend is still offered its own type.
    for (int row = 0; row < list.size(); ++row) {
      if (list.getElement(row) != &box && isLegend(*list.getElement(row))) return false;
    }
    return true;
  };
  // The type column gets no TypeChange, so a new type is set without a question about lost
  // settings. A box that is in use still keeps its type.
  return {
      typeColumn(list, numberChoices(kTypes)).offersIf(isFree),
      In::check(u"Anchoring line visible", yesNo(Box::kAnchoringLineVisible)),
      In::edit(u"Node ID", nodeId).width(70),
      In::sample<NinePoint>(u"Origin", ColumnKind::position, origin, allNinePoints()),
      In::sample<NinePoint>(u"Reference point", ColumnKind::position, referencePoint,
                            allNinePoints()),
      In::spin(u"X Offset", number(Box::kXOffset), kOffset).width(90),
      In::spin(u"Y Offset", number(Box::kYOffset), kOffset).width(90),
      In::line(u"Frame", [](Box& box) { return box.getHighlight(); }).orNoLine().width(80),
      In::spin(u"Priority", Box::kDrawingPriority).width(70),
      In::check(u"Visible", yesNo(Box::kVisible)),
      In::choice(u"Box format", format, context.names(ElementType::boxFormat))
          .button(context.chooser<Box>(ElementType::boxFormat, format))
          .width(120),
      updateBehaviorColumn(list, Box::kUpdateBehaviorName),
  };
}

// Only text boxes open the dialog; for other types the user gets a refusal with the box's name.
// The dialog writes straight into the box passed here.
bool editTexts(RyEditorHelper& list, app::RyAttribute& box) {
  if (box.getElementSubType() != static_cast<int>(BoxType::text)) {
    return list.context().refuse(kCannotBeModified, ElementType::box, {box.getName()});
  }
  return RyObjectContainerModify(list.context(), static_cast<Box&>(box)).doModalWithFont();
}

}  // namespace

ElementKind boxes() {
  return {
      .type = ElementType::box,
      .columns = columnsOf<Box>(boxColumns),
      .prepareNew =
          [](RyEditorHelper&, app::RyAttribute& copy) {
            // The copy would otherwise be a second legend.
            if (isLegend(copy)) copy.setElementSubType(static_cast<int>(BoxType::text));
          },
      .edit = editTexts,
      .sample =
          [](ElementPane& pane) {
            // The preview asks the pane for the current box each time, so it follows the
            // selection. It keeps a reference to the pane, which must outlive it.
            return std::make_shared<RyObjectContainerPreview>(pane.list().context().chart, [&pane] {
              return static_cast<const Box*>(pane.getCurrent());
            });
          },
      .takeOut =
          [](app::RyBarChart&, app::RyHandler& handler) {
            // The cast relies on getting the handler that belongs to boxes.
            static_cast<app::RyObjectContainerHandler&>(handler).removeObjectContainersFromChart(
                Box::EngineObjects::deleted);
          }};
}

}  // namespace ui
