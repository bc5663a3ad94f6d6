/*
 * Writes values into data containers under one attribute code and reads them back under another,
 * to pin down conversions, refusals and the callbacks that feed supplied containers. The fixture
 * makes a client, a project and one stored container, in that order because each is made from the
 * one before. Tests of supplied containers add their own container to the project and hand the
 * client a callback, which the same read helper then reaches.
 */
#include <gtest/gtest.h>

#include "engine/formats/highlight.h"
#include "support/attribute_cases.h"
#include "vocabulary/chart.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"
#include "vocabulary/node.h"
#include "vocabulary/project.h"

namespace support {
namespace {

constexpr int32_t kSummerNoon = -713302096;  // 1 July 2014

struct DataContainers : testing::Test {
  int write(int index, int code, const Value& value, double number = 0) {
    return ycWriteDCEntryEx(client, stored, index, code, value.number, value.text.c_str(), number);
  }
  // A text that is not empty wins over the number. An empty text therefore comes back as the
  // number, which stays 0 if the call sets none.
  Value read(Handle container, int index, int code) {
    char16_t text[64] = u"";
    int32_t value = 0;
    check(ycReadTCEntryEx(client, container, index, code, &value, 64, text));
    return text[0] ? Value(text) : Value(value);
  }
  int countEntries() {
    int32_t count = 0;
    check(ycGetTCNoOfEntries(client, stored, &count));
    return count;
  }
  Object<DataContainerAttr> create(DataContainerKind kind) {
    return project.create<DataContainerAttr>(kind);
  }

