// Draws the plan of a small project, through the wrapper alone: wrapper_chart FOLDER

#include <cstdio>
#include <exception>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "wrapper/appearance.h"
#include "wrapper/boxes.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"
#include "wrapper/scales.h"
#include "wrapper/view.h"

namespace {

using namespace wrapper;

enum class Kind { phase, task, milestone };

// The dates are texts in the format that Plan sets on the client, DD.MM.YYYY. The numbers in
// follows are places in kItems, counted from 0.
struct Item {
  Kind kind;
  TextView name;
  TextView team;
  TextView start;
  TextView end;
  int percentDone = 0;
  std::vector<int> follows = {};
};

// "Raise the frame" follows 5 and 6, which are "Order timber" and "Dig and pour". An item put in
// between shifts these numbers. The dates of a phase are written out here and not derived from its
// tasks, so they have to be changed along with them.
const Item kItems[] = {
    {Kind::phase, u"Planning", u"", u"02.03.2026", u"28.03.2026"},
    {Kind::task, u"Survey the site", u"Ada", u"02.03.2026", u"07.03.2026", 100},
    {Kind::task, u"Draw the plans", u"Ben", u"10.03.2026", u"19.03.2026", 100, {1}},
    {Kind::task, u"Get the permit", u"Ada", u"23.03.2026", u"28.03.2026", 100, {2}},
    {Kind::phase, u"Shell", u"", u"23.03.2026", u"29.04.2026"},
    {Kind::task, u"Order timber", u"Cleo", u"23.03.2026", u"04.04.2026", 100, {2}},
    {Kind::task, u"Dig and pour", u"Dan", u"31.03.2026", u"07.04.2026", 80, {3}},
    {Kind::task, u"Raise the frame", u"Eve", u"10.04.2026", u"18.04.2026", 40, {5, 6}},
    {Kind::task, u"Lay the roof", u"Eve", u"21.04.2026", u"29.04.2026", 0, {7}},
    {Kind::phase, u"Finishing", u"", u"22.04.2026", u"14.05.2026"},
    {Kind::task, u"Wires and pipes", u"Finn", u"22.04.2026", u"02.05.2026", 0, {7}},
    {Kind::task, u"Plaster and paint", u"Gus", u"05.05.2026", u"14.05.2026", 0, {8, 10}},
    {Kind::milestone, u"Move in", u"", u"18.05.2026", u"18.05.2026", 0, {11}},
};
constexpr TextView kFirstDay = u"01.03.2026", kLastDay = u"25.05.2026", kToday = u"14.04.2026";

// The records, the table formats and the layers all find their values by these numbers.
enum Field { kName, kTeam, kStart, kEnd, kDone };  // of a record

constexpr int kNameColumn = 1, kTeamColumn = 2, kTimeColumn = 3;
// Item i stands in row i + 2. With 13 items the rows run from 2 to 14, below the row of the scale.
constexpr int kScaleRow = 1, kFirstRow = 2, kLastRow = kScaleRow + std::size(kItems);
constexpr int kWidth = 1300, kHeight = 500;  // pixels; all other lengths are 1/100 mm

// Remembers the first call that failed.
struct StrictClient : GfClient {
  // The base class still handles each error. Only the first code is kept, because later calls may
  // fail merely as a result of it.
  void setLastError(int32_t code, TextView text) override {
    GfClient::setLastError(code, text);
    if (firstError == Result::ok) firstError = code;
  }
  int firstError = Result::ok;
};

class Plan {
 public:
  // The order counts. The date format comes first because all dates are given as texts. The bars
  // use the records that the table has collected, and the links use the nodes of the bars. The
  // layout is off while rows and bars are put in, and on again before the links are routed between
  // them.
  Plan() {
    client_.set(ClientAttr::dateFormat, u"DD.MM.YYYY");
    chart_.set(ChartAttr::layoutOn, false);
    addAxisAndBands();
    addScale();
    shadeWeekends();
    addTable();
    addBars();
    chart_.set(ChartAttr::layoutOn, true);
    addLinks();
    markToday();
  }

  // Draws without a window: the view gets the size of the bitmap and paints into its device
  // context. The error is looked at last, so it covers the building of the plan as well as the
  // painting. A plan with any recorded error gives no picture.
  platform::Bitmap paint() {
    GfChartView view(chart_);
    view.set(ViewAttr::window, kNoWindow);
    view.resize({0, 0, kWidth, kHeight});
    platform::Bitmap picture(kWidth, kHeight, platform::Bitmap::Format::rgb);
    platform::BitmapContext context(picture);
    view.repaintHDC(context.handle());
    if (client_.firstError != Result::ok) {
      throw std::runtime_error("the engine answered " + std::to_string(client_.firstError));
    }
    return picture;
  }

