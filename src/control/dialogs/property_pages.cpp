/*
 * Shows the property sheet and carries out what it leaves behind. The sheet only notes in its
 * session that the chart is to be reopened or a configuration imported; ShowPropertyPages does it
 * once the sheet is closed, and shows it again if needed.
 */
#include "app/base/texts/path_text.h"
#include "app/model/chart/bar_chart.h"
#include "app/views/bar_view.h"
#include "control/dialogs/dialog_host.h"
#include "ui/dialogs/pages/property_sheet.h"

namespace gantt {

using namespace detail;

namespace {

// Failures of the files that the user has chosen are told, and the sheet goes on. He sees no more
// of a path than in file dialogs.
template <class Work>
bool succeeds(DialogHost& host, const Work& work) {
  try {
    work();
    return true;
  } catch (const std::runtime_error& failure) {
    // The empty part adds a separator at the end, so that with the folder /data/charts only
    // plan.ini remains of /data/charts/plan.ini.
    const Text folder = fromPath(host.fileFolder / "");
    controls::showMessage(host.desktop, replaceAll(fromUtf8(failure.what()), folder, {}));
    return false;
  }
}

void showSheet(DnSessionContent& session, ui::PropertySheet::Session& progress) {
  ActXBaseControl& control = session.control();
  control.run([&] {
    control.endLoading();
    runDialog(control, [&](auto&, const ui::DialogContext& context) {
      // What is done in the sheet counts as the user's doing until this object goes out of scope.
      const Restore byUser = control.view().leaveApiMode();
      return ui::PropertySheet(context, kProductName, control.project(), control.view(), progress)
          .doModalWithFont();
    });
  });
}

}  // namespace

bool YcGantt::ShowPropertyPages() {
  const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(*this);
  controls::Desktop& desktop = session->dialogHost().desktop;
  using Next = ui::PropertySheet::Session::Next;
  ui::PropertySheet::Session progress;
  progress.exportConfiguration = [&](const std::filesystem::path& file) {
    ActXBaseControl& control = session->control();
    succeeds(session->dialogHost(),
             [&] { control.run([&] { exportConfiguration(control, fromPath(file)); }); });
  };

  do {
    // The session outlives each showing, so the requests of the last one have to be cleared, while
    // hasChanged is kept.
    progress.goesOn = false;
    progress.imported.clear();
    progress.next = Next::nothing;
    showSheet(*session, progress);
    // The chart may have been closed while the sheet was open, and then nothing is left to reopen
    // or import into.
    if (!session->control().isOpen()) break;
    if (progress.next == Next::reopen) session->reOpenAsItIs();
    if (progress.next == Next::import) {
      const auto mayLoseRecords = [&] {
        return controls::askYesOrNo(
            desktop,
            u"This configuration has other data tables. All activities and links will be removed.\n"
            u"Proceed anyway?");
      };
      bool imported = false;
      succeeds(session->dialogHost(), [&] {
        imported =
            importVisitorsConfiguration(*session, fromPath(progress.imported), mayLoseRecords);
      });
      // A refused or failed import shows the sheet again, so the user can choose another file.
      imported ? progress.hasChanged = true : progress.goesOn = true;
    }
  } while (progress.goesOn);
  return progress.hasChanged;
}

}  // namespace gantt
