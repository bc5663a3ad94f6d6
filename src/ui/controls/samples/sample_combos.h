#pragma once

#include "platform/ui/controls/combo_box.h"
#include "ui/controls/samples/layer_painter.h"

// Lists whose entries are painted samples.
namespace ui {

// What they offer unless a dialog has its own choices.
enum class NoLine { leftOut, offered };
std::vector<LineLook> usualLineTypes(NoLine noLine = NoLine::offered);
std::vector<LineLook> usualThicknesses();
std::vector<FillLook> usualPatterns();

struct LayerForms {
  bool shapes = true;
  bool line = true;
  bool symbols = true;
};
std::vector<LayerForm> usualLayerForms(LayerForms which = {});

// Of LineLook, FillLook or LayerForm. The painter must outlive them.
template <class Look>
Entries sampleEntries(RyLayerPainter& painter, std::vector<Look> looks) {
  const auto all = std::make_shared<const std::vector<Look>>(std::move(looks));
  const auto text = [&painter, all](int index) { return painter.textOf(all->at(index)); };
  const auto paint = [&painter, all](Graphics& graphics, int index, const Rect& area,
                                     const TextStyle& style) {
    painter.draw(graphics, inset(area, 0, 3), all->at(index), style);
  };
  constexpr int kWidth = 112;
  return {[all] { return static_cast<int>(all->size()); }, text, paint, kWidth};
}

// A combo box for one member of these looks:
//   sampleCombo(painter, usualPatterns(), &FillLook::pattern, value(pattern_))
template <class Look, class Member>
Layout sampleCombo(RyLayerPainter& painter, const std::vector<Look>& looks, Member Look::*member,
                   Value<Member> value) {
  std::vector<Choice<Member>> choices;
  for (const Look& look : looks) choices.push_back({{}, look.*member});
  return combo(sampleEntries(painter, looks), indexAmong(std::move(value), choices));
}

// One for the whole look.
template <class Look>
Layout sampleCombo(RyLayerPainter& painter, const std::vector<Look>& looks, Value<Look> value) {
  std::vector<Choice<Look>> choices;
  for (const Look& look : looks) choices.push_back({{}, look});
  return combo(sampleEntries(painter, looks), indexAmong(std::move(value), choices));
}

// A framed sample of one line.
Layout linePreview(RyLayerPainter& painter, std::function<LineLook()> line);

}  // namespace ui
