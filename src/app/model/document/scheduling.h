#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "app/base/texts/text.h"
#include "app/engine_names.h"
#include "app/model/document/schedule_transfer.h"

namespace app {

class RyLink;
class RyLogicNode;
class RyMultiProject;
class ScheduledPhases;
template <class Object>
class RyDCList;

// Works out the dates and floats of a document's activities from their durations and links, and
// writes them into the records. The net stays between the runs. Where nothing but records has
// changed, an automatic run reads only those of which it was told, and works out what follows from
// them. Without such a change there is none.
class Scheduling {
 public:
  struct Request {
    bool force = false;  // also while automatic scheduling is off, or the user drags
    // In seconds; 0 is not given. The first ones given stay as the window of later runs.
    uint32_t start = 0;
    uint32_t end = 0;
    std::vector<Watched<RyLogicNode>>* changed = nullptr;  // gets the nodes whose records change
  };

  explicit Scheduling(RyMultiProject& project);
  ~Scheduling();

  // Null while time scheduling is switched off in the settings.
  GfgsProject* getGsProject() const { return gsProject_.get(); }

  bool getAutoSchedule() const { return autoSchedule_; }
  void setAutoSchedule(bool on);
  bool getScheduleSuccessorsOnly() const;
  void setScheduleSuccessorsOnly(bool on);

  // True when a record has changed. A cycle of links is reported and its nodes are selected. An
  // activity whose dates can't be worked out is reported, and so is a value that is no number or
  // date; no date changes then. What handlers change meanwhile is scheduled in its turn.
  bool scheduleProject(const Request& request);
  // The automatic run after changes. While the chart's updates are suspended it waits for their
  // end.
  bool scheduleProject() { return scheduleProject(Request{}); }
  // The same after a change that may concern any node.
  bool scheduleAnew();

  // What the next automatic run has to read. Of a node, only what scheduling reads counts; without
  // the values before, all of it has changed. A link may be about to go.
  void noteChange(RyLogicNode& node, const GfDCUser* before = nullptr);
  void noteChange(const RyLink& link);

  // The automatic run for changes of these nodes that may yet be taken back. It only writes the
  // records, and answers their nodes with the former values: events and chart are the caller's
  // business.
  RyDCList<RyLogicNode> scheduleTentatively(std::span<RyLogicNode* const> changed);
  // While the chart is told what a run has written: the schedule knows that already.
  Restore<bool> knowsChanges(bool knows = true) { return Restore(knows_, knows_ || knows); }
  // The change stays. Reports why the run has failed, or fits the time scale to its dates. What the
  // application has corrected is scheduled now.
  void keepTentativeSchedule();
  // Makes up for an automatic run that a drag has held back, however that has ended.
  void catchUpAfterDrag();

 private:
  int run(const Request& request);  // answers the scheduler's result
  void readNextTime(RyLogicNode& node);
  bool isAnythingDue();
  std::vector<RyLink*> takeChanges(bool all);
  int compute(bool anew);
  void setWindow(const Request& request);
  uint32_t findStart(const Request& request);
  RyDCList<RyLogicNode> writeResults();
  bool takeResults(const Request& request);
  void reportFailure(int result) const;
  void reportCycle() const;
  void adjustProjectDatesToSchedule();

  RyMultiProject& project_;
  std::unique_ptr<GfgsProject> gsProject_;
  std::unique_ptr<GfgsScheduler> scheduler_;
  std::unique_ptr<ScheduledPhases> phases_;  // of the last run
  bool autoSchedule_ = false;
  // Where nobody has set a start, the first automatic run finds it; new tasks may bring another.
  uint32_t automaticStart_ = 0;
  bool running_ = false;
  bool knows_ = false;

  bool isDue_ = true;
  bool isOvertaken_ = false;  // the present run, by something that it could not know
  // Since a run went through: these nodes, with their links, are all that the net doesn't know yet.
  bool isNetKnown_ = false;
  std::vector<Watched<RyLogicNode>> changed_;
  ScheduleTerms terms_;               // of that run
  std::vector<RyLogicNode*> toRead_;  // in the present run

  std::optional<int> tentativeResult_;
  std::optional<Text> unreadable_;  // why the last run could not read its data
  bool isOwedToDrag_ = false;
};

}  // namespace app
