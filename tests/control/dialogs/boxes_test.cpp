/*
 * Tests the dialogs for boxes, both the list that AdminElements opens and the one for the contents
 * of a single box. A script of keys and clicks is lined up first and runs once a dialog opens,
 * whether by a double click in the chart or by AdminElements. The results are read from the chart,
 * or from the handler behind it for the type of a box.
 */
#include <gtest/gtest.h>

#include "app/appearance/boxes/box_handler.h"
#include "app/model/document/project.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

class BoxDialogs : public InteractionTest {
 protected:
  // The columns belong to two grids, which is why two of them are 2: kType is in the list of
  // boxes, kContents in the dialog of one box.
  enum Column { kName = 0, kType = 2, kContents = 2 };

  YcBox note = chart.BoxCollection().Add("Note");
  Script script{detail::DnSessionContent::of(chart)->dialogHost().desktop};

  Script& enterContents(controls::TextView text) {
    // Control+A selects the old text, so that the typed text replaces it.
    script.cell(kContents, 0).key(Key::f2).key(controls::keyOf('A'), {.control = true});
    return script.type(text).key(Key::enter);
  }
  app::BoxType typeOf(int box) {
    return control().project().getObjectContainerHandler().at(box)->getType();
  }
};

TEST_F(BoxDialogs, TheContentsAreEditedAfterADoubleClick) {
  chart.SetSize(1000, 400);
  chart.SetInitialRowCount(11);
  note.SetFieldText(0, "Crane");
  note.SetXYOffset(7800, 2600);
  chart.SetVisibleProjectEnd(march(60));
  chart.BoxCollection().Update();
  // This pixel must lie in the box, so it depends on the size, the rows, the offset and the
  // project end set above.
  constexpr Point inside{750, 160};
  enterContents(u"Lift").click(u"Cancel");
  doubleClick(inside);
  EXPECT_EQ(note.FieldText(0), "Crane");

  enterContents(u"Lift").click(u"OK");
  doubleClick(inside);
  EXPECT_EQ(note.FieldText(0), "Lift");
}

TEST_F(BoxDialogs, ThereIsOneLegendAndItHasNoContents) {
  // End takes the last type in the list, the legend. The same choice for the copy in row 1 must
  // leave that one a text.
  script.cell(kType, 0).key(Key::f4).key(Key::end).key(Key::enter);
  script.click(u"Copy box").cell(kName, 0).click(u"Edit box").expectMessage(u"cannot be modified");
  script.cell(kType, 1).key(Key::f4).key(Key::end).key(Key::enter).click(u"OK");
  EXPECT_TRUE(chart.BoxCollection().AdminElements());
  EXPECT_EQ(typeOf(0), app::BoxType::legend);
  EXPECT_EQ(typeOf(1), app::BoxType::text);
}

TEST_F(BoxDialogs, OutliveTheFormatThatTheyShow) {
  chart.BoxFormatCollection().Copy("Standard", "Own");
  note.SetFormatName("Own");
  // While the dialog is open, the program removes the box and its format. OK still has to work,
  // and "Note" exists again afterwards.
  script.cell(kName, 0).click(u"Edit box").look([this] {
    chart.BoxCollection().Remove("Note");
    chart.BoxFormatCollection().Remove("Own");
  });
  enterContents(u"Lift").click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.BoxCollection().AdminElements());
  EXPECT_TRUE(chart.BoxCollection().BoxByName("Note"));
}

}  // namespace
}  // namespace gantt
