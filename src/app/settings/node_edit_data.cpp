/*
 * Binds the three settings of the node editor to keys of one section, and turns the list of
 * visible fields into a text of ones and zeros and back.
 */
#include "app/settings/node_edit_data.h"

#include "app/settings/parameters.h"

namespace app {

SettingsTable RyNodeEditData::table() {
  // Only the default of the sort key depends on this flag, so the parameters need to be read
  // before this record.
  const bool sorted = parameters_.getFlag(ParameterFlag::sortNodeEditDialogEntries);
  return {{u"NodeEditDialog",
           {
               SettingKey(u"ShowAllFieldsInEditDlg", showAllFields_).ifMissing(u"YES"),
               SettingKey(u"SortNodeEditDialogEntries", sortEntries_)
                   .ifMissing(sorted ? u"YES" : u"NO"),
               SettingKey(u"VisibleInDlgFlags", visible_),
           }}};
}

void RyNodeEditData::setSortEntries(bool sorted) {
  if (sorted != sortEntries_) change(sortEntries_, sorted);
}

std::vector<bool> RyNodeEditData::getVisibleInDlgFlags() const {
  std::vector<bool> visible;
  for (const char16_t flag : visible_) visible.push_back(flag == u'1');
  return visible;
}

void RyNodeEditData::setVisibleInDlgFlags(const std::vector<bool>& visible) {
  Text flags;
  for (const bool shown : visible) flags += shown ? u'1' : u'0';
  change(visible_, flags);
}

}  // namespace app
