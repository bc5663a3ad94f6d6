/*
 * Checks the attributes of a client: what a new one starts with, which values it accepts, and how
 * they read back when they are cut down or replaced. Two tables of numeric ids cover the plain
 * attributes. The tests after them take the cases a table can't show, such as values as wide as
 * pointers, palette entries, daylight saving for one year, calendar texts, font heights and hot
 * regions. The last test separates system attributes that belong to one client from those that all
 * clients share.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "vocabulary/calendar.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"
#include "vocabulary/project.h"

namespace support {
namespace {

TEST(ClientAttributes, StartWithTheirDefaults) {
  // A row holds an id and the value a new client must return, with an optional result code when
  // reading must fail. The names are mere labels; the number decides. Where a label has several
  // names, as at 12, 15 and 16, one id goes by all of them. The last eight rows can't be read from
  // a new client, although the next test sets 7, 19 and 23, and 1747 can be read through the
  // pointer calls further down.
  expectReadings(Client(), {{/*errorHandler/reportsAllErrors*/ 11, 1},
                            {/*dateFormatMode*/ 13, 1},
                            {/*timeMode*/ 14, 1084},
                            {/*language*/ 17, 1},
                            {/*fileFormat*/ 21, 1},
                            {/*daylightSaving*/ 32, 1},
                            {/*variableDateParsing*/ 35, 0},
                            {/*originYear*/ 1443, 1901},
                            {/*usesSystemTimeZone*/ 1764, 0},
                            {/*daylightBias*/ 1765, -60},
                            {/*timeZoneBias*/ 1766, 60},
                            {/*daylightStartRule*/ 1767, 13},
                            {1768, 5},
                            {1769, 7},
                            {1770, 2},
                            {/*daylightStartRule*/ 1771, 0},
                            {/*daylightEndRule*/ 1772, 13},
                            {1775, 3},
                            {/*firstDayOfWeek*/ 1782, 1},
                            {/*firstWeek*/ 1783, 2},
                            {/*interfaceVersion*/ 1820, 0},
                            {/*nodeProgressCallback/stored15*/ 15, 4},
                            {/*stored24*/ 24, 1},
                            {/*screenDiagonal*/ 1193, 17},
                            {/*lineSpacingFonts*/ 1377, 1},
                            {/*codePage*/ 1392, 1},
                            {/*stored1641*/ 1641, 1},
                            {/*sharesPalette*/ 1642, 0},
                            {/*remoteDoubleBuffering*/ 1714, 1},
                            {/*pixelHeight*/ 1719, 22},
                            {/*rightToLeft*/ 1728, -1},
                            {/*cornerRadius*/ 1836, 240},
                            {/*gradientDarkening*/ 1867, 80},
                            {/*gradientLightening*/ 1868, 120},
                            {/*recordCallback/stored4*/ 4, 1},
                            {/*linkCorners*/ 5, 2},
                            {/*joinMark*/ 6, 1},
                            {/*linkTrackWidth*/ 8, -1},
                            {/*layoutOn*/ 10, 1},
                            {/*cancelOutput/isOutputCancelled/graphicsCallback*/ 12, 0},
                            {/*portSymbolSize/linkProgressCallback*/ 16, 240},
                            {/*markingColor*/ 18, 8},
                            {/*netOrientation*/ 43, 1},
                            {/*overlapBarsCountTexts*/ 1397, 1},
                            {/*rowOverlapsCountTexts*/ 1481, 1},
                            {/*alwaysOne*/ 1699, 1},
                            {/*outputRepaintsWhole*/ 1721, 0},
                            {/*ticksInFontColor*/ 1826, 1},
                            {/*phantomDrawing*/ 1876, 0},
                            {/*minTextHeight*/ 9, 6},
                            {/*spaceDistribution*/ 1408, 0},
                            {/*alwaysZero*/ 1626, 0},
                            {/*layoutProgressStep*/ 25, 10},
                            {/*overlapCompareMode*/ 37, 2},
                            {/*neighbourSearchLimit*/ 45, 0},
                            {/*dateFormat*/ 33, u"DD.MM.YYYY;hh:mm:ss;"},
                            {/*shownDateFormat*/ 34, u"DD.MM.YYYY;hh:mm:ss;"},
                            {/*numberFormat*/ 1693, u"I.DDDDDD"},
                            {/*shownNumberFormat*/ 1694, u"I.DDDDDD"},
                            {/*joinMarkSize*/ 7, 0, unknown},
                            {/*stored19*/ 19, 0, unknown},
                            {/*stored23*/ 23, 0, unknown},
                            {/*dropsLeastBandWidth*/ 36, 0, unknown},
                            {/*stored38*/ 38, 0, unknown},
                            {/*hidesEmptyColumns*/ 46, 0, unknown},
                            {/*stored1325*/ 1325, 0, unknown},
                            {/*cancelPageCallback*/ 1747, 0, unknown}});
}

