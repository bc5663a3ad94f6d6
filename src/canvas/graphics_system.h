#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "canvas/color.h"
#include "canvas/geometry.h"
#include "foundation/core/system.h"

namespace platform {
class TextLayout;
}

namespace canvas {

// What one client has set for all its drawing: the palette, the size of a screen pixel, fonts and
// directions of writing. Colour indices:
//
//   0 to 1023         the palette; larger ones stand for 1023
//   from 2^24 on      colours for which a full palette had no place: see Color::firstDirect
//   −999 to −1        no colour
//   −1000 and below   temporary colours of a drawing pass, see KlPainter::getNextTempColorIndex
//   65535             −1, as some callers keep indices in 16 bits
class KlTGISystem : public foundation::KlSystem {
  KL_CLASS(167)

 public:
  KlTGISystem();
  ~KlTGISystem() noexcept override;
  KlTGISystem(const KlTGISystem&) = delete;
  KlTGISystem& operator=(const KlTGISystem&) = delete;

  // The graphics system behind any system object. Result::wrongClass when it has none.
  static KlTGISystem& of(foundation::KlSystem* system);

  void init() override {}  // the constructor has done it all
  foundation::KlSystem* getSubsystemObj(foundation::ClassId id) override;
  // Keeps a base system, and tells it the height of a pixel.
  void setSubsystemObj(foundation::KlSystem* system) override;

  static constexpr int maximumColors = 1024;

  // Result::noSuchColor for an index of the palette that has no colour, unless lookups are lenient:
  // then the first colour stands in. No colour, and a temporary one that is not set, are
  // transparent.
  KlColor getColorAtIndex(std::int32_t index) const;
  void setColorAtIndex(std::int32_t index, KlColor color);
  std::size_t getPaletteSize() const;
  // The first index from `start` on that has this colour. A new colour takes the first free index;
  // in a full palette, none of which is ever given back, the answer is the colour itself.
  std::int32_t findOrAddColor(KlColor color, std::int32_t start = 0);
  void setLenientColorLookup(bool on) { lenientColorLookup_ = on; }

  // Printed and exported pictures take their colours from a table of their own, once callers have
  // set colours there and switched it on; else from the palette. Nothing when neither has one.
  std::optional<KlColor> getPrintColorAtIndex(std::int32_t index) const;
  void setPrintColorAtIndex(std::int32_t index, KlColor color);
  std::int32_t findPrintColor(KlColor color) const;  // −1 when there is none
  void setPrintColorsFlag(bool on) { usesPrintColors_ = on; }

  // Joins the clients that share one palette and one table of print colours; the first one gives
  // its own. 0 changes nothing. Clients that share must not change colours while others draw.
  void sharePalette(std::int32_t id);
  std::int32_t getPaletteSharing() const { return sharingId_; }

  // World units for each pixel of the screen: the scale of every served picture.
  Factors getPixelSizeWd() const { return *pixelSize_; }
  // In inches. 0 takes the display's own size, −1 its dots per inch, others below 0 so many dots.
  void setScreenDiagonal(std::int8_t inches);
  std::int8_t getScreenDiagonal() const { return screenDiagonal_; }

  // Whether charts run from right to left. As long as nobody has said it, the setting is −1.
  bool isRightToLeft() const { return rightToLeftSetting != 0 && rightToLeftSetting != -1; }
  std::int16_t rightToLeftSetting = -1;

  // 233 stands for 65001, UTF-8.
  void setCodePage(std::int32_t codePage) { codePage_ = codePage == 233 ? 65001 : codePage; }
  std::int32_t getCodePage() const { return codePage_; }

  // For measuring one text after the other: it keeps its memory.
  platform::TextLayout& measuringLayout() { return *measuringLayout_; }

  bool lineSpacingFonts = false;    // point sizes count the whole line spacing of the face
  bool exactFontHeights = false;    // heights in world units stay as given
  bool antialiasedTexts = false;    // texts get a padding at both ends
  std::int32_t cornerRadius = 240;  // of rounded rectangles that name none, in world units
  std::int8_t gradientDarkening = 80;
  std::int8_t gradientLightening = 120;

 private:
  using Table = std::vector<std::optional<KlColor>>;
  struct Palette {
    Table colors;
    Table printColors;
  };
  struct SharedPalette;

  std::shared_ptr<Palette> palette_;
  std::unordered_map<std::int32_t, KlColor> temporaryColors_;  // by their index
  bool lenientColorLookup_ = false;
  bool usesPrintColors_ = false;
  std::int32_t sharingId_ = 0;
  foundation::KlSystem* baseSystem_ = nullptr;  // not held
  std::int8_t screenDiagonal_ = 17;
  std::shared_ptr<Factors> pixelSize_;  // also known to the base system
  std::int32_t codePage_ = 1;
  const std::unique_ptr<platform::TextLayout> measuringLayout_;
};

}  // namespace canvas