 private:
  void addAxisAndBands() {
    section_.set(SectionAttr::startTime, kFirstDay);
    section_.set(SectionAttr::timeUnit, TimeUnit::day);
    // The unit is a day, so each day is 2.6 mm wide and the 85 days from the first to the last
    // take 221 mm.
    section_.setBasicUnitWidth(260);
    axis_.set(AxisAttr::startTime, kFirstDay);
    axis_.set(AxisAttr::endTime, kLastDay);
    axis_.set(AxisAttr::addSection, &section_);

    // The bands are numbered in the order of insertion. Two plain columns and then the time column
    // give the numbers 1, 2 and 3 of the constants above, so the order here must match them.
    chart_.insertBand(BandKind::column, Placement::atEnd);
    chart_.insertBand(BandKind::column, Placement::atEnd);
    GfBand time(chart_, BandKind::timeColumn, Placement::atEnd);
    for (int row = kScaleRow; row <= kLastRow; ++row) {
      // The wrapper of the row ends at once, but the row stays in the chart and is later reached
      // by its number.
      GfRowBand(chart_, Placement::atEnd).set(BandAttr::rowHeight, 750);
    }
    time.set(BandAttr::timeAxis, &axis_);
    time.set(BandAttr::startTime, kFirstDay);
    time.set(BandAttr::endTime, kLastDay);
  }

  void addScale() {
    auto& scale = make<GfTimeScale>(chart_);
    scale.set(ScaleAttr::axis, &axis_);
    scale.set(ScaleAttr::startTime, kFirstDay);
    scale.set(ScaleAttr::endTime, kLastDay);
    // Each pair joins a kind of ribbon with the text that suits it; all else is the same for both.
    for (const auto& [kind, text] : {std::pair(RibbonKind::month, RibbonTextFormat::monthName),
                                     std::pair(RibbonKind::week, RibbonTextFormat::weekNumber)}) {
      auto& ribbon = make<GfTimeRibbon>(chart_, kind);
      ribbon.set(RibbonAttr::textFormat, text);
      ribbon.set(RibbonAttr::textAlignment, TickTextAlignment::center);
      ribbon.set(RibbonAttr::separation, UnitSeparation::fullLines);
      ribbon.set(RibbonAttr::hilite, heading_);
      ribbon.set(RibbonAttr::height, 550);
      scale.insertRibbon(section_, ribbon);
    }
    scale.set(ScaleAttr::position, cell(kTimeColumn, kScaleRow));
  }

  void shadeWeekends() {
    auto& week = make<GfWeekProfile>(project_);
    // The weekdays count from Monday as 1, so these are Saturday and Sunday.
    for (const int weekday : {6, 7}) {
      GfRecurrentTime day(project_);
      day.set(TimeAttr::weekday, weekday);
      week.set(ProfileAttr::addNonWorkTime, &day);
    }
    auto& calendar = make<GfCalendar>(project_);
    calendar.addProfile(nullptr, week);

    auto& grid = make<GfCalendarGrid>(chart_);
    grid.set(GridAttr::calendar, &calendar);
    grid.set(GridAttr::hilite, look(0xF1F2F4, 0xF1F2F4));
    grid.set(GridAttr::addSection, &section_);
    spanDiagram(grid);
  }

  void addTable() {
    // Makes the record of one row and a box for each of the two table columns. The record is kept
    // in records_, so that table and bar later show the same data.
    const auto addRow = [&](int row, const Item& item, GfHighlight* rowLook) {
      GfDataContainer& record = *records_.emplace_back(&recordOf(item));
      const bool bold = row == kScaleRow || item.kind == Kind::phase;
      for (const int column : {kNameColumn, kTeamColumn}) {
        auto& box = make<GfBandBox>(chart_);
        // The flag serves as an index: false picks the plain format, true the bold one.
        box.set(BoxAttr::format, tableFormats_[column - kNameColumn][bold]);
        box.setDataContainer(&record);
        box.set(BoxAttr::addHilite, rowLook);
        box.set(BoxAttr::placeAt, cell(column, row));
      }
    };
    // The heading goes the same way as the items, as a made-up phase whose name and team are the
    // titles of the columns. Its dates are not shown in the table but still have to be readable as
    // dates.
    addRow(kScaleRow, {Kind::phase, u"Task", u"Team", kFirstDay, kFirstDay}, heading_);
    // Drops the record of the heading, so that records_[i] belongs to kItems[i] from here on.
    // Otherwise each bar would get the record of the row above. The record itself lives on in
    // objects_.
    records_.clear();
    GfHighlight* const plain = look(0xFFFFFF, 0xD5D9E0);
    for (int row = kFirstRow; row <= kLastRow; ++row) addRow(row, kItems[row - kFirstRow], plain);
  }

