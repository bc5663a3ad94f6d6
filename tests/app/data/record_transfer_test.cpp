/*
 * Reads numbers from interface records into a data record under different decimal marks, then
 * writes one back as text. The marks depend on the character that separates the values of the
 * file, and are set for a table before its records are copied.
 */
#include "app/data/record_transfer.h"

#include <gtest/gtest.h>

#include "app/data/interface.h"
#include "support/app/data_fixture.h"

namespace app {
namespace {

TEST(RecordTransfer, CommasGroupThousandsWhereTheyDivideTheFile) {
  support::DataFixture data(u"1;ID;0;A9\n1;Cost;1;F9.2\n401;0");
  RyNode& record = *data.add(0, u"1;5");
  RecordTransfer transfer(*data.project().getClient());
  const GqTableInfo& table = *data.project().getInterface().getTableInfo(0);
  // Beside commas, a comma followed by three digits groups thousands, so 1,200 is 1200. 2,75 has
  // too few digits for that and 0,125 starts with a zero, so both stay decimals. With other
  // separators 1,200 is 1.2.
  const struct {
    char16_t separator;
    TextView text;
    double number;
  } cases[] = {{u',', u"1,200", 1200}, {u',', u"-12,345,678.5", -12345678.5},
               {u',', u"2,75", 2.75},  {u',', u"0,125", 0.125},
               {u';', u"1,200", 1.2},  {u'\t', u"2,75", 2.75}};
  for (const auto& c : cases) {
    const DecimalMarks marks(c.separator);
    transfer.setDecimalMarks(0, marks);
    EXPECT_FALSE(transfer.copyInterfaceRecordToDataContainer(table, {u"1", Text(c.text)}, record));
    EXPECT_EQ(data.valuesOf(record)[1], FieldValue(c.number)) << toUtf8(c.text);
  }

  const DecimalMarks besideSemicolons(u';'), besideCommas(u',');
  transfer.setDecimalMarks(0, besideSemicolons);
  transfer.copyInterfaceRecordToDataContainer(table, {u"1", u"2,750"}, record);
  transfer.setDecimalMarks(0, besideSemicolons, besideCommas);
  EXPECT_EQ(transfer.textOf(table.fields()[1], record), u"2.750") << "it would come back as 2750";
}

}  // namespace
}  // namespace app
