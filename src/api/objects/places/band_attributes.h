#pragma once

#include "api/objects/places/places.h"

namespace api {

// The attributes of bands, by the band of a position that they mean. The call's context is the
// column of that position, where there is one.
extern const Attributes kRowAttributes;
extern const Attributes kColumnAttributes;
extern const Attributes kAddressedBandAttributes;

void setBandSize(YcBand& band, int32_t size);
void setBandMargins(YcBand& band, int32_t margin);
void letGoWhenEmptied(YcBand& band, bool goes);
void separateInTimeArea(YcBand& row, int on);
void setSeparators(YcBand& band, SeparatorKind kind);
void setPageBreak(YcBand& band, PageBreak pageBreak);
void markBand(YcBand& band, MarkType type);

// Those of them that are also set by a row's number, with what sets them.
template <class Name, class Value>
struct BandSetting {
  Name attribute;
  void (*set)(YcBand&, Value);
};
inline constexpr BandSetting kRowHeight{BandAttr::rowHeight, setBandSize};
inline constexpr BandSetting kRowMargins{BandAttr::rowMargins, setBandMargins};
inline constexpr BandSetting kDeleteEmptiedRow{BandAttr::deleteEmptiedRow, letGoWhenEmptied};
inline constexpr BandSetting kSeparatorsInTimeArea{BandAttr::separatorsInTimeArea,
                                                   separateInTimeArea};
inline constexpr BandSetting kSeparators{BandAttr::separators, setSeparators};
inline constexpr BandSetting kPageBreak{BandAttr::pageBreak, setPageBreak};
inline constexpr BandSetting kMarkType{BandAttr::markType, markBand};

// What a get answers where it needs a time band as the column, and for an unknown attribute.
constexpr int kColumnWithoutTimes = Result::noFormat;

}  // namespace api