  Client client;
  Object<ProjectAttr> project = client.create<ProjectAttr>();
  Object<DataContainerAttr> stored = create(DataContainerKind::stored);
};

TEST_F(DataContainers, ConvertEntriesByTheirCodes) {
  // Code 1575 tells how the entry holds its value: 227 keeps "42x" as 1083 but an empty text as
  // 1084. Halves are rounded up, so 2.5 gives 3, -2.5 gives -2 and -2.7 gives -3, while 1e30 stops
  // at INT32_MAX. A text yields its leading number, 12 for "12 days".
  const struct {
    int writeCode;
    Value written;
    double number;
    int readCode;
    Value read;
  } cases[] = {
      {1084, u"12 days", 0, 1083, 12},
      {1, u"", 0, 1575, 1084},
      {1083, -7, 0, 1084, u"-7"},
      {227, u"42x", 0, 1575, 1083},
      {227, u"", 0, 1575, 1084},
      {1691, u"2.5", 0, 226, 3},
      {1692, {}, -2.5, 1083, -2},
      {1692, {}, -2.7, 1083, -3},
      {1692, {}, 1e30, 1083, INT32_MAX},
      {1692, {}, 0.25, 1691, u"0.250000"},
      {1083, 3, 0, 1691, 0},
      {10, u"01.07.2014;12:00:00;  ", 0, 11, kSummerNoon},
      {10, u"  ", 0, 1575, 1084},
      {11, kSummerNoon, 0, 1398, u"01.07.2014;12:00:00;"},
      {11, kSummerNoon, 0, 20, kSummerNoon + 3600},
      {20, kSummerNoon + 3600, 0, 11, kSummerNoon},
      {11, 1, 0, 1575, 5},
      {1084, u"01.07.2014;12:00:00;", 0, 11, kSummerNoon},
      {1026, 0, 0, 1575, 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(write(5, c.writeCode, c.written, c.number), Result::ok);
    EXPECT_EQ(read(stored, 5, c.readCode), c.read) << c.writeCode << ' ' << c.written;
  }
  // Writing entry 5 also made entries 0 to 4. An entry made that way reads as 0, and so does entry
  // 99, which lies past the end without being an error.
  EXPECT_EQ(countEntries(), 6);
  EXPECT_EQ(read(stored, 0, 1575), 0);
  EXPECT_EQ(read(stored, 99, 1084), 0);
}

TEST_F(DataContainers, RefuseWhatTheyCannotHold) {
  EXPECT_EQ(write(-1, 1083, 1), Result::badIndex);
  EXPECT_EQ(write(INT32_MAX, 1083, 1), Result::badIndex);
  EXPECT_EQ(write(0, 1575, 1), Result::unknownAttribute);
  EXPECT_EQ(write(0, 5, project), Result::wrongClass);
  EXPECT_EQ(write(0, 1026, project), Result::wrongObject);
  EXPECT_EQ(countEntries(), 0);
  EXPECT_EQ(ycReadDCEntry(client, stored, 0, 10, nullptr, 0, nullptr), Result::unknownAttribute);
  EXPECT_EQ(ycWriteDCEntryString(client, create(DataContainerKind::suppliedByEntry), 0, u"a"),
            Result::notStored);
  EXPECT_EQ(project.tryCreate(2, stored), Result::unknownDataContainerKind);
}

TEST_F(DataContainers, SplitATextIntoEntries) {
  // Adjacent separators and one at the end make empty entries: a, nothing, bc, nothing. Entry 2 is
  // thus bc, and even an empty text leaves one entry.
  check(ycSetAllTCEntries(client, stored, u';', u"a;;bc;"));
  int32_t length = 0;
  check(ycGetTCEntryLength(client, stored, 2, &length));
  EXPECT_EQ(length, 2);
  EXPECT_EQ(countEntries(), 4);
  check(ycSetAllTCEntries(client, stored, u';', u""));
  EXPECT_EQ(countEntries(), 1);
}

TEST_F(DataContainers, TellOfChangesAndDifferences) {
  const auto other = create(DataContainerKind::stored);
  write(0, 11, 86400), write(1, 1692, {}, -1e-20), write(2, 1084, u"7");
  check(ycCopyObjectAttr(client, stored, other));
  expectAttributes(stored, {{/*changed*/ 240814139, 0},
                            {/*comparedWith*/ 240814136, other},
                            {/*comparedEntry*/ 240814137, -1}});
  expectReadings(stored, {{/*kind*/ 1090, 1}, {/*differs*/ 240814138, 0}});

  // Entry 0 gets the same number under another code and counts as equal. Entry 1 moves by just
  // 2e-20 and still differs. Entry 2 goes from the text 7 to the number 7, which differs too.
  write(0, 1083, 86400), write(1, 1692, {}, 1e-20), write(2, 1083, 7);
  EXPECT_EQ(stored.get(DataContainerAttr::changed), 1);
  // Entry -1 compares the containers as a whole. Entry 3, which neither of them has, counts as
  // equal.
  for (const auto& [entry, differs] :
       {std::pair(-1, true), {0, false}, {1, true}, {2, true}, {3, false}}) {
    stored.set(DataContainerAttr::comparedEntry, entry);
    EXPECT_EQ(stored.get(DataContainerAttr::differs), differs) << entry;
  }
  EXPECT_EQ(other.remove(), Result::stillInUse);
}

TEST_F(DataContainers, CountTheUsesOfHighlights) {
  const auto look = project.create<ChartAttr>(ChartKind::bar).create<HighlightAttr>();
  EXPECT_EQ(write(0, 1026, look), Result::wrongObject);
  stored.set(DataContainerAttr::countsHighlightUses, 1);
  // Two entries use the highlight until the number displaces the second use, which leaves a count
  // of 1. Removing the container has to give that last use back before the highlight itself can
  // go.
  write(0, 1026, look), write(1, 1026, look), write(1, 1083, 5);
  EXPECT_EQ(read(stored, 0, 1026), look.handle);
  EXPECT_EQ(client.engineObject<engine::YcHilite>(look).getUseCount(), 1);
  check(stored.remove());
  EXPECT_EQ(look.remove(), Result::ok);
}

TEST_F(DataContainers, AreReachedThroughTheirObjectsByFieldNumber) {
  const auto node = project.create<NodeAttr>(NodeKind::standard);
  node.set(NodeAttr::dataContainerIndex, 2).set(NodeAttr::dataContainer, stored);
  // Field number 20003 is 2 * 10000 + 3: the container at index 2 of the node, and entry 3 in it.
  // A plain 3 asks for index 0, where this node has no container.
  check(ycWriteObjectDCEntry(client, node, 20003, 10, 0, u"01.07.2014;12:00:00;"));
  EXPECT_EQ(read(stored, 3, 11), kSummerNoon);
  char16_t text[32];
  check(ycReadObjectDCEntry(client, node, 20003, 10, nullptr, 32, text));
  EXPECT_EQ(std::u16string(text), u"01.07.2014;12:00:00;");
  EXPECT_EQ(ycWriteObjectDCEntry(client, node, 3, 1, 0, u""), Result::noDataContainer);
  EXPECT_EQ(ycWriteObjectDCEntry(client, project, 3, 1, 0, u""), Result::wrongObject);
}

TEST_F(DataContainers, AskTheApplicationForSingleEntries) {
  const auto supplied = create(DataContainerKind::suppliedByEntry);
  EXPECT_EQ(read(supplied, 0, 1084), 0);
  const auto answer = +[](int32_t, int32_t, int32_t, const void* key, RecordKey keyKind,
                          int32_t index, const char16_t** text) {
    EXPECT_EQ(keyKind, RecordKey::tableNumber);
    EXPECT_EQ(*static_cast<const int32_t*>(key), 2);
    *text = u"17 men";
    return index == 0 ? Result::ok : Result::badIndex;
  };
  check(ycSetClientPtrAttr(client, client, ClientAttr::entryCallback,
                           reinterpret_cast<int64_t>(answer)));
  EXPECT_EQ(read(supplied, 0, 1083), 17);
  EXPECT_EQ(ycReadTCEntry(client, supplied, 1, 0, nullptr), Result::badIndex);
}

TEST_F(DataContainers, AskForARecordOnceUntilAnotherOneIsRead) {
  // A lambda without captures can still reach a static. It is reset because it would outlive a
  // repeated run of the test.
  static int calls;
  calls = 0;
  const auto answer = +[](int32_t, int32_t, int32_t, const void*, RecordKey, int32_t* separator,
                          const char16_t** text) {
    *separator = u'|';
    *text = ++calls % 2 ? u"a|odd" : u"a|even";
    return Result::ok;
  };
  check(ycSetClientPtrAttr(client, client, ClientAttr::recordCallback,
                           reinterpret_cast<int64_t>(answer)));
  const auto first = create(DataContainerKind::suppliedByRecord);
  const auto second = create(DataContainerKind::suppliedByRecord);
  // The first call answers a|odd, the second a|even. Reading odd at entry 1 shows that the record
  // fetched for entry 0 was kept, and even that the second container caused a new call.
  EXPECT_EQ(read(first, 0, 1084), u"a");
  EXPECT_EQ(read(first, 1, 1084), u"odd");
  EXPECT_EQ(read(second, 1, 1084), u"even");
  check(second.remove());
  // This is the third call. The new container must not get the record kept for the removed one,
  // which would say even.
  EXPECT_EQ(read(create(DataContainerKind::suppliedByRecord), 1, 1084), u"odd");
}

}  // namespace
}  // namespace support
