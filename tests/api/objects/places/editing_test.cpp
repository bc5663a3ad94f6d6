// A chart is edited at random. What it shows then is what a new layout gives, and its file.
#include <gtest/gtest.h>

#include <random>

#include "engine/core/project/project.h"
#include "scratch_folder.h"
#include "support/gantt.h"
#include "support/raster_scene.h"
#include "vocabulary/frame.h"

namespace support {
namespace {

using engine::Axis;

// Makes random edits on one Gantt. Every choice comes from a single generator, so the seed and the
// step number lead back to the same run. gantt must stay above the other members, since chart and
// area_ are initialised from it.
class Editor {
 public:
  explicit Editor(unsigned seed) : random_(seed) {
    gantt.client.set(ClientAttr::dropsLeastBandWidth, true);
    // Even seeds delete empty rows and odd ones keep them, so the eight seeds of the test run four
    // charts of each kind.
    gantt.chart.set(ChartAttr::deletesEmptyRows, seed % 2 == 0)
        .set(ChartAttr::deletesEmptyColumns, false);
  }

  void edit() {
    using Edit = void (Editor::*)();
    // insertRow must stay at index 0, because edit() falls back on that index when rows are short.
    // addBar stands twice to be drawn twice as often, 2 times in 12. lastEdit is an index into
    // this table, and the trace of a failure prints it.
    static constexpr Edit edits[] = {
        &Editor::insertRow,   &Editor::addBar,   &Editor::addBar,    &Editor::addLink,
        &Editor::addTableRow, &Editor::addFrame, &Editor::addArea,   &Editor::resizeBand,
        &Editor::moveRow,     &Editor::moveBar,  &Editor::removeOne, &Editor::deleteEmptyRow};
    // Below three rows the edit is always insertRow, so the other edits find rows to draw from and
    // anyRow() never takes a remainder by zero.
    lastEdit = rowCount() < 3 ? 0 : upTo(std::size(edits));
    const Edit chosen = edits[lastEdit];
    (this->*chosen)();
  }

  void removeArea() const { area_.set(AreaAttr::remove); }

  const Gantt gantt{8};
  engine::YcChart& chart = gantt.client.engineObject<engine::YcChart>(gantt.chart);
  int lastEdit = 0;

 private:
  // Gives 0 to count - 1. A count of zero would divide by zero, so callers test for an empty list
  // first.
  int upTo(size_t count) { return static_cast<int>(random_() % count); }
  int rowCount() const {
    constexpr int outerBands = 5;
    return chart.getRaster().bands(Axis::row).size() - outerBands - Gantt::scaleRow;
  }
  int anyRow() { return Gantt::scaleRow + 1 + upTo(rowCount()); }
  Object<PositionAttr> anyCell() { return gantt.cell(Gantt::timeColumn, anyRow()); }
  Object<RectAttr> anyRect() {
    return gantt.chart.create<RectAttr>(RectKind::cells)
        .set(RectAttr::setFirstCorner, anyCell())
        .set(RectAttr::setSecondCorner, anyCell());
  }

