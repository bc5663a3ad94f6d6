/*
 * Keeps one font as a record and gives it two stored forms, a section of keys and a single
 * comma-separated value. Both use the rows of numberSettings(), whose getters and setters work
 * directly on the record's members, so the order of those rows is also the order of the items in a
 * value. Weight, italic, underline and strike-out all share the bits of body_, and asValue() lets
 * another record store the whole font as one row.
 */
#include "app/settings/font_data.h"

#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"

namespace app {
namespace {

constexpr int kRegularWeight = 400;
constexpr int kBoldWeight = 700;
// The limit itself still counts as regular: 550 clears the bold bit, 551 sets it. Only that bit is
// kept, so a weight of 600 is written back as 700.
constexpr int kHeaviestRegularWeight = 550;

void setBodyBit(int& body, int bit, bool on) { body = on ? body | bit : body & ~bit; }

SettingValue asBodyBit(int& body, int bit) {
  // Both functions hold a reference to the record's body, so a row must not outlive its record.
  return {[&body, bit] { return toText((body & bit) ? 1 : 0); },
          [&body, bit](TextView read) { setBodyBit(body, bit, toInt(read) != 0); }};
}

SettingValue asWeight(int& body) {
  return {[&body] { return toText((body & KlBAFontData::Bold) ? kBoldWeight : kRegularWeight); },
          [&body](TextView read) {
            setBodyBit(body, KlBAFontData::Bold, toInt(read) > kHeaviestRegularWeight);
          }};
}

}  // namespace

KlBAFontData::KlBAFontData(KlBAGlobalDataHolder* owner, TextView section) : SettingsRecord(owner) {
  if (!section.empty()) section_ = section;
}

bool KlBAFontData::operator==(const KlBAFontData& other) const {
  return faceName_ == other.faceName_ && pointSize_ == other.pointSize_ && body_ == other.body_ &&
         color_ == other.color_;
}

std::vector<SettingKey> KlBAFontData::numberSettings() {
  return {
      SettingKey(u"Weight", asWeight(body_)).ifMissing(u"400"),
      SettingKey(u"Italic", asBodyBit(body_, Italic)).ifMissing(u"0"),
      SettingKey(u"PointSize", pointSize_),
      SettingKey(u"Underline", asBodyBit(body_, Underlined)).ifMissing(u"0"),
      SettingKey(u"StrikeOut", asBodyBit(body_, StrikedOut)).ifMissing(u"0"),
  };
}

SettingsTable KlBAFontData::table() {
  const SettingValue color([this] { return KlBATool::getColorString(color_); },
                           [this](TextView read) { color_ = KlBATool::getGFCOLOR(read, kBlack); });
  return {{section_, {SettingKey(u"FaceName", faceName_)}},
          {section_, numberSettings()},
          {section_, {SettingKey(u"RGBColor", color).ifMissing(u"")}}};
}

void KlBAFontData::writeSettings(KlBAIniFile& ini, TextView) { writeAll(ini); }

Text KlBAFontData::toValue() const {
  Text value = KlBATool::quoteListItem(faceName_);
  KlBAFontData font = *this;  // rows need a record that they could change
  for (const SettingKey& number : font.numberSettings()) value += u',' + number.value.format();
  return value + u',' + KlBATool::getColorString(color_);
}

void KlBAFontData::fromValue(TextView value) {
  int position = 0;
  const Text face = KlBATool::getNextSubString(value, position);
  if (face.empty()) return;
  faceName_ = face;
  for (const SettingKey& number : numberSettings()) {
    number.take(KlBATool::getNextSubString(value, position));
  }

  // The colour has commas of its own, as in "RGB(0,0,0)", so it has to be the last item and is
  // taken whole instead of up to the next comma.
  const TextView color = KlBATool::getRemainingSubStrings(value, position);
  // Older versions wrote black without its alpha.
  color_ = color == u"ARGB(0,0,0,0)" ? kBlack : KlBATool::getGFCOLOR(color, kBlack);
}

SettingValue KlBAFontData::asValue() {
  return {[this] { return toValue(); }, [this](TextView read) { fromValue(read); }};
}

}  // namespace app