TEST(ClientAttributes, TakeWhatTheyAccept) {
  // A row sets a value, expects ok unless told otherwise, and may name a different value to be
  // read back. The rows share one client, so their order matters: joinMark reads 120 after being
  // set to 2 because the row before it stored 120. Some values are cut to eight bits, as 256 + 20
  // becomes 20 and 300 becomes 300 - 256 = 44. Others are replaced, such as a minTextHeight of 0
  // by 2 or a code page of 233 by 65001. Setting cancelOutput to 1 succeeds but reads 0.
  expectAttributes(Client(), {{/*timeMode*/ 14, 144},
                              {/*timeMode*/ 14, 3, refused},
                              {/*dateFormatMode*/ 13, 3},
                              {/*dateFormatMode*/ 13, 4, refused},
                              {/*language*/ 17, 2},
                              {/*language*/ 17, 3, refused},
                              {/*fileFormat*/ 21, 4},
                              {/*fileFormat*/ 21, 0, refused},
                              {/*dateFormat*/ 33, u"YYYY-MM-DD"},
                              {/*shownDateFormat*/ 34, u"TS"},
                              {/*variableDateParsing*/ 35, 1},
                              {/*numberFormat*/ 1693, u"I,DD"},
                              {/*shownNumberFormat*/ 1694, u"I"},
                              {/*originYear*/ 1443, 1900, refused},
                              {/*originYear*/ 1443, 9999},
                              {/*originYear*/ 1443, 10000, refused},
                              {/*timeZoneBias*/ 1766, -300},
                              {1768, 2},
                              {/*daylightEndRule*/ 1776, 30},
                              {/*firstDayOfWeek*/ 1782, 7},
                              {/*firstDayOfWeek*/ 1782, 8, refused},
                              {/*firstWeek*/ 1783, 3, refused},
                              {/*interfaceVersion*/ 1820, 5301},
                              {/*nodeProgressCallback/stored15*/ 15, 50},
                              {/*nodeProgressCallback/stored15*/ 15, 6, refused},
                              {/*stored19*/ 19, 5},
                              {/*stored23*/ 23, 7},
                              {/*stored38*/ 38, 2, refused},
                              {/*screenDiagonal*/ 1193, 256 + 20, ok, 20},
                              {/*codePage*/ 1392, 233, ok, 65001},
                              {/*antialiasedTexts*/ 1700, 9, ok, 1},
                              {/*rightToLeft*/ 1728, 0},
                              {/*exactFontHeights*/ 1819, 1},
                              {/*cornerRadius*/ 1836, 100},
                              {/*gradientDarkening*/ 1867, 300, ok, 44},
                              {/*gradientLightening*/ 1868, 10},
                              {/*recordCallback/stored4*/ 4, 3, refused},
                              {/*linkCorners*/ 5, 3},
                              {/*linkCorners*/ 5, 0, refused},
                              {/*joinMark*/ 6, 120},
                              {/*joinMark*/ 6, 2, ok, 120},
                              {/*joinMarkSize*/ 7, -1},
                              {/*linkTrackWidth*/ 8, 0, refused},
                              {/*linkTrackWidth*/ 8, 90},
                              {/*layoutOn*/ 10, 2, refused},
                              {/*layoutOn*/ 1527, 0},
                              {/*cancelOutput/isOutputCancelled/graphicsCallback*/ 12, 1, ok, 0},
                              {/*portSymbolSize*/ 1731, 300},
                              {/*markingColor*/ 1621, -1, refused},
                              {/*markingColor*/ 1621, 3},
                              {/*secondMarkingColor*/ 1200, 4},
                              {/*markingLineColor*/ 1592, 5},
                              {/*netOrientation*/ 1162, 2, refused},
                              {/*netOrientation*/ 1162, 3},
                              {/*stored1046*/ 1046, -9},
                              {/*overlapBarsCountTexts*/ 1397, 0},
                              {/*phantomDrawing*/ 1876, 2},
                              {/*minTextHeight*/ 9, 0, ok, 2},
                              {/*minTextHeight*/ 9, -1, refused},
                              {/*spaceDistribution*/ 1408, 1},
                              {/*overlapCompareMode*/ 37, 1},
                              {/*layoutProgressStep*/ 25, 0},
                              {/*neighbourSearchLimit*/ 45, -1},
                              {/*userValue*/ 200, -5},
                              {/*paletteSize*/ 44, 1, unknown}});
}

