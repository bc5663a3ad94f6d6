#pragma once

#include "app/settings/setting.h"

namespace app {

class RyParameterData;

// The section "NodeEditDialog": which data fields the editor of a node shows, and in which order.
class RyNodeEditData : public SettingsRecord {
 public:
  explicit RyNodeEditData(const RyParameterData& parameters) : parameters_(parameters) {}

  SettingsTable table() override;

  // These two mark the record only for a new value.
  bool getShowAllFields() const { return showAllFields_; }
  bool getSortEntries() const { return sortEntries_; }
  void setSortEntries(bool sorted);

  // One for each data field; none as long as nobody has chosen.
  std::vector<bool> getVisibleInDlgFlags() const;
  void setVisibleInDlgFlags(const std::vector<bool>& visible);

 private:
  const RyParameterData& parameters_;
  bool showAllFields_ = true;
  bool sortEntries_ = false;
  Text visible_;
};

}  // namespace app