  void addBars() {
    GfLayer& phase = layer(LayerKind::rectangle, 300, look(0x44506A, 0x44506A));
    phase.set(LayerAttr::shape, LayerShape::summaryBar1);
    GfLayer& task = layer(LayerKind::rectangle, 440, look(0xB5D2F4, 0x2F6DB5));
    GfLayer& done = layer(LayerKind::rectangle, 440, look(0x2F6DB5, 0x2F6DB5));
    // This layer has the dates and the height of the task layer but is drawn only as far as the
    // percentage in the record. For "Raise the frame" that is 40 percent of the bar. Tasks at 0
    // percent get no piece of it, because a zero length is left out.
    done.set(LayerAttr::completionField, int{kDone});
    done.set(LayerAttr::zeroLength, ZeroLength::leftOut);
    constexpr int kDiamond = 7;
    GfLayer& milestone = layer(LayerKind::symbol, 440, look(0xF2B134, 0x8A5A00));
    milestone.set(LayerAttr::symbol, kDiamond);

    for (int row = kFirstRow; row <= kLastRow; ++row) {
      const Kind kind = kItems[row - kFirstRow].kind;
      GfNode& node = *nodes_.emplace_back(&make<GfLogicNode>(project_));
      node.setDataContainer(records_[row - kFirstRow]);
      auto bar = node.in(chart_);
      // A phase and a milestone have one layer each. A task gets two, with the finished part added
      // after the whole bar so that it lies above it.
      bar.set(ChartNodeAttr::addLayer, kind == Kind::phase  ? &phase
                                       : kind == Kind::task ? &task
                                                            : &milestone);
      if (kind == Kind::task) bar.set(ChartNodeAttr::addLayer, &done);
      bar.set(ChartNodeAttr::placeAt, cell(kTimeColumn, row));
    }
    // Links hold on to the bottom layer, which for a task is the whole bar and not the finished
    // part.
    chart_.set(ChartAttr::linkStartLayer, LinkLayer::bottom);
    chart_.set(ChartAttr::linkEndLayer, LinkLayer::bottom);
  }

  void addLinks() {
    constexpr int kFilledArrowhead = 4 * 32 + 8;
    GfHighlight* const line = look(0x44506A, 0x44506A);
    for (std::size_t item = 0; item < nodes_.size(); ++item) {
      // Items without predecessors add nothing here. Both ends are looked up in nodes_, which has
      // the same order as kItems.
      for (const int predecessor : kItems[item].follows) {
        auto& link = make<GfLink>(project_);
        link.set(LinkAttr::predecessor, nodes_[predecessor]);
        link.set(LinkAttr::successor, nodes_[item]);
        link.addHighlight(chart_, *line);
        link.in(chart_).set(ChartLinkAttr::endSymbol, kFilledArrowhead);
        chart_.routeLink(link);
      }
    }
  }

  void markToday() {
    auto& line = make<GfValueLine>(chart_);
    line.set(ValueLineAttr::date, kToday);
    line.set(ValueLineAttr::hilite, look(0xD93025, 0xD93025));
    line.set(ValueLineAttr::priority, 1);
    spanDiagram(line);
  }

  // Takes the common base, so that the weekend grid and the line of today can both use it. The
  // span begins below the scale, which therefore stays free of shades and of the line.
  void spanDiagram(GfGridAndLineBase& lines) {
    lines.set(GridAndLineAttr::fromPosition, cell(kTimeColumn, kFirstRow));
    lines.set(GridAndLineAttr::toPosition, cell(kTimeColumn, kLastRow));
  }

  GfDataContainer& recordOf(const Item& item) {
    auto& record = make<GfSetDataContainer>(project_);
    record.writeEntry(kName, item.name);
    record.writeEntry(kTeam, item.team);
    record.writeEntry(kStart, item.start, EntryCode::dateText);
    record.writeEntry(kEnd, item.end, EntryCode::dateText);
    record.writeEntry(kDone, item.percentDone);
    return record;
  }

