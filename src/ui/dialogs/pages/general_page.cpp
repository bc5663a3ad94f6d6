/*
 * Builds the page for the shown time, the time unit, formats, switches, and import and export of a
 * configuration. Start and end are two fields on one staged span, since they are valid only as a
 * pair. `validate` compares them and takes back what it refuses, which is why `content` has to
 * have created the fields that it focuses. An import merely notes its path in the sheet's session,
 * whereas an export runs at once.
 */
#include <algorithm>

#include "app/base/dates/date_format.h"
#include "app/base/messenger.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/resource_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/options.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/project_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/common/file_dialog.h"
#include "platform/ui/controls/label.h"
#include "ui/controls/dialog/spin.h"
#include "ui/controls/dialog/values.h"
#include "ui/controls/pickers/date_time_ctrl.h"
#include "ui/dialogs/pages/chart_pages.h"
#include "ui/dialogs/pages/property_sheet.h"

namespace ui {
namespace {

constexpr int kGeneralCaption = 18050;
constexpr int kStartNotBeforeEnd = 15182;
constexpr int kEndNotAfterStart = 15183;
constexpr int kTimeUnits = 18226;
constexpr int kDateFormats = 18231;
constexpr int kInvalidDateFormat = 18311;
constexpr int kNumberFormats = 18420;

constexpr TextView kShownDate = u"DD.MM.YYYY hh:mm:ss";
constexpr int kMostUnitsPerStep = 10080;

const FileType kConfigurations{u"Configurations (*.ini)", {u"ini"}};

// A field for a format. It offers the usual ones, and that which it has.
Layout formatField(int firstTextId, Value<Text> format, std::function<Refusal(const Text&)> check) {
  std::vector<Text> offered;
  for (const Choice<Text>& one : listChoices(firstTextId)) offered.push_back(one.value);
  // A format that was typed earlier may be missing from the usual ones; it is added so that the
  // list contains the present value.
  if (const Text present = format.get(); !std::ranges::count(offered, present))
    offered.push_back(present);
  std::ranges::sort(offered);
  // Offered formats are taken without a check, so the present one can be chosen again even if
  // `check` would refuse it. After a refusal the old format remains.
  const auto take = [=](const Text& typed) {
    const Refusal refusal = std::ranges::count(offered, typed) ? Refusal() : check(typed);
    if (!refusal) format.set(typed);
    return refusal;
  };
  return editableCombo({format.get, take}, Entries::of(offered));
}

}  // namespace

ActXGeneralPropPage::ActXGeneralPropPage(const PageContext& context)
    : RyBasePPGDialog(kGeneralCaption, DialogId::generalPage, context),
      shownTime_(staged(Value<app::DateSpan>{
          [this] {
            const app::RyProjectData& dates = project().getProjectData();
            return app::DateSpan{dates.getUnifiedVisibleProjectStart(),
                                 dates.getUnifiedVisibleProjectEnd()};
          },
          [this](const app::DateSpan& time) {
            const app::RyProjectData& dates = project().getProjectData();
            // Marks just the ends that differ from the project's. If the user moved the end alone,
            // the flags are false for the start and true for the end, so the start isn't fixed
            // along with it.
            chart().timeRange().fixEnds(
                time, {.start = time.start != dates.getUnifiedVisibleProjectStart(),
                       .end = time.end != dates.getUnifiedVisibleProjectEnd()});
          }})),
      timeUnit_(
          builtIn(Value<app::TimeUnit>{[this] { return project().getProjectData().getTimeUnit(); },
                                       [this](app::TimeUnit to) {
                                         project().getProjectData().setTimeUnit(to);
                                         // The unit of the steps follows the time unit, so that
                                         // the smallest interval is counted in the unit chosen
                                         // here.
                                         project().getProjectData().setTimeStepUnit(to);
                                       }})) {}

// Binds a picker to one end of the span, selected by the member pointer. Writing reads the whole
// span and replaces that end, so a pending change of the other end is kept.
Layout ActXGeneralPropPage::endOfTime(uint32_t app::DateSpan::*end, Control*& field) {
  const Value<uint32_t> seconds{[=, this] { return shownTime_.get().*end; },
                                [=, this](uint32_t to) {
                                  app::DateSpan time = shownTime_.get();
                                  time.*end = to;
                                  shownTime_.set(time);
                                }};
  const auto picker = std::make_shared<RyDateTimeCtrl>(holder(), asDate(holder(), seconds));
  picker->setDisplayLayout(kShownDate);
  // A plain pointer for `validate`; the returned layout shares ownership of the picker, so the
  // pointer is good only while that lives.
  field = picker.get();
  return picker;
}

// Only the refused end becomes what it was, if the other one then fits.
Refusal ActXGeneralPropPage::validate() {
  // Comes before the check of the span and returns at once, so one refusal is shown at a time. The
  // unit is dropped, which leaves the former one in place.
  if (timeUnit_.changed() && hasRecords()) {
    timeUnit_.drop();
    return Text(
        u"The time unit can't be changed while there are records: their durations count it.");
  }
  const app::DateSpan time = shownTime_.get();
  // Equal ends are refused too: the span must not be empty.
  if (time.start < time.end) return {};
  // After the drop, `get` returns the former span, while `time` still has what was entered.
  shownTime_.drop();
  const app::DateSpan former = shownTime_.get();
  // If both ends have moved, the start takes the blame. Say 1 to 10 was entered as 12 to 11: the
  // start is refused, and as 1 is less than 11, the span becomes 1 to 11 with the new end kept.
  // Had the end been 0, the former start wouldn't fit either, and 1 to 10 would stay.
  const bool startHasMoved = time.start != former.start;
  if (startHasMoved && former.start < time.end) shownTime_.set({former.start, time.end});
  (startHasMoved ? startField_ : endField_)->focus();
  const auto textOf = [&](uint32_t date) {
    return app::RyTool::dateULongToShownString(project(), date, kShownDate);
  };
  // Quotes the refused entry, not the date that has replaced it in the field.
  return startHasMoved ? app::formatText(holder().getText(kStartNotBeforeEnd), {textOf(time.start)})
                       : app::formatText(holder().getText(kEndNotAfterStart), {textOf(time.end)});
}

Layout ActXGeneralPropPage::dateFormats() {
  const Value<Text> live{[this] { return holder().getSettingsData().getDateOutputFormat(); },
                         [this](const Text& format) { setDateOutputFormat(chart(), format); }};
  return formatField(kDateFormats, staged(live), [](const Text& typed) {
    using enum app::KlBATool::KlBACheckDateFormatEnum;
    // The reason from the check goes into the message next to the typed text; no reason means that
    // the format is accepted.
    const Refusal reason = app::KlBATool::explainDateFormat(typed, wholeDate);
    return reason ? app::formatText(kInvalidDateFormat, {typed, *reason}) : Refusal();
  });
}

Layout ActXGeneralPropPage::numberFormats() {
  const Value<Text> live =
      property(holder().getSettingsData(), &app::RySettingsData::getDoubleOutputFormat,
               &app::RySettingsData::setDoubleOutputFormat);
  // Any typed text is accepted as a number format, unlike a date format.
  return formatField(kNumberFormats, staged(live), [](const Text&) { return Refusal(); });
}

Layout ActXGeneralPropPage::content() {
  using enum app::ChartSwitch;
  app::RyProjectData& time = project().getProjectData();
  std::vector<Choice<app::TimeUnit>> units;
  for (const Choice<Text>& unit : listChoices(kTimeUnits))
    units.push_back({unit.text, app::RyDefineMapper::getValue(unit.value, app::TimeUnit::day)});
  const Value<int> step = property(time, &app::RyProjectData::getNoOfTimeUnitsPerStep,
                                   &app::RyProjectData::setNoOfTimeUnitsPerStep);
  const KlBASpinControlInfo steps{
      .format = Text(u"%d unit(s)"), .minimum = 1, .maximum = kMostUnitsPerStep};

  // Building the first two rows also sets `startField_` and `endField_`.
  const Layout settings = form({{u"Project &start:", endOfTime(&app::DateSpan::start, startField_)},
                                {u"Project &end:", endOfTime(&app::DateSpan::end, endField_)},
                                {u"&Time unit:", combo(timeUnit_, units)},
                                {u"S&mallest time interval:", spin(builtIn(step), steps)},
                                {u"&Date output format:", dateFormats()},
                                {u"D&ouble output format:", numberFormats()}});
  // An entry may have a condition as its third part. Extended data tables can be switched only
  // while there are no records.
  const Layout options = optionList({
      {u"Extended data tables enabled", option(extendedDataTables),
       [=, this] { return !hasRecords(); }},
      {u"In-place editing on nodes in table", option(inPlaceEditingOnNodesInTable)},
      {u"Multiple box marking allowed", option(multipleBoxMarking)},
      {u"Time scale rescaling allowed", option(timeScaleRescaling)},
      {u"Ajax extensions", option(ajaxExtensions)},
      {u"YcToolTipTextSupplying events", option(toolTipTextSupplyingEvent)},
      {u"Scroll events enabled", option(scrollEvents)},
      {u"Use events while in interaction", option(inInteractionEvents)},
      {u"YcTextEntrySupplying events", option(textEntrySupplyingEvent)},
      {u"Automatic reduction of row heights", option(rowHeightReduction)},
      {u"Font anti-aliasing", option(fontAntiAliasing)},
      {u"Rounded link slants", option(roundedLinkSlants)},
      {u"Optimization of groups on interactions", option(groupOptimizationOnInteractions)},
      {u"Wait cursor enabled on time critical operations", option(waitCursor)},
  });
  // The text is given as a function, because a file may be chosen after the page is built. It is
  // empty as long as no import is pending.
  const Layout pending = label([this] {
    const std::filesystem::path& file = sheet().session().imported;
    return file.empty()
               ? Text()
               : u"\u201C" + app::fromPath(file.filename()) + u"\u201D replaces all settings.";
  });
  return row(column(settings,
                    group(u"Configuration",
                          row(button(u"&Import...", [this] { chooseImport(); }),
                              button(u"E&xport...", [this] { exportNow(); })),
                          pending),
                    space()),
             column(options, space()).grow());
}

void ActXGeneralPropPage::chooseImport() {
  PropertySheet::Session& session = sheet().session();
  // Records would be lost if the project has changes or has no path, which means that it has no
  // file to get them back from.
  const bool losesRecords =
      hasRecords() && (project().isModified() || project().getPathName().empty());
  // With a file already pending the question isn't repeated. If the user agrees but then picks no
  // file, nothing is pending and the next attempt asks again.
  if (losesRecords && session.imported.empty() &&
      !app::KlBAMessenger::askUser(
          u"Recent configuration has been changed, all changes will be lost!\n Proceed anyway?")) {
    return;
  }
  const auto file = chooseFile(*sheet().desktop(), {.folder = sheet().context().fileFolder,
                                                    .types = {kConfigurations},
                                                    .name = app::fromPath(session.imported)});
  // Cancelling keeps a file that was chosen before; a new choice replaces it.
  if (file) session.imported = file->path;
}

void ActXGeneralPropPage::exportNow() {
  const auto file = chooseFile(*sheet().desktop(), {.folder = sheet().context().fileFolder,
                                                    .purpose = FileRequest::Purpose::save,
                                                    .types = {kConfigurations}});
  // Nothing is written if the user cancels.
  if (file) sheet().session().exportConfiguration(file->path);
}

}  // namespace ui
