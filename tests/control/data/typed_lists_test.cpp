// With a field that lists the predecessors of each task, what a visitor types there is a link at
// once, as if it had been drawn.
#include <gtest/gtest.h>

#include <string>

#include "control/data/predecessor_lists.h"
#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;

// A chart with three tasks whose table shows the predecessor list in its first field. Use it by
// calling type() and then comparing links() and heard. Its handlers capture this, so an object
// must stay where it was constructed.
class ListedPlan {
 public:
  ListedPlan() : chart(withPredecessorLists()) {
    chart.SetInPlaceEditingOnNodesInTableEnabled(true);
    const YcTable table = chart.TableCollection().Active();
    table.TableFormatCollection()
        .FormatByName("StandardList")
        .FormatField(0)
        .SetTextDataFieldIndex(kPredecessors);
    for (const char* const id : {"1", "2", "3"}) chart.InsertNodeRecord({id, "Task"});
    chart.EndLoading();
    chart.RenderPng();
    // The handlers come after the tasks are loaded and drawn, so heard holds only what later
    // typing causes.
    chart.YcLinkCreating([this](auto& event) { answer(event, "creating "); });
    chart.YcLinkDeleting([this](auto& event) { answer(event, "deleting "); });
    chart.YcLinkCreated([this](auto&) { heard += "created "; });
    chart.YcLinkDeleted([this](auto&) { heard += "deleted "; });
  }

  // Into the list of the first task. Answers the links, with their types.
  std::string type(const std::string& list) {
    // Each call starts a new log, so that a step is compared with its own events alone.
    heard.clear();
    const YcRect rows = chart.ComponentRect(YcComponentType::ycListComponent);
    int x = rows.Left;
    // Tells whether the pixel column x, ten pixels below the top of the list, lies in the field
    // bound to kPredecessors. The loop below moves right until it does, or until the list ends.
    const auto isInList = [&] {
      const auto hit = chart.TableCollection().Active().IdentifyFormatField(x, rows.Top + 10);
      return hit &&
             hit->Format.FormatField(hit->FormatFieldIndex).TextDataFieldIndex() == kPredecessors;
    };
    while (x < rows.Right && !isInList()) ++x;
    const std::string at = std::to_string(x + 10), y = std::to_string(rows.Top + 10);
    const YcRequest click{{"gantt.cmd", "click"}, {"gantt.x", at}, {"gantt.y", y}};
    // A reply with a null editor means that the click has opened none, so the same click is sent
    // once more.
    if (chart.HandleRequest(click).find("\"editor\":null") != std::string::npos)
      chart.HandleRequest(click);
    chart.HandleRequest({{"gantt.cmd", "refresh"}, {"gantt.value", list}});
    return links();
  }
  // Writes each link as predecessor, ">" and successor, followed by its type from field 3, as in
  // "3>1SS ". A value that is not a string adds nothing.
  std::string links() const {
    std::string links;
    for (const YcLink& link : chart.LinkCollection()) {
      links += link.PredecessorNode().ID() + ">" + link.SuccessorNode().ID();
      const FieldValue value = link.AllData()[3];
      const auto* const type = std::get_if<std::string>(&value);
      links += (type ? *type : "") + " ";
    }
    return links;
  }

  YcGantt chart;
  std::string heard;
  bool refuses = false;

 private:
  // Only the events before a change come here. With refuses set, they are logged and then turned
  // down, so no "created " or "deleted " follows.
  void answer(auto& event, const char* what) {
    heard += what;
    if (refuses) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  }
};

// Each step starts from the links that the one before it left. From "2;3SS" to "2;3" the link
// changes its type without an event. "9;1;3" asks only to delete 2>1: there is no task 9, and 1 is
// the task itself.
TEST(TypedLists, AreFollowedByTheirLinks) {
  ListedPlan plan;
  const struct {
    const char* list;
    bool refuses;
    const char* links;
    const char* heard;
  } steps[] = {
      {"2", true, "", "creating "},
      {"2", false, "2>1 ", "creating created "},
      {"2;3SS", false, "2>1 3>1SS ", "creating created "},
      {"2;3", false, "2>1 3>1 ", ""},
      {"9;1;3", true, "2>1 3>1 ", "deleting "},
      {"3", false, "3>1 ", "deleting deleted "},
      {"", false, "", "deleting deleted "},
  };
  const ScratchFolder folder;
  for (const auto& step : steps) {
    SCOPED_TRACE(step.list);
    plan.refuses = step.refuses;
    EXPECT_EQ(plan.type(step.list), step.links);
    EXPECT_EQ(plan.heard, step.heard);
    // Saving must leave the links as they are.
    plan.chart.Save(folder / "plan.csv");
    EXPECT_EQ(plan.links(), step.links);
  }
}

}  // namespace
}  // namespace gantt
