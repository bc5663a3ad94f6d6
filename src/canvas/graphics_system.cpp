/*
 * Resolves colour indices to colours and works out the size of a screen pixel for one client.
 * Lookups first normalise the index with Color::fromCaller, then branch by its range: temporary
 * colours lie in a map of this system, direct ones carry their colour in the index, the rest are
 * slots of the palette. Palette and print colours sit behind one shared pointer, which
 * sharePalette can exchange for that of other clients. The pixel size is shared with the base
 * system in the same way.
 */
#include "canvas/graphics_system.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <string>

#include "foundation/core/error.h"
#include "foundation/time/base_system.h"
#include "platform/graphics/display.h"
#include "platform/graphics/text/text_layout.h"

namespace canvas {
namespace {

// Indices past the end share the last slot: 5000 becomes 1023. Negative ones must be sorted out
// before, as the cast would make them huge.
std::size_t slotOf(std::int32_t index) {
  return static_cast<std::size_t>(std::min(index, KlTGISystem::maximumColors - 1));
}

template <class Table>
void put(Table& table, std::int32_t index, KlColor color) {
  const std::size_t slot = slotOf(index);
  // Slots skipped by growing stay empty and count as free in findOrAddColor: index 20 in a table
  // of 16 leaves 16 to 19 open.
  if (slot >= table.size()) table.resize(slot + 1);
  table[slot] = color;
}

Factors pixelSizeOf(int screenDiagonal) {
  using platform::display;
  Factors size;
  if (screenDiagonal > 0) {
    // A diagonal of 17 gives a width of 320 mm and a height of 240 mm. On 768 rows that is 31.25
    // units for each pixel, in both directions.
    const int width = static_cast<int>(std::floor(screenDiagonal * 18.81632 + 0.5));
    size.x = size.y = (width * 3 / 4) * 100.0 / display.pixels.height;
  } else if (screenDiagonal == 0) {
    size = {display.millimetres.width * 100.0 / display.pixels.width,
            display.millimetres.height * 100.0 / display.pixels.height};
  } else {
    // An inch has 2540 units, so −96 means 26.46 units for each pixel.
    size.x = size.y = 2540.0 / (screenDiagonal == -1 ? display.dpi : -screenDiagonal);
  }
  // Sizes from 10 units on lose their fraction, 26.46 becoming 26; finer pixels keep it.
  if (size.x >= 10) size.x = std::floor(size.x);
  if (size.y >= 10) size.y = std::floor(size.y);
  return size;
}

}  // namespace

// Lives as long as one of the clients that share it.
struct KlTGISystem::SharedPalette {
  std::mutex mutex;
  std::weak_ptr<Palette> palette;

