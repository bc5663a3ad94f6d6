/*
 * Collects the layers that a chart's bars show, keeps one of each look and gathers them into
 * groups, each of which becomes a text and a drawn sample in a box's format. The constructor does
 * the collecting and fixes the grid, so later changes to the bars do not reach a finished legend.
 * The box must be given the layout string before buildLegend, which fills the fields that this
 * string names. The format then points at nodes that the legend owns, so the legend empties the
 * format before those nodes go.
 */
#include "app/appearance/legend/legend.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

#include "app/appearance/box.h"
#include "app/appearance/formats/format.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/tables/table.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/texts/color_text.h"
#include "app/elements/engine_context.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/settings/border/legend_data.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/text_entries.h"
#include "platform/graphics/color.h"
#include "wrapper/chart.h"
#include "wrapper/core/put_back.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace app {
namespace {

constexpr int kInvisibleSymbol = 101000;
constexpr int kRegularStyle = 1;  // bold, italic and so on are added to it

// Lengths in 1/100 mm.
constexpr int kNarrowMargin = 100;
constexpr int kWideMargin = 200;
constexpr int kSpacerWidth = 10;
constexpr int kSampleInset = 800;

constexpr int kMostTextLines = 20;
constexpr int kTitleText = 13248;  // by which the application knows it

// Grey 127 still counts as dark, 128 no longer does.
bool isDark(uint32_t color) { return platform::greyOf(color) < 128; }

// The text colour of the rows in the left table; white when there is no such table or it has no
// list format.
uint32_t inkOfRows(RyBarChart& chart) {
  constexpr uint32_t kWhite = 0xFFFFFFFF;
  const RyTable* const table = chart.getTableHandler().getCurrentTable(RyTablePosition::left);
  const RyFormat* const rows = table ? table->getStandardListFormat() : nullptr;
  return rows ? KlBATool::getGFCOLOR(rows->getString(RyFormat::kAllForegroundColor), kWhite)
              : kWhite;
}

using LayersBelow = std::unordered_map<const GfLayer*, const GfLayer*>;

bool isSymbol(const GfLayer& layer) { return layer.get(LayerAttr::kind) == LayerKind::symbol; }

// What tells the items of one layer apart. Bars that differ only in their height, their place or
// their label have the same.
using ItemLook = std::tuple<const RyLayerBase*, Text, const GfObject*, int, Text>;

// The highlight is compared by its address, so two highlights with equal contents still make two
// items. The symbol number counts only for symbols; for bars it is 0, so a leftover value there
// cannot split them.
ItemLook lookOf(const RyLayer& layer) {
  return {&layer.getLayerBase(), layer.getLegendName(), layer.get(LayerAttr::hilite),
          isSymbol(layer) ? layer.get(LayerAttr::symbol) : 0, layer.getGraphicsFileName()};
}

int alphaOf(RyBarChart& chart, const GfLayer& layer) {
  const GfHighlight* const look = layer.get(LayerAttr::hilite);
  const int color = look ? look->get(HighlightAttr::patternBackgroundColor) : int{Color::none};
  return platform::alphaOf(chart.getClient().getGFCOLOR(color));
}

// What a bar shows below a translucent layer; null for others. Its topmost layer comes first.
const GfLayer* findLayerBelow(RyBarChart& chart, const GfLayer& layer,
                              const std::vector<GfLayer*>& layersOfBar) {
  // Symbols are treated as opaque. An alpha of 255 hides what lies below and one of 0 shows
  // nothing of its own, so only 1 to 254 leads to a search.
  const int alpha = isSymbol(layer) ? 255 : alphaOf(chart, layer);
  if (alpha == 0 || alpha == 255) return nullptr;
  // Only an opaque bar that starts at the same date field can shine through over the whole sample.
  const auto isSeenBelow = [&](const GfLayer* other) {
    return other->get(LayerAttr::startDateField) == layer.get(LayerAttr::startDateField) &&
           !isSymbol(*other) && alphaOf(chart, *other) == 255;
  };
  // The search starts at the layer itself and goes down, so bars above it are never found. With A
  // opaque, B at alpha 128 and C opaque, from the top, B gets C and not A. B cannot find itself,
  // as its own alpha is not 255.
  const auto below =
      std::find_if(std::ranges::find(layersOfBar, &layer), layersOfBar.end(), isSeenBelow);
  return below == layersOfBar.end() ? nullptr : *below;
}

// In the order in which the bars show them first, which holds among those without a map.
std::vector<RyLayer*> collectLegendLayers(RyBarChart& chart, LayersBelow& below) {
  std::vector<RyLayer*> layers;
  // Two filters follow each other: this one skips a layer object that an earlier node has shown
  // already, the looks skip other objects that would give the same item.
  std::unordered_set<const GfLayer*> seen;
  std::set<ItemLook> looks;
  const EngineContext context = chart.context();
  for (const GfNode* node : chart.nodes().getNodesInChart()) {
    const std::vector<GfLayer*> layersOfBar =
        node->in(chart.getGfChart()).getAll(ChartNodeAttr::firstLayer, ChartNodeAttr::nextLayer);
    for (GfLayer* one : layersOfBar) {
      // The insertion comes before the cast, so a layer is examined only at the first node that
      // shows it. That node also decides its name and what lies below it.
      auto* layer = seen.insert(one).second ? dynamic_cast<RyLayer*>(one) : nullptr;
      if (!layer || !layer->getLayerBase().isVisibleInLegend()) continue;
      if (isSymbol(*layer) && layer->get(LayerAttr::symbol) == kInvisibleSymbol) continue;
      // The name is part of the look, so the copy has to be named before lookOf reads it.
      chart.getLayerHandler().nameCopyAfter(context, *layer, *node);
      if (!looks.insert(lookOf(*layer)).second) continue;
      layers.push_back(layer);
      // The lower layer is recorded even if its own definition is hidden in the legend, because it
      // is part of how the upper one looks.
      if (const GfLayer* lower = findLayerBelow(chart, *layer, layersOfBar)) below[layer] = lower;
    }
  }
  return layers;
}

// Group number 0 stands for no group, so each such layer gets a group of its own. For the numbers
// 0, 5, 0, 5 the places are 0, 1, 2, 1, which gives three groups with the second and fourth layer
// together.
std::vector<std::vector<RyLayer*>> formLayerGroups(RyBarChart& chart, LayersBelow& below) {
  std::vector<std::vector<RyLayer*>> groups;
  std::unordered_map<int, std::size_t> placeOfGroup;
  for (RyLayer* layer : collectLegendLayers(chart, below)) {
    const int number = layer->getLayerBase().getInt(RyLayerBase::kLegendGroup);
    const std::size_t place =
        number == 0 ? groups.size() : placeOfGroup.try_emplace(number, groups.size()).first->second;
    if (place == groups.size()) groups.emplace_back();
    groups[place].push_back(layer);
  }

  // The rank of each definition in the layer handler, counted from 0; both sorts below use it.
  std::unordered_map<const RyLayerBase*, int> places;
  for (const RyLayerBase& definition : chart.getLayerHandler()) {
    places.emplace(&definition, static_cast<int>(places.size()));
  }
  const auto placeOf = [&](const RyLayer* layer) { return places[&layer->getLayerBase()]; };
  for (std::vector<RyLayer*>& group : groups) {
    // Lowest priority first; of equal ones the later definition comes first. Definitions 0 and 2
    // with priority 10 have the keys (10, 0) and (10, -2), so 2 stands before 0, and the text
    // comes from 0.
    std::ranges::stable_sort(group, {}, [&](const RyLayer* layer) {
      return std::pair(layer->get(LayerAttr::drawingPriority), -placeOf(layer));
    });
  }
  // This has to follow the sorting within the groups, since it takes the first layer of each.
  // Groups with equal keys stay in the order in which the bars show them.
  std::ranges::stable_sort(groups, {}, [&](const auto& group) {
    return std::pair(placeOf(group.front()), group.front()->getLegendPlaces());
  });
  return groups;
}

// A text given in the definition goes before the layer's own name, so copies of one definition all
// show that text.
const Text& legendTextOf(const std::vector<RyLayer*>& group) {
  const RyLayer& top = *group.back();
  const Text& given = top.getLayerBase().getLegendtext();
  return given.empty() ? top.getLegendName() : given;
}

// The dates of a group's layers are spread evenly over the sample, in the order of their fields.
std::map<int, int> spreadDateFields(const std::vector<RyLayer*>& group, int width) {
  // The map sorts by field number and holds a field once, however many layers use it. A symbol has
  // one date only, so its end field is left out.
  std::map<int, int> places;
  for (const RyLayer* layer : group) {
    places[layer->get(LayerAttr::startDateField)] = 0;
    if (!isSymbol(*layer)) places[layer->get(LayerAttr::endDateField)] = 0;
  }
  const int gaps = static_cast<int>(places.size()) - 1;
  int index = 0;
  // Three fields on a width of 3000 leave two gaps and get 0, 1500 and 3000. A single field goes
  // to the middle, which also avoids a division by zero.
  for (auto& [field, place] : places) place = gaps > 0 ? index++ * (width / gaps) : width / 2;
  return places;
}

}  // namespace

