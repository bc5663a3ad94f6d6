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
  // The automatic run, if anything is due. Each change of the chart ends with it
  // (update_suspension.h), so nobody else has to ask for it.
  bool scheduleProject() { return scheduleProject(Request{}); }

  // What that has to read. Of a node, only what scheduling reads counts; without the values before,
  // all of it has changed. A link may be about to go. Where tasks are in the outline need not be
  // told.
  void noteChange(RyLogicNode& node, const GfDCUser* before = nullptr);
  void noteChange(const RyLink& link);
  void noteChangeOfAll();

  // The automatic run for changes of these nodes that may yet be taken back. It only writes the
  // records, and answers their nodes with the former values: events and chart are the caller's
  // business.
  RyDCList<RyLogicNode> scheduleTentatively(std::span<RyLogicNode* const> changed);
  // While the chart is told what a run has written: the schedule knows that already.
  Restore<bool> knowsChanges(bool knows = true) { return Restore(knows_, knows_ || knows); }
  // The change stays. Reports why the run has failed, or fits the time scale to its dates. What the
  // application has corrected is scheduled now.
  void keepTentativeSchedule();

 private:
  // What the net doesn't know yet. At first that is all.
  struct News {
    enum class Due { no, withNextChange, now };
    Due due = Due::withNextChange;  // when an automatic run takes it up
    bool areOfAll = true;           // else only of these nodes, with their links
    std::vector<Watched<RyLogicNode>> nodes = {};
    std::vector<Watched<RyLogicNode>> phases = {};  // in which tasks have come or gone

    void add(RyLogicNode& node);
  };

  int run(const Request& request);  // answers the scheduler's result
  bool isAnythingDue() const;
  void takeUpPlaced(News& news);
  std::vector<RyLink*> findPart(bool isAll, const News& news);
  void transferTerms();
  void setWindow(const Request& request, std::span<RyLogicNode* const> newTasks);
  uint32_t findStart(const Request& request, std::span<RyLogicNode* const> newTasks);
  RyDCList<RyLogicNode> writeResults();
  bool takeResults(const Request& request);
  void reportFailure(int result) const;
  void reportCycle() const;
  void adjustProjectDatesToSchedule();

  RyMultiProject& project_;
  std::unique_ptr<GfgsProject> gsProject_;
  std::unique_ptr<GfgsScheduler> scheduler_;
  bool autoSchedule_ = false;
  // Where nobody has set a start, the first automatic run finds it; new tasks may bring another.
  uint32_t automaticStart_ = 0;
  bool running_ = false;
  bool knows_ = false;

  // Of the last run, or the present one.
  std::unique_ptr<ScheduledPhases> phases_;
  ScheduleTerms terms_;
  std::vector<RyLogicNode*> toRead_;
  std::optional<Text> unreadable_;  // why it could not read its data
  News news_;                       // since then
  // Tasks that it has planned before they had a place in the outline. They enter the net again.
  std::vector<Watched<RyLogicNode>> unplaced_;

  std::optional<int> tentativeResult_;
};

}  // namespace app
