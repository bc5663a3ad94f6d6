#pragma once

#include <optional>

#include "app/planning/names.h"

namespace app::RyResourceScheduler {

// Where fields have been removed, the number of the last one can be above the count.
bool hasField(const RyDataTable& table, int index);

// The fields of one record, named by their settings. One that is not set, or that the record's
// table doesn't have, reads as empty and isn't written.
class Fields {
 public:
  // A setting, or the index itself.
  struct Which {
    Which(Field field) : field(field) {}
    Which(TypeField field) : typeField(field) {}
    Which(int index) : index(index) {}
    std::optional<Field> field = {};
    std::optional<TypeField> typeField = {};
    int index = kResSchedNotSet;
  };

  // The resource type says which of the indexed settings hold.
  Fields(const ResSchedSettings& settings, RyNode& record, int type = 0)
      : settings_(settings), record_(record), type_(type) {}

  RyNode& record() const { return record_; }
  bool has(Which which) const { return indexOf(which) >= 0; }

  Text text(Which which) const;
  int integer(Which which) const;    // 0 for none
  uint32_t date(Which which) const;  // likewise
  // Nothing for what is no finite number, and for a negative one in a field of whole numbers.
  std::optional<double> number(Which which) const;

  void writeText(Which which, TextView text) const;
  void writeInteger(Which which, int value) const;
  void writeDate(Which which, uint32_t date) const;  // 0 empties it

 private:
  int indexOf(Which which) const;

  const ResSchedSettings& settings_;
  RyNode& record_;
  int type_;
};

}  // namespace app::RyResourceScheduler
