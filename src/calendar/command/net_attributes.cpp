// What callers can change in projects, activities, links and schedulers, and ask of them.

#include "calendar/command/attributes.h"

namespace calendar {
namespace {

using Results = GsSchedulObject::Results;

template <class T>
struct MemberOf;
template <class Owner_, class Value_>
struct MemberOf<Input<Value_> Owner_::*> {
  using Owner = Owner_;
  using Value = Value_;
};

// Inputs of activities and links, and their results.
template <auto input>
constexpr auto number(std::int32_t id) {
  using Member = MemberOf<decltype(input)>;
  using Owner = typename Member::Owner;
  using Value = typename Member::Value;
  return Attribute<Owner>{
      id,
      [](Owner& object, const Call& call) {
        object.set(input, static_cast<Value>(call.params.value));
      },
      [](Owner& object, const Call& call) {
        const Value value = object.*input;
        call.result() = static_cast<std::int32_t>(value);
      },
  };
}
template <Input<Seconds> GsNode::*input>
constexpr Attribute<GsNode> date(std::int32_t id) {
  return {id, [](GsNode& node, const Call& call) { node.set(input, call.date()); },
          [](GsNode& node, const Call& call) { call.answerDate(node.*input); }};
}
template <Dates Results::*dates, Seconds Dates::*border>
constexpr Attribute<GsSchedulObject> dateResult(std::int32_t id) {
  return {id, nullptr, [](GsSchedulObject& object, const Call& call) {
            call.answerDate(object.results().*dates.*border);
          }};
}
template <std::int32_t Results::*result>
constexpr Attribute<GsSchedulObject> floatResult(std::int32_t id) {
  return {id, nullptr, [](GsSchedulObject& object, const Call& call) {
            call.result() = object.results().*result;
          }};
}

// 0 is no calendar.
GsCalendar* findCalendar(const Call& call) {
  return call.params.value ? &call.get<GsCalendar>(call.params.value, 4) : nullptr;
}

constexpr Attribute<GsSchedulObject> kScheduled[] = {
    {4,
     [](GsSchedulObject& object, const Call& call) {
       object.set(&GsSchedulObject::calendar, findCalendar(call));
     },
     [](GsSchedulObject& object, const Call& call) {
       const Ref<GsCalendar>& calendar = object.calendar;
       call.answerHandle(calendar.get());
     }},
    dateResult<&Results::early, &Dates::start>(6),
    dateResult<&Results::early, &Dates::end>(7),
    dateResult<&Results::late, &Dates::start>(8),
    dateResult<&Results::late, &Dates::end>(9),
    floatResult<&Results::totalFloat>(10),
    floatResult<&Results::freeFloat>(11),
    {14,
     [](GsSchedulObject& object, const Call& call) {
       object.set(&GsSchedulObject::timeUnit, toTimeUnit(call.params.value));
     },
     [](GsSchedulObject& object, const Call& call) {  // 0 for that of the project
       const TimeUnit unit = object.timeUnit;
       call.result() = static_cast<std::int32_t>(unit);
     }},
    floatResult<&Results::independentFloat>(16),
    floatResult<&Results::freeBackwardFloat>(17),
};

constexpr Attribute<GsNode> kNode[] = {
    number<&GsNode::duration>(5),
    date<&GsNode::startNotEarlierThan>(12),
    date<&GsNode::endNotLaterThan>(13),
    number<&GsNode::maximumDuration>(15),
    date<&GsNode::statusDate>(18),
    {19, [](GsNode& node, const Call& call) { node.setRemainingDuration(call.params.value); },
     [](GsNode& node, const Call& call) {
       const GsNode::Progress& progress = node.progress;
       call.result() = progress.remainingDuration;
     }},
    {20,
     [](GsNode& node, const Call& call) { node.setPercentComplete(call.valueWithin(0, 10000)); },
     [](GsNode& node, const Call& call) {
       const GsNode::Progress& progress = node.progress;
       call.result() = progress.percentComplete;
     }},
    date<&GsNode::actualStart>(21),
    date<&GsNode::actualEnd>(22),
};

// An end of a link, which has to be an activity of the same project.
GsNode* findEnd(GsLink& link, const Call& call) {
  GsNode& node = call.get<GsNode>(call.params.value);
  if (refOf(node).getTableManager() != refOf(link).getTableManager()) Call::refuse(6);
  return &node;
}

constexpr Attribute<GsLink> kLink[] = {
    number<&GsLink::lag>(5),
    {100,
     [](GsLink& link, const Call& call) {
       projectOf(link).addLink(findEnd(link, call), link.successor(), &link);
     },
     [](GsLink& link, const Call& call) { call.answerHandle(link.predecessor()); }},
    {101,
     [](GsLink& link, const Call& call) {
       projectOf(link).addLink(link.predecessor(), findEnd(link, call), &link);
     },
     [](GsLink& link, const Call& call) { call.answerHandle(link.successor()); }},
    number<&GsLink::type>(102),
    {103,
     [](GsLink& link, const Call& call) {
       link.set(&GsLink::placement, static_cast<GsLink::Placement>(call.valueWithin(0, 3)));
     },
     number<&GsLink::placement>(103).get},
};

constexpr Attribute<GsProject> kProject[] = {
    {4,
     [](GsProject& project, const Call& call) { project.setProjectCalendar(findCalendar(call)); },
     [](GsProject& project, const Call& call) { call.answerHandle(project.getProjectCalendar()); }},
    {12, [](GsProject& project, const Call& call) { project.given.start = call.date(); },
     [](GsProject& project, const Call& call) { call.answerDate(project.scheduled.start); }},
    {13, [](GsProject& project, const Call& call) { project.given.end = call.date(); },
     [](GsProject& project, const Call& call) { call.answerDate(project.scheduled.end); }},
    {14,
     [](GsProject& project, const Call& call) {
       project.setTimeUnit(toTimeUnit(call.params.value));
     },
     [](GsProject& project, const Call& call) {
       call.result() = static_cast<std::int32_t>(project.getTimeUnit());
     }},
    {15, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getFirstCycleLink()); }},
    {16, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getNextCycleLink()); }},
    {18, [](GsProject& project, const Call& call) { project.setStatusDate(call.date()); },
     [](GsProject& project, const Call& call) { call.answerDate(project.getStatusDate()); }},
    {19,
     [](GsProject& project, const Call&) {
       project.clearNodeMarks();
       project.clearLinkMarks();
     },
     [](GsProject& project, const Call& call) {
       call.answerHandle(project.getFirstChangedNode());
     }},
    {20, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getNextChangedNode()); }},
    {21, nullptr,
     [](GsProject& project, const Call& call) {
       call.answerHandle(project.getFirstChangedLink());
     }},
    {22, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getNextChangedLink()); }},
    {240814141,
     [](GsProject& project, const Call&) { dynamic_cast<GsAPIProject&>(project).clear(); },
     nullptr},
};

