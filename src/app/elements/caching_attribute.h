#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "app/elements/attribute.h"

namespace app {

// An attribute with an ordered list of entries "key,value", stored under the keys "1", "2" and so
// on, of which some may be missing. A key with a comma stands in quotes; the value is all the rest.
class RyCachingAttribute : public RyAttribute {
 public:
  static constexpr int kMostEntries = 150;
  // In place of an entry's index.
  static constexpr int kNotDone = -1;  // the list is full, or lacks the key
  static constexpr int kKeyInUse = -2;

  struct Entry {
    Text key;
    Text value;
    bool operator==(const Entry&) const = default;
  };

  using RyAttribute::RyAttribute;

  const std::vector<Entry>& entries() const { return entries_; }
  int getIndexForLastMapEntry() const { return static_cast<int>(entries_.size()) - 1; }
  const Entry* getEntry(int index) const;  // null outside the list
  Text getEntryText(int index) const;      // as it is stored; empty outside the list

  // The first entry with exactly that key, or with that first item in its value; else null.
  const Entry* lookup(TextView key) const { return getEntry(indexOfKey(key)); }
  const Entry* lookupByValue(TextView firstItem) const;
  int indexOfKey(TextView key) const;

  // These answer the entry's index.
  int addEntry(TextView key, TextView value);
  int setAtOnce(TextView key, TextView value);  // refuses a key that is in use
  // An empty new key or value keeps the former one.
  int update(TextView key, TextView newKey, TextView newValue);
  bool setEntry(int index, Entry entry);  // false outside the list

  bool removeKey(TextView key);
  bool removeAt(int index);
  void removeAll();

  bool isEqual(const KlBANamedObject& other) const override;
  void followChanges(const RyAttribute& former, const RyAttribute& present) override;  // by keys

  // The entries of the current section alone, whether it has a name or not.
  void readEntries(KlBAIniFile& ini);

 protected:
  void readExtras(KlBAIniFile& ini) override { readEntries(ini); }
  void writeExtras(KlBAIniFile& ini) const override;

 private:
  struct HashOfText : std::hash<TextView> {
    using is_transparent = void;
  };
  using Index = std::unordered_map<Text, int, HashOfText, std::equal_to<>>;

  std::vector<Entry> entries_;
  Derived<Index> index_;
};

}  // namespace app
