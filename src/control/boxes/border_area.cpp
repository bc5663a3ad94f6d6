/*
 * Puts the public border box handles over the text plot data and legend data of the project.
 * BorderArea gives a handle bound to the control alone; its BorderBox turns a position into an
 * index, and a BorderBoxBinding finds the box by that index. Type, alignment, graphics file, lines
 * and fonts go to this one box. The legend properties go to the legend data instead, which doesn't
 * depend on the index, so they have the same value through any border box handle.
 */
#include "gantt/border_area.h"

#include <algorithm>

#include "app/model/document/project.h"
#include "app/settings/border/text_plot_data.h"
#include "control/base/look_properties.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

// Holds the index of the box and no pointer to it. box() asks the project's text plot data anew at
// each access, so there is no address here that has to be kept up to date.
class BorderBoxBinding : public Binding {
 public:
  BorderBoxBinding(ActXBaseControl& control, int index) : Binding(control), index_(index) {}

  RyTextPlotEditData& box() const { return *all().getTextPlotEditData(index_); }
  RyLegendData& legend() const { return all().getLegendData(); }
  // The address of the box and not of the binding, so that bindings made by separate BorderBox
  // calls for one index have the same identity.
  const void* identity() const override { return &box(); }

 private:
  RyTextPlotData& all() const { return project().getTextPlotData(); }

  // At least 0, since BorderBox makes no binding for a negative index.
  int index_;
};

// The kinds of their properties

// A public enumeration and the one behind it. What is in no pair counts as the first.
template <class Public, class Inner, std::size_t count>
struct BorderChoice {
  using Bound = BorderBoxBinding;
  Inner (RyTextPlotEditData::*get)() const;
  void (RyTextPlotEditData::*set)(Inner);
  // The order matters for the first pair only, because it is the fallback in both directions.
  std::pair<Public, Inner> pairs[count];

  Public read(Bound& bound) const {
    return find((bound.box().*get)(), &std::pair<Public, Inner>::second).first;
  }
  // A value in no pair that gets here isn't refused but stored as the first pair: an unknown box
  // type empties the box, and an unknown alignment centers it.
  void write(Bound& bound, Public value) const {
    (bound.box().*set)(find(value, &std::pair<Public, Inner>::first).second);
  }
  // side is a pointer to a member of the pair and serves as the projection of the search. With
  // &pair::second an inner value finds its public one, and with &pair::first it goes the other
  // way. The result refers into pairs.
  const auto& find(auto value, auto side) const {
    const auto found = std::ranges::find(pairs, value, side);
    return found == std::end(pairs) ? pairs[0] : *found;
  }
};

// The count has to equal the number of pairs. A smaller one doesn't compile, but a larger one
// would leave zeroed pairs at the end, which find could then match.
constexpr BorderChoice<YcBorderBoxType, TextPlotContents, 5> kBorderBoxType{
    &RyTextPlotEditData::getContents,
    &RyTextPlotEditData::setContents,
    {{YcBorderBoxType::ycBBXTNothing, TextPlotContents::empty},
     {YcBorderBoxType::ycBBXTText, TextPlotContents::text},
     {YcBorderBoxType::ycBBXTTextWithGraphics, TextPlotContents::textWithGraphics},
     {YcBorderBoxType::ycBBXTGraphics, TextPlotContents::graphics},
     {YcBorderBoxType::ycBBXTLegend, TextPlotContents::legend}}};

constexpr BorderChoice<YcBorderBoxAlignment, TextPlotAlignment, 3> kBorderBoxAlignment{
    &RyTextPlotEditData::getAlignment,
    &RyTextPlotEditData::setAlignment,
    {{YcBorderBoxAlignment::ycBBXACentered, TextPlotAlignment::centered},
     {YcBorderBoxAlignment::ycBBXALeft, TextPlotAlignment::left},
     {YcBorderBoxAlignment::ycBBXARight, TextPlotAlignment::right}}};

template <class Value>
struct LegendValue {
  using Bound = BorderBoxBinding;
  Value (RyLegendData::*get)() const;
  void (RyLegendData::*set)(Value);

