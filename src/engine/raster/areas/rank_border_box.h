#pragma once

#include <optional>
#include <vector>

#include "engine/raster/areas/box.h"
#include "foundation/core/text.h"
#include "foundation/core/time_unit.h"

namespace foundation {
class KlDateFormat;
}

namespace engine {

// One rank of the layout of a net chart: its bands, and what the boxes beside it call it.
class YcLayoutRankBandElement : public KlObject {
 public:
  // The value is a text, a number or a time; null for the rank of the nodes that have none.
  explicit YcLayoutRankBandElement(KlObject* value = nullptr, YcBand* band = nullptr);
  ~YcLayoutRankBandElement() noexcept override;

  KlObject* getValue() const { return value_.get(); }
  std::vector<Ref<YcBand>> bands;  // in their order

  // For a box that has none of its own, that of the first box; empty without any.
  KlString getTitle(const YcBox& box) const;
  void setTitle(YcBox& box, const KlString& text, bool fromTime);
  void dropTitle(const YcBox& box);
  bool hasTimeTitle() const { return timeTitle_; }  // the last one that was set

  // It is stored within its chart; in old files within the one box whose title it has.
  void fieldsWithin(Fields& fields, YcBox* oldBox = nullptr);

 private:
  struct Title {
    Ref<YcBox> box;
    Ref<KlString> text;
  };
  void titleFields(Fields& fields, YcBox* oldBox);

  Ref<KlObject> value_;
  std::vector<Title> titles_;
  bool timeTitle_ = false;
};

// A strip along a net chart that names the ranks of its layout, and can number their bands. The
// fields "Title" and "Number" of its format give the fonts and the room for both.
class YcLayoutRankBorderBox : public YcBox {
  KL_CLASS(1611, 1611, YcBox::classId, KlFreeObject::classId)

 public:
  explicit YcLayoutRankBorderBox(KlSystem* system);
  ~YcLayoutRankBorderBox() noexcept override;

  int32_t numbering = 0;  // 1: on
  // For the ranks of times. Null: the client's.
  KlDateFormat* getTitleDateFormat() const { return titleDateFormat_.get(); }
  void setTitleDateFormat(KlDateFormat* format);
  // The entry of its data that a number names, else what the client answers, else the value itself.
  void makeRankTitle(YcLayoutRankBandElement& rank);

  void drawInRaster(YcView& view, const RectWd& rect) override;
  void copyTo(YcBox& target, const CopyMap* copies) const override;

  // Old files keep these here; their net chart takes them over.
  std::optional<int32_t> loadedBorderMode;
  std::vector<Ref<YcLayoutRankBandElement>> loadedRanks;
  void fields(Fields& fields) override;

 private:
  std::optional<KlString> findGivenTitle(const KlObject& value) const;
  KlString textOfTime(Seconds time) const;

  Ref<KlDateFormat> titleDateFormat_;
};

}  // namespace engine
