#pragma once

#include <cstddef>
#include <initializer_list>
#include <map>
#include <span>
#include <vector>

#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/metafile/emf/emf_format.h"
#include "platform/graphics/metafile/gdi_records.h"
#include "platform/graphics/metafile/metafile_graphics.h"

namespace platform {

// An EMF file, record by record.
class EmfRecords final : public GdiRecords {
 public:
  explicit EmfRecords(const MetafileFrame& frame);

  // The whole file, with a comment that holds the records of EMF+, if any. The last call.
  std::vector<std::byte> finish(std::span<const std::byte> emfPlus);

  static constexpr Object nullBrush = stockObject | 5, nullPen = stockObject | 8;
  Object noPen() override { return nullPen; }
  Object noBrush() override { return nullBrush; }
  Object pen(Argb color, int width, Cap cap) override;
  Object brush(Argb color) override;
  Object pattern(const Bitmap& tile) override;
  Object font(const Font& font, std::u16string_view text) override;
  void select(Object object) override;
  void setTextColor(Argb color) override;

  void start() override;
  void drawPolygons(Polygons polygons) override;
  void drawPolyline(std::span<const Point> points) override;
  void drawText(std::u16string_view text, std::span<const int> advances, bool rightToLeft,
                Point at) override;
  void drawImage(const Bitmap& image, const Rect& target) override;

  void save() override;
  void restore() override;
  void clipTo(const Rect& rect) override;
  void exclude(const Rect& rect) override;

 private:
  void add(EmfRecord type, const ByteWriter& data);
  void add(EmfRecord type, std::initializer_list<std::int32_t> numbers = {});
  Object object(EmfRecord type, const ByteWriter& data);
  void putBounds(ByteWriter& data) const;

  MetafileFrame frame_;
  ByteWriter records_;                                // behind room for the header
  std::uint32_t recordCount_ = 1;                     // with the header
  std::map<std::vector<std::byte>, Object> objects_;  // by the records that make them
};

}  // namespace platform
