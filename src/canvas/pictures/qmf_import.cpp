/*
 * Plays a QMF picture, a text of short commands, through a painter. The constructor loads the
 * whole text, and CommandReader cuts it into commands that are views into it. The first command
 * gives the picture's extent, from which Mapping derives scale and origin for the box; Player then
 * carries out the others one after another. Pen, pattern, face, height and current point last from
 * command to command, so their order matters.
 */
#include "canvas/pictures/qmf_import.h"

#include <algorithm>
#include <charconv>
#include <string_view>
#include <vector>

#include "canvas/graphics_system.h"
#include "canvas/painter.h"
#include "foundation/archive/file_stream.h"
#include "foundation/core/code_page.h"
#include "foundation/core/error.h"
#include "foundation/core/rounding.h"
#include "platform/graphics/metafile/record_loop.h"

namespace canvas {
namespace {

using foundation::truncToInt32;

// A command and what belongs to it: 14 characters of data, and as many from each unit that
// continues it.
struct Command {
  // Code and data are views into the text of the file, which must neither change nor go away while
  // they are in use.
  std::string_view code;
  std::vector<std::string_view> data;
};

// Lines consist of units of 16 characters, of which two are the code. "*" continues a command.
class CommandReader {
 public:
  // One unit is read ahead throughout, since only the next unit tells whether a command goes on.
  explicit CommandReader(std::string_view text) : text_(text) { readUnit(); }

  // False at the end.
  bool read(Command& command) {
    if (unit_.empty()) return false;
    command.code = unit_.substr(0, 2);
    command.data.clear();
    do {
      // A unit of a single character has no data; without the min, substr would throw.
      command.data.push_back(unit_.substr(std::min<std::size_t>(2, unit_.size())));
      readUnit();
    } while (unit_.starts_with('*'));
    return true;
  }

 private:
  void readUnit() {
    constexpr std::size_t longestLine = 99;
    // Empty lines are skipped, so an empty unit_ means the end of the text.
    while (line_.empty() && !text_.empty()) {
      const std::size_t end = std::min(text_.find('\n'), text_.size());
      // Whatever goes beyond 99 characters is dropped. A line of that length gives six full units
      // and one of 3 characters; a unit never runs on into the next line.
      line_ = text_.substr(0, std::min(end, longestLine));
      text_.remove_prefix(std::min(end + 1, text_.size()));
    }
    unit_ = line_.substr(0, 16);
    line_.remove_prefix(unit_.size());
  }

  std::string_view text_;
  std::string_view line_;
  std::string_view unit_;
};

// Each number has seven characters.
std::int32_t numberAt(std::string_view data, std::size_t position) {
  // "   -120    340" holds -120 at position 0 and 340 at position 7. A position past the end gives
  // an empty view, and so 0.
  data = data.substr(std::min(position, data.size()), 7);
  // from_chars does not skip blanks itself. Where it finds no number, it leaves the 0.
  data.remove_prefix(std::min(data.find_first_not_of(' '), data.size()));
  std::int32_t number = 0;
  std::from_chars(data.data(), data.data() + data.size(), number);
  return number;
}

struct Numbers {
  explicit Numbers(std::string_view data) : a(numberAt(data, 0)), b(numberAt(data, 7)) {}
  std::int32_t a;
  std::int32_t b;
};

// The picture's own units; y grows upwards.
struct Extent {
  std::int32_t left = 0;
  std::int32_t bottom = 0;
  std::int32_t right = 0;
  std::int32_t top = 0;

