/*
 * Puts one question to all that may refer to an element by name: first the nodes, settings,
 * schedule and chart of a document, then the handlers of the holder. The same descriptor goes
 * through all of them; it brings the name and the mode and takes back the hit. A check ends at the
 * first user that answers it, while a rename has to reach them all. References to fields can be
 * turned into names for the time of such work.
 */
#include "app/model/document/element_usage.h"

#include "app/base/texts/resource_text.h"
#include "app/elements/references.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "app/settings/schedule_data.h"

namespace app {
namespace {

using Usage = KlBAElementUsageDescriptor;

constexpr int kUsedInNodesText = 11161;
constexpr int kUsedInSettingsText = 11162;
constexpr int kUsedInSchedulerText = 11165;
constexpr int kUsedInSelectionText = 11167;

// For a name in a node, where case doesn't count: the new one if it is to be renamed.
std::optional<Text> followName(Usage& usage, TextView name) {
  if (name.empty() || !equalIgnoringCase(name, usage.name)) return std::nullopt;
  if (usage.mode == Usage::Mode::rename) {
    // The cast checks nothing, so a descriptor in rename mode has to be a
    // KlBAElementUsageRenameElementDescriptor.
    return static_cast<KlBAElementUsageRenameElementDescriptor&>(usage).newName;
  }
  usage.hit = true;
  return std::nullopt;
}

void askNodes(RyMultiProject& project, Usage& usage) {
  const int calendarField = project.getParameterData().getEncryptedYcDCEntry(PseudoField::calendar);
  // A node names just two kinds of element here: a calendar, in the field with that role, and an
  // update behavior. Where no field has the role, the index is negative and a question about a
  // calendar ends at the next line.
  const bool isCalendar = usage.elementType == ElementType::calendar && calendarField >= 0;
  if (!isCalendar && usage.elementType != ElementType::updateBehavior) return;
  for (RyLogicNode* const node : project.records().getAllNodes()) {
    if (!isCalendar) {
      if (auto name = followName(usage, node->getUpdateBehaviorName())) {
        node->setUpdateBehaviorName(*name);
      }
    } else if (auto name = followName(usage, node->readEntry(calendarField).value_or(Text()))) {
      node->writeEntry(calendarField, *name);
    }
    if (isAnswered(usage)) return;
  }
}

void askSettings(RyMultiProject& project, Usage& usage) {
  project.getParameterData().handleRefElementUsage(usage);
  if (!isAnswered(usage)) project.getLayoutAttributesData().handleRefElementUsage(usage);
}

void askScheduler(RyMultiProject& project, Usage& usage) {
  project.getScheduleData().handleRefElementUsage(usage);
}

void askCharts(RyMultiProject& project, Usage& usage) {
  if (RyBarChart* const chart = project.getRyBarChart())
    chart->nodes().handleRefElementUsage(usage);
}

// The users that are no elements themselves, each with the message that names it.
constexpr struct {
  void (*ask)(RyMultiProject&, Usage&);
  int message;
} kUsersInDocument[] = {
    {askNodes, kUsedInNodesText},
    {askSettings, kUsedInSettingsText},
    {askScheduler, kUsedInSchedulerText},
    {askCharts, kUsedInSelectionText},
};

}  // namespace

void handleRefElementUsage(RyMultiProject& project, Usage& descriptor, bool showMessage,
                           std::span<const RyHandler* const> except) {
  RyGlobalDataHolder& holder = project.getGlobalDataHolder();
  // The order decides which reason is given. A calendar that both a node and the settings use is
  // reported with 11161, as the nodes are asked first, and the settings aren't asked any more.
  for (const auto& user : kUsersInDocument) {
    user.ask(project, descriptor);
    if (!isAnswered(descriptor)) continue;
    // Kept before it is shown, so that a caller without messages can still fetch the reason from
    // the holder.
    holder.setLastErrorMessageString(formatText(user.message, {descriptor.name}));
    if (showMessage) KlBAMessenger::showError(holder.getLastErrorMessageString());
    return;
  }
  using Message = RyGlobalDataHolder::UsageMessage;
  holder.handleRefElementUsage(descriptor, showMessage ? Message::shown : Message::kept, except);
}

// The way back to indexes is taken after an exception too, before it goes on to the caller.
// Otherwise the references would stay names.
void withFieldsByName(RyMultiProject& project, const std::function<void()>& work) {
  project.preserveOrRestoreDataFieldIDs(FieldConversion::toNames);
  try {
    work();
  } catch (...) {
    project.preserveOrRestoreDataFieldIDs(FieldConversion::toIndexes);
    throw;
  }
  project.preserveOrRestoreDataFieldIDs(FieldConversion::toIndexes);
}

}  // namespace app
