#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/formats/format.h"

namespace engine {

class YcBand;

// One row of a table: its fields stand in column bands and are as wide as these. It has no margins.
// A gauge or legend field in it is error wrongFormatKind.
class YcTableFormat : public YcFormat {
  KL_CLASS(1601, classId, YcFormat::classId)

 public:
  explicit YcTableFormat(KlSystem* system);
  ~YcTableFormat() noexcept override;

  FormatKind getKind() const override { return FormatKind::table; }

  int32_t getRowHeight() const { return rowHeight_; }  // what its fields need
  bool sizesColumns = true;                            // its column bands are to follow its fields

  // The second size is added to the row height. Fields get their own widths.
  void relayout(int32_t width, int32_t extraHeight) override;
  // Gives the fields the widths of the columns from this one on.
  void adjustToBand(YcBand& firstColumn);
  // Both, for a row of that height.
  void fitToRow(YcBand& firstColumn, int32_t height);

  // The other way round: gives the columns the widths that the fields have now.
  void optimizeColumnWidths(YcBand& firstColumn);
  // Widens the chosen columns to what one row's texts need.
  void widenColumnsToTexts(YcBand& firstColumn, const DataRecord* record, YcGraphObject* object,
                           KlPainter* painter, const std::function<bool(const YcBand&)>& chosen);

  // Editing columns by the names of their fields. New ones go behind the reference field and look
  // like it, or like the prototype; without a reference they go to the front. The results are 0, or
  // badLayoutDefinition when nothing changed for that reason. Unknown names change nothing.
  void setReferenceFieldName(std::u16string_view name) { referenceFieldName_ = name; }
  int insertTableField(std::u16string_view name, bool usePrototype);
  int removeTableField(std::u16string_view name);
  int cutTableFieldToPrototype(std::u16string_view name);
  void makeFieldPrototype(std::u16string_view name);
  const YcFmtLeaf* getPrototype() const { return prototype_.get(); }

  void copyTo(YcFormat& target) const override;
  void fields(Fields& fields) override;

 protected:
  Ref<YcFormat> newOfSameKind() const override { return make<YcTableFormat>(getSystem()); }
  void treeChanged() override;

 private:
  int32_t rowHeight_ = 0;
  std::u16string referenceFieldName_;
  Ref<YcFmtLeaf> prototype_;
};

}  // namespace engine
