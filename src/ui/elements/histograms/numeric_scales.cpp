/*
 * Describes the two lists for the values of a histogram: its numeric scales, and the ribbons that
 * a scale consists of. Each column turns an element into a value with a getter and a setter, so
 * that a cell reads and writes the element directly. Several columns of a scale reach through to
 * its first section, its ribbons or its grid. Units and ticks are stored with a divisor and pass
 * through one common conversion to thousandths.
 */
#include "ui/elements/histograms/numeric_scales.h"

#include <climits>

#include "app/histograms/numeric_scale_handler.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/histograms/ribbon_type_dialog.h"
#include "ui/elements/histograms/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyHighlight;
using app::RyRibbon;
using app::RyScale;
using app::RySection;
using vocabulary::GridKind;

// A value that is stored times a divisor of its element. What is written has the divisor 1000.
constexpr int kThousand = 1000;
// The factor matches the divisor: 2500 is shown as 2.500, and the smallest entry is 0.001.
const KlBASpinControlInfo kThousandths{
    .format = u"%6.3f", .factor = kThousand, .minimum = 1, .maximum = INT_MAX - 1};

// Reads a value in thousandths whatever its divisor, and writes it with the divisor 1000. A stored
// 5 with divisor 2 reads as 5 * 1000 / 2 = 2500, shown as 2.500.
Value<int> thousandths(app::RyAttribute& element, app::Slot slot, app::Slot divisorSlot,
                       int ifEmpty) {
  return {[&element, slot, divisorSlot, ifEmpty] {
            // A missing divisor counts as 1, and so does zero or a negative one, which keeps the
            // division below valid.
            const int divisor = std::max(element.getIntWithDefault(divisorSlot, 1), 1);
            // The default is given in whole units and is multiplied by the divisor to look like a
            // stored value: 10 with divisor 100 becomes 1000, which reads as 10000 thousandths.
            const int64_t stored = element.getIntWithDefault(slot, ifEmpty * divisor);
            // The product is formed in 64 bits, since a stored value above about 2.1 million would
            // overflow an int when multiplied by 1000. The result is capped before it is narrowed.
            return static_cast<int>(std::min<int64_t>(stored * kThousand / divisor, INT_MAX));
          },
          [&element, slot, divisorSlot](int to) {
            // The divisor belongs to the element and not to this slot alone: major and minor ticks
            // share one. It has to be 1000 before the value is written, as the new value is
            // already in thousandths.
            element.rescale(divisorSlot, kThousand);
            element.setInt(slot, to);
          }};
}

// What the list shows of a scale lies in its only section.
RySection& sectionOf(RyScale& scale) { return *scale.getSection(0); }

Value<int> widthPerUnit(RyScale& scale) {
  return number(sectionOf(scale), RySection::kBasicUnitWidth);
}

Value<int> unit(RyScale& scale) {
  return thousandths(sectionOf(scale), RySection::kBasicUnit, RySection::kLongDoubleDivisor, 1);
}

// One cell stands for all ribbons of the section. It shows the color of the first, and a change
// goes to every one of them, so differing colors become equal. Without ribbons it shows a default
// color and setting does nothing.
Value<Argb> lineColor(RyScale& scale) {
  const app::RyRibbonHandler& ribbons = sectionOf(scale).getRibbonHandler();
  return {[&ribbons] {
            return ribbons.isEmpty()
                       ? Argb()
                       : color(*ribbons.at(0)->getHighlight(), RyHighlight::kLineColor).get();
          },
          [&ribbons](Argb to) {
            for (RyRibbon& ribbon : ribbons) {
              color(*ribbon.getHighlight(), RyHighlight::kLineColor).set(to);
            }
          }};
}

Value<bool> gridsVisible(RyScale& scale) {
  RySection& section = sectionOf(scale);
  return {[&section] { return section.getGridsVisible(GridKind::numericLines); },
          [&section](bool on) { section.setGridsVisible(on, GridKind::numericLines); }};
}

// Null when the scale has no such grid, so a user of this result has to allow for that.
RyHighlight* lookOfGrid(RyScale& scale) {
  app::RyGrid* const grid = scale.getGrid(0, 0, GridKind::numericLines);
  return grid ? grid->getHighlight() : nullptr;
}

