#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "ui/names.h"

namespace app {
class RyBarChart;
struct EngineContext;
}  // namespace app

namespace ui {

class SampleChart;

// Shows elements while they are edited, as the chart would show them. Each picture is made anew,
// from copies of the working copies and in a chart of its own: nobody has to tell of a change, and
// no element, record or other chart ever notices.
class RyPreview : public Control {
 public:
  // Some pictures have parts, such as the fields of a format, that can be chosen with a click.
  std::function<int()> selected = {};  // is framed; −1 for none
  std::function<void(int part)> onSelect = {};

  Size naturalSize() const override;
  void paint(Graphics& graphics) override;
  void press(const Input& input) override;
  const char* cursorAt(Point point) const override;

 protected:
  struct Picture {
    platform::Bitmap bitmap;
    std::vector<Rect> parts = {};
  };

  explicit RyPreview(app::RyBarChart& chart) : chart_(chart) {}

  // Nothing for an empty one.
  virtual std::optional<Picture> draw(Size pixels) = 0;

  app::RyBarChart& chart() const { return chart_; }
  double pixelRatio() const { return pixelRatio_; }  // for the bitmap
  void update();  // for an input that comes without a picture before it
  int partAt(Point point) const;
  Rect placeOf(int part) const;  // in this control; empty where there is none

 private:
  std::optional<Picture> drawQuietly();

  app::RyBarChart& chart_;
  std::vector<Rect> parts_;
  double pixelRatio_ = 1;
};

// For the handlers' ways into the engine, with the sample in the place of their chart.
app::EngineContext contextOf(SampleChart& sample, app::RyBarChart& chart);

}  // namespace ui
