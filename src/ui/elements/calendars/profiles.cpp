/*
 * Describes profiles to the element editor and runs the dialog for the profiles of a single
 * calendar. That dialog works on a copy of the calendar; commit() brings the profiles and any
 * changed profile names back, and choose() then reports the profile picked. Editing a profile
 * opens the interval dialog, and from a calendar's intervals the user can in turn get to the
 * profile dialog here.
 */
#include "ui/elements/calendars/profiles.h"

#include "app/calendars/calendar_handler.h"
#include "app/model/document/project.h"
#include "ui/elements/calendars/interval_dialog.h"
#include "ui/elements/calendars/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyCalendar;
using app::RyProfile;

Columns<RyProfile> profileColumns(RyEditorHelper& list) {
  return {typeColumn(list, numberChoices(kProfileTypes), startAnew())};
}

app::RyHandler& profilesOf(app::RyAttribute& calendar) {
  return static_cast<RyCalendar&>(calendar).getProfileHandler();
}

// The intervals of a profile may name others of the same calendar.
bool editProfile(RyEditorHelper& list, app::RyAttribute& profile) {
  // A list without an owner is that of the global profiles, so their intervals choose from the
  // global calendar.
  RyCalendar& calendar = list.getOwner()
                             ? static_cast<RyCalendar&>(*list.getOwner())
                             : list.context().project().getCalendarHandler().getGlobalCalendar();
  return RyIntervalAssignmentDialog(list.context(), calendar, static_cast<RyProfile&>(profile))
      .doModalWithFont();
}

Text captionOf(EditContext& context, const RyCalendar& calendar) {
  return context.textOf(kAdministrateElements, ElementType::calendarProfile) +
         context.textOf(kForOneCalendar, ElementType::calendar, {calendar.getName()});
}

}  // namespace

ElementKind profiles() {
  return {.type = ElementType::calendarProfile,
          .subType = int(app::ProfileType::day),
          .columns = columnsOf<RyProfile>(profileColumns),
          .renamesUsers = true,
          .edit = editProfile};
}

// The order of the members matters: copy_ has to exist before editing_, which is given a reference
// to it, and before profiles_, which lists its profiles.
RyProfileAssignmentDialog::RyProfileAssignmentDialog(EditContext& context, RyCalendar& calendar,
                                                     Text selected)
    : KlBADialog(context.dialog, captionOf(context, calendar), DialogId::profilesOfCalendar,
                 {.help = true}),
      calendar_(calendar),
      copy_(std::make_unique<RyCalendar>(calendar)),
      editing_(context, calendar, *copy_),
      profiles_(
          context, profiles(), [this] { return copy_.get(); }, profilesOf),
      selected_(std::move(selected)) {}

// Defined here because the header only declares RyCalendar, and the unique_ptr needs the complete
// type to delete the copy.
RyProfileAssignmentDialog::~RyProfileAssignmentDialog() = default;

Layout RyProfileAssignmentDialog::content() {
  Layout all = profiles_.content();
  // Opens the list on the profile that the interval names now.
  profiles_.pane.select(selected_);
  return all;
}

bool RyProfileAssignmentDialog::commit() {
  profiles_.list.context().origins.copyElements(calendar_.getProfileHandler(),
                                                copy_->getProfileHandler());
  // Renaming a profile changes the intervals of the copy, not yet those of the calendar. If
  // "Early" became "Morning", this loop brings the new name over. Both lists are walked in step,
  // so they must have the same intervals in the same order; this dialog edits only profiles and
  // leaves them so.
  auto renamed = copy_->getIntervalHandler().begin();  // these may name profiles
  for (app::RyInterval& interval : calendar_.getIntervalHandler()) {
    interval.setString(app::RyInterval::kProfileName, (renamed++)->getProfileName());
  }
  return true;
}

std::optional<Text> RyProfileAssignmentDialog::choose() {
  if (!doModalWithFont()) return std::nullopt;
  const app::RyAttribute* const current = profiles_.pane.getCurrent();
  // Staying on the same profile counts as no choice. If that profile was renamed, its new name
  // differs from selected_ and is returned.
  return current && current->getName() != selected_ ? std::optional(current->getName())
                                                    : std::nullopt;
}

}  // namespace ui