template <GsScheduler::Option bit>
constexpr Attribute<GsScheduler> option(std::int32_t id) {
  return {id,
          [](GsScheduler& scheduler, const Call& call) {
            call.params.value == 1 ? scheduler.addOptions(bit) : scheduler.removeOptions(bit);
          },
          [](GsScheduler& scheduler, const Call& call) {
            call.result() = scheduler.hasOption(bit) ? 1 : 0;
          }};
}

constexpr Attribute<GsScheduler> kScheduler[] = {
    option<GsScheduler::elasticForward>(1),
    option<GsScheduler::elasticBackward>(2),
    option<GsScheduler::startNodesLate>(3),
    option<GsScheduler::endNodesEarly>(4),
    {5,
     [](GsScheduler& scheduler, const Call& call) {
       if (call.valueWithin(0, 5) == 3) Call::refuse(7);
       scheduler.mode = static_cast<GsScheduler::Mode>(call.params.value);
     },
     [](GsScheduler& scheduler, const Call& call) {
       call.result() = static_cast<std::int32_t>(scheduler.mode);
     }},
    option<GsScheduler::totalFloats>(10),
    option<GsScheduler::freeFloats>(11),
    option<GsScheduler::independentFloats>(16),
    option<GsScheduler::freeBackwardFloats>(17),
    option<GsScheduler::linkDates>(18),
    option<GsScheduler::zeroLagsByCalendar>(19),
};

}  // namespace

void useAttribute(GsProject& project, const Call& call, Access access) {
  useAttributeOf(project, call, access, kProject, kUserNumber);
}
void useAttribute(GsNode& node, const Call& call, Access access) {
  useAttributeOf(node, call, access, kNode, kScheduled, kUserNumber);
}
void useAttribute(GsLink& link, const Call& call, Access access) {
  useAttributeOf(link, call, access, kLink, kScheduled, kUserNumber);
}
void useAttribute(GsScheduler& scheduler, const Call& call, Access access) {
  useAttributeOf(scheduler, call, access, kScheduler, kUserNumber);
}

}  // namespace calendar