  Value read(Bound& bound) const { return (bound.legend().*get)(); }
  void write(Bound& bound, Value value) const { (bound.legend().*set)(value); }
};
// Value is deduced from the getter and from the setter, and both have to give the same type. An
// int getter beside a bool setter therefore doesn't compile instead of converting silently.
template <class Value>
LegendValue(Value (RyLegendData::*)() const, void (RyLegendData::*)(Value)) -> LegendValue<Value>;

// Shared by the row count and the column count, which start at 1, whereas a margin may be 0.
constexpr Range kLegendCount{1, 1000};
constexpr Range kLegendMargin{0, 1000};

// An enumeration can hold a number that names none of its values, for instance after a cast from
// int, so the range is tested. This relies on the allowed arrangements lying side by side between
// these two.
void checkLegendArrangement(Binding&, LegendArrangement arrangement) {
  checkRange(arrangement >= LegendArrangement::fixedToRows &&
             arrangement <= LegendArrangement::fixedToRowsAndColumns);
}

// What the stored font leaves open keeps the default of TextFont: neither an empty face name nor a
// point size of 0 or less is copied. The style is always taken over.
TextFont fontOf(const KlBAFontData& stored) {
  TextFont font;
  if (!stored.getFaceName().empty()) font.Name = toUtf8(stored.getFaceName());
  if (stored.getPointSize() > 0) font.Size = stored.getPointSize();
  return withStyleBits(font, stored.getBody());
}

// A font is stored as a comma list.
void storeFont(KlBAFontData& stored, const TextFont& font) {
  // Both checks come before the first setter, so a refused font leaves the stored one as it was.
  checkRange(font.Size, 1, INT16_MAX);
  // A comma in the name would read as the end of the name in that list.
  if (font.Name.find(',') != std::string::npos) refuse<YcIllegalCharsFoundException>();
  // An empty name is replaced by the default one, which is also what fontOf reports for an empty
  // stored name. Reading back thus gives the same font either way.
  stored.setFaceName(fromUtf8(font.Name.empty() ? TextFont().Name : font.Name));
  stored.setPointSize(font.Size);
  stored.setBody(getStyleBits(font));
}

struct LegendFontValue {
  using Bound = BorderBoxBinding;
  // One getter is enough for both directions, since it returns a reference to the stored font,
  // which write changes in place.
  KlBAFontData& (RyLegendData::*get)();

  TextFont read(Bound& bound) const { return fontOf((bound.legend().*get)()); }
  void write(Bound& bound, const TextFont& font) const { storeFont((bound.legend().*get)(), font); }
};

using BorderText = Accessors<BorderBoxBinding, std::string>;

constexpr BorderText kBorderGraphicsFile{
    [](BorderBoxBinding& bound) { return toUtf8(bound.box().getGraphicsFile()); },
    [](BorderBoxBinding& bound, std::string file) { bound.box().setGraphicsFile(fromUtf8(file)); }};

constexpr BorderText kLegendTitle{
    [](BorderBoxBinding& bound) { return toUtf8(bound.legend().getLegendTitle()); },
    [](BorderBoxBinding& bound, std::string text) {
      bound.legend().setLegendTitle(fromUtf8(text));
    }};

// The line is checked before body runs, so a body may use it as an index without a test of its
// own. Lines count from 0 to kLines - 1. The return type follows body, which lets the setters pass
// one that returns nothing.
auto withLine(const YcBorderBox& handle, int line, const auto& body) {
  return call(handle, [&](BorderBoxBinding& bound) {
    checkIndex(line, 0, RyTextPlotEditData::kLines - 1);
    return body(bound.box());
  });
}

}  // namespace

YcBorderArea YcGantt::BorderArea() const {
  return call(*this, [](ActXBaseControl& control) {
    return handleFor<YcBorderArea>(std::make_shared<Binding>(control));
  });
}

