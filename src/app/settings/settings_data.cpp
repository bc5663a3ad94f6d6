/*
 * Lays out the section "Settings" as one table and adds what plain rows can't do: a fallback for
 * the date format, and a check of the character set before it is stored. Reading is left to the
 * base class, while writing passes over the mark "modified".
 */
#include "app/settings/settings_data.h"

#include <algorithm>

#include "app/base/dates/date_format.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"

namespace app {

SettingsTable RySettingsData::table() {
  // An unknown name becomes 0, which setCharSet takes only if a name of a character set has that
  // value.
  const SettingValue charSet(
      [this] { return toText(charSet_); },
      [this](TextView name) { setCharSet(RyDefineMapper::getValue(name, 0)); });
  return {{u"Settings",
           {
               SettingKey(u"DateOutputFormat", dateOutputFormat_)
                   .reachedAs(SettingId::settingsDateOutputFormat),
               SettingKey(u"DateIniFileFormat", dateIniFileFormat_),
               SettingKey(u"DoubleOutputFormat", doubleOutputFormat_),
               SettingKey(u"UseSavedLayout", useSavedLayout_).readOnly(),
               SettingKey(u"Debug", debug_),
               SettingKey(u"CharSet", charSet).readOnly().ifMissing(u"DEFAULT_CHARSET"),
               SettingKey(u"TimeSchedulingEnabled", timeSchedulingEnabled_),
           }}};
}

void RySettingsData::writeSettings(KlBAIniFile& ini, TextView) { writeAll(ini); }

Text RySettingsData::getDateOutputFormat(RyGetDateOutputFormatEnum mode) const {
  const bool serves =
      mode == RyGetDateOutputFormatEnum::asStored ||
      KlBATool::checkDateFormat(dateOutputFormat_, KlBATool::KlBACheckDateFormatEnum::wholeDate);
  return serves ? dateOutputFormat_ : u"DD.MM.YYYY";
}

void RySettingsData::setCharSet(int number) {
  // Unrelated names share numbers, so value and suffix must match on the same entry.
  const bool known = std::ranges::any_of(RyDefineMapper::allNames(), [number](const auto& entry) {
    return entry.value == number && entry.name.ends_with(u"_CHARSET");
  });
  charSet_ = known ? number : kDefaultCharSet;
}

}  // namespace app
