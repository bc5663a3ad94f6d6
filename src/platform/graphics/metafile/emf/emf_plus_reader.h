#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "platform/graphics/graphics.h"
#include "platform/graphics/metafile/emf/emf_plus_objects.h"
#include "platform/graphics/metafile/record_loop.h"

namespace platform {

// Draws the records of EMF+ that lie in the comments of an EMF.
class EmfPlusReader {
 public:
  // `toTarget` leads from the pixels of the picture to the coordinates of `graphics`, `pixels` are
  // those of the whole picture.
  EmfPlusReader(Graphics& graphics, const Matrix& toTarget, const RectF& pixels);

  // The records of one comment, behind its signature.
  void play(std::span<const std::byte> records);

 private:
  void play(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader);
  void readObject(std::uint32_t flags, ByteReader& reader);
  void keep(std::uint32_t number, EmfPlusValue object);
  void save(std::uint32_t number);
  void restore(std::uint32_t number);
  bool changeTransform(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader);
  std::optional<Path> readShape(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader) const;
  bool drawShape(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader);
  void drawImage(EmfPlusRecord type, std::uint32_t flags, ByteReader& reader);
  void drawString(std::uint32_t flags, ByteReader& reader);
  void drawDriverString(std::uint32_t flags, ByteReader& reader);

  template <class Value>
  const Value* object(std::uint32_t number) const {
    return std::get_if<Value>(&objects_[number % emfPlusObjects]);
  }
  // The brush that a record names by its number, or by a colour of its own.
  Brush readBrush(std::uint32_t flags, ByteReader& reader) const;
  void updateTransform() { graphics_.setTransform(toTarget_ * page_ * world_); }

  Graphics& graphics_;
  SavedState saved_;
  Matrix toTarget_;
  RectF pixels_;
  Region wholeClip_;
  Matrix page_;
  Matrix world_;
  double dpi_ = 96;
  std::array<EmfPlusValue, emfPlusObjects> objects_;
  std::vector<std::byte> unfinished_;  // an object whose data go on in the next record

  struct State {
    std::uint32_t number;  // that the record gives it
    int graphics;
    Matrix page;
    Matrix world;
  };
  std::vector<State> states_;
  RecordLoop loop_;
};

}  // namespace platform
