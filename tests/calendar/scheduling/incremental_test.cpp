/*
 * Checks that a scheduler which has already computed a project gives the same results after a
 * change as one that starts anew. Two tests follow single changes through small plans, where the
 * expected dates can be worked out by hand. The last one changes random projects step by step and
 * compares the results as text with those of an equal project, rebuilt from the same seed and
 * scheduled once. This works only if equal seeds lead to the same random numbers in the same
 * order.
 */
#include <gtest/gtest.h>

#include <random>

#include "calendar/scheduling/plan.h"
#include "foundation/core/error.h"

namespace calendar {
namespace {

// A project that changes at random. Equal numbers make equal projects.
class ChangingProject {
 public:
  // Creates at least four nodes and six links, so change() finds one of each to pick.
  explicit ChangingProject(unsigned seed) : random_(seed) {
    project_->setProjectCalendar(week_.get());
    project_->setTimeUnit(TimeUnit::hour);
    if (seed % 4 == 0) countInDays();
    project_->given.start = date();
    for (int i = pick(4, 14); i > 0; --i) addNode();
    for (int i = pick(6, 24); i > 0; --i) addLink();
  }

  void change() {
    // Node, link and kind of change are drawn before anything can return, so projects with equal
    // seeds stay in step even if nothing changes.
    GsNode& node = *nodes_[place(nodes_)];
    GsLink& link = *links_[place(links_)];
    const int what = pick(0, 24);
    if (node.isPoint() && (what < 10 || what > 22)) return;  // it has no inputs
    switch (what) {
      case 0:
        return node.set(&GsNode::startNotEarlierThan, maybeDate());
      case 1:
        return node.set(&GsNode::endNotLaterThan, maybeDate());
      case 2:
        return node.set(&GsNode::actualStart, maybeDate());
      case 3:
        return node.set(&GsNode::actualEnd, maybeDate());
      case 4:
        return node.set(&GsNode::maximumDuration, pick(0, 30));
      case 5:
        return node.set(&GsNode::statusDate, maybeDate());
      case 6:
        return node.setRemainingDuration(pick(0, 20));
      case 7:
        return node.setPercentComplete(pick(0, 10000));
      case 8:
        return node.set(&GsNode::calendar, pick(0, 1) ? days_ : nullptr);
      case 9:
        return node.set(&GsNode::timeUnit, pick(0, 1) ? TimeUnit::minute : TimeUnit());
      case 10:
        return link.set(&GsLink::calendar, pick(0, 1) ? days_ : nullptr);
      case 11:
        return link.set(&GsLink::type, static_cast<GsLink::Type>(pick(0, 4)));
      case 12:
        return link.set(&GsLink::placement, static_cast<GsLink::Placement>(pick(0, 3)));
      case 13:
        project_->given.start = maybeDate();
        return;
      case 14:
        project_->given.end = maybeDate();
        return;
      case 15:
        return project_->setStatusDate(maybeDate());
      case 16:
        return project_->setProjectCalendar(pick(0, 3) ? week_.get() : days_.get());
      case 17:
        return addNode();
      case 18:
        return addLink();
      case 19:
        // The link stays in links_, so later changes can pick it although it no longer belongs to
        // the project.
        return project_->removeLink(&link);
      case 20:
        // Keeps at least two nodes, as place() cannot pick from an empty list.
        if (nodes_.size() < 3) return;
        // The project gives up the node while nodes_ still holds it; then the list lets go.
        project_->removeNode(&node);
        std::erase(nodes_, &node);
        return;
      case 21:
        return link.set(&GsLink::lag, pick(-9, 9));
      case 22:
        return addJoinedNode();
      default:
        return node.set(&GsNode::duration, static_cast<std::uint32_t>(pick(0, 30)));
    }
  }

  // All results, a line for each object, or the error.
  std::string schedule(GsScheduler& scheduler) {
    try {
      // An answer other than 0 becomes the whole text, as does an error below. Both ways of
      // computing must therefore fail alike, too.
      if (const int answer = scheduler.schedule(*project_)) return std::to_string(answer);
    } catch (const foundation::KlError& error) {
      return "error " + std::to_string(error.getErrorCode());
    }
    std::string text = "project " + Plan::toText(project_->scheduled);
    const auto add = [&](const char* kind, std::size_t index, const GsSchedulObject& object) {
      text += '\n' + (kind + std::to_string(index + 1)) + ": " + Plan::toText(object.results());
    };
    for (std::size_t i = 0; i < nodes_.size(); ++i) add("node ", i, *nodes_[i]);
    // Links that were not joined, or whose node is gone, can lack an end, hence the check for
    // null.
    const auto isActivity = [](const GsNode* end) {
      return end && end->kind() == GsNode::Kind::activity;
    };
    for (std::size_t i = 0; i < links_.size(); ++i) {
      // Leaves out links with a point at either end. The number of a link is its place in links_,
      // so gaps do not shift the others.
      if (isActivity(links_[i]->predecessor()) && isActivity(links_[i]->successor()))
        add("link ", i, *links_[i]);
    }
    return text;
  }