// The node ends first, then its layers, then what those use.
struct RyLegend::Sample {
  std::vector<std::unique_ptr<GfHighlight>> highlights;
  std::vector<std::unique_ptr<GfLayer>> layers;
  std::unique_ptr<GfLegendNode> node;
};

// formLayerGroups fills below_ while groups_ is being initialised, so below_ must stay declared
// before groups_.
RyLegend::RyLegend(RyBarChart& chart, const RyLegendData& settings)
    : chart_(chart), settings_(settings), groups_(formLayerGroups(chart, below_)) {
  std::optional<int> maxRows = settings.getMaxRows(), maxColumns = settings.getMaxColumns();
  // A fixed number of rows drops the limit on columns, and the other way round, so that no item is
  // cut off by the dropped one. Any other arrangement keeps both limits and may leave items out.
  if (settings.getArrangement() == LegendArrangement::fixedToRows) maxColumns.reset();
  if (settings.getArrangement() == LegendArrangement::fixedToColumns) maxRows.reset();
  grid_ = arrangeLegendItems(static_cast<int>(groups_.size()), maxRows, maxColumns);
  // The texts have the same indices as the groups; fillCell relies on that.
  for (const LayerGroup& group : groups_) texts_.push_back(legendTextOf(group));
}

// The members are destroyed only after this body, so the format lets go of the sample nodes while
// they still exist. Without a successful start of buildLegend there is no box to empty.
RyLegend::~RyLegend() {
  if (!box_) return;
  putBack([this] {
    const foundation::MemoryReserve::Use memory(reserve_);
    box_->resetFormat();
  });
}

