/*
 * Places numbers along an axis made of sections with their own scales, and reads places back into
 * values and cells. The fixture holds an axis from 0 to 10, and each test adds the sections it
 * needs. Sections join without gaps, so adding or removing one moves the borders of its
 * neighbours. Bad requests are checked by their error codes, missing scales by the fallback
 * answer.
 */
#include "foundation/axis/numeric_axis.h"

#include <gtest/gtest.h>

#include "foundation/error_code.h"
#include "foundation/round_trip.h"

namespace foundation {
namespace {

class NumericAxis : public testing::Test {
 protected:
  NumericAxis() {
    axis_.setStartValue(0);
    axis_.setEndValue(10);
  }
  // The returned pointer outlives the local Ref only because the axis holds the section; do not
  // use it after removing the section.
  KlNumericSection* add(std::int32_t start, double width = 300) {
    const Ref<KlNumericSection> section = make<KlNumericSection>();
    section->setStartValue(start);
    section->setBasicUnitWidth(width);
    axis_.addSection(section.get());
    return section.get();
  }

  // Declared before the axis, which takes its address: it is built first and destroyed last.
  Local<KlBaseSystem> base_;
  Local<KlNumericAxis> axis_{&base_};
};

TEST_F(NumericAxis, PlacesValues) {
  add(0);
  add(5, 100);
  // Five units of 300 end at 1500, then five of 100 end at 2000. Values outside the axis, even by
  // a half, give 0.
  EXPECT_EQ(axis_.nValueToWorld(2), 600);
  EXPECT_EQ(axis_.nValueToWorld(5), 1500);
  EXPECT_EQ(axis_.nValueToWorld(10), 2000);
  EXPECT_EQ(axis_.nValueToWorld(-1), 0);
  EXPECT_EQ(axis_.nValueToWorld(10.5), 0);
  EXPECT_EQ(axis_.nWorldToValue(450), 1.5);
  EXPECT_EQ(axis_.nWorldToValue(1600), 6);

  // A pixel more is still the end.
  base_.pixelHeight = [] { return 25.0; };
  // The end is at 2000, and one pixel of 25 is tolerated: 2025 still reads as 10, while 2026
  // fails.
  EXPECT_EQ(axis_.nWorldToValue(2025), 10);
  EXPECT_EQ(errorOf([&] { axis_.nWorldToValue(2026); }), 355);
}

TEST_F(NumericAxis, FindsTheCellAroundAPlace) {
  KlNumericSection* section = add(0);
  section->setBasicUnit(2);
  // 700 / 300 falls into cell 2, from 600 to 900; with a unit of 2 its values run from 4 to 6.
  const KlNumericAxis::Cell cell = axis_.nWorldToCell(700);
  EXPECT_EQ(cell.worldFrom, 600);
  EXPECT_EQ(cell.worldTo, 900);
  EXPECT_EQ(cell.valueFrom, 4);
  EXPECT_EQ(cell.valueTo, 6);
  // Now 300 is the width of 2 / 4 = 0.5, so cell 2 ends at 3 * 0.5 = 1.5 and the axis at 6000,
  // short of the 7000 asked below.
  section->setBasicUnitCount(4);  // steps of a half
  EXPECT_EQ(axis_.nWorldToCell(700).valueTo, 1.5);
  EXPECT_EQ(errorOf([&] { axis_.nWorldToCell(7000); }), 355);
}

TEST_F(NumericAxis, AnswersTheStartWithoutScale) {
  KlNumericSection* section = add(0);
  const auto expectStart = [&](const char* what) {
    EXPECT_EQ(axis_.nValueToWorld(5), 0) << what;
    EXPECT_EQ(axis_.nWorldToValue(0), 0) << what;
    EXPECT_EQ(axis_.nWorldToCell(0).valueTo, 0) << what;
  };
  // Width, unit and count are set to zero one at a time, with the previous one restored, so that
  // each has to be caught by itself.
  section->setBasicUnitWidth(0);
  expectStart("width");
  section->setBasicUnitWidth(300);
  section->setBasicUnit(0);
  expectStart("unit");
  section->setBasicUnit(1);
  section->setBasicUnitCount(0);
  expectStart("count");
  section->setBasicUnitCount(1);
  // An enormous width is accepted, but the place is held at 134,217,728.
  EXPECT_TRUE(section->setBasicUnitWidth(1e300));
  EXPECT_EQ(axis_.nValueToWorld(1), 1 << 27);
}

TEST_F(NumericAxis, KeepsItsSectionsJoined) {
  KlNumericSection* first = add(3);  // the only section starts with the axis
  EXPECT_EQ(first->getStartValue(), 0);
  KlNumericSection* second = add(4);
  EXPECT_EQ(first->getEndValue(), 4);
  KlNumericSection* front = add(0, 100);  // goes in front of the one that starts there
  EXPECT_EQ(axis_.getSections().at(0), front);
  // The new section ends where the old one starts, so it is empty, yet it stays in the list.
  EXPECT_EQ(front->getEndValue(), 0);
  EXPECT_EQ(errorOf([&] { add(11); }), 355);
  EXPECT_EQ(errorOf([&] { add(KlNumericAxis::unset); }), 322);
  EXPECT_EQ(errorOf([&] { axis_.addSection(second); }), 325);

  axis_.removeSection(front);
  axis_.removeSection(first);
  // The remaining section takes over the whole axis: ten units of 300 reach 3000.
  EXPECT_EQ(second->getStartValue(), 0);
  EXPECT_EQ(second->getEndValue(), 10);
  EXPECT_EQ(axis_.nValueToWorld(10), 3000);
}

TEST_F(NumericAxis, TakesPowersOfTenAsCommaFactor) {
  for (const int factor : {1, 10, 1000000000}) EXPECT_NO_THROW(axis_.setCommaFactor(factor));
  for (const int factor : {0, 5, 20, -10}) {
    EXPECT_EQ(errorOf([&] { axis_.setCommaFactor(factor); }), 353) << factor;
  }
  // The refused factors have left the last accepted one in place.
  EXPECT_EQ(axis_.getCommaFactor(), 1000000000);
}

TEST_F(NumericAxis, ComesBackFromArchives) {
  add(0);
  // A fractional width and a unit other than 1 make the second section differ from the first in
  // more than its start.
  add(5, 0.5)->setBasicUnit(2);
  axis_.setCommaFactor(10);
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const Ref<KlNumericAxis> loaded = roundTrip<KlNumericAxis>(&axis_, form);
    EXPECT_EQ(loaded->getCommaFactor(), 10);
    for (int value = 0; value <= 10; ++value) {
      EXPECT_EQ(loaded->nValueToWorld(value), axis_.nValueToWorld(value));
    }
  }
}

}  // namespace
}  // namespace foundation
