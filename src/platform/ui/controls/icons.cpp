#include "platform/ui/controls/icons.h"

#include <algorithm>
#include <sstream>
#include <system_error>

#include "platform/graphics/formats/image_codec.h"

namespace controls {
namespace {

// Figures in a box of 16 × 16. "M" begins one with the points that follow and "Z" closes it; "A"
// goes on with an arc (centre, radius, start and sweep in degrees), and "O" is a circle.
struct Drawing {
  Icon icon;
  const char* lines;
  const char* areas = "";
};

constexpr Drawing kDrawings[] = {
    {Icon::none, ""},
    {Icon::add, "M 8 3 8 13 M 3 8 13 8"},
    {Icon::copy, "M 5.5 5.5 13.5 5.5 13.5 13.5 5.5 13.5 Z M 2.5 10.5 2.5 2.5 10.5 2.5"},
    {Icon::remove, "M 2.5 4.5 13.5 4.5 M 6 4.5 6 2 10 2 10 4.5 M 4 4.5 4.7 14 11.3 14 12 4.5"},
    {Icon::edit, "M 2.5 13.5 3.2 10.2 11 2.4 13.6 5 5.8 12.8 Z M 9.3 4.2 11.8 6.7"},
    {Icon::up, "M 8 13 8 3 M 4 7 8 3 12 7"},
    {Icon::down, "M 8 3 8 13 M 4 9 8 13 12 9"},
    {Icon::first, "M 4.5 4 4.5 12 M 11.5 4 7.5 8 11.5 12"},
    {Icon::previous, "M 10 4 6 8 10 12"},
    {Icon::next, "M 6 4 10 8 6 12"},
    {Icon::last, "M 11.5 4 11.5 12 M 4.5 4 8.5 8 4.5 12"},
    {Icon::applyToAll,
     "M 8 3.5 14 3.5 M 8 8 14 8 M 8 12.5 14 12.5 M 3.5 3 3.5 13 M 1.5 11 3.5 13 5.5 11"},
    {Icon::generateMissing,
     "M 2 3.5 14 3.5 M 2 7.5 8 7.5 M 2 11.5 6 11.5 M 11.5 8.5 11.5 14.5 M 8.5 11.5 14.5 11.5"},
    {Icon::insertAbove, "M 8 1.5 8 6.5 M 5.5 4 10.5 4 M 2.5 9.5 13.5 9.5 13.5 13.5 2.5 13.5 Z"},
    {Icon::insertBelow, "M 8 9.5 8 14.5 M 5.5 12 10.5 12 M 2.5 2.5 13.5 2.5 13.5 6.5 2.5 6.5 Z"},
    {Icon::insertLeft, "M 1.5 8 6.5 8 M 4 5.5 4 10.5 M 9.5 2.5 13.5 2.5 13.5 13.5 9.5 13.5 Z"},
    {Icon::insertRight, "M 9.5 8 14.5 8 M 12 5.5 12 10.5 M 2.5 2.5 6.5 2.5 6.5 13.5 2.5 13.5 Z"},
    {Icon::checkAll, "M 2.5 2.5 13.5 2.5 13.5 13.5 2.5 13.5 Z M 5 8.2 7.2 10.4 11 5.8"},
    {Icon::checkNone, "M 2.5 2.5 13.5 2.5 13.5 13.5 2.5 13.5 Z"},
    {Icon::more, "", "O 3.5 8 0.6 O 8 8 0.6 O 12.5 8 0.6"},
    {Icon::added, "M 8 5 8 11 M 5 8 11 8"},
    {Icon::modified, "", "O 8 8 2.2"},
    {Icon::addedAndModified, "M 4.5 5 4.5 11 M 1.5 8 7.5 8", "O 12 8 2"},
    {Icon::keptInSample, "M 1.5 8 A 8 12 7.6 215 110 A 8 4 7.6 35 110 Z"},
    {Icon::inSample, "M 1.5 8 A 8 12 7.6 215 110 A 8 4 7.6 35 110 Z", "O 8 8 1.2"},
    {Icon::currentRow, "", "M 6 4.5 10.5 8 6 11.5 Z"},
    {Icon::unmapped, "O 4 11.5 2.2 O 12 4.5 2.2 M 6.2 11.5 8 11.5 8 4.5 9.8 4.5"},
    {Icon::mapped, "M 6.2 11.5 8 11.5 8 4.5 9.8 4.5", "O 4 11.5 2.2 O 12 4.5 2.2"},
    {Icon::mappedCorner, "", "M 10 1 15 1 15 6 Z"},
    {Icon::move, "M 1.5 8 14.5 8 M 4.5 5 1.5 8 4.5 11 M 11.5 5 14.5 8 11.5 11"},
    {Icon::sizeAtStart, "M 12.5 3 12.5 13 M 12.5 8 3 8 M 6 5 3 8 6 11"},
    {Icon::sizeAtEnd, "M 3.5 3 3.5 13 M 3.5 8 13 8 M 10 5 13 8 10 11"},
    {Icon::zoomIn, "O 7 7 4.8 M 10.6 10.6 14 14 M 5 7 9 7 M 7 5 7 9"},
    {Icon::zoomOut, "O 7 7 4.8 M 10.6 10.6 14 14 M 5 7 9 7"},
    {Icon::originalSize, "O 7 7 4.8 M 10.6 10.6 14 14"},
    {Icon::print,
     "M 4.5 5.5 4.5 2 11.5 2 11.5 5.5 M 4.5 11.5 1.5 11.5 1.5 5.5 14.5 5.5 14.5 11.5 11.5 11.5 "
     "M 4.5 9.5 11.5 9.5 11.5 14 4.5 14 Z"},
    {Icon::page, "M 3.5 1.5 9.5 1.5 12.5 4.5 12.5 14.5 3.5 14.5 Z"},
    {Icon::pages, "M 2.5 2.5 13.5 2.5 13.5 13.5 2.5 13.5 Z M 8 2.5 8 13.5 M 2.5 8 13.5 8"},
    {Icon::plainEnd, "M 1 8 15 8"},
    {Icon::arrowEnd, "M 1 8 14 8 M 9 4 14 8 9 12"},
    {Icon::doubleArrowEnd, "M 1 8 14 8 M 9 4 14 8 9 12 M 4.5 4 9.5 8 4.5 12"},
    {Icon::filledArrowEnd, "M 1 8 9 8", "M 9 4.5 14 8 9 11.5 Z"},
    {Icon::filledDoubleArrowEnd, "M 1 8 4 8", "M 9.5 4.5 14 8 9.5 11.5 Z M 4 4.5 8.5 8 4 11.5 Z"},
    {Icon::blankArrowEnd, "M 1 8 7.5 8 M 7.5 4 14 8 7.5 12 Z"},
    {Icon::rhombEnd, "M 1 8 6 8 M 6 8 10.2 4 14.4 8 10.2 12 Z"},
    {Icon::filledRhombEnd, "M 1 8 6 8", "M 6 8 10.2 4 14.4 8 10.2 12 Z"},
    {Icon::arrowStart, "M 1 8 15 8 M 2 4 7 8 2 12"},
    {Icon::doubleArrowStart, "M 1 8 15 8 M 2 4 7 8 2 12 M 6.5 4 11.5 8 6.5 12"},
    {Icon::filledArrowStart, "M 7 8 15 8", "M 2 4.5 7 8 2 11.5 Z"},
    {Icon::filledDoubleArrowStart, "M 11 8 15 8",
     "M 2 4.5 6.5 8 2 11.5 Z M 7.5 4.5 12 8 7.5 11.5 Z"},
    {Icon::blankArrowStart, "M 8.5 8 15 8 M 2 4 8.5 8 2 12 Z"},
    {Icon::rhombStart, "M 10 8 15 8 M 10 8 5.8 4 1.6 8 5.8 12 Z"},
    {Icon::filledRhombStart, "M 10 8 15 8", "M 10 8 5.8 4 1.6 8 5.8 12 Z"},
    {Icon::semiCircleStart, "M 6 8 15 8 M A 2 8 4 270 180"},
    {Icon::doubleSemiCircleStart, "M 11 8 15 8 M A 2 8 4 270 180 M A 7 8 4 270 180"},
    {Icon::filledSemiCircleStart, "M 6 8 15 8", "M A 2 8 3.6 270 180 Z"},
    {Icon::filledDoubleSemiCircleStart, "M 11 8 15 8",
     "M A 2 8 3.6 270 180 Z M A 7.4 8 3.6 270 180 Z"},
    {Icon::calendar,
     "M 2.5 3.5 13.5 3.5 13.5 13.5 2.5 13.5 Z M 2.5 6.5 13.5 6.5 M 5.5 2 5.5 3.5 M 10.5 2 10.5 "
     "3.5"},
    {Icon::folder, "M 1.5 3.5 6 3.5 7.5 5.5 14.5 5.5 14.5 13.5 1.5 13.5 Z"},
    {Icon::font, "M 3.5 13 8 2.5 12.5 13 M 5 9.5 11 9.5"},
    {Icon::color, "M 8 2 A 8 9.8 4.2 330 240 Z"},
};
static_assert(std::size(kDrawings) == kIconCount);
static_assert(std::ranges::is_sorted(kDrawings, {}, &Drawing::icon));

// Things that look the same in all languages, and sides that are meant as the user sees them.
constexpr Icon kNeverMirrored[] = {Icon::edit,        Icon::checkAll,   Icon::zoomIn,
                                   Icon::zoomOut,     Icon::insertLeft, Icon::insertRight,
                                   Icon::originalSize};

platform::Path pathOf(const char* figures) {
  platform::Path path;
  std::istringstream words(figures);
  words.imbue(std::locale::classic());
  for (char letter; words >> letter; words.clear()) {
    std::vector<double> numbers;
    for (double number; words >> number;) numbers.push_back(number);
    if (letter == 'M') {
      std::vector<platform::PointF> points;
      for (std::size_t at = 0; at < numbers.size(); at += 2)
        points.push_back({numbers[at], numbers[at + 1]});
      path.startFigure();
      path.addLines(points);
    } else if (letter == 'Z') {
      path.closeFigure();
    } else {
      const double radius = numbers[2];
      const platform::RectF box{numbers[0] - radius, numbers[1] - radius, 2 * radius, 2 * radius};
      letter == 'O' ? path.addEllipse(box) : path.addArc(box, numbers[3], numbers[4]);
    }
  }
  return path;
}

struct IconPaths {
  platform::Path lines, areas;
};

const IconPaths& pathsOf(Icon icon) {
  static const std::vector<IconPaths>& all = [] {
    auto& paths = *new std::vector<IconPaths>;
    for (const Drawing& one : kDrawings) paths.push_back({pathOf(one.lines), pathOf(one.areas)});
    return std::ref(paths);
  }();
  return all.at(static_cast<int>(icon));
}

class IconButton final : public Button {
 public:
  IconButton(std::function<Icon()> icon, TextView tip, std::function<void()> act,
             std::function<bool()> isDown = {})
      : icon_(std::move(icon)), isDown_(std::move(isDown)) {
    toolTip = tip;
    action = [this, act] {
      act();
      if (isDown_) changed();
    };
  }

