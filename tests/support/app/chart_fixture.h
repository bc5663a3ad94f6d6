#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "app/data/field_value.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "support/app/plan_texts.h"
#include "support/app/recording_view.h"
#include "support/picture.h"

namespace app {
class RyLink;
class RyLogicNode;
}  // namespace app

namespace support {

// Counted from 1 March 2027, a Monday, which is day 1.
std::chrono::local_seconds planDay(int day);

// The values of a node of kPlanDefinition. It lasts from the start of one day to that of the other;
// its duration is their difference.
struct Task {
  app::Text id;
  int start = 1;
  int end = 2;
  app::Text name = {};  // by default its ID
  int done = 0;
  app::Text code = {};
  app::Text team = {};

  operator app::RecordValue() const;
};

// An open document with its holder, a recording view and the Gantt chart.
//
//   ChartFixture plan(u"[LayoutAttributes]\nBarNoOfInitialRows=5");
//   plan.load({{u"A", 1, 4}, {u"B", 4, 6}}, {{u"A", u"B"}});
//   EXPECT_EQ(plan.rowOf(u"B"), 5);
class ChartFixture {
 public:
  struct Texts {
    app::TextView changes = {};  // sections and keys that go over those of the configuration
    app::TextView definition = kPlanDefinition;
    app::TextView configuration = kPlanConfiguration;
  };
  // Both throw when the document cannot be opened.
  explicit ChartFixture(app::TextView changes = {}) : ChartFixture(Texts{.changes = changes}) {}
  explicit ChartFixture(const Texts& texts);
  ~ChartFixture();

  RecordingView view;
  app::RyGlobalDataHolder holder;
  app::RyMultiProject& project() const { return *project_; }
  app::RyBarChart& chart() const { return *project_->getRyBarChart(); }

  // These begin a loading phase, which endLoading ends. Null when the record is refused.
  app::RyLogicNode* addNode(const app::RecordValue& values);
  app::RyLink* addLink(app::TextView predecessor, app::TextView successor, app::TextView type = {},
                       int lag = 0);
  void endLoading() { project_->endLoading(); }
  struct Link {
    app::Text predecessor;
    app::Text successor;
  };
  void load(const std::vector<Task>& tasks, const std::vector<Link>& links = {});

  app::RyLogicNode* updateNode(const app::RecordValue& values);
  void deleteNode(app::TextView id);

  app::RyLogicNode* findNode(app::TextView id) const;
  app::RyLogicNode& node(app::TextView id) const;  // throws when there is none
  int rowOf(app::TextView id) const;               // in the raster; 0 when it has none
  // For each diagram row the IDs of its bars, sorted and joined by "+".
  std::vector<std::string> rows() const;
  // The seconds of a day, as the engine counts them.
  uint32_t seconds(int day) const;

  // The whole chart from its top left corner, at 96 dots per inch.
  Picture picture(int width = 1250, int height = 400) const;

 private:
  app::MessengerScope messenger_;
  std::unique_ptr<app::RyMultiProject> project_;
};

}  // namespace support