  static SharedPalette& ofProcess() {
    // Never destroyed, so the mutex stays usable for systems that are still at work while the
    // process ends.
    static SharedPalette& instance = *new SharedPalette;
    return instance;
  }
};

// The pixel size is computed from screenDiagonal_, which must stay declared before pixelSize_ to
// have its value by then.
KlTGISystem::KlTGISystem()
    : palette_(std::make_shared<Palette>()),
      pixelSize_(std::make_shared<Factors>(pixelSizeOf(screenDiagonal_))),
      measuringLayout_(std::make_unique<platform::TextLayout>()) {
  for (int number = 0; number <= Color::lightGrey; ++number) {
    palette_->colors.emplace_back(KlColor::standard(number));
  }
}

// Defined here because the header only declares TextLayout, and its unique_ptr needs the whole
// type to delete it.
KlTGISystem::~KlTGISystem() noexcept = default;

KlTGISystem& KlTGISystem::of(foundation::KlSystem* system) {
  auto* const found =
      dynamic_cast<KlTGISystem*>(system ? system->getSubsystemObj(classId) : nullptr);
  if (!found) foundation::fail(Result::wrongClass, system, "KlTGISystem::of: no graphics system");
  return *found;
}

foundation::KlSystem* KlTGISystem::getSubsystemObj(foundation::ClassId id) {
  if (id == classId) return this;
  return id == foundation::KlBaseSystem::classId ? baseSystem_ : nullptr;
}

void KlTGISystem::setSubsystemObj(foundation::KlSystem* system) {
  auto* const base = dynamic_cast<foundation::KlBaseSystem*>(system);
  if (!base) return;
  baseSystem_ = base;
  // The function holds a share of the pixel size, not this system, so it stays valid after the
  // system is gone and sees later changes.
  base->pixelHeight = [size = pixelSize_] { return size->y; };
}

KlColor KlTGISystem::getColorAtIndex(std::int32_t index) const {
  index = Color::fromCaller(index);
  if (index < 0) {
    const auto found = temporaryColors_.find(index);
    return found == temporaryColors_.end() ? KlColor() : found->second;
  }
  if (index >= Color::firstDirect) return KlColor(Color::argbOfDirect(index));
  const Table& colors = palette_->colors;
  const std::size_t slot = slotOf(index);
  if (slot < colors.size() && colors[slot]) return *colors[slot];
  // The table has a first slot from the constructor on, and nothing here shrinks it, so front() is
  // valid.
  if (lenientColorLookup_) return colors.front().value_or(KlColor());
  foundation::fail(Result::noSuchColor, this,
                   "KlTGISystem::getColorAtIndex: " + std::to_string(index) + " not defined!");
}

void KlTGISystem::setColorAtIndex(std::int32_t index, KlColor color) {
  index = Color::fromCaller(index);
  // A direct index is its own colour and has nothing to store. Indices between −1 and the first
  // temporary one also change nothing.
  if (index >= Color::firstDirect) return;
  if (index >= 0) {
    put(palette_->colors, index, color);
  } else if (index <= Color::firstTemporary) {
    temporaryColors_[index] = color;
  }
}

std::size_t KlTGISystem::getPaletteSize() const { return palette_->colors.size(); }

std::int32_t KlTGISystem::findOrAddColor(KlColor color, std::int32_t start) {
  const Table& colors = palette_->colors;
  const auto from = static_cast<std::size_t>(std::max(start, 0));
  const auto place = [&](const auto& found) {
    return static_cast<std::int32_t>(found - colors.begin());
  };
  if (from < colors.size()) {
    const auto begin = colors.begin() + static_cast<std::ptrdiff_t>(from);
    const auto same = std::find(begin, colors.end(), color);
    if (same != colors.end()) return place(same);
    // Only slots from `start` on are considered; free ones below it are not used, even when the
    // answer is then a direct colour.
    const auto free = std::find(begin, colors.end(), std::nullopt);
    if (free != colors.end()) {
      const std::int32_t index = place(free);
      setColorAtIndex(index, color);
      return index;
    }
  }
  // A start beyond the table leaves a gap: with 16 colours and start 100 the new colour gets index
  // 100, and 16 to 99 stay free.
  const std::size_t end = std::max(from, colors.size());
  if (end < maximumColors) {
    setColorAtIndex(static_cast<std::int32_t>(end), color);
    return static_cast<std::int32_t>(end);
  }
  return Color::direct(color.getARGBValue());
}

std::optional<KlColor> KlTGISystem::getPrintColorAtIndex(std::int32_t index) const {
  index = Color::fromCaller(index);
  if (index < 0) return std::nullopt;
  if (index >= Color::firstDirect) return KlColor(Color::argbOfDirect(index));
  const Table& printColors = palette_->printColors;
  const std::size_t slot = slotOf(index);
  if (usesPrintColors_ && slot < printColors.size() && printColors[slot]) return printColors[slot];
  // An undefined palette index becomes an empty answer instead of an error. With lenient lookup
  // the first colour comes back instead.
  try {
    return getColorAtIndex(index);
  } catch (const foundation::KlError&) {
    return std::nullopt;
  }
}

void KlTGISystem::setPrintColorAtIndex(std::int32_t index, KlColor color) {
  index = Color::fromCaller(index);
  if (index >= 0 && index < Color::firstDirect) put(palette_->printColors, index, color);
}

std::int32_t KlTGISystem::findPrintColor(KlColor color) const {
  // Searches the print table even while usesPrintColors_ is off.
  const Table& colors = palette_->printColors;
  const auto found = std::find(colors.begin(), colors.end(), color);
  return found == colors.end() ? -1 : static_cast<std::int32_t>(found - colors.begin());
}

void KlTGISystem::sharePalette(std::int32_t id) {
  if (id == 0 || id == sharingId_) return;
  sharingId_ = id;
  SharedPalette& shared = SharedPalette::ofProcess();
  const std::lock_guard lock(shared.mutex);
  // A palette whose last client has gone can no longer be locked, and this client's own becomes
  // the shared one. Otherwise its own is given up, and indices handed out before now refer to the
  // joined palette. The mutex guards this exchange, not the colours.
  if (const std::shared_ptr<Palette> palette = shared.palette.lock()) {
    palette_ = palette;
  } else {
    shared.palette = palette_;
  }
}

// Overwrites the shared value in place; a new pointer would leave the base system with the old
// size.
void KlTGISystem::setScreenDiagonal(std::int8_t inches) {
  if (inches == screenDiagonal_) return;
  screenDiagonal_ = inches;
  *pixelSize_ = pixelSizeOf(inches);
}

}  // namespace canvas
