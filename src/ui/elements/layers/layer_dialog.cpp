/*
 * Builds the dialog for one layer and keeps settings that depend on each other consistent while
 * the user edits. Most controls are bound to the layer by values with a getter and a setter, so a
 * change reaches it at once and the preview draws from the same object. Line and text format have
 * dialogs of their own, whose results are copied back on confirmation. Changing the shape between
 * bar and symbol, or choosing a field for completion, also changes text and mouse settings, which
 * are remembered so that they can return.
 */
#include "ui/elements/layers/layer_dialog.h"

#include <algorithm>

#include "app/base/texts/resource_text.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"
#include "platform/ui/controls/label.h"
#include "ui/controls/pickers/color_picker.h"
#include "ui/controls/pickers/graphics_file.h"
#include "ui/controls/samples/highlight_dialogs.h"
#include "ui/elements/formats/format_dialog.h"
#include "ui/elements/maps/map_dialog.h"

namespace ui {

using app::LayerKind;
using app::RyFormat;
using app::RyHighlight;
using app::RyHotRegionType;
using app::RyLayerBase;

namespace {

// The same number as kEditElement in the texts for histograms, so both captions use one text.
constexpr int kCaptionText = 14630;
constexpr int kFirstNonWorkShape = 10741;

using DataType = app::DataFieldType;
// The start has no empty entry, unlike the end, the duration and the completion, which can each be
// left out.
const FieldOffer kStartFields{.onlyType = DataType::dateTime, .sorted = true};
const FieldOffer kEndFields{.onlyType = DataType::dateTime, .sorted = true, .emptyEntry = true};
const FieldOffer kDurationFields{
    .exceptType = DataType::dateTime, .sorted = true, .emptyEntry = true};
const FieldOffer kCompletionFields{
    .onlyType = DataType::integer, .sorted = true, .emptyEntry = true};

// One of the ends at which the mouse can size a bar.
Value<bool> sizing(RyLayerBase& layer, RyHotRegionType end) {
  // Asks the layer each time, so that two toggles for different ends do not work from an outdated
  // state.
  const auto present = [&layer] { return static_cast<int>(layer.getSizingHotRegion()); };
  const int bit = static_cast<int>(end);
  return {[=] { return (present() & bit) != 0; },
          [=, &layer](bool on) {
            // Changes the bit of this end and keeps the others: switching off the left end leaves
            // the right one as it was.
            layer.setSizingHotRegion(RyHotRegionType{on ? present() | bit : present() & ~bit});
          }};
}

}  // namespace

// The preview holds a pointer to the layer and thus shows its present state. The layer has to
// outlive the dialog.
RyLayerModify::RyLayerModify(EditContext& context, RyLayerBase& layer, bool isOverlapLayer)
    : KlBADialog(context.dialog,
                 context.textOf(kCaptionText, app::ElementType::layer, {layer.getName()}),
                 DialogId::editLayer, {.help = true}),
      editing_(context),
      layer_(layer),
      isOverlapLayer_(isOverlapLayer),
      painter_(context.holder()),
      preview_(context.chart, [&layer] { return RyLayerPreview::Bar{{&layer}}; }) {}

Layout RyLayerModify::content() {
  // For the overlap layer the whole right column is disabled, while shape and look stay open.
  const auto isOfBars = [this] { return !isOverlapLayer_; };
  return column(row(column(shapes(), looks()).grow(),
                    column(dates(), label(), handles()).enabledIf(isOfBars).grow()),
                group(u"Preview", place(preview_).grow()));
}

// Puts a button beside a field, for letting data decide the value by way of a map. The owner is
// the element that has both slots: the layer itself for its height, its highlight for a color.
Layout RyLayerModify::mapped(Layout field, app::RyAttribute& owner, app::Slot dataField,
                             app::Slot map, app::MapKind kind) {
  const Value<MapValue> mapping = ui::mapping(dataField, map, kind)(owner);
  // A negative index means that no map is assigned. The icon is a function, so it can change after
  // the mapping has been edited.
  const auto icon = [mapping] { return mapping.get().index >= 0 ? Icon::mapped : Icon::unmapped; };
  const auto edit = [this, mapping] {
    // An empty result leaves the mapping as it is.
    if (const auto changed = editMapReference(editing_, mapping.get())) mapping.set(*changed);
  };
  return row(field.grow(), iconButton(icon, u"Configure mapping", edit).enabledIf([this] {
    return !isOverlapLayer_;
  }));
}

// What it looks like

Value<LayerForm> RyLayerModify::form() {
  // Shape and symbol are read just for the kind that they belong to. For other kinds they keep the
  // defaults of LayerForm.
  return {[this] {
            LayerForm form{.kind = layer_.getLayerType()};
            if (form.kind == LayerKind::rectangle) form.shape = layer_.getRectangleLayerShape();
            if (form.kind == LayerKind::symbol) form.symbol = layer_.getSymbolType();
            return form;
          },
          [this](const LayerForm& form) {
            // Has to come before setLayerType: becomeSymbol compares with the present type, and
            // after the change it would find no difference and return at once.
            becomeSymbol(form.kind == LayerKind::symbol);
            layer_.setLayerType(form.kind);
            if (form.kind == LayerKind::rectangle) layer_.setRectangleLayerShape(form.shape);
            if (form.kind == LayerKind::symbol) layer_.setSymbolType(form.symbol);
          }};
}

void RyLayerModify::becomeSymbol(bool becomesSymbol) {
  // Going from one symbol to another, or from one bar shape to another, must not touch the
  // settings. Otherwise the values of a symbol would be saved as those of a bar.
  if (becomesSymbol == isSymbol()) return;
  RyFormat& format = layer_.getRyFormat();
  if (becomesSymbol) {
    // Saved before the lines below overwrite them.
    asBar_ = {format.isFixedToBar(RyFormat::kTextHeight),
              format.isFixedToBar(RyFormat::kTextLength), layer_.getSizingHotRegion()};
    // A symbol has no ends to pull, and its text is fixed to its height but not to its width.
    format.setFixedToBar(RyFormat::kTextHeight, true);
    format.setFixedToBar(RyFormat::kTextLength, false);
    layer_.setSizingHotRegion(RyHotRegionType::none);
  } else if (asBar_) {
    format.setFixedToBar(RyFormat::kTextHeight, asBar_->hasFixedHeight);
    format.setFixedToBar(RyFormat::kTextLength, asBar_->hasFixedWidth);
    layer_.setSizingHotRegion(asBar_->sizing);
  }
}

Layout RyLayerModify::shapes() {
  // The overlap layer is offered no symbols, so becomeSymbol has nothing to switch for it.
  const Layout shape =
      sampleCombo(painter_, usualLayerForms({.symbols = !isOverlapLayer_}), form());
  // Shared by the edit field and the file button, so both write to the same slot.
  const Value<Text> file = text(layer_, RyLayerBase::kGraphicsFilename);
  const auto choose = [this, file] { chooseGraphicsFile(editing_.dialog, file); };
  const TypedValue typedFile{
      file.get, [this, file](const Text& typed) {
        // Text that has not changed is accepted without a check, so a name that is already stored
        // does not hold the user up. New text is stored only if there is no reason against it.
        const Refusal reason =
            typed == file.get() ? Refusal() : reasonAgainstPicture(editing_.dialog, typed);
        if (!reason) file.set(typed);
        return reason;
      }};
  return group(
      u"Shape",
      ui::form(
          {{u"&Shape:", shape},
           {u"&Height:",
            mapped(spin(number(layer_, RyLayerBase::kHeight), {u"%.2f mm", 100, 1, 0, 3200}),
                   layer_, RyLayerBase::kHeightField, RyLayerBase::kHeightFieldMap,
                   app::MapKind::millimeter)},
           {u"&Graphics file:", mapped(row(ui::edit(typedFile).grow(), button(u"...", choose)),
                                       layer_, RyLayerBase::kSymbolField,
                                       RyLayerBase::kSymbolFieldMap, app::MapKind::graphicsFile)
                                    .enabledIf([this] { return showsFile(); })},
           {u"&Where there is no work:",
            combo(text(layer_, RyLayerBase::kNonWorkIntervalShape),
                  textChoices(kFirstNonWorkShape).list())
                .enabledIf([this] { return !isSymbol() && !isOverlapLayer_; })}}));
}

// The line dialog returns a complete highlight, but just its line is taken over. Pattern and
// colors of the layer stay.
void RyLayerModify::editLine() {
  RyHighlight& look = *layer_.getHighlight();
  RyLineTypeDialog dialog(editing_.dialog, look);
  dialog.typeChoices = usualLineTypes(NoLine::offered);
  dialog.editMapping = mappingEditor(editing_);
  if (dialog.doModalWithFont()) copyLine(dialog.getHighlight(), look);
}

Layout RyLayerModify::looks() {
  RyHighlight& look = *layer_.getHighlight();
  // A symbol that shows a graphics file has no use for pattern and colors, nor has a kind that is
  // neither rectangle nor symbol.
  const auto isFilled = [this] {
    return layer_.getLayerType() == LayerKind::rectangle || (isSymbol() && !showsFile());
  };
  const Value<int> pattern{[&look] { return look.getFillPattern(); },
                           [&look](int to) { look.setFillPattern(to); }};
  // Evaluated on demand, so the sample follows a change made by editLine().
  const auto line = [this, &look] { return painter_.lineOf(look); };
  return group(
      u"Look",
      ui::form(
          {{u"&Outline:",
            row(linePreview(painter_, line).grow(), button(u"...", [this] { editLine(); }))},
           {u"&Pattern:",
            mapped(sampleCombo(painter_, usualPatterns(), &FillLook::pattern, pattern), look,
                   RyHighlight::kFillPatternField, RyHighlight::kFillPatternFieldMap,
                   app::MapKind::pattern)
                .enabledIf(isFilled)},
           {u"P&attern color:",
            mapped(colorPicker(editing_.holder(), color(look, RyHighlight::kBackgroundColor)), look,
                   RyHighlight::kBackgroundColorField, RyHighlight::kBackgroundColorFieldMap,
                   app::MapKind::color)
                .enabledIf(isFilled)},
           {u"&Background color or pattern color 2:",
            mapped(colorPicker(editing_.holder(), color(look, RyHighlight::kPatternBackground)),
                   look, RyHighlight::kPatternBackgroundField,
                   RyHighlight::kPatternBackgroundFieldMap, app::MapKind::color)
                .enabledIf(isFilled)}}),
      check(u"&3D effect", property(look, &RyHighlight::has3DEffect, &RyHighlight::set3DEffect))
          .enabledIf([this] {
            return layer_.getLayerType() == LayerKind::rectangle && !isOverlapLayer_;
          }));
}

// Which dates it spans

// A bar needs one of both. The field that takes over is the one that new nodes have for it.
Value<int> RyLayerModify::endField(app::Slot slot, app::Slot other, int usualOther) {
  const Value<int> own = field(layer_, slot);
  return {own.get, [=, this](int to) {
            own.set(to);
            if (to < 0 && field(layer_, other).get() < 0) field(layer_, other).set(usualOther);
          }};
}

Layout RyLayerModify::dates() {
  const app::RyDataTableHandler& tables = editing_.project().getDataTableHandler();
  // Supplies the usual fields for duration and finish, each used as the substitute when the
  // opposite one is cleared.
  const app::RyParameterData& roles = editing_.chart.getParameterData();
  const auto hasLength = [this] { return !isSymbol(); };
  // What is done is no part of the bar that can be pulled.
  const Value<int> own = field(layer_, RyLayerBase::kCompletion);
  const Value<int> completion{own.get, [=, this](int to) {
                                // Taken before the new value is set, as own reads from the layer.
                                // Going from one field to another is no switch and leaves the
                                // handle alone.
                                const bool had = own.get() >= 0, has = to >= 0;
                                own.set(to);
                                if (had == has) return;
                                const Value<bool> atEnd = sizing(layer_, RyHotRegionType::right);
                                // Swaps the present handle state with the remembered one. Choosing
                                // a field while the end can be sized stores true and switches the
                                // handle off; clearing the field fetches that true and switches it
                                // on again. If the layer came with a field, the remembered value
                                // is false and the handle stays off.
                                const bool wasSized = std::exchange(sizedAtEnd_, atEnd.get());
                                atEnd.set(!has && wasSized);
                              }};
  return group(
      u"Dates",
      ui::form(
          {{u"S&tart:", fieldCombo(tables, field(layer_, RyLayerBase::kFirstDate), kStartFields)},
           {u"&End:", fieldCombo(tables,
                                 endField(RyLayerBase::kSecondDate, RyLayerBase::kDuration,
                                          roles.getEncryptedYcDCEntry(app::PseudoField::duration)),
                                 kEndFields)
                          .enabledIf(hasLength)},
           {u"&Duration:",
            fieldCombo(tables,
                       endField(RyLayerBase::kDuration, RyLayerBase::kSecondDate,
                                roles.getEncryptedYcDCEntry(app::PseudoField::finish)),
                       kDurationFields)
                .enabledIf(hasLength)},
           {u"Per&cent complete:",
            fieldCombo(tables, completion, kCompletionFields).enabledIf(hasLength)}}));
}

// Its label

void RyLayerModify::editFormat() {
  // The format dialog works on this copy, so leaving it without confirmation changes nothing in
  // the layer.
  RyFormat copy = layer_.getRyFormat();
  // Stays in scope while the dialog runs, and ties the copy to the original in the context for
  // that time.
  const EditContext::EditedCopy editing(editing_, layer_.getRyFormat(), copy);
  const FormatUse use{.type = app::ElementType::layerFormat, .layer = &layer_};
  if (!RyFormatModify(editing_, copy, use).edit()) return;
  // Writes slot by slot into the existing format, so references to it, such as those held by the
  // controls of label(), stay valid.
  for (const app::Key& key : copy.getKeyTable().keys()) {
    layer_.getRyFormat().setString(key.slot, copy.getString(key.slot));
  }
}

Layout RyLayerModify::label() {
  RyFormat& format = layer_.getRyFormat();
  // Codes two flags as one number: 1 for a free height, 2 for a free width. A height that is fixed
  // with a free width gives 0 + 2 = 2, the third radio button. The order of the buttons below has
  // to match these numbers.
  const Value<int> extent{[&format] {
                            return (format.isFixedToBar(RyFormat::kTextHeight) ? 0 : 1) +
                                   (format.isFixedToBar(RyFormat::kTextLength) ? 0 : 2);
                          },
                          [&format](int free) {
                            format.setFixedToBar(RyFormat::kTextHeight, !(free & 1));
                            format.setFixedToBar(RyFormat::kTextLength, !(free & 2));
                          }};
  return group(u"Text",
               radios(extent, {u"Fi&xed to layer width/height", u"Text height i&ndependent",
                               u"Text width opti&mized", u"Text width/height definab&le"}),
               button(u"&Format...", [this] { editFormat(); }));
}

// How the mouse takes hold of it

Layout RyLayerModify::handles() {
  const auto isSized = [this] { return !isSymbol(); };
  // As long as a completion field is set, the end cannot be pulled. This is the same rule by which
  // dates() switches that handle off.
  const auto hasFreeEnd = [this] { return !isSymbol() && layer_.getCompletionDCEntry() < 0; };
  const Value<bool> moves{
      [this] { return layer_.getMovingHotRegion() != RyHotRegionType::none; },
      [this](bool on) {
        layer_.setMovingHotRegion(on ? RyHotRegionType::middle : RyHotRegionType::none);
      }};
  return group(
      u"Mouse",
      row(ui::label(u"Changeable:"),
          toolbar(
              iconToggle(Icon::sizeAtStart, u"Start date", sizing(layer_, RyHotRegionType::left))
                  .enabledIf(isSized),
              iconToggle(Icon::move, u"Position", moves),
              iconToggle(Icon::sizeAtEnd, u"End date", sizing(layer_, RyHotRegionType::right))
                  .enabledIf(hasFreeEnd))),
      check(u"Other bars snap to the start", yesNo(layer_, RyLayerBase::kLeftNotched)),
      check(u"Other bars snap to the end", yesNo(layer_, RyLayerBase::kRightNotched))
          .enabledIf(isSized));
}

}  // namespace ui
