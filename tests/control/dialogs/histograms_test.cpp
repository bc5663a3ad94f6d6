#include <gtest/gtest.h>

#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"
#include "ui/elements/base/editor_helper.h"
#include "ui/elements/histograms/curves.h"
#include "ui/elements/histograms/histogram_dialog.h"
#include "ui/elements/histograms/histograms.h"

namespace gantt {
namespace {

using namespace support;
using app::RyCurve;
using controls::Key;

class Histograms : public InteractionTest {
 protected:
  YcHistogramCollection histograms = chart.HistogramCollection();
  ui::DialogContext dialog{detail::DnSessionContent::of(chart)->dialogHost().desktop,
                           control().holder()};

  // What the application has set; the values that are shown come from these.
  std::size_t pointsOf(int histogram) const {
    const auto& handler = *control().chart().getHistogramHandler();
    return handler.at(histogram)->getCurveHandler().at(0)->getPoints().size();
  }
};

TEST_F(Histograms, KeepTheirPointsWhenTheyAreEdited) {
  const YcHistogram load = histograms.HistogramByIndex(0);
  load.SetVisible(true);
  const YcCurve curve = load.CurveCollection().CurveByIndex(0);
  curve.SetSource(YcCurveSource::ycSetCurve);
  ASSERT_TRUE(curve.SetValues(march(3), "4"));
  const Snapshot before = snapshot();

  Script script(dialog.desktop);
  script.click(u"Copy histogram")
      .cell(4, 0)
      .key(Key::f2)
      .key(controls::keyOf('A'), {.control = true});
  script.type(u"20").key(Key::enter).click(u"OK");
  EXPECT_TRUE(histograms.AdminElements());
  EXPECT_EQ(histograms.Count(), 2);
  EXPECT_EQ(pointsOf(0), 1u);
  EXPECT_EQ(pointsOf(1), 0u) << "a copy has curves of its own";
  EXPECT_TRUE(snapshot().picture != before.picture);
}

TEST_F(Histograms, CurvesAreNotStackedInACircle) {
  ui::EditContext context(dialog, control().chart());
  ui::RyEditorHelper all(context, ui::histograms());
  ui::RyEditorHelper curves(
      context, ui::curves(), [&] { return all.getElement(0); },
      [](app::RyAttribute& owner) -> app::RyHandler& {
        return static_cast<app::RyHistogram&>(owner).getCurveHandler();
      });
  ASSERT_TRUE(curves.addElement(u"A"));
  ASSERT_TRUE(curves.addElement(u"B"));
  const int a = curves.size() - 2;
  const auto reference = [&](int row) {
    const auto columns = curves.kind().columns(curves);
    return std::ranges::find(columns, u"Stack Reference",
                             [](const ui::BoundColumn& one) { return one.look.heading; })
        ->at(row);
  };
  const auto offers = [&](int row, const app::Text& name) {
    return std::ranges::count(reference(row).offer(), name,
                              &controls::Choice<ui::CellContent>::text);
  };
  EXPECT_TRUE(offers(a, u"B"));
  reference(a).set(app::Text(u"B"));
  EXPECT_FALSE(offers(a + 1, u"A"));
  EXPECT_TRUE(curves.renameElement(*curves.getElement(a + 1), u"Base"));
  EXPECT_EQ(curves.getElement(a)->getString(RyCurve::kStackReferenceCurve), u"Base");

  Script script(dialog.desktop);
  script.cell(0, a + 1).click(u"Remove curve");
  script.expectMessage(u"\"Base\" is used by the curve \"A\"", u"Yes").click(u"OK");
  auto& histogram = static_cast<app::RyHistogram&>(*all.getElement(0));
  EXPECT_TRUE(ui::RyCurveNumericScaleAssignmentDialog(context, histogram).doModalWithFont());
  EXPECT_EQ(curves.size(), a + 1);
  EXPECT_EQ(curves.getElement(a)->getString(RyCurve::kStackReferenceCurve), u"");
}

}  // namespace
}  // namespace gantt
