// Draws the plan of a small project into plan.png.

#include <array>
#include <chrono>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <string>
#include <string_view>

#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/raster_graphics.h"

namespace {

using namespace platform;

enum class Kind { phase, task, milestone };

// Phases carry their own dates and percentage; nothing is summed up from the tasks below them, so
// they must be kept in step by hand.
struct Item {
  Kind kind;
  std::u16string_view name;
  int start;  // in days from the start of the plan
  int days;
  int percentDone;
  std::u16string_view team;
  int after;  // the row that it waits for, or -1
};

// The last number is an index into this table, counted from 0 with phases included: Foundations
// waits for row 3, Excavation. Inserting a row shifts the numbers of those below it. A row must
// stand below the one it waits for, since the links are drawn downwards.
constexpr Item items[] = {
    {Kind::phase, u"Site preparation", 0, 18, 100, u"", -1},
    {Kind::task, u"Survey and soil report", 0, 5, 100, u"Survey", -1},
    {Kind::task, u"Clear the site", 7, 5, 100, u"Ground works", 1},
    {Kind::task, u"Excavation", 14, 4, 100, u"Ground works", 2},
    {Kind::phase, u"Structure", 18, 38, 55, u"", -1},
    {Kind::task, u"Foundations", 18, 9, 100, u"Concrete", 3},
    {Kind::task, u"Ground floor slab", 28, 7, 80, u"Concrete", 5},
    {Kind::task, u"Steel frame", 35, 12, 35, u"Steel", 6},
    {Kind::task, u"Roof", 49, 7, 0, u"Steel", 7},
    {Kind::milestone, u"Building is dry", 56, 0, 0, u"", 8},
    {Kind::phase, u"Fitting out", 42, 41, 0, u"", -1},
    {Kind::task, u"Electrical first fix", 42, 12, 0, u"Electrical", 6},
    {Kind::task, u"Heating and plumbing", 56, 11, 0, u"Plumbing", 8},
    {Kind::task, u"Plastering", 63, 11, 0, u"Interior", 11},
    {Kind::task, u"Floors and painting", 74, 9, 0, u"Interior", 13},
    {Kind::milestone, u"Handover", 83, 0, 0, u"", 14},
};

// People at work, week by week.
constexpr std::array load = {4, 6, 9, 8, 10, 12, 14, 13, 11, 12, 9, 6, 3};
constexpr int available = 12;

// 13 weeks make 91 days, from 1 March to 30 May. Items have to end within them to stay inside the
// chart; the last one is at day 83.
constexpr int days = 7 * static_cast<int>(load.size());
// Counted from firstDay, so 39 is 9 April.
constexpr int today = 39;
// Must stay a Monday: drawScale takes each seventh day as the start of a week and the days 5 and 6
// after it as the weekend.
constexpr std::chrono::sys_days firstDay = std::chrono::year{2027} / 3 / 1;  // a Monday

constexpr Argb ink = 0xFF1F2933, softInk = 0xFF66727F, white = 0xFFFFFFFF;
constexpr Argb line = 0xFFDDE3E9, panel = 0xFFF3F6F9;
constexpr Argb blue = 0xFF3E7CB1, darkBlue = 0xFF28567D, amber = 0xFFF2A541, red = 0xFFD64545;

// The layout in pixels, from which the size of the picture follows. With 16 rows the bars take 132
// to 612 from the top; the 91 days take 424 to 1425 from the left. A further row or week makes the
// picture grow by itself.
constexpr int margin = 24, tableWidth = 400, dayWidth = 11, rowHeight = 30;
constexpr int headTop = 84, headHeight = 48, rowsTop = headTop + headHeight;
constexpr int rowsBottom = rowsTop + rowHeight * static_cast<int>(std::size(items));
constexpr int chartLeft = margin + tableWidth, chartRight = chartLeft + days * dayWidth;
constexpr int loadTop = rowsBottom + 22, loadBottom = loadTop + 112;
constexpr int width = chartRight + margin, height = loadBottom + margin;

// The left edge of a day, so an item that starts on day s and lasts d days ends at xOfDay(s + d).
double xOfDay(double day) { return chartLeft + day * dayWidth; }
double middleOfRow(int row) { return rowsTop + rowHeight * row + rowHeight / 2; }

// Widens each char on its own, which is right for ASCII only.
std::u16string toText(std::string_view ascii) { return {ascii.begin(), ascii.end()}; }

// Keeps a reference to the graphics, which must outlive it.
class Plan {
 public:
  explicit Plan(Graphics& graphics) : graphics_(graphics) {}

  // What is drawn later covers what came before. The bars come after the links and the line for
  // today, so they stay readable where these cross them.
  void draw() {
    graphics_.clear(white);
    text(u"Riverside Workshop", big_, ink, {margin, 16, 600, 30});
    text(u"Construction plan, spring 2027", normal_, softInk, {margin, 48, 600, 20});
    drawScale();
    drawTable();
    drawToday();
    drawLinks();
    for (int row = 0; row < static_cast<int>(std::size(items)); ++row) drawBar(row);
    drawLoad();
  }

