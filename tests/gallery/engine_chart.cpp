// A first Gantt chart, made through the engine's interface alone: engine_chart FOLDER

#include <cstdio>
#include <filesystem>
#include <initializer_list>
#include <source_location>
#include <stdexcept>
#include <string>
#include <vector>

#include "api/yc_api.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "vocabulary/band.h"
#include "vocabulary/box.h"
#include "vocabulary/calendar.h"
#include "vocabulary/chart.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"
#include "vocabulary/field.h"
#include "vocabulary/grid.h"
#include "vocabulary/layer.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/position.h"
#include "vocabulary/scale.h"
#include "vocabulary/view.h"

using namespace vocabulary;

namespace {

// Dates are texts in the format that Plan sets for the client. The numbers in follows are
// positions in kTasks, counted from 0: "Raise the frame" has {3, 4} and so waits for the timber
// and the digging.
struct Task {
  YcText name;
  YcText who;
  YcText start;
  YcText end;
  std::vector<int> follows = {};
};

const Task kTasks[] = {
    {u"Survey the site", u"Ada", u"02.03.2026", u"07.03.2026"},
    {u"Draw the plans", u"Ben", u"09.03.2026", u"19.03.2026", {0}},
    {u"Get the permit", u"Ada", u"21.03.2026", u"28.03.2026", {1}},
    {u"Order timber", u"Cleo", u"23.03.2026", u"04.04.2026", {1}},
    {u"Dig and pour", u"Dan", u"30.03.2026", u"07.04.2026", {2}},
    {u"Raise the frame", u"Eve", u"09.04.2026", u"18.04.2026", {3, 4}},
    {u"Lay the roof", u"Eve", u"20.04.2026", u"28.04.2026", {5}},
    {u"Wires and pipes", u"Finn", u"22.04.2026", u"02.05.2026", {5}},
    {u"Plaster and paint", u"Gus", u"04.05.2026", u"13.05.2026", {6, 7}},
    {u"Plant the garden", u"Cleo", u"30.04.2026", u"12.05.2026", {6}},
    {u"Move in", u"", u"18.05.2026", u"18.05.2026", {8, 9}},  // a milestone
};
// A fixed day for the date line, so the picture doesn't change with the clock.
constexpr YcText kFirstDay = u"23.02.2026", kLastDay = u"23.05.2026", kToday = u"14.04.2026";

// The entries of a task's data container.
enum Entry { kName, kWho, kStart, kEnd };

// Bands count from 1, and the scale takes the first row. The 11 tasks therefore fill rows 2 to 12.
constexpr int kTableColumn = 1, kTimeColumn = 2;
constexpr int kScaleRow = 1, kFirstTaskRow = 2, kLastRow = kScaleRow + std::size(kTasks);
constexpr int kWidth = 1210, kHeight = 430;  // pixels; all other lengths are 1/100 mm

// The default argument is evaluated where require is called, so the message has the caller's line
// unless a place is handed on.
void require(int result, std::source_location at = std::source_location::current()) {
  if (result == Result::ok) return;
  throw std::runtime_error("line " + std::to_string(at.line()) + ": " + std::to_string(result));
}

// An attribute with its number, enum, handle or text.
struct Setting {
  // Numbers, enums and handles all end up as a 32-bit value. A text takes the other constructor,
  // which wins as the one that isn't a template. The member that isn't set keeps 0 or null, and
  // both are passed to the engine.
  Setting(int32_t id, auto value) : id(id), value(static_cast<int32_t>(value)) {}
  Setting(int32_t id, YcText text) : id(id), text(text) {}
  int32_t id;
  int32_t value = 0;
  YcText text = nullptr;
};
using Settings = std::initializer_list<Setting>;

// Builds the whole chart in its constructor and paints it on request. The steps hand on their
// results through the members: handles of the axis and its section, then one record and one node
// per task. Every engine call that can report a result goes through require, so the first failure
// ends the work with an exception.
class Plan {
 public:
  // The order matters. Axis and section come before the bands and the scale that refer to them,
  // and the bands before anything placed in a cell. The table creates the records that the bars
  // show, and the bars create the nodes that the links join. Layout is off while these are built
  // and on again before links are routed.
  Plan() {
    // The client comes first because every other call needs it. Its date format follows at once,
    // before any date is passed as text.
    require(ycCreateClient(u"example", u"", 1, &client_));
    set(ycSetClientAttr, client_, {{ClientAttr::dateFormat, u"DD.MM.YYYY"}});
    project_ = create(ycCreateProject, client_, 0);
    chart_ = create(ycCreateChart, project_, ChartKind::bar);
    set(ycSetChartAttr, chart_, {{ChartAttr::layoutOn, false}});
    addTimeAxis();
    addBands();
    addScale();
    shadeWeekends();
    addTable();
    addBars();
    set(ycSetChartAttr, chart_, {{ChartAttr::layoutOn, true}});
    addLinks();
    addDateLine();
  }
  // The client is the only object deleted here, and it is passed both as the client and as the
  // object to delete.
  ~Plan() { ycDeleteClient(client_, client_); }

