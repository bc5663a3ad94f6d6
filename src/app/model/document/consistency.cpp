/*
 * Checks records against three kinds of rule: one validity condition, the configured date orders,
 * and the validity conditions of layers. The conditions are texts, compiled on first use and kept
 * until the structure of the data changes. For a changed record the check compares it with its
 * state before, finds the date that has moved past another, and answers by how much the other must
 * follow. A yes-or-no check builds on that correction, and a separate search words the first
 * broken rule for a message.
 */
#include "app/model/document/consistency.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "app/appearance/layers/layer_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/chart_view.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/filters/filter_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"

namespace app {
namespace {

constexpr int kNodeInvalidText = 15093;
constexpr int kLayerInvalidText = 15094;
constexpr int kDateOrderInvalidText = 15095;

// One date has moved past another, which has to follow.
struct Overrun {
  int movedField;
  int stayingField;
  uint32_t moved;
  uint32_t staying;
  // True when the moved date is now earlier than it was, which gives the minimal width its sign in
  // the correction.
  bool backwards;

  // Widened before subtracting, since unsigned values would wrap: 100 and 300 give 200 here.
  int64_t distance() const { return std::abs(int64_t{moved} - staying); }
};

// A date that cannot be read becomes 0, which the checks below take as "not there".
uint32_t dateIn(const GfDCUser& record, int field) {
  return record.readSecondsEntry(field).value_or(0);
}

// The dates of the first comparison; negative where it has something else.
std::pair<int, int> comparedFields(const RyFilter& condition) {
  if (condition.getNoOfSubconditions() == 0) return {kNoField, kNoField};
  const Subcondition& comparison = condition.getValueArr().subconditions.front();
  // `std::get_if` answers null for a null pointer, so an operand that is no single one, or is no
  // field, passes through both calls and ends as `kNoField`.
  const auto* const other =
      std::get_if<FilterField>(std::get_if<SingleOperand>(&comparison.operand));
  const auto dateOf = [](const FilterField* field) {
    return field && field->type == FilterType::date ? field->code : kNoField;
  };
  return {dateOf(&comparison.field), dateOf(other)};
}

// Whether it is a condition for two dates that are both there.
bool hasComparedDates(const RyFilter& condition, const GfDCUser& record) {
  const auto [first, second] = comparedFields(condition);
  return first >= 0 && second >= 0 && dateIn(record, first) != 0 && dateIn(record, second) != 0;
}

// To be asked after `hasComparedDates`, which makes sure that both fields exist.
bool hasComparedDateChanged(const RyFilter& condition, const GfDCUser& record,
                            const GfDCUser& before) {
  const auto [first, second] = comparedFields(condition);
  return dateIn(record, first) != dateIn(before, first) ||
         dateIn(record, second) != dateIn(before, second);
}

// For a broken condition that compares two dates: none unless exactly one of them has changed.
std::optional<Overrun> overrunOf(const RyFilter& condition, const GfDCUser& record,
                                 const GfDCUser& before) {
  const auto [first, second] = comparedFields(condition);
  const auto hasChanged = [&](int field) { return dateIn(record, field) != dateIn(before, field); };
  // The first test must stay first, as it keeps negative field numbers from being read. If both
  // dates have changed, or neither, nothing tells which one should follow. If a start goes from
  // 100 to 300 past a finish that stays at 200, the start is the moved one and the distance is
  // 100.
  if (!hasComparedDates(condition, record) || hasChanged(first) == hasChanged(second))
    return std::nullopt;
  const auto [moved, staying] =
      hasChanged(first) ? std::pair(first, second) : std::pair(second, first);
  return Overrun{moved, staying, dateIn(record, moved), dateIn(record, staying),
                 dateIn(record, moved) < dateIn(before, moved)};
}

// The two dates of a broken rule that compares nothing else, the earlier one first. Nothing where
// their order doesn't tell what is wrong.
std::optional<std::pair<int, int>> wrongOrderOf(const RyFilter& rule, const GfDCUser& record) {
  // With more than one subcondition, another part of the rule might be the broken one.
  if (rule.getNoOfSubconditions() != 1 || !hasComparedDates(rule, record)) return std::nullopt;
  const auto [first, second] = comparedFields(rule);
  const uint32_t date = dateIn(record, first), other = dateIn(record, second);
  if (date == other) return std::nullopt;
  // Sorted by the dates in the record, not by their places in the rule: a start of 500 and a
  // finish of 300 give the finish first.
  return date < other ? std::pair(first, second) : std::pair(second, first);
}

Text nameOf(const RyNode& record, const RyInterface& data) {
  for (const PseudoField role : {PseudoField::description, PseudoField::title}) {
    if (const Text name = record.getText(data.getEncryptedYcDCEntry(role)); !name.empty())
      return name;
  }
  // Without a description or title, the first string field with content serves, but not a primary
  // key. The ID is the last resort.
  for (const RyDataTableField& field : record.getDataTable().getDataTableFieldHandler()) {
    const bool isName = field.getType() == DataFieldType::string && !field.isPrimaryKey();
    if (const Text text = isName ? record.getText(field.getId()) : Text(); !text.empty())
      return text;
  }
  return record.getIDString();
}

// Must match the spelling of the configured orders, because `forTableOfNodes` compares the texts
// as they are. Fields 3 and 7 give "[3]-[7]".
Text orderOf(int start, int end) { return u'[' + toText(start) + u"]-[" + toText(end) + u']'; }

// On equal distances the one found earlier stays.
void keepFarther(std::optional<Overrun>& farthest, const std::optional<Overrun>& other) {
  if (other && (!farthest || farthest->distance() < other->distance())) farthest = other;
}

}  // namespace

RyConsistencyHandler::RyConsistencyHandler(RyBarChart& chart) : chart_(chart) {}
RyConsistencyHandler::~RyConsistencyHandler() = default;

// The cache owns the filter. The reference holds until a later call meets a new structure revision
// and clears all of them, so don't keep it beyond one check. Adding further conditions does not
// move a filter, as each lies behind its own pointer.
const RyFilter& RyConsistencyHandler::compiled(const Text& condition) {
  const uint64_t revision = chart_.getInterface().getStructureRevision();
  if (std::exchange(structureRevision_, revision) != revision) compiled_.clear();
  std::unique_ptr<RyFilter>& filter = compiled_[condition];
  if (!filter) {
    filter = std::make_unique<RyFilter>(chart_.getInterface(),
                                        chart_.getProject().getDataTableHandler());
    filter->setCondition(condition);
    filter->compileCondition();
  }
  return *filter;
}

std::vector<const RyFilter*> RyConsistencyHandler::dateOrders() {
  std::vector<const RyFilter*> orders;
  for (const Text& condition : dateOrders_) {
    if (const Text order = forTableOfNodes(condition); !order.empty())
      orders.push_back(&compiled(order));
  }
  return orders;
}

// That of start and end also holds when the program keeps its activities in another table, and when
// only the bars tell which fields these are. Empty where these tell nothing.
Text RyConsistencyHandler::forTableOfNodes(const Text& order) const {
  const RyInterface& data = chart_.getInterface();
  const int start = data.getEncryptedYcDCEntry(PseudoField::start);
  const int end = data.getEncryptedYcDCEntry(PseudoField::finish);
  const GqTableInfo* const first = data.getTableInfo(0);
  const bool hasDates = start >= 0 && end >= 0;
  // "[-1]" stands for a field still unknown, so the whole text is replaced by the order of the
  // nodes' own dates.
  if (order.find(u"[-1]") != Text::npos) return hasDates ? orderOf(start, end) : Text();
  if (!first || !hasDates || tableOfEntry(start) == first->number) return order;
  // Just the plain order of the first table's start and finish is carried over. If those are
  // fields 3 and 4, and the nodes use 21 and 22, "[3]-[4]" becomes "[21]-[22]"; any other
  // condition stays as it is.
  const bool isOfTasks = order == orderOf(first->getSlotFieldID(PseudoField::start),
                                          first->getSlotFieldID(PseudoField::finish));
  return isOfTasks ? orderOf(start, end) : order;
}

// Of the layers that reach from one date to another.
std::vector<const RyFilter*> RyConsistencyHandler::layerConditions() {
  std::vector<const RyFilter*> conditions;
  for (const RyLayerBase& layer : chart_.getLayerHandler()) {
    const Text& validity = layer.getValidity();
    if (!validity.empty() && layer.getLayerType() != LayerKind::symbol)
      conditions.push_back(&compiled(validity));
  }
  return conditions;
}

bool RyConsistencyHandler::readSettings(KlBAIniFile& ini) {
  ini.setSection(u"Consistency");
  const Text width = ini.readString(u"MinimalLayerWidth");
  // Without an entry the width stays open, and `minimalLayerUnits` takes one time step instead.
  minimalLayerWidth_ = width.empty() ? std::nullopt : std::optional(toInt(width));
  validity_ = ini.readString(u"Validity");

  dateOrders_.clear();
  // Numbers must run on from 1 without a gap: with DateOrder1 and DateOrder3 the reading ends at
  // 2, and the third is not seen. The answer tells whether any order was found.
  for (int number = 1;; ++number) {
    Text condition = ini.readString(u"DateOrder" + toText(number));
    if (condition.empty()) return !dateOrders_.empty();
    dateOrders_.push_back(std::move(condition));
  }
}

bool RyConsistencyHandler::checkValidity(const GfDCUser& record) {
  if (validity_.empty() || compiled(validity_).evaluateFilterForDCUser(&record)) return true;
  if (showMessages_) KlBAMessenger::showError(kNodeInvalidText);
  return false;
}

bool RyConsistencyHandler::checkLayerOrders(const GfDCUser& record) {
  return std::ranges::all_of(layerConditions(), [&](const RyFilter* condition) {
    return condition->evaluateFilterForDCUser(&record);
  });
}

int RyConsistencyHandler::minimalLayerUnits() const {
  const RyProjectData& project = chart_.getProject().getProjectData();
  // At least 1, since it is divided by below.
  const int step = std::max(project.getTimeStepInSeconds(), 1);
  // Divides first, so a part of a step is dropped: a width of 9000 with steps of 3600 and 4 units
  // each gives 2 * 4 = 8. A width below one step gives 0.
  return minimalLayerWidth_.value_or(step) / step * project.getNoOfTimeUnitsPerStep();
}

std::optional<RyConsistencyHandler::Correction> RyConsistencyHandler::getDateOrderCorrection(
    const GfDCUser& record, const GfDCUser& before) {
  std::optional<Overrun> ofLayers;
  for (const RyLayerBase& layer : chart_.getLayerHandler()) {
    const Text& validity = layer.getValidity();
    if (validity.empty() || layer.getLayerType() == LayerKind::symbol) continue;
    const RyFilter& condition = compiled(validity);
    MissingDates missing{};
    const bool met = condition.evaluateFilterForDCUser(&record, kNoSummaryBar, &missing);
    // Looked at before the result of the condition, since a layer with just one of its dates ends
    // the search whatever that result is. The offset of 0 goes with the layer's first date.
    if (missing == MissingDates::one) {
      report(kLayerInvalidText, layer.getFirstDateDCEntry(), layer.getSecondDateDCEntry());
      return Correction{layer.getFirstDateDCEntry(), 0};
    }
    if (!met) keepFarther(ofLayers, overrunOf(condition, record, before));
  }
  std::optional<Overrun> ofOrders;
  for (const RyFilter* const order : dateOrders()) {
    if (!order->evaluateFilterForDCUser(&record)) {
      keepFarther(ofOrders, overrunOf(*order, record, before));
    }
  }

  // The distance is counted in working time by the calendar of the record, and the width is added
  // in the direction of the move: 5 units forwards with a width of 8 give 13.
  const auto offsetOf = [&](const std::optional<Overrun>& overrun, int width) {
    if (!overrun) return 0;
    const int work = chart_.getProject().nodeCalendars().calculateDuration(overrun->staying,
                                                                           overrun->moved, &record);
    return work + (overrun->backwards ? -width : width);
  };
  const int layerOffset = offsetOf(ofLayers, minimalLayerUnits());
  const int orderOffset = offsetOf(ofOrders, 0);
  // Within each kind the farthest was chosen by seconds, but here the offsets in working time
  // decide. On a tie the date order wins. When neither kind has an overrun, `winner` refers to the
  // empty `ofOrders`.
  const bool layerWins = ofLayers && (!ofOrders || std::abs(layerOffset) > std::abs(orderOffset));
  const std::optional<Overrun>& winner = layerWins ? ofLayers : ofOrders;
  if (!winner) return std::nullopt;
  report(layerWins ? kLayerInvalidText : kDateOrderInvalidText, winner->stayingField,
         winner->movedField);
  return Correction{winner->stayingField, layerWins ? layerOffset : orderOffset};
}

bool RyConsistencyHandler::checkRecord(const GfDCUser& before, const GfDCUser& record) {
  // Messages are switched off on every way out, also by an exception, so a wish to see them lasts
  // for one check at most.
  const OnExit silent([this] { showMessages_ = false; });
  if (!checkValidity(record) || getDateOrderCorrection(record, before)) return false;
  // A rule counts only if both its dates are there and at least one has changed, so that an old
  // violation doesn't block other edits. With one date changed, a broken rule has already given a
  // correction above; this catches the case where both have moved.
  const auto keepsOrder = [&](const RyFilter* order) {
    return !hasComparedDates(*order, record) || !hasComparedDateChanged(*order, record, before) ||
           order->evaluateFilterForDCUser(&record);
  };
  return std::ranges::all_of(dateOrders(), keepsOrder) &&
         std::ranges::all_of(layerConditions(), keepsOrder);
}

// Looks at the record as it stands, without its earlier state. The order of the list decides which
// of several broken rules is told: validity, then date orders, then layers. The answer points into
// the cache of `compiled`.
const RyFilter* RyConsistencyHandler::findBrokenRule(const GfDCUser& record) {
  std::vector<const RyFilter*> rules = dateOrders();
  if (!validity_.empty()) rules.insert(rules.begin(), &compiled(validity_));
  std::ranges::copy(layerConditions(), std::back_inserter(rules));
  const auto broken = std::ranges::find_if(
      rules, [&](const RyFilter* rule) { return !rule->evaluateFilterForDCUser(&record); });
  return broken == rules.end() ? nullptr : *broken;
}

Text RyConsistencyHandler::explainBrokenRule(const RyNode& record, const GfDCUser& changed) {
  RyMultiProject& project = chart_.getProject();
  const RyGlobalDataHolder& holder = project.getGlobalDataHolder();
  const RyFilter* const rule = findBrokenRule(changed);
  // In API mode the record is named by its ID and the condition is given in its description form.
  // Otherwise readable names are used, and a plain wrong order gets a sentence of its own.
  const bool isForVisitor = !project.getView()->isInApiMode();
  const Text name = isForVisitor ? nameOf(record, chart_.getInterface()) : record.getIDString();
  if (const auto order = rule && isForVisitor ? wrongOrderOf(*rule, changed) : std::nullopt) {
    const auto nameOfField = [&](int entry) {
      return record.getDataTable().getDataTableFieldByID(fieldOfEntry(entry))->getName();
    };
    return formatText(holder.getText(RefusalText::wrongOrder),
                      {name, nameOfField(order->first), nameOfField(order->second)});
  }
  using enum RyFilterHandler::Shown;
  // Even if no rule is found broken, the general refusal is worded, with an empty condition.
  const Text text = rule ? project.getFilterHandler().getConditionDisplayText(
                               *rule, isForVisitor ? inMessage : inDescription)
                         : Text();
  return formatText(holder.getText(RefusalText::ruleBroken), {name, trim(text)});
}

std::optional<uint32_t> RyConsistencyHandler::parseDate(TextView text) const {
  // Declared outside the `if`, so that it lives until the text has been parsed and the errors stay
  // hidden that long.
  std::optional<HiddenErrorMessages> hidden;
  if (!showMessages_) hidden.emplace(chart_.getClient());
  const uint32_t date = RyTool::dateStringToULong(chart_.getClient(), text);
  return date == 0 ? std::nullopt : std::optional(date);
}

void RyConsistencyHandler::report(int message, int field, int otherField) const {
  if (!showMessages_) return;
  const RyDataTableHandler& tables = chart_.getProject().getDataTableHandler();
  KlBAMessenger::showError(
      KlBAMessenger::formatString(message, tables.getCombinationByEncryptedYcDCEntry(field),
                                  tables.getCombinationByEncryptedYcDCEntry(otherField)));
}

}  // namespace app
