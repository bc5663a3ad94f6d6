#pragma once

#include <string>

#include "app/views/pane_layout.h"
#include "app/views/scrolling.h"
#include "platform/graphics/bitmap.h"
#include "platform/graphics/graphics.h"

namespace app {

class RyBarView;

// Places in a picture that somebody sees: on a page, in a dialog, or as a program asks for them.
using PicturePoint = platform::Point;
using PictureArea = platform::Rect;

// A view lies from left to right. Where the chart runs from right to left, its picture is the
// mirror image of that. This is the way from the one to the other; it holds for the size that the
// view has now.
class PictureMap {
 public:
  PictureMap(int width, bool isMirrored) : width_(width), isMirrored_(isMirrored) {}
  static PictureMap of(RyBarView& view);

  bool operator==(const PictureMap&) const = default;
  bool isMirrored() const { return isMirrored_; }
  PictureMap ofPart(int width) const { return {width, isMirrored_}; }  // that counts for itself

  PicturePoint inPicture(Point ofView) const;
  PictureArea inPicture(const PixelArea& ofView) const;  // one without width stays as it is
  Point inView(PicturePoint point) const;
  PixelArea inView(const PictureArea& area) const;

  // These are the same both ways.
  int turned(int wayToTheRight) const { return isMirrored_ ? -wayToTheRight : wayToTheRight; }
  NinePoint turned(NinePoint point) const;
  ScrollRange turned(ScrollRange range, ScrollAxis axis) const;

 private:
  int width_;
  bool isMirrored_;
};

// Whether the charts of a client run from right to left.
bool isMirrored(GfClient& client);

// A black one with the view's pixel ratio, or a smaller one for a side that would get too long.
platform::Bitmap makePicture(const RyBarView& view, PixelSize size);
// The panes of a view with their scroll bars. A world view that floats over them is a window, which
// not every picture has.
enum class Windows { leftOut, shown };
platform::Bitmap paintPicture(RyBarView& view, Windows windows);
// The bytes of the file. The part lies within the picture.
std::string packPng(const platform::Bitmap& picture, const platform::Rect& part);
std::string renderPng(RyBarView& view, Windows windows);  // both

}  // namespace app
