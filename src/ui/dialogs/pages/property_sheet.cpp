/*
 * Runs the sheet that holds the pages: it builds them as tabs, checks them all before writing any,
 * and brings the chart up to date afterwards. Where a change needs the document opened anew, or a
 * configuration is to be imported, it records that in the session and ends. The session outlives
 * the sheet and carries page, position and changed state to the next one.
 */
#include "ui/dialogs/pages/property_sheet.h"

#include <algorithm>

#include "app/appearance/visitor_pictures.h"
#include "app/base/texts/resource_text.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/settings/client.h"
#include "app/views/bar_view.h"
#include "ui/dialogs/pages/chart_pages.h"
#include "wrapper/chart.h"

namespace ui {
namespace {

// After any of its settings may have changed.
void showSettings(app::RyBarChart& chart) {
  chart.getClient().updateAttributes();
  chart.decoration().updateGfTrackingSpaceHighlight();
  chart.updateColors();
  chart.links().updateAllLinks();
  chart.getGfChart().update();
  chart.updates().updatePanes(app::PaneUpdate::tables | app::PaneUpdate::rows);
  chart.changes().allChanged(app::Shared::net);
}

}  // namespace

// The pages receive this sheet while it is still being constructed, so their constructors may keep
// the reference but must not call the sheet.
PropertySheet::PropertySheet(const DialogContext& context, TextView product,
                             app::RyMultiProject& project, app::RyBarView& view, Session& session)
    : KlBADialog(context, Text(u"Properties of ").append(product), DialogId::generalPage,
                 {.apply = true, .help = true}),
      session_(session),
      view_(view),
      pages_(makeChartPages({*this, project, view})) {}

Layout PropertySheet::content() {
  std::vector<TabPage> all;
  for (const auto& page : pages_) all.push_back({page->caption(), page->content()});
  const Layout layout = tabs(all);
  tabs_ = static_cast<Tabs*>(layout.control().get());
  tabs_->showPage(session_.page);
  return layout;
}

void PropertySheet::described() {
  KlBADialog::described();
  // Calls the base version directly, since the override could end the sheet.
  if (session_.hasChanged) KlBADialog::noteApplied();
  if (session_.corner) openAt(*session_.corner);
}

bool PropertySheet::isModified() const {
  return !session_.imported.empty() ||
         std::ranges::any_of(pages_, [](const auto& page) { return page->isModified(); });
}

bool PropertySheet::commit() {
  if (!session_.imported.empty()) {
    // An import takes precedence: edits waiting on the pages are neither validated nor written.
    session_.next = Session::Next::import;
    return true;
  }
  // All pages are validated before the first is written, so a refusal leaves the chart untouched.
  // The page at fault is brought to the front before its message appears.
  for (int index = 0; index < std::ssize(pages_); ++index) {
    const Refusal refusal = pages_[index]->validate();
    if (!refusal) continue;
    tabs_->showPage(index);
    showMessage(home(), *refusal);
    return false;
  }
  if (!isModified()) return true;
  session_.hasChanged = true;
  writePages();
  return true;
}

void PropertySheet::writePages() {
  app::RyBarChart& chart = view_.getChart();
  // Taken before the pages write, so that judge() can work with the state from before the change.
  const app::VisitorPictures pictures(chart);
  // Writing and refreshing happen within one suspension, so the chart isn't updated between one
  // page and the next.
  chart.updates().whileSuspended([&] {
    for (const auto& page : pages_) page->apply();
    pictures.judge(chart);
    showSettings(chart);
  });
  // Asked only after apply(), because the setters themselves raise this flag.
  if (std::ranges::any_of(pages_, [](const auto& page) { return page->needsReopening(); })) {
    session_.next = Session::Next::reopen;
  }
}

void PropertySheet::noteApplied() {
  KlBADialog::noteApplied();
  if (session_.next == Session::Next::nothing) return;
  session_.goesOn = true;
  session_.page = tabs_->currentPage();
  session_.corner = {bounds().x, bounds().y};
  end(true);
}

void PropertySheet::noteChange() {
  session_.hasChanged = true;
  KlBADialog::noteApplied();
  // Elements edited in a dialog may include tables and fields that the pages list.
  for (const auto& page : pages_) page->fillLists();
}

DialogId PropertySheet::helpId() const { return pages_[tabs_->currentPage()]->helpId(); }

bool PropertySheet::keyDown(const Input& input) {
  return pages_[tabs_->currentPage()]->keyDown(input) || KlBADialog::keyDown(input);
}

}  // namespace ui
