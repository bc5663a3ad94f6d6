/*
 * Answers the attributes of views from tables that are chosen at run time by the kind of view. The
 * tables form a chain: parent views fall back on the rows for views with a window, and those on
 * the rows for plain views. Previews stand apart with a table of their own and no base, so the
 * rows they share are listed again. Sizes, zooms and colours come from the view's canvas, while a
 * preview's page counts and output zoom come from the output of its chart.
 */
#include "api/objects/charts/view_attributes.h"

#include "engine/core/output/chart_output.h"
#include "engine/core/views/other_views.h"
#include "vocabulary/view.h"

namespace api {
namespace {

// Serves the pointer form of the attribute. The tables that use it add a second row for the number
// form, which answers notAvailable.
constexpr Attribute kViewWindow =
    value<&YcView::setWindowHandle, &YcView::getWindowHandle>(ViewAttr::window);

// The painter's field is compared with 0 on reading, so the client gets a plain on or off.
constexpr Attribute kPainterOption =
    value(
        ViewAttr::painterOption, [](YcView& view, bool on) { view.getPainter().viewOption = on; },
        [](YcView& view) { return view.getPainter().viewOption != 0; })
        .onOff();

// The return type has to be written out: the body only refuses and returns nothing, so the lambda
// would otherwise count as void and give no type for the attribute.
constexpr Attribute kNoDeviceContext =
    gets(ViewAttr::deviceContext, [](YcView&) -> int64_t { refuse(Result::wrongClass); });

constexpr AttributeRows kPlainViewRows = attributes({
    gets<&YcView::getKind>(ViewAttr::kind),
    readsAs<0>(ViewAttr::parent),
    kViewWindow,
    answers<Result::notAvailable>(ViewAttr::window).numberForm(),
    kNoDeviceContext,
    value<&YcView::hotRegionWidth>(ViewAttr::hotRegionWidth),
    value<&YcView::showsMarkings>(ViewAttr::showsMarkings).onOff(),
    value<&YcView::showsLinks>(ViewAttr::showsLinks).onOff(),
    kPainterOption,
    value<&KlRObj::setUserNumber, &KlRObj::getUserNumber>(ViewAttr::userValue).numberForm(),
});

// Picks the x or y part of one of the canvas's pairs of factors. Both choices are template
// arguments, so zooms, scale and factors share this one function, and all are reported in zoom
// steps.
template <Factors (KlCanvas::*factors)() const, double Factors::*direction>
int32_t stepsOfFactor(YcView& view) {
  return toZoomSteps((view.getCanvas().*factors)().*direction);
}

template <int32_t RectDv::*edge>
int32_t edgeOfUpdate(YcView& view) {
  return view.getUpdtRegionDv().*edge;
}

int32_t commonZoomOf(YcView& view) { return toZoomSteps(view.getCanvas().getZoom()); }
int32_t backgroundOf(YcView& view) { return view.getCanvas().getBackgroundColorIndex(); }

// The background colour can only be read here. Parent views add the setter in their own table and
// still find the getter in this one.
constexpr AttributeRows kWindowViewRows = attributes({
    gets<commonZoomOf>(ViewAttr::zoom),
    gets<stepsOfFactor<&KlCanvas::getZooms, &Factors::x>>(ViewAttr::horizontalZoom),
    gets<stepsOfFactor<&KlCanvas::getZooms, &Factors::y>>(ViewAttr::verticalZoom),
    gets<stepsOfFactor<&KlCanvas::getScale, &Factors::x>>(ViewAttr::horizontalScale),
    gets<stepsOfFactor<&KlCanvas::getScale, &Factors::y>>(ViewAttr::verticalScale),
    gets<stepsOfFactor<&KlCanvas::getFactors, &Factors::x>>(ViewAttr::horizontalFactor),
    gets<stepsOfFactor<&KlCanvas::getFactors, &Factors::y>>(ViewAttr::verticalFactor),
    gets(ViewAttr::width, [](YcView& view) { return view.getCanvas().getRectDv().width; }),
    gets(ViewAttr::height, [](YcView& view) { return view.getCanvas().getRectDv().height; }),
    gets<edgeOfUpdate<&RectDv::x1>>(ViewAttr::updateLeft),
    gets<edgeOfUpdate<&RectDv::y1>>(ViewAttr::updateTop),
    gets<edgeOfUpdate<&RectDv::x2>>(ViewAttr::updateRight),
    gets<edgeOfUpdate<&RectDv::y2>>(ViewAttr::updateBottom),
    gets<backgroundOf>(ViewAttr::backgroundColor),
    sets<&YcView::setRepaintOptions>(ViewAttr::repaintOptions),
    gets(ViewAttr::stored1168,
         [](YcView& view) { return view.getCanvas().has(KlCanvas::stored1168); }),
    answers<Result::notAvailable>(ViewAttr::deviceContext).numberForm(),
    answers<Result::ok>(ViewAttr::ignored66),
    answers<Result::ok>(ViewAttr::ignored1315),
    readsAs<0>(ViewAttr::zero66),
});

// ---- Parent views

constexpr AttributeRows kParentViewRows = attributes({
    sets(ViewAttr::zoomBy,
         [](YcView& view, int32_t steps) {
           KlCanvas& canvas = view.getCanvas();
           // The steps work on the current zoom, not in its place: at a zoom of 2.0, steps that
           // stand for 1.5 lead to 3.0. The lower limit of 1 keeps out zero and negative steps.
           // zoomTo below the attribute of that name sets the zoom outright.
           canvas.zoomTo(canvas.getZoom() * zoomOf(steps));
         })
        .atLeast<1>(),
    sets(ViewAttr::zoomTo,
         [](YcView& view, int32_t steps) { view.getCanvas().setZoom(zoomOf(steps)); })
        .atLeast<1>(),
    sets(ViewAttr::backgroundColor,
         [](YcView& view, int32_t color) {
           // The colour is stored before the canvas is invalidated, so that the repaint already
           // uses it.
           view.getCanvas().setBackgroundColorIndex(color);
           view.getCanvas().invalidateRectDv({});
         }),
    sets<&YcParentView::addChild>(ViewAttr::addChild),
    sets<&YcParentView::removeChild>(ViewAttr::removeChild),
    gets<&YcParentView::getFirstChild>(ViewAttr::firstChild),
    gets<&YcParentView::getNextChild>(ViewAttr::nextChild),
    value<&YcParentView::paintsBackground>(ViewAttr::paintsBackground).onOff(),
    readsAs<0>(ViewAttr::zero69),
});

// The base is defined further down, outside the unnamed namespace; here just its address is
// needed.
constexpr Attributes kParentView{.rows = kParentViewRows, .base = &kWindowViewAttributes};

// ---- Previews

ChartOutput& outputOf(const YcView& view) {
  // A view can exist without a chart. The refusal keeps the next line from following a null
  // pointer, so callers can use the result without a test.
  if (!view.getChart()) refuse(Result::noChart);
  return view.getChart()->output();
}

// Pages are known once there is an output, so reading this attribute may have to prepare one
// first. If that fails the count is 0, and getPages is not asked.
template <Axis axis>
int32_t countPreviewPages(YcPreView& view) {
  return outputOf(view).ensureOutput() ? outputOf(view).getPages()[axis] : 0;
}

// Each attribute changes one part of the area, and the other three are passed as −1. A width of
// 300 arrives as 300 with x, y and height at −1.
template <int32_t AreaDv::*part>
void setPreviewArea(YcPreView& view, int32_t value) {
  AreaDv area{-1, -1, -1, -1};
  area.*part = value;
  view.getCanvas().setArea(area);
}

template <int32_t RectDv::*edge>
int32_t edgeOfPreview(YcPreView& view) {
  return view.getPreviewArea().*edge;
}

// Index 0 gives x1, 1 gives y1, 2 gives x2 and 3 gives y2. The array has no range check of its
// own, so the index must lie between 0 and 3.
int32_t edgeAt(const auto& rect, RangeIndex side) {
  return std::array{rect.x1, rect.y1, rect.x2, rect.y2}[side.value];
}

// The page to show is set by row and column, but both read as 0 whatever was set. Counts, by
// contrast, come from the output and need a chart.
constexpr AttributeRows kPreviewRows = attributes({
    gets<&YcView::getKind>(ViewAttr::kind),
    kViewWindow,
    answers<Result::notAvailable>(ViewAttr::window).numberForm(),
    kNoDeviceContext,
    kPainterOption,
    sets<setPreviewArea<&AreaDv::x>>(ViewAttr::areaX),
    sets<setPreviewArea<&AreaDv::y>>(ViewAttr::areaY),
    sets<setPreviewArea<&AreaDv::width>>(ViewAttr::areaWidth),
    sets<setPreviewArea<&AreaDv::height>>(ViewAttr::areaHeight),
    value(
        ViewAttr::pageRow, [](YcPreView& view, int32_t row) { view.page.row = row; },
        [](YcPreView&) { return 0; }),
    value(
        ViewAttr::pageColumn, [](YcPreView& view, int32_t column) { view.page.column = column; },
        [](YcPreView&) { return 0; }),
    sets(ViewAttr::paperColor,
         [](YcPreView& view, int32_t color) {
           // The colour has to be in place before refit, which then works with the new one.
           view.getCanvas().setBackgroundColorIndex(color);
           view.refit();
         }),
    gets<backgroundOf>(ViewAttr::paperColor),
    sets(ViewAttr::endOutput, [](YcPreView& view) { outputOf(view).endOutput(); }),
    canvasFlag<KlCanvas::stored1168>(ViewAttr::stored1168),

    gets<commonZoomOf>(ViewAttr::previewZoom),
    gets<countPreviewPages<Axis::row>>(ViewAttr::pageRows),
    gets<countPreviewPages<Axis::column>>(ViewAttr::pageColumns),
    gets(ViewAttr::outputZoom,
         [](YcPreView& view) { return toZoomSteps(outputOf(view).getOutputZoom()); }),
    gets<edgeOfPreview<&RectDv::x1>>(ViewAttr::updateLeft),
    gets<edgeOfPreview<&RectDv::y1>>(ViewAttr::updateTop),
    gets<edgeOfPreview<&RectDv::x2>>(ViewAttr::updateRight),
    gets<edgeOfPreview<&RectDv::y2>>(ViewAttr::updateBottom),
    gets(ViewAttr::printableArea,
         [](YcPreView& view, RangeIndex side) { return edgeAt(view.getPrintableArea(), side); }),
    gets(ViewAttr::pageArea,
         [](YcPreView& view, RangeIndex side) { return edgeAt(view.getPageAreaWd(), side); }),
    gets(ViewAttr::pageAreaPixels,
         [](YcPreView& view, RangeIndex side) { return edgeAt(view.getPageAreaDv(), side); }),

    answers<Result::notAvailable>(ViewAttr::unavailable82),
    readsAs<0>(ViewAttr::zero20),
    readsAs<0>(ViewAttr::zero94),
    readsAs<0>(ViewAttr::zero108),
});

// Setting an attribute that the table lacks is accepted without effect, whereas an unknown pointer
// attribute is an error.
constexpr Attributes kPreview{.rows = kPreviewRows,
                              .base = nullptr,
                              .unknownSet = Result::ok,
                              .unknownPointer = Result::unknownAttribute};

// The object must be a view, and its kind alone picks the table. A kind without a case falls out
// of the switch and is refused, so a new kind needs a case here. No return follows because refuse
// does not come back.
const Attributes& attributesOfView(KlObject& object) {
  switch (objectAs<YcView>(object).getKind()) {
    case ViewKind::chart:
      return kChartViewAttributes;
    case ViewKind::draw:
      return kPlainViewAttributes;
    case ViewKind::parent:
      return kParentView;
    case ViewKind::preview:
      return kPreview;
  }
  refuse(Result::wrongViewKind);
}

}  // namespace

// Defined outside the unnamed namespace because other tables take it as their base by address.
constexpr Attributes kPlainViewAttributes{.rows = kPlainViewRows, .base = nullptr};
// Rows missing here are looked for among the plain ones, which is how a window view still answers
// for its kind or its markings.
constexpr Attributes kWindowViewAttributes{.rows = kWindowViewRows, .base = &kPlainViewAttributes};

}  // namespace api

YC_ATTRIBUTE_FUNCTIONS(View, api::attributesOfView)
YC_POINTER_FUNCTIONS(View, api::attributesOfView)