  std::int32_t width() const { return right - left; }
  std::int32_t height() const { return top - bottom; }
};

// From the command that starts every file.
Extent readExtent(const Command& header) {
  // The data of the header's first unit is not used; the second holds left and bottom, the third
  // right and top. A shorter header gives an empty extent, for which play draws nothing.
  if (header.data.size() < 3) return {};
  const Numbers first(header.data[1]), second(header.data[2]);
  return {first.a, first.b, second.a, second.b};
}

// Where the points of the picture lie in the world.
class Mapping {
 public:
  // An axis without extent takes the scale of the other one.
  Mapping(const Extent& extent, const KlQmfImportFilter::Placement& placement,
          const KlCanvas& canvas)
      : extent_(extent), origin_(placement.corner) {
    const bool isWide = extent.width() != 0, isHigh = extent.height() != 0;
    if (isWide) scale_.x = ratio(placement.size.width, extent.width());
    if (isHigh) scale_.y = ratio(placement.size.height, extent.height());
    // At most one axis lacks an extent here, because play turns away pictures where both do.
    if (!isWide) scale_.x = scale_.y;
    if (!isHigh) scale_.y = scale_.x;
    if (!placement.stretched) keepProportions(canvas);
    // Comes last, since it measures the room left over with the final scales.
    align(placement);
  }

  PointWd operator()(const Numbers& point) const {
    // The distance is cut to a whole number before the origin is added, so rounding does not
    // depend on where the box stands: 2.5 becomes 2 at an origin of 100 and at one of -10. For y
    // it is measured from the top, which turns the axis round.
    return {truncToInt32(std::trunc((point.a - extent_.left) * scale_.x) + origin_.x),
            truncToInt32(std::trunc((extent_.top - point.b) * scale_.y) + origin_.y)};
  }
  Factors scale() const { return scale_; }

 private:
  // In single precision, which decides how points are rounded.
  static double ratio(std::int32_t size, std::int32_t extent) {
    return static_cast<float>(size) / static_cast<float>(extent);
  }

  void keepProportions(const KlCanvas& canvas) {
    // The smaller scale fits both ways: an extent of 1000 x 500 in a box of 2000 x 2000 gives 2
    // and 4, so 2 is used.
    scale_.x = scale_.y = std::min(scale_.x, scale_.y);
    if (canvas.has(KlCanvas::isotropicZoom)) return;
    const Factors zoom = canvas.getZooms();
    if (zoom.y > zoom.x) {
      // Evens out unequal zooms by enlarging the axis with the smaller one. With zooms of 1 and 2
      // and a scale of 3, x gets 6, and both axes come to 6 on the device.
      scale_.x = zoom.y * scale_.x / zoom.x;
    } else {
      scale_.y = zoom.x * scale_.y / zoom.y;
    }
  }

  void align(const KlQmfImportFilter::Placement& placement) {
    const std::int32_t code = placement.alignment;
    using vocabulary::NinePoint;
    // An unknown code counts as centre.
    const NinePoint point = isValid(NinePoint{code}) ? NinePoint{code} : NinePoint::center;
    const auto shift = [](std::int32_t room, double used, std::int32_t halves) {
      // With 2000 units of room, 1000 used and one half, the picture moves by 500.
      return (room - truncToInt32(used)) * halves / 2;
    };
    origin_.x += shift(placement.size.width, extent_.width() * scale_.x, columnOf(point));
    origin_.y += shift(placement.size.height, extent_.height() * scale_.y, rowOf(point));
  }

  Extent extent_;
  PointWd origin_;
  Factors scale_;
};

// Carries out single commands and holds the state between them. It keeps a reference to the
// mapping, which must outlive it, and puts the painter's earlier font back at the end.
class Player {
 public:
  Player(KlPainter& painter, const Mapping& mapping)
      : painter_(painter),
        mapping_(mapping),
        attributesBefore_(painter.saveAttributes()),
        fontBefore_(painter.getFont()) {}
  ~Player() {
    if (fontBefore_) painter_.setFont(fontBefore_.get());
  }
  Player(const Player&) = delete;
  Player& operator=(const Player&) = delete;