 private:
  // Writes a single line, centred vertically in its box; text that is too wide is cut and ends in
  // an ellipsis.
  void text(std::u16string_view what, const Font& font, Argb color, const RectF& box,
            Align align = Align::near) {
    graphics_.drawText(what, font, color, box,
                       {.horizontal = align,
                        .vertical = Align::center,
                        .trim = Trim::ellipsisCharacter,
                        .wrap = false});
  }

  void drawScale() {
    graphics_.fillRectangle(panel, {margin, headTop, width - 2.0 * margin, headHeight});
    text(u"Task", bold_, ink, {margin + 10, headTop, 200, headHeight});
    text(u"Team", bold_, ink, {margin + 220, headTop, 90, headHeight});
    text(u"Done", bold_, ink, {margin + 320, headTop, 66, headHeight}, Align::far);

    constexpr std::u16string_view months[] = {u"January",   u"February", u"March",    u"April",
                                              u"May",       u"June",     u"July",     u"August",
                                              u"September", u"October",  u"November", u"December"};
    for (int day = 0; day < days; ++day) {
      const std::chrono::year_month_day date = firstDay + std::chrono::days(day);
      const unsigned dayOfMonth = unsigned{date.day()};
      // The line runs on through the load strip. It is drawn after the hatching of the week it
      // falls in, so it stays visible on a weekend: 1 May is day 61, a Saturday, hatched at day
      // 56.
      if (dayOfMonth == 1) {
        graphics_.drawLine({.color = line}, {xOfDay(day), headTop}, {xOfDay(day), loadBottom});
        // Months count from 1 and the array from 0.
        text(months[unsigned{date.month()} - 1], bold_, ink, {xOfDay(day) + 6, headTop, 150, 24});
      }
      if (day % 7 == 0) {
        text(toText(std::to_string(dayOfMonth)), small_, softInk,
             {xOfDay(day) + 6, headTop + 24, 40, 24});
        // Saturday and Sunday, hatched while their Monday is handled. This happens before rows and
        // bars are drawn, which then lie on top.
        const RectF weekend{xOfDay(day + 5), rowsTop, 2 * dayWidth, rowsBottom - rowsTop};
        graphics_.fillRectangle(Hatch{3, line, panel}, weekend);
      }
    }
  }

  void drawTable() {
    for (int row = 0; row < static_cast<int>(std::size(items)); ++row) {
      const Item& item = items[row];
      const bool phase = item.kind == Kind::phase;
      const double top = rowsTop + rowHeight * row;
      const Font& font = phase ? bold_ : normal_;
      // Tasks and milestones are indented by 16 pixels more than phases. Both boxes end before the
      // team column at 220.
      text(item.name, font, ink, {margin + (phase ? 10.0 : 26.0), top, 188, rowHeight});
      text(item.team, normal_, softInk, {margin + 220, top, 96, rowHeight});
      if (item.kind != Kind::milestone) {
        text(toText(std::to_string(item.percentDone) + " %"), font, ink,
             {margin + 320, top, 66, rowHeight}, Align::far);
      }
      // Goes through table and chart alike, so that a bar can be followed back to its name.
      graphics_.drawLine({.color = line}, {margin, top + rowHeight}, {chartRight, top + rowHeight});
    }
  }

  void drawBar(int row) {
    const Item& item = items[row];
    const double x = xOfDay(item.start), y = middleOfRow(row), length = item.days * dayWidth;
    switch (item.kind) {
      case Kind::phase: {
        // A flat beam with a point hanging down at either end. It needs a length of more than 14
        // pixels, two days, or the inner corners would cross.
        const std::array shape = {PointF{x, y - 6},          PointF{x + length, y - 6},
                                  PointF{x + length, y + 6}, PointF{x + length - 7, y},
                                  PointF{x + 7, y},          PointF{x, y + 6}};
        graphics_.fillPolygon(ink, shape);
        break;
      }
      case Kind::milestone: {
        // Centred on the start of its day, as a milestone has no length.
        const std::array shape = {PointF{x, y - 8}, PointF{x + 8, y}, PointF{x, y + 8},
                                  PointF{x - 8, y}};
        graphics_.fillPolygon(amber, shape);
        graphics_.drawPolygon({.color = ink}, shape);
        text(item.name, bold_, ink, {x + 14, y - 10, 160, 20});
        break;
      }
      case Kind::task: {
        const RectF bar{x, y - 9, length, 18};
        // Ground floor slab is 7 days or 77 pixels long, so its 80 percent come to 61.6.
        const double finished = length * item.percentDone / 100;
        const Gradient open(bar, Gradient::Direction::vertical, {{0, 0xFFD3E4F2}, {1, 0xFFA9C9E2}});
        const Gradient done(bar, Gradient::Direction::vertical, {{0, 0xFF5F9ACB}, {1, blue}});
        // The whole bar is filled as open first, then the finished part is laid over it from the
        // left.
        graphics_.fillRectangle(open, bar);
        graphics_.fillRectangle(done, {x, y - 9, finished, 18});
        // One less each way, so that the right and lower lines fall on the bar's last pixels and
        // not beside them.
        graphics_.drawRectangle({.color = darkBlue}, {x, y - 9, length - 1, 17});
        // Includes the 6 pixels by which the text is set in from the left. A name that does not
        // fit is left out, as it still stands in the table.
        const double needed = TextLayout(item.team, small_).bounds().width + 6;
        if (needed < length) {
          // White only if the whole name lies on the dark, finished part; a name that reaches
          // beyond it is written in ink.
          text(item.team, small_, needed <= finished ? white : ink, {x + 6, y - 9, length, 18});
        }
        break;
      }
    }
  }

