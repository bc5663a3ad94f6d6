/*
 * Keeps the boxes around a chart and their legends in step with the configuration, and merges
 * edited copies. Each box binds its values to a section of its own, while the owning record holds
 * the boxes, three common switches and one legend record per chart kind. Reading, writing, copying
 * and comparing cover the boxes and the bar legend. Comparing and merging work on the texts that
 * the settings tables format, so a key that is added to a table takes part without further code.
 * That the legend and the title appear in one box at most is kept by setContents, which reaches
 * the other boxes through the owner.
 */
#include "app/settings/border/text_plot_data.h"

#include <algorithm>

#include "app/data/interface.h"
#include "app/settings/global_data.h"
#include "app/settings/keywords.h"
#include "app/settings/layout_attributes.h"

namespace app {
namespace {

constexpr Keyword<TextPlotContents> kBoxContents[] = {
    {TextPlotContents::empty, u"EMPTY"},
    {TextPlotContents::text, u"TEXT"},
    {TextPlotContents::graphics, u"GRAPHICS"},
    {TextPlotContents::legend, u"LEGEND"},
    {TextPlotContents::title, u"TITLE"},
    {TextPlotContents::textWithGraphics, u"TEXTWITHGRAPHICS"},
};

constexpr Keyword<TextPlotAlignment> kBoxAlignments[] = {
    {TextPlotAlignment::left, u"LEFT"},
    {TextPlotAlignment::centered, u"CENTERED"},
    {TextPlotAlignment::right, u"RIGHT"},
};

// These defaults serve twice: table() fills in missing keys with them, and isEmpty() recognises
// them. A box without a section therefore reads as empty.
constexpr TextView kNoContents = wordOf(kBoxContents, TextPlotContents::empty);
constexpr TextView kDefaultAlignment = wordOf(kBoxAlignments, TextPlotAlignment::centered);
constexpr TextView kDefaultPlaceholder = u"SYSTEM_DATE";
// Counted from 0, so this is the first box of the last row of three, and its section is
// "TextPlotBox7".
constexpr int kBottomLeftBox = 6;

constexpr bool isShownOnce(TextPlotContents contents) {
  return contents == TextPlotContents::legend || contents == TextPlotContents::title;
}

constexpr bool isBoxLine(int line) { return line >= 0 && line < RyTextPlotEditData::kLines; }

// The value keeps a reference to the word, so it must not outlive the box. "legend" in a
// configuration is stored as "LEGEND" and so matches the words of kBoxContents.
SettingValue asCapitals(Text& word) {
  return {[&word] { return word; }, [&word](TextView read) { word = inCapitals(read); }};
}

// Nothing is written through their rows.
bool areAlike(const SettingsRecord& one, const SettingsRecord& other) {
  const SettingsTable ours = const_cast<SettingsRecord&>(one).table();
  const SettingsTable theirs = const_cast<SettingsRecord&>(other).table();
  const auto isSameValue = [](const SettingKey& a, const SettingKey& b) {
    return a.value.format() == b.value.format();
  };
  // Rows are paired by position and compared as formatted text. The section names don't count,
  // only the values.
  return std::ranges::equal(ours, theirs, [&](const auto& a, const auto& b) {
    return std::ranges::equal(a.settings, b.settings, isSameValue);
  });
}

// A three-way merge, key by key. If a width was "0" before and is "500" now, an edited record that
// still has "0" gets "500", while one that has "300" keeps it. The three records must be of the
// same kind, since rows are matched by index without a check.
void follow(SettingsRecord& edited, const SettingsRecord& before, const SettingsRecord& now) {
  const SettingsTable own = edited.table();
  const SettingsTable former = const_cast<SettingsRecord&>(before).table();
  const SettingsTable present = const_cast<SettingsRecord&>(now).table();
  for (std::size_t i = 0; i < own.size(); ++i) {
    for (std::size_t key = 0; key < own[i].settings.size(); ++key) {
      const auto textIn = [&](const SettingsTable& table) {
        return table[i].settings[key].value.format();
      };
      if (textIn(own) == textIn(former) && textIn(present) != textIn(former))
        own[i].settings[key].value.parse(textIn(present));
    }
  }
}

}  // namespace

// The index counts from 0 and the section from 1: index 0 is "TextPlotBox1".
RyTextPlotEditData::RyTextPlotEditData(RyTextPlotData& boxes, int index)
    : SettingsRecord(boxes.getOwner()),
      boxes_(boxes),
      section_(Text(kTextPlotSection) + toText(index + 1)) {}

SettingsTable RyTextPlotEditData::table() {
  std::vector<SettingKey> settings = {
      SettingKey(u"Contents", asCapitals(values_.contents)).ifMissing(kNoContents),
      SettingKey(u"Alignment", values_.alignment).ifMissing(kDefaultAlignment),
      SettingKey(u"ProjectDetails", values_.projectDetails).ifMissing(kDefaultPlaceholder),
      SettingKey(u"GraphicsFile", values_.graphicsFile).ifMissing(u""),
      SettingKey(u"ObjectWidth", values_.width).ifMissing(u"0"),
      SettingKey(u"ObjectHeight", values_.height).ifMissing(u"0"),
  };
  // Like the sections, the keys count from 1: lines[0] is "TextLine1" with "FontOfLine1".
  for (int line = 0; line < kLines; ++line) {
    const Text number = toText(line + 1);
    settings.push_back(SettingKey(u"TextLine" + number, values_.lines[line]).ifMissing(u""));
    settings.push_back(SettingKey(u"FontOfLine" + number, values_.fonts[line].asValue()));
  }
  return {{section_, std::move(settings)}};
}

void RyTextPlotEditData::writeSettings(KlBAIniFile& ini, TextView) {
  // isEmpty() ignores size and fonts, so those of an empty box go with its section and are back at
  // their defaults after the next reading.
  if (isEmpty()) {
    ini.deleteSection(section_);
  } else {
    writeAll(ini);
  }
}

// Takes over the values alone. The box keeps its section and its owner, so it stays in its place.
void RyTextPlotEditData::copy(const RyTextPlotEditData& other) { change(values_, other.values_); }

bool RyTextPlotEditData::isEmpty() const {
  const auto isDefault = [](TextView text, TextView usual) {
    return text.empty() || text == usual;
  };
  // A box set to "TEXT" isn't empty even if its lines are, and neither is one with "EMPTY" that
  // still has text in a line.
  return isDefault(values_.contents, kNoContents) &&
         isDefault(values_.alignment, kDefaultAlignment) &&
         isDefault(values_.projectDetails, kDefaultPlaceholder) && values_.graphicsFile.empty() &&
         std::ranges::all_of(values_.lines, &Text::empty);
}

TextPlotContents RyTextPlotEditData::getContents() const {
  return valueOfWord(kBoxContents, values_.contents, TextPlotContents::empty);
}

void RyTextPlotEditData::setContents(TextPlotContents contents) {
  // The loop also visits this box: if it shows the legend already, it is emptied here and set
  // again below. The inner call ends at once, since empty isn't a kind that is shown once. For
  // contents that may repeat, the loop doesn't run.
  for (int index = 0; isShownOnce(contents) && index < RyTextPlotData::kBoxes; ++index) {
    RyTextPlotEditData& box = *boxes_.getTextPlotEditData(index);
    if (box.getContents() == contents) box.setContents(TextPlotContents::empty);
  }
  change(values_.contents, wordOf(kBoxContents, contents));
}

TextPlotAlignment RyTextPlotEditData::getAlignment() const {
  return valueOfWord(kBoxAlignments, values_.alignment, TextPlotAlignment::centered);
}

void RyTextPlotEditData::setAlignment(TextPlotAlignment alignment) {
  change(values_.alignment, wordOf(kBoxAlignments, alignment));
}

Text RyTextPlotEditData::getTextLinesText(int line, Placeholders placeholders) const {
  if (!isBoxLine(line)) return {};
  const Text& text = values_.lines[line];
  const RyInterface* data = boxes_.getGlobalDataHolder().getSavedInterface();
  // Without a saved interface the placeholders stay in the text as they were typed.
  return placeholders == Placeholders::replaced && data ? data->replacePlaceholders(text) : text;
}

void RyTextPlotEditData::changeTextLinesText(int line, TextView text) {
  if (isBoxLine(line)) change(values_.lines[line], text);
}

RyFontData* RyTextPlotEditData::getFontData(int line) {
  return isBoxLine(line) ? &values_.fonts[line] : nullptr;
}

RyTextPlotData::RyTextPlotData(RyGlobalDataHolder& owner)
    : SettingsRecord(&owner),
      holder_(owner),
      barLegend_(owner, ChartKind::bar),
      netLegend_(owner, ChartKind::net),
      treeLegend_(owner, ChartKind::tree) {
  // The boxes refer back to this record, which is why it can't be copied. The vector doesn't grow
  // after this, so pointers from getTextPlotEditData stay valid as long as the record lives.
  for (int index = 0; index < kBoxes; ++index) boxes_.emplace_back(*this, index);
}

SettingsTable RyTextPlotData::table() {
  return {{kTextPlotSection,
           {
               SettingKey(u"UseBoxWidth", useBoxWidth_),
               SettingKey(u"UseFillerFields", useFillerFields_),
               SettingKey(u"VerticalSeparators", verticalSeparators_),
           }}};
}

void RyTextPlotData::readSettings(KlBAIniFile& ini, TextView) {
  SettingsRecord::readSettings(ini);
  for (RyTextPlotEditData& box : boxes_) box.readSettings(ini);
  barLegend_.readSettings(ini);

  // Of several boxes that claim the legend or the title, the first keeps it.
  for (RyTextPlotEditData& box : boxes_) {
    // Setting a box to what it shows already clears the others. If boxes 2 and 5 both claim the
    // legend, the turn of box 2 empties box 5, which is then passed over.
    if (isShownOnce(box.getContents())) box.setContents(box.getContents());
  }
}

void RyTextPlotData::writeSettings(KlBAIniFile& ini, TextView) {
  writeAll(ini);
  for (RyTextPlotEditData& box : boxes_) box.writeSettings(ini);
  barLegend_.writeSettings(ini);
}

void RyTextPlotData::copy(const RyTextPlotData& other) {
  // This goes past setContents, so the legend and the title are shown once here if they are in the
  // other record.
  for (int index = 0; index < kBoxes; ++index) boxes_[index].copy(other.boxes_[index]);
  barLegend_ = other.barLegend_;
  setUseBoxWidth(other.useBoxWidth_);
  setUseFillerFields(other.useFillerFields_);
  setVerticalSeparators(other.verticalSeparators_);
}

bool RyTextPlotData::hasSameValues(const RyTextPlotData& other) const {
  for (int index = 0; index < kBoxes; ++index) {
    if (!areAlike(boxes_[index], other.boxes_[index])) return false;
  }
  // The table of this record has just the three switches, so the boxes and the legend need
  // comparisons of their own.
  return areAlike(*this, other) && areAlike(barLegend_, other.barLegend_);
}

void RyTextPlotData::followChanges(const RyTextPlotData& former, const RyTextPlotData& present) {
  follow(*this, former, present);
  follow(barLegend_, former.barLegend_, present.barLegend_);
  for (int index = 0; index < kBoxes; ++index) {
    follow(boxes_[index], former.boxes_[index], present.boxes_[index]);
  }
  // What is shown once stands where the user has put it.
  for (int index = 0; index < kBoxes; ++index) {
    const TextPlotContents own = boxes_[index].getContents();
    if (isShownOnce(own) && own != former.boxes_[index].getContents())
      boxes_[index].setContents(own);
  }
}

void RyTextPlotData::migrateLegendComponent(RyLayoutAttributesData& layout) {
  // A second run ends here: the first has put the legend into a box and switched the component
  // off.
  if (getLegendBoxIndex() >= 0 || !layout.getBarComponentSwitch(RyBarChartComponent::Legend))
    return;
  layout.setBarComponentSwitch(RyBarChartComponent::Legend, false);
  // Replaces the kind of contents the box had; its text lines stay in the values.
  boxes_[kBottomLeftBox].setContents(TextPlotContents::legend);

  KlBAIniFile ini(holder_);
  // Both records go to the configuration together. With the layout alone, the component would be
  // off and no box would show the legend after the next reading.
  layout.writeSettings(ini);
  writeSettings(ini);
}

RyTextPlotEditData* RyTextPlotData::getTextPlotEditData(int index) {
  return index >= 0 && index < kBoxes ? &boxes_[index] : nullptr;
}

RyLegendData& RyTextPlotData::getLegendData(ChartKind kind) {
  // Any kind other than net and tree gets the bar legend.
  return kind == ChartKind::net ? netLegend_ : kind == ChartKind::tree ? treeLegend_ : barLegend_;
}

int RyTextPlotData::findBox(TextPlotContents contents) const {
  // The first match in box order; contents such as text may be in several boxes.
  const auto found = std::ranges::find(boxes_, contents, &RyTextPlotEditData::getContents);
  return found == boxes_.end() ? -1 : static_cast<int>(found - boxes_.begin());
}

}  // namespace app
