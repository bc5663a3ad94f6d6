// How an area object is painted, with its marks.
#include <algorithm>

#include "canvas/graphics_system.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/area_extras.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

struct MarkedField {
  YcFmtField* field;
  MarkType type;
};

// Those that the format still has, each with the type that it is shown in.
std::vector<MarkedField> markedFieldsOf(const YcAreaObject& object) {
  std::vector<MarkedField> marked;
  // Marks are kept by field name, so a name that the present format lacks is passed over. byFormat
  // is replaced by the field's own mark type here.
  for (const auto& [name, type] : object.getFieldMarks()) {
    if (YcFmtField* const field = object.getFormat()->getField(name)) {
      marked.push_back({field, type == MarkType::byFormat ? field->markType : type});
    }
  }
  return marked;
}

KlColor backgroundOf(const YcFmtField& field, const FormatPaint& paint) {
  // The first index above 0 wins, in the order of the field's colour for this painting, its own
  // fill colour, the hilite's and the canvas background: 0, 0, 7, 3 gives 7. The slot is the
  // pattern's last colour, so 1 for a pattern with two.
  const auto own = std::ranges::find(paint.fieldColors, &field, &FieldColor::field);
  const int pattern = field.fillPattern > 0 ? field.fillPattern : paint.hilite.getFillPattern();
  const int slot = KlFillAttributes::colorCountOf(pattern) - 1;
  for (const int32_t index : {own == paint.fieldColors.end() ? 0 : own->color,
                              field.fillColors[slot], paint.hilite.getFillColor(slot, paint.record),
                              int32_t{paint.painter.getCanvas().getBackgroundColorIndex()}}) {
    if (index > 0) return paint.painter.graphicsSystem().getColorAtIndex(index);
  }
  return KlColor::standard(Color::white);
}

// By a seventh. Black gets lighter instead.
KlColor shadeOf(KlColor color) {
  constexpr int darkGrey = 72;
  // Black would stay black when a seventh is taken away, so it is raised to 72 first and ends at
  // 72 − 10 = 62. A channel of 140 becomes 120.
  if (color.red() + color.green() + color.blue() == 0) {
    color = color.shifted(darkGrey, darkGrey, darkGrey);
  }
  return color.shifted(-color.red() / 7, -color.green() / 7, -color.blue() / 7);
}

// 0 unless the mark is the field's background.
int32_t colorOfMark(const MarkedField& mark, YcView& view, const FormatPaint& paint) {
  if (mark.type == MarkType::color) return view.getChart()->getMarkColorIndex();
  return mark.type == MarkType::shaded ? shadedFieldColor(*mark.field, paint) : 0;
}

void drawBackgroundGraphic(KlInclGraphic& graphic, YcView& view, const RectWd& rect,
                           const KlFillAttributes& fill) {
  KlPainter& painter = view.getPainter();
  // An image handle outranks the graphic's stated type. An image is drawn without a fill beneath
  // it, other graphics on top of the fill, and for an unknown type the fill is all there is.
  const KlInclGraphic::Type type =
      graphic.getImageHandle() != 0 ? KlInclGraphic::image : graphic.getGraphicType();
  if (type != KlInclGraphic::image) {
    painter.setFillAttributes(fill);
    painter.drawRectWd(rect, 0);
  }
  if (type != KlInclGraphic::unknown) {
    graphic.drawYourself(&view, nullptr, painter, {rect.x1, rect.y1},
                         {widthOf(rect), heightOf(rect)});
  }
}

}  // namespace

int32_t shadedFieldColor(const YcFmtField& field, const FormatPaint& paint) {
  const KlCanvas& canvas = paint.painter.getCanvas();
  // With 0 no colour is added in drawFields, so on a printer or in a preview the field keeps its
  // usual background.
  if (canvas.isPrinterCanvas() || canvas.has(KlCanvas::preview)) return 0;
  return paint.painter.getNextTempColorIndex(shadeOf(backgroundOf(field, paint)));
}

