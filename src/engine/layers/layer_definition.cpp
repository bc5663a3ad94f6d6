/*
 * Holds what one layer looks like and where its dates come from, and keeps the chart up to date
 * when that changes. Height and vertical offset have the rows measured anew; the other setters
 * here repaint the bars that usersOf finds, or the whole chart when there are too many. Nothing is
 * updated while useCount_ is 0. Copying uses some of the setters so that the same updates follow,
 * and fields both reads and writes the stored form, in which later values carry the date since
 * when they are there.
 */
#include "engine/layers/layer_definition.h"

#include <algorithm>
#include <array>
#include <vector>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/copy_map.h"
#include "engine/core/handles.h"
#include "engine/core/project/project.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_format.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"
#include "vocabulary/layer_figures.h"

namespace engine {
namespace {

// Files keep a shape as its place in this list.
constexpr std::array kStoredShapes{
    LayerShape::rectangle,           LayerShape::triangleTopLeft,  LayerShape::triangleLeft,
    LayerShape::triangleBottomLeft,  LayerShape::triangleTopRight, LayerShape::triangleRight,
    LayerShape::triangleBottomRight, LayerShape::summaryBar1,      LayerShape::summaryBar2,
    LayerShape::summaryBar3,         LayerShape::summaryBar4};

// Stops the build when a rectangle figure with a number below kCornersFactor is missing from the
// list or is there twice, as its place could then not stand for it.
static_assert(std::ranges::all_of(vocabulary::kLayerFigures, [](const auto& figure) {
  return figure.kind != LayerKind::rectangle || figure.number >= vocabulary::kCornersFactor ||
         std::ranges::count(kStoredShapes, LayerShape{figure.number}) == 1;
}));

void shapeField(Fields f, LayerShape& shape) {
  // A shape outside the list gets 11, one past the last place; 11 or more reads back as a
  // rectangle.
  std::size_t index = std::ranges::find(kStoredShapes, shape) - kStoredShapes.begin();
  f.u8(index);
  shape = index < kStoredShapes.size() ? kStoredShapes[index] : LayerShape::rectangle;
}

// Entries had 32 bits while a node had only one container.
void entryField(Fields f, DataField& field) {
  if (f.since(10, 12, 1998).absent()) {
    f.i32(field.entry);
  } else {
    f.i16(field.entry);
  }
}

constexpr bool isBasicSymbol(int32_t type) {
  return (type >= 0 && type <= 10) || (type >= 32 && type <= 42);
}
// From here on setSymbolType stores the number without looking it up and leaves the user symbol
// alone.
constexpr int32_t kFirstGroupedSymbol = 100001;

YcProject* projectOf(const YcLayerDef& definition) {
  const YcChart* const chart = definition.getChart();
  return chart ? chart->getProject() : nullptr;
}

// The placed bars that show a layer, as they are now.
std::vector<Ref<YcCompoundObj>> usersOf(const YcLayerDef& definition, const YcChart& chart) {
  // The list holds references of its own, so the bars stay alive while the caller updates them.
  std::vector<Ref<YcCompoundObj>> users;
  for (const YcBand* column : chart.getRaster().bands(Axis::column)) {
    if (!column->is(BandType::time)) continue;
    for (const Ref<YcGraphObject>& object : column->getObjects()) {
      YcCompoundObj* const bar = asBar(object.get());
      if (bar && bar->findLayerObj(&definition)) users.emplace_back(bar);
    }
  }
  return users;
}

}  // namespace

YcLayerDef::YcLayerDef(KlSystem* system, LayerKind kind) : KlRObj(system), layerType(kind) {
  if (kind == LayerKind::rectangle) nonWorkShape = NonWorkShape::line;
}

YcLayerDef::~YcLayerDef() noexcept = default;

YcBarChart* YcLayerDef::getChart() const { return ownerOf<YcBarChart>(*this); }

void YcLayerDef::setHeight(int32_t height) {
  if (std::exchange(height_, height) != height) recalcRowsOfUsers();
}

void YcLayerDef::setVerticalOffset(int32_t offset) {
  if (std::exchange(verticalOffset_, offset) != offset) recalcRowsOfUsers();
}

void YcLayerDef::recalcRowsOfUsers() {
  YcBarChart* const chart = useCount_ > 0 ? getChart() : nullptr;
  if (!chart) return;
  // Has to come before the rows are measured: YcLayerFormat::getHeightReach reuses its last result
  // as long as the stamp is the same.
  chart->advanceChangeStamp();
  if (!chart->isLayoutSuspended()) chart->getRaster().recalcBands(Axis::row);
  chart->invalidateAll();
}

void YcLayerDef::setDrawingPriority(int8_t priority) {
  if (std::exchange(drawingPriority_, priority) == priority) return;
  YcBarChart* const chart = useCount_ > 0 ? getChart() : nullptr;
  if (!chart) return;
  for (const Ref<YcCompoundObj>& bar : usersOf(*this, *chart)) {
    bar->resortLayer(*this);
    chart->invalidateGraphObject(bar.get());
  }
}

void YcLayerDef::invalidateUsers() {
  YcBarChart* const chart = useCount_ > 0 ? getChart() : nullptr;
  if (!chart) return;
  constexpr int tooManyToVisit = 500;
  // With 500 uses or more, or while drawing is suspended, no bar is looked up and the whole chart
  // is marked instead.
  const bool visits = useCount_ < tooManyToVisit && !chart->isDrawingSuspended();
  const auto users = visits ? usersOf(*this, *chart) : std::vector<Ref<YcCompoundObj>>{};
  std::vector<UpdateBox> before;  // as they were measured last
  for (const Ref<YcCompoundObj>& bar : users) before.push_back(bar->getUpdateBox());
  // The boxes above must be taken before this and those below after it, or a change of size would
  // go unnoticed.
  chart->advanceChangeStamp();
  if (!visits) chart->invalidateAll();
  for (std::size_t i = 0; i < users.size(); ++i) {
    // A bar that shrank or moved leaves paint outside its new box, so the old one is repainted as
    // well.
    if (users[i]->getUpdateBox().box != before[i].box) {
      chart->invalidateRectWd(before[i].box, before[i].lineWidth, true);
    }
    chart->invalidateGraphObject(users[i].get());
  }
}

void YcLayerDef::setHilite(YcHilite* hilite) {
  hilite_ = hilite;
  invalidateUsers();
}

void YcLayerDef::setNonWorkHilite(YcHilite* hilite) {
  nonWorkHilite_ = hilite;
  invalidateUsers();
}

void YcLayerDef::setLabelFormat(YcLayerFormat* format) {
  labelFormat_ = format;
  invalidateUsers();
}

void YcLayerDef::setGraphicObject(KlFreeObject* object) {
  graphic_ = object;
  invalidateUsers();
}

void YcLayerDef::setUserSymbol(YcUserSymbol* symbol) {
  userSymbol_ = symbol;
  invalidateUsers();
}

void YcLayerDef::setSymbolType(int32_t type) {
  if (isBasicSymbol(type)) {
    // Going to a built-in number from one of another kind drops the user symbol, while going from
    // 1 to 5 keeps one given by setUserSymbol.
    if (!isBasicSymbol(symbolType_)) userSymbol_ = nullptr;
  } else if (type < kFirstGroupedSymbol) {
    YcProject* const project = projectOf(*this);
    KlObject* const found =
        project ? project->findObject(YcUserSymbol::classId, {type, {}}) : nullptr;
    auto* const symbol = dynamic_cast<YcUserSymbol*>(found);
    // This is also the way out for a layer in no chart, which has no project to search.
    if (!symbol) return;
    userSymbol_ = symbol;
  }
  symbolType_ = type;
  invalidateUsers();
}

YcLayerDef* YcLayerDef::getContinuationLayer(BarEnd end) const {
  if (const auto& own = end == BarEnd::left ? leftContinuation_ : rightContinuation_) {
    return own.get();
  }
  YcBarChart* const chart = getChart();
  return chart ? &chart->getContinuationDef(end) : nullptr;
}

void YcLayerDef::setContinuationLayer(BarEnd end, YcLayerDef* symbolLayer) {
  Ref<YcLayerDef>& own = end == BarEnd::left ? leftContinuation_ : rightContinuation_;
  if (std::exchange(own, symbolLayer) != symbolLayer) invalidateUsers();
}

bool YcLayerDef::showsContinuation() const {
  if (continuationSymbols != Continuation::byChart) return continuationSymbols == Continuation::on;
  const YcBarChart* const chart = getChart();
  return chart && chart->barSettings.continuationSymbols;
}

void YcLayerDef::dropReferences() {
  leftContinuation_ = rightContinuation_ = nullptr;
  graphic_ = nullptr;
}

void YcLayerDef::copyAttributesFrom(const YcLayerDef& source, const CopyMap* copies) {
  if (&source == this) return;
  // Within one chart formats and highlights are shared as they are. For another chart their
  // counterparts come from copies; without copies they become null, which for these highlights
  // means the default one.
  const auto counterpart = [&]<class T>(T* original) -> T* {
    if (source.getChart() == getChart()) return original;
    return copies ? copies->copyOf(original) : nullptr;
  };
  labelFormat_ = counterpart(source.labelFormat_.get());
  hilite_ = counterpart(source.hilite_.get());
  nonWorkHilite_ = counterpart(source.nonWorkHilite_.get());
  // Assigns just the LayerSettings part; layerType and snapToWorkTime lie outside it and stay.
  static_cast<LayerSettings&>(*this) = source;
  if (layerType == source.layerType) copySymbolFrom(source);
  // These go through the setters so that rows are measured and layers sorted again where a value
  // differs. The members set directly above rely on the call of invalidateUsers at the end.
  setHeight(source.height_);
  setVerticalOffset(source.verticalOffset_);
  setDrawingPriority(source.drawingPriority_);
  invalidateUsers();
}

// User symbols and pictures belong to the project, boxes and nodes to one chart.
void YcLayerDef::copySymbolFrom(const YcLayerDef& source) {
  symbolType_ = source.symbolType_;
  horizontalRefOffset = source.horizontalRefOffset;
  verticalRefOffset = source.verticalRefOffset;
  shape = source.shape;

  const YcProject* const project = projectOf(*this);
  const bool sameProject = project && project == projectOf(source);
  const auto* const named = dynamic_cast<const KlRObj*>(source.graphic_.get());
  // A graphic owned by a project may go to any layer of that project; another one is kept just
  // within its chart. A null graphic takes the second way and stays null.
  const bool ofProject = named && ownerOf<YcProject>(*named);
  userSymbol_ = sameProject ? source.userSymbol_ : nullptr;
  graphic_ =
      (ofProject ? sameProject : getChart() == source.getChart()) ? source.graphic_ : nullptr;
}

// Files keep the graphic in a container.
void YcLayerDef::graphicFields(Fields& f) {
  Ref<YcFreeRectOC> container;
  if (!f.loading()) {
    container = make<YcFreeRectOC>(getSystem(), PointWd{}, SizeWd{1000, 1000});
    container->setFreeObject(graphic_.get());
  }
  f.since(28, 3, 1996).ref(container).i32(horizontalRefOffset).i32(verticalRefOffset);
  if (f.loading() && container) {
    // The container may still be unfilled when its reference is read, so the graphic is fetched
    // once loading is done. The captured reference keeps the container until then.
    f.archive().whenLoaded([this, container] { graphic_ = container->getFreeObject(); });
  }
}

// The order of the calls is the order in the file and must stay the same for reading and writing.
// A new value goes to the end with a date of its own, so that older files can still be read.
void YcLayerDef::fields(Fields& f) {
  f.i8(layerType).ref(labelFormat_);
  hilite_.fields(f);
  f.i32(height_).i32(verticalOffset_);
  entryField(f, startDateField);
  entryField(f, endDateField);
  f.i8(drawingPriority_);
  if (f.since(6, 5, 1998).absent()) {
    f.i8(symbolType_);
  } else {
    f.i32(symbolType_);
  }
  if (!f.since(26, 3, 1994).absent()) {
    entryField(f, durationField);
    KlRObj::fields(f);
  }
  f.since(23, 11, 1994).i32(legendSampleWidth).i32(legendOffsetX);
  f.since(22, 8, 1995).i32(hotRegionWidth).i32(drawZeroLength);
  // The constructor gives rectangles a line, but a file too old to have this value means empty, so
  // that is set before reading.
  if (f.loading()) nonWorkShape = NonWorkShape::empty;
  nonWorkHilite_.fields(f.since(6, 9, 1995));
  f.since(6, 9, 1995).u8(nonWorkShape);
  f.since(1, 2, 1996).ref(userSymbol_);
  graphicFields(f);
  entryField(f.since(15, 6, 1998), completionField);
  f.since(15, 6, 1998).i32(completionInWorkTime);
  f.since(1, 10, 1998).ref(leftContinuation_).ref(rightContinuation_).i32(continuationSymbols);
  for (DataField* field : {&startDateField, &endDateField, &durationField, &completionField}) {
    f.since(10, 12, 1998).i16(field->container);
  }
  // The file holds the opposite of snapToWorkTime. Starting from the present value leaves it as it
  // is where the file has none.
  bool keepsDates = !snapToWorkTime;
  f.since(27, 3, 2000).i32(keepsDates);
  snapToWorkTime = !keepsDates;
  shapeField(f.since(19, 7, 2000), shape);
  f.since(10, 3, 2005).i32(noColourMarking);
  f.since(22, 6, 2010).u8(cornerMask).i32(cornerRadius);
  for (DataField* field : {&lowerLimitField, &upperLimitField}) {
    f.since(22, 6, 2010).i16(field->container).i16(field->entry);
  }
  f.since(15, 7, 2014).i32(leftNotched).i32(rightNotched);
}

}  // namespace engine
