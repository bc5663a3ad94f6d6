#include "app/settings/date_texts.h"

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/resource_text.h"
#include "app/base/texts/text_entry_handler.h"
#include "wrapper/data.h"

namespace app {
namespace {

constexpr int kJanuaryText = 10311;
constexpr int kMondayText = 10331;
constexpr int kQuartersText = 13308;
constexpr int kCalendarWeekText = 13309;
constexpr int kHourText = 13310;
constexpr int kAmPmText = 13311;

enum class BuiltIn { textEach, oneList };

// Words of one kind. They follow each other in the container as they do here.
struct Words {
  TextView key;
  int count;
  int builtInText;
  BuiltIn form;
};
constexpr Words kDateWords[] = {
    {u"MonthNames", 12, kJanuaryText, BuiltIn::textEach},
    {u"WeekDayNames", 7, kMondayText, BuiltIn::textEach},
    {u"QuarterNames", 4, kQuartersText, BuiltIn::oneList},
    {u"CalendarWeekName", 1, kCalendarWeekText, BuiltIn::oneList},
    {u"HourName", 1, kHourText, BuiltIn::oneList},
    {u"AmPmNames", 2, kAmPmText, BuiltIn::oneList},
};
constexpr int kRadixes = 10;
constexpr int kDecimal = 10;

// How many entries the application knows under each of its contexts, counted on from the first.
constexpr int kFirstWordContext = 2200;
constexpr int kWordsPerContext[] = {12, 7, 4, 1, 1, 1, 1};

Text builtInWord(const Words& words, int index) {
  if (words.form == BuiltIn::oneList) {
    return KlBATool::getSubStringWithDefault(loadString(words.builtInText), index);
  }
  const TextView text = loadString(words.builtInText + index);
  return Text(text.substr(0, text.find(u';')));
}

}  // namespace

void fillDateTexts(GfDataContainer& texts, KlBAIniFile& ini) {
  ini.setSection(u"RibbonTextEntry");
  int entry = 0;
  for (const Words& words : kDateWords) {
    const Text configured = ini.readString(words.key);
    for (int i = 0; i < words.count; ++i) {
      const Text word =
          words.count == 1 ? configured : KlBATool::getSubStringWithDefault(configured, i);
      texts.writeEntry(entry++, word.empty() ? builtInWord(words, i) : word);
    }
  }
  for (int i = 0; i < kRadixes; ++i) {
    const int radix = i == 0 ? ini.readFirstSubInt(u"NumeralSystemRadixes") : ini.readNextSubInt();
    texts.writeEntry(entry++, radix < 0 ? kDecimal : radix);
  }
}

void supplyDateTexts(GfDataContainer& texts, const KlBATextEntryHandler& application) {
  int context = kFirstWordContext;
  int entry = 0;
  for (const int count : kWordsPerContext) {
    for (int i = 0; i < count; ++i, ++entry) {
      Text word = texts.readEntry(entry).value_or(Text());
      if (application.retrieveSuppliedText(context, i, word)) texts.writeEntry(entry, word);
    }
    ++context;
  }
}

}  // namespace app