YcBorderBox YcBorderArea::BorderBox(YcBorderBoxPosition position) const {
  using enum YcBorderBoxPosition;
  return call(*this, [&](Binding& area) {
    const bool isPlace = position >= ycBBXPTopLeft && position <= ycBBXPBottomBottomRight;
    // The index is the distance from the first place, so ycBBXPTopLeft gives 0 and the next
    // enumerator 1; their order has to match that of the boxes. ycBBXPLegend is no place of its
    // own but stands for the box that has the legend at the time of the call. The handle keeps
    // that index even if the legend goes to another box later.
    const int index = isPlace ? static_cast<int>(position) - static_cast<int>(ycBBXPTopLeft)
                      : position == ycBBXPLegend
                          ? area.project().getTextPlotData().getLegendBoxIndex()
                          : -1;
    // Any negative index, the -1 for an unknown position included, gives a handle that is bound to
    // nothing instead of a refusal.
    return handleFor<YcBorderBox>(
        index < 0 ? nullptr : std::make_shared<BorderBoxBinding>(area.control(), index));
  });
}

GANTT_PROPERTY(YcBorderBox, Type, YcBorderBoxType, Property{kBorderBoxType})
GANTT_PROPERTY(YcBorderBox, Alignment, YcBorderBoxAlignment, Property{kBorderBoxAlignment})
GANTT_PROPERTY(YcBorderBox, GraphicsFileName, std::string, Property{kBorderGraphicsFile})

std::string YcBorderBox::Text(int line) const {
  return toUtf8(
      withLine(*this, line, [&](RyTextPlotEditData& box) { return box.getTextLinesText(line); }));
}

void YcBorderBox::SetText(int line, const std::string& text) const {
  withLine(*this, line,
           [&](RyTextPlotEditData& box) { box.changeTextLinesText(line, fromUtf8(text)); });
}

TextFont YcBorderBox::TextFont(int line) const {
  return withLine(*this, line,
                  [&](RyTextPlotEditData& box) { return fontOf(*box.getFontData(line)); });
}

void YcBorderBox::SetTextFont(int line, const gantt::TextFont& font) const {
  withLine(*this, line, [&](RyTextPlotEditData& box) { storeFont(*box.getFontData(line), font); });
}

GANTT_PROPERTY(YcBorderBox, LegendTitle, std::string, Property{kLegendTitle})
GANTT_PROPERTY(YcBorderBox, LegendTitleVisible, bool,
               Property{LegendValue{&RyLegendData::isLegendTitleVisible,
                                    &RyLegendData::setLegendTitleVisible}})
GANTT_PROPERTY(YcBorderBox, LegendTitleFont, gantt::TextFont,
               Property{LegendFontValue{&RyLegendData::getLegendTitleFont}})
GANTT_PROPERTY(YcBorderBox, LegendFont, gantt::TextFont,
               Property{LegendFontValue{&RyLegendData::getLegendFont}})
GANTT_PROPERTY(YcBorderBox, LegendElementsArrangement, YcLegendElementsArrangement,
               Property{LegendValue{&RyLegendData::getArrangement, &RyLegendData::setArrangement},
                        checkLegendArrangement})
GANTT_PROPERTY(YcBorderBox, LegendElementsMaximumRowCount, int,
               Property{LegendValue{&RyLegendData::getMaxRows, &RyLegendData::setMaxRows},
                        kLegendCount})
GANTT_PROPERTY(YcBorderBox, LegendElementsMaximumColumnCount, int,
               Property{LegendValue{&RyLegendData::getMaxColumns, &RyLegendData::setMaxColumns},
                        kLegendCount})
GANTT_PROPERTY(YcBorderBox, LegendElementsTopMargin, int,
               Property{LegendValue{&RyLegendData::getTopMargin, &RyLegendData::setTopMargin},
                        kLegendMargin})
GANTT_PROPERTY(YcBorderBox, LegendElementsBottomMargin, int,
               Property{LegendValue{&RyLegendData::getBottomMargin, &RyLegendData::setBottomMargin},
                        kLegendMargin})

}  // namespace gantt
