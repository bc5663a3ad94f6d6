#pragma once

#include <array>

#include "app/settings/border/text_plot_data.h"
#include "ui/controls/dialog/dialog.h"

namespace controls {
class Edit;
}

namespace ui {

// One of the boxes around a printed chart: lines of text, a picture or the legend.
class RyTextPlotEditDialog final : public KlBADialog {
 public:
  RyTextPlotEditDialog(const DialogContext& context, app::RyTextPlotData& boxes, int box);

 private:
  Layout content() override;
  bool commit() override;
  void refresh() override;

  app::RyTextPlotEditData& box() { return *edited_.getTextPlotEditData(index_); }
  bool showsText();
  bool showsPicture();

  Layout contentsGroup();
  Layout placeGroup();
  Layout pictureRow();
  Layout linesGroup();
  Layout placeholderRow();

  Value<Text> picture();
  void chooseFontOfLine();
  void chooseFontOfAllLines();
  void clearLines();
  void addPlaceholder();

  app::RyTextPlotData& boxes_;
  app::RyTextPlotData edited_;
  int index_;
  std::array<Edit*, app::RyTextPlotEditData::kLines> lines_{};
  int line_ = 0;  // that had the focus last
  Control* fontOfLine_ = nullptr;
  Control* pictureField_ = nullptr;
};

// What a box shows, in a word.
TextView contentsText(app::TextPlotContents contents);

}  // namespace ui
