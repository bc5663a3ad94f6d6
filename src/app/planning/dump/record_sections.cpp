/*
 * Ties the row and column numbers of the engine to the records of the document, so that the bare
 * arrays of the dump can be read. `describeRecords` joins the sections that are known before a
 * run; warnings and the results of groups are described after it, and the groups of nodes go into
 * a separate text. Numbers are taken from the problem or counted in the same order as the arrays
 * are filled. Handles to records may be empty, which is why many loops test them first.
 */
#include <set>

#include "app/base/texts/resource_text.h"
#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/planning/dump/sections.h"
#include "app/planning/input/assignments.h"
#include "app/settings/flag_keys.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/tools.h"

namespace app::RyResourceScheduler {
namespace {

constexpr TextView kEmptySection = u"Empty\n";

// An empty reference gives the text NULL, so callers may pass what they have without a test.
// Without tables the format has one place, and the name of the table isn't shown.
Text referenceTo(const Context& context, const RyNode* record) {
  if (!record) return u"NULL";
  return formatText(context.usesTables() ? u"\"%s\" in table \"%s\"" : u"\"%s\"",
                    {record->getIDString(), record->getDataTable().getName()});
}

Text markedUnless(bool isFound, const Text& name) {
  return isFound ? name : name + u" <not found>";
}

Text describeSettings(const Context& context) {
  // These are the settings of the document as they are now, and not the copy in `Context`. They
  // are written through the ini file as a whole, then the section for scheduling is read back from
  // it.
  RyGlobalDataHolder& holder = context.project.getGlobalDataHolder();
  KlBAIniFile ini(holder);
  context.project.getParameterData().writeSettings(ini);
  ini.setSection(kResourceSchedulingSection);
  Text text;
  for (const IniEntry& entry : ini.readAll()) text += entry.key + u'=' + entry.value + u'\n';
  return text;
}

Text describeGlobals(const Context& context) {
  const auto dateText = [&](uint32_t date) {
    return RyTool::dateULongToString(context.project, date);
  };
  const Text start = u"-- X Globals --\nProject start: " + dateText(context.time.start());
  // The compact form ends after the start date; the end, the version of the engine and the
  // settings are left out.
  if (isCompactDump(context)) return start + u"\n\n";
  return start + formatText(u"\nProject end: %s\nTARVUS.DLL %s\n\n\n-- X API Settings --\n%s\n",
                            {dateText(context.time.end()), fromUtf8(context.engine.version),
                             describeSettings(context)});
}

Text describeTasks(const Context& context, const Problem& problem) {
  Text text = u"-- X Tasks --\n";
  for (const Job& job : problem.jobs) {
    // A job can have several tasks, so the same record may stand behind several rows.
    for (const Task* const task : job.tasks) {
      text += formatText(u"Task %d = %s\n",
                         {toText(task->row), referenceTo(context, job.record.get())});
    }
  }
  return text + u'\n';
}

// Each task numbers its own routes: a number has a line for each text that it stands for.
Text describeOperationRecords(const Context& context, const Problem& problem) {
  Text text = u"-- X Operations --\n";
  if (problem.operationRecords.empty()) text += kEmptySection;
  // Sorts by number, then by text, and drops repetitions: if two tasks both have route "A" as
  // number 1, one line appears; if the second has "B" instead, there are two lines for number 1.
  std::set<std::pair<int, Text>> routes;
  for (const OperationRecord& entry : problem.operationRecords) {
    // Such a record has no row in the engine. Where there is an operation, `entry.task` has to be
    // set as well, as it is read without a test.
    if (!entry.operation) continue;
    text += formatText(u"Operation %d = %s (belonging to task %d)\n",
                       {toText(entry.operation->row), referenceTo(context, entry.record.get()),
                        toText(entry.task->row)});
    // Number 0 belongs to an operation that isn't bound to a single route, so there is no text to
    // list.
    if (entry.operation->routeNumber > 0) {
      routes.emplace(entry.operation->routeNumber, entry.operation->route);
    }
  }
  text += u"\n-- X Routes --\n";
  if (routes.empty()) text += kEmptySection;
  for (const auto& [number, route] : routes) {
    text += formatText(u"Route %d = \"%s\"\n", {toText(number), route});
  }
  return text + u'\n';
}

// Names the histogram and the curves of a resource and marks those that are missing. The last
// curve is looked up here by prefix and name: "Load_" and "A" would give "Load_A". An unknown
// histogram makes that curve count as not found too.
Text describeCurves(const Context& context, const Resource& resource, bool isStock) {
  if (!resource.isUsed) return u" (Not used)";
  const Text name =
      context.settings[isStock ? TextSetting::stockCurvePrefix : TextSetting::loadCurvePrefix] +
      resource.curve;
  RyHistogram* const histogram = context.findHistogram(resource.histogram);
  const RyCurve* const curve =
      histogram ? histogram->getCurveHandler().getCurveByName(name) : nullptr;
  // The curve exists, but its values aren't determined from outside. A missing curve is marked as
  // not found instead, never with both marks.
  const bool hasFalseType = curve && !curve->isDetermined(Determination::setExtern);
  return formatText(u" (Histogram=%s; InputCurve=%s; %sCurve=%s%s)",
                    {markedUnless(resource.hasHistogram, resource.histogram),
                     markedUnless(resource.hasCurve, resource.curve), isStock ? u"Stock" : u"Load",
                     markedUnless(curve != nullptr, name), hasFalseType ? u" <False type>" : u""});
}

// `kind` is more than a label: the text "Material" selects the stock curve, while "Timing" and
// "Work" lead to the load curve. Whoever changes the word in `describeResources` has to change the
// comparison here.
Text describeResource(const Context& context, const Resource& resource, TextView kind) {
  Text text =
      formatText(u" = %s (%s resource)", {referenceTo(context, resource.record.get()), kind});
  if (isCompactDump(context)) return text + u'\n';
  // The name is shown only where a field for it is configured for this type of resource.
  if (context.settings[TypeField::name][resource.type] >= 0) {
    text += u" <Name: " + resource.name + u'>';
  }
  return text + describeCurves(context, resource, kind == u"Material") + u'\n';
}

Text describeResources(const Context& context, const Problem& problem, const EngineArrays& arrays) {
  Text text = u"-- X Resources --\n";
  if (!context.chart.getHistogramHandler()) {
    return text + u"\nIMPORTANT: Histograms are switched off!\n\n\n";
  }
  for (int column = 1; column < arrays.calendars.columns(); ++column) {
    // A column without a record is skipped but keeps its number, so the numbers shown still match
    // the columns of the array.
    if (!problem.resourceOf(column).record.get()) continue;
    text += u"Calendar " + toText(column) +
            describeResource(context, problem.resourceOf(column), u"Timing");
  }
  for (int number = 0; const ResourceGroup& group : problem.groups) {
    if (!group.record.get()) continue;
    // Counts the groups that have a record. `describeGroupsOfNodes` counts all groups, so the
    // numbers of the two lists can differ.
    text += formatText(u"Group resource %d = %s contains:\n",
                       {toText(++number), referenceTo(context, group.record.get())});
    for (const int column : group.columns) {
      text += u"   Timing resource " +
              referenceTo(context, problem.resourceOf(column).record.get()) + u'\n';
    }
  }
  for (int column = 1; column < arrays.stocks.columns(); ++column) {
    text += u"Stock " + toText(column) +
            describeResource(context, problem.material(column),
                             arrays.isKeptInStock(column) ? u"Material" : u"Work");
  }
  return text + u'\n';
}

Text describeIncorrectAssignments(const Context& context) {
  Text text = u"-- X Incorrect assignments --\n";
  // Reads the assignments anew from the tables, as the problem isn't at hand here. One that lacks
  // its operation, its resource or both is listed, with NULL on the empty side.
  for (const Assignment& assignment : readAssignments(context)) {
    if (assignment.operation && assignment.resource) continue;
    text += formatText(
        u"%s: Operation %s <-> Resource %s\n",
        {referenceTo(context, assignment.record), referenceTo(context, assignment.operation),
         referenceTo(context, assignment.resource)});
  }
  return text + u'\n';
}

Text describeLinks(const Context& context, const Problem& problem) {
  Text text = u"-- X Links --\n";
  if (!context.tables.links && !isCompactDump(context)) text += kEmptySection;
  for (int row = 0; const Link& link : problem.links) {
    // Counts as `writeLinkRows` does: up to the first settled link, with a number for links
    // without a record too. A change to one of the loops has to be made in the other, or the
    // numbers no longer name the rows of the array.
    if (link.isSettled) break;
    ++row;
    if (!link.record.get()) continue;
    text += formatText(u"Link %d = %s\n", {toText(row), referenceTo(context, link.record.get())});
  }
  return text + u'\n';
}

}  // namespace

// Operations and assignments have sections only with tables. The order here is the order in the
// file.
Text describeRecords(const Context& context, const Problem& problem, const EngineArrays& arrays) {
  Text text = describeGlobals(context) + describeTasks(context, problem);
  if (context.usesTables()) text += describeOperationRecords(context, problem);
  text += describeResources(context, problem, arrays);
  if (context.usesTables()) text += describeIncorrectAssignments(context);
  return text + describeLinks(context, problem);
}

Text describeWarnings(const Context& context) {
  Text text = u"-- X Warnings --\n";
  if (context.warnings.all().empty()) text += kEmptySection;
  for (const Warnings::Entry& entry : context.warnings.all()) {
    text += toText(static_cast<int>(entry.warning)) + u" at " +
            referenceTo(context, entry.record.get()) + u'\n';
  }
  return text + u'\n';
}

Text describeGroupResults(const Context& context, const std::vector<GroupResult>& results) {
  // An assignment may name its resource in a different field for each type. The types are tried in
  // turn until a field has text; if none has, the name stays empty.
  const auto resourceNamedBy = [&](RyNode& assignment) {
    Text id;
    for (int type = 0; type < context.tables.resourceTypeCount() && id.empty(); ++type) {
      id = context.fieldsOf(assignment, type).text(TypeField::assignmentResource);
    }
    return id;
  };
  Text text = u"-- X Assignments: Results --\n";
  for (const auto& [operation, result] : results) {
    RyNode* const given = operation->assignment.get();
    // Handlers may have removed records during the run, so a result with a missing end is left
    // out.
    if (!given || !result.get() || !operation->record.get()) continue;
    text += formatText(
        u"Assignment \"%s\" (Operation \"%s\" <-> Resource group \"%s\") resulted to: "
        u"Timing resource \"%s\"\n",
        {given->getIDString(), operation->record.get()->getIDString(), resourceNamedBy(*given),
         resourceNamedBy(*result.get())});
  }
  return text + u'\n';
}

Text describeGroupsOfNodes(const Problem& problem) {
  Text text;
  for (int number = 0; const ResourceGroup& group : problem.groups) {
    // The comparison gives 0 or 1 as the number of characters to drop: ",A,B" becomes "A,B", and
    // "A,B" stays as it is.
    const TextView members = TextView(group.key).substr(group.key.starts_with(u','));
    ++number;
    // A group without columns has no line, but it has used up its number.
    for (const int column : group.columns) {
      text += formatText(u"%d;%s;%d;%s\n", {toText(number), members, toText(column),
                                            problem.resourceOf(column).name});
    }
  }
  return text;
}

}  // namespace app::RyResourceScheduler
