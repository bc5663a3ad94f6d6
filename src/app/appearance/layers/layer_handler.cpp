/*
 * Keeps a project's layers: creates and clones them, works out which date fields the bars stand
 * for, collects the followers of a layer, and repairs what was read from a configuration. The
 * constructor gives the parameter data a callback into findDateFields, and the destructor takes it
 * back. On reading, old sections are converted before the elements are read, and filter names are
 * checked afterwards.
 */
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

// The others may show a baseline, a deadline or what has been done.
constexpr TextView kBarOfTasks = u"Task";
constexpr TextView kBuiltInBeside[] = {u"Done", u"Milestone", u"Summary"};

// Nothing for a layer that shows no start from this table.
std::optional<DateFields> dateFieldsOf(const RyLayerBase& layer, int table) {
  // An entry of another table counts as no field, so a layer whose start lies elsewhere yields
  // nothing at all.
  const auto fieldOf = [table](int entry) {
    return entry >= 0 && tableOfEntry(entry) == table ? entry : kNoField;
  };
  const DateFields fields{.start = fieldOf(layer.getFirstDateDCEntry()),
                          .end = fieldOf(layer.getSecondDateDCEntry()),
                          .duration = fieldOf(layer.getDurationDCEntry())};
  // Symbols are left out whatever their dates. A bar passes with its start alone; its end and
  // duration may still be kNoField.
  const bool isBar = layer.getLayerType() != LayerKind::symbol && fields.start >= 0;
  return isBar ? std::optional(fields) : std::nullopt;
}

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

// The callback captures this handler, so it must be gone before the handler is. The project has to
// outlive both.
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
  // The priority is not inherited: a clone of a layer with priority 5 starts at 0.
  layer->setInt(RyLayerBase::kDrawingPriority, 0);
  return layer;
}

std::optional<DateFields> RyLayerHandler::findShownDates() const {
  const int table = project_.getParameterData().getDataTableYcDCIndex(TableKind::mainData);
  if (const RyLayerBase* const tasks = find(kBarOfTasks); tasks && tasks->isVisible()) {
    if (const auto fields = dateFieldsOf(*tasks, table)) return fields;
  }
  std::optional<DateFields> common;
  for (const RyLayerBase& layer : *this) {
    const std::optional<DateFields> fields = dateFieldsOf(layer, table);
    // One disagreement ends the search: bars with start 3 and ends 4 and 5 leave open which is
    // meant. Hidden layers take part here, and those without usable fields are passed over.
    if (fields && common && *fields != *common) return std::nullopt;
    if (fields) common = fields;
  }
  return common;
}

DateFields RyLayerHandler::findDateFields(const DateFields& known) const {
  const DateFields shown = findShownDates().value_or(DateFields());
  const auto agreesOn = [&](int DateFields::*part) {
    // A negative field is unknown on its side and contradicts nothing: a known start 3 without an
    // end agrees with shown fields 3 and 7, a known start 4 does not.
    return known.*part < 0 || shown.*part < 0 || known.*part == shown.*part;
  };
  const bool isOfTasks =
      agreesOn(&DateFields::start) && agreesOn(&DateFields::end) && agreesOn(&DateFields::duration);
  // A start alone does not describe a span, so an end or a duration must be shown as well.
  return isOfTasks && (shown.end >= 0 || shown.duration >= 0) ? shown : DateFields();
}

bool RyLayerHandler::showsGuess(const RyLayerBase& layer) const {
  const RyParameterData& roles = project_.getParameterData();
  const bool areNamed =
      roles.getNamedEntry(PseudoField::start) >= 0 || roles.getNamedEntry(PseudoField::finish) >= 0;
  if (areNamed || std::ranges::count(kBuiltInBeside, layer.getName()) == 0) return false;
  const DateFields task = findDateFields({});
  const bool isSymbol = layer.getLayerType() == LayerKind::symbol;
  // The second date of a symbol is not compared. A bar "Done" with the tasks' start but another
  // end counts as a guess; as a symbol with the same dates it does not.
  return layer.getFirstDateDCEntry() != task.start ||
         (!isSymbol && layer.getSecondDateDCEntry() != task.end);
}

std::vector<RyLayerBase*> RyLayerHandler::getDependencyClosure(const RyLayerBase& layer,
                                                               LayerDependency dependency) const {
  const Slot slot = dependency == LayerDependency::move ? RyLayerBase::kMoveDependentLayers
                                                        : RyLayerBase::kSizeDependentLayers;
  std::vector<Text> waiting;  // the next one stands last
  const auto queueFollowers = [&](const RyLayerBase& leader) {
    const std::vector<Text> names = leader.getItems(slot);
    // Names go in backwards because the last is taken first: followers A and B wait as B, A, so A
    // and its own followers are done before B.
    waiting.insert(waiting.end(), names.rbegin(), names.rend());
  };

  std::vector<RyLayerBase*> closure;
  // The layer itself counts as seen, which ends a cycle such as A, B, A and keeps it out of its
  // own result.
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
    // The old name lives on in the local copy, so the message can still quote it after this
    // change.
    layer.setString(RyLayerBase::kFilterName, kAlways);
    KlBAMessenger::showError(formatText(kUnknownFilterMessage, {layer.getName(), filter}));
  }
}

void RyLayerHandler::beforeReadElements(KlBAIniFile& ini) {
  // The conversion writes into the configuration, so it is done just for one held in memory, and
  // once per handler.
  if (converted_ || !ini.isInMemory()) return;
  // Sections count from 0, and the first missing number ends the loop.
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
  // The overlap layer is kept by name, so the name has to be cleared with its layer or it would
  // refer to one that is gone.
  if (parameters.getOverlapLayerName() == layer.getName()) parameters.setOverlapLayerName({});
}

}  // namespace app
