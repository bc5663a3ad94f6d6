#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "vocabulary/calendar.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"
#include "vocabulary/project.h"

namespace support {
namespace {

TEST(ClientAttributes, StartWithTheirDefaults) {
  expectReadings(Client(), {{11, 1},
                            {13, 1},
                            {14, 1084},
                            {17, 1},
                            {21, 1},
                            {32, 1},
                            {35, 0},
                            {1443, 1901},
                            {1764, 0},
                            {1765, -60},
                            {1766, 60},
                            {1767, 13},
                            {1768, 5},
                            {1769, 7},
                            {1770, 2},
                            {1771, 0},
                            {1772, 13},
                            {1775, 3},
                            {1782, 1},
                            {1783, 2},
                            {1820, 0},
                            {15, 4},
                            {24, 1},
                            {1193, 17},
                            {1377, 1},
                            {1392, 1},
                            {1641, 1},
                            {1642, 0},
                            {1714, 1},
                            {1719, 22},
                            {1728, -1},
                            {1836, 240},
                            {1867, 80},
                            {1868, 120},
                            {4, 1},
                            {5, 2},
                            {6, 1},
                            {8, -1},
                            {10, 1},
                            {12, 0},
                            {16, 240},
                            {18, 8},
                            {43, 1},
                            {1397, 1},
                            {1481, 1},
                            {1699, 1},
                            {1721, 0},
                            {1826, 1},
                            {1876, 0},
                            {9, 6},
                            {1408, 0},
                            {1626, 0},
                            {25, 10},
                            {37, 2},
                            {45, 0},
                            {33, u"DD.MM.YYYY;hh:mm:ss;"},
                            {34, u"DD.MM.YYYY;hh:mm:ss;"},
                            {1693, u"I.DDDDDD"},
                            {1694, u"I.DDDDDD"},
                            {7, 0, unknown},
                            {19, 0, unknown},
                            {23, 0, unknown},
                            {36, 0, unknown},
                            {38, 0, unknown},
                            {46, 0, unknown},
                            {1325, 0, unknown},
                            {1747, 0, unknown}});
}

TEST(ClientAttributes, TakeWhatTheyAccept) {
  expectAttributes(Client(), {{14, 144},
                              {14, 3, refused},
                              {13, 3},
                              {13, 4, refused},
                              {17, 2},
                              {17, 3, refused},
                              {21, 4},
                              {21, 0, refused},
                              {33, u"YYYY-MM-DD"},
                              {34, u"TS"},
                              {35, 1},
                              {1693, u"I,DD"},
                              {1694, u"I"},
                              {1443, 1900, refused},
                              {1443, 9999},
                              {1443, 10000, refused},
                              {1766, -300},
                              {1768, 2},
                              {1776, 30},
                              {1782, 7},
                              {1782, 8, refused},
                              {1783, 3, refused},
                              {1820, 5301},
                              {15, 50},
                              {15, 6, refused},
                              {19, 5},
                              {23, 7},
                              {38, 2, refused},
                              {1193, 256 + 20, ok, 20},
                              {1392, 233, ok, 65001},
                              {1700, 9, ok, 1},
                              {1728, 0},
                              {1819, 1},
                              {1836, 100},
                              {1867, 300, ok, 44},
                              {1868, 10},
                              {4, 3, refused},
                              {5, 3},
                              {5, 0, refused},
                              {6, 120},
                              {6, 2, ok, 120},
                              {7, -1},
                              {8, 0, refused},
                              {8, 90},
                              {10, 2, refused},
                              {1527, 0},
                              {12, 1, ok, 0},
                              {1731, 300},
                              {1621, -1, refused},
                              {1621, 3},
                              {1200, 4},
                              {1592, 5},
                              {1162, 2, refused},
                              {1162, 3},
                              {1046, -9},
                              {1397, 0},
                              {1876, 2},
                              {9, 0, ok, 2},
                              {9, -1, refused},
                              {1408, 1},
                              {37, 1},
                              {25, 0},
                              {45, -1},
                              {200, -5},
                              {44, 1, unknown}});
}

TEST(ClientAttributes, KeepAllBitsOfPointers) {
  const Client client;
  int64_t pointer = 0x1234567890;
  for (const int id :
       {3, 4, 11, 12, 15, 16, 200, 1147, 1153, 1195, 1198, 1636, 1747, 1748, 1793, 1818}) {
    int64_t read = 0;
    check(ycSetClientPtrAttr(client, client, id, ++pointer));
    check(ycGetClientPtrAttr(client, client, id, &read));
    check(ycSetClientPtrAttr(client, client, id, 0));
    EXPECT_EQ(read, pointer) << id;
  }
  EXPECT_EQ(ycGetClientPtrAttr(client, client, 1747, nullptr), Result::noResultPointer);
  EXPECT_EQ(ycSetClientPtrAttr(client, client, 13, 1), unknown);
  EXPECT_EQ(ycSetClientAttr(client, 9, 13, 1), Result::unknownClient);
}

TEST(ClientAttributes, NameThePalette) {
  const Client client;
  client.set(ClientAttr::setPaletteColor[1023], 0xFF123456);
  EXPECT_EQ(client.get(ClientAttr::paletteColor[2000]), 0xFF123456);
  EXPECT_EQ(client.trySet(268435456 + 10001, 0), unknown);
  EXPECT_EQ(client.tryGet(268435456 + 500), Result::noSuchColor);

  const int index = client.read(268501017, 0xFF010203).number;
  EXPECT_GE(index, 25);
  EXPECT_EQ(client.get(ClientAttr::findColor[0], 0xFF010203), index);
  int32_t red = 0, green = 0, blue = 0;
  check(ycGetRGBValues(client, client, index, &red, &green, &blue));
  EXPECT_EQ(std::tuple(red, green, blue), std::tuple(1, 2, 3));
  check(ycSetRGBValues(client, client, index, 256 + 4, 5, 6));
  EXPECT_EQ(client.get(ClientAttr::paletteColor[index]), 0xFF040506);
}

TEST(ClientAttributes, SetDaylightSavingForOneYear) {
  const Client client;
  EXPECT_EQ(client.get(ClientAttr::daylightStart, 2014), u"30.03.2014;02:00:00;");
  client.set(ClientAttr::setDaylightStart, u"04.05.2014;03:00:00;");
  EXPECT_EQ(client.get(ClientAttr::daylightStart, 2014), u"04.05.2014;03:00:00;");
  EXPECT_EQ(client.get(ClientAttr::daylightStart, 2015), u"29.03.2015;02:00:00;");
  Value year = 1901 + 137;
  EXPECT_EQ(client.tryGet(ClientAttr::daylightEnd, year), Result::noTime);
  EXPECT_EQ(client.trySet(ClientAttr::setDaylightEnd, u""), Result::badDateText);
}

TEST(ClientAttributes, CalendarTextsFollowTheLanguageUntilTheyAreReplaced) {
  const Client client;
  const auto project = client.create<ProjectAttr>();
  const auto texts = project.create<DataContainerAttr>(DataContainerKind::stored);
  const auto time = project.create<TimeAttr>(TimeKind::moment);
  time.set(TimeAttr::text, u"01.10.2020;12:00:00;").set(TimeAttr::shownDateFormat, u"TM");
  EXPECT_EQ(time.get(TimeAttr::shownText), u"October");
  client.set(ClientAttr::language, DateLanguage::german);
  EXPECT_EQ(time.get(TimeAttr::shownText), u"Oktober");

  client.get(ClientAttr::calendarTexts, texts);
  check(ycWriteDCEntryString(client, texts, 9, u"octobre"));
  client.set(ClientAttr::setCalendarTexts, texts).set(ClientAttr::language, DateLanguage::english);
  EXPECT_EQ(time.get(TimeAttr::shownText), u"octobre");
  client.set(ClientAttr::setCalendarTexts, 0);
  EXPECT_EQ(time.get(TimeAttr::shownText), u"October");
}

TEST(ClientAttributes, MeasureAFontThatIsNamedInABufferOfNoSize) {
  const Client client;
  char16_t face[] = u"Arial";
  int32_t height = 0;
  check(ycGetClientAttr(client, client, ClientAttr::fontHeight, &height, 0, face));
  EXPECT_GT(height, 15 * 10000);
  EXPECT_LT(height, 25 * 10000);
}

TEST(ClientHotRegions, KeepSixteenBits) {
  const Client client;
  int32_t action = 0;
  check(ycSetClientHotRegion(client, client, 8, 36, 70000));
  check(ycGetClientHotRegion(client, client, 8, 36, &action));
  EXPECT_EQ(action, 4464);
  EXPECT_EQ(ycSetClientHotRegion(client, client, 9, 1, 0), Result::badNodeKind);
  EXPECT_EQ(ycGetClientHotRegion(client, client, 1, 37, &action), Result::badIndex);
}

TEST(SystemAttributes, BelongToTheCallingClientOrToAll) {
  const Client client, other;
  const auto read = [](const Client& by, int id) {
    int32_t value = -1;
    const int result = ycGetSystemAttr(by, id, &value);
    return result == ok ? value : -result;
  };
  for (const auto& [id, value] : {std::pair(16, 1), {17, 0}, {1518, 1}}) {
    check(ycSetSystemAttr(client, id, value));
    EXPECT_EQ(read(client, id), value) << id;
    EXPECT_EQ(read(other, id), 1 - value) << id;
  }
  check(ycSetSystemAttr(client, 15, 1));
  check(ycSetSystemAttr(client, 18, 0));
  EXPECT_EQ(read(other, 15), 1);
  EXPECT_EQ(read(client, 18), 1);
  EXPECT_EQ(read(client, 11), 0);
  for (const int id : {13, 14, 1584, 1585, 200}) EXPECT_EQ(read(client, id), -unknown) << id;
  for (const int id : {10, 11, 1878}) EXPECT_EQ(ycSetSystemAttr(client, id, 0), unknown) << id;
}

}  // namespace
}  // namespace support
