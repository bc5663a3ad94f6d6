/*
 * Keeps the session behind a YcGantt and exchanges its control when a configuration is opened.
 * Each kind of reopening hands replaceControl a function that fills the new control while the old
 * one is still in place; only then are sizes, mouse mode and dialog state carried over and the old
 * control closed. An exception before that point leaves the old control in use.
 */
#include "control/gantt/session.h"

#include "app/base/messenger.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "control/defaults/built_in_texts.h"
#include "control/dialogs/dialog_host.h"
#include "control/gantt/unsaved_state.h"

namespace gantt {

using namespace detail;

// There is no former control yet. The empty data file makes reOpen's fill function return before
// it would read control_.
DnSessionContent::DnSessionContent(ConfigurationTexts texts) { reOpen(std::move(texts), {}); }

// A YcGantt that has been moved from has no content and is refused here.
std::shared_ptr<DnSessionContent> DnSessionContent::of(const YcGantt& gantt) {
  if (!gantt.content_) refuse<YcObjectDisposedException>();
  return gantt.content_;
}

void DnSessionContent::reOpen(ConfigurationTexts texts, TextView dataFile) {
  const bool replaced = replaceControl(texts, [&](ActXBaseControl& opened) {
    if (dataFile.empty()) return std::nullopt;
    const auto unitOf = [](ActXBaseControl& control) {
      return control.project().getProjectData().getTimeUnit();
    };
    // control_ is still the former control here, so both units can be compared. The warning is
    // left out if the file brought no records.
    const bool isOtherUnit = unitOf(opened) != unitOf(*control_);
    openDataFile(opened, dataFile);
    if (isOtherUnit && !opened.project().isEmpty()) {
      KlBAMessenger::showError(
          u"The configuration counts time in another unit than before, and so do the durations and "
          u"lags of the open data file now.");
    }
    return std::nullopt;
  });
  if (replaced) texts_ = std::move(texts);
}

void DnSessionContent::reOpenWithRecords(ConfigurationTexts texts) {
  const std::shared_ptr<ActXBaseControl> former = control_;
  former->run([&] { former->finishChanges(); });
  if (replaceControl(texts, [&](ActXBaseControl& opened) { return takeOver(opened, *former); })) {
    texts_ = std::move(texts);
  }
}

// Leaves texts_ alone, so a later ycReloadConfiguration still returns to the configuration that
// was opened, not to these present settings.
void DnSessionContent::reOpenAsItIs() {
  const std::shared_ptr<ActXBaseControl> former = control_;
  ConfigurationTexts texts = former->run([&] {
    former->finishChanges();
    return presentTexts(*former);
  });
  texts.faultsAreTold = true;
  replaceControl(texts, [&](ActXBaseControl& opened) { return takeOver(opened, *former); });
}

bool DnSessionContent::replaceControl(const ConfigurationTexts& texts, const Fill& fill) {
  std::shared_ptr<ActXBaseControl> opened = ActXBaseControl::open(texts, handlers_);
  if (dialogHost_) opened->holder().setVisitorFolder(dialogHost_->fileFolder);
  const std::optional<SameNodes> same = opened->run([&] { return fill(*opened); });
  // Filling can run handlers, and one of them may have destroyed the YcGantt, which closes
  // control_. The new control is then dropped.
  if (control_ && !control_->isOpen()) return false;

  opened->view().resizePanes(size_);
  // The ratio is kept in percent: 150 becomes 1.5 for the view.
  opened->view().setPixelRatio(pixelRatio_ / 100.0);
  if (control_) {
    opened->mouse().setBasicMode(control_->mouse().getBasicMode());
    opened->dialogSession() = control_->dialogSession();
    if (control_->view().offersAdditionalViews()) opened->view().offerAdditionalViews();
    same ? webPage_.pages.keepPlaces(*same) : webPage_.forgetPlaces();
    control_->close();
  }
  control_ = std::move(opened);
  return true;
}

void DnSessionContent::setSize(PixelSize size) {
  if (size == size_) return;
  size_ = size;
  control_->view().resizePanes(size);
}

void DnSessionContent::setPixelRatio(int percent) {
  pixelRatio_ = percent;
  control_->view().setPixelRatio(percent / 100.0);
}

YcGantt::YcGantt(const YcConfigurationStorage& storage)
    : content_(std::make_shared<DnSessionContent>(withBuiltInTexts(storage))) {}

YcGantt::YcGantt(YcGantt&&) noexcept = default;

YcGantt& YcGantt::operator=(YcGantt&& other) noexcept {
  // `former` ends up with the old content, and its destructor closes that control. Moving an
  // object onto itself gives it its content back.
  YcGantt former(std::move(other));
  std::swap(content_, former.content_);
  return *this;
}

YcGantt::~YcGantt() {
  if (content_) content_->close();
}

}  // namespace gantt