// The one that the histogram shows. There is always one.
Column<RyScale>::Of<bool> isCurrent(RyEditorHelper& list) {
  return [&list](RyScale& scale) -> Value<bool> {
    auto& scales = static_cast<app::RyScaleHandlerBase&>(*list.list());
    return {[&] {
              const RyScale* const current = scales.getCurrRyScale();
              // As long as no scale is marked as current, the first counts as selected. This needs
              // a list that is not empty, which the least count of 1 provides.
              return &scale == (current ? current : scales.at(0));
            },
            [&](bool on) {
              // Switching off is ignored: the selection moves when another scale is switched on.
              // The current scale is kept by name.
              if (on) scales.setCurrScaleName(scale.getName());
            }};
  };
}

Columns<RyScale> numericScaleColumns(RyEditorHelper& list) {
  using In = Column<RyScale>;
  return {
      In::check(u"Selected", isCurrent(list)),
      In::spin(u"Width per unit", widthPerUnit,
               {.format = u"%4.2f mm", .factor = 100, .minimum = 1, .maximum = 500000})
          .width(110),
      In::spin(u"Unit", unit, kThousandths).width(90),
      In::color(u"Line color", lineColor).width(90),
      In::check(u"Line grids", gridsVisible),
      In::line(u"Line type", lookOfGrid).width(90),
      updateBehaviorColumn(list, RyScale::kUpdateBehaviorName),
  };
}

// Captures by value, because the slot and the default are parameters that are gone when the column
// calls the function.
Column<RyRibbon>::Of<int> ticks(app::Slot slot, int ifEmpty) {
  return [=](RyRibbon& ribbon) {
    return thousandths(ribbon, slot, RyRibbon::kLongDoubleDivisor, ifEmpty);
  };
}

Columns<RyRibbon> numericRibbonColumns(RyEditorHelper& list) {
  using In = Column<RyRibbon>;
  // Captures nothing, so the columns below can hold copies of it.
  const auto isTextual = [](RyRibbon& ribbon) {
    return ribbon.getType() == app::RibbonType::numericAnnotation;
  };
  return {
      indexColumn(list),
      In::shown(
          u"Type",
          [=](RyRibbon& ribbon) { return Text(isTextual(ribbon) ? u"Textual" : u"Numerical"); })
          .button([&list](RyRibbon& ribbon) {
            // The type is not edited in the cell. The button opens a dialog that writes to this
            // ribbon on confirmation.
            return RyRibbonTypeModify(list.context(), ribbon).doModalWithFont();
          })
          .width(110),
      In::spin(u"Minimum width", number(RyRibbon::kExtent),
               {.format = u"%4.1f mm", .factor = 100, .step = 10, .minimum = 1, .maximum = 32000}),
      In::spin(u"Major ticks", ticks(RyRibbon::kMajorTicks, 10), kThousandths),
      In::spin(u"Minor ticks", ticks(RyRibbon::kMinorTicks, 1), kThousandths),
      In::pattern(u"Pattern", [](RyRibbon& ribbon) { return ribbon.getHighlight(); }).width(80),
      In::font(u"Font", font({RyRibbon::kFontName, RyRibbon::kFontBody, RyRibbon::kFontSize,
                              RyRibbon::kFontColor}))
          .width(90),
      In::choice(u"Double format", text(RyRibbon::kDoubleOutputFormat), textChoices(kNumberFormats))
          .width(100),
      In::color(u"Tick color",
                [](RyRibbon& ribbon) {
                  return color(*ribbon.getHighlight(), RyHighlight::kSeparationLineColor);
                }),
      In::edit(u"Unit label", text(RyRibbon::kDescription)).width(100),
      In::check(u"ObjectDraw events", yesNo(RyRibbon::kObjectDrawEvents)).enabledIf(isTextual),
  };
}

}  // namespace

// The subtype sets these scales apart from others of the same element type.
ElementKind numericScales() {
  return {.type = ElementType::numericScale,
          .subType = int(vocabulary::ScaleKind::numeric),
          .columns = columnsOf<RyScale>(numericScaleColumns),
          .leastCount = 1,
          .renamesUsers = true};
}

// Ribbons have no names, so the list identifies them by their index column.
ElementKind numericRibbons() {
  return {.type = ElementType::ribbon,
          .subType = int(app::RibbonType::numeric),
          .columns = columnsOf<RyRibbon>(numericRibbonColumns),
          .hasNames = false,
          .leastCount = 1};
}

}  // namespace ui
