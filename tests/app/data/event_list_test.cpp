/*
 * Checks the lists that gather changes of records until throwEvents() reports them to the
 * application. The Listener writes each report into a string, in which the tests compare order,
 * values and the mark of the last one. Its hook runs within a report, so the tests can add,
 * delete, throw or start reporting again while a list is being worked through.
 */
#include "app/data/event_list.h"

#include <gtest/gtest.h>

#include "support/app/data_fixture.h"

namespace app {
namespace {

// Writes each report as the ID, the value, and a point behind the last one.
class Listener : public support::RecordingView {
 public:
  std::string heard;
  // Runs after the report is written, so a report whose hook throws is still in heard.
  std::function<void(RyNode&)> onReport;

  void eventNodeModifyComplete(RyNode& record, bool isLast, Modification how) override {
    hear(record, static_cast<int>(how), isLast);
  }
  void eventLinkDeleteComplete(RyNode& record, bool isLast) override { hear(record, 0, isLast); }
  // There is no mark for the last one here, so these reports never end in a point.
  void eventDataRecordNotFound(RyNode& record, int field) override { hear(record, field, false); }

 private:
  void hear(RyNode& record, int value, bool isLast) {
    heard += toUtf8(record.getIDString()) + std::to_string(value) + (isLast ? "." : " ");
    if (onReport) onReport(record);
  }
};

class EventList : public testing::Test {
 protected:
  RyEventInfo& list(EventType type = EventType::nodeModified) {
    return listener.getEventInfoHandler().getEventInfo(type);
  }
  // Takes the text and empties it for the next call. If a hook throws, that step isn't reached and
  // the text stays in heard.
  std::string thrown() {
    listener.getEventInfoHandler().throwEvents();
    return std::exchange(listener.heard, {});
  }

  // Has to be declared before the records, which are inserted into it as the members are
  // initialised.
  support::DataFixture data{u"1;ID;0;A9\n401;0"};
  RyNode& a = *data.records().insertDataRecord(u"A");
  RyNode& b = *data.records().insertDataRecord(u"B");
  RyNode& c = *data.records().insertDataRecord(u"C");
  Listener listener;
};

TEST_F(EventList, ReportsEachOnceWithAllItsChanges) {
  list().addObject(a, Modification::start);
  list().addObject(b);
  list().addObject(a, Modification::moved);
  // The second change of A joins the first at its old place in front of B, and 10 is start and
  // moved together.
  EXPECT_EQ(thrown(), "A10 B1.");
  list().setActive(false);
  EXPECT_FALSE(list().addObject(a));
}

TEST_F(EventList, TheInitialObjectComesAfterWhatAHookAdds) {
  list().addObject(a);
  list().addObject(b);
  list().setInitialObject(&a);
  listener.onReport = [&](RyNode& record) {
    if (&record == &b) list().addObject(c);
    // A nested call must neither report anything twice nor run ahead of the outer one.
    list().throwEvents();
  };
  // A was added first but is held back as the initial object, even behind C, which came up only
  // during the report of B.
  EXPECT_EQ(thrown(), "B1 C1 A1.");
}

TEST_F(EventList, WhatAHookDeletesIsNotReported) {
  for (RyNode* const record : {&a, &b, &c}) list().addObject(*record);
  listener.onReport = [&](RyNode& record) {
    if (&record == &a) data.records().deleteDataRecord(b);
  };
  // The point is at C, so the end of the list is still recognised after the deletion.
  EXPECT_EQ(thrown(), "A1 C1.");
}

TEST_F(EventList, StaysUsableWhenAHookThrows) {
  RyEventInfo& deleted = list(EventType::linkDeleted);
  // Show whether the copies are alive without owning them, since ownership goes to the list.
  std::vector<Watched<RyNode>> copies;
  for (const RyNode* const record : {&a, &b, &c}) {
    std::unique_ptr<RyNode> copy = record->makeLooseCopy();
    copies.emplace_back(copy.get());
    deleted.addObject(std::move(copy));
  }
  listener.onReport = [](RyNode&) { throw std::runtime_error("from the application"); };
  EXPECT_THROW(thrown(), std::runtime_error);
  // Goes on with B, because A counts as reported although its hook failed.
  EXPECT_THROW(thrown(), std::runtime_error);
  EXPECT_EQ(listener.heard, "A0 B0 ");
  deleted.clear();
  // Clearing has to destroy the copies, those already reported as well as the one that wasn't.
  for (const Watched<RyNode>& copy : copies) EXPECT_EQ(copy.get(), nullptr);
}

TEST_F(EventList, EventsOfDataRecordsNeedExtendedTables) {
  EXPECT_FALSE(list(EventType::dataRecordNotFound).addObject(a, 1));
  listener.extendedDataTables = true;
  // The field belongs to the identity here: the same record is reported for 1 and for 2, but the
  // second 1 is dropped.
  for (const int field : {1, 2, 1}) list(EventType::dataRecordNotFound).addObject(a, field);
  EXPECT_EQ(thrown(), "A1 A2 ");
}

}  // namespace
}  // namespace app
