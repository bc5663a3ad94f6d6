/*
 * Sets up the engine's client from the configuration and translates between the application's
 * dates and colours and those of the engine. Attributes that concern time go to the scheduler's
 * client too, if there is one, so that both count seconds alike. Dates are converted relative to
 * firstDate_, which moves together with the engine's year of origin. Colours become palette
 * indexes on demand: the first request for one loads the mapping, and the indexes found are
 * remembered until a free palette entry is set. Errors of the engine arrive in setLastError, which
 * shows them unless messages are off, with an explanation from the calling code where there is
 * one.
 */
#include "app/settings/client.h"

#include <langinfo.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "app/base/configuration/ini_file.h"
#include "app/base/dates/date_time.h"
#include "app/base/dates/ole_date.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/settings_data.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "vocabulary/drawing.h"
#include "vocabulary/format.h"
#include "wrapper/project.h"
#include "wrapper/scheduling.h"

namespace app {
namespace {

constexpr TextView kClientSection = u"Settings";
constexpr int kUsualOriginYear = 1901;
constexpr double kSecondsOfDay = 86400;

// The palette starts with the sixteen named colours and some of fixed meaning.
constexpr int kNamedColorCount = 16;
constexpr int kWindowColorIndex = 17;
constexpr int kNearlyWhiteIndex = 18;
constexpr int kTransparentIndex = 20;
constexpr int kFirstFreeColorIndex = 25;
constexpr int kNoColorAsShort = 0xFFFF;
constexpr uint32_t kOpaque = 0xFF000000;

// Greys, yellows and browns, reds, pinks, blues, cyans, greens.
constexpr uint32_t kDefaultPalette[] = {
    0xFFFFFF, 0xE0E0E0, 0xC0C0C0, 0xA0A0A0, 0x808080, 0x606060, 0x404040, 0x000000,  //
    0xFFFFA0, 0xFFFF00, 0xC0C000, 0xA0A000, 0xFFC060, 0xFF8040, 0xE28000, 0x604000,  //
    0xFFE2C0, 0xFF8080, 0xFF0000, 0xE00000, 0xC00000, 0xA00000, 0x800000, 0x600000,  //
    0xFFDAFF, 0xFFDADA, 0xFFAEDA, 0xE2C0E2, 0xFF80FF, 0xFF0080, 0xFF00FF, 0xB050B0,  //
    0xF0F0FF, 0xDADAFF, 0xC0C0E2, 0x80C0FF, 0x8080FF, 0x0064FF, 0x0000FF, 0x5050B0,  //
    0xC0FFFF, 0x80FFFF, 0x60FFFF, 0x00FFFF, 0x00C0C0, 0x50B0B0, 0x008080, 0x004040,  //
    0xDAFFDA, 0xC0FFC0, 0x80FF80, 0x00FF00, 0xC0E2C0, 0x00C000, 0x50B050, 0x008000,  //
};

// The results for which the engine's message holds a sentence for users, in angle brackets.
constexpr std::pair<int, int> kExplainedResults[] = {
    {0, 30},    {40, 40},   {50, 52},   {60, 62},     {70, 73},     {80, 86},   {90, 103},
    {110, 124}, {130, 131}, {140, 147}, {150, 154},   {160, 162},   {170, 187}, {190, 197},
    {200, 201}, {210, 215}, {220, 221}, {230, 231},   {240, 243},   {250, 250}, {260, 264},
    {270, 270}, {280, 283}, {290, 292}, {300, 302},   {310, 311},   {320, 335}, {340, 344},
    {350, 356}, {360, 364}, {370, 374}, {380, 382},   {390, 390},   {400, 402}, {404, 405},
    {410, 410}, {420, 420}, {430, 430}, {440, 442},   {450, 476},   {500, 501}, {510, 510},
    {520, 524}, {600, 603}, {610, 614}, {620, 620},   {630, 632},   {640, 641}, {650, 653},
    {660, 661}, {670, 672}, {680, 681}, {1100, 1100}, {1200, 1203},
};

// The order is that of the items in the configuration's rule: month, week, weekday, hour, minute.
// applyDaylightSaving pairs them by position, so the order must not change.
constexpr std::array kSchedulerStartRule = {
    GsClientAttr::daylightStartMonth, GsClientAttr::daylightStartWeek,
    GsClientAttr::daylightStartWeekday, GsClientAttr::daylightStartHour,
    GsClientAttr::daylightStartMinute};
constexpr std::array kSchedulerEndRule = {
    GsClientAttr::daylightEndMonth, GsClientAttr::daylightEndWeek, GsClientAttr::daylightEndWeekday,
    GsClientAttr::daylightEndHour, GsClientAttr::daylightEndMinute};

Text messageForEngineError(int code, TextView text) {
  const bool explained = std::ranges::any_of(kExplainedResults, [code](const auto& run) {
    return code >= run.first && code <= run.second;
  });
  // Code 72 with "x <No room> y" gives "No room"; if the closing bracket is missing, the rest of
  // the text is taken. Code 75 lies between two runs and gives "Error 75 (x <No room> y)", as does
  // an explained code whose text has no bracket, with its own number.
  if (const std::size_t open = text.find(u'<'); explained && open != text.npos) {
    const TextView rest = text.substr(open + 1);
    return Text(rest.substr(0, rest.find(u'>')));
  }
  return u"Error " + toText(code) + (text.empty() ? Text() : u" (" + Text(text) + u')');
}

std::optional<double> oleDateOfNewYear(int year) {
  return toOleDate(std::chrono::local_days{std::chrono::year{year} / 1 / 1});
}

int presentYear() {
  KlBADateTime now;
  now.setToNow();
  return 1900 + now.fields().tm_year;
}

FirstWeek firstWeekOfLocale() {
  // glibc gives this item as a number in the byte pointed to, not as text. It is the number of
  // days that the first week must have in the new year.
  const int leastDays = *nl_langinfo_l(_NL_TIME_WEEK_1STWEEK, processLocale());
  return leastDays == 7   ? FirstWeek::full
         : leastDays == 4 ? FirstWeek::withFourDays
                          : FirstWeek::withFirstDay;
}

// A symbolic name; "-1" leaves it to the locale.
template <class Value>
Value readWeekRule(const KlBAIniFile& ini, TextView key, Value usual,
                   std::type_identity_t<Value (*)()> ofLocale) {
  const Text text = ini.readString(key);
  // A missing key means the usual rule, not the locale's; that one has to be asked for. Value is
  // deduced from usual alone, which lets callers pass a lambda for ofLocale.
  if (text.empty()) return usual;
  return text == u"-1" ? ofLocale() : RyDefineMapper::getValue(text, Value{});
}

}  // namespace

RyClient::RyClient(RyGlobalDataHolder& holder)
    : GfClient(u"Gantt chart control", u"Gantt"),
      holder_(holder),
      originYear_(kUsualOriginYear),
      firstDate_(*oleDateOfNewYear(kUsualOriginYear)),
      nextColorIndex_(kFirstFreeColorIndex) {
  set(ClientAttr::originYear, kUsualOriginYear);
  set(ClientAttr::spaceDistribution, SpaceDistribution::proportional);
  set(ClientAttr::outputRepaintsWhole, true);
  set(ClientAttr::ticksInFontColor, false);
  set(ClientAttr::markingColor, Color::white);
  // The scheduler's client is created here or not at all, and it starts with the same origin as
  // the engine.
  if (holder.getSettingsData().getTimeSchedulingEnabledFlag()) {
    scheduler_ = std::make_unique<GfgsClient>(*this);
    scheduler_->set(GsClientAttr::timeOrigin, kUsualOriginYear);
  }
}

RyClient::~RyClient() = default;

GfgsClient* RyClient::getSchedulerClient() const {
  // The flag is asked again, since it can change after construction. Switched off, it hides an
  // existing client; switched on later, it still gives null.
  return holder_.getSettingsData().getTimeSchedulingEnabledFlag() ? scheduler_.get() : nullptr;
}

// Settings

void RyClient::updateAttributes(BaseYear baseYear) {
  const RySettingsData& settings = holder_.getSettingsData();
  const RyMasterSettingsData& master = holder_.getMasterSettingsData();

  applyGraphicAttributes();
  set(ClientAttr::minTextHeight, master.getFontThreshold());
  set(ClientAttr::shownDateFormat, settings.getDateOutputFormat());
  if (!settings.getDoubleOutputFormat().empty()) {
    set(ClientAttr::shownNumberFormat, settings.getDoubleOutputFormat());
  }
  // The engine doesn't speak every language that a configuration can name.
  showErrorMessages(false);
  set(ClientAttr::language, master.getGenOutputLanguage());
  showErrorMessages(true);

  // A new origin gives other dates to the seconds that are already in use, so the caller decides
  // whether it may move now.
  if (baseYear == BaseYear::updated) applyBaseYear();
  applyDaylightSaving();
  if (settings.getCharSet() != RySettingsData::kDefaultCharSet) {
    set(ClientAttr::codePage, settings.getCharSet());
  }
  set(ClientAttr::stored1704, true);
  applyCalendarWeeks();
  KlBAIniFile ini(holder_);
  ini.setSection(kClientSection);
  if (ini.readBool(u"RightToLeft", false)) set(ClientAttr::rightToLeft, 1);
}

void RyClient::applyGraphicAttributes() {
  const RyGraphicAttributesData& graphics = holder_.getGraphicAttributesData();
  set(ClientAttr::joinMark, graphics.getCLIBranchingSymbol());
  {
    // The block limits the explanation to the one call that follows. If the engine refuses the
    // connection type, the message names the key and its value instead of the engine's text.
    const ExplainedErrors explained(*this, [&] {
      return unusableSetting(u"GraphicAttributes", u"CLIConnectionType",
                             graphics.getStringValue(SettingId::connectionType));
    });
    set(ClientAttr::linkCorners, graphics.getCLIConnectionType());
  }
  set(ClientAttr::lineSpacingFonts, graphics.getNewFontSizing());
  set(ClientAttr::exactFontHeights, graphics.getNewFontSizingOnLayerAnnotations());
  set(ClientAttr::antialiasedTexts, graphics.getCLIFontAntiAliasing());
  // Without a positive width the engine keeps its own.
  if (graphics.getCLIMinimalLinkWidth() > 0) {
    set(ClientAttr::linkTrackWidth, graphics.getCLIMinimalLinkWidth());
  }
}

// The seconds start a year early: second 0 is no date, and New Year of the base year must be one.
void RyClient::applyBaseYear() {
  const int configured = holder_.getMasterSettingsData().getGenBaseYear();
  const int wanted = configured == -1 ? kUsualOriginYear : configured;
  // A new client has 1901 as its origin, so a configured -1 changes nothing. Years below 1 are
  // passed over without a message.
  if (wanted == originYear_ || wanted < 1) return;

  const auto explain = [=] {
    return unusableSetting(kClientSection, u"BaseYear", toText(int64_t{wanted}));
  };
  // This check is the application's own and no engine call fails here, so the message is shown
  // directly.
  if (wanted > presentYear()) {  // charts begin with the present, and some time before
    KlBAMessenger::showError(explain());
    return;
  }
  const ExplainedErrors explained(*this, explain);
  // For a base year of 2000 the origin is 1999: second 0 is New Year 1999, and New Year 2000 is an
  // ordinary second.
  const int origin = wanted - 1;
  // If the engine refuses, the scheduler, originYear_ and firstDate_ keep their values too, and
  // conversions still match the engine.
  if (set(ClientAttr::originYear, origin) != Result::ok) return;
  if (GfgsClient* scheduler = getSchedulerClient())
    scheduler->set(GsClientAttr::timeOrigin, origin);
  originYear_ = origin;
  firstDate_ = oleDateOfNewYear(origin).value_or(firstDate_);
}

void RyClient::applyDaylightSaving() {
  GfgsClient* const scheduler = getSchedulerClient();
  // The two clients have different attribute types, hence the generic parameters. Without a
  // scheduler, only the engine is set.
  const auto setBoth = [&](const auto& ofEngine, const auto& ofScheduler, const auto& value) {
    set(ofEngine, value);
    if (scheduler) scheduler->set(ofScheduler, value);
  };

  const bool observed = holder_.getMasterSettingsData().getObserveDSTFlag();
  setBoth(ClientAttr::daylightSaving, GsClientAttr::daylightSaving, observed);
  if (!observed) return;

  KlBAIniFile ini(holder_);
  ini.setSection(kClientSection);
  const bool automatic = ini.readBool(u"DSTAutomatism", true);
  setBoth(ClientAttr::usesSystemTimeZone, GsClientAttr::useSystemTimeZone, automatic);
  // The biases matter only without the system's time zone. The rules and dates below are read in
  // both cases.
  if (!automatic) {
    setBoth(ClientAttr::daylightBias, GsClientAttr::daylightBias, ini.readInt(u"DSTBias", -60));
    setBoth(ClientAttr::timeZoneBias, GsClientAttr::timeZoneBias, ini.readInt(u"TimeZoneBias", 0));
  }

  const auto setRule = [&](TextView key, const auto& ofEngine, const auto& ofScheduler) {
    const Text rule = ini.readString(key);
    for (int item = 0; item < std::ssize(ofScheduler); ++item) {
      const Text number = KlBATool::getSubStringWithDefault(rule, item);
      // An empty item leaves that part as it is, so a rule can change the hour alone.
      if (!number.empty()) setBoth(ofEngine[item], ofScheduler[item], toInt(number));
    }
  };
  setRule(u"DSTStartDateAndTime", ClientAttr::daylightStartRule, kSchedulerStartRule);
  setRule(u"DSTEndDateAndTime", ClientAttr::daylightEndRule, kSchedulerEndRule);

  const auto setMoment = [&](TextView date, const auto& ofEngine, const auto& ofScheduler) {
    constexpr int kYearOfTheDate = 0;
    // A pair may have one side only; the other is then not set.
    if (date.empty()) return;
    set(ofEngine, date);
    if (scheduler) scheduler->set(ofScheduler, date, kYearOfTheDate);
  };
  for (int number = 1;; ++number) {
    const Text start = ini.readString(u"DSTStartDate" + toText(number));
    const Text end = ini.readString(u"DSTEndDate" + toText(number));
    // The numbering must have no gaps: if neither date 3 exists, a date 4 isn't read.
    if (start.empty() && end.empty()) return;
    setMoment(start, ClientAttr::setDaylightStart, GsClientAttr::daylightStart);
    setMoment(end, ClientAttr::setDaylightEnd, GsClientAttr::daylightEnd);
  }
}

void RyClient::applyCalendarWeeks() {
  constexpr int kMonday = 1;
  // Without the two keys, weeks begin on Monday and the first has at least four days in the new
  // year, as in ISO 8601.
  KlBAIniFile ini(holder_);
  ini.setSection(kClientSection);
  set(ClientAttr::firstDayOfWeek, readWeekRule(ini, u"FirstDayOfWeek", kMonday,
                                               [] { return foundation::firstWeekdayOfLocale(); }));
  set(ClientAttr::firstWeek,
      readWeekRule(ini, u"FirstWeekOfYear", FirstWeek::withFourDays, firstWeekOfLocale));
}

// Dates

uint32_t RyClient::DATE2Seconds(double date) const {
  // Rounds to the nearest second, since fractions of a day are seldom exact in binary. With New
  // Year 1901, which is 367 as an OLE date, 368.5 gives 1.5 days or 129600 seconds.
  const double seconds = std::floor((date - firstDate_) * kSecondsOfDay + 0.5);
  // Written as a negation so that a date that isn't a number also gives 0. The upper limit lies
  // about 136 years after the origin.
  if (!(seconds > 0 && seconds <= std::numeric_limits<uint32_t>::max())) return 0;
  return RyTool::convertToDateSeconds(*this, static_cast<uint32_t>(seconds));
}

double RyClient::seconds2DATE(uint32_t seconds) const {
  const uint32_t onClocks = RyTool::convertFromDateSeconds(*this, seconds);
  // 0 stays 0 and doesn't become the first day of the origin year. It goes back the same way:
  // DATE2Seconds answers 0 for an OLE date of 0, which lies before the origin.
  return onClocks == 0 ? 0 : onClocks / kSecondsOfDay + firstDate_;
}

const GfProject& RyClient::getConversionProject() const {
  // Built at the first request and kept, so later conversions share one project.
  if (!conversionProject_) conversionProject_ = std::make_unique<GfProject>(*getClient());
  return *conversionProject_;
}

// Colours

void RyClient::loadColorMapping() {
  // Must come first: loadPalette calls getColorIndex, which would otherwise start the loading
  // again without end.
  colorsLoaded_ = true;
  loadPalette();

  KlBAIniFile ini(holder_);
  ini.setSection(kClientSection);
  if (ini.readInt(u"ErrorHandler", 0) == 0) set(ClientAttr::reportsAllErrors, false);
  set(ClientAttr::screenDiagonal, ini.readInt(u"MonitorSize", -96));
  directColorsInFields_ = ini.readBool(u"DirectColorsInFields", false);
  // Either "YES", which is also the default and means 1, or a number that is passed on.
  const Text buffering = ini.readString(u"DoubleBufferingOnRemoteSession", u"YES");
  set(ClientAttr::remoteDoubleBuffering, buffering == u"YES" ? 1 : toInt(buffering));
  if (ini.readBool(u"GDIPlusFreezeBugFix", false)) set(ClientAttr::stored1834, true);
  const Text radius = ini.readString(u"RoundingRadiusWdOrDv");
  if (!radius.empty()) set(ClientAttr::cornerRadius, toInt(radius));
}

void RyClient::loadPalette() {
  // These three indexes lie below the free ones, so setting them doesn't disturb the remembered
  // colours.
  setGFCOLOR(kWindowColorIndex, kWindowColor);
  setGFCOLOR(kNearlyWhiteIndex, 0xFFFDFEFF);
  setGFCOLOR(kTransparentIndex, 0);

  KlBAIniFile ini(holder_);
  ini.setSection(u"ColorMapping");
  const int count = std::min(ini.readInt(u"NoOfColors", 0), kNoColorAsShort);
  if (count < 1) {
    // Without a mapping, the default colours are put in through the usual search, in the order of
    // the table.
    for (const uint32_t rgb : kDefaultPalette) getColorIndex(kOpaque | rgb);
  }
  for (int index = 1; index <= count; ++index) {
    // The first part of the entry must be read before the remaining one, which holds the colour. A
    // number without an entry is skipped.
    if (ini.readFirstSubString(toText(index)).empty()) continue;
    const uint32_t color = KlBATool::getGFCOLOR(ini.getRemainingSubString(), 0);
    // Entries 1 to 16 replace the named colours in place. Those from 25 on only add their colour,
    // at whatever index the search gives; 17 to 24 have no effect, which protects the indexes of
    // fixed meaning.
    if (index <= kNamedColorCount) setGFCOLOR(index, color);
    if (index >= kFirstFreeColorIndex) getColorIndex(color);
  }
}

// The engine searches its palette from the index that it is given, one colour after the other.
int RyClient::getColorIndex(uint32_t argb) {
  if (!colorsLoaded_) loadColorMapping();
  if (const auto known = colorIndexes_.find(argb); known != colorIndexes_.end())
    return known->second;
  const int index = get(ClientAttr::findColor[nextColorIndex_], argb);
  // If the colour is found right where the search began, the next search can begin one further on.
  // With many colours this saves going over the filled entries each time.
  if (index == nextColorIndex_) ++nextColorIndex_;
  // From Color::firstDirect on, the index contains the colour itself, so there is no palette entry
  // to remember.
  if (index < Color::firstDirect) colorIndexes_.emplace(argb, index);
  return index;
}

int RyClient::getColorIndex(TextView color) {
  if (color == kNoColorText) return Color::unset;
  const uint32_t argb = KlBATool::getGFCOLOR(color, 0);
  // A text that yields 0 has no palette index. It differs from kNoColorText, which stands for a
  // colour that isn't set.
  return argb == 0 ? Color::none : getColorIndex(argb);
}

Text RyClient::getColorString(int index) const {
  return index == Color::unset ? Text(kNoColorText) : KlBATool::getColorString(getGFCOLOR(index));
}

uint32_t RyClient::getGFCOLOR(int index) const {
  // Comes before the range check, which would answer 0 for a direct index of 0xFFFF or more.
  if (index >= Color::firstDirect) return Color::argbOfDirect(index);
  return index < 0 || index >= kNoColorAsShort ? 0 : get(ClientAttr::paletteColor[index]);
}

void RyClient::setGFCOLOR(int index, uint32_t argb) {
  if (index < 0 || index >= kNoColorAsShort) return;
  set(ClientAttr::setPaletteColor[index], argb);
  if (index < kFirstFreeColorIndex) return;
  // A remembered index may now stand for another colour, so later requests search again from the
  // first free entry.
  colorIndexes_.clear();
  nextColorIndex_ = kFirstFreeColorIndex;
}

bool RyClient::isMappedColorIndex(int index) const {
  return directColorsInFields_ && index >= 0 && index <= kNamedColorCount;
}

int RyClient::getLightness(uint32_t argb) {
  // Half the sum of the weakest and the strongest channel; alpha is ignored. For 0xFF8040 these
  // are 64 and 255, and 159.5 is rounded down to 159. White gives 255.
  const auto [least, most] = std::minmax({argb >> 16 & 0xFF, argb >> 8 & 0xFF, argb & 0xFF});
  return static_cast<int>(((least + most) * 255 + 254) / 510);
}

// Errors

bool RyClient::showErrorMessages(bool show) { return std::exchange(showsErrors_, show); }

void RyClient::setLastError(int32_t code, TextView text) {
  // The base class gets the error in any case, so it is recorded even while messages are off.
  GfClient::setLastError(code, text);
  // A format lacks fields only where its layout has been refused, and one message is enough.
  if (!showsErrors_ || code == Result::unknownField) return;
  // An explanation is in place only during calls such as the one for the base year; otherwise the
  // engine's text is used.
  KlBAMessenger::showError(explanation_ ? (*explanation_)() : messageForEngineError(code, text));
}

}  // namespace app
