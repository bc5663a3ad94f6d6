#include "app/appearance/layers/layer_handler.h"

#include <unordered_set>

#include "app/appearance/layers/old_layers.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/chart_view.h"
#include "app/filters/filter_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/document/project.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

constexpr TextView kUnknownFilterMessage =
    u"The layer \"%s\" uses the non-existent filter \"%s\". "
    u"The filter entry is corrected to \"<always>\".";

}  // namespace

RyLayerHandler::RyLayerHandler(RyMultiProject& project)
    : ElementHandler({.type = ElementType::layer, .baseName = u"Layer", .registers = true},
                     &project.getGlobalDataHolder()),
      project_(project),
      nonWorkLikeOriginal_(
          project.getLayoutAttributesData().getShowNonWorkIntervalShapeLikeOriginalFlag()) {
  project_.getParameterData().setFieldsOfBars(
      [this](const DateFields& known) { return findDateFields(known); });
}

RyLayerHandler::~RyLayerHandler() { project_.getParameterData().setFieldsOfBars({}); }

std::unique_ptr<RyAttribute> RyLayerHandler::newElementWithDefaults(TextView name,
                                                                    int subType) const {
  std::unique_ptr<RyAttribute> layer = ElementHandler::newElementWithDefaults(name, subType);
  const RyParameterData& parameters = project_.getParameterData();
  layer->setInt(RyLayerBase::kFirstDate, parameters.getEncryptedYcDCEntry(PseudoField::start));
  layer->setInt(RyLayerBase::kSecondDate, parameters.getEncryptedYcDCEntry(PseudoField::finish));
  return layer;
}

std::unique_ptr<RyAttribute> RyLayerHandler::cloneElementNamed(const RyAttribute& source,
                                                               TextView name) const {
  std::unique_ptr<RyAttribute> layer = ElementHandler::cloneElementNamed(source, name);
  layer->setInt(RyLayerBase::kDrawingPriority, 0);
  return layer;
}

DateFields RyLayerHandler::findDateFields(const DateFields& known) const {
  const int table = project_.getParameterData().getDataTableYcDCIndex(TableKind::mainData);
  const auto isPossible = [&](int field, int knownField) {
    return field < 0 || (knownField < 0 ? tableOfEntry(field) == table : field == knownField);
  };
  for (const RyLayerBase& layer : *this) {
    const DateFields fields{.start = layer.getFirstDateDCEntry(),
                            .end = layer.getSecondDateDCEntry(),
                            .duration = layer.getDurationDCEntry()};
    const bool isBar = layer.getLayerType() != LayerKind::symbol && fields.start >= 0 &&
                       (fields.end >= 0 || fields.duration >= 0);
    if (isBar && isPossible(fields.start, known.start) && isPossible(fields.end, known.end))
      return fields;
  }
  return {};
}

std::vector<RyLayerBase*> RyLayerHandler::getDependencyClosure(const RyLayerBase& layer,
                                                               LayerDependency dependency) const {
  const Slot slot = dependency == LayerDependency::move ? RyLayerBase::kMoveDependentLayers
                                                        : RyLayerBase::kSizeDependentLayers;
  std::vector<Text> waiting;  // the next one stands last
  const auto queueFollowers = [&](const RyLayerBase& leader) {
    const std::vector<Text> names = leader.getItems(slot);
    waiting.insert(waiting.end(), names.rbegin(), names.rend());
  };

  std::vector<RyLayerBase*> closure;
  std::unordered_set<const RyLayerBase*> seen{&layer};
  for (queueFollowers(layer); !waiting.empty();) {
    RyLayerBase* follower = find(waiting.back());
    waiting.pop_back();
    if (!follower || !seen.insert(follower).second) continue;
    closure.push_back(follower);
    queueFollowers(*follower);
  }
  return closure;
}

void RyLayerHandler::checkLayerFilters() {
  for (RyLayerBase& layer : *this) {
    const Text filter = layer.getFilterName();
    if (filter.empty() || filter == kAlways || filter == kNever || filter == kInterfaceCollapsed ||
        project_.getFilterHandler().getFilterByName(filter)) {
      continue;
    }
    layer.setString(RyLayerBase::kFilterName, kAlways);
    KlBAMessenger::showError(formatText(kUnknownFilterMessage, {layer.getName(), filter}));
  }
}

void RyLayerHandler::beforeReadElements(KlBAIniFile& ini) {
  if (converted_ || !ini.isInMemory()) return;
  for (int index = 0; ini.existsSection(getElementSectionName(index)); ++index) {
    convertOldLayer(ini, getElementSectionName(index), project_.getFormatsHighlights());
  }
  converted_ = true;
}

void RyLayerHandler::afterReadElements() {
  if (size() > 1) checkLayerFilters();
}

void RyLayerHandler::applyToChart(RyBarChart& chart) {
  chart.layers().updateLayers();
  if (ChartView* view = chart.getView()) view->handlePaneUpdate(PaneUpdate::heights);
}

void RyLayerHandler::releaseChartObjects(RyAttribute& layer, RyBarChart& chart) {
  chart.layers().removeAllGfLayerReferences();
  RyParameterData& parameters = project_.getParameterData();
  if (parameters.getOverlapLayerName() == layer.getName()) parameters.setOverlapLayerName({});
}

}  // namespace app
