#include "app/settings/text_entries.h"

#include <limits>

namespace app {
namespace {

// Texts whose ids follow each other, and so do their indexes.
struct TextEntryRun {
  int context;
  int firstId;
  int lastId;
  int firstIndex;
};

// The first run that holds a text counts.
constexpr TextEntryRun kTextEntries[] = {
    {TextContext::message, 11382, 11398, 2700},
    {TextContext::message, 11381, 11381, 2717},
    {TextContext::message, 11401, 11411, 2718},
    {TextContext::message, 15078, 15078, 2729},
    {TextContext::message, 15104, 15104, 2730},
    {TextContext::message, 15182, 15185, 2731},
    {TextContext::message, 15215, 15215, 2735},
    {TextContext::message, 15008, 15008, 2736},
    {TextContext::recordDialog, 5401, 5401, 2000},
    {TextContext::recordDialog, 1, 2, 2001},
    {TextContext::recordDialog, 14372, 14372, 2003},
    {TextContext::recordDialog, 14374, 14375, 2004},
    {TextContext::recordDialog, 14377, 14377, 2006},
    {TextContext::recordDialog, 14376, 14376, 2007},
    {TextContext::worldView, 13247, 13247, 2230},
    {TextContext::legendView, 13248, 13248, 2240},
    {TextContext::contextMenu, 40112, 40112, 2100},
    {TextContext::contextMenu, 40063, 40063, 2101},
    {TextContext::contextMenu, 40070, 40070, 2101},
    {TextContext::contextMenu, 40001, 40001, 2189},
    {TextContext::engine, 213, 213, 2565},
    {TextContext::engine, 1, 299, 2301},
    {TextContext::furtherDialogs, 25085, 25087, 12600},
    {TextContext::furtherDialogs, 25088, 25088, 12620},
    {TextContext::month, 0, 11, 2200},
    {TextContext::weekday, 0, 6, 2212},
    {TextContext::quarter, 0, 3, 2219},
    {TextContext::ownIndex, 0, std::numeric_limits<int>::max() - 3000, 3000},
};

// Each of the contexts from calendarWeek to afterNoon has one text, whatever its id.
constexpr int kCalendarWeekEntry = 2223;

}  // namespace

int RyTextEntryHandler::getTextEntryIndex(int context, int textId) const {
  if (context >= TextContext::calendarWeek && context <= TextContext::afterNoon) {
    return kCalendarWeekEntry + (context - TextContext::calendarWeek);
  }
  for (const TextEntryRun& run : kTextEntries) {
    if (run.context == context && textId >= run.firstId && textId <= run.lastId) {
      return run.firstIndex + (textId - run.firstId);
    }
  }
  return KlBATextEntryHandler::getTextEntryIndex(context, textId);
}

}  // namespace app