  // The layer knows only the numbers of the date fields. Each bar takes its dates from the record
  // of its own node, so one layer serves many rows.
  GfLayer& layer(LayerKind kind, int height, GfHighlight* itsLook) {
    auto& layer = make<GfLayer>(chart_, kind);
    layer.set(LayerAttr::startDateField, int{kStart});
    layer.set(LayerAttr::endDateField, int{kEnd});
    layer.set(LayerAttr::height, height);
    layer.set(LayerAttr::hilite, itsLook);
    return layer;
  }

  GfFormat* tableFormat(int shown, int width, bool bold) {
    constexpr int kRegular = 1, kBold = 2;
    auto& format = make<GfTableFormat>(chart_);
    format.set(FormatAttr::sizesColumns, true);
    format.set(FormatAttr::layoutDefinition, u"[[$text]]");
    auto text = format.field(u"text");
    text.set(FieldAttr::dataField, shown);
    text.set(FieldAttr::width, width);
    text.set(FieldAttr::fontSize, 9);
    text.set(FieldAttr::fontStyle, bold ? kBold : kRegular);
    // Names of tasks are set in by 4.5 mm to stand below their phase, which is bold and starts at
    // 1.5 mm. The team column is not indented.
    text.set(FieldAttr::leftMargin, bold || shown != kName ? 150 : 450);
    text.set(FieldAttr::horizontalAlignment, HorizontalAlignment::left);
    text.set(FieldAttr::verticalAlignment, VerticalAlignment::center);
    return &format;
  }

  GfHighlight* look(uint32_t fill, uint32_t line) {
    // The colours are written as 0xRRGGBB. The top byte is filled in here before the client is
    // asked for its own value of the colour.
    const auto color = [&](uint32_t rgb) {
      return client_.get(ClientAttr::findColor[1], 0xFF000000 | rgb);
    };
    auto& look = make<GfHighlight>(chart_);
    look.set(HighlightAttr::fillColor, color(fill));
    look.set(HighlightAttr::fillPattern, FillPattern::solid);
    look.set(HighlightAttr::lineColor, color(line));
    look.set(HighlightAttr::lineType, LineType::solid);
    look.set(HighlightAttr::lineThickness, 1);
    return &look;
  }

  // Each call makes a new position, which is kept with the other objects because the callers pass
  // on its address.
  GfPosition* cell(int column, int row) {
    auto& position = make<GfCellPosition>(chart_);
    position.setViaBandNumbers(column, row);
    return &position;
  }

  // An object that lasts as long as the plan.
  template <class T>
  T& make(auto&&... arguments) {
    // The vector holds pointers, so the returned references stay valid when it grows.
    return static_cast<T&>(*objects_.emplace_back(std::make_unique<T>(arguments...)));
  }

  std::vector<std::unique_ptr<GfObject>> objects_;  // they end last, when the client has taken all
  StrictClient client_;
  // The members below are built in this order, and each needs some above it: make() needs
  // objects_, the chart needs the project, and the highlights and formats need the client and the
  // chart.
  GfProject& project_ = make<GfProject>(client_);
  GfBarChart& chart_ = make<GfBarChart>(project_);
  GfTimeAxis& axis_ = make<GfTimeAxis>(project_);
  GfSection& section_ = make<GfSection>(project_, SectionKind::time);
  GfHighlight* heading_ = look(0xE3E9F2, 0x8A94A6);
  GfFormat* tableFormats_[2][2] = {  // by column, and plain or bold
      {tableFormat(kName, 4000, false), tableFormat(kName, 4000, true)},
      {tableFormat(kTeam, 1400, false), tableFormat(kTeam, 1400, true)}};
  std::vector<GfDataContainer*> records_;
  std::vector<GfNode*> nodes_;
};

}  // namespace

// A wrong number of arguments gives status 2, a failure while drawing or saving gives 1. The path
// is made absolute so that the printed line is valid from any folder.
int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: wrapper_chart FOLDER\n");
    return 2;
  }
  try {
    const std::filesystem::path file =
        std::filesystem::absolute(arguments[1]) / "wrapper_chart.png";
    platform::saveImage(Plan().paint(), platform::ImageKind::png, file);
    std::printf("%s\n", file.c_str());
  } catch (const std::exception& error) {
    std::fprintf(stderr, "wrapper_chart: %s\n", error.what());
    return 1;
  }
}