  void play(const Command& command) {
    // The first entry that the code starts with wins, so longer codes must stand before their own
    // beginnings: NP before N, PA before P. The entries without a method are needed too; without
    // them TV would run as T and FL as F.
    constexpr struct {
      std::string_view code;
      void (Player::*play)(const Command&);
    } commands[] = {
        {"M", &Player::move},
        {"D", &Player::drawTo},
        {"NP", &Player::setPen},
        {"N", &Player::setFace},
        {"TA", &Player::setHeight},
        {"T:", &Player::drawText},
        {"TV", nullptr},
        {"T", &Player::moveText},
        {"PA", &Player::setWidth},
        {"P", &Player::drawPolyline},
        {"FL", nullptr},
        {"FI", &Player::drawPolygon},
        {"F", &Player::setPattern},
        {"C", &Player::extendFace},
    };
    const auto found = std::ranges::find_if(
        commands, [&command](const auto& entry) { return command.code.starts_with(entry.code); });
    // Codes that match no entry are passed over.
    if (found != std::end(commands) && found->play) (this->*found->play)(command);
  }

 private:
  // When the command is continued, its last unit decides.
  void move(const Command& command) { current_ = mapping_(Numbers(command.data.back())); }

  // Each unit is one more point, so a continued command draws a chain of lines and leaves the
  // current point at its end.
  void drawTo(const Command& command) {
    for (const std::string_view data : command.data) {
      const PointWd to = mapping_(Numbers(data));
      painter_.drawLineWd(current_, to);
      current_ = to;
    }
  }

  // All but the last points, which only end the command.
  void drawPoints(const Command& command, std::size_t endMarks, std::uint32_t flags) {
    constexpr std::size_t mostPoints = 1 << 13;
    // Also keeps the subtraction below from wrapping round. A polyline of five units has three
    // points; with two units or fewer nothing is drawn.
    if (command.data.size() <= endMarks) return;
    // The limit of 8192 counts the end marks too and is checked before points are collected.
    platform::refuseAbove(mostPoints, command.data.size());
    std::vector<PointWd> points;
    for (const std::string_view data : command.data) points.push_back(mapping_(Numbers(data)));
    points.resize(points.size() - endMarks);
    painter_.drawPolylineWd(points, flags);
  }
  void drawPolyline(const Command& command) { drawPoints(command, 2, openPolyline); }
  void drawPolygon(const Command& command) { drawPoints(command, 1, 0); }

  void setPen(const Command& command) {
    constexpr std::int32_t colors[] = {8, 3, 6, 5, 7, 4, 2, 1};
    const std::int32_t pen = Numbers(command.data.back()).b;
    // Pen 2 becomes colour 3. Numbers outside 1 to 8 are taken as colours directly, and one that
    // the graphics system does not know falls back to 8.
    color_ = pen >= 1 && pen <= std::ssize(colors) ? colors[pen - 1] : pen;
    const bool known = color_ < 0 || painter_.graphicsSystem().getPrintColorAtIndex(color_);
    if (!known) color_ = colors[0];
    applyPen();
    // The fill uses the same colour, so it has to follow the pen.
    applyFill();
  }
  void setWidth(const Command& command) {
    // The file counts in tenths: 50 at a scale of 2 gives 10 world units.
    const std::int32_t world =
        truncToInt32(Numbers(command.data.back()).a * mapping_.scale().x) / 10;
    // Only up to there do the line attributes count pixels.
    constexpr std::int32_t mostPixels = 4;
    const std::int32_t pixels = painter_.getCanvas().lengthWdToDvY(world);
    width_ = pixels <= mostPixels ? pixels : world;
    applyPen();
  }
  void setPattern(const Command& command) {
    const std::int32_t pattern = Numbers(command.data.back()).b;
    // 0 to 18 are kept, others become 1.
    pattern_ = static_cast<std::uint16_t>(pattern >= 0 && pattern < 19 ? pattern : 1);
    applyFill();
  }
  void applyPen() {
    // The attribute has 16 bits; clamping stops a large width from turning negative.
    const auto width = static_cast<std::int16_t>(std::clamp(width_, 0, 0x7FFF));
    const auto type = color_ == Color::none ? LineType::none : LineType::solid;
    painter_.setLineAttributes({width, type, 0, 0, color_});
  }
  void applyFill() { painter_.setFillAttributes({pattern_, color_, 1, 0}); }