 private:
  // Both bounds can be drawn.
  int pick(int first, int last) { return std::uniform_int_distribution(first, last)(random_); }
  template <class List>
  std::size_t place(const List& list) {
    return static_cast<std::size_t>(pick(0, static_cast<int>(list.size()) - 1));
  }
  // Work of eight hours, of which some days have four.
  void countInDays() {
    project_->setTimeUnit(TimeUnit::day);
    for (GsCalendar* const calendar : {week_.get(), days_.get()}) {
      // Applies to both calendars, so a node that changes its calendar still counts in days of the
      // same length.
      calendar->roundTimes = calendar->durationMode = true;
      calendar->workDaySeconds = 8 * kHour;
      // Taking away 12 to 16 leaves four hours of a workday, half of what workDaySeconds says.
      for (const int day : {3, 5, 11, 12, 19, 26})
        calendar->addWorkOrNonWorkInterval(*makeInterval(system_.get(), at(day, 12), at(day, 16)),
                                           IntervalType::nonWork);
    }
  }
  Seconds date() { return kMonday + static_cast<Seconds>(pick(0, 20 * 24)) * kHour; }
  // 0 stands for no date, and comes up half of the time.
  Seconds maybeDate() { return pick(0, 1) ? date() : 0; }

  void addNode() {
    const auto node = nodes_.emplace_back(make<GsNode>());
    project_->addNode(node.get());
    // One node in four gets another kind and no duration, the others a duration of 0 to 30.
    pick(0, 3) == 0 ? node->setKind(static_cast<GsNode::Kind>(pick(1, 3)))
                    : node->set(&GsNode::duration, static_cast<std::uint32_t>(pick(0, 30)));
  }
  // Joins an activity with points, as another one is joined.
  void addJoinedNode() {
    // Chosen before the new node exists, so it cannot be its own model. The reference is to the
    // node, not to its place in the vector, and outlives the growth of nodes_.
    const GsNode& other = *nodes_[place(nodes_)];
    GsNode& node = *nodes_.emplace_back(make<GsNode>());
    node.set(&GsNode::duration, static_cast<std::uint32_t>(pick(0, 30)));
    project_->addNode(&node);
    const auto join = [&](const GsLink& link, GsNode* before, GsNode* after) {
      // Takes over the type alone; lag, placement and calendar are those of a new link.
      links_.push_back(make<GsLink>(link.type));
      project_->addLink(before, after, links_.back().get());
    };
    const std::vector<GsLink*> incoming = other.incoming(), outgoing = other.outgoing();
    for (const GsLink* const link : incoming)
      if (link->predecessor()->kind() != GsNode::Kind::activity)
        join(*link, link->predecessor(), &node);
    for (const GsLink* const link : outgoing)
      if (link->successor()->kind() != GsNode::Kind::activity)
        join(*link, &node, link->successor());
  }
  void addLink() {
    const auto link = links_.emplace_back(make<GsLink>(static_cast<GsLink::Type>(pick(1, 4))));
    // Two statements fix the order of the draws. As arguments of one call, they could be evaluated
    // in either order, and equal seeds might give different projects.
    const std::size_t first = place(nodes_);
    const std::size_t second = place(nodes_);
    // The link stays in links_ without ends: later changes can set its values, but it joins
    // nothing.
    if (first == second) return;
    // Leads from the earlier node in the list to the later, so links made here close no loop among
    // themselves. addJoinedNode can also lead from a new last node back to a point in front of it.
    project_->addLink(nodes_[std::min(first, second)].get(), nodes_[std::max(first, second)].get(),
                      link.get());
  }