  // Draws into a bitmap in memory. The view has no window to take a size from, so it gets the
  // bitmap's, and the repaint goes to the device context of the bitmap.
  platform::Bitmap paint() {
    const YcHandle view = create(ycCreateView, chart_, ViewKind::chart);
    require(ycSetViewPtrAttr(client_, view, ViewAttr::window, kNoWindow));
    require(ycResizeView(client_, view, 0, 0, kWidth, kHeight));
    platform::Bitmap picture(kWidth, kHeight, platform::Bitmap::Format::rgb);
    platform::BitmapContext context(picture);
    require(ycRepaintViewHDC(client_, view, context.handle(), 0, 0, 0, 0));
    return picture;
  }

 private:
  // The section gives the axis its measure: a day is 250 wide, so the 89 days from the first date
  // to the last take 22250, or 222.5 mm. It is added to the axis once its own start and unit are
  // set.
  void addTimeAxis() {
    axis_ = create(ycCreateAxis, project_, AxisKind::time);
    section_ = create(ycCreateSection, project_, SectionKind::time);
    set(ycSetSectionAttr, section_,
        {{SectionAttr::startTime, kFirstDay},
         {SectionAttr::timeUnit, TimeUnit::day},
         {SectionAttr::unitWidth, 250}});
    set(ycSetAxisAttr, axis_,
        {{AxisAttr::startTime, kFirstDay},
         {AxisAttr::endTime, kLastDay},
         {AxisAttr::addSection, section_}});
  }

  // Each band goes to the end, so the order of the calls gives the numbers that kTableColumn,
  // kTimeColumn and the rows stand for. A row's height can be set only after the row is there. The
  // time column is tied to the axis last.
  void addBands() {
    const auto append = [&](BandKind kind) {
      require(ycInsertBand(client_, chart_, int(kind), int(Placement::atEnd), 0));
    };
    append(BandKind::column);
    append(BandKind::timeColumn);
    for (int row = kScaleRow; row <= kLastRow; ++row) {
      append(BandKind::row);
      set(ycSetBandAttr, cell(kTableColumn, row), {{BandAttr::rowHeight, 750}});
    }
    set(ycSetBandAttr, cell(kTimeColumn, kScaleRow),
        {{BandAttr::timeAxis, axis_},
         {BandAttr::startTime, kFirstDay},
         {BandAttr::endTime, kLastDay}});
  }

