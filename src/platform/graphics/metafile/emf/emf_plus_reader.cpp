/*
 * Plays EMF+ records onto a Graphics. Each record is offered first to changeTransform, then to
 * drawShape, and what neither takes goes to the switch in play. Objects are stored by number in a
 * table, from which later records fetch them. The transform is kept in parts, page and world, and
 * put together anew before each record that doesn't change it. All this state lasts from one
 * comment to the next, so the comments of a picture must go to the same reader in file order.
 */
#include "platform/graphics/metafile/emf/emf_plus_reader.h"

#include <algorithm>
#include <string>
#include <utility>

#include "platform/graphics/metafile/gdi_values.h"

namespace platform {

EmfPlusReader::EmfPlusReader(Graphics& graphics, const Matrix& toTarget, const RectF& pixels)
    : graphics_(graphics),
      saved_(graphics),
      toTarget_(graphics.transform() * toTarget),
      pixels_(pixels),
      wholeClip_(graphics.clip()) {}

void EmfPlusReader::play(std::span<const std::byte> records) {
  ByteReader reader(records);
  while (reader.left() > 0) {
    const auto type = reader.get<EmfPlusRecord>();
    const std::uint32_t flags = reader.u16();
    const std::uint32_t size = reader.u32();
    const std::uint32_t dataSize = reader.u32();
    constexpr std::uint32_t headSize = 12;
    // The size counts the head and any padding. The sum is made in 64 bits, since in 32 bits a
    // dataSize of 0xFFFFFFFF plus 12 would wrap to 11 and pass. It also makes sure that the
    // subtraction and first() below stay in range.
    if (size < headSize + std::uint64_t{dataSize}) return;
    // Taking the padding as well puts the reader at the next record. With size 28 and dataSize 14,
    // 16 bytes are taken and 14 handed on.
    ByteReader data(reader.take(size - headSize).first(dataSize));
    loop_.play([&] { play(type, flags, data); });
  }
}

void EmfPlusReader::play(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader) {
  if (changeTransform(type, flags, reader)) return;
  // Set again even if page and world are the same, because clear and drawImage leave another
  // transform behind.
  updateTransform();
  if (drawShape(type, flags, reader)) return;
  switch (type) {
    case EmfPlusRecord::header:
      reader.skip(8);
      // At least 1, so that a resolution of 0 can't shrink the page units to nothing.
      dpi_ = std::max(reader.u32(), 1U);
      break;
    case EmfPlusRecord::object:
      readObject(flags, reader);
      break;
    case EmfPlusRecord::clear:
      // pixels_ are in pixels of the picture, so page and world must not apply here.
      graphics_.setTransform(toTarget_);
      graphics_.fillRectangle(reader.u32(), pixels_);
      break;
    case EmfPlusRecord::save:
    case EmfPlusRecord::beginContainer:
      save(reader.u32());
      break;
    case EmfPlusRecord::restore:
    case EmfPlusRecord::endContainer:
      restore(reader.u32());
      break;
    case EmfPlusRecord::resetClip:
      graphics_.setClip(wholeClip_);
      break;
    case EmfPlusRecord::setClipRect: {
      // The picture as a whole stays clipped as it was.
      const auto how = static_cast<Combine>(flags >> 8 & 15);
      // Bits 8 to 11 hold the mode. Replacing is done in two steps, back to the outer clip and
      // then cut by the rectangle, as the plain mode would forget the outer clip.
      if (how == Combine::replace) graphics_.setClip(wholeClip_);
      graphics_.clipTo(readEmfPlusRect(reader, 0),
                       how == Combine::replace ? Combine::intersect : how);
      break;
    }
    case EmfPlusRecord::drawImage:
    case EmfPlusRecord::drawImagePoints:
      drawImage(type, flags, reader);
      break;
    case EmfPlusRecord::drawString:
      drawString(flags, reader);
      break;
    case EmfPlusRecord::drawDriverString:
      drawDriverString(flags, reader);
      break;
    default:
      break;
  }
}

void EmfPlusReader::save(std::uint32_t number) {
  // Two numbers are kept: the file's, by which restore finds the entry, and the one that graphics_
  // gave for its own state. Page and world are stored too, as graphics_ only knows their product.
  states_.push_back({number, graphics_.save(), page_, world_});
  refuseAbove(deepestState, states_.size());
}

void EmfPlusReader::restore(std::uint32_t number) {
  // Searches from the newest, so the latest save wins if a number was used twice. An unknown
  // number changes nothing.
  const auto state = std::ranges::find(states_.rbegin(), states_.rend(), number, &State::number);
  if (state == states_.rend()) return;
  graphics_.restore(state->graphics);
  page_ = state->page;
  world_ = state->world;
  // base() is one behind the element found, hence the - 1. Saves made after it go as well: with 5,
  // 6 and 7 saved, restoring 6 leaves only 5.
  states_.erase(state.base() - 1, states_.end());
}

void EmfPlusReader::keep(std::uint32_t number, EmfPlusValue object) {
  objects_[number] = std::move(object);
  // The limit is on all kept images together. Counting after the assignment leaves out the image
  // that was just replaced.
  std::size_t pixels = 0;
  for (const EmfPlusValue& kept : objects_) {
    if (const auto* const image = std::get_if<Bitmap>(&kept)) {
      pixels += std::size_t(image->width()) * image->height();
    }
  }
  refuseAbove(mostImagePixels, pixels);
}

void EmfPlusReader::readObject(std::uint32_t flags, ByteReader& reader) {
  // Flags of 0x0502 mean type 5, an image, with number 2. The mask 0x7F drops the top bit, which
  // is emfPlusContinued.
  const auto type = static_cast<EmfPlusObject>(flags >> 8 & 0x7F);
  const std::uint32_t number = flags & 0xFF;
  // keep uses the number as an index without a test of its own.
  if (number >= emfPlusObjects) return;
  if ((flags & emfPlusContinued) == 0) {
    keep(number, readEmfPlusObject(type, reader.take(reader.left())));
    return;
  }
  const std::uint32_t size = reader.u32();  // of all parts
  const auto part = reader.take(reader.left());
  // The parts are joined until the size told in front of each is reached. Only then is the object
  // read, under the type and number of that last part, and the exchange empties the buffer for the
  // next one.
  unfinished_.insert(unfinished_.end(), part.begin(), part.end());
  if (unfinished_.size() >= size) {
    keep(number, readEmfPlusObject(type, std::exchange(unfinished_, {})));
  }
}

// False when the record is about something else.
bool EmfPlusReader::changeTransform(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader) {
  Matrix change;
  switch (type) {
    case EmfPlusRecord::setTransform:
      world_ = readMatrix(reader);
      return true;
    case EmfPlusRecord::resetTransform:
      world_ = {};
      return true;
    case EmfPlusRecord::setPageTransform: {
      const double scale = reader.get<float>();
      // Indexed by EmfPlusUnit. The zeros stand for units that have no fixed length; the test
      // below keeps them from being divided by and keeps larger numbers out of the table. At 96
      // dpi, a scale of 1 in points is 96 / 72 = 1.33 pixels.
      const double perInch[] = {0, 0, 0, 72, 1, 300, 25.4};
      const std::uint32_t unit = flags & 0xFF;
      const bool absolute = unit >= static_cast<std::uint32_t>(EmfPlusUnit::point) &&
                            unit <= static_cast<std::uint32_t>(EmfPlusUnit::millimetre);
      const double pixels = absolute ? scale * dpi_ / perInch[unit] : scale;
      page_ = Matrix::scaling(pixels, pixels);
      return true;
    }
    case EmfPlusRecord::multiplyTransform:
      change = readMatrix(reader);
      break;
    case EmfPlusRecord::translate:
    case EmfPlusRecord::scale: {
      const PointF by = readPoint<float>(reader);
      change = type == EmfPlusRecord::scale ? Matrix::scaling(by.x, by.y)
                                            : Matrix::translation(by.x, by.y);
      break;
    }
    case EmfPlusRecord::rotate:
      change = Matrix::rotation(reader.get<float>());
      break;
    default:
      return false;
  }
  // In a product the right matrix applies first. If world doubles and the change moves by 10, x =
  // 1 goes to (1 + 10) * 2 = 22 without the flag and to 1 * 2 + 10 = 12 with it.
  world_ = (flags & emfPlusAfter) != 0 ? change * world_ : world_ * change;
  return true;
}

Brush EmfPlusReader::readBrush(std::uint32_t flags, ByteReader& reader) const {
  const std::uint32_t colorOrNumber = reader.u32();
  if ((flags & emfPlusPlainColor) != 0) return colorOrNumber;
  const Brush* const brush = object<Brush>(colorOrNumber);
  // An object that is missing or of another kind gives a transparent colour, so the record can be
  // read on.
  return brush != nullptr ? *brush : Argb{0};
}

// The outline that a record draws or fills; nothing when it is about something else.
std::optional<Path> EmfPlusReader::readShape(EmfPlusRecord type, std::uint32_t flags,
                                             ByteReader& reader) const {
  Path path;
  const auto rect = [&] { return readEmfPlusRect(reader, flags); };
  const auto points = [&] {
    const std::uint32_t count = reader.u32();
    return readEmfPlusPoints(reader, count, flags);
  };
  // The angles stand before the box, so the order of these reads matters. The centre is returned
  // for pies, which need it as their corner.
  const auto addArc = [&] {
    const double start = reader.get<float>();
    const double sweep = reader.get<float>();
    const RectF box = rect();
    path.addArc(box, start, sweep);
    return PointF{box.x + box.width / 2, box.y + box.height / 2};
  };
  switch (type) {
    case EmfPlusRecord::fillRects:
    case EmfPlusRecord::drawRects:
      for (std::uint32_t left = reader.u32(); left > 0; --left) {
        path.addRectangle(rect());
        // Tested within the loop, so a huge count is stopped early and not after all rectangles
        // were added.
        refuseAbove(longestShape, path.points().size());
      }
      return path;
    case EmfPlusRecord::fillPolygon:
      path.addPolygon(points());
      return path;
    case EmfPlusRecord::drawLines:
      path.addLines(points());
      if ((flags & emfPlusClosed) != 0) path.closeFigure();
      return path;
    case EmfPlusRecord::fillEllipse:
    case EmfPlusRecord::drawEllipse:
      path.addEllipse(rect());
      return path;
    case EmfPlusRecord::fillPie:
    case EmfPlusRecord::drawPie: {
      const PointF center = addArc();
      // A line leads from the end of the arc to the centre, and closing the figure leads back to
      // the start of the arc.
      path.addLines({&center, 1});
      path.closeFigure();
      return path;
    }
    case EmfPlusRecord::drawArc:
      addArc();
      return path;
    case EmfPlusRecord::fillPath:
    case EmfPlusRecord::drawPath:
      // A missing path gives an empty one, not nullopt, because the record is still one about
      // shapes.
      if (const Path* const kept = object<Path>(flags & 0xFF)) return *kept;
      return path;
    default:
      return std::nullopt;
  }
}

// False when the record is about something else.
bool EmfPlusReader::drawShape(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader) {
  const bool filled = type == EmfPlusRecord::fillRects || type == EmfPlusRecord::fillPolygon ||
                      type == EmfPlusRecord::fillEllipse || type == EmfPlusRecord::fillPie ||
                      type == EmfPlusRecord::fillPath;
  const bool namesPen = type == EmfPlusRecord::drawPath;
  // The brush lies in front of the shape, so it is read first. For other records nothing may be
  // read here: when this method returns false, play hands the same reader on to the next one.
  const Brush brush = filled ? readBrush(flags, reader) : Argb{0};
  const std::optional<Path> path = readShape(type, flags, reader);
  if (!path) return false;
  // The flags of drawPath hold the number of the path, so its pen is named in the data. The other
  // outlines have the pen in the flags.
  const Pen* const pen = filled ? nullptr : object<Pen>(namesPen ? reader.u32() : flags & 0xFF);
  refuseTangle(*path, pen ? pen->width : 0, graphics_.transform(), toTarget_.map(pixels_));
  if (filled) {
    graphics_.fillPath(brush, *path);
  } else if (pen) {
    graphics_.drawPath(*pen, *path);
  }
  return true;
}

void EmfPlusReader::drawImage(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader) {
  const Bitmap* const image = object<Bitmap>(flags & 0xFF);
  reader.skip(8);  // attributes, unit
  const RectF source = readEmfPlusRect(reader, 0);
  RectF target;
  if (type == EmfPlusRecord::drawImage) {
    target = readEmfPlusRect(reader, flags);
  } else {  // three corners, onto which a square of the size 1 is mapped
    const std::uint32_t count = reader.u32();
    const std::vector<PointF> p = readEmfPlusPoints(reader, count, flags);
    if (p.size() != 3) return;
    // Maps (0, 0), (1, 0) and (0, 1) to the three corners. Corners (10, 10), (110, 10) and (10,
    // 60) make the unit square 100 wide and 50 high at (10, 10).
    graphics_.setTransform(graphics_.transform() * Matrix{p[1].x - p[0].x, p[1].y - p[0].y,
                                                          p[2].x - p[0].x, p[2].y - p[0].y, p[0].x,
                                                          p[0].y});
    target = {0, 0, 1, 1};
  }
  if (image != nullptr) graphics_.drawImage(*image, target, source);
}

void EmfPlusReader::drawString(std::uint32_t flags, ByteReader& reader) {
  const EmfPlusFont* const font = object<EmfPlusFont>(flags & 0xFF);
  const Brush brush = readBrush(flags, reader);
  const TextFormat* const format = object<TextFormat>(reader.u32());
  const std::uint32_t length = reader.u32();
  const RectF box = readEmfPlusRect(reader, 0);
  ByteReader units(reader.take(std::size_t{length} * 2));
  std::u16string text;
  while (units.left() > 0) text += static_cast<char16_t>(units.u16());
  const Argb* const color = std::get_if<Argb>(&brush);
  // Text is drawn in plain colours only; with any other brush, or without its font, it is left
  // out.
  if (font == nullptr || color == nullptr) return;
  graphics_.drawText(text, Font::make(font->family, font->size, font->style), *color, box,
                     format != nullptr ? *format : TextFormat());
}

// Characters that each have a place on the baseline.
void EmfPlusReader::drawDriverString(std::uint32_t flags, ByteReader& reader) {
  constexpr std::uint32_t charactersNotGlyphs = 1;
  const EmfPlusFont* const font = object<EmfPlusFont>(flags & 0xFF);
  const Brush brush = readBrush(flags, reader);
  const std::uint32_t options = reader.u32();
  reader.skip(4);  // whether there is a matrix
  const std::uint32_t count = reader.u32();
  // All characters come first, then all places. The loop below takes one of each per turn, so the
  // two stay paired.
  ByteReader characters(reader.take(std::size_t{count} * 2));
  const std::vector<PointF> places = readPoints<float>(reader, count);
  const Argb* const color = std::get_if<Argb>(&brush);
  // Without this option the values are numbers of glyphs, which can't be drawn as text.
  if (font == nullptr || color == nullptr || (options & charactersNotGlyphs) == 0) return;

  const Font used = Font::make(font->family, font->size, font->style);
  for (const PointF& place : places) {
    const auto character = static_cast<char16_t>(characters.u16());
    // drawText wants the top of the line, while the place is on the baseline: a baseline at 100
    // and an ascent of 12 give 88.
    graphics_.drawText({&character, 1}, used, *color, PointF{place.x, place.y - used.ascent()});
  }
}

}  // namespace platform
