#pragma once

#include <cstddef>
#include <map>
#include <span>
#include <vector>

#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/metafile/gdi_records.h"
#include "platform/graphics/metafile/metafile_graphics.h"
#include "platform/graphics/metafile/wmf/wmf_format.h"

namespace platform {

// A WMF file, record by record. Its numbers have 16 bits: coordinates beyond that end at the limit.
class WmfRecords final : public GdiRecords {
 public:
  explicit WmfRecords(const MetafileFrame& frame);

  // The whole file; the last call. With `emf` in it, or with a header that tells the size on paper.
  std::vector<std::byte> finishWith(std::span<const std::byte> emf);
  std::vector<std::byte> finishPlaceable();

  Object noPen() override;
  Object noBrush() override;
  Object pen(Argb color, int width, Cap cap) override;
  Object brush(Argb color) override;
  Object pattern(const Bitmap& tile) override;
  Object font(const Font& font, std::u16string_view text) override;
  std::size_t lengthForOneFont(std::u16string_view text) const override;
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
  void add(WmfRecord type, const ByteWriter& data);
  void add(WmfRecord type, std::initializer_list<int> numbers = {});
  Object object(WmfRecord type, const ByteWriter& data);
  std::vector<std::byte> finish(std::span<const std::byte> before);

  MetafileFrame frame_;
  ByteWriter records_;
  std::size_t largestRecord_ = 0;                     // in words, as all sizes of the format
  std::map<std::vector<std::byte>, Object> objects_;  // by the records that make them
};

}  // namespace platform
