/*
 * Keeps the page settings of a chart beside the printer properties and tells the charts that print
 * with them about changes. A chart is entered as a user while its output is active; a change
 * restarts the outputs of the users, and detaching ends them. Users are plain pointers, so a chart
 * must be removed before it goes.
 */
#include "engine/core/output/page_layout.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/formats/format.h"

namespace engine {

PageSettings::PageSettings() = default;
PageSettings::PageSettings(const PageSettings&) = default;
PageSettings& PageSettings::operator=(const PageSettings&) = default;
PageSettings::~PageSettings() = default;

bool PageSettings::hasPageText() const {
  return !title.text.isEmpty() || std::ranges::any_of(footers, [](const PageText& footer) {
    return !footer.text.isEmpty();
  });
}

YcPageLayout::YcPageLayout(KlSystem* system)
    : KlPrinterProperties(system, printerOutput), KlRObj(system) {}

YcPageLayout::~YcPageLayout() noexcept = default;

// Both values go in with one call, so that the outputs do not restart with a new count and an old
// list.
void YcPageLayout::setTableColumns(int32_t count, const KlString& list) {
  PageSettings changed = settings_;
  changed.tableColumns = count;
  changed.tableColumnList = list;
  setSettings(changed);
}

void YcPageLayout::chooseOrientation(uint16_t orientation) {
  orientationChosen_ = true;
  setOrientation(orientation);
}

void YcPageLayout::resetToDefaults() {
  // Assigned directly, without setValue; the request at the end announces the whole reset.
  settings_ = {};
  orientationChosen_ = false;
  KlPrinterProperties::resetToDefaults();
  requestUpdate();
}

bool YcPageLayout::isEqual(const KlObject* other) const {
  const auto* const layout = dynamic_cast<const YcPageLayout*>(other);
  return layout && settings_ == layout->settings_ && KlPrinterProperties::isEqual(other);
}

void YcPageLayout::copyTo(YcPageLayout& target, Copy what) const {
  const bool automatic = target.getAutoUpdate();
  // Held back until all steps are done, so that outputs do not restart with half of the settings.
  // The target gets its own mode back afterwards.
  target.setAutoUpdate(false);
  target.setSettings(settings_);
  KlPrinterProperties::copyTo(target, false, what == Copy::ontoPrinter);
  if (orientationChosen_) target.chooseOrientation(getOrientation());
  target.setAutoUpdate(automatic);
}

void YcPageLayout::addUser(YcChart& chart) {
  // Entered once at most, or a change would restart the same output twice.
  if (std::ranges::count(users_, &chart) == 0) users_.push_back(&chart);
}

void YcPageLayout::removeUser(YcChart& chart) { std::erase(users_, &chart); }

// Both walk a copy: an output that ends or begins changes the list.

void YcPageLayout::releaseUsers() {
  for (YcChart* const chart : std::vector(users_)) chart->output().endOutput();
}

void YcPageLayout::settingsChanged() {
  for (YcChart* const chart : std::vector(users_)) chart->output().restartOutput(*this);
}

YcPrinter::YcPrinter(KlSystem* system, const KlString& name) : YcPageLayout(system) {
  setPrinterName(name, true);
}

}  // namespace engine
