/*
 * Turns a context and the id of a text within it into the public index by which the page can
 * replace that text. A few contexts with a single text are computed directly, the others are
 * looked up in a table of runs, and what neither covers goes to the base class. The table is
 * searched from the front, so the order of overlapping runs matters.
 */
#include "app/settings/text_entries.h"

#include <limits>

namespace app {
namespace {

// Texts whose ids follow each other, and so do their indexes.
struct TextEntryRun {
  int context;
  int firstId;
  // Inclusive: a run for a single text has the same id twice.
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
    {TextContext::message, 18440, 18470, 2737},
    {TextContext::timeScaleDialog, 1, 2, 2009},
    {TextContext::timeScaleDialog, 14629, 14629, 2008},
    {TextContext::timeScaleDialog, 14633, 14633, 2013},
    {TextContext::recordDialog, 14391, 14391, 2014},
    {TextContext::recordDialog, 1, 2, 2015},
    {TextContext::recordDialog, 13000, 13001, 2018},
    {TextContext::recordDialog, 15168, 15168, 2020},
    {TextContext::recordDialog, 15848, 15848, 2021},
    {TextContext::recordDialog, 14392, 14392, 2022},
    {TextContext::recordDialog, 14390, 14390, 2023},
    {TextContext::recordDialog, 14394, 14394, 2024},
    {TextContext::recordDialog, 14393, 14393, 2026},
    {TextContext::recordDialog, 14756, 14756, 2027},
    {TextContext::recordDialog, 57670, 57670, 2028},
    {TextContext::recordDialog, 17014, 17014, 2029},
    {TextContext::recordDialog, 15851, 15852, 2030},
    {TextContext::recordDialog, 11021, 11021, 2032},
    {TextContext::recordDialog, 11024, 11024, 2033},
    {TextContext::recordDialog, 11023, 11023, 2034},
    {TextContext::recordDialog, 11022, 11022, 2035},
    {TextContext::legendDialog, 5523, 5523, 2040},
    {TextContext::legendDialog, 1, 2, 2041},
    {TextContext::legendDialog, 14779, 14780, 2043},
    {TextContext::legendDialog, 15072, 15079, 2045},
    {TextContext::legendDialog, 14781, 14783, 2053},
    {TextContext::worldView, 13247, 13247, 2230},
    {TextContext::legend, 13248, 13248, 2240},
    {TextContext::engine, 213, 213, 2565},
    {TextContext::engine, 1, 299, 2301},
    {TextContext::infoWindow, 15164, 15165, 2616},
    {TextContext::infoWindow, 15673, 15673, 2618},
    {TextContext::infoWindow, 15063, 15063, 2622},
    {TextContext::infoWindow, 15061, 15062, 2623},
    {TextContext::infoWindow, 15069, 15069, 2625},
    {TextContext::infoWindow, 25085, 25087, 12600},
    {TextContext::infoWindow, 25088, 25088, 12620},
    {TextContext::month, 0, 11, 2200},
    {TextContext::weekday, 0, 6, 2212},
    {TextContext::quarter, 0, 3, 2219},
    {TextContext::common, 0, std::numeric_limits<int>::max(), 0},
    {TextContext::linkType, 0, std::numeric_limits<int>::max() - 3000, 3000},
};

// Each of the contexts from calendarWeek to afterNoon has one text, whatever its id.
constexpr int kCalendarWeekEntry = 2223;

}  // namespace

int RyTextEntryHandler::getTextEntryIndex(int context, int textId) const {
  if (context >= TextContext::calendarWeek && context <= TextContext::afterNoon) {
    // The index follows from the context alone: calendarWeek, 2203, gives 2223, right behind the
    // four quarters, and afterNoon, 2206, gives 2226. Contexts added between these two must keep
    // their numbers consecutive.
    return kCalendarWeekEntry + (context - TextContext::calendarWeek);
  }
  // Engine text 213 shows why the order counts: its own run gives 2565, but the run from 1 to 299
  // behind it would give 2513. An exception must therefore stand before the run that it is taken
  // from.
  for (const TextEntryRun& run : kTextEntries) {
    if (run.context == context && textId >= run.firstId && textId <= run.lastId) {
      // Message 11384 is two behind 11382 and gives 2702. The run of link types ends 3000 below
      // the largest int, so that adding its first index, 3000, can't overflow.
      return run.firstIndex + (textId - run.firstId);
    }
  }
  // Also reached by a known context with an id outside its runs, such as month 12.
  return KlBATextEntryHandler::getTextEntryIndex(context, textId);
}

}  // namespace app
