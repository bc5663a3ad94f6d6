#pragma once

#include <vector>

#include "app/elements/references.h"
#include "app/settings/setting.h"

namespace app {

class GqTableInfo;
class RyDataTableHandler;

// A field reference that the configuration doesn't have: the data definition may supply it.
inline constexpr int kFieldNotConfigured = -999;

// A record that refers to data fields. While the data tables change it holds the references by the
// names of their tables and fields, so that they find their fields again wherever these end up.
class FieldReferringRecord : public SettingsRecord {
 public:
  using SettingsRecord::SettingsRecord;

  // To names before a change of the tables, and back after it. The references then go into the
  // owner's configuration at once. Without the first step the second does nothing.
  void convertFieldReferences(const RyDataTableHandler& tables, FieldConversion direction);

  // Finds and renames tables and fields between the two.
  void handleRefElementUsage(KlBAElementUsageDescriptor& usage) override;

 protected:
  virtual std::vector<int*> fieldReferences() = 0;
  virtual void fieldReferencesRestored(const RyDataTableHandler&) {}

  // Whether the table has this field, and with a type for dates, or for durations.
  static bool canHold(const GqTableInfo& table, int reference, bool isDate);
  // A field number without a table, as one of that table. All else stays as it is.
  static int inTable(int reference, int table);

 private:
  void keepFieldNames(const RyDataTableHandler& tables);
  void restoreFields(const RyDataTableHandler& tables);

  std::vector<Text> fieldNames_;  // in the order of fieldReferences()
};

}  // namespace app