  // Draws from the scale row itself, one place earlier than anyRow(). The new row can thus come
  // directly below the scale, and the edit still works with no rows at all: upTo(1) is 0.
  void insertRow() {
    const auto beside = gantt.cell(Gantt::timeColumn, Gantt::scaleRow + upTo(rowCount() + 1));
    check(ycInsertBand(gantt.client, gantt.chart, static_cast<int>(BandKind::row),
                       static_cast<int>(Placement::after), beside));
  }
  void addBar() {
    const int day = upTo(20);
    bars_.push_back(gantt.addBar(anyRow(), day, day + 1 + upTo(5)));
  }
  void moveBar() {
    if (!bars_.empty()) bars_[upTo(bars_.size())].set(ChartNodeAttr::placeAt, anyCell());
  }
  void addLink() {
    if (bars_.size() < 2) return;
    // first is at most size - 2, so first + 1 is a valid index and a link never joins a bar to
    // itself.
    const int first = upTo(bars_.size() - 1);
    const auto link = gantt.addLink(bars_[first], bars_[first + 1]);
    if (upTo(2) == 0) return;
    link.set(ChartLinkAttr::routingKind, RoutingKind::bands);
    check(ycRouteLink(gantt.client, gantt.chart, link, 0));
  }
  void addTableRow() { others_.push_back(gantt.addTableRow(anyRow(), u"task")); }
  void addFrame() {
    const auto frame = gantt.chart.create<FrameAttr>(FrameKind::plain);
    frame.set(FrameAttr::place, anyRect());
    if (!bars_.empty()) frame.set(FrameAttr::addNodes, bars_[upTo(bars_.size())]);
    others_.push_back(frame);
  }
  // There is one area for the whole run, so this edit toggles it: a placed area is removed,
  // otherwise it is placed over a new rectangle.
  void addArea() {
    if (area_.get(AreaAttr::state) == AreaState::placed) return removeArea();
    area_.set(AreaAttr::placeOverRows, anyRect());
  }
  // Sizes are even numbers from 0 to 798, so a band may also shrink to nothing.
  void resizeBand() {
    const int32_t sizes[] = {BandAttr::rowHeight, BandAttr::topMargin, BandAttr::columnWidth};
    check(gantt.cell(Gantt::tableColumn, anyRow())
              .as<BandAttr>()
              .trySet(sizes[upTo(std::size(sizes))], 2 * upTo(400)));
  }
  void moveRow() { anyCell().as<BandAttr>().set(BandAttr::moveRowAfter, anyCell()); }
  void removeOne() {
    const auto removeFrom = [&](auto& objects) {
      if (objects.empty()) return;
      const auto leaving = objects.begin() + upTo(objects.size());
      // The object leaves the chart and then the list, so that no later edit draws a removed one.
      check(leaving->remove());
      objects.erase(leaving);
    };
    upTo(2) ? removeFrom(bars_) : removeFrom(others_);
  }
  void deleteEmptyRow() {
    int32_t count = 0;
    check(ycDeleteEmptyBands(gantt.client, anyCell(), static_cast<int>(EmptyBands::rows), &count));
  }

  std::mt19937 random_;
  std::vector<Object<NodeAttr>> bars_;
  std::vector<AnyObject> others_;
  const Object<AreaAttr> area_ = gantt.chart.create<AreaAttr>();
};

std::vector<engine::Span> spansOf(const engine::YcChart& chart) {
  std::vector<engine::Span> spans;
  for (const Axis axis : engine::bothAxes) {
    for (const engine::YcBand* band : chart.getRaster().bands(axis)) spans.push_back(band->span());
  }
  return spans;
}

void layOutAnew(engine::YcChart& chart) {
  chart.setLayoutState(false);
  chart.setLayoutState(true);
}

void expectTheSameFromAFile(const Editor& editor) {
  const Gantt& gantt = editor.gantt;
  const ScratchFolder folder;
  const std::u16string file = (folder / "edited.chart").u16string();
  editor.removeArea();  // a file has them all taken out
  Handle project = 0;
  check(ycSaveProject(gantt.client, gantt.project, file.c_str()));
  check(ycLoadProject(gantt.client, file.c_str(), 0, &project));

  auto& loaded = *gantt.client.engineObject<engine::YcProject>(project).getCharts()[0];
  layOutAnew(loaded);
  EXPECT_EQ(spansOf(loaded), spansOf(editor.chart));
}

TEST(Editing, LeavesWhatANewLayoutAndAFileGive) {
  for (unsigned seed = 1; seed <= 8; ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    Editor editor(seed);
    layOutAnew(editor.chart);
    for (int step = 0; step < 80; ++step) {
      editor.edit();
      SCOPED_TRACE(testing::Message() << "step " << step << ", edit " << editor.lastEdit);
      // Spans and picture are taken before layOutAnew(), which replaces the state that the edit
      // left behind. An ASSERT ends the whole test, so the first differing step is the one
      // reported.
      const std::vector<engine::Span> spans = spansOf(editor.chart);
      const Picture picture = editor.gantt.paint();
      layOutAnew(editor.chart);
      ASSERT_EQ(spansOf(editor.chart), spans);
      ASSERT_TRUE(editor.gantt.paint() == picture);
    }
    expectTheSameFromAFile(editor);
  }
}

}  // namespace
}  // namespace support
