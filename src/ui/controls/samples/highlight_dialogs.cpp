/*
 * Builds the dialogs for the look of a line and of a fill, both working on their own copy of a
 * highlight. The controls read and write that copy through pairs of functions, and the previews
 * compute their look from it when they are painted, so no second state has to be kept in step. The
 * lists of choices, the options and editMapping are read while content builds the layout, and must
 * be set by then.
 */
#include "ui/controls/samples/highlight_dialogs.h"

#include "app/base/texts/resource_text.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "platform/ui/controls/icons.h"
#include "ui/controls/dialog/values.h"

namespace ui {
namespace {

using app::RyHighlight;

// An empty colour is shown as black but not stored as such, so a highlight without a colour keeps
// it empty until the user picks one. The result refers to the highlight, which must outlive it.
Value<Argb> colorOrBlack(RyHighlight& highlight, app::Slot slot) {
  constexpr Argb kBlack = 0xFF000000;
  const Value<Argb> stored = color(highlight, slot);
  return {[=, &highlight] { return highlight.getString(slot).empty() ? kBlack : stored.get(); },
          stored.set};
}

}  // namespace

HighlightDialog::HighlightDialog(const DialogContext& context, TextView caption, DialogId id,
                                 const RyHighlight& highlight)
    : KlBADialog(context, caption, id, {.help = true}),
      highlight_(highlight),
      painter_(context.holder) {}

Layout HighlightDialog::withMapButton(Layout field, const Mapping& mapping) {
  if (!editMapping) return field;
  const auto state = [=, this] {
    // Field 0 counts as mapped; only a negative one does not. The state is a function, so the icon
    // can follow what editMapping changes.
    return highlight_.getInt(mapping.field) >= 0 ? Icon::mapped : Icon::unmapped;
  };
  // The mapping is captured as a copy, because content passes temporaries that are gone when the
  // button is pressed.
  return row(field.grow(), iconButton(state, u"Configure mapping",
                                      [=, this] { editMapping(highlight_, mapping); }));
}

// Lines

RyLineTypeDialog::RyLineTypeDialog(const DialogContext& context, const RyHighlight& highlight)
    : HighlightDialog(context, u"Edit line attributes", DialogId::lineType, highlight) {}

RyLineTypeDialog::RyLineTypeDialog(const DialogContext& context, const LineLook& line)
    : RyLineTypeDialog(context, RyHighlight()) {
  // Only type, thickness and colour are filled in; all else stays as in a new highlight.
  setLine(line);
}

void RyLineTypeDialog::setLine(const LineLook& line) {
  highlight_.setLineType(line.type);
  highlight_.setLineThickness(line.thickness);
  // A LineLook holds the index of a colour and a highlight its text. getLine turns it back through
  // lineOf.
  highlight_.setString(RyHighlight::kLineColor,
                       context().holder.getGfClient().getColorString(line.color));
}

Layout RyLineTypeDialog::content() {
  const Value<int> type{[this] { return highlight_.getLineType(); },
                        [this](int to) { highlight_.setLineType(to); }};
  // With a thickness of −1 the combo box is disabled and shows 1, but the highlight keeps −1,
  // since only the setter writes to it.
  const auto hasThickness = [this] { return highlight_.getLineThickness() >= 0; };
  const Value<int> thickness{
      [=, this] { return hasThickness() ? highlight_.getLineThickness() : 1; },
      [this](int to) { highlight_.setLineThickness(to); }};
  return form(
      {{u"&Type:", sampleCombo(painter_, typeChoices, &LineLook::type, type)},
       {u"Thic&kness:", sampleCombo(painter_, thicknessChoices, &LineLook::thickness, thickness)
                            .enabledIf(hasThickness)},
       {u"&Color:",
        withMapButton(
            colorPicker(context().holder, colorOrBlack(highlight_, RyHighlight::kLineColor)),
            {app::MapKind::color, RyHighlight::kLineColorField, RyHighlight::kLineColorFieldMap})},
       {u"Preview", linePreview(painter_, [this] { return getLine(); })}});
}

// Patterns

RyPatternDialog::RyPatternDialog(const DialogContext& context, const RyHighlight& highlight)
    : HighlightDialog(context, u"Edit pattern attributes", DialogId::pattern, highlight) {}

Layout RyPatternDialog::content() {
  using app::MapKind;
  const Value<int> pattern{[this] { return highlight_.getFillPattern(); },
                           [this](int to) { highlight_.setFillPattern(to); }};
  // The slots are easy to mix up: kBackgroundColor holds the colour of the pattern, and
  // kPatternBackground that of the area behind it. RyLayerPainter::fillOf reads them in the same
  // way.
  const Layout patternColor = colorPicker(
      context().holder, colorOrBlack(highlight_, RyHighlight::kBackgroundColor), {offersAllColors});
  // Unlike the pattern's colour, an empty one is not replaced by black here, as it may be a choice
  // of its own when allowsNotSpecified is set.
  const Layout areaColor =
      colorPicker(context().holder, color(highlight_, RyHighlight::kPatternBackground),
                  {offersAllColors, Text(allowsNotSpecified ? notSpecifiedText() : TextView())});
  // The fill is derived anew at each painting, so it has the latest values of all three controls.
  const auto paintPreview = [this](Graphics& graphics, const Rect& area) {
    painter_.draw(graphics, area, painter_.fillOf(highlight_), textStyle(Align::center));
  };
  return form({{u"&Pattern:",
                withMapButton(sampleCombo(painter_, usualPatterns(), &FillLook::pattern, pattern),
                              {MapKind::pattern, RyHighlight::kFillPatternField,
                               RyHighlight::kFillPatternFieldMap})},
               {u"P&attern color:",
                withMapButton(patternColor, {MapKind::color, RyHighlight::kBackgroundColorField,
                                             RyHighlight::kBackgroundColorFieldMap})},
               {u"&Background color or pattern color 2:",
                withMapButton(areaColor, {MapKind::color, RyHighlight::kPatternBackgroundField,
                                          RyHighlight::kPatternBackgroundFieldMap})},
               {u"Preview", sample({160, 56}, paintPreview)}});
}

}  // namespace ui
