/*
 * Shows one text per cell, each with its own placement, trimming, style or rotation. A table holds
 * the samples, and a single loop frames the room, sets the font and draws the text with the
 * sample's options. The frame shows how the text lies in its room.
 */
#include "tests/gallery/drawing_sheet/sheet.h"

namespace sheet {

std::int32_t drawTexts(KlPainter& painter, std::int32_t top) {
  Cells cells(painter, top, {2500, 1200}, "Texts");
  // Too long for one line of a cell, which is what the wrapped and trimmed samples need. Its first
  // 27 characters, "Excavate the foundation pit", serve for the shrunk one.
  constexpr std::u16string_view longText = u"Excavate the foundation pit and shore its walls";
  // Samples leave out what stays at its default. Those with a font style must still give empty
  // options, because the style comes after them.
  constexpr struct {
    const char* name;
    std::u16string_view text;
    TextOptions options = {};
    std::int32_t style = 0;
  } texts[] = {
      {"top left", u"Task 17"},
      {"top", u"Task 17", {textCentered}},
      {"top right", u"Task 17", {textRight}},
      {"left", u"Task 17", {textMiddle}},
      {"centre", u"Task 17", {textCentered | textMiddle}},
      {"right", u"Task 17", {textRight | textMiddle}},
      {"bottom left", u"Task 17", {textBottom}},
      {"bottom", u"Task 17", {textCentered | textBottom}},
      {"bottom right", u"Task 17", {textRight | textBottom}},
      {"wrapped", longText},
      {"two lines", longText, {.maximumLines = 2}},
      {"trimmed: path", longText, {textUnwrapped | textTrimPath}},
      {"trimmed: words ...", longText, {textUnwrapped | textTrimWordEllipsis}},
      {"trimmed: characters ...", longText, {textUnwrapped | textTrimCharacterEllipsis}},
      {"trimmed: words", longText, {textUnwrapped | textTrimWord}},
      {"trimmed: characters", longText, {textUnwrapped | textTrimCharacter}},
      {"shrunk to fit",
       longText.substr(0, 27),
       {.flags = textUnwrapped | textShrinks, .maximumLines = 1}},
      {"bold", u"Task 17", {}, KlFont::bold},
      {"italic", u"Task 17", {}, KlFont::italic},
      {"underlined", u"Task 17", {}, KlFont::underline},
      {"struck out", u"Task 17", {}, KlFont::strikeout},
      {"turned by 90", u"Task 17", {.rotation = 90}},
      {"turned by 270", u"Task 17", {.rotation = 270}},
  };
  for (const auto& t : texts) {
    const RectWd room = cells.next(t.name);
    // Set again for each cell, as is the font, because next() sets a font of its own to write the
    // name.
    painter.setLineAttributes({1, LineType::dotted, 0, 0, 9});
    painter.drawRectWd(room, allEdges | noFill);
    // The painter gets a plain pointer, so this owner has to live until the text is drawn.
    const auto font =
        foundation::make<KlFont>(painter.getCanvas().getSystem(), 10, 10, u"Arial", t.style);
    painter.setFont(font.get());
    painter.drawTextInRectWd(t.text, room, t.options);
  }
  return cells.bottom();
}

}  // namespace sheet