  void addScale() {
    const YcHandle scale = create(ycCreateScale, chart_, ScaleKind::time);
    set(ycSetScaleAttr, scale,
        {{ScaleAttr::axis, axis_},
         {ScaleAttr::startTime, kFirstDay},
         {ScaleAttr::endTime, kLastDay}});
    // The month ribbon is inserted first and the week ribbon after it, both at the end of the
    // scale and for the same section.
    for (const auto& [kind, text] : {std::pair(RibbonKind::month, RibbonTextFormat::monthAndYear),
                                     std::pair(RibbonKind::week, RibbonTextFormat::weekNumber)}) {
      const YcHandle ribbon = create(ycCreateRibbon, chart_, kind);
      set(ycSetRibbonAttr, ribbon,
          {{RibbonAttr::textFormat, text},
           {RibbonAttr::separation, UnitSeparation::fullLines},
           {RibbonAttr::hilite, look(0xE3E9F2, 0x8A94A6)},
           {RibbonAttr::height, 550}});
      require(ycInsertRibbon(client_, scale, section_, ribbon, int(Placement::atEnd), 0));
    }
    set(ycSetScaleAttr, scale, {{ScaleAttr::position, cell(kTimeColumn, kScaleRow)}});
  }

  // The shading runs through a chain: two recurring weekdays are the free time of a week profile,
  // the profile goes into a calendar, and a grid highlights by that calendar. The grid starts at
  // the first task row and so leaves the scale alone.
  void shadeWeekends() {
    const YcHandle week = create(ycCreateProfile, project_, ProfileKind::week);
    for (const int weekday : {6, 7}) {
      const YcHandle day = create(ycCreateTime, project_, TimeKind::recurrent);
      set(ycSetTimeAttr, day, {{TimeAttr::weekday, weekday}});
      set(ycSetProfileAttr, week, {{ProfileAttr::addNonWorkTime, day}});
    }
    const YcHandle calendar = create(ycCreateCalendar, project_, CalendarKind::plain);
    require(ycAddProfile(client_, calendar, int(ProfileInsertion::atOnce), 0, week));
    set(ycSetGridAttr, create(ycCreateGrid, chart_, GridKind::calendar),
        {{GridAttr::calendar, calendar},
         {GridAttr::hilite, look(0xEFEFEF, 0xEFEFEF)},
         {GridAttr::addSection, section_},
         {GridAttr::fromPosition, cell(kTimeColumn, kFirstTaskRow)},
         {GridAttr::toPosition, cell(kTimeColumn, kLastRow)}});
  }

  // All rows share one format, whose field shows the name entry. What differs from row to row is
  // the record, the look and the cell.
  void addTable() {
    const YcHandle format = textFormat(FormatKind::table, kName);
    setField(format, {{FieldAttr::width, 4200},
                      {FieldAttr::horizontalAlignment, HorizontalAlignment::left}});
    const auto addRow = [&](int row, YcHandle data, YcHandle rowLook) {
      set(ycSetBoxAttr, create(ycCreateBox, chart_, BoxMode::inRow),
          {{BoxAttr::format, format},
           {BoxAttr::dataContainer, data},
           {BoxAttr::addHilite, rowLook},
           {BoxAttr::placeAt, cell(kTableColumn, row)}});
    };
    // The heading is a record like the others, with "Task" as its name, so it needs no format of
    // its own.
    addRow(kScaleRow, recordOf({u"Task", u"", u"", u""}), look(0xE3E9F2, 0x8A94A6));
    const YcHandle plain = look(0xFFFFFF, 0xC8CDD6);
    for (const Task& task : kTasks) {
      records_.push_back(recordOf(task));
      // The record is already in the list, so the size counts from 1: the first task lands in row
      // 1 + 1 = 2.
      addRow(kScaleRow + records_.size(), records_.back(), plain);
    }
  }