TEST(ClientAttributes, KeepAllBitsOfPointers) {
  const Client client;
  // The number needs 37 bits, so a path that narrows it to 32 would lose its upper part.
  int64_t pointer = 0x1234567890;
  for (const int id :
       {3, 4, 11, 12, 15, 16, 200, 1147, 1153, 1195, 1198, 1636, 1747, 1748, 1793, 1818}) {
    int64_t read = 0;
    // Counting up gives each id its own value; one left over from the id before would not match.
    check(ycSetClientPtrAttr(client, client, id, ++pointer));
    check(ycGetClientPtrAttr(client, client, id, &read));
    // Several of these ids are labelled as callbacks in the tables above, so the made-up address
    // is cleared at once instead of staying in the client.
    check(ycSetClientPtrAttr(client, client, id, 0));
    EXPECT_EQ(read, pointer) << id;
  }
  EXPECT_EQ(ycGetClientPtrAttr(client, client, 1747, nullptr), Result::noResultPointer);
  // Id 13 is a valid integer attribute, but the pointer call does not know it.
  EXPECT_EQ(ycSetClientPtrAttr(client, client, 13, 1), unknown);
  EXPECT_EQ(ycSetClientAttr(client, 9, 13, 1), Result::unknownClient);
}

TEST(ClientAttributes, NameThePalette) {
  const Client client;
  client.set(ClientAttr::setPaletteColor[1023], 0xFF123456);
  // Indexes beyond the end fall back to the last entry, so reading 2000 returns the colour just
  // stored at 1023.
  EXPECT_EQ(client.get(ClientAttr::paletteColor[2000]), 0xFF123456);
  EXPECT_EQ(client.trySet(268435456 + 10001, 0), unknown);
  // The raw ids count from 268435456, which is 2 to the power of 28. Offset 500 is a known
  // attribute whose entry holds no colour, hence noSuchColor, while offset 10001 above is no
  // attribute at all.
  EXPECT_EQ(client.tryGet(268435456 + 500), Result::noSuchColor);

  // The id is 268435456 + 65536 + 25, and the index returned is at least that 25. Reading takes
  // the colour as its argument and yields its index, which the search from 0 on the next lines
  // must find again.
  const int index = client.read(268501017, 0xFF010203).number;
  EXPECT_GE(index, 25);
  EXPECT_EQ(client.get(ClientAttr::findColor[0], 0xFF010203), index);
  int32_t red = 0, green = 0, blue = 0;
  check(ycGetRGBValues(client, client, index, &red, &green, &blue));
  EXPECT_EQ(std::tuple(red, green, blue), std::tuple(1, 2, 3));
  // Each part keeps its low eight bits, so 256 + 4 is stored as 4. The three parts say nothing of
  // the top byte, which reads back as FF.
  check(ycSetRGBValues(client, client, index, 256 + 4, 5, 6));
  EXPECT_EQ(client.get(ClientAttr::paletteColor[index]), 0xFF040506);
}

TEST(ClientAttributes, SetDaylightSavingForOneYear) {
  const Client client;
  EXPECT_EQ(client.get(ClientAttr::daylightStart, 2014), u"30.03.2014;02:00:00;");
  // The text itself names the year to change: 2014 gets the new start, while 2015 goes on
  // following the rule and stays at 29 March.
  client.set(ClientAttr::setDaylightStart, u"04.05.2014;03:00:00;");
  EXPECT_EQ(client.get(ClientAttr::daylightStart, 2014), u"04.05.2014;03:00:00;");
  EXPECT_EQ(client.get(ClientAttr::daylightStart, 2015), u"29.03.2015;02:00:00;");
  // The year is 2038, 137 years after the default originYear. Without a daylight end to report,
  // the answer is noTime rather than a made-up date.
  Value year = 1901 + 137;
  EXPECT_EQ(client.tryGet(ClientAttr::daylightEnd, year), Result::noTime);
  EXPECT_EQ(client.trySet(ClientAttr::setDaylightEnd, u""), Result::badDateText);
}

