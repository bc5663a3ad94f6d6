#pragma once

#include <array>

#include "app/settings/border/legend_data.h"

// The text plot: the nine boxes around a chart, with titles, pictures and the legend.
namespace app {

class RyGlobalDataHolder;
class RyTextPlotData;

enum class TextPlotContents { empty, text, graphics, legend, title, textWithGraphics };
enum class TextPlotAlignment { left, centered, right };

// One box. Its section is removed when it is written while it is empty.
class RyTextPlotEditData : public SettingsRecord {
 public:
  static constexpr int kLines = 7;

  RyTextPlotEditData(RyTextPlotData& boxes, int index);

  SettingsTable table() override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;  // marked or not
  void copy(const RyTextPlotEditData& other);

  // Whatever its size and its fonts are.
  bool isEmpty() const;

  // A word of the configuration that is no kind of contents counts as empty. Only one box shows the
  // legend, and one the title: the one that did so before becomes empty.
  TextPlotContents getContents() const;
  void setContents(TextPlotContents contents);
  TextPlotAlignment getAlignment() const;
  void setAlignment(TextPlotAlignment alignment);
  const Text& getGraphicsFile() const { return values_.graphicsFile; }
  void setGraphicsFile(TextView name) { change(values_.graphicsFile, name); }
  // The placeholder that was chosen last, such as "PAGE".
  const Text& getProjectDetails() const { return values_.projectDetails; }
  void setProjectDetails(TextView placeholder) { change(values_.projectDetails, placeholder); }

  // The largest size, in 1/100 mm; 0 is no limit.
  int getObjectWidth() const { return values_.width; }
  void setObjectWidth(int width) { change(values_.width, width); }
  int getObjectHeight() const { return values_.height; }
  void setObjectHeight(int height) { change(values_.height, height); }

  // A line that doesn't exist has no text and no font, and isn't changed. Placeholders such as
  // "&[Current page]" are replaced by the holder's saved interface.
  enum class Placeholders { kept, replaced };
  Text getTextLinesText(int line, Placeholders placeholders = Placeholders::kept) const;
  void changeTextLinesText(int line, TextView text);
  RyFontData* getFontData(int line);

 private:
  struct Values {
    Text contents, alignment, projectDetails, graphicsFile;
    int width = 0;
    int height = 0;
    std::array<Text, kLines> lines;
    std::array<RyFontData, kLines> fonts;
  };

  RyTextPlotData& boxes_;
  Text section_;
  Values values_;
};

// All nine, and the settings of the legends.
class RyTextPlotData : public SettingsRecord {
 public:
  static constexpr int kBoxes = 9;  // three above the chart, then two rows below it

  explicit RyTextPlotData(RyGlobalDataHolder& owner);
  RyTextPlotData(const RyTextPlotData&) = delete;
  RyTextPlotData& operator=(const RyTextPlotData&) = delete;

  // With the boxes and the legend of the Gantt chart.
  SettingsTable table() override;
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;  // marked or not
  void copy(const RyTextPlotData& other);
  bool hasSameValues(const RyTextPlotData& other) const;
  // For a copy that is edited: see RyAttribute::followChanges.
  void followChanges(const RyTextPlotData& former, const RyTextPlotData& present);

  // Older configurations show the legend as a component of the chart. Unless a box shows it, the
  // one at the bottom left takes its place, also in the owner's configuration.
  void migrateLegendComponent(RyLayoutAttributesData& layout);

  RyGlobalDataHolder& getGlobalDataHolder() const { return holder_; }
  RyTextPlotEditData* getTextPlotEditData(int index);  // null for an index that is none
  int getLegendBoxIndex() const { return findBox(TextPlotContents::legend); }  // −1: none
  int getTitleBoxIndex() const { return findBox(TextPlotContents::title); }
  RyLegendData& getLegendData(ChartKind kind = ChartKind::bar);

  bool getUseBoxWidth() const { return useBoxWidth_; }
  void setUseBoxWidth(bool use) { change(useBoxWidth_, use); }
  bool getUseFillerFields() const { return useFillerFields_; }
  void setUseFillerFields(bool use) { change(useFillerFields_, use); }
  bool getVerticalSeparators() const { return verticalSeparators_; }
  void setVerticalSeparators(bool shown) { change(verticalSeparators_, shown); }

 private:
  int findBox(TextPlotContents contents) const;

  RyGlobalDataHolder& holder_;
  std::vector<RyTextPlotEditData> boxes_;
  RyLegendData barLegend_, netLegend_, treeLegend_;
  bool useBoxWidth_ = false;
  bool useFillerFields_ = false;
  bool verticalSeparators_ = true;
};

}  // namespace app