void YcAreaObject::drawFormat(KlPainter& painter, PointWd corner, YcHilite* hilite) {
  const YcFormat* const format = getFormat();
  if (!format) return;
  const std::vector<FieldColor> colors = colorsOfFields();
  format->draw({painter, corner, hilite ? *hilite : *getHilite(), &getDC(), this, nullptr, colors});
}

void YcAreaObject::drawIn(YcView& view, const RectWd& rect, YcHilite* other) {
  const YcFormat* const format = getFormat();
  const KlCanvas& canvas = view.getCanvas();
  if (!format ||
      (canvas.lengthWdToDvX(widthOf(rect)) < 2 && canvas.lengthWdToDvY(heightOf(rect)) < 2)) {
    return;
  }
  YcHilite& hilite = other ? *other : *getHilite();
  const MarkType mark = view.showsMarkings ? getMarkType() : MarkType::none;
  const RectWd inner = narrowed(rect, format->getMargins());

  // The halo takes the full rectangle and goes first, so that the object is painted over it. Other
  // marks follow at the end, within the margins.
  if (mark == MarkType::halo) drawMarking(view, rect, mark);
  // The hilite may be shared with other objects, so its first fill is changed for this painting
  // only and put back on leaving.
  const Restore fill(hilite.values.fill[0]);
  if (mark == MarkType::color) {
    hilite.values.fill[0] = {view.getChart()->getMarkColorIndex()};
  } else if (KlInclGraphic* const graphic = getBackgroundGraphic()) {
    // The fill style has to be read before the next line sets the fill to none. That in turn keeps
    // the hilite's fill from covering the graphic when the fields are drawn.
    drawBackgroundGraphic(*graphic, view, rect, hilite.getFillStyle(&getDC()));
    hilite.values.fill[0] = {Color::none};
  }
  writeOwnerDataTexts(view, inner);
  drawFields(view, {view.getPainter(), {rect.x1, rect.y1}, hilite, &getDC(), this});
  if (mark != MarkType::none && mark != MarkType::halo) drawOrDeferMarking(view, inner, mark);
}

void YcAreaObject::drawFields(YcView& view, FormatPaint paint) {
  std::vector<FieldColor> colors = colorsOfFields();
  paint.fieldColors = colors;
  const auto marks = view.showsMarkings ? markedFieldsOf(*this) : std::vector<MarkedField>();
  for (const MarkedField& mark : marks) {
    if (const int32_t color = colorOfMark(mark, view, paint)) colors.push_back({mark.field, color});
    // Set again after each mark, because the list has grown and backgroundOf searches
    // paint.fieldColors when the next mark is shaded.
    paint.fieldColors = colors;
  }
  getFormat()->draw(paint);

  // Set after the format has been drawn, so the edit value reaches just the second pass, where
  // fields that are being edited have their contents drawn once more.
  paint.editor = getEditValue();
  for (const auto& [field, type] : marks) {
    if (type == MarkType::editing) {
      field->drawContents(paint);
    } else {
      field->drawMark(type, paint.painter, paint.origin, getMarkingHilite(*view.getChart()));
    }
  }
}

void YcAreaObject::writeOwnerDataTexts(YcView& view, const RectWd& rect) const {
  const auto& texts = view.getChart()->settings.zmfTexts;
  for (int kind = 0; kind < std::ssize(texts); ++kind) {
    const auto [container, entry] = texts[kind];
    // A negative entry switches a text off. Skipped ones do not shift the rest, as kind is the
    // place in the settings. Only objects owned by a project node write such records, and an empty
    // text writes none.
    const YcDataContainer* const data = entry >= 0 ? getDCAtIndex(container) : nullptr;
    if (!data || !dynamic_cast<const YcProjectNode*>(owner_)) continue;
    if (const KlString text = data->getEntryText(entry); !text.isEmpty()) {
      view.getPainter().beginObjectRecord(kind, text, view.getCanvas().rectWdToDv(rect));
    }
  }
}

}  // namespace engine