  // The members below are built in this order: the calendars need the system, and the project
  // follows.
  std::mt19937 random_;
  Ref<foundation::KlBaseSystem> system_ = makeSystem();
  Ref<GsCalendar> week_ = makeCalendar(system_.get(), makeWeek(system_.get()).get());
  Ref<GsCalendar> days_ = makeCalendar(system_.get(), makeWeek(system_.get(), 7).get());
  Ref<GsProject> project_ = make<GsProject>(system_.get());
  std::vector<Ref<GsNode>> nodes_;
  std::vector<Ref<GsLink>> links_;
};

TEST(IncrementalScheduling, TakesNoticeOfSmallChanges) {
  Plan plan;
  plan.add('A', 8);
  plan.add('B', 4);
  plan.add('C', 16);
  plan.link('A', 'B', GsLink::Type::startStart);
  // Uses the scheduler of the plan each time, so from the second call on it knows earlier results.
  const auto startOfB = [&] {
    EXPECT_EQ(plan.scheduler->schedule(*plan.project), 0);
    return plan['B'].results().early.start;
  };
  EXPECT_EQ(startOfB(), at(1, 8));
  // The end of A stays where it is.
  plan['A'].set(&GsNode::startNotEarlierThan, at(1, 12));
  // B starts with A and must move to 12:00, though a look at the end of A alone would show no
  // change.
  plan['A'].set(&GsNode::duration, 4);
  EXPECT_EQ(startOfB(), at(1, 12));
  // This link makes B wait for the end of A at 16:00, so B starts the next morning.
  GsLink& second = plan.link('A', 'B');
  EXPECT_EQ(startOfB(), at(2, 8));
  // The lag counts as work: 24 hours fill days 2, 3 and 4, and B starts on day 5.
  second.set(&GsLink::lag, 24);
  EXPECT_EQ(startOfB(), at(5, 8));
}

// A works on weekends, too, and has to end while B stays where it is.
TEST(IncrementalScheduling, LinksReachTheNextWorkOfASuccessorWithAnotherCalendar) {
  Plan plan;
  plan.project->given.end = at(5, 16);
  const Ref<GsProfile> allDays = makeWeek(plan.system.get(), 7);
  plan.add('A', 4).set(&GsNode::calendar, makeCalendar(plan.system.get(), allDays.get()));
  plan['A'].set(&GsNode::endNotLaterThan, at(8, 16));
  // A calendar without profiles at first. Later, the null pointer lets B fall back to the calendar
  // of the project.
  plan.add('B', 8).set(&GsNode::calendar, make<GsCalendar>(plan.system.get()));
  plan.link('A', 'B', GsLink::Type::finishFinish);
  const auto latestEndOfA = [&] {
    EXPECT_EQ(plan.scheduler->schedule(*plan.project), 0);
    return plan['A'].results().late.end;
  };
  EXPECT_EQ(latestEndOfA(), at(5, 16));
  plan['B'].set(&GsNode::calendar, nullptr);
  // B ends on Friday, day 5, and its next work is on Monday. A can use the weekend without moving
  // B, and its last work before that Monday ends on Sunday at 16:00.
  EXPECT_EQ(latestEndOfA(), at(7, 16));
}

// Each change is computed in two ways: by the scheduler that knows the results before it, and anew.
TEST(IncrementalScheduling, EqualsFullRuns) {
  for (unsigned seed = 1; seed <= 2000; ++seed) {
    // Separate from the generator in the project, so drawing options and mode does not disturb the
    // changes.
    std::mt19937 random(seed);
    const unsigned options = random() & 0x3ff;
    const auto mode =
        std::array{GsScheduler::Mode::automatic, GsScheduler::Mode::automatic,
                   GsScheduler::Mode::forward,   GsScheduler::Mode::forwardOnly,
                   GsScheduler::Mode::backward,  GsScheduler::Mode::backwardOnly}[random() % 6];
    const auto newScheduler = [&] {
      const auto scheduler = make<GsScheduler>();
      scheduler->mode = mode;
      // Clears all other options first, so that those a new scheduler may start with do not count.
      scheduler->removeOptions(~options);
      scheduler->addOptions(options);
      return scheduler;
    };
    ChangingProject project(seed);
    const auto scheduler = newScheduler();
    // Gives the scheduler results to build on before the first change.
    project.schedule(*scheduler);
    for (int changes = 1; changes <= 9; ++changes) {
      project.change();
      ChangingProject fresh(seed);
      // Replays all changes so far without scheduling in between, so nothing left in the project
      // by earlier runs can influence the expected text.
      for (int i = 0; i < changes; ++i) fresh.change();
      // The message names what is needed to repeat a failure: seed, options, mode and the number
      // of changes.
      ASSERT_EQ(project.schedule(*scheduler), fresh.schedule(*newScheduler()))
          << "seed " << seed << ", options " << options << ", mode " << int(mode) << ", change "
          << changes;
    }
  }
}

}  // namespace
}  // namespace calendar
