/*
 * Measures how scheduling grows with the number of activities in nets of different shapes. Net
 * owns a project with its calendar, activities and scheduler, and the make functions add links to
 * form a chain, layers or a star. Full runs schedule a fresh net. The cases with a change schedule
 * once during preparation, then alter the net, so that the returned work only has to schedule
 * again.
 */
#include <memory>
#include <random>
#include <vector>

#include "bench/calendar/cases.h"
#include "bench/growth.h"
#include "calendar/scheduling/scheduler.h"
#include "tests/calendar/patterns.h"

using namespace calendar;

namespace {

// Activities of 1 to 8 hours on a calendar with work from Monday to Friday, 8:00 to 16:00.
class Net {
 public:
  explicit Net(int size) {
    project_->setProjectCalendar(makeCalendar(system_.get(), makeWeek(system_.get()).get()).get());
    project_->setTimeUnit(TimeUnit::hour);
    // Starts early enough for the longest chain: 20,000 activities of 4.5 hours on average fill
    // 11,250 working days, or about 43 years, and so end before kMonday.
    project_->given.start = kMonday - 60 * 365 * kDay;
    for (int i = 0; i < size; ++i) add();
  }

  void add() {
    const Ref<GsNode>& node = nodes_.emplace_back(make<GsNode>());
    // The new node is already counted, so the first gets 2 hours, the seventh 8 and the eighth 1.
    node->set(&GsNode::duration, static_cast<std::uint32_t>(1 + nodes_.size() % 8));
    project_->addNode(node.get());
  }

  void link(int predecessor, int successor, GsLink::Type type = GsLink::Type::finishStart) {
    project_->addLink(node(predecessor), node(successor), make<GsLink>(type).get());
  }
  // A crew counts durations by its own working day: one day means 24 hours for a crew without a
  // profile and 8 hours for one with the working week.
  Ref<GsCalendar> makeCrew(bool worksRoundTheClock) {
    const auto crew = make<GsCalendar>(system_.get());
    if (!worksRoundTheClock) crew->addProfile(makeWeek(system_.get()).get());
    crew->durationMode = true;
    crew->workDaySeconds = (worksRoundTheClock ? 24 : 8) * kHour;
    return crew;
  }
  GsNode* node(int index) { return nodes_[static_cast<std::size_t>(index)].get(); }
  void schedule() { scheduler_->schedule(*project_); }

 private:
  // The project is built from the system, so the system must stay declared above it.
  Ref<foundation::KlBaseSystem> system_ = makeSystem(true);
  Ref<GsProject> project_ = make<GsProject>(system_.get());
  Ref<GsScheduler> scheduler_ = make<GsScheduler>();
  std::vector<Ref<GsNode>> nodes_;
};

std::shared_ptr<Net> makeChain(int size) {
  const auto net = std::make_shared<Net>(size);
  for (int i = 1; i < size; ++i) net->link(i - 1, i);
  return net;
}

// Fifty layers; each activity follows three of the layer before.
std::shared_ptr<Net> makeLayers(int size) {
  const auto net = std::make_shared<Net>(size);
  const int width = size / 50;
  // The fixed seed gives the same net in each run, which keeps times comparable.
  std::mt19937 random(1);
  for (int i = width; i < size; ++i) {
    for (int link = 0; link < 3; ++link) {
      // Picks from the layer before: with a width of 500, activity 1,234 lies in the layer from
      // 1,000 and gets predecessors from 500 to 999. The same one may be drawn twice, which makes
      // two links between the same pair.
      net->link(i / width * width - 1 - static_cast<int>(random() % static_cast<unsigned>(width)),
                i);
    }
  }
  return net;
}

// The last activity is the hub: the first half of the others precede it and the second half follow
// it. With 10,000 rays, the hub is number 20,000.
std::shared_ptr<Net> makeStar(int rays) {
  const auto net = std::make_shared<Net>(2 * rays + 1);
  for (int i = 0; i < rays; ++i) {
    net->link(i, 2 * rays);
    net->link(2 * rays, rays + i);
  }
  return net;
}

auto fullRun(std::shared_ptr<Net> (*make)(int)) {
  return [make](int size) { return [net = make(size)] { net->schedule(); }; };
}

}  // namespace

void benchScheduling() {
  bench::growth("chain", 1000, fullRun(makeChain));
  bench::growth("chain", 10000, fullRun(makeChain));
  bench::growth("milestones in one row, counted in days", 4000, [](int size) {
    const auto net = makeChain(size);
    const Ref<GsCalendar> crews[] = {net->makeCrew(true), net->makeCrew(false)};
    for (int i = 0; i < size; ++i) {
      net->node(i)->set(&GsNode::calendar, crews[i % 2]);
      net->node(i)->set(&GsNode::timeUnit, TimeUnit::day);
      // All but the first and the last become milestones, so neighbours with different calendars
      // and day lengths meet at the same moment.
      if (i > 0 && i < size - 1) net->node(i)->set(&GsNode::duration, 0);
    }
    return [net] { net->schedule(); };
  });
  bench::growth("layers, three links each", 25000, fullRun(makeLayers));
  bench::growth("the same after one change", 25000, [](int size) {
    const auto net = makeLayers(size);
    net->schedule();
    // Nine hours is longer than any duration that add gives, so this is a real change at every
    // size.
    net->node(size / 2)->set(&GsNode::duration, 9);
    return [net] { net->schedule(); };
  });
  bench::growth("the same with one more between two others", 25000, [](int size) {
    const auto net = makeLayers(size);
    net->schedule();
    net->add();
    // The new activity has the index size. Its links lead from a quarter to the half of the net,
    // from a lower layer to a higher one, and so cannot close a cycle.
    net->link(size / 4, size);
    net->link(size, size / 2);
    return [net] { net->schedule(); };
  });
  bench::growth("star", 10000, fullRun(makeStar));
  bench::growth("one change among groups that start with each other", 10000, [](int size) {
    const auto net = std::make_shared<Net>(size);
    // Each group has five activities: 0 to 3 are tied to 4 by their starts, and 4 then precedes 5,
    // the first of the next group.
    for (int i = 4; i < size; i += 5) {
      net->node(i)->setKind(GsNode::Kind::firstStart);
      for (int member = i - 4; member < i; ++member) net->link(member, i, GsLink::Type::startStart);
      if (i + 1 < size) net->link(i, i + 1);
    }
    net->schedule();
    // The index is a multiple of five, 5,000 of 10,000, and therefore the first member of a group
    // and never the activity that gathers one.
    net->node(size / 10 * 5)->set(&GsNode::duration, 99);
    return [net] { net->schedule(); };
  });
  bench::growth("one change among pairs that end with another activity", 10000, [](int size) {
    const auto net = std::make_shared<Net>(size + 2);
    net->node(1)->setKind(GsNode::Kind::lastEnd);
    net->link(0, 1);
    // Activities 0 and 1 come on top of the given size. All the others are tied to the end of
    // activity 1, and the next loop links them in pairs: 2 to 3, 4 to 5 and so on.
    for (int i = 2; i < size + 2; ++i) net->link(1, i, GsLink::Type::finishFinish);
    for (int i = 3; i < size + 2; i += 2) net->link(i - 1, i);
    net->schedule();
    net->node(2)->set(&GsNode::duration, 99);
    return [net] { net->schedule(); };
  });
}