bool RyLegend::isTitleShown() const {
  return settings_.isLegendTitleVisible() && !settings_.getLegendTitle().empty();
}

LegendStyle RyLegend::getStyle() const {
  return settings_.isLayerLegendClassical() ? LegendStyle::classical : LegendStyle::textAboveSample;
}

// buildLegend asks for the style and the title again, so the settings must not change between the
// two calls; otherwise it would address fields that this layout does not name.
Text RyLegend::getLayoutString() const {
  return makeLegendLayout(grid_, getStyle(), isTitleShown());
}

void RyLegend::buildLegend(RyBox& box, int width) {
  if (groups_.empty()) return;
  box_ = &box;
  GfFormat& format = box.getFormat();
  const int widest = settings_.getMaxLayerWidth();
  // A column gets its share of the width, but no more than the largest sample width. With 12000
  // for 4 columns and a limit of 5000 it is 3000; for 2 columns the share of 6000 is cut to 5000.
  const int fieldWidth = width < 1 ? widest : std::min(width / grid_.columns, widest);

  // The layout may have no spacer, one without a number or one for each row, so they are found by
  // their prefix.
  for (const Text& name : format.fieldNames()) {
    if (name.starts_with(kLegendSpacerPrefix))
      format.field(name).set(FieldAttr::width, kSpacerWidth);
  }
  if (isTitleShown()) fillTitle(format, (width < 1 ? grid_.columns * widest : width) / 2);
  // This runs over the cells and not the items, because the layout also has fields for the empty
  // cells at the end of the last row, and these need the same width to keep the columns aligned.
  for (int index = 0; index < grid_.cells(); ++index) fillCell(format, index, fieldWidth);
}

