// What callers can change in projects, activities, links and schedulers, and ask of them.

#include <algorithm>

#include "calendar/command/attributes.h"

namespace calendar {
namespace {

using Results = GsSchedulObject::Results;

// Takes the type of a pointer to an input member apart, so that number learns the class and the
// value type from the pointer alone. The general template has no body: a pointer to something
// other than an Input does not compile.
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
  // Makes the table entry for one member: number<&GsNode::duration> gives an Attribute<GsNode>
  // that casts between the caller's 32 bits and the type of duration. The member is a template
  // argument, so the lambdas capture nothing and can stand in a constexpr table.
  return Attribute<Owner>{
      id,
      [](Owner& object, const Call& call) {
        object.set(input, static_cast<Value>(call.params.value));
      },
      [](Owner& object, const Call& call) {
        // Leaves the Input first and casts second, so the same lines serve numbers and enums.
        const Value value = object.*input;
        call.result() = static_cast<std::int32_t>(value);
      },
  };
}
template <Input<Seconds> GsNode::*input>
constexpr Attribute<GsNode> date(std::int32_t id) {
  // Differs from number in that call.date and call.answerDate translate between the caller's form
  // of a date and the Seconds in the node.
  return {id, [](GsNode& node, const Call& call) { node.set(input, call.date()); },
          [](GsNode& node, const Call& call) { call.answerDate(node.*input); }};
}
template <Dates Results::*dates, Seconds Dates::*border>
constexpr Attribute<GsSchedulObject> dateResult(std::int32_t id) {
  // The member pointers apply from left to right: with early and start this reads
  // results().early.start. There is no setter, as results are only read here.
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
  // The null goes on to the setters, so 0 takes a calendar away and is not refused.
  return call.params.value ? &call.get<GsCalendar>(call.params.value, GsResult::wrongType)
                           : nullptr;
}

// Serves activities and links alike: the entries take a GsSchedulObject, and the useAttribute
// overloads of both classes pass this table along with their own.
constexpr Attribute<GsSchedulObject> kScheduled[] = {
    {GsScheduledAttr::calendar,
     [](GsSchedulObject& object, const Call& call) {
       object.set(&GsSchedulObject::calendar, findCalendar(call));
     },
     [](GsSchedulObject& object, const Call& call) {
       const Ref<GsCalendar>& calendar = object.calendar;
       call.answerHandle(calendar.get());
     }},
    dateResult<&Results::early, &Dates::start>(GsScheduledAttr::earlyStart),
    dateResult<&Results::early, &Dates::end>(GsScheduledAttr::earlyEnd),
    dateResult<&Results::late, &Dates::start>(GsScheduledAttr::lateStart),
    dateResult<&Results::late, &Dates::end>(GsScheduledAttr::lateEnd),
    floatResult<&Results::totalFloat>(GsScheduledAttr::totalFloat),
    floatResult<&Results::freeFloat>(GsScheduledAttr::freeFloat),
    {GsScheduledAttr::timeUnit,
     [](GsSchedulObject& object, const Call& call) {
       object.set(&GsSchedulObject::timeUnit, toTimeUnit(call.params.value));
     },
     [](GsSchedulObject& object, const Call& call) {  // 0 for that of the project
       const TimeUnit unit = object.timeUnit;
       call.result() = static_cast<std::int32_t>(unit);
     }},
    floatResult<&Results::independentFloat>(GsScheduledAttr::independentFloat),
    floatResult<&Results::freeBackwardFloat>(GsScheduledAttr::freeBackwardFloat),
};

constexpr Attribute<GsNode> kNode[] = {
    number<&GsNode::duration>(GsNodeAttr::duration),
    date<&GsNode::startNotEarlierThan>(GsNodeAttr::startNotEarlierThan),
    date<&GsNode::endNotLaterThan>(GsNodeAttr::endNotLaterThan),
    number<&GsNode::maximumDuration>(GsNodeAttr::maximumDuration),
    date<&GsNode::statusDate>(GsNodeAttr::statusDate),
    {GsNodeAttr::remainingDuration,
     [](GsNode& node, const Call& call) { node.setRemainingDuration(call.params.value); },
     [](GsNode& node, const Call& call) {
       // Remaining duration and percentage are parts of one Progress and not inputs by themselves,
       // so number cannot serve them. Reading picks the part; writing goes through a setter of the
       // node.
       const GsNode::Progress& progress = node.progress;
       call.result() = progress.remainingDuration;
     }},
    {GsNodeAttr::percentComplete,
     [](GsNode& node, const Call& call) { node.setPercentComplete(call.valueWithin(0, 10000)); },
     [](GsNode& node, const Call& call) {
       const GsNode::Progress& progress = node.progress;
       call.result() = progress.percentComplete;
     }},
    date<&GsNode::actualStart>(GsNodeAttr::actualStart),
    date<&GsNode::actualEnd>(GsNodeAttr::actualEnd),
};

// An end of a link, which has to be an activity of the same project.
GsNode* findEnd(GsLink& link, const Call& call) {
  // Handles are shared by the whole system, so this one can name a node of another project.
  // createInProject makes the project the table manager of what it creates, hence equal managers
  // mean the same project.
  GsNode& node = call.get<GsNode>(call.params.value);
  if (refOf(node).getTableManager() != refOf(link).getTableManager())
    Call::refuse(GsResult::otherProject);
  return &node;
}

constexpr Attribute<GsLink> kLink[] = {
    number<&GsLink::lag>(GsLinkAttr::lag),
    {GsLinkAttr::predecessor,
     [](GsLink& link, const Call& call) {
       // addLink gets the new predecessor together with the successor as it stands, so the other
       // end is kept. Callers set the ends in two commands, and the first of them runs before the
       // second end is given.
       projectOf(link).addLink(findEnd(link, call), link.successor(), &link);
     },
     [](GsLink& link, const Call& call) { call.answerHandle(link.predecessor()); }},
    {GsLinkAttr::successor,
     [](GsLink& link, const Call& call) {
       projectOf(link).addLink(link.predecessor(), findEnd(link, call), &link);
     },
     [](GsLink& link, const Call& call) { call.answerHandle(link.successor()); }},
    number<&GsLink::type>(GsLinkAttr::type),
    {GsLinkAttr::placement,
     [](GsLink& link, const Call& call) {
       // `none` is the upper limit, so a placement with a higher number would need a new limit
       // here. The getter comes from number, of whose entry just `get` is used.
       link.set(&GsLink::placement, static_cast<GsLink::Placement>(call.valueWithin(
                                        0, static_cast<int>(GsLink::Placement::none))));
     },
     number<&GsLink::placement>(GsLinkAttr::placement).get},
};

// Start and end have two sides: the setter changes the date in `given`, the getter answers the one
// in `scheduled`, so setting a start does not by itself change what is read. The entry for clear
// casts to GsAPIProject, which is what createProject makes, because clear is a method of that
// class.
constexpr Attribute<GsProject> kProject[] = {
    {GsProjectAttr::calendar,
     [](GsProject& project, const Call& call) { project.setProjectCalendar(findCalendar(call)); },
     [](GsProject& project, const Call& call) { call.answerHandle(project.getProjectCalendar()); }},
    {GsProjectAttr::start,
     [](GsProject& project, const Call& call) { project.given.start = call.date(); },
     [](GsProject& project, const Call& call) { call.answerDate(project.scheduled.start); }},
    {GsProjectAttr::end,
     [](GsProject& project, const Call& call) { project.given.end = call.date(); },
     [](GsProject& project, const Call& call) { call.answerDate(project.scheduled.end); }},
    {GsProjectAttr::timeUnit,
     [](GsProject& project, const Call& call) {
       project.setTimeUnit(toTimeUnit(call.params.value));
     },
     [](GsProject& project, const Call& call) {
       call.result() = static_cast<std::int32_t>(project.getTimeUnit());
     }},
    {GsProjectAttr::firstCycleLink, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getFirstCycleLink()); }},
    {GsProjectAttr::nextCycleLink, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getNextCycleLink()); }},
    {GsProjectAttr::statusDate,
     [](GsProject& project, const Call& call) { project.setStatusDate(call.date()); },
     [](GsProject& project, const Call& call) { call.answerDate(project.getStatusDate()); }},
    {GsProjectAttr::firstChangedNode,
     [](GsProject& project, const Call&) {
       // The value is not looked at. Marks of links go along with those of nodes, so callers have
       // to read both lists before they set this.
       project.clearNodeMarks();
       project.clearLinkMarks();
     },
     [](GsProject& project, const Call& call) {
       // getNextChangedNode gets no argument, so the place in the walk is kept outside the call:
       // callers read firstChangedNode once and then nextChangedNode repeatedly. Changed links and
       // cycle links are walked the same way.
       call.answerHandle(project.getFirstChangedNode());
     }},
    {GsProjectAttr::nextChangedNode, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getNextChangedNode()); }},
    {GsProjectAttr::firstChangedLink, nullptr,
     [](GsProject& project, const Call& call) {
       call.answerHandle(project.getFirstChangedLink());
     }},
    {GsProjectAttr::nextChangedLink, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getNextChangedLink()); }},
    {GsProjectAttr::failedNode, nullptr,
     [](GsProject& project, const Call& call) { call.answerHandle(project.getFailedNode()); }},
    {GsProjectAttr::clear,
     [](GsProject& project, const Call&) { dynamic_cast<GsAPIProject&>(project).clear(); },
     nullptr},
};

