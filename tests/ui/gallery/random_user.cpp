#include "ui/gallery/random_user.h"

#include "support/controls/gallery.h"
#include "support/ui/cells.h"
#include "ui/elements/base/element_grid.h"

namespace gallery {
namespace {

using namespace controls;
using Kind = Input::Kind;

constexpr Key kKeys[] = {
    Key::tab,    Key::tab,   Key::tab,   Key::left,   Key::right,    Key::up,        Key::down,
    Key::down,   Key::home,  Key::end,   Key::pageUp, Key::pageDown, Key::backspace, Key::remove,
    Key::insert, Key::space, Key::enter, Key::escape, Key::f1,       Key::f2,        Key::f4};

constexpr TextView kTexts[] = {
    u"0",  u"1",  u"7",      u"-1",         u"2.5",        u"99999999999", u"1e999", u"1-3",
    u" ",  u"a",  u"%s%n",   u"&",          u",",          u"\"",          u"..",    u"/",
    u"\\", u"\n", u"\xD83D", u"\U0001F600", u"31.02.2027", u"\u05D0\u05D1"};

}  // namespace

RandomUser::RandomUser(Desktop& desktop, int inputs, unsigned seed)
    : desktop_(desktop), left_(inputs), random_(seed) {
  desktop_.now = [this] { return now_; };
  desktop_.source = [this](auto) { return next(); };
}

RandomUser::~RandomUser() {
  desktop_.now = Desktop::Clock::now;
  desktop_.source = nullptr;
}

Point RandomUser::somewhere() {
  std::vector<Control*> targets = desktop_.windows().back()->descendants();
  std::erase_if(targets, [](const Control* one) { return !one->isShown() || one->area().empty(); });
  const Rect area = below(10) == 0
                        ? inset({0, 0, desktop_.size.width, desktop_.size.height}, -50, -50)
                        : targets[below(targets.size())]->boundsOnDesktop();
  return {area.x + below(area.width), area.y + below(area.height)};
}

Modifiers RandomUser::someModifiers() { return {below(6) == 0, below(8) == 0, below(12) == 0}; }

std::deque<Input> RandomUser::someGesture() {
  const Point at = somewhere(), to = somewhere();
  const Modifiers held = someModifiers();
  const Key key = kKeys[below(std::size(kKeys))];
  const Key letter = keyOf(static_cast<char>('A' + below(26)));
  const Input press{Kind::press, at, held}, release{Kind::release, at, held};
  const std::deque<Input> stroke{{Kind::keyDown, {}, held, key}, {Kind::keyUp, {}, held, key}};
  const std::deque<Input> typing{
      {.kind = Kind::text, .text = Text(kTexts[below(std::size(kTexts))])}};
  const std::deque<Input> gestures[] = {
      {press, release},
      {press, release},
      {press, release, {Kind::doubleClick, at}, release},
      {press, {Kind::move, to}, {Kind::release, to}},
      {{Kind::move, at}, {Kind::idle}},
      {{.kind = Kind::wheel, .at = at, .notches = below(9) - 4}},
      // One half of a click, as when a message is lost.
      {below(3) == 0   ? Input{Kind::rightClick, at}
       : below(2) == 0 ? press
                       : release},
      {{Kind::keyDown, {}, {.alt = true}, letter}},
      {{Kind::keyDown, {}, {.control = true}, keyOf("ACVX"[below(4)])}},
      stroke,
      stroke,
      stroke,
      typing,
      typing,
  };
  return gestures[below(std::size(gestures))];
}

void RandomUser::fillSomeCell() {
  std::vector<ui::RyAssignmentDialogGridCtrl*> grids;
  for (Control* const one : desktop_.windows().back()->descendants()) {
    auto* const grid = dynamic_cast<ui::RyAssignmentDialogGridCtrl*>(one);
    if (grid && grid->isShown() && grid->getNoOfRows() > 0) grids.push_back(grid);
  }
  if (grids.empty()) return;
  ui::RyAssignmentDialogGridCtrl& grid = *grids[below(grids.size())];
  const ui::CellPosition cell{below(grid.getNoOfColumns()), below(grid.getNoOfRows())};
  const std::vector<ui::CellContent> others = support::otherContents(grid.cellAt(cell));
  if (!others.empty()) grid.take(cell, others[below(others.size())]);
}

std::optional<Input> RandomUser::next() {
  if (left_ == 0) return {};
  if (--left_ % 50 == 0) support::pictureOf(*desktop_.windows().back());
  if (gesture_.empty()) gesture_ = someGesture();
  const Input input = gesture_.front();
  gesture_.pop_front();
  if (input.kind == Kind::idle) now_ += Desktop::kToolTipDelay;
  return input;
}

}  // namespace gallery