  void setFace(const Command& command) {
    const std::int32_t number = Numbers(command.data.back()).b;
    // 1 to 10 choose TimesNewRoman. A missing number reads as 0 and gives Helvetica.
    face_ = number < 1 || number > 10 ? "Helvetica" : "TimesNewRoman";
  }
  void extendFace(const Command& command) {
    // Adds to the name already there, which only setFace starts afresh.
    for (const std::string_view data : command.data) face_ += data;
  }
  void setHeight(const Command& command) {
    height_ = truncToInt32(2.0 * Numbers(command.data.back()).b * mapping_.scale().y);
  }
  void moveText(const Command& command) {
    // The point stands in the second unit; without one, the current point stays.
    if (command.data.size() > 1) current_ = mapping_(Numbers(command.data[1]));
  }
  void drawText(const Command& command) {
    if (height_ <= 0) return;
    const auto decoded = [](std::string_view text) {
      return foundation::decode(foundation::CodePage::windows1252, text);
    };
    std::string text;
    // The units are joined first, so a text may run over several of them.
    for (const std::string_view data : command.data) text += data;
    // The font is made anew for each text, because colour, height and face may have changed since
    // the last one.
    const auto font = foundation::make<KlFont>(painter_.getCanvas().getSystem(), color_, -height_,
                                               decoded(face_));
    painter_.setFont(font.get());
    // y grows downwards here, so the position handed over lies half a height above the current
    // point.
    painter_.drawTextLineWd(decoded(text), {current_.x, current_.y - height_ / 2});
  }

  KlPainter& painter_;
  const Mapping& mapping_;
  const SavedAttributes attributesBefore_;
  const foundation::Ref<KlFont> fontBefore_;
  PointWd current_;
  std::int32_t color_ = 8;
  std::int32_t width_ = 0;
  std::uint16_t pattern_ = FillPattern::solid;
  std::string face_ = "Helvetica";
  std::int32_t height_ = 1;
};

}  // namespace

KlQmfImportFilter::KlQmfImportFilter(const foundation::KlString& fileName) {
  foundation::Local<foundation::KlBufIFStream> file("ID");
  try {
    file.open(fileName);
    text_ = file.readRest();
  } catch (const foundation::KlError&) {
    // text_ stays empty, just as for a file that does not begin with "ID".
    return;
  }
  if (!text_.starts_with("ID")) text_.clear();
  // A leftover '\r' after 80 characters would form a unit of its own and cut a command off from
  // its continuation on the next line.
  std::erase(text_, '\r');
}

std::optional<SizeWd> KlQmfImportFilter::getSize() const {
  Command header;
  if (!CommandReader(text_).read(header)) return std::nullopt;
  const Extent extent = readExtent(header);
  return SizeWd{extent.width(), extent.height()};
}

void KlQmfImportFilter::play(KlPainter& painter, const Placement& placement) {
  CommandReader reader(text_);
  Command command;
  if (!reader.read(command)) return;
  const Extent extent = readExtent(command);
  // A single missing extent is fine, as Mapping borrows the other scale; with both missing there
  // is no scale at all.
  if (extent.width() == 0 && extent.height() == 0) return;

  // Declared before the player, which refers to it until its destructor has run.
  const Mapping mapping(extent, placement, painter.getCanvas());
  Player player(painter, mapping);
  platform::RecordLoop loop;
  try {
    // Another header starts another picture.
    while (reader.read(command) && command.code != "ID") {
      loop.play([&] { player.play(command); });
    }
  } catch (const platform::ImageError&) {
    // What is already drawn stays, but later calls find no header and draw nothing. The reader's
    // views are not used after this.
    text_.clear();
  }
}

}  // namespace canvas
