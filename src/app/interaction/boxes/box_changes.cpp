/*
 * Changes a box on the user's behalf so that a refusal leaves it as it was. A text change notes
 * the box's state in an UndoList, writes, and then asks the application; only consent leads to a
 * report, anything else plays the list back. The dialog edits a copy, and each text that differs
 * from the box takes that same path, one field at a time. The box may vanish while the application
 * is asked, so it is watched across these calls.
 */
#include "app/interaction/boxes/box_changes.h"

#include "app/appearance/formats/layout_string.h"
#include "app/interaction/base/undo_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/views/bar_view.h"

namespace app {

void noteBoxState(RyBarView& view, RyObjectContainer& box, UndoList& undo) {
  RyBarChart& chart = view.getChart();
  RyObjectContainerHandler& boxes = chart.getProject().getObjectContainerHandler();
  // The copy is taken now, so this has to run before the first write. A box that is gone at
  // playback is skipped.
  undo.note([&chart, &boxes, watched = Watched(&box), before = boxes.copyObjectContainer(box)] {
    if (watched.get()) boxes.pasteObjectContainer(chart, *watched.get(), before);
  });
}

void reportBoxChange(RyBarView& view, RyObjectContainer& box, BoxModification what) {
  view.getEventInfoHandler().getEventInfo(EventType::boxModified).addObject(box, what);
}

bool changeFieldText(RyBarView& view, RyObjectContainer& box, int field, TextView text) {
  RyBarChart& chart = view.getChart();
  RyObjectContainerHandler& boxes = chart.getProject().getObjectContainerHandler();
  const Watched watched(&box);
  UndoList undo;
  noteBoxState(view, box, undo);
  // A line break is stored as two characters, a backslash and an n.
  if (!boxes.setObjectContainerMapEntry(*box.getGfObjectContainer(), getFieldNameByIndex(field),
                                        replaceAll(text, u"\n", u"\\n"))) {
    return false;
  }
  boxes.modifyGfObjectContainer(box, chart, BoxChange::kTexts);

  if (!accepts(view.eventObjectContainerModify(box, BoxModification::text)) || !watched.get()) {
    undo.playBack();
    return false;
  }
  reportBoxChange(view, box, BoxModification::text);
  return true;
}

void editObjectContainer(RyBarView& view, RyObjectContainer& box) {
  const Watched watched(&box);
  RyObjectContainer edited = box;
  if (box.getType() != BoxType::text || !view.editObjectContainer(edited)) return;
  const int fields =
      view.getChart().getProject().getObjectContainerHandler().getNoOfFormatFields(edited);
  for (int field = 0; field < fields; ++field) {
    // Checked on each round, as the application was asked about the field before and may have
    // removed the box.
    if (!watched.get() || !box.getGfObjectContainer()) return;
    const Text name = getFieldNameByIndex(field);
    const Text text = edited.texts().getText(name);
    if (text != box.texts().getText(name)) changeFieldText(view, box, field, text);
  }
}

}  // namespace app
