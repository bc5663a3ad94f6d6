/*
 * Gives names to the numbers that pass through gsExecuteCommand: the commands, the codes they
 * answer and the attributes of each kind of object. It holds constants alone, with no state and no
 * calls. A command such as setNodeAttr settles the kind of object, and only then does an attribute
 * number have a meaning: 5 is the duration of a node, the lag of a link and the mode of a
 * scheduler. Where a number can be both read and written, the two directions may also differ. So
 * take a number from the struct that belongs to the command, and keep every value as it is, since
 * it is part of the interface.
 */
#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/time_unit.h"

// The names of the scheduling library's own interface, gsExecuteCommand. Its numbers have nothing
// to do with those of the chart engine.
namespace vocabulary {

// The commands of one object need not be neighbours: a scheduler is created with 15 but its
// attributes are set with 27. Number 23 has no name here, so the values must stay written out.
enum class GsCommand : int32_t {
  createClient = 1,
  deleteClient = 2,
  createProject = 3,
  setProjectAttr = 4,
  getProjectAttr = 5,
  deleteProject = 6,
  createNode = 7,
  setNodeAttr = 8,
  getNodeAttr = 9,
  deleteNode = 10,
  createLink = 11,
  setLinkAttr = 12,
  getLinkAttr = 13,
  deleteLink = 14,
  createScheduler = 15,
  schedule = 16,
  deleteScheduler = 17,
  createCalendar = 18,
  setCalendarAttr = 19,
  getCalendarAttr = 20,
  deleteCalendar = 21,
  createProfile = 22,
  setProfileAttr = 24,
  getProfileAttr = 25,
  deleteProfile = 26,
  setSchedulerAttr = 27,
  getSchedulerAttr = 28,
  createTime = 29,
  setTimeAttr = 30,
  getTimeAttr = 31,
  deleteTime = 32,
  setClientAttr = 33,
  getClientAttr = 34,
  setClientPtrAttr = 35,
  createInterval = 36,
  setIntervalAttr = 37,
  getIntervalAttr = 38,
  deleteInterval = 39,
  addMember = 40,
  removeMember = 41,
  calcWithCalendar = 42,
  setObjectPtrAttr = 43,
  getObjectPtrAttr = 44,
};

// What its commands answer, beside the failures of calendars and the scheduler in `Result`.
struct GsResult {
  // The one answer that means success. As it is zero, an answer used as a condition is true on
  // failure.
  static constexpr int ok = 0;
  static constexpr int noSystem = 1;
  static constexpr int unknownCommand = 2;
  // The same number as unknownCommand, so the answer 2 alone does not tell which of the two
  // happened, and a switch cannot have a case for each.
  static constexpr int badArgument = 2;  // a further handle names nothing, or not what is needed
  static constexpr int unknownObject = 3;
  static constexpr int wrongType = 4;
  static constexpr int unknownAttribute = 5;
  static constexpr int otherProject = 6;
  static constexpr int outOfRange = 7;
  static constexpr int noDate = 8;
  static constexpr int noRoomForAnswer = 9;
  static constexpr int unknownClient = 10;
  static constexpr int unknownProject = 11;
  static constexpr int unknownNode = 12;
  static constexpr int unknownLink = 13;
  static constexpr int unknownScheduler = 14;
  static constexpr int unknownCalendar = 15;
  static constexpr int unknownProfile = 16;
  static constexpr int unknownTime = 17;
  static constexpr int unknownInterval = 18;
};

// These are not the numbers of TimeUnit, so a cast between the two goes wrong: TimeUnit::week is
// 4, which here is `day`.
enum class GsProfileKind : int32_t { year = 1, week = 3, day = 4, variable = 5, plain = 11 };
// The first word is the end of the predecessor, the second that of the successor. With finishStart
// the successor's start depends on the predecessor's finish. Zero is no type.
enum class GsLinkType : int32_t {
  startStart = 1,
  startFinish = 2,
  finishStart = 3,
  finishFinish = 4
};
// Beside activities, points in time that join their links.
enum class GsNodeKind : int32_t {
  // The values follow from the order here, 0 for `activity` to 3 for `lastEnd`. A new kind put in
  // between would renumber those behind it.
  activity,
  // Saves links: to put 5 activities behind 4 others takes 4 + 5 = 9 links through a point, but 4
  // × 5 = 20 without it.
  point,       // what comes behind it follows all that comes before it
  // If those activities start on days 3 and 5, this is day 3.
  firstStart,  // the first start of the activities that it follows
  lastEnd,     // the last end of the activities that follow it
};
enum class GsTimeKind : int32_t { recurrent = 1, unique = 2 };

// The mode of addMember in which a calendar does not yet work out its intervals anew.
constexpr int kGsDeferReset = 1;

enum class GsCalculation : int32_t {
  addDuration = 1,
  subtractDuration = 2,
  startOfNextWorktime = 3,
  endOfPreviousWorktime = 4,
  duration = 5,
  isWorktime = 6,
};

// GsProjectAttr names both as type arguments before they are defined. They cannot simply move up,
// as they build on GsScheduledAttr.
struct GsLinkAttr;
struct GsNodeAttr;

// Dates are texts in the format of the client.
struct GsObjectAttr : Names<GsObjectAttr> {
  // The structs that name this one as their base share the number 300, so none of them should use
  // it for something else.
  static constexpr Both<int> userValue{300};
};

struct GsClientAttr : Names<GsClientAttr, GsObjectAttr> {
  static constexpr Both<int> errorReporting{1};
  static constexpr Get<Chars> version{2};
  static constexpr Both<Chars> dateFormat{3};
  static constexpr Both<int> timeOrigin{4};
  static constexpr Set<int> ignoredSetting{5};
  // A text and a number in one setting, while 1767 to 1771 hold month, week, weekday, hour and
  // minute singly. The same holds for daylightEnd and 1772 to 1776.
  static constexpr Both<Chars, int> daylightStart{30};
  static constexpr Both<Chars, int> daylightEnd{31};
  static constexpr Both<bool> daylightSaving{32};
  static constexpr Both<bool> useSystemTimeZone{1764};
  static constexpr Both<int> daylightBias{1765};
  static constexpr Both<int> timeZoneBias{1766};
  static constexpr Both<int> daylightStartMonth{1767};
  static constexpr Both<int> daylightStartWeek{1768};
  static constexpr Both<int> daylightStartWeekday{1769};
  static constexpr Both<int> daylightStartHour{1770};
  static constexpr Both<int> daylightStartMinute{1771};
  static constexpr Both<int> daylightEndMonth{1772};
  static constexpr Both<int> daylightEndWeek{1773};
  static constexpr Both<int> daylightEndWeekday{1774};
  static constexpr Both<int> daylightEndHour{1775};
  static constexpr Both<int> daylightEndMinute{1776};
  // Shares number 1 with errorReporting. What differs is the value, a pointer, for which there is
  // setClientPtrAttr beside setClientAttr.
  static constexpr Set<Pointer> errorCallback{1};
};

struct GsProjectAttr : Names<GsProjectAttr, GsObjectAttr> {
  static constexpr Both<CalendarAttr> calendar{4};
  static constexpr Both<Chars> start{12};
  static constexpr Both<Chars> end{13};
  static constexpr Both<TimeUnit> timeUnit{14};
  // Begins a walk that nextCycleLink continues. The changed nodes and the changed links are walked
  // in the same way, each with a pair of their own.
  static constexpr Get<GsLinkAttr> firstCycleLink{15};
  static constexpr Get<GsLinkAttr> nextCycleLink{16};
  static constexpr Both<Chars> statusDate{18};
  static constexpr Get<GsNodeAttr> firstChangedNode{19};
  static constexpr Get<GsNodeAttr> nextChangedNode{20};
  static constexpr Get<GsLinkAttr> firstChangedLink{21};
  static constexpr Get<GsLinkAttr> nextChangedLink{22};
  static constexpr Get<GsNodeAttr> failedNode{23};
  // Carries no value: to set it is the whole action, as with forgetChanges.
  static constexpr Set<> clear{240814141};
  // Number 19 again: read, it gives the first changed node; set, it drops the record of changes.
  // Walk through the changed nodes and links before setting it.
  static constexpr Set<> forgetChanges{19};
};

// What activities and links have alike.
struct GsScheduledAttr : Names<GsScheduledAttr, GsObjectAttr> {
  static constexpr Both<CalendarAttr> calendar{4};
  // The early and late dates and the floats can only be read, since scheduling works them out. To
  // influence them, change what it starts from, such as durations, lags and the limits of nodes.
  static constexpr Get<Chars> earlyStart{6};
  static constexpr Get<Chars> earlyEnd{7};
  static constexpr Get<Chars> lateStart{8};
  static constexpr Get<Chars> lateEnd{9};
  static constexpr Get<int> totalFloat{10};
  static constexpr Get<int> freeFloat{11};
  static constexpr Both<TimeUnit> timeUnit{14};
  static constexpr Get<int> independentFloat{16};
  static constexpr Get<int> freeBackwardFloat{17};
};

struct GsNodeAttr : Names<GsNodeAttr, GsScheduledAttr> {
  static constexpr Both<int> duration{5};
  // A limit, not the start itself: the calculated start is read from earlyStart. In a project the
  // same number 12 is its start.
  static constexpr Both<Chars> startNotEarlierThan{12};
  static constexpr Both<Chars> endNotLaterThan{13};
  static constexpr Both<int> maximumDuration{15};
  static constexpr Both<Chars> statusDate{18};
  static constexpr Both<int> remainingDuration{19};
  static constexpr Both<int> percentComplete{20};
  // Can be set, unlike the early and late dates, because it records what happened.
  static constexpr Both<Chars> actualStart{21};
  static constexpr Both<Chars> actualEnd{22};
};

struct GsLinkAttr : Names<GsLinkAttr, GsScheduledAttr> {
  // The distance between the two ends that `type` joins. With finishStart and a lag of 2 days, a
  // predecessor that ends on day 10 lets its successor start on day 12, if all days are worked.
  static constexpr Both<int> lag{5};
  static constexpr Both<GsNodeAttr> predecessor{100};
  static constexpr Both<GsNodeAttr> successor{101};
  static constexpr Both<GsLinkType> type{102};
  static constexpr Both<int> placement{103};
};

struct GsSchedulerAttr : Names<GsSchedulerAttr, GsObjectAttr> {
  static constexpr Both<bool> elasticForward{1};
  static constexpr Both<bool> elasticBackward{2};
  static constexpr Both<bool> startNodesLate{3};
  static constexpr Both<bool> endNodesEarly{4};
  static constexpr Both<int> mode{5};
  // Each of the four switches for floats has the number under which GsScheduledAttr gives the
  // result: 10, 11, 16 and 17.
  static constexpr Both<bool> totalFloats{10};
  static constexpr Both<bool> freeFloats{11};
  static constexpr Both<bool> independentFloats{16};
  static constexpr Both<bool> freeBackwardFloats{17};
  static constexpr Both<bool> linkDates{18};
  static constexpr Both<bool> zeroLagsByCalendar{19};
};

// The wrapper has no classes for the following objects, so their names say no types.
struct GsCalendarAttr {
  static constexpr int firstProfile = 1;
  static constexpr int nextProfile = 2;
};

// To remove one kind of time is to add the other.
struct GsProfileAttr {
  static constexpr int kind = 1;
  // By the rule above the eight numbers are four pairs of equal effect: 5 and 10, 6 and 9, 7 and
  // 12, 8 and 11.
  static constexpr int addNonWorkTime = 5;
  static constexpr int removeNonWorkTime = 6;
  static constexpr int addNonWorkInterval = 7;
  static constexpr int removeNonWorkInterval = 8;
  static constexpr int addWorkTime = 9;
  static constexpr int removeWorkTime = 10;
  static constexpr int addWorkInterval = 11;
  static constexpr int removeWorkInterval = 12;
  static constexpr int compensatesDaylightSaving = 32;
};

// Year, month, hour, minute and second have their numbers from TimeUnit, but the day does not:
// TimeUnit::day is 5, while here it is 10 within the month or 11 within the week.
struct GsTimeAttr {
  static constexpr int year = 1;
  static constexpr int month = 3;
  static constexpr int hour = 6;
  static constexpr int minute = 7;
  static constexpr int second = 8;
  static constexpr int dayInMonth = 10;
  static constexpr int dayInWeek = 11;
  static constexpr int text = 12;
  // Not to be confused with `second`, which is 8.
  static constexpr int seconds = 13;
  static constexpr int unit = 14;
  static constexpr int setToNow = 15;
};

struct GsIntervalAttr {
  static constexpr int percentage = 3;
  static constexpr int type = 4;
  static constexpr int start = 12;
  static constexpr int end = 13;
  // The start comes in four forms and the end in the same four, each 4 higher: startText is 1138,
  // endText 1142.
  static constexpr int startTime = 1135;
  static constexpr int startSeconds = 1136;
  static constexpr int startStandardSeconds = 1137;
  static constexpr int startText = 1138;
  static constexpr int endTime = 1139;
  static constexpr int endSeconds = 1140;
  static constexpr int endStandardSeconds = 1141;
  static constexpr int endText = 1142;
  static constexpr int seconds = 1143;
  static constexpr int minutes = 1144;
  static constexpr int hours = 1145;
  static constexpr int days = 1146;
};

}  // namespace vocabulary
