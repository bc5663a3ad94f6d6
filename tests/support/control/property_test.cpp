/*
 * Tries changes of properties on charts and checks what is read, drawn, saved and undone. The
 * stage's `shape` step works on a chart of which only the configuration is kept; `loaded` then
 * makes charts from that and fills them with the `load` step. Property rows get a new chart each,
 * while refusal rows share one.
 */
#include "support/control/property_test.h"

#include "failures.h"

namespace support {
namespace {

using gantt::YcConfigurationStorage;
using gantt::YcGantt;

YcConfigurationStorage storageOf(const Stage& stage) {
  YcGantt chart(testLookWith(stage.configuration));
  if (stage.shape) stage.shape(chart);
  return chart.ConfigurationStorage();
}

YcGantt loaded(const Stage& stage, const YcConfigurationStorage& storage) {
  YcGantt chart(storage);
  // Listens before the records go in, so that an error during `load` fails the test too.
  chart.YcErrorOccurred(
      [](gantt::YcErrorOccurredEventArgs& error) { ADD_FAILURE() << error.Text; });
  stage.load(chart);
  return chart;
}

void checkSaved(const Stage& stage, YcGantt& chart, const PropertyRow& row) {
  YcGantt second = loaded(stage, chart.ConfigurationStorage());
  EXPECT_TRUE(row.readsValue(second)) << row.name << " is not saved";
  EXPECT_TRUE(areSame(stage.draw(chart), stage.draw(second)))
      << row.name << ": the saved configuration draws another picture";
}

void checkProperty(const Stage& stage, YcGantt chart, const PropertyRow& row) {
  const auto draw = [&] {
    // Such a row needs a stage with an `update` step, since calling an empty `std::function`
    // throws.
    if (row.expected & kShowsAfterUpdate) stage.update(chart);
    return stage.draw(chart);
  };
  stage.draw(chart);
  if (row.before) row.before(chart);
  const std::string first = draw();

  // Taken before `remember` reads the property, to catch a getter that alters the configuration.
  const YcConfigurationStorage unread = chart.ConfigurationStorage();
  const Step undo = row.remember(chart);
  // If the value were there already, setting it would prove nothing. The assertion leaves only
  // this function, so the next row still runs.
  ASSERT_FALSE(row.readsValue(chart)) << row.name << " has that value already";
  EXPECT_TRUE(chart.ConfigurationStorage() == unread) << row.name << ": reading changes something";
  EXPECT_TRUE(areSame(stage.draw(chart), first)) << row.name << ": reading changes the picture";

  row.set(chart);
  EXPECT_TRUE(row.readsValue(chart)) << row.name << " reads another value";
  if (row.expected & (kShows | kShowsAfterUpdate)) {
    EXPECT_TRUE(draw() != first) << row.name << " does not show";
  } else {
    EXPECT_TRUE(areSame(draw(), first)) << row.name << " shows";
  }
  // Has to come before the undo, because the second chart is expected to read the new value.
  if (!(row.expected & kNotSaved)) checkSaved(stage, chart, row);

  undo(chart);
  EXPECT_TRUE(areSame(draw(), first)) << row.name << ": the old value draws another picture";
}

}  // namespace

PropertyRow PropertyRow::after(Step step) const {
  PropertyRow row = *this;
  row.before = std::move(step);
  return row;
}

YcGantt chartOn(const Stage& stage) { return loaded(stage, storageOf(stage)); }

void expectSameWhenReloaded(const Stage& stage, YcGantt& chart, const std::string& name) {
  YcGantt second = loaded(stage, chart.ConfigurationStorage());
  EXPECT_TRUE(areSame(stage.draw(chart), stage.draw(second)))
      << name << ": the saved configuration draws another picture";
}

void checkProperties(const Stage& stage, const std::vector<PropertyRow>& rows) {
  const YcConfigurationStorage storage = storageOf(stage);
  for (const PropertyRow& row : rows) {
    EXPECT_NO_THROW(checkProperty(stage, loaded(stage, storage), row)) << row.name;
  }
}

void checkRefusals(const Stage& stage, const std::vector<RefusalRow>& rows) {
  YcGantt chart = chartOn(stage);
  const std::string picture = stage.draw(chart);
  const YcConfigurationStorage storage = chart.ConfigurationStorage();
  for (const RefusalRow& row : rows) {
    // An exception of another class passes through `isRefused` and fails the row here.
    EXPECT_NO_THROW(EXPECT_TRUE(row.isRefused(chart)) << row.name << " is accepted") << row.name;
    // The rows share the chart, so one that changed it would spoil the comparison for those after
    // it; the run ends here.
    ASSERT_TRUE(chart.ConfigurationStorage() == storage) << row.name << " changes something";
  }
  EXPECT_TRUE(areSame(stage.draw(chart), picture)) << "a refusal changes the picture";
}

}  // namespace support
