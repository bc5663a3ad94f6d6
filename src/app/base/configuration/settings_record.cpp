#include "app/base/configuration/settings_record.h"

#include "app/base/dates/date_time.h"
#include "app/base/texts/resource_list.h"

namespace app {

Text KlBAData::readStringOrResourceDefault(const KlBAIniFile& ini, TextView key, int firstId,
                                           TextView tag) {
  Text value = ini.readString(key);
  if (!value.empty()) return value;
  KlBAListItemObList list;
  KlBAObListReader::readFromResource(list, firstId);
  const KlBAListItemObject* entry = list.getObjectByTaggedText(tag);
  return entry ? entry->getIDString() : Text();
}

}  // namespace app
