#pragma once

#include <cstdint>

#include "app/settings/setting.h"

namespace app {

// One font with its colour. It is stored as a section of its own, or as one value in another's.
class KlBAFontData : public SettingsRecord {
 public:
  // The bits of a font's body.
  static constexpr int Bold = 1;
  static constexpr int Italic = 2;
  static constexpr int Underlined = 4;
  static constexpr int StrikedOut = 8;

  KlBAFontData() = default;
  KlBAFontData(KlBAGlobalDataHolder* owner, TextView section);  // empty: "FontSettings"

  bool operator==(const KlBAFontData& other) const;  // the fonts, wherever they are stored

  SettingsTable table() override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;  // marked or not

  // Such as `Arial,400,0,10,0,0,RGB(0,0,0)`: face, weight, italic, size, underlined, struck out and
  // colour. Without a face nothing is read; a missing size stays as it was.
  Text toValue() const;
  void fromValue(TextView value);
  SettingValue asValue();  // for a row in another record's table

  const Text& getFaceName() const { return faceName_; }
  void setFaceName(TextView name) { change(faceName_, name); }
  int getPointSize() const { return pointSize_; }
  void setPointSize(int size) { change(pointSize_, size); }
  int getBody() const { return body_; }
  void setBody(int bits) { change(body_, bits); }
  uint32_t getColor() const { return color_; }  // ARGB
  void setColor(uint32_t color) { change(color_, color); }

 private:
  static constexpr uint32_t kBlack = 0xFF000000;

  // All but the face and the colour, in the order of a value's items.
  std::vector<SettingKey> numberSettings();

  Text section_ = u"FontSettings";
  Text faceName_ = u"Arial";
  int pointSize_ = 10;
  int body_ = 0;
  uint32_t color_ = kBlack;
};

using RyFontData = KlBAFontData;

}  // namespace app
