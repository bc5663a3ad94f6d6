#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "app/model/chart/nodes/same_nodes.h"
#include "app/views/pane_layout.h"
#include "control/base/control.h"
#include "control/web/web_page.h"
#include "gantt/control.h"

namespace gantt::detail {

struct DialogHost;

// What a YcGantt points to: its present control, and what outlasts one.
class DnSessionContent : public std::enable_shared_from_this<DnSessionContent> {
 public:
  explicit DnSessionContent(ConfigurationTexts texts);

  // Whoever works with it holds it: a handler may destroy the YcGantt meanwhile.
  static std::shared_ptr<DnSessionContent> of(const YcGantt& gantt);

  ActXBaseControl& control() const { return *control_; }
  void close() { control_->close(); }
  const ConfigurationTexts& getOpeningTexts() const { return texts_; }

  // Builds a second control, with the records of that file, and takes it if all goes well.
  void reOpen(ConfigurationTexts texts, TextView dataFile);
  // The same with the present records, whose tables the new settings must have too, and all else
  // that no configuration keeps.
  void reOpenWithRecords(ConfigurationTexts texts);
  // The same with the present settings and records, for settings that only a new control takes in.
  void reOpenAsItIs();
  void setSize(PixelSize size);
  PixelSize getSize() const { return size_; }
  void setPixelRatio(int percent);
  int getPixelRatio() const { return pixelRatio_; }
  WebPage& webPage() { return webPage_; }
  DialogHost& dialogHost();

  template <class Args>
  void setHandler(std::function<void(Args&)> handler) {
    handlers_->set<Args>(std::move(handler));
    control_->activateEventLists();
  }

 private:
  // `fill` answers which nodes are the same as before, if any. False when a handler has destroyed
  // the YcGantt meanwhile.
  using Fill = std::function<std::optional<SameNodes>(ActXBaseControl& opened)>;
  bool replaceControl(const ConfigurationTexts& texts, const Fill& fill);

  ConfigurationTexts texts_;
  PixelSize size_{1200, 600};
  int pixelRatio_ = 100;
  WebPage webPage_;
  std::shared_ptr<DialogHost> dialogHost_;  // made when it is first needed
  std::shared_ptr<EventHandlers> handlers_ = std::make_shared<EventHandlers>();
  std::shared_ptr<ActXBaseControl> control_;
};

// A member of YcGantt is one of these.
template <class Body>
auto call(const YcGantt& gantt, const Body& body) {
  const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(gantt);
  ActXBaseControl& control = session->control();
  return control.run([&] { return body(control); });
}

// The configuration as it is now.
ConfigurationTexts presentTexts(ActXBaseControl& control);
// Both have the tables in a file beside it.
void exportConfiguration(ActXBaseControl& control, TextView file);
void importConfiguration(DnSessionContent& session, TextView file);
// The same for a file that a visitor has chosen: it decides neither where the server reads and
// writes, nor about pictures that are closed to him. The records stay, with the time unit that they
// count, unless the file has other tables. False, and nothing changes, when they would be lost then
// and may not.
bool importVisitorsConfiguration(DnSessionContent& session, TextView file,
                                 const std::function<bool()>& mayLoseRecords);
// Replaces the records of all tables. Throws for a file that can't be read.
void openDataFile(ActXBaseControl& control, TextView file);
void emptyAllDataTables(ActXBaseControl& control);

}  // namespace gantt::detail