void RyLegend::fillTitle(GfFormat& format, int width) const {
  const bool classical = getStyle() == LegendStyle::classical;
  setFieldFont(chart_, format, kLegendTitleField, settings_.getLegendTitleFont());
  AspectOf<FieldAttr> title = format.field(kLegendTitleField);
  title.set(FieldAttr::horizontalAlignment,
            classical ? HorizontalAlignment::left : HorizontalAlignment::center);
  title.set(FieldAttr::verticalAlignment, VerticalAlignment::center);
  // The general margin is set first, so that the single ones after it keep their values.
  title.set(FieldAttr::allMargins, classical ? kNarrowMargin : 0);
  title.set(FieldAttr::topMargin, kWideMargin);
  title.set(FieldAttr::bottomMargin, kWideMargin);
  if (!classical) title.set(FieldAttr::width, width);
  // The settings' text is only the starting value; what the variable holds after the call is
  // shown.
  Text text = settings_.getLegendTitle();
  chart_.getGlobalDataHolder().getTextEntryHandler()->retrieveSuppliedText(TextContext::legend,
                                                                           kTitleText, text);
  title.set(FieldAttr::constantText, text);
}

// The index counts from 0, the field names from 1: index 0 fills T1 and L1.
void RyLegend::fillCell(GfFormat& format, int index, int width) {
  const bool classical = getStyle() == LegendStyle::classical;
  AspectOf<FieldAttr> text = format.field(legendTextField(index + 1));
  AspectOf<FieldAttr> sample = format.field(legendSampleField(index + 1));
  text.set(FieldAttr::width, width);
  text.set(FieldAttr::allMargins, classical ? kNarrowMargin : 0);
  sample.set(FieldAttr::allMargins, classical ? kNarrowMargin : 0);
  if (classical) {
    text.set(FieldAttr::bottomMargin, kWideMargin);
    text.set(FieldAttr::rightMargin, kWideMargin);
  } else {
    // The margins of the settings go around the legend; between its rows they are limited.
    const auto margin = [](int set, bool outer) {
      // With a top margin of 500 and 3 columns, cells 0 to 2 get 500 and those from cell 3 on get
      // 200.
      return outer ? set : std::min(set, kWideMargin);
    };
    text.set(FieldAttr::topMargin, margin(settings_.getTopMargin(), index < grid_.columns));
    sample.set(FieldAttr::bottomMargin,
               margin(settings_.getBottomMargin(), index >= grid_.cells() - grid_.columns));
  }
  // An empty cell needs its width and margins only. This also keeps the index within texts_ and
  // groups_, since the grid never has more items than there are groups.
  if (index >= grid_.items) return;

  setFieldFont(chart_, format, legendTextField(index + 1), settings_.getLegendFont());
  text.set(FieldAttr::wordWrap, true);
  text.set(FieldAttr::maxLineCount, kMostTextLines);
  text.set(FieldAttr::verticalAlignment, VerticalAlignment::top);
  text.set(FieldAttr::horizontalAlignment,
           classical ? HorizontalAlignment::left : HorizontalAlignment::center);
  text.set(FieldAttr::constantText, texts_[index]);
  sample.set(FieldAttr::horizontalAlignment, HorizontalAlignment::center);
  sample.set(FieldAttr::verticalAlignment, VerticalAlignment::top);
  // In a column of 5000 the sample is 4200 wide; in one of 500 it gives up a fifth and is 400
  // wide.
  const int inset = width < kSampleInset ? width / 5 : kSampleInset;
  sample.set(FieldAttr::legendNode, &makeSample(groups_[index], width - inset));
}

