#pragma once

#include "app/base/configuration/ini_file.h"
#include "app/base/elements/element_usage.h"

namespace app {

// Holds the values of one section of the configuration. Callers can also reach them as texts, by
// numbers that each record defines.
class KlBAData {
 public:
  explicit KlBAData(KlBAGlobalDataHolder* owner = nullptr) : owner_(owner) {}
  virtual ~KlBAData() = default;

  KlBAGlobalDataHolder* getOwner() const { return owner_; }
  bool isModified() const { return modified_; }

  virtual Text getStringValue(int /*attributeId*/) const { return {}; }
  virtual void setStringValue(int /*attributeId*/, TextView) {}

  // A record that can stand in several sections is told in which one.
  virtual void readSettings(KlBAIniFile&, TextView /*section*/ = {}) {}
  virtual void writeSettings(KlBAIniFile&, TextView /*section*/ = {}) {}

  virtual void handleRefElementUsage(KlBAElementUsageDescriptor&) {}

  // The default is the entry with that tag in the list of texts that starts at that number.
  static Text readStringOrResourceDefault(const KlBAIniFile& ini, TextView key, int firstId,
                                          TextView tag);

 protected:
  KlBAData(const KlBAData&) = default;
  KlBAData& operator=(const KlBAData&) = default;

  void setModified(bool modified) { modified_ = modified; }

 private:
  KlBAGlobalDataHolder* owner_;
  bool modified_ = false;
};

}  // namespace app
