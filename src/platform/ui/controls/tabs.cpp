/*
 * Lays out a row of tabs with pages below it, of which the one at `current_` is shown. `tabs_` and
 * `pages_` run in parallel, so one index serves both. Keys and clicks go through `turnTo`, which
 * changes the page and moves the focus to its tab, while `showPage` and `reveal` leave the focus
 * alone. There must be at least one page, since the sizes are taken from the last tab and the page
 * count is a divisor.
 */
#include "platform/ui/controls/tabs.h"

#include <algorithm>

namespace controls {

// One tab, which keeps only its index and asks its `Tabs` whether it is the current one, so no
// second state has to be kept in step.
class Tabs::Tab final : public Control {
 public:
  Tab(Tabs& tabs, int index) : tabs_(tabs), index_(index) {}

  Size naturalSize() const override {
    // Measured in bold even while it is not current, so that the row does not shift when the page
    // turns.
    return {measureText(plainCaption(caption), theme().bold).width + theme().scaled(24),
            tabs_.tabHeight()};
  }

 private:
  bool isCurrent() const { return tabs_.current_ == index_; }
  // Only the current tab offers itself for the focus, which makes the row a single stop.
  bool takesFocus() const override { return isCurrent(); }
  bool takesFocusByClick() const override { return true; }
  void activate() override { tabs_.turnTo(index_); }
  void press(const Input&) override { activate(); }

  bool keyDown(const Input& input) override {
    if (input.key != Key::left && input.key != Key::right) return false;
    // In a mirrored row the next tab lies to the left, so there Left adds one and Right takes one
    // away.
    tabs_.turnTo(index_ + ((input.key == Key::right) != isMirrored() ? 1 : -1));
    return true;
  }

  void paint(Graphics& graphics) override {
    if (hasFocus() || isHovered()) {
      theme().drawBox(graphics, inset(area(), 0, 3), hasFocus() ? Theme::kSelection : Theme::kPanel,
                      0);
    }
    TextStyle style = textStyle(Align::center);
    if (isCurrent()) {
      style.font = theme().bold;
      fill(graphics, {0, bounds().height - 2, bounds().width, 2}, Theme::kAccent);
    }
    drawCaption(graphics, caption, area(), style);
  }

  Tabs& tabs_;
  int index_;
};

Tabs::Tabs(const std::vector<TabPage>& pages) {
  for (const TabPage& page : pages) {
    // The count of tabs so far is this one's index, so it must be read before the tab is appended.
    const auto tab = std::make_shared<Tab>(*this, static_cast<int>(tabs_.size()));
    tab->caption = page.caption;
    tabs_.push_back(tab.get());
    add(tab);
  }
  for (const TabPage& page : pages) {
    pages_.push_back(page.content.control().get());
    add(page.content.control());
  }
}

std::vector<Rect> Tabs::tabPlaces() const {
  std::vector<Size> sizes;
  for (const Control* const tab : tabs_) sizes.push_back(tab->naturalSize());
  return placeInLines(sizes, widest(), 0);
}

Size Tabs::naturalSize() const {
  Size all;
  for (const Control* const page : pages_) {
    const Size size = page->naturalSize();
    all = {std::max(all.width, size.width), std::max(all.height, size.height)};
  }
  const std::vector<Rect> tabs = tabPlaces();
  // The row of tabs may be wider than the largest page.
  for (const Rect& tab : tabs) all.width = std::max(all.width, tab.right());
  return {all.width, tabs.back().bottom() + theme().margin() + all.height};
}

void Tabs::arrange() {
  const std::vector<Rect> places = tabPlaces();
  for (std::size_t index = 0; index < tabs_.size(); ++index)
    tabs_[index]->setBounds(mirrored(places[index]));
  const int top = places.back().bottom() + theme().margin();
  // The hidden pages get their bounds as well, so turning to one needs no new layout.
  for (Control* const page : pages_)
    page->setBounds({0, top, bounds().width, bounds().height - top});
}

bool Tabs::shows(const Control& child) const {
  return &child == pages_[current_] || std::ranges::count(tabs_, &child);
}

void Tabs::reveal(Control& child) {
  // A child that is not found is a tab, and the page stays.
  const auto page = std::ranges::find(pages_, &child);
  if (page != pages_.end()) current_ = static_cast<int>(page - pages_.begin());
}

void Tabs::turnTo(int index) {
  // Wraps at both ends: of three pages, -1 gives 2 and 3 gives 0. The page changes before the
  // focus moves, because a tab takes the focus only once it is current.
  showPage((index + pageCount()) % pageCount());
  tabs_[current_]->focus();
}

bool Tabs::keyDown(const Input& input) {
  if (!input.held.control) return false;
  const bool back = input.key == Key::pageUp || (input.key == Key::tab && input.held.shift);
  if (!back && input.key != Key::pageDown && input.key != Key::tab) return false;
  turnTo(current_ + (back ? -1 : 1));
  return true;
}

void Tabs::paint(Graphics& graphics) {
  const int bottom = tabs_.back()->bounds().bottom();
  fill(graphics, {0, bottom - 1, bounds().width, 1}, Theme::kLines);
}

Layout tabs(const std::vector<TabPage>& pages) { return std::make_shared<Tabs>(pages); }

}  // namespace controls