// Draws on copies, so the layers of the bars stay as they are. The copies belong to the box's
// chart, which can differ from chart_, and samples_ keeps them alive as long as the format refers
// to them.
GfNode& RyLegend::makeSample(const LayerGroup& group, int width) {
  GfChart& chart = box_->getChart();
  GfSystem& system = chart_.getGlobalDataHolder().getGfSystem();
  Sample& sample = *samples_.emplace_back(std::make_unique<Sample>());
  sample.node = std::make_unique<GfLegendNode>(chart_.getGfProject());
  const std::map<int, int> places = spreadDateFields(group, width);
  const bool alone = group.size() == 1;
  std::vector<const GfLayer*> shown(group.begin(), group.end());
  const auto lower = below_.find(group.front());
  // Only a layer that stands alone shows what lies below it; in a group the other layers already
  // fill the sample.
  const GfLayer* const below = alone && lower != below_.end() ? lower->second : nullptr;
  // The loop runs backwards, so the last entry is added first and the opaque bar comes before the
  // translucent one that covers it.
  if (below) shown.push_back(below);

  // Of equal priorities the later definition lies on top, as in a bar.
  for (const GfLayer* source : shown | std::views::reverse) {
    GfLayer& layer =
        *sample.layers.emplace_back(std::make_unique<GfLayer>(chart, source->get(LayerAttr::kind)));
    GfHighlight& look = *sample.highlights.emplace_back(std::make_unique<GfHighlight>(chart));
    // The copy brings all attributes of the source, among them its highlight, so the settings that
    // differ in a sample must come after it.
    system.copyObjectAttr(*source, layer);
    if (const GfHighlight* original = source->get(LayerAttr::hilite)) {
      system.copyObjectAttr(*original, look);
    }
    layer.set(LayerAttr::hilite, &look);
    layer.set(LayerAttr::labelFormat, nullptr);
    layer.set(LayerAttr::nonWorkHilite, nullptr);
    // The translucent layer covers one half of that bar, as progress does.
    const int length = below && source != below ? width / 2 : width;
    // With a bar below, a sample of 4200 shows that bar over its full length and the translucent
    // layer over 2100.
    layer.set(LayerAttr::legendSampleWidth, isSymbol(layer) ? 0 : length);
    // Layers in a group keep their vertical offsets, as these show how they lie to each other.
    if (alone) layer.set(LayerAttr::verticalOffset, 0);
    // The lookup cannot fail: spreadDateFields has entered the start field of each layer in the
    // group, and a lone layer does not ask.
    layer.set(LayerAttr::legendOffsetX,
              alone ? 0 : places.at(layer.get(LayerAttr::startDateField)));
    sample.node->in(chart).set(ChartNodeAttr::addLayer, &layer);
  }
  return *sample.node;
}

// Only an opaque and dark ground of the left table's rows is returned. A light or translucent one,
// or a missing table, gives 0.
uint32_t getBorderGround(RyBarChart& chart) {
  const RyTable* const table = chart.getTableHandler().getCurrentTable(RyTablePosition::left);
  const RyHighlight* const rows = table ? table->getStandardListHighlight() : nullptr;
  const Text color = rows ? rows->getString(RyHighlight::kPatternBackground) : Text();
  const uint32_t ground = KlBATool::getGFCOLOR(color, 0);
  return platform::alphaOf(ground) == 255 && isDark(ground) ? ground : 0;
}

void setFieldFont(RyBarChart& chart, GfFormat& format, TextView name, const KlBAFontData& given) {
  const KlBAFontData plain;
  // Without a face the whole font is replaced, its size, style and colour included.
  const KlBAFontData& font = given.getFaceName().empty() ? plain : given;
  AspectOf<FieldAttr> field = format.field(name);
  field.set(FieldAttr::fontName, font.getFaceName());
  field.set(FieldAttr::fontSize, font.getPointSize());
  field.set(FieldAttr::fontStyle, kRegularStyle + font.getBody());
  // The ground is looked up only for a dark font; a light one keeps its colour on any ground.
  const bool needsInk = isDark(font.getColor()) && getBorderGround(chart) != 0;
  const uint32_t color = needsInk ? inkOfRows(chart) : font.getColor();
  field.set(FieldAttr::fontColor, chart.getClient().getColorIndex(color));
}

}  // namespace app
