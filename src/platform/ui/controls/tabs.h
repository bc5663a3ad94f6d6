#pragma once

#include <algorithm>

#include "platform/ui/controls/layout.h"

namespace controls {

struct TabPage {
  Text caption;
  Layout content;
};

// Shows one of its pages, and is as large as the largest. Left and Right on the tabs, and Control
// with Tab anywhere within, turn the page.
class Tabs final : public Control {
 public:
  explicit Tabs(const std::vector<TabPage>& pages);

  int pageCount() const { return static_cast<int>(pages_.size()); }
  int currentPage() const { return current_; }
  bool isPage(const Control& child) const { return std::ranges::count(pages_, &child) > 0; }
  void showPage(int index) { current_ = std::clamp(index, 0, pageCount() - 1); }

  Size naturalSize() const override;

 private:
  class Tab;

  int tabHeight() const { return theme().scaled(32); }
  std::vector<Rect> tabPlaces() const;  // in lines, on a narrow screen
  void turnTo(int index);

  void arrange() override;
  bool shows(const Control& child) const override;
  void reveal(Control& child) override;
  void paint(Graphics& graphics) override;
  bool keyDown(const Input& input) override;

  std::vector<Control*> tabs_;
  std::vector<Control*> pages_;
  int current_ = 0;
};

Layout tabs(const std::vector<TabPage>& pages);

}  // namespace controls
