/*
 * Checks how a window's controls are laid out and reached by keyboard, and turns windows into PNG
 * pictures. The check compares the children of one parent at a time, collects the controls that
 * should take the focus, and strikes them off while it sends Tab to the desktop. For a picture the
 * desktop is painted, shifted, into a bitmap, which is then encoded.
 */
#include "support/controls/gallery.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/ui/controls/buttons.h"
#include "platform/utf8.h"

namespace support {
namespace {

using namespace controls;

std::string nameOf(const Control& control) {
  return '"' + platform::toUtf8(control.caption + control.toolTip) + "\" (" +
         typeid(control).name() + ')';
}

void expectChildrenApart(const Control& parent) {
  std::vector<const Control*> placed;
  for (const auto& child : parent.children()) {
    const Rect bounds = child->bounds();
    if (!child->isShown()) continue;
    const Size natural = child->naturalSize();
    // Stands before the test for empty bounds, so that a child squeezed to nothing still fails if
    // it needs room.
    EXPECT_TRUE(bounds.width >= natural.width && bounds.height >= natural.height)
        << nameOf(*child) << " is cut";
    if (bounds.empty()) continue;
    EXPECT_TRUE(intersection(bounds, parent.area()) == bounds)
        << nameOf(*child) << " leaves its parent";
    // Comparing with the earlier siblings alone reports an overlapping pair once.
    for (const Control* const other : placed) {
      EXPECT_TRUE(intersection(bounds, other->bounds()).empty())
          << nameOf(*child) << " covers " << nameOf(*other);
    }
    placed.push_back(child.get());
  }
}

}  // namespace

void expectTidy(TopWindow& window) {
  Desktop& desktop = *window.desktop();
  Control* const focus = desktop.getFocus();
  std::set<Control*> unreached;
  std::set<Key> mnemonics;
  for (Control* const control : window.descendants()) {
    if (!control->isShown()) continue;
    expectChildrenApart(*control);
    const Key mnemonic = control->takesFocusByClick() ? mnemonicOf(control->caption) : Key::none;
    // insert() has false as its second value when another control has already taken the letter.
    EXPECT_TRUE(mnemonic == Key::none || mnemonics.insert(mnemonic).second)
        << "Alt has two meanings with the letter of " << nameOf(*control);
    const auto* const button = dynamic_cast<const Button*>(control);
    const bool hasLetters = button && control->caption != u"..." && !control->caption.empty();
    EXPECT_TRUE(mnemonic != Key::none || !hasLetters || button->role != Button::Role::usual)
        << "Alt presses " << nameOf(*control) << " with no letter";
    if (control->takesFocus() && control->isEnabled()) unreached.insert(control);
  }
  constexpr int kMostTabs = 1000;  // a grid takes one for each column
  // Ends early once nothing is left; the bound ends it when Tab goes round and never reaches some
  // control.
  for (int tab = 0; tab < kMostTabs && !unreached.empty(); ++tab) {
    desktop.dispatch({.kind = Input::Kind::keyDown, .key = Key::tab});
    Control* const reached = desktop.getFocus();
    unreached.erase(reached);
    if (reached) unreached.erase(reached->parent());  // a grid may hand the focus to its editor
  }
  for (const Control* const control : unreached) ADD_FAILURE() << "Tab misses " << nameOf(*control);
  // The Tabs have moved the focus, so the window gets back the one it had.
  desktop.setFocus(focus);
}

platform::Bitmap pictureOf(TopWindow& window) {
  Desktop& desktop = *window.desktop();
  Point from{window.bounds().x, window.bounds().y}, to = from;
  // Starts at this window in the desktop's order, so that windows below it don't widen the
  // picture.
  for (auto one = std::ranges::find(desktop.windows(), &window); one != desktop.windows().end();
       ++one) {
    // Adds 12 on each side: a window at x = 100 that is 200 wide spans 88 to 312.
    const Rect bounds = inset((*one)->bounds(), -12, -12);
    from = {std::min(from.x, bounds.x), std::min(from.y, bounds.y)};
    to = {std::max(to.x, bounds.right()), std::max(to.y, bounds.bottom())};
  }
  platform::Bitmap picture(to.x - from.x, to.y - from.y, platform::Bitmap::Format::rgb);
  picture.clear(Theme::kGround);
  platform::BitmapContext context(picture);
  context.graphics()->translate(-from.x, -from.y);
  desktop.paint(*context.graphics());
  return picture;
}

void writeGalleryPicture(const platform::Bitmap& picture, const std::string& name) {
  const std::filesystem::path path = GALLERY "/" + name + ".png";
  // The name may hold a folder of its own, so the parent is taken from the whole path.
  std::filesystem::create_directories(path.parent_path());
  std::ofstream file(path, std::ios::binary);
  platform::encodeImage(picture, platform::ImageKind::png, [&](std::span<const std::byte> bytes) {
    file.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  });
  // A failed open or write stays in the stream's state, so one test after the flush catches
  // either.
  EXPECT_TRUE(file.flush()) << name;
}

}  // namespace support
