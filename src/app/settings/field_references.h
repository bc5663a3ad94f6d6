#pragma once

#include <vector>

#include "app/settings/setting.h"

namespace app {

class RyDataTableHandler;

// A field reference that the configuration doesn't have: the data definition may supply it.
inline constexpr int kFieldNotConfigured = -999;

// A record that refers to data fields. While the data tables change it holds the references by the
// names of their tables and fields, so that they find their fields again wherever these end up.
class FieldReferringRecord : public SettingsRecord {
 public:
  using SettingsRecord::SettingsRecord;

  // Before a change of the tables.
  void preserveFieldReferences(const RyDataTableHandler& tables);
  // After it. The references go into the owner's configuration at once. Nothing happens unless
  // they were preserved.
  void restoreFieldReferences(const RyDataTableHandler& tables);

  // Finds and renames tables and fields among the preserved names.
  void handleRefElementUsage(KlBAElementUsageDescriptor& usage) override;

 protected:
  // Who it is that uses a field, as a usage check is told.
  enum class FieldUser { parameters = 3, layoutAttributes = 4, scheduler = 5 };

  virtual FieldUser fieldUser() const = 0;
  virtual std::vector<int*> fieldReferences() = 0;
  virtual void fieldReferencesRestored(const RyDataTableHandler&) {}

  // A field number without a table, as one of that table. All else stays as it is.
  static int inTable(int reference, int table);

 private:
  std::vector<Text> fieldNames_;  // in the order of fieldReferences()
};

}  // namespace app
