/*
 * Builds the page for scheduling: fields for its input and results, two switches, and a view of
 * the link fields that are chosen elsewhere. Fields and switches are staged and written to the
 * schedule data and the scheduler when the sheet is applied. The link fields are labels, read from
 * the stored parameters and not editable here. A key combination starts scheduling directly,
 * without applying the page first.
 */
#include <span>

#include "app/data/data_table_handler.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
#include "platform/ui/controls/label.h"
#include "ui/controls/dialog/values.h"
#include "ui/dialogs/pages/chart_pages.h"

namespace ui {
namespace {

constexpr int kScheduleCaption = 18060;

}  // namespace

KlAutoSchedulePPG::KlAutoSchedulePPG(const PageContext& context)
    : RyBasePPGDialog(kScheduleCaption, DialogId::schedulePage, context) {}

Layout KlAutoSchedulePPG::content() {
  using enum app::ScheduleEntry;
  using Type = app::DataFieldType;
  // The offers differ in the type of field and in the table they draw on. All have an empty entry,
  // so no field on this page is mandatory.
  const FieldOffer dates{.onlyType = Type::dateTime, .sorted = true, .emptyEntry = true};
  const FieldOffer values{.exceptType = Type::dateTime, .sorted = true, .emptyEntry = true};
  const FieldOffer any{.sorted = true, .emptyEntry = true};
  // The link duration belongs to a link and not to a node, so its fields come from the table of
  // links.
  const FieldOffer ofLinks{.table = FieldOffer::kOfLinks, .sorted = true, .emptyEntry = true};
  const auto field = [this](app::ScheduleEntry entry, const FieldOffer& offer) {
    app::RyScheduleData& fields = project().getScheduleData();
    // The schedule data is captured by reference on purpose: with a plain [=] the lambdas would
    // hold a copy of it, and nothing would reach the project.
    const Value<int> live{[=, &fields] { return fields.getFieldIndex(entry); },
                          [=, &fields](int to) { fields.setFieldIndex(entry, to); }};
    // The offer is the same at each refill, as this page has no choice of table that could alter
    // it. The value is staged without builtIn(), so changing it doesn't ask for the document to be
    // opened anew.
    return fieldOf(staged(live), [=] { return offer; });
  };

  app::Scheduling& scheduling = project().scheduling();
  // Both switches belong to the scheduler and not to the schedule data. They are staged like the
  // fields, so checking one has no effect before the page is applied.
  const Value<bool> successorsOnly =
      property(scheduling, &app::Scheduling::getScheduleSuccessorsOnly,
               &app::Scheduling::setScheduleSuccessorsOnly);
  const Value<bool> automatic =
      property(scheduling, &app::Scheduling::getAutoSchedule, &app::Scheduling::setAutoSchedule);
  return column(row(group(u"Schedule Input", linkFields(),
                          form({{u"Link Duration", field(linkDuration, ofLinks)},
                                {u"Duration", field(duration, values)},
                                {u"Actual Start", field(actualStart, dates)},
                                {u"Actual End", field(actualEnd, dates)},
                                {u"Start not earlier than", field(plannedStart, dates)},
                                {u"End not later than", field(plannedEnd, dates)}}))
                        .grow(),
                    group(u"Schedule Result", form({{u"Early Start", field(earlyStart, dates)},
                                                    {u"Early End", field(earlyEnd, dates)},
                                                    {u"Late Start", field(lateStart, dates)},
                                                    {u"Late End", field(lateEnd, dates)},
                                                    {u"Free Float", field(freeFloat, any)},
                                                    {u"Total Float", field(totalFloat, any)}}))
                        .grow()),
                check(u"&Schedule nodes with predecessor only", staged(successorsOnly)),
                check(u"&Autoschedule", staged(automatic)));
}

// These belong to the page of the links.
Layout KlAutoSchedulePPG::linkFields() {
  // The labels look up the stored role and then the text of its field. A choice that still waits
  // on the page of the links is therefore not shown here until it has been written.
  std::vector<FormRow> rows;
  const auto show = [&](const Text& caption, app::PseudoField role) {
    rows.push_back({caption, label([this, role] {
                      return project().getDataTableHandler().getFieldTextByEncryptedYcDCEntry(
                          project().getParameterData().getEncryptedYcDCEntry(role), {});
                    })});
  };
  const auto showParts = [&](const Text& end, std::span<const app::PseudoField> parts) {
    // Numbering starts at 1 for each end of the link, so two parts give "Predecessor (part 1)" and
    // "Predecessor (part 2)", and the successors begin at 1 again.
    for (int number = 1; const app::PseudoField part : parts)
      show(end + u" (part " + app::toText(number++) + u")", part);
  };
  showParts(u"Predecessor", app::kPredecessorParts);
  showParts(u"Successor", app::kSuccessorParts);
  show(u"Relation Type", app::PseudoField::linkType);
  return form(rows);
}

// Schedules at once, whatever is switched on.
bool KlAutoSchedulePPG::keyDown(const Input& input) {
  // Only Ctrl+Shift+S is taken. Other keys return false, which lets the sheet pass them to its
  // base class. The sheet asks just the page in front, so the combination works only while this
  // one is shown.
  if (input.key != Key{'S'} || !input.held.control || !input.held.shift) return false;
  // Works on the stored settings: edits that still wait on the page play no part. The visible
  // start of the project serves as the start.
  project().scheduling().scheduleProject(
      {.force = true, .start = project().getProjectData().getUnifiedVisibleProjectStart()});
  return true;
}

}  // namespace ui