  // Creates two layers for the whole chart and gives each node one of them. The bar reaches from
  // the start entry to the end entry of the node's record and is labelled with who does the task;
  // the milestone is a symbol at the start date.
  void addBars() {
    const YcHandle bar = create(ycCreateLayer, chart_, LayerKind::rectangle);
    set(ycSetLayerAttr, bar,
        {{LayerAttr::startDateField, kStart},
         {LayerAttr::endDateField, kEnd},
         {LayerAttr::height, 460},
         {LayerAttr::hilite, look(0x9CC3F0, 0x2F6DB5)},
         {LayerAttr::labelFormat, textFormat(FormatKind::layer, kWho)}});
    const YcHandle milestone = create(ycCreateLayer, chart_, LayerKind::symbol);
    constexpr int diamond = 7;
    set(ycSetLayerAttr, milestone,
        {{LayerAttr::startDateField, kStart},
         {LayerAttr::symbol, diamond},
         {LayerAttr::height, 460},
         {LayerAttr::hilite, look(0xF2B134, 0x8A5A00)}});

    for (const Task& task : kTasks) {
      // Before the push the size is the task's own index, which finds its record. After it the
      // size is one higher and gives the row, as in addTable.
      const YcHandle record = records_[nodes_.size()];
      // Making a string of one side compares the characters and not the pointers. Of these tasks
      // only "Move in" starts and ends on the same day.
      const bool isMilestone = std::u16string(task.start) == task.end;
      nodes_.push_back(create(ycCreateNode, project_, NodeKind::standard));
      setInChart(ycSetNodeAttr, nodes_.back(),
                 {{NodeAttr::dataContainer, record},
                  {ChartNodeAttr::addLayer, isMilestone ? milestone : bar},
                  {ChartNodeAttr::placeAt, cell(kTimeColumn, kScaleRow + nodes_.size())}});
    }
  }

  void addLinks() {
    // Put together like the port symbols' codes, from 32 times the type plus options: type 4,
    // filled, is 136.
    constexpr int filledArrowhead = 4 * 32 + 8;
    const YcHandle line = look(0x44506A, 0x44506A);
    for (std::size_t task = 0; task < nodes_.size(); ++task) {
      // Predecessors are looked up by index in nodes_, so all nodes must exist before the first
      // link. The 13 entries in follows give 13 links, and tasks without any get none.
      for (const int predecessor : kTasks[task].follows) {
        const YcHandle link = create(ycCreateLink, project_, LinkKind::inNet);
        setInChart(ycSetLinkAttr, link,
                   {{LinkAttr::predecessor, nodes_[predecessor]},
                    {LinkAttr::successor, nodes_[task]},
                    {ChartLinkAttr::addHilite, line},
                    {ChartLinkAttr::endSymbol, filledArrowhead}});
        // Routed only when both ends and the look are set.
        require(ycRouteLink(client_, chart_, link, 0));
      }
    }
  }

  // The line stands at kToday and covers the task rows alone, from row 2 to row 12, like the
  // weekend shading.
  void addDateLine() {
    set(ycSetValueLineAttr, create(ycCreateValueLine, chart_, ValueLineKind::date),
        {{ValueLineAttr::date, kToday},
         {ValueLineAttr::hilite, look(0xD93025, 0xD93025)},
         {ValueLineAttr::priority, 1},
         {ValueLineAttr::fromPosition, cell(kTimeColumn, kFirstTaskRow)},
         {ValueLineAttr::toPosition, cell(kTimeColumn, kLastRow)}});
  }

  // The entry numbers are those that the formats and the layers name as their fields, so a change
  // to Entry reaches all of them. Dates go in as text with a code that says so.
  YcHandle recordOf(const Task& task) {
    const YcHandle record = create(ycCreateTC, project_, DataContainerKind::stored);
    require(ycWriteDCEntryString(client_, record, kName, task.name));
    require(ycWriteDCEntryString(client_, record, kWho, task.who));
    require(ycWriteDCEntry(client_, record, kStart, int(EntryCode::dateText), 0, task.start));
    require(ycWriteDCEntry(client_, record, kEnd, int(EntryCode::dateText), 0, task.end));
    return record;
  }