template <GsScheduler::Option bit>
constexpr Attribute<GsScheduler> option(std::int32_t id) {
  return {id,
          [](GsScheduler& scheduler, const Call& call) {
            // 1 sets the option and any other value, such as 2 or -1, clears it; reading answers 1
            // or 0.
            call.params.value == 1 ? scheduler.addOptions(bit) : scheduler.removeOptions(bit);
          },
          [](GsScheduler& scheduler, const Call& call) {
            call.result() = scheduler.hasOption(bit) ? 1 : 0;
          }};
}

constexpr Attribute<GsScheduler> kScheduler[] = {
    option<GsScheduler::elasticForward>(GsSchedulerAttr::elasticForward),
    option<GsScheduler::elasticBackward>(GsSchedulerAttr::elasticBackward),
    option<GsScheduler::startNodesLate>(GsSchedulerAttr::startNodesLate),
    option<GsScheduler::endNodesEarly>(GsSchedulerAttr::endNodesEarly),
    {GsSchedulerAttr::mode,
     [](GsScheduler& scheduler, const Call& call) {
       using enum GsScheduler::Mode;
       constexpr GsScheduler::Mode modes[] = {automatic, forward, forwardOnly, backward,
                                              backwardOnly};
       // Compares with a list and not with a range, so gaps between the numbers of the modes would
       // do no harm. A new mode has to join the list before callers can choose it. The cast below
       // relies on this check.
       if (!std::ranges::count(modes, call.params.value,
                               [](auto mode) { return static_cast<int>(mode); })) {
         Call::refuse(GsResult::outOfRange);
       }
       scheduler.mode = static_cast<GsScheduler::Mode>(call.params.value);
     },
     [](GsScheduler& scheduler, const Call& call) {
       call.result() = static_cast<std::int32_t>(scheduler.mode);
     }},
    option<GsScheduler::totalFloats>(GsSchedulerAttr::totalFloats),
    option<GsScheduler::freeFloats>(GsSchedulerAttr::freeFloats),
    option<GsScheduler::independentFloats>(GsSchedulerAttr::independentFloats),
    option<GsScheduler::freeBackwardFloats>(GsSchedulerAttr::freeBackwardFloats),
    option<GsScheduler::linkDates>(GsSchedulerAttr::linkDates),
    option<GsScheduler::zeroLagsByCalendar>(GsSchedulerAttr::zeroLagsByCalendar),
};

}  // namespace

void useAttribute(GsProject& project, const Call& call, Access access) {
  // kScheduled is left out, as its entries take a GsSchedulObject; kUserNumber goes with all four
  // overloads.
  useAttributeOf(project, call, access, kProject, kUserNumber);
}
void useAttribute(GsNode& node, const Call& call, Access access) {
  useAttributeOf(node, call, access, kNode, kScheduled, kUserNumber);
}
void useAttribute(GsLink& link, const Call& call, Access access) {
  useAttributeOf(link, call, access, kLink, kScheduled, kUserNumber);
}
void useAttribute(GsScheduler& scheduler, const Call& call, Access access) {
  // Running a scheduler is no attribute but a command of its own, schedule; here callers reach its
  // options, its mode and the user number.
  useAttributeOf(scheduler, call, access, kScheduler, kUserNumber);
}

}  // namespace calendar