  void drawLinks() {
    for (int row = 0; row < static_cast<int>(std::size(items)); ++row) {
      if (items[row].after < 0) continue;
      const Item& before = items[items[row].after];
      // A link starts at the end of the earlier item, runs level to the later one and then drops
      // onto it. From Foundations to the slab it goes from (721, 297) to (737, 297) and down to
      // (737, 317).
      const double from = xOfDay(before.start + before.days), start = middleOfRow(items[row].after);
      // Tasks are entered near their left end, milestones at their tip.
      const bool task = items[row].kind == Kind::task;
      const double to = xOfDay(items[row].start) + (task ? 5 : 0);
      // One pixel above the shape: a bar reaches 9 up from the middle of its row, a milestone 8.
      const double end = middleOfRow(row) - (task ? 10 : 9);
      graphics_.drawLines({.color = softInk},
                          std::array{PointF{from, start}, PointF{to, start}, PointF{to, end}});
      const std::array arrow = {PointF{to - 3, end - 5}, PointF{to + 3, end - 5}, PointF{to, end}};
      graphics_.fillPolygon(softInk, arrow);
      graphics_.drawPolygon({.color = softInk}, arrow);
    }
  }

  void drawLoad() {
    // The strip holds 16 people at 7 pixels each. A greater load would rise above loadTop towards
    // the rows.
    const double perPerson = (loadBottom - loadTop) / 16.0;
    text(u"People at work", bold_, ink, {margin + 10, loadTop, 200, 20});
    text(u"Weeks above the limit are hatched", small_, softInk,
         {margin + 10, loadTop + 20, 300, 20});
    for (int week = 0; week < static_cast<int>(load.size()); ++week) {
      // The part of a week's column between two numbers of people, measured upwards from the
      // bottom, with a gap of 3 pixels at each side.
      const auto column = [&](int from, int to) {
        return RectF{xOfDay(7 * week) + 3, loadBottom - to * perPerson, 7 * dayWidth - 6,
                     (to - from) * perPerson};
      };
      // A week with 14 people gets 84 pixels in blue and, hatched above them, 14 pixels for the
      // two over the limit. A week with exactly 12 has no hatching.
      graphics_.fillRectangle(0xFFA9C9E2, column(0, std::min(load[week], available)));
      if (load[week] > available) {
        graphics_.fillRectangle(Hatch{2, red, white}, column(available, load[week]));
      }
      text(toText(std::to_string(load[week])), small_, ink,
           {xOfDay(7 * week), loadBottom - 20, 7 * dayWidth, 18}, Align::center);
    }
    // Drawn after the columns, so that the dashes stay visible across them.
    const double limit = loadBottom - available * perPerson;
    graphics_.drawLine({.color = red, .dashes = {5, 3}}, {chartLeft, limit}, {chartRight, limit});
    graphics_.drawLine({.color = ink}, {chartLeft, loadBottom}, {chartRight, loadBottom});
  }

  void drawToday() {
    const double x = xOfDay(today);
    // Starts where the flag ends, 24 pixels below the top of the header, and stops above the load
    // strip.
    graphics_.drawLine({.color = red, .width = 2}, {x, headTop + 24}, {x, rowsBottom});
    const RectF flag{x - 24, headTop + 6, 48, 18};
    graphics_.fillRectangle(red, flag);
    text(u"Today", small_, white, flag, Align::center);
  }

  Graphics& graphics_;
  const Font big_ = Font::make(u"Arial", 24, 1);
  const Font bold_ = Font::make(u"Arial", 13, 1);
  const Font normal_ = Font::make(u"Arial", 13);
  const Font small_ = Font::make(u"Arial", 11);
};

}  // namespace

int main(int count, char** arguments) {
  // The folder is required; without it, or with more arguments, the exit code is 2, while a
  // failure during the work gives 1.
  if (count != 2) {
    std::fprintf(stderr, "usage: demo FOLDER\n");
    return 2;
  }
  try {
    const std::filesystem::path file = std::filesystem::path(arguments[1]) / "plan.png";
    // The graphics draw into this bitmap, so it is made first and saved once the plan is complete.
    Bitmap bitmap(width, height, Bitmap::Format::rgb);
    RasterGraphics graphics(bitmap);
    Plan(graphics).draw();
    saveImage(bitmap, ImageKind::png, file);
    std::printf("%s\n", std::filesystem::absolute(file).c_str());
  } catch (const std::exception& error) {
    std::fprintf(stderr, "demo: %s\n", error.what());
    return 1;
  }
}
