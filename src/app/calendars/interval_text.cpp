/*
 * Translates between the info text of an interval and its fields, in both directions. Splitting
 * cuts the text into at most six items, and the type then decides what they mean; joining sets the
 * fields side by side with commas. The two are no exact mirrors: splitting adds seconds, times of
 * day and a missing end, so a text that is split and joined again may come out longer.
 */
#include "app/calendars/interval_text.h"

#include <algorithm>
#include <vector>

#include "app/base/texts/comma_list.h"

namespace app {
namespace {

constexpr std::size_t kMostInfoItems = 6;

std::vector<Text> itemsOfInfo(TextView info) {
  std::vector<Text> items;
  // Ends at six items or at the first negative position; the item read by that last call is
  // dropped.
  for (int position = 0; items.size() < kMostInfoItems;) {
    Text item = KlBATool::getNextSubString(info, position);
    if (position < 0) break;
    items.push_back(std::move(item));
  }
  return items;
}

// Four items are hours and minutes, three a start alone.
IntervalFields splitTimesOfDay(std::vector<Text> items) {
  // "08,00,00" gets the end 24,00,00. "08,00,16,30" has no seconds, so its end begins at the third
  // item: "08,00,00" and "16,30,00".
  if (items.size() == 3) items.insert(items.end(), {u"24", u"00", u"00"});
  const bool hasSeconds = items.size() > 4;
  items.resize(kMostInfoItems);
  const auto timeFrom = [&](std::size_t i) {
    return items[i] + u',' + items[i + 1] + u',' + (hasSeconds ? items[i + 2] : u"00");
  };
  return {timeFrom(0), timeFrom(hasSeconds ? 3 : 2)};
}

// Nothing follows the text of a shift, so between its quotes there may be further ones.
Text shiftTextOf(TextView info, const Text& thirdItem) {
  // From `8,YC_HOUR,"A, B"` comes `A, B`. Exactly one comma before the opening shows that the
  // quote begins the third item, and the size check keeps a lone quote from being both opening and
  // closing.
  const std::size_t opening = info.find(u",\"");
  const bool isQuoted = opening != TextView::npos && info.size() > opening + 2 &&
                        info.ends_with(u'"') &&
                        std::ranges::count(info.substr(0, opening), u',') == 1;
  return isQuoted ? Text(info.substr(opening + 2, info.size() - opening - 3)) : thirdItem;
}

// A text that begins with a quote gets a plain outer pair, which shiftTextOf takes off again
// without touching the inner ones.
Text quotedShiftText(const Text& text) {
  return text.starts_with(u'"') ? u'"' + text + u'"' : KlBATool::quoteListItem(text);
}

// "YC_HOURS" means the same as "YC_HOUR".
Text unitWithoutPlural(const Text& name) {
  TextView unit = trimLeft(name);
  if (unit.ends_with(u'S')) unit.remove_suffix(1);
  return Text(unit);
}

Text withTimeOfDay(const Text& date, const char16_t* time) {
  return date.empty() || date.find(u';') != Text::npos ? date : date + time;
}

}  // namespace

bool mayApply(IntervalType interval, ProfileType profile) {
  switch (interval) {
    case IntervalType::daysOfYear:
    case IntervalType::weekdays:
      return profile == ProfileType::day;
    case IntervalType::shift:
      return profile == ProfileType::day || profile == ProfileType::week;
    case IntervalType::shiftDates:
    case IntervalType::dates:
      return profile >= ProfileType::year && profile <= ProfileType::variable;
    default:
      return false;
  }
}

IntervalFields splitIntervalInfo(IntervalType type, TextView info) {
  std::vector<Text> items = itemsOfInfo(info);
  if (items.empty() || items[0].empty()) return {};
  if (type == IntervalType::timeOfDay) return splitTimesOfDay(std::move(items));
  // Fills up with empty items, so that the indexes used below exist even for a short text.
  items.resize(kMostInfoItems);
  switch (type) {
    case IntervalType::daysOfYear:
      return {items[0], items[1], items[2], items[3]};
    case IntervalType::weekdays:
      return {items[0], items[1]};
    case IntervalType::shift:
      return {items[0], unitWithoutPlural(items[1]), shiftTextOf(info, items[2])};
    case IntervalType::shiftDates:
    case IntervalType::dates:
      return {withTimeOfDay(items[0], u";00:00:00"), withTimeOfDay(items[1], u";24:00:00")};
    default:
      return {};
  }
}

Text joinIntervalInfo(IntervalType type, const IntervalFields& fields) {
  const Text firstTwo = fields[0] + u',' + fields[1];
  switch (type) {
    case IntervalType::daysOfYear:
      return firstTwo + u',' + fields[2] + u',' + fields[3];
    case IntervalType::weekdays:
      return firstTwo;
    case IntervalType::shift:
      return firstTwo + u',' + quotedShiftText(fields[2]);
    case IntervalType::timeOfDay:
      if (fields[1].empty()) return fields[0];  // with a comma, it would be read as two times
      // With an empty start, firstTwo begins with the comma: ",16,30,00" becomes
      // "00,00,00,16,30,00".
      return fields[0].empty() ? u"00,00,00" + firstTwo : firstTwo;
    case IntervalType::shiftDates:
    case IntervalType::dates:
      return fields[0].empty() ? Text() : firstTwo;
  }
  return {};
}

}  // namespace app
