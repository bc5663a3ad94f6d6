#pragma once

#include "app/settings/setting.h"

namespace app {

// Whether a date format that doesn't name a whole date gives way to DD.MM.YYYY.
enum class RyGetDateOutputFormatEnum { asStored = 0, wholeDate = 1 };

// The section "Settings": the formats of dates and numbers, and a few switches of the whole
// control.
class RySettingsData : public SettingsRecord {
 public:
  static constexpr int kDefaultCharSet = 1;

  using SettingsRecord::SettingsRecord;

  SettingsTable table() override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;  // marked or not

  Text getDateOutputFormat(
      RyGetDateOutputFormatEnum mode = RyGetDateOutputFormatEnum::asStored) const;
  void setDateOutputFormat(TextView format) { dateOutputFormat_ = format; }
  const Text& getDoubleOutputFormat() const { return doubleOutputFormat_; }
  void setDoubleOutputFormat(TextView format) { doubleOutputFormat_ = format; }
  // Of the dates in the configuration.
  const Text& getDateIniFileFormat() const { return dateIniFileFormat_; }

  bool getTimeSchedulingEnabledFlag() const { return timeSchedulingEnabled_; }

  int getCharSet() const { return charSet_; }
  void setCharSet(int number);  // a number that is no character set gives the default one

 private:
  Text dateOutputFormat_ = u"DD.MM.YY";
  Text doubleOutputFormat_ = u"I.DDD";
  Text dateIniFileFormat_ = u"DD.MM.YYYY;hh:mm:ss;";
  int charSet_ = kDefaultCharSet;
  bool useSavedLayout_ = true;
  bool debug_ = false;
  bool timeSchedulingEnabled_ = true;
};

}  // namespace app
