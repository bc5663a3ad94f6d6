/*
 * Changes a small table at random and holds the picture on show against two others: a full new
 * layout after each change, and a saved and reloaded copy after the last one. Fixed seeds drive
 * the choices, so the seed and step in a failure message tell which run to repeat. The table keeps
 * its state between changes, which lets later steps meet what earlier ones left behind.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "scratch_folder.h"
#include "support/table_chart.h"

namespace support {
namespace {

// A table whose format and data are changed at random.
class ChangingTable : public TableChart {
 public:
  explicit ChangingTable(unsigned seed) : TableChart({2000, 2500, 1500}), random_(seed) {
    for (int row = 0; row < 4; ++row) rows_.push_back(addRow(format_, {text(), text(), u"1"}));
    laidOutAnew();  // gives the bands at the borders their few units
  }

  // Answers what it did.
  std::string change() {
    // Four of the seven choices are 0, so about four steps in seven change a field attribute, and
    // an entry, a column or the line gets about one each.
    switch (pick({0, 0, 0, 0, 1, 2, 3})) {
      case 0:
        return changeField();
      case 1:
        // Entry 2 is left alone and keeps the 1 that levelField can point to.
        check(ycWriteDCEntryString(client, pick(rows_).record, pick({0, 1}), text().c_str()));
        return "entry";
      case 2:
        cell(pick({1, 2}), 1).as<BandAttr>().set(BandAttr::columnWidth, pick({900, 2000, 4000}));
        return "column";
      default:
        format_.set(FormatAttr::lineThickness, pick({0, 40}));
        return "line";
    }
  }

  Picture savedAndLoaded() const {
    const ScratchFolder folder;
    const std::u16string file = (folder / "saved").u16string();
    Handle loaded = 0;
    check(ycSaveProject(client, project, file.c_str()));
    check(ycLoadProject(client, file.c_str(), 0, &loaded));
    const Handle copy = client.engineObject<engine::YcProject>(loaded).getCharts()[0]->getHandle();
    // The loaded chart gets a view of its own, without a window and as large as the first, so that
    // both pictures cover the same area.
    const auto copyView = client.object<ChartAttr>(copy).create<ViewAttr>(ViewKind::chart);
    check(ycSetViewPtrAttr(client, copyView, ViewAttr::window, kNoWindow));
    check(ycResizeView(client, copyView, 0, 0, viewWidth, viewHeight));
    return {client, copyView, viewWidth, viewHeight};
  }

  Picture laidOutAnew() const {
    chart.set(ChartAttr::suspendUpdates, Updates::formatRelayout);
    chart.set(ChartAttr::resumeUpdates, Updates::formatRelayout);
    return picture();
  }

 private:
  template <class T>
  T pick(const std::vector<T>& choices) {
    // The list must not be empty, as the remainder needs a divisor above zero. The choice is
    // returned as a copy, so temporary lists are fine.
    return choices[random_() % choices.size()];
  }
  // Serves calls with plain braces, from which the template cannot deduce T.
  int pick(std::initializer_list<int> choices) { return pick(std::vector(choices)); }

  std::u16string text() {
    return pick<std::u16string>({u"", u"one", u"two\nlines", u"a text of a good many words"});
  }

  std::string changeField() {
    static const std::vector<std::pair<int32_t, std::vector<int>>> changes{
        {FieldAttr::lineCount, {1, 2}},
        {FieldAttr::minLineCount, {0, 1, 2}},
        {FieldAttr::maxLineCount, {1, 3, 4}},
        {FieldAttr::fontSize, {8, 10, 14}},
        {FieldAttr::fontStyle, {1, 2}},
        {FieldAttr::fontColor, {Color::black, Color::red}},
        {FieldAttr::fillColor, {Color::unset, Color::yellow}},
        {FieldAttr::lineSpacingPercent, {0, 30}},
        {FieldAttr::allMargins, {0, 100}},
        {FieldAttr::dataField, {0, 1}},
        {FieldAttr::levelField, {-1, 2}},
        {FieldAttr::wordWrap, {false, true}},
        {FieldAttr::cutMode, {int(CutMode::trimCharacters), int(CutMode::wrapWords)}},
        {FieldAttr::kind, {int(FieldKind::text), int(FieldKind::text), int(FieldKind::symbol)}}};
    const auto [attribute, values] = pick(changes);
    const int value = pick(values);
    // The result of trySet is dropped, so a refused value does not end the run.
    format_.field(pick<std::u16string>({u"", u"0", u"1"})).trySet(attribute, value);
    return "field attribute " + std::to_string(attribute) + " = " + std::to_string(value);
  }

  std::mt19937 random_;
  const Object<FormatAttr> format_ = newFormat(u"[[$0//$1//$2]]");
  std::vector<Row> rows_;
};

TEST(RandomChanges, LeaveATableAsANewLayoutAndItsSavedFileShowIt) {
  for (unsigned seed = 0; seed < 10; ++seed) {
    ChangingTable table(seed);
    for (int step = 0; step < 25; ++step) {
      const std::string change = table.change();
      const Picture shown = table.picture();
      // The picture on show must be taken first, since laidOutAnew replaces the very layout under
      // test. The first difference ends the test.
      ASSERT_TRUE(shown == table.laidOutAnew()) << seed << ", " << step << ": " << change;
    }
    EXPECT_TRUE(areSame(table.picture(), table.savedAndLoaded())) << seed;
  }
}

}  // namespace
}  // namespace support