  Size naturalSize() const override { return {theme().fieldHeight(), theme().fieldHeight()}; }

 private:
  void paint(Graphics& graphics) override {
    const bool isDown = isDown_ && isDown_(), enabled = isEnabled();
    if (isDown || looksPressed()) {
      theme().drawBox(graphics, area(), enabled ? Theme::kSelection : Theme::kPanel,
                      enabled ? Theme::kAccent : Theme::kLines);
    } else if (enabled && isHovered()) {
      theme().drawBox(graphics, area(), Theme::kPanel, Theme::kFieldLines);
    } else if (isDown_) {
      theme().drawBox(graphics, area(), 0, Theme::kLines);
    }
    if (hasFocus()) theme().drawFocusRing(graphics, area());
    drawIcon(graphics, *this, icon_(), area(), textStyle().color);
  }

  std::function<Icon()> icon_;
  std::function<bool()> isDown_;
};

}  // namespace

void drawIcon(Graphics& graphics, const Control& on, Icon icon, const Rect& box, Argb color) {
  const int side = on.theme().iconSize();
  const platform::SavedState saved(graphics);
  if (on.isMirrored() && std::ranges::count(kNeverMirrored, icon) == 0) {
    graphics.mirror(toRectF(box));
  }
  graphics.setSmoothing(true);
  graphics.translate(box.x + (box.width - side) / 2 - 0.5, box.y + (box.height - side) / 2 - 0.5);
  graphics.scale(side / 16.0, side / 16.0);
  const auto& [lines, areas] = pathsOf(icon);
  const platform::Pen pen{color, 1.3, platform::Cap::round, platform::Cap::round};
  graphics.drawPath(pen, lines);
  graphics.drawPath(pen, areas);
  graphics.fillPath(platform::Brush(color), areas);
}

Layout iconButton(Icon icon, TextView toolTip, std::function<void()> action) {
  return iconButton([icon] { return icon; }, toolTip, std::move(action));
}

Layout iconButton(std::function<Icon()> icon, TextView toolTip, std::function<void()> action) {
  return std::make_shared<IconButton>(std::move(icon), toolTip, std::move(action));
}

Layout iconToggle(Icon icon, TextView toolTip, Value<bool> isDown) {
  return std::make_shared<IconButton>([icon] { return icon; }, toolTip,
                                      [isDown] { isDown.set(!isDown.get()); }, isDown.get);
}

}  // namespace controls
