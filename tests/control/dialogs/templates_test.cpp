/*
 * Takes filters through their dialog into a configuration file and back, and reads the file's
 * bytes to see what arrived. One chart writes the file, a second imports it, and from then on the
 * steps build on each other: a filter stored once stays in the file as a template after the chart
 * has dropped it.
 */
#include <gtest/gtest.h>

#include "control/dialogs/dialog_host.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

// The file of the application gives elements to its charts, and takes some from them.
TEST(Templates, AreKeptInTheConfigurationFile) {
  const ScratchFolder folder;
  const std::string file = folder / "plan.ini";
  YcGantt(testLookWith("[RylixSettings]\nUseIFTComponents=YES\n")).ExportConfiguration(file);
  YcGantt chart(testLook());
  chart.ImportConfiguration(file);
  const YcFilterCollection filters = chart.FilterCollection();
  const int count = filters.Count();
  constexpr int kStorageColumn = 4;

  Script user(detail::DnSessionContent::of(chart)->dialogHost().desktop);
  user.click(u"Add filter").type(u"Name:", u"Tasks").click(u"OK");
  // A name already taken leaves the inner dialog open, so the next name can be typed at once.
  user.expectMessage(u"does already exist").type(u"Name:", u"Mine").click(u"OK");
  // The new filter stands in row count, behind those imported. F4 opens the list of storage places
  // and End goes to its last entry.
  user.cell(kStorageColumn, count).key(Key::f4).key(Key::end).key(Key::enter).click(u"OK");
  EXPECT_TRUE(filters.AdminElements());
  EXPECT_NE(readBytes(file).find("FilterName=Mine"), std::string::npos);

  user.click(u"Add filter").type(u"Name:", u"Other").click(u"OK");
  user.cell(kStorageColumn, count + 1).key(Key::f4).key(Key::end).key(Key::enter).click(u"OK");
  EXPECT_TRUE(filters.AdminElements());

  EXPECT_TRUE(filters.Remove("Mine"));
  user.click(u"Add filter").click(u"OK").click(u"OK");  // that template is offered
  EXPECT_TRUE(filters.AdminElements());
  EXPECT_TRUE(filters.FilterByName("Mine"));

  // Now the chart has the two in another order than the file.
  EXPECT_EQ(filters.FilterByIndex(count).Name(), "Other");
  chart.ConfigurationStorage();
  // The added condition makes the chart's filter differ from the template of that name, so storing
  // it has to ask first.
  const YcFilterSubCondition done = filters.FilterByName("Mine").AddSubCondition(-1);
  done.SetDataFieldIndex(kDone);
  done.SetOperator(YcOperator::ycIntLess);
  done.SetComparisonValueAsString("100");
  user.cell(kStorageColumn, count + 1).key(Key::f4).key(Key::end).key(Key::enter);
  user.expectMessage(u"overwrite", u"Yes").click(u"OK");
  filters.AdminElements();
  for (const char* const name : {"FilterName=Mine\r\n", "FilterName=Other\r\n"})
    EXPECT_NE(readBytes(file).find(name), std::string::npos) << name;
}

}  // namespace
}  // namespace gantt