TEST(ClientAttributes, CalendarTextsFollowTheLanguageUntilTheyAreReplaced) {
  const Client client;
  const auto project = client.create<ProjectAttr>();
  const auto texts = project.create<DataContainerAttr>(DataContainerKind::stored);
  const auto time = project.create<TimeAttr>(TimeKind::moment);
  // The format TM shows just the name of the month, which makes the language visible in a single
  // word.
  time.set(TimeAttr::text, u"01.10.2020;12:00:00;").set(TimeAttr::shownDateFormat, u"TM");
  EXPECT_EQ(time.get(TimeAttr::shownText), u"October");
  client.set(ClientAttr::language, DateLanguage::german);
  EXPECT_EQ(time.get(TimeAttr::shownText), u"Oktober");

  // Here get fills the container with the texts in use, German at this point, so that a single
  // entry can be exchanged and the rest stay complete.
  client.get(ClientAttr::calendarTexts, texts);
  // Entries count from 0, so with January first, October is number 9.
  check(ycWriteDCEntryString(client, texts, 9, u"octobre"));
  // The replaced texts must outrank the language: switching to English in the same chain leaves
  // octobre in place.
  client.set(ClientAttr::setCalendarTexts, texts).set(ClientAttr::language, DateLanguage::english);
  EXPECT_EQ(time.get(TimeAttr::shownText), u"octobre");
  // Passing 0 drops the replacement and returns to the texts of the current language, by now
  // English.
  client.set(ClientAttr::setCalendarTexts, 0);
  EXPECT_EQ(time.get(TimeAttr::shownText), u"October");
}

TEST(ClientAttributes, MeasureAFontThatIsNamedInABufferOfNoSize) {
  const Client client;
  char16_t face[] = u"Arial";
  int32_t height = 0;
  // The buffer is an input here, carrying the font name. The size of 0 before it must not make the
  // call ignore the name.
  check(ycGetClientAttr(client, client, ClientAttr::fontHeight, &height, 0, face));
  EXPECT_GT(height, 15 * 10000);
  EXPECT_LT(height, 25 * 10000);
}

TEST(ClientHotRegions, KeepSixteenBits) {
  const Client client;
  int32_t action = 0;
  // Only 16 bits are stored: 70000 - 65536 = 4464. Node kind 8 and index 36 are still accepted,
  // while 9 and 37 are refused below.
  check(ycSetClientHotRegion(client, client, 8, 36, 70000));
  check(ycGetClientHotRegion(client, client, 8, 36, &action));
  EXPECT_EQ(action, 4464);
  EXPECT_EQ(ycSetClientHotRegion(client, client, 9, 1, 0), Result::badNodeKind);
  EXPECT_EQ(ycGetClientHotRegion(client, client, 1, 37, &action), Result::badIndex);
}

TEST(SystemAttributes, BelongToTheCallingClientOrToAll) {
  const Client client, other;
  // Folds both outcomes into one number: the value on success, the negated result code on failure.
  // An expected -unknown thus means that the id can't be read.
  const auto read = [](const Client& by, int id) {
    int32_t value = -1;
    const int result = ycGetSystemAttr(by, id, &value);
    return result == ok ? value : -result;
  };
  for (const auto& [id, value] : {std::pair(16, 1), {17, 0}, {1518, 1}}) {
    check(ycSetSystemAttr(client, id, value));
    EXPECT_EQ(read(client, id), value) << id;
    // The other client still has the opposite value, which shows that the setting stayed with the
    // client that made it.
    EXPECT_EQ(read(other, id), 1 - value) << id;
  }
  check(ycSetSystemAttr(client, 15, 1));
  check(ycSetSystemAttr(client, 18, 0));
  // Id 15, unlike those in the loop, is shared: the other client sees what this one set.
  EXPECT_EQ(read(other, 15), 1);
  // Setting 18 to 0 was accepted, yet it still reads 1.
  EXPECT_EQ(read(client, 18), 1);
  EXPECT_EQ(read(client, 11), 0);
  for (const int id : {13, 14, 1584, 1585, 200}) EXPECT_EQ(read(client, id), -unknown) << id;
  // Being readable does not make an id settable: 11 reads 0 above but is refused here.
  for (const int id : {10, 11, 1878}) EXPECT_EQ(ycSetSystemAttr(client, id, 0), unknown) << id;
}

}  // namespace
}  // namespace support
