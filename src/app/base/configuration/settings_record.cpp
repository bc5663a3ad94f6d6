#include "app/base/configuration/settings_record.h"

#include "app/base/dates/date_time.h"
#include "app/base/texts/resource_list.h"

namespace app {

Text KlBAData::readStringOrDefault(const KlBAIniFile& ini, TextView key, TextView defaultValue) {
  Text value = ini.readString(key);
  return value.empty() ? Text(defaultValue) : value;
}

int KlBAData::readIntOrDefault(const KlBAIniFile& ini, TextView key, int defaultValue) {
  return ini.readInt(key, defaultValue);
}

Text KlBAData::readStringOrResourceDefault(const KlBAIniFile& ini, TextView key, int firstId,
                                           TextView tag) {
  Text value = ini.readString(key);
  if (!value.empty()) return value;
  KlBAListItemObList list;
  KlBAObListReader::readFromResource(list, firstId);
  const KlBAListItemObject* entry = list.getObjectByTaggedText(tag);
  return entry ? entry->getIDString() : Text();
}

Text KlBAData::readDateString(const KlBAIniFile& ini, TextView key, TextView storedFormat,
                              TextView shownFormat) {
  Text date;
  KlBADateTime::convertDateString(date, shownFormat, ini.readString(key), storedFormat);
  return date;
}

bool KlBAData::writeDateString(KlBAIniFile& ini, TextView key, TextView date, TextView storedFormat,
                               TextView shownFormat) {
  Text stored;
  KlBADateTime::convertDateString(stored, storedFormat, date, shownFormat);
  if (stored.empty() && !date.empty()) return false;
  ini.writeString(key, stored);
  return true;
}

}  // namespace app
