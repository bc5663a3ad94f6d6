#pragma once

#include <concepts>
#include <utility>

#include "platform/ui/controls/control.h"

// A dialog describes its content, and holds no coordinate:
//
//   column(check(u"&Title", value(showsTitle_)),
//          row(edit(value(title_)).grow(), button(u"Font ...", [this] { editFont(); }))
//              .enabledIf([this] { return showsTitle_; }))
//
// Each item has a natural size, a hidden one leaves no gap, and their order is that of the Tab key.
// Where the screen is too narrow for a row, its last items go on below.
// The header of each control has the function that describes one.
namespace controls {

class Layout {
 public:
  template <std::derived_from<Control> Kind>
  Layout(std::shared_ptr<Kind> control) : control_(std::move(control)) {}

  // In a row it gets wider, in a column higher, and so do the rows and columns around it where they
  // have room. Across a column all items but buttons are as wide as the widest.
  Layout grow() const { return with(&Control::grows, true); }
  Layout enabledIf(std::function<bool()> holds) const { return with(&Control::enabledIf, holds); }
  Layout shownIf(std::function<bool()> holds) const { return with(&Control::shownIf, holds); }
  Layout onChange(std::function<void()> action) const { return with(&Control::onChange, action); }
  Layout toolTip(TextView text) const { return with(&Control::toolTip, text); }
  Layout keys(TextView names) const { return with(&Control::keys, names); }
  Layout suppliedAs(int id) const { return with(&Control::suppliedId, id); }

  const std::shared_ptr<Control>& control() const { return control_; }

 private:
  Layout with(auto Control::*member, auto value) const {
    (*control_).*member = std::move(value);
    return *this;
  }

  std::shared_ptr<Control> control_;
};

Layout row(std::vector<Layout> items);
Layout column(std::vector<Layout> items);
// Row by row; the columns are as wide as their widest item.
Layout table(int columns, std::vector<Layout> items);
// A bold caption over a hairline, and a column below it.
Layout group(TextView caption, std::vector<Layout> items);
// A row of small buttons, which wraps.
Layout toolbar(std::vector<Layout> items);

template <std::same_as<Layout>... Items>
Layout row(Items... items) {
  return row(std::vector<Layout>{items...});
}
template <std::same_as<Layout>... Items>
Layout column(Items... items) {
  return column(std::vector<Layout>{items...});
}
template <std::same_as<Layout>... Items>
Layout group(TextView caption, Items... items) {
  return group(caption, std::vector<Layout>{items...});
}
template <std::same_as<Layout>... Items>
Layout toolbar(Items... items) {
  return toolbar(std::vector<Layout>{items...});
}

// Labels and fields in two columns. A label is shown and enabled with its field, and takes the
// `suppliedAs` of one that has no caption.
struct FormRow {
  Text label;
  Layout field;
};
Layout form(std::vector<FormRow> rows);

// One behind the other, and below where a line is full.
std::vector<Rect> placeInLines(const std::vector<Size>& items, int widest, int gap);

Layout space();                 // takes what is left of a row or column
Layout place(Control& member);  // a grid or a preview that the dialog owns
// An area that is painted by a function. The size is meant for the usual font.
Layout sample(Size size, std::function<void(Graphics&, const Rect&)> paint);

}  // namespace controls