  // A format with one field, which shows an entry.
  YcHandle textFormat(FormatKind kind, Entry entry) {
    const YcHandle format = create(ycCreateFmt, chart_, kind);
    set(ycSetFmtAttr, format, {{FormatAttr::layoutDefinition, u"[[$text]]"}});
    // The layout definition above names the field "text", and setField addresses it by that name,
    // so it can't come earlier.
    setField(format, {{FieldAttr::dataField, entry},
                      {FieldAttr::fontSize, 9},
                      {FieldAttr::leftMargin, 150},
                      {FieldAttr::verticalAlignment, VerticalAlignment::center}});
    return format;
  }

  // Makes a new highlight with each call, which is why callers that need a look more than once
  // keep the handle.
  YcHandle look(uint32_t fill, uint32_t line) {
    const YcHandle highlight = create(ycCreateHlt, chart_, 0);
    set(ycSetHltAttr, highlight,
        {{HighlightAttr::fillColor, colorOf(fill)},
         {HighlightAttr::fillPattern, FillPattern::solid},
         {HighlightAttr::lineColor, colorOf(line)},
         {HighlightAttr::lineType, LineType::solid},
         {HighlightAttr::lineThickness, 1}});
    return highlight;
  }

  int32_t colorOf(uint32_t rgb) {
    // The same variable carries the question and the answer. The top byte is filled first, so
    // 0x9CC3F0 goes in as 0xFF9CC3F0.
    int32_t color = 0xFF000000 | rgb;  // becomes its index
    require(ycGetClientAttr(client_, client_, ClientAttr::findColor[1], &color));
    return color;
  }

  // Creates a position object each time it is called. Column and row are band numbers, so the
  // bands must have been inserted.
  YcHandle cell(int column, int row) {
    const YcHandle position = create(ycCreatePosition, chart_, PositionKind::cell);
    require(ycSetPosition(client_, 0, position, int(Coordinates::bandNumbers), column, row));
    return position;
  }

  // Fits the engine's create functions that take client, parent and kind and write the handle
  // through a pointer. A failure is reported with the line in here.
  YcHandle create(auto function, YcHandle parent, auto kind) {
    YcHandle object = 0;
    require(function(client_, parent, static_cast<int32_t>(kind), &object));
    return object;
  }
  using Place = std::source_location;
  // Applies the settings in the order of the list and stops at the first that fails. The caller's
  // place is handed on, so the message has the line of the list and not of this loop.
  void set(auto function, YcHandle object, Settings settings, Place at = Place::current()) {
    for (const Setting& s : settings) require(function(client_, object, s.id, s.value, s.text), at);
  }
  // For what a node or link has in a chart: these functions take the chart as well as the object.
  void setInChart(auto function, YcHandle object, Settings settings, Place at = Place::current()) {
    for (const Setting& s : settings) {
      require(function(client_, chart_, object, s.id, s.value, s.text), at);
    }
  }
  // Passes the number of each setting but not its text, so field settings have to be numbers,
  // enums or handles.
  void setField(YcHandle format, Settings settings) {
    for (const Setting& s : settings)
      require(ycSetFieldAttr(client_, format, u"text", s.id, s.value));
  }

  YcClientId client_ = 0;
  YcHandle project_ = 0;
  YcHandle chart_ = 0;
  YcHandle axis_ = 0;
  YcHandle section_ = 0;
  // Both lists run in step with kTasks: the record and the node at index i belong to task i.
  std::vector<YcHandle> records_;
  std::vector<YcHandle> nodes_;
};

}  // namespace

// The picture goes into the folder given as the first argument, or into the current one. The try
// covers the whole body, so any standard exception, also from saving, ends with a message and exit
// code 1.
int main(int argc, char** argv) try {
  const auto file = std::filesystem::path(argc > 1 ? argv[1] : ".") / "engine_chart.png";
  // The temporary Plan lives until the image is saved, and its client is deleted after that.
  platform::saveImage(Plan().paint(), platform::ImageKind::png, file);
  std::printf("%s\n", file.c_str());
} catch (const std::exception& error) {
  std::fprintf(stderr, "engine_chart: %s\n", error.what());
  return 1;
}
